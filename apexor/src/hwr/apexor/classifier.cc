/*
 * Picks the matcher for an ink and holds the steps that the matchers share. Each manager creates
 * its matcher when first needed and keeps it. The passes hand templates on through m_results of
 * the context's TemplateMatchingContext, so where both run, the pre-classifier comes first; it
 * leaves ink that AnyOrder takes alone. GetTemplates checks that there is something to compare
 * with, BuildInitTable fills the list from the match table, and FindLikely turns a list into a
 * tighter limit.
 */
#include "hwr/apexor/classifier.h"

#include <algorithm>
#include <array>
#include <bit>

#include "hwr/apexor/any_order.h"
#include "hwr/apexor/dynamic_time_warping.h"
#include "hwr/apexor/ink_analyzer.h"
#include "hwr/apexor/static_matching.h"

namespace SCRB {
namespace {

// Positions of the dots, whether they belong to an ink or to a template.
template <typename Shapes>
class Dots {
 public:
  explicit Dots(const Shapes& shapes) : m_next(shapes.begin()), m_end(shapes.end()) {}

  bool Next(tagPoint* position) {
    while (m_next != m_end) {
      const auto& shape = *m_next;
      const bool found = IsDot(shape, position);
      ++m_next;
      if (found) return true;
    }
    return false;
  }

 private:
  static bool IsDot(const Shape& shape, tagPoint* position) {
    if (shape.m_type != Shape::kDot || shape.m_points.empty()) return false;
    *position = shape.m_points.front();
    return true;
  }
  static bool IsDot(const ShapeRO& shape, tagPoint* position) {
    if (shape.type() != Shape::kDot || shape.size() == 0) return false;
    *position = shape[0];
    return true;
  }

