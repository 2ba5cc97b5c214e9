/*
 * Pins down how finished answers are ordered, respelled and scored. Make builds readings by hand
 * with one part per character, so no search has to run, and Finish passes them through
 * FinishAnswers and strips the result to pairs of text and score. LowerInitials is called
 * directly, with element boxes laid out for it. Where ElementsAre is used, order and number are
 * both fixed, so an extra reading fails as well as a missing one.
 */
#include "recognizer/answers.h"

#include <gmock/gmock.h>

namespace recognizer {
namespace {

using testing::ElementsAre;
using testing::Pair;

// A reading whose letters were matched by these variants, a hexadecimal digit each.
Answer Make(const std::string& text, int score, const std::string& variants = "") {
  Answer answer = {text, score, {}};
  for (size_t i = 0; i < text.size(); ++i) {
    // A character without a digit of its own gets variant 3. Blanks and apostrophes use up a digit
    // too: in "cat dog" with "3bc3333" the fourth belongs to the blank.
    const int variant = i < variants.size() ? std::stoi(variants.substr(i, 1), nullptr, 16) : 3;
    answer.parts.push_back({static_cast<uint8_t>(variant), 0, 1, 0});
  }
  return answer;
}

std::vector<std::pair<std::string, int>> Finish(std::vector<Answer> answers, const SearchSettings& settings) {
  std::vector<std::pair<std::string, int>> result;
  for (const Answer& answer : FinishAnswers(std::move(answers), settings)) {
    result.emplace_back(answer.text, answer.score);
  }
  return result;
}

// Two elements make up a letter.
TEST(AnswersTest, CapitalsRiseAboveSmallLetters) {
  // With a top of 100 the first letter is 100 high like the second, with 40 it is 160. "So" starts
  // in front with 90 against 80. Equal heights bring "so" forward, a higher first letter keeps
  // "So", and so does a word list that has "So" alone.
  const struct {
    int16_t top;         // of the first letter
    const char* listed;  // the only word of the dictionary
    const char* first;
    const char* second;
  } kCases[] = {{100, "so", "so", "So"}, {40, "so", "So", "so"}, {100, "So", "So", "so"}};
  SearchSettings settings;
  for (const auto& [top, listed, first, second] : kCases) {
    const auto dict = dictionary::PzDict::Make({{listed, 0}});
    settings.main = dict.get();
    lowlevel::xrd_el_type elements[4] = {};
    for (int16_t i = 0; i < 4; ++i) {
      elements[i].type = lowlevel::X_UU_2;
      elements[i].box = {static_cast<int16_t>(50 * i), i < 2 ? top : int16_t{100}, static_cast<int16_t>(50 * i + 50),
                         200};
    }
    std::vector<Answer> answers = {Make("So", 90), Make("so", 80)};
    // Replaces the parts from Make, since each letter must point at its own elements here: the
    // first at 0 and 1, the second at 2 and 3.
    for (Answer& answer : answers) answer.parts = {{3, 0, 2, 0}, {3, 2, 2, 0}};
    LowerInitials({4, 4, elements}, settings, &answers);
    EXPECT_EQ(answers[0].text, first);
    EXPECT_EQ(answers[1].text, second);
  }
}

TEST(AnswersTest, ConfirmsCapitals) {
  // Variants b to e stand for capital shapes in these cases. In "cat" the 3 of the "c" is no
  // objection, as that letter looks alike in both cases, while in "case" the "e" with 3 speaks
  // against the "a". Each word is judged by itself, so "dog" stays small behind "CAT".
  const SearchSettings english = SearchSettings::ForLanguage(lowlevel::kEnglish);
  const struct {
    const char* text;
    const char* variants;
    const char* first;
  } kCases[] = {
      {"apple", "33333", "apple"},  // small shapes
      {"apple", "b3333", "Apple"},  // the first looks like a capital
      {"case", "3e33", "case"},     // one within
      {"cat", "3bc", "CAT"},        // all do
      {"Cos", "333", "Cos"},        // shapes that say nothing
      {"HEllO", "33bb3", "HELLO"}, {"don't", "b3c3d", "DON'T"}, {"cat dog", "3bc3333", "CAT dog"},
  };
  for (const auto& [text, variants, first] : kCases) {
    EXPECT_EQ(Finish({Make(text, 50, variants)}, english)[0].first, first) << text << " " << variants;
  }
  // The capitals made from "at" equal the "At" that is already there, and it must not be listed
  // twice: three readings go in and three come out.
  EXPECT_THAT(Finish({Make("at", 50, "b3"), Make("At", 50), Make("it", 40)}, english),
              ElementsAre(Pair("At", 50), Pair("at", 50), Pair("it", 40)));
}

TEST(AnswersTest, RestoresDanishLetters) {
  SearchSettings settings = SearchSettings::ForLanguage(lowlevel::kDanish);
  const auto main = dictionary::PzDict::Load(
      dictionary::MakeDictImage({{"h\xE6r", 1}, {"\xF8re", 1}, {"poesi", 1}, {"l\xE6s\xE6", 1}, {"s\xF8n", 1}}));
  const auto user = dictionary::PzDict::Load(dictionary::MakeDictImage({{"p\xE6si", 1}}));
  settings.main = main.get();
  // Holds the settings by reference, so the user's list that is set further down counts in the
  // last check.
  const auto first = [&](const char* text) { return Finish({Make(text, 50)}, settings); };
  EXPECT_THAT(first("haer"), ElementsAre(Pair("h\xE6r", 50)));
  // The joined letter keeps the capital of the "O", although the list has the word with a small
  // one.
  EXPECT_THAT(first("Oire"), ElementsAre(Pair("\xD8re", 50)));
  EXPECT_THAT(first("laesae"), ElementsAre(Pair("l\xE6s\xE6", 50)));
  EXPECT_THAT(first("so/n"), ElementsAre(Pair("s\xF8n", 50)));
  // A listed word is left alone, although its "oe" could be one letter.
  EXPECT_THAT(first("poesi"), ElementsAre(Pair("poesi", 50)));
  EXPECT_THAT(first("aer"), ElementsAre(Pair("aer", 50)));
  settings.user = user.get();
  // A word of the user's list goes before one of the main list, but the reading with two letters
  // stays behind it at the same score.
  EXPECT_THAT(first("poesi"), ElementsAre(Pair("p\xE6si", 50), Pair("poesi", 50)));
}

TEST(AnswersTest, OffersLookAlikesOfAnUprightStroke) {
  SearchSettings settings = SearchSettings::ForLanguage(lowlevel::kEnglish);
  // Scores belong to the ranks here: "l" falls back, "7" moves up to 40 and "I" takes 30. Those
  // behind go down by one each, to 29 and 28.
  EXPECT_THAT(Finish({Make("1", 50), Make("l", 40), Make("7", 30)}, settings),
              ElementsAre(Pair("1", 50), Pair("7", 40), Pair("I", 30), Pair("l", 29), Pair("|", 28)));
  // Scores stop at 0, so the second look-alike doesn't get -1.
  EXPECT_THAT(Finish({Make("I", 1)}, settings), ElementsAre(Pair("I", 1), Pair("l", 0), Pair("|", 0)));
  EXPECT_THAT(Finish({Make("In", 50)}, settings), ElementsAre(Pair("In", 50)));
  // The changes to the settings add up from here on, so the order of these checks matters. With
  // capitals alone, "i" comes back as "I" and no "l" is offered.
  settings.upper_case = true;
  EXPECT_THAT(Finish({Make("i", 50), Make("1", 40)}, settings),
              ElementsAre(Pair("I", 50), Pair("1", 40), Pair("|", 39)));
  const std::string none;
  settings.Restrict(&none, nullptr);
  EXPECT_THAT(Finish({Make("I", 50), Make("T", 40)}, settings), ElementsAre(Pair("I", 50), Pair("T", 40)));
  settings.look_alikes = false;
  EXPECT_THAT(Finish({Make("1", 50)}, settings), ElementsAre(Pair("1", 50)));
}

}  // namespace
}  // namespace recognizer
