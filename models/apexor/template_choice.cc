#include "apexor/template_choice.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <string_view>
#include <utility>

#include "apexor/model_plan.h"

namespace models {

namespace {

// How well templates of one character and one number of strokes serve other hands.
class Coverage {
 public:
  // A hand is served by a template within `far` of its writing; the nearer, the better. `distances` has a value for
  // each template.
  void AddHand(uint32_t far, const std::vector<uint32_t>& distances) {
    std::vector<float> shares;
    for (const uint32_t distance : distances) shares.push_back(static_cast<float>(distance) / static_cast<float>(far));
    shares_.push_back(std::move(shares));
    nearest_.push_back(1);
  }

  void Take(size_t k) {
    for (size_t i = 0; i < nearest_.size(); ++i) nearest_[i] = std::min(nearest_[i], shares_[i][k]);
  }

  // What taking it would bring, in hands.
  float Gain(size_t k) const {
    float gain = 0;
    for (size_t i = 0; i < nearest_.size(); ++i) gain += std::max(0.0F, nearest_[i] - shares_[i][k]);
    return gain;
  }

 private:
  std::vector<std::vector<float>> shares_;  // by hand and template; 1 and more doesn't serve
  std::vector<float> nearest_;              // of the templates taken
};

}  // namespace

uint32_t Distance(SCRB::DynamicTimeWarping* matcher, const SCRB::Ink& a, const SCRB::Ink& b, uint32_t limit) {
  if (a.m_strokes.size() != b.m_strokes.size()) return limit;
  // The ends of strokes are always matched with each other.
  uint32_t least = 0;
  for (uint32_t k = 0; k < a.m_strokes.size(); ++k) {
    const auto& p = a.m_strokes[k].m_points;
    const auto& q = b.m_strokes[k].m_points;
    if (p.size() < 2 || q.size() < 2) continue;
    least += std::abs(p.front().x - q.front().x) + std::abs(p.front().y - q.front().y);
    least += std::abs(p.back().x - q.back().x) + std::abs(p.back().y - q.back().y);
  }
  uint32_t distance = 0;
  if (least >= limit || SCRB::Failed(matcher->ComputeDistance(a, b, &distance))) return limit;
  return std::min(distance, limit);
}

Rarity RarityOf(char16_t character) {
  constexpr uint32_t kDigit = 0x20;
  constexpr uint32_t kSign = 0x40;
  const uint32_t type = TypeOf(character);
  if ((type & kSign) != 0) return kRareSign;
  if ((type & kDigit) != 0) return kRareDigit;
  if (IsCapital(character)) return kRareCapital;
  // Only languages that often use these have them.
  constexpr std::u16string_view kLetters = u"ßæðøþđłıœ";
  const bool accented = (character >= 0xC0 && character < 0x250) || (character >= 0x1E00 && character < 0x1F00);
  return accented && kLetters.find(character) == kLetters.npos ? kRareAccent : kCommon;
}

std::vector<Template> ChooseVariants(SCRB::DynamicTimeWarping* matcher, std::vector<Template> templates) {
  constexpr uint32_t kFar = 1500;  // ink at this distance is hardly ever read right
  constexpr float kLeastGain = 1.5;

  std::map<std::pair<char16_t, uint32_t>, std::vector<size_t>> groups;
  for (size_t i = 0; i < templates.size(); ++i) {
    groups[{templates[i].letter, templates[i].ink.m_strokes.size()}].push_back(i);
  }
  std::vector<bool> keep(templates.size());
  for (const auto& [key, group] : groups) {
    Coverage coverage;
    for (const size_t i : group) {
      for (const SCRB::Ink& ink : templates[i].other_hands) {
        // Beyond the nearest other character no template helps.
        uint32_t far = kFar;
        for (const Template& other : templates) {
          if (other.letter == key.first || other.oddity > 0 || RarityOf(other.letter) > kRareAccent) continue;
          far = Distance(matcher, other.ink, ink, far);
        }
        far = std::max<uint32_t>(far, 1);
        std::vector<uint32_t> distances;
        for (const size_t k : group) distances.push_back(Distance(matcher, templates[k].ink, ink, far));
        coverage.AddHand(far, distances);
      }
    }
    std::vector<size_t> left;
    for (size_t k = 0; k < group.size(); ++k) {
      if (templates[group[k]].oddity > 0) {
        left.push_back(k);
      } else {
        keep[group[k]] = true;
        coverage.Take(k);
      }
    }
    while (!left.empty()) {
      std::vector<float> gains;
      for (const size_t k : left) gains.push_back(coverage.Gain(k));
      const auto best = std::max_element(gains.begin(), gains.end());
      if (*best < kLeastGain) break;
      const auto taken = left.begin() + (best - gains.begin());
      keep[group[*taken]] = true;
      coverage.Take(*taken);
      left.erase(taken);
    }
  }
  std::vector<Template> chosen;
  for (size_t i = 0; i < templates.size(); ++i) {
    if (keep[i]) chosen.push_back(std::move(templates[i]));
  }
  return chosen;
}

void PutRareBehind(std::vector<Template>* templates) {
  // The share of a template's points whose direction is turned by an eighth, which about doubles their distance.
  constexpr double kTurned[] = {0, 0.3, 0.6, 0.5, 0.9};
  constexpr double kTurnedByOddity = 0.1;

  const bool has_letters = std::any_of(templates->begin(), templates->end(),
                                       [](const Template& t) { return RarityOf(t.letter) < kRareDigit; });
  for (Template& t : *templates) {
    const double share = (has_letters ? kTurned[RarityOf(t.letter)] : 0) + kTurnedByOddity * t.oddity;
    double due = 0.5;
    int turn = 1;
    for (SCRB::Ink::Stroke& stroke : t.ink.m_strokes) {
      // The first point has no direction.
      for (uint32_t i = 1; i < stroke.m_slopes.size(); ++i) {
        due += std::min(share, 1.0);
        if (due < 1) continue;
        due -= 1;
        stroke.m_slopes[i] = static_cast<uint8_t>((stroke.m_slopes[i] + turn) & 7);
        turn = -turn;
      }
    }
  }
}

}  // namespace models
