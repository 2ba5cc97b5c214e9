// Each round shows the net every sample as another hand would write it. What it learns is to name the character: among
// all of them, or among those of its kind, as a request may ask.

#include "apexor/learn/shape_learning.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <limits>
#include <map>
#include <span>

#include "apexor/hand_variants.h"
#include "apexor/learn/odd_manner.h"
#include "apexor/model_plan.h"
#include "common/parallel.h"

namespace models {

namespace {

using SCRB::ShapeInputs;
using SCRB::ShapeNet;

constexpr uint32_t kInputs = ShapeInputs::kCount;
constexpr uint32_t kHidden = ShapeNet::kHidden;
constexpr uint32_t kOutputs = ShapeNet::kOutputs;

constexpr uint32_t kRounds = 40;
constexpr size_t kLeastOfRound = 20000;  // samples: those of few writers come again, each time by another hand
constexpr size_t kBatch = 256;
constexpr size_t kShare = 32;  // of a batch, learnt from at once
constexpr float kFirstStep = 0.003F;
constexpr double kKept = 0.9;  // of the hidden cells: without the others, none relies on another one

// Those of the net, or what is to be changed about them. Rows are in the order that makes loops over them fast.
struct Numbers {
  std::array<std::array<float, kHidden>, kInputs> hidden = {};
  std::array<float, kHidden> hidden_bias = {};
  std::array<std::array<float, kOutputs>, kHidden> output = {};
  std::array<float, kOutputs> output_bias = {};

  static constexpr size_t kCount = (kInputs + 1) * kHidden + (kHidden + 1) * kOutputs;
  float* begin() { return hidden[0].data(); }
};
static_assert(sizeof(Numbers) == Numbers::kCount * sizeof(float));

// What the values of an input are usually like. Where an input hardly ever differs, it tells the more.
struct Usual {
  std::array<float, kInputs> mean = {};
  std::array<float, kInputs> unit = {};

