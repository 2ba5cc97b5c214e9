#pragma once

#include <string_view>

#include "hwr/optimalpath/basicoptimalpath.h"
#include "lm/processors.h"
#include "lm/vocabtst.h"

namespace kavrin::hwr {

// Path search for Thai, which has no spaces between words. A text that can't be cut into Thai clusters halves its score
// while it grows; finished readings lose by what the dictionary doesn't know of them.
class ThaiOptimalPath : public BasicOptimalPath {
 public:
  using BasicOptimalPath::BasicOptimalPath;

  ThaiOptimalPath* Clone() const override { return new ThaiOptimalPath(context_); }
  // A missing dictionary is only logged; no word is known then.
  Result Initialize() override;

  // The text with every choice of its tone marks: first with all of them, last with none. Continues each of `variants`
  // when there are some. Marks behind the tenth stay.
  static void MakeRemoveToneString(std::u16string_view text, MutableArray<WideString>* variants);

 protected:
  int32_t ComputeScore(bool complete, Segment* segment, int32_t candidate_score) override;
  std::optional<int32_t> BoundScore(const Segment& segment, int32_t candidate_score) const override;
  Result CheckDictionary(const Recognizer::BlockMatrix& matrix, MutableArray<Path>& results) override;

 private:
  // A text as its words, which stand between numbers.
  struct Parsed {
    bool accepted = false;
    int32_t clusters = 0;
    int32_t numbers = 0;
    MutableArray<WideString> words;
  };

  Parsed Parse(const WideString& text) const;
  // How far the text can be cut into words of the dictionary; the last one may be unfinished. And into how few words
  // all of it can be cut; 0 when it can't.
  struct Known {
    uint32_t length = 0;
    uint32_t words = 0;
  };
  Known SearchDictionary(std::u16string_view text) const;

  lm::SyntaxParserManager parser_;
  lm::BasicVocabTst dictionary_;
};

}  // namespace kavrin::hwr
