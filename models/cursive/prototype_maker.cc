// Letters are learnt from whole words, since joins change how a letter begins and ends. All samples of a letter are
// gathered under the strings of codes that are commonest; then each sample goes to the variant that it fits best, and
// the variants' tables are counted anew, a few times over.
#include "prototype_maker.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>
#include <map>
#include <random>
#include <sstream>
#include <string_view>

#include "common/bend.h"
#include "lowlevel/base.h"
#include "lowlevel/lowlevel.h"
#include "recognizer/boxes.h"
#include "recognizer/search.h"
#include "recognizer/word.h"

namespace models {

namespace {

using lowlevel::xrd_el_type;
using recognizer::Variant;
using recognizer::xrp_type;

// A letter's elements, and how it stood in its word.
struct Sample {
  std::vector<xrd_el_type> elements;
  double height;    // 6 for small letters
  double position;  // of its middle: 10 on the base line, 5 a small letter's height above
  bool alone;       // it was the whole text
};
using Samples = std::vector<Sample>;

constexpr int kRounds = 4;
constexpr int kFirstOther = 128;  // codes of accented letters

// What an element says is worth the more, the rarer it is in letters at large: gains are 1.5 times the logarithm of how
// much likelier a value is in this place, on top of these. They make right words score some 500 of 1000. With more for
// each element, long strings of small letters beat the words of the dictionary; with less, right words fall below the
// least score that the search accepts.
constexpr double kType = 12, kAttribute = 9.5, kRarer = 1.5;
constexpr double kUnseen = 10;       // samples that each element is thought to have had of letters at large
constexpr double kUnseenApart = 2;   // the same of codes in what isn't joined to other letters, and so varies less
constexpr double kNeighbours = 0.3;  // how much of a count goes to the values beside it

// Variants whose numbers say that the letter looks like its capital: search answers with one. As bits.
int CapitalShaped(int code) {
  switch (code) {
    case 'a':
      return 0x170;
    case 'b':
      return 0x1;
    case 'd':
      return 0x6;
    case 'e':
      return 0xD01;
    case 'f':
      return 0x40;
    case 'g':
      return 0xC;
    case 'h':
      return 0x13;
    case 'i':
      return 0x44;
    case 'l':
    case 'q':
      return 0x2;
    case 'm':
      return 0x8;
    case 'n':
      return 0x4;
    case 'r':
      return 0x3;
    case 't':
      return 0x140;
    case 129:  // the a with two dots
      return 0x870;
    case 161:  // with a ring
      return 0x300;
    default:
      return 0;
  }
}

// Which letter an element belongs to; -1 for late marks and breaks.
int OwnerOf(const xrd_el_type& element, const JoinedWord& word) {
  if (lowlevel::X_IsBreak(&element)) return -1;
  for (size_t i = 0; i < word.letters.size(); ++i) {
    if (element.point >= word.letters[i].first - 1 && element.point <= word.letters[i].last + 1)
      return static_cast<int>(i);
  }
  return -1;
}

// The break between a letter and the next one, which isn't joined to it; -1 for none. The strokes of a letter may come
// in any order, so that the last one's end isn't always the end of the letter.
int BreakBehind(int letter, int begin, const JoinedWord& word, const lowlevel::xrdata_type& xr) {
  int wrong = 0;  // elements that a cut would leave on the other side
  for (int e = begin + 1; e < xr.count; ++e) {
    const int owner = OwnerOf(xr.elements[e], word);
    wrong += owner >= 0 && owner <= letter;
  }
  int best = -1, least = 0;
  for (int e = begin + 1; e + 1 < xr.count; ++e) {
    const int owner = OwnerOf(xr.elements[e], word);
    wrong += owner > letter ? 1 : owner >= 0 ? -1 : 0;
    if (!lowlevel::X_IsBreak(&xr.elements[e]) || (best >= 0 && wrong >= least)) continue;
    best = e;
    least = wrong;
  }
  return least == 0 ? best : -1;
}

bool IsApart(char c) { return !lowlevel::IsLower(static_cast<uint8_t>(c)) && c != '\''; }

// Cuts a word's string at the letter ends next to the joins.
void CutLetters(const std::string& text, int language, const JoinedWord& word, const lowlevel::xrdata_type& xr,
                std::map<char, Samples>* letters) {
  std::vector<int> cuts = {0};
  for (size_t i = 0; i + 1 < text.size(); ++i) {
    if (IsApart(text[i]) || IsApart(text[i + 1])) {
      const int apart = BreakBehind(static_cast<int>(i), cuts.back(), word, xr);
      if (apart < 0) return;
      cuts.push_back(apart);
      continue;
    }
    const int join = FindJoin(word, i, xr, cuts.back(), [&](int point) {
      return std::none_of(word.letters.begin(), word.letters.end(),
                          [&](const auto& range) { return point >= range.first - 1 && point <= range.last + 1; });
    });
    if (join < 0) return;
    cuts.push_back(join);
  }
  cuts.push_back(xr.count - 1);
  for (size_t i = 0; i < text.size(); ++i) {
    int end = cuts[i + 1];
    while (end > cuts[i] && lowlevel::X_IsBreak(&xr.elements[end])) --end;
    if (end == cuts[i]) continue;
    lowlevel::_RECT box;
    recognizer::GetSymBox(static_cast<uint8_t>(text[i]), cuts[i] + 1, end + 1, xr, &box, language);
    const double middle = (box.top + box.bottom) / 2.0, height = box.bottom - box.top;
    (*letters)[text[i]].push_back({{xr.elements + cuts[i] + 1, xr.elements + end + 1},
                                   6 * height / word.x_height,
                                   10 + 5 * (middle - word.baseline) / word.x_height,
                                   text.size() == 1});
  }
}

// How often an element of a variant met each value.
struct Counts {
  double types[64] = {}, heights[16] = {}, shifts[16] = {}, links[16] = {}, orients[32] = {};
  double skipped = 0, met = 0;

