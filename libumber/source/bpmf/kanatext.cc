// The line is read from left to right. Of the texts that reach a block, the best few go on. The next letter belongs to
// the word before it, where the language has words with such a piece, or begins another one; of those that end a word
// only the best goes on.

#include "bpmf/kanatext.h"

#include <algorithm>
#include <bit>

#include "bpmf/kanacodes.h"
#include "common/candidates.h"
#include "common/segmentation.h"

namespace umber {
namespace {

constexpr int kMostTexts = 16;       // that go on from a block
constexpr int kMostCandidates = 12;  // of a character
constexpr int kLongestWord = 16;

// What the vocabulary tells is in quarters of a bit.
constexpr int kPiece = 5;   // it knows a letter by the four before it
constexpr int kRarity = 4;  // by which it counts how rare a word is
constexpr int kFirstLetter = 20;
constexpr int kNewWord = 8;
constexpr int kUnknownWord = 24;
constexpr int32_t kQuarterBit = 10;  // as a distance
// What the vocabulary takes for a letter on average. Without that, texts of fewer letters would win.
constexpr int32_t kLetter = 250;

constexpr int32_t kTwice = 90;  // what it costs a kana to be twice as far from the ink as the nearest one
constexpr int32_t kNear = 50;   // nearer ones are alike

// Sixteen times the binary logarithm, with straight lines between whole ones.
int GetLogarithm(uint32_t value) {
  const int whole = std::bit_width(value) - 1;
  return 16 * whole + static_cast<int>((value << 4 >> whole) - 16);
}

// Whose ink looks like nothing may have written any kana; a neat one is hardly another.
int GetLoss(int32_t distance, int32_t least) {
  return kTwice * (GetLogarithm(distance + kNear) - GetLogarithm(least + kNear)) / 16;
}

int32_t (*vocabulary)(std::u16string_view word);

struct Text {
  char16_t word[kLongestWord];  // its last one, perhaps unfinished
  int length;
  int32_t before;   // distances, and all words before
  int32_t letters;  // of the word
  int32_t total;
  // Its last character, and which text of the block where that begins it goes on from.
  int first;
  int from;
  char16_t code;

  std::u16string_view view() const { return {word, static_cast<size_t>(length)}; }
  void Sum() { total = before + kQuarterBit * letters; }
  // When the word is finished.
  int32_t GetClosedTotal() const {
    if (length == 0) return total;
    const int32_t value = vocabulary(view());
    const int32_t end = value < 0 ? letters + kUnknownWord : std::min(letters, kRarity * (value / 128)) + kNewWord;
    return before + kQuarterBit * end;
  }
};

// The best texts up to a block, each with another last word.
class TextList {
 public:
  int count() const { return count_; }
  const Text& operator[](int i) const { return texts_[i]; }
  bool Takes(int32_t total) const { return count_ < kMostTexts || total < texts_[count_ - 1].total; }
  void Add(const Text& text) {
    if (!Takes(text.total)) return;
    int place = 0;
    while (place < count_ && texts_[place].view() != text.view()) ++place;
    if (place < count_ && texts_[place].total <= text.total) return;
    if (place == count_ && count_ < kMostTexts) ++count_;
    place = std::min(place, count_ - 1);
    for (; place > 0 && texts_[place - 1].total > text.total; --place) texts_[place] = texts_[place - 1];
    texts_[place] = text;
  }

