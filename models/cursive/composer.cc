#include "cursive/composer.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "lowlevel/base.h"
#include "lowlevel/lowlevel.h"
#include "recognizer/tidyink.h"

namespace models {

namespace {

using lowlevel::xrd_el_type;

constexpr char kHookedC = '\xE7';

// Which letter an element belongs to; -1 for late marks and breaks.
int OwnerOf(const xrd_el_type& element, const JoinedWord& word) {
  if (lowlevel::X_IsBreak(&element)) return -1;
  for (size_t i = 0; i < word.letters.size(); ++i) {
    if (element.point >= word.letters[i].first - 1 && element.point <= word.letters[i].last + 1)
      return static_cast<int>(i);
  }
  return -1;
}

// The break between a letter and the next one, which isn't joined to it; -1 for none. The strokes of a letter may come
// in any order, so that the last one's end isn't always the end of the letter.
int BreakBehind(int letter, int begin, const JoinedWord& word, const lowlevel::xrdata_type& xr) {
  int wrong = 0;  // elements that a cut would leave on the other side
  for (int e = begin + 1; e < xr.count; ++e) {
    const int owner = OwnerOf(xr.elements[e], word);
    wrong += owner >= 0 && owner <= letter;
  }
  int best = -1, least = 0;
  for (int e = begin + 1; e + 1 < xr.count; ++e) {
    const int owner = OwnerOf(xr.elements[e], word);
    wrong += owner > letter ? 1 : owner >= 0 ? -1 : 0;
    if (!lowlevel::X_IsBreak(&xr.elements[e]) || (best >= 0 && wrong >= least)) continue;
    best = e;
    least = wrong;
  }
  return least == 0 ? best : -1;
}

bool IsApart(char c) { return !lowlevel::IsLower(static_cast<uint8_t>(c)) && c != '\''; }
// The letter end next to the join of a letter with the next one, among those behind `begin`; -1 for none.
int FindJoin(const JoinedWord& word, size_t letter, const lowlevel::xrdata_type& xr, int begin) {
  // Late marks may come between the letters.
  const auto is_late = [&](int point) {
    return std::none_of(word.letters.begin(), word.letters.end(),
                        [&](const auto& range) { return point >= range.first - 1 && point <= range.last + 1; });
  };
  const int last = word.letters[letter].last;
  const int join = std::min((last + word.letters[letter + 1].first) / 2, last + 1);
  int best = -1, distance = 0;
  for (int e = begin + 1; e + 1 < xr.count; ++e) {
    const xrd_el_type& element = xr.elements[e];
    if (!(element.flags & lowlevel::kLetterEnd) || is_late(element.point)) continue;
    const int d = std::abs(element.point - join);
    if (best >= 0 && d >= distance) continue;
    best = e;
    distance = d;
  }
  return best;
}

// The break behind a late stroke that stands between the letters, as the second one of an x or the hook of a c; -1 for
// none.
int FindLateStroke(int letter, int begin, const JoinedWord& word, const lowlevel::xrdata_type& xr) {
  bool late = false;
  for (int e = begin + 1; e + 1 < xr.count; ++e) {
    const xrd_el_type& element = xr.elements[e];
    if (late && lowlevel::X_IsBreak(&element)) return e;
    const int owner = OwnerOf(element, word);
    if (owner > letter) return -1;
    late = owner < 0 && !lowlevel::X_IsBreak(&element);
  }
  return -1;
}

// The element that ends each letter, after a 0: the breaks, and the letter ends next to the joins. Empty when one can't
// be told.
std::vector<int> FindCuts(const std::string& text, const JoinedWord& word, const lowlevel::xrdata_type& xr) {
  std::vector<int> cuts = {0};
  for (size_t i = 0; i + 1 < text.size(); ++i) {
    const int letter = static_cast<int>(i);
    const bool apart = IsApart(text[i]) || IsApart(text[i + 1]);
    int cut = (text[i] == 'x' || text[i] == kHookedC) && !apart ? FindLateStroke(letter, cuts.back(), word, xr) : -1;
    if (cut < 0) cut = apart ? BreakBehind(letter, cuts.back(), word, xr) : FindJoin(word, i, xr, cuts.back());
    if (cut < 0) return {};
    cuts.push_back(cut);
  }
  cuts.push_back(xr.count - 1);
  return cuts;
}

// Brings a word to the form that reading gives it. Its letters are found again by their share of the stroke.
void Tidy(JoinedWord* word, std::vector<lowlevel::PS_point_type>* points) {
  recognizer::Strokes strokes;
  for (const InkStroke& stroke : StrokesOf(*word)) {
    strokes.emplace_back();
    for (const auto& [x, y] : stroke) strokes.back().push_back({x, y});
  }
  const recognizer::TidyInk tidy(strokes);
  const recognizer::Frame frame(tidy.strokes);
  *points = recognizer::PointsOf(tidy.strokes, frame);
  word->baseline = static_cast<int>(std::lround(frame.PlaceY(tidy.Y(word->baseline))));
  word->x_height = static_cast<int>(std::lround(word->x_height * tidy.scale() * frame.scale()));
  const auto place = [&](int point) {
    int before = 1, now = 1;  // the first points of a stroke
    for (size_t i = 0; i < strokes.size(); ++i) {
      const int count = static_cast<int>(strokes[i].size()), tidied = static_cast<int>(tidy.strokes[i].size());
      if (point <= before + count) {
        return now + (point - before) * (tidied - 1) / std::max(count - 1, 1);
      }
      before += count + 1;
      now += tidied + 1;
    }
    return now;
  };
  for (JoinedWord::Range& letter : word->letters) {
    if (letter.last > 0) letter = {place(letter.first), place(letter.last)};
  }
}

}  // namespace

std::string Composer::MakeText(const std::vector<std::string>& words) {
  constexpr std::string_view kLeading = "'\"-([{<", kTrailing = "\".,-!?)]}>;:_", kOthers = "&@#$*+=/\\%|~^",
                             kInNumbers = ".,:/-%+$=",
                             kAlone =
                                 "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ01234567890123456789I+-=?!&%";
  std::string text = words[Below(words.size())];
  switch (Below(12)) {
    case 0:
    case 1:
      text[0] = static_cast<char>('A' + Below(26));
      break;
    case 2:
    case 3:
      text += kTrailing[Below(kTrailing.size())];
      break;
    case 4:
      text.insert(0, 1, kLeading[Below(kLeading.size())]);
      break;
    case 5:
    case 6:
      text.clear();
      for (size_t n = 2 + Below(4); n > 0; --n) text += static_cast<char>('A' + Below(26));
      break;
    case 7:
    case 8:
      text.clear();
      for (size_t n = 2 + Below(4); n > 0; --n) text += static_cast<char>('0' + Below(10));
      if (Below(2)) text.insert(1 + Below(text.size()), 1, kInNumbers[Below(kInNumbers.size())]);
      if (Below(8) == 0) text.insert(Below(text.size()), 1, kOthers[Below(kOthers.size())]);
      break;
    case 9:
      // On its own a character has no line to stand on, which changes what its elements say.
      text = kAlone[Below(kAlone.size())];
      break;
    default:
      break;
  }
  return text;
}

std::string Composer::MakeAccentedText(const std::vector<std::string>& words, const std::string& accented) {
  std::string text = words[Below(words.size())];
  // Small or large, the first letter begins otherwise than those that are joined to one before.
  const size_t place = Below(3) == 0 ? 0 : Below(text.size());
  char& c = text[place];
  c = accented[Below(accented.size())];
  if (place == 0 && Below(2) == 0) c = static_cast<char>(lowlevel::ToUpper(static_cast<uint8_t>(c)));
  return text;
}

bool Composer::Write(const JoinedPen& pen, const std::string& text, int language) {
  if (!pen.CanWrite(text)) return false;
  JoinedWord written = pen.Write(text, {.x_height = 120,
                                        .lean = 0.1 * Below(4),
                                        .number = static_cast<unsigned>(random_()),
                                        .gap = 0.1 * Below(5) - 0.1,
                                        .hangs = Below(3) == 0});
  Tidy(&written, &word_.ink.points);
  if (!word_.ink.Analyse(language)) return false;
  word_.text = text;
  word_.language = language;
  word_.composed = true;
  word_.line = {static_cast<double>(written.x_height), static_cast<double>(written.baseline), 0};
  word_.cuts = FindCuts(text, written, word_.ink.string());
  return !word_.cuts.empty();
}

}  // namespace models
