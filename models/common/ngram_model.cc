/*
 * Packs an n-gram model into one block: a header of places and sizes, a table for each length, the
 * links from each table to the next, then the discounts. The n-grams are sorted by their way
 * through the tree, which puts the children of one parent side by side, so a link needs to tell
 * only where they begin.
 */
#include "common/ngram_model.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <stdexcept>

#include "common/bytes_out.h"

namespace support {
namespace {

using Block = std::vector<std::byte>;
// The n-grams of one length by their way through the tree.
using Level = std::map<std::vector<uint32_t>, const Ngram*>;

constexpr uint32_t kLinksPerBlock = 3;  // small, so that small models have several blocks

// The clamp keeps the logarithm within 16 bits, also for 0, whose logarithm is minus infinity. At
// a scale of 1000, 0.5 becomes -693.
int16_t Stored(double number, uint32_t scale) {
  return static_cast<int16_t>(std::lround(std::clamp(std::log(number) * scale, -32768.0, 32767.0)));
}

// The first child of each n-gram, and the end of the last one's. Place 0 of a table is nobody's child.
std::vector<uint32_t> FirstChildren(const Level& parents, bool has_place_0, const Level& children) {
  std::vector<uint32_t> first;
  if (has_place_0) first.push_back(1);
  uint32_t place = 1;
  auto child = children.begin();
  for (const auto& [path, ngram] : parents) {
    first.push_back(place);
    // Both maps are sorted alike, so one pass finds all children. Parents with 2, 0 and 1 children
    // give 1, 3, 3, 4.
    for (; child != children.end() && std::equal(path.begin(), path.end(), child->first.begin()); ++child) ++place;
  }
  if (child != children.end()) throw std::invalid_argument("an n-gram without the shorter one that goes with it");
  first.push_back(place);
  return first;
}

void PutLinks(Block* block, const std::vector<uint32_t>& first) {
  for (size_t i = 0; i < first.size(); ++i) {
    const size_t in_block = i % kLinksPerBlock;
    // A full number begins each group and the links count from it, plus 1: 1, 3, 3, 4 becomes 1
    // with 1, 3, 3, then 4 with 1.
    const uint32_t base = first[i - in_block];
    if (in_block == 0) Put(block, base);
    // Where nothing ends and nothing begins, a link may be 0 as well.
    const bool ends = i != 0 && first[i - 1] != first[i];
    const bool begins = i + 1 < first.size() && first[i] != first[i + 1];
    Put(block, static_cast<uint16_t>(ends || begins ? first[i] - base + 1 : 0));
  }
}

}  // namespace

Block MakeNgramModel(const NgramModel& model) {
  const uint32_t n = model.order;
  std::vector<Level> levels(n + 1);  // from 1 on
  for (const Ngram& ngram : model.ngrams) {
    auto path = ngram.words;
    // The nearest word comes first, but the longest n-grams keep their last word at the end: of
    // three words, a b c becomes b a c, a child of a b, which is b a.
    std::reverse(path.begin(), path.end() - (path.size() == n ? 1 : 0));
    levels.at(path.size())[path] = &ngram;
  }

  std::vector<uint32_t> header(5 * n + 1);
  header[0] = n;
  header[1] = static_cast<uint32_t>(levels[1].size());
  header[2 * n + 1] = model.scale;
  header[5 * n] = static_cast<uint32_t>(model.discounts.at(0).size()) + 1;
  Block block(header.size() * 4);
  for (uint32_t i = 1; i <= n; ++i) {
    header[n + i] = static_cast<uint32_t>(block.size());
    if (i > 1) block.resize(block.size() + (i == n ? 6 : 8));  // place 0
    for (const auto& [path, ngram] : levels[i]) {
      if (i > 1) Put(&block, path.back());
      Put(&block, Stored(ngram->value, model.scale));
      if (i < n) Put(&block, Stored(ngram->weight, model.scale));
    }
  }
  for (uint32_t i = 1; i < n; ++i) {
    header[2 * n + 1 + i] = kLinksPerBlock;
    header[4 * n + i - 1] = static_cast<uint32_t>(block.size());
    PutLinks(&block, FirstChildren(levels[i], i > 1, levels[i + 1]));
  }
  header[5 * n - 1] = static_cast<uint32_t>(block.size());
  for (const auto& row : model.discounts) {
    for (const double discount : row) Put(&block, Stored(discount, model.scale));
  }
  // The header goes in last, since the places in it are known only now.
  std::memcpy(block.data(), header.data(), header.size() * 4);
  return block;
}

}  // namespace support
