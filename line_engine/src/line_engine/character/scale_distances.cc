// A clean letter comes much nearer to its template than a clean ideograph. Each code has a small class for that, and
// the mean class of the leading candidates chooses the straight line by which the whole list is scaled.

#include <algorithm>

#include "line_engine/character/candidate_steps.h"

namespace line_engine {

namespace {

int ScoreClassOf(const CharacterModel& model, uint32_t code) {
  static constexpr uint32_t kFirst[] = {0x20, 0x3400, 0x4E00, 0xE815};
  static constexpr uint32_t kLast[] = {0x7E, 0x4DB5, 0x9FA5, 0xE864};
  for (int i = 0; i < 4; i++) {
    if (code < kFirst[i] || code > kLast[i]) continue;
    const int place = static_cast<int>(code - kFirst[i]);
    return place < model.score_classes[i].size ? static_cast<int8_t>(model.score_classes[i][place]) : 0;
  }
  return 0;
}

int MeanClass(const CharacterModel& model, const Candidate* list, int count) {
  int sum = 0, known = 0;
  for (int i = 0; i < count && known < 4; i++) {
    const int score_class = ScoreClassOf(model, list[i].code);
    if (score_class <= 0) continue;
    sum += score_class;
    known++;
  }
  return known ? (sum + known / 4) / known : 0;
}

}  // namespace

void ScaleDistances(const CharacterModel& model, Candidate* list, int count) {
  const int records = model.score_records.size / static_cast<int>(sizeof(CharacterModel::ScoreRecord));
  if (!records || count < 1) return;
  const int mean = std::min(MeanClass(model, list, count), records - 1);
  const CharacterModel::ScoreRecord record = model.GetScoreRecord(mean);
  const int64_t divisor = record.divisor, base = record.base, multiplier = record.multiplier;
  int64_t offset = record.offset;
  const auto scale = [&](int64_t distance) { return (distance - offset) * multiplier / divisor + base; };
  // Simple characters never look better than this.
  constexpr int64_t kBest = 29000;
  if (mean <= 12 && scale(list[0].distance) < kBest) offset = list[0].distance + (base - kBest) * divisor / multiplier;
  for (int i = 0; i < count; i++) {
    list[i].distance = static_cast<uint32_t>(std::clamp<int64_t>(scale(list[i].distance), 0, 0xFFFF));
  }
}

}  // namespace line_engine
