/*
 * Runs the features together on one small word and compares their records with known values, then
 * checks how they behave when measured on demand, with stray marks, with extreme coordinates,
 * without memory and without the records they read. The values are tied to one another, so a
 * change in an early feature can show up in several later ones. For the hard cases the tests ask
 * only that an array is either missing or has an entry for each stroke or point.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdio>

#include "hwr/common/inktext.h"
#include "hwr/feature/testchain.h"
#include "hwr/feature/thaibaseline.h"
#include "hwr/feature/writingpoints.h"
#include "support/failing_allocator.h"
#include "support/log_recorder.h"

namespace kavrin::hwr {
namespace {

// An n, an i with its dot, and the strokes of a closed and an open shape.
constexpr char kWord[] =
    "10,60 10,20 30,20 30,60 | 38,20 42,60 | 40,5 | 120,20 150,50 150,20 120,50 | 160,20 160,60 175,60 |";

// A missing record gives "none", so a comparison with known values fails with a readable text.
template <typename P>
std::string Values(const FeatureMap& map) {
  const auto* record = map.Find<P>();
  return record == nullptr ? "none" : Text<int32_t>(*record);
}

// Needs the record to be there, as do the next two helpers.
std::string Boxes(const FeatureMap& map) {
  std::string text;
  for (const Rect& r : *map.Find<SegmentBound>()) {
    text += '(' + Text(Array({r.left, r.top, r.right, r.bottom})) + ')';
  }
  return text;
}

// "1:100 2:50 | | 0:100 |": the strokes that each one overlaps, with the percentage.
std::string Overlaps(const FeatureMap& map) {
  std::string text;
  for (const auto& list : *map.Find<OverLapValue>()) {
    for (const auto& data : list) text += std::to_string(data.index) + ':' + std::to_string(data.value) + ' ';
    text += "| ";
  }
  return text;
}

std::string Hex(const FeatureMap& map) {
  std::string text;
  for (const int32_t word : *map.Find<MainSub>()) {
    // The longest text is 0x, eight digits, a space and the closing zero: 12 of the 16 characters.
    char hex[16];
    std::snprintf(hex, sizeof(hex), "0x%x ", static_cast<unsigned>(word));
    text += hex;
  }
  return text;
}

// The word has five strokes and 14 points, so the records hold 5 or 14 values.
TEST(FeatureChain, MeasuresAWord) {
  Trace word = Ink(kWord);
  FeatureMap map;
  ASSERT_EQ(RunChain(word, map), kSuccess);
  EXPECT_EQ(map.Find<NormalizeValue>()->rate, 42);
  EXPECT_EQ(Boxes(map), "(10 20 30 60)(38 20 42 60)(40 5 40 5)(120 20 150 50)(160 20 175 60)");
  // 0 is up, 90 to the right and 180 down, for the step from a point to the next. The last point
  // of a stroke has no step and gets 0, here and in TraceLength.
  EXPECT_EQ(Values<Slope>(map), "0 90 180 0 174 0 0 135 0 225 0 180 90 0");
  EXPECT_EQ(Values<TraceLength>(map), "40 20 40 0 40 0 0 42 30 42 0 40 15 0");
  EXPECT_EQ(Overlaps(map), "| 2:100 | 1:100 | | | ");
  EXPECT_EQ(*map.Find<BaseLine>(), (BaseLine::Zone{19, 49}));
  // The dot at row 5 lies 14 above the zone's top at 19.
  EXPECT_EQ(Values<BaseApartLength>(map), "0 0 -14 0 0");
  EXPECT_EQ(Hex(map), "0x4001 0x400001 0x80002 0x8001 0x1001 ");
  // The dot reaches up to row 5, but as a sub stroke it doesn't count.
  EXPECT_EQ(map.Find<CorpusLine>()->top, 20);
  // These agree with the direction from a stroke's first point to its last: 160,20 to 175,60 gives
  // 159.
  EXPECT_EQ(Values<SlopeStroke>(map), "90 174 90 180 159");
  EXPECT_EQ(map.Find<SpaceWidthThreadhold>()->threshold, 30);
}

// Counts its runs, and has nothing to say.
class Silent : public Feature {
 public:
  static constexpr int kId = 9999;
  using DataType = FeatureArray<kId, int32_t>;
  // Takes a pointer because the feature is copied when it is registered; the copy that runs must
  // count in the test's variable.
  explicit Silent(int* runs) : runs_(runs) {}
  Silent* Clone() const override { return new Silent(*this); }
  Result Run(const Trace&, const Segment&, FeatureMap&) override {
    ++*runs_;
    // The map notes the id before it calls Run, so a failure isn't tried again. Only kOutOfMemory
    // would make the map count as exhausted.
    return kFailed;
  }

 private:
  int* runs_;
};

TEST(FeatureChain, MeasuresWhatIsAskedFor) {
  Trace word = Ink(kWord);
  FeatureMap expected;
  ASSERT_EQ(RunChain(word, expected), kSuccess);

  int runs = 0;
  FeatureExtractor features;
  (void)features.Register(Silent(&runs));
  (void)features.Register(SegmentBound());
  (void)features.Register(BaseLine());
  (void)features.Register(BaseApartLength());
  (void)features.Register(LocalMinMaxima());
  (void)features.Register(NormalizeValue());
  (void)features.Register(OverLap());
  (void)features.Register(TraceLength());
  (void)features.Register(ClosedShape());
  (void)features.Register(MainSub());
  // A variable of its own, because the map keeps only a pointer to it.
  const Segment strokes(word, Trace::kAnyMark);
  const FeatureMap map(features, word, strokes);
  // Setting up the map measures nothing.
  EXPECT_EQ(map.size(), 0u);
  EXPECT_EQ(*map.Find<BaseLine>(), *expected.Find<BaseLine>());
  // BaseLine asks for no other record.
  EXPECT_EQ(map.size(), 1u);
  // Whatever it reads is measured before.
  EXPECT_EQ(Hex(map), Hex(expected));
  // All the registered features except Silent, as MainSub reaches the others directly or through
  // what they read.
  EXPECT_EQ(map.size(), 9u);

  EXPECT_EQ(map.Find<Silent>(), nullptr);
  EXPECT_EQ(map.Find<Silent>(), nullptr);
  // Two requests, one run.
  EXPECT_EQ(runs, 1);
  // This one was never registered, so there is nothing to run.
  EXPECT_EQ(map.Find<CorpusLine>(), nullptr);
}

// Marks that cut nothing and strokes without points take no number.
TEST(FeatureChain, NumbersOnlyWritingPoints) {
  // Both inks have the same points in the same order and differ only in their marks.
  Trace plain = Ink(kWord);
  Trace marked = Ink(
      "|0 10,60 |0 10,20 30,20 |0 |0 30,60 | | 38,20 42,60 |0 | |8 |0 | 40,5 | 120,20 150,50 150,20 120,50 | |0 160,20 "
      "160,60 175,60 | |8");
  FeatureMap expected;
  FeatureMap map;
  ASSERT_EQ(RunChain(plain, expected), kSuccess);
  ASSERT_EQ(RunChain(marked, map), kSuccess);
  EXPECT_EQ(Values<Slope>(map), Values<Slope>(expected));
  EXPECT_EQ(Values<TraceLength>(map), Values<TraceLength>(expected));
  EXPECT_EQ(Values<LocalMinMaxima>(map), Values<LocalMinMaxima>(expected));
  EXPECT_EQ(Values<ClosedShape>(map), Values<ClosedShape>(expected));
  EXPECT_EQ(*map.Find<OverLap>(), *expected.Find<OverLap>());
  // Here the strokes do count: there are nine, four of them without points. Those get 90, as the
  // dot does. The others keep their values from the plain word.
  EXPECT_EQ(Values<SlopeStroke>(map), "90 90 174 90 90 90 180 159 90");
}

template <typename P>
void ExpectWhole(const FeatureMap& map, uint32_t size) {
  // A feature that gave up may leave no array, but one of another length would make readers pair
  // values with the wrong stroke or point.
  const auto* array = map.Find<P>();
  EXPECT_TRUE(array == nullptr || array->size() == size) << P::kId;
}

struct Sizes {
  uint32_t strokes;
  uint32_t points;
};

Sizes Measure(const Trace& trace) {
  // Cuts at every mark, so strokes without points are counted too.
  return {ConstSegment(trace, Trace::kAnyMark).size(),
          static_cast<uint32_t>(trace.size() - std::count_if(trace.begin(), trace.end(), Trace::IsMark))};
}

// The first five arrays go by stroke, the other five by point.
void ExpectWholeArrays(const FeatureMap& map, const Sizes& sizes) {
  ExpectWhole<SegmentBound>(map, sizes.strokes);
  ExpectWhole<BaseApartLength>(map, sizes.strokes);
  ExpectWhole<OverLapValue>(map, sizes.strokes);
  ExpectWhole<MainSub>(map, sizes.strokes);
  ExpectWhole<SlopeStroke>(map, sizes.strokes);
  ExpectWhole<Slope>(map, sizes.points);
  ExpectWhole<TraceLength>(map, sizes.points);
  ExpectWhole<LocalMinMaxima>(map, sizes.points);
  ExpectWhole<OverLap>(map, sizes.points);
  ExpectWhole<ClosedShape>(map, sizes.points);
}

TEST(FeatureChain, SurvivesAnyTrace) {
  const char* const traces[] = {
      "",
      "|",
      "| | |8 |",
      "|0 |0 |0 |",
      "5,5",
      "5,5 6,6",  // not closed
      "5,5 | 6,6 7,7 8,8",
      "-30,-40 -10,-20 -30,-20 -10,-40 -20,-50 |",
      "-2000000000,-2000000000 2000000000,2000000000 -2000000000,2000000000 2000000000,-2000000000 0,0 1,1 |",
      "2000000000,0 2000000000,1 2000000000,2 | -2000000000,0 -2000000000,5 |0 |",
      "0,2000000000 1,-2000000000 2,2000000000 3,-2000000000 4,2000000000 5,-2000000000 6,0 | 0,0 |",
      "0,-2147483648 2147483646,2147483647 0,2147483647 2147483646,-2147483648 | | 5,5 |",
  };
  // The result of the chain isn't checked, since it may fail on such ink. What counts is that it
  // returns and leaves whole arrays.
  for (const char* const text : traces) {
    SCOPED_TRACE(text);
    support::LogRecorder log;
    Trace trace = Ink(text);
    FeatureMap map;
    (void)RunChain(trace, map);
    ExpectWholeArrays(map, Measure(trace));
    // Ink too large to draw has no size, which ends the chain there. The later features must bear it all the same.
    if (map.Find<NormalizeValue>() == nullptr) {
      EXPECT_EQ(map.Store(new NormalizeValue::DataType({2000000000})), kSuccess);
      EXPECT_EQ((RunFeatures<ClosedShape, MainSub, CorpusLine, DigitSpaceWidthThreadhold, ThaiBaseLine>(trace, map)),
                kSuccess);
      ExpectWholeArrays(map, Measure(trace));
    }
  }
}

// Nothing half-made is stored.
TEST(FeatureChain, SurvivesAnExhaustedHeap) {
  support::LogRecorder log;
  Trace word = Ink(kWord);
  const Sizes sizes = Measure(word);
  const int failures = support::ForEachFailedAllocation([&](int n) {
    SCOPED_TRACE(n);
    // A new map for each round, so no record of an earlier round can hide a missing one.
    FeatureMap map;
    (void)RunChain(word, map);
    ExpectWholeArrays(map, sizes);
  });
  // Makes sure that the rounds really took place; with hardly any failed allocation the test would
  // show nothing.
  EXPECT_GT(failures, 14);
}

TEST(FeatureChain, RefusesMissingRecords) {
  support::LogRecorder log;
  Trace word = Ink(kWord);
  const auto run_alone = [&]<typename P>(P feature) {
    FeatureMap map;
    // One stroke too few.
    Trace shorter = Ink("1,1 2,2 1,3 |");
    // Leaves arrays for one stroke and three points in the map, while the word has five strokes
    // and 14 points. A feature must therefore check the length of what it reads and not only that
    // it is there.
    if (P::kId != SegmentBound::kId) {
      (void)RunFeatures<SegmentBound, OverLap, TraceLength, LocalMinMaxima>(shorter, map);
    }
    const uint32_t before = map.size();
    const Result result = feature.Run(word, Segment(word, Trace::kAnyMark), map);
    // A feature that refuses must not store a record either.
    EXPECT_EQ(map.size(), before) << P::kId;
    return result;
  };
  EXPECT_EQ(run_alone(BaseApartLength()), kInvalidArgument);
  EXPECT_EQ(run_alone(ClosedShape()), kInvalidArgument);
  EXPECT_EQ(run_alone(OverLapValue()), kInvalidArgument);
  EXPECT_EQ(run_alone(MainSub()), kInvalidArgument);
  EXPECT_EQ(run_alone(CorpusLine()), kInvalidArgument);
  EXPECT_EQ(run_alone(SpaceWidthThreadhold()), kInvalidArgument);
  EXPECT_EQ(run_alone(DigitSpaceWidthThreadhold()), kInvalidArgument);
}

}  // namespace
}  // namespace kavrin::hwr
