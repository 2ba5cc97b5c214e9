// Trains the net that finds the gaps between words, and prints its weights, which are compiled in:
//
//   gap_net WORD_LIST PEOPLE INK_FILE... > cursive_engine/recognizer/src/recognizer/gapnet.inc
//
// PEOPLE is a folder with a file cuts.ink: lines that people wrote, whose letters are known.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <functional>
#include <random>
#include <string>
#include <vector>

#include "cursive/people.h"
#include "cursive/prototype_maker.h"
#include "hwr/arrangestroke/findlines.h"
#include "lowlevel/base.h"
#include "recognizer/tidyink.h"
#include "recognizer/wordcutter.h"

namespace {

// One gap of a line with its answer: `ends_word` is 1 where the ink on its two sides belongs to
// different words, and 0 where both sides are the same word. The features are raw here; only the
// trainer's own copy is normalised.
struct Sample {
  recognizer::GapFeatures gap;
  float ends_word;
};

}  // namespace

namespace recognizer {

// Looks at the gaps of a line as the cutter sees them.
class GapReader {
 public:
  // `words` tells whose each stroke is.
  static void Read(const Strokes& line, const std::vector<int>& words, std::vector<Sample>* samples) {
    // The margin is kept on both sides, so the widest line still fits within the cutter's kMost.
    constexpr double kMargin = 500, kHeight = 80, kMost = WordCutter::kMost - 2 * kMargin;
    const TidyInk tidy(line);
    int32_t left = INT32_MAX, top = INT32_MAX, right = INT32_MIN;
    for (const auto& stroke : tidy.strokes) {
      for (const auto& [x, y] : stroke) {
        left = std::min(left, x);
        right = std::max(right, x);
        top = std::min(top, y);
      }
    }
    // Tidied ink is brought to the cutter's height, or made smaller still where it would be too
    // wide. Ink without width counts as 1 wide, so that nothing is divided by 0.
    const double scale = std::min(kHeight / kTidyHeight, kMost / std::max(right - left, 1));
    WordCutter cutter;
    std::vector<int> owners;
    for (size_t i = 0; i < tidy.strokes.size(); ++i) {
      std::vector<StrokePoint> placed;
      for (const auto& [x, y] : tidy.strokes[i]) {
        placed.push_back(
            {static_cast<int32_t>((x - left) * scale + kMargin), static_cast<int32_t>((y - top) * scale + kMargin)});
      }
      // `owners` runs parallel to the strokes that the cutter took, not to `words`: a stroke that
      // it refuses must leave no entry, or all later ones would be shifted. Tidying has to keep
      // the strokes' numbers for words[i] to be right.
      if (cutter.Add(placed)) owners.push_back(words[i]);
    }
    cutter.Finish();
    if (cutter.lines_ != 1) return;  // something lies far from the rest
    const std::vector<GapFeatures> gaps = cutter.DescribeGaps();
    for (size_t i = 0; i < gaps.size(); ++i) {
      // Described gap i is line.gaps[i + 1], as the cutter's list also holds the edge before the
      // first ink. The ink before it lies between entries i and i + 1, the ink behind it between i
      // + 1 and i + 2.
      const int before = OwnerOf(cutter.line_, i, owners), behind = OwnerOf(cutter.line_, i + 1, owners);
      if (before >= 0 && behind >= 0) samples->push_back({gaps[i], before == behind ? 0.0f : 1.0f});
    }
  }

 private:
  // Whose most of the ink behind a gap is; -1 for nobody's. Marks may stand over other words, and count only where
  // there is nothing else.
  static int OwnerOf(const WordCutter::Line& line, size_t gap, const std::vector<int>& owners) {
    // Gaps bound the ink from both sides: it begins where this gap ends and goes on to the start
    // of the next.
    const int from = line.gaps[gap].end, to = line.gaps[gap + 1].start;
    int owner = -1, most = 0;
    bool faint = true;
    for (size_t k = 0; k < owners.size(); ++k) {
      const WordCutter::Stroke& s = line.strokes[k];
      const int shared = std::min(s.body_right, to) - std::max(s.body_left, from);
      // A solid stroke replaces a faint one however little it shares: after a faint one with 40, a
      // solid one with 5 wins. Among equals the wider share wins, and the first of two that share
      // the same. Shares are compared stroke by stroke, not added up for each word.
      if (owners[k] < 0 || shared <= 0 || (s.faint && !faint) || (s.faint == faint && shared <= most)) continue;
      owner = owners[k];
      most = shared;
      faint = s.faint;
    }
    return owner;
  }
};

}  // namespace recognizer

