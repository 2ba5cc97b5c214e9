// Marks that were written apart from their letters: bars (XT), dots and accents (ST), punctuation, and the breaks
// between strokes. By time they stand at the word's end; here they get to where they belong.
#pragma once

#include "lowlevel/types.h"

namespace lowlevel {

// `extra` of a bar while it is placed.
inline constexpr uint8_t kPlaced = 0x01;
inline constexpr uint8_t kCutBar = 0x02;      // was the beginning of a stroke
inline constexpr uint8_t kAtCrossing = 0x04;  // stands beside a letter that it crosses
inline constexpr uint8_t kSecondCopy = 0x08;  // of a bar over two letters
inline constexpr uint8_t kRightOfLetter = 0x20;

// And of a dot.
inline constexpr uint8_t kUmlaut = 0x02;
inline constexpr uint8_t kQuote = 0x08;
inline constexpr uint8_t kCedilla = 0x10;
inline constexpr uint8_t kCedillaAtPoint = 0x30;  // point1 tells where it belongs
inline constexpr uint8_t kRing = 0x40;

// x of a point once the word's slant is taken out, as at the middle of the line.
inline constexpr int kMiddleLine = (kUpperLine + kBaseLine) / 2;
int Upright(const low_type* low, int i);

// What a bar crosses: point1 and point2 are points of two stems, or kNone. Null if the bar wasn't drawn as one.
const SPEC_TYPE* CrossedStems(const low_type* low, const SPEC_TYPE* bar);

// A pair of passes of which the later lies in first..last and the earlier doesn't; null without one. find_CROSSLowest
// takes the lowest of them.
SPEC_TYPE* find_CROSS(const low_type* low, int first, int last);
SPEC_TYPE* find_CROSSLowest(const low_type* low, int first, int last);

// The next element with a place in the line: no angle, movement or bar.
SPEC_TYPE* GetNextNonWeakElem(SPEC_TYPE* e);

void placement_XT_ST(low_type* low);
void FindDArcs(low_type* low);

// --- Marks over letters

void find_umlaut(low_type* low);
void find_angstrem(low_type* low);
void find_numero(low_type* low);

// --- Punctuation

// Whether a mark belongs to no letter. It then stays where it is, or has been moved.
bool punctuation(low_type* low, const SPEC_TYPE* carrier, SPEC_TYPE* mark);
bool RestoreApostroph(low_type* low, SPEC_TYPE* mark);
// Takes a mark and its neighbour for quotation marks and moves them to the word's edge.
bool FindQuotes(low_type* low, SPEC_TYPE* mark);
// Puts a wide break behind a mark, unless it is the last element.
void insert_drop(low_type* low, SPEC_TYPE* mark);
// A new break behind an element; null when the list is full.
SPEC_TYPE* AddBreak(low_type* low, SPEC_TYPE* after, int shape, int extra, int first, int last);
void FindMisplacedParentheses(low_type* low);

// --- Breaks

// Whether the stroke `second` rises over the word's first: a tall letter in two strokes. a..s and b..c are their
// points.
bool SecondHigherFirst(const low_type* low, const SPEC_TYPE* brk, int a, int s, int b, int c);
void InsertBreakBeforeRightKrest(low_type* low);
void del_ZZ_HATCH(low_type* low);
void CheckStrokesForDxTimeMatch(low_type* low);
void change_last_IU_height(low_type* low);
void make_different_breaks(low_type* low);
void AdjustZZ_BegEnd(low_type* low);
void CheckSequenceOfElements(low_type* low);

}  // namespace lowlevel
