// Reads something in every language, then in all of them by turns: languages_test MODELS INK TABLE
//
// A line of TABLE is what one request says and what is written for it; "#" begins a comment:
//
//   101 0:80 | 가나 | 나는 간다, 한글 2024      language ids, options in hexadecimal | letters, read one by one | texts
//
// The letters and texts are written with the letters of INK, each a little otherwise than there, in three ways. One of
// them must be read without a fault, and in all of them two letters of three. Their case doesn't count: on its own, a
// small "ž" is a capital too. Ids without a line must answer nothing.

#include <malloc.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <fstream>
#include <map>
#include <random>
#include <sstream>

#include "common/bend.h"
#include "common/compose.h"
#include "common/joined.h"
#include "common/reader.h"
#include "common/syllables.h"

namespace {

using Strokes = std::vector<models::InkStroke>;

constexpr int kIds = 152;
constexpr int kTurns = 2;
constexpr unsigned kWays = 3;
// Some buffers stay as large as they once had to be.
constexpr size_t kLeftOver = 8192;

struct Request {
  std::vector<std::pair<int, int>> languages;
  int mode;
  std::u16string text;
  std::vector<Strokes> ways;
  models::Lines answer;  // to the first way
};

// Each sample by itself, whatever else is drawn.
std::vector<models::InkSample> BendAll(std::vector<models::InkSample> letters, unsigned way) {
  constexpr unsigned kMostSamples = 1000;
  std::map<std::u16string, unsigned> counts;
  for (models::InkSample& letter : letters) {
    unsigned number = 0;
    for (const char16_t c : letter.text) number = 31 * number + c;
    letter.strokes = models::Bend(letter.strokes, (number * kMostSamples + counts[letter.text]++) * kWays + way);
  }
  return letters;
}

// Writes in all scripts.
class Pen {
 public:
  Pen(const std::vector<models::InkSample>& letters, unsigned way)
      : letters_(BendAll(letters, way)), plain_(letters_, letters), hangul_(letters) {
    const std::string& writer = letters[0].writer;
    std::vector<models::InkSample> own;
    std::copy_if(letters.begin(), letters.end(), std::back_inserter(own),
                 [&](const models::InkSample& letter) { return letter.writer == writer; });
    joined_.AddLetters(own);
    joined_.AddSigns(letters);
  }

  // None if a letter isn't drawn.
  Strokes Write(const std::u16string& text, bool joined) const {
    if (joined) {
      const std::string letters = models::ToUtf8(text);
      return joined_.CanWrite(letters) ? models::StrokesOf(joined_.Write(letters, {})) : Strokes();
    }
    Strokes line;
    for (size_t i = 0; i < text.size();) {
      // Hangul and other letters by turns.
      const bool is_hangul = hangul_.CanWrite(text[i]);
      size_t end = i;
      while (end < text.size() && (text[end] == u' ' || hangul_.CanWrite(text[end]) == is_hangul)) ++end;
      const std::u16string part = text.substr(i, end - i);
      if (!is_hangul && !plain_.CanWrite(part)) return {};
      Strokes strokes = is_hangul ? hangul_.WriteLine(part, 0) : plain_.Write(part, 0);
      if (part.size() != text.size()) Append(is_hangul, i != 0 && text[i - 1] == u' ', &strokes, line);
      line.insert(line.end(), strokes.begin(), strokes.end());
      i = end;
    }
    return line;
  }

  Strokes WriteGesture(const std::u16string& name) const {
    const auto sample = std::find_if(letters_.begin(), letters_.end(),
                                     [&](const models::InkSample& letter) { return letter.text == name; });
    return sample == letters_.end() ? Strokes() : sample->strokes;
  }

 private:
  // Behind the line, on the same base line and as large.
  static void Append(bool is_hangul, bool is_word, Strokes* strokes, const Strokes& line) {
    const int left = line.empty() ? 0 : models::BoxOf(line).right + (is_word ? 250 : 40);
    const int from = models::BoxOf(*strokes).left;
    for (models::InkStroke& stroke : *strokes) {
      for (auto& [x, y] : stroke) {
        x = left + (x - from) * (is_hangul ? 1 : 2);
        if (!is_hangul) y *= 2;
      }
    }
  }

  std::vector<models::InkSample> letters_;
  models::Composer plain_;
  models::SyllableComposer hangul_;
  models::JoinedPen joined_;
};

class Test {
 public:
  Test(const char* models, const std::vector<models::InkSample>& letters) : models_(models) {
    for (unsigned way = 0; way < kWays; ++way) pens_.emplace_back(letters, way);
  }

