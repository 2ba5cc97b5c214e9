/*
 * Passes the caller's parameters to RecognizeCharacter and hands the candidates back as pairs of
 * 16 bits. A failed recognition answers 0, as does any other command.
 */
#include "line_engine/thai.h"

#include <algorithm>

namespace line_engine {

int32_t TVRecognizeThai(const InkPoint* ink, const TVThaiParam* param, TVThaiResult* results) {
  if (!ink || !param || !results) return kNoModel;
  if (param->command != TVThaiParam::kRecognize) return 0;
  CharacterRequest request;
  request.model = param->model;
  request.language = param->sub_mode;
  request.range = param->range_mask;
  request.count = param->candidate_count;
  request.work = param->workspace;
  request.box = param->writing_box;
  CharacterResult result;
  if (RecognizeCharacter(ink, request, &result) != kSuccess) return 0;
  const int32_t count = std::min(result.count, kMaxThaiResults);
  for (int32_t i = 0; i < count; i++) {
    const Candidate& c = result.candidates[i];
    // A distance above 65,535 stops there, since cut to 16 bits 65,536 would become 0.
    results[i] = {static_cast<uint16_t>(c.code), static_cast<uint16_t>(std::min<uint32_t>(c.distance, 0xFFFF))};
  }
  return count;
}

}  // namespace line_engine
