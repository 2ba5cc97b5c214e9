#include "hwr/enginehandler/umberenginehandler.h"

#include <gtest/gtest.h>

#include <string>

#include "hwr/common/inktext.h"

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
    out.At(0, 0).candidates = Texts({u"x"});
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
      {Recognizer::kApexorId, true, kSuccess, kSuccess, "x,x y,z"},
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

}  // namespace
}  // namespace kavrin::hwr
