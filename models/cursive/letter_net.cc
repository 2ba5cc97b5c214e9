// Trains the letter net of the joined-writing search, and prints its cells, which are compiled in:
//
//   letter_net WORD_LIST PEOPLE LETTERS INK_FILE[:WRITER,WRITER...]... > .../recognizer/letternet.inc
//
// It learns from words, those of the folder PEOPLE and composed ones: the stretches of a word that are letters, and
// others, which are none. LETTERS is the table that letter_prototypes printed from the same ink.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numeric>
#include <random>
#include <string_view>

#include "common/parallel.h"
#include "cursive/composer.h"
#include "cursive/people.h"
#include "cursive/prototype_maker.h"
#include "lowlevel/lowlevel.h"
#include "recognizer/letternet.h"
#include "recognizer/word.h"

namespace {

using recognizer::LetterNet;

// Composed with each pen. With more, composed words are read better and people's worse.
constexpr int kTexts = 1500;
constexpr int kLongest = 10;   // elements of a stretch that is no letter
constexpr int kRounds = 30;    // over all samples
constexpr size_t kBatch = 64;  // samples between two steps
constexpr float kFirstStep = 0.01f;
constexpr float kShorter = 0.85f;  // what a round leaves of the steps' length

// How the cells are joined: a first group reads the inputs, a middle one the first, the outputs the middle one.
constexpr int kFirst = 214, kMiddle = 128, kOutputs = 92, kCells = kFirst + kMiddle + kOutputs;
constexpr int kWindow = LetterNet::kWindow, kInputs = LetterNet::kInputs;
constexpr float kOne = 512;  // a weight of 1 in the net's numbers

// Rare characters would lose to common ones that look alike, but that is for the word lists to decide: this share of
// the difference is taken back. Then all are raised, so that doubtful letters keep their score.
constexpr float kEvened = 0.7f, kRaised = 2;
// People's letters look like others more often than the net thinks.
constexpr float kDoubt = 0.5f;

int WindowOf(int cell) {
  if (cell < kFirst) return kCells + cell % 17 * 16;
  // Strides that spread the windows evenly.
  if (cell < kFirst + kMiddle) return (cell - kFirst) * 59 % (kFirst - kWindow + 1);
  return kFirst + (cell - kFirst - kMiddle) * 37 % (kMiddle - kWindow + 1);
}

struct Sample {
  uint8_t input[kInputs];
  int output;  // -1 when it is no letter
};

// The letters of a word, and for each another stretch that is none.
class Sampler {
 public:
  explicit Sampler(unsigned number) : random_(number + 1) { random_.discard(2); }

  void Add(const models::SpelledWord& word) {
    const lowlevel::xrdata_type& xr = word.ink.string();
    std::vector<int> ends;
    for (int e = 0; e < xr.count; ++e) {
      if (xr.elements[e].flags & lowlevel::kLetterEnd) ends.push_back(e);
    }
    const std::vector<int>& cuts = word.cuts;
    for (size_t i = 0; i + 1 < cuts.size(); ++i) {
      Add(word, cuts[i], cuts[i + 1], static_cast<int>(LetterNet::kSymbols.find(word.text[i])));
      const int from = Below(2) ? cuts[i] : ends[Below(ends.size())], to = ends[Below(ends.size())];
      // What differs by one element may still pass for a letter.
      bool letter = false;
      for (size_t k = 0; k + 1 < cuts.size(); ++k) {
        letter = letter || (std::abs(cuts[k] - from) <= 1 && std::abs(cuts[k + 1] - to) <= 1);
      }
      if (!letter && from < to && to - from <= kLongest) Add(word, from, to, -1);
    }
  }

  std::vector<Sample> samples;

 private:
  size_t Below(size_t n) { return (random_() >> 8) % n; }

  void Add(const models::SpelledWord& word, int from, int to, int output) {
    Sample sample = {{}, output};
    if (lowlevel::GetPolyCo(from + 1, to - from, &word.ink.string(), word.ink.rc().trace, sample.input,
                            lowlevel::kEnglish, recognizer::GetSnnBitMap) == 0) {
      samples.push_back(sample);
    }
  }

  std::minstd_rand random_;
};

class Trainer {
 public:
  Trainer() : cells_(kCells) {
    std::minstd_rand random;
    for (int i = 0; i < kCells; ++i) {
      // Sums of three even numbers are spread like a bell.
      for (int k = 0; k < kWindow; ++k) {
        float sum = 0;
        for (int n = 0; n < 3; ++n) sum += static_cast<float>((random() >> 8) % 2001) / 1000 - 1;
        cells_[i].weights[k] = sum;
      }
      if (i >= kFirst + kMiddle) cells_[i].weights[kWindow] = -3;  // most samples aren't this letter
    }
  }

  void Train(const std::vector<Sample>& samples) {
    std::vector<uint32_t> order(samples.size());
    std::iota(order.begin(), order.end(), 0);
    std::minstd_rand random;
    float step = kFirstStep;
    for (int round = 0; round < kRounds; ++round, step *= kShorter) {
      for (size_t i = order.size(); i > 1; --i) std::swap(order[i - 1], order[(random() >> 4) % i]);
      size_t right = 0, letters = 0;
      for (size_t i = 0; i < order.size(); ++i) {
        const Sample& sample = samples[order[i]];
        const int best = Learn(sample);
        if (sample.output >= 0) ++counts_[sample.output];
        letters += sample.output >= 0;
        right += sample.output >= 0 && sample.output == best;
        if ((i + 1) % kBatch == 0) Step(step);
      }
      std::fprintf(stderr, "round %d: %.1f%% of %zu letters\n", round + 1, 100.0 * right / letters, letters);
    }
  }

