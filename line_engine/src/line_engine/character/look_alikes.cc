// The first run of look-alikes in the list gets its best distance throughout, blended into the distances that the
// search found. Only codes of a certain set take part ("taken" below); the others keep their places between them.

#include <algorithm>
#include <utility>

#include "line_engine/character/candidate_steps.h"

namespace line_engine {

namespace {

constexpr uint16_t kNotTaken = 0xFFFF;
constexpr int kMaxList = 32;

// One code for each shape.
uint16_t ShapeOf(uint16_t code) {
  // Full-width forms fold onto ASCII: 0xFF21 becomes 0x41.
  if (code >= 0xFF01 && code <= 0xFF5E) return static_cast<uint16_t>(code - 0xFEE0);
  static constexpr uint16_t kShapes[][2] = {{0x0027, 0x002C}, {0x002E, 0x3001}, {0x005F, 0x002D}, {0x0063, 0x0043},
                                            {0x006F, 0x004F}, {0x0075, 0x0055}, {0x00B7, 0x3001}, {0x2014, 0x4E00},
                                            {0x2019, 0x002C}, {0x2018, 0x005C}, {0x3014, 0x005B}, {0x3015, 0x005D}};
  for (const auto& [from, to] : kShapes) {
    if (from == code) return to;
  }
  return code;
}

bool IsTaken(uint16_t shape) {
  // Must stay in ascending order for the binary search below.
  static constexpr uint16_t kMore[] = {0xE816, 0xE817, 0xE818, 0xE81E, 0xE826, 0xE82B, 0xE82C, 0xE831, 0xE832, 0xE83B,
                                       0xE843, 0xE854, 0xE855, 0xE864, 0xF92C, 0xF979, 0xF995, 0xF9E7, 0xF9F1, 0xFA0C,
                                       0xFA0D, 0xFA0E, 0xFA0F, 0xFA11, 0xFA13, 0xFA14, 0xFA18, 0xFA1F, 0xFA20, 0xFA21,
                                       0xFA23, 0xFA24, 0xFA27, 0xFA28, 0xFA29, 0xFFE1, 0xFFE5};
  return (shape >= 0x3400 && shape <= 0x9FA5) || (shape >= 0x21 && shape <= 0x7E) ||
         (shape >= 0x2014 && shape <= 0x3014) || std::binary_search(std::begin(kMore), std::end(kMore), shape);
}

// 0 for a code without look-alikes. Katakana stand here, but aren't taken.
int GroupOf(uint16_t shape) {
  static constexpr const char16_t* kGroups[] = {u"-一_—", u"口囗ロ", u"0Oo。", u"pP",   u"cC",   u"sS",
                                                u"工エ",  u"才オ",   u"力カ",  u"夕タ", u"卜ト", u"又ヌ",
                                                u"八ハ",  u"木ホ",   u"儿ル",  u"十+"};
  // Groups count from 1, which leaves 0 for "none". kNotTaken is in no group and so gives 0 too.
  int group = 1;
  for (const char16_t* codes : kGroups) {
    for (; *codes; codes++) {
      if (*codes == shape) return group;
    }
    group++;
  }
  return 0;
}

bool IsExcluded(const CharacterModel& model, uint32_t character_class, uint16_t shape) {
  if (shape == u'玉' || shape == u'王') return false;
  for (int i = 0; i < model.unlevelled_starts.size; i++) {
    // The unsigned difference checks both ends of the range at once. With a start of 100 and a
    // count of 5, class 102 gives 2 and is inside, while class 99 wraps round to a huge number and
    // is outside.
    if (character_class - model.unlevelled_starts[i] < model.unlevelled_counts[i]) return true;
  }
  return false;
}

// Sorts the taken entries among the places of taken entries.
template <typename Less, typename Swap>
void SortTaken(const uint16_t* shapes, int count, const Less& less, const Swap& swap) {
  // A selection sort that steps over the places marked kNotTaken: distances 30, (5), 10 become 10,
  // (5), 30. The caller needn't swap `shapes`, since only the marks are read and swaps stay among
  // taken places.
  for (int p = 0; p < count; p++) {
    if (shapes[p] == kNotTaken) continue;
    int best = p;
    for (int q = p + 1; q < count; q++) {
      if (shapes[q] != kNotTaken && less(q, best)) best = q;
    }
    if (best != p) swap(p, best);
  }
}

// Moves a code to the top, where it takes over the distance.
void Promote(uint32_t code, Candidate* list, uint32_t* classes, int count) {
  const auto at = std::find_if(list, list + count, [&](const Candidate& c) { return c.code == code; }) - list;
  // Nothing to do if the code isn't in the list or is at the top already.
  if (at == count || !at) return;
  const uint32_t distance = list[0].distance;
  // The entries above move down one place and keep their distances. Promoting C in A 10, B 20, C
  // 30 gives C 10, A 10, B 20. The classes turn the same way to stay parallel to the list.
  std::rotate(list, list + at, list + at + 1);
  std::rotate(classes, classes + at, classes + at + 1);
  list[0].distance = distance;
}

}  // namespace

void LevelLookAlikes(const CharacterModel& model, Candidate* list, uint32_t* classes, int count) {
  // The arrays below hold kMaxList entries; whatever comes after them in the list stays untouched.
  count = std::min(count, kMaxList);
  if (count < 1) return;
  // Kept now, because the rules at the end ask what stood first before any sorting.
  const uint32_t first_code = list[0].code;
  uint16_t shapes[kMaxList], sorted_shapes[kMaxList];
  int levels[kMaxList], sorted_levels[kMaxList];
  for (int i = 0; i < count; i++) {
    list[i].distance = std::min<uint32_t>(list[i].distance, 0xFFFF);
    shapes[i] = sorted_shapes[i] = ShapeOf(static_cast<uint16_t>(list[i].code));
    levels[i] = static_cast<int>(list[i].distance);
    if (!IsTaken(shapes[i])) {
      shapes[i] = kNotTaken;
      // With level 0 the blend below lowers the distance of such a code: at weight 220, 100
      // becomes 85. An excluded code keeps its own distance as its level and comes out of the
      // blend unchanged.
      levels[i] = 0;
    } else if (IsExcluded(model, classes[i], shapes[i])) {
      shapes[i] = kNotTaken;
    }
  }

  int start = 0;
  while (start < count && !GroupOf(shapes[start])) start++;
  if (start < count) {
    // The run ends at the first entry of another group or one not taken. Distances 40, 52, 60 for
    // 口, 囗, 大 give levels 40, 40, 60.
    int end = start + 1;
    while (end < count && GroupOf(shapes[end]) == GroupOf(shapes[start])) end++;
    std::fill(levels + start, levels + end, *std::min_element(levels + start, levels + end));
  }

  // Sorting works on a copy, as `levels` must still match the unsorted list in the blend.
  std::copy_n(levels, count, sorted_levels);
  SortTaken(
      shapes, count, [&](int a, int b) { return sorted_levels[a] < sorted_levels[b]; },
      [&](int a, int b) {
        std::swap(sorted_levels[a], sorted_levels[b]);
        std::swap(sorted_shapes[a], sorted_shapes[b]);
      });

  const int weight = model.look_alike_weight ? model.look_alike_weight : 220;
  for (int i = 0; i < count; i++) {
    // Level 40 and distance 52 at weight 220 give (40 * 36 + 220 * 52) >> 8 = 50.
    list[i].distance = (levels[i] * (256 - weight) + weight * list[i].distance) >> 8;
  }
  SortTaken(
      shapes, count, [&](int a, int b) { return list[a].distance < list[b].distance; },
      [&](int a, int b) {
        std::swap(list[a], list[b]);
        std::swap(classes[a], classes[b]);
      });
  // The others' distances move between those of their taken neighbours.
  for (int i = 0; i < count && count > 1; i++) {
    if (shapes[i] != kNotTaken) continue;
    int before = i - 1, after = i + 1;
    while (before >= 0 && shapes[before] == kNotTaken) before--;
    while (after < count && shapes[after] == kNotTaken) after++;
    uint32_t& distance = list[i].distance;
    const bool too_near = before >= 0 && list[before].distance > distance;
    const bool too_far = after < count && list[after].distance < distance;
    // Without any taken neighbour both are false, so one exists from here on.
    if (!too_near && !too_far) continue;
    if (before >= 0 && after < count) {
      // Between 50 and 60, a distance of 30 becomes 55.
      distance = (list[before].distance + list[after].distance) >> 1;
    } else {
      distance = list[before >= 0 ? before : after].distance;
    }
  }

  // The calls run in order, so a later one has the last word on the top place.
  const auto promote = [&](uint32_t code) { Promote(code, list, classes, count); };
  if (list[0].code == u'巨' && first_code == 'E') promote('E');
  if (list[0].code == '=' && first_code == u'二') promote(u'二');
  // The best shape by level alone, which may differ from that of list[0] after the blend.
  const uint16_t shape = sorted_shapes[0];
  if (shape == '-' || shape == u'一' || shape == u'—' || shape == '_') promote(shape);
  if (first_code == u'白') promote(u'白');
  if (first_code >= 'a' && first_code <= 'z') promote(first_code);
}

}  // namespace line_engine
