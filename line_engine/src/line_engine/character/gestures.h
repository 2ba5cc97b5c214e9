#pragma once

#include "line_engine/character/strokes.h"
#include "line_engine/script.h"

namespace line_engine {

// Control codes that a gesture stands for.
enum Gesture {
  kNoGesture = 0,
  kBackspace = 8,
  kTab = 9,
  kReturn = 13,
  kUpwardStroke = 16,
  kEditZ = 26,
  kEditC = 27,
  kEditV = 28,
  kEditX = 29,
  kEditA = 30,
  kSpace = 32,
};

// A stroke straight to the left, or one with a corner: down and right (a space), up and right (a tab), down and left
// (return).
Gesture FindStrokeGesture(const Script& script, const InkPoint* ink, const StrokeBox& stroke);

// A tall thin stroke from the bottom to the top.
bool IsUpwardStroke(const InkPoint* ink, const StrokeBox& stroke);

// An arch on the left, over the beginning of the rest, announces a letter that names a command.
bool IsArchBeforeLetter(const InkPoint* ink, std::span<const StrokeBox> strokes);
// That letter's command.
Gesture CommandOf(uint32_t letter);

// Two upward strokes, drawn first, with all others between them.
bool IsBetweenBrackets(const Script& script, const InkPoint* ink, std::span<const StrokeBox> strokes);

}  // namespace line_engine