  // Characters that nobody wrote stay neutral.
  void Print() const {
    const auto whole = [](float weight) { return std::lround(std::clamp(weight * kOne, -32000.0f, 32000.0f)); };
    const auto most = static_cast<float>(*std::max_element(std::begin(counts_), std::end(counts_)));
    for (int i = 0; i < kCells; ++i) {
      const int output = i - kFirst - kMiddle;
      if (output >= 0 && counts_[output] == 0) {
        std::printf("{%d, %d, {}},\n", kCells, LetterNet::kNeutralBias);
        continue;
      }
      float bias = cells_[i].weights[kWindow];
      if (output >= 0)
        bias = kDoubt * (bias + kRaised - kEvened * std::log(static_cast<float>(counts_[output]) / most));
      const float share = output >= 0 ? kDoubt : 1;
      std::printf("{%d, %ld, {", WindowOf(i), whole(bias));
      for (int k = 0; k < kWindow; ++k) std::printf(k ? ",%ld" : "%ld", whole(share * cells_[i].weights[k]));
      std::puts("}},");
    }
  }

 private:
  struct Cell {
    float weights[kWindow + 1] = {};  // the last is the bias
    float slope[kWindow + 1] = {};    // of the errors since the last step
    float mean[kWindow + 1] = {};     // of the slopes before, and of their squares
    float square[kWindow + 1] = {};
  };

  // Adds what the sample says to the slopes; answers the output that is highest now.
  int Learn(const Sample& sample) {
    float signals[kCells + kInputs], errors[kCells + kInputs] = {};
    for (int i = 0; i < kInputs; ++i) signals[kCells + i] = sample.input[i] / 256.0f;
    for (int i = 0; i < kCells; ++i) {
      const float* from = signals + WindowOf(i);
      // Sums side by side are added at once.
      constexpr int kSums = 8;
      float sums[kSums] = {};
      for (int k = 0; k < kWindow; k += kSums) {
        for (int n = 0; n < kSums; ++n) sums[n] += cells_[i].weights[k + n] * from[k + n];
      }
      signals[i] = 1 / (1 + std::exp(-std::accumulate(sums, sums + kSums, cells_[i].weights[kWindow])));
    }
    const float* outputs = signals + kFirst + kMiddle;
    for (int i = kCells - 1; i >= 0; --i) {
      const int output = i - kFirst - kMiddle;
      const float error = output >= 0 ? signals[i] - (output == sample.output ? 1.0f : 0.0f)
                                      : errors[i] * signals[i] * (1 - signals[i]);
      Cell& cell = cells_[i];
      const int window = WindowOf(i);
      for (int k = 0; k < kWindow; ++k) {
        cell.slope[k] += error * signals[window + k];
        errors[window + k] += error * cell.weights[k];
      }
      cell.slope[kWindow] += error;
    }
    return static_cast<int>(std::max_element(outputs, outputs + kOutputs) - outputs);
  }

  // Each weight moves by how steadily its slope points one way.
  void Step(float length) {
    constexpr float kMean = 0.9f, kSquare = 0.999f;
    ++steps_;
    const float mean_share = 1 - std::pow(kMean, static_cast<float>(steps_)),
                square_share = 1 - std::pow(kSquare, static_cast<float>(steps_));
    for (Cell& cell : cells_) {
      for (int k = 0; k <= kWindow; ++k) {
        const float slope = cell.slope[k] / kBatch;
        cell.mean[k] = kMean * cell.mean[k] + (1 - kMean) * slope;
        cell.square[k] = kSquare * cell.square[k] + (1 - kSquare) * slope * slope;
        cell.weights[k] -= length * (cell.mean[k] / mean_share) / (std::sqrt(cell.square[k] / square_share) + 1e-8f);
        cell.slope[k] = 0;
      }
    }
  }

  std::vector<Cell> cells_;
  int steps_ = 0;
  int counts_[kOutputs] = {};  // samples of each character
};

}  // namespace

int main(int argc, char** argv) {
  if (argc < 5) {
    std::fprintf(stderr, "usage: letter_net WORD_LIST PEOPLE LETTERS INK_FILE[:WRITER,WRITER...]...\n");
    return 2;
  }
  const std::vector<models::JoinedPen> pens = models::MakeAllPens({argv + 4, argv + argc});
  const std::vector<std::string> words = models::ReadWords(argv[1]);
  recognizer::Prototypes prototypes;
  if (pens.empty() || words.empty() || !models::ReadTable(argv[3], &prototypes)) {
    std::fprintf(stderr, "no writer with all small letters, no words, or no table of this version\n");
    return 1;
  }
  std::vector<Sampler> samplers;
  for (size_t i = 0; i <= pens.size(); ++i) samplers.emplace_back(static_cast<unsigned>(i));
  models::Parallel(pens.size(), [&](size_t i) {
    models::Composer composer(static_cast<unsigned>(i));
    for (int n = 0; n < kTexts; ++n) {
      if (composer.Write(pens[i], composer.MakeText(words), lowlevel::kEnglish)) samplers[i].Add(composer.word());
    }
  });
  models::PeoplesWords written = models::ReadPeople(argv[2]);
  models::FindLetters(prototypes, &written);
  for (const auto& word : written) samplers.back().Add(*word);
  std::vector<Sample> samples;
  for (const Sampler& sampler : samplers) {
    samples.insert(samples.end(), sampler.samples.begin(), sampler.samples.end());
  }
  Trainer trainer;
  trainer.Train(samples);
  std::puts("// Printed by models/cursive/letter_net.cc; cursive_engine/README.md tells from what ink.");
  trainer.Print();
}
