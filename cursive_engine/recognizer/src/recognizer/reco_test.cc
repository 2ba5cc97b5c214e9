/*
 * Checks the recognizer through the calls of scrb/reco.h, feeding it strokes made by formula and
 * asking for the text that comes back. In the usual course a session is opened, strokes are
 * written, the session is closed, and words are then asked for by number. Answers outlive their
 * session but not the opening of the next one. Single characters are read within an open session
 * and answer at once. Dictionaries are tested by themselves, without a context.
 */
#include <gtest/gtest.h>
#include <scrb/reco.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string>
#include <vector>

namespace {

// Arches, or a tall upright line for none. The last point lifts the pen.
std::vector<RECO_point_type> Draw(int left, int arches) {
  std::vector<RECO_point_type> points;
  // An arch takes 40 points and 120 units across. Its y goes from 400 to 500 in 20 steps and back,
  // so three arches from 100 end at x = 457.
  for (int i = 0; i < 40 * arches; ++i) {
    points.push_back(
        {static_cast<int16_t>(left + i * 3), static_cast<int16_t>(400 + std::min(i % 40, 40 - i % 40) * 5)});
  }
  for (int i = 0; i < 40 && arches == 0; ++i)
    points.push_back({static_cast<int16_t>(left), static_cast<int16_t>(300 + 5 * i)});
  points.push_back({0, -1});
  return points;
}

class RecoTest : public testing::Test {
 protected:
  ~RecoTest() override { RecoCloseContext(reco_); }
  void Open(uint32_t flags, const char* symbols = nullptr, const char* digits = nullptr) {
    const reco_session_type session = {flags, 200, nullptr, nullptr, nullptr, symbols, digits, nullptr};
    EXPECT_EQ(RecoOpenSession(&session, reco_), 0);
  }
  int32_t Write(const std::vector<RECO_point_type>& points) {
    return RecoRecognize(static_cast<int32_t>(points.size()), points.data(), reco_);
  }
  intptr_t Ask(int32_t what, int32_t word = 0, int32_t alternative = 0) {
    return RecoGetAnswers(what, word, alternative, reco_);
  }
  std::string Text(int32_t word) {
    // Null becomes an empty string, so an empty result alone doesn't tell a missing word from one
    // without text.
    const intptr_t text = Ask(RECO_TEXT, word);
    return text ? reinterpret_cast<const char*>(text) : "";
  }

