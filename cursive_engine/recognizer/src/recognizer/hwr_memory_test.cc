// Whatever allocation fails, on the caller's thread or the worker's, the C functions say so, and the next call finds
// everything in order.
#include <gtest/gtest.h>
#include <scrb/reco.h>

#include <atomic>
#include <cstdlib>
#include <new>
#include <vector>

#include "porting/memory.h"

namespace {

std::atomic<int> left = 0;  // allocations until the one that fails; 0 for none
std::atomic<bool> failed = false;

bool Fails() {
  if (left == 0 || --left != 0) return false;
  return failed = true;
}

void* AllocateOrFail(size_t size) { return Fails() ? nullptr : std::malloc(size); }

}  // namespace

void* operator new(size_t size) {
  if (void* block = Fails() ? nullptr : std::malloc(size)) return block;
  throw std::bad_alloc();
}
void* operator new(size_t size, const std::nothrow_t&) noexcept { return Fails() ? nullptr : std::malloc(size); }
void operator delete(void* block) noexcept { std::free(block); }
void operator delete(void* block, size_t) noexcept { std::free(block); }

namespace {

std::vector<CGPoint> Arches(float left, int count) {
  std::vector<CGPoint> points;
  for (int i = 0; i < 40 * count; ++i) {
    const int way = i % 40;
    points.push_back({left + static_cast<float>(i) * 3, 400 + static_cast<float>(way < 20 ? way : 40 - way) * 5});
  }
  return points;
}

// Runs it with the first allocation failing, then with later ones in steps that grow, until none does. It answers the
// text that it read, and nothing when it was told of a failure. Then no more may fail: the text is the test's own.
template <typename Run>
void CheckFailures(Run run) {
  const std::string expected = run();
  ASSERT_FALSE(expected.empty());
  int failures = 0;
  kavrin::Memory::SetAllocateFunction(AllocateOrFail);
  for (int n = 1;; n += 1 + n / 20) {
    failed = false;
    left = n;
    const std::string text = run();
    left = 0;
    ASSERT_TRUE(text.empty() || text == expected) << "allocation " << n << ": " << text;
    if (!failed) break;
    failures += text.empty();
    ASSERT_EQ(run(), expected) << "after allocation " << n;
  }
  kavrin::Memory::SetAllocateFunction(nullptr);
  EXPECT_GT(failures, 10);
}

TEST(OutOfMemoryTest, Recognizer) {
  const std::vector<CGPoint> words[] = {Arches(100, 3), Arches(900, 2)};
  HWRRecognizer hwr = HWR_InitRecognizer(nullptr, nullptr, nullptr, nullptr, HWR_ENGLISH, nullptr);
  CheckFailures([&]() -> std::string {
    HWR_Reset(hwr);
    for (const auto& word : words) {
      if (HWR_RecognizerAddStroke(hwr, word.data(), static_cast<int32_t>(word.size())) != 1) return "";
    }
    const char* text = HWR_Recognize(hwr) == 1 ? HWR_GetResult(hwr) : nullptr;
    left = 0;
    return text ? text : "";
  });
  HWR_FreeRecognizer(hwr, nullptr, nullptr, nullptr);
}

TEST(OutOfMemoryTest, Session) {
  std::vector<RECO_point_type> points;
  for (const CGPoint& p : Arches(100, 3)) points.push_back({static_cast<int16_t>(p.x), static_cast<int16_t>(p.y)});
  CheckFailures([&]() -> std::string {
    std::string text;
    RecoDict dict = nullptr;
    RecoContext reco = RecoCreateContext(HWR_ENGLISH);
    if (RecoLoadDict(nullptr, &dict) == 0 && RecoAddWordToDict("minimum", dict) == 0) {
      const reco_session_type session = {RECO_AHEAD, 14, dict, nullptr, nullptr, nullptr, nullptr, nullptr};
      const bool read = RecoOpenSession(&session, reco) == 0 &&
                        RecoRecognize(static_cast<int32_t>(points.size()), points.data(), reco) == 0 &&
                        RecoCloseSession(reco) == 0;
      left = 0;
      if (read) text = reinterpret_cast<const char*>(RecoGetAnswers(RECO_TEXT, 0, 0, reco));
    }
    RecoCloseContext(reco);
    RecoFreeDict(&dict);
    return text;
  });
}

}  // namespace