namespace {

using recognizer::kGapFeatures;

constexpr int kFewWords = 3;
constexpr int kComposed = 250;  // lines of each pen
constexpr int kCells = 16;
static_assert(kCells <= kGapFeatures);  // the row that joins them is no longer than theirs
constexpr int kBias = kGapFeatures;
constexpr int kRounds = 80;
constexpr int kBatch = 64;                             // samples between two steps
constexpr float kFirstStep = 0.01f, kShorter = 0.95f;  // what a round leaves of the steps' length
constexpr float kSmall = 1e-4f;                        // how weights are drawn to 0

class Trainer {
 public:
  Trainer() {
    for (auto& row : weights_) {
      // Draws from -0.4 to 0.4. The cells must begin unlike each other, because equal ones would
      // get equal slopes and stay equal. The generator has its default seed, so the same samples
      // give the same net.
      for (float& w : row)
        w = 0.8f * (static_cast<float>(random_() >> 8) / static_cast<float>(random_.max() >> 8) - 0.5f);
    }
  }

  // Takes a copy, since it both normalises and shuffles. It must run before Print, which divides
  // by the spreads that are found here.
  void Train(std::vector<Sample> samples) {
    Normalise(&samples);
    float step = kFirstStep;
    for (int round = 0; round < kRounds; ++round, step *= kShorter) {
      // Shuffles anew in each round, from the back: each place gets a sample from those not yet
      // placed.
      for (size_t i = samples.size(); i > 1; --i) std::swap(samples[i - 1], samples[(random_() >> 4) % i]);
      int right = 0;
      for (size_t i = 0; i < samples.size(); ++i) {
        right += Learn(samples[i]);
        // Weights change only here, so all samples of a batch are judged by the same net. What is
        // left over at a round's end stays in the slopes and counts in the next round's first
        // step.
        if ((i + 1) % kBatch == 0) Step(step);
      }
      if (round + 1 == kRounds) {
        std::fprintf(stderr, "%.1f%% of %zu gaps\n", 100.0 * right / static_cast<double>(samples.size()),
                     samples.size());
      }
    }
  }

  // As for samples that aren't normalised.
  void Print() const {
    for (int i = 0; i <= kCells; ++i) {
      float bias = weights_[i][kGapFeatures];
      std::printf("{");
      for (int k = 0; k < kGapFeatures; ++k) {
        // Moves the normalising into the weights, so that the reader of the table can use raw
        // features. With weight 0.6, spread 3, mean 10 and bias 1 it prints 0.2 and -1: a feature
        // of 13 gives 1.6 either way. The last row takes the cells' outputs, which were never
        // normalised, and stays as it is.
        const float w = i < kCells ? weights_[i][k] / spread_[k] : weights_[i][k];
        if (i < kCells) bias -= w * mean_[k];
        std::printf("%.4ff, ", w);
      }
      std::printf("%.4ff},\n", bias);
    }
  }

 private:
  void Normalise(std::vector<Sample>* samples) {
    const auto count = static_cast<float>(samples->size());
    for (int k = 0; k < kGapFeatures; ++k) {
      float sum = 0, squares = 0;
      for (const Sample& s : *samples) sum += s.gap[k];
      mean_[k] = sum / count;
      for (const Sample& s : *samples) squares += (s.gap[k] - mean_[k]) * (s.gap[k] - mean_[k]);
      // The small addend keeps a feature that is the same in all samples from dividing by 0.
      spread_[k] = std::sqrt(squares / count) + 1e-6f;
      for (Sample& s : *samples) s.gap[k] = (s.gap[k] - mean_[k]) / spread_[k];
    }
  }

  // Whether the net was right.
  bool Learn(const Sample& sample) {
    // `sum` becomes the logarithm of the odds that the gap ends a word: the last row's bias plus
    // its weighted cells.
    float cells[kCells], sum = weights_[kCells][kBias];
    for (int i = 0; i < kCells; ++i) {
      float own = weights_[i][kGapFeatures];
      for (int k = 0; k < kGapFeatures; ++k) own += weights_[i][k] * sample.gap[k];
      cells[i] = std::tanh(own);
      sum += weights_[kCells][i] * cells[i];
    }
    // The derivative of the logarithmic loss by `sum`. With sum 0 the net says 0.5, so a gap that
    // ends a word has the error -0.5, which doesn't count as right.
    const float error = 1 / (1 + std::exp(-sum)) - sample.ends_word;
    slopes_[kCells][kBias] += error;
    for (int i = 0; i < kCells; ++i) {
      slopes_[kCells][i] += error * cells[i];
      // The error goes back through the joining weight and the slope of tanh, which is 1 - tanh².
      // A cell near 1 or -1 therefore hardly learns.
      const float own = error * weights_[kCells][i] * (1 - cells[i] * cells[i]);
      for (int k = 0; k < kGapFeatures; ++k) slopes_[i][k] += own * sample.gap[k];
      slopes_[i][kGapFeatures] += own;
    }
    return std::abs(error) < 0.5f;
  }