  void Add(const xrd_el_type& xr) {
    ++met;
    ++types[xr.type & 63];
    ++heights[xr.height & 15];
    ++shifts[xr.shift & 15];
    ++links[xr.link & 15];
    ++orients[xr.orient & 31];
  }
};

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
  const size_t odd = values.size() / 20;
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

// Without its marks an accented letter is another one: what stands for the first of them meets nothing else, and can
// hardly be left out.
void InsistOnMark(Variant* variant) {
  constexpr int kSkip = 32;
  for (xrp_type& e : variant->elements) {
    int best = 0;
    for (int type = 1; type < 64; ++type) best = e.types[type] > e.types[best] ? type : best;
    if (!IsMark(best)) continue;
    for (int type = 0; type < 64; ++type) {
      if (!IsMark(type) && type != lowlevel::X_XT_NEAR) e.types.Set(type, 0);
    }
    e.skip = kSkip;
    return;
  }
}

// What more a character costs that looks like part of commoner ones.
long RarityOf(char c) {
  return c == ',' ? 1 : c == '\'' || c == ';' ? 2 : c != 0 && std::strchr("[]{}<>^~|_\\`\xDF\xE7", c) ? 4 : 0;
}

// Makes variants in these places of a letter, or in fewer.
void MakeVariants(const Samples& samples, std::vector<int> slots, const Counts& all, const Variant& model, long rare,
                  bool joined, bool marked, recognizer::Letter* letter) {
  std::map<std::vector<uint8_t>, std::vector<const Sample*>> strings;
  for (const Sample& sample : samples) {
    std::vector<uint8_t> types;
    for (const xrd_el_type& xr : sample.elements) types.push_back(xr.type);
    strings[types].push_back(&sample);
  }
  std::vector<const std::vector<const Sample*>*> common;
  for (const auto& [types, found] : strings) common.push_back(&found);
  std::stable_sort(common.begin(), common.end(), [](const auto* a, const auto* b) { return a->size() > b->size(); });
  slots.resize(std::min(slots.size(), common.size()));
  for (size_t i = 0; i < slots.size(); ++i) {
    std::vector<Counts> counts(common[i]->front()->elements.size());
    for (const Sample* sample : *common[i]) {
      for (size_t k = 0; k < counts.size(); ++k) counts[k].Add(sample->elements[k]);
    }
    Variant& variant = letter->variants[slots[i]] = model;
    for (const Counts& k : counts) variant.elements.push_back(MakeElement(k, all, joined));
  }
  for (int round = 0; round < kRounds; ++round) {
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
      if (marked) InsistOnMark(&letter->variants[v]);
    }
  }
}

void MakeLetter(char c, int code, const Samples& all_samples, const Counts& all, recognizer::Letter* letter) {
  const bool marked = HasMarkAbove(code), small = lowlevel::IsLower(c);
  const bool dashes = c == '-' || c == '=';
  const long rare = RarityOf(c);
  Samples samples, alone;
  std::vector<double> heights, positions;
  for (const Sample& sample : all_samples) {
    const bool has_mark = std::any_of(sample.elements.begin(), sample.elements.end(),
                                      [](const xrd_el_type& xr) { return IsMark(xr.type); });
    if (marked && !has_mark) continue;
    (sample.alone && (small || dashes) ? alone : samples).push_back(sample);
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
    if (!(CapitalShaped(code) >> v & 1)) slots.push_back(v);
  }
  // What isn't joined varies less, but figures have to be read without a dictionary.
  constexpr size_t kApart = 9, kFigure = 13, kAccented = 12;
  if (!small) slots.resize(lowlevel::IsDigit(c) ? kFigure : kApart);
  if (code >= kFirstOther) slots.resize(std::min(slots.size(), kAccented));
  // Dots are written first or last.
  const bool dotted = c == 'i' || c == 'j';
  std::vector<int> apart = {recognizer::kRaised};
  if (dotted) {
    apart.push_back(slots.back());
    slots.pop_back();
  }
  MakeVariants(samples, slots, all, model, rare, small, marked, letter);
  // On their own small letters lack the joins, and look like nothing that is met in a word. The place of raised letters
  // is free, as it has neither band nor size.
  model = {};
  model.flags = recognizer::kAlone;
  MakeVariants(alone, apart, all, model, rare + 2, false, marked || dotted, letter);
}

// Words in capitals are found in the dictionary as small ones whose letters look like capitals. These cost a little
// more than the letters' own shapes, so that words which begin with a capital keep it.
void AddCapitalShapes(char c, recognizer::Prototypes* prototypes) {
  constexpr int kMore = 2, kMost = 6;
  const recognizer::Letter* capital = prototypes->Find(lowlevel::ToUpper(c));
  if (capital == nullptr || prototypes->Find(c) == nullptr || CapitalShaped(c) == 0) return;
  recognizer::Letter letter = *prototypes->Find(c);
  auto next = capital->variants.begin();
  for (int v = 0; v < recognizer::kRaised; ++v) {
    if (!(CapitalShaped(c) >> v & 1)) continue;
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

// Samples of accented letters by their code, each with a character that has it. Languages tell more or fewer of them
// apart, so each has its own words: any of the list, with one letter exchanged.
std::map<int, std::pair<char, Samples>> WriteAccented(const std::vector<JoinedPen>& pens,
                                                      const std::vector<std::string>& words) {
  constexpr int kWords = 200;  // a pen and language
  std::map<int, std::pair<char, Samples>> letters;
  recognizer::WordInk ink;
  std::minstd_rand random;
  const auto below = [&](size_t n) { return (random() >> 8) % n; };
  for (int language = lowlevel::kFrench; language <= lowlevel::kFinnish; ++language) {
    std::string accented = recognizer::SearchSettings::ForLanguage(language).alphabet;
    std::erase_if(accented, [](char c) { return static_cast<uint8_t>(c) < kFirstOther; });
    if (accented.empty()) continue;
    for (const JoinedPen& pen : pens) {
      for (int i = 0; i < kWords; ++i) {
        std::string text = words[below(words.size())];
        const size_t place = below(text.size());
        char c = accented[below(accented.size())];
        if (place == 0) c = static_cast<char>(lowlevel::ToUpper(static_cast<uint8_t>(c)));
        const int code = lowlevel::OSToRec(c, language);
        text[place] = c;
        if (code < kFirstOther || !pen.CanWrite(text)) continue;
        const JoinedWord word = pen.Write(text, {.x_height = 60.0 + 30 * below(4),
                                                 .step = 5.0 + below(6),
                                                 .lean = 0.1 * below(4),
                                                 .number = static_cast<unsigned>(random()),
                                                 .gap = 0.1 * below(5) - 0.1,
                                                 .hangs = below(3) == 0});
        ink.points.clear();
        for (const auto& [x, y] : word.points) {
          ink.points.push_back({static_cast<int16_t>(x), static_cast<int16_t>(y)});
        }
        if (!ink.Analyse(language)) continue;
        std::map<char, Samples> cut;
        CutLetters(text, language, word, ink.string(), &cut);
        auto& [character, samples] = letters[code];
        character = c;
        for (Sample& sample : cut[c]) samples.push_back(std::move(sample));
      }
    }
  }
  std::erase_if(letters, [](const auto& entry) { return entry.second.second.empty(); });
  return letters;
}

}  // namespace

int FindJoin(const JoinedWord& word, size_t letter, const lowlevel::xrdata_type& xr, int begin,
             const std::function<bool(int point)>& is_late) {
  // Late marks may come between the letters.
  const int last = word.letters[letter].last;
  const int join = std::min((last + word.letters[letter + 1].first) / 2, last + 1);
  int best = -1, distance = 0;
  for (int e = begin + 1; e + 1 < xr.count; ++e) {
    const xrd_el_type& element = xr.elements[e];
    if (!(element.flags & lowlevel::kLetterEnd) || is_late(element.point)) continue;
    const int d = std::abs(element.point - join);
    if (best >= 0 && d >= distance) continue;
    best = e;
    distance = d;
  }
  return best;
}

std::string MakeText(const std::vector<std::string>& words, const std::function<size_t(size_t)>& below) {
  constexpr std::string_view kLeading = "'\"-([{<", kTrailing = "\".,-!?)]}>;:_", kOthers = "&@#$*+=/\\%|~^",
                             kInNumbers = ".,:/-%+$=",
                             kAlone =
                                 "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ01234567890123456789I+-=?!&%";
  std::string text = words[below(words.size())];
  switch (below(12)) {
    case 0:
    case 1:
      text[0] = static_cast<char>('A' + below(26));
      break;
    case 2:
      text += kTrailing[below(kTrailing.size())];
      break;
    case 3:
      text.insert(0, 1, kLeading[below(kLeading.size())]);
      break;
    case 4:
      text.clear();
      for (size_t n = 2 + below(4); n > 0; --n) text += static_cast<char>('A' + below(26));
      break;
    case 5:
    case 6:
      text.clear();
      for (size_t n = 2 + below(4); n > 0; --n) text += static_cast<char>('0' + below(10));
      if (below(2)) text.insert(1 + below(text.size()), 1, kInNumbers[below(kInNumbers.size())]);
      if (below(8) == 0) text.insert(below(text.size()), 1, kOthers[below(kOthers.size())]);
      break;
    case 7:
      // On its own a character has no line to stand on, which changes what its elements say.
      text = kAlone[below(kAlone.size())];
      break;
    default:
      break;
  }
  return text;
}

recognizer::Prototypes MakePrototypes(const std::vector<JoinedPen>& pens, const std::vector<std::string>& words) {
  constexpr struct {
    double x_height;
    double step;
  } kStyles[] = {{60, 5}, {90, 5}, {150, 12}};
  constexpr int kWords = 450;  // a pen and style
  std::map<char, Samples> letters;
  recognizer::WordInk ink;
  std::minstd_rand random;  // gives the same numbers everywhere
  const auto below = [&](size_t n) { return (random() >> 8) % n; };
  for (const JoinedPen& pen : pens) {
    for (const auto& [x_height, step] : kStyles) {
      for (int i = 0; i < kWords; ++i) {
        const std::string text = MakeText(words, below);
        if (!pen.CanWrite(text)) continue;
        const JoinedWord word = pen.Write(text, {.x_height = x_height,
                                                 .step = step,
                                                 .lean = 0.1 * below(4),
                                                 .number = static_cast<unsigned>(random()),
                                                 .gap = 0.1 * below(5) - 0.1,
                                                 .hangs = below(3) == 0});
        ink.points.clear();
        for (const auto& [x, y] : word.points) {
          ink.points.push_back({static_cast<int16_t>(x), static_cast<int16_t>(y)});
        }
        if (ink.Analyse(lowlevel::kEnglish)) CutLetters(text, lowlevel::kEnglish, word, ink.string(), &letters);
        // The analysis tells the bars of capitals otherwise in Romance languages.
        if (i % 2 != 0 || !ink.Analyse(lowlevel::kFrench)) continue;
        std::map<char, Samples> cut;
        CutLetters(text, lowlevel::kFrench, word, ink.string(), &cut);
        for (auto& [c, samples] : cut) {
          if (!lowlevel::IsUpper(c)) continue;
          for (Sample& sample : samples) letters[c].push_back(std::move(sample));
        }
      }
    }
  }
  const std::map<int, std::pair<char, Samples>> accented = WriteAccented(pens, words);
  Counts all;
  for (const auto& [c, samples] : letters) {
    for (const Sample& sample : samples) {
      for (const xrd_el_type& xr : sample.elements) all.Add(xr);
    }
  }
  recognizer::Prototypes prototypes;
  for (const auto& [c, samples] : letters) {
    MakeLetter(c, c, samples, all, &prototypes.Add(c));
  }
  for (char c = 'a'; c <= 'z'; ++c) AddCapitalShapes(c, &prototypes);
  for (const auto& [code, letter] : accented) {
    MakeLetter(letter.first, code, letter.second, all, &prototypes.Add(code));
  }
  return prototypes;
}

std::vector<std::string> ReadWords(const std::string& path, bool accented) {
  std::vector<std::string> words;
  std::ifstream file(path);
  for (std::string line; std::getline(file, line);) {
    std::string word;
    for (const char16_t c : ToUtf16(line)) {
      const bool known = (c >= 'a' && c <= 'z') || c == '\'' || (accented && c >= 0xDF && c <= 0xFF && c != 0xF7);
      word += known ? static_cast<char>(c) : ' ';
    }
    if (!word.empty() && word.find(' ') == word.npos) words.push_back(std::move(word));
  }
  return words;
}

std::vector<JoinedPen> MakePens(const std::vector<std::string>& paths, const std::vector<std::string>& writers,
                                unsigned bent) {
  std::vector<JoinedPen> pens;
  unsigned bends = 0;
  for (const std::string& path : paths) {
    std::vector<InkSample> samples;
    if (!ReadInk(path, &samples)) continue;
    std::map<std::string, std::vector<InkSample>> by_writer;
    for (InkSample& sample : samples) by_writer[sample.writer].push_back(std::move(sample));
    for (const auto& [writer, own] : by_writer) {
      if (!writers.empty() && std::find(writers.begin(), writers.end(), writer) == writers.end()) continue;
      JoinedPen pen;
      pen.AddLetters(own);
      for (unsigned number = 0; number < bent; ++number) {
        std::vector<InkSample> anew = own;
        for (InkSample& sample : anew) sample.strokes = Bend(sample.strokes, bends++);
        pen.AddLetters(anew);
      }
      if (pen.CanWrite("abcdefghijklmnopqrstuvwxyz")) pens.push_back(std::move(pen));
    }
  }
  return pens;
}

void AddOthers(const std::vector<InkSample>& samples, unsigned number, JoinedPen* pen) {
  std::vector<InkSample> capitals, others;
  for (InkSample sample : samples) {
    if (sample.text.size() != 1) continue;
    const char16_t c = sample.text[0];
    if (c >= 'a' && c <= 'z') continue;
    // Signs keep their place on the line.
    const Box before = BoxOf(sample.strokes);
    sample.strokes = Bend(sample.strokes, number + static_cast<unsigned>(capitals.size() + others.size()));
    const Box after = BoxOf(sample.strokes);
    for (InkStroke& stroke : sample.strokes) {
      for (InkPoint& p : stroke) p = {p.x + before.left - after.left, p.y + before.bottom - after.bottom};
    }
    (c >= 'A' && c <= 'Z' ? capitals : others).push_back(std::move(sample));
  }
  pen->AddLetters(capitals);
  pen->AddSigns(others);
  pen->AddAccented(others);
}

std::vector<JoinedPen> MakeAllPens(const std::vector<std::string>& arguments) {
  constexpr unsigned kBent = 6;  // times that each letter is also written anew, as it might have come out another day
  std::vector<JoinedPen> pens;
  std::vector<InkSample> others;
  for (const std::string& argument : arguments) {
    const size_t colon = argument.rfind(':');
    std::vector<std::string> writers;
    if (colon != argument.npos) {
      std::istringstream list(argument.substr(colon + 1));
      for (std::string writer; std::getline(list, writer, ',');) writers.push_back(writer);
    }
    const std::string file = argument.substr(0, colon);
    for (JoinedPen& pen : MakePens({file}, writers, kBent)) pens.push_back(std::move(pen));
    ReadInk(file, &others);
  }
  for (size_t i = 0; i < pens.size(); ++i) AddOthers(others, static_cast<unsigned>(i * others.size()), &pens[i]);
  return pens;
}

}  // namespace models
