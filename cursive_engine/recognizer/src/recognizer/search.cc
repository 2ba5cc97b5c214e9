// A beam search over the places where letters may end. At each place stand the best partial answers that end there;
// each is continued by the letters that its word list or the alphabet offers, to every place that the letter may reach.
//
// Scores outside are those of the matrix: 100 before the first letter, and some 9 points for each element that fits.
#include "recognizer/search.h"

#include <algorithm>
#include <cstring>
#include <new>
#include <optional>

#include "lowlevel/base.h"
#include "lowlevel/lowlevel.h"
#include "recognizer/beam.h"
#include "recognizer/lexdb.h"
#include "recognizer/marks.h"
#include "recognizer/matrix.h"
#include "recognizer/placecheck.h"

namespace recognizer {

namespace {

using dictionary::fw_buf_type;

constexpr int kReach = 17;       // elements that a letter may span
constexpr int kMaxColumns = 16;  // ends that are tried for a letter at one place
constexpr int kMaxCharacters = 255;
constexpr int kMaxPunctuation = 16;

// What a letter costs for each of its elements where no dictionary speaks for it. Cheaper ones put strings of small
// letters before words that were written badly.
constexpr int8_t kLetterCost = 6;
// Among letters a ring is an O and a stick an l. Numbers have their own machines.
constexpr int8_t kDigitCost = 11, kSignCost = 12;
// The same by how usual the letter is behind those before it.
constexpr int8_t kTriadCosts[] = {14, 10, 7, 6};
constexpr int8_t kUnratedCost = 10;  // of letters that the table doesn't have

// What the letter net's ratings count for each element, in 1024ths, and the most that a character may gain. It is asked
// about capitals, digits and signs; small letters are read as well without it.
constexpr int kLetterShare = 8;
constexpr int kLetterGain = (255 - LetterNet::kNeutral) * kLetterShare / 1024 + 1;
// With a cut net, what a letter scores is half of what its prototypes say and this for the net's rating. Each element
// gains as much as half a prototype loses, so that whole words score as much as without a net.
constexpr float kCutShare = 4, kCutElement = 6;
constexpr int kCutGain = 40;  // more is hardly ever gained, so that it isn't asked about letters too far behind
constexpr float kMostCutCost = 80;

// What a symbol costs after another, by classes.
constexpr uint8_t kTransition[7][7] = {{0, 2, 0, 0, 0, 0, 0}, {0, 1, 2, 2, 1, 0, 3}, {0, 2, 0, 4, 9, 2, 2},
                                       {0, 2, 1, 0, 9, 2, 2}, {0, 2, 9, 9, 0, 2, 1}, {0, 2, 2, 2, 2, 0, 3},
                                       {0, 3, 2, 2, 1, 3, 1}};

// An attribute's bits beside the frequency: the word has a capital, or is all capitals.
constexpr uint8_t kCapital = 0x80;
constexpr uint8_t kAllCapitals = 0x40;
constexpr uint8_t kFrequency = 0x03;

// Behind these a word may go on or a new one begin, when there is a gap.
constexpr char kSticky[] = ".,-_'";

// Articles lose their vowel only before another one.
bool FollowsElision(uint8_t letter) {
  const uint8_t small = lowlevel::ToLower(letter);
  return std::strchr("aehiouy", small) != nullptr || (small >= 0xE0 && small != 0xE7 && small != 0xF1);
}

// One without a place in the string.
bool HasApostrophe(const Partial& v) {
  for (int i = 1; i < v.length; ++i) {
    if (v.text[i] == '\'' && v.spans[i] == 0) return true;
  }
  return false;
}

class WordSearch {
 public:
  WordSearch(const lowlevel::rc_type& rc, const SearchSettings& settings, Matrix* matrix)
      : xrdata_(matrix->xrdata()),
        settings_(settings),
        matrix_(*matrix),
        rc_(rc),
        net_(rc.trace != nullptr && settings.net != nullptr && !settings.net->neutral() ? settings.net : nullptr),
        cut_net_(rc.trace != nullptr ? settings.cut_net : nullptr),
        machines_(settings.language) {}

  std::vector<Answer> Run();

 private:
  // What the matrix said of a letter that begins at the current place.
  struct Cell {
    bool counted = false;
    bool idle[2] = {false, false};  // it led nowhere from free partial answers, from those of dictionaries
    uint8_t count = 0;              // of its ends
  };
  // Where it may end.
  struct End {
    Position* position;
    uint8_t location;
    uint8_t span;  // in elements
    uint8_t score;
    uint8_t variant;
  };
  // What a character is to the search.
  struct Symbol {
    int cell = -1;   // -1: it has no code that letters can have
    int output = 0;  // of the cut net
    bool lower = false;
    SymbolClass symbol_class = kOtherClass;
  };

