/*
 * Decides whether a character read as one code may be another of the same shape, judging by its
 * box on the line. AOFFSET_GetSameShapes lists the alternatives from the request and the
 * candidates without looking at the box; AOFFSET_GetShiftMethod then judges one of them by the
 * line's base and capital height. AOFFSET_GetBasePosition goes the other way and estimates base
 * and height from a single box and its code. y grows downwards, and a capital reaches from base -
 * size + 1 to base.
 */
#include "common/offsetclass.h"

#include <string_view>

#include "common/calls.h"
#include "common/charclass.h"
#include "common/state.h"

namespace umber {
namespace {

// The numbers select the case in AOFFSET_GetBasePosition, so a new class needs a row here and a
// case there; without the case its box would be measured like a capital's.
constexpr struct {
  int offset;
  std::u16string_view codes;
} kOffsetClasses[] = {
    {1, u"acemnorsuvwxzæøıぁぃぅぇぉっゃゅょゎゕゖァィゥェォッャュョヮヵヶへヘヽヾ"},
    {2, u"gpqyçąęņŗşų"},
    {3, u"jÇýþÿĄĘĝğġĢģĮįĶķĻļŅŖŞŢţŲ"},
    {4, u";it"},
    {5, u"ÀÁÂÃÄÅÈÉÊËÌÍÎÏÑÒÓÔÕÖÙÚÛÜÝĀĂĆČĎďĒĖĚĜĞĪİĹĺĽľŃŇŐŔŘŚŠŤťŪŮŰŸŹŻŽ"},
    {6, u"0"},
    {8, u"*+:=いエユ"},
    {9, u","},
    {10, u"."},
    {11, u"_"},
    {12, u"~"},
    {13, u"-"},
    {14, u"^"},
    {15, u"\"'`"},
    {16, u"ー"},
};

// What a character would become, and so which place on the line speaks for it.
enum Target {
  // These need capitals.
  kCapital,
  kAccentedCapital,
  kCapitalP,
  // AOFFSET_GetShiftMethod compares with this one and with kSmallThorn as the ends of the two
  // groups, so the order of the enumerators matters.
  kCapitalThorn,
  // These need small letters.
  kTall,
  kAccentedTall,
  kAccentedSmall,
  kSmall,
  kDescender,
  kSmallThorn,

