// The string of element lists.
#include <gtest/gtest.h>

#include "lowlevel/elements.h"
#include "lowlevel/xr.h"

namespace lowlevel {
namespace {

// `place` takes the zone and the turn bits together, as in `9 | kTurnCounter`. The default
// `point2` means that no side point or stored cost is given.
struct Element {
  int mark, shape, place, extra = 0, point2 = kNone;
};

// A list on a wavy stroke, ten points an element.
class Word {
 public:
  // One slot more than the list holds, for the head. The vector gets its full size at once, so the
  // links between elements stay valid.
  Word(std::vector<Element> list, int32_t language) : elements_(list.size() + 1) {
    // Element i covers points 10 * i + 3 to 10 * i + 7. The spare points at the end keep the last
    // element clear of the closing pen lift.
    const int n = static_cast<int>(list.size()) * 10 + 12;
    for (int i = 0; i < n; ++i) {
      const bool lift = i == 0 || i == n - 1;
      x_.push_back(static_cast<int16_t>(lift ? 0 : 100 + 3 * i));
      y_.push_back(static_cast<int16_t>(lift ? kPenLift : 10174 + (i / 10 % 2 ? 1 : -1) * (i % 10) * 4));
      // The map is the identity, so points in the string equal those given in the list.
      map_.push_back(static_cast<int16_t>(i));
      trace_.push_back({x_[i], y_[i]});
    }
    InitSpeclElement(&elements_[0]);
    for (size_t i = 0; i < list.size(); ++i) {
      SPEC_TYPE& e = elements_[i + 1];
      e = {static_cast<uint8_t>(list[i].mark),
           static_cast<uint8_t>(list[i].shape),
           static_cast<uint8_t>(list[i].place),
           static_cast<uint8_t>(list[i].extra),
           static_cast<int16_t>(i * 10 + 3),
           static_cast<int16_t>(i * 10 + 7),
           static_cast<int16_t>(i * 10 + 5),
           static_cast<int16_t>(list[i].point2),
           nullptr,
           nullptr,
           0};
      Attach2ndTo1st(&elements_[i], &e);
    }
    rc_.language = language;
    rc_.point_count = static_cast<int16_t>(n);
    low_.rc = &rc_;
    low_.x = x_.data();
    low_.y = y_.data();
    low_.n_points = static_cast<int16_t>(n);
    low_.buffers[2].ptr = map_.data();
    low_.trace = trace_.data();
    low_.specl = elements_.data();
    low_.specl_len = static_cast<int16_t>(elements_.size());
    // With the full capacity exchange() also runs the step that inserts breaks.
    AllocXrdata(&xrdata, kMaxXr);
    exchange(&low_, &xrdata);
  }
  ~Word() { FreeXrdata(&xrdata); }
  // `low_` points into the other members, so a copy would refer to the vectors of the original.
  Word(const Word&) = delete;
  Word& operator=(const Word&) = delete;

  xrdata_type xrdata = {};

 private:
  std::vector<SPEC_TYPE> elements_;
  std::vector<int16_t> x_, y_, map_;
  std::vector<PS_point_type> trace_;
  rc_type rc_ = {};
  low_type low_ = {};
};

// Each case stands between the same two tips. Slot 0 is the opening break and slot 1 the first
// tip, so slot 2 holds the tested element, or ID_END if the element is left out, as with O.
TEST(StringTest, CodesAndPenalties) {
  const Element first = {BEG, IU, 5}, last = {END, ID, 9};
  const struct {
    Element element;
    int language;
    const char* string;  // "|" where a letter may end
    int penalty;
  } kCases[] = {
      {{MAX, UD, 9 | kTurnCounter}, kEnglish, "BR| IU_BEG UD_2 ID_END BR|", 8},
      {{MAX, UD, 9 | kTurnCounter}, kFrench, "BR| IU_BEG UD_2| ID_END BR|", 8},
      {{STICK, IU, 5 | kTurnClockwise}, kEnglish, "BR| IU_BEG IU_STK ID_END BR|", 4},
      {{MIN, GU, 2 | kTurnClockwise}, kEnglish, "BR| IU_BEG GU ID_END BR|", 18},
      {{HATCH, XT, 3}, kEnglish, "BR| IU_BEG XT ID_END BR|", 8},
      {{HATCH, XT, 3}, kGerman, "BR| IU_BEG XT ID_END BR|", 6},
      {{DOT, ST, 3, 0x12}, kFrench, "BR| IU_BEG ST_UML ID_END BR|", 6},
      {{DOT, ST, 3, 0x12}, kEnglish, "BR| IU_BEG ST ID_END BR|", 2},
      {{STROKE, HM, 6, 0x01}, kFrench, "BR| IU_BEG HM ID_END BR|", 0},
      {{ANGLE, AN1, 6, 0, 0x103}, kEnglish, "BR| IU_BEG AN1 ID_END BR|", 3},
      {{MIN, O, 6}, kEnglish, "BR| IU_BEG ID_END BR|", 2},
  };
  for (const auto& [element, language, string, penalty] : kCases) {
    const Word word({first, element, last}, language);
    EXPECT_EQ(XrText(word.xrdata, true), string);
    EXPECT_EQ(word.xrdata.elements[2].penalty, penalty) << string;
  }
}

// What is too long is cut off and closed.
TEST(StringTest, LongLists) {
  // 156 elements are the most that fit, so 155 to 157 try both sides of the limit. The 2 added
  // below are the opening and the closing break; the pattern has no shapes that cause inserted
  // ones.
  for (int n : {0, 1, 155, 156, 157, 300}) {
    std::vector<Element> list;
    for (int i = 0; i < n; ++i) list.push_back(i % 2 ? Element{MAX, UD, 9 | kTurnCounter} : Element{MIN, IU, 5});
    const Word word(list, kEnglish);
    ASSERT_EQ(word.xrdata.count, std::min(n, 156) + 2);
    EXPECT_EQ(word.xrdata.elements[word.xrdata.count - 1].type, X_BR);
    EXPECT_EQ(word.xrdata.elements[word.xrdata.count].type, X_NONE);
  }
}

// A full turn has 32 steps: a right angle is 8, a diagonal 4. The last case lies just short of a
// full turn and must give 0, not 31.
TEST(StringTest, Angles) {
  const struct {
    int dx, dy, code;
  } kCases[] = {{10, 0, 0}, {0, 5, 8}, {-10, 0, 16}, {0, -5, 24}, {10, 10, 4}, {-10, -10, 20}, {100, -1, 0}};
  for (const auto& [dx, dy, code] : kCases) EXPECT_EQ(GetAngle(dx, dy), code) << dx << "," << dy;
}

}  // namespace
}  // namespace lowlevel