  // Each weight moves by how steadily its slope points one way.
  void Step(float length) {
    constexpr float kMean = 0.9f, kSquare = 0.999f;
    ++steps_;
    // Both averages begin at 0 and would be too small at first. After one step the mean is 0.1 of
    // the slope and its share is 0.1 too, so the quotient is the slope itself and the weight moves
    // by about the full length.
    const float mean_share = 1 - std::pow(kMean, static_cast<float>(steps_)),
                square_share = 1 - std::pow(kSquare, static_cast<float>(steps_));
    for (int i = 0; i <= kCells; ++i) {
      for (int k = 0; k <= kGapFeatures; ++k) {
        // The batch's mean slope, with a little of the weight added, which draws weights without
        // use towards 0.
        const float slope = slopes_[i][k] / kBatch + kSmall * weights_[i][k];
        means_[i][k] = kMean * means_[i][k] + (1 - kMean) * slope;
        squares_[i][k] = kSquare * squares_[i][k] + (1 - kSquare) * slope * slope;
        weights_[i][k] -= length * (means_[i][k] / mean_share) / (std::sqrt(squares_[i][k] / square_share) + 1e-8f);
        slopes_[i][k] = 0;
      }
    }
  }

  using Table = float[kCells + 1][kGapFeatures + 1];
  // A row for each cell, then the row that joins them, each with its bias in the last column. In
  // the joining row, columns from kCells up to the bias are read by no sample and merely shrink.
  Table weights_, slopes_ = {}, means_ = {}, squares_ = {};
  float mean_[kGapFeatures] = {}, spread_[kGapFeatures] = {};
  int steps_ = 0;
  std::minstd_rand random_;
};

// Takes the strokes with these numbers that belong to the words from `first` to `end` - 1.
void ReadPart(const recognizer::Strokes& strokes, const std::vector<int>& words, const std::vector<int>& numbers,
              int first, int end, std::vector<Sample>* samples) {
  recognizer::Strokes own;
  std::vector<int> owners;
  for (const int i : numbers) {
    // Also leaves out strokes that belong to no word, whose numbers are negative, as `first` is at
    // least 0.
    if (words[i] < first || words[i] >= end) continue;
    own.push_back(strokes[i]);
    owners.push_back(words[i]);
  }
  if (!own.empty()) recognizer::GapReader::Read(own, owners, samples);
}

// The strokes of each line, as the library will cut them.
std::vector<std::vector<int>> CutLines(const recognizer::Strokes& strokes) {
  kavrin::hwr::Trace ink;
  for (const auto& stroke : strokes) {
    // Strokes go in unchanged and in order, each closed by a mark, so the numbers that come back
    // can index `strokes`.
    for (const recognizer::StrokePoint& p : stroke) ink.PushBack({p.x, p.y, 0});
    ink.PushBack(kavrin::hwr::Trace::Mark(kavrin::hwr::Trace::kEndStroke));
  }
  kavrin::MutableArray<kavrin::MutableArray<int32_t>> lines;
  std::vector<std::vector<int>> numbers;
  // Ink in which no lines can be found gives no samples.
  if (!kavrin::hwr::FindLines(ink, kavrin::hwr::kJoined, lines)) return numbers;
  for (const auto& line : lines) numbers.emplace_back(line.begin(), line.end());
  return numbers;
}

void Append(const std::vector<models::InkStroke>& ink, recognizer::Strokes* strokes) {
  for (const models::InkStroke& stroke : ink) {
    strokes->emplace_back();
    for (const auto& [x, y] : stroke) strokes->back().push_back({x, y});
  }
}

// A word of the list, or what else stands in sentences: "I" and other single letters, numbers, names, signs behind
// words.
std::string DrawWord(const std::vector<std::string>& words, const std::function<size_t(size_t)>& below) {
  std::string word = words[below(words.size())];
  // Eight of twelve draws keep the word as it is.
  switch (below(12)) {
    case 0:
      return std::string(1, "IIaAx"[below(5)]);
    case 1: {
      constexpr const char* kNumbers[] = {"0",     "00",    "0000", "00:00", "0:00",
                                          "00/00", "$0.00", "00%",  "0,000", "000-0000"};
      word = kNumbers[below(std::size(kNumbers))];
      // Each 0 of the pattern becomes a digit of its own, and the signs stay: "$0.00" may give
      // "$4.07".
      for (char& c : word) c = c == '0' ? static_cast<char>('0' + below(10)) : c;
      return word;
    }
    case 2:
      word[0] = static_cast<char>(lowlevel::ToUpper(static_cast<uint8_t>(word[0])));
      return word;
    case 3:
      return word + ".,?!"[below(4)];
    default:
      return word;
  }
}

// A line of somebody who joins all letters, or lifts the pen once in a word: its gaps are few and narrow.
void ComposeLine(const models::JoinedPen& pen, const std::vector<std::string>& words, std::minstd_rand* random,
                 std::vector<Sample>* samples) {
  constexpr int kMostWords = 7;
  // Heights of a small letter.
  constexpr double kLeastGap = 0.7, kUsualGap = 1.6, kWidestGap = 5, kLeastLift = 0.05, kWidestLift = 0.35;
  const auto below = [random](size_t n) { return ((*random)() >> 8) % n; };
  const auto between = [&](double least, double most) {
    return least + (most - least) * static_cast<double>(below(101)) / 100;
  };
  const bool lifts = below(2) == 0;
  const double widest = below(4) == 0 ? kWidestGap : kUsualGap;
  const int count = 1 + static_cast<int>(below(kMostWords));
  recognizer::Strokes strokes;
  std::vector<int> owners;
  int left = 0;
  for (int i = 0; i < count; ++i) {
    const std::string text = DrawWord(words, below);
    // 0 stands for no lift: the first part is then empty and is passed over, and the second is the
    // whole word. Otherwise both parts have letters: five letters are cut after 1 to 4 of them.
    const size_t lift = lifts && text.size() > 2 ? 1 + below(text.size() - 1) : 0;
    for (const bool ends : {false, true}) {
      const std::string part = ends ? text.substr(lift) : text.substr(0, lift);
      if (part.empty() || !pen.CanWrite(part)) continue;
      const models::JoinedWord word = pen.Write(part, {.left = left, .number = static_cast<unsigned>((*random)())});
      const std::vector<models::InkStroke> ink = models::StrokesOf(word);
      Append(ink, &strokes);
      // Gives the strokes just added to word i and leaves earlier ones alone. Both parts of a
      // lifted word get the same number, so the lift between them is learned as no end.
      owners.resize(strokes.size(), i);
      const double gap = ends ? between(kLeastGap, widest) : between(kLeastLift, kWidestLift);
      // The next part starts behind all ink so far, even if this one ends further left. With a gap
      // of 1.6 and small letters 50 high, it starts 80 further on.
      left = std::max(left, models::BoxOf(ink).right) + static_cast<int>(gap * word.x_height);
    }
  }
  if (!strokes.empty()) recognizer::GapReader::Read(strokes, owners, samples);
}

}  // namespace

