// Trains the cut net of the joined-writing search, and prints its weights, which are compiled in:
//
//   cut_net WORD_LIST PEOPLE INK_FILE[:WRITER,WRITER...]... > .../recognizer/cutnet.inc
//
// It learns from words, those of the folder PEOPLE and composed ones. Where their letters lie nobody tells it: it
// learns to rate all stretches of a word so that the text comes out (see lattice.h). Each round bends people's words
// anew and composes others, and learns from each of them a few times.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <memory>
#include <numbers>
#include <numeric>
#include <random>
#include <utility>

#include "common/parallel.h"
#include "cursive/composer.h"
#include "cursive/lattice.h"
#include "cursive/people.h"
#include "cursive/prototype_maker.h"
#include "lowlevel/lowlevel.h"
#include "recognizer/cutnet.h"
#include "recognizer/search.h"

namespace {

using recognizer::CutNet, recognizer::LetterView;

constexpr size_t kRounds = 3;
constexpr int kBent = 3;             // times that a round has each word of people
constexpr size_t kComposed = 16000;  // words a round
constexpr size_t kShard = 6000;      // words that are made at once
constexpr int kPasses = 3;           // over these
constexpr size_t kBatch = 48;        // words between two steps
constexpr size_t kParts = 8;         // of a batch, learnt side by side
constexpr float kLongestStep = 0.002f;
constexpr float kIdle = 0.25f;    // the share of cells that a word does without, so that none relies on another
constexpr float kDecay = 0.002f;  // what weights lose by themselves
constexpr float kWrong = 4;       // words that lose so much after the first round have a wrong label

constexpr int kCells = CutNet::kCells, kRows = CutNet::kRows, kOutputs = CutNet::kOutputs;
constexpr size_t kWeights = CutNet::kWeights, kOutputWeights = size_t{kRows} * kCells;

constexpr int kLanguages[] = {lowlevel::kFrench,  lowlevel::kGerman,    lowlevel::kSpanish, lowlevel::kItalian,
                              lowlevel::kSwedish, lowlevel::kNorwegian, lowlevel::kDutch,   lowlevel::kPortuguese};

// What there is to learn from. Each number below count() is a word of a round.
class Source {
 public:
  Source(std::vector<models::JoinedPen> pens, std::vector<std::string> words, const std::string& people)
      : pens_(std::move(pens)), words_(std::move(words)), people_(models::ReadPeoplesInk(people)) {
    const auto known = [](char16_t c) { return c > ' ' && c <= '~'; };
    std::erase_if(people_.words,
                  [&](const auto& word) { return !std::all_of(word.text.begin(), word.text.end(), known); });
    for (const int language : kLanguages) {
      std::string& own = accented_.emplace_back(recognizer::SearchSettings::ForLanguage(language).alphabet);
      std::erase_if(own, [](char c) { return c >= 0; });
    }
  }

  size_t count() const { return kBent * people_.words.size() + people_.characters.size() + kComposed; }

  // Null when there is nothing to learn from it.
  std::unique_ptr<models::Lattice> Make(size_t number, unsigned seed) const {
    const size_t written = kBent * people_.words.size();
    if (number < written + people_.characters.size()) {
      models::InkSample sample =
          number < written ? people_.words[number / kBent] : people_.characters[number - written];
      std::minstd_rand random(seed + 1);
      random.discard(2);
      // One of several stays as it is.
      if (random() % (kBent + 1) != 0) models::BendWord(&random, true, &sample.strokes);
      models::OrderStrokes(&sample.strokes);
      const auto word = models::Analyse(sample);
      return word == nullptr ? nullptr : std::make_unique<models::Lattice>(*word);
    }
    models::Composer composer(seed);
    const models::JoinedPen& pen = pens_[composer.Below(pens_.size())];
    constexpr size_t kAccented = 5;  // one word in so many
    const size_t which = composer.Below(kAccented * accented_.size());
    const bool accented = which < accented_.size();
    std::string text = accented ? composer.MakeAccentedText(words_, accented_[which]) : composer.MakeText(words_);
    // Of plain words people have written enough.
    const bool plain =
        text.size() > 1 && std::all_of(text.begin(), text.end(), [](char c) { return c >= 'a' && c <= 'z'; });
    if (plain) text = composer.MakeText(words_);
    if (!composer.Write(pen, text, accented ? kLanguages[which] : lowlevel::kEnglish)) return nullptr;
    return std::make_unique<models::Lattice>(composer.word());
  }

