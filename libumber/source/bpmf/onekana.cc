// One kana, with its sound mark. A small mark tells little beside the whole character, so the strokes that may be one
// are also taken away: what is left is read as a plain kana, they as a mark, and both readings put together when the
// mark stands where writers put it.

#include "bpmf/kanacodes.h"
#include "bpmf/kananet.h"
#include "bpmf/kanapairs.h"
#include "common/charclass.h"
#include "common/matching.h"
#include "pairs/part.h"

namespace umber {
namespace {

constexpr int kLeastSize = 6;  // of what templates can tell

tagKAVRECT BoxOf(const StrokeBox& box) { return {box.nMinY, box.nMinX, box.nMaxX, box.nMaxY}; }

struct BoxSize {
  int size, x, y;
  explicit BoxSize(const StrokeBox& box)
      : size(std::max(box.nMaxX - box.nMinX, box.nMaxY - box.nMinY) + 1),
        x((box.nMinX + box.nMaxX) / 2),
        y((box.nMinY + box.nMaxY) / 2) {}
};

bool ReadBody(const Character& c, const tagENGFEATURE* fet, tagKAVRESULT& result) {
  result.Clear();
  if (!newTestLetter(c.rc, kKanaTemplate, fet, c.strokes(), result) || result.nCand == 0) return false;
  BasicKanaPairwise(c, result);
  KanaNet::Rank(c.rc, fet, c.strokes(), result);
  return result.nCand > 0;
}

bool ReadMark(const Part& mark, tagKAVRESULT& result) {
  result.Clear();
  const Character& c = mark.character();
  if (c.data.nSize < kLeastSize) {
    result.nCand = 1;
    result.udCandList[0].unCode = c.strokes() == 1 ? kHandakuten : kDakuten;
    result.udCandList[0].nDist = c.strokes() == 1 ? 1500 : 750;
    return true;
  }
  if (!newTestLetter(c.rc, kKanaMarkTemplate, mark.fet(), c.strokes(), result)) return false;
  KanaDakutenPairwise(c, result);
  return result.nCand > 0;
}

// What a mark costs where it stands.
class MarkCost {
 public:
  static constexpr int kRefused = kNoMatch + 1;

  MarkCost(const StrokeBox& body_box, const StrokeBox& mark_box) {
    const BoxSize body(body_box);
    const BoxSize mark(mark_box);
    dx_ = (mark.x - body.x) * 100 / body.size;
    dy_ = (body.y - mark.y) * 100 / body.size;
    size_ = std::max(10, mark.size * 100 / body.size);
    overlap_ = std::max(0, (body_box.nMaxX - mark_box.nMinX) * 100 / body.size);
  }

  // The first kana composed says where the mark should be, also for those after it.
  void Expect(char16_t code) {
    if (place_ != nullptr) return;
    place_ = GetDakutenMeanPos(code);
    if (IsAmong(u"げばぶグゾダヅ", code)) extra_ = 10 * overlap_;
  }
  int extra() const { return extra_; }

  // With the distance of the mark's reading.
  int Get(int distance) const {
    const int x = dx_ > 19 && dx_ <= place_->dx ? 0 : std::abs(dx_ - place_->dx);
    const int y = std::max(0, place_->dy - dy_);
    if (x > 250 || y > 100) return kRefused;
    return ((2 * x * x / 3 + 3 * y * y) * 12 / 20 + distance) * GetFactor() / 100;
  }

 private:
  int GetFactor() const {
    if (size_ >= 100) return 100;
    const int difference = size_ - place_->size;
    if (difference >= 0) return 20 + difference / 2;
    return std::max(10, 20 + difference);
  }

