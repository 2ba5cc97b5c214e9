// Tells how many Chinese lines are read: chinese_rate [--wrong] MODEL_FOLDER WORD_COUNTS CHARACTER_INK
//
// Words are drawn by how common they are and written with the characters of an ink file, the ends of whose strokes move
// a little. With --wrong, each line whose first text is wrong is printed.

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <map>
#include <random>
#include <sstream>

#include "common/ink_file.h"
#include "common/reader.h"
#include "line_engine/line/blocks.h"

namespace {

using models::InkSample;
using models::InkStroke;

constexpr int kLines = 1000;
// Only the size of the bends depends on it: 0.05 of 900 gives moves with a standard deviation of
// 45 units.
constexpr int kHeight = 900;
constexpr int kAdvance = 1000;

using Characters = std::map<char16_t, std::vector<InkStroke>>;

// Keeps the words whose UTF-16 units are all 0x4E00 or above and have strokes in `characters`.
// Writer::Write relies on this, since it looks characters up with at(), which throws for a missing
// one. A line without a number keeps a count of 0, so its word has no weight in the draw.
std::vector<std::pair<std::u16string, double>> ReadWords(const std::string& path, const Characters& characters) {
  std::ifstream file(path);
  std::vector<std::pair<std::u16string, double>> words;
  for (std::string line; std::getline(file, line);) {
    std::istringstream fields(line);
    std::string word;
    double count = 0;
    fields >> word >> count;
    const std::u16string text = models::ToUtf16(word);
    const bool known =
        std::all_of(text.begin(), text.end(), [&](char16_t c) { return c >= 0x4E00 && characters.count(c) != 0; });
    // all_of is true for an empty text, which an empty line gives, so that case is ruled out
    // apart.
    if (known && !text.empty()) words.emplace_back(text, count);
  }
  return words;
}

// Holds the characters by reference, so the map must outlive it. The generator starts at 1 and
// goes on from stroke to stroke: a character that comes twice is bent in two ways, yet each run of
// the program draws the same moves.
class Writer {
 public:
  explicit Writer(const Characters& characters) : characters_(characters) {}

  // Each character's strokes.
  std::vector<std::vector<InkStroke>> Write(const std::u16string& text) {
    std::vector<std::vector<InkStroke>> ink;
    for (const char16_t c : text) {
      ink.push_back(characters_.at(c));
      // The size counts the character just added, so the first is moved right by 1000 and the
      // second by 2000. What is bent is a copy; the strokes in the map stay as they were.
      for (InkStroke& stroke : ink.back()) Bend(&stroke, kAdvance * static_cast<int>(ink.size()));
    }
    return ink;
  }

 private:
  void Bend(InkStroke* stroke, int left) {
    std::normal_distribution<double> move(0, 0.05 * kHeight);
    const double x0 = move(random_), y0 = move(random_), x1 = move(random_), y1 = move(random_);
    // The ends move by (x0, y0) and (x1, y1), points between them by a mix: of 5 points the third
    // has part 2 / 4 and gets half of each. The least value of 1 keeps a stroke of one point from
    // dividing by 0; it moves with its start.
    const double last = std::max<double>(1, static_cast<double>(stroke->size()) - 1);
    for (size_t i = 0; i < stroke->size(); ++i) {
      const double part = static_cast<double>(i) / last;
      (*stroke)[i].x += left + static_cast<int>(x0 + part * (x1 - x0));
      (*stroke)[i].y += 200 + static_cast<int>(y0 + part * (y1 - y0));
    }
  }

  const Characters& characters_;
  std::mt19937 random_{1};
};

// How many characters are runs of whole blocks that may be one character.
int CountRuns(const std::vector<std::vector<InkStroke>>& characters) {
  constexpr int kScale = 5;
  std::vector<line_engine::InkPoint> ink;
  std::vector<int> ends;
  int strokes = 0;
  for (const auto& character : characters) {
    for (const InkStroke& stroke : character) {
      for (const auto& [x, y] : stroke) {
        ink.push_back({static_cast<uint16_t>(x / kScale), static_cast<uint16_t>(y / kScale)});
      }
      ink.push_back(line_engine::kStrokeEnd);
    }
    // Strokes counted up to the end of each character: characters of 3 and 5 strokes give 3 and 8,
    // so the second has strokes 3 to 7.
    ends.push_back(strokes += static_cast<int>(character.size()));
  }
  ink.push_back(line_engine::kInkEnd);
  line_engine::Blocks blocks;
  blocks.Clear();
  (void)blocks.Segment(ink.data(), strokes);
  int count = 0;
  int start = 0;
  for (const int end : ends) {
    // Looks for the block that begins at the character's first stroke and the one that ends at its
    // last. Each search stops at the first block that reaches that far, or at the last block, and
    // `whole` then tells whether both edges fit exactly.
    int first = 0;
    int last = 0;
    while (first + 1 < blocks.size() && blocks[first].first_stroke < start) ++first;
    while (last + 1 < blocks.size() && blocks[last].last_stroke < end - 1) ++last;
    const bool whole = blocks[first].first_stroke == start && blocks[last].last_stroke == end - 1;
    // A run has at most kMaxRun blocks. A character in a single block needs no question about
    // splits.
    count += whole && last - first < line_engine::kMaxRun && (first == last || !blocks.IsSplit(first, last));
    start = end;
  }
  return count;
}

}  // namespace

