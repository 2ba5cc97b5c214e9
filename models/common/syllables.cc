/*
 * Composes Hangul syllables as ink from handwritten samples of single letters, and tidies such
 * samples by comparing them with taught ones. SyllableComposer keeps the samples by letter, and
 * CanWrite tells whether those that Write needs are there. Write takes a syllable apart, gives
 * each letter a place in a frame, picks samples by numbers drawn from its argument and fits them
 * in. Its result also says at which strokes the vowel and the final begin and how many strokes a
 * first half has.
 */
#include "common/syllables.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <random>
#include <string_view>

#include "hangul/codes.h"
#include "hangul/listing.h"

namespace models {

namespace {

using Strokes = std::vector<InkStroke>;

constexpr double kFrame = 72;  // the engine's sizes are for a syllable of this height
// Points are whole numbers, so the frame is enlarged before rounding: 72 units become 288.
constexpr double kScale = 4;
constexpr double kDot = 0.04;       // of the letter's size
constexpr double kFragment = 0.25;  // broken off a stroke
constexpr double kThin = 0.2;       // letters that are one line stay one

struct Place {
  double left, top, width, height;
};

// Stretches width and height separately to fill the place. A letter that is nearly a line isn't
// widened more than it is lengthened, and stands in the middle: a stem of 4 by 100 in a place of
// 30 by 60 gets the factor 0.6 both ways and is 2.4 wide. Sides count as at least 1, so nothing is
// divided by 0.
Strokes Fit(Strokes strokes, const Place& place) {
  const Box box = BoxOf(strokes);
  const double width = std::max(box.right - box.left, 1);
  const double height = std::max(box.bottom - box.top, 1);
  double x = place.width / width;
  double y = place.height / height;
  if (width < kThin * height) x = std::min(x, y);
  if (height < kThin * width) y = std::min(x, y);
  const double left = place.left + (place.width - x * width) / 2;
  const double top = place.top + (place.height - y * height) / 2;
  for (InkStroke& stroke : strokes) {
    for (InkPoint& p : stroke) {
      p = {static_cast<int>(std::lround(kScale * (left + (p.x - box.left) * x))),
           static_cast<int>(std::lround(kScale * (top + (p.y - box.top) * y)))};
    }
  }
  return strokes;
}

Strokes Part(const Strokes& strokes, size_t first, size_t end) {
  return {strokes.begin() + static_cast<std::ptrdiff_t>(first), strokes.begin() + static_cast<std::ptrdiff_t>(end)};
}

void Append(Strokes strokes, Strokes* to) { to->insert(to->end(), strokes.begin(), strokes.end()); }

// Strokes of the first half: those before the stem of a composite vowel.
int FirstPart(char16_t letter, const Strokes& strokes) {
  const auto is_one_of = [letter](std::u16string_view letters) { return letters.find(letter) != letters.npos; };
  const size_t count = strokes.size();
  // Both halves have as many strokes, so an odd number can't be divided; 0 stands for no known
  // first half.
  if (is_one_of(u"ㄲㄸㅃㅆㅉ")) return count % 2 == 0 ? static_cast<int>(count / 2) : 0;
  if (!is_one_of(u"ㅘㅙㅚㅝㅞㅟㅢ")) return 0;
  const Box all = BoxOf(strokes);
  const auto stem = std::find_if(strokes.begin(), strokes.end(), [&all](const InkStroke& stroke) {
    const Box box = BoxOf({stroke});
    return box.left + box.right > all.left + all.right && 2 * (box.bottom - box.top) > all.bottom - all.top;
  });
  const int before = static_cast<int>(stem - strokes.begin());
  if (stem == strokes.end()) return 0;
  // In these two the stroke just before the stem is its tick and belongs to the second half: with
  // the stem as the fourth stroke, the first half has 2.
  return is_one_of(u"ㅝㅞ") ? std::max(before - 1, 0) : before;
}

// Has to name the same vowels as FirstPart. For one that only FirstPart knows, Write's order would
// be empty and the placed strokes would never be copied back.
bool IsComposite(char16_t vowel) {
  return std::u16string_view(u"ㅘㅙㅚㅝㅞㅟㅢ").find(vowel) != std::u16string_view::npos;
}

// The order in which the strokes of a composite vowel are taught: the bar and its tick, for ㅝ and ㅞ the tick of the
// stem, then what stands upright. Some write the stem first.
std::vector<size_t> OrderOfParts(char16_t vowel, const Strokes& strokes) {
  const bool has_side_tick = vowel == u'ㅝ' || vowel == u'ㅞ';
  const Box all = BoxOf(strokes);
  const auto middle = [](const Box& box) { return box.left + box.right; };
  int stem = all.right + all.right;
  int widest = 0;
  for (const InkStroke& stroke : strokes) {
    const Box box = BoxOf({stroke});
    const bool is_stem = middle(box) > middle(all) && 2 * (box.bottom - box.top) > all.bottom - all.top;
    if (is_stem) stem = std::min(stem, middle(box));
    widest = std::max(widest, box.right - box.left);
  }
  // 0 is the bar with its tick, 1 the side tick, 2 what stands upright. Middles are doubled here,
  // so a fifth of the width allows a tenth: in a vowel 100 wide, strokes up to 10 left of the stem
  // still go with it. ㅝ and ㅞ allow nothing, as their side tick lies there.
  const auto part_of = [&](size_t i) {
    const Box box = BoxOf({strokes[i]});
    // Its tick may begin a little before it.
    if (stem - middle(box) <= (has_side_tick ? 0 : (all.right - all.left) / 5)) return 2;
    return has_side_tick && box.right - box.left < widest && box.right - box.left > box.bottom - box.top ? 1 : 0;
  };
  std::vector<size_t> order(strokes.size());
  std::iota(order.begin(), order.end(), 0);
  std::stable_sort(order.begin(), order.end(), [&](size_t a, size_t b) { return part_of(a) < part_of(b); });
  return order;
}

// The bar under the initial consonant, the stem beside both.
Strokes WriteComposite(char16_t vowel, const Strokes& strokes, int part, double initial_bottom, double height) {
  const auto is_one_of = [vowel](std::u16string_view letters) { return letters.find(vowel) != letters.npos; };
  const double stems = is_one_of(u"ㅘ") ? 18 : is_one_of(u"ㅙ") ? 20 : is_one_of(u"ㅞ") ? 12 : 5;
  const double bar = kFrame - stems - (is_one_of(u"ㅝㅞ") ? 12 : 4);
  const double bar_top = initial_bottom + 2;
  // Ends at 86 percent of the vowel's height but is at least 8 high: with a height of 70 and an
  // initial that ends at 40, it is 60.2 - 42 = 18.2.
  const double bar_height = vowel == u'ㅢ' ? 3 : std::max(0.86 * height - bar_top, 8.0);
  Strokes written = Fit(Part(strokes, 0, part), {0, bar_top, bar, bar_height});
  size_t stem = part;
  if (is_one_of(u"ㅝㅞ")) {  // the tick goes under the bar
    const double left = bar - 6;
    Append(Fit(Part(strokes, stem, stem + 1), {left, bar_top + 0.5 * bar_height, kFrame - stems - left, 3}), &written);
    ++stem;
  }
  Append(Fit(Part(strokes, stem, strokes.size()), {kFrame - stems, 0, stems, height}), &written);
  return written;
}

// A stroke at five places, in a letter of size 1.
using Outline = std::array<double, 10>;
// The places are quarters of the way along the stroke, each taken at the first recorded point that
// reaches it: points at 0, 10 and 40 give the first, the second and three times the third. Both
// axes are divided by the longer side of the letter, so its proportions remain.
Outline OutlineOf(const InkStroke& stroke, const Box& box) {
  Outline outline;
  const double size = std::max({box.right - box.left, box.bottom - box.top, 1});
  std::vector<double> way(stroke.size(), 0.0);
  for (size_t i = 1; i < stroke.size(); ++i) {
    way[i] = way[i - 1] + std::hypot(stroke[i].x - stroke[i - 1].x, stroke[i].y - stroke[i - 1].y);
  }
  for (size_t k = 0; k < 5; ++k) {
    const auto at = std::lower_bound(way.begin(), way.end(), way.back() * static_cast<double>(k) / 4);
    const InkPoint& p = stroke[std::min<size_t>(at - way.begin(), stroke.size() - 1)];
    outline[2 * k] = (p.x - box.left) / size;
    outline[2 * k + 1] = (p.y - box.top) / size;
  }
  return outline;
}

double Difference(const Outline& a, const Outline& b, bool backwards) {
  double sum = 0;
  for (size_t k = 0; k < 5; ++k) {
    const size_t other = backwards ? 4 - k : k;
    sum += std::hypot(a[2 * k] - b[2 * other], a[2 * k + 1] - b[2 * other + 1]);
  }
  return sum;
}

// Strokes go to the right or, when they are steep enough, down.
InkStroke InSchoolDirection(InkStroke stroke) {
  // Steep means more than half as high as wide: dx = -10 with dy = 6 stays as it is, going down,
  // but with dy = 4 it is turned round to go right.
  const int dx = stroke.back().x - stroke.front().x;
  const int dy = stroke.back().y - stroke.front().y;
  if (2 * std::abs(dy) > std::abs(dx) ? dy < 0 : dx < 0) std::reverse(stroke.begin(), stroke.end());
  return stroke;
}

}  // namespace

// Doubled consonants such as ㄲ aren't listed and give an empty view, so they need samples of their
// own. The view points into string literals and stays valid after the return.
std::u16string_view HalvesOf(char16_t final) {
  constexpr std::u16string_view kHalves[] = {u"ㄳㄱㅅ", u"ㄵㄴㅈ", u"ㄶㄴㅎ", u"ㄺㄹㄱ", u"ㄻㄹㅁ", u"ㄼㄹㅂ",
                                             u"ㄽㄹㅅ", u"ㄾㄹㅌ", u"ㄿㄹㅍ", u"ㅀㄹㅎ", u"ㅄㅂㅅ"};
  for (const std::u16string_view halves : kHalves) {
    if (halves[0] == final) return halves.substr(1);
  }
  return {};
}

// Tries every order against each sample of the same letter with as many strokes, and takes the
// cheapest of all. The work grows with the factorial of the count: 120 orders for 5 strokes.
// Without such a sample the strokes keep their order and only get the usual direction.
std::vector<InkStroke> InSchoolOrder(const std::vector<InkStroke>& strokes, const std::vector<InkSample>& school,
                                     const std::u16string& letter) {
  const size_t count = strokes.size();
  const Box box = BoxOf(strokes);
  Strokes best;
  std::transform(strokes.begin(), strokes.end(), std::back_inserter(best), InSchoolDirection);
  double least = INFINITY;
  for (const InkSample& sample : school) {
    if (sample.text != letter || sample.strokes.size() != count) continue;
    struct Choice {
      double cost;
      bool backwards;
    };
    std::vector<std::vector<Choice>> costs(count, std::vector<Choice>(count));
    for (size_t i = 0; i < count; ++i) {
      const Outline wanted = OutlineOf(sample.strokes[i], BoxOf(sample.strokes));
      for (size_t j = 0; j < count; ++j) {
        const Outline outline = OutlineOf(strokes[j], box);
        const double forward = Difference(wanted, outline, false);
        const double backward = Difference(wanted, outline, true);
        costs[i][j] = {std::min(forward, backward), backward < forward};
      }
    }
    std::vector<size_t> order(count);
    std::iota(order.begin(), order.end(), 0);
    do {
      double cost = 0;
      for (size_t i = 0; i < count; ++i) cost += costs[i][order[i]].cost;
      // Goes on to the while condition, so the next order is still made. least holds across
      // samples, and of equal costs the first stays.
      if (cost >= least) continue;
      least = cost;
      for (size_t i = 0; i < count; ++i) {
        best[i] = strokes[order[i]];
        if (costs[i][order[i]].backwards) std::reverse(best[i].begin(), best[i].end());
      }
    } while (std::next_permutation(order.begin(), order.end()));
  }
  return best;
}

std::vector<InkStroke> WithoutDots(std::vector<InkStroke> strokes, const std::vector<InkSample>& school,
                                   const std::u16string& letter) {
  size_t most = 1;
  for (const InkSample& sample : school) {
    if (sample.text == letter) most = std::max(most, sample.strokes.size());
  }
  const auto size_of = [](const Strokes& s) {
    const Box box = BoxOf(s);
    return std::max(box.right - box.left, box.bottom - box.top);
  };
  // Measured before anything is taken away, so the limits don't shrink along the way.
  const int size = size_of(strokes);
  while (strokes.size() > 1) {
    const auto smallest = std::min_element(strokes.begin(), strokes.end(), [&](const InkStroke& a, const InkStroke& b) {
      return size_of({a}) < size_of({b});
    });
    // In a letter of size 200, strokes under 50 go while there are more than the school has, after
    // that only those under 8. Once the smallest is large enough the others are too, so it ends
    // even with too many left.
    if (size_of({*smallest}) >= size * (strokes.size() > most ? kFragment : kDot)) break;
    strokes.erase(smallest);
  }
  return strokes;
}

SyllableComposer::SyllableComposer(const std::vector<InkSample>& letters) {
  for (const InkSample& sample : letters) {
    if (sample.text.size() == 1) letters_[sample.text[0]].push_back(sample.strokes);
  }
}

bool SyllableComposer::CanWrite(char16_t syllable) const {
  const uint16_t code = umber::CODE_Unicode2Ksa(syllable);
  if (umber::InitialOf(code) == 0 || umber::VowelOf(code) == 0) return false;
  std::u16string needed = {static_cast<char16_t>(0x3130 + umber::InitialOf(code)),
                           static_cast<char16_t>(umber::CODE_Ksa2Unicode(0x8000 | umber::VowelOf(code) << 5))};
  if (umber::FinalOf(code) != 0) {
    const char16_t final = static_cast<char16_t>(0x3130 + umber::FinalOf(code));
    // A compound final is written from its halves, as in Write: ㄳ asks for ㄱ and ㅅ, not for a
    // sample of ㄳ.
    needed += HalvesOf(final).empty() ? std::u16string(1, final) : std::u16string(HalvesOf(final));
  }
  return std::all_of(needed.begin(), needed.end(), [this](char16_t c) { return letters_.count(c) != 0; });
}

// Needs CanWrite to be true; otherwise letters_.at throws. The same number gives the same ink as
// long as the samples and the order of the choose and vary calls stay the same, since both draw
// from one generator.
Syllable SyllableComposer::Write(char16_t syllable, unsigned number) const {
  std::minstd_rand random(number + 1);  // gives the same numbers everywhere
  const auto choose = [&](char16_t letter) -> const Strokes& {
    const std::vector<Strokes>& samples = letters_.at(letter);
    return samples[(random() >> 8) % samples.size()];
  };
  const auto vary = [&](Place place) {  // by up to 2 units and 8 percent
    const auto share = [&] { return static_cast<double>((random() >> 8) % 201) / 100 - 1; };
    place.width *= 1 + 0.08 * share();
    place.height *= 1 + 0.08 * share();
    place.left += 2 * share();
    place.top += 2 * share();
    return place;
  };

  const uint16_t code = umber::CODE_Unicode2Ksa(syllable);
  const int initial = umber::InitialOf(code);
  const int final = umber::FinalOf(code);
  const uint16_t vowel_bits = static_cast<uint16_t>(umber::VowelOf(code) << 5);
  const char16_t vowel = umber::CODE_Ksa2Unicode(0x8000 | vowel_bits);
  const int type = umber::MAIN_WhatTypeVowel(vowel_bits);
  const bool closed = final != 0;
  const umber::LetterSize cho = umber::GetInitialSize(initial, type, closed);
  const umber::LetterSize jung = umber::GetVowelSize(umber::VowelOf(code), closed);
  const umber::LetterSize jong = closed ? umber::GetFinalSize(final, type) : umber::LetterSize{0, 0};

  Place consonant = {0, 0, static_cast<double>(cho.width), static_cast<double>(cho.height)};
  Place body = {0, 0, static_cast<double>(jung.width), static_cast<double>(jung.height)};
  if (type == 1) {
    // The height left over goes to the gaps: one above the vowel and, with a final, one below it.
    // With letters 30 and 20 high and no final the gap is 22, and the vowel reaches from 52 to the
    // bottom at 72.
    const double gap = std::max((kFrame - cho.height - jung.height - jong.height) / (closed ? 2 : 1), 1.0);
    consonant.left = (kFrame - cho.width) / 2;
    body.left = (kFrame - jung.width) / 2;
    body.top = cho.height + gap;
  } else if (type == 0) {
    body.left = kFrame - jung.width;
    consonant.width = std::min(consonant.width, body.left - 2);
    consonant.top = closed ? 1 : (kFrame - cho.height) / 2 - 3;
  } else {
    consonant.left = 5;
    consonant.top = 1;
  }

  Syllable result;
  const char16_t initial_letter = static_cast<char16_t>(0x3130 + initial);
  const Strokes& first = choose(initial_letter);
  const Place initial_place = vary(consonant);
  result.strokes = Fit(first, initial_place);
  result.initial_part = FirstPart(initial_letter, first);
  result.vowel = result.strokes.size();
  const Strokes& second = choose(vowel);
  std::vector<size_t> order;
  Strokes taught = second;
  if (IsComposite(vowel)) {
    order = OrderOfParts(vowel, second);
    std::transform(order.begin(), order.end(), taught.begin(), [&](size_t i) { return second[i]; });
  }
  result.vowel_part = FirstPart(vowel, taught);
  // 0 means that the vowel couldn't be divided; then it is fitted as a whole, in the writer's
  // order.
  if (result.vowel_part != 0) {
    const Strokes placed =
        WriteComposite(vowel, taught, result.vowel_part, initial_place.top + initial_place.height, jung.height);
    // Strokes are placed in the taught order and put back into the writer's. If the two differ,
    // the first strokes needn't be the first half any more, so the count is dropped.
    for (size_t i = 0; i < order.size(); ++i) taught[order[i]] = placed[i];
    Append(taught, &result.strokes);
    if (!std::is_sorted(order.begin(), order.end())) result.vowel_part = 0;
  } else {
    Append(Fit(second, vary(body)), &result.strokes);
  }
  // Without a final this is the number of strokes, one past the last.
  result.final = result.strokes.size();
  if (closed) {
    const char16_t letter = static_cast<char16_t>(0x3130 + final);
    const double left = (kFrame - jong.width) * (type == 0 ? 0.7 : 0.5);
    const Place place =
        vary({left, kFrame - jong.height, static_cast<double>(jong.width), static_cast<double>(jong.height)});
    if (const std::u16string_view halves = HalvesOf(letter); !halves.empty()) {
      const double width = 0.47 * place.width;
      Append(Fit(choose(halves[0]), {place.left, place.top, width, place.height}), &result.strokes);
      Append(Fit(choose(halves[1]), {place.left + place.width - width, place.top, width, place.height}),
             &result.strokes);
    } else {
      Append(Fit(choose(letter), place), &result.strokes);
    }
  }
  const Box box = BoxOf(result.strokes);
  for (InkStroke& stroke : result.strokes) {
    for (InkPoint& p : stroke) p = {p.x - box.left, p.y - box.top};
  }
  return result;
}

// Each syllable takes the next number, so repeated ones can look different; blanks take none.
// Every character but the blank has to pass CanWrite.
std::vector<InkStroke> SyllableComposer::WriteLine(const std::u16string& text, unsigned number) const {
  constexpr int kGap = 40;
  constexpr int kBlank = 150;
  Strokes line;
  int left = 0;
  for (const char16_t c : text) {
    if (c == u' ') {
      // Comes on top of the gap: after a syllable that ends at 280 the next begins at 320, or with
      // a blank at 470.
      left += kBlank;
      continue;
    }
    Strokes strokes = Write(c, number++).strokes;
    for (InkStroke& stroke : strokes) {
      for (InkPoint& p : stroke) p.x += left;
    }
    left = BoxOf(strokes).right + kGap;
    Append(strokes, &line);
  }
  return line;
}

// Needs a stroke before this one, so stroke is at least 1. The way between the two is filled with
// points less than 6 units apart: a distance of 30 makes 6 steps and 5 new points, and ends that
// coincide get none.
void JoinBefore(size_t stroke, Syllable* syllable) {
  Strokes& strokes = syllable->strokes;
  const InkPoint from = strokes[stroke - 1].back();
  const InkPoint to = strokes[stroke].front();
  const int steps = static_cast<int>(std::hypot(to.x - from.x, to.y - from.y) / 6) + 1;
  for (int k = 1; k < steps; ++k) {
    strokes[stroke - 1].push_back({from.x + (to.x - from.x) * k / steps, from.y + (to.y - from.y) * k / steps});
  }
  strokes[stroke - 1].insert(strokes[stroke - 1].end(), strokes[stroke].begin(), strokes[stroke].end());
  strokes.erase(strokes.begin() + static_cast<std::ptrdiff_t>(stroke));
}

}  // namespace models
