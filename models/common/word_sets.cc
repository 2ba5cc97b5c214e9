#include "common/word_sets.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "common/bytes_out.h"
#include "mphl/hash.h"

// The perfect hash: every word is an edge between three vertices, one per hash value. If edges can be taken away one
// after the other, each with a vertex that no remaining edge touches, then that vertex can be the word's own place.
// Going back in reverse order, each place gets the value that makes the sum of the edge's three values point to it. A
// seed that gives no such order is followed by the next one.

namespace support {
namespace {

constexpr uint32_t kFree = 3;  // the value of a vertex without a word; counts as 0 in sums
constexpr uint32_t kRankShift = 4;

using Edge = std::array<uint32_t, 3>;

class PerfectHash {
 public:
  PerfectHash(const std::vector<const Word*>& words, uint32_t range, uint32_t seed) : vertices_(size_t{range} * 3) {
    edges_.reserve(words.size());
    for (const Word* word : words) {
      const auto hash = kavrin::mphl::HashWord(word->text, seed);
      edges_.push_back({hash.a % range, hash.b % range + range, hash.c % range + 2 * range});
    }
  }

  // False when the seed is of no use.
  bool Build() {
    for (uint32_t i = 0; i < edges_.size(); ++i) Toggle(i, 1);
    std::vector<uint32_t> order;  // of the edges that were taken away
    std::vector<uint32_t> own;    // the vertex of each
    order.reserve(edges_.size());
    own.reserve(edges_.size());
    for (uint32_t start = 0; start < vertices_.size(); ++start) TakeAway(start, &order, &own);
    if (order.size() != edges_.size()) return false;
    for (size_t i = order.size(); i-- != 0;) {
      const Edge& edge = edges_[order[i]];
      uint32_t sum = 0;
      uint32_t place = 0;
      for (uint32_t k = 0; k < 3; ++k) {
        sum += vertices_[edge[k]].value;
        if (edge[k] == own[i]) place = k;
      }
      vertices_[own[i]].value = (place + 9 - sum) % 3;
      vertices_[own[i]].word = order[i];
    }
    return true;
  }

  struct Vertex {
    uint32_t degree = 0;  // edges left
    uint32_t edges = 0;   // their numbers, combined by exclusive or: with one edge left, its number
    uint32_t value = kFree;
    uint32_t word = 0;  // the one that stands here, unless free
  };
  const std::vector<Vertex>& vertices() const { return vertices_; }

 private:
  void Toggle(uint32_t edge, uint32_t degree_change) {
    for (const uint32_t vertex : edges_[edge]) {
      vertices_[vertex].degree += degree_change;
      vertices_[vertex].edges ^= edge;
    }
  }

  // Follows the edges that come free, from a vertex with a single edge on.
  void TakeAway(uint32_t start, std::vector<uint32_t>* order, std::vector<uint32_t>* own) {
    pending_.assign(1, start);
    while (!pending_.empty()) {
      const uint32_t vertex = pending_.back();
      pending_.pop_back();
      if (vertices_[vertex].degree != 1) continue;
      const uint32_t edge = vertices_[vertex].edges;
      Toggle(edge, static_cast<uint32_t>(-1));
      order->push_back(edge);
      own->push_back(vertex);
      for (const uint32_t neighbour : edges_[edge]) pending_.push_back(neighbour);
    }
  }

  std::vector<Edge> edges_;
  std::vector<Vertex> vertices_;
  std::vector<uint32_t> pending_;
};

std::vector<std::byte> HashBlock(const std::vector<const Word*>& words, const PerfectHash& hash, uint32_t range,
                                 uint32_t seed) {
  std::vector<uint32_t> ranks;
  std::vector<uint8_t> values((hash.vertices().size() + 3) / 4);
  std::vector<std::byte> entries;
  entries.reserve(words.size() * 8);
  uint32_t rank = 0;
  for (uint32_t i = 0; i < hash.vertices().size(); ++i) {
    if (i % (1u << kRankShift) == 0) ranks.push_back(rank);
    const auto& vertex = hash.vertices()[i];
    values[i / 4] |= static_cast<uint8_t>(vertex.value << i % 4 * 2);
    if (vertex.value == kFree) continue;
    const Word& word = *words[vertex.word];
    Put(&entries, word.value);
    Put(&entries, kavrin::mphl::CheckWord(word.text));
    ++rank;
  }

  // Entries first behind the head, then ranks: everything stands aligned.
  constexpr uint32_t kHeadSize = 48;
  const auto ranks_at = static_cast<uint32_t>(kHeadSize + entries.size());
  const auto values_at = static_cast<uint32_t>(ranks_at + ranks.size() * 4);
  std::vector<std::byte> block;
  block.reserve(values_at + values.size());
  for (const uint32_t field : {0u, 0u, static_cast<uint32_t>(words.size()), 0u, range, seed, 0u, kRankShift, ranks_at,
                               values_at, kHeadSize, 0u}) {
    Put(&block, field);
  }
  block.insert(block.end(), entries.begin(), entries.end());
  for (const uint32_t r : ranks) Put(&block, r);
  const auto* bytes = reinterpret_cast<const std::byte*>(values.data());
  block.insert(block.end(), bytes, bytes + values.size());
  return block;
}

}  // namespace

std::vector<std::byte> MakeWordHash(std::span<const Word> words) {
  std::vector<const Word*> unique;
  unique.reserve(words.size());
  for (const Word& word : words) unique.push_back(&word);
  std::stable_sort(unique.begin(), unique.end(), [](const Word* a, const Word* b) { return a->text < b->text; });
  const auto same = [](const Word* a, const Word* b) { return a->text == b->text; };
  unique.erase(std::unique(unique.begin(), unique.end(), same), unique.end());

  // From 1.23 vertices a word on, almost every seed serves a big set; small ones may need another try or more room.
  auto range = static_cast<uint32_t>(unique.size() * 123 / 300 + 1);
  for (uint32_t seed = 1;; ++seed) {
    PerfectHash hash(unique, range, seed);
    if (hash.Build()) return HashBlock(unique, hash, range, seed);
    if (seed % 10 == 0) range += range / 20 + 1;
  }
}

std::vector<std::byte> MakeWordTree(std::vector<std::u16string> words) {
  struct Node {
    uint32_t unit;  // 16 bits and 16 unused ones
    uint32_t jump = 0x7fffffff;
  };
  std::sort(words.begin(), words.end());
  words.erase(std::unique(words.begin(), words.end()), words.end());

  std::vector<Node> nodes;
  std::vector<uint32_t> path;  // of the last word: its nodes, that of its end included
  std::u16string_view last;
  for (const std::u16string& word : words) {
    if (!path.empty()) {
      // Where the words part, the new one's node is the next sibling.
      const size_t common = std::mismatch(word.begin(), word.end(), last.begin(), last.end()).first - word.begin();
      nodes[path[common]].jump = static_cast<uint32_t>(nodes.size()) - path[common];
      path.resize(common);
    }
    for (size_t i = path.size(); i <= word.size(); ++i) {
      path.push_back(static_cast<uint32_t>(nodes.size()));
      nodes.push_back({i < word.size() ? word[i] : 0u});
    }
    last = word;
  }

  constexpr uint32_t kHeadSize = 32;
  std::vector<std::byte> block(20);
  Put(&block, kHeadSize);
  Put(&block, static_cast<uint32_t>(nodes.size()));
  block.resize(kHeadSize);
  const auto* bytes = reinterpret_cast<const std::byte*>(nodes.data());
  block.insert(block.end(), bytes, bytes + nodes.size() * sizeof(Node));
  return block;
}

}  // namespace support
