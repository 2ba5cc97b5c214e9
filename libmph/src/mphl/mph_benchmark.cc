/*
 * Times look-ups in three containers filled from one cached word list, and the building of
 * word-set and word-tree blocks from longer lists. Each look-up benchmark fills its container and
 * hands Run its size in bytes and a way to search it; Run puts the same shuffled queries to each
 * and checks the number of hits. The standard containers are sized by the growth of the heap, so
 * nothing else may allocate between the two readings.
 */
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <algorithm>
#include <fstream>
#include <random>
#include <string>
#include <unordered_map>
#include <vector>

#include "common/word_sets.h"
#include "mphl/mph.h"

// The word set against what the standard library offers for the same 100,000 words: look-ups a second and bytes a word.

namespace kavrin::mphl {
namespace {

constexpr size_t kWords = 100000;

// English words from the system's list, evenly spread over it; without a list, words of random syllables.
std::vector<support::Word> MakeWords(size_t count) {
  std::vector<support::Word> words;
  std::ifstream file("/usr/share/dict/american-english-huge");
  for (std::string line; std::getline(file, line);) {
    // In ASCII each byte is one UTF-16 unit, so such a line can be copied byte by byte.
    if (std::all_of(line.begin(), line.end(), [](unsigned char c) { return c < 0x80; })) {
      words.push_back({{line.begin(), line.end()}});
    }
  }
  std::mt19937 random(1);
  // Also taken when the list is too short; its words then stay and get syllables appended. For
  // 100,000 words 125,000 are made, as a reserve for duplicates.
  if (words.size() < count) {
    words.resize(count + count / 4);  // some come out twice
    for (auto& word : words) {
      for (auto syllables = 3 + random() % 3; syllables != 0; --syllables) {
        word.text += u"bcdfglmnprstvz"[random() % 14];
        word.text += u"aeiou"[random() % 5];
      }
    }
    // std::unique drops only equal neighbours, so the words must be sorted first.
    std::sort(words.begin(), words.end(), [](const auto& a, const auto& b) { return a.text < b.text; });
    words.erase(std::unique(words.begin(), words.end(), [](const auto& a, const auto& b) { return a.text == b.text; }),
                words.end());
  }
  for (size_t i = 0; i < std::min(count, words.size()); ++i) {
    // Thins the list in place. With at least count words the source never lies before i, so no
    // word is overwritten before it is read: taking 100,000 of 250,000, place 3 gets word 7.
    words[i] = words[i * words.size() / count];
    words[i].value = static_cast<int32_t>(i);
  }
  words.resize(std::min(count, words.size()));
  return words;
}

const std::vector<support::Word>& Words() {
  static const auto words = MakeWords(kWords);
  return words;
}

// The words in random order, every second one misspelt.
std::vector<std::u16string> Queries() {
  std::vector<std::u16string> queries;
  for (const auto& word : Words()) queries.push_back(word.text);
  std::shuffle(queries.begin(), queries.end(), std::mt19937(2));
  for (size_t i = 0; i < queries.size(); i += 2) queries[i].back() = u'#';
  return queries;
}

// Large allocations are mapped outside the heap's arenas and counted in hblkhd alone, so both
// figures are needed.
size_t HeapInUse() {
  const auto info = mallinfo2();
  return info.uordblks + info.hblkhd;
}

// find(word) answers whether the word is there.
template <typename Find>
void Run(benchmark::State& state, size_t bytes, Find find) {
  const auto queries = Queries();
  size_t found = 0;
  for (auto _ : state) {
    found = 0;
    for (const auto& query : queries) found += find(query);
  }
  // Queries 0, 2, 4 and so on are misspelt, so half the number, rounded down, must be found: two
  // of five.
  if (found != queries.size() / 2) state.SkipWithError("wrong answers");
  state.SetItemsProcessed(static_cast<int64_t>(state.iterations() * queries.size()));
  state.counters["bytes_per_word"] = static_cast<double>(bytes) / static_cast<double>(Words().size());
}

void BM_WordSet(benchmark::State& state) {
  const auto block = support::MakeWordHash(Words());
  Mphl set;
  set.Attach(block.data(), block.size());
  Run(state, block.size(), [&](const auto& query) { return set.Find(query) != Mphl::kAbsent; });
}
BENCHMARK(BM_WordSet)->Unit(benchmark::kMillisecond);

void BM_UnorderedMap(benchmark::State& state) {
  (void)Words();
  // The shared list has to exist by now, or its memory would count as the map's.
  const size_t before = HeapInUse();
  std::unordered_map<std::u16string, int32_t> map;
  for (const auto& word : Words()) map.emplace(word.text, word.value);
  const size_t bytes = HeapInUse() - before;
  Run(state, bytes, [&](const auto& query) { return map.find(query) != map.end(); });
}
BENCHMARK(BM_UnorderedMap)->Unit(benchmark::kMillisecond);

void BM_SortedArray(benchmark::State& state) {
  (void)Words();
  const size_t before = HeapInUse();
  std::vector<std::pair<std::u16string, int32_t>> array;
  // Without this, spare room from growing would count in the bytes.
  array.reserve(Words().size());
  for (const auto& word : Words()) array.emplace_back(word.text, word.value);
  const size_t bytes = HeapInUse() - before;
  std::sort(array.begin(), array.end());
  Run(state, bytes, [&](const auto& query) {
    const auto at = std::lower_bound(array.begin(), array.end(), query,
                                     [](const auto& entry, const auto& text) { return entry.first < text; });
    // The first entry not below the query may be another word.
    return at != array.end() && at->first == query;
  });
}
BENCHMARK(BM_SortedArray)->Unit(benchmark::kMillisecond);

void BM_MakeWordHash(benchmark::State& state) {
  const auto words = MakeWords(static_cast<size_t>(state.range(0)));
  // The list is made before the timing starts. DoNotOptimize keeps the compiler from dropping a
  // block that nobody reads.
  for (auto _ : state) benchmark::DoNotOptimize(support::MakeWordHash(words));
}
BENCHMARK(BM_MakeWordHash)->Arg(500000)->Unit(benchmark::kMillisecond);

void BM_MakeWordTree(benchmark::State& state) {
  std::vector<std::u16string> words;
  for (const auto& word : MakeWords(static_cast<size_t>(state.range(0)))) words.push_back(word.text);
  for (auto _ : state) benchmark::DoNotOptimize(support::MakeWordTree(words));
}
BENCHMARK(BM_MakeWordTree)->Arg(500000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kavrin::mphl
