// What a request does without memory: it fails, or its answer is right, and so is the next one's.
//
//   memory_test MODELS INK [ALLOCATIONS]      lets so many allocations of every request fail, one at a time

#include "porting/memory.h"

#include <algorithm>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <new>
#include <utility>

#include "common/hand.h"
#include "scrb/scrb.h"

namespace {

int allocations_left = INT_MAX;  // until one fails

// Only the allocation that brings the counter to 0 fails: with 3 the third one does. Below 0 the
// counter just runs on and all later ones succeed, so each run has a single fault.
void* Allocate(size_t size) { return --allocations_left == 0 ? nullptr : std::malloc(size); }

}  // namespace

void* operator new(size_t size, const std::nothrow_t&) noexcept { return Allocate(size); }
// Both forms of new share the counter with the library's own allocator, so a fault can hit either.
// This one has to throw, as callers of plain new don't expect null.
void* operator new(size_t size) {
  void* block = Allocate(size);
  if (block == nullptr) throw std::bad_alloc();
  return block;
}
void operator delete(void* block) noexcept { std::free(block); }
void operator delete(void* block, size_t) noexcept { std::free(block); }

namespace {

// A language of each engine and way of reading.
const struct {
  int language, options, mode;
  const char16_t* text;
  bool beside_english = false;  // words of which have a chain of their own
} kCases[] = {
    {0, 0, SCRB_MULTI_CHARACTER, u"hello room"},
    {0, SCRB_MULTI_LINE, SCRB_MULTI_CHARACTER, u"garden\nmother"},
    {0, SCRB_CURSIVE, SCRB_MULTI_CHARACTER, u"garden"},
    {12, 0, SCRB_MULTI_CHARACTER, u"désolée"},
    {35, 0, SCRB_MULTI_CHARACTER, u"καλη"},
    {101, 0, SCRB_MULTI_CHARACTER, u"나는 간다"},
    {101, 0, SCRB_MULTI_CHARACTER, u"understand", true},
    {103, 0, SCRB_MULTI_CHARACTER, u"你好hello", true},
    {112, 0, SCRB_MULTI_CHARACTER, u"さくら"},
    {114, 0, SCRB_MULTI_CHARACTER, u"understand 12", true},
    {121, 0, SCRB_SINGLE_CHARACTER, u"क"},
    {124, 0, SCRB_MULTI_CHARACTER, u"กิน"},
    {128, 0, SCRB_SINGLE_CHARACTER, u"gesture8"},
};

// All readings, or none if the request fails.
std::u16string Read(const std::vector<models::InkStroke>& strokes) {
  SCRBInk ink = SCRBCreateInkObject();
  SCRBResult result = SCRBCreateResultObject();
  for (const models::InkStroke& stroke : strokes) {
    for (const auto& [x, y] : stroke) SCRBAddPoint(ink, x, y);
    SCRBEndStroke(ink);
  }
  const bool is_read = SCRBRecognize(ink, result) == SCRB_OK;
  // Takes the counter aside while the answer is collected and the objects are destroyed, so that
  // these steps can't fail and aren't counted. It is put back at the end for main to read.
  const int left = std::exchange(allocations_left, INT_MAX);
  std::u16string text;
  // Joins every candidate of every block and line, so comparing two texts compares complete
  // results, not just the best readings.
  for (uint32_t i = 0; is_read && i < SCRBGetLineSize(result); ++i, text += u'\n') {
    SCRBLine line = SCRBGetLine(result, i);
    for (uint32_t j = 0; j < SCRBGetBlockSize(line); ++j, text += u' ') {
      SCRBBlock block = SCRBGetBlock(line, j);
      for (uint32_t k = 0; k < SCRBGetCandidateSize(block); ++k, text += u',') {
        text += SCRBGetCandidate(block, k, nullptr);
      }
    }
  }
  SCRBDestroyResultObject(result);
  SCRBDestroyInkObject(ink);
  allocations_left = left;
  return text;
}

}  // namespace

int main(int argc, char** argv) {
  std::vector<models::InkSample> letters;
  if (argc < 3 || !models::ReadInk(argv[2], &letters)) return 2;
  const int failures = argc > 3 ? std::atoi(argv[3]) : 12;
  const models::Hand hand(letters);
  const auto gesture = std::find_if(letters.begin(), letters.end(),
                                    [](const models::InkSample& letter) { return letter.text == u"gesture8"; });
  // Set before SCRBCreate, so that the library's allocations are counted from its start.
  kavrin::Memory::SetAllocateFunction(Allocate);
  SCRBCreate();
  SCRBSetting setting = SCRBCreateSettingObject();
  int wrong = 0;
  for (const auto& c : kCases) {
    const bool joined = (c.options & SCRB_CURSIVE) != 0;
    // The gesture is looked at for every case, so INK must hold a sample named "gesture8".
    const auto ink = c.text == gesture->text ? gesture->strokes
                     : joined                ? hand.WriteJoined(c.text, 0)
                                             : hand.Write(c.text, 0);
    SCRBClearLanguage(setting);
    SCRBAddLanguage(setting, c.language, c.options);
    if (c.beside_english) SCRBAddLanguage(setting, SCRB_ENGLISH, 0);
    SCRBSetRecognitionMode(setting, c.mode);
    SCRBSetAttribute(setting);
    // The request that fails loads the models, too.
    SCRBSetExternalResourcePath(argv[1]);
    // Leaves out what the preparation has used: only allocations within Read count.
    allocations_left = INT_MAX;
    const std::u16string right = Read(ink);
    // The counter started at INT_MAX, so the difference is the number of allocations in a request
    // without a fault.
    const int count = INT_MAX - allocations_left;
    // Spreads the faults evenly over the request. With 100 allocations and 12 failures the step is
    // 8, and n is 1, 9 and so on to 97; with fewer than 12 allocations each one fails in turn.
    for (int n = 1; n <= count; n += std::max(1, count / failures)) {
      SCRBSetExternalResourcePath(argv[1]);
      allocations_left = n;
      const std::u16string text = Read(ink);
      allocations_left = INT_MAX;
      // The path isn't set again here, so this request works with whatever the failed one left
      // behind.
      const std::u16string next = Read(ink);
      // An empty answer counts as a failed request and is accepted. A different text isn't, nor is
      // a next answer that differs from the first.
      if (!right.empty() && (text.empty() || text == right) && next == right) continue;
      ++wrong;
      std::printf("%s, allocation %d: %s, then %s\n", models::ToUtf8(c.text).c_str(), n, models::ToUtf8(text).c_str(),
                  models::ToUtf8(next).c_str());
    }
  }
  SCRBDestroySettingObject(setting);
  SCRBClose();
  return wrong == 0 ? 0 : 1;
}
