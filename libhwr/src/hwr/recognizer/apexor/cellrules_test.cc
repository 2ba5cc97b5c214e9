/*
 * Tries two of the rules that tell small signs apart by place and size, with no recognizer behind
 * them: ink, writing area and stroke bounds are made up by hand. One test ranks a few candidates
 * and looks for the highest score afterwards. The other stores the bounds of a short line as a
 * feature and asks about one stroke in it.
 */
#include "hwr/recognizer/apexor/cellrules.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>

#include "hwr/feature/segmentbound.h"

namespace kavrin::hwr {
namespace {

TEST(CellRules, SignsAreToldByTheWritingArea) {
  const Rect area = {0, 0, 100, 100}, page = {0, 0, 1000, 1000}, none = {0, 0, 0, 0};
  const struct {
    Rect ink;
    Rect area;
    std::u16string_view candidates;  // the best one first
    char16_t sign;
  } cases[] = {
      {{45, 80, 50, 100}, area, u"/',", u','}, {{45, 5, 50, 25}, area, u"/,'", u'\''},
      {{30, 5, 70, 95}, area, u",'/", u'/'},   {{50, 5, 50, 95}, area, u"'|", u'|'},
      {{45, 40, 50, 60}, area, u"/',", u'\''}, {{45, 5, 50, 50}, area, u"/',", u'/'},
      {{45, 80, 50, 100}, page, u"/',", u'/'}, {{45, 80, 50, 100}, none, u"/',", u'/'},
  };
  for (const auto& c : cases) {
    Recognizer::Candidates candidates;
    // The gaps decide what a rule must achieve: in the first case "," starts at 4300, so "/" at
    // 4500 has to lose more than 200.
    int32_t score = 4500;
    for (const char16_t& sign : c.candidates) {
      candidates.PushBack({WideString(std::u16string_view(&sign, 1)), score, 0, 0});
      score -= 100;
    }
    TellSignsByArea(c.ink, c.area, {candidates.begin(), candidates.size()});
    // The rule changes scores but not the order, so the first candidate needn't be the best.
    const auto* best = std::max_element(candidates.begin(), candidates.end(),
                                        [](const auto& a, const auto& b) { return a.score < b.score; });
    EXPECT_EQ(best->text[0], c.sign) << &c - cases;
  }
}

TEST(CellRules, FullStopsAreFarSmallerThanTheLettersBesideThem) {
  const struct {
    Rect mark;
    bool is_dot;
    int64_t least_letter = 2;
  } cases[] = {
      {{60, 52, 68, 60}, true},     // a full stop
      {{60, 46, 74, 60}, false},    // too large beside a small letter
      {{60, 46, 74, 60}, true, 5},  // unless the next high one counts
      {{60, 50, 70, 72}, false},    // a comma, even if a letter farther on is very high
      {{60, 0, 68, 8}, false},
  };
  for (const auto& c : cases) {
    FeatureMap features;
    auto bounds = std::make_unique<SegmentBound::DataType>();
    // The mark of 14 by 14 is measured against these letters. By default they must be higher than
    // 28, which those of 60 are; with 5 the limit is 70, and only the last, 140 high, counts.
    for (const Rect& r : {Rect{0, 0, 50, 60}, c.mark, Rect{80, 0, 130, 60}, Rect{140, -50, 190, 90}}) {
      bounds->PushBack(r);
    }
    (void)features.Store(bounds.release());
    Segmentation::Cell cell;
    cell.bound = c.mark;
    // The mark's index in the list above, where the first letter is 0.
    cell.strokes.PushBack(1);
    EXPECT_EQ(IsLowDot(features, cell, c.least_letter), c.is_dot) << &c - cases;
  }
}

}  // namespace
}  // namespace kavrin::hwr
