#pragma once

#include "common/calls.h"

// What is known of a kana by its code.
namespace umber {

inline constexpr char16_t kDakuten = u'゛';
inline constexpr char16_t kHandakuten = u'゜';

enum class KanaType { kNone, kBasic, kSmall, kVoiced, kSemiVoiced };
KanaType GetKanaType(char16_t code);
inline bool HasSoundMark(char16_t code) { return GetKanaType(code) >= KanaType::kVoiced; }

// The small form of a basic kana; other codes, and those without one, stay as they are.
char16_t GetSmallKana(char16_t code);

// What a basic kana and a sound mark make, 0 for nothing. body: the kana was read without the mark, and the body of a
// ゾ looks like a リ.
char16_t GetKanaCompCode(char16_t base, char16_t mark, bool body);
// Whether the code has a sound mark or can get ゛.
bool ExistDakuonCode(char16_t code);

// Where writers put the sound mark of a kana: how far its centre lies right of that of the body and above it, and its
// size, in percent of the body's size.
struct MarkPlace {
  int dx, dy, size;
};
// Null for a code without a mark.
const MarkPlace* GetDakutenMeanPos(char16_t code);

}  // namespace umber
