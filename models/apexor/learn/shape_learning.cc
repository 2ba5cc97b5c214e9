// Each round shows the net every sample as another hand would write it. What it learns is to name the character: among
// all of them, or among those of its kind, as a request may ask.

#include "apexor/learn/shape_learning.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <iterator>
#include <map>
#include <span>

#include "apexor/hand_variants.h"
#include "apexor/ink_preparer.h"
#include "apexor/learn/odd_manner.h"
#include "apexor/learn/shape_layers.h"
#include "apexor/model_plan.h"
#include "common/learnt_numbers.h"
#include "common/parallel.h"

namespace models {

namespace {

using SCRB::ShapeInputs;
using SCRB::ShapeNet;

constexpr uint32_t kOutputs = ShapeNet::kOutputs;

constexpr uint32_t kRounds = 80;
constexpr size_t kLeastOfRound = 20000;  // samples: those of few writers come again, each time by another hand
constexpr size_t kBatch = 256;
constexpr size_t kShare = 32;  // of a batch, learnt from at once
constexpr float kFirstStep = 0.003F;
constexpr double kKept = 0.8;  // of the numbers between layers: without the others, none relies on another one

const ShapeNet::Letters& LettersOf(uint32_t bits) {
  return bits == SCRB::kHebrewBit ? ShapeNet::kHebrew : ShapeNet::kAscii;
}

uint32_t HiddenOf(const ShapeNet::Letters& letters) {
  return letters.first == ShapeNet::kHebrew.first ? decltype(ShapeNet::HebrewWeights::hidden)::kCells
                                                  : decltype(ShapeNet::AsciiWeights::hidden)::kCells;
}

// Capital, small letter, digit or sign.
uint32_t KindOf(char16_t c) { return TypeOf(c) & 0x63; }

// As if it had been written a tenth as large, where a stroke consists of steps.
void WriteCoarsely(std::vector<InkStroke>* strokes) {
  constexpr int kStep = 10;
  for (InkStroke& stroke : *strokes) {
    // Half a step is added before the division cuts, so coordinates from 0 up go to the nearest
    // multiple of 10: 44 gives 40, and 47 gives 50.
    for (InkPoint& p : stroke) p = {(p.x + kStep / 2) / kStep * kStep, (p.y + kStep / 2) / kStep * kStep};
  }
}

// The sample as the net is to see it this time. Tells what it counts.
ShapeInputs Rewrite(const Sample& sample, const ShapeNet::Letters& letters, uint32_t bits, Chance* chance,
                    float* weight) {
  constexpr double kOdd = 0.4;
  constexpr double kOtherHands = 0.8;
  constexpr double kFar = 2;
  constexpr float kOddWeight = 0.6F;
  // Words written small keep their letters so. Latin is read well without this.
  constexpr double kCoarse = 0.4;
  std::vector<InkStroke> strokes = sample.strokes;
  // WriteOddly leaves the copy as it is when there is no choice, and then the sample keeps its
  // full weight.
  const bool is_odd =
      chance->Share() < kOdd && WriteOddly(sample.strokes, (bits & SCRB::kAnyOrderBits) != 0, chance, &strokes);
  if (chance->Share() < kOtherHands) strokes = WriteByOtherHand(strokes, chance->Number(), kFar);
  if (letters.first == ShapeNet::kHebrew.first && chance->Share() < kCoarse) WriteCoarsely(&strokes);
  *weight = sample.share * (is_odd ? kOddWeight : 1);
  return ShapeInputs(ToEngineInk(strokes).m_strokes);
}

// What the net makes of a character, layer by layer.
struct Thoughts {
  static constexpr uint32_t kEdge = ShapeInputs::kEdge;
  static constexpr uint32_t kFound = ShapeNet::kFarPlaces * ShapeNet::kFarCells;