 private:
  std::vector<models::JoinedPen> pens_;
  std::vector<std::string> words_;
  std::vector<std::string> accented_;  // letters, by language
  models::PeoplesInk people_;
};

class Trainer {
 public:
  Trainer() : weights_(kWeights), mean_(kWeights), square_(kWeights), parts_(kParts) {
    std::minstd_rand random;
    for (float& weight : weights_) {
      // Sums of three even numbers are spread like a bell.
      for (int n = 0; n < 3; ++n) weight += 0.06f * (static_cast<float>((random() >> 8) % 2001) / 1000 - 1);
    }
    for (Part& part : parts_) part.slopes.resize(kWeights);
  }

  void Train(const Source& source) {
    std::vector<size_t> order(source.count());
    std::iota(order.begin(), order.end(), 0);
    std::minstd_rand random;
    const auto mix = [&random](auto* items) {
      for (size_t i = items->size(); i > 1; --i) std::swap((*items)[i - 1], (*items)[(random() >> 4) % i]);
    };
    std::vector<std::unique_ptr<models::Lattice>> shard(kShard);
    const size_t shards = order.size() / kShard;
    for (size_t round = 0; round < kRounds; ++round) {
      mix(&order);
      for (Part& part : parts_) part.loss = part.words = part.odd = 0;
      for (size_t s = 0; s < shards; ++s) {
        const size_t made = (round * shards + s) * kShard;
        models::Parallel(
            kShard, [&](size_t i) { shard[i] = source.Make(order[s * kShard + i], static_cast<unsigned>(made + i)); });
        for (int pass = 0; pass < kPasses; ++pass) {
          mix(&shard);
          for (size_t batch = 0; batch < kShard; batch += kBatch) {
            models::Parallel(kParts, [&](size_t p) {
              for (size_t i = batch + p; i < batch + kBatch; i += kParts) {
                const auto seed = static_cast<unsigned>((made + i) * kPasses + pass);
                if (shard[i] != nullptr) Learn(*shard[i], seed, round > 0, &parts_[p]);
              }
            });
            Step(static_cast<float>(made + (pass * kShard + batch) / kPasses) /
                 static_cast<float>(kRounds * shards * kShard));
          }
        }
      }
      double loss = 0, words = 0, odd = 0;
      for (const Part& part : parts_) {
        loss += part.loss;
        words += part.words;
        odd += part.odd;
      }
      std::fprintf(stderr, "round %zu: %.3f lost for a letter of %.0f words, %.0f others\n", round + 1, loss / words,
                   words, odd);
    }
  }

  void Print() const {
    for (size_t i = 0; i < kWeights; ++i) {
      const float unit = i < kOutputWeights ? CutNet::kCellUnit : CutNet::kOutputUnit;
      std::printf("%ld,%s", std::lround(std::clamp(weights_[i] / unit, -127.0f, 127.0f)), i % 64 == 63 ? "\n" : "");
    }
  }

 private:
  // What a part of a batch says.
  struct Part {
    std::vector<float> slopes;
    double loss = 0, words = 0, odd = 0;
  };

  void Learn(const models::Lattice& lattice, unsigned seed, bool doubts, Part* part) const {
    const size_t count = lattice.views.size();
    std::minstd_rand random(seed + 1);
    float awake[kCells];
    for (float& cell : awake) cell = static_cast<float>((random() >> 8) % 1000) < 1000 * kIdle ? 0 : 1 / (1 - kIdle);
    std::vector<float> cells(count * kCells), ratings(count * kOutputs), slopes;
    for (size_t i = 0; i < count; ++i) Rate(lattice.views[i], awake, &cells[i * kCells], &ratings[i * kOutputs]);
    const float loss = lattice.Compare(ratings, &slopes);
    if (!std::isfinite(loss) || (doubts && loss > kWrong)) {
      ++part->odd;
      return;
    }
    part->loss += loss;
    ++part->words;
    for (size_t i = 0; i < count; ++i) {
      constexpr float kLeast = 0.001f;
      const float* own = &slopes[i * kOutputs];
      if (std::any_of(own, own + kOutputs, [](float s) { return std::abs(s) > kLeast; })) {
        AddSlopes(lattice.views[i], awake, &cells[i * kCells], own, &part->slopes);
      }
    }
  }

