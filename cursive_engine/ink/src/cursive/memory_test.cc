// What a document does without memory: each call fails as a whole or does its work, and nothing is lost.
#include <gmock/gmock.h>
#include <scrb/ink.h>

#include <cstdlib>
#include <functional>
#include <new>
#include <string>

namespace {

int allocations_left = -1;  // until one fails

}  // namespace

// Counts down to the one allocation that fails: with 2, the first succeeds, the second returns
// null and leaves 0, and later ones succeed again. At -1 nothing fails.
void* operator new(size_t size, const std::nothrow_t&) noexcept {
  return allocations_left > 0 && --allocations_left == 0 ? nullptr : std::malloc(size);
}
void* operator new(size_t size) {
  // Goes through the other form, so that both share one count.
  void* block = operator new(size, std::nothrow);
  if (block == nullptr) throw std::bad_alloc();
  return block;
}
// Blocks come from malloc above, so they must go back through free.
void operator delete(void* block) noexcept { std::free(block); }
void operator delete(void* block, size_t) noexcept { std::free(block); }

namespace cursive {
namespace {

int Strokes(INKDocument ink) { return INK_StrokeCount(ink, false); }

TEST(MemoryTest, NothingIsLostWithoutIt) {
  const struct {
    const char* name;
    std::function<void(INKDocument)> prepare, run;
    int strokes;  // afterwards, of five
  } kCases[] = {
      {"delete one", {}, [](INKDocument ink) { INK_DeleteStroke(ink, 1); }, 4},
      {"delete the selected", {}, [](INKDocument ink) { INK_DeleteSelectedStrokes(ink, false); }, 3},
      {"sort", {}, [](INKDocument ink) { INK_SortInk(ink); }, 5},
      {"undo a deletion", [](INKDocument ink) { INK_DeleteSelectedStrokes(ink, false); }, INK_Undo, 5},
      {"undo a move", [](INKDocument ink) { INK_MoveStroke(ink, -1, 1, 1, nullptr, true); }, INK_Undo, 5},
      {"set an image anew",
       {},
       [](INKDocument ink) {
         ink_image_type image;
         INK_GetImage(ink, 0, &image);
         INK_AddImage(ink, &image);
       },
       5},
  };
  for (const auto& c : kCases) {
    // Fails the first allocation, then the second and so on, until a run ends before its turn
    // comes.
    for (int n = 1, failed = true; failed; ++n) {
      SCOPED_TRACE(std::string(c.name) + " " + std::to_string(n));
      INKDocument ink = INK_InitData();
      for (int i = 0; i < 5; ++i) {
        // Later strokes start further left, so sorting has something to do. Strokes 1 and 3 are
        // selected, hence three remain after deleting the selected.
        const CGPoint points[] = {{50.0f - i, 1}, {60, 10}};
        INK_AddStroke(ink, points, 2, 1, 0);
        INK_SelectStroke(ink, i, i % 2 == 1);
      }
      ink_image_type image = {};
      image.bytes = std::calloc(9, 1);
      image.size = 9;
      INK_AddImage(ink, &image);
      if (c.prepare) c.prepare(ink);
      const int before = Strokes(ink);

      allocations_left = n;
      c.run(ink);
      failed = allocations_left == 0;
      // Switched off before the checks, whose own allocations must not fail.
      allocations_left = -1;
      // After a failure the count may be the old one or the final one, but nothing between.
      if (!failed || Strokes(ink) != before) {
        EXPECT_EQ(Strokes(ink), c.strokes);
      }
      for (int i = 0; i < Strokes(ink); ++i) EXPECT_EQ(INK_GetStroke(ink, i, nullptr, nullptr, nullptr), 2);
      // Undoing everything must lead back to the empty document, which shows that no step was lost
      // or damaged.
      while (INK_Undo(ink) != 0) {
      }
      EXPECT_EQ(Strokes(ink), 0);
      INK_FreeData(ink);
    }
  }
}

}  // namespace
}  // namespace cursive
