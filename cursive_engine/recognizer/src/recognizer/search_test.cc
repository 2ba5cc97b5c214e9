/*
 * Checks the search on strings made from the prototypes themselves, so the right answer is known
 * without any ink. Draw turns a text into elements, Read hands them to Search without a trace, and
 * MarkedWord adds boxes and a trace with one extra mark for the tests of accents and apostrophes.
 * The session tests begin earlier, with strokes, and go through Session::Recognize. Settings hold
 * a plain pointer to the dictionary, so a test keeps its dictionary alive until its last read.
 */
#include "recognizer/search.h"

#include <gtest/gtest.h>
#include <scrb/reco.h>

#include <random>

#include "lowlevel/base.h"
#include "recognizer/options.h"
#include "recognizer/session.h"

namespace recognizer {
namespace {

using lowlevel::xrd_el_type;

// A string that has the commonest shapes of the letters, as their prototypes describe them.
std::vector<xrd_el_type> Draw(const std::string& text) {
  // On a tie the lowest index stays, as only a larger entry replaces it.
  const auto best = [](const auto& table, int count) {
    int most = 0;
    for (int i = 1; i < count; ++i) most = table[i] > table[most] ? i : most;
    return static_cast<uint8_t>(most);
  };
  xrd_el_type element = {};
  element.type = lowlevel::X_BR;
  element.penalty = 5;
  element.flags = lowlevel::kLetterEnd;
  std::vector<xrd_el_type> string = {element};
  for (const char c : text) {
    // The pen rises before figures and signs.
    if (string.size() > 1 && !lowlevel::IsLower(c)) {
      // The break takes over the end of the letter: the last element loses its flags, and the copy
      // of the opening break brings kLetterEnd along. "17" becomes break, elements of 1, break,
      // elements of 7; the 1 gets no second break because the string then holds just one element.
      string.back().flags = 0;
      string.push_back(string[0]);
    }
    // The text may hold only characters whose prototype has a variant with elements, since letter
    // and shape are used directly.
    const Letter* letter = Prototypes::BuiltIn().Find(c);
    const Variant* shape = nullptr;
    // The lowest penalty stands for the commonest shape; among equals the first stays.
    for (const Variant& v : letter->variants) {
      if (!v.elements.empty() && (shape == nullptr || v.penalty < shape->penalty)) shape = &v;
    }
    for (const xrp_type& p : shape->elements) {
      element = {};
      element.type = best(p.types, 64);
      element.penalty = 8;
      element.height = best(p.heights, 16);
      element.shift = best(p.shifts, 16);
      element.orient = best(p.orients, 32);
      element.link = best(p.links, 16);
      string.push_back(element);
    }
    string.back().flags |= lowlevel::kLetterEnd;
  }
  return string;
}

// An empty result means that the search gave no answer, which is how tests see a word turned down.
std::string Read(const std::string& text, const SearchSettings& settings) {
  std::vector<xrd_el_type> string = Draw(text);
  const int count = static_cast<int>(string.size());
  const std::vector<Answer> answers = Search({count, count, string.data()}, {}, settings);
  return answers.empty() ? "" : answers[0].text;
}

TEST(SearchTest, ReadsWordsWithAndWithoutDictionary) {
  SearchSettings settings = SearchSettings::ForLanguage(lowlevel::kEnglish);
  settings.capitals = false;
  EXPECT_EQ(Read("gold", settings), "gold");
  // "gardens" is rated above "garden" and begins with it, so the shorter word has to win by its
  // elements.
  const auto dict = dictionary::PzDict::Load(dictionary::MakeDictImage({{"gardens", 3}, {"garden", 2}, {"wood", 1}}));
  settings.main = dict.get();
  settings.sources = kVocabularies;
  EXPECT_EQ(Read("garden", settings), "garden");
  EXPECT_EQ(Read("wood", settings), "wood");
  EXPECT_EQ(Read("zz", settings), "");
  EXPECT_EQ(Read(std::string(20, 'w'), settings), "");
  // Now a word need not be listed, so the empty answer below comes from the length and not from
  // the dictionary.
  settings.sources = kCharacterSet;
  // Answers end after 30 letters.
  EXPECT_EQ(Read(std::string(35, 'i'), settings), "");
}

TEST(SearchTest, ReadsWordsBehindApostrophes) {
  // Only the words behind the apostrophe are listed; "l'" and "dell'" have to come from the
  // language's settings.
  const auto dict = dictionary::PzDict::Load(dictionary::MakeDictImage({{"eau", 2}, {"anno", 2}}));
  const std::pair<int, const char*> cases[] = {{lowlevel::kFrench, "l'eau"}, {lowlevel::kItalian, "dell'anno"}};
  for (const auto& [language, text] : cases) {
    SearchSettings settings = SearchSettings::ForLanguage(language);
    settings.main = dict.get();
    settings.sources = kVocabularies;
    EXPECT_EQ(Read(text, settings), text);
  }
}

// A drawn word whose elements stand in a row, with a mark over it that the string lacks.
struct MarkedWord {
  static constexpr int16_t kStep = 20, kHeight = 100, kBase = 300;

