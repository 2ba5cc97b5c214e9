/*
 * Measures strokes, ranks a character's strokes by level or length, and runs tables of look-alike
 * rules over the best-model list. RunRules calls the rules that fit and writes their answers into
 * the engine's first candidate, which later rows see through Code(). That list is shared engine
 * state, so even const methods here change it.
 */
#include "pairs/character.h"

#include "common/calls.h"
#include "common/candidates.h"
#include "common/resample.h"

namespace umber {

std::optional<tagKAVPOINTB> Stroke::Crossing(int a, int b, int c, int d) const {
  tagKAVPOINTB at;
  if (!kavGetIntersectPt((*this)[a], (*this)[b], (*this)[c], (*this)[d], at)) return std::nullopt;
  return at;
}

int Stroke::Length() const {
  int sum = 0;
  for (int i = 0; i < last(); ++i) sum += Distance(i, i + 1);
  return sum;
}

int Stroke::Peak(int from, int to, int angle, bool largest) const {
  assert(to < from || (from >= 0 && to <= last()));
  // The index is used only if the search succeeds; an empty or fruitless one gives kNone.
  int index;
  return GetPeakIdxSlope(points(), from, to, points()[0], angle % 360, largest, nullptr, &index) ? index : kNone;
}

FineStroke Character::Fine(int k) const {
  // The points are kept for the character's life, so ink changed after the first call goes unseen.
  if (!has_fine_) {
    has_fine_ = true;
    ResampleInk({}, ink, fine_, kMaxSimplePoints);  // no mode: dots are ink, too
  }
  assert(k < fine_.ucStrokes);
  return FineStroke(fine_.udStroke[k].udPoints, kMaxSimplePoints);
}

namespace {

// The last stroke with the least value.
template <typename Value>
int FindLast(int strokes, Value value) {
  // Also the answer for a character without strokes.
  int found = 0;
  for (int k = 1; k < strokes; ++k) {
    if (value(k) <= value(found)) found = k;
  }
  return found;
}

int GetLevel(const Stroke& s) { return (s.y(0) + s.y(6) + s.y(11)) / 3; }

}  // namespace

int Character::TopStroke() const {
  return FindLast(strokes(), [this](int k) { return GetLevel((*this)[k]); });
}

int Character::LowStroke() const {
  return FindLast(strokes(), [this](int k) { return -GetLevel((*this)[k]); });
}

int Character::LongStroke() const {
  int found = 0;
  for (int k = 1; k < strokes(); ++k) {
    if ((*this)[k].Length() > (*this)[found].Length()) found = k;
  }
  return found;
}

int Character::ShortStroke() const {
  int found = 0;
  for (int k = 1; k < strokes(); ++k) {
    if ((*this)[k].Length() < (*this)[found].Length()) found = k;
  }
  return found;
}

bool Character::Has(char16_t code) const { return InCands(code); }

bool Character::IsInLanguages(char16_t letter) const { return kavIsValidEuroAlpha(rc, letter, engine._bAlnumWordRec); }

void Character::AddDistance(int delta) const {
  engine._unMinDist[0] = std::clamp(engine._unMinDist[0] + delta, 0, kNoMatch);
}

void RunRules(std::span<const RuleRow> rows, const Character& c) {
  // Kept from before the first row, so a rule that turns a 1 into a 7 does not start the rows for
  // 7.
  const char16_t top = c.Code();
  for (const RuleRow& row : rows) {
    if (row.top != top || (row.strokes != kAnyStrokes && row.strokes != c.strokes())) continue;
    if (row.bits != kNoBit && (row.bits & c.Info()) == 0) continue;
    if (row.runs == If::kUnchanged && c.Code() != top) continue;
    const char16_t code = row.rule(c);
    // kNoCode counts as an answer and is stored like a digit.
    if (code != kUndecided) c.SetCode(code);
  }
}

}  // namespace umber
