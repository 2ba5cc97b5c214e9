// Recognises words and texts as people wrote them, letter by letter, and prints a line per file and kind:
//
//   text_rate [--wrong] [--signs] MODEL_FOLDER INK_FILE...
//
// Left out is what has fewer strokes than letters printed one by one, and where the file tells the strokes of each
// letter, what has one stroke for two of them. "real %" is "any case %" of what has only letters and blanks and
// isn't a piece of the alphabet. With --wrong, each text whose first answer is wrong, whatever its case,
// gets a line of its own. With --signs, all signs are asked for, not only the usual ones.

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <sstream>
#include <string>

#include "common/ink_file.h"
#include "common/reader.h"

namespace {

using models::InkSample;

constexpr int kEnglish = 0;
constexpr int kMultiLine = 0x20;

bool IsText(const InkSample& sample) { return sample.text.find(u' ') != std::u16string::npos; }

// Whether letters share a stroke: "e=1 f=5,6:0-37" gives f only a part of stroke 6.
bool HasSharedStroke(const std::string& cuts) {
  std::istringstream letters(cuts);
  for (std::string letter; letters >> letter;) {
    if (letter.find(':', letter.find('=', 1)) != std::string::npos) return true;
  }
  return false;
}

// Whether a text in small letters has words alone, and not "7", "x" or "efgh".
bool IsReal(const std::u16string& text) {
  const auto is_sign = [](char16_t c) { return c != u' ' && (c < u'a' || (c > u'z' && c < 0xC0)); };
  if (std::any_of(text.begin(), text.end(), is_sign)) return false;
  return std::adjacent_find(text.begin(), text.end(), [](char16_t a, char16_t b) { return b != a + 1; }) != text.end();
}

bool IsPrinted(const InkSample& sample) {
  if (!sample.letters.empty()) return !HasSharedStroke(sample.letters);
  const bool is_text = IsText(sample);
  size_t strokes = 0;
  for (const char16_t c : sample.text) {
    if (c == u' ') continue;
    // Texts are never all printed. Words are, where dots and bars have strokes of their own.
    strokes += !is_text && std::u16string_view(u"ijtf").find(c) != std::u16string_view::npos ? 2 : 1;
  }
  return sample.strokes.size() >= strokes;
}

void Measure(const char* folder, const std::string& name, const std::vector<InkSample>& samples, bool texts,
             bool show_wrong, bool signs) {
  models::Reader reader(folder, kEnglish, texts ? kMultiLine : 0, SCRB_MULTI_CHARACTER);
  if (signs) reader.AddLanguage(SCRB_SYMBOLS);
  size_t count = 0;
  size_t first = 0;
  size_t any_case = 0;
  size_t real = 0;
  size_t real_read = 0;
  size_t top5 = 0;
  size_t letters = 0;
  size_t letters_wrong = 0;
  for (const InkSample& sample : samples) {
    if (IsText(sample) != texts || !IsPrinted(sample)) continue;
    if (count++ == 0) reader.Read(sample.strokes);  // loads the models
    models::Lines lines = reader.Read(sample.strokes);
    const auto read_text = [&lines] {
      std::u16string read = models::TextOf(lines);
      std::replace(read.begin(), read.end(), u'\n', u' ');  // the files don't tell where lines end
      return read;
    };
    first += read_text() == sample.text ? 1 : 0;
    const std::u16string as_read = models::TextOf(lines);
    lines = models::IgnoreCase(std::move(lines));
    const std::u16string text = models::IgnoreCase(sample.text);
    const std::u16string read = read_text();
    const size_t wrong = models::CountWrongLetters(text, read);
    letters += text.size();
    letters_wrong += std::min(wrong, text.size());
    any_case += read == text ? 1 : 0;
    real += IsReal(text) ? 1 : 0;
    real_read += read == text && IsReal(text) ? 1 : 0;
    top5 += models::IsAmongFirst(5, text, lines) ? 1 : 0;
    if (show_wrong && as_read != sample.text) {
      std::printf("  %s is read as %s, writer %s\n", models::OnOneLine(sample.text).c_str(),
                  models::OnOneLine(as_read).c_str(), sample.writer.c_str());
    }
  }
  if (count == 0) return;
  const double percent = static_cast<double>(count) / 100;
  std::printf("%-16s %-6s %7zu %8.1f %10.1f %8.1f %8.1f %10.1f %8.0f\n", name.c_str(), texts ? "texts" : "words", count,
              static_cast<double>(first) / percent, static_cast<double>(any_case) / percent,
              100 * static_cast<double>(real_read) / static_cast<double>(std::max<size_t>(real, 1)),
              static_cast<double>(top5) / percent,
              100 - 100.0 * static_cast<double>(letters_wrong) / static_cast<double>(letters),
              reader.time().count() / (100 * percent));
  std::fflush(stdout);
}

}  // namespace

int main(int argc, char** argv) {
  const bool show_wrong = models::TakeWrongFlag(&argc, &argv);
  const bool signs = argc > 1 && std::strcmp(argv[1], "--signs") == 0;
  if (signs) --argc, ++argv;
  if (argc < 3) {
    std::fprintf(stderr, "usage: text_rate [--wrong] [--signs] MODEL_FOLDER INK_FILE...\n");
    return 2;
  }
  std::printf("%-16s %-6s %7s %8s %10s %8s %8s %10s %8s\n", "file", "kind", "count", "first %", "any case %", "real %",
              "top 5 %", "letters %", "us/text");
  for (int i = 2; i < argc; ++i) {
    std::vector<InkSample> samples;
    if (!models::ReadInk(argv[i], &samples)) return 1;
    for (const bool texts : {false, true}) {
      Measure(argv[1], std::filesystem::path(argv[i]).filename().string(), samples, texts, show_wrong, signs);
    }
  }
  return 0;
}
