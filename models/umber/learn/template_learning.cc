/*
 * Trains templates by a form of learning vector quantisation: each lesson pulls the nearest
 * template of its own letter closer and pushes the nearest rival away. Learn shuffles the letters,
 * makes and compares a batch of lessons in parallel while the templates stand still, then moves
 * the templates one lesson after another. Lessons and templates meet only within the list for
 * their number of strokes. All randomness comes from one fixed seed, drawn outside the parallel
 * part, so the order of threads doesn't change the result.
 */
#include "umber/learn/template_learning.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <random>
#include <string_view>

#include "apexor/hand_variants.h"
#include "bpmf/kanacodes.h"
#include "common/charclass.h"
#include "common/parallel.h"
#include "common/stroke_variants.h"

namespace models {

namespace {

constexpr int kRounds = 14;
constexpr size_t kPasses = 20;  // of each letter in a round
constexpr float kRate = 0.1F;   // at first; it falls to nothing
constexpr float kSteepness = 6;

constexpr int kOddest = 6;
// The chance that a lesson takes a variant, if its letter has some; these move templates by
// kOddPush of the usual step.
constexpr double kOddShare = 0.5;
constexpr float kOddPush = 0.3F;
constexpr double kOtherHands = 0.5;
constexpr double kAmongAll = 0.3;

constexpr size_t kAtOnce = 512;  // letters that are compared before templates move

template <size_t kCount>
bool AreInOneRow(const std::u16string_view (&rows)[kCount], char16_t a, char16_t b) {
  return std::any_of(std::begin(rows), std::end(rows),
                     [&](std::u16string_view row) { return row.find(a) != row.npos && row.find(b) != row.npos; });
}

// Letters that only their script tells apart; each row has one shape.
bool AreAlike(char16_t a, char16_t b) {
  constexpr std::u16string_view kRows[] = {u"へヘ", u"りリ", u"せセ", u"やヤ", u"かカ", u"もモ",
                                           u"きキ", u"くク", u"しレ", u"こニ", u"ىيی",  u"كک"};
  return AreInOneRow(kRows, a, b);
}

// Latin letters and digits that only their size or their neighbours tell apart.
bool HaveOneShape(char16_t a, char16_t b) {
  constexpr std::u16string_view kRows[] = {u"Cc", u"Il1|", u"Jj", u"Kk", u"Oo0", u"Pp",
                                           u"Ss", u"Uu",   u"Vv", u"Ww", u"Xx",  u"Zz"};
  // Find applies this whether or not it looks among all, unlike AreAlike.
  return AreInOneRow(kRows, a, b);
}

constexpr int kNone = -1;

struct Nearest {
  int right = kNone, wrong = kNone;
  float right_distance = HUGE_VALF, wrong_distance = HUGE_VALF;
};

// The templates must have as many strokes as the shape. An index stays kNone, and its distance
// infinite, when nothing fits.
Nearest Find(const std::vector<LearntTemplate>& templates, char16_t letter, const StrokeShape& shape, bool among_all) {
  Nearest nearest;
  const int kind = KindOf(letter);
  for (int i = 0; i < static_cast<int>(templates.size()); ++i) {
    const char16_t other = templates[i].letter;
    // For カ, a template of か is skipped either way: by its kind, or among all as a look-alike.
    const bool is_no_rival =
        HaveOneShape(other, letter) || (among_all ? AreAlike(other, letter) : KindOf(other) != kind);
    if (other != letter && is_no_rival) continue;
    const float distance = Distance(templates[i].shape, shape);
    float& least = other == letter ? nearest.right_distance : nearest.wrong_distance;
    if (distance >= least) continue;
    least = distance;
    (other == letter ? nearest.right : nearest.wrong) = i;
  }
  return nearest;
}

class Chance {
 public:
  // The first number after a small seed is small: 48271 for a seed of 1, a share of 0.00002. So
  // three are dropped.
  explicit Chance(unsigned seed) : random_(seed) { random_.discard(3); }
  double Share() { return static_cast<double>(random_()) / std::minstd_rand::max(); }
  unsigned Number() { return static_cast<unsigned>(random_()); }

