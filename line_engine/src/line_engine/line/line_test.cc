/*
 * Writes ink for known texts, sends it through the line recognizer and compares what comes back.
 * The fixture builds a character model and a line pack, joins them into one dictionary image and
 * attaches that to a context. Tests that change the character model rebuild the image and attach
 * it again before they read. Some go through the TVRC_ calls by way of Read, others drive
 * LineRecognizer directly with a request of their own. The rest covers the separator rule of a
 * cell and dictionaries with broken words.
 */
#include "line_engine/line/line.h"

#include <gtest/gtest.h>

#include <memory>

#include "support/line_pack.h"

namespace line_engine {
namespace {

constexpr std::string_view kTree = "10,200 490,200 | 250,10 250,500 | 240,210 20,450 | 260,210 480,450 |";
constexpr std::string_view kMouth = "60,60 60,440 | 60,60 440,60 440,440 | 60,440 440,440 |";

class LineTest : public testing::Test {
 protected:
  LineTest() {
    characters_.characters = {{u'木', kTree}, {u'口', kMouth}, {u'a', "100,300 400,250 380,490 90,480 110,310 |"}};
    pack_.singles = {{u'木', 30}, {u'口', 40}};
    pack_.pairs = {{{u'木', u'口'}, 20}};
    image_ = support::LineDictionary(characters_, pack_);
    Attach(image_);
  }

  // The context is cleared first, so nothing set for an earlier image stays in it. An ASSERT that
  // fails returns from this method only, and the test that called it still goes on.
  void Attach(const std::vector<std::byte>& image) {
    context_ = {};
    ASSERT_EQ(TVRC_SetWorkSpace(&context_, work_.data(), kLineWorkSpace), kSuccess);
    ASSERT_EQ(TVRC_SetRecogDic(&context_, image.data(), image.size()), kSuccess);
    ASSERT_EQ(TVRC_SetRecogMode(&context_, kLineMode), kSuccess);
  }

  // The texts with "|" between them, or the result.
  std::u16string Read(std::string_view ink) {
    // After a failure there must be no texts to fetch, so TVRC_GetResult has to answer below zero.
    // Ink without a reading becomes "nothing" and any other failure "!", which lets a test tell
    // them apart.
    if (const Result result = TVRC_Recognize(&context_, support::EngineInk(ink).data()); result != kSuccess) {
      EXPECT_LT(TVRC_GetResult(&context_, 10, out_), 0);
      return result == kNoResult ? u"nothing" : u"!";
    }
    const int count = TVRC_GetResult(&context_, 1, out_);
    EXPECT_EQ(count, 1);
    return reinterpret_cast<const char16_t*>(out_);
  }

