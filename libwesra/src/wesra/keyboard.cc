/*
 * Converts between Hangul and the Latin keys it is typed with, by way of Unicode units. Both
 * directions share three tables of keys, whose indexes are the numbers of initial, vowel and final
 * in a Unicode syllable: one takes a syllable apart into these indexes, the other reads keys from
 * left to right and puts a syllable together. The order of the tables must therefore not change.
 * Both copy their input before they clear the output.
 */
#include "wesra/keyboard.h"

#include <algorithm>
#include <iterator>

#include "cconv/korean.h"
#include "wesra/syllable.h"

namespace kavrin::wesra {
namespace {

// The letters of a syllable in the order of Unicode; a double one takes two keys.
constexpr std::string_view kInitials[] = {"r", "R", "s", "e", "E", "f", "a", "q", "Q", "t",
                                          "T", "d", "w", "W", "c", "z", "x", "v", "g"};
constexpr std::string_view kVowels[] = {"k",  "o", "i", "O",  "j",  "p",  "u", "P", "h",  "hk", "ho",
                                        "hl", "y", "n", "nj", "np", "nl", "b", "m", "ml", "l"};
// The empty first entry stands for a syllable without a final.
constexpr std::string_view kFinals[] = {"",   "r",  "R", "rt", "s",  "sw", "sg", "e", "f", "fr", "fa", "fq", "ft", "fx",
                                        "fv", "fg", "a", "q",  "qt", "t",  "T",  "d", "w", "c",  "z",  "x",  "v",  "g"};
constexpr WideChar kFirstSyllable = 0xAC00;
constexpr WideChar kLastSyllable = 0xD7A3;
// In the order of kInitials, so that an index into one serves for the other.
constexpr std::u16string_view kLetters = u"ㄱㄲㄴㄷㄸㄹㅁㅂㅃㅅㅆㅇㅈㅉㅊㅋㅌㅍㅎ";
constexpr WideChar kFirstVowel = u'ㅏ';

template <size_t kSize>
int Find(const std::string_view (&table)[kSize], std::string_view keys) {
  const auto* found = std::find(std::begin(table), std::end(table), keys);
  // No keys give -1, too; otherwise they would match the empty first entry of kFinals.
  return found == std::end(table) || keys.empty() ? -1 : static_cast<int>(found - table);
}

// The longest entry that the keys begin with, at most two keys.
template <size_t kSize>
int FindLongest(const std::string_view (&table)[kSize], std::string_view keys) {
  // Two keys are tried first, so that hk is ㅘ and not ㅗ with a k left over.
  const int two = keys.size() < 2 ? -1 : Find(table, keys.substr(0, 2));
  return two >= 0 ? two : Find(table, keys.substr(0, 1));
}

bool IsCommon(WideChar unit) { return SyllableIndex(Johab(unit)) >= 0; }

void Append(WideChar unit, TypedText* text) {
  char bytes[2];
  text->Append({bytes, utility::korean::NarrowUnits(&unit, 1, bytes, sizeof(bytes))});
}

}  // namespace

bool HangulToKeys(std::string_view text, TypedText* keys) {
  const TypedText from(text);
  WideChar units[TypedText::room()];
  const size_t count = utility::korean::WidenBytes(from.c_str(), from.size(), units, std::size(units));
  // Also holds for an empty text, which gives false and leaves `keys` as it was.
  if (std::all_of(units, units + count, IsCommon)) return false;
  keys->Clear();
  for (const WideChar unit : std::u16string_view(units, count)) {
    if (unit >= kFirstSyllable && unit <= kLastSyllable) {
      // There are 21 times 28, or 588, syllables for each initial. 한 has the place 10588: initial
      // 18 is g, vowel 0 is k and final 4 is s, together gks.
      const int place = unit - kFirstSyllable;
      keys->Append(kInitials[place / 588]);
      keys->Append(kVowels[place / 28 % 21]);
      keys->Append(kFinals[place % 28]);
    } else if (const size_t letter = kLetters.find(unit); letter != std::u16string_view::npos) {
      keys->Append(kInitials[letter]);
    } else if (unit >= kFirstVowel && unit < kFirstVowel + std::size(kVowels)) {
      keys->Append(kVowels[unit - kFirstVowel]);
    } else {
      // Other characters stay as they are, among them pairs like ㄳ, which kLetters doesn't have.
      Append(unit, keys);
    }
  }
  return true;
}

bool KeysToHangul(std::string_view keys, TypedText* text) {
  // Most keys give the same letter with shift.
  TypedText typed(keys);
  for (char* key = typed.data(); *key != 0; ++key) {
    // These seven capitals are keys of their own, such as T for ㅆ; G becomes g.
    if (*key >= 'A' && *key <= 'Z' && std::string_view("QWERTOP").find(*key) == std::string_view::npos)
      *key += 'a' - 'A';
  }
  keys = typed;
  text->Clear();
  bool common = true;
  while (!keys.empty()) {
    const int initial = Find(kInitials, keys.substr(0, 1));
    const int vowel = FindLongest(kVowels, keys.substr(initial < 0 ? 0 : 1));
    // Stays the key itself when it is neither a consonant nor a vowel.
    WideChar unit = static_cast<uint8_t>(keys[0]);
    size_t used = 1;
    if (initial >= 0 && vowel >= 0) {
      used += kVowels[vowel].size();
      int final = 0;
      // A consonant in front of a vowel begins the next syllable.
      for (size_t size = 2; size > 0 && final <= 0; --size) {
        if (keys.size() < used + size || Find(kVowels, keys.substr(used + size).substr(0, 1)) >= 0) continue;
        final = Find(kFinals, keys.substr(used, size));
      }
      final = std::max(final, 0);
      used += kFinals[final].size();
      unit = static_cast<WideChar>(kFirstSyllable + (initial * 21 + vowel) * 28 + final);
    } else if (initial >= 0) {
      unit = kLetters[initial];
    } else if (vowel >= 0) {
      unit = static_cast<WideChar>(kFirstVowel + vowel);
      used = kVowels[vowel].size();
    }
    // One other character settles the answer, but the text is still converted to its end.
    common = common && IsCommon(unit);
    Append(unit, text);
    keys.remove_prefix(used);
  }
  return common;
}

}  // namespace kavrin::wesra
