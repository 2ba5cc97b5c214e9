/*
 * Checks the net from its arithmetic up to its effect on a search. Most nets here are made by
 * saving an untrained English one, overwriting cells in the bytes and loading the result, so the
 * layout of the image and the checks of Load are tried along the way. The drawing of a letter is
 * compared as text, after its tiles are put back into rows.
 */
#include "recognizer/letternet.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>

#include "recognizer/search.h"
#include "recognizer/word.h"

namespace recognizer {
namespace {

// The name takes 32 bytes, the three counts 12 and the curve 512 * 2, together 1068.
constexpr size_t kCells = 1068;  // where they begin in an image

// The image of an untrained English net with other values for one cell.
std::vector<std::byte> Image(int number, const LetterNet::Cell& cell) {
  // The net is saved untrained, so every cell but the one replaced keeps its neutral values.
  std::vector<std::byte> image = LetterNet(lowlevel::kEnglish).Save();
  std::memcpy(&image[kCells + number * sizeof cell], &cell, sizeof cell);
  return image;
}

// 3 * 92 + 158 cells for the 92 English symbols; the outputs are the last 92.
constexpr int kCount = 434, kFirstOutput = kCount - 92;

TEST(LetterNetTest, RatesByWeightedSignals) {
  // Only the first two inputs are set, so the two weights of a case decide its sum.
  const uint8_t input[LetterNet::kInputs] = {255, 100};
  // The rating of "b" for a bias and two weights.
  const struct {
    // A weight of 512 on the input 255 gives 512 * 4080 >> 15 = 63, where the curve has 2988, and
    // 2988 / 16 is 186. The last rows run into the ends of the curve: 255 above, and below the 1
    // that a rated symbol keeps.
    int16_t bias, first, second;
    int rating;
  } kCases[] = {{176, 0, 0, 150},    {0, 0, 0, 128},     {0, 512, 0, 186},  {0, -512, 0, 68},
                {0, 512, -512, 165}, {32000, 0, 0, 255}, {-32000, 0, 0, 1}, {0, -30000, 0, 1}};
  for (const auto& [bias, first, second, rating] : kCases) {
    // The second output belongs to "b". Its window starts at kCount, the first input.
    const auto net = LetterNet::Load(lowlevel::kEnglish, Image(kFirstOutput + 1, {kCount, bias, {first, second}}));
    ASSERT_NE(net, nullptr);
    uint8_t ratings[256];
    net->Rate(input, ratings);
    EXPECT_EQ(ratings['b'], rating) << bias << " " << first << " " << second;
    EXPECT_EQ(ratings['a'], LetterNet::kNeutral);
    EXPECT_EQ(ratings[0xE1], ratings['a']);
    // 0xDF has no bare letter to borrow from and no output in English, so it stays unrated.
    EXPECT_EQ(ratings[0xDF], 0);
    // Of these cases only the first has the untrained bias without weights.
    EXPECT_EQ(net->neutral(), bias == 176);
  }
}

TEST(LetterNetTest, RefusesBrokenImages) {
  const std::vector<std::byte> whole = LetterNet(lowlevel::kEnglish).Save();
  EXPECT_NE(LetterNet::Load(lowlevel::kEnglish, whole), nullptr);
  // German has eight more symbols, so the number of outputs in the image doesn't fit.
  EXPECT_EQ(LetterNet::Load(lowlevel::kGerman, whole), nullptr);
  // Tries each length up to the cells, then goes on in larger steps to keep the test short.
  for (size_t size = 0; size < whole.size(); size += size < kCells ? 1 : 997) {
    EXPECT_EQ(LetterNet::Load(lowlevel::kEnglish, std::span(whole).first(size)), nullptr) << size;
  }
  // Cells that read beyond the inputs, or one that comes later; weights that overflow.
  LetterNet::Cell heavy = {kCount, 0, {}};
  for (int16_t& w : heavy.weights) w = 32767;
  // Put in as cell 40, the second one would read cells 10 to 41, itself and a later one among
  // them. The heavy one has 32 * 32767 = 1048544, twice what the sum can bear.
  for (const LetterNet::Cell& cell : {LetterNet::Cell{kCount + 257, 0, {}}, LetterNet::Cell{10, 0, {}}, heavy}) {
    EXPECT_EQ(LetterNet::Load(lowlevel::kEnglish, Image(40, cell)), nullptr) << cell.first;
  }
}

// A letter of one stroke from the top left to the bottom right, and the stroke behind it.
TEST(LetterNetTest, DrawsALetterAndItsNeighbours) {
  std::vector<lowlevel::PS_point_type> trace = {{0, lowlevel::kPenLift}};
  for (int i = 0; i <= 40; ++i) trace.push_back({static_cast<int16_t>(100 + i), static_cast<int16_t>(100 + i)});
  trace.push_back({0, lowlevel::kPenLift});
  for (int i = 0; i <= 20; ++i) trace.push_back({140, static_cast<int16_t>(100 + i)});
  trace.push_back({0, lowlevel::kPenLift});
  lowlevel::xrd_el_type elements[2] = {};
  elements[0].first = 1;
  elements[0].last = 41;
  elements[1].first = 43;
  elements[1].last = 63;
  const lowlevel::xrdata_type xrdata = {2, 2, elements};
  // The list of parts ends with an entry whose last is 0.
  const lowlevel::Part_of_letter parts[] = {{1, 41}, {0, 0}};
  lowlevel::_RECT box = {};
  box.left = box.top = 100;
  box.right = box.bottom = 140;
  uint8_t bitmap[256];
  ASSERT_EQ(GetSnnBitMap(0, 1, &xrdata, trace.data(), bitmap, &box, parts), 0);
  std::string text;
  for (int i = 0; i < 256; ++i) {
    const int row = i / 16, column = i % 16;
    // Undoes the order by tiles. The upper two bits tell the shades apart: blank, other ink,
    // beside the letter and the letter itself.
    text += " .o#"[bitmap[(row / 4 * 4 + column / 4) * 16 + row % 4 * 4 + column % 4] >> 6];
    if (column == 15) text += '\n';
  }
  EXPECT_EQ(text,
            "                \n"
            "  o           . \n"
            " o#o         ...\n"
            "  o#o        ...\n"
            "   o#o       ...\n"
            "    o#o      ...\n"
            "     o#o     ...\n"
            "      o#o    ...\n"
            "       o#o   ...\n"
            "        o#o   . \n"
            "         o#o    \n"
            "          o#o   \n"
            "           o#o  \n"
            "            o#o \n"
            "             o#o\n"
            "              o \n");
  EXPECT_EQ(GetSnnBitMap(0, 0, &xrdata, trace.data(), bitmap, &box, parts), 1);
  // Without width the height still gives the window its size. Only a box without either is
  // refused.
  box.right = box.left;
  EXPECT_EQ(GetSnnBitMap(0, 1, &xrdata, trace.data(), bitmap, &box, parts), 0);
  box.bottom = box.top;
  EXPECT_EQ(GetSnnBitMap(0, 1, &xrdata, trace.data(), bitmap, &box, parts), 1);
}

// A capital that looks right to the net gains by its length.
TEST(LetterNetTest, MovesTheScoresOfASearch) {
  WordInk ink;
  ink.points = {{0, lowlevel::kPenLift}};
  for (int i = 0; i < 70; ++i) {
    ink.points.push_back({static_cast<int16_t>(500 + std::lround(90 * std::cos(i / 10.0 + 5))),
                          static_cast<int16_t>(500 - std::lround(90 * std::sin(i / 10.0 + 5)))});
  }
  ink.points.push_back({0, lowlevel::kPenLift});
  ASSERT_TRUE(ink.Analyse(lowlevel::kEnglish));
  SearchSettings settings = SearchSettings::ForLanguage(lowlevel::kEnglish);
  // With "C" as the only choice both searches must find the same text, and the weights can differ
  // only by the net.
  settings.alphabet = "C";
  settings.character_sets = kAlphabet;
  settings.net = nullptr;
  settings.cut_net = nullptr;
  const std::vector<Answer> without = Search(ink.string(), ink.rc(), settings);
  std::vector<std::byte> image = LetterNet(lowlevel::kEnglish).Save();
  const LetterNet::Cell sure = {kCount, 32000, {}};
  // All outputs get this bias, which drives them to the highest rating, 255, whatever the picture
  // shows.
  for (int i = kFirstOutput; i < kCount; ++i) std::memcpy(&image[kCells + i * sizeof sure], &sure, sizeof sure);
  const auto net = LetterNet::Load(lowlevel::kEnglish, image);
  settings.net = net.get();
  const std::vector<Answer> with = Search(ink.string(), ink.rc(), settings);
  ASSERT_FALSE(without.empty() || with.empty());
  EXPECT_EQ(with[0].text, without[0].text);
  const Answer::Part& letter = without[0].parts[0];
  // The gain is 8 * (255 - 150) / 1024 for each unit of count, rounded down once at the end: a
  // count of 10 gains 8400 / 1024 = 8.
  EXPECT_EQ(with[0].parts[0].weight, letter.weight + letter.count * 8 * (255 - LetterNet::kNeutral) / 1024);
}

}  // namespace
}  // namespace recognizer
