/*
 * Decides between kana that differ only in size or place, by comparing a character's box with the
 * writing area or with its neighbours. The functions work in place on candidate lists that the
 * recognizer has already filled. Small forms are inserted in one spot, kavInsertSmallKanaToCand,
 * and the callers only choose whether they go before or behind the full form. Signs such as comma
 * and apostrophe are instead moved up or down by where the box lies in the area.
 */
#include "bpmf/smallkana.h"

#include <algorithm>

#include "bpmf/kanacodes.h"
#include "common/candidates.h"
#include "common/charclass.h"

namespace umber {
namespace {

int HeightOf(const tagKAVRECT& box) { return box.nBottom + 1 - box.nTop; }

// Adds how far up the box reaches beside a neighbour and how high it is in the line, both in
// percent. Beside neighbours from 0 to 100, a box from 45 to 100 gives 55 + 55 = 110; one from 0
// to 55 is as high but gives 100 + 55 = 155.
bool IsSmallPos(char16_t code, const tagKAVRECT* before, const tagKAVRECT& box, const tagKAVRECT* after,
                int full_height) {
  SmallKanaInfo info{};
  info.basic = code;
  if (!GetSmallKanaInfo(&info)) return false;
  // How far up it reaches beside a neighbour.
  const auto reach = [&box](const tagKAVRECT* other) {
    // A missing neighbour counts as 100, so that the one that exists decides unless the box
    // reaches above it.
    return other == nullptr ? 100 : (other->nBottom + 1 - box.nTop) * 100 / HeightOf(*other);
  };
  return std::min(reach(before), reach(after)) + HeightOf(box) * 100 / full_height < info.size + info.position;
}

}  // namespace

void kavInsertSmallKanaToCand(tagKAVRESULT& result, bool small_first) {
  tagCANDINFO* list = result.udCandList;
  // From the back, so that entries just inserted aren't visited again: ヤア becomes ヤァア, then ャヤァア.
  for (int k = result.nCand - 1; k >= 0; --k) {
    const char16_t small = GetSmallKana(list[k].unCode);
    if (small == list[k].unCode) continue;
    result.nCand = std::min(result.nCand + 1, kMaxCandidates);
    // Leaves entry k twice, at k and k + 1, and one of the two then takes the small code. In a
    // full list the last entry drops out; if k is itself the last, nothing is moved.
    if (k < result.nCand - 1) std::copy_backward(list + k, list + result.nCand - 1, list + result.nCand);
    const int place = small_first ? k : k + 1;
    if (place < kMaxCandidates) list[place].unCode = small;
  }
}

void kavInsertSmallKanaBySize(tagKAVRESULT& result, const tagKAVRECT& box, const tagKAVRECT& area, int size_rate) {
  const int32_t height = box.Height();
  const int32_t full = area.Height();
  // A size_rate above 100 leaves the list as it is.
  if (result.nCand == 0 || result.udCandList[0].unCode == kNoCode || size_rate > 100 || height < 0 || full < 0) return;
  kavInsertSmallKanaToCand(result, height * 100 < full * size_rate);
}

void kavPostKanaByLocation(const tagKAVRC& rc, tagKAVRESULT& result, const tagKAVRECT& box, const tagKAVRECT& area) {
  if (result.nCand == 0 || area == tagKAVRECT{}) return;
  const int height = HeightOf(box);
  const int full = HeightOf(area);
  const int middle = area.nTop + area.nBottom;  // twice
  const bool is_low = 2 * box.nTop >= middle;
  const bool is_high = 2 * box.nBottom <= middle;
  tagCANDINFO* list = result.udCandList;
  const auto put_back = [&] {
    // Three more than the second candidate is enough for the sort to put the sign behind it:
    // distances 0 and 10 become 13 and 10. A sign without rivals stays first, but costs 6 more.
    list[0].nDist = result.nCand > 1 ? list[1].nDist + 3 : list[0].nDist + 6;
    kavSortCandidate(list, result.nCand);
  };
  const auto put_first = [&](char16_t code) {
    if (IsSameMode(rc, code)) MakeFirstCand(result, code, rc.nCandidate);
  };
  switch (list[0].unCode) {
    case ',':
      if (4 * height > full || !is_low) put_back();
      break;
    case '\'':
      if (4 * height > full || !is_high) put_back();
      break;
    case u'し':
    case u'っ':
    case u'つ':
    case u'ゝ':
    case u'ノ':
    case u'ヽ':
      // Only a stroke lower than a quarter of the area can be a sign. It must also lie wholly in
      // one half: in an area from 0 to 200, a box from 85 to 115 crosses the middle and stays a
      // kana.
      if (4 * height >= full) break;
      if (2 * box.nBottom < middle) {
        put_first('\'');
      } else if (2 * box.nTop > middle) {
        put_first(',');
      }
      break;
    case u'ー':
      // Begins more than two thirds down the area.
      if (3 * box.nTop > area.nTop + 2 * area.nBottom) put_first('_');
      break;
    default:
      break;
  }
}

void ConvertSmallKana(std::span<tagKAVRESULT* const> line) {
  if (line.size() < 2) return;
  const auto box = [line](size_t i) { return &line[i]->udCandList[0].udRect; };
  int full_height = 0;
  for (size_t i = 0; i < line.size(); ++i) full_height = std::max(full_height, HeightOf(*box(i)));
  if (full_height == 0) return;
  for (size_t i = 0; i < line.size(); ++i) {
    const tagKAVRECT* before = i == 0 ? nullptr : box(i - 1);
    const tagKAVRECT* after = i + 1 == line.size() ? nullptr : box(i + 1);
    // Earlier insertions don't disturb the boxes: the entry put first is a copy that differs only
    // in its code, so the next character still finds the right box before it.
    if (IsSmallPos(line[i]->udCandList[0].unCode, before, *box(i), after, full_height)) {
      kavInsertSmallKanaToCand(*line[i], true);
    }
  }
}

}  // namespace umber
