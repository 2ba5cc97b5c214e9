// All samples of a letter are gathered under their strings of codes, and variants begin with those that together fit
// the most. Then each sample goes to the variant that it fits best, and the variants' tables are counted anew. Once
// only: with every further round the variants drift towards the commonest hands.
#include "cursive/letter_maker.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>

#include "lowlevel/base.h"
#include "lowlevel/lowlevel.h"
#include "recognizer/search.h"

namespace models {

namespace {

using lowlevel::xrd_el_type;
using recognizer::Variant;
using recognizer::xrp_type;

// What an element says is worth the more, the rarer it is in letters at large: gains are 1.5 times the logarithm of how
// much likelier a value is in this place, on top of these. They make right words score some 500 of 1000. With more for
// each element, long strings of small letters beat the words of the dictionary; with less, right words fall below the
// least score that the search accepts.
constexpr double kType = 12, kAttribute = 9.5, kRarer = 1.5;
constexpr double kUnseen = 10;       // samples that each element is thought to have had of letters at large
constexpr double kUnseenApart = 2;   // the same of codes in what isn't joined to other letters, and so varies less
constexpr double kNeighbours = 0.3;  // how much of a count goes to the values beside it

template <int count>
void Fill(const double (&counts)[count], const double (&all)[count], double base, recognizer::Nibbles<count>* out,
          double unseen = kUnseen) {
  // Codes have no order, directions go round.
  constexpr bool kOrdered = count != 64, kRound = count == 32;
  const auto spread = [](const double(&from)[count], int i) {
    double sum = from[i];
    if (kOrdered && (i > 0 || kRound)) sum += kNeighbours * from[(i + count - 1) % count];
    if (kOrdered && (i + 1 < count || kRound)) sum += kNeighbours * from[(i + 1) % count];
    return sum;
  };
  double own = 0, total = 0;
  for (int i = 0; i < count; ++i) {
    own += spread(counts, i);
    total += spread(all, i);
  }
  for (int i = 0; i < count; ++i) {
    const double usual = (spread(all, i) + 1) / (total + count);
    const double here = (spread(counts, i) + unseen * usual) / (own + unseen);
    out->Set(i, static_cast<int>(std::lround(std::clamp(base + kRarer * std::log(here / usual), 0.0, 15.0))));
  }
}

xrp_type MakeElement(const Counts& c, const Counts& all, bool joined) {
  xrp_type e;
  Fill(c.types, all.types, kType, &e.types, joined ? kUnseen : kUnseenApart);
  // The ends of the ink stand for no stroke.
  if (c.types[lowlevel::X_BR] == 0) e.types.Set(lowlevel::X_BR, 0);
  Fill(c.heights, all.heights, kAttribute, &e.heights);
  Fill(c.shifts, all.shifts, kAttribute, &e.shifts);
  Fill(c.links, all.links, kAttribute, &e.links);
  Fill(c.orients, all.orients, kAttribute, &e.orients);
  const double skipped = (c.skipped + 0.5) / (c.skipped + c.met + 1);
  e.skip = static_cast<uint8_t>(std::lround(std::clamp(2 - 2 * std::log(skipped), 2.0, 15.0)));
  return e;
}

// The best way to compare a sample with a variant, by the matrix's rule. Answers its score, and counts who met whom.
int Align(const Variant& variant, const Sample& sample, std::vector<Counts>* counts) {
  const int rows = static_cast<int>(variant.elements.size()), columns = static_cast<int>(sample.elements.size());
  enum Step : uint8_t { kNone, kLeft, kUp, kDiagonal };
  std::vector<int> score((rows + 1) * (columns + 1));
  std::vector<Step> steps(score.size(), kNone);
  const auto at = [&](int r, int c) { return r * (columns + 1) + c; };
  for (int r = 0; r <= rows; ++r) {
    for (int c = 0; c <= columns; ++c) {
      if (r + c == 0) continue;
      int best = -10000;
      Step step = kNone;
      const auto offer = [&](int value, Step s) {
        if (value <= best) return;
        best = value;
        step = s;
      };
      if (r && c) {
        offer(score[at(r - 1, c - 1)] + variant.elements[r - 1].Gain(sample.elements[c - 1]), kDiagonal);
      }
      if (c) offer(score[at(r, c - 1)] - sample.elements[c - 1].penalty, kLeft);
      if (r) offer(score[at(r - 1, c)] - variant.elements[r - 1].skip, kUp);
      score[at(r, c)] = best;
      steps[at(r, c)] = step;
    }
  }
  for (int r = rows, c = columns; counts != nullptr && r + c > 0;) {
    switch (steps[at(r, c)]) {
      case kDiagonal:
        (*counts)[--r].Add(sample.elements[--c]);
        break;
      case kUp:
        ++(*counts)[--r].skipped;
        break;
      default:
        --c;
    }
  }
  return score.back();
}

// Two nibbles that all samples but the oddest lie between, with room for other hands.
uint8_t RangeOf(std::vector<double> values, int room) {
  std::sort(values.begin(), values.end());
  const size_t odd = values.size() / 8;
  const auto nibble = [](double value) { return static_cast<int>(std::clamp(value, 1.0, 15.0)); };
  return static_cast<uint8_t>(nibble(std::floor(values[odd]) - room) << 4 |
                              nibble(std::ceil(values[values.size() - 1 - odd]) + room));
}

bool IsMark(int type) { return type == lowlevel::X_ST || type == lowlevel::X_XT; }

// Whether the letter is another one with marks above. Hooks below are often taken for the letter's end.
bool HasMarkAbove(int code) {
  // ß, Ç, ç, ø, Ø, æ and Æ.
  constexpr int kOthers[] = {134, 139, 140, 192, 193, 194, 195};
  return code >= kFirstOther && std::find(std::begin(kOthers), std::end(kOthers), code) == std::end(kOthers);
}

// With one dot Ï and ï are other letters.
int MarksOf(int code) { return code == 149 || code == 150 ? 2 : 1; }

// Without its marks an accented letter is another one: what stands for the first of them meets nothing else, and can
// hardly be left out.
void InsistOnMarks(int marks, Variant* variant) {
  constexpr int kSkip = 32;
  for (xrp_type& e : variant->elements) {
    int best = 0;
    for (int type = 1; type < 64; ++type) best = e.types[type] > e.types[best] ? type : best;
    if (!IsMark(best)) continue;
    for (int type = 0; type < 64; ++type) {
      if (!IsMark(type) && type != lowlevel::X_XT_NEAR) e.types.Set(type, 0);
    }
    e.skip = kSkip;
    if (--marks == 0) return;
  }
}

// What more a character costs that looks like part of commoner ones.
long RarityOf(char c) {
  return c == ',' ? 1 : c == '\'' || c == ';' ? 2 : c != 0 && std::strchr("[]{}<>^~|_\\`\xDF\xE7", c) ? 4 : 0;
}

// Samples with one string of codes.
struct Group {
  std::vector<const Sample*> samples;
  size_t counts[2] = {};  // of those that people wrote, and of composed ones
};

// What the elements of a group's samples look like.
std::vector<xrp_type> ElementsOf(const std::vector<const Sample*>& group, const Counts& all, bool joined) {
  std::vector<Counts> counts(group.front()->elements.size());
  for (const Sample* sample : group) {
    for (size_t k = 0; k < counts.size(); ++k) counts[k].Add(sample->elements[k]);
  }
  std::vector<xrp_type> elements;
  for (const Counts& k : counts) elements.push_back(MakeElement(k, all, joined));
  return elements;
}

// The groups that variants begin with: each is the one that adds most to how well all samples are met. The commonest
// differ in little, and some hands would find nothing that fits. People's ink and composed ink count the same.
std::vector<std::vector<xrp_type>> ChooseVariants(const Samples& samples, size_t most, const Counts& all, bool joined) {
  constexpr size_t kCandidates = 40, kTried = 2000;  // of each kind
  constexpr double kFits = 10;                       // what an element gains where it fits well
  constexpr double kLost = 90;                       // who gains so much less than that isn't met at all
  std::map<std::vector<uint8_t>, Group> groups;
  std::vector<const Sample*> kinds[2];
  for (const Sample& sample : samples) {
    std::vector<uint8_t> types;
    for (const xrd_el_type& xr : sample.elements) types.push_back(xr.type);
    Group& group = groups[types];
    group.samples.push_back(&sample);
    ++group.counts[sample.composed];
    kinds[sample.composed].push_back(&sample);
  }
  std::vector<const Group*> candidates;
  struct Tried {
    const Sample* sample;
    double weight;
    double met;  // by the groups chosen so far
  };
  std::vector<Tried> tried;
  for (const int kind : {0, 1}) {
    std::vector<const Group*> order;
    for (const auto& [types, group] : groups) {
      if (group.counts[kind] > 0) order.push_back(&group);
    }
    std::stable_sort(order.begin(), order.end(),
                     [&](const Group* a, const Group* b) { return a->counts[kind] > b->counts[kind]; });
    order.resize(std::min(order.size(), kCandidates));
    for (const Group* group : order) {
      if (std::find(candidates.begin(), candidates.end(), group) == candidates.end()) candidates.push_back(group);
    }
    const size_t count = std::min(kinds[kind].size(), kTried);
    for (size_t i = 0; i < count; ++i) {
      tried.push_back({kinds[kind][i * kinds[kind].size() / count], 1 / static_cast<double>(count), 0});
    }
  }
  std::vector<std::vector<xrp_type>> elements;
  std::vector<std::vector<double>> met;  // by candidate, how well it meets each sample
  for (const Group* group : candidates) {
    Variant variant;
    variant.elements = ElementsOf(group->samples, all, joined);
    met.emplace_back();
    for (const Tried& t : tried) {
      const double best = kFits * static_cast<double>(t.sample->elements.size());
      met.back().push_back(std::max(0.0, kLost + Align(variant, *t.sample, nullptr) - best));
    }
    elements.push_back(std::move(variant.elements));
  }
  std::vector<std::vector<xrp_type>> chosen;
  while (chosen.size() < std::min(most, candidates.size())) {
    size_t best = 0;
    double most_gained = 0;
    for (size_t c = 0; c < candidates.size(); ++c) {
      double gained = 0;
      for (size_t i = 0; i < tried.size(); ++i) gained += tried[i].weight * std::max(0.0, met[c][i] - tried[i].met);
      if (gained <= most_gained) continue;
      most_gained = gained;
      best = c;
    }
    if (most_gained == 0 && !chosen.empty()) break;
    for (size_t i = 0; i < tried.size(); ++i) tried[i].met = std::max(tried[i].met, met[best][i]);
    chosen.push_back(elements[best]);
  }
  return chosen;
}

// Makes variants in these places of a letter, or in fewer.
void MakeVariants(const Samples& samples, std::vector<int> slots, const Counts& all, const Variant& model, long rare,
                  bool joined, int marks, recognizer::Letter* letter) {
  std::vector<std::vector<xrp_type>> chosen = ChooseVariants(samples, slots.size(), all, joined);
  slots.resize(std::min(slots.size(), chosen.size()));
  for (size_t i = 0; i < slots.size(); ++i) {
    letter->variants[slots[i]] = model;
    letter->variants[slots[i]].elements = std::move(chosen[i]);
  }
  std::map<int, std::vector<Counts>> counts;
  int uses[recognizer::kMaxVariants] = {};
  for (const int v : slots) counts[v].resize(letter->variants[v].elements.size());
  for (const Sample& sample : samples) {
    int best = -1, score = 0;
    for (const int v : slots) {
      const int own = Align(letter->variants[v], sample, nullptr) - 2 * letter->variants[v].penalty;
      if (best >= 0 && own <= score) continue;
      best = v;
      score = own;
    }
    Align(letter->variants[best], sample, &counts[best]);
    ++uses[best];
  }
  const int most = *std::max_element(std::begin(uses), std::end(uses));
  for (const int v : slots) {
    letter->variants[v].penalty =
        static_cast<uint8_t>(std::min(6L, rare + std::lround(std::log((most + 1.0) / (uses[v] + 1)))));
    std::vector<xrp_type>& elements = letter->variants[v].elements;
    for (size_t k = 0; k < elements.size(); ++k) {
      if (counts[v][k].met > 0) elements[k] = MakeElement(counts[v][k], all, joined);
    }
    if (marks > 0) InsistOnMarks(marks, &letter->variants[v]);
  }
}

}  // namespace

void MakeLetter(char c, int code, const Samples& all_samples, const Counts& all, recognizer::Letter* letter) {
  const int marks = HasMarkAbove(code) ? MarksOf(code) : 0;
  const bool small = lowlevel::IsLower(c);
  const bool dashes = c == '-' || c == '=', dotted = c == 'i' || c == 'j';
  constexpr int kLateDots = 2;  // variants
  const long rare = RarityOf(c);
  Samples samples, alone, late;
  std::vector<double> heights, positions;
  for (const Sample& sample : all_samples) {
    const auto own_marks = std::count_if(sample.elements.begin(), sample.elements.end(),
                                         [](const xrd_el_type& xr) { return IsMark(xr.type); });
    if (own_marks < marks) continue;
    // With marks behind it, two would often be found where one was written late.
    if (marks > 1 && !IsMark(sample.elements[1].type)) continue;
    const bool has_late_dot = dotted && sample.elements.size() > 1 && IsMark(sample.elements.back().type);
    (sample.alone && (small || dashes) ? alone : has_late_dot ? late : samples).push_back(sample);
    if (sample.height == 0) continue;
    heights.push_back(sample.height);
    positions.push_back(sample.position);
  }
  if (samples.empty()) return;
  letter->position = RangeOf(positions, 1);
  Variant model;
  model.flags = small ? 0xE0 : 0x60;  // others only after a break
  model.band = std::strchr("bdfhklt\xDF", c) ? 0x8F : std::strchr("gjpqy", c) ? 0x07 : 0x0F;
  model.size = RangeOf(heights, 0);
  std::vector<int> slots;
  for (int v = 0; v < recognizer::kRaised; ++v) {
    if (!recognizer::LooksLikeCapital(code, v)) slots.push_back(v);
  }
  constexpr size_t kAccented = 12;
  if (code >= kFirstOther) slots.resize(std::min(slots.size(), kAccented));
  // Dots are written first or last. At a word's end they stand behind the letter, where they look like a full stop.
  std::vector<int> apart = {recognizer::kRaised};
  if (dotted) {
    apart.push_back(slots.back());
    slots.pop_back();
    const size_t kept = slots.size() - kLateDots;
    MakeVariants(late, {slots.begin() + static_cast<long>(kept), slots.end()}, all, model, rare, small, 1, letter);
    slots.resize(kept);
  }
  MakeVariants(samples, slots, all, model, rare, small, marks, letter);
  // On their own small letters lack the joins, and look like nothing that is met in a word. The place of raised letters
  // is free, as it has neither band nor size.
  model = {};
  model.flags = recognizer::kAlone;
  MakeVariants(alone, apart, all, model, rare + 2, false, std::max<int>(marks, dotted), letter);
}

// Words in capitals are found in the dictionary as small ones whose letters look like capitals. These cost a little
// more than the letters' own shapes, so that words which begin with a capital keep it.
void AddCapitalShapes(char c, recognizer::Prototypes* prototypes) {
  constexpr int kMore = 2, kMost = 6;
  const recognizer::Letter* capital = prototypes->Find(lowlevel::ToUpper(c));
  if (capital == nullptr || prototypes->Find(c) == nullptr) return;
  recognizer::Letter letter = *prototypes->Find(c);
  auto next = capital->variants.begin();
  for (int v = recognizer::kFirstCapitalShape; v < recognizer::kRaised; ++v) {
    next = std::find_if(next, capital->variants.end(), [](const Variant& shape) { return !shape.elements.empty(); });
    if (next == capital->variants.end()) break;
    letter.variants[v] = *next++;
    letter.variants[v].penalty = static_cast<uint8_t>(std::min(kMost, letter.variants[v].penalty + kMore));
  }
  const int high = std::min(letter.position >> 4, capital->position >> 4);
  const int low = std::max(letter.position & 15, capital->position & 15);
  letter.position = static_cast<uint8_t>(high << 4 | low);
  prototypes->Add(c) = std::move(letter);
}

}  // namespace models
