#include "lm/syntax/hebrewsyntaxparser.h"

#include <algorithm>

#include "lm/syntax/wordform.h"

namespace kavrin::lm {

namespace {

bool IsLetter(WideChar c) { return c >= u'א' && c <= u'ת'; }
bool IsFinalForm(WideChar c) { return std::u16string_view(u"ךםןףץ").find(c) != std::u16string_view::npos; }

}  // namespace

Result HebrewSyntaxParser::Parse(const WideString& word, WideString* out, bool* valid, int32_t* flags) {
  static constexpr WordForm kForm = {.grammar = WordForm::kTurkish,
                                     .capitals = {},
                                     .small_letters = u"אבגדהוזחטיךכלםמןנסעףפץצקרשת",
                                     .ascii_letters = false};
  static_assert(kForm.IsSorted());
  // Between letters, a double quote marks an abbreviation.
  WideString joined = word;
  for (uint32_t i = 1; i + 1 < joined.size(); ++i) {
    if (joined[i] == u'"' && IsLetter(joined[i - 1]) && IsLetter(joined[i + 1])) joined[i] = u'\'';
  }
  const std::u16string_view text = joined.view();
  const auto inner_final = std::adjacent_find(text.begin(), text.end(),
                                              [](WideChar a, WideChar b) { return IsFinalForm(a) && IsLetter(b); });
  *valid = kForm.Parse(text, false, out, flags) && inner_final == text.end();
  return kSuccess;
}

}  // namespace kavrin::lm
