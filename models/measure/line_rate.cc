// Reads words that the character engine's line recognisers split into letters, and prints how many letters are right:
//
//   line_rate [--wrong] MODEL_FOLDER TEMPLATE_INK WORD_LIST PATTERN_INK INK_FILE
//
// The words have the letters of one writer, set on a line as the pattern's letters are. Letters count by edit distance,
// in either case. The last request calls the search for words alone, with templates made of TEMPLATE_INK, a folder.

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <functional>
#include <map>

#include "common/calls.h"
#include "common/compose.h"
#include "common/reader.h"
#include "common/state.h"
#include "common/templateblock.h"
#include "umber/template_writer.h"

namespace {

constexpr size_t kWordsPerWriter = 200;
// Each request opens its reader with kJapanese; the other ids are added to it with AddLanguage.
constexpr int kJapanese = 114;
constexpr int kEnglish = 1;
constexpr int kDigits = 131;
constexpr int kSymbols = 133;

struct Word {
  std::u16string text;
  std::vector<models::InkStroke> strokes;
};

// Writers come in the order of the map's keys, so the same files give the same words in the same
// order on each run.
std::vector<Word> WriteWords(const std::vector<models::InkSample>& samples,
                             const std::vector<models::InkSample>& pattern, const char* list) {
  std::vector<std::u16string> texts;
  std::ifstream file(list);
  for (std::string line; std::getline(file, line);) {
    // The size is in bytes, before the conversion, so "é" in UTF-8 counts as 2. The lower limit
    // also drops empty lines.
    if (line.size() >= 3 && line.size() <= 8) texts.push_back(models::ToUtf16(line));
  }
  std::map<std::string, std::vector<models::InkSample>> writers;
  for (const models::InkSample& sample : samples) writers[sample.writer].push_back(sample);
  std::vector<Word> words;
  for (const auto& [writer, letters] : writers) {
    const models::Composer pen(letters, pattern);
    std::vector<std::u16string> writable;
    std::copy_if(texts.begin(), texts.end(), std::back_inserter(writable),
                 [&](const std::u16string& text) { return pen.CanWrite(text); });
    const size_t count = std::min(kWordsPerWriter, writable.size());
    for (size_t i = 0; i < count; ++i) {
      // Picks words evenly from the whole list instead of its start. With 1000 writable words and
      // a count of 200, i = 0, 1 and 199 give 0, 5 and 995. The product must come first: for 250
      // words, 250 / 200 would be 1, and the last 50 words would never be picked.
      const std::u16string& text = writable[i * writable.size() / count];
      words.push_back({text, pen.Write(text, static_cast<unsigned>(i))});
    }
  }
  return words;
}

// The clock runs around the whole loop, so the time per word includes whatever read does around
// the recogniser, the counting of errors and, with show_wrong, the printing.
void Measure(const char* name, const std::vector<Word>& words, bool show_wrong,
             const std::function<std::u16string(const std::vector<models::InkStroke>&)>& read) {
  size_t letters = 0;
  size_t wrong = 0;
  size_t right_words = 0;
  const auto start = std::chrono::steady_clock::now();
  for (const Word& word : words) {
    const std::u16string text = read(word.strokes);
    // Capped as a reading can be longer than the word; an empty reading costs all its letters.
    const size_t errors = std::min(models::CountWrongLetters(word.text, text), word.text.size());
    letters += word.text.size();
    wrong += errors;
    right_words += errors == 0;
    if (show_wrong && errors > 0) {
      std::printf("  %s is read as %s\n", models::ToUtf8(word.text).c_str(), models::ToUtf8(text).c_str());
    }
  }
  const std::chrono::duration<double, std::micro> time = std::chrono::steady_clock::now() - start;
  std::printf("%-28s %6zu %9.1f %9.1f %9.0f\n", name, words.size(), 100 - 100.0 * wrong / letters,
              100.0 * right_words / words.size(), time.count() / words.size());
  std::fflush(stdout);
}

// Global because the template source set in main is a lambda without captures that hands out a
// view of these bytes, not a copy. Don't change or free them while the engine may still read them.
std::vector<std::byte> templates;

std::u16string ReadWord(const std::vector<models::InkStroke>& strokes) {
  static umber::tagKAVINK ink;
  // The ink is static and keeps the last word's points, and both counters below must start from 0.
  ink = {};
  const models::Box box = models::BoxOf(strokes);
  for (const models::InkStroke& stroke : strokes) {
    for (const auto& [x, y] : stroke) {
      // Coordinates are taken from the top left corner of the word's box, so they start at 0; they
      // must fit into 16 bits.
      ink.udPoints[ink.nPoints++] = {static_cast<int16_t>(x - box.left), static_cast<int16_t>(y - box.top)};
    }
    // The counter goes up first, so entry 0 stays 0 and entry n is the end of the nth stroke:
    // strokes of 5 and 3 points give 0, 5, 8.
    ink.unStrokeEnd[++ink.nStrokes] = static_cast<uint16_t>(ink.nPoints);
  }
  // The engine is one shared object that outlives the call, so it is reset and given its mode
  // again before each word.
  umber::engine.Reset();
  umber::engine._nOrgRecMode = umber::kLetterModes;
  umber::tagKAVRC rc{};
  rc.nRecogMode = umber::kLetterModes | umber::kUnicodeOutput;
  rc.nCandidate = 10;
  umber::tagKAVRESULT results[umber::kMaxResults];
  const int count = umber::RUNON_WordRecognition(rc, ink, results, umber::kMaxResults);
  std::u16string text;
  // Each result adds one letter, its first candidate. Without results the text stays empty, and
  // the whole word counts as wrong.
  for (int i = 0; i < count; ++i) text += results[i].udCandList[0].unCode;
  return text;
}

}  // namespace

