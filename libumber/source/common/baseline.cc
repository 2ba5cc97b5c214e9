#include "common/baseline.h"

#include <cmath>
#include <optional>

#include "common/calls.h"
#include "common/candidates.h"
#include "common/offsetclass.h"
#include "common/segmentation.h"
#include "common/state.h"

// Each character has a place for every way in which its shape may stand on the line: as a small letter its box says
// that the text is tall, as a capital that it isn't. All combinations are compared by how straight a line the places
// form, how level it is, and how equal the text heights are.
namespace umber {
namespace {

constexpr int kMaxPlaces = kMaxSameShapes + 1;
constexpr int kMaxCombinations = 4096;
constexpr int32_t kClearLead = 4;       // between the best two combinations
constexpr int32_t kMisplacedCost = 25;  // of candidates that don't suit the line

// The places of one character: its own, then one for each other offset class among its alternatives.
struct Row {
  int count = 0;
  tagBASEPOS places[kMaxPlaces];

  template <typename F>
  bool AllEqual(F get) const {
    return count > 0 && std::all_of(places, places + count, [&](const auto& p) { return get(p) == get(places[0]); });
  }
};

struct Line {
  double slope, start;  // y = slope * x + start
  double At(int32_t x) const { return slope * x + start; }
};

// What one combination makes of the line.
struct Fit {
  int32_t score = 32767;
  std::optional<Line> line;
  int32_t size = 0;  // height of capitals
};

// Sums over the places that are chosen for the first rows.
struct Sums {
  int64_t x = 0, y = 0, xx = 0, xy = 0;
  int32_t sizes = 0;  // how many
  int32_t size = 0, largest = 0;

  Sums Add(const tagBASEPOS& p) const {
    Sums sums = *this;
    sums.x += p.nCenterX;
    sums.y += p.nBase;
    sums.xx += int64_t{p.nCenterX} * p.nCenterX;
    sums.xy += int64_t{p.nCenterX} * p.nBase;
    if (p.nSize > 1) {  // marks say nothing
      ++sums.sizes;
      sums.size += p.nSize;
      sums.largest = std::max(sums.largest, p.nSize);
    }
    return sums;
  }
};

Row GetRow(const tagKAVRC& rc, const tagBSEGMENT& character, const tagKAVRECT& box) {
  Row row;
  const char16_t code = character.pudResult->udCandList[character.nCandIdx].unCode;
  const auto add = [&](char16_t c) {
    tagBASEPOS position;
    if (!AOFFSET_GetBasePosition(c, box, &position) || position.nSize == 0) return;
    const auto is_same = [&](const tagBASEPOS& p) { return p.nOffset == position.nOffset; };
    if (std::none_of(row.places, row.places + row.count, is_same)) row.places[row.count++] = position;
  };
  add(code);
  for (const char16_t alt : AOFFSET_GetSameShapes(rc, code, *character.pudResult)) add(alt);
  return row;
}

// The chosen places, side by side for the loops over them.
struct Choice {
  int32_t x[kMaxSegmentBlocks], base[kMaxSegmentBlocks], size[kMaxSegmentBlocks];
  Sums sums[kMaxSegmentBlocks + 1];  // of those before