int main(int argc, char** argv) {
  const bool show_wrong = models::TakeWrongFlag(&argc, &argv);
  std::vector<InkSample> samples;
  if (argc != 4 || !models::ReadInk(argv[3], &samples)) {
    std::fprintf(stderr, "usage: chinese_rate [--wrong] MODEL_FOLDER WORD_COUNTS CHARACTER_INK\n");
    return 2;
  }
  Characters characters;
  // emplace leaves an entry that is there, so of several samples of a character the first is used.
  for (const InkSample& sample : samples) characters.emplace(sample.text[0], sample.strokes);
  const auto words = ReadWords(argv[2], characters);
  std::vector<double> counts;
  for (const auto& word : words) counts.push_back(word.second);
  // Without words the draw below would still give an index, and there would be nothing behind it.
  if (counts.empty()) return 1;
  std::discrete_distribution<size_t> draw(counts.begin(), counts.end());

  constexpr int kChinese = 103;
  models::Reader reader(argv[1], kChinese, 0, SCRB_MULTI_CHARACTER);
  Writer writer(characters);
  std::mt19937 random(1);
  // A word that would go past `length` is dropped and another drawn, so the text gets exactly that
  // length: with 3 of 4 characters filled, it draws on until a word of one character comes.
  const auto compose = [&](size_t length) {
    std::u16string text;
    while (text.size() < length) {
      const std::u16string& word = words[draw(random)].first;
      if (text.size() + word.size() <= length) text += word;
    }
    return text;
  };
  // The strokes are joined into one row, so the reader isn't told where characters begin.
  const auto read = [&](const std::vector<std::vector<InkStroke>>& ink) {
    std::vector<InkStroke> strokes;
    for (const auto& character : ink) strokes.insert(strokes.end(), character.begin(), character.end());
    return reader.Read(strokes);
  };
  const auto show = [&](const std::u16string& text, const models::Lines& lines) {
    if (!show_wrong) return;
    std::printf("  %s: %s\n", models::ToUtf8(text).c_str(), models::OnOneLine(models::TextOf(lines)).c_str());
  };

  int first = 0;
  int among10 = 0;
  int runs = 0;
  size_t all = 0;
  for (int i = 0; i < kLines; ++i) {
    // Two to six characters.
    const std::u16string text = compose(2 + random() % 5);
    const auto ink = writer.Write(text);
    all += text.size();
    runs += CountRuns(ink);
    const models::Lines lines = read(ink);
    const bool right = models::IsAmongFirst(1, text, lines);
    first += right;
    among10 += models::IsAmongFirst(10, text, lines);
    if (!right) show(text, lines);
  }
  // Printed before the long lines are read, so that their time doesn't count in the milliseconds a
  // line.
  std::printf(
      "%d lines, %.1f %% first, %.1f %% among ten; %.1f %% of the characters are runs of blocks; %.1f ms a line\n",
      kLines, 100.0 * first / kLines, 100.0 * among10 / kLines, 100.0 * runs / static_cast<double>(all),
      std::chrono::duration<double, std::milli>(reader.time()).count() / kLines);

  // Longer than what the engine takes at a time. Wrong characters may be there, but none may be missing.
  constexpr int kLongLines = 50;
  int whole = 0;
  for (int i = 0; i < kLongLines; ++i) {
    const std::u16string text = compose(20);
    const models::Lines lines = read(writer.Write(text));
    const std::u16string found = models::TextOf(lines);
    // Compares the length and the last character, so a wrong one in the middle is allowed. The
    // length is tested first, which also keeps substr from an empty reading.
    const bool is_whole = found.size() >= text.size() && found.substr(found.size() - 1) == text.substr(text.size() - 1);
    whole += is_whole;
    if (found != text) show(text, lines);
  }
  std::printf("%d of %d lines of 20 characters came back to their end\n", whole, kLongLines);
  return 0;
}