  // As CutNet does.
  void Rate(const LetterView& view, const float* awake, float* cells, float* ratings) const {
    float sums[kCells] = {};
    ForInputs(view, [&](float signal, size_t row) {
      const float* weights = &weights_[row * kCells];
      for (int i = 0; i < kCells; ++i) sums[i] += signal * weights[i];
    });
    float outputs[kOutputs];
    std::fill(std::begin(outputs), std::end(outputs), CutNet::kRare);
    for (int i = 0; i < kCells; ++i) {
      cells[i] = std::max(sums[i], 0.0f) * awake[i];
      if (cells[i] == 0) continue;
      const float* weights = &weights_[kOutputWeights + i * kOutputs];
      for (int k = 0; k < kOutputs; ++k) outputs[k] += cells[i] * weights[k];
    }
    std::copy(std::begin(outputs), std::end(outputs), ratings);
  }

  void AddSlopes(const LetterView& view, const float* awake, const float* cells, const float* outputs,
                 std::vector<float>* slopes) const {
    float errors[kCells] = {};
    for (int i = 0; i < kCells; ++i) {
      if (cells[i] == 0) continue;
      const float* weights = &weights_[kOutputWeights + i * kOutputs];
      float* own = &(*slopes)[kOutputWeights + i * kOutputs];
      // Sums side by side are added at once.
      constexpr int kSums = 8;
      float sums[kSums] = {};
      for (int k = 0; k < kOutputs; k += kSums) {
        for (int n = 0; n < kSums; ++n) {
          sums[n] += outputs[k + n] * weights[k + n];
          own[k + n] += outputs[k + n] * cells[i];
        }
      }
      for (const float sum : sums) errors[i] += sum * awake[i];
    }
    ForInputs(view, [&](float signal, size_t row) {
      float* own = &(*slopes)[row * kCells];
      for (int i = 0; i < kCells; ++i) own[i] += signal * errors[i];
    });
  }

  template <typename Work>
  static void ForInputs(const LetterView& view, const Work& work) {
    for (size_t i = 0; i < LetterView::kInputs; ++i) {
      if (view.inputs[i] != 0) work(static_cast<float>(view.inputs[i]) / 64, i);
    }
    for (size_t i = 0; i < LetterView::kElements; ++i) work(1, LetterView::kInputs + 64 * i + view.elements[i]);
  }

  // Each weight moves by how steadily its slope points one way.
  // `done` is the share of all learning that lies behind.
  void Step(float done) {
    constexpr float kMean = 0.9f, kSquare = 0.999f;
    constexpr float kSlow = 300;  // steps at the beginning
    ++steps_;
    const float length =
        kLongestStep * std::min(1.0f, steps_ / kSlow) * (0.51f + 0.5f * std::cos(std::numbers::pi_v<float> * done));
    const float mean_share = 1 - std::pow(kMean, steps_), square_share = 1 - std::pow(kSquare, steps_);
    models::Parallel(kParts, [&](size_t p) {
      for (size_t i = kWeights * p / kParts; i < kWeights * (p + 1) / kParts; ++i) {
        float slope = 0;
        for (Part& part : parts_) slope += std::exchange(part.slopes[i], 0.0f);
        slope /= kBatch;
        mean_[i] = kMean * mean_[i] + (1 - kMean) * slope;
        square_[i] = kSquare * square_[i] + (1 - kSquare) * slope * slope;
        weights_[i] -=
            length * (mean_[i] / mean_share / (std::sqrt(square_[i] / square_share) + 1e-7f) + kDecay * weights_[i]);
      }
    });
  }

  std::vector<float> weights_, mean_, square_;  // the means are those of the slopes before, and of their squares
  std::vector<Part> parts_;
  float steps_ = 0;
};

}  // namespace

int main(int argc, char** argv) {
  if (argc < 4) {
    std::fprintf(stderr, "usage: cut_net WORD_LIST PEOPLE INK_FILE[:WRITER,WRITER...]...\n");
    return 2;
  }
  std::vector<models::JoinedPen> pens = models::MakeAllPens({argv + 3, argv + argc});
  std::vector<std::string> words = models::ReadWords(argv[1]);
  if (pens.empty() || words.empty()) {
    std::fprintf(stderr, "no writer with all small letters, or no words\n");
    return 1;
  }
  Trainer trainer;
  trainer.Train(Source(std::move(pens), std::move(words), argv[2]));
  std::puts("// Printed by models/cursive/cut_net.cc; cursive_engine/README.md tells from what ink.");
  trainer.Print();
}