  RecoContext reco_ = RecoCreateContext(HWR_ENGLISH);
};

TEST_F(RecoTest, ReadsAheadWhenAsked) {
  EXPECT_EQ(Write(Draw(100, 3)), 1);  // no session
  std::string ahead;
  for (const uint32_t flags : {uint32_t{RECO_AHEAD}, uint32_t{RECO_AHEAD | RECO_AT_END}}) {
    Open(flags);
    EXPECT_EQ(Write(Draw(100, 3)), 0);
    // RECO_AHEAD alone has the word ready before the session closes; RECO_AT_END holds it back.
    // The early reading is kept, as both rounds must end with the same text.
    EXPECT_EQ(Ask(RECO_WORDS), flags == RECO_AHEAD);
    if (flags == RECO_AHEAD) ahead = Text(0);
    // A pen lift without points still takes stroke number 1, so the stroke of the second word is
    // number 2.
    EXPECT_EQ(Write({{0, -1}}), 0);
    EXPECT_EQ(Write(Draw(900, 2)), 0);
    EXPECT_EQ(RecoCloseSession(reco_), 0);
    // Ends the test on failure, because a pointer for word 1 is read through below.
    ASSERT_EQ(Ask(RECO_WORDS), 2);
    EXPECT_EQ(Text(0), ahead);
    EXPECT_GT(Ask(RECO_WEIGHT, 1), 0);
    EXPECT_EQ(Ask(RECO_STROKES, 1), 1);
    EXPECT_EQ(*reinterpret_cast<const int32_t*>(Ask(RECO_STROKE_NUMBERS, 1)), 2);
    EXPECT_EQ(Ask(RECO_TEXT, 0, 99) + Ask(RECO_ALTERNATIVES, 2) + Ask(7), 0);
  }
  Open(0);
  EXPECT_EQ(Ask(RECO_WORDS), 0);
  EXPECT_EQ(RecoCloseSession(reco_), 0);
  EXPECT_EQ(Ask(RECO_WORDS), 0);
  EXPECT_EQ(RecoCloseSession(reco_), 1);
}

TEST_F(RecoTest, AnswersOnlyWhatTheSessionAllows) {
  const struct {
    uint32_t flags;
    const char* digits;
    const char* symbols;
    const char* text;
  } cases[] = {
      {RECO_ONLY_CUSTOM, "1", nullptr, "1"},
      {RECO_ONLY_CUSTOM, nullptr, "1", "1"},
      {RECO_NUMBERS | RECO_STRICT, nullptr, nullptr, "1"},
      {RECO_ONLY_CUSTOM, nullptr, nullptr, "?"},
      {RECO_ONLY_CUSTOM | RECO_STRICT, nullptr, nullptr, ""},
  };
  RecoSetErrorText("?");
  for (const auto& c : cases) {
    Open(c.flags, c.symbols, c.digits);
    Write(Draw(100, 0));
    RecoCloseSession(reco_);
    // The word counts even when no character is allowed: it reads as the error text, or as nothing
    // under RECO_STRICT.
    EXPECT_EQ(Ask(RECO_WORDS), 1);
    EXPECT_EQ(Text(0), c.text) << c.flags;
  }
  // The error text belongs to no context and would stay for later tests.
  RecoSetErrorText(nullptr);
}

TEST_F(RecoTest, ReadsOneCharacterInTheUsersShapes) {
  const std::vector<RECO_point_type> points = Draw(100, 0);
  const auto read = [&] {
    return RecoRecognizeSymbol(static_cast<int32_t>(points.size()), points.data(), nullptr, reco_) == 0 ? Text(0) : "";
  };
  Open(RECO_LETTERS | RECO_STRICT);
  const std::string first = read();
  ASSERT_EQ(first.size(), 1u);
  uint8_t shapes[RECO_SHAPES_SIZE], changed[RECO_SHAPES_SIZE];
  EXPECT_EQ(RecoGetSetPicturesWeights(RECO_READ_SHAPES, shapes, reco_), 0);
  // Two bytes stand for each character from the space on: an l (108) would be at (108 - 32) * 2 =
  // 152. The top two bits go from 1 to 3 below, and the others stay.
  uint8_t& letter = shapes[(first[0] - 32) * 2];
  EXPECT_EQ(letter >> 6, 1);
  letter |= 0xC0;  // the user never writes it
  EXPECT_EQ(RecoGetSetPicturesWeights(RECO_WRITE_SHAPES, shapes, reco_), 0);
  EXPECT_EQ(RecoGetSetPicturesWeights(RECO_READ_SHAPES, changed, reco_), 0);
  EXPECT_EQ(std::memcmp(shapes, changed, sizeof shapes), 0);
  EXPECT_NE(read(), first);
  EXPECT_EQ(RecoGetSetPicturesWeights(RECO_DEFAULT_SHAPES, shapes, reco_), 0);
  EXPECT_EQ(read(), first);
  EXPECT_EQ(RecoGetSetPicturesWeights(3, shapes, reco_), -1);
}

TEST_F(RecoTest, StopsWithinAWord) {
  int left = 0;  // until the answer is to stop
  // With 3 left, three calls give 2, 1 and 0 and go on; the fourth gives -1 and stops.
  const auto stop = [](void* argument) -> int32_t { return --*static_cast<int*>(argument) < 0; };
  const reco_session_type session = {RECO_AT_END, 14, nullptr, nullptr, stop, nullptr, nullptr, &left};
  for (const int asked : {3, 100000}) {
    EXPECT_EQ(RecoOpenSession(&session, reco_), 0);
    EXPECT_EQ(Write(Draw(100, 3)), 0);
    // Set after writing, so that only calls made while closing count. A stopped close still
    // returns 0 but leaves no word.
    left = asked;
    EXPECT_EQ(RecoCloseSession(reco_), 0);
    EXPECT_EQ(Ask(RECO_WORDS), asked > 3);
  }
}

// In a box that tells how high small letters are, the same ring is a small letter or a capital.
TEST_F(RecoTest, TellsCapitalsByTheBox) {
  std::vector<RECO_point_type> ring;
  // The angle runs to 6.6, a little past a full turn, so the ring closes. It spans y from 440 to
  // 560.
  for (int i = 0; i <= 66; ++i) {
    ring.push_back({static_cast<int16_t>(500 - std::lround(50 * std::sin(i / 10.0))),
                    static_cast<int16_t>(500 - std::lround(60 * std::cos(i / 10.0)))});
  }
  Open(RECO_LETTERS | RECO_STRICT);
  const auto read = [&](uint32_t height) {
    // The ring is 120 high and stands on 560: as high as small letters of 120, twice as high as
    // those of 60.
    const uint32_t box[] = {height, 560};
    EXPECT_EQ(RecoRecognizeSymbol(static_cast<int32_t>(ring.size()), ring.data(), box, reco_), 0);
    return Text(0);
  };
  EXPECT_EQ(read(120), "o");
  EXPECT_EQ(read(60), "O");
}

TEST_F(RecoTest, ReadsAWordOnRequest) {
  EXPECT_EQ(HWR_RecWord(reco_), 1);  // no session
  Open(RECO_APART);
  EXPECT_EQ(HWR_RecWord(reco_), 1);  // nothing written
  Write(Draw(100, 0));
  Write(Draw(900, 0));
  // Both lines make one word of two characters, though they begin as far apart as the arches that
  // closing a session split into two words.
  EXPECT_EQ(HWR_RecWord(reco_), 0);
  EXPECT_EQ(Ask(RECO_WORDS), 1);
  EXPECT_EQ(Text(0).size(), 2u);
  EXPECT_EQ(HWR_CleanUpContext(reco_), 0);
  EXPECT_EQ(Ask(RECO_WORDS), 0);
  EXPECT_EQ(HWR_RecClose(&reco_), 0);
  EXPECT_EQ(reco_, nullptr);
  EXPECT_EQ(HWR_RecInit(&reco_, 12), 1);
}

TEST(RecoDictTest, KeepsWords) {
  RecoDict dict = nullptr, copy = nullptr;
  EXPECT_EQ(RecoLoadDict(nullptr, &dict), 0);
  EXPECT_EQ(RecoAddWordToDict("the", dict), 0);
  EXPECT_EQ(RecoAddWordToDict(std::string(50, 'a').c_str(), dict), 1);
  int32_t length = 0;
  EXPECT_EQ(RecoGetDictStatus(&length, dict), 1);
  // RecoSaveDict is told no size, so the buffer must have the length reported before.
  std::vector<char> image(static_cast<size_t>(length));
  EXPECT_EQ(RecoSaveDict(image.data(), dict), 0);
  EXPECT_EQ(RecoLoadDict(image.data(), &copy), 0);
  EXPECT_EQ(RecoCheckWordInDicts("The", copy, nullptr), 0);
  EXPECT_EQ(RecoCheckWordInDicts("tha", copy, dict), 1);
  char list[60];
  EXPECT_EQ(RecoSpellCheckWord("teh", list, sizeof list, copy, nullptr, 0), 0);
  // The list starts with the word asked about; \1 ends each entry, and an empty entry ends the
  // list.
  EXPECT_STREQ(list, "teh\1the\1\1");
  EXPECT_EQ(RecoFreeDict(&dict) + RecoFreeDict(&copy), 0);
  EXPECT_EQ(RecoFreeDict(&dict), 1);
}

}  // namespace