  void Set(int i, const tagBASEPOS& place) {
    x[i] = place.nCenterX;
    base[i] = place.nBase;
    size[i] = place.nSize;
    sums[i + 1] = sums[i].Add(place);
  }
};

// The fit of n places. One that can't be better than limit isn't finished.
Fit GetFit(const Choice& choice, int n, const tagKAVRECT& box, int32_t limit) {
  const Sums& sums = choice.sums[n];
  Fit fit;
  const int64_t width = n * sums.xx - sums.x * sums.x;
  if (n == 1) {
    fit.line = Line{0, static_cast<double>(box.nBottom)};
    fit.score = 10;
  } else if (width == 0) {
    fit.score = 20;
  } else {
    const double slope = static_cast<double>(n * sums.xy - sums.x * sums.y) / static_cast<double>(width);
    fit.line = Line{slope, (static_cast<double>(sums.y) - slope * static_cast<double>(sums.x)) / n};
    fit.score = static_cast<int32_t>(std::min(std::abs(slope) * 10, 10000.0));
  }

  fit.size = sums.sizes == 0 ? box.nBottom + 1 - box.nTop : sums.size / sums.sizes;
  if (sums.sizes <= 1) {
    fit.score += 10;
  } else {
    int32_t differences = 0;
    for (int i = 0; i < n; ++i) differences += choice.size[i] > 1 ? std::abs(choice.size[i] - fit.size) : 0;
    fit.score += static_cast<int32_t>(int64_t{400} * differences / sums.largest / sums.sizes);
  }

  if (n == 2) {
    // Any two places lie on a line; but they should be level.
    if (fit.line) fit.score += std::abs(choice.base[0] - choice.base[1]) / 2;
  } else if (n > 2 && fit.line) {
    const double worst = static_cast<double>(limit - fit.score) * n;
    double residual = 0;
    for (int i = 0; i < n && residual < worst; ++i) residual += std::abs(fit.line->At(choice.x[i]) - choice.base[i]);
    fit.score += static_cast<int32_t>(residual / n);
  }
  return fit;
}

// The best combination. lead: by how much the second one is worse.
Fit GetBestFit(const Row* rows, int n, const tagKAVRECT& box, int32_t* lead) {
  Choice choice;
  int place[kMaxSegmentBlocks] = {};
  Fit best;
  int32_t second = best.score;
  for (int changed = 0, combination = 0; changed >= 0 && combination < kMaxCombinations; ++combination) {
    for (int i = changed; i < n; ++i) choice.Set(i, rows[i].places[place[i]]);
    const Fit fit = GetFit(choice, n, box, second);
    if (fit.score < best.score) {
      second = best.score;
      best = fit;
    } else {
      second = std::min(second, fit.score);
    }
    for (changed = n - 1; changed >= 0 && ++place[changed] == rows[changed].count; --changed) place[changed] = 0;
  }
  *lead = second - best.score;
  return best;
}

// When the characters alone can't tell, the writing area does.
void UseWritingArea(const tagPATHCANDIDATE& path, const Row* rows, int n, const tagCFORM& form, Fit* fit) {
  const tagKAVRECT area = GetSettingArea();
  const int32_t height = area.Height();
  if (height <= 0) return;
  if (std::none_of(rows, rows + n,
                   [](const Row& row) { return row.AllEqual([](const auto& p) { return p.nSize; }); })) {
    const auto is_kana = [](const tagBSEGMENT& character) {
      const char16_t code = character.pudResult->udCandList[0].unCode;
      return IsHiraganaCode(code) || IsKatakanaCode(code);
    };
    if (path.nChar > 1 && std::any_of(path.udSeg, path.udSeg + path.nChar, is_kana)) {
      fit->size = 0;
      for (int i = 0; i < path.nChar; ++i) {
        const tagKAVRECT box = GetBoundRect(form, path.udSeg[i].nStart, path.udSeg[i].nEnd);
        fit->size = std::max(fit->size, box.Height());
      }
    } else {
      fit->size = GetSizeRate() * height / 100 * 6 / 5;
    }
  }
  if (std::none_of(rows, rows + n,
                   [](const Row& row) { return row.AllEqual([](const auto& p) { return p.nBase; }); })) {
    fit->line = Line{0, (area.nTop + 2.0 * area.nBottom) / 3};
  }
}

// The code comes first, at the distance of the former first one.
void ReadAs(tagKAVRESULT& result, char16_t code, int max) {
  tagCANDINFO* list = result.udCandList;
  tagCANDINFO first = list[0];
  first.unCode = code;
  int place = 0;
  if (InCandsResult(result, code, &place)) {
    first.unModelInfo = list[place].unModelInfo;
  } else {
    if (result.nCand < std::min(max, kMaxCandidates)) ++result.nCand;
    place = result.nCand - 1;
  }
  std::move_backward(list, list + place, list + place + 1);
  list[0] = first;
}

template <typename F>
void Penalise(tagKAVRESULT& result, F is_misplaced) {
  for (int i = 0; i < result.nCand; ++i) {
    if (is_misplaced(result.udCandList[i].unCode)) result.udCandList[i].nDist += kMisplacedCost;
  }
  kavSortCandidate(result.udCandList, result.nCand);
}

void Rewrite(const tagKAVRC& rc, tagBSEGMENT& character, const tagKAVRECT& box, const Fit& fit) {
  tagKAVRESULT& result = *character.pudResult;
  const char16_t code = result.udCandList[character.nCandIdx].unCode;
  const int32_t base =
      fit.line ? static_cast<int32_t>(std::clamp(fit.line->At((box.nLeft + box.nRight) / 2), -32768.0, 32767.0))
               : box.nBottom;
  char16_t kept[kMaxSameShapes];
  int count = 0;
  uint32_t classes = 0;
  for (const char16_t alt : AOFFSET_GetSameShapes(rc, code, result)) {
    const Shift shift = AOFFSET_GetShiftMethod(rc, code, alt, fit.size, base, box);
    if (shift == Shift::kCode) kept[count++] = alt;
    if (shift == Shift::kClass) classes |= 1u << AOFFSET_GetOffsetOfCode(alt);
  }
  if (count == 1) {
    ReadAs(result, kept[0], rc.nCandidate);
  } else {
    if (count > 1) Penalise(result, [&](char16_t c) { return std::find(kept, kept + count, c) == kept + count; });
    if (classes != 0) Penalise(result, [&](char16_t c) { return (classes >> AOFFSET_GetOffsetOfCode(c) & 1) == 0; });
    if (count == 0 && classes == 0) return;
  }
  character.nCandIdx = 0;
}

}  // namespace

void ARPOST_BaseLinePostProcess(const tagKAVRC& rc, tagPATHCANDIDATE& path, const tagCFORM& form) {
  tagKAVRECT boxes[kMaxSegmentBlocks];
  Row rows[kMaxSegmentBlocks];
  int n = 0;
  bool has_choice = false;
  for (int i = 0; i < path.nChar; ++i) {
    boxes[i] = GetBoundRect(form, path.udSeg[i].nStart, path.udSeg[i].nEnd);
    rows[n] = GetRow(rc, path.udSeg[i], boxes[i]);
    has_choice |= rows[n].count > 1;
    if (rows[n].count > 0) ++n;
  }
  if (!has_choice) return;

  int32_t lead = 0;
  Fit fit = GetBestFit(rows, n, GetBoundRect(form, 0, form.nBlock - 1), &lead);
  if (lead <= kClearLead) UseWritingArea(path, rows, n, form, &fit);
  for (int i = 0; i < path.nChar; ++i) Rewrite(rc, path.udSeg[i], boxes[i], fit);
}

}  // namespace umber