  bool SetLocations();
  void MakeSymbols();
  void MakeCharacters();
  Position& At(int location) { return positions_[location % positions_.size()]; }
  bool Exists(int location) const {
    return location < static_cast<int>(columns_.size()) && location < here_ + static_cast<int>(positions_.size());
  }
  int LetterCost(const End& end, uint8_t symbol);
  int SlashGain(const End& end) const;
  const int16_t* CutCosts(const End& end);
  void GuessFuture();
  void DevelopPosition();
  void Develop(bool capitalise, int extra, const Partial& partial);
  int NextSymbols(const Partial& partial, bool capitalise);
  void CountCell(int number);
  void CountAlone(int number);
  void CountPlain(int number);
  void PutApostrophe();
  int XOf(int location) const;
  void CapitaliseWord(Partial* partial) const;
  void EndWord(int location, Partial* partial) const;
  std::vector<Answer> MakeAnswers();

  const lowlevel::xrdata_type& xrdata_;
  const SearchSettings& settings_;
  Matrix& matrix_;
  const lowlevel::rc_type& rc_;
  const LetterNet* net_;  // null when there is nothing to ask
  const CutNet* cut_net_;
  LexDb machines_;
  std::optional<MarkCheck> marks_;
  std::vector<int> columns_;                    // the element at each location
  uint8_t location_of_[lowlevel::kMaxXr] = {};  // 0 for elements that are none
  std::vector<Position> positions_;             // a window that moves on with the search
  std::vector<Partial> elided_;                 // they end here with the apostrophe that settings_ tells of
  int here_ = 0;
  bool linked_ = false;  // a break stands before the current place
  std::vector<fw_buf_type> characters_;
  Symbol table_[256];
  struct Accented {
    char plain = 0;   // the letter under the marks; 0 for other cells
    int8_t gain = 0;  // against that letter, beside what the string takes for elements too many
  };
  Accented accented_[kCodes];
  Cell cells_[kCodes];
  End ends_[kCodes][kMaxColumns];
  // What the nets say of a letter that ends at a location. Each is asked only when somebody wants to know.
  struct Rated {
    bool looks_known = false, cuts_known = false;
    uint8_t looks[256];                       // by symbol; 0 for those that the letter net doesn't know
    int16_t cut_costs[CutNet::kOutputs + 1];  // by output, and for characters that have none
  };
  std::vector<Rated> rated_;  // by the number of locations from here
  fw_buf_type symbols_[dictionary::kMaxSymbols];
};

bool WordSearch::SetLocations() {
  for (int i = 0; i < xrdata_.count; ++i) {
    if (!(xrdata_.elements[i].flags & lowlevel::kLetterEnd)) continue;
    if (settings_.one_letter && !columns_.empty() && i + 1 < xrdata_.count) continue;
    if (settings_.apart && !lowlevel::X_IsBreak(&xrdata_.elements[i])) continue;
    location_of_[i] = static_cast<uint8_t>(columns_.size());
    columns_.push_back(i);
  }
  const int count = static_cast<int>(columns_.size());
  if (count < 2 || xrdata_.count < 3) return false;
  int window = 0;
  for (int k = 0; k < count; ++k) {
    int next = k + 1;
    while (next < count && columns_[next] <= columns_[k] + kReach) ++next;
    window = std::max(window, next - k);
  }
  if (window < 2) return false;
  rated_.resize(net_ != nullptr || cut_net_ != nullptr ? window : 0);
  positions_.assign(window, Position(std::clamp(settings_.beam_width, 8, kMaxBeam), settings_.beam_delta));
  return true;
}

void WordSearch::MakeSymbols() {
  constexpr int kFirstAccented = 0xE0;
  constexpr char kPlain[] = "aaaaaa.ceeeeiiii.nooooo..uuuuy.y";
  constexpr int8_t kOneMark = 4, kTwoMarks = -2;
  for (int c = 1; c < 256; ++c) {
    const auto symbol = static_cast<uint8_t>(c);
    const int code = lowlevel::OSToRec(symbol, settings_.language);
    Symbol& s = table_[c];
    if (code >= kFirstCode && code < kFirstCode + kCodes) s.cell = code - kFirstCode;
    s.output = CutNet::OutputOf(symbol);
    if (s.output < 0) s.output = CutNet::kOutputs;
    s.lower = lowlevel::IsLower(symbol);
    if (c >= kFirstAccented && code >= 128 && s.cell >= 0 && MarksOver(symbol) > 0) {
      accented_[s.cell] = {kPlain[c - kFirstAccented], MarksOver(symbol) == 1 ? kOneMark : kTwoMarks};
    }
    s.symbol_class = s.lower                     ? kLower
                     : lowlevel::IsUpper(symbol) ? kUpper
                     : lowlevel::IsDigit(symbol) ? kDigit
                                                 : kOtherClass;
  }
  for (const char c : settings_.math_symbols) {
    Symbol& s = table_[static_cast<uint8_t>(c)];
    if (s.symbol_class == kOtherClass) s.symbol_class = kMath;
  }
}

void WordSearch::MakeCharacters() {
  const auto add = [&](CharacterSet set, const std::string& symbols, int8_t cost) {
    if (!(settings_.character_sets & set)) return;
    for (const char c : symbols) {
      const auto symbol = static_cast<uint8_t>(c);
      const bool known =
          std::any_of(characters_.begin(), characters_.end(), [&](const fw_buf_type& s) { return s.symbol == symbol; });
      if (known || characters_.size() == kMaxCharacters) continue;
      characters_.push_back({symbol, dictionary::kWord, 0, cost, 0});
    }
  };
  std::string alphabet;
  for (const char c : settings_.alphabet) {
    // Some accented letters have only the shapes of the plain one. Nothing but a dictionary speaks for them.
    if (c < 0 && lowlevel::OSToRec(c, settings_.language) < 128) continue;
    alphabet += c;
    if (settings_.capitals && lowlevel::IsLower(c)) alphabet += static_cast<char>(lowlevel::ToUpper(c));
  }
  add(kAlphabet, alphabet, kLetterCost);
  // Costs are those against letters. Figures among themselves have none.
  const bool figures = characters_.empty() && settings_.character_sets & kDigits && !settings_.digits.empty();
  const int8_t less = figures ? kDigitCost - kLetterCost : 0;
  add(kDigits, settings_.digits, kDigitCost - less);
  add(kTrailingPunctuation, settings_.trailing_punctuation, kSignCost - less);
  add(kLeadingPunctuation, settings_.leading_punctuation, kSignCost - less);
  add(kOtherSymbols, settings_.other_symbols, kSignCost - less);
  add(kMathSymbols, settings_.math_symbols, kSignCost - less);
}

int WordSearch::NextSymbols(const Partial& partial, bool capitalise) {
  const auto punctuation = [&](const std::string& symbols, uint8_t status) {
    const int count = std::min(static_cast<int>(symbols.size()), kMaxPunctuation);
    for (int i = 0; i < count; ++i) symbols_[i] = {static_cast<uint8_t>(symbols[i]), status, 0, 2, 0};
    return count;
  };
  const dictionary::PzDict* dict = nullptr;
  switch (partial.kind) {
    case kLeading:
      return punctuation(settings_.leading_punctuation, dictionary::kEmpty);
    case kTrailing:
      return punctuation(settings_.trailing_punctuation, dictionary::kWord);
    case kCharacters:
      std::copy(characters_.begin(), characters_.end(), symbols_);
      if (settings_.sources & kTriads && settings_.triads != nullptr && !settings_.triads->empty()) {
        const auto before = static_cast<uint16_t>(partial.record.position);
        for (fw_buf_type* s = symbols_; s != symbols_ + characters_.size(); ++s) {
          uint16_t state = before;
          const int usual = settings_.triads->Rate(s->symbol, &state);
          if (usual >= 0) {
            s->cost = kTriadCosts[usual];
          } else if (lowlevel::IsAlpha(s->symbol)) {
            s->cost = kUnratedCost;
          }
          s->position = state;
        }
      }
      return static_cast<int>(characters_.size());
    case kMachines: {
      if (partial.record.status >= dictionary::kLastWord) return 0;
      const bool start = partial.record.status == dictionary::kEmpty;
      const int count = machines_.GetNextSyms(start ? nullptr : &partial.record, symbols_);
      // Only what this search may answer.
      fw_buf_type* end = std::remove_if(symbols_, symbols_ + count, [&](const fw_buf_type& s) {
        return std::none_of(characters_.begin(), characters_.end(),
                            [&](const fw_buf_type& c) { return c.symbol == s.symbol; });
      });
      // Most numbers have no signs, and where a point may stand for a comma, thousands are more usual than three
      // decimals.
      constexpr int8_t kFigure = -2, kSign = 4, kDecimalMark = 6;
      // A slash looks like a 1, but two of them make a date, and long numbers are rare. A third one is a 1.
      constexpr int8_t kSlash[] = {kSign, -32, 24};
      const auto slashes = std::count(partial.text, partial.text + partial.length, '/');
      const bool english = settings_.language == lowlevel::kEnglish;
      for (fw_buf_type* s = symbols_; s != end; ++s) {
        const bool thousands = s->symbol == (english ? ',' : '.'), decimals = s->symbol == (english ? '.' : ',');
        s->cost = lowlevel::IsDigit(s->symbol) || thousands ? kFigure : decimals ? kDecimalMark : kSign;
        if (s->symbol == '/') s->cost = kSlash[std::min<size_t>(slashes, 2)];
      }
      return static_cast<int>(end - symbols_);
    }
    case kMain:
      dict = settings_.main;
      break;
    case kUser:
      dict = settings_.user;
      break;
    case kPrefix:
      dict = settings_.prefixes;
      break;
    case kSuffix:
      dict = settings_.suffixes;
      break;
  }
  if (dict == nullptr || partial.record.status >= dictionary::kLastWord) return 0;
  const bool begins = partial.record.status == dictionary::kEmpty;
  int count = dict->GetNextSyms(begins ? nullptr : &partial.record, symbols_);
  if (partial.kind == kPrefix || partial.kind == kSuffix) {
    for (int i = 0; i < count; ++i) symbols_[i].cost = 1;
  }
  if (capitalise && partial.kind != kSuffix && begins) {
    for (int i = 0, small = count; i < small && count < dictionary::kMaxSymbols; ++i) {
      if (!lowlevel::IsLower(symbols_[i].symbol)) continue;
      symbols_[count] = symbols_[i];
      symbols_[count].symbol = static_cast<uint8_t>(lowlevel::ToUpper(symbols_[i].symbol));
      symbols_[count++].cost = 2;
    }
  }
  return count;
}

void WordSearch::CountCell(int number) {
  Cell& cell = cells_[number];
  cell.counted = true;
  if (!matrix_.CountSym(kFirstCode + number, linked_ ? kAnywhere : kJoinedOn)) return;
  const int first = std::max(1, matrix_.first()), end = std::min(matrix_.end(), first + kMaxColumns);
  for (int c = std::max(first, columns_[here_]); c < end; ++c) {
    const int location = location_of_[c];
    if (location <= here_) continue;
    if (!Exists(location)) break;
    // Higher ones don't fit in, and no letter is that long.
    const auto score = static_cast<uint8_t>(std::clamp(matrix_.score(c), 0, 227));
    ends_[number][cell.count++] = {&At(location), static_cast<uint8_t>(location),
                                   static_cast<uint8_t>(c - columns_[here_]), score,
                                   static_cast<uint8_t>(matrix_.variant(c))};
  }
  if (here_ == 0 && cell.count > 0) CountAlone(number);
}

// An accented letter is also its plain letter with marks over it, wherever the string has them. Whether they stand
// there is told in the end.
void WordSearch::CountPlain(int number) {
  const auto [plain, gain] = accented_[number];
  if (plain == 0 || !marks_->has_marks()) return;
  Cell& cell = cells_[number];
  const int other = plain - kFirstCode;
  if (!cells_[other].counted) CountCell(other);
  for (const End* end = ends_[other]; end != ends_[other] + cells_[other].count; ++end) {
    if (LooksLikeCapital(plain, end->variant)) continue;
    const auto score = static_cast<uint8_t>(std::clamp(end->score + gain, 0, 227));
    End* const last = ends_[number] + cell.count;
    End* const own = std::find_if(ends_[number], last, [&](const End& e) { return e.location == end->location; });
    if (own != last) {
      own->score = std::max(own->score, score);
    } else if (cell.count < kMaxColumns) {
      *own = *end;
      own->score = score;
      own->variant = 0;
      ++cell.count;
    }
  }
}

// A letter that is all that was written may look otherwise.
void WordSearch::CountAlone(int number) {
  End& end = ends_[number][cells_[number].count - 1];
  const int last = xrdata_.count - 1;
  if (end.location + 1 != static_cast<int>(columns_.size()) || !matrix_.CountSym(kFirstCode + number, kAlone)) return;
  if (last >= matrix_.end() || matrix_.score(last) <= end.score) return;
  end.score = static_cast<uint8_t>(std::min(matrix_.score(last), 227));
  end.variant = static_cast<uint8_t>(matrix_.variant(last));
}

void WordSearch::Develop(bool capitalise, int extra, const Partial& partial) {
  const bool dictionary = IsDictionary(partial.kind);
  if (partial.length == kMaxText) return;
  if (!linked_) extra += dictionary ? 1 : 4;
  const bool elided = partial.glued && partial.word_letters == 0 && partial.last() == '\'';
  const int count = NextSymbols(partial, capitalise);
  for (int i = 0; i < count; ++i) {
    const fw_buf_type& s = symbols_[i];
    const Symbol& symbol = table_[s.symbol];
    if (symbol.cell < 0 || !(symbol.lower || linked_ || s.symbol == '\'')) continue;
    Cell& cell = cells_[symbol.cell];
    if (cell.idle[dictionary] || (elided && !FollowsElision(s.symbol))) continue;
    if (!cell.counted) {
      CountCell(symbol.cell);
      CountPlain(symbol.cell);
    }
    const SymbolClass symbol_class = dictionary ? kFromDictionary : symbol.symbol_class;
    const int transition = kTransition[partial.last_class][symbol_class];
    bool inserted = false;
    const End* const ends = ends_[symbol.cell];
    for (const End* end = ends; end != ends + cell.count; ++end) {
      Position& target = *end->position;
      const int match = (end->score - kStartWeight) / (cut_net_ != nullptr ? 2 : 1);
      const bool looks = net_ != nullptr && !symbol.lower;
      const int gain = (cut_net_ != nullptr ? kCutGain : 0) + (looks ? kLetterGain * end->span : 0);
      if (target.best() - settings_.beam_delta > partial.weight + match + gain) continue;
      const int shape = transition + ((end->span * s.cost + 2) >> 2);
      int score = match - shape - extra;
      if (partial.kind == kMachines && s.symbol == '/' && s.cost > 0) score += SlashGain(*end);
      if (gain > 0) {
        if (!target.Accepts(partial.weight + score + gain, partial.kind)) continue;
        if (looks) score -= LetterCost(*end, s.symbol);
        if (cut_net_ != nullptr) score -= CutCosts(*end)[symbol.output];
      }
      const int weight = std::clamp(score, -127, 127), total = partial.weight + weight;
      if (!target.Accepts(total, partial.kind)) continue;
      Partial* next = target.Insert(partial, total);
      next->source = static_cast<uint8_t>(here_);
      next->last_class = symbol_class;
      next->record = s;
      next->text[next->length] = static_cast<char>(s.symbol);
      next->weights[next->length] = static_cast<int8_t>(weight);
      next->spans[next->length] = static_cast<uint8_t>(end->location - here_);
      next->variants[next->length] = end->variant;
      ++next->length;
      ++next->word_letters;
      inserted = true;
    }
    if (!inserted) {
      cell.idle[0] = true;
      if (dictionary) cell.idle[1] = true;
    }
  }
}

// Letters that have no place of their own can't be found by their shape. An apostrophe stands behind those that the
// word list has one for, near enough to its mark.
void WordSearch::PutApostrophe() {
  constexpr int kReach = 3, kCost = 10;  // in heights of small letters; for each of them
  constexpr size_t kMost = 64;
  elided_.clear();
  if (here_ == 0) return;
  std::vector<Partial*>& survivors = At(here_).survivors;
  const int height = std::max<int>(rc_.line_height, 20), away = XOf(here_) - *settings_.apostrophe;
  if (std::abs(away) <= kReach * height) {
    const auto put = [&](Partial next) {
      const int count = next.length < kMaxText ? NextSymbols(next, false) : 0;
      const auto* s = std::find_if(symbols_, symbols_ + count, [](const fw_buf_type& b) { return b.symbol == '\''; });
      if (s == symbols_ + count || elided_.size() == kMost) return;
      next.record = *s;
      next.text[next.length] = '\'';
      next.weights[next.length] = 0;
      next.spans[next.length] = next.variants[next.length] = 0;
      ++next.length;
      ++next.word_letters;
      next.Add(-std::abs(away) * kCost / height);
      elided_.push_back(next);
    };
    for (const Partial* v : survivors) {
      if (!IsDictionary(v->kind) || v->kind == kMachines || HasApostrophe(*v)) continue;
      if (v->record.status < dictionary::kLastWord) put(*v);
      if (v->record.status < dictionary::kWord || v->word_letters < 3 || v->kind == kPrefix) continue;
      Partial next = *v;
      CapitaliseWord(&next);
      EndWord(here_, &next);
      next.record.status = dictionary::kEmpty;
      next.kind = kSuffix;
      put(next);
    }
  }
  if (away > kReach * height) std::erase_if(survivors, [&](const Partial* v) { return !HasApostrophe(*v); });
  for (Partial& next : elided_) survivors.push_back(&next);
  std::stable_sort(survivors.begin(), survivors.end(),
                   [](const Partial* a, const Partial* b) { return a->weight > b->weight; });
}

// Between the letters that end and begin at a location.
int WordSearch::XOf(int location) const {
  const auto x = [&](int i, int step) {
    while (i > 0 && i + 1 < xrdata_.count && lowlevel::GetXrMovable(&xrdata_.elements[i])) i += step;
    const lowlevel::xrd_el_type& xr = xrdata_.elements[i];
    return (xr.box.left + xr.box.right) / 2;
  };
  return (x(columns_[location], -1) + x(columns_[location] + 1, 1)) / 2;
}

void WordSearch::CapitaliseWord(Partial* partial) const {
  const uint8_t attribute = partial->record.attribute;
  if (!(attribute & kCapital) || partial->word_letters > partial->length) return;
  const int begin = partial->length - partial->word_letters;
  const int end = attribute & kAllCapitals ? partial->length : begin + 1;
  for (int i = begin; i < end; ++i) {
    const auto c = static_cast<uint8_t>(partial->text[i]);
    if (!lowlevel::IsLower(c)) continue;
    const Letter* letter = settings_.prototypes->Find(lowlevel::OSToRec(c, settings_.language));
    if (letter != nullptr && (letter->variants[partial->variants[i]].flags & 1)) {
      constexpr int kCost = 5;
      partial->weight = static_cast<int16_t>(partial->weight - kCost);
      int8_t& weight = partial->weights[attribute & kAllCapitals ? i : partial->length - 1];
      weight = static_cast<int8_t>(std::max(weight - kCost, -127));
    }
    partial->text[i] = static_cast<char>(lowlevel::ToUpper(c));
    partial->variants[i] = kRaised;
  }
}

void WordSearch::EndWord(int location, Partial* partial) const {
  if (partial->length == 0) return;
  if (partial->word_letters == 1 && (partial->kind == kMain || partial->kind == kMachines)) {
    partial->Add(-((2 * (columns_[location] - columns_[partial->source]) + 2) >> 2));
  }
  const int begin = partial->length - partial->word_letters;
  const bool elided = begin > 0 && partial->text[begin - 1] == '\'';
  if ((partial->glued && !elided) || partial->record.status < dictionary::kWord) return;
  const int frequency = partial->record.attribute & kFrequency;
  partial->Add((partial->word_letters * 5 * frequency >> 3) + frequency);
}

void WordSearch::DevelopPosition() {
  const int column = columns_[here_];
  const lowlevel::xrd_el_type& xr = xrdata_.elements[column];
  const int gap = xr.flags >> 4 & 7;
  const bool at_break = xr.type == lowlevel::X_BR || xr.type == lowlevel::X_BR2;
  const bool capitalise = settings_.capitals && at_break;
  const bool words = (settings_.sources & kVocabularies) && (settings_.main || settings_.user);
  linked_ = false;
  for (int i = column; i >= 0; --i) {
    linked_ = linked_ || lowlevel::IsXrLink(&xrdata_.elements[i]);
    if (!lowlevel::GetXrMovable(&xrdata_.elements[i])) break;
  }
  matrix_.SetStart(column);
  std::fill(std::begin(cells_), std::end(cells_), Cell());
  for (Rated& rated : rated_) rated.looks_known = rated.cuts_known = false;

  const auto develop = [&](Partial partial, std::initializer_list<Kind> kinds, bool capital, int extra) {
    for (const Kind kind : kinds) {
      partial.kind = kind;
      Develop(capital, extra, partial);
    }
  };
  if (settings_.apostrophe) PutApostrophe();
  for (const Partial* found : At(here_).survivors) {
    const Partial& v = *found;
    const bool first_word = here_ == 0;
    const int status = v.record.status;
    const bool ended = status >= dictionary::kWord;
    if (here_ > 0 && status < dictionary::kLastWord) Develop(settings_.capitals, 0, v);

    if (first_word || gap > 1 || (gap != 0 && ended && v.last() != 0 && std::strchr(kSticky, v.last()))) {
      Partial next = v;
      CapitaliseWord(&next);
      EndWord(here_, &next);
      next.record = {0, dictionary::kEmpty, 0, 0, 0};
      next.word_letters = 0;
      next.glued = next.first_word = false;
      next.last_class = kWordStart;
      int base = first_word ? 0 : 3;
      if (gap > 1 && !first_word) {
        base = 2 * gap - 2;
        if (next.length < kMaxText) {
          next.text[next.length] = ' ';
          next.weights[next.length] = 0;
          next.spans[next.length] = next.variants[next.length] = 0;
          ++next.length;
        }
      }
      if (words) {
        next.first_word = first_word;
        develop(next, {kMain, kUser, kPrefix}, capitalise, first_word ? base - 4 : base);
        next.first_word = false;
      }
      if (settings_.sources & kLexicalDatabase) develop(next, {kMachines}, capitalise, base);
      if (settings_.sources & kCharacterSet) develop(next, {kCharacters}, capitalise, base);
      if (settings_.character_sets & kLeadingPunctuation) develop(next, {kLeading}, capitalise, base);
    }
    if (here_ == 0) continue;

    if (status == dictionary::kEmpty && v.kind == kLeading && words) {
      Partial next = v;
      next.word_letters = 0;
      next.glued = false;
      next.first_word = true;
      develop(next, {kMain, kUser, kPrefix}, settings_.capitals, -4);
    }
    if (ended && v.kind == kPrefix) {
      Partial next = v;
      next.word_letters = 0;
      next.glued = true;
      next.first_word = false;
      next.record.status = dictionary::kEmpty;
      develop(next, {kMain, kUser}, settings_.capitals, -(v.record.attribute & kFrequency));
    }
    if (!ended || !IsDictionary(v.kind) || v.kind == kPrefix) continue;
    Partial next = v;
    CapitaliseWord(&next);
    EndWord(here_, &next);
    next.record.status = dictionary::kEmpty;
    if (settings_.character_sets & kTrailingPunctuation) develop(next, {kTrailing}, capitalise, 0);
    if (v.word_letters > 2 && v.kind != kSuffix && v.kind != kMachines) develop(next, {kSuffix}, capitalise, 8);
  }
}

int WordSearch::LetterCost(const End& end, uint8_t symbol) {
  Rated& rated = rated_[end.location - here_];
  if (!rated.looks_known) {
    rated.looks_known = true;
    uint8_t input[LetterNet::kInputs];
    if (lowlevel::GetPolyCo(columns_[here_] + 1, end.span, &xrdata_, rc_.trace, input, settings_.language,
                            GetSnnBitMap) == 0) {
      net_->Rate(input, rated.looks);
    } else {
      if (lowlevel::HWRMemoryRanOut()) throw std::bad_alloc();
      std::fill(std::begin(rated.looks), std::end(rated.looks), 0);
    }
  }
  const int looks = rated.looks[symbol];
  return looks == 0 ? 0 : end.span * kLetterShare * (LetterNet::kNeutral - looks) / 1024;
}

// What the lean of a slash tells: it looks like a 1 otherwise. The second one of a date needs no such proof.
int WordSearch::SlashGain(const End& end) const {
  constexpr int kUsualLean = 20, kMostLoss = 4, kMostGain = 16;  // lean in hundredths of the height
  const lowlevel::xrd_el_type *top = nullptr, *bottom = nullptr;
  for (int i = columns_[here_] + 1; i <= columns_[here_] + end.span; ++i) {
    const lowlevel::xrd_el_type& xr = xrdata_.elements[i];
    if (lowlevel::IsXrLink(&xr)) continue;
    if (top == nullptr || xr.box.top < top->box.top) top = &xr;
    if (bottom == nullptr || xr.box.bottom > bottom->box.bottom) bottom = &xr;
  }
  if (top == nullptr) return 0;
  const int dx = (top->box.left + top->box.right - bottom->box.left - bottom->box.right) / 2;
  const int lean = 100 * dx / std::max(1, bottom->box.bottom - top->box.top);
  return std::clamp(lean - kUsualLean, -kMostLoss, kMostGain);
}

const int16_t* WordSearch::CutCosts(const End& end) {
  Rated& rated = rated_[end.location - here_];
  if (rated.cuts_known) return rated.cut_costs;
  rated.cuts_known = true;
  const LetterView view(xrdata_, rc_, columns_[here_] + 1, end.span);
  if (lowlevel::HWRMemoryRanOut()) throw std::bad_alloc();
  float ratings[CutNet::kOutputs + 1];
  cut_net_->Rate(view, ratings);
  ratings[CutNet::kOutputs] = CutNet::kRare;
  const float gain = kCutElement * end.span;
  for (int i = 0; i <= CutNet::kOutputs; ++i) {
    rated.cut_costs[i] = static_cast<int16_t>(std::min(-kCutShare * ratings[i] - gain, kMostCutCost));
  }
  return rated.cut_costs;
}

void WordSearch::GuessFuture() {
  const Position& position = At(here_);
  const int delta = settings_.beam_delta, wide = delta + delta / 8;
  int best = position.best();
  for (int j = here_ + 1; Exists(j); ++j) {
    const int expected = best - delta / 8;
    best = std::max({best, At(j).best(), expected});
    At(j).Expect(expected, best - wide, best - wide);
  }
}

std::vector<Answer> WordSearch::Run() {
  if (!SetLocations()) return {};
  marks_.emplace(xrdata_, rc_, columns_);
  MakeSymbols();
  MakeCharacters();
  const int last = static_cast<int>(columns_.size()) - 1;
  const PlaceCheck places(xrdata_, rc_, settings_, columns_);
  Partial empty = {};
  At(0).Insert(empty, kStartWeight);
  for (;; ++here_) {
    if (settings_.stopped()) return {};
    Position& position = At(here_);
    position.Trim();
    for (Partial* partial : position.survivors) partial->Add(-places.Cost(*partial, here_));
    position.Sort();
    // The place left behind makes room for a new one.
    if (here_ > 0 && here_ - 1 + static_cast<int>(positions_.size()) <= last) At(here_ - 1).Clear();
    if (here_ == last) return MakeAnswers();
    GuessFuture();
    DevelopPosition();
  }
}

std::vector<Answer> WordSearch::MakeAnswers() {
  const int normaliser = 2 * (5 * xrdata_.count - 5);
  std::vector<std::pair<int, Partial>> found;
  for (const Partial* survivor : At(here_).survivors) {
    if (settings_.apostrophe && !HasApostrophe(*survivor)) continue;
    Partial partial = *survivor;
    const bool dictionary = IsDictionary(partial.kind);
    if (dictionary) {
      CapitaliseWord(&partial);
      EndWord(here_, &partial);
    }
    const bool ended = partial.record.status >= dictionary::kWord && partial.kind != kPrefix;
    const int penalty = (partial.first_word ? 4 : 0) + (ended ? 0 : 24) + marks_->Cost(partial);
    const int score = (partial.weight - kStartWeight - penalty) * 1000 / normaliser + (dictionary ? 1 : 0);
    found.emplace_back(std::min(score, 2000), partial);
  }
  std::stable_sort(found.begin(), found.end(), [](const auto& a, const auto& b) { return a.first > b.first; });

  std::vector<Answer> answers;
  for (const auto& [score, partial] : found) {
    // A character alone may be so short that what it costs for being no word, and what the net takes from it, is most
    // of its score. It is read all the same.
    constexpr int kShort = 5, kBreakCost = 4, kNetLoss = static_cast<int>(kMostCutCost);
    const bool is_short = partial.length == 1 && columns_[here_] <= kShort;
    const int costs = columns_[here_] * partial.record.cost / 4 + kNetLoss + kBreakCost;
    const int own = is_short ? costs * 1000 / normaliser : 0;
    if (score + own < settings_.min_score) continue;
    if (!answers.empty() && score / 10 < answers[0].score - settings_.score_window / 10) break;
    if (static_cast<int>(answers.size()) == settings_.max_answers) break;
    Answer answer = {std::string(partial.text, partial.length), std::clamp(score / 10, 1, 100), {}};
    int location = 0;
    for (int i = 0; i < partial.length; ++i) {
      const int next = location + partial.spans[i];
      answer.parts.push_back(
          {partial.variants[i], columns_[location] + 1, columns_[next] - columns_[location], partial.weights[i]});
      location = next;
    }
    if (answer.text.ends_with(' ')) {
      answer.text.pop_back();
      answer.parts.pop_back();
    }
    const bool known =
        std::any_of(answers.begin(), answers.end(), [&](const Answer& a) { return a.text == answer.text; });
    if (!known) answers.push_back(std::move(answer));
  }
  return answers;
}

}  // namespace

// What English words may begin and end with besides the dictionary's forms.
SearchSettings::SearchSettings() {
  static const auto kPrefixes = dictionary::PzDict::Make({{"im", 0}, {"un", 0}}),
                    kSuffixes = dictionary::PzDict::Make({{"'s", 0}, {"able", 0}, {"ness", 0}});
  prefixes = kPrefixes.get();
  suffixes = kSuffixes.get();
}

namespace {

// Words that lose their vowel before another one, the common ones first.
std::unique_ptr<dictionary::PzDict> Elisions(std::initializer_list<const char*> common,
                                             std::initializer_list<const char*> others) {
  std::vector<dictionary::DictWord> words;
  for (const char* word : common) words.push_back({std::string(word) + '\'', 3});
  for (const char* word : others) words.push_back({std::string(word) + '\'', 0});
  return dictionary::PzDict::Make(std::move(words));
}

}  // namespace

SearchSettings SearchSettings::ForLanguage(int language) {
  // Word lists don't have what is joined by an apostrophe.
  static const auto kFrenchPrefixes =
      Elisions({"c", "d", "j", "l", "n", "qu", "s"}, {"jusqu", "lorsqu", "m", "puisqu", "t"});
  static const auto kItalianPrefixes = Elisions({"all", "c", "d", "dall", "dell", "l", "nell", "sull", "un"},
                                                {"anch", "com", "cos", "dov", "m", "quell", "quest", "s", "t", "v"});
  SearchSettings s;
  s.language = language;
  if (language != lowlevel::kEnglish) s.prefixes = s.suffixes = nullptr;
  if (language == lowlevel::kFrench) s.prefixes = kFrenchPrefixes.get();
  if (language == lowlevel::kItalian) s.prefixes = kItalianPrefixes.get();
  const char* more = "";
  switch (language) {
    case lowlevel::kFrench:
      more = "\xE0\xE2\xE8\xE9\xEA\xEB\xEE\xEF\xF4\xF9\xFB\xE7";
      break;
    case lowlevel::kGerman:
      more = "\xE4\xF6\xFC\xDF";
      break;
    case lowlevel::kSpanish:
      more = "\xE0\xE1\xE7\xE8\xE9\xEC\xED\xF1\xF2\xF3\xF9\xFA\xFC\xFD";
      break;
    case lowlevel::kItalian:
      more = "\xE0\xE8\xEC\xF2\xF9\xE7";
      break;
    case lowlevel::kSwedish:
    case lowlevel::kFinnish:
      more = "\xE5\xE4\xF6";
      break;
    case lowlevel::kNorwegian:
    case lowlevel::kDanish:
      more = "\xE6\xF8\xE5\xE8\xE9";
      break;
    case lowlevel::kDutch:
      more = "\xE0\xE1\xE2\xE4\xE8\xE9\xEA\xEB\xEC\xED\xEE\xF2\xF3\xF4\xF6\xF9\xFA\xFB\xFC";
      break;
    case lowlevel::kPortuguese:
      more = "\xE0\xE1\xE2\xE3\xE7\xE9\xEA\xED\xF2\xF3\xF4\xF5\xFA\xFC";
      break;
    default:
      break;
  }
  s.alphabet = std::string("abcdefghijklmnopqrstuvwxyz'") + more;
  s.digits = "0123456789";
  s.math_symbols = "+-*/=()[]{}<>^~|%&.,";
  s.leading_punctuation = "'\"-([{<";
  s.trailing_punctuation = "'\".,-!?)]}>;:_";
  s.other_symbols = "\\_@#$\xA3\xA5\xA9\xAE";
  if (language == lowlevel::kFrench || language == lowlevel::kGerman || language == lowlevel::kItalian) {
    s.leading_punctuation += '\xAB';
    s.trailing_punctuation += '\xBB';
  }
  return s;
}

void SearchSettings::Restrict(const std::string* allowed_digits, const std::string* allowed_symbols) {
  if (allowed_digits != nullptr) {
    digits = *allowed_digits;
    if (digits.empty()) character_sets &= ~kDigits;
  }
  if (allowed_symbols == nullptr) return;
  const std::pair<std::string*, CharacterSet> sets[] = {{&math_symbols, kMathSymbols},
                                                        {&leading_punctuation, kLeadingPunctuation},
                                                        {&trailing_punctuation, kTrailingPunctuation},
                                                        {&other_symbols, kOtherSymbols}};
  for (const auto& [symbols, set] : sets) {
    std::erase_if(*symbols, [&](char c) { return allowed_symbols->find(c) == std::string::npos; });
    if (symbols->empty()) character_sets &= ~set;
  }
}

std::vector<Answer> Search(const lowlevel::xrdata_type& xrdata, const lowlevel::rc_type& rc,
                           const SearchSettings& settings) {
  Matrix matrix(*settings.prototypes, xrdata);
  return Search(rc, settings, &matrix);
}

std::vector<Answer> Search(const lowlevel::rc_type& rc, const SearchSettings& settings, Matrix* matrix) {
  return WordSearch(rc, settings, matrix).Run();
}

}  // namespace recognizer
