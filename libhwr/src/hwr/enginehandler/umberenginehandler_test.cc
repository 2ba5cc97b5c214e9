#include "hwr/enginehandler/umberenginehandler.h"

#include <gtest/gtest.h>

#include <string>

#include "hwr/common/inktext.h"
#include "hwr/context/testmodels.h"
#include "hwr/recognizer/apexor/testtemplates.h"
#include "hwr/recognizer/cellrecognizer.h"
#include "support/failing_allocator.h"
#include "support/log_recorder.h"

namespace kavrin::hwr {
namespace {

// Scores fall from 100 in steps of one, so the texts rank as they are written. Each candidate
// claims 7 strokes, whatever the ink has.
Recognizer::Candidates Texts(std::initializer_list<const WideChar*> texts) {
  Recognizer::Candidates candidates;
  int32_t score = 100;
  for (const WideChar* text : texts) candidates.PushBack({text, score--, 7, 0});
  return candidates;
}

// Reads whole words, in an order that is final or not.
class WordRecognizer : public Recognizer {
 public:
  explicit WordRecognizer(bool is_ranked, Result result = kSuccess) : is_ranked_(is_ranked), result_(result) {}
  WordRecognizer* Clone() const override { return new WordRecognizer(*this); }

  Result Run(const Ink&, Reading& out) override {
    out.positions.PushBack(Texts({u"ab", u"cd"}));
    out.positions.PushBack(Texts({u"ef"}));
    out.is_ranked = is_ranked_;
    // Returned after the positions are filled, so with a failure the handler has texts before it
    // that it must not use.
    return result_;
  }

 private:
  bool is_ranked_;
  Result result_;
};

// Answers with "c" for a whole trace and with two letters for a matrix of cells, so the expected
// text shows which of the two calls was made.
class LetterRecognizer : public CellRecognizer {
 public:
  using CellRecognizer::CellRecognizer;
  LetterRecognizer* Clone() const override { return new LetterRecognizer(*this); }

  Result Run(const Trace&, Candidates& out) override {
    out = Texts({u"c"});
    return kSuccess;
  }
  Result Run(const Trace&, FeatureMap&, const Segmentation::CellMatrix& cells, BlockMatrix& out) override {
    out.Resize(cells.dimension());
    // "x" stands here twice to show that a block gets each text once: "x,w".
    out.At(0, 0).candidates = Texts({u"x", u"w", u"x"});
    out.At(1, 1).candidates = Texts({u"y", u"z"});
    return kSuccess;
  }
};

// Reports one line of two parts whatever the ink is, which leads LetterRecognizer to its matrix.
class TwoParts : public Segmentation {
 public:
  static constexpr int kId = 1;
  TwoParts* Clone() const override { return new TwoParts(*this); }
  Result Run(Context*, Trace&, FeatureMap&, MutableArray<CellMatrix>& out) override {
    out.Resize(1);
    return out[0].Resize(2) ? kSuccess : kOutOfMemory;
  }
};

class Handler : public UmberEngineHandler {
 public:
  Handler() {
    EXPECT_EQ(Initialize(), kSuccess);
    context().result = &result_;
    // Goes to the language model directly. Through set_range the chain would be marked as due, and
    // Run would replace the processors that a test registers.
    lm::LanguageRangeMap languages;
    languages.Insert({lm::LanguageRange::kEnglish, {lm::LanguageRange::kEnglish, 0, 0}});
    (void)stages_->language_model.SetLanguageMap(languages);
  }
  Stages& stages() { return *stages_; }

  // The result's blocks, each with the strokes up to its end: "ab,cd:7 y:14".
  std::string Text() const {
    std::string text;
    for (const auto& line : result_.lines()) {
      for (const auto& block : line) {
        if (!text.empty()) text += ' ';
        for (const auto& candidate : block.candidates) {
          if (&candidate != block.candidates.begin()) text += ',';
          text.append(candidate.begin(), candidate.end());
        }
        text += ':' + std::to_string(block.stroke_count);
      }
    }
    return text;
  }