  std::array<std::array<float, ShapeInputs::kMeasures>, ShapeInputs::kPlaces + 2 * kEdge> way = {};
  // The kEdge rows before and after the near places are never written. They stay 0, so that
  // windows of the far layer can reach over both ends.
  std::array<std::array<float, ShapeNet::kNearCells>, ShapeNet::kNearPlaces + 2 * kEdge> near = {};
  std::array<float, ShapeNet::kSeen> seen = {};
  std::array<float, decltype(LearntNet::hidden)::kCells> hidden = {};
  std::array<float, kOutputs> output = {};
};

template <typename Numbers>
void CutNegative(Numbers* numbers) {
  for (float& value : *numbers) value = std::max(value, 0.F);
}

template <typename Numbers>
void ForgetSome(Chance* chance, Numbers* numbers) {
  // A number is dropped in a fifth of the cases and otherwise divided by 0.8, so its mean stays
  // the same: 1 becomes 1.25 or 0. Nothing needs rescaling once all numbers are kept.
  for (float& value : *numbers) {
    if (value != 0) value = chance->Share() < kKept ? value / static_cast<float>(kKept) : 0;
  }
}

// Runs the net forward and keeps what each layer gave, as LearnFrom needs it on the way back. The
// near and far layers use the same weights at each of their places; only the hidden and output
// layers draw on the whole character at once.
void Think(const LearntNet& net, const ShapeInputs& inputs, Chance* chance, Thoughts* out) {
  constexpr float kOne = 1 << ShapeInputs::kBits;
  const auto to_share = [](int16_t value) { return static_cast<float>(value) / kOne; };
  for (size_t i = 0; i < out->way.size(); ++i) {
    std::transform(std::begin(inputs.way[i]), std::end(inputs.way[i]), out->way[i].begin(), to_share);
  }
  for (uint32_t i = 0; i < ShapeNet::kNearPlaces; ++i) {
    auto& cells = out->near[Thoughts::kEdge + i];
    net.near.Run(out->way[ShapeNet::kStride * i].data(), cells.data());
    CutNegative(&cells);
  }
  for (uint32_t i = 0; i < ShapeNet::kFarPlaces; ++i) {
    net.far.Run(out->near[ShapeNet::kStride * i].data(), &out->seen[i * ShapeNet::kFarCells]);
  }
  CutNegative(&out->seen);
  // Copied after the cut, so measures below 0 survive; ForgetSome then treats them like the cells.
  std::transform(std::begin(inputs.whole), std::end(inputs.whole), &out->seen[Thoughts::kFound], to_share);
  ForgetSome(chance, &out->seen);
  net.hidden.Run(out->seen.data(), out->hidden.data());
  CutNegative(&out->hidden);
  ForgetSome(chance, &out->hidden);
  net.output.Run(out->hidden.data(), out->output.data());
}

// Adds what the sample teaches to `steps`.
void LearnFrom(const Sample& sample, const ShapeNet::Letters& letters, uint32_t bits, uint32_t number,
               const LearntNet& net, LearntNet* steps) {
  constexpr double kAllKinds = 0.4;
  // The number alone decides how this sample is rewritten and what is forgotten, so it doesn't
  // matter which thread gets it.
  Chance chance(number);
  float weight = 0;
  const ShapeInputs inputs = Rewrite(sample, letters, bits, &chance, &weight);
  Thoughts thoughts;
  Think(net, inputs, &chance, &thoughts);

  Thoughts wrong;  // by how much each number is too high
  const uint32_t kind = chance.Share() < kAllKinds ? ~0U : KindOf(sample.letter);
  const float most = *std::max_element(thoughts.output.begin(), thoughts.output.end());
  float sum = 0;
  for (uint32_t i = 0; i < kOutputs; ++i) {
    const auto c = static_cast<char16_t>(letters.first + i);
    // With the highest output taken off, exp stays at 1 or less and can't overflow. Outputs of 2
    // and 1 give 1 and 0.37, thus shares of 0.73 and 0.27.
    wrong.output[i] = letters.Has(c) && (KindOf(c) & kind) != 0 ? std::exp(thoughts.output[i] - most) : 0;
    sum += wrong.output[i];
  }
  weight /= static_cast<float>(kBatch);
  // The highest output may belong to a character that doesn't compete, and then all terms may
  // vanish; the lower bound keeps this from dividing by 0.
  for (float& value : wrong.output) value *= weight / std::max(sum, 1e-30F);
  // The slope of the cross-entropy loss is the share less the right answer: a right letter with a
  // share of 0.73 gets -0.27 and its rival 0.27, times the weight.
  wrong.output[sample.letter - letters.first] -= weight;

  // Numbers that were cut or forgotten stay 0.
  net.output.Learn(thoughts.hidden.data(), wrong.output.data(), thoughts.hidden.size(), wrong.hidden.data(),
                   &steps->output);
  // ForgetSome divided the kept numbers by 0.8, so what comes back through them is divided
  // likewise.
  for (float& value : wrong.hidden) value /= static_cast<float>(kKept);
  // Stops at kFound, as the measures behind it are input and have no cells beneath that could
  // learn.
  net.hidden.Learn(thoughts.seen.data(), wrong.hidden.data(), Thoughts::kFound, wrong.seen.data(), &steps->hidden);
  for (float& value : wrong.seen) value /= static_cast<float>(kKept);
  for (uint32_t i = 0; i < ShapeNet::kFarPlaces; ++i) {
    const uint32_t at = ShapeNet::kStride * i;
    // Windows that overlap add to the same rows of wrong.near, so all of them must be done before
    // the near layer learns.
    net.far.Learn(thoughts.near[at].data(), &wrong.seen[i * ShapeNet::kFarCells], decltype(net.far)::kInputs,
                  wrong.near[at].data(), &steps->far);
  }
  for (uint32_t i = 0; i < ShapeNet::kNearPlaces; ++i) {
    net.near.Learn(thoughts.way[ShapeNet::kStride * i].data(), wrong.near[Thoughts::kEdge + i].data(), 0, nullptr,
                   &steps->near);
  }
}

template <typename Layer>
void Finish(const LearntLayer<Layer>& learnt, Layer* layer) {
  constexpr int kBits = ShapeNet::kWeightBits;
  constexpr float kMost = ShapeNet::kMostWeight;
  constexpr float kMostBias = 1 << 24;
  for (uint32_t k = 0; k < Layer::kCells; ++k) {
    // A sum adds products of a weight and an input, which carry the scales of both, so the bias is
    // shifted by both numbers of bits.
    layer->bias[k] = static_cast<int32_t>(
        std::lround(std::clamp(std::ldexp(learnt.bias[k], kBits + ShapeInputs::kBits), -kMostBias, kMostBias)));
    for (uint32_t i = 0; i < Layer::kInputs; ++i) {
      // Rows and columns change places: the finished layer holds the inputs of one cell together.
      layer->weights[k][i] =
          static_cast<int16_t>(std::lround(std::clamp(std::ldexp(learnt.weights[i][k], kBits), -kMost, kMost)));
    }
  }
}

}  // namespace

std::unique_ptr<ShapeNet::AsciiWeights> LearnShapes(const std::vector<Sample>& samples, uint32_t bits) {
  const ShapeNet::Letters& letters = LettersOf(bits);
  std::vector<uint32_t> order;
  for (uint32_t i = 0; i < samples.size(); ++i) {
    if (letters.Has(samples[i].letter)) order.push_back(i);
  }
  const size_t all = order.size();
  // Whole copies are added, so that each sample comes equally often: 9000 turn into 27000. Without
  // samples the loop would never end, hence the check for 0.
  while (all != 0 && order.size() < kLeastOfRound) {
    for (size_t i = 0; i < all; ++i) order.push_back(order[i]);
  }
  Chance chance(0);
  const auto net = std::make_unique<LearntNet>();
  const auto walk = std::make_unique<Walk<LearntNet>>();
  // Cells that begin with nothing stay so.
  const auto fill = [&chance](uint32_t cells, auto* layer) {
    // The difference of two shares lies around 0. The more inputs a cell sums, the smaller its
    // weights begin, which keeps the sums of narrow and wide layers alike in size.
    const double most = 2 / std::sqrt(layer->kInputs);
    for (auto& row : layer->weights) {
      for (uint32_t k = 0; k < cells; ++k) row[k] = static_cast<float>((chance.Share() - chance.Share()) * most);
    }
  };
  fill(ShapeNet::kNearCells, &net->near);
  fill(ShapeNet::kFarCells, &net->far);
  // Hidden cells past this number give 0 for any input, and Learn passes nothing back through a 0,
  // so they never wake up and WriteShapes can leave them out.
  fill(HiddenOf(letters), &net->hidden);
  fill(letters.count, &net->output);
  std::vector<LearntNet> steps(kBatch / kShare);
  // What doesn't fill a batch is left out of the round: 20000 samples make 78 batches and leave
  // 32. The shuffle picks these anew each round.
  const size_t batches = order.size() / kBatch;
  for (uint32_t round = 0; round < kRounds; ++round) {
    for (size_t i = order.size(); i > 1; --i) std::swap(order[i - 1], order[chance.Number() % i]);
    for (size_t batch = 0; batch < batches; ++batch) {
      const uint32_t number = chance.Number();
      // Each share of 32 samples has steps of its own, and the net is only read until all eight
      // shares are done, so the threads need no lock.
      Parallel(steps.size(), [&](size_t share) {
        steps[share] = {};
        for (size_t i = share * kShare; i < (share + 1) * kShare; ++i) {
          LearnFrom(samples[order[batch * kBatch + i]], letters, bits, number + static_cast<uint32_t>(i), *net,
                    &steps[share]);
        }
      });
      for (size_t share = 1; share < steps.size(); ++share) {
        for (size_t i = 0; i < LearntNet::kCount; ++i) steps[0].begin()[i] += steps[share].begin()[i];
      }
      // The steps shrink evenly: 0.003 at first, 0.0015 halfway and nearly 0 at the end.
      const float done = static_cast<float>(round * batches + batch) / static_cast<float>(kRounds * batches);
      walk->Go(kFirstStep * (1 - done), &steps[0], net.get());
    }
  }

  auto weights = std::make_unique<ShapeNet::AsciiWeights>();
  Finish(net->near, &weights->near);
  Finish(net->far, &weights->far);
  Finish(net->hidden, &weights->hidden);
  Finish(net->output, &weights->output);
  return weights;
}

void PrintShapeRates(const ShapeNet::AsciiWeights& weights, const std::vector<Sample>& samples, uint32_t bits) {
  const ShapeNet::Letters& letters = LettersOf(bits);
  struct Count {
    int all = 0;
    int right = 0;
  };
  std::map<uint32_t, Count> kinds;
  for (const Sample& sample : samples) {
    if (!letters.Has(sample.letter)) continue;
    ShapeNet::Outputs outputs;
    // Tests the finished whole-number weights on the ink as it was written, with nothing made odd
    // or forgotten.
    ShapeNet::Judge(weights, ShapeInputs(ToEngineInk(sample.strokes).m_strokes), &outputs);
    const uint32_t right = sample.letter - letters.first;
    const uint32_t kind = KindOf(sample.letter);
    Count& count = kinds[kind];
    ++count.all;
    bool is_right = true;
    for (uint32_t i = 0; i < letters.count; ++i) {
      // Only characters of the same kind compete, and a tie counts as right.
      is_right =
          is_right && ((KindOf(static_cast<char16_t>(letters.first + i)) & kind) == 0 || outputs[i] <= outputs[right]);
    }
    count.right += is_right ? 1 : 0;
  }
  for (const auto& [kind, count] : kinds) std::printf("kind %2x: %.1f %%\n", kind, 100.0 * count.right / count.all);
}

bool WriteShapes(const ShapeNet::AsciiWeights& weights, uint32_t bits, const std::string& path) {
  std::FILE* file = std::fopen(path.c_str(), "w");
  if (file == nullptr) {
    std::perror(path.c_str());
    return false;
  }
  // Of each layer as many cells and inputs as the net has.
  const auto write = [&](const auto& layer, uint32_t cells, uint32_t inputs) {
    std::fputs("{\n", file);
    WriteRow(file, std::span(layer.bias, cells));
    std::fputs("{\n", file);
    for (const auto& row : std::span(layer.weights, cells)) WriteRow(file, std::span(row, inputs));
    std::fputs("},\n},\n", file);
  };
  const ShapeNet::Letters& letters = LettersOf(bits);
  const uint32_t hidden = HiddenOf(letters);
  std::fputs("// Printed by models/apexor/learn; ink/learnt/apexor/README.md tells from what ink.\n", file);
  write(weights.near, weights.near.kCells, weights.near.kInputs);
  write(weights.far, weights.far.kCells, weights.far.kInputs);
  write(weights.hidden, hidden, weights.hidden.kInputs);
  // The inputs of the output layer are the hidden cells, so their number has to match the cells
  // written just before.
  write(weights.output, letters.count, hidden);
  return std::fclose(file) == 0;
}

}  // namespace models
