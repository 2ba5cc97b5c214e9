// What each language costs: language_costs MODEL_FOLDER INK_FOLDER [ID...]
//
// Prints a line per language id of the C interface, and one for its joined writing: how much is read from model files,
// how much more memory a program holds at most, how long the first request takes, and each after that, of a character
// and of a word. Every language has processes of its own; the quickest one counts.

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <string>

#include "common/compose.h"
#include "common/joined.h"
#include "common/reader.h"
#include "common/syllables.h"

namespace {

using Strokes = std::vector<models::InkStroke>;

constexpr int kProcesses = 5;
constexpr int kRequests = 10;

// What is written for the languages from one id to another, unless an earlier line has them.
struct Script {
  int first, last;
  const char16_t* text;
};
constexpr Script kScripts[] = {
    {35, 35, u"καλα"},         {0, 31, u"hello"},     {33, 42, u"море"},       {43, 58, u"malo"},
    {101, 101, u"안녕하세요"}, {105, 105, u"人大"},   {103, 111, u"中国人大"}, {112, 112, u"ひらかな"},
    {113, 113, u"カタカナ"},   {115, 115, u"ㄅㄆㄇ"}, {116, 118, u"ب"},        {121, 121, u"क"},
    {122, 122, u"ক"},          {123, 123, u"שלום"},   {124, 124, u"กิน"},       {127, 131, u"42"},
    {132, 132, u"?"},          {133, 133, u"+"},
};
constexpr int kLanguages = 152;
constexpr const char* kJoinedWord = "garden";

struct Costs {
  int64_t model_kb;
  int64_t memory_kb;
  double first_ms;  // 0: nothing was read
  double character_ms, word_ms;
};

// A number behind a name in one of the kernel's files about this process.
int64_t Ask(const char* path, const std::string& name) {
  std::ifstream file(path);
  for (std::string word; file >> word;) {
    int64_t value = 0;
    if (word == name && file >> value) return value;
  }
  return 0;
}

// The later times are averages. All are 0 if nothing is read.
struct Requests {
  double first_ms, later_ms;
  int64_t model_kb;
};

Requests Repeat(const char* model_folder, int language, int options, int mode, const Strokes& ink) {
  const int64_t before = Ask("/proc/self/io", "rchar:");
  const auto start = std::chrono::steady_clock::now();
  models::Reader reader(model_folder, language, options, mode);
  if (reader.Read(ink).empty()) return {};
  const std::chrono::duration<double, std::milli> first = std::chrono::steady_clock::now() - start;
  for (int i = 0; i < kRequests; ++i) reader.Read(ink);
  return {first.count(), reader.time().count() / 1000 / kRequests, (Ask("/proc/self/io", "rchar:") - before) / 1024};
}

Costs Measure(const char* model_folder, int language, int options, const Strokes& character, const Strokes& word) {
  const int64_t memory = Ask("/proc/self/status", "VmRSS:");
  const Requests words = Repeat(model_folder, language, options, SCRB_MULTI_CHARACTER, word);
  const Requests characters = Repeat(model_folder, language, options, SCRB_SINGLE_CHARACTER, character);
  return {.model_kb = std::max(words.model_kb, characters.model_kb),
          .memory_kb = Ask("/proc/self/status", "VmHWM:") - memory,
          // Some languages have no words.
          .first_ms = words.first_ms > 0 ? words.first_ms : characters.first_ms,
          .character_ms = characters.later_ms,
          .word_ms = words.later_ms};
}

// In processes of their own; the best of several counts.
Costs MeasureApart(const char* model_folder, int language, int options, const Strokes& character, const Strokes& word) {
  static auto* const costs =
      static_cast<Costs*>(mmap(nullptr, sizeof(Costs), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
  if (costs == MAP_FAILED) std::abort();
  Costs best{};
  for (int i = 0; i < kProcesses; ++i) {
    *costs = {};
    const pid_t child = fork();
    if (child == 0) {
      *costs = Measure(model_folder, language, options, character, word);
      _exit(0);
    }
    waitpid(child, nullptr, 0);
    if (i == 0) best = *costs;
    best.first_ms = std::min(best.first_ms, costs->first_ms);
    best.character_ms = std::min(best.character_ms, costs->character_ms);
    best.word_ms = std::min(best.word_ms, costs->word_ms);
  }
  return best;
}

void Print(const std::string& name, const Costs& costs) {
  if (costs.first_ms == 0) return;
  std::printf("%-10s %9lld %9lld %9.1f", name.c_str(), static_cast<long long>(costs.model_kb),
              static_cast<long long>(costs.memory_kb), costs.first_ms);
  for (const double ms : {costs.character_ms, costs.word_ms}) {
    if (ms > 0) {
      std::printf(" %12.2f", ms);
    } else {
      std::printf(" %12s", "-");
    }
  }
  std::printf("\n");
  std::fflush(stdout);  // or the next process prints it, too
}

}  // namespace

int main(int argc, char** argv) {
  std::vector<models::InkSample> letters;
  if (argc < 3 || !models::ReadInk(argv[2], &letters)) {
    std::fprintf(stderr, "usage: language_costs MODEL_FOLDER INK_FOLDER [ID...]\n");
    return 2;
  }
  const models::Composer pen(letters);
  const models::SyllableComposer hangul_pen(letters);
  std::vector<models::InkSample> hand;
  std::copy_if(letters.begin(), letters.end(), std::back_inserter(hand),
               [&](const models::InkSample& letter) { return letter.writer == letters[0].writer; });
  models::JoinedPen joined_pen;
  joined_pen.AddLetters(hand);
  const Strokes joined_letter = models::StrokesOf(joined_pen.Write({kJoinedWord[0]}, {}));
  const Strokes joined_word = models::StrokesOf(joined_pen.Write(kJoinedWord, {}));

  std::printf("%-10s %9s %9s %9s %12s %12s\n", "language", "models kB", "memory kB", "first ms", "character ms",
              "word ms");
  for (int id = 0; id < kLanguages; ++id) {
    if (argc > 3 && std::none_of(argv + 3, argv + argc, [id](const char* a) { return std::atoi(a) == id; })) continue;
    const Script* script = std::find_if(std::begin(kScripts), std::end(kScripts),
                                        [id](const Script& s) { return id >= s.first && id <= s.last; });
    if (script == std::end(kScripts)) continue;
    const std::u16string text = script->text;
    const auto write = [&](const std::u16string& part) {
      return hangul_pen.CanWrite(text[0]) ? hangul_pen.WriteLine(part, 0) : pen.Write(part, 0);
    };
    Print(std::to_string(id), MeasureApart(argv[1], id, 0, write(text.substr(0, 1)), write(text)));
    if (script->text[0] != u'h') continue;
    const Costs joined = MeasureApart(argv[1], id, SCRB_CURSIVE, joined_letter, joined_word);
    if (joined.word_ms > 0) Print(std::to_string(id) + " joined", joined);
  }
  return 0;
}