  kComma,
  kSlash,
  kApostrophe,
  kUnderscore,
  kHyphen,
  kSmallKana,
  kBasicKana,
};

// Each pair: a code and its alternative. The alternatives of one code are tried in this order.
constexpr struct {
  Target target;
  // For an apostrophe that is class 15, so the quotation mark and the grave accent may stand there
  // as well.
  bool whole_class;  // the place speaks for all codes of the alternative's offset class
  // The length must be even. No code may have more than kMaxSameShapes alternatives over all rows;
  // l has four already: comma, apostrophe, ı and e.
  std::u16string_view pairs;
} kSameShapes[] = {
    {kComma, true, u"/,J,l,1,|,),>,},`,\\,"},
    {kSlash, true, u",/"},
    {kApostrophe, true, u"\\'/'.'C'c'(')'>'}','J'1'l'"},
    {kUnderscore, false, u"-_"},
    {kHyphen, false, u"_-"},
    {kDescender, false, u"9q9g"},
    {kSmall, false, u"CcOoPpSsUuVvWwXxZzhnlıleÇçØøŞşŲųƠơƯư"},
    {kCapital, false, u"cCg9oOq9sSuUvVwWxXzZçÇøØşŞųŲơƠưƯ"},
    {kAccentedCapital, false, u"iİòÒóÓôÔõÕöÖùÙúÚûÛüÜćĆĉĈčČőŐśŚšŠūŪůŮűŰźŹżŻžŽ"},
    {kCapitalP, false, u"pP"},
    {kAccentedSmall, false, u"ÒòÓóÔôÕõÖöÙùÚúÛûÜüĆćĈĉČčİiĺíŐőŚśŠšŪūŮůŰűŹźŻżŽž"},
    {kSmallThorn, false, u"Þþ"},
    {kAccentedTall, false, u"íĺ"},
    {kCapitalThorn, false, u"þÞ"},
    {kTall, false, u"ıl"},
    {kBasicKana, false, u"ぁあぃいぅうぇえぉおっつゃやゅゆょよゎわァアィイゥウェエォオヵカヶケッツャヤュユョヨヮワ"},
    {kSmallKana, false, u"あぁいぃうぅえぇおぉつっやゃゆゅよょわゎアァイィウゥエェオォカヵケヶツッヤャユュヨョワヮ"},
};

constexpr int kSensitiveLimit = 1000;
constexpr int kMixedSensitiveLimit = 80;  // mixed requests measure on the common scale

// Whether a box's place, on a line with this base and text height, speaks against the target.
bool IsMisplaced(Target target, char16_t code, char16_t alt, int32_t size, int32_t base, const tagKAVRECT& box) {
  const int32_t t = box.nTop;
  const int32_t b = box.nBottom;
  // With base 100 and size 40, top is 61 and accent_top 41. The comparisons below are multiplied
  // out so that no fraction is lost.
  const int32_t top = base - size + 1;                 // of capitals
  const int32_t accent_top = base - 3 * size / 2 + 1;  // of capitals with accents
  switch (target) {
    case kCapital:
    case kTall:
      // A capital may begin up to a fifth of the way down to the base, here at 68 at most.
      return 5 * t > base + 4 * top;
    case kAccentedCapital:
    case kAccentedTall:
      return 5 * t > base + 4 * accent_top;
    case kCapitalP:
      return 4 * t > 3 * top + base;
    case kCapitalThorn:
      return base < b;
    case kAccentedSmall:
      return 10 * t < 7 * accent_top + 3 * base;
    case kSmall:
      // A small letter begins at least a third of the way down, here at 74 or below. A top from 69
      // to 73 suits neither size, so the reading stays as it is.
      return 3 * t < base + 2 * top;
    case kDescender:
      return 2 * t < top + base;
    case kSmallThorn:
      return base > b;
    case kComma:
      // With base 100 and size 40, a comma spans at most 20 and begins at y = 88 or more, while a
      // slash spans at least 20 and begins at 80 or less.
      return size < 2 * (b - t) || t < base - size / 3 + 1;
    case kSlash:
      return size > 2 * (b - t) || t > base - size / 2;
    case kApostrophe:
      return size < 2 * (b - t) || b > base - size / 2;
    case kUnderscore:
      return t <= base - size / 3;
    case kHyphen:
      return b > base - size / 3;
    case kSmallKana:
    case kBasicKana: {
      SmallKanaInfo info{};
      // The measures are looked up by the full-sized kana, which is the code or its alternative
      // depending on the direction.
      info.basic = target == kSmallKana ? code : alt;
      if (!GetSmallKanaInfo(&info)) return true;
      const int32_t height = 100 * (b + 1 - t);
      const int32_t limit = info.size * size;
      const int32_t middle = info.position * top + (100 - info.position) * base;
      // A small kana must be both low in height and low on the line. A basic one is refused only
      // if both hold, so a box with just one of the signs may become basic but not small.
      if (target == kSmallKana) return height > limit || 100 * t < middle;
      return height < limit && 100 * t > middle;
    }
  }
  return true;
}

bool AOFFSET_SensitiveCode(char16_t code) { return IsAmong(u"g9eq,'", code); }

bool AOFFSET_IsInCand(const tagKAVRC& rc, const tagKAVRESULT& result, char16_t code) {
  // Other codes need no support from the matcher.
  if (!AOFFSET_SensitiveCode(code)) return true;
  const int32_t limit = (rc.nRecogOption & kMixedOptions) != 0 ? kMixedSensitiveLimit : kSensitiveLimit;
  // Stops at the first candidate beyond the limit, which relies on the list being sorted by
  // distance.
  for (int i = 0; i < result.nCand && result.udCandList[i].nDist <= limit; ++i) {
    if (result.udCandList[i].unCode == code) return true;
  }
  return false;
}

bool AOFFSET_IsAllowedCode(const tagKAVRC& rc, char16_t code, bool run_on) {
  const uint32_t mode = rc.nRecogMode;
  // Languages only add letters: a code refused here can still be admitted by the classes below.
  const bool has_languages = rc.nEuroLang1 != 0 || rc.nEuroLang2 != 0;
  if ((mode & kLetterModes) != 0 && has_languages && kavIsValidEuroAlpha(rc, code, run_on)) return true;
  if ((mode & kSymbolMode) != 0 &&
      ((rc.nRecogOption & kMixedSymbols) != 0 ? IsMixSymbolMode(code) : IsSymbolMode(code))) {
    return true;
  }
  return ((mode & kUpperMode) != 0 && IsUpperAlpha(code)) || ((mode & kLowerMode) != 0 && IsLowerAlpha(code)) ||
         ((mode & kDigitMode) != 0 && IsNumericMode(code)) || ((mode & kHiraganaMode) != 0 && IsHiraganaCode(code)) ||
         ((mode & kKatakanaMode) != 0 && IsKatakanaCode(code));
}

}  // namespace

int AOFFSET_GetOffsetOfCode(char16_t code) {
  for (const auto& [offset, codes] : kOffsetClasses) {
    if (codes.find(code) != codes.npos) return offset;
  }
  return 0;
}

bool AOFFSET_GetBasePosition(char16_t code, const tagKAVRECT& box, tagBASEPOS* position) {
  // The position is left untouched then, so look at the result before using it.
  if (code == 0) return false;
  const int32_t t = box.nTop;
  const int32_t b = box.nBottom;
  const int32_t width = box.Width();
  const int32_t height = b + 1 - t;
  const int offset = AOFFSET_GetOffsetOfCode(code);
  // Class 0 keeps these values: the box stands on the base and is as high as a capital.
  int32_t base = b;
  int32_t size = height;
  switch (offset) {
    case 1:
      size = 2 * height;
      break;
    case 2:
      base = (t + b) / 2;
      break;
    case 3:
      base = (t + 2 * b) / 3;
      size = 2 * height / 3;
      break;
    case 4:
      size = 5 * height / 4;
      break;
    case 5:
      // The accent takes the upper third, which matches accent_top in IsMisplaced.
      size = 2 * height / 3;
      break;
    case 6:
      base = b + height / 4;
      size = 5 * height / 4;
      break;
    case 8:
      base = b + height / 2;
      size = 2 * height;
      break;
    case 9:
      base = (t + b) / 2;
      // Multiples of a tiny mark's height say little, so up to a difference of 7 the size is
      // fixed: a comma from 40 to 45 gets 21 instead of 3 * 6 = 18.
      size = b - t <= 7 ? 21 : 3 * height;
      break;
    case 10:
      base = (t + b) / 2;
      // A full stop tells nothing about the height; 1 still differs from the 0 of an empty record.
      size = 1;
      break;
    case 11:
      base = (t + b) / 2;
      size = 3 * width / 2;
      break;
    case 12:
    case 13:
      // Flat strokes have no useful height, so their width gives the measure.
      base = b + width;
      size = 3 * width / 2;
      break;
    case 14:
      base = b + 3 * (b - t) / 2;
      size = 5 * (b - t) / 2;
      break;
    case 15:
      size = b - t <= 7 ? 21 : 5 * height / 2;
      // Reckoned from the top, where the mark hangs, and so only after the size is known.
      base = t + size;
      break;
    case 16:
      base = b + width;
      size = width;
      break;
  }
  *position = {offset, (box.nLeft + box.nRight) / 2, base, size};
  return true;
}

SameShapes AOFFSET_GetSameShapes(const tagKAVRC& rc, char16_t code, const tagKAVRESULT& result) {
  SameShapes shapes{};
  for (const auto& entry : kSameShapes) {
    for (size_t i = 0; i < entry.pairs.size(); i += 2) {
      const char16_t alt = entry.pairs[i + 1];
      if (entry.pairs[i] != code || !AOFFSET_IsAllowedCode(rc, alt, engine._bAlnumWordRec) ||
          !AOFFSET_IsInCand(rc, result, alt)) {
        continue;
      }
      shapes.codes[shapes.count++] = alt;
    }
  }
  return shapes;
}

Shift AOFFSET_GetShiftMethod(const tagKAVRC& rc, char16_t code, char16_t alt, int32_t size, int32_t base,
                             const tagKAVRECT& box) {
  for (const auto& entry : kSameShapes) {
    for (size_t i = 0; i < entry.pairs.size(); i += 2) {
      if (entry.pairs[i] != code || entry.pairs[i + 1] != alt) continue;
      // The place alone isn't enough: the request must admit the case of letters that the target
      // belongs to.
      if (entry.target <= kCapitalThorn && (rc.nRecogMode & kUpperMode) == 0) return Shift::kKeep;
      if (entry.target > kCapitalThorn && entry.target <= kSmallThorn && (rc.nRecogMode & kLowerMode) == 0) {
        return Shift::kKeep;
      }
      if (IsMisplaced(entry.target, code, alt, size, base, box)) return Shift::kKeep;
      return entry.whole_class ? Shift::kClass : Shift::kCode;
    }
  }
  return Shift::kKeep;
}

}  // namespace umber
