#include "hwr/apexor/shape_net.h"

#include <algorithm>
#include <iterator>
#include <string_view>
#include <utility>

namespace SCRB {
namespace {

constexpr ShapeNet::AsciiWeights kAsciiWeights = {
#include "hwr/apexor/shape_net.inc"
};
constexpr ShapeNet::HebrewWeights kHebrewWeights = {
#include "hwr/apexor/hebrew_shape_net.inc"
};

static_assert(int64_t{ShapeNet::kSeen} * ShapeNet::kMost * ShapeNet::kMostWeight < INT32_MAX);

// What is compiled once for each width of vectors has to be inlined.
#define INLINE __attribute__((always_inline)) inline

// The sums of one layer, with as many bits behind the point as `Get` leaves.
template <typename Layer, typename Get>
INLINE void Run(const Layer& layer, const int16_t* inputs, Get get) {
  for (uint32_t i = 0; i < Layer::kCells; ++i) {
    int32_t sum = layer.bias[i];
    for (uint32_t k = 0; k < Layer::kInputs; ++k) sum += layer.weights[i][k] * inputs[k];
    get(i, sum);
  }
}

// Between layers, what is below 0 counts as 0.
template <typename Layer>
INLINE void Feed(const Layer& layer, const int16_t* inputs, int16_t* outputs) {
  Run(layer, inputs, [outputs](uint32_t i, int32_t sum) {
    outputs[i] = static_cast<int16_t>(std::clamp(sum >> ShapeNet::kWeightBits, 0, ShapeNet::kMost));
  });
}

template <typename Weights>
INLINE void JudgeWith(const Weights& weights, const ShapeInputs& inputs, ShapeNet::Outputs* outputs) {
  using Net = ShapeNet;
  constexpr uint32_t kEdge = ShapeInputs::kEdge;
  int16_t near[Net::kNearPlaces + 2 * kEdge][Net::kNearCells] = {};
  int16_t seen[Net::kSeen];
  int16_t hidden[decltype(weights.hidden)::kCells];
  for (uint32_t i = 0; i < Net::kNearPlaces; ++i) Feed(weights.near, inputs.way[Net::kStride * i], near[kEdge + i]);
  for (uint32_t i = 0; i < Net::kFarPlaces; ++i) {
    Feed(weights.far, near[Net::kStride * i], seen + size_t{i} * Net::kFarCells);
  }
  std::copy(std::begin(inputs.whole), std::end(inputs.whole), seen + Net::kFarPlaces * Net::kFarCells);
  Feed(weights.hidden, seen, hidden);
  Run(weights.output, hidden, [outputs](uint32_t i, int32_t sum) {
    (*outputs)[i] = sum >> (ShapeInputs::kBits + Net::kWeightBits - Net::kOutputBits);
  });
}

#ifdef __x86_64__
// With the wider vectors of newer processors, in half the time.
template <typename Weights>
__attribute__((target("avx2"))) void JudgeWide(const Weights& weights, const ShapeInputs& inputs,
                                               ShapeNet::Outputs* outputs) {
  JudgeWith(weights, inputs, outputs);
}
#endif

template <typename Weights>
void ChooseJudge(const Weights& weights, const ShapeInputs& inputs, ShapeNet::Outputs* outputs) {
#ifdef __x86_64__
  if (__builtin_cpu_supports("avx2")) return JudgeWide(weights, inputs, outputs);
#endif
  JudgeWith(weights, inputs, outputs);
}

// 0 for a text that isn't one character.
WideChar GetCharacter(const Ink& ink, uint32_t candidate) {
  const string& text = ink.m_candidates[candidate];
  return text.size() == 1 ? text.c_str()[0] : u'\0';
}

// Adds likely characters that no template near the ink has: people write letters in more ways than templates know.
void Offer(const ShapeNet::Outputs& outputs, const MatchTable::Characters& allowed, Ink* ink) {
  constexpr int kMost = 2;
  constexpr int32_t kLessLikely = 2 << ShapeNet::kOutputBits;  // than the likeliest one
  constexpr uint32_t kDistance = 2000;                         // that of a poor match
  constexpr int32_t kOut = INT32_MIN / 2;
  ShapeNet::Outputs offers = outputs;
  for (uint32_t i = 0; i < offers.size(); ++i) {
    if (!allowed[ShapeNet::kAscii.first + i]) offers[i] = kOut;
  }
  const int32_t least = std::max(*std::max_element(offers.begin(), offers.end()), kOut + kLessLikely + 1) - kLessLikely;
  for (uint32_t i = 0; i < ink->m_candidates.size(); ++i) {
    const WideChar c = GetCharacter(*ink, i);
    if (ShapeNet::kAscii.Has(c)) offers[c - ShapeNet::kAscii.first] = kOut;
  }
  for (int i = 0; i < kMost; ++i) {
    auto* const offer = std::max_element(offers.begin(), offers.end());
    if (*offer < least) return;
    *offer = kOut;
    const auto c = static_cast<WideChar>(ShapeNet::kAscii.first + (offer - offers.begin()));
    if (!ink->m_scores.push_back(kDistance) || !ink->m_candidates.push_back(string(std::u16string_view(&c, 1)))) return;
  }
}

// What is meant by characters of one shape isn't to be seen. The order of their templates tells what is common, so
// among the candidates each gets what the likeliest one has.
void ShareAmongAlike(const Ink& ink, ShapeNet::Outputs* outputs) {
  constexpr std::u16string_view kAlike[] = {u"Cc", u"Kk", u"lI1|", u"oO0", u"Pp", u"Ss",
                                            u"Uu", u"Vv", u"Ww",   u"Xx",  u"Zz", u"-_"};
  for (const std::u16string_view group : kAlike) {
    int32_t most = INT32_MIN;
    for (uint32_t i = 0; i < ink.m_candidates.size(); ++i) {
      const WideChar c = GetCharacter(ink, i);
      if (group.find(c) != group.npos) most = std::max(most, (*outputs)[c - ShapeNet::kAscii.first]);
    }
    for (const WideChar c : group) (*outputs)[c - ShapeNet::kAscii.first] = most;
  }
}

}  // namespace

void ShapeNet::Judge(const AsciiWeights& weights, const ShapeInputs& inputs, Outputs* outputs) {
  ChooseJudge(weights, inputs, outputs);
}

void ShapeNet::Judge(const HebrewWeights& weights, const ShapeInputs& inputs, Outputs* outputs) {
  ChooseJudge(weights, inputs, outputs);
}

void ShapeNet::Rank(const Letters& letters, uint32_t trust, const MatchTable::Characters& allowed, Ink* ink) {
  // How much less likely a character must be to count as twice as far, and at most as much. Shares of `kAll`.
  constexpr int64_t kDoubled = 3 << kOutputBits;
  constexpr int64_t kMost = 8 << kOutputBits;
  constexpr int64_t kAll = 100;
  constexpr int64_t kNear = 150;  // what is nearer than this counts as that near

  if (ink->m_candidates.empty() || ink->m_strokes.empty()) return;
  Outputs outputs;
  const bool is_ascii = letters.first == kAscii.first;
  const ShapeInputs inputs(ink->m_rawStrokes);
  if (!is_ascii) {
    Judge(kHebrewWeights, inputs, &outputs);
  } else {
    Judge(kAsciiWeights, inputs, &outputs);
    Offer(outputs, allowed, ink);
    ShareAmongAlike(*ink, &outputs);
  }
  const uint32_t count = std::min(ink->m_candidates.size(), ink->m_scores.size());
  const auto get = [&](uint32_t i) {
    const WideChar c = GetCharacter(*ink, i);
    return letters.Has(c) ? outputs[c - letters.first] : INT32_MIN;
  };
  int64_t likeliest = INT32_MIN;
  for (uint32_t i = 0; i < count; ++i) likeliest = std::max<int64_t>(likeliest, get(i));
  for (uint32_t i = 0; i < count; ++i) {
    if (get(i) == INT32_MIN) continue;
    // A straight line between the powers of two, without fractions.
    const int64_t less = std::min(likeliest - get(i), kMost) * trust / kAll;
    const int64_t far = (ink->m_scores[i] + kNear) << (less / kDoubled);
    ink->m_scores[i] = static_cast<uint32_t>(far + far * (less % kDoubled) / kDoubled - kNear);
  }
  for (uint32_t i = 1; i < count; ++i) {
    for (uint32_t k = i; k > 0 && ink->m_scores[k] < ink->m_scores[k - 1]; --k) {
      std::swap(ink->m_scores[k], ink->m_scores[k - 1]);
      std::swap(ink->m_candidates[k], ink->m_candidates[k - 1]);
    }
  }
}

}  // namespace SCRB
