// What the side index is worth: against finding children by walking through the image's levels, which has to answer the
// same.
#include <benchmark/benchmark.h>

#include <algorithm>

#include "dictionary/walker.h"

namespace dictionary {
namespace {

// Ten thousand made-up words, and what follows each of the beginnings of some of them.
void NextSymbols(benchmark::State& state) {
  std::vector<DictWord> words;
  unsigned random = 1;
  for (int i = 0; i < 10000; ++i) {
    std::string text;
    for (int k = 0; k < 3 + i % 7; ++k) {
      random = random * 1103515245 + 12345;
      text += (k % 2 ? "aeiouaeiou" : "nrstldmhbc")[(random >> 16) % 10];
    }
    words.push_back({text, i % 4});
  }
  const std::vector<std::byte> image = MakeDictImage(words);
  const auto dict = PzDict::Load(image);
  const Walker walker(image);
  std::vector<fw_buf_type> positions = {{}};
  fw_buf_type symbols[kMaxSymbols], plain[kMaxSymbols];
  for (size_t i = 0; i < positions.size() && positions.size() < 20000; ++i) {
    const int count = dict->GetNextSyms(&positions[i], symbols);
    const bool same =
        count == walker.GetNextSyms(&positions[i], plain) &&
        std::equal(symbols, symbols + count, plain, [](const fw_buf_type& a, const fw_buf_type& b) {
          return a.symbol == b.symbol && a.status == b.status && a.attribute == b.attribute && a.position == b.position;
        });
    if (!same) return state.SkipWithError("the answers differ");
    positions.insert(positions.end(), symbols, symbols + count);
  }
  size_t i = 0;
  for (auto _ : state) {
    i = (i + 997) % positions.size();
    benchmark::DoNotOptimize(state.range(0) ? walker.GetNextSyms(&positions[i], plain)
                                            : dict->GetNextSyms(&positions[i], symbols));
  }
}
BENCHMARK(NextSymbols)->ArgName("plain")->Arg(0)->Arg(1);

}  // namespace
}  // namespace dictionary
