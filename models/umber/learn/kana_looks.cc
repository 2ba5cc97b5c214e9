// Each step shows the net some letters as other hands would write them, with the pen lifted elsewhere now and then.
// What it learns is to name the letter: among all kana, or among those of its script, as a request may ask.

#include "umber/learn/kana_looks.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <optional>

#include "apexor/hand_variants.h"
#include "apexor/learn/chance.h"
#include "common/learnt_numbers.h"
#include "common/stroke_variants.h"
#include "umber/template_writer.h"

namespace models {

namespace {

using umber::KanaNet;

constexpr int kInputs = KanaNet::kInputs;
constexpr int kHidden = KanaNet::kHidden;
constexpr int kOutputs = KanaNet::kOutputs;

constexpr int kSteps = 8000;
constexpr int kAtOnce = 64;  // letters
constexpr float kFirstRate = 0.003F;

// Those of the net, or what is to be changed about them. Rows are in the order that makes loops over them fast.
struct Numbers {
  std::array<std::array<float, kHidden>, kInputs> hidden = {};
  std::array<float, kHidden> hidden_bias = {};
  std::array<std::array<float, kOutputs>, kHidden> output = {};
  std::array<float, kOutputs> output_bias = {};

  // The four arrays are used as one run of kCount floats from begin(), so nothing may lie between
  // them; the assertion below checks this.
  static constexpr int kCount = (kInputs + 1) * kHidden + (kHidden + 1) * kOutputs;
  float* begin() { return hidden[0].data(); }
};
static_assert(sizeof(Numbers) == Numbers::kCount * sizeof(float));

// Gives nothing for strokes without features; both callers then skip the letter.
std::optional<KanaNet::Inputs> InputsOf(const std::vector<InkStroke>& strokes) {
  const std::vector<umber::tagENGFEATURE> features = FeaturesOf(umber::kKanaTemplate, strokes);
  if (features.empty()) return std::nullopt;
  return KanaNet::Look(features.data(), static_cast<int>(features.size()));
}

// A letter that the net has no output for gives -1, since npos becomes -1 as an int. Callers must
// check this before using the place as an index.
int PlaceOf(char16_t letter) { return static_cast<int>(KanaNet::kCodes.find(letter)); }
// Everything from ァ upwards counts as Katakana, everything below as Hiragana.
bool AreOfOneScript(char16_t a, char16_t b) { return (a < u'ァ') == (b < u'ァ'); }

struct Lesson {
  int letter;
  float weight;
  KanaNet::Inputs inputs;
};

// Adds what the lesson teaches to `steps`.
void LearnFrom(const Lesson& lesson, const Numbers& net, Chance* chance, Numbers* steps) {
  constexpr double kLeftOut = 0.1;  // of the hidden cells, so that none relies on another one
  constexpr double kOneScript = 0.6;
  std::array<float, kInputs> values;
  std::array<float, kHidden> hidden = net.hidden_bias;
  for (int i = 0; i < kInputs; ++i) {
    values[i] = std::ldexp(static_cast<float>(lesson.inputs[i]), -KanaNet::kInputBits);
    // An input of zero adds nothing here, and its weights would get a step of zero below, so both
    // loops pass over it.
    if (values[i] == 0) continue;
    for (int k = 0; k < kHidden; ++k) hidden[k] += values[i] * net.hidden[i][k];
  }
  // Cells that aren't positive, or are left out by chance, become 0. The loops below skip them, so
  // their weights and biases get no step from this lesson.
  for (float& value : hidden) value = value > 0 && chance->Share() >= kLeftOut ? value : 0;

  std::array<float, kOutputs> wrong = net.output_bias;  // by how much each output is too high
  for (int k = 0; k < kHidden; ++k) {
    if (hidden[k] == 0) continue;
    for (int i = 0; i < kOutputs; ++i) wrong[i] += hidden[k] * net.output[k][i];
  }
  // In about 60 % of the lessons only letters of the same script compete. The outputs of the other
  // script then get a share of 0 and learn nothing.
  const bool in_one_script = chance->Share() < kOneScript;
  // Taking off the highest output keeps each exponential at 1 or less, so none overflows. The
  // highest may be of the other script, which can leave the sum of the rivals tiny; hence the
  // lower bound in the division below.
  const float most = *std::max_element(wrong.begin(), wrong.end());
  float sum = 0;
  for (int i = 0; i < kOutputs; ++i) {
    const bool is_rival = !in_one_script || AreOfOneScript(KanaNet::kCodes[i], KanaNet::kCodes[lesson.letter]);
    wrong[i] = is_rival ? std::exp(wrong[i] - most) : 0;
    sum += wrong[i];
  }
  // Divided by the number of lessons in a step, so that their sum is a mean. The shares less 1 for
  // the right letter are the slope of the cross-entropy: with weight 1, a right letter with a
  // share of 0.7 gets -0.3/64, and a rival with 0.2 gets 0.2/64.
  const float weight = lesson.weight / kAtOnce;
  for (float& value : wrong) value *= weight / std::max(sum, 1e-20F);
  wrong[lesson.letter] -= weight;

  // Carries the error back through the same output weights that made it. The net itself must stay
  // unchanged until all lessons of the step are added up.
  std::array<float, kHidden> hidden_wrong = {};
  for (int k = 0; k < kHidden; ++k) {
    if (hidden[k] == 0) continue;
    for (int i = 0; i < kOutputs; ++i) {
      hidden_wrong[k] += wrong[i] * net.output[k][i];
      steps->output[k][i] += wrong[i] * hidden[k];
    }
    steps->hidden_bias[k] += hidden_wrong[k];
  }
  for (int i = 0; i < kOutputs; ++i) steps->output_bias[i] += wrong[i];
  for (int i = 0; i < kInputs; ++i) {
    if (values[i] == 0) continue;
    for (int k = 0; k < kHidden; ++k) steps->hidden[i][k] += values[i] * hidden_wrong[k];
  }
}

// Clamps before rounding, so that a large weight becomes ±32767 instead of wrapping round.
int16_t ToFraction(float value) {
  constexpr float kMost = INT16_MAX;
  return static_cast<int16_t>(std::lround(std::clamp(std::ldexp(value, KanaNet::kWeightBits), -kMost, kMost)));
}

std::unique_ptr<KanaNet::Weights> ToWeights(const Numbers& net) {
  // An input times a weight has the fraction bits of both, so a bias added to such products needs
  // as many.
  constexpr int kBiasBits = KanaNet::kInputBits + KanaNet::kWeightBits;
  const auto to_bias = [](float value) { return static_cast<int32_t>(std::lround(std::ldexp(value, kBiasBits))); };
  auto weights = std::make_unique<KanaNet::Weights>();
  for (int k = 0; k < kHidden; ++k) {
    weights->hidden_bias[k] = to_bias(net.hidden_bias[k]);
    // Rows and columns change places: the learner keeps a row for each input, the finished weights
    // a row for each cell that they feed.
    for (int i = 0; i < kInputs; ++i) weights->hidden[k][i] = ToFraction(net.hidden[i][k]);
  }
  for (int i = 0; i < kOutputs; ++i) {
    weights->output_bias[i] = to_bias(net.output_bias[i]);
    for (int k = 0; k < kHidden; ++k) weights->output[i][k] = ToFraction(net.output[k][i]);
  }
  return weights;
}

}  // namespace

// Learns by small steps from letters drawn at random, in floats, and rounds to the net's whole
// numbers only at the end.
std::unique_ptr<KanaNet::Weights> LearnKanaLooks(const std::vector<WrittenLetter>& letters) {
  constexpr double kOdd = 0.3;
  constexpr int kOddest = 4;
  constexpr float kOddWeight = 0.5F;
  constexpr double kOtherHands = 0.7;
  std::vector<const WrittenLetter*> known;
  std::vector<std::vector<StrokeVariant>> variants;
  for (const WrittenLetter& letter : letters) {
    if (PlaceOf(letter.letter) < 0) continue;
    // Known letters and their variants share an index, so both lists must grow together. The
    // pointers refer to the caller's letters.
    known.push_back(&letter);
    variants.push_back(MakeVariants(letter.strokes));
    std::erase_if(variants.back(), [](const StrokeVariant& v) { return v.oddity > kOddest; });
  }
  Chance chance(0);
  const auto net = std::make_unique<Numbers>();
  const auto fill = [&chance](double size, auto* rows) {
    // The difference of two shares lies around 0, within ±size, and is more often small. Weights
    // must start out different, or all hidden cells would learn the same; biases can start at 0.
    for (auto& row : *rows) {
      for (float& value : row) value = static_cast<float>((chance.Share() - chance.Share()) * size);
    }
  };
  fill(0.05, &net->hidden);
  fill(0.2, &net->output);
  const auto walk = std::make_unique<Walk<Numbers>>();
  const auto steps = std::make_unique<Numbers>();
  // Without known letters there are no steps, as the remainder below would divide by zero; the
  // starting numbers are then returned.
  for (int step = 0; step < kSteps && !known.empty(); ++step) {
    *steps = {};
    for (int i = 0; i < kAtOnce; ++i) {
      const size_t at = chance.Number() % known.size();
      const std::vector<InkStroke>* strokes = &known[at]->strokes;
      Lesson lesson{PlaceOf(known[at]->letter), 1, {}};
      if (!variants[at].empty() && chance.Share() < kOdd) {
        strokes = &variants[at][chance.Number() % variants[at].size()].strokes;
        lesson.weight = kOddWeight;
      }
      // Drawn apart from the choice of a variant. For a letter with variants, about 0.7 × 0.3 = 21
      // % of the lessons thus show the strokes just as they were written.
      const bool by_other = chance.Share() < kOtherHands;
      const auto inputs = InputsOf(by_other ? WriteByOtherHand(*strokes, chance.Number()) : *strokes);
      // A skipped lesson isn't replaced, so the step comes from fewer letters and is still divided
      // by 64.
      if (!inputs) continue;
      lesson.inputs = *inputs;
      LearnFrom(lesson, *net, &chance, steps.get());
    }
    // The rate falls in a straight line: 0.003 at first, 0.0015 at step 4000, and almost 0 at the
    // end.
    walk->Go(kFirstRate * (1 - static_cast<float>(step) / kSteps), steps.get(), net.get());
  }
  return ToWeights(*net);
}

// Judges with the rounded weights, so the rates include what rounding costs. Letters without
// features or without a place in the net aren't counted.
void PrintKanaLooks(const KanaNet::Weights& weights, const std::vector<WrittenLetter>& letters) {
  int all[2] = {}, right[2] = {};  // Hiragana, Katakana
  for (const WrittenLetter& letter : letters) {
    const auto inputs = InputsOf(letter.strokes);
    const int place = PlaceOf(letter.letter);
    if (!inputs || place < 0) continue;
    const KanaNet::Outputs outputs = KanaNet::Judge(weights, *inputs);
    bool is_right = true;
    for (int i = 0; i < kOutputs; ++i) {
      // Only outputs of the letter's own script can beat it, and a tie still counts as right.
      is_right = is_right && (!AreOfOneScript(KanaNet::kCodes[i], letter.letter) || outputs[i] <= outputs[place]);
    }
    const bool is_katakana = letter.letter >= u'ァ';
    ++all[is_katakana];
    right[is_katakana] += is_right ? 1 : 0;
  }
  for (int script = 0; script < 2; ++script) {
    if (all[script] > 0) std::printf("looks %d: %.1f %%\n", script, 100.0 * right[script] / all[script]);
  }
}

bool WriteKanaLooks(const KanaNet::Weights& weights, const std::string& path) {
  std::FILE* file = std::fopen(path.c_str(), "w");
  if (file == nullptr) {
    std::perror(path.c_str());
    return false;
  }
  std::fputs("// Printed by models/umber/learn; ink/learnt/umber/README.md tells from what ink.\n", file);
  WriteRow(file, weights.hidden_bias);
  std::fputs("{\n", file);
  for (const auto& row : weights.hidden) WriteRow(file, row);
  std::fputs("},\n", file);
  WriteRow(file, weights.output_bias);
  std::fputs("{\n", file);
  for (const auto& row : weights.output) WriteRow(file, row);
  std::fputs("},\n", file);
  // Closing writes out what is still buffered, so a full disk may show only here.
  return std::fclose(file) == 0;
}

}  // namespace models
