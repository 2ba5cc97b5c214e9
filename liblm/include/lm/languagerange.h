#pragma once

#include "porting/assocarray.h"

namespace kavrin::lm {

// One requested language with the options and the script form that it is wanted in.
struct LanguageRange {
  // Every language the system knows: ISO 639-1 languages in the order of their English names, then scripts and special
  // entries. Model files store these values.
  enum Language : int32_t {
    kNone = 0,
    kAbkhazian = 1,
    kAfar = 2,
    kAfrikaans = 3,
    kAkan = 4,
    kAlbanian = 5,
    kAmharic = 6,
    kArabic = 7,
    kAragonese = 8,
    kArmenian = 9,
    kAssamese = 10,
    kAvaric = 11,
    kAvestan = 12,
    kAymara = 13,
    kAzerbaijani = 14,
    kBambara = 15,
    kBashkir = 16,
    kBasque = 17,
    kBelarusian = 18,
    kBengali = 19,
    kBihariLanguages = 20,
    kBislama = 21,
    kBosnian = 22,
    kBreton = 23,
    kBulgarian = 24,
    kBurmese = 25,
    kCatalan = 26,
    kCentralKhmer = 27,
    kChamorro = 28,
    kChechen = 29,
    kChewa = 30,
    kChinese = 31,
    kChurchSlavic = 32,
    kChuvash = 33,
    kCornish = 34,
    kCorsican = 35,
    kCree = 36,
    kCroatian = 37,
    kCzech = 38,
    kDanish = 39,
    kDutch = 40,
    kDzongkha = 41,
    kEnglish = 42,
    kEsperanto = 43,
    kEstonian = 44,
    kEwe = 45,
    kFaroese = 46,
    kFijian = 47,
    kFinnish = 48,
    kFrench = 49,
    kFulah = 50,
    kGaelic = 51,
    kGalician = 52,
    kGanda = 53,
    kGeorgian = 54,
    kGerman = 55,
    kGreek = 56,
    kGreenlandic = 57,
    kGuarani = 58,
    kGujarati = 59,
    kHaitian = 60,
    kHausa = 61,
    kHebrew = 62,
    kHerero = 63,
    kHindi = 64,
    kHiriMotu = 65,
    kHungarian = 66,
    kIcelandic = 67,
    kIdo = 68,
    kIgbo = 69,
    kIndonesian = 70,
    kInuktitut = 71,
    kInupiaq = 72,
    kIrish = 73,
    kItalian = 74,
    kJapanese = 75,
    kJavanese = 76,
    kKannada = 77,
    kKanuri = 78,
    kKashmiri = 79,
    kKazakh = 80,
    kKikuyu = 81,
    kKinyarwanda = 82,
    kKirghiz = 83,
    kKomi = 84,
    kKongo = 85,
    kKorean = 86,
    kKuanyama = 87,
    kKurdish = 88,
    kLao = 89,
    kLatvian = 90,
    kLimburgan = 91,
    kLingala = 92,
    kLithuanian = 93,
    kLubaKatanga = 94,
    kLuxembourgish = 95,
    kMacedonian = 96,
    kMalagasy = 97,
    kMalay = 98,
    kMalayalam = 99,
    kMaldivian = 100,
    kMaltese = 101,
    kManx = 102,
    kMaori = 103,
    kMarathi = 104,
    kMarshallese = 105,
    kMongolian = 106,
    kNauru = 107,
    kNavaho = 108,
    kNorthNdebele = 109,
    kSouthNdebele = 110,
    kNdonga = 111,
    kNepali = 112,
    kNorthernSami = 113,
    kNorwegian = 114,
    kNorwegianBokmal = 115,
    kNorwegianNynorsk = 116,
    kNuosu = 117,
    kOccidental = 118,
    kOccitan = 119,
    kOjibwa = 120,
    kOriya = 121,
    kOromo = 122,
    kOssetian = 123,
    kPali = 124,
    kPanjabi = 125,
    kPashto = 126,
    kPersian = 127,
    kPolish = 128,
    kPortuguese = 129,
    kQuechua = 130,
    kRomanian = 131,
    kRomansh = 132,
    kRundi = 133,
    kRussian = 134,
    kSamoan = 135,
    kSango = 136,
    kSanskrit = 137,
    kSardinian = 138,
    kSerbian = 139,
    kShona = 140,
    kSindhi = 141,
    kSinhala = 142,
    kSlovak = 143,
    kSlovenian = 144,
    kSomali = 145,
    kSouthernSotho = 146,
    kSpanish = 147,
    kSundanese = 148,
    kSwahili = 149,
    kSwati = 150,
    kSwedish = 151,
    kTagalog = 152,
    kTahitian = 153,
    kTajik = 154,
    kTamil = 155,
    kTatar = 156,
    kTelugu = 157,
    kThai = 158,
    kTibetan = 159,
    kTigrinya = 160,
    kTonga = 161,
    kTsonga = 162,
    kTswana = 163,
    kTurkish = 164,
    kTurkmen = 165,
    kTwi = 166,
    kUighur = 167,
    kUkrainian = 168,
    kUrdu = 169,
    kUzbek = 170,
    kValencian = 171,
    kVenda = 172,
    kVietnamese = 173,
    kVolapuk = 174,
    kWalloon = 175,
    kWelsh = 176,
    kWesternFrisian = 177,
    kWolof = 178,
    kXhosa = 179,
    kYiddish = 180,
    kYoruba = 181,
    kZhuang = 182,
    kZulu = 183,
    kLatin = 184,
    kLatin1 = 185,
    kLatinEx = 186,
    kCyrillic = 187,
    kChineseEx = 188,
    kBopomofo = 189,
    kEtc = 190,
    kNumeric = 191,
    kSymbol = 192,
    kGesture = 193,
    kGestureExtension = 194,
    kEnglishUnistroke = 195,
    kLanguageCount = 196,  // also stands for no language
  };