  // The mark begins over the end of a letter.
  MarkedWord(const std::string& text, size_t letter, int16_t width, int16_t height) : string(Draw(text)) {
    for (size_t i = 0; i < string.size(); ++i) {
      const auto left = static_cast<int16_t>(kStep * i);
      string[i].box = {left, kBase - kHeight, static_cast<int16_t>(left + kStep), kBase};
    }
    // The drawn prefix includes the opening break, so its size times kStep is the right edge of
    // the letter's last element. With 7 elements x is 140, and a mark 30 wide runs from 125 to
    // 155.
    x = static_cast<int>(kStep * Draw(text.substr(0, letter)).size());
    const auto left = static_cast<int16_t>(x - width / 2);
    trace = {{0, lowlevel::kPenLift},
             {left, 100},
             {static_cast<int16_t>(left + width), static_cast<int16_t>(100 + height)},
             {0, lowlevel::kPenLift}};
    // This points into the object's own vector, so a MarkedWord must not be copied or its trace
    // resized before the search.
    rc.trace = trace.data();
    rc.point_count = static_cast<int16_t>(trace.size());
    rc.line_height = kHeight;
    rc.baseline = kBase;
  }
  std::string Read(const SearchSettings& settings) {
    const int count = static_cast<int>(string.size());
    const std::vector<Answer> answers = Search({count, count, string.data()}, rc, settings);
    return answers.empty() ? "" : answers[0].text;
  }

