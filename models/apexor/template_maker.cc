#include "apexor/template_maker.h"

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <iterator>
#include <map>
#include <set>
#include <string_view>
#include <utility>

#include "apexor/dot_groups.h"
#include "apexor/hand_variants.h"
#include "apexor/ink_preparer.h"
#include "apexor/template_choice.h"
#include "common/stroke_variants.h"
#include "hwr/apexor/dynamic_time_warping.h"
#include "hwr/apexor/quantized_slope.h"
#include "hwr/apexor/static_storage.h"
#include "hwr/apexor/template_matching_context.h"

namespace models {

namespace {

// Characters that only dots tell apart lie within this distance.
constexpr uint32_t kLookAlike = 2000;

// The engine numbers them with 16 bits.
constexpr uint32_t kMostTemplates = 65535;

// Stranger variants of a sample aren't worth a template.
constexpr int kOddest = 5;
// There are too many ways to write three strokes and more.
constexpr int kOddestOfMany = 2;

// By how many others each variant is written when the templates are chosen.
constexpr int kOtherHands = 2;

// Templates that were learnt are prepared already: another round would shift their points.
Template TakeLearnt(const InkSample& sample, char16_t letter) {
  Template learnt;
  learnt.letter = letter;
  learnt.is_learnt = true;
  for (SCRB::Ink::Stroke& stroke : ToEngineInk(sample.strokes).m_strokes) {
    if (stroke.m_points.size() > 1) {
      learnt.ink.m_strokes.push_back(std::move(stroke));
      continue;
    }
    SCRB::Shape dot;
    dot.m_points = stroke.m_points;
    learnt.ink.m_shapes.push_back(std::move(dot));
  }
  (void)SCRB::QuantizedSlope(nullptr).Run(&learnt.ink);
  learnt.ink.m_flags |= SCRB::InkHeader::kPreprocessed;
  learnt.ink.m_candidates.push_back(SCRB::string(std::u16string(1, letter)));
  return learnt;
}

// A Turkish "ı" is people's "i" without its dot. False for samples without one.
bool TakeDotless(const InkSample& sample, InkPreparer* preparer, Template* learnt) {
  std::vector<InkStroke> strokes = sample.strokes;
  if (sample.text != u"i" || std::erase_if(strokes, [](const InkStroke& stroke) { return stroke.size() == 1; }) == 0) {
    return false;
  }
  learnt->letter = u'ı';
  learnt->is_learnt = true;
  learnt->ink.m_candidates.push_back(SCRB::string(u"ı"));
  return preparer->Run(strokes, &learnt->ink);
}

std::vector<Template> TakeLearnt(const std::vector<InkSample>& samples, const ModelPlan& plan, InkPreparer* preparer) {
  // Only their size tells these from small letters, which are much commoner. Where both are asked for, those win.
  constexpr std::u16string_view kAlike = u"CKOPSUVWXZ";
  std::vector<Template> learnt;
  for (const InkSample& sample : samples) {
    if (!IsLearnt(sample) || (plan.unistroke && sample.strokes.size() != 1)) continue;
    if (Template dotless; plan.takes(u'ı') && TakeDotless(sample, preparer, &dotless)) {
      learnt.push_back(std::move(dotless));
    }
    const char16_t letter = sample.text[0];
    if (!plan.takes(letter)) continue;
    learnt.push_back(TakeLearnt(sample, letter));
    if (kAlike.find(letter) == kAlike.npos) continue;
    learnt.push_back(TakeLearnt(sample, static_cast<char16_t>(letter + (u'a' - u'A'))));
  }
  return learnt;
}

std::vector<std::byte> MakeImage(const std::vector<Template>& templates, const std::vector<DotPair>& pairs,
                                 const ModelPlan& plan) {
  SCRB::vector<SCRB::Ink> inks;
  // A run of templates for each change of bits or type: of equally near templates the first one wins, so they keep
  // their order.
  SCRB::vector<SCRB::InkIndex> index;
  for (const Template& t : templates) {
    const uint32_t bits = BitsOf(plan, t.letter);
    const uint32_t type = plan.has_types ? TypeOf(t.letter) : 0;
    if (index.empty() || index.back().m_type.m_language != bits || index.back().m_type.m_type != type) {
      index.push_back({{bits, 0, type}, static_cast<uint16_t>(inks.size()), 0});
    }
    ++index.back().m_count;
    inks.push_back(t.ink);
  }
  kavrin::MutableArray<std::byte> image;
  if (inks.empty() || SCRB::Failed(SCRB::StaticStorage::Store(inks, index, &image))) return {};
  AppendDotGroups(pairs, plan.bits, &image);
  return {image.begin(), image.end()};
}

// An odd variant counts only where nobody writes like that. Of two letters with the same shape the first one wins, and
// small letters are commoner than capitals.
void PutLikelyFirst(std::vector<Template>* templates) {
  std::stable_sort(templates->begin(), templates->end(), [](const Template& a, const Template& b) {
    return std::pair(a.oddity, IsCapital(a.letter)) < std::pair(b.oddity, IsCapital(b.letter));
  });
}

// Leaves out templates that add nothing: one of the same character lies much nearer than any other character. The first
// ones stay.
std::vector<Template> LeaveOutNeighbours(SCRB::DynamicTimeWarping* matcher, std::vector<Template> candidates) {
  // Near a border between characters every template counts, far from it few do.
  constexpr double kShare = 0.2;
  constexpr uint32_t kNearDuplicate = 100;
  constexpr uint32_t kFarthest = 5000;  // the engine's own cut-off

  // The samples as written are what others are measured against.
  const auto variants =
      std::find_if(candidates.begin(), candidates.end(), [](const Template& t) { return t.oddity > 0; });
  const size_t written = variants - candidates.begin();
  std::vector<size_t> kept;
  std::map<char16_t, std::vector<size_t>> kept_by_letter;
  for (size_t i = 0; i < candidates.size(); ++i) {
    const Template& candidate = candidates[i];
    uint32_t nearest = kFarthest;
    for (size_t k = 0; k < written; ++k) {
      if (candidates[k].letter != candidate.letter)
        nearest = Distance(matcher, candidates[k].ink, candidate.ink, nearest);
    }
    const uint32_t limit = std::max(kNearDuplicate, static_cast<uint32_t>(kShare * nearest));
    auto& same = kept_by_letter[candidate.letter];
    const bool known = std::any_of(same.begin(), same.end(), [&](size_t k) {
      return Distance(matcher, candidates[k].ink, candidate.ink, limit) < limit;
    });
    if (known) continue;
    same.push_back(i);
    kept.push_back(i);
  }
  std::vector<Template> templates;
  for (const size_t i : kept) templates.push_back(std::move(candidates[i]));
  return templates;
}

int CountDots(const Template& t) {
  return static_cast<int>(std::count_if(t.ink.m_shapes.begin(), t.ink.m_shapes.end(),
                                        [](const SCRB::Shape& shape) { return shape.m_type == SCRB::Shape::kDot; }));
}

// How many dots each character is written with when it's written neatly. In haste, dots become strokes.
std::map<char16_t, int> UsualDots(const std::vector<Template>& templates) {
  std::map<char16_t, std::vector<int>> counts;
  for (const Template& t : templates) {
    if (t.oddity == 0 && !t.is_learnt) counts[t.letter].push_back(CountDots(t));
  }
  std::map<char16_t, int> usual;
  for (auto& [letter, dots] : counts) {
    std::nth_element(dots.begin(), dots.begin() + dots.size() / 2, dots.end());
    usual[letter] = dots[dots.size() / 2];
  }
  return usual;
}

// Finds the characters that look like another one with fewer dots, and ties their templates to the groups that count
// dots.
std::vector<DotPair> FindDotPairs(SCRB::DynamicTimeWarping* matcher, std::vector<Template>* templates) {
  std::map<char16_t, int> usual = UsualDots(*templates);
  std::vector<DotPair> pairs;
  for (const auto& [letter, dots] : usual) {
    if (dots == 0) continue;
    // The character with fewer dots that most of its samples are nearest to.
    int samples = 0;
    std::map<char16_t, int> votes;
    for (const Template& dotted : *templates) {
      if (dotted.letter != letter || dotted.oddity != 0 || CountDots(dotted) != dots) continue;
      ++samples;
      uint32_t nearest = kLookAlike;
      char16_t plain = 0;
      for (const Template& other : *templates) {
        if (usual[other.letter] >= dots) continue;
        const uint32_t distance = Distance(matcher, other.ink, dotted.ink, nearest);
        if (distance >= nearest) continue;
        nearest = distance;
        plain = other.letter;
      }
      if (plain != 0) ++votes[plain];
    }
    const auto most =
        std::max_element(votes.begin(), votes.end(), [](const auto& a, const auto& b) { return a.second < b.second; });
    if (most == votes.end() || 2 * most->second <= samples) continue;
    const bool taken =
        std::any_of(pairs.begin(), pairs.end(), [&](const DotPair& pair) { return pair.plain == most->first; });
    if (!taken) pairs.push_back({most->first, letter, usual[most->first], dots});
  }
  for (Template& t : *templates) {
    for (size_t i = 0; i < pairs.size(); ++i) {
      // Somebody may write the dot as a stroke, which then tells the characters apart already.
      if (t.letter != pairs[i].plain && !(t.letter == pairs[i].dotted && CountDots(t) == pairs[i].dots)) continue;
      SCRB::CRegion region;
      region.m_group = static_cast<uint16_t>(i);
      t.ink.m_regions.push_back(region);
    }
  }
  return pairs;
}

}  // namespace

bool Takes(const ModelPlan& plan, const InkSample& sample) {
  return sample.text.size() == 1 &&
         (plan.takes(sample.text[0]) || (IsLearnt(sample) && sample.text[0] == u'i' && plan.takes(u'ı')));
}

std::vector<std::byte> MakeTemplates(const std::vector<InkSample>& samples, const ModelPlan& plan, bool variants) {
  InkPreparer preparer(plan.bits);

  // Ink that was copied in other manners of writing has its variants already.
  variants = variants && std::none_of(samples.begin(), samples.end(),
                                      [](const InkSample& sample) { return sample.writer.starts_with("--"); });
  std::vector<Template> learnt = TakeLearnt(samples, plan, &preparer);
  // Where people's manners are known, neat drawings are enough.
  std::set<char16_t> known;
  for (const Template& t : learnt) known.insert(t.letter);
  const bool any_order = (plan.bits & SCRB::kAnyOrderBits) != 0;
  unsigned hand = 0;
  std::vector<Template> candidates;
  for (const InkSample& sample : samples) {
    const bool is_known = known.contains(sample.text[0]);
    if (IsLearnt(sample) || (is_known && sample.writer.starts_with('-'))) continue;
    // Rarer characters are written with more care, and odd variants of them would be taken for letters.
    const bool vary = variants && !is_known && RarityOf(sample.text[0]) <= kRareAccent;
    const int oddest = sample.strokes.size() > 2 ? kOddestOfMany : kOddest;
    std::vector<StrokeVariant> manners = {{sample.strokes, 0}};
    if (vary) manners = any_order ? MakeLifts(sample.strokes) : MakeVariants(sample.strokes);
    for (const StrokeVariant& variant : manners) {
      if (variant.oddity > oddest || (plan.unistroke && variant.strokes.size() != 1)) continue;
      Template candidate;
      candidate.letter = sample.text[0];
      candidate.oddity = variant.oddity;
      if (!preparer.Run(variant.strokes, &candidate.ink)) continue;
      candidate.ink.m_candidates.push_back(SCRB::string(sample.text));
      for (int i = 0; vary && i < kOtherHands; ++i) {
        SCRB::Ink other;
        if (preparer.Run(WriteByOtherHand(variant.strokes, hand++), &other)) {
          candidate.other_hands.push_back(std::move(other));
        }
      }
      candidates.push_back(std::move(candidate));
    }
  }
  PutLikelyFirst(&candidates);

  SCRB::DynamicTimeWarping matcher(preparer.context());
  std::vector<Template> templates = LeaveOutNeighbours(&matcher, std::move(candidates));
  if (variants) templates = ChooseVariants(&matcher, std::move(templates));
  std::move(learnt.begin(), learnt.end(), std::back_inserter(templates));
  PutLikelyFirst(&templates);
  templates.resize(std::min<size_t>(templates.size(), kMostTemplates));
  const std::vector<DotPair> pairs = FindDotPairs(&matcher, &templates);
  PutRareBehind(&templates);
  return MakeImage(templates, pairs, plan);
}

}  // namespace models