  void Measure(const std::vector<ShapeInputs>& samples) {
    constexpr float kLeast = 8;
    const auto count = static_cast<float>(samples.size());
    for (uint32_t i = 0; i < kInputs; ++i) {
      float sum = 0;
      float squares = 0;
      for (const ShapeInputs& sample : samples) sum += static_cast<float>(sample.values[i]) / count;
      for (const ShapeInputs& sample : samples) {
        const float off = static_cast<float>(sample.values[i]) - sum;
        squares += off * off / count;
      }
      mean[i] = sum;
      unit[i] = std::sqrt(squares) + kLeast;
    }
  }
};

const ShapeNet::Letters& LettersOf(uint32_t bits) {
  return bits == SCRB::kHebrewBit ? ShapeNet::kHebrew : ShapeNet::kAscii;
}

// Capital, small letter, digit or sign.
uint32_t KindOf(char16_t c) { return TypeOf(c) & 0x63; }

// As if it had been written a tenth as large, where a stroke consists of steps.
void WriteCoarsely(std::vector<InkStroke>* strokes) {
  constexpr int kStep = 10;
  for (InkStroke& stroke : *strokes) {
    for (InkPoint& p : stroke) p = {(p.x + kStep / 2) / kStep * kStep, (p.y + kStep / 2) / kStep * kStep};
  }
}

// Adds what the sample teaches to `steps`.
void LearnFrom(const Sample& sample, const ShapeNet::Letters& letters, uint32_t bits, uint32_t number,
               const Usual& usual, const Numbers& net, Numbers* steps) {
  constexpr double kOdd = 0.2;
  constexpr double kOtherHands = 0.5;
  constexpr double kAllKinds = 0.4;
  // Words written small keep their letters so. Latin is read well without this.
  constexpr double kCoarse = 0.4;
  constexpr float kOddWeight = 0.4F;
  Chance chance(number);
  std::vector<InkStroke> strokes = sample.strokes;
  const bool is_odd =
      chance.Share() < kOdd && WriteOddly(sample.strokes, (bits & SCRB::kAnyOrderBits) != 0, &chance, &strokes);
  if (chance.Share() < kOtherHands) strokes = WriteByOtherHand(strokes, chance.Number());
  if (letters.first == ShapeNet::kHebrew.first && chance.Share() < kCoarse) WriteCoarsely(&strokes);
  InkPreparer preparer(bits);
  SCRB::Ink ink;
  if (!preparer.Run(strokes, &ink)) return;
  const ShapeInputs inputs(ink);

  std::array<float, kInputs> values;
  std::array<float, kHidden> hidden = net.hidden_bias;
  for (uint32_t i = 0; i < kInputs; ++i) {
    values[i] = (static_cast<float>(inputs.values[i]) - usual.mean[i]) / usual.unit[i];
    const float value = values[i];
    for (uint32_t k = 0; k < kHidden; ++k) hidden[k] += value * net.hidden[i][k];
  }
  for (float& value : hidden) value = value > 0 && chance.Share() < kKept ? value / static_cast<float>(kKept) : 0;

  std::array<float, kOutputs> wrong = net.output_bias;  // by how much each output is too high
  for (uint32_t k = 0; k < kHidden; ++k) {
    if (hidden[k] == 0) continue;
    for (uint32_t i = 0; i < kOutputs; ++i) wrong[i] += hidden[k] * net.output[k][i];
  }
  const uint32_t kind = chance.Share() < kAllKinds ? ~0U : KindOf(sample.letter);
  const float most = *std::max_element(wrong.begin(), wrong.end());
  float sum = 0;
  for (uint32_t i = 0; i < kOutputs; ++i) {
    const auto c = static_cast<char16_t>(letters.first + i);
    wrong[i] = letters.Has(c) && (KindOf(c) & kind) != 0 ? std::exp(wrong[i] - most) : 0;
    sum += wrong[i];
  }
  const float weight = sample.share * (is_odd ? kOddWeight : 1) / static_cast<float>(kBatch);
  for (float& value : wrong) value *= weight / std::max(sum, 1e-30F);
  wrong[sample.letter - letters.first] -= weight;

  std::array<float, kHidden> hidden_wrong = {};
  for (uint32_t k = 0; k < kHidden; ++k) {
    if (hidden[k] == 0) continue;
    float all = 0;
    for (uint32_t i = 0; i < kOutputs; ++i) {
      all += wrong[i] * net.output[k][i];
      steps->output[k][i] += wrong[i] * hidden[k];
    }
    hidden_wrong[k] = all / static_cast<float>(kKept);
    steps->hidden_bias[k] += hidden_wrong[k];
  }
  for (uint32_t i = 0; i < kOutputs; ++i) steps->output_bias[i] += wrong[i];
  for (uint32_t i = 0; i < kInputs; ++i) {
    const float value = values[i];
    for (uint32_t k = 0; k < kHidden; ++k) steps->hidden[i][k] += value * hidden_wrong[k];
  }
}

// Changes each number by about `step`, less where the samples pull to and fro.
class Walk {
 public:
  void Go(float step, Numbers* steps, Numbers* net) {
    constexpr float kPushKept = 0.9F;
    constexpr float kSquareKept = 0.999F;
    constexpr float kFade = 0.001F;
    pushes_known_ = 1 - (1 - pushes_known_) * kPushKept;
    squares_known_ = 1 - (1 - squares_known_) * kSquareKept;
    for (size_t i = 0; i < Numbers::kCount; ++i) {
      const float push = steps->begin()[i];
      float& mean = pushes_.begin()[i];
      float& square = squares_.begin()[i];
      mean += (1 - kPushKept) * (push - mean);
      square += (1 - kSquareKept) * (push * push - square);
      float& number = net->begin()[i];
      number -= step * (mean / pushes_known_ / (std::sqrt(square / squares_known_) + 1e-8F) + kFade * number);
    }
  }

