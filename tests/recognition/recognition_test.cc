// Writes the texts of a file with the letters of ink/, recognises them and compares:
//
//   recognition_test MODELS INK TEXTS [--answers]       with all that is read, to compare processors
//
// A line of TEXTS is a text, "/" parting its lines, or "#" and a comment, or a setting for the texts below:
//
//   language 3                                  ids of the C interface
//   characters | words | lines [OPTIONS]        what a text is, and options in hexadecimal
//
// or a statement about letters:
//
//   answers ALPHABET     whatever letter of its script is written, only these letters, digits and signs are answered
//   anywhere LETTERS     words of these letters are read equally well wherever and however large they are written
//   bent 90 LETTERS      so many percent of their samples are read rightly after bending them
//   turned 90 LETTERS    the same with the last stroke written first
//   syllables 90 가나      the same of Hangul, put together of single letters
//   sentences 85 TEXTS   so many percent of the syllables of Hangul texts are read rightly, of all together
//   steady LETTERS       the first answer is the same elsewhere on the page, after another letter, with fewer answers
//   late TEXT            it is read with its first stroke written last
//   small 60 ヤ ャヤ     written as high as that in an area 200 high, the letter has these first answers
//   joined 90 WORD...    so many percent of these words are read when each is written in one go by the hands of ink/,
//                        wherever and however large, and a scribble between two words costs neither
//   signs SIGNS          the texts below have these signs instead of the usual ones
//   only LETTERS         the user's set: no other letter of its case is answered, whatever is written

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <map>
#include <optional>
#include <random>
#include <sstream>

