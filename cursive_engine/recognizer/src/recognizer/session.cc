#include "recognizer/session.h"

#include <algorithm>

#include "recognizer/answers.h"
#include "recognizer/word.h"

namespace recognizer {

namespace {

// The analysis works with 16 bits, and its steps add widths and heights.
constexpr int64_t kLargest = 6500;
constexpr int kMargin = 100;
constexpr size_t kMostPoints = lowlevel::kMaxPoints - 2;

// The strokes as the analysis takes them: moved to the origin, made smaller when they are too large, with pen lifts.
std::vector<lowlevel::PS_point_type> PointsOf(const Strokes& strokes, const std::vector<int>& word) {
  int64_t left = INT32_MAX, top = INT32_MAX, right = INT32_MIN, bottom = INT32_MIN;
  size_t count = 0;
  for (const int i : word) {
    count += strokes[i].size() + 1;
    for (const auto& [x, y] : strokes[i]) {
      left = std::min<int64_t>(left, x);
      right = std::max<int64_t>(right, x);
      top = std::min<int64_t>(top, y);
      bottom = std::max<int64_t>(bottom, y);
    }
  }
  const int64_t size = std::max({right - left, bottom - top, kLargest});
  const auto scale = [&](int64_t v) { return static_cast<int16_t>(v * kLargest / size + kMargin); };
  // Pens that report too often lose points evenly.
  const size_t step = count / kMostPoints + 1;
  std::vector<lowlevel::PS_point_type> points = {{0, lowlevel::kPenLift}};
  for (const int i : word) {
    const auto& stroke = strokes[i];
    for (size_t k = 0; k < stroke.size(); k += step)
      points.push_back({scale(stroke[k].x - left), scale(stroke[k].y - top)});
    points.push_back({0, lowlevel::kPenLift});
  }
  return points;
}

}  // namespace

std::vector<Word> Session::Recognize(const Strokes& strokes, bool one_word, const Stop& stop, Known* known) const {
  std::vector<Word> words;
  WordInk ink;
  std::vector<std::vector<int>> cut = CutWords(strokes);
  if (one_word && cut.size() > 1) {
    std::vector<int> all;
    for (const std::vector<int>& own : cut) all.insert(all.end(), own.begin(), own.end());
    std::sort(all.begin(), all.end());
    cut = {std::move(all)};
  }
  for (std::vector<int>& own : cut) {
    if (stop && stop()) break;
    if (known != nullptr) {
      if (const auto found = known->find(own); found != known->end()) {
        words.push_back(found->second);
        continue;
      }
    }
    Word word = {{}, std::move(own)};
    ink.points = PointsOf(strokes, word.strokes);
    if (ink.Analyse(settings_.language)) {
      for (Answer& answer : FinishAnswers(Search(ink.string(), ink.rc(), settings_), settings_)) {
        word.readings.push_back({std::move(answer.text), answer.score});
      }
    }
    if (known != nullptr) known->emplace(word.strokes, word);
    words.push_back(std::move(word));
  }
  return words;
}

}  // namespace recognizer
