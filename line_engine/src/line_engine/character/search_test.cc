/*
 * Compares Search with a plain search over the same random characters: with nothing dropped early,
 * in little room and through clusters. SearchTest builds the characters, Open turns them into an
 * image and opens it, QueryOf measures a character's own ink, and Find searches for the result. A
 * test has to fill in the model's fields before Open, and calls it again after a change.
 */
#include "line_engine/character/search.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "support/line_model.h"

namespace line_engine {
namespace {

using support::LineModel;

// Many random characters, and a search among them.
class SearchTest : public testing::Test {
 protected:
  static constexpr int kCharacters = 300;

  // The seed is fixed, so each run sees the same ink. Strokes end after points 0, 3, 6 and 7, so
  // the first is a single point. Class 9 gets the code of class 8, 19 that of 18, and so on.
  SearchTest() {
    std::mt19937 random(3);
    for (int i = 0; i < kCharacters; i++) {
      for (int points = 0; points < 8; points++) {
        m_inks[i] += std::to_string(random() % 500) + ',' + std::to_string(random() % 500) + (points % 3 ? " " : "|");
      }
      m_inks[i] += '|';
      // Two classes of a code now and then.
      m_model.characters.push_back({static_cast<char16_t>(0x4E00 + i - (i % 10 == 9)), m_inks[i]});
    }
  }

  void Open(size_t entries) {
    m_image = m_model.Image();
    m_work.resize(entries);
    ASSERT_TRUE(CharacterModel::Open(kChinese, m_image.data(), m_image.size(), 8192, &m_opened));
    m_request.model = &m_opened;
    m_request.range = 1;
    m_request.work = m_work;
  }

  Query QueryOf(int character) const {
    std::vector<uint8_t> features(kMaxFeatures);
    MeasureFeatures(kChinese, 5, support::EngineInk(m_inks[character]).data(), features.data());
    Query query;
    Project(m_opened, features.data(), &query);
    return query;
  }

  std::vector<Candidate> Find(const Query& query) {
    std::vector<Candidate> found(kMaxCandidates);
    found.resize(Search(m_request, query, found.data()));
    return found;
  }

  // Every class measured fully.
  std::vector<Candidate> FindPlainly(const Query& query) const {
    // The reference for Search: squared differences in all dimensions, cut to 16 bits as there,
    // then the nearest ten with different codes.
    std::vector<Candidate> all;
    for (int c = 0; c < kCharacters; c++) {
      uint32_t distance = 0;
      for (int d = 0; d < LineModel::kDimensions; d++) {
        // Row d holds dimension d of all templates.
        const int difference = m_opened.templates[d * kCharacters + c] - query.values[d];
        distance += difference * difference;
      }
      all.push_back({static_cast<uint32_t>(c), std::min<uint32_t>(distance, 0xFFFF)});
    }
    std::sort(all.begin(), all.end());
    std::vector<Candidate> found;
    for (const Candidate& c : all) {
      const auto code_of = [&](const Candidate& other) { return m_opened.class_codes[static_cast<int>(other.code)]; };
      const auto same = [&](const Candidate& other) { return code_of(other) == code_of(c); };
      if (found.size() < 10 && std::none_of(found.begin(), found.end(), same)) found.push_back(c);
    }
    return found;
  }

  std::string m_inks[kCharacters];
  LineModel m_model;
  std::vector<std::byte> m_image;
  std::vector<Candidate> m_work;
  CharacterModel m_opened{};
  CharacterRequest m_request;
};

TEST_F(SearchTest, FindsWhatAFullSearchDoes) {
  // With room for all 300 classes at each stage, both searches must agree entirely.
  for (int i = 0; i < 20; i++) m_model.fields[690 + 2 * i] = kCharacters;
  Open(1024);
  for (int c = 0; c < kCharacters; c += 7) {
    const Query query = QueryOf(c);
    ASSERT_EQ(Find(query), FindPlainly(query)) << c;
  }
}

TEST_F(SearchTest, FindsTheBestInLittleRoom) {
  // The list fills up several times, and few stay after each stage.
  for (const auto encoding : {LineModel::kBytes, LineModel::kNibbles}) {
    m_model.encoding = encoding;
    // Each group of four fields becomes 30, 25, 20 and 4.
    for (int i = 0; i < 20; i++) m_model.fields[690 + 2 * i] = i % 4 == 3 ? 4 : 30 - 5 * (i % 4);
    // The list is halved whenever it reaches 100 entries, so 300 classes fill it five times.
    Open(100);
    // A class whose number is a multiple of 10 shares its code with no other, so the top must be
    // the class itself.
    for (int c = 0; c < kCharacters; c += 10) ASSERT_EQ(Find(QueryOf(c)).at(0).code, c);
  }
}

TEST_F(SearchTest, FindsThroughClusters) {
  constexpr int kSize = 20, kClusters = kCharacters / kSize;
  m_model.fields = {{132, 1}, {658, 1}, {666, 0}};
  for (int i = 0; i < 4; i++) m_model.fields[738 + 2 * i] = 2;
  m_model.sections[15] = m_model.sections[16] = LineModel::Bytes<uint32_t>({0xFFFFFFFF});
  m_model.sections[17] = m_model.sections[19] = LineModel::Bytes<uint32_t>({0});
  m_model.sections[18] = LineModel::Bytes<uint32_t>({kClusters});
  m_model.sections[20] = LineModel::Bytes<uint32_t>({kCharacters});
  m_model.sections[28] = std::vector<uint8_t>(kClusters, kSize);
  auto &starts = m_model.sections[27], &centers = m_model.sections[29];
  starts.resize(4 * kClusters);
  centers.resize(16 * kClusters);
  for (int i = 0; i < kClusters; i++) {
    const int start = i * kSize;
    std::memcpy(&starts[4 * i], &start, 4);
  }
  // The centres are copied from the templates, which exist only after a first opening. The second
  // one builds the image anew with the centres in it.
  Open(1024);
  // The first of each cluster is its centre.
  for (int i = 0; i < kClusters; i++) {
    for (int d = 0; d < 16; d++) centers[16 * i + d] = m_opened.templates[d * kCharacters + i * kSize];
  }
  Open(1024);
  for (int i = 0; i < kClusters; i++) {
    const std::vector<Candidate> found = Find(QueryOf(i * kSize));
    ASSERT_FALSE(found.empty());
    // The query equals both the centre of the cluster and the template of its first class, so the
    // distance is 0.
    EXPECT_EQ(found[0], (Candidate{static_cast<uint32_t>(i * kSize), 0}));
    for (const Candidate& c : found) EXPECT_LE(c.code, kCharacters);
  }
}

}  // namespace
}  // namespace line_engine
