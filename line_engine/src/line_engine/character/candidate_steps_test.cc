/*
 * Runs the steps between search and result on short lists of candidates. List turns a string of
 * codes into candidates and back, so a case can state the order before and after as two strings,
 * with distances where they count. LevelLookAlikes gets by with an empty model, CheckPlace takes
 * none, and CheckSize and ScaleDistances open a small image made by support::LineModel.
 */
#include "line_engine/character/candidate_steps.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

#include "support/line_model.h"

namespace line_engine {
namespace {

struct List {
  // Without distances the candidates get 100, 110, 120 and so on, best first. If distances are
  // given, there must be one for each code. The classes are mere positions.
  List(std::u16string_view codes, std::initializer_list<uint32_t> distances = {}) : count(0) {
    for (const char16_t code : codes) {
      const uint32_t distance = distances.size() ? distances.begin()[count] : 100 + 10 * count;
      classes[count] = count;
      entries[count++] = {code, distance};
    }
  }
  std::u16string Codes() const {
    std::u16string codes;
    for (int i = 0; i < count; i++) codes += static_cast<char16_t>(entries[i].code);
    return codes;
  }
  std::vector<uint32_t> Distances() const {
    std::vector<uint32_t> distances;
    for (int i = 0; i < count; i++) distances.push_back(entries[i].distance);
    return distances;
  }

