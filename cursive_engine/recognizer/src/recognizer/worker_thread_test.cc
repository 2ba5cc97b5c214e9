/*
 * Checks through the public HWR functions that reading strokes as they come gives the same text as
 * reading the whole ink at once. One fixed line of six strokes serves all tests, given either as a
 * document or stroke by stroke. The tests also change settings between strokes, overfill the
 * queue, and stop readings from a second thread.
 */
#include <gtest/gtest.h>
#include <scrb/hwr.h>

#include <atomic>
#include <string>
#include <thread>
#include <vector>

namespace {

using Stroke = std::vector<CGPoint>;

// Arches, each as wide as three units for each point; a dot for a single one.
Stroke Draw(float left, int arches) {
  if (arches == 0) return {{left, 370}, {left + 2, 373}};
  Stroke points;
  for (int i = 0; i < 40 * arches; ++i) {
    // Runs from 0 to 39 in each arch, so y goes from 400 to 500 and back, and an arch is 120 units
    // wide.
    const int way = i % 40;
    points.push_back({left + static_cast<float>(i) * 3, 400 + static_cast<float>(way < 20 ? way : 40 - way) * 5});
  }
  return points;
}

// Four words; the last strokes are dots of the first two.
const std::vector<Stroke> kLine = {Draw(100, 5),  Draw(1300, 4), Draw(2380, 6),
                                   Draw(3700, 3), Draw(220, 0),  Draw(1400, 0)};

HWRRecognizer Open() { return HWR_InitRecognizer(nullptr, nullptr, nullptr, nullptr, HWR_ENGLISH, nullptr); }

INKDocument Document() {
  INKDocument ink = INK_InitData();
  for (const Stroke& s : kLine) INK_AddStroke(ink, s.data(), static_cast<int32_t>(s.size()), 2, 0);
  return ink;
}

std::string ReadTogether(HWRRecognizer hwr) {
  INKDocument ink = Document();
  const char* text = HWR_RecognizeInkData(hwr, ink, -1, 1, 0, 0, 0);
  INK_FreeData(ink);
  // A reading without a result becomes an empty text, by which the stop test below knows it.
  return text ? text : "";
}

std::string ReadInSteps(HWRRecognizer hwr, bool change_settings) {
  for (const Stroke& s : kLine) {
    EXPECT_EQ(HWR_RecognizerAddStroke(hwr, s.data(), static_cast<int32_t>(s.size())), 1);
    if (change_settings) {
      // Six strokes switch the mode six times, so from HWR_TEXT it comes back to HWR_TEXT. With
      // the same word in the new dictionary, the settings at the end match those of the other
      // recognizer.
      HWR_SetRecognitionMode(hwr, HWR_GetRecognitionMode(hwr) == HWR_TEXT ? HWR_CAPITALS : HWR_TEXT);
      HWR_NewUserDict(hwr);
      HWR_AddUserWordToDict(hwr, "minimum", 0);
    }
  }
  EXPECT_EQ(HWR_Recognize(hwr), 1);
  return HWR_GetResult(hwr);
}

TEST(Worker, ReadsTheSameWhenStrokesComeOneByOne) {
  const auto read = [] {
    // Both see the same inks, by which they judge how the writer writes.
    HWRRecognizer hwr = Open(), other = Open();
    for (HWRRecognizer each : {hwr, other}) {
      HWR_NewUserDict(each);
      HWR_AddUserWordToDict(each, "minimum", 0);
    }
    for (int i = 0; i < 6; ++i) {
      const std::string all = ReadTogether(other);
      // Without this, two empty results would pass as equal.
      EXPECT_GT(HWR_GetResultWordCount(other), 1) << all;
      EXPECT_EQ(ReadInSteps(hwr, i % 2 != 0), all) << i;
    }
    HWR_FreeRecognizer(other, nullptr, nullptr, nullptr);
    // Leaves a stroke without a Finish, so the recognizer is freed while its thread may still be
    // busy.
    HWR_RecognizerAddStroke(hwr, kLine[2].data(), static_cast<int32_t>(kLine[2].size()));
    HWR_FreeRecognizer(hwr, nullptr, nullptr, nullptr);
  };
  // Two threads do the same at once, each with recognizers of its own.
  std::thread other(read);
  read();
  other.join();
}

// A pause may leave as many strokes waiting as there is room for.
TEST(Worker, GoesOnAfterAPauseWithAFullQueue) {
  HWRRecognizer hwr = Open();
  for (int round = 0; round < 10; ++round) {
    // Far more strokes than the 50 calls that Worker lets wait, so adding may have to wait for
    // room.
    for (int i = 0; i < 120; ++i) {
      HWR_RecognizerAddStroke(hwr, kLine[i % 4].data(), static_cast<int32_t>(kLine[i % 4].size()));
    }
    HWR_SetRecognitionMode(hwr, HWR_TEXT);
    // The change of mode above may have halted the thread with its queue full; this stroke has to
    // get it going again, or the call would never return.
    EXPECT_EQ(HWR_RecognizerAddStroke(hwr, kLine[0].data(), static_cast<int32_t>(kLine[0].size())), 1);
    HWR_Reset(hwr);
  }
  HWR_FreeRecognizer(hwr, nullptr, nullptr, nullptr);
}

TEST(Worker, StopsOnlyWhatIsBeingRead) {
  HWRRecognizer hwr = Open();
  std::string all;
  for (int i = 0; i < 9; ++i) all = ReadTogether(hwr);  // until it knows the writer
  std::atomic<bool> ends = false;
  std::thread other([&] {
    // Stops come without pause, also between readings, where they have nothing to end.
    while (!ends) {
      HWR_StopAsyncReco(hwr);
      std::this_thread::yield();
    }
  });
  int stopped = 0;
  for (int i = 0; i < 10; ++i) {
    const std::string text = ReadTogether(hwr);
    // A stopped reading gives no text at all, never a part of the line.
    EXPECT_TRUE(text.empty() || text == all) << text;
    stopped += text.empty();
  }
  ends = true;
  other.join();
  EXPECT_GT(stopped, 0);
  // No stop may linger: once the other thread has ended, the full text comes back.
  EXPECT_EQ(ReadTogether(hwr), all);
  HWR_FreeRecognizer(hwr, nullptr, nullptr, nullptr);
}

}  // namespace
