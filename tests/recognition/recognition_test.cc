// Writes the texts of a file with the letters of ink/, recognises them and compares: recognition_test MODELS INK TEXTS
//
// A line of TEXTS is a text, "/" parting its lines, or "#" and a comment, or a setting for the texts below:
//
//   language 3                                  an id of the C interface
//   characters | words | lines [OPTIONS]        what a text is, and options in hexadecimal
//
// or a statement about letters:
//
//   answers ALPHABET                            whatever letter of its script is written, only these letters, digits
//   and
//                                               signs are answered
//   anywhere LETTERS                            words of these letters are read equally well wherever and however large
//                                               they are written

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <optional>
#include <random>
#include <sstream>

#include "common/compose.h"
#include "common/reader.h"

namespace {

// Each time with other samples of the letters.
constexpr unsigned kTimes = 3;
constexpr int kMultiLine = 0x20;

struct Place {
  const char* name;
  double scale;  // 1 for letters as large as on a phone, a quarter of those in ink/
  int x, y;
  int width, height;  // of the writing area; 0 for none
};
constexpr Place kPlaces[] = {
    {"as on a phone", 1, 0, 0, 0, 0},
    {"in a full screen", 1, 0, 0, 2560, 1600},
    {"at a tenth of the size of ink/", 0.4, 0, 0, 0, 0},
    {"at fifty times the size of ink/", 200, 0, 0, 0, 0},
    {"partly above the area", 1, 0, -80, 0, 0},
    {"far down a page", 1, 1000, 100000, 0, 0},
};

std::vector<models::InkStroke> Put(std::vector<models::InkStroke> strokes, const Place& place) {
  for (auto& stroke : strokes) {
    for (auto& [x, y] : stroke) {
      x = static_cast<int>(std::lround(x * place.scale)) + place.x;
      y = static_cast<int>(std::lround(y * place.scale)) + place.y;
    }
  }
  return strokes;
}

class Test {
 public:
  Test(const char* models, const std::vector<models::InkSample>& letters) : models_(models), pen_(letters) {}

  bool Run(const std::string& line) {
    std::istringstream words(line);
    std::string word;
    words >> word;
    if (word == "language" && words >> language_) return true;
    if (word == "characters" || word == "words" || word == "lines") {
      int options = word == "lines" ? kMultiLine : 0;
      int more = 0;
      if (words >> std::hex >> more) options |= more;
      reader_.reset();
      reader_.emplace(models_, language_, options, word == "characters" ? SCRB_SINGLE_CHARACTER : SCRB_MULTI_CHARACTER);
      return true;
    }
    if (word == "anywhere" && words >> word) return reader_ && CheckPlaces(models::ToUtf16(word));
    if (word == "answers" && words >> word) return reader_ && AnswersOnly(models::ToUtf16(word));
    return reader_ && Check(line);
  }

 private:
  bool AnswersOnly(const std::u16string& alphabet) {
    int written = 0;
    bool right = true;
    for (char16_t letter = 0x80; letter != 0; ++letter) {
      const std::u16string text(1, letter);
      if (models::LanguageOf(letter) != models::LanguageOf(alphabet[0]) || !pen_.CanWrite(text)) continue;
      ++written;
      const models::Lines lines = reader_->Read(pen_.Write(text, 0));
      if (lines.empty() || lines[0].empty()) continue;
      for (const std::u16string& reading : lines[0][0]) {
        if (reading[0] < 0x80 || alphabet.find(reading[0]) != alphabet.npos) continue;
        std::printf("%s is answered for %s\n", models::ToUtf8(reading).c_str(), models::ToUtf8(text).c_str());
        right = false;
      }
    }
    return right && written != 0;
  }

  bool Check(const std::string& line) {
    std::u16string text = models::ToUtf16(line);
    std::replace(text.begin(), text.end(), u'/', u'\n');
    bool right = pen_.CanWrite(text);
    if (!right) std::printf("%s: a letter isn't drawn\n", line.c_str());
    for (unsigned number = 0; number < kTimes && right; ++number) {
      const std::u16string read = models::TextOf(reader_->Read(pen_.Write(text, number)));
      if (read == text) continue;
      std::printf("%s, written for the time %u, is read as %s\n", line.c_str(), number,
                  models::OnOneLine(read).c_str());
      right = false;
    }
    return right;
  }

  bool CheckPlaces(const std::u16string& letters) {
    constexpr int kWords = 150;
    constexpr int kTolerance = kWords * 3 / 100;
    std::minstd_rand random;  // gives the same numbers everywhere
    const auto choose = [&](size_t count) { return (random() >> 8) % count; };
    std::vector<std::u16string> words(kWords);
    for (auto& word : words) {
      word.resize(3 + choose(5));
      for (char16_t& c : word) c = letters[choose(letters.size())];
    }
    int usual = 0;
    bool right = true;
    for (const Place& place : kPlaces) {
      reader_->SetWritingArea(place.width, place.height);
      int count = 0;
      for (unsigned i = 0; i < kWords; ++i) {
        count += models::TextOf(reader_->Read(Put(pen_.Write(words[i], i), place))) == words[i] ? 1 : 0;
      }
      if (&place == kPlaces) usual = count;
      std::printf("%s: %d of %d words\n", place.name, count, kWords);
      right = right && count > 0 && std::abs(count - usual) <= kTolerance;
    }
    reader_->SetWritingArea(0, 0);
    return right;
  }

  const char* models_;
  models::Composer pen_;
  int language_ = 0;
  std::optional<models::Reader> reader_;
};

}  // namespace

int main(int argc, char** argv) {
  std::vector<models::InkSample> letters;
  if (argc != 4 || !models::ReadInk(argv[2], &letters)) return 2;
  Test test(argv[1], letters);
  std::ifstream file(argv[3]);
  int texts = 0;
  int failures = 0;
  for (std::string line; std::getline(file, line); ++texts) {
    if (!line.empty() && line[0] != '#' && !test.Run(line)) ++failures;
  }
  return failures == 0 && texts != 0 ? 0 : 1;
}
