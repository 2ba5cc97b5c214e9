/*
 * Checks undo and redo in two ways: through the C interface against a model, and directly on
 * CInkData against texts written down earlier. The random test keeps a list of pages with a
 * position in it, makes one change per step, reads the document back and either adds a page or
 * corrects the existing ones. The other tests take a description before each change and expect
 * Undo to return to it. Direct changes mostly stand between RecordUndo and StopRecordingUndo,
 * which make them one step.
 */
#include <gmock/gmock.h>
#include <scrb/ink.h>

#include <cstdlib>
#include <fstream>
#include <functional>
#include <map>
#include <random>
#include <string>

#include "cursive/inkdata.h"

namespace cursive {
namespace {

// Floats are compared exactly, so undo has to bring back the very same coordinates and not merely
// close ones.
struct State {
  std::vector<float> shape;
  std::pair<int, uint32_t> style;
  bool operator==(const State&) const = default;
};

// The strokes by a name that each of them keeps: its z-order.
using Page = std::map<int, State>;

// Strokes without a z-order get the next number from `names`, which outlives the call, so no
// number is given twice. Indices wouldn't do, as they shift when a stroke is deleted. A stroke
// that came back without its z-order would get a new name and fail the comparison.
Page Read(INKDocument ink, int* names) {
  Page page;
  float* points = nullptr;
  for (int i = 0; i < INK_StrokeCount(ink, false); ++i) {
    if (INK_GetStrokeZOrder(ink, i) == -1) INK_SetStrokeZOrder(ink, i, ++*names);
    State& state = page[INK_GetStrokeZOrder(ink, i)];
    const int count = INK_GetStroke(ink, i, &points, &state.style.first, &state.style.second);
    state.shape.assign(points, points + 2 * count);
  }
  // Each call above gets the same pointer, so one free is enough; it is still null when there are
  // no strokes.
  std::free(points);
  return page;
}

// A change that isn't recorded also changes the states that lie before and behind it, up to where a recorded one gave
// the stroke another shape or style.
template <typename Part>
void Spread(std::vector<Page>* pages, size_t at, int name, const State& before, const State& after, Part part) {
  // Shape and style spread separately, so a recorded move doesn't stop a change of colour. With
  // shapes A, A, B and `at` 1, changing A to C gives C, C, B.
  if (before.*part == after.*part) return;
  const auto change = [&](Page& page) {
    const auto stroke = page.find(name);
    if (stroke == page.end() || stroke->second.*part != before.*part) return false;
    stroke->second.*part = after.*part;
    return true;
  };
  for (size_t i = at + 1; i < pages->size() && change((*pages)[i]); ++i) {
  }
  // Starts with the page at `at` itself; `i` is one ahead because an unsigned index can't go below
  // 0.
  for (size_t i = at + 1; i > 0 && change((*pages)[i - 1]); --i) {
  }
}

TEST(UndoTest, GoesThroughAllEarlierStates) {
  // A fixed seed, and remainders instead of library distributions, give the same steps in every
  // run.
  std::mt19937 random(1);
  INKDocument ink = INK_InitData();
  int names = 0, levels = 10;
  std::vector<Page> pages(1);
  size_t at = 0;
  for (int step = 0; step < 5000; ++step) {
    const int count = INK_StrokeCount(ink, false);
    const int index = count == 0 ? 0 : static_cast<int>(random() % count);
    // Multiples of 1/128 from 1 to about 782, which a float holds exactly.
    const float length = static_cast<float>(random() % 100000) / 128 + 1;
    const bool recorded = random() % 3 != 0;
    // Whether the model expects a new undo step; deleting and pasting make one whatever `recorded`
    // says.
    bool keeps = recorded;
    switch (random() % 12) {
      case 0:
      case 1: {
        const CGPoint points[] = {{length, length}, {2 * length, 1}, {5, 5}};
        if (recorded) {
          INK_AddStroke(ink, points, 3, 1, 0);
        } else {
          INK_AddEmptyStroke(ink, 1, 0);
          INK_AddPixelToStroke(ink, -1, length, length);
        }
        break;
      }
      case 2:
        INK_DeleteStroke(ink, index);
        keeps = true;
        break;
      case 3:
        INK_SelectStroke(ink, index, recorded);
        continue;
      case 4:
        if (random() % 4 == 0) INK_DeleteSelectedStrokes(ink, count > 20);
        keeps = true;
        break;
      case 5:
        INK_MoveStroke(ink, random() % 2 == 0 ? -1 : index, length, 1, nullptr, recorded);
        break;
      case 6:
        INK_ResizeStroke(ink, random() % 2 == 0 ? -1 : index, 3, 4, length / 1000, 0.5, false, nullptr, recorded);
        break;
      case 7:
        INK_SetStrokeWidthAndColor(ink, index, step, 2);
        keeps = false;
        break;
      case 8: {
        void* data = nullptr;
        int size = 0;
        INK_Copy(ink, &data, &size);
        if (count < 40) INK_Paste(ink, data, size, length, 1);
        std::free(data);
        keeps = true;
        break;
      }
      case 9:
        if (random() % 50 != 0) continue;
        levels = static_cast<int>(random() % 20) + 1;
        INK_SetUndoLevels(ink, levels);
        // The position is also the number of undo steps left, so the oldest pages go until it
        // equals `levels`.
        if (at > static_cast<size_t>(levels)) {
          pages.erase(pages.begin(), pages.begin() + at - levels);
          at = levels;
        }
        // Redo steps are limited too: with `at` 2, 12 pages and 3 levels, 6 pages stay, three of
        // them ahead.
        if (pages.size() > at + levels + 1) pages.resize(at + levels + 1);
        continue;
      case 10:
        ASSERT_EQ(INK_CanUndo(ink), at > 0);
        ASSERT_EQ(INK_Undo(ink), at > 0);
        if (at > 0) --at;
        ASSERT_EQ(Read(ink, &names), pages[at]) << "step " << step;
        continue;
      default:
        ASSERT_EQ(INK_CanRedo(ink), at + 1 < pages.size());
        ASSERT_EQ(INK_Redo(ink), at + 1 < pages.size());
        if (at + 1 < pages.size()) ++at;
        ASSERT_EQ(Read(ink, &names), pages[at]) << "step " << step;
        continue;
    }

    const Page now = Read(ink, &names);
    // A copy, because Spread changes pages[at] while it still compares other pages with the old
    // state.
    const Page before = pages[at];
    // Calls that change nothing, such as deleting from an empty document, must not add a step.
    if (now == before) continue;
    if (keeps) {
      // Drops what could be redone: from `at` 2 of 5 pages, three stay and the new one becomes
      // number 3.
      pages.resize(++at);
      pages.push_back(now);
      if (at > static_cast<size_t>(levels)) {
        pages.erase(pages.begin());
        --at;
      }
      continue;
    }
    for (const auto& [name, state] : now) {
      if (const auto old = before.find(name); old != before.end()) {
        Spread(&pages, at, name, old->second, state, &State::shape);
        Spread(&pages, at, name, old->second, state, &State::style);
      } else {
        // A stroke added without recording belongs to no step, so undo never removes it and every
        // page gets it.
        for (Page& page : pages) page[name] = state;
      }
    }
  }
  INK_FreeData(ink);
}

std::string Describe(const CInkData& ink) {
  std::string text;
  for (int i = 0; i < ink.StrokesTotal(); ++i) {
    const CVStroke& stroke = *ink.GetStroke(i);
    text += "stroke " + std::to_string(ToInt(stroke.Shape()[0].x)) + " colour " + std::to_string(stroke.colour & 0xFF) +
            ", ";
  }
  for (int i = 0; i < ink.TextsTotal(); ++i) {
    const CTextObject& object = *ink.GetTextObject(i);
    text += std::string(object.text.begin(), object.text.end()) + " at " + std::to_string(object.x) + ", ";
  }
  for (int i = 0; i < ink.ImagesTotal(); ++i) {
    text += "image at " + std::to_string(ink.GetImageObject(i)->corners[0].x) + ", ";
  }
  return text;
}

void AddText(CInkData* ink, int x, const char16_t* text, int index = -1) {
  ink->AddTextObject(x, 0, 50, 20, 0, nullptr, text, index);
}

TEST(UndoTest, KnowsTextsAndImages) {
  CInkData ink;
  const std::string path = testing::TempDir() + "undo_test.png";
  // The temporary stream closes at the end of this statement, so the file is complete before a
  // step names it.
  std::ofstream(path) << "bytes";
  const std::vector<std::pair<const char*, std::function<void()>>> kSteps = {
      {"add two",
       [&] {
         ink.RecordUndo(kTextsAdded);
         AddText(&ink, 1, u"a");
         AddText(&ink, 2, u"b");
         ink.StopRecordingUndo();
       }},
      {"replace, twice in one step",
       [&] {
         ink.RecordUndo(kTextsChanged);
         AddText(&ink, 3, u"c", 0);
         AddText(&ink, 4, u"d", 0);
         ink.StopRecordingUndo();
       }},
      {"delete one",
       [&] {
         ink.RecordUndo(kTextsDeleted, ink.GetTextObject(0));
         ink.DeleteTextObject(0);
         ink.StopRecordingUndo();
       }},
      {"add an image by its path", [&] { ink.AddImageObject(5, 0, 10, 10, path.c_str()); }},
      {"add another", [&] { ink.AddImageObject(6, 0, 10, 10, path.c_str()); }},
      {"delete all texts", [&] { ink.DeleteAllTextObjects(true); }},
      {"delete an image",
       [&] {
         ink.RecordUndo(kImagesDeleted, ink.GetImageObject(0));
         ink.DeleteImageObject(0);
         ink.StopRecordingUndo();
       }},
  };
  // states[i] is what step i starts from and states[i + 1] what it leaves, hence one more state
  // than steps.
  std::vector<std::string> states{Describe(ink)};
  for (const auto& [name, step] : kSteps) {
    step();
    states.push_back(Describe(ink));
  }
  // The second round undoes steps that have been redone, which shows that redo restores what undo
  // needs.
  for (int round = 0; round < 2; ++round) {
    for (size_t i = kSteps.size(); i > 0; --i) {
      EXPECT_TRUE(ink.Undo());
      EXPECT_EQ(Describe(ink), states[i - 1]) << "before: " << kSteps[i - 1].first;
    }
    EXPECT_FALSE(ink.Undo());
    for (size_t i = 0; i < kSteps.size(); ++i) {
      EXPECT_TRUE(ink.Redo());
      EXPECT_EQ(Describe(ink), states[i + 1]) << "after: " << kSteps[i].first;
    }
  }
}

TEST(UndoTest, MovesOfTextsCountIfTheTextWentElsewhere) {
  CInkData ink;
  AddText(&ink, 1, u"a");
  // The pointer is used again after SetTextFrame, so the move has to leave the object where it is
  // in memory.
  const CTextObject* text = ink.GetTextObject(0);
  // The text already stands at 1, so the first move must leave no step; the one to 7 must.
  for (int x : {1, 7}) {
    ink.RecordUndo(kTextMoved, text);
    ink.SetTextFrame(0, x, 0, 50, 20);
    ink.FinishMoveTextUndo(text);
    EXPECT_EQ(ink.CanUndo(), x != 1);
  }
  EXPECT_TRUE(ink.Undo());
  EXPECT_EQ(Describe(ink), "a at 1, ");
  EXPECT_FALSE(ink.CanRedo());
}

// Its steps: colour a stroke, move one, delete that one, change a text.
TEST(UndoTest, FindsAReloadedDocument) {
  CInkData ink;
  // The first two strokes are alike, so undoing the colour has to pick the right one of the twins.
  for (float x : {10.3f, 10.3f, 30.7f}) {
    const POINTS points[] = {{x, 20.9f}, {x + 0.2f, 21}, {x + 7.77f, 33.3f}, {x + 90, -0.1f}};
    ink.AddPointsToStroke(ink.AddNewStroke(1, 0xFF000001), points, 4);
  }
  // Since this empty text is lost on saving, the other one moves from index 1 to 0 in the reloaded
  // document, and its undo step must still find it.
  AddText(&ink, 0, u"");
  AddText(&ink, 5, u"old");
  std::vector<std::string> states{Describe(ink)};
  ink.RecordUndo(kStrokesColoured);
  ink.SetStrokeColor(1, 0xFF000002);
  ink.StopRecordingUndo();
  states.push_back(Describe(ink));
  ink.RecordUndo(kStrokesReshaped);
  ink.MoveStroke(2, 100, 0, nullptr);
  ink.StopRecordingUndo();
  states.push_back(Describe(ink));
  ink.RecordUndo(kStrokesDeleted);
  ink.RemoveStroke(2);
  ink.StopRecordingUndo();
  states.push_back(Describe(ink));
  ink.RecordUndo(kTextsChanged);
  AddText(&ink, 6, u"new", 1);
  ink.StopRecordingUndo();

  void* data = nullptr;
  int size = 0;
  ASSERT_TRUE(ink.Write(CInkData::kCompressed | CInkData::kMemory, nullptr, &data, &size));
  CInkData reloaded;
  ASSERT_TRUE(reloaded.Read(CInkData::kCompressed | CInkData::kMemory, nullptr, data, size, false));
  std::free(data);
  // Hands the history over, after which the first document has nothing to undo.
  reloaded.AttachUndo(ink.DetachUndo());
  EXPECT_FALSE(ink.CanUndo());
  for (size_t i = states.size(); i > 0; --i) {
    ASSERT_TRUE(reloaded.Undo());
    std::string expected = states[i - 1];
    // Removes the 7 characters that Describe writes for the empty text; it is in every state, so
    // the search succeeds.
    expected.erase(expected.find(" at 0, "), 7);  // the empty text isn't saved
    EXPECT_EQ(Describe(reloaded), expected);
  }
}

}  // namespace
}  // namespace cursive
