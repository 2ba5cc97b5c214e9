#pragma once

#include <cstdint>
#include <span>

#include "line_engine/character_model.h"
#include "line_engine/ink.h"
#include "line_engine/limits.h"

namespace line_engine {

// What the engine's calls answer. 0 is success, everything else a failure.
enum [[nodiscard]] Result : int32_t{
    kSuccess = 0,
    kNothing = -1,  // nothing recognised, or an argument is missing
    kWorkSpaceTooSmall = -2,
    kNoModel = -3,
    kNoResult = -20,
    kNoContext = -21,
    kUnalignedDictionary = -22,
    kWrongRange = -23,
    kWrongMode = -24,
};

// A character code, or while the search runs the class of one. The smaller the distance, the better.
struct Candidate {
  uint32_t code;
  uint32_t distance;

  // Best first. Equal distances keep the order of classes, so that results don't depend on how a list was sifted.
  friend bool operator<(const Candidate& a, const Candidate& b) {
    return a.distance != b.distance ? a.distance < b.distance : a.code < b.code;
  }
  bool operator==(const Candidate&) const = default;
};

// The box or line in which a character was written, in the ink's units.
struct WritingBox {
  int16_t left;
  int16_t top;
  int16_t width;
  int16_t height;
};

struct CharacterRequest {
  const CharacterModel* model = nullptr;
  uint32_t language = 1;
  // Which characters are admitted; the model says what the bits mean. kEditCommands lets a caret with a letter behind
  // it be a command.
  uint32_t range = 0;
  static constexpr uint32_t kEditCommands = 0x80;
  int count = 10;  // kMaxCandidates at most
  // The engine allocates nothing. The model's work_size tells how many bytes it needs.
  std::span<Candidate> work;
  const WritingBox* box = nullptr;
  // Only these codes, ascending. Empty: all that the range admits.
  std::span<const uint16_t> allowed;
};

struct CharacterResult {
  int count = 0;
  Candidate candidates[kMaxCandidates];
};

// Recognises the strokes of one character. A gesture comes as the only candidate, a control code from 8 to 32.
Result RecognizeCharacter(const InkPoint* ink, const CharacterRequest& request, CharacterResult* result);

// Only looks whether ink is a gesture: its control code, 3 to 5 for ink between brackets, or 0.
int FindGesture(const InkPoint* ink, const CharacterRequest& request);

}  // namespace line_engine