  std::vector<xrd_el_type> string;
  std::vector<lowlevel::PS_point_type> trace;
  lowlevel::rc_type rc = {};
  // The middle of the mark, in the same coordinates as the boxes.
  int x;
};

TEST(SearchTest, AccentsStandOverTheirLetters) {
  const auto dict = dictionary::PzDict::Load(
      dictionary::MakeDictImage({{"pero", 2}, {"per\xF2", 2}, {"p\xE8ro", 2}, {"ano", 2}, {"a\xF1o", 2}}));
  SearchSettings settings = SearchSettings::ForLanguage(lowlevel::kSpanish);
  settings.main = dict.get();
  settings.sources = kVocabularies;
  settings.net = nullptr;
  settings.cut_net = nullptr;
  EXPECT_EQ(Read("pero", settings), "pero");
  // Coordinates grow downwards, so 30 by 40 is a steep stroke falling to the right, a grave
  // accent. The second argument alone moves it from the e to the o; the flat 70 by 10 stroke below
  // stands for a tilde.
  EXPECT_EQ(MarkedWord("pero", 2, 30, 40).Read(settings), "p\xE8ro");
  EXPECT_EQ(MarkedWord("pero", 4, 30, 40).Read(settings), "per\xF2");
  EXPECT_EQ(MarkedWord("ano", 2, 70, 10).Read(settings), "a\xF1o");
}

// However rare the word is that has them.
TEST(SearchTest, DashStandsForTwoDots) {
  const auto dict = dictionary::PzDict::Load(dictionary::MakeDictImage({{"fur", 3}, {"f\xFCr", 0}}));
  SearchSettings settings = SearchSettings::ForLanguage(lowlevel::kGerman);
  settings.main = dict.get();
  settings.sources = kVocabularies;
  settings.net = nullptr;
  MarkedWord word("fur", 2, 60, 10);
  // MarkedWord leaves the language in rc at zero, so it is set here besides the one in the
  // settings.
  word.rc.language = lowlevel::kGerman;
  EXPECT_EQ(word.Read(settings), "f\xFCr");
}

TEST(SearchTest, PutsApostropheBetweenJoinedLetters) {
  // "its" and "beau" are rated above their rivals, so the mark has to outweigh the rating. "cat's"
  // is not listed and must be built from "cat".
  const auto dict = dictionary::PzDict::Load(
      dictionary::MakeDictImage({{"it's", 2}, {"its", 3}, {"eau", 2}, {"beau", 3}, {"cat", 1}}));
  const struct {
    int language;
    const char* drawn;
    // How many drawn letters stand before the apostrophe.
    size_t letter;
    const char* text;
  } cases[] = {{lowlevel::kEnglish, "its", 2, "it's"},
               {lowlevel::kEnglish, "cats", 3, "cat's"},
               {lowlevel::kFrench, "deau", 1, "d'eau"},
               {lowlevel::kFrench, "dbeau", 1, "d'eau"}};  // which no consonant follows
  for (const auto& [language, drawn, letter, text] : cases) {
    SearchSettings settings = SearchSettings::ForLanguage(language);
    settings.main = dict.get();
    settings.sources = kVocabularies;
    settings.net = nullptr;
    settings.cut_net = nullptr;
    MarkedWord word(drawn, letter, 10, 60);
    // The search is told the mark's place as well as its trace, so the word must be built first.
    settings.apostrophe = word.x;
    EXPECT_EQ(word.Read(settings), text);
  }
}

TEST(SearchTest, ReadsNumbersPricesTimesAndDates) {
  SearchSettings settings = SettingsOf(lowlevel::kEnglish, RECO_NUMBERS, kBestSpeed, nullptr, nullptr);
  for (const char* text : {"1,250.75", "$3.20", "17:45", "12/10/24", "12/25/2019"})
    EXPECT_EQ(Read(text, settings), text);
  const std::string none;
  settings.Restrict(&none, nullptr);
  // Other characters or no answer at all pass too; only a figure fails.
  EXPECT_EQ(Read("17", settings).find_first_of("0123456789"), std::string::npos);
}

// Whoever writes a character alone, or figures, may write with plain strokes.
TEST(SessionTest, ReadsPlainStrokes) {
  const struct {
    std::vector<Strokes::value_type> corners;
    std::string texts;  // any of these
  } cases[] = {
      {{{{0, 0}, {0, 200}}}, "I1l"},
      {{{{0, 0}, {40, 100}, {80, 0}}}, "vV"},
      {{{{0, 0}, {100, 0}, {0, 100}, {100, 100}}}, "zZ2"},
      {{{{0, 0}, {0, 200}, {100, 200}}}, "L"},
      {{{{0, 0}, {100, 0}}, {{50, 0}, {50, 200}}}, "T"},
      {{{{0, 0}, {100, 0}, {40, 200}}}, "7"},
      {{{{0, 0}, {0, 200}}, {{100, 0}, {100, 200}}, {{0, 100}, {100, 100}}}, "H"},
      {{{{0, 0}, {100, 0}}, {{0, 40}, {100, 40}}}, "="},
      {{{{0, 0}, {100, 0}, {40, 200}},
        {{270, 0}, {170, 200}},
        {{380, 0}, {340, 120}, {440, 120}},
        {{410, 60}, {410, 200}}},
       "7/4"},
  };
  for (const auto& c : cases) {
    Strokes strokes;
    for (const auto& corners : c.corners) {
      strokes.push_back({corners[0]});
      for (size_t i = 1; i < corners.size(); ++i) {
        const StrokePoint a = corners[i - 1], b = corners[i];
        // Twelve steps a side in whole numbers: from 0 to 200 the first point is at 16 and the
        // last exactly on the corner, where the next side starts.
        for (int k = 1; k <= 12; ++k)
          strokes.back().push_back({a.x + (b.x - a.x) * k / 12, a.y + (b.y - a.y) * k / 12});
      }
    }
    const std::vector<Word> words = Session(lowlevel::kEnglish).Recognize(strokes);
    ASSERT_EQ(words.size(), 1u) << c.texts;
    ASSERT_FALSE(words[0].readings.empty()) << c.texts;
    // The reading is looked up inside texts, so "I1l" accepts I, 1 or l.
    EXPECT_NE(c.texts.find(words[0].readings[0].text), std::string::npos) << words[0].readings[0].text << c.texts;
  }
}

TEST(SessionTest, AStickBesideWordsIsI) {
  const std::vector<StrokePoint> stick = {{0, 0}, {0, 200}}, word = {{500, 100}, {540, 200}, {580, 100}};
  Session session(lowlevel::kEnglish);
  // Without figures in the set, the stick cannot be read as 1.
  session.settings().character_sets = kAlphabet;
  EXPECT_EQ(session.Recognize({stick})[0].readings[0].text, "l");
  const std::vector<Word> words = session.Recognize({stick, word});
  ASSERT_EQ(words.size(), 2u);
  ASSERT_EQ(words[0].readings.size(), 2u);
  EXPECT_EQ(words[0].readings[0].text, "I");
  EXPECT_EQ(words[0].readings[1].text, "l");

  // But there are litres: "7 l".
  session.settings().character_sets |= kDigits;
  // The gaps on both sides of the hook, 500 and 450, are wide enough to make three words.
  const std::vector<StrokePoint> seven = {{-600, 0}, {-500, 0}, {-560, 200}};
  const std::vector<StrokePoint> hook = {{0, 0}, {0, 180}, {20, 200}, {50, 180}};
  const std::vector<Word> litres = session.Recognize({seven, hook, word});
  ASSERT_EQ(litres.size(), 3u);
  EXPECT_EQ(litres[1].readings[0].text, "l");
}

TEST(SessionTest, SurvivesAnyInk) {
  Session session(lowlevel::kEnglish);
  // A fixed seed gives the same ink on every run, so a failure can be repeated.
  std::minstd_rand random(5);
  const auto below = [&](int n) { return static_cast<int>((random() >> 4) % n); };
  // Size 1 puts all points on one spot, and the largest size reaches coordinates of minus a
  // billion.
  constexpr int kSizes[] = {1, 3, 100, 3000, 2'000'000'000};
  for (int round = 0; round < 60; ++round) {
    const int size = kSizes[round % 5];
    // The periods 5, 7 and 11 share no factor, so within the 60 rounds each size meets both the
    // rounds with up to 60 strokes and those with strokes of up to 9000 points.
    Strokes strokes(1 + below(round % 7 == 0 ? 60 : 4));
    for (auto& stroke : strokes) {
      // Counting down to 0 inclusive gives every stroke at least one point.
      for (int i = below(round % 11 == 0 ? 9000 : 80); i >= 0; --i) {
        stroke.push_back({below(size) - size / 2, below(size) - size / 2});
      }
    }
    // A stroke that is lost or put into two words changes the sum.
    size_t count = 0;
    for (const Word& word : session.Recognize(strokes)) count += word.strokes.size();
    EXPECT_EQ(count, strokes.size());
  }
}

}  // namespace
}  // namespace recognizer
