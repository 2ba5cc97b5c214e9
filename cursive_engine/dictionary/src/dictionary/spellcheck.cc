// The search goes through the tree with a set of beginnings, letter by letter of the written word. Each beginning has a
// cost for what it reads differently; a set keeps the cheapest, so the time doesn't depend on the dictionary's size.
#include "dictionary/spellcheck.h"

#include <algorithm>
#include <memory>

#include "lowlevel/base.h"

namespace dictionary {

namespace {

// Room for about two mistakes: two wrong letters cost 16 in a correction, an inserted and a
// similar one 17, while two inserted ones would cost 20.
constexpr int kMostCost = 17;
// More than the search can give, which is at most 17 + 3, so two words in place of one come last.
constexpr int kSplitCost = 50;
constexpr size_t kCells = 768;
constexpr size_t kAnswers = 10;
constexpr size_t kShortest = 2, kLongest = 47;  // words that are checked
constexpr int kFullRecords = 800;               // from here on no vertex is opened
// The last vertex may be opened with 799 records in use, and 799 + 251 = 1050 still fit.
constexpr int kRecords = 1056;                  // one more vertex may add 251

// What each difference between the written word and the dictionary's adds to the cost. TreeSearch
// uses all but `variant`, which SpellCheckWord takes for words that it makes up itself.
struct Costs {
  int capital, letter_case, similar, other;
  int inserted, appended, skipped;
  int most_inserted;  // in a row
  int variant;
};
constexpr Costs kCorrection = {1, 3, 7, 8, 10, 10, 10, 1, 5};
// Anything at 18 is above kMostCost and so ruled out: what was written must be right but for
// capitals. Appended letters are free, up to 50 of them.
constexpr Costs kCompletion = {1, 2, 18, 18, 18, 0, 18, 50, 18};

// For each letter from a to z those that are easily taken for it, by hand or on a keyboard.
constexpr std::string_view kSimilar[] = {
    "doqsuwxz", "dfghnv", "defvx", "abcefrsx", "cdrsw", "acdgrtv", "bfhqtvy", "bgjnvy", "cejkou",
    "hikmnu",   "ijlmo",  "eikop", "jknw",     "bhjmu", "aiklpu",  "lo",      "agw",    "defintuv",
    "adewxz",   "fgry",   "hijny", "bcfgru",   "aenqs", "cdsz",    "ghtu",    "asx",
};

// A beginning found in the tree: its text, the record of its last letter and the cost so far. With
// length 0 it stands for the root, and `at` means nothing yet.
struct Cell {
  int cost = 0;
  fw_buf_type at = {};
  uint8_t length = 0;
  char text[kLevels] = {};

  std::string_view word() const { return {text, length}; }
};

// The beginnings that have read equally much of the written word. `bound` stays at 255 until the
// set is full; from then on it is the cost of the cell replaced last, and a new cell has to be
// cheaper.
struct CellSet {
  int bound = 255;
  std::vector<Cell> cells;

  void Clear() {
    bound = 255;
    cells.clear();
  }

  // `cell` must not lie in this same set, since emplace_back may move the cells.
  void Add(int step, const Cell& cell) {
    const int cost = cell.cost + step;
    if (cost > kMostCost || cost >= bound) return;
    Cell* place;
    if (cells.size() < kCells) {
      place = &cells.emplace_back();
    } else {
      place = cells.data();
      for (Cell& c : cells) {
        if (c.cost > place->cost) place = &c;
        // A cell that costs the bound will do for replacement, so the scan needn't go on.
        if (place->cost == bound) break;
      }
      bound = place->cost;
    }
    *place = cell;
    // Has to follow the copy, which brings the cost without the step.
    place->cost = cost;
  }
};

// Keeps references to the dictionary and the costs, so both must outlive it. `records_` is one
// stack for the whole recursion of Develop and never grows, which keeps pointers into it valid.
class TreeSearch {
 public:
  TreeSearch(const PzDict& dict, const Costs& costs) : dict_(dict), costs_(costs), records_(kRecords) {}

  std::vector<Suggestion> Find(std::string_view word) {
    CellSet now, next;
    now.cells.emplace_back();
    // In round i, `now` holds what has read i letters and `next` collects what has read one more.
    // The extra round at the end appends letters, and after the last swap the result is in `now`.
    for (size_t i = 0; i <= word.size(); ++i, std::swap(now, next)) {
      next.Clear();
      for (const Cell& cell : now.cells) {
        // Steps are never negative, so nothing that comes from this cell could get below the
        // bound.
        if (cell.cost >= next.bound) continue;
        if (i < word.size()) {
          next.Add(costs_.skipped, cell);
          Develop(static_cast<uint8_t>(word[i]), 0, cell, &next, 0);
        } else {
          next.Add(0, cell);
          Cell longer = cell;
          // The first appended letter is paid for here, as StepCost asks nothing behind the word's
          // end. "hous" thus reaches "house" for 10.
          longer.cost += costs_.appended;
          Develop(0, 1, longer, &next, 0);
        }
      }
    }
    std::erase_if(now.cells, [](const Cell& c) { return c.at.status < kWord; });
    // Attributes decide between words equally far off: 3 adds nothing, 0 adds 3. This comes after
    // the search, so it can't push a word over kMostCost.
    for (Cell& cell : now.cells) cell.cost += 3 - cell.at.attribute;
    std::stable_sort(now.cells.begin(), now.cells.end(), [](const Cell& a, const Cell& b) { return a.cost < b.cost; });
    std::vector<Suggestion> found;
    for (const Cell& cell : now.cells) {
      if (found.size() == kAnswers) break;
      // One word can be reached in several ways. After sorting, the cheapest comes first, and the
      // others are dropped.
      if (std::none_of(found.begin(), found.end(), [&](const Suggestion& s) { return s.text == cell.word(); })) {
        found.push_back({std::string(cell.word()), cell.cost});
      }
    }
    return found;
  }