  decltype(std::declval<const Shapes&>().begin()) m_next;
  decltype(std::declval<const Shapes&>().end()) m_end;
};

// Pairs the dots in the order they are stored, not by nearness. A pair costs its city-block
// distance, a surplus dot the penalty. Ink dots (5,5) and (7,8) against template dots (5,5) and
// (7,5) give 0 + 3 = 3; against (5,5) alone, with a penalty of 300, they give 0 + 300.
uint64_t MeasureDots(const vector<Shape>& ink, const RecordList<ShapeRO>& model, uint32_t inkDots, uint32_t modelDots,
                     uint32_t penalty) {
  const uint32_t pairs = std::min(inkDots, modelDots);
  uint64_t distance = uint64_t{std::max(inkDots, modelDots) - pairs} * penalty;
  Dots mine(ink);
  Dots theirs(model);
  for (uint32_t i = 0; i < pairs; ++i) {
    tagPoint a, b;
    const bool both = mine.Next(&a) && theirs.Next(&b);
    distance += both ? CityBlock(a, b) : penalty;
  }
  return distance;
}

}  // namespace

// These defaults leave the distance untouched, and FindMatchStroke relies on that: its preset
// kNoMatch then stands.
ResultCode Classifier::ComputeDistance(const StrokeRO&, const QSlopeRO&, const Ink::Stroke&, uint32_t*) {
  return kNotOffered;
}

ResultCode Classifier::ComputeDistance(const Ink::Stroke&, const Ink::Stroke&, uint32_t*) { return kNotOffered; }

ResultCode Classifier::ComputeDistance(const Ink&, const Ink&, uint32_t*) { return kNotOffered; }

ResultCode Classifier::FindMatchStroke(const StrokeRO& stroke, const QSlopeRO& slopes, const Ink& ink,
                                       uint32_t* index) {
  *index = TemplateDistance::kNoMatch;
  Ink::Stroke reversed;
  // Tests before it decrements, so index 0 is included and an empty stroke isn't read.
  for (uint32_t i = stroke.size(); i-- > 0;) {
    if (!reversed.m_points.push_back(stroke[i])) return kObjectMissing;
  }
  for (uint32_t i = slopes.size(); i-- > 0;) {
    if (!reversed.m_slopes.push_back(slopes[i])) return kObjectMissing;
  }
  uint32_t best = TemplateDistance::kNoMatch;
  for (uint32_t k = 0; k < ink.m_strokes.size(); ++k) {
    uint32_t forward = TemplateDistance::kNoMatch;
    uint32_t backward = TemplateDistance::kNoMatch;
    // A form that isn't offered leaves its distance alone.
    (void)ComputeDistance(stroke, slopes, ink.m_strokes[k], &forward);
    (void)ComputeDistance(reversed, ink.m_strokes[k], &backward);
    // A tie keeps the earlier stroke. kNoMatch can't beat the initial best, so the index stays
    // kNoMatch when nothing compares.
    if (std::min(forward, backward) >= best) continue;
    best = std::min(forward, backward);
    *index = k;
  }
  return kSuccess;
}

ResultCode Classifier::GetTemplates(Templates* templates) {
  templates->matching = m_pContext->GetClassifierContext();
  if (templates->matching == nullptr) return kObjectMissing;
  if (templates->matching->GetTemplateSets().empty()) {
    KAVRIN_LOG(kError, "Template Set is NULL\n");
    return kNoTemplateSet;
  }
  templates->table = templates->matching->GetMatchTable();
  return templates->table == nullptr ? kObjectMissing : kSuccess;
}

ResultCode Classifier::BuildInitTable(const Ink& ink, const Templates& templates, uint32_t cutoff,
                                      const uint32_t* distances) {
  const auto entries = templates.table->GetEntries(ink.m_strokes.size());
  vector<TemplateDistance>& results = templates.matching->m_results;
  results.Clear();
  // Needs a slot for each entry, because the loop writes one before it knows whether the entry
  // stays.
  if (!m_found.Resize(std::max<size_t>(m_found.size(), entries.size()))) return kObjectMissing;
  const uint32_t penalty = static_cast<uint32_t>(m_pContext->m_value.dot_penalty);
  uint32_t dots = 0;
  (void)InkAnalyzer::GetDotSize(&ink, &dots);
  // Without a branch: which ones stay can't be foreseen.
  TemplateDistance* kept = m_found.begin();
  for (const MatchTable::Entry& entry : entries) {
    // The caller's distances run parallel to the entries, so an entry's position is the index.
    uint64_t distance = distances == nullptr ? 0 : distances[&entry - entries.data()];
    // Positions matter only if both sides have dots. Otherwise each dot is a surplus one: two
    // against none cost 2 * 300 = 600.
    if (dots != 0 && entry.dots != 0) [[unlikely]] {
      distance += MeasureDots(ink.m_shapes, templates.matching->GetTemplate(entry).shapes(), dots, entry.dots, penalty);
    } else {
      distance += uint64_t{dots + entry.dots} * penalty;
    }
    kept->set = entry.set;
    kept->index = entry.index;
    // A sum too large for 32 bits is beyond any cut-off, so its narrowed value sits in a slot that
    // isn't kept.
    kept->distance = static_cast<uint32_t>(distance);
    kept->strokes = entry.strokes;
    // When this stays put, the next entry overwrites the rejected one.
    kept += distance <= cutoff ? 1 : 0;
  }
  return results.Append(m_found.begin(), kept) ? kSuccess : kObjectMissing;
}

// Counts the templates in up to 64 equally wide ranges of distance and adds these up from the
// nearest until enough are found; the answer is the upper end of the last range added. A limit of
// 5000 has 13 bits, so the shift is 7 and a range spans 128: if the first one holds enough, the
// answer is 127.
uint32_t Classifier::FindLikely(const vector<TemplateDistance>& templates, uint32_t limit, uint64_t wanted) {
  const int shift = std::max(static_cast<int>(std::bit_width(limit)) - 6, 0);
  std::array<uint32_t, 64> counts = {};
  // A distance above the limit counts as the limit, which keeps the index below 64.
  for (const TemplateDistance& entry : templates) ++counts[std::min(entry.distance, limit) >> shift];
  uint32_t last = 0;
  for (uint32_t found = counts[0]; found < wanted && last + 1 < counts.size();) found += counts[++last];
  return std::min(limit, ((last + 1) << shift) - 1);
}

ResultCode PreClassifierManager::Run(Ink* ink) {
  if (AnyOrder::Takes(*m_pContext, *ink)) return kSuccess;
  if (m_classifier == nullptr) {
    if (m_pContext->m_value.pre_classifier != 1) return kInvalidArgument;
    m_classifier.reset(new StaticMatching(m_pContext));
  }
  return m_classifier == nullptr ? kObjectMissing : m_classifier->Run(ink);
}

ResultCode ClassifierManager::Create() {
  if (m_classifier != nullptr) return kSuccess;
  if (m_pContext->m_value.classifier != 2) return kInvalidArgument;
  m_anyOrder.reset(new AnyOrder(m_pContext));
  // Comes last, since the check at the top takes m_classifier as proof that both exist. After a
  // failure the next call starts again.
  if (m_anyOrder != nullptr) m_classifier.reset(new DynamicTimeWarping(m_pContext));
  return m_classifier == nullptr ? kObjectMissing : kSuccess;
}

ResultCode ClassifierManager::Run(Ink* ink) {
  ResultCode result = Create();
  if (!Failed(result)) result = (AnyOrder::Takes(*m_pContext, *ink) ? m_anyOrder : m_classifier)->Run(ink);
  if (Failed(result)) return result;
  TemplateMatchingContext* matching = m_pContext->GetClassifierContext();
  vector<TemplateDistance>& results = matching->m_results;
  // The nearest result comes first and decides alone; a reject template further down stays in the
  // list.
  if (!results.empty() && (matching->GetTemplate(results[0]).m_flags & InkHeader::kReject) != 0) results.Clear();
  return kSuccess;
}

ResultCode ClassifierManager::FindMatchStroke(const StrokeRO& stroke, const QSlopeRO& slopes, const Ink& ink,
                                              uint32_t* index) {
  const ResultCode result = Create();
  return Failed(result) ? result : m_classifier->FindMatchStroke(stroke, slopes, ink, index);
}

}  // namespace SCRB