 private:
  Numbers pushes_;
  Numbers squares_;
  float pushes_known_ = 0;
  float squares_known_ = 0;
};

template <typename Number>
Number ToFraction(float value, int bits) {
  constexpr float kLeast = std::numeric_limits<Number>::min();
  return static_cast<Number>(std::lround(std::clamp(std::ldexp(value, bits), kLeast / 2, -kLeast / 2)));
}

}  // namespace

std::unique_ptr<ShapeNet::Weights> LearnShapes(const std::vector<Sample>& samples, uint32_t bits) {
  const ShapeNet::Letters& letters = LettersOf(bits);
  std::vector<uint32_t> order;
  for (uint32_t i = 0; i < samples.size(); ++i) {
    if (letters.Has(samples[i].letter)) order.push_back(i);
  }
  const size_t all = order.size();
  while (all != 0 && order.size() < kLeastOfRound) {
    for (size_t i = 0; i < all; ++i) order.push_back(order[i]);
  }
  std::vector<ShapeInputs> inputs(order.size(), ShapeInputs(SCRB::Ink()));
  Parallel(order.size(), [&](size_t i) {
    InkPreparer preparer(bits);
    SCRB::Ink ink;
    if (preparer.Run(samples[order[i]].strokes, &ink)) inputs[i] = ShapeInputs(ink);
  });
  const auto usual = std::make_unique<Usual>();
  usual->Measure(inputs);

  Chance chance(0);
  const auto net = std::make_unique<Numbers>();
  const auto walk = std::make_unique<Walk>();
  const auto fill = [&chance](size_t from, auto* rows) {
    for (auto& row : *rows) {
      for (float& value : row) value = static_cast<float>((chance.Share() - chance.Share()) * 2 / std::sqrt(from));
    }
  };
  fill(kInputs, &net->hidden);
  fill(kHidden, &net->output);
  std::vector<Numbers> steps(kBatch / kShare);
  const size_t batches = order.size() / kBatch;
  for (uint32_t round = 0; round < kRounds; ++round) {
    for (size_t i = order.size(); i > 1; --i) std::swap(order[i - 1], order[chance.Number() % i]);
    for (size_t batch = 0; batch < batches; ++batch) {
      const uint32_t number = chance.Number();
      Parallel(steps.size(), [&](size_t share) {
        steps[share] = {};
        for (size_t i = share * kShare; i < (share + 1) * kShare; ++i) {
          LearnFrom(samples[order[batch * kBatch + i]], letters, bits, number + static_cast<uint32_t>(i), *usual, *net,
                    &steps[share]);
        }
      });
      for (size_t share = 1; share < steps.size(); ++share) {
        for (size_t i = 0; i < Numbers::kCount; ++i) steps[0].begin()[i] += steps[share].begin()[i];
      }
      const float done = static_cast<float>(round * batches + batch) / static_cast<float>(kRounds * batches);
      walk->Go(kFirstStep * (1 - done), &steps[0], net.get());
    }
  }

  auto weights = std::make_unique<ShapeNet::Weights>();
  for (uint32_t k = 0; k < kHidden; ++k) {
    float bias = net->hidden_bias[k];
    for (uint32_t i = 0; i < kInputs; ++i) {
      const float weight = net->hidden[i][k] / usual->unit[i];
      weights->hidden[k][i] = ToFraction<int16_t>(weight, ShapeNet::kHiddenWeightBits);
      bias -= weight * usual->mean[i];
    }
    weights->hidden_bias[k] = ToFraction<int32_t>(bias, ShapeNet::kHiddenWeightBits);
  }
  for (uint32_t i = 0; i < letters.count; ++i) {
    weights->output_bias[i] =
        ToFraction<int32_t>(net->output_bias[i], ShapeNet::kHiddenBits + ShapeNet::kOutputWeightBits);
    for (uint32_t k = 0; k < kHidden; ++k) {
      weights->output[i][k] = ToFraction<int16_t>(net->output[k][i], ShapeNet::kOutputWeightBits);
    }
  }
  return weights;
}

void PrintShapeRates(const ShapeNet::Weights& weights, const std::vector<Sample>& samples, uint32_t bits) {
  const ShapeNet::Letters& letters = LettersOf(bits);
  struct Count {
    int all = 0;
    int right = 0;
  };
  std::map<uint32_t, Count> kinds;
  InkPreparer preparer(bits);
  for (const Sample& sample : samples) {
    SCRB::Ink ink;
    if (!letters.Has(sample.letter) || !preparer.Run(sample.strokes, &ink)) continue;
    ShapeNet::Outputs outputs;
    ShapeNet::Judge(weights, ShapeInputs(ink), &outputs);
    const uint32_t right = sample.letter - letters.first;
    const uint32_t kind = KindOf(sample.letter);
    Count& count = kinds[kind];
    ++count.all;
    bool is_right = true;
    for (uint32_t i = 0; i < letters.count; ++i) {
      is_right =
          is_right && ((KindOf(static_cast<char16_t>(letters.first + i)) & kind) == 0 || outputs[i] <= outputs[right]);
    }
    count.right += is_right ? 1 : 0;
  }
  for (const auto& [kind, count] : kinds) std::printf("kind %2x: %.1f %%\n", kind, 100.0 * count.right / count.all);
}

bool WriteShapes(const ShapeNet::Weights& weights, uint32_t bits, const std::string& path) {
  std::FILE* file = std::fopen(path.c_str(), "w");
  if (file == nullptr) {
    std::perror(path.c_str());
    return false;
  }
  const uint32_t count = LettersOf(bits).count;
  const auto write = [file](const auto& numbers) {
    const char* before = "{";
    for (const auto number : numbers) {
      std::fprintf(file, "%s%d", before, number);
      before = ",";
    }
    std::fputs("},\n", file);
  };
  std::fputs("// Printed by models/apexor/learn; ink/learnt/apexor/README.md tells from what ink.\n", file);
  write(weights.hidden_bias);
  std::fputs("{\n", file);
  for (const auto& row : weights.hidden) write(row);
  std::fputs("},\n", file);
  write(std::span(weights.output_bias, count));
  std::fputs("{\n", file);
  for (const auto& row : std::span(weights.output, count)) write(row);
  std::fputs("},\n", file);
  return std::fclose(file) == 0;
}

}  // namespace models