 private:
  // The cheap `capital` holds only for a first letter written large that is small in the tree. The
  // other way round, "p" for "P", costs `letter_case`. The table is read by the written letter and
  // isn't symmetric: "i" written for "c" is similar, "c" for "i" is not.
  int StepCost(int written, int letter, bool first) const {
    if (written == 0 || letter == written) return 0;
    if (first && lowlevel::ToUpper(letter) == written) return costs_.capital;
    const int a = lowlevel::ToLower(written), b = lowlevel::ToLower(letter);
    if (a == b) return costs_.letter_case;
    const bool similar = a >= 'a' && a <= 'z' && kSimilar[a - 'a'].find(static_cast<char>(b)) != std::string_view::npos;
    return similar ? costs_.similar : costs_.other;
  }

  // Extends the cell by each letter that may follow. `written` is 0 behind the word's end, `used` counts records that
  // the callers still read.
  void Develop(int written, int inserted, const Cell& cell, CellSet* next, int used) {
    if (cell.at.status == kLastWord || cell.cost > kMostCost || used >= kFullRecords || cell.cost >= next->bound)
      return;
    fw_buf_type* children = &records_[used];
    const int count = dict_.GetNextSyms(cell.length ? &cell.at : nullptr, children);
    for (int i = 0; i < count; ++i) {
      const int step = StepCost(written, children[i].symbol, cell.length == 0);
      // Passes over the insertion below as well, which costs no less than the step: 10 against at
      // most 8 in a correction, 18 against at most 18 in a completion.
      if (cell.cost + step > kMostCost || cell.cost + step >= next->bound) continue;
      Cell longer = cell;
      longer.at = children[i];
      longer.text[longer.length++] = static_cast<char>(children[i].symbol);
      next->Add(step, longer);
      if (inserted >= costs_.most_inserted) continue;
      // Counts from the cell's own cost, because the letter is taken as one left out in writing;
      // the written one is still to be read by the next call. In "hose", "u" is put in for 10 and
      // "s" then fits for nothing.
      longer.cost = cell.cost + (written ? costs_.inserted : costs_.appended);
      // Deeper calls write behind these records, which the loop still needs.
      Develop(written, inserted + 1, longer, next, used + count);
    }
  }

