/*
 * Tests the candidate lists by writing them as pairs of a letter and a distance and comparing what
 * is read back from a result or from the engine's shared best-model list, which tests that insert
 * into it clear first.
 */
#include "common/candidates.h"

#include <gmock/gmock.h>

#include "common/state.h"

namespace umber {
namespace {

using List = std::vector<std::pair<char, int>>;

tagKAVRESULT Make(const List& list) {
  tagKAVRESULT result;
  result.Clear();
  for (const auto& [code, distance] : list) {
    result.udCandList[result.nCand++] = {static_cast<char16_t>(code), 0, distance, {}};
  }
  return result;
}

List Read(const tagKAVRESULT& result) {
  List list;
  for (int i = 0; i < result.nCand; ++i) {
    list.emplace_back(static_cast<char>(result.udCandList[i].unCode), result.udCandList[i].nDist);
  }
  // Reading also checks that the places behind the last candidate were emptied.
  for (int i = result.nCand; i < kMaxCandidates; ++i) {
    EXPECT_EQ(result.udCandList[i].unCode, kNoCode) << i;
    EXPECT_EQ(result.udCandList[i].nDist, kNoMatch) << i;
  }
  return list;
}

List ReadBuffer() {
  List list;
  // The best-model list has no count; its first kNoCode ends it.
  for (int i = 0; i < kMaxCandidates && engine._ucMinModels[i] != kNoCode; ++i) {
    list.emplace_back(static_cast<char>(engine._ucMinModels[i]), engine._unMinDist[i]);
  }
  return list;
}

TEST(Candidates, NearestTemplates) {
  ClearBuffer();
  for (const auto& [code, distance] : List{{'a', 50}, {'b', 30}, {'c', 50}, {'a', 60}, {'c', 20}, {'d', 5000}}) {
    InsertCandidateToBuffer(distance, static_cast<char16_t>(code), 0);
  }
  // The a at 60 loses to the a at 50, c moves up when it returns at 20, and d is too far to enter.
  EXPECT_EQ(ReadBuffer(), (List{{'c', 20}, {'b', 30}, {'a', 50}}));
  for (int i = 0; i < 25; ++i) InsertCandidateToBuffer(100 - i, static_cast<char16_t>('A' + i), 0);
  EXPECT_EQ(ReadBuffer().size(), 20u);
  EXPECT_EQ(ReadBuffer().back(), (std::pair{'I', 92}));
}

TEST(Candidates, ListOperations) {
  tagKAVRESULT result = Make({{'A', 100}, {'B', 200}});
  mergeKavResult(result, Make({{'B', 150}, {'C', 300}}));
  EXPECT_EQ(Read(result), (List{{'A', 100}, {'B', 150}, {'C', 300}}));
  EXPECT_EQ(ReadBuffer(), Read(result));

  MakeFirstCand(result, 'C', 5);
  EXPECT_EQ(Read(result), (List{{'C', 100}, {'A', 150}, {'B', 300}}));
  MakeFirstCand(result, 'D', 4);
  EXPECT_EQ(Read(result), (List{{'D', 100}, {'C', 150}, {'A', 300}, {'B', 350}}));
  MakeFirstCand(result, 'E', 4);
  EXPECT_EQ(Read(result), (List{{'E', 100}, {'D', 150}, {'C', 300}, {'A', 350}}));

  kavAddResScore(result, 4800);
  // 300 and 350 rise beyond kNoMatch and drop out.
  EXPECT_EQ(Read(result), (List{{'E', 4900}, {'D', 4950}}));
  kavAddResScore(result, -4920);
  EXPECT_EQ(Read(result), (List{{'E', 0}, {'D', 30}}));

  result = Make({{'a', 1}, {'a', 2}, {'b', 3}, {'a', 4}, {'c', 5}, {'b', 6}});
  RemoveDupCands(result);
  EXPECT_EQ(Read(result), (List{{'a', 1}, {'b', 3}, {'c', 5}}));
}

TEST(Candidates, Texts) {
  tagKAVRESULT line[] = {Make({{'l', 10}, {'L', 20}, {'I', 30}}), Make({{'o', 10}, {'O', 11}, {'a', 25}}), Make({}),
                         Make({{'w', 5}, {'v', 95}, {'u', 99}})};
  MakeTexts(line, 4, 5);
  std::vector<std::string> texts(5);
  for (const tagKAVRESULT& character : line) {
    for (int i = 0; i < character.nCand; ++i) texts[i] += static_cast<char>(character.udCandList[i].unCode);
  }
  // The losses are L 10, a 15, I 20, v 90 and u 94, of which the first four fit. O would lose only
  // 1, but it differs from o just by case and isn't the first letter.
  EXPECT_THAT(texts, testing::ElementsAre("low", "Low", "law", "Iow", "lov"));
  MakeTexts(line, 4, 1);
  EXPECT_EQ(Read(line[0]), (List{{'l', 10}}));
}

TEST(Candidates, LettersOfTheLanguages) {
  tagKAVRC rc{};
  rc.nRecogMode = kLowerMode;  // no accents without a language
  ClearBuffer();
  InsertCandidateToBuffer(10, u'é', 0);
  InsertCandidateToBuffer(20, 'e', 0);
  InsertCandidateToBuffer(30, u'è', 0);
  InsertCandidateToBuffer(40, 'c', 0);
  EuroCharFilteringByLang(rc);
  // Without a language no substitute for é is looked for, so e moves up with its own distance.
  EXPECT_EQ(ReadBuffer(), (List{{'e', 20}, {'c', 40}}));
}

}  // namespace
}  // namespace umber
