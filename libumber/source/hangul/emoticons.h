#pragma once

#include "hangul/spanchoice.h"

// Hangul between emoticons. No line is read this way yet: these judge single spans.
namespace umber {

// Whether so many strokes can be the sign. With bare_only a > or ( isn't one.
bool CheckValidEmoBlock(const tagKAVRC& rc, char16_t code, int strokes, bool bare_only);

enum EmoVerdict { kRejected = -1, kKept, kKeptBesideSign };
// Puts a punctuation mark first if the span is as small as one, or judges by the span's shape whether the first
// candidate can be the syllable or letter that it says; if not, its distance grows. There is a candidate.
EmoVerdict ChooseEmoHangulJaso(const tagKAVRC& rc, const Span& span, tagKAVRESULT& result);

}  // namespace umber