#include "common/bend.h"
#include "common/compose.h"
#include "common/joined.h"
#include "common/reader.h"
#include "common/syllables.h"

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
  Test(const char* models, const std::vector<models::InkSample>& letters, bool prints_answers)
      : models_(models), prints_answers_(prints_answers), letters_(letters), pen_(letters), hangul_pen_(letters) {}

  bool Run(const std::string& line) {
    std::istringstream words(line);
    std::string word;
    words >> word;
    if (word == "language") {
      languages_.assign(std::istream_iterator<int>(words), {});
      return !languages_.empty();
    }
    if (word == "characters" || word == "words" || word == "lines") {
      int options = word == "lines" ? kMultiLine : 0;
      int more = 0;
      if (words >> std::hex >> more) options |= more;
      reader_.reset();
      reader_.emplace(models_, languages_[0], options,
                      word == "characters" ? SCRB_SINGLE_CHARACTER : SCRB_MULTI_CHARACTER);
      if (prints_answers_) reader_->PrintAnswers();
      std::for_each(languages_.begin() + 1, languages_.end(), [this](int id) { reader_->AddLanguage(id); });
      return true;
    }
    if (word == "anywhere" && words >> word) return reader_ && CheckPlaces(models::ToUtf16(word));
    if (word == "answers" && words >> word) return reader_ && AnswersOnly(models::ToUtf16(word));
    int rate = 0;
    const bool turned = word == "turned";
    if (turned || word == "bent") {
      return words >> rate >> word && reader_ && ReadsBent(rate, models::ToUtf16(word), turned);
    }
    if (word == "syllables") return words >> rate >> word && reader_ && ReadsSyllables(rate, models::ToUtf16(word));
    if (word == "sentences" && words >> rate) return reader_ && ReadsSentences(rate, words);
    if (word == "joined" && words >> rate) {
      return reader_ && ReadsJoined(rate, {std::istream_iterator<std::string>(words), {}});
    }
    if (word == "steady" && words >> word) return reader_ && StaysTheSame(models::ToUtf16(word));
    std::string answers;
    if (word == "small" && words >> rate >> word >> answers) {
      return reader_ && ReadsSized(rate, models::ToUtf16(word), models::ToUtf16(answers));
    }
    if (word == "signs" && words >> word && reader_) {
      reader_->SetUserCharSet(models::ToUtf16(word));
      return true;
    }
    if (word == "only" && words >> word) return reader_ && KeepsToSet(models::ToUtf16(word));
    if (word == "late" && words >> word) return reader_ && Check(word, true);
    return reader_ && Check(line, false);
  }

 private:
  template <typename Action>
  void ForEachBent(const std::u16string& letters, Action action) {
    unsigned written = 0;
    for (const models::InkSample& sample : letters_) {
      if (sample.text.size() != 1 || letters.find(sample.text) == letters.npos) continue;
      for (unsigned number = 0; number < kTimes; ++number) action(sample, models::Bend(sample.strokes, written++));
    }
  }

  bool StaysTheSame(const std::u16string& letters) {
    constexpr int kMove = 1500;
    std::vector<std::pair<std::vector<models::InkStroke>, std::u16string>> answers;
    ForEachBent(letters, [&](const models::InkSample&, std::vector<models::InkStroke> ink) {
      const std::u16string read = models::TextOf(reader_->Read(ink));
      for (models::InkStroke& stroke : ink) {
        for (auto& [x, y] : stroke) {
          x += kMove;
          y += kMove;
        }
      }
      answers.emplace_back(std::move(ink), read);
    });
    reader_->SetCandidateSize(1);
    std::reverse(answers.begin(), answers.end());
    bool same = !answers.empty();
    for (const auto& [ink, before] : answers) {
      const std::u16string read = models::TextOf(reader_->Read(ink));
      if (read == before) continue;
      std::printf("%s is read as %s another time\n", models::ToUtf8(before).c_str(), models::ToUtf8(read).c_str());
      same = false;
    }
    return same;
  }

  bool ReadsJoined(int rate, const std::vector<std::string>& words) {
    constexpr int kWordGap = 110;
    std::map<std::string, std::vector<models::InkSample>> writers;
    for (const models::InkSample& sample : letters_) writers[sample.writer].push_back(sample);
    std::vector<models::JoinedPen> pens;
    for (const auto& [writer, samples] : writers) {
      models::JoinedPen pen;
      pen.AddLetters(samples);
      if (pen.CanWrite("abcdefghijklmnopqrstuvwxyz")) pens.push_back(std::move(pen));
    }
    bool right = !pens.empty() && !words.empty();
    for (const Place& place : kPlaces) {
      int written = 0, read = 0;
      for (const models::JoinedPen& pen : pens) {
        for (const std::string& word : words) {
          const std::string text =
              models::ToUtf8(models::TextOf(reader_->Read(Put(models::StrokesOf(pen.Write(word, {})), place))));
          ++written;
          read += text == word;
          if (text != word && &place == kPlaces) std::printf("%s is read as %s\n", word.c_str(), text.c_str());
        }
      }
      std::printf("%s: %d of %d joined words\n", place.name, read, written);
      right = right && 100 * read >= rate * written;
    }

    std::vector<models::InkStroke> line = models::StrokesOf(pens[0].Write(words[0], {}));
    int left = models::BoxOf(line).right + kWordGap;
    models::InkStroke scribble;
    for (int i = 0; i < 200; ++i) scribble.push_back({left + i * 37 % 150, 500 + i * 53 % 90});
    line.push_back(scribble);
    left = models::BoxOf(line).right + kWordGap;
    for (models::InkStroke& stroke : models::StrokesOf(pens[0].Write(words.back(), {.left = left}))) {
      line.push_back(stroke);
    }
    const std::string text = models::ToUtf8(models::TextOf(reader_->Read(line)));
    if (!text.starts_with(words[0] + " ") || !text.ends_with(" " + words.back())) {
      std::printf("with a scribble between them: %s\n", text.c_str());
      right = false;
    }

    // Nobody said that there would be more than one line.
    constexpr int kLineDistance = 300;
    std::vector<models::InkStroke> lines = StrokesOf(pens[0].Write(words[0], {}));
    for (models::InkStroke& stroke : StrokesOf(pens[0].Write(words.back(), {.baseline = 600 + kLineDistance}))) {
      lines.push_back(stroke);
    }
    const std::string both = models::ToUtf8(models::TextOf(reader_->Read(lines)));
    if (both != words[0] + " " + words.back()) {
      std::printf("one above the other: %s\n", both.c_str());
      right = false;
    }
    return right;
  }

  bool ReadsSized(int height, const std::u16string& letter, const std::u16string& answers) {
    constexpr int kAreaHeight = 200;
    reader_->SetWritingArea(2 * kAreaHeight, kAreaHeight, 50);
    bool right = pen_.CanWrite(letter);
    ForEachBent(letter, [&](const models::InkSample& sample, const std::vector<models::InkStroke>&) {
      // On the lower edge of the area.
      const models::Box box = models::BoxOf(sample.strokes);
      std::vector<models::InkStroke> ink = sample.strokes;
      for (models::InkStroke& stroke : ink) {
        for (auto& [x, y] : stroke) {
          x = (x - box.left) * height / (box.bottom - box.top);
          y = kAreaHeight - (box.bottom - y) * height / (box.bottom - box.top);
        }
      }
      const models::Lines lines = reader_->Read(ink);
      std::u16string read;
      if (!lines.empty() && !lines[0].empty()) {
        for (const std::u16string& reading : lines[0][0]) read += reading;
      }
      if (read.compare(0, answers.size(), answers) == 0) return;
      std::printf("%s, %d high, is read as %s\n", models::ToUtf8(letter).c_str(), height, models::ToUtf8(read).c_str());
      right = false;
    });
    return right;
  }

  bool KeepsToSet(const std::u16string& set) {
    reader_->SetUserCharSet(set);
    const std::u16string alphabet = u"abcdefghijklmnopqrstuvwxyz";
    bool right = true;
    ForEachBent(alphabet, [&](const models::InkSample& sample, const std::vector<models::InkStroke>& ink) {
      const models::Lines lines = reader_->Read(ink);
      if (lines.empty() || lines[0].empty()) return;
      for (const std::u16string& reading : lines[0][0]) {
        const bool is_capital = models::IgnoreCase(reading) != reading;
        if (is_capital || set.find(reading) != set.npos) continue;
        std::printf("%s is answered for %s\n", models::ToUtf8(reading).c_str(), models::ToUtf8(sample.text).c_str());
        right = false;
      }
    });
    return right;
  }

  bool ReadsBent(int rate, const std::u16string& letters, bool turned) {
    int written = 0;
    int right = 0;
    std::string wrong;
    ForEachBent(letters, [&](const models::InkSample& sample, std::vector<models::InkStroke> ink) {
      if (turned) std::rotate(ink.begin(), ink.end() - 1, ink.end());
      const std::u16string read = models::TextOf(reader_->Read(ink));
      ++written;
      if (read == sample.text) {
        ++right;
      } else {
        wrong += " " + models::ToUtf8(sample.text) + sample.writer + ":" + models::ToUtf8(read);
      }
    });
    std::printf("%d of %d bent letters are read, wrong are%s\n", right, written, wrong.c_str());
    return written != 0 && 100 * right >= rate * written;
  }

  bool ReadsSyllables(int rate, const std::u16string& syllables) {
    unsigned written = 0;
    int right = 0;
    std::string wrong;
    for (const char16_t syllable : syllables) {
      for (unsigned number = 0; number < kTimes; ++number) {
        const std::u16string read = models::TextOf(reader_->Read(hangul_pen_.Write(syllable, written++).strokes));
        if (read == std::u16string(1, syllable)) {
          ++right;
        } else {
          wrong += " " + models::ToUtf8({syllable}) + ":" + models::ToUtf8(read);
        }
      }
    }
    std::printf("%d of %u syllables are read, wrong are%s\n", right, written, wrong.c_str());
    return written != 0 && 100 * right >= rate * static_cast<int>(written);
  }

  bool ReadsSentences(int rate, std::istream& texts) {
    size_t written = 0;
    size_t wrong = 0;
    for (std::string line; std::getline(texts >> std::ws, line, '/');) {
      std::u16string text = models::ToUtf16(line);
      std::u16string read = models::TextOf(reader_->Read(hangul_pen_.WriteLine(text, static_cast<unsigned>(written))));
      std::printf("%s is read as %s\n", line.c_str(), models::OnOneLine(read).c_str());
      std::erase(text, u' ');
      std::erase(read, u' ');
      written += text.size();
      wrong += models::CountWrongLetters(text, read);
    }
    return written != 0 && 100 * wrong <= (100 - static_cast<size_t>(rate)) * written;
  }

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

  bool Check(const std::string& line, bool is_late) {
    std::u16string text = models::ToUtf16(line);
    std::replace(text.begin(), text.end(), u'/', u'\n');
    const bool is_hangul = hangul_pen_.CanWrite(text[0]);
    bool right = is_hangul || pen_.CanWrite(text);
    if (!right) std::printf("%s: a letter isn't drawn\n", line.c_str());
    for (unsigned number = 0; number < kTimes && right; ++number) {
      std::vector<models::InkStroke> ink = is_hangul ? hangul_pen_.WriteLine(text, number) : pen_.Write(text, number);
      if (is_late) std::rotate(ink.begin(), ink.begin() + 1, ink.end());
      const std::u16string read = models::TextOf(reader_->Read(ink));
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
  const bool prints_answers_;
  const std::vector<models::InkSample>& letters_;
  models::Composer pen_;
  models::SyllableComposer hangul_pen_;
  std::vector<int> languages_ = {0};
  std::optional<models::Reader> reader_;
};

}  // namespace

int main(int argc, char** argv) {
  std::vector<models::InkSample> letters;
  const bool prints_answers = argc == 5 && std::string_view(argv[4]) == "--answers";
  if (argc != 4 + (prints_answers ? 1 : 0) || !models::ReadInk(argv[2], &letters)) return 2;
  Test test(argv[1], letters, prints_answers);
  std::ifstream file(argv[3]);
  int texts = 0;
  int failures = 0;
  for (std::string line; std::getline(file, line); ++texts) {
    if (!line.empty() && line[0] != '#' && !test.Run(line)) ++failures;
  }
  return failures == 0 && texts != 0 ? 0 : 1;
}