  Candidate entries[kMaxExpandedCandidates];
  uint32_t classes[kMaxExpandedCandidates];
  int count;
};

TEST(CandidateSteps, LevelLookAlikes) {
  // In the first case C and c are look-alikes, and their gap shrinks from 1000 to 859, while 人
  // keeps its distance. Look-alikes that are level already, as in the third, stay as they are.
  const struct {
    std::u16string_view codes;
    std::vector<uint32_t> distances;
    std::u16string_view new_codes;
    std::vector<uint32_t> new_distances;
  } cases[] = {
      {u"Cc人", {1000, 2000, 3000}, u"Cc人", {1000, 1859, 3000}},
      {u"アイ", {1000, 2000}, u"アイ", {859, 1718}},  // not taken, like all kana
      {u"cC", {1000, 1000}, u"cC", {1000, 1000}},
      {u"巨E", {1000, 1100}, u"巨E", {1000, 1100}},
      {u"王力カ", {1000, 1100, 1200}, u"王力カ", {1000, 1100, 1100}},  // カ keeps beyond its neighbour
      {u"口囗工エ", {1000, 2000, 2100, 2200}, u"口囗工エ", {1000, 1859, 2100, 2100}},
  };
  for (const auto& c : cases) {
    List list(c.codes);
    // The cases hold vectors, which the constructor's initializer_list can't take, so the
    // distances are filled in afterwards.
    for (int i = 0; i < list.count; i++) list.entries[i].distance = c.distances[i];
    CharacterModel model{};
    LevelLookAlikes(model, list.entries, list.classes, list.count);
    EXPECT_EQ(list.Codes(), c.new_codes);
    EXPECT_EQ(list.Distances(), c.new_distances) << std::string(c.codes.begin(), c.codes.end());
  }
}

TEST(CandidateSteps, CheckSize) {
  const support::LineModel plain{.characters = {{u'口', "10,10 90,10 90,90 |"}}, .options = {{','}, {13}}};
  const std::vector<std::byte> image = plain.Image();
  CharacterModel model{};
  ASSERT_TRUE(CharacterModel::Open(kChinese, image.data(), image.size(), 8192, &model));
  CharacterRequest request;
  request.model = &model;
  request.range = 1;
  // Slant and size decide: a stroke of 50 by 50 brings the slash to the front, one of 8 by 40 the
  // 1, and a mark of 2 by 2 the full stop.
  const struct {
    std::string_view ink;
    std::u16string_view codes;
    std::u16string_view expected;
  } cases[] = {
      {"10,10 60,60 |", u"1I/", u"/1I"},
      {"10,10 18,50 |", u"/I1", u"1/I"},
      {"10,10 50,10 50,50 | 30,80 32,82 |", u"7A?", u"?7A"},
      {"10,10 20,20 10,20 |", u"oA。", u"。oA"},
      {"10,10 50,50 | 10,50 50,10 |", u"\rX人", u"X人"},
      {"10,10 12,12 |", u"oA.", u".oA"},
      {"10,10 50,50 |", u"卅A", u"州卅"},
      {"10,10 50,50 |", u"丿A,'", u",'丿A"},
      {"10,10 25,30 |", u"）A人", u",）A"},  // forced
      {"10,10 300,10 |", u"一人ヽ", u"一人ヽ"},
  };
  for (const auto& c : cases) {
    List list(c.codes);
    // The count has to be taken over, since a gesture may be dropped: the two crossing strokes
    // can't be code 13, so three candidates become two.
    list.count = CheckSize(request, support::EngineInk(c.ink).data(), list.entries, list.count);
    EXPECT_EQ(list.Codes(), c.expected) << c.ink << " of " << std::string(c.codes.begin(), c.codes.end());
  }
}

// Only the order may change here, never the number of candidates. The same ink of 10 by 10 is ゜
// near the top of the box and 。 near the bottom; ink 70 high puts C before c, ink 30 high in the
// lower part c before C.
TEST(CandidateSteps, CheckPlace) {
  // In a box from 0 to 100.
  const struct {
    std::string_view ink;
    std::u16string_view codes;
    std::u16string_view expected;
  } cases[] = {
      {"10,10 20,20 |", u"o。゜", u"゜o。"}, {"10,80 20,90 |", u"o。゜", u"。o゜"}, {"10,10 80,80 |", u"。oA", u"o。A"},
      {"10,10 80,80 |", u"cCA", u"CcA"},     {"10,60 40,90 |", u"CcA", u"cCA"},     {"10,60 30,80 |", u"ツッ", u"ッツ"},
      {"10,10 90,90 |", u"ッツ", u"ツッ"},   {"10,95 90,95 |", u"-_一", u"_-一"},   {"10,50 90,50 |", u"-_一", u"一-_"},
      {"10,10 14,20 |", u",'A", u"',A"},     {"10,70 14,90 |", u"',A", u",'A"},     {"10,90 12,92 |", u"·.A", u".·A"},
  };
  for (const auto& c : cases) {
    List list(c.codes);
    CheckPlace({0, 0, 100, 100}, support::EngineInk(c.ink).data(), list.entries, list.count);
    EXPECT_EQ(list.Codes(), c.expected) << c.ink << " of " << std::string(c.codes.begin(), c.codes.end());
  }
}

TEST(CandidateSteps, ScaleDistances) {
  // Classes of ' ' and on: 13 for '!', 1 for '"'.
  support::LineModel model{.characters = {{u'口', "10,10 90,10 90,90 |"}}};
  // Six words of header, 24 bytes, then 14 rows of four words. The three bytes added behind them
  // give the classes of the space, the exclamation mark and the quote.
  std::vector<int32_t> dictionary = {14, 0, 3, 0, 0, 0};
  // With this row a distance of 200 becomes (200 - 100) / 10 * 100 + 20000 = 21000, and 300
  // becomes 22000.
  for (int i = 0; i < 14; i++) dictionary.insert(dictionary.end(), {100, 10, 20000, 100});
  auto& section = model.sections[48];
  section.resize(4 * dictionary.size());
  std::memcpy(section.data(), dictionary.data(), section.size());
  section.insert(section.end(), {0, 13, 1});
  const auto scale = [&](std::u16string_view codes, std::initializer_list<uint32_t> distances) {
    const std::vector<std::byte> image = model.Image();
    CharacterModel opened{};
    EXPECT_TRUE(CharacterModel::Open(kChinese, image.data(), image.size(), 8192, &opened));
    List list(codes, distances);
    ScaleDistances(opened, list.entries, list.count);
    return list.Distances();
  };
  EXPECT_EQ(scale(u"!!", {200, 300}), (std::vector<uint32_t>{21000, 22000}));
  // 9000 would come to 109000 by its row, so it stops at the upper limit.
  EXPECT_EQ(scale(u"\"!", {200, 9000}), (std::vector<uint32_t>{29000, 65535}));  // mean class 7
  model.fields = {};
  // Byte 28 is the second word of the first row, the 10 by which distances are divided. Open has
  // to refuse a zero there, before any distance meets it.
  std::memset(&section[24 + 4], 0, 4);  // a divisor
  const std::vector<std::byte> image = model.Image();
  CharacterModel opened{};
  EXPECT_FALSE(CharacterModel::Open(kChinese, image.data(), image.size(), 8192, &opened));
}

}  // namespace
}  // namespace line_engine