 private:
  ResultObject result_;
};

TEST(UmberEngineHandlerTest, FillsTheResultFromAnyRecognizer) {
  Handler handler;
  const Trace trace = Ink("0,0 10,10 |");
  EXPECT_EQ(handler.Run(trace), kFailed);  // no recognizer yet
  handler.context().languages.single_character = true;
  // Empties the result first, since blocks of successive runs would pile up in the same object.
  const auto read = [&](const auto& recognizer) {
    handler.context().result->Clear();
    EXPECT_EQ(handler.stages().recognizer.Unregister(), kSuccess);
    EXPECT_EQ(handler.stages().recognizer.Register(recognizer), kSuccess);
    return handler.Run(trace) == kSuccess ? handler.Text() : "failed";
  };
  // Both orders give the same text, once through the language model and once straight from the
  // recognizer. Two words of 7 strokes each end at 7 and 14.
  EXPECT_EQ(read(WordRecognizer(false)), "ab,cd:7 ef:14");
  EXPECT_EQ(read(WordRecognizer(true)), "ab,cd:7 ef:14");
  EXPECT_EQ(read(WordRecognizer(true, kOutOfMemory)), "failed");
  EXPECT_EQ(read(LetterRecognizer(&handler.context())), "c:1");
  // Stays registered for the read that follows, so the same recognizer now gets cells.
  EXPECT_EQ(handler.stages().segmentation.Register(TwoParts()), kSuccess);
  EXPECT_EQ(read(LetterRecognizer(&handler.context())), "x,w:1 y,z:2");
}

TEST(UmberEngineHandlerTest, ReadsTheRestOfAWord) {
  TestModels models;
  models.Add(lm::LanguageRange::kLatin, lm::Resource::kRecognitionModel, lm::Resource::kApexorTemplate,
             MakeImage({{{0x1, 0, 0}, u"L"}}));
  lm::LanguageRangeMap english;
  english.Insert({lm::LanguageRange::kEnglish, {lm::LanguageRange::kEnglish, 0, 0}});
  // The bars lie above each other, so they are one letter, and no template has as many strokes.
  const struct {
    const char* ink;
    const char* text;
  } cases[] = {
      {"0,0 0,100 100,100 | 95,20 195,20 | 95,80 195,80 | 190,0 190,100 290,100 |", "LL:4"},
      {"0,0 0,100 100,100 | 95,20 195,20 | 95,80 195,80 |", "L:3"},
      {"95,20 195,20 | 95,80 195,80 | 190,0 190,100 290,100 |", "L:3"},
      {"95,20 195,20 | 95,80 195,80 |", ""},
  };
  // Strokes that give no text still count with the word, in front of it or behind it: one L and
  // two bars make 3 either way. Bars alone are a success without any block.
  for (const auto& c : cases) {
    Handler handler;
    handler.set_resource_path(models.directory().c_str());
    EXPECT_EQ(handler.set_range(english), kSuccess);
    EXPECT_EQ(handler.Run(Ink(c.ink)), kSuccess);
    EXPECT_EQ(handler.Text(), c.text) << c.ink;
  }
}

TEST(UmberEngineHandlerTest, FailsOrIsRightWithoutMemory) {
  TestModels models;
  models.Add(lm::LanguageRange::kLatin, lm::Resource::kRecognitionModel, lm::Resource::kApexorTemplate,
             MakeImage({{{0x1, 0, 0}, u"L"}}));
  lm::LanguageRangeMap english;
  english.Insert({lm::LanguageRange::kEnglish, {lm::LanguageRange::kEnglish, 0, 0}});
  const Trace word = Ink("0,0 0,100 100,100 | 110,0 110,100 210,100 |");
  support::LogRecorder log;
  bool failed = true;
  // Moves the failing allocation on by one each time, until a request gets through without meeting
  // it.
  for (int n = 1; failed; ++n) {
    SCOPED_TRACE(n);
    Handler handler;
    handler.set_resource_path(models.directory().c_str());
    {
      // Lives only in this inner block, so the second request below has memory again.
      support::FailingAllocator allocator(n);
      (void)handler.set_range(english);
      const Result result = handler.Run(word);
      failed = allocator.failed();
      // A failure is acceptable here, but a success has to bring the full text, not one shortened
      // by a missing part.
      if (result == kSuccess) {
        EXPECT_EQ(handler.Text(), "LL:2");
      }
    }
    // The next request finds a whole chain.
    handler.context().result->Clear();
    // The languages may be unchanged since the failed request. This passes only if that request
    // left the chain marked as due or emptied the languages.
    EXPECT_EQ(handler.set_range(english), kSuccess);
    EXPECT_EQ(handler.Run(word), kSuccess);
    EXPECT_EQ(handler.Text(), "LL:2");
    // Ends the test if each round keeps reporting a failed allocation.
    ASSERT_LT(n, 10000);
  }
}

}  // namespace
}  // namespace kavrin::hwr
