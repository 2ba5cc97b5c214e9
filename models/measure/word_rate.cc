// Recognises words and texts of two lines, written with the letters of ink files, and prints a line per file:
//
//   word_rate [--wrong] [--language ID] MODEL_FOLDER WORD_LIST PATTERN_INK INK_FILE...
//
// A text has the letters of one writer, set on a line as the pattern's letters are. With --wrong, each text whose first
// answer is wrong gets a line of its own. ID is a language id of the C interface; else the letters tell the script.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <string>

#include "common/compose.h"
#include "common/reader.h"

namespace {

using models::InkSample;
using Texts = std::vector<std::u16string>;

constexpr size_t kTextsPerWriter = 200;
constexpr size_t kShortest = 3;
constexpr size_t kLongest = 10;
constexpr int kMultiLine = 0x20;

// One writer's letters and what to write with them.
struct Hand {
  std::string writer;
  models::Composer pen;
  Texts words;
};

Texts ReadWords(const char* path) {
  Texts words;
  std::ifstream file(path);
  for (std::string line; std::getline(file, line);) {
    std::u16string word = models::ToUtf16(line);
    if (word.size() >= kShortest && word.size() <= kLongest) words.push_back(std::move(word));
  }
  return words;
}

// Words that the pen can write, spread evenly over the list.
Texts ChooseWords(const Texts& words, const models::Composer& pen) {
  Texts writable;
  std::copy_if(words.begin(), words.end(), std::back_inserter(writable),
               [&](const std::u16string& word) { return pen.CanWrite(word); });
  const size_t count = std::min(kTextsPerWriter, writable.size());
  Texts chosen;
  for (size_t i = 0; i < count; ++i) chosen.push_back(writable[i * writable.size() / count]);
  return chosen;
}

std::vector<Hand> MakeHands(const std::vector<InkSample>& samples, const std::vector<InkSample>& pattern,
                            const Texts& words) {
  std::map<std::string, std::vector<InkSample>> writers;
  for (const InkSample& sample : samples) writers[sample.writer].push_back(sample);
  std::vector<Hand> hands;
  for (const auto& [writer, letters] : writers) {
    models::Composer pen(letters, pattern);
    Texts chosen = ChooseWords(words, pen);
    hands.push_back({writer, std::move(pen), std::move(chosen)});
  }
  return hands;
}

// Each word, or texts of two lines with two words each.
Texts MakeTexts(const Texts& words, bool two_lines) {
  if (!two_lines) return words;
  Texts texts;
  for (size_t i = 0; i < words.size(); ++i) {
    const auto word = [&](size_t n) { return words[(i + n * words.size() / 4) % words.size()]; };
    texts.push_back(word(0) + u" " + word(1) + u"\n" + word(2) + u" " + word(3));
  }
  return texts;
}

void Measure(models::Reader* reader, const std::vector<Hand>& hands, bool two_lines, bool show_wrong) {
  size_t count = 0;
  size_t first = 0;
  size_t any_case = 0;
  size_t top5 = 0;
  for (const Hand& hand : hands) {
    unsigned number = 0;
    for (const std::u16string& text : MakeTexts(hand.words, two_lines)) {
      const models::Lines lines = reader->Read(hand.pen.Write(text, number++));
      const bool right = models::IsAmongFirst(1, text, lines);
      ++count;
      first += right ? 1 : 0;
      any_case += models::IsAmongFirst(1, models::IgnoreCase(text), models::IgnoreCase(lines)) ? 1 : 0;
      top5 += models::IsAmongFirst(5, text, lines) ? 1 : 0;
      if (!show_wrong || right) continue;
      std::printf("\n  writer %s: %s is read as %s", hand.writer.c_str(), models::OnOneLine(text).c_str(),
                  models::OnOneLine(models::TextOf(lines)).c_str());
    }
  }
  const double percent = static_cast<double>(std::max<size_t>(1, count)) / 100;
  std::printf(" %8zu %8.1f %10.1f %8.1f %9.0f", count, first / percent, any_case / percent, top5 / percent,
              reader->time().count() / (100 * percent));
  std::fflush(stdout);
}

}  // namespace

int main(int argc, char** argv) {
  const bool show_wrong = models::TakeWrongFlag(&argc, &argv);
  int language = -1;
  if (argc > 2 && std::strcmp(argv[1], "--language") == 0) {
    language = std::atoi(argv[2]);
    argc -= 2;
    argv += 2;
  }
  if (argc < 5) {
    std::fprintf(stderr, "usage: word_rate [--wrong] [--language ID] MODEL_FOLDER WORD_LIST PATTERN_INK INK_FILE...\n");
    return 2;
  }
  const Texts words = ReadWords(argv[2]);
  std::vector<InkSample> pattern;
  if (!models::ReadInk(argv[3], &pattern)) return 1;

  std::printf("%-20s", "file");
  for (const char* kind : {"words", "2 lines"}) {
    std::printf(" %8s %8s %10s %8s %9s", kind, "first %", "any case %", "top 5 %", "us/text");
  }
  std::printf("\n");
  for (int i = 4; i < argc; ++i) {
    std::vector<InkSample> samples;
    if (!models::ReadInk(argv[i], &samples)) return 1;
    const std::vector<Hand> hands = MakeHands(samples, pattern, words);
    if (std::all_of(hands.begin(), hands.end(), [](const Hand& hand) { return hand.words.empty(); })) continue;
    std::printf("%-20s", std::filesystem::path(argv[i]).filename().c_str());
    for (const bool two_lines : {false, true}) {
      const int id = language < 0 ? models::LanguageOf(samples[0].text[0]) : language;
      models::Reader reader(argv[1], id, two_lines ? kMultiLine : 0, SCRB_MULTI_CHARACTER);
      Measure(&reader, hands, two_lines, show_wrong);
    }
    std::printf("\n");
  }
  return 0;
}
