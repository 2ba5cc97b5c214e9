#include "recognizer/session.h"

#include <algorithm>
#include <utility>

#include "lowlevel/lowlevel.h"
#include "recognizer/answers.h"
#include "recognizer/word.h"

namespace recognizer {

namespace {

// The analysis works with 16 bits, and its steps add widths and heights.
constexpr int64_t kLargest = 6500;
constexpr int kMargin = 100;
constexpr size_t kMostPoints = lowlevel::kMaxPoints - 2;

// The word cutter's measures are for letters of this height.
constexpr double kLetterHeight = 80;
constexpr double kCutterMargin = 500;  // leaning words need room when they are set upright

int ClampTo16(double v) { return static_cast<int>(std::clamp(v, 0.0, 32'000.0)); }

struct Box {
  int64_t left = INT32_MAX, top = INT32_MAX, right = INT32_MIN, bottom = INT32_MIN;
};

Box BoxOf(const Strokes& strokes) {
  Box box;
  for (const auto& stroke : strokes) {
    for (const auto& [x, y] : stroke) {
      box.left = std::min<int64_t>(box.left, x);
      box.right = std::max<int64_t>(box.right, x);
      box.top = std::min<int64_t>(box.top, y);
      box.bottom = std::max<int64_t>(box.bottom, y);
    }
  }
  return box;
}

// How the analysis takes a word: moved to the origin, and made smaller when it is too large.
struct Frame {
  explicit Frame(const Strokes& word)
      : box(BoxOf(word)), size(std::max({box.right - box.left, box.bottom - box.top, kLargest})) {}
  int16_t Place(int64_t v) const { return static_cast<int16_t>(v * kLargest / size + kMargin); }

  Box box;
  int64_t size;
};

// With pen lifts.
std::vector<lowlevel::PS_point_type> PointsOf(const Strokes& word, const Frame& frame) {
  size_t count = 0;
  for (const auto& stroke : word) count += stroke.size() + 1;
  // Pens that report too often lose points evenly.
  const size_t step = count / kMostPoints + 1;
  std::vector<lowlevel::PS_point_type> points = {{0, lowlevel::kPenLift}};
  for (const auto& stroke : word) {
    for (size_t k = 0; k < stroke.size(); k += step)
      points.push_back({frame.Place(stroke[k].x - frame.box.left), frame.Place(stroke[k].y - frame.box.top)});
    points.push_back({0, lowlevel::kPenLift});
  }
  return points;
}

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

}  // namespace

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

std::vector<Word> Session::Recognize(const Strokes& strokes, bool one_word, const Stop& stop, Known* known) {
  // Words that are read ahead are worth their time, even if somebody calls.
  const Set<const Stop*> stops(&settings_.stop, stop && !ahead_ ? &stop : nullptr);
  std::vector<Word> words;
  std::vector<Piece> pieces;
  if (one_word) {
    Piece all;
    for (const int i : ReadingOrder(strokes)) {
      all.strokes.push_back(i);
      all.ink.push_back(strokes[i]);
    }
    if (!all.ink.empty()) pieces.push_back(std::move(all));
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
    std::vector<double> key = {piece.line_height, piece.baseline, static_cast<double>(piece.slant)};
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
  return words;
}

std::vector<Word> Session::RecognizeCharacter(const Strokes& strokes, int line_height, int baseline) {
  Piece piece;
  for (int i = 0; i < static_cast<int>(strokes.size()); ++i) {
    if (strokes[i].empty()) continue;
    piece.strokes.push_back(i);
    piece.ink.push_back(strokes[i]);
  }
  if (piece.ink.empty()) return {};
  if (line_height > 0) {
    // Who doesn't keep to the line still means it.
    const Box box = BoxOf(piece.ink);
    int64_t height = line_height, base = baseline;
    if (2 * (box.bottom - box.top) > height && box.bottom < base) base -= std::min(height / 2, base - box.bottom);
    height = std::min(height, std::max<int64_t>(1, base - box.top));
    piece.line_height = static_cast<double>(height);
    piece.baseline = static_cast<double>(base);
    piece.sure_line = true;
  }
  std::vector<Word> words;
  const Set one_letter(&settings_.one_letter, true);
  (void)Read(piece, &words);
  return words;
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

// Appends the words, or one without readings.
bool Session::Read(const Piece& piece, std::vector<Word>* words) const {
  WordInk ink;
  const Frame frame(piece.ink);
  ink.points = PointsOf(piece.ink, frame);
  const double scale = static_cast<double>(kLargest) / static_cast<double>(frame.size);
  const double baseline = (piece.baseline - static_cast<double>(frame.box.top)) * scale + kMargin;
  const ExpectedLine line = {ClampTo16(piece.line_height * scale), ClampTo16(baseline), piece.slant, piece.sure_line};
  std::vector<std::vector<Answer>> answers(1);
  std::vector<int> starts = {0};
  if (ink.Analyse(settings_.language, line)) {
    ink.MarkGaps(piece.gaps);
    answers = SplitAnswers(Search(ink.string(), ink.rc(), settings_), &starts);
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
