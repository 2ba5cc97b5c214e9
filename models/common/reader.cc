/*
 * Runs ink strokes through a C recogniser and compares the text it reads with an expected one. The
 * constructor opens the engine and makes one setting, one ink and one result object, which the
 * destructor gives back in reverse order. Read refills the ink and the result on each call and
 * copies the answer into Lines, so what it returned earlier stays valid. The text functions need
 * no engine.
 */
#include "common/reader.h"

#include <algorithm>
#include <clocale>
#include <cstdio>
#include <cstring>
#include <cwctype>

namespace models {

std::u16string TextOf(const Lines& lines) {
  std::u16string text;
  for (const auto& line : lines) {
    if (&line != &lines.front()) text += u'\n';
    for (const Word& word : line) {
      if (&word != &line.front()) text += u' ';
      if (!word.empty()) text += word[0];
    }
  }
  return text;
}

// Walks through the text and the words side by side; at is where the next word of the text begins.
// Without any lines the answer is false, even for an empty text.
bool IsAmongFirst(size_t count, const std::u16string& text, const Lines& lines) {
  size_t at = 0;
  for (const auto& line : lines) {
    for (const Word& word : line) {
      if (at > text.size()) return false;
      const size_t end = std::min(text.size(), text.find_first_of(u" \n", at));
      const auto last = word.begin() + std::min(count, word.size());
      if (std::find(word.begin(), last, text.substr(at, end - at)) == last) return false;
      // A line break has to stand exactly behind the last word of a line, a blank behind the
      // others. The end of the text passes here; if words are still to come, the check of at stops
      // them in the next round.
      if (end < text.size() && (text[end] == u'\n') != (&word == &line.back())) return false;
      at = end + 1;
    }
  }
  // The last word ends at text.size(), which leaves at one beyond it: for "ab cd" the ends are 2
  // and 5, and at is 6. A smaller value means that text is left over.
  return at == text.size() + 1;
}

// Goes by single 16-bit units, so the length stays the same, and uses a locale of its own, so that
// of the program has no influence.
std::u16string IgnoreCase(std::u16string text) {
  static const locale_t kAllLetters = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  for (char16_t& c : text) c = static_cast<char16_t>(towlower_l(c, kAllLetters));
  return text;
}

Lines IgnoreCase(Lines lines) {
  for (auto& line : lines) {
    for (Word& word : line) {
      for (std::u16string& reading : word) reading = IgnoreCase(std::move(reading));
    }
  }
  return lines;
}

std::string OnOneLine(std::u16string text) {
  std::replace(text.begin(), text.end(), u'\n', u'/');
  return ToUtf8(text);
}

// Moves argv on by one: afterwards the flag stands in place of the program's name, and the next
// argument is argv[1] again.
bool TakeWrongFlag(int* argc, char*** argv) {
  if (*argc < 2 || std::strcmp((*argv)[1], "--wrong") != 0) return false;
  --*argc;
  ++*argv;
  return true;
}

Reader::Reader(const std::string& model_folder, int language, int options, int mode) {
  SCRBCreate();
  SCRBSetExternalResourcePath(model_folder.c_str());
  setting_ = SCRBCreateSettingObject();
  SCRBAddLanguage(setting_, language, options);
  SCRBSetRecognitionMode(setting_, mode);
  SCRBSetAttribute(setting_);
  ink_ = SCRBCreateInkObject();
  result_ = SCRBCreateResultObject();
}

Reader::~Reader() {
  SCRBDestroyResultObject(result_);
  SCRBDestroyInkObject(ink_);
  SCRBDestroySettingObject(setting_);
  SCRBClose();
}

void Reader::AddLanguage(int language) {
  SCRBAddLanguage(setting_, language, 0);
  SCRBSetAttribute(setting_);
}

void Reader::Choose(const std::vector<std::pair<int, int>>& languages, int mode) {
  SCRBClearLanguage(setting_);
  for (const auto& [id, options] : languages) SCRBAddLanguage(setting_, id, options);
  SCRBSetRecognitionMode(setting_, mode);
  SCRBSetAttribute(setting_);
}

void Reader::SetCandidateSize(int count) {
  SCRBSetCandidateSize(setting_, count);
  SCRBSetAttribute(setting_);
}

void Reader::SetWritingArea(int width, int height, int size_rate) {
  SCRBSetWritingArea(setting_, 0, 0, width, height, size_rate);
  SCRBSetAttribute(setting_);
}

void Reader::SetUserCharSet(const std::u16string& characters) {
  SCRBSetUserCharSet(setting_, characters.c_str());
  SCRBSetAttribute(setting_);
}

void Reader::SetWritingArea(int width, int height) { SCRBSetWritingArea(setting_, 0, 0, width, height, 40); }

Lines Reader::Read(const std::vector<InkStroke>& strokes) {
  SCRBInkClear(ink_);
  for (const InkStroke& stroke : strokes) {
    for (const auto& [x, y] : stroke) SCRBAddPoint(ink_, x, y);
    SCRBEndStroke(ink_);
  }
  const auto start = std::chrono::steady_clock::now();
  const uint32_t code = SCRBRecognize(ink_, result_);
  if (loaded_) time_ += std::chrono::steady_clock::now() - start;
  loaded_ = true;

  if (prints_answers_) std::printf("%u\n", code);
  Lines lines;
  // With a code other than SCRB_OK the result isn't looked at and Lines stays empty.
  for (uint32_t i = 0; code == SCRB_OK && i < SCRBGetLineSize(result_); ++i) {
    SCRBLine line = SCRBGetLine(result_, i);
    lines.emplace_back();
    for (uint32_t j = 0; j < SCRBGetBlockSize(line); ++j) {
      SCRBBlock block = SCRBGetBlock(line, j);
      Word& word = lines.back().emplace_back();
      for (uint32_t k = 0; k < SCRBGetCandidateSize(block); ++k) word.emplace_back(SCRBGetCandidate(block, k, nullptr));
      if (prints_answers_) {
        int32_t info[3] = {};
        SCRBGetBlockInfo(block, info);
        std::printf("%u %d %d %d", i, info[0], info[1], info[2]);
        for (const std::u16string& reading : word) std::printf(" %s", ToUtf8(reading).c_str());
        std::printf("\n");
      }
    }
  }
  return lines;
}

// Edit distance in a single row: before round i, row[k] is the distance between the first i - 1
// letters of a and the first k of b. "ab" against "b" gives 1. Only A to Z lose their case; other
// letters have to match exactly.
size_t CountWrongLetters(const std::u16string& a, const std::u16string& b) {
  const auto lower = [](char16_t c) { return c >= 'A' && c <= 'Z' ? static_cast<char16_t>(c + 32) : c; };
  std::vector<size_t> row(b.size() + 1);
  for (size_t i = 0; i <= b.size(); ++i) row[i] = i;
  for (size_t i = 1; i <= a.size(); ++i) {
    size_t diagonal = row[0]++;
    for (size_t k = 1; k <= b.size(); ++k) {
      const size_t changed = diagonal + (lower(a[i - 1]) == lower(b[k - 1]) ? 0 : 1);
      // Saved before it is overwritten, as the next column needs it for its diagonal.
      diagonal = row[k];
      row[k] = std::min({changed, row[k] + 1, row[k - 1] + 1});
    }
  }
  return row.back();
}

// The first three checks have only an upper limit, so they rely on their order. What lies in none
// of the ranges, such as the Hangul syllables from 0xAC00 on, gets -1.
int LanguageOf(char16_t c) {
  if (c < 0x370) return 0;                     // English
  if (c < 0x400) return 35;                    // Greek
  if (c < 0x530) return 39;                    // Russian
  if (c >= 0x5D0 && c <= 0x5EA) return 123;    // Hebrew
  if (c >= 0x600 && c < 0x700) return 116;     // Arabic
  if (c >= 0x900 && c < 0x980) return 121;     // Hindi
  if (c >= 0x980 && c < 0xA00) return 122;     // Bengali
  if (c >= 0x3040 && c < 0x30A0) return 112;   // Hiragana
  if (c >= 0x30A0 && c < 0x3100) return 113;   // Katakana
  if (c >= 0x3100 && c < 0x3130) return 115;   // Bopomofo
  if (c >= 0xE00 && c < 0xE80) return 124;     // Thai
  if (c >= 0x4E00 && c <= 0x9FFF) return 103;  // Chinese, simplified and traditional
  return -1;
}

}  // namespace models
