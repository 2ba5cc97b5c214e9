/*
 * Finds the cheapest texts for a line by a beam search over its blocks. Run takes the blocks in
 * order and keeps a short list of paths for each block where a character can end. Begin fills a
 * list with characters that start the line, and Extend puts a character behind each path of the
 * list just before its first block. A list must therefore be complete before a later one builds on
 * it. At the end Run takes the last list that has paths, settles the spaces, sorts and copies out
 * the distinct texts.
 */
#include "line_engine/line/path_search.h"

#include <algorithm>
#include <tuple>

#include "line_engine/line/geometry.h"
#include "line_engine/line/spacing.h"

namespace line_engine {

namespace {

constexpr uint16_t kRepeat = u'々';

int16_t Saturate(int value) { return static_cast<int16_t>(std::clamp<int>(value, INT16_MIN, INT16_MAX)); }

// The weighted cost per character, so that texts of different lengths compare. Recognition is a
// mean already and is multiplied by the count before the division. With weights 32, 1, 1 and 2 for
// language, geometry, segmentation and recognition, two characters with 60, 256, 0 and 1000 give
// (1920 + 256 + 0 + 4000) / 64 = 96. The sum needs 64 bits, and `characters` must not be 0.
uint32_t TotalOf(const PathWeights& weights, const Path& path) {
  const int64_t sum = int64_t{path.language} * weights.language + int64_t{path.geometry} * weights.geometry +
                      int64_t{path.segmentation} * weights.segmentation +
                      int64_t{path.recognition} * path.characters * weights.recognition;
  return static_cast<uint32_t>(std::clamp<int64_t>(sum / (32 * path.characters), 0, UINT32_MAX));
}

// A habit for the very pair takes its bonus off, down to 0 at least. Without one, a rare pair
// still gets cheaper if the user writes the second character often: 201 becomes 73, while 200
// stays. That can't fall below zero, because the cost is at least 201 there.
int PairCost(const PairModel& model, const UserPairs& habits, uint16_t first, uint16_t second) {
  constexpr int kRare = 201, kUsualBonus = 128;
  const int cost = model.CostOf(first, second), bonus = habits.BonusOf(first, second);
  if (bonus) return std::max(cost - bonus, 0);
  return cost >= kRare && habits.BonusOf(second) ? cost - kUsualBonus : cost;
}

// A closing bracket whose opening one is there.
bool ClosesBracket(const Path& path) {
  static constexpr uint16_t kPairs[][2] = {{u'“', u'”'}, {u'（', u'）'}, {u'《', u'》'}};
  const uint16_t last = path.text[path.length - 1];
  for (const auto& [open, close] : kPairs) {
    if (last != close) continue;
    // Stops at an earlier closing bracket of the same kind, so in 《》》 the last one finds no
    // partner.
    for (int i = path.length - 2; i >= 0 && path.text[i] != close; i--) {
      if (path.text[i] == open) return true;
    }
  }
  return false;
}

}  // namespace

// `back` counts characters from the end: in "ａ ｂ", 0 gives ｂ and 1 gives ａ.
uint16_t Path::LastCode(int back) const {
  for (int i = length - 1; i >= 0; i--) {
    if (text[i] != kTextSpace && back-- == 0) return text[i];
  }
  return 0;
}

void Path::Append(uint16_t code) {
  text[length++] = code;
  text[length] = 0;
  // One step of FNV-1a with its 32-bit prime, on a whole code instead of a byte. The value depends
  // on the order of the codes, and starts from 0 in a new path.
  hash = (hash ^ code) * 0x01000193;
}

void PathSearch::List::Insert(const Path& path) {
  const auto find_worst = [&] {
    worst = 0;
    for (int i = 1; i < count; i++) {
      if (paths[i].total >= paths[worst].total) worst = i;
    }
  };
  // Two ways to split the blocks can give the same text. The hash sorts out most others quickly,
  // but only equal codes count as the same, and `ends` isn't compared.
  Path* const same = std::find_if(paths, paths + count, [&](const Path& p) {
    return p.hash == path.hash && p.length == path.length && std::equal(p.text, p.text + p.length, path.text);
  });
  if (same < paths + count) {
    if (path.total >= same->total) return;
    *same = path;
    // A path that got cheaper may no longer be the worst. If it wasn't the worst before, the index
    // still holds.
    if (same == paths + worst) find_worst();
  } else if (count < kPaths) {
    paths[count] = path;
    // Run empties a list by its count alone, so `worst` may be left from earlier blocks and is set
    // anew with the first path.
    if (!count || path.total >= paths[worst].total) worst = count;
    count++;
  } else if (Takes(path.total)) {
    paths[worst] = path;
    find_worst();
  }
}

// A variant with a space costs as much as the path without, and is full before it. So all of the best have to be.
bool PathSearch::List::IsFull() const {
  if (!count) return false;
  const uint32_t best =
      std::min_element(paths, paths + count, [](const Path& a, const Path& b) { return a.total < b.total; })->total;
  return std::all_of(paths, paths + count, [&](const Path& p) { return p.total > best || p.IsFull(); });
}

void PathSearch::Begin(const Request& request, const Cell& cell, int last) {
  const auto& [model, blocks, habits] = request;
  const auto score = GeometryScores(model.geometry, blocks).ScoreRun(0, last);
  for (int i = 0; i < cell.count; i++) {
    const CellCandidate& candidate = cell.candidates[i];
    Path path{};
    path.recognition = Saturate(candidate.distance);
    path.language = Saturate(std::max(model.pairs.CostOf(candidate.code) - habits.BonusOf(candidate.code), 0));
    path.segmentation = Saturate(score.Of(candidate.code));
    // There is no character before to measure against, so each first character gets the same
    // value.
    path.geometry = 128;
    path.characters = 1;
    path.ends[0] = static_cast<uint8_t>(last);
    path.Append(candidate.code);
    path.total = TotalOf(model.weights, path);
    At(last).Insert(path);
    if (Path spaced; AppendSpace(path, &spaced)) At(last).Insert(spaced);
  }
}

// `first` is at least 1. A character has at most kMaxRun blocks and there are twice as many lists,
// so `from` and `to` are never the same one.
void PathSearch::Extend(const Request& request, const Cell& cell, int first, int last) {
  const auto& [model, blocks, habits] = request;
  const List& from = At(first - 1);
  List& to = At(last);
  const GeometryScores scores(model.geometry, blocks);
  const auto score = scores.ScoreRun(first, last);

  // Costs depend on the character before only, and many paths share it.
  struct Before {
    int first_block;
    uint16_t code;
    uint16_t spoken;  // what a repetition mark stands for
    bool operator==(const Before&) const = default;
  };
  Before befores[kPaths];
  int kinds[kPaths], kind_count = 0;
  for (int i = 0; i < from.count; i++) {
    const Path& path = from.paths[i];
    // The character before starts right after the end of the one before that. With ends 0, 2 and
    // 3, the third character starts at block 3.
    Before before{path.characters > 1 ? path.ends[path.characters - 2] + 1 : 0, path.LastCode(), path.LastCode()};
    // After 三々 the next character is judged as if it followed 三.
    if (before.code == kRepeat && path.characters > 1) before.spoken = path.LastCode(1);
    kinds[i] = static_cast<int>(std::find(befores, befores + kind_count, before) - befores);
    if (kinds[i] == kind_count) befores[kind_count++] = before;
  }
  struct Cost {
    GeometryScores::Pair::Cost geometry;
    int language;
  };
  Cost costs[kPaths][std::size(cell.candidates)];
  for (int k = 0; k < kind_count; k++) {
    const Before& before = befores[k];
    const GeometryScores::Pair pair(scores, before.first_block, first, last);
    for (int c = 0; c < cell.count; c++) {
      const uint16_t code = cell.candidates[c].code, spoken = code == kRepeat ? before.spoken : code;
      costs[k][c] = {pair.CostOf(before.code, code, cell.candidates[c].distance),
                     PairCost(model.pairs, habits, before.spoken, spoken)};
    }
  }

  for (int c = 0; c < cell.count; c++) {
    const uint16_t code = cell.candidates[c].code;
    const int run = score.Of(code);
    const bool may_close = code == u'”' || code == u'）' || code == u'》';
    for (int i = 0; i < from.count; i++) {
      const Path& old = from.paths[i];
      if (old.IsFull()) continue;
      const Cost& cost = costs[kinds[i]][c];
      Path path;
      path.characters = old.characters + 1;
      // The new mean from the old one: 1000 over two characters and a third with 400 give 2400 / 3
      // = 800.
      path.recognition = Saturate((old.recognition * old.characters + cost.geometry.distance) / path.characters);
      path.language = Saturate(old.language + cost.language);
      path.segmentation = Saturate(old.segmentation + run);
      path.geometry = Saturate(old.geometry + cost.geometry.geometry);
      path.total = TotalOf(model.weights, path);
      // Spares the copy of a path that the list wouldn't take. A closing bracket can still get 180
      // off its language cost below, so it can't be turned away yet.
      if (!may_close && !to.Takes(path.total)) continue;
      path.length = old.length;
      path.hash = old.hash;
      std::copy(old.text, std::end(old.text), path.text);
      std::copy(old.ends, std::end(old.ends), path.ends);
      path.ends[old.characters] = static_cast<uint8_t>(last);
      path.Append(code);
      if (may_close && ClosesBracket(path)) {
        path.language = Saturate(path.language - 180);
        path.total = TotalOf(model.weights, path);
      }
      to.Insert(path);
    }
  }
}

bool PathSearch::Run(const LineModel& model, const Blocks& blocks, const Lattice& lattice, int count, bool finished,
                     int characters, LineTexts* texts, const UserPairs& habits) {
  const Request request{model, blocks, habits};
  stopped_ = false;
  int end = 0;
  for (; end < count && !stopped_; end++) {
    // The list was last used for the block kPositions earlier, and those paths have to go.
    At(end).count = 0;
    for (int first = std::max(end - kMaxRun + 1, 0); first <= end && !stopped_; first++) {
      const Cell& cell = lattice.At(first, end);
      if (!cell.count) continue;
      if (!first) {
        Begin(request, cell, end);
      } else if (At(first - 1).IsFull()) {
        stopped_ = true;
      } else {
        Extend(request, cell, first, end);
      }
    }
  }
  // The last blocks may be nothing at all.
  const int oldest = std::max(end - kPositions, 0);
  // `end` is one past the last block tried. If the search stopped there, that block's list is
  // incomplete and is left out too: a stop at block 15 leaves `end` at 16, and the list of block
  // 14 is used.
  end -= stopped_ ? 2 : 1;
  while (end >= oldest && !At(end).count) end--;
  if (end < oldest) return false;

  List& list = At(end);
  int spaces[kPaths], order[kPaths], kept = 0;
  for (int i = 0; i < list.count; i++) {
    Path& path = list.paths[i];
    if (characters && path.characters != characters) continue;
    if (finished) {
      PruneSpaces(blocks, &path);
      InsertSpaces(blocks, &path);
    }
    // Texts that differ in a space only cost the same. If the writing shows it, it belongs there.
    spaces[i] = (path.length - path.characters) * (finished ? -1 : 1);
    order[kept++] = i;
  }
  // The index comes last, so that equal texts have a fixed order, which std::sort alone doesn't
  // promise.
  std::sort(order, order + kept, [&](int a, int b) {
    return std::tuple(list.paths[a].total, spaces[a], a) < std::tuple(list.paths[b].total, spaces[b], b);
  });
  // Leaves before `texts` is touched, so the caller keeps what it had.
  if (!kept) return false;

  texts->count = 0;
  for (int i = 0; i < kept && texts->count < kMaxLineTexts; i++) {
    const Path& path = list.paths[order[i]];
    LineText text{path.total, path.length, {}, {}};
    std::copy(path.text, std::end(path.text), text.codes);
    std::copy(path.ends, std::end(path.ends), text.ends);
    // Once spaces were taken out or put in, two paths may have the same codes. The cheaper one
    // comes first and stays.
    if (std::none_of(texts->texts, texts->texts + texts->count,
                     [&](const LineText& other) { return text.HasSameCodes(other); })) {
      texts->texts[texts->count++] = text;
    }
  }
  return true;
}

}  // namespace line_engine
