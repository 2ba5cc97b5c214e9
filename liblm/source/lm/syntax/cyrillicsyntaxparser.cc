#include "lm/syntax/cyrillicsyntaxparser.h"

#include "lm/syntax/wordform.h"

namespace kavrin::lm {
namespace {

constexpr WordForm Form(std::u16string_view capitals, std::u16string_view small_letters) {
  return {.grammar = WordForm::kTurkish,
          .capitals = capitals,
          .small_letters = small_letters,
          .ascii_letters = false,
          .symbols = u"£«°»№"};
}

struct Language {
  LanguageRange::Language language;
  WordForm form;
};
constexpr Language kLanguages[] = {
    {LanguageRange::kBelarusian, Form(u"ЁІЎАБВГДЕЖЗЙКЛМНОПРСТУФХЦЧШЫЬЭЮЯ", u"абвгдежзйклмнопрстуфхцчшыьэюяёіў")},
    {LanguageRange::kBulgarian, Form(u"АБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЬЮЯ", u"абвгдежзийклмнопрстуфхцчшщъьюя")},
    {LanguageRange::kKazakh,
     Form(u"ЁІАБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯҒҚҢҮҰҺӘӨ", u"абвгдежзийклмнопрстуфхцчшщъыьэюяёіғқңүұһәө")},
    {LanguageRange::kMacedonian, Form(u"ЃЅЈЉЊЌЏАБВГДЕЖЗИКЛМНОПРСТУФХЦЧШ", u"абвгдежзиклмнопрстуфхцчшѓѕјљњќџ")},
    {LanguageRange::kMongolian, Form(u"ЁАБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯҮӨ", u"абвгдежзийклмнопрстуфхцчшщъыьэюяёүө")},
    {LanguageRange::kRussian, Form(u"ЁАБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯ", u"абвгдежзийклмнопрстуфхцчшщъыьэюяё")},
    {LanguageRange::kSerbian, Form(u"ЂЈЉЊЋЏАБВГДЕЖЗИКЛМНОПРСТУФХЦЧШ", u"абвгдежзиклмнопрстуфхцчшђјљњћџ")},
    {LanguageRange::kTatar,
     Form(u"ЁАБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯҖҢҮҺӘӨ", u"абвгдежзийклмнопрстуфхцчшщъыьэюяёҗңүһәө")},
    {LanguageRange::kUkrainian, Form(u"ЄІЇАБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЬЮЯҐ", u"абвгдежзийклмнопрстуфхцчшщьюяєіїґ")},
};
static_assert(std::ranges::all_of(kLanguages, [](const Language& l) { return l.form.IsSorted(); }));

}  // namespace

CyrillicSyntaxParser::CyrillicSyntaxParser(LanguageRange::Language language, bool number_tag)
    : number_tag_(number_tag) {
  const Language* at = std::ranges::find(kLanguages, language, &Language::language);
  if (at != std::end(kLanguages)) form_ = &at->form;
}

Result CyrillicSyntaxParser::Parse(const WideString& word, WideString* out, bool* valid, int32_t* flags) {
  if (form_ != nullptr) *valid = form_->Parse(word, number_tag_, out, flags);
  return kSuccess;
}

}  // namespace kavrin::lm
