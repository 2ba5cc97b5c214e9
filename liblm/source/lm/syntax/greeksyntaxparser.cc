#include "lm/syntax/greeksyntaxparser.h"

#include "lm/syntax/wordform.h"

namespace kavrin::lm {

Result GreekSyntaxParser::Parse(const WideString& word, WideString* out, bool* valid, int32_t* flags) {
  static constexpr WordForm kForm = {.grammar = WordForm::kIndonesian,
                                     .capitals = u"ΆΈΉΊΌΎΏΑΒΓΔΕΖΗΘΙΚΛΜΝΞΟΠΡΣΤΥΦΧΨΩΪΫ",
                                     .small_letters = u"ΐάέήίΰαβγδεζηθικλμνξοπρςστυφχψωϊϋόύώ",
                                     .ascii_letters = false};
  static_assert(kForm.IsSorted());
  *valid = kForm.Parse(word, number_tag_, out, flags);
  return kSuccess;
}

}  // namespace kavrin::lm