  // A line of the table.
  bool Add(const std::string& line) {
    std::istringstream columns(line);
    std::string ids, letters, texts;
    std::getline(columns, ids, '|');
    std::getline(columns, letters, '|');
    std::getline(columns, texts, '|');

    std::vector<std::pair<int, int>> languages;
    std::istringstream words(ids);
    for (std::string word; words >> word;) {
      const size_t colon = word.find(':');
      const int options = colon == word.npos ? 0 : std::stoi(word.substr(colon + 1), nullptr, 16);
      languages.emplace_back(std::stoi(word), options);
    }
    if (languages.empty()) return false;
    if (languages.size() == 1) has_line_[static_cast<size_t>(languages[0].first)] = true;

    bool is_written = true;
    words = std::istringstream(letters);
    for (std::string word; words >> word;) {
      const std::u16string text = models::ToUtf16(word);
      if (word.starts_with("gesture")) {
        const auto code = static_cast<char16_t>(std::stoi(word.substr(7)));
        is_written &= Add({languages, SCRB_SINGLE_CHARACTER, {code}, {}, {}},
                          [&](const Pen& pen) { return pen.WriteGesture(text); });
        continue;
      }
      for (const char16_t letter : text) {
        is_written &= Add({languages, SCRB_SINGLE_CHARACTER, {letter}, {}, {}},
                          [&](const Pen& pen) { return pen.Write({letter}, false); });
      }
    }
    words = std::istringstream(texts);
    for (std::string word; std::getline(words >> std::ws, word, ',');) {
      word.erase(word.find_last_not_of(' ') + 1);
      const std::u16string text = models::ToUtf16(word);
      const bool joined = (languages[0].second & SCRB_CURSIVE) != 0;
      is_written &=
          Add({languages, SCRB_MULTI_CHARACTER, text, {}, {}}, [&](const Pen& pen) { return pen.Write(text, joined); });
    }
    return is_written;
  }

  // Each request with an engine of its own.
  bool ReadAlone() {
    int wrong = 0;
    for (Request& request : requests_) {
      models::Reader reader(models_, 0, 0, 0);
      reader.Choose(request.languages, request.mode);
      request.answer = reader.Read(request.ways[0]);
      std::string misread;
      size_t misses = 0;
      size_t wrong_letters = 0;
      for (size_t way = 0; way < kWays; ++way) {
        const std::u16string text = models::TextOf(way == 0 ? request.answer : reader.Read(request.ways[way]));
        const size_t count = models::CountWrongLetters(models::IgnoreCase(request.text), models::IgnoreCase(text));
        if (count == 0) continue;
        ++misses;
        wrong_letters += count;
        misread += ' ' + models::OnOneLine(text);
      }
      if (misses < kWays && 3 * wrong_letters <= kWays * request.text.size()) continue;
      ++wrong;
      std::printf("%s: %s is read as%s\n", NameOf(request).c_str(), models::ToUtf8(request.text).c_str(),
                  misread.c_str());
    }
    return wrong == 0 && !requests_.empty();
  }

  bool OthersAnswerNothing() {
    const Strokes ink = pens_[0].Write(u"on", false);
    models::Reader reader(models_, 0, 0, 0);
    bool right = true;
    for (int id = 0; id < kIds; ++id) {
      for (const int mode : {SCRB_SINGLE_CHARACTER, SCRB_MULTI_CHARACTER}) {
        reader.Choose({{id, 0}}, mode);
        if (has_line_[static_cast<size_t>(id)] || reader.Read(ink).empty()) continue;
        std::printf("language %d has no line but reads\n", id);
        right = false;
      }
    }
    return right;
  }

  // One engine answers the same in any order and gives back the memory of the languages before.
  bool ReadByTurns() {
    if (requests_.empty()) return false;
    models::Reader reader(models_, 0, 0, 0);
    std::minstd_rand random;  // gives the same numbers everywhere
    size_t in_use[kTurns];
    bool right = true;
    for (size_t& bytes : in_use) {
      // From the second to the last request in random order; the first one ends each turn.
      for (size_t i = requests_.size() - 1; i > 1; --i) std::swap(requests_[i], requests_[1 + (random() >> 8) % i]);
      for (size_t i = requests_.size(); i-- > 0;) {
        const Request& request = requests_[i];
        reader.Choose(request.languages, request.mode);
        const models::Lines answer = reader.Read(request.ways[0]);
        if (answer == request.answer) continue;
        std::printf("%s: %s is read as %s after others\n", NameOf(request).c_str(),
                    models::ToUtf8(request.text).c_str(), models::OnOneLine(models::TextOf(answer)).c_str());
        right = false;
      }
      const struct mallinfo2 heap = mallinfo2();
      bytes = heap.uordblks + heap.hblkhd;
    }
    std::printf("%zu and %zu bytes are in use\n", in_use[0], in_use[1]);
    return right && in_use[1] < in_use[0] + kLeftOver;
  }

 private:
  template <typename Write>
  bool Add(Request request, Write write) {
    for (const Pen& pen : pens_) request.ways.push_back(write(pen));
    const bool is_drawn = !request.ways[0].empty();
    if (!is_drawn) std::printf("%s isn't drawn\n", models::ToUtf8(request.text).c_str());
    requests_.push_back(std::move(request));
    return is_drawn;
  }

  static std::string NameOf(const Request& request) {
    std::string name = request.mode == SCRB_SINGLE_CHARACTER ? "character of" : "text of";
    for (const auto& [id, options] : request.languages) name += ' ' + std::to_string(id);
    return name;
  }

  const char* models_;
  std::vector<Pen> pens_;
  std::vector<Request> requests_;
  std::array<bool, kIds> has_line_{};
};

}  // namespace

int main(int argc, char** argv) {
  std::vector<models::InkSample> letters;
  if (argc != 4 || !models::ReadInk(argv[2], &letters)) return 2;
  Test test(argv[1], letters);
  std::ifstream table(argv[3]);
  bool right = true;
  for (std::string line; std::getline(table, line);) {
    if (!line.empty() && line[0] != '#') right &= test.Add(line);
  }
  right &= test.ReadAlone();
  right &= test.OthersAnswerNothing();
  right &= test.ReadByTurns();
  return right ? 0 : 1;
}