// Standard output is the table itself, so messages must go to stderr.
int main(int argc, char** argv) {
  std::vector<models::InkSample> lines;
  if (argc < 4 || !models::ReadInk(std::string(argv[2]) + "/cuts.ink", &lines)) {
    std::fprintf(stderr, "usage: gap_net WORD_LIST PEOPLE INK_FILE...\n");
    return 2;
  }
  std::vector<Sample> samples;
  for (const models::InkSample& line : lines) {
    // A line of one word has no gap between words to show.
    if (line.text.find(' ') == line.text.npos) continue;
    recognizer::Strokes strokes;
    Append(line.strokes, &strokes);
    const std::vector<int> words = models::WordsOfStrokes(line);
    for (const std::vector<int>& numbers : CutLines(strokes)) {
      ReadPart(strokes, words, numbers, 0, INT32_MAX, &samples);
      // Short ink is as usual as whole lines are.
      const int last =
          words[*std::max_element(numbers.begin(), numbers.end(), [&](int a, int b) { return words[a] < words[b]; })];
      for (int count = 1; count <= kFewWords; ++count) {
        // Runs don't overlap: five words taken by twos give words 0 and 1, 2 and 3, then 4 alone.
        // Runs of one word yield only gaps that end no word.
        for (int first = 0; first <= last; first += count) {
          ReadPart(strokes, words, numbers, first, first + count, &samples);
        }
      }
    }
  }
  const std::vector<std::string> words = models::ReadWords(argv[1]);
  const std::vector<models::JoinedPen> pens = models::MakeAllPens({argv + 3, argv + argc});
  // One generator serves all pens in turn, so another pen or another count changes all lines
  // composed after it.
  std::minstd_rand random;
  for (const models::JoinedPen& pen : pens) {
    for (int i = 0; i < kComposed; ++i) ComposeLine(pen, words, &random, &samples);
  }
  Trainer trainer;
  trainer.Train(samples);
  std::puts("// Printed by models/cursive/gap_net.cc; cursive_engine/README.md tells from what ink.");
  trainer.Print();
}