  int dx_, dy_, size_, overlap_;
  int extra_ = 0;
  const MarkPlace* place_ = nullptr;
};

void Insert(tagKAVRESULT& result, const tagCANDINFO& candidate) {
  int i = result.nCand;
  if (!InCandsResult(result, candidate.unCode, &i)) {
    i = std::min(i, kMaxCandidates - 1);
    result.nCand = i + 1;
  }
  if (candidate.nDist >= result.udCandList[i].nDist) return;
  result.udCandList[i] = candidate;
  kavSortCandidate(result.udCandList, result.nCand);
}

// Reads the character with these strokes as its mark. The composed kana join the list; answers the best distance.
int ReadDivided(const Character& c, const MarkStrokes& division, tagKAVRESULT& composed) {
  int body_strokes[kMaxCharacterStrokes];
  size_t count = 0;
  for (int k = 0; k < c.strokes(); ++k) {
    if (!division.Has(k)) body_strokes[count++] = k;
  }
  int best = kNoMatch;
  tagKAVRESULT body_result;
  tagKAVRESULT mark_result;
  const Part body(c, {body_strokes, count});
  if (!body.valid() || body.character().data.nSize < kLeastSize ||
      !ReadBody(body.character(), body.fet(), body_result)) {
    return best;
  }
  const Part mark(c, {division.strokes, static_cast<size_t>(division.count)});
  if (!mark.valid() || !ReadMark(mark, mark_result)) return best;

  MarkCost cost(body.character().data, mark.character().data);
  for (const tagCANDINFO& kana : std::span(body_result.udCandList, body_result.nCand)) {
    for (const tagCANDINFO& sign : std::span(mark_result.udCandList, mark_result.nCand)) {
      const char16_t code = GetKanaCompCode(kana.unCode, sign.unCode, true);
      if (code == 0) continue;
      cost.Expect(code);
      const int more = cost.Get(sign.nDist);
      const int total = cost.extra() + kana.nDist + more;
      if (more > kNoMatch || total >= kNoMatch) continue;
      best = std::min(best, total);
      Insert(composed, {code, kana.unModelInfo, total, {}});
    }
  }
  return best;
}

// Marks stand to the right and not at the bottom. Answers the most likely division.
MarkStrokes ReadDivisions(const Character& c, tagKAVRESULT& composed) {
  int likely[kMaxCharacterStrokes];
  int count = 0;
  for (int k = 0; k < c.strokes(); ++k) {
    const StrokeBox& box = c.data.udStroke[k];
    if (box.nMinX > c.data.nMinX + c.data.nWidth / 4 && box.nMaxY < c.data.nMaxY - c.data.nHeight / 4) {
      likely[count++] = k;
    }
  }
  MarkStrokes best;
  int distance = kNoMatch;
  const auto read = [&](const MarkStrokes& division) {
    const int found = ReadDivided(c, division, composed);
    if (found >= distance) return;
    distance = found;
    best = division;
  };
  if (c.strokes() < 2 || count == 0) return best;
  read({{likely[count - 1], 0}, 1, {}});
  for (int i = 0; i < count; ++i) {
    for (int k = i + 1; k < count; ++k) read({{likely[i], likely[k]}, 2, {}});
  }
  if (best.count == 0) return best;
  kavInitRect(best.body);
  for (int k = 0; k < c.strokes(); ++k) {
    if (best.Has(k)) continue;
    const tagKAVRECT box = BoxOf(c.data.udStroke[k]);
    best.body = best.body.Union(box);
  }
  return best;
}

void RemoveRareKana(tagKAVRESULT& result) {
  for (int i = result.nCand - 1; i >= 0; --i) {
    if (IsRareKana(result.udCandList[i].unCode)) RemoveOneCand(result, i);
  }
}

}  // namespace

bool kavRecognizeKana(const tagKAVRC& request, const tagKAVINKC& ink, tagKAVRESULT& result, engData& data) {
  if (request.nRecogMode == 0 || ink.nStrokes > kMaxCharacterStrokes) return false;
  // Rules look at more candidates than a caller may want, and at nothing but kana.
  tagKAVRC rc = request;
  rc.nCandidate = kMaxCandidates;
  rc.nRecogMode &= kKanaModes;
  ClearCandidates(result);
  if (!Ink2engData(rc, ink, data)) return false;
  GetFeature(data, engine._pFet);
  const Character c(rc, ink, engine._pFet, data);
  tagKAVRESULT composed;
  composed.Clear();
  const MarkStrokes mark = ReadDivisions(c, composed);
  ReadBody(c, engine._pFet, result);
  mergeKavResult(result, composed);
  RemoveRareKana(result);
  SetBoundRect(result, data);
  KanaPair_Divided_from_Whole(c, mark, result);
  if ((request.nRecogOption & kMixedOptions) != 0) {
    MIXPAIR_AddShapePenalty(Character(request, ink, engine._pFet, data), result);
  }
  return result.nCand > 0 && result.udCandList[0].unCode != kNoCode;
}

}  // namespace umber