  // Option bits.
  static constexpr uint32_t kMultiLine = 0x1;
  static constexpr uint32_t kAutoSpace = 0x2;
  static constexpr uint32_t kCursive = 0x4;
  static constexpr uint32_t kUnistroke = 0x8;
  static constexpr uint32_t kCurrency = 0x100;
  static constexpr uint32_t kTone = 0x200;
  static constexpr uint32_t kConsonant = 0x400;
  static constexpr uint32_t kVowel = 0x800;
  static constexpr uint32_t kNumericOption = 0x1000;
  static constexpr uint32_t kSign = 0x2000;
  static constexpr uint32_t kUpperCase = 0x4000;
  static constexpr uint32_t kLowerCase = 0x8000;
  static constexpr uint32_t kDependentVowel = 0x10000;

  // Code ("en") and English name by language value below kLanguageCount. Model files and add-on packages are named
  // after the code.
  static const char* const kLanguageCode[kLanguageCount];
  static const char* const kLanguageString[kLanguageCount];

  Language language = kNone;
  uint32_t options = 0;
  uint32_t variant = 0;  // script or form of the language, from the converter's table

  friend bool operator==(const LanguageRange&, const LanguageRange&) = default;
};

// The languages of one recognition in ascending order of their values.
class LanguageRangeMap : public AssocArray<LanguageRange::Language, LanguageRange> {
 public:
  // A language that is present keeps its entry and gets the new bits as well.
  std::pair<Item*, bool> Insert(const Item& item) {
    auto result = AssocArray::Insert(item);
    if (!result.second && result.first != end()) {
      result.first->second.options |= item.second.options;
      result.first->second.variant |= item.second.variant;
    }
    return result;
  }

  // Whether the request wants a single character.
  bool single_character = false;
};

// The language that a request is wired for: the first Korean, Chinese, Japanese or Thai entry after the map's first
// entry, else the smallest value; kNone when the map is empty.
LanguageRange::Language PrimaryLanguage(const LanguageRangeMap& map);

}  // namespace kavrin::lm
