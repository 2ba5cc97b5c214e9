#pragma once

#include <cstdint>

namespace line_engine {

// One character.
inline constexpr int kMaxStrokes = 64;
// With the marks. Callers thin longer ink, or its end is lost.
inline constexpr int kMaxCharacterPoints = 2048;
inline constexpr int kMaxCandidates = 16;
// Simplified and traditional forms together.
inline constexpr int kMaxExpandedCandidates = 32;
inline constexpr int kMaxFeatures = 1284;
// To which a model brings them.
inline constexpr int kMaxDimensions = 1024;
// Feature types, 1 to this.
inline constexpr int kFeatureTypes = 5;

// Bytes that a model may ask for while it reads a character, and those of its result.
inline constexpr int32_t kCharacterWorkSpace = 36864;

// A line. Callers give longer ones in pieces.
inline constexpr int kMaxRun = 7;  // blocks of a character
inline constexpr int kMaxLineText = 15;
inline constexpr int kMaxLineCodes = 2 * kMaxLineText;  // with the spaces between Latin words
inline constexpr int kMaxLineTexts = 10;

}  // namespace line_engine