  const PzDict& dict_;
  const Costs& costs_;
  std::vector<fw_buf_type> records_;
};

bool IsPunct(char c) { return lowlevel::IsPunct(c); }

// Where the word begins and ends within the punctuation around it; the same place when there is nothing else.
std::pair<size_t, size_t> CoreOf(std::string_view word) {
  const auto first = std::find_if_not(word.begin(), word.end(), IsPunct);
  // Searching backwards ends at `first`, so "?!" gives 2 and 2, and "(teh)" gives 1 and 4.
  const auto last = std::find_if_not(word.rbegin(), std::make_reverse_iterator(first), IsPunct).base();
  return {first - word.begin(), last - word.begin()};
}

std::string Changed(std::string_view word, int (*change)(int)) {
  std::string changed(word);
  for (char& c : changed) c = static_cast<char>(change(static_cast<uint8_t>(c)));
  return changed;
}

// Forgives only a capital at the beginning: "Boat" is found as "boat", but neither "BOAT" nor
// "paris" for "Paris" is.
bool IsThereInAnyCase(std::string_view word, const PzDict& dict) {
  if (dict.CheckWord(word)) return true;
  if (word.empty() || !lowlevel::IsUpper(word[0])) return false;
  return dict.CheckWord(Changed(word.substr(0, 1), lowlevel::ToLower).append(word.substr(1)));
}

// Visits a word before the longer ones that begin with it. The word at which `visit` answers false
// isn't counted, and `stopped` then ends the loops of all callers.
int Enum(const PzDict& dict, const fw_buf_type* at, std::string* word, bool* stopped,
         const std::function<bool(const char*)>& visit) {
  if (word->size() >= kMaxWord) return 0;
  std::vector<fw_buf_type> children(kMaxSymbols);
  children.resize(dict.GetNextSyms(at, children.data()));
  int count = 0;
  for (const fw_buf_type& child : children) {
    word->push_back(static_cast<char>(child.symbol));
    if (child.status >= kWord) {
      *stopped = !visit(word->c_str());
      if (!*stopped) ++count;
    }
    if (!*stopped && child.status != kLastWord) count += Enum(dict, &child, word, stopped, visit);
    // Comes before the break, so that the caller gets its word back unchanged either way.
    word->pop_back();
    if (*stopped) break;
  }
  return count;
}

}  // namespace

int EnumWords(const PzDict* dict, const std::function<bool(const char*)>& visit) {
  std::string word;
  bool stopped = false;
  return dict ? Enum(*dict, nullptr, &word, &stopped, visit) : 0;
}

bool IsKnown(std::string_view word, const PzDict* dict) {
  if (dict == nullptr || word.size() > kMaxWord) return false;
  // The word is tried as it stands first, since punctuation may belong to it; only then is what
  // surrounds it taken off.
  if (IsThereInAnyCase(word, *dict)) return true;
  const auto [first, last] = CoreOf(word);
  return first < last && last - first < word.size() && IsThereInAnyCase(word.substr(first, last - first), *dict);
}

bool IsAllCapitals(std::string_view word) {
  return std::all_of(word.begin(), word.end(), [](char c) { return c == ' ' || lowlevel::IsUpper(c); });
}

std::vector<Suggestion> SpellCheckWord(std::string_view word, const PzDict& dict, bool complete) {
  if (word.size() < kShortest || word.size() > kLongest) return {};
  if (complete) return TreeSearch(dict, kCompletion).Find(word);

  const auto [first, last] = CoreOf(word);
  if (first >= last) return {};
  const std::string core(word.substr(first, last - first));
  std::vector<Suggestion> answers;
  const auto add_variant = [&](const std::string& variant) {
    uint8_t attribute;
    // Keeping to kAnswers here also keeps the subtraction below from going under zero.
    if (answers.size() < kAnswers && dict.CheckWord(variant, &attribute)) {
      answers.push_back({variant, kCorrection.variant - attribute});
    }
  };
  // Swapped neighbours are tried apart because the search finds them dear: "the" for "teh" is two
  // wrong letters there, 16 + 3, but 5 here.
  for (size_t i = 1; i < core.size(); ++i) {
    std::string swapped = core;
    std::swap(swapped[i - 1], swapped[i]);
    add_variant(swapped);
  }
  const bool capitals = IsAllCapitals(core);
  add_variant(Changed(core, capitals ? lowlevel::ToLower : lowlevel::ToUpper));

  const std::vector<Suggestion> found = TreeSearch(dict, kCorrection).Find(core);
  answers.insert(answers.end(), found.begin(), found.begin() + std::min(found.size(), kAnswers - answers.size()));
  for (Suggestion& answer : answers) {
    char& letter = answer.text[0];
    // Gives back the capital that the tree's word lacks. "(Teh" finds "the" for 1 + 8 + 8 = 17,
    // just within the limit, and becomes "(The" with its bracket.
    if (!found.empty() && !capitals && lowlevel::IsUpper(core[0]) &&
        lowlevel::ToLower(static_cast<uint8_t>(letter)) == lowlevel::ToLower(static_cast<uint8_t>(core[0]))) {
      letter = core[0];
    }
    answer.text.insert(0, word.substr(0, first)).append(word.substr(last));
  }
  // Must come last, as the punctuation put back may make an answer too long.
  std::erase_if(answers, [](const Suggestion& s) { return s.text.size() > kMaxWord; });
  return answers;
}

std::vector<std::string> Suggest(std::string_view word, const PzDict* main, const PzDict* user, bool complete) {
  std::vector<Suggestion> from_main, from_user;
  if (user) from_user = SpellCheckWord(word, *user, complete);
  if (main) from_main = SpellCheckWord(word, *main, complete);
  // Both parts have at least two letters, and the space needs room for one more character. Each
  // part may come from either dictionary: "theboat" gives "the boat".
  for (size_t i = 2; i + 2 <= word.size() && word.size() < kMaxWord && from_main.size() < kAnswers; ++i) {
    if (IsKnown(word.substr(0, i), main, user) && IsKnown(word.substr(i), main, user)) {
      from_main.push_back({std::string(word.substr(0, i)).append(" ").append(word.substr(i)), kSplitCost});
    }
  }

  // The word itself stands first so that it is never suggested; it is removed at the end, which
  // leaves at most nine.
  std::vector<std::string> texts = {std::string(word)};
  auto m = from_main.begin(), u = from_user.begin();
  while (texts.size() < kAnswers && (m != from_main.end() || u != from_user.end())) {
    // At equal cost the user's word goes first. For "Hou", "house" costs 2, then "houseboat" comes
    // before "houses", both at 4.
    const bool take_main = u == from_user.end() || (m != from_main.end() && m->cost < u->cost);
    const std::string& text = take_main ? (m++)->text : (u++)->text;
    if (std::find(texts.begin(), texts.end(), text) == texts.end()) texts.push_back(text);
  }
  texts.erase(texts.begin());
  return texts;
}

}  // namespace dictionary
