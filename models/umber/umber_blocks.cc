// Makes the template blocks of the character engine; common/block_program.h tells how it is used.

#include "common/block_program.h"
#include "umber/template_writer.h"

int main(int argc, char** argv) {
  using kavrin::lm::LanguageRange;
  using kavrin::lm::Resource;
  struct Place {
    const char* name;
    LanguageRange::Language file;
    LanguageRange::Language language;
    umber::tagTemplate id;
    Resource::VendorType vendor = Resource::kKavrin;
  };
  // Arabic and Persian have the same templates: Persian is read only when its own file is there, but then with those of
  // Arabic if that has some.
  constexpr Place kPlaces[] = {
      {"ko-latin", LanguageRange::kKorean, LanguageRange::kLatin, umber::kLatinTemplate},
      {"ko-latin-extended", LanguageRange::kKorean, LanguageRange::kLatinEx, umber::kLatinExtendedTemplate},
      {"ar", LanguageRange::kArabic, LanguageRange::kArabic, umber::kArabicTemplate},
      {"ar-signs", LanguageRange::kArabic, LanguageRange::kSymbol, umber::kArabicSymbolTemplate},
      {"fa", LanguageRange::kPersian, LanguageRange::kArabic, umber::kPersianTemplate},
      {"vi-tones", LanguageRange::kVietnamese, LanguageRange::kVietnamese, umber::kVietnameseTemplate},
      {"zh_bopo", LanguageRange::kBopomofo, LanguageRange::kBopomofo, umber::kBopomofoTemplate},
      {"ja", LanguageRange::kJapanese, LanguageRange::kJapanese, umber::kKanaTemplate},
      {"ja-marks", LanguageRange::kJapanese, LanguageRange::kEtc, umber::kKanaMarkTemplate, Resource::kTulvane},
  };
  std::vector<models::Block> blocks;
  for (const Place& place : kPlaces) {
    blocks.push_back({
        .name = place.name,
        .file = place.file,
        .language = place.language,
        .model = Resource::kRecognitionModel,
        .db = Resource::kUmberTemplate,
        .vendor = place.vendor,
        .takes = [id = place.id](const auto& s) { return s.text.size() == 1 && models::IsInBlock(id, s.text[0]); },
        .make = [id = place.id](const auto& samples,
                                bool variants) { return models::WriteTemplates(id, samples, variants); },
    });
  }
  return models::RunBlockProgram(argc, argv, blocks);
}
