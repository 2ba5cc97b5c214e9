// What the side index is worth: against finding children by walking through the image's levels, which has to answer the
// same.
#include <benchmark/benchmark.h>

#include <algorithm>

#include "dictionary/pzdict.h"

namespace dictionary {
namespace {

class Walker {
 public:
  explicit Walker(const std::vector<std::byte>& image) : image_(reinterpret_cast<const uint8_t*>(image.data()) + 16) {}

  int GetNextSyms(const fw_buf_type& position, fw_buf_type* out) const {
    const int level = static_cast<int>(position.position >> 24);
    const uint8_t* at = LevelOf(level);
    uint32_t child = 0;
    for (uint32_t i = position.position >> 8 & 0xFFFF; i > 0; --i) child += Read(&at).count;
    const Vertex parent = Read(&at);
    if (parent.count == 0) return 0;
    at = LevelOf(level + 1);
    for (uint32_t i = 0; i < child; ++i) Read(&at);
    for (int i = 0; i < parent.count; ++i, ++child) {
      const Vertex v = Read(&at);
      const auto letter = static_cast<uint8_t>(parent.single ? parent.single : parent.letters[i]);
      out[i] = {letter, v.status, v.attribute, 0, static_cast<uint32_t>(level + 1) << 24 | child << 8};
    }
    return parent.count;
  }

 private:
  struct Vertex {
    int count;
    uint8_t status;
    uint8_t attribute;
    uint8_t single;
    const uint8_t* letters;
  };

  const uint8_t* LevelOf(int level) const {
    const uint8_t* entry = image_ + level * 8;
    return image_ + (entry[0] | entry[1] << 8 | entry[2] << 16 | entry[3] << 24);
  }
  static Vertex Read(const uint8_t** at) {
    const uint8_t head = *(*at)++;
    if (head > 0x84) return {1, kInner, 0, static_cast<uint8_t>(head & 0x7F), nullptr};
    if (head > 0x80) return {0, kLastWord, static_cast<uint8_t>(head - 0x81), 0, nullptr};
    const int count = head & 8 ? head & 7 : (head & 7) << 8 | *(*at)++;
    const uint8_t* letters = *at;
    *at += count;
    if (head & 0x40) return {count, kWord, static_cast<uint8_t>(head >> 4 & 3), 0, letters};
    return {count, kInner, 0, 0, letters};
  }

  const uint8_t* image_;
};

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
        count == walker.GetNextSyms(positions[i], plain) &&
        std::equal(symbols, symbols + count, plain, [](const fw_buf_type& a, const fw_buf_type& b) {
          return a.symbol == b.symbol && a.status == b.status && a.attribute == b.attribute && a.position == b.position;
        });
    if (!same) return state.SkipWithError("the answers differ");
    positions.insert(positions.end(), symbols, symbols + count);
  }
  size_t i = 0;
  for (auto _ : state) {
    i = (i + 997) % positions.size();
    benchmark::DoNotOptimize(state.range(0) ? walker.GetNextSyms(positions[i], plain)
                                            : dict->GetNextSyms(&positions[i], symbols));
  }
}
BENCHMARK(NextSymbols)->ArgName("plain")->Arg(0)->Arg(1);

}  // namespace
}  // namespace dictionary
