// Recognises words and texts of two lines, written with the letters of ink files, and prints a line per file:
//
//   word_rate [--wrong] MODEL_FOLDER WORD_LIST PATTERN_INK INK_FILE...
//
// A text has the letters of one writer, set on a line as the pattern's letters are. With --wrong, each word whose first
// answer is wrong gets a line of its own.

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <string>

#include "compose.h"
#include "reader.h"

namespace {

using models::InkSample;

// At most this many words for each writer and pass; a writer whose letters suffice for fewer words
// gets fewer.
constexpr size_t kTextsPerWriter = 200;
// Both limits count UTF-16 units and are themselves allowed.
constexpr size_t kShortest = 3;
constexpr size_t kLongest = 10;
constexpr int kMultiLine = 0x20;

// Counts of one pass over a file. A text of two lines counts once, so a single wrong word in it
// makes the whole text wrong.
struct Rate {
  size_t texts = 0;
  size_t first = 0;
  size_t top5 = 0;

  void Print(double microseconds) const {
    // Hundreds of texts, so that dividing by it gives percent: 40 right ones of 50 give 40 / 0.5 =
    // 80.0. The maximum keeps a pass without texts from dividing by zero.
    const double count = std::max<size_t>(1, texts) / 100.0;
    std::printf(" %8zu %8.1f %8.1f %9.0f", texts, first / count, top5 / count, microseconds / (100 * count));
  }
};

// "\n" parts the lines of a text, a blank its words.
bool IsRead(const std::u16string& text, const models::Lines& lines, size_t first_readings) {
  // Start of the next word expected in the text; it moves on with each word that was read.
  size_t at = 0;
  for (const auto& line : lines) {
    for (const models::Word& word : line) {
      const size_t end = std::min(text.size(), text.find_first_of(u" \n", at));
      const auto last = word.begin() + std::min(first_readings, word.size());
      // The test of the place comes first, since substr would throw when the reader found more
      // words than the text has. A word without readings fails too, as its range is empty.
      if (at > end || std::find(word.begin(), last, text.substr(at, end - at)) == last) return false;
      // A line break must stand behind the last word of a line and nowhere else. The end of the
      // text has no separator to compare.
      if (end < text.size() && (text[end] == u'\n') != (&word == &line.back())) return false;
      at = end + 1;
    }
  }
  // The last word ends at text.size(), which leaves the place one further: "ab cd" has 5
  // characters and ends with 6. A smaller value means that words are missing.
  return at == text.size() + 1;
}

// The first readings.
std::u16string TextOf(const models::Lines& lines) {
  std::u16string text;
  for (const auto& line : lines) {
    for (const models::Word& word : line)
      text += (word.empty() ? u"-" : word[0]) + (&word == &line.back() ? u"/" : u" ");
  }
  return text;
}

std::vector<std::u16string> ReadWords(const char* path) {
  std::vector<std::u16string> words;
  std::ifstream file(path);
  for (std::string line; std::getline(file, line);) {
    std::u16string word = models::ToUtf16(line);
    if (word.size() >= kShortest && word.size() <= kLongest) words.push_back(std::move(word));
  }
  return words;
}

// Those that a hand can write, spread evenly over the list.
std::vector<std::u16string> ChooseWords(const std::vector<std::u16string>& words, const models::Composer& hand,
                                        size_t count) {
  std::vector<std::u16string> writable;
  std::vector<models::InkStroke> strokes;
  // Only the answer of Write counts here; the strokes are thrown away.
  std::copy_if(words.begin(), words.end(), std::back_inserter(writable),
               [&](const auto& word) { return hand.Write(word, 0, &strokes); });
  count = std::min(count, writable.size());
  std::vector<std::u16string> chosen;
  // With 1000 writable words and a count of 200 this takes the words 0, 5, 10 and so on. As count
  // is at most the size, no index comes twice.
  for (size_t i = 0; i < count; ++i) chosen.push_back(writable[i * writable.size() / count]);
  return chosen;
}

}  // namespace

int main(int argc, char** argv) {
  const bool show_wrong = argc > 1 && std::strcmp(argv[1], "--wrong") == 0;
  if (show_wrong) {
    // Afterwards the other arguments have the same indices with and without the switch.
    ++argv;
    --argc;
  }
  if (argc < 5) {
    std::fprintf(stderr, "usage: word_rate [--wrong] MODEL_FOLDER WORD_LIST PATTERN_INK INK_FILE...\n");
    return 2;
  }
  const std::vector<std::u16string> words = ReadWords(argv[2]);
  std::vector<InkSample> pattern;
  if (!models::ReadInk(argv[3], &pattern)) return 1;

  std::printf("%-20s %8s %8s %8s %9s %8s %8s %8s %9s\n", "file", "words", "first %", "top 5 %", "us/word", "2 lines",
              "first %", "top 5 %", "us/text");
  for (int i = 4; i < argc; ++i) {
    std::vector<InkSample> samples;
    if (!models::ReadInk(argv[i], &samples)) return 1;
    std::map<std::string, std::vector<InkSample>> writers;
    for (const InkSample& sample : samples) writers[sample.writer].push_back(sample);
    std::printf("%-20s", std::filesystem::path(argv[i]).filename().c_str());
    for (const bool two_lines : {false, true}) {
      // Each pass has a reader of its own, so that its time covers only that pass. The first
      // letter of the first sample sets the language for the whole file.
      models::Reader reader(argv[1], models::LanguageOf(samples[0].text[0]), two_lines ? kMultiLine : 0,
                            SCRB_MULTI_CHARACTER);
      Rate rate;
      for (const auto& [writer, letters] : writers) {
        const models::Composer hand(letters, pattern);
        const auto chosen = ChooseWords(words, hand, kTextsPerWriter);
        for (size_t k = 0; k < chosen.size(); ++k) {
          // Takes words a quarter of the list apart, wrapping at its end: of 200 words, text 160
          // gets the words 160, 10, 60 and 110. With fewer than four words some repeat within a
          // text.
          const auto next = [&](size_t n) { return chosen[(k + n * chosen.size() / 4) % chosen.size()]; };
          const std::u16string text =
              two_lines ? next(0) + u" " + next(1) + u"\n" + next(2) + u" " + next(3) : chosen[k];
          std::vector<models::InkStroke> strokes;
          hand.Write(text, static_cast<unsigned>(k), &strokes);
          // The environment variable SC scales the ink before it is read: 0.5 halves both
          // coordinates.
          if (getenv("SC"))
            for (auto& s : strokes)
              for (auto& p : s) {
                p.x = p.x * atof(getenv("SC"));
                p.y = p.y * atof(getenv("SC"));
              }
          const models::Lines lines = reader.Read(strokes);
          const bool right = IsRead(text, lines, 1);
          ++rate.texts;
          rate.first += right ? 1 : 0;
          // The first reading is among the first five, so this rate can't fall below the other.
          rate.top5 += IsRead(text, lines, 5) ? 1 : 0;
          if (!show_wrong || right) continue;
          std::string shown = models::ToUtf8(text);
          // Keeps both lines of a text on one line of output, parted as in TextOf.
          std::replace(shown.begin(), shown.end(), '\n', '/');
          std::printf("\n  writer %s: %s is read as %s", writer.c_str(), shown.c_str(),
                      models::ToUtf8(TextOf(lines)).c_str());
        }
      }
      rate.Print(reader.time().count());
      // Shows the rate of the words while the slower texts of two lines are still being read.
      std::fflush(stdout);
    }
    std::printf("\n");
  }
  return 0;
}