 private:
  std::minstd_rand random_;
};

struct Lesson {
  char16_t letter;
  float weight;
  bool among_all;
  StrokeShape shape;
  Nearest nearest;
};

// The letter as it was written, or as somebody else might write it.
Lesson MakeLesson(umber::tagTemplate id, const WrittenLetter& written, const std::vector<StrokeVariant>& variants,
                  unsigned seed) {
  Chance chance(seed);
  Lesson lesson{written.letter, 1, chance.Share() < kAmongAll, written.shape, {}};
  const std::vector<InkStroke>* strokes = &written.strokes;
  if (chance.Share() < kOddShare && !variants.empty()) {
    // An oddity of 1 weighs 0.7 and one of 2 weighs 0.49. With these two the sum is 1.19: a share
    // of 0.5 leaves 0.595 and takes the first, 0.8 leaves 0.952 and takes the second.
    const auto weigh = [](const StrokeVariant& variant) { return std::pow(0.7, variant.oddity); };
    double left = 0;
    for (const StrokeVariant& variant : variants) left += weigh(variant);
    left *= chance.Share();
    size_t i = 0;
    for (; i + 1 < variants.size() && left > weigh(variants[i]); ++i) left -= weigh(variants[i]);
    strokes = &variants[i].strokes;
    lesson.weight = kOddPush;
  }
  const bool by_other = chance.Share() < kOtherHands;
  StrokeShape shape;
  // A shape of its own, since ShapeOf overwrites it even when it fails; the lesson then keeps the
  // written shape.
  if ((by_other || lesson.weight < 1) &&
      ShapeOf(id, by_other ? WriteByOtherHand(*strokes, chance.Number()) : *strokes, &shape)) {
    lesson.shape = shape;
  }
  return lesson;
}

// The nearer to going wrong, the more the two templates move.
void Move(const Lesson& lesson, float rate, std::vector<LearntTemplate>* templates) {
  const auto& [right, wrong, right_distance, wrong_distance] = lesson.nearest;
  // Without both templates there is no border to shift.
  if (right == kNone || wrong == kNone) return;
  // Adding 1 keeps the divisions below from dividing by zero when both distances are 0.
  const float a = right_distance + 1;
  const float b = wrong_distance + 1;
  const float doubt = 1 / (1 + std::exp(-kSteepness * (a - b) / (a + b)));
  // At equal distances and a rate of 0.1, the right template goes a tenth of the way to the
  // letter. At 99 and 299 doubt is 0.047, and it goes only 2.7 %.
  const float step = rate * lesson.weight * 4 * doubt * (1 - doubt) * 2 / (a + b);
  for (int i = 0; i < lesson.shape.size(); ++i) {
    float& towards = (*templates)[right].shape.points[i];
    towards += step * b * (lesson.shape.points[i] - towards);
    float& away = (*templates)[wrong].shape.points[i];
    // Pushing away can leave the range, and Settle later rounds to bytes. Pulling needs no clamp,
    // as it stops short of the letter.
    away = std::clamp(away - step * a * (lesson.shape.points[i] - away), 0.0F, 100.0F);
  }
}

}  // namespace

int KindOf(char16_t letter) {
  if (umber::IsHiraganaCode(letter)) return 0;
  if (umber::IsKatakanaCode(letter)) return 1;
  if ((letter >= 0x660 && letter <= 0x669) || (letter >= 0x6F0 && letter <= 0x6F9)) return 2;
  // Kana and the digits above also have codes from 0x660 on, so they must be tested first. پ
  // (0x67E) ends here, but ب (0x628) goes on to the next line.
  if (letter >= 0x660) return 4;
  return umber::IsNumericMode(letter) ? 5 : umber::IsAlphaMode(letter) ? 3 : 6;
}

void Learn(umber::tagTemplate id, const std::vector<WrittenLetter>& letters, LearntTemplates* templates) {
  std::vector<std::vector<StrokeVariant>> variants(letters.size());
  Parallel(letters.size(), [&](size_t i) {
    variants[i] = MakeVariants(letters[i].strokes);
    std::erase_if(variants[i], [](const StrokeVariant& v) { return v.oddity == 0 || v.oddity > kOddest; });
  });
  std::minstd_rand random(1);
  std::vector<uint32_t> order(kPasses * letters.size());
  for (size_t i = 0; i < order.size(); ++i) order[i] = static_cast<uint32_t>(i % letters.size());
  std::vector<Lesson> lessons(kAtOnce);
  for (int round = 0; round < kRounds; ++round) {
    for (size_t i = order.size() - 1; i > 0; --i) std::swap(order[i], order[random() % (i + 1)]);
    // 0.1 in the first round, 0.05 in the eighth, about 0.007 in the last.
    const float rate = kRate * static_cast<float>(kRounds - round) / kRounds;
    for (size_t begin = 0; begin < order.size(); begin += kAtOnce) {
      const size_t count = std::min(kAtOnce, order.size() - begin);
      const unsigned seed = static_cast<unsigned>(random());
      Parallel(count, [&](size_t i) {
        const uint32_t letter = order[begin + i];
        lessons[i] = MakeLesson(id, letters[letter], variants[letter], seed + 7919 * static_cast<unsigned>(i + 1));
        Lesson& lesson = lessons[i];
        // The list follows the lesson's strokes, not the written letter's, because a variant may
        // have joined or split some.
        lesson.nearest = Find((*templates)[lesson.shape.strokes - 1], lesson.letter, lesson.shape, lesson.among_all);
      });
      // The distances date from before the batch, even if earlier lessons have moved the same
      // template since.
      for (size_t i = 0; i < count; ++i) Move(lessons[i], rate, &(*templates)[lessons[i].shape.strokes - 1]);
    }
  }
  for (std::vector<LearntTemplate>& list : *templates) {
    // Only now, since rounding between batches would swallow steps of less than half a unit.
    for (LearntTemplate& learnt : list) Settle(id, &learnt.shape);
  }
}

bool IsRead(const LearntTemplates& templates, const WrittenLetter& letter, bool among_all) {
  const Nearest nearest = Find(templates[letter.shape.strokes - 1], letter.letter, letter.shape, among_all);
  // A tie counts as not read, and so does a letter for which neither was found.
  return nearest.right_distance < nearest.wrong_distance;
}

}  // namespace models
