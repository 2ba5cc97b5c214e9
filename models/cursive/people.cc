/*
 * Turns handwritten ink files into analysed words and finds where each letter lies in them. Lines
 * are split into words by the strokes their letters name, words made only of letters get a bent
 * copy, and each sample is analysed on its own into a SpelledWord. FindLetters then needs
 * prototypes: for words of several letters it runs a best-path search over the places where a
 * letter may end, and stores that path as the word's cuts. Random draws happen in one thread
 * before the parallel work starts, so the same folder gives the same bent words on each run.
 */
#include "cursive/people.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <iterator>
#include <numbers>
#include <random>
#include <sstream>
#include <string_view>

#include "common/parallel.h"
#include "lowlevel/base.h"
#include "lowlevel/lowlevel.h"
#include "recognizer/boxes.h"
#include "recognizer/matrix.h"
#include "recognizer/tidyink.h"

namespace models {

namespace {

constexpr int kLongest = 17;  // elements of a letter
constexpr double kOdd = 0.1;  // this share of the words has wrong labels

// Alone, these would be taken for large ones.
constexpr std::u16string_view kOnlyInWords = u"'`\".,:;_~^";

// What it takes off when a letter's prototypes don't fit at all.
constexpr int kUnfit = 100, kUnfitElement = 3;

// A missing file adds nothing, so a folder may hold just some of the kinds of ink.
void ReadIfThere(const std::string& path, std::vector<InkSample>* samples) {
  if (std::filesystem::exists(path)) ReadInk(path, samples);
}

bool IsLetter(char16_t c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

recognizer::Strokes StrokesOf(const std::vector<InkStroke>& ink) {
  recognizer::Strokes strokes;
  for (const InkStroke& stroke : ink) {
    strokes.emplace_back();
    for (const auto& [x, y] : stroke) strokes.back().push_back({x, y});
  }
  return strokes;
}

// Appends each word of a line.
void SplitLine(const InkSample& line, std::vector<InkSample>* words) {
  // A line of one word keeps its strokes as they are, without a look at which letter owns them.
  if (line.text.find(' ') == line.text.npos) {
    words->push_back(line);
    return;
  }
  const std::vector<int> owners = WordsOfStrokes(line);
  size_t begin = 0;
  // Two spaces in a row make an empty word here, which is dropped but still counted, because
  // WordsOfStrokes counts up at each space too. For "to be", begin goes 0, 3, 6 and the loop ends,
  // as 6 is past the size of 5. Strokes marked -1 match no number and are left out.
  for (int number = 0; begin <= line.text.size(); ++number) {
    const size_t end = std::min(line.text.find(' ', begin), line.text.size());
    InkSample word = {line.text.substr(begin, end - begin), line.writer, {}};
    for (size_t i = 0; i < owners.size(); ++i) {
      if (owners[i] == number) word.strokes.push_back(line.strokes[i]);
    }
    if (!word.text.empty() && !word.strokes.empty()) words->push_back(std::move(word));
    begin = end + 1;
  }
}

// The text's letters take up the whole string. The score of each is that of its best prototype.
class Speller {
 public:
  // Keeps references into the word, whose ink must be analysed already and must outlive this
  // object.
  Speller(const recognizer::Prototypes& prototypes, SpelledWord* word)
      : word_(*word), xr_(word->ink.string()), matrix_(prototypes, xr_) {}

  // Sets the cuts, and answers the score for each element; false when the letters don't fill the string.
  bool Find(double* score) {
    std::vector<int> ends;
    for (int i = 0; i < xr_.count; ++i) {
      if (xr_.elements[i].flags & lowlevel::kLetterEnd) ends.push_back(i);
    }
    // A letter spans the elements behind one place up to and including a later one, so two places
    // are the least that can hold a letter.
    const size_t letters = word_.text.size(), places = ends.size();
    word_.cuts.clear();
    if (places < 2) return false;
    constexpr int kNone = INT32_MIN;
    struct Step {
      int score = kNone;
      size_t from = 0;
    };
    // By the letters used and the place where the last one ends.
    std::vector<std::vector<Step>> best(letters + 1, std::vector<Step>(places));
    // Going through the places in rising order is enough: a letter ends behind its beginning, so
    // best[i][begin] is final when begin is reached. The matrix is set once for a beginning and
    // then serves each letter that may start there.
    best[0][0].score = 0;
    for (size_t begin = 0; begin + 1 < places; ++begin) {
      const uint8_t contexts = IsLinked(ends[begin]) ? recognizer::kAnywhere : recognizer::kJoinedOn;
      matrix_.SetStart(ends[begin]);
      for (size_t i = 0; i < letters; ++i) {
        if (best[i][begin].score == kNone) continue;
        const int code = lowlevel::OSToRec(static_cast<uint8_t>(word_.text[i]), word_.language);
        const bool fits = matrix_.CountSym(code, contexts);
        for (size_t end = begin + 1; end < places && ends[end] <= ends[begin] + kLongest; ++end) {
          // A letter that doesn't fit costs points instead of stopping the path, so one strange
          // shape doesn't lose the whole word. Among equal scores the earlier beginning stays,
          // since only a higher one replaces it.
          const int score = best[i][begin].score + ScoreOf(fits, ends[begin], ends[end]);
          if (score > best[i + 1][end].score) best[i + 1][end] = {score, begin};
        }
      }
    }
    // The last letter must end at the last place. Dividing by that element's index makes long and
    // short words comparable for FindLetters.
    if (best[letters].back().score == kNone) return false;
    *score = static_cast<double>(best[letters].back().score) / ends.back();
    // The cuts were cleared above, so this fills them with 0, and cuts[0] stays so; the loop walks
    // back from the end and sets the others.
    word_.cuts.resize(letters + 1);
    for (size_t i = letters, end = places - 1; i > 0; --i) {
      word_.cuts[i] = ends[end];
      end = best[i][end].from;
    }
    return true;
  }

 private:
  // Whether a break stands before the letter that begins behind this element.
  bool IsLinked(int element) const {
    // Movable elements may lie between the break and the letter, so they are stepped over; the
    // first element that is neither ends the search.
    for (int i = element; i >= 0; --i) {
      if (lowlevel::IsXrLink(&xr_.elements[i])) return true;
      if (!lowlevel::GetXrMovable(&xr_.elements[i])) break;
    }
    return false;
  }

  int ScoreOf(bool fits, int begin, int end) const {
    // The matrix holds scores only from first() up to, but without, end(), so the range is tested
    // before reading. An unknown letter of 4 elements gets -100 - 3 * 4 = -112, so long unknown
    // stretches cost more than short ones.
    const bool known = fits && end >= matrix_.first() && end < matrix_.end() && matrix_.score(end) > 0;
    return known ? matrix_.score(end) - recognizer::kStartWeight : -kUnfit - kUnfitElement * (end - begin);
  }

  SpelledWord& word_;
  const lowlevel::xrdata_type& xr_;
  recognizer::Matrix matrix_;
};

}  // namespace

std::vector<int> WordsOfStrokes(const InkSample& line) {
  std::vector<int> words(line.strokes.size(), -1);
  std::istringstream letters(line.letters);
  int word = 0;
  for (const char16_t c : line.text) {
    if (c == ' ') {
      ++word;
      continue;
    }
    std::string letter;
    letters >> letter;
    // The search for '=' starts at 1 so that a letter which is itself '=' isn't taken for the
    // separator: "==3,4" gives strokes 3 and 4. A stroke named by letters of two words goes to the
    // later word.
    std::istringstream strokes(letter.substr(std::min(letter.size(), letter.find('=', 1) + 1)));
    for (std::string stroke; std::getline(strokes, stroke, ',');) {
      const size_t number = std::strtoul(stroke.c_str(), nullptr, 10);
      if (number < words.size()) words[number] = word;
    }
  }
  return words;
}

void BendWord(std::minstd_rand* random, bool swells, std::vector<InkStroke>* strokes) {
  // Gives a value from -most to most. The order of the draws matters: another one in between
  // changes the words bent after it with the same generator.
  const auto some = [random](double most) { return most * (2.0 * ((*random)() >> 8) / (random->max() >> 8) - 1); };
  constexpr double kFiner = 4;  // small units would spoil the lines
  const double lean = some(0.3), width = std::exp(some(0.25)), climb = some(0.07);
  const Box box = BoxOf(*strokes);
  // The results are in units four times finer than the input, so bent strokes can't be mixed with
  // unbent ones. At least 1 is taken as height, as a flat stroke would otherwise lead to a
  // division by zero below.
  const double height = kFiner * std::max(box.bottom - box.top, 1);
  struct Wave {
    double size = 0, pace = 0, phase = 0;
    double operator()(double v) const { return size * std::sin(pace * v + phase); }
  };
  const auto wave = [&](double most) {
    if (!swells) return Wave{};
    // A wave's size is divided by its pace, so its steepness never exceeds `most`, and x +
    // along(x) still grows with x: strokes get stretched or squeezed, not folded back. With a box
    // 100 high, height is 400, a middle pace is 3 / 400, and the size is at most 0.25 * 400 / 3,
    // about 33 fine units.
    const double pace = (3 + some(1.5)) / height;
    return Wave{some(most) / pace, pace, some(std::numbers::pi)};
  };
  const Wave along = wave(0.25), across = wave(0.12), up = wave(0.2), rise = wave(0.08);
  for (InkStroke& stroke : *strokes) {
    for (InkPoint& p : stroke) {
      const double x = kFiner * p.x, y = kFiner * p.y;
      p = {static_cast<int>(std::lround(width * (x + along(x) + across(y)) - lean * y)),
           static_cast<int>(std::lround(y + climb * x + up(y) + rise(x)))};
    }
  }
}

void OrderStrokes(std::vector<InkStroke>* strokes) {
  std::vector<InkStroke> ordered;
  // The order is worked out on a copy before the first stroke is moved away.
  for (const int i : recognizer::ReadingOrder(StrokesOf(*strokes))) ordered.push_back(std::move((*strokes)[i]));
  *strokes = std::move(ordered);
}

std::unique_ptr<SpelledWord> Analyse(const InkSample& sample) {
  auto word = std::make_unique<SpelledWord>();
  word->text = ToUtf8(sample.text);
  word->language = lowlevel::kEnglish;
  const recognizer::TidyInk tidy(StrokesOf(sample.strokes));
  word->ink.points = recognizer::PointsOf(tidy.strokes, recognizer::Frame(tidy.strokes));
  if (!word->ink.Analyse(word->language)) return nullptr;
  // Capitals alone are measured as if they were small letters.
  if (std::none_of(word->text.begin(), word->text.end(), [](char c) { return c >= 'a' && c <= 'z'; })) return word;
  const lowlevel::rc_type& rc = word->ink.rc();
  const double slope = recognizer::GetBaseBord(rc) / 128.0;
  // The slope is in 128ths, so 32 means 0.25. With a trace 400 wide, 0.25 * 400 / 2 = 50 is then
  // taken off the base line.
  word->line = {std::max<double>(rc.line_height, 1), rc.baseline - slope * (rc.trace_box.right - rc.trace_box.left) / 2,
                slope};
  return word;
}

PeoplesInk ReadPeoplesInk(const std::string& folder) {
  PeoplesInk ink;
  std::vector<InkSample> lines;
  for (const char* name : {"words.ink", "cuts.ink"}) ReadIfThere(folder + "/" + name, &lines);
  for (const char* name : {"small.ink", "capitals.ink", "digits.ink", "signs.ink"}) {
    ReadIfThere(folder + "/" + name, &ink.characters);
  }
  for (const InkSample& line : lines) SplitLine(line, &ink.words);
  // What stays is a single printable ASCII character, without the space.
  std::erase_if(ink.characters, [](const InkSample& character) {
    const char16_t c = character.text[0];
    return character.text.size() != 1 || c <= ' ' || c > '~' || kOnlyInWords.find(c) != kOnlyInWords.npos;
  });
  return ink;
}

PeoplesWords ReadPeople(const std::string& folder) {
  PeoplesInk ink = ReadPeoplesInk(folder);
  std::vector<InkSample>& all = ink.words;
  // The characters are added only after this, so digits and signs survive, and they get no bent
  // copy.
  std::erase_if(all, [](const InkSample& word) { return !std::all_of(word.text.begin(), word.text.end(), IsLetter); });
  std::minstd_rand random;
  // The count is taken before the list grows, or the copies would be copied again without end.
  for (size_t i = 0, count = all.size(); i < count; ++i) {
    all.push_back(all[i]);
    BendWord(&random, false, &all.back().strokes);
  }
  std::move(ink.characters.begin(), ink.characters.end(), std::back_inserter(all));
  PeoplesWords words(all.size());
  // Each thread writes only its own slot; the null ones are removed afterwards, which keeps the
  // order.
  Parallel(all.size(), [&](size_t i) { words[i] = Analyse(all[i]); });
  std::erase(words, nullptr);
  return words;
}

void FindLetters(const recognizer::Prototypes& prototypes, PeoplesWords* words) {
  std::vector<double> scores(words->size());
  // Not a vector<bool>, whose neighbours share bytes that several threads would write at once.
  std::vector<char> found(words->size());
  Parallel(words->size(), [&](size_t i) {
    SpelledWord& word = *(*words)[i];
    if (word.text.size() == 1) {
      // A single character takes up its whole string. It isn't marked as found, so it never counts
      // among the worst words below.
      word.cuts = {0, word.ink.string().count - 1};
    } else {
      found[i] = Speller(prototypes, &word).Find(&scores[i]);
    }
  });
  std::vector<size_t> order;
  for (size_t i = 0; i < words->size(); ++i) {
    if (found[i]) order.push_back(i);
  }
  // The index breaks ties, so the same words are dropped each time.
  std::sort(order.begin(), order.end(),
            [&](size_t a, size_t b) { return std::pair(scores[a], a) < std::pair(scores[b], b); });
  // The share is of the words that could be spelled, rounded down: of 57 the worst 5 lose their
  // cuts, of 9 none. The words themselves stay in the list, so callers must expect empty cuts.
  order.resize(static_cast<size_t>(kOdd * static_cast<double>(order.size())));
  for (const size_t i : order) (*words)[i]->cuts.clear();
}

}  // namespace models
