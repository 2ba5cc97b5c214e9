/*
 * Turns ink into what the learners compare and brings it to one size. Characters written on their
 * own go through StandardInk, while letters cut out of words are scaled by how high their writer's
 * small letters are. Prepare packs strokes and dots for matching and refuses ink that doesn't fit.
 */
#include "apexor/learn/sample.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <map>
#include <sstream>
#include <string_view>
#include <utility>

#include "hwr/preprocessor/standardink.h"

namespace models {

namespace {

// How high small letters are in words.
constexpr double kSmallHeight = 200;
constexpr std::u16string_view kSmallLetters = u"aceimnorsuvwxzı";

// Takes the top left corner of the box as the origin, so the result no longer tells where in the
// word the letter stood.
void Scale(double factor, std::vector<InkStroke>* strokes) {
  const Box box = BoxOf(*strokes);
  const auto scale = [factor](int value, int first) { return static_cast<int>(std::lround((value - first) * factor)); };
  for (InkStroke& stroke : *strokes) {
    for (InkPoint& p : stroke) p = {scale(p.x, box.left), scale(p.y, box.top)};
  }
}

// The strokes that a list such as "5,6" names. False when it names a part of a stroke, which other letters share.
bool TakeStrokes(std::string_view list, const std::vector<InkStroke>& word, std::vector<InkStroke>* out) {
  const char* at = list.data();
  const char* const end = at + list.size();
  while (at != end) {
    size_t stroke = 0;
    const auto [next, error] = std::from_chars(at, end, stroke);
    // In "6:0-37" the number ends at the colon, which isn't a comma, so the letter is refused.
    if (error != std::errc() || stroke >= word.size() || (next != end && *next != ',')) return false;
    out->push_back(word[stroke]);
    at = next == end ? end : next + 1;
  }
  return !out->empty();
}

}  // namespace

bool Prepare(const std::vector<InkStroke>& strokes, InkPreparer* preparer, MatchedInk* out) {
  SCRB::Ink ink;
  if (!preparer->Run(strokes, &ink)) return false;
  out->packed = SCRB::PackedInk(ink);
  out->dots.clear();
  for (const SCRB::Shape& shape : ink.m_shapes) {
    if (shape.m_type == SCRB::Shape::kDot && !shape.m_points.empty()) out->dots.push_back(shape.m_points[0]);
  }
  return out->packed.fits && out->packed.strokes > 0;
}

void ScaleCharacter(std::vector<InkStroke>* strokes) {
  using namespace kavrin::hwr;
  Trace trace;
  for (const InkStroke& stroke : *strokes) {
    for (const auto& [x, y] : stroke) (void)trace.PushBack({x, y, 0});
    (void)trace.PushBack(Trace::Mark(Trace::kEndStroke));
  }
  Context context;
  (void)StandardInk(&context, StandardInk::kCharacter).Run(trace);
  // Walks the trace in step with the strokes: one entry for each point and one mark after each
  // stroke. This relies on StandardInk keeping their number and order.
  const Point* point = trace.begin();
  for (InkStroke& stroke : *strokes) {
    for (InkPoint& p : stroke) {
      p = {point->x, point->y};
      ++point;
    }
    ++point;  // the mark
  }
}

bool ReadLettersOfWords(const std::string& path, std::vector<InkSample>* letters) {
  std::vector<InkSample> words;
  if (!ReadInk(path, &words)) return false;
  const size_t first = letters->size();
  std::map<std::string, std::vector<int>> heights;  // of the small letters of each writer
  for (const InkSample& word : words) {
    std::istringstream list(word.letters);
    for (std::string cut; list >> cut;) {
      // Searching from the second character on lets the equals sign itself be a letter: "==3" is
      // "=" with stroke 3.
      const size_t equals = cut.find('=', 1);
      InkSample letter{ToUtf16(cut.substr(0, equals)), word.writer, {}};
      if (equals == cut.npos || !TakeStrokes(std::string_view(cut).substr(equals + 1), word.strokes, &letter.strokes))
        continue;
      const Box box = BoxOf(letter.strokes);
      if (kSmallLetters.find(letter.text[0]) != kSmallLetters.npos && letter.text[0] != u'i') {
        heights[letter.writer].push_back(box.bottom - box.top);
      }
      letters->push_back(std::move(letter));
    }
  }
  // Puts each writer's median in the middle of the list: heights of 90, 100 and 130 give 100, and
  // thus a factor of 2.
  for (auto& [writer, list] : heights) std::nth_element(list.begin(), list.begin() + list.size() / 2, list.end());
  const auto has_no_size = [&](const InkSample& letter) {
    const auto found = heights.find(letter.writer);
    // Without a height above 0 there would be no factor, or a division by 0.
    return found == heights.end() || found->second[found->second.size() / 2] == 0;
  };
  letters->erase(std::remove_if(letters->begin() + static_cast<std::ptrdiff_t>(first), letters->end(), has_no_size),
                 letters->end());
  for (size_t i = first; i < letters->size(); ++i) {
    const std::vector<int>& list = heights[(*letters)[i].writer];
    Scale(kSmallHeight / list[list.size() / 2], &(*letters)[i].strokes);
  }
  return true;
}

}  // namespace models