int main(int argc, char** argv) {
  const bool show_wrong = models::TakeWrongFlag(&argc, &argv);
  std::vector<models::InkSample> taught, pattern, samples;
  if (argc != 6 || !models::ReadInk(argv[2], &taught) || !models::ReadInk(argv[4], &pattern) ||
      !models::ReadInk(argv[5], &samples)) {
    std::fprintf(stderr, "usage: line_rate [--wrong] MODEL_FOLDER TEMPLATE_INK WORD_LIST PATTERN_INK INK_FILE\n");
    return 2;
  }
  const std::vector<Word> words = WriteWords(samples, pattern, argv[3]);
  std::printf("%-28s %6s %9s %9s %9s\n", "request", "words", "letters %", "words %", "us/word");
  const struct {
    const char* name;
    std::vector<int> languages;
  } requests[] = {{"letters", {kEnglish}},
                  {"letters, digits", {kEnglish, kDigits}},
                  {"letters, digits, signs", {kEnglish, kDigits, kSymbols}}};
  for (const auto& [name, languages] : requests) {
    // A new reader for each request, or the languages added for one would carry over to the next.
    models::Reader reader(argv[1], kJapanese, 0, SCRB_MULTI_CHARACTER);
    for (const int language : languages) reader.AddLanguage(language);
    Measure(name, words, show_wrong, [&](const auto& strokes) { return models::TextOf(reader.Read(strokes)); });
  }

  // Templates are made from samples of a single letter within the block of the Latin template;
  // longer texts would give no shape for one code.
  std::erase_if(taught, [](const models::InkSample& sample) {
    return sample.text.size() != 1 || !models::IsInBlock(umber::kLatinTemplate, sample.text[0]);
  });
  templates = models::WriteTemplates(umber::kLatinTemplate, taught, true);
  // The templates must be filled before the engine asks for them. For other ids the source returns
  // an empty span.
  umber::SetTemplateSource([](umber::tagTemplate id) {
    return id == umber::kLatinTemplate ? std::span<const std::byte>(templates) : std::span<const std::byte>();
  });
  Measure("letters, word search", words, show_wrong, ReadWord);
  return 0;
}
