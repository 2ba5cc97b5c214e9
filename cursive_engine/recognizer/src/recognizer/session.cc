#include "recognizer/session.h"

#include <algorithm>
#include <utility>

#include "lowlevel/base.h"
#include "lowlevel/lowlevel.h"
#include "recognizer/answers.h"
#include "recognizer/marks.h"
#include "recognizer/tidyink.h"
#include "recognizer/word.h"

namespace recognizer {

namespace {

// The word cutter's measures are for letters of this height.
constexpr double kLetterHeight = 80;
constexpr double kCutterMargin = 500;  // leaning words need room when they are set upright

int ClampTo16(double v) { return static_cast<int>(std::clamp(v, 0.0, 32'000.0)); }

// The answers may be several words. Each gets its part of all answers, as the first one is divided.
std::vector<std::vector<Answer>> SplitAnswers(const std::vector<Answer>& answers, std::vector<int>* starts) {
  *starts = {0};
  if (answers.empty()) return {{}};
  for (size_t i = 1; i < answers[0].text.size(); ++i) {
    if (answers[0].text[i] == ' ') starts->push_back(answers[0].parts[i].first);
  }
  std::vector<std::vector<Answer>> words(starts->size());
  for (const Answer& answer : answers) {
    std::vector<Answer> parts(words.size(), {{}, answer.score, {}});
    for (size_t i = 0; i < answer.text.size(); ++i) {
      if (answer.text[i] == ' ') continue;
      const auto word = std::upper_bound(starts->begin(), starts->end(), answer.parts[i].first) - starts->begin() - 1;
      parts[word].text += answer.text[i];
      parts[word].parts.push_back(answer.parts[i]);
    }
    for (size_t k = 0; k < words.size(); ++k) {
      if (!parts[k].text.empty()) words[k].push_back(std::move(parts[k]));
    }
  }
  return words;
}

// Changes a value for as long as it lives.
template <typename T>
class Set {
 public:
  Set(T* where, T value) : where_(where), before_(std::exchange(*where, std::move(value))) {}
  ~Set() { *where_ = std::move(before_); }

 private:
  T* where_;
  T before_;
};

// To which of the words that begin at these elements each stroke belongs.
std::vector<size_t> WordsOfStrokes(const WordInk& ink, const std::vector<int>& starts, size_t count) {
  std::vector<size_t> words(count, starts.size());
  std::vector<int> lifts;
  for (size_t i = 1; i < ink.points.size(); ++i) {
    if (ink.points[i].y == lowlevel::kPenLift) lifts.push_back(static_cast<int>(i));
  }
  for (int i = 0; i < ink.string().count; ++i) {
    const lowlevel::xrd_el_type& xr = ink.string().elements[i];
    if (lowlevel::X_IsBreak(&xr)) continue;
    const size_t stroke = std::lower_bound(lifts.begin(), lifts.end(), xr.point) - lifts.begin();
    if (stroke >= count || words[stroke] < starts.size()) continue;
    words[stroke] = std::upper_bound(starts.begin(), starts.end(), i) - starts.begin() - 1;
  }
  // A stroke that gave no element, as a dot's second touch, goes with the one before it.
  for (size_t i = 0; i < count; ++i) {
    if (words[i] == starts.size()) words[i] = i > 0 ? words[i - 1] : 0;
  }
  return words;
}

// Whether two of the words stand clearly apart: a small letter would fit between them, and their own strokes are less
// than half as far from each other.
bool StandApart(const Strokes& strokes, const std::vector<Word>& words) {
  double between = 0, within = 0;
  int64_t end = INT32_MAX;
  for (const Word& word : words) {
    std::vector<Box> boxes;
    for (const int i : word.strokes) boxes.push_back(BoxOf({strokes[i]}));
    std::sort(boxes.begin(), boxes.end(), [](const Box& a, const Box& b) { return a.left < b.left; });
    double* gap = &between;
    for (const Box& box : boxes) {
      *gap = std::max(*gap, static_cast<double>(box.left - end));
      end = gap == &between ? box.right : std::max(end, box.right);
      gap = &within;
    }
  }
  return between > std::max(kTidyHeight, 2 * within);
}

// An English text has no word "l", but for the litres of "2 l milk".
void FindI(std::vector<Word>* words) {
  bool behind_number = false;
  for (Word& word : *words) {
    if (word.readings.empty()) continue;
    if (word.readings[0].text == "l" && !behind_number) {
      // Who meant the other one still finds it.
      std::erase_if(word.readings, [](const Word::Reading& reading) { return reading.text == "I"; });
      word.readings.insert(word.readings.begin(), {"I", word.readings[0].weight});
    }
    const std::string& text = word.readings[0].text;
    behind_number = !text.empty() && lowlevel::IsDigit(static_cast<uint8_t>(text.back()));
  }
}

}  // namespace

Session::Piece Session::AllOf(const Strokes& strokes) {
  Piece all;
  for (const int i : ReadingOrder(strokes)) {
    all.strokes.push_back(i);
    all.ink.push_back(strokes[i]);
  }
  return all;
}

std::vector<Session::Piece> Session::Cut(const Strokes& strokes) {
  const Box box = BoxOf(strokes);
  const auto size = static_cast<double>(std::max(box.right - box.left, box.bottom - box.top));
  const double scale = std::min(kLetterHeight / SmallLetterHeight(strokes),
                                (WordCutter::kMost - 2 * kCutterMargin) / std::max(size, 1.0));
  const auto place = [&](int64_t v) { return static_cast<int>(static_cast<double>(v) * scale + kCutterMargin); };
  // Where several words are likely, the word list tells. Without one the gap alone has to.
  const bool has_words = settings_.sources & kVocabularies && (settings_.main != nullptr || settings_.user != nullptr);
  WordCutter cutter = cutter_;  // which stays as it is if memory runs out
  cutter.set_settings({.threshold = has_words ? kSureGap - 1 : 0, .sensitivity = sensitivity_});
  std::vector<int> numbers;
  std::vector<StrokePoint> placed;
  for (const int i : ReadingOrder(strokes)) {
    placed.clear();
    for (const auto& [x, y] : strokes[i]) placed.push_back({place(x - box.left), place(y - box.top)});
    if (cutter.Add(placed)) numbers.push_back(i);
  }
  cutter.Finish();
  std::vector<Piece> pieces;
  const CutWord* divided = nullptr;  // the word whose second half comes next
  for (const CutWord& word : cutter.words()) {
    if (divided == nullptr) {
      Piece& piece = pieces.emplace_back();
      piece.slant = word.slant;
      if (word.measured) {
        piece.line_height = word.line_height / scale;
        piece.baseline = (word.line_y + word.line_height / 2.0 - kCutterMargin) / scale + static_cast<double>(box.top);
      }
    }
    Piece& piece = pieces.back();
    const bool divides = word.hyphen && divided == nullptr && &word != &cutter.words().back();
    const size_t count = word.strokes.size() - divides;
    for (size_t i = 0; i < count; ++i) {
      piece.strokes.push_back(numbers[word.strokes[i]]);
      piece.ink.push_back(strokes[piece.strokes.back()]);
      piece.gaps.push_back(word.gaps[i]);
      piece.parts.push_back(word.parts[i] + (divided == nullptr ? 0 : divided->parts.back()));
      if (divided == nullptr) continue;
      // It goes where the hyphen was.
      const auto dx = static_cast<int64_t>((divided->right - word.left) / scale);
      const auto dy = static_cast<int64_t>((divided->line_y - word.line_y) / scale);
      for (StrokePoint& p : piece.ink.back()) {
        p = {static_cast<int32_t>(p.x + dx), static_cast<int32_t>(p.y + dy)};
      }
    }
    if (divides) {
      piece.hyphen = numbers[word.strokes.back()];
      piece.gaps.back() = 0;
    }
    divided = divides ? &word : nullptr;
  }
  cutter_ = std::move(cutter);
  return pieces;
}

std::vector<Word> Session::Recognize(const Strokes& ink, bool one_word, const Stop& stop, Known* known) {
  const TidyInk tidy(ink);
  const Strokes& strokes = tidy.strokes;
  // Words that are read ahead are worth their time, even if somebody calls.
  const Set<const Stop*> stops(&settings_.stop, stop && !ahead_ ? &stop : nullptr);
  std::vector<Word> words;
  std::vector<Piece> pieces;
  if (one_word) {
    pieces.push_back(AllOf(strokes));
    if (pieces[0].ink.empty()) return words;
  } else {
    pieces = Cut(strokes);
  }
  for (const Piece& piece : pieces) {
    if (stop && stop()) break;
    // Where the other half of a divided word stands depends on the rest of the ink.
    if (known == nullptr || piece.hyphen >= 0) {
      const size_t count = words.size();
      ReadPiece(piece, &words);
      if (!settings_.stopped()) continue;
      words.resize(count);
      break;
    }
    std::vector<double> key = {tidy.scale(), piece.line_height, piece.baseline, static_cast<double>(piece.slant)};
    for (const auto* numbers : {&piece.strokes, &piece.gaps, &piece.parts}) {
      key.insert(key.end(), numbers->begin(), numbers->end());
    }
    auto found = known->find(key);
    if (found == known->end()) {
      std::vector<Word> own;
      ReadPiece(piece, &own);
      if (settings_.stopped()) break;
      found = known->emplace(std::move(key), std::move(own)).first;
    }
    words.insert(words.end(), found->second.begin(), found->second.end());
  }
  if (!one_word && !(stop && stop())) JoinWords(strokes, &words);
  if (settings_.language == lowlevel::kEnglish && settings_.capitals && words.size() > 1) FindI(&words);
  return words;
}

// Letters that stand far apart look like short words. If all of them make up one of the word list, they were that.
void Session::JoinWords(const Strokes& strokes, std::vector<Word>* words) const {
  constexpr size_t kMostWords = 6, kMostLetters = 14;
  constexpr int kNear = 20;  // how much lower the whole may score
  // Words that are well read stay apart, for many a list has a compound of them.
  constexpr int kNearWords = 4, kWellRead = 65;
  if (words->size() < 2 || words->size() > kMostWords || cutter_.words().back().line > 0) return;
  size_t letters = 0;
  double score = 0;
  bool are_words = true;
  for (const Word& word : *words) {
    const size_t length = word.readings.empty() ? 1 : word.readings[0].text.size();
    if (!word.readings.empty()) score += static_cast<double>(length) * word.readings[0].weight;
    letters += length;
    are_words = are_words && !word.readings.empty() && StandingOf(word.readings[0].text, settings_) > 0;
  }
  if (letters > kMostLetters || (are_words && StandApart(strokes, *words))) return;
  std::vector<Word> whole;
  if (!Read(AllOf(strokes), &whole) || whole.size() != 1) return;
  const Word::Reading& reading = whole[0].readings[0];
  if (StandingOf(reading.text, settings_) == 0) return;
  const auto all = static_cast<double>(letters);
  const int near = are_words && score >= kWellRead * all ? kNearWords : kNear;
  if ((reading.weight + near) * all >= score) *words = std::move(whole);
}

std::vector<Word> Session::RecognizeCharacter(const Strokes& ink, int line_height, int baseline) {
  const TidyInk tidy(ink);
  Piece piece = AllOf(tidy.strokes);
  if (piece.ink.empty()) return {};
  double rise = 0;  // above the line, in heights of small letters
  if (line_height > 0) {
    // Who doesn't keep to the line still means it.
    const Box box = BoxOf(piece.ink);
    const auto top = static_cast<double>(box.top), bottom = static_cast<double>(box.bottom);
    double height = line_height * tidy.scale(), base = tidy.Y(baseline);
    if (2 * (bottom - top) > height && bottom < base) base -= std::min(height / 2, base - bottom);
    rise = (base - top) / height;
    height = std::min(height, std::max(1.0, base - top));
    piece.line_height = height;
    piece.baseline = base;
    piece.sure_line = true;
  }
  std::vector<Word> words;
  const Set one_letter(&settings_.one_letter, true);
  (void)Read(piece, &words);
  if (rise > 0 && !words[0].readings.empty()) SetCase(rise, &words[0]);
  return words;
}

// Of letters that look like their capitals the line alone tells which was meant.
void Session::SetCase(double rise, Word* word) const {
  constexpr double kCapital = 1.5;
  std::string& text = word->readings[0].text;
  const auto letter = static_cast<uint8_t>(text[0]);
  if (text.size() != 1 || !lowlevel::IsAlpha(letter) || !HasOneShape(letter, settings_.language)) return;
  const bool capital = settings_.upper_case || (settings_.capitals && rise > kCapital);
  const std::string before = text;
  text[0] = static_cast<char>(capital ? lowlevel::ToUpper(letter) : lowlevel::ToLower(letter));
  for (size_t i = 1; i < word->readings.size() && text != before; ++i) {
    if (word->readings[i].text == text) word->readings[i].text = before;
  }
}

std::vector<Word> Session::ReadAhead(const Strokes& strokes, const Stop& stop, Known* known) {
  const Set cutter(&cutter_, cutter_);
  const Set ahead(&ahead_, true);
  return Recognize(strokes, false, stop, known);
}

void Session::ReadPiece(const Piece& piece, std::vector<Word>* words) const {
  const size_t count = words->size();
  if (Read(piece, words) || piece.parts.empty()) return;
  // Something that is no word may have spoilt its neighbours: then all doubtful gaps part words.
  const int last = *std::max_element(piece.parts.begin(), piece.parts.end());
  if (last == 0) return;
  words->resize(count);
  for (int part = 0; part <= last; ++part) {
    Piece own = piece;
    own.strokes.clear();
    own.ink.clear();
    own.gaps.clear();
    if (part < last) own.hyphen = -1;
    for (size_t i = 0; i < piece.parts.size(); ++i) {
      if (piece.parts[i] != part) continue;
      own.strokes.push_back(piece.strokes[i]);
      own.ink.push_back(piece.ink[i]);
      own.gaps.push_back(piece.gaps[i]);
    }
    if (!own.ink.empty()) Read(own, words);
  }
}

// An apostrophe over joined letters is easily taken for a dot, or for none. Where a mark is left over, or no word fits
// well, the ink is read once more without each stroke that may be one.
void Session::FindApostrophe(ExpectedLine line, const std::vector<int>& gaps, WordInk* ink,
                             std::vector<Answer>* answers) const {
  constexpr size_t kTried = 2;
  constexpr double kLowest = 0.15;                     // in heights of small letters
  constexpr int kSure = 85, kBehind = 5, kAhead = 10;  // points of a score
  if (settings_.one_letter || answers->empty()) return;
  const Answer before = answers->front();
  std::vector<Tick> ticks = FindTicks(ink->rc());
  const bool left_over = static_cast<int>(ticks.size()) > CountTicks(before.text);
  if (!left_over && before.score >= kSure && StandingOf(before.text, settings_) > 0) return;
  // Quotes stand beside the letters.
  int left = INT16_MAX, right = INT16_MIN;
  for (int i = 0; i < static_cast<int>(ink->points.size()); ++i) {
    const auto [x, y] = ink->points[i];
    const auto has = [&](const Tick& tick) { return tick.first <= i && i < tick.end; };
    if (y == lowlevel::kPenLift || std::any_of(ticks.begin(), ticks.end(), has)) continue;
    left = std::min<int>(left, x);
    right = std::max<int>(right, x);
  }
  std::erase_if(ticks, [&](const Tick& tick) {
    return tick.height() < std::max<double>(tick.width(), kLowest * ink->rc().line_height) || tick.x() <= left ||
           tick.x() >= right;
  });
  std::sort(ticks.begin(), ticks.end(), [](const Tick& a, const Tick& b) { return a.height() > b.height(); });
  ticks.resize(std::min(ticks.size(), kTried));

  line.slant = 0;  // the points are upright now
  SearchSettings settings = settings_;
  const std::vector<lowlevel::PS_point_type> points = ink->points;
  int least = before.score + (left_over ? -kBehind : kAhead);
  for (const Tick& tick : ticks) {
    WordInk rest;
    rest.points = points;
    rest.points.erase(rest.points.begin() + tick.first, rest.points.begin() + tick.end);  // its pen lift stays
    if (!rest.Analyse(settings.language, line, settings.stop)) continue;
    rest.MarkGaps(gaps);
    settings.apostrophe = tick.x();
    std::vector<Answer> own = Search(rest.string(), rest.rc(), settings);
    if (own.empty()) continue;
    // Of "its" and "it's" the mark alone decides.
    std::string letters = own[0].text;
    std::erase(letters, '\'');
    if (own[0].score < least && !(left_over && letters == before.text)) continue;
    least = own[0].score;
    *answers = std::move(own);
    ink->Swap(&rest);
  }
  // Who meant the other one still finds it.
  const auto is_word = [](const Answer& answer) { return answer.text.find(' ') == answer.text.npos; };
  if (settings_.max_answers > 1 && settings.apostrophe && answers->front().text != before.text && is_word(before) &&
      is_word(answers->front())) {
    answers->resize(std::min<size_t>(answers->size(), settings_.max_answers - 1));
    answers->insert(answers->begin() + 1, before);
    (*answers)[1].score = std::min(before.score, answers->front().score);
  }
}

// Appends the words, or one without readings.
bool Session::Read(const Piece& piece, std::vector<Word>* words) const {
  WordInk ink;
  const Frame frame(piece.ink);
  ink.points = PointsOf(piece.ink, frame);
  const ExpectedLine line = {ClampTo16(piece.line_height * frame.scale()), ClampTo16(frame.PlaceY(piece.baseline)),
                             piece.slant, piece.sure_line};
  std::vector<std::vector<Answer>> answers(1);
  std::vector<int> starts = {0};
  if (ink.Analyse(settings_.language, line, settings_.stop)) {
    ink.MarkGaps(piece.gaps);
    std::vector<Answer> all = Search(ink.string(), ink.rc(), settings_);
    FindApostrophe(line, piece.gaps, &ink, &all);
    LowerInitials(ink.string(), settings_, &all);
    answers = SplitAnswers(all, &starts);
  }
  const size_t first = words->size();
  for (std::vector<Answer>& own : answers) {
    Word& word = words->emplace_back();
    for (Answer& answer : FinishAnswers(std::move(own), settings_)) {
      word.readings.push_back({std::move(answer.text), answer.score});
    }
  }
  const std::vector<size_t> owners = WordsOfStrokes(ink, starts, piece.strokes.size());
  for (size_t i = 0; i < piece.strokes.size(); ++i) (*words)[first + owners[i]].strokes.push_back(piece.strokes[i]);
  if (piece.hyphen >= 0) words->back().strokes.push_back(piece.hyphen);
  for (size_t i = first; i < words->size(); ++i) std::sort((*words)[i].strokes.begin(), (*words)[i].strokes.end());
  return !words->back().readings.empty();
}

}  // namespace recognizer
