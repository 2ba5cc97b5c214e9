/*
 * Tests saving, loading and pasting of ink, in memory and in files, and the positions of
 * CCVMemStream. Fill makes a document with varied strokes, texts and images, Save and Load carry
 * it through a byte vector, and Describe turns it into text for comparison. Damage feeds cut and
 * altered bytes to a check, which expects a failed load to leave the document and its undo history
 * alone.
 */
#include <gmock/gmock.h>

#include <cstdlib>
#include <functional>
#include <string>

#include "cursive/files.h"
#include "cursive/inkdata.h"

namespace cursive {
namespace {

using Bytes = std::vector<uint8_t>;

constexpr uint32_t kCompressedMemory = CInkData::kCompressed | CInkData::kMemory;
constexpr uint32_t kRawMemory = CInkData::kRaw | CInkData::kMemory;

Bytes Save(const CInkData& ink, uint32_t flags = kCompressedMemory) {
  void* data = nullptr;
  int size = 0;
  // If Write fails, data stays null and size 0, and the copy is an empty vector.
  EXPECT_TRUE(ink.Write(flags, nullptr, &data, &size));
  const auto* bytes = static_cast<const uint8_t*>(data);
  const Bytes copy(bytes, bytes + size);
  std::free(data);
  return copy;
}

bool Load(CInkData* ink, const Bytes& bytes, uint32_t flags = kCompressedMemory, bool skipImages = false) {
  return ink->Read(flags, nullptr, bytes.data(), static_cast<int>(bytes.size()), skipImages);
}

void Add(CInkData* ink, int width, uint32_t colour, std::vector<POINTS> points) {
  ink->AddPointsToStroke(ink->AddNewStroke(width, colour), points.data(), static_cast<int>(points.size()));
}

// Strokes whose steps are small, large, and too large; long ones; texts and an image.
void Fill(CInkData* ink) {
  Add(ink, 2, 0xFF0000FF, {{1, 1}, {2, 1.5f}, {0.5f, 3}});
  Add(ink, 2, 0xFF0000FF, {{-10, 1}, {-7, 4}, {-10, 0.25f}, {20, -20}, {2000, 1}, {2001, 1}});
  // Just inside the range that compressed ink takes; 8192 is refused in RefusesWhatDoesNotFit.
  Add(ink, 300, 0x80FFFFFF, {{-8191.75f, 8191.75f}});
  std::vector<POINTS> wave;
  for (int i = 0; i < 300; ++i) wave.push_back({i * 1.0f, i % 7 * 0.5f});
  Add(ink, 0, 0xFF0000FF, wave);
  ink->SetStrokeRecognizable(2, false);
  ink->GetStroke(2)->zOrder = 5;
  ink->AddTextObject(1, 2, 3, 4, 5, nullptr, u"", -1);
  ink->AddTextObject(1, 2, 3, 4, 5, nullptr, u"text", -1)->colour = 7;
  // The test never frees this block, since AddImageObject passes it to ImageBytes, which keeps it.
  void* image = std::calloc(9, 1);
  ink->AddImageObject(1, 2, 3, 4, 5, 6, image, 9, nullptr, -1);
  ink->AddImageObject(1, 2, 3, 4, 5, 6, nullptr, 0, nullptr, -1);
}

// What is left out here isn't compared: the place of a text, the content of an image and the undo
// history, for instance.
std::string Describe(const CInkData& ink) {
  std::string text;
  for (int i = 0; i < ink.StrokesTotal(); ++i) {
    const CVStroke& stroke = *ink.GetStroke(i);
    for (int64_t value :
         {int64_t{stroke.width}, int64_t{stroke.colour}, int64_t{stroke.flags}, int64_t{stroke.zOrder}}) {
      text += std::to_string(value) + " ";
    }
    for (const CVPoint& p : stroke.Shape()) text += std::to_string(p.x) + "," + std::to_string(p.y) + " ";
    text += "| ";
  }
  for (int i = 0; i < ink.TextsTotal(); ++i) {
    const CTextObject& object = *ink.GetTextObject(i);
    text += std::string(object.text.begin(), object.text.end()) + " " + std::to_string(object.height) + " " +
            std::to_string(object.valueA) + " " + std::to_string(object.colour) + " | ";
  }
  for (int i = 0; i < ink.ImagesTotal(); ++i) {
    const CImageObject& image = *ink.GetImageObject(i);
    text += std::to_string(image.bytes.size()) + " " + std::to_string(image.corners[2].y) + " " +
            std::to_string(image.hostValue) + " | ";
  }
  return text;
}

TEST(InkFilesTest, CompressedInkComesBack) {
  CInkData ink;
  Fill(&ink);
  CInkData expected;
  Fill(&expected);
  // The compressed form doesn't keep everything: a width of 300 comes back as 255, and the empty
  // text and the image without bytes are left out.
  expected.GetStroke(2)->width = 255;
  expected.DeleteTextObject(0);
  expected.DeleteImageObject(1);

  CInkData loaded;
  ASSERT_TRUE(Load(&loaded, Save(ink)));
  EXPECT_EQ(Describe(loaded), Describe(expected));
  ASSERT_TRUE(Load(&loaded, Save(ink), kCompressedMemory, true));
  EXPECT_EQ(loaded.ImagesTotal(), 0);

  // With pressures, behind other data in a file.
  FILE* file = std::tmpfile();
  std::fputs("before", file);
  ASSERT_TRUE(ink.Write(CInkData::kCompressed | CInkData::kPressures, file, nullptr, nullptr));
  std::fputs("behind", file);
  // The C library wants a seek between writing and reading the same stream; 6 is the length of
  // "before".
  std::fseek(file, 6, SEEK_SET);
  // skipImages is true but counts only for memory, so the images are expected here.
  ASSERT_TRUE(loaded.Read(CInkData::kCompressed, file, nullptr, 0, true));
  EXPECT_EQ(Describe(loaded), Describe(expected));
  // The reader must stop right behind its own data.
  EXPECT_EQ(std::fgetc(file), 'b');
  std::fclose(file);
}

TEST(InkFilesTest, FormOfCompressedInk) {
  CInkData ink;
  Add(&ink, 3, 0xFF112233, {{1, 2}});
  Add(&ink, 3, 0xFF112233, {{1, 2}, {0.5f, 3}, {4, 3}, {9, 3}});
  const Bytes expected = {'Z',  'Q',  'K',  'N',  '1',  '.', '0', '4', 0, 0, 3,    0,    0x0F, 1, 0, 0,  //
                          0x33, 0x22, 0x11, 0xFF,                                                        //
                          0x48, 0xFF, 0xFF, 0xFF, 0xFF, 3,   0,   4,   0, 8, 0,                          // a point
                          0x16, 0xFF, 0xFF, 0xFF, 0xFF, 2,   4,   0,   8, 0, 0x01, 0x42, 0x0E,  // two wide steps
                          0x6B, 0xFF, 0xFF, 0xFF, 0xFF, 20,  0,  // and a point further on
                          0,    0,    0,    0,    0,    0,   0,   0};
  // Comparing the exact bytes catches a change made to writer and reader alike, which a round trip
  // would pass.
  EXPECT_EQ(Save(ink), expected);

  // Older files have width and colour in one byte.
  Bytes old = expected;
  old[7] = '0';
  old[25] = 0x03;
  old.erase(old.begin() + 26);
  CInkData loaded;
  ASSERT_TRUE(Load(&loaded, old));
  EXPECT_EQ(Save(loaded), expected);
}

TEST(InkFilesTest, RefusesWhatDoesNotFit) {
  for (float x : {8192.0f, -8192.25f, 1e30f}) {
    CInkData ink;
    // One point out of range is enough to make the whole Write fail.
    Add(&ink, 1, 0, {{1, 1}, {x, 1}});
    void* data = nullptr;
    int size = 0;
    EXPECT_FALSE(ink.Write(kCompressedMemory, nullptr, &data, &size)) << x;
  }
}

TEST(InkFilesTest, FullDisk) {
  CInkData ink;
  Fill(&ink);
  for (uint32_t form : {CInkData::kRaw, CInkData::kCompressed}) {
    // On Linux this device opens normally and fails writes for lack of space, so the test depends
    // on Write flushing before it reports success.
    FILE* full = std::fopen("/dev/full", "wb");
    ASSERT_NE(full, nullptr);
    EXPECT_FALSE(ink.Write(form, full, nullptr, nullptr));
    std::fclose(full);
  }
}

TEST(InkFilesTest, PastesAtAPlace) {
  CInkData ink;
  Add(&ink, 1, 7, {{12, 22}, {20, 30}});
  ink.SelectAllStrokes(true);
  const Bytes copied = Save(ink, kRawMemory);
  EXPECT_EQ(copied.size(), 8u + 16 + 24);
  EXPECT_TRUE(ink.PasteRawInk(copied.data(), static_cast<int>(copied.size()), 100, 50));
  EXPECT_EQ(ink.GetFirstPoint(1).x, 102);  // the box has the width of the pen around it
  EXPECT_EQ(ink.GetFirstPoint(1).y, 52);
  EXPECT_TRUE(ink.PasteRawInk(copied.data(), static_cast<int>(copied.size()), 0, 0));
  EXPECT_EQ(ink.GetFirstPoint(2).x, 12);
  // Each paste is a step of its own, so one Undo takes back the second and leaves the first.
  EXPECT_TRUE(ink.Undo());
  EXPECT_EQ(ink.StrokesTotal(), 2);
}

// Cut at every length, and with every byte changed in several ways.
void Damage(const Bytes& good, const std::function<void(const Bytes&, bool cut)>& check) {
  for (size_t size = 0; size < good.size(); ++size) check({good.begin(), good.begin() + size}, true);
  for (size_t i = 0; i < good.size(); ++i) {
    for (uint8_t change : {0x01, 0x08, 0x10, 0x40, 0x80, 0xFF}) {
      Bytes bytes = good;
      bytes[i] ^= change;
      check(bytes, false);
    }
  }
}

TEST(InkFilesTest, DamagedInkChangesNothing) {
  CInkData source;
  Fill(&source);
  // Each byte of the source costs seven loads, one cut and six changes, so 300 points would add
  // many.
  source.RemoveStroke(3);  // the long one
  source.SelectAllStrokes(true);
  for (uint32_t flags : {kCompressedMemory, kRawMemory}) {
    CInkData ink;
    const auto reset = [&] {
      ink.RemoveSelected(true);
      // Removing the strokes leaves a step behind, so the history is emptied before the one known
      // step is recorded.
      ink.FreeUndo();
      ink.RecordUndo(kStrokesAdded);
      Add(&ink, 1, 1, {{1, 1}});
      ink.StopRecordingUndo();
    };
    reset();
    const std::string before = Describe(ink);
    Damage(Save(source, flags), [&](const Bytes& bytes, bool cut) {
      const bool loaded = Load(&ink, bytes, flags);
      // An altered byte may still give valid ink, such as another coordinate, so success is
      // refused only for cut data.
      if (cut) {
        ASSERT_FALSE(loaded) << bytes.size();
      }
      if (loaded) {
        ink.DeleteAllTextObjects(false);
        ink.DeleteAllImageObjects();
        reset();
      }
      ASSERT_EQ(Describe(ink), before);
      ASSERT_TRUE(ink.CanUndo());
    });
  }

  // An empty document takes what there is.
  Bytes bytes = Save(source);
  // One missing byte makes the load fail, yet the three strokes before it are kept.
  bytes.resize(bytes.size() - 1);
  CInkData empty;
  EXPECT_FALSE(Load(&empty, bytes));
  EXPECT_EQ(empty.StrokesTotal(), 3);
}

TEST(StreamTest, PositionsInMemory) {
  const char text[] = "0123456789";
  CCVMemStream s;
  ASSERT_TRUE(s.Write(text, 10));
  struct Case {
    int offset, origin, position;
  };
  // From the start the offset isn't used, from the end it counts backward; what lies outside is refused.
  for (const Case& c : {Case{2, 2, 8}, {1, 1, 9}, {2, 1, 9}, {11, 2, 9}, {-10, 1, 9}, {7, 0, 0}, {3, 3, 0}}) {
    EXPECT_EQ(s.SetPos(c.offset, c.origin), c.position) << c.offset << " from " << c.origin;
  }
  char read[11];
  // A read of more than there is must not move the position, or the next one would fail.
  EXPECT_FALSE(s.Read(read, 11));
  EXPECT_TRUE(s.Read(read, 10));
  CCVMemStream wrapped(text, 10);
  EXPECT_FALSE(wrapped.Write(text, 1));
}

}  // namespace
}  // namespace cursive
