/*
 * Runs FeaturePointManager over three small strokes, first one kind of search at a time, then
 * whole SearchPoints with several items. Both tests are tables: ReadPoints or ReadInk turns text
 * into points, and Write turns the hits back into text, so a row compares one result code and one
 * string.
 */
#include "hwr/apexor/feature_point.h"

#include <gtest/gtest.h>

#include <string>

#include "hwr/apexor/ink_text.h"

namespace SCRB {
namespace {

constexpr uint32_t kY = 0x10000;  // the axis field of a parameter

// A value of 0 is left out, so a hit on coordinate 0 reads the same as a hit of a kind that has no
// value.
std::string Write(const vector<FeaturePoint::Result>& hits) {
  std::string text;
  for (const FeaturePoint::Result& hit : hits) {
    text += (text.empty() ? "" : " ") + std::to_string(hit.index);
    if (hit.value != 0) text += "=" + std::to_string(hit.value);
  }
  return text;
}

// By y the maxima are points 1, 3 and 6 (90, 100, 70) and the minima points 2 and 4 (60, 20).
// Point 5 repeats the 20, and the first of the two counts.
const char kWave[] = "0,50 10,90 20,60 30,100 40,20 50,20 60,70 70,50";
// The two sides come closest at points 1 and 5, which are 5 apart at y 20.
const char kNeck[] = "30,0 35,20 10,50 30,90 50,50 40,20 45,0";
const char kTopBar[] = "0,0 50,0 100,0";

// The rows of kind 9 follow from a weighted threshold. kWave's y runs from 20 to 100, so 0x0101
// puts it at 60 and point 1 with 90 is the first above. On x, 0x0301 gives (3 * 70 + 0) / 4 = 52,
// first passed by 60 at point 6.
TEST(FeaturePointManager, Kinds) {
  const struct {
    uint16_t kind;
    uint32_t param;
    const char* points;
    ResultCode result;
    const char* hits;
  } cases[] = {
      {0, 0, kWave, kDegenerate, ""},
      {1, 0, kWave, kSuccess, ""},
      {2, 0, kTopBar, kSuccess, "0 1 2"},
      {3, 0, kWave, kSuccess, "0"},
      {4, 0, kWave, kSuccess, "7"},
      {4, 0, "", kNotFound, ""},
      {5, kY | 10, kWave, kSuccess, "1 3 6"},
      {5, 10, kWave, kNotFound, ""},
      {5, 0x30000, kWave, kDegenerate, ""},
      {6, kY | 10, kWave, kSuccess, "2 4"},
      {7, 0, kWave, kSuccess, "0"},
      {7, 1, kWave, kSuccess, "4"},
      {7, 2, kWave, kSuccess, "7"},
      {7, 3, kWave, kSuccess, "3"},
      {7, 4, kWave, kNotFound, ""},
      {8, 1, kNeck, kSuccess, "1 5"},
      {8, 3, kNeck, kNotFound, ""},
      {8, 1, kTopBar, kDegenerate, ""},
      {9, kY | 0x0101, kWave, kSuccess, "1=90"},
      {9, 0x0301, kWave, kSuccess, "6=60"},
      {9, kY, kWave, kSuccess, "0=50"},
      {9, kY | 0x0101, kTopBar, kSuccess, "0"},
      {10, kY, kWave, kSuccess, "0=50"},
      {10, kY | 1, kWave, kSuccess, "3=100"},
      {10, kY | 1, kTopBar, kSuccess, "0"},
      {10, 0, "5,5", kNotFound, ""},
      {11, 0, "0,0 10,10 20,5 10,0 0,10", kSuccess, "0 1 3 4"},
      {11, 0, kWave, kNotFound, ""},
      {12, 0, kWave, kSuccess, "3"},
      {12, 0, "5,5 90,90 5,5", kSuccess, "0"},
      {13, 0, kWave, kOutOfRange, ""},
      {14, 0, kWave, kOutOfRange, ""},
  };
  for (const auto& c : cases) {
    const vector<tagPoint> points = ReadPoints(c.points);
    vector<FeaturePoint::Result> hits;
    EXPECT_EQ(FeaturePointManager::GetInstance()->Run(c.kind, &points, c.param, &hits), c.result)
        << c.kind << " of " << c.points;
    EXPECT_EQ(Write(hits), c.hits) << c.kind << " with " << c.param << " of " << c.points;
  }
}

// Index and offset are both clamped to the stroke: index 40 becomes point 7, and 7 - 50 becomes
// point 0. The later items of kind 5 leave `param` at 0 because the first one's applies to them.
TEST(FeaturePointManager, Searches) {
  using Item = SearchPoint::Item;  // kind, index, mode, offset, param
  const struct {
    const char* name;
    SearchPoint search;
    ResultCode result;
    const char* found;
  } cases[] = {
      {"nothing", {}, kSuccess, ""},
      {"both ends", {{Item{1}, Item{5}}}, kSuccess, "0 7"},
      {"index past the end", {{Item{2, 40}}}, kSuccess, "7"},
      {"offset to the front", {{Item{2, 40, 0, -50}}}, kSuccess, "0"},
      {"offset", {{Item{3, 0, 0, 5}, Item{4, 0, 0, 5}}}, kSuccess, "5 7"},
      {"first, last, from point 2 on",
       {{Item{5, 0, 1, 0, kY | 10}, Item{3}, Item{5, 0, 2}, Item{5, 2, 5}}},
       kSuccess,
       "1 0 6 3"},
      {"no hit from point 7 on", {{Item{5, 7, 5, 0, kY | 10}}}, kDegenerate, "0"},
      {"largest value", {{Item{10, 0, 3, 0, kY | 1}}}, kSuccess, "3"},
      {"no value above 0", {{Item{2, 0, 3}}}, kDegenerate, "0"},
      {"smallest value", {{Item{2, 0, 4}}}, kSuccess, "0"},
      {"a kind without hits", {{Item{3}, Item{1}}}, kSuccess, "0 65535"},
      {"a kind that finds nothing", {{Item{4}, Item{11}}}, kDegenerate, "7 0"},
      {"items behind an unused one don't count", {{Item{4}, Item{}, Item{4}}}, kSuccess, "7"},
  };
  const Ink ink = ReadInk(kWave);
  for (const auto& c : cases) {
    vector<FeaturePoint::Result> found;
    EXPECT_EQ(FeaturePointManager::GetInstance()->Run(&ink.m_strokes[0], &c.search, &found), c.result) << c.name;
    EXPECT_EQ(Write(found), c.found) << c.name;
  }
}

}  // namespace
}  // namespace SCRB
