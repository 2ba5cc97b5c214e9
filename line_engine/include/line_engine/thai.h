#pragma once

#include "line_engine/character.h"

namespace line_engine {

// Recognises one Thai character. The model is opened with kThai.
struct TVThaiParam {
  enum Command : uint16_t { kNone = 0, kRecognize = 1 };
  uint16_t command;
  uint16_t sub_mode;  // the language that the model's entries name
  int32_t candidate_count;
  uint32_t range_mask;
  const WritingBox* writing_box;  // may be null
  std::span<Candidate> workspace;
  const CharacterModel* model;
};

struct TVThaiResult {
  uint16_t code;
  uint16_t score;  // a distance; 0 is best
};

inline constexpr int32_t kThaiWorkSpace = 14336;
inline constexpr int32_t kMaxThaiResults = 10;

// Writes at most kMaxThaiResults, best first, and returns how many; kNoModel when an argument is null.
int32_t TVRecognizeThai(const InkPoint* ink, const TVThaiParam* param, TVThaiResult* results);

}  // namespace line_engine