 private:
  Text texts_[kMostTexts];
  int count_ = 0;
};

// How much smaller and lower a character is than the full kana, as a distance; below 0 for one too large to be the
// small form.
int GetSmallness(const LineCells& cells, int s, int e, char16_t code) {
  constexpr int kNeighbours = 3;
  SmallKanaInfo info{code, 0, 0, 0};
  GetSmallKanaInfo(&info);
  const tagKAVRECT box = GetBoundRect(cells.form(), s, e);
  const tagKAVRECT line =
      GetBoundRect(cells.form(), std::max(0, s - kNeighbours), std::min(cells.blocks() - 1, e + kNeighbours));
  const int reach = line.nBottom - box.nTop + box.Height() + 2;
  return 4 * (info.size + info.position - 100 * reach / (line.Height() + 1));
}

// The surprise of the last letter of a piece; -1 when no word has it.
int GetSurprise(std::u16string_view word) {
  const int32_t value = vocabulary(word.substr(word.size() - std::min<size_t>(word.size(), kPiece)));
  if (value == -1) return -1;
  return value >= 0 ? value % 64 : -2 - value;
}

// Texts from the block s on, as a letter more makes them.
void AddLetter(const TextList& texts, int best, int32_t closed, int s, char16_t code, int32_t cost, TextList& out) {
  const bool is_kana = GetKanaType(code) != KanaType::kNone;
  for (int i = 0; i < texts.count() && is_kana; ++i) {
    const Text& text = texts[i];
    if (text.length == 0 || text.length == kLongestWord || !out.Takes(text.total + cost)) continue;
    Text longer = text;
    longer.word[longer.length++] = code;
    const int surprise = GetSurprise(longer.view());
    if (surprise < 0) continue;
    longer.before += cost;
    longer.letters += surprise;
    longer.Sum();
    longer.first = s;
    longer.from = i;
    longer.code = code;
    out.Add(longer);
  }
  Text next{{code}, is_kana, closed + cost, is_kana ? kFirstLetter : 0, 0, s, best, code};
  next.Sum();
  if (out.Takes(next.total)) out.Add(next);
}

int FindBestClosed(const TextList& texts, int32_t* least) {
  int best = 0;
  *least = INT32_MAX;
  for (int i = 0; i < texts.count(); ++i) {
    const int32_t total = texts[i].GetClosedTotal();
    if (total >= *least) continue;
    *least = total;
    best = i;
  }
  return best;
}

}  // namespace

void SetKanaVocabulary(int32_t (*find)(std::u16string_view word)) { vocabulary = find; }

bool FindKanaText(LineCells& cells, int first, int last, int32_t mean, int* ends) {
  kavrin::MutableArray<TextList> lists;
  if (vocabulary == nullptr || !lists.Resize(last - first + 2)) return false;
  const auto texts_before = [&](int block) -> TextList& { return lists[block - first]; };
  texts_before(first).Add({});
  for (int s = first; s <= last; ++s) {
    const TextList& texts = texts_before(s);
    if (texts.count() == 0) continue;
    int32_t closed;
    const int best = FindBestClosed(texts, &closed);
    for (int e = s; e <= std::min(cells.LastEnd(s), last); ++e) {
      if (cells.Distance(s, e) >= kUnread) continue;
      const tagKAVRESULT& result = *cells.Result(s, e);
      TextList& out = texts_before(e + 1);
      for (int k = 0; k < std::min(result.nCand, kMostCandidates); ++k) {
        const auto& [code, info, distance, box] = result.udCandList[k];
        const int32_t least = result.udCandList[0].nDist;
        const int32_t cost = least + GetLoss(distance, least) - mean - kLetter;
        const char16_t small = GetSmallKana(code);
        const int size = small == code ? 0 : GetSmallness(cells, s, e, code);
        AddLetter(texts, best, closed, s, code, cost + std::max(0, size), out);
        if (small != code) AddLetter(texts, best, closed, s, small, cost + std::max(0, -size), out);
      }
    }
  }
  if (texts_before(last + 1).count() == 0) return false;
  int32_t closed;
  int i = FindBestClosed(texts_before(last + 1), &closed);
  for (int e = last; e >= first;) {
    const Text& text = texts_before(e + 1)[i];
    std::fill(ends + text.first, ends + e + 1, e);
    MakeFirstCand(*cells.Result(text.first, e), text.code, kMaxCandidates);
    i = text.from;
    e = text.first - 1;
  }
  return true;
}

}  // namespace umber
