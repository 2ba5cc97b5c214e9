#pragma once

#include <memory>
#include <string_view>

#include "hwr/context/context.h"
#include "hwr/multi_recognizer/block_aligner.h"
#include "hwr/multi_recognizer/combiner.h"

namespace kavrin::hwr {

// Runs several recognizers, its members, on the same line at once, each on a thread of its own, and makes one result of
// theirs: the aligner cuts the line into pieces, the combiner ranks each piece's texts.
//
// The members are made from a model image or a list file by BuildRecognizer. This class makes none, so a chain derives
// from it:
//
//   class Ensemble : public MultiRecognizer {
//     using MultiRecognizer::MultiRecognizer;
//     Ensemble* Clone() const override { return new Ensemble(context_); }
//     std::unique_ptr<Member> BuildRecognizer(const RecoHeader& record, const MemoryBlock<unsigned char>& data) …
//   };
//   recognizer.Register(Ensemble(&context));
//
// A member rates texts from 0 to 5000, higher is better, and may run beside the others.
//
// All ensembles of the process share the members: Finalize of one deletes them for all. So recognitions and changes
// must not overlap; the recognition lock sees to that.
class MultiRecognizer : public Recognizer {
 public:
  // The candidates that a joined or combined list keeps.
  static constexpr uint32_t kMaxCand = 30;

  class Member : public BuiltinBase {
   public:
    // The texts that it reads in the ink, with a box for each.
    virtual Result Run(const Trace& trace, MutableArray<Candidates>& texts, MutableArray<Rect>& boxes) = 0;
  };

  // A member's record in a model image: see docs/formats/ensemble.md.
  struct RecoHeader {
    uint32_t type;    // for BuildRecognizer
    uint32_t offset;  // of its data behind the image's header
    uint32_t size;
  };

  explicit MultiRecognizer(Context* context) : context_(context) {}

  // With an aligner and a combiner of its own.
  MultiRecognizer* Clone() const override;

  // Takes the ensemble from the model file of the context's language. 1 without a context, 6 without a model.
  Result Initialize() override;
  // Adds the members of a model image. 6 for one that is broken or names what can't be built.
  Result Initialize(const MemoryBlock<unsigned char>& model) override;
  // Takes the members of a list file in place of all there are. 6 for a file that can't be read or a member that can't
  // be built, 1 for an incomplete list.
  Result Initialize(const String& path);
  Result Finalize() override;
  // An ensemble can't be written: 1.
  Result GetMemoryBlock(BasicOMStream<char>&) override { return kFailed; }

  Result Run(const Ink& ink, Reading& reading) override { return Run(ink.written, reading.positions); }
  // A candidate list for each piece of the line. On failure they stay as they were, except when memory ends.
  Result Run(const Trace& trace, MutableArray<Candidates>& lines);
  // Whole lines, best first.
  Result Recognize(const Trace& trace, MutableArray<WideString>& strings);

 protected:
  // Answer null for what can't be built, which is everything here. Name and argument are a list file's.
  virtual std::unique_ptr<Member> BuildRecognizer(const RecoHeader& record, const MemoryBlock<unsigned char>& data);
  virtual std::unique_ptr<Member> BuildRecognizer(std::string_view name, std::string_view argument);

  Context* const context_;

 private:
  using Blocks = BlockAligner::Blocks;
  struct Job;

  // 6 for null.
  static Result AddMember(std::unique_ptr<Member> member);
  void CleanHandlers();

  // Replaces `members` by each member's blocks.
  static Result RecognizeWithMembers(const Trace& trace, MutableArray<Blocks>& members);
  static void* RecognizeInThread(void* job);
  static void ScoreNormalize(MutableArray<BlockAligner::Piece>& aligned);

  static MutableArray<Member*> ensemble_;

  std::unique_ptr<Combiner> combiner_;
  std::unique_ptr<BlockAligner> aligner_;
};

}  // namespace kavrin::hwr
