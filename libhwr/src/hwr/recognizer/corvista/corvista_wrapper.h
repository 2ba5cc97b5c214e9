#pragma once

#include <memory>

#include "hwr/context/context.h"
#include "hwr/enginehandler/stages.h"
#include "hwr/recognizer/corvista/postprocess.h"
#include "hwr/recognizer/latin_words.h"
#include "hwr/recognizer/recognizer.h"
#include "recognizer/session.h"

namespace kavrin::hwr {

// The recognizer of joined writing. It takes the whole ink and cuts it into words itself.
class CorvistaWrapper : public Recognizer {
 public:
  explicit CorvistaWrapper(Context* context) : context_(context) {}

  CorvistaWrapper(const CorvistaWrapper&) = delete;
  CorvistaWrapper& operator=(const CorvistaWrapper&) = delete;

  CorvistaWrapper* Clone() const override { return new CorvistaWrapper(context_); }

  using Recognizer::Initialize;
  Result Run(const Ink& ink, Reading& reading) override { return Run(ink.written, reading.positions); }
  // A list for each word that was read, with 0 to 110 as scores, for single letters up to 550. Nothing for ink that
  // can't be read; 7 for a language that the engine doesn't have.
  Result Run(const Trace& trace, MutableArray<Candidates>& lines);

 private:
  bool InitEngine();
  void RestrictCharacters();  // to those of the request
  // Adds the texts of a word that the engine can't read.
  Result ReadPrinted(const Trace& word, int32_t stroke_count, Candidates* texts);

  Context* context_;
  // Made by the first run.
  std::unique_ptr<recognizer::Session> engine_;
  std::unique_ptr<CorvistaPostProcess> post_process_;
  LatinWords latin_words_;
};

struct CorvistaChains {
  static bool Reads(lm::LanguageRange::Language language);
  static void Joined(Stages& stages);
};

}  // namespace kavrin::hwr
