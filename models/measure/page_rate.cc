// Tells how often the lines of a page are found: page_rate INK_FILE [LINE_COUNTS]
//
// The pages are made of the file's texts that lie in one line, a page for each writer; some lines are short. With
// LINE_COUNTS, which has the number of lines of each text in the file, the texts as they were written count, too.

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <iterator>
#include <map>
#include <random>

#include "common/ink_file.h"
#include "hwr/arrangestroke/linesegmentation.h"

namespace {

using kavrin::hwr::LineSegmentation;
using kavrin::hwr::Trace;
using models::InkStroke;
using Ink = std::vector<InkStroke>;

Trace TraceOf(const Ink& ink) {
  Trace trace;
  for (const InkStroke& stroke : ink) {
    for (const auto& [x, y] : stroke) trace.PushBack({x, y, 0});
    trace.PushBack(Trace::Mark(Trace::kEndStroke));
  }
  return trace;
}

uint32_t CountLines(const Ink& ink) {
  kavrin::MutableArray<Trace> lines;
  return LineSegmentation().Run(TraceOf(ink), lines) == 0 ? lines.size() : 0;
}

bool IsOneLine(const Ink& ink) {
  constexpr double kMost = 2.2;  // times the height of its letters
  const models::Box box = models::BoxOf(ink);
  return box.bottom - box.top < kMost * LineSegmentation::EstimateCharSize(TraceOf(ink)) &&
         box.right - box.left > 4 * (box.bottom - box.top);
}

// The distance of the lines is that share of the letters' height.
Ink MakePage(const std::vector<Ink>& texts, int lines, double distance) {
  std::minstd_rand random(1);
  const auto draw = [&](size_t below) { return static_cast<int>((random() >> 8) % below); };
  const double height = LineSegmentation::EstimateCharSize(TraceOf(texts[0])) * distance;
  Ink page;
  for (int line = 0; line < lines; ++line) {
    const Ink& text = texts[draw(texts.size())];
    // A quarter of the lines ends early, but not within a letter or two.
    const size_t most = draw(4) == 0 ? std::min<size_t>(text.size(), 5 + draw(text.size())) : text.size();
    const models::Box box = models::BoxOf(text);
    const int dx = draw(static_cast<size_t>(height) + 1) - box.left;
    const int dy = static_cast<int>(height * line) - (box.top + box.bottom) / 2;
    for (size_t i = 0; i < most; ++i) {
      InkStroke& stroke = page.emplace_back(text[i]);
      for (models::InkPoint& p : stroke) p = {p.x + dx, p.y + dy};
    }
  }
  return page;
}

}  // namespace

int main(int argc, char** argv) {
  std::vector<models::InkSample> samples;
  if (argc < 2 || argc > 3) {
    std::fprintf(stderr, "usage: page_rate INK_FILE [LINE_COUNTS]\n");
    return 2;
  }
  if (!models::ReadInk(argv[1], &samples)) return 1;

  if (argc == 3) {
    std::ifstream file(argv[2]);
    const std::vector<uint32_t> counts{std::istream_iterator<uint32_t>(file), {}};
    const size_t count = std::min(samples.size(), counts.size());
    size_t right = 0;
    for (size_t i = 0; i < count; ++i) right += CountLines(samples[i].strokes) == counts[i] ? 1 : 0;
    std::printf("%zu of %zu texts have their number of lines\n", right, count);
  }

  std::map<std::string, std::vector<Ink>> texts;
  for (const models::InkSample& sample : samples) {
    if (IsOneLine(sample.strokes)) texts[sample.writer].push_back(sample.strokes);
  }
  constexpr int kLines[] = {2, 3, 10, 40, 100};
  std::printf("right pages in %%, by distance and number of lines\n        ");
  for (const int lines : kLines) std::printf("%6d", lines);
  for (const double distance : {1.6, 2.0, 2.5}) {
    std::printf("\n%8.1f", distance);
    for (const int lines : kLines) {
      size_t right = 0;
      for (const auto& [writer, own] : texts) {
        right += CountLines(MakePage(own, lines, distance)) == static_cast<uint32_t>(lines) ? 1 : 0;
      }
      std::printf("%6.0f", 100.0 * static_cast<double>(right) / static_cast<double>(texts.size()));
    }
  }
  std::printf("\n");
  return 0;
}
