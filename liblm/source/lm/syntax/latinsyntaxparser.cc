#include "lm/syntax/latinsyntaxparser.h"

#include "lm/syntax/wordform.h"

namespace kavrin::lm {
namespace {

struct Language {
  LanguageRange::Language language;
  WordForm form;
};
constexpr Language kLanguages[] = {
    {LanguageRange::kAlbanian, {WordForm::kIndonesian, u"ÇË", u"çë"}},
    {LanguageRange::kBasque, {WordForm::kIndonesian, u"ÑÜŔ", u"ñüŕ"}},
    {LanguageRange::kCatalan, {WordForm::kIndonesian, u"ÀÇÈÉÍÏÑÒÓÚÜĿ", u"àçèéíïñòóúüŀ"}},
    {LanguageRange::kCroatian, {WordForm::kTurkish, u"ĆČĐŠŽ", u"ćčđšž"}},
    {LanguageRange::kCzech, {WordForm::kTurkish, u"ÁÉÍÓÚÝČĎĚŇŘŠŤŮŽ", u"áéíóúýčďěňřšťůž"}},
    {LanguageRange::kDanish, {WordForm::kGerman, u"ÂÅÆÈÉÒÓÔØ", u"âåæèéòóôø"}},
    {LanguageRange::kDutch, {WordForm::kGerman, u"ÄÉËÏÖÜ", u"äéëïöü"}},
    {LanguageRange::kEnglish, {WordForm::kEnglish, u"", u""}},
    {LanguageRange::kEstonian, {WordForm::kTurkish, u"ÄÕÖÜŠŽ", u"äõöüšž"}},
    {LanguageRange::kFijian, {WordForm::kIndonesian, u"", u""}},
    {LanguageRange::kFinnish, {WordForm::kGerman, u"ÄÅÖŠŽ", u"äåöšž"}},
    {LanguageRange::kFrench, {WordForm::kGerman, u"ÀÂÄÆÇÈÉÊËÎÏÔÙÛÜŒ", u"àâäæçèéêëîïôùûüœ"}},
    {LanguageRange::kGalician, {WordForm::kIndonesian, u"ÁÉÍÑÓÚÜ", u"áéíñóúü"}},
    {LanguageRange::kGerman, {WordForm::kGerman, u"ÄÖÜ", u"ßäöü"}},
    {LanguageRange::kHungarian, {WordForm::kTurkish, u"ÁÉÍÓÖÚÜŐŰ", u"áéíóöúüőű"}},
    {LanguageRange::kIcelandic, {WordForm::kIndonesian, u"ÁÆÉÍÐÓÖÚÝÞ", u"áæéíðóöúýþ"}},
    {LanguageRange::kIndonesian, {WordForm::kIndonesian, u"", u""}},
    {LanguageRange::kIrish, {WordForm::kIndonesian, u"ÁÉÍÓÚ", u"áéíóú"}},
    {LanguageRange::kItalian, {WordForm::kGerman, u"ÀÈÉÌÍÎÒÓÙÚ", u"àèéìíîòóùú"}},
    {LanguageRange::kLatvian, {WordForm::kIndonesian, u"ĀČĒĢĪĶĻŅŠŪŽ", u"āčēģīķļņšūž"}},
    {LanguageRange::kLithuanian, {WordForm::kIndonesian, u"ĄČĖĘĮŠŪŲŽ", u"ąčėęįšūųž"}},
    {LanguageRange::kMalay, {WordForm::kIndonesian, u"", u""}},
    {LanguageRange::kMaori, {WordForm::kIndonesian, u"ĀĒĪŌŪ", u"āēīōū"}},
    {LanguageRange::kNorwegian, {WordForm::kGerman, u"ÀÁÂÅÆÈÉÊÒÓÔØÜ", u"àáâåæèéêòóôøü"}},
    {LanguageRange::kOromo, {WordForm::kIndonesian, u"", u""}},
    {LanguageRange::kPolish, {WordForm::kTurkish, u"ÓĄĆĘŁŃŚŹŻ", u"óąćęłńśźż"}},
    {LanguageRange::kPortuguese, {WordForm::kGerman, u"ÀÁÂÃÇÉÊÍÓÔÕÚ", u"àáâãçéêíóôõú"}},
    {LanguageRange::kRomanian, {WordForm::kIndonesian, u"ÂÎĂŞŢ", u"âîăşţ"}},
    {LanguageRange::kSamoan, {WordForm::kIndonesian, u"ĀĒĪŌŪ", u"āēīōū"}},
    {LanguageRange::kSerbian, {WordForm::kIndonesian, u"ĆČĐŠŽ", u"ćčđšž"}},
    {LanguageRange::kSlovak, {WordForm::kIndonesian, u"ÁÄÉÍÓÔÖÚÜÝČĎĹĽŇŐŔŠŤŰŽ", u"áäéíóôöúüýčďĺľňőŕšťűž"}},
    {LanguageRange::kSlovenian, {WordForm::kTurkish, u"ČŠŽ", u"čšž"}},
    {LanguageRange::kSouthernSotho, {WordForm::kIndonesian, u"", u""}},
    {LanguageRange::kSpanish, {WordForm::kGerman, u"ÁÉÍÑÓÚÜ", u"áéíñóúü"}},
    {LanguageRange::kSwahili, {WordForm::kIndonesian, u"", u""}},
    {LanguageRange::kSwati, {WordForm::kIndonesian, u"", u""}},
    {LanguageRange::kSwedish, {WordForm::kGerman, u"ÄÅÖ", u"äåö"}},
    {LanguageRange::kTahitian, {WordForm::kIndonesian, u"ĀĒĪŌŪ", u"āēīōū"}},
    {LanguageRange::kTatar, {WordForm::kIndonesian, u"ÄÇÑÖÜĞİŞ", u"äçñöüğış"}},
    {LanguageRange::kTonga, {WordForm::kIndonesian, u"ĀĒĪŌŪ", u"āēīōū"}},
    {LanguageRange::kTurkish, {WordForm::kTurkish, u"ÇÖÜĞİŞ", u"çöüğış"}},
    {LanguageRange::kVietnamese,
     {.grammar = WordForm::kVietnamese,
      .capitals = u"ÂÊÔĂĐƠƯ",
      .small_letters = u"âêôăđơư",
      .toned_capitals = u"ÀÁÃÈÉÌÍÒÓÕÙÚÝĨŨẠẢẤẦẨẪẬẮẰẲẴẶẸẺẼẾỀỂỄỆỈỊỌỎỐỒỔỖỘỚỜỞỠỢỤỦỨỪỬỮỰỲỴỶỸ",
      .toned_small_letters = u"àáãèéìíòóõùúýĩũạảấầẩẫậắằẳẵặẹẻẽếềểễệỉịọỏốồổỗộớờởỡợụủứừửữựỳỵỷỹ"}},
    {LanguageRange::kXhosa, {WordForm::kIndonesian, u"", u""}},
    {LanguageRange::kZulu, {WordForm::kIndonesian, u"", u""}},
};
static_assert(std::ranges::all_of(kLanguages, [](const Language& l) { return l.form.IsSorted(); }));

}  // namespace

LatinSyntaxParser::LatinSyntaxParser(LanguageRange::Language language, bool number_tag) : number_tag_(number_tag) {
  const Language* at = std::ranges::find(kLanguages, language, &Language::language);
  if (at != std::end(kLanguages)) form_ = &at->form;
}

Result LatinSyntaxParser::Parse(const WideString& word, WideString* out, bool* valid, int32_t* flags) {
  *valid = form_ == nullptr || form_->Parse(word, number_tag_, out, flags);
  return kSuccess;
}

}  // namespace kavrin::lm