  // The same strokes go into the dictionary and into the ink that the tests write.
  support::LineModel characters_;
  support::LinePack pack_;
  std::vector<std::byte> image_;
  std::vector<unsigned char> work_ = std::vector<unsigned char>(kLineWorkSpace);
  TVRecogContext context_{};
  uint16_t out_[400];
};

TEST_F(LineTest, ReadsTexts) {
  const std::string ink = support::WriteLine(characters_, u"木口口木");
  EXPECT_EQ(Read(ink), u"木口口木");
  const InkRange last = TVRC_GetCharacterInk(&context_, 0, 3);
  EXPECT_EQ(last.end + 2, std::ssize(support::EngineInk(ink)));
  // Characters count from 0, so 3 is the last of the four, and 4 has to give a range that ends at
  // 0.
  EXPECT_EQ(TVRC_GetCharacterInk(&context_, 0, 4).end, 0);
  const int count = TVRC_GetResult(&context_, 10, out_);
  EXPECT_GT(count, 1);
  // Each text ends with a zero, and one more unit is counted after the last. Two texts of four
  // codes would make 2 * 5 + 1 = 11 units, for which a call without a buffer has to report 22
  // bytes.
  int units = 1;
  for (int i = 0; i < count; units++) i += !out_[units - 1];
  EXPECT_EQ(TVRC_GetResult(&context_, 10, nullptr), 2 * units);

  EXPECT_EQ(Read(support::WriteLine(characters_, u"a")), u"a");
  EXPECT_EQ(Read(""), u"nothing");
}

TEST_F(LineTest, SmallCirclesAreFullStops) {
  characters_.characters.push_back({u'〇', "250,10 60,80 10,250 60,420 250,490 440,420 490,250 440,80 250,10 |"});
  image_ = support::LineDictionary(characters_, pack_);
  Attach(image_);
  EXPECT_EQ(Read(support::WriteLine(characters_, u"木〇木")), u"木〇木");
  const std::string tree = support::WriteLine(characters_, u"木");
  // The same kind of shape, but 96 units across where the model of 〇 has 480, and low beside the
  // tree. Size and place have to decide, not the shape.
  EXPECT_EQ(Read(tree + "650,400 612,414 602,448 612,482 650,496 688,482 698,448 688,414 650,400 |"), u"木。");
}

TEST_F(LineTest, StemsWithADotBelowAreExclamationMarks) {
  characters_.options = {{'.'}};
  image_ = support::LineDictionary(characters_, pack_);
  Attach(image_);
  const std::string tree = support::WriteLine(characters_, u"木");
  // The dot starts at 640,470, straight below the stem's end at 640,380. In the next line it
  // starts 80 units further right, and the two strokes have to become characters of their own.
  EXPECT_EQ(Read(tree + "650,10 640,380 | 640,470 645,475 |"), u"木!");
  EXPECT_EQ(Read(tree + "650,10 640,380 | 720,420 725,425 |"), u"木口.");
}

TEST_F(LineTest, GesturesAreTheOnlyText) {
  characters_.options = {{8}};
  image_ = support::LineDictionary(characters_, pack_);
  Attach(image_);
  EXPECT_EQ(Read(support::WriteLine(characters_, u"木口")), u"木口");
  // A stroke from x 210 back to 10 is the character with code 8, which is \b. It has to be the one
  // result even when ten are asked for, and the same stroke drawn to the right must not give it.
  EXPECT_EQ(Read("210,20 110,25 10,30 |"), u"\b");
  EXPECT_EQ(TVRC_GetResult(&context_, 10, out_), 1);
  EXPECT_EQ(Read("10,30 110,25 210,20 |").find(u'\b'), std::u16string::npos);
}

TEST_F(LineTest, KeepsWhatDidNotChange) {
  auto line = std::make_unique<LineRecognizer>();
  line->Reset();
  LineRequest request;
  request.characters.model = &context_.characters;
  request.characters.range = 1;
  request.simplified = request.traditional = &context_.simplified;
  const std::vector<InkPoint> ink = support::EngineInk(support::WriteLine(characters_, u"木口木口"));
  std::u16string texts;
  int strokes = 0;
  // The last block is left out until the ink ends.
  for (int i = 1; i <= std::ssize(ink); i++) {
    if (!ink[i - 1].IsMark()) continue;
    strokes++;
    (void)line->Recognize(ink.data(), i, request);
    // 木 has four strokes and 口 three, so there are 14 strokes, and the ink's end is mark 15. Marks
    // 5, 8 and 12 are the first strokes of a new character, where the text still stops at the one
    // before. With 13 to 15 that makes six texts.
    if (strokes != 5 && strokes != 8 && strokes < 12) continue;
    const LineText& text = line->texts().texts[0];
    texts += std::u16string(text.codes, text.codes + text.length) + u'|';
  }
  EXPECT_EQ(texts, u"木|木口|木口木|木口木口|木口木口|木口木口|");
}

TEST_F(LineTest, TextsCanBeWorkedOn) {
  // Kept in a variable that can change, because MarkCharacterEnds writes into the ink.
  std::vector<InkPoint> ink = support::EngineInk(support::WriteLine(characters_, u"木口口"));
  ASSERT_EQ(TVRC_Recognize(&context_, ink.data()), kSuccess);
  ASSERT_GT(TVRC_GetSegCharCand(&context_, ink.data(), 0, 1, out_), 0);
  EXPECT_EQ(out_[0], u'口');
  EXPECT_EQ(TVRC_GetSegCharCand(&context_, ink.data(), 0, 3, out_), 0);

  auto line = std::make_unique<LineRecognizer>();
  line->Reset();
  LineRequest request;
  request.characters.model = &context_.characters;
  request.characters.range = 1;
  request.simplified = &context_.simplified;
  ASSERT_EQ(line->Recognize(ink.data(), static_cast<int>(ink.size()), request), kSuccess);
  // One end for each of the three characters goes into the ink, and -1 takes them all out again.
  line->MarkCharacterEnds(0, ink.data());
  EXPECT_EQ(std::count(ink.begin(), ink.end(), kCharacterEnd), 3);
  line->MarkCharacterEnds(-1, ink.data());
  EXPECT_EQ(std::count(ink.begin(), ink.end(), kCharacterEnd), 0);
  EXPECT_FALSE(line->JoinCharacters(ink.data(), 0, 1, 1, request));
  EXPECT_FALSE(line->JoinCharacters(ink.data(), 0, 1, 3, request));
  EXPECT_FALSE(line->JoinCharacters(ink.data(), 0, 0, 2, request));  // too wide for one
  // Joins that are refused must leave the text as it was.
  EXPECT_EQ(line->texts().texts[0].length, 3);
}

// Two searches with models of their own; what of both becomes the list.
TEST_F(LineTest, TraditionalTextsHaveToFit) {
  // 汉 and 漢 share their strokes, so the ink fits both equally well. 话 and 話 differ in the last
  // stroke, which starts at y 440 or 420, so ink written as 话 fits 話 a little worse.
  constexpr std::string_view kCross = "10,250 490,250 | 250,10 250,490 |";
  constexpr std::string_view kBowl = "60,60 60,440 | 60,60 440,60 440,440 | 60,420 440,440 |";
  characters_.characters = {{u'木', kTree}, {u'汉', kCross}, {u'漢', kCross}, {u'话', kMouth}, {u'話', kBowl}};
  image_ = support::LineDictionary(characters_, pack_);
  Attach(image_);
  support::LinePack simplified, traditional;
  simplified.singles = {{u'木', 0}, {u'汉', 0}, {u'话', 0}};
  traditional.singles = {{u'木', 0}, {u'漢', 0}, {u'話', 0}};
  traditional.weights[0] = 3000;
  const std::vector<uint8_t> images[] = {simplified.Image(), traditional.Image()};
  LineModel models[2];
  for (int i = 0; i < 2; i++) ASSERT_TRUE(LineModel::Open(images[i].data(), images[i].size(), &models[i]));

  const LineModel *const s = &models[0], *const t = &models[1];
  const struct {
    std::u16string_view written;
    const LineModel *simplified, *traditional;
    std::u16string_view best_two;
  } cases[] = {
      {u"木木", s, t, u"木木|汉木"},        // nothing traditional
      {u"木汉", s, t, u"木漢|漢漢"},        // fits as well, and 木汉 follows somewhere
      {u"木话", s, t, u"木话|木話"},        // fits worse, and is put in
      {u"话木话", s, t, u"話木話|話木漢"},  // two of them
      {u"木汉", s, nullptr, u"木汉|木漢"}, {u"木汉", nullptr, t, u"木漢|漢漢"}, {u"木汉", nullptr, nullptr, u""},
  };
  // A new recognizer for each case, so that no result carries over from the one before.
  for (const auto& c : cases) {
    auto line = std::make_unique<LineRecognizer>();
    line->Reset();
    LineRequest request;
    request.characters.model = &context_.characters;
    request.characters.range = 1;
    request.simplified = c.simplified;
    request.traditional = c.traditional;
    const std::vector<InkPoint> ink = support::EngineInk(support::WriteLine(characters_, c.written));
    (void)line->Recognize(ink.data(), static_cast<int>(ink.size()), request);
    std::u16string found;
    // Without a model there must be no texts, and `found` stays empty.
    for (int i = 0; i < std::min(line->texts().count, 2); i++) {
      const LineText& text = line->texts().texts[i];
      found += (i ? u"|" : u"") + std::u16string(text.codes, text.codes + text.length);
    }
    EXPECT_EQ(found, c.best_two) << &c - cases;
  }
}

TEST(Cell, SeparatorsLookLikeTwoMarks) {
  // Two of the counted candidates have to look like a separator, here １ and ／. With a count of 2
  // the ／ is no longer among them.
  EXPECT_TRUE((Cell{3, {{u'１', 0}, {u'木', 5}, {u'／', 9}}}.IsSeparator()));
  EXPECT_FALSE((Cell{2, {{u'１', 0}, {u'木', 5}, {u'／', 9}}}.IsSeparator()));  // the last one doesn't count
  EXPECT_FALSE((Cell{2, {{u'，', 0}, {u'。', 0}}}.IsSeparator()));
}

// Each pack that is cut or has a broken word either counts as missing or is read without harm.
TEST_F(LineTest, DamagedPacksDoNoHarm) {
  const std::vector<uint8_t> good = pack_.Image();
  const std::string ink = support::WriteLine(characters_, u"木口");
  LineModel model;
  // Lengths grow by one up to 9, then by about a ninth each time: 9, 11, 13. Short cuts are tried
  // most densely.
  for (size_t size = 0; size < good.size(); size += 1 + size / 9) {
    const std::vector<uint8_t> cut(good.begin(), good.begin() + size);
    EXPECT_FALSE(LineModel::Open(cut.data(), cut.size(), &model)) << size;
  }
  // The pack lies at the end of the image, filled up to whole words: 1201 bytes would take 1204.
  const size_t start = image_.size() - (good.size() + 3) / 4 * 4;
  // Overwrites one word and reads with a new context. A dictionary that is refused is fine, and so
  // is any text, since the result is dropped. Only a crash or a failing call after the dictionary
  // was accepted counts.
  const auto read_broken = [&](size_t at) {
    std::vector<std::byte> broken = image_;
    std::fill_n(&broken[at], 4, std::byte(0xFF));
    context_ = {};
    ASSERT_EQ(TVRC_SetWorkSpace(&context_, work_.data(), kLineWorkSpace), kSuccess);
    if (TVRC_SetRecogDic(&context_, broken.data(), broken.size()) != kSuccess) return;
    ASSERT_EQ(TVRC_SetRecogMode(&context_, kLineMode), kSuccess);
    (void)Read(ink);
  };
  for (size_t at = 0; at < 84 + 746; at += 4) read_broken(at);
  for (size_t at = 0; at < 1200; at += 4) read_broken(start + at);
}

}  // namespace
}  // namespace line_engine
