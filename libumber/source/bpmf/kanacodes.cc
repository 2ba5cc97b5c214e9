/*
 * Looks up facts about kana codes: their small and marked forms, where a mark sits, and which kana
 * may follow which. The strings of pairs hold a basic kana at even places and its marked form
 * right after it; FindPartner and GetKanaType both depend on that layout. The tables are constant
 * and the functions keep no state, so calls can come in any order.
 */
#include "bpmf/kanacodes.h"

#include <string_view>

#include "common/charclass.h"

namespace umber {
namespace {

constexpr std::u16string_view kSmall = u"ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ";

// Each basic kana and its form with a mark.
constexpr std::u16string_view kVoiced =
    u"かがきぎくぐけげこごさざしじすずせぜそぞただちぢつづてでとどはばひびふぶへべほぼゝゞ"
    u"ウヴカガキギクグケゲコゴサザシジスズセゼソゾタダチヂツヅテデトドハバヒビフブヘベホボヽヾ";
constexpr std::u16string_view kSemiVoiced = u"はぱひぴふぷへぺほぽハパヒピフプヘペホポ";

constexpr SmallKanaInfo kSmallForms[] = {
    {u'あ', u'ぁ', 65, 65}, {u'い', u'ぃ', 40, 50}, {u'う', u'ぅ', 65, 65}, {u'え', u'ぇ', 65, 65},
    {u'お', u'ぉ', 65, 65}, {u'つ', u'っ', 55, 60}, {u'や', u'ゃ', 73, 70}, {u'ゆ', u'ゅ', 73, 70},
    {u'よ', u'ょ', 65, 63}, {u'わ', u'ゎ', 65, 65}, {u'ア', u'ァ', 73, 70}, {u'イ', u'ィ', 65, 70},
    {u'ウ', u'ゥ', 73, 73}, {u'エ', u'ェ', 42, 53}, {u'オ', u'ォ', 73, 73}, {u'カ', u'ヵ', 65, 65},
    {u'ケ', u'ヶ', 65, 65}, {u'ツ', u'ッ', 60, 60}, {u'ヤ', u'ャ', 73, 73}, {u'ユ', u'ュ', 45, 75},
    {u'ヨ', u'ョ', 67, 67}, {u'ワ', u'ヮ', 65, 73},
};

constexpr struct {
  char16_t code;
  MarkPlace place;
} kMarkPlaces[] = {
    {u'が', {54, 39, 29}}, {u'ぎ', {49, 47, 30}}, {u'ぐ', {57, 49, 36}}, {u'げ', {55, 52, 31}}, {u'ご', {59, 64, 38}},
    {u'ざ', {52, 51, 32}}, {u'じ', {40, 45, 38}}, {u'ず', {49, 40, 27}}, {u'ぜ', {59, 42, 28}}, {u'ぞ', {55, 45, 29}},
    {u'だ', {47, 42, 27}}, {u'ぢ', {50, 44, 28}}, {u'づ', {77, 77, 48}}, {u'で', {68, 50, 39}}, {u'ど', {59, 48, 37}},
    {u'ば', {58, 48, 31}}, {u'ぱ', {60, 40, 32}}, {u'び', {61, 42, 34}}, {u'ぴ', {64, 40, 36}}, {u'ぶ', {45, 37, 26}},
    {u'ぷ', {48, 36, 30}}, {u'べ', {50, 52, 41}}, {u'ぺ', {55, 46, 42}}, {u'ぼ', {58, 47, 28}}, {u'ぽ', {64, 42, 36}},
    {u'ゞ', {56, 64, 52}}, {u'ガ', {66, 38, 42}}, {u'ギ', {44, 46, 29}}, {u'グ', {61, 52, 35}}, {u'ゲ', {53, 48, 33}},
    {u'ゴ', {70, 68, 39}}, {u'ザ', {54, 47, 31}}, {u'ジ', {55, 59, 34}}, {u'ズ', {63, 53, 37}}, {u'ゼ', {61, 46, 31}},
    {u'ゾ', {62, 59, 33}}, {u'ダ', {55, 55, 29}}, {u'ヂ', {50, 41, 26}}, {u'ヅ', {66, 66, 34}}, {u'デ', {55, 56, 32}},
    {u'ド', {31, 39, 30}}, {u'バ', {56, 52, 36}}, {u'パ', {61, 44, 38}}, {u'ビ', {58, 54, 40}}, {u'ピ', {58, 43, 40}},
    {u'ブ', {82, 69, 51}}, {u'プ', {74, 59, 43}}, {u'ベ', {49, 47, 37}}, {u'ペ', {58, 44, 45}}, {u'ボ', {47, 46, 28}},
    {u'ポ', {54, 32, 32}}, {u'ヴ', {49, 41, 27}}, {u'ヾ', {59, 82, 57}},
};

// The second of the pair that begins with the code, 0 if there is none.
char16_t FindPartner(std::u16string_view pairs, char16_t code) {
  // Steps by two, so a marked form is never taken for a basic one: か gives が, but が gives 0. The
  // string must have an even length.
  for (size_t i = 0; i < pairs.size(); i += 2) {
    if (pairs[i] == code) return pairs[i + 1];
  }
  return 0;
}

}  // namespace

bool IsHiraganaCode(char16_t code) { return code >= 0x3041 && code <= 0x309e; }
bool IsKatakanaCode(char16_t code) {
  return (code >= 0x30a1 && code <= 0x30fe) || code == kDakuten || code == kHandakuten;
}

KanaType GetKanaType(char16_t code) {
  // Comes first because the ranges below contain small kana too, which would otherwise pass for
  // basic ones.
  if (IsAmong(kSmall, code)) return KanaType::kSmall;
  const bool is_letter = (code >= u'ぁ' && code <= u'ん') || (code >= u'ァ' && code <= u'ヴ');
  if (!is_letter && !IsAmong(u"ゝゞーヽヾ", code)) return KanaType::kNone;
  const size_t voiced = kVoiced.find(code);
  // は is found here at an even place and is basic already, so the second string matters for ぱ and
  // its like. Letters in neither string, such as な, are basic.
  if (voiced != kVoiced.npos) return voiced % 2 == 0 ? KanaType::kBasic : KanaType::kVoiced;
  const size_t semi_voiced = kSemiVoiced.find(code);
  return semi_voiced != kSemiVoiced.npos && semi_voiced % 2 != 0 ? KanaType::kSemiVoiced : KanaType::kBasic;
}

bool GetSmallKanaInfo(SmallKanaInfo* info) {
  for (const SmallKanaInfo& form : kSmallForms) {
    // The caller sets basic to choose the row. Without a match info stays untouched, which
    // GetSmallKana relies on.
    if (form.basic != info->basic) continue;
    *info = form;
    return true;
  }
  return false;
}

char16_t GetSmallKana(char16_t code) {
  // Starts with the code as its own small form, so つ gives っ but か gives か. Comparing the answer
  // with the code tells whether there is a small form.
  SmallKanaInfo info{code, code, 0, 0};
  GetSmallKanaInfo(&info);
  return info.small;
}

char16_t GetKanaCompCode(char16_t base, char16_t mark, bool body) {
  if (mark == kHandakuten) return FindPartner(kSemiVoiced, base);
  if (mark != kDakuten) return 0;
  // リ has no partner in the table, so without body it gives 0.
  return body && base == u'リ' ? u'ゾ' : FindPartner(kVoiced, base);
}

// True for both か and が, whereas ConvertableKana takes か but not が.
bool ExistDakuonCode(char16_t code) { return HasSoundMark(code) || FindPartner(kVoiced, code) != 0; }
bool ConvertableKana(char16_t code) { return FindPartner(kVoiced, code) != 0; }

const MarkPlace* GetDakutenMeanPos(char16_t code) {
  for (const auto& row : kMarkPlaces) {
    // Points into the constant table, so it stays valid. Callers have to expect null for a code
    // without a row.
    if (row.code == code) return &row.place;
  }
  return nullptr;
}

bool KANACTX_MayFollow(char16_t before, char16_t code, KANACTX_MODE mode) {
  // A before of 0 skips these rules, so ゃ passes. The repeat marks below still fail, as 0 is in
  // neither range.
  if (mode == kAllKanaRules && before != 0) {
    if (IsAmong(u"ゃゅょ", code) && !IsAmong(u"きぎしじちぢにひびぴみり", before)) return false;
    if (IsAmong(u"ャュョ", code) && !IsAmong(u"キギシジチヂニヒビピミリ", before)) return false;
    // Refuses voiced kana after っ, such as が, but takes ぱ. There is no such rule for ッ.
    if (before == u'っ' && !IsAmong(u"かきくけこさしすせそたちつてとぱぴぷぺぽ", code)) return false;
  }
  // The ranges end before the repeat marks and ー, so ゝ can't follow ゝ, nor ヽ follow ー.
  const bool after_hiragana = before >= u'ぁ' && before <= u'ん';
  const bool after_katakana = before >= u'ァ' && before <= u'ヴ';
  switch (code) {
    case u'ゝ':
      return after_hiragana;
    case u'ゞ':
      // Takes か and が before it, but not な, which has no voiced form.
      return after_hiragana && ExistDakuonCode(before);
    case u'ヽ':
      return after_katakana;
    case u'ヾ':
      return after_katakana && ExistDakuonCode(before);
    default:
      return true;
  }
}

}  // namespace umber
