// How much is read of what people wrote, in any style, with a word list of the search's own:
//
//   people_rate [--wrong] [--tables LETTERS,LETTER_NET,CUT_NET] [--language NUMBER] [--some COUNT]
//               INK_FILE WORD_LIST...
//
// Samples of one word are counted by how they are written: most letters joined, some, or few. Longer texts are judged
// by their characters. Upper and lower case count as the same. The commonest words are in the first word list, rarer
// ones in those behind it. --tables takes what letter_prototypes, letter_net and cut_net printed instead of what is
// compiled in, --some reads only so many samples.
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <memory>
#include <string>
#include <vector>

#include "common/ink_file.h"
#include "common/parallel.h"
#include "cursive/prototype_maker.h"
#include "lowlevel/base.h"
#include "recognizer/session.h"

namespace {

std::string Small(const std::u16string& text) {
  std::string small;
  for (const char16_t c : text)
    small += static_cast<char>(lowlevel::ToLower(c < 0x100 ? static_cast<uint8_t>(c) : '?'));
  return small;
}

std::string Small(std::string text) {
  for (char& c : text) c = static_cast<char>(lowlevel::ToLower(static_cast<uint8_t>(c)));
  return text;
}

// Characters that have to be changed, left out or put in.
size_t Distance(const std::string& a, const std::string& b) {
  std::vector<size_t> row(b.size() + 1);
  for (size_t k = 0; k <= b.size(); ++k) row[k] = k;
  for (size_t i = 1; i <= a.size(); ++i) {
    size_t diagonal = row[0];
    row[0] = i;
    for (size_t k = 1; k <= b.size(); ++k) {
      const size_t above = row[k];
      row[k] = std::min({above + 1, row[k - 1] + 1, diagonal + (a[i - 1] != b[k - 1])});
      diagonal = above;
    }
  }
  return row.back();
}

struct Result {
  std::string text, read;
  int style = 0;  // joined, mixed, printed; 3 for several words
  bool first = false, five = false;
  size_t wrong = 0;  // characters
  double time = 0;   // milliseconds
};

Result Read(const models::InkSample& sample, recognizer::Session* session) {
  recognizer::Strokes strokes;
  for (const models::InkStroke& stroke : sample.strokes) {
    strokes.emplace_back();
    for (const auto& [x, y] : stroke) strokes.back().push_back({x, y});
  }
  const auto start = std::chrono::steady_clock::now();
  const std::vector<recognizer::Word> words = session->Recognize(strokes);
  Result result;
  result.time = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
  result.text = Small(sample.text);
  const double lifts = static_cast<double>(strokes.size()) / static_cast<double>(result.text.size());
  result.style = result.text.find(' ') != std::string::npos ? 3 : lifts < 0.5 ? 0 : lifts < 0.9 ? 1 : 2;
  for (const recognizer::Word& word : words) {
    if (word.readings.empty()) continue;
    if (!result.read.empty()) result.read += ' ';
    result.read += Small(word.readings[0].text);
    if (words.size() > 1) continue;
    for (const auto& reading : word.readings) result.five = result.five || Small(reading.text) == result.text;
  }
  result.first = result.read == result.text;
  result.wrong = std::min(result.text.size(), Distance(result.text, result.read));
  return result;
}

}  // namespace

int main(int argc, char** argv) {
  bool wrong = false;
  int language = lowlevel::kEnglish;
  size_t some = SIZE_MAX;
  models::Tables tables;
  int at = 1;
  for (; at < argc && std::strncmp(argv[at], "--", 2) == 0; ++at) {
    if (std::strcmp(argv[at], "--wrong") == 0) {
      wrong = true;
    } else if (std::strcmp(argv[at], "--language") == 0 && at + 1 < argc) {
      language = std::atoi(argv[++at]);
    } else if (std::strcmp(argv[at], "--some") == 0 && at + 1 < argc) {
      some = std::strtoul(argv[++at], nullptr, 10);
    } else if (std::strcmp(argv[at], "--tables") == 0 && at + 1 < argc) {
      if (!tables.Read(argv[++at])) {
        std::fprintf(stderr, "%s: no tables of this version\n", argv[at]);
        return 1;
      }
    }
  }
  std::vector<models::InkSample> samples;
  if (at + 1 >= argc || !models::ReadInk(argv[at], &samples)) {
    std::fprintf(stderr,
                 "usage: people_rate [--wrong] [--tables LETTERS,LETTER_NET,CUT_NET] [--language NUMBER] "
                 "[--some COUNT] INK_FILE WORD_LIST...\n");
    return 2;
  }
  // Evenly over the file, and so over its writers.
  if (some < samples.size()) {
    for (size_t i = 0; i < some; ++i) std::swap(samples[i], samples[i * samples.size() / some]);
    samples.resize(some);
  }
  std::vector<dictionary::DictWord> words;
  for (int i = at + 1; i < argc; ++i) {
    std::ifstream file(argv[i]);
    for (std::string line; std::getline(file, line);) {
      std::string word;
      for (const char16_t c : models::ToUtf16(line)) word += static_cast<char>(c);
      words.push_back({word, std::max(0, (argc > at + 2 ? 3 : 2) - (i - at - 1))});
    }
  }
  const auto dict = dictionary::PzDict::Make(std::move(words));
  const recognizer::Triads triads(language, *dict);

  // A session learns how its writer spaces words; each sample is read as if it were the first.
  std::vector<Result> results(samples.size());
  models::Parallel(samples.size(), [&](size_t i) {
    recognizer::Session session(language);
    session.settings().main = dict.get();
    session.settings().triads = &triads;
    if (tables.net != nullptr) tables.Use(&session.settings());
    results[i] = Read(samples[i], &session);
  });

  struct Sum {
    size_t count = 0, first = 0, five = 0, characters = 0, wrong = 0;
    double time = 0;
  };
  Sum sums[5];
  for (const Result& r : results) {
    for (Sum* sum : {&sums[r.style], &sums[4]}) {
      if (sum == &sums[4] && r.style == 3) continue;
      ++sum->count;
      sum->first += r.first;
      sum->five += r.five || r.first;
      sum->characters += r.text.size();
      sum->wrong += r.wrong;
      sum->time += r.time;
    }
    if (wrong && !r.first) std::printf("%s\t%s\n", r.text.c_str(), r.read.c_str());
  }
  constexpr const char* kNames[] = {"joined", "mixed", "printed", "texts", "all words"};
  for (int i = 0; i < 5; ++i) {
    const Sum& s = sums[i];
    if (s.count == 0) continue;
    const auto percent = [](size_t part, size_t all) {
      return 100.0 * static_cast<double>(part) / static_cast<double>(all);
    };
    std::printf("%-9s %5zu: %5.1f%% first, %5.1f%% among five, %5.1f%% of characters, %.1f ms\n", kNames[i], s.count,
                percent(s.first, s.count), percent(s.five, s.count), percent(s.characters - s.wrong, s.characters),
                s.time / static_cast<double>(s.count));
  }
}
