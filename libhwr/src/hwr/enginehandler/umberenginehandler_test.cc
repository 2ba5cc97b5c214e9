#include "hwr/enginehandler/umberenginehandler.h"

#include <gtest/gtest.h>

#include <string>

#include "hwr/common/inktext.h"
#include "hwr/context/testmodels.h"
#include "hwr/recognizer/apexor/testtemplates.h"
#include "support/failing_allocator.h"
#include "support/log_recorder.h"

namespace kavrin::hwr {
namespace {

Recognizer::Candidates Texts(std::initializer_list<const WideChar*> texts) {
  Recognizer::Candidates candidates;
  int32_t score = 100;
  for (const WideChar* text : texts) candidates.PushBack({text, score--, 7, 0});
  return candidates;
}

// Answers with a letter that tells which form of Run was asked.
class FakeRecognizer : public Recognizer {
 public:
  explicit FakeRecognizer(int32_t id, Result result = kSuccess) : id_(id), result_(result) {}
  FakeRecognizer* Clone() const override { return new FakeRecognizer(*this); }
  int32_t get_id() const override { return id_; }

  Result Run(const Trace&, Candidates& out) override {
    out = Texts({u"c"});
    return result_;
  }
  Result Run(const Trace&, MutableArray<Candidates>& out) override {
    out.PushBack(Texts({u"ab", u"cd", u"ef"}));
    return result_;
  }
  Result Run(const Trace&, FeatureMap&, const Segmentation::CellMatrix& cells, BlockMatrix& out) override {
    out.Resize(cells.dimension());
    out.At(0, 0).candidates = Texts({u"x", u"w", u"x"});
    out.At(1, 1).candidates = Texts({u"y", u"z"});
    return result_;
  }

 private:
  int32_t id_;
  Result result_;
};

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
    lm::LanguageRangeMap languages;
    languages.Insert({lm::LanguageRange::kEnglish, {lm::LanguageRange::kEnglish, 0, 0}});
    (void)stages_->language_model.SetLanguageMap(languages);
  }
  Stages& stages() { return *stages_; }

  // The result's blocks, such as "ab,cd y".
  std::string Text() const {
    std::string text;
    for (const auto& line : result_.lines()) {
      for (const auto& block : line) {
        if (!text.empty()) text += ' ';
        for (const auto& candidate : block.candidates) {
          if (&candidate != block.candidates.begin()) text += ',';
          text.append(candidate.begin(), candidate.end());
        }
      }
    }
    return text;
  }

 private:
  ResultObject result_;
};

TEST(UmberEngineHandlerTest, TakesTheRoadOfTheRecognizer) {
  const struct {
    int32_t id;
    bool parts;  // the segmentation found some
    Result recognizer;
    Result result;
    const char* text;
  } cases[] = {
      {Recognizer::kApexorId, false, kSuccess, kSuccess, "c"},
      {Recognizer::kThaiId, false, kSuccess, kSuccess, "c"},
      {Recognizer::kApexorId, true, kSuccess, kSuccess, "x,w y,z"},
      {Recognizer::kSkimwriteId, true, kSuccess, kSuccess, "ab,cd,ef"},
      {Recognizer::kCorvistaId, false, kSuccess, kSuccess, "ab,cd,ef"},
      {Recognizer::kMultiRecognizerId, false, kSuccess, kSuccess, "ab,cd,ef"},
      {Recognizer::kMultiRecognizerId, false, kOutOfMemory, kOutOfMemory, ""},
      {Recognizer::kUmberId, false, kSuccess, kNotSupported, ""},
      {1234, false, kSuccess, kFailed, ""},
  };
  const Trace trace = Ink("0,0 10,10");
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.id << (c.parts ? " with parts" : ""));
    Handler handler;
    handler.context().languages.single_character = true;
    EXPECT_EQ(handler.Run(trace), kFailed);  // no recognizer yet
    EXPECT_EQ(handler.stages().recognizer.Register(FakeRecognizer(c.id, c.recognizer)), kSuccess);
    if (c.parts) {
      EXPECT_EQ(handler.stages().segmentation.Register(TwoParts()), kSuccess);
    }
    EXPECT_EQ(handler.Run(trace), c.result);
    EXPECT_EQ(handler.Text(), c.text);
  }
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
      {"0,0 0,100 100,100 | 95,20 195,20 | 95,80 195,80 | 190,0 190,100 290,100 |", "LL"},
      {"0,0 0,100 100,100 | 95,20 195,20 | 95,80 195,80 |", "L"},
      {"95,20 195,20 | 95,80 195,80 | 190,0 190,100 290,100 |", "L"},
      {"95,20 195,20 | 95,80 195,80 |", ""},
  };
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
  for (int n = 1; failed; ++n) {
    SCOPED_TRACE(n);
    Handler handler;
    handler.set_resource_path(models.directory().c_str());
    {
      support::FailingAllocator allocator(n);
      (void)handler.set_range(english);
      const Result result = handler.Run(word);
      failed = allocator.failed();
      if (result == kSuccess) {
        EXPECT_EQ(handler.Text(), "LL");
      }
    }
    // The next request finds a whole chain.
    handler.context().result->Clear();
    EXPECT_EQ(handler.set_range(english), kSuccess);
    EXPECT_EQ(handler.Run(word), kSuccess);
    EXPECT_EQ(handler.Text(), "LL");
    ASSERT_LT(n, 10000);
  }
}

}  // namespace
}  // namespace kavrin::hwr
