#include "common/blockmeasures.h"
#include "common/calls.h"
#include "common/charclass.h"
#include "common/pathsearch.h"
#include "common/state.h"
#include "lines/cedilla.h"
#include "lines/fullstop.h"
#include "lines/helpers.h"
#include "lines/mixrunon.h"

// Words of Latin letters and digits. Every stroke is a block, and every span of up to six strokes is read as one
// character. Halves of a letter are often good letters themselves (c and l are an a), so a reading that would better be
// the end of a larger one is made dearer before the path search chooses.
namespace umber {
namespace {

constexpr std::u16string_view kThinCodes = u"1lĮıļΙιξІ";
constexpr int32_t kLeastThinDistance = 80;

char16_t& TopCode(tagKAVRESULT& result) { return result.udCandList[0].unCode; }

// Readings get worse, but none is lost: the word may need it.
void Raise(tagKAVRESULT& result, int32_t delta) {
  for (int i = 0; i < result.nCand; ++i) {
    int32_t& distance = result.udCandList[i].nDist;
    distance = std::min(distance + delta, kNoMatch);
  }
}

// A character that was written in two parts: what each is taken for, and what both together are. The parts belong
// together when no more columns than these lie between them.
struct Composition {
  std::u16string_view earlier, later, merged;
  int columns;
};
constexpr std::u16string_view kStems = u"Ilı";
constexpr int kAnyColumns = 32767;
// The first that fits decides.
constexpr Composition kCompositions[] = {
    {kStems, u"oO", u"pPi", 3},       {u"IlıLZzJT", u"cCs", u"adgq", kAnyColumns},
    {kStems, u"cCs", u"kK", 5},       {u"oOcC", kStems, u"adgqQ", 3},
    {kStems, kStems, u"kKvVxXyY", 3}, {u"bLvVUkHu", u"IlıL", u"u", 3},
    {u"oOcC", u"J", u"g", 3},         {kStems, u"J", u"bDpP", 3},
    {kStems, u"n", u"rmBM", 7},       {u"vV", u"vV", u"wW", 3},
    {kStems, u"vV", u"N", 3},         {u"oO", u"L", u"ad", 3},
    {u"oO", u"Zz", u"a", 3},          {kStems, u"L", u"kK", 3},
    {kStems, u"N", u"wW", 3},         {u"cC", u"T", u"G", 3},
    {kStems, u"tT", u"AHkK", 0},      {kStems, u"UkHuy", u"mBM", 5},
    {u"EcC", u"i", u"Ğ", 5},
};

class WordReader {
 public:
  WordReader(const tagKAVRC& rc, SpanReader& reader, int size, tagMATRIXLST& word)
      : rc_(rc), reader_(reader), size_(size), word_(word), form_(word.udForm) {}

  // False without memory.
  bool Run() {
    for (int first = 0; first < form_.nBlock; ++first) {
      if (!MayBeginAt(word_, first)) continue;
      const int end = std::min(form_.nBlock, first + kMaxCharacterStrokes);
      for (int last = first; last < end; ++last) {
        tagKAVRESULT result;
        if (!ReadSpan(first, last, result)) continue;
        tagKAVRESULT* cell = word_.Add(first, last);
        if (cell == nullptr) return false;
        *cell = result;
      }
    }
    if ((rc_.nRecogMode & kLetterModes) != 0) {
      for (int i = 0; i < form_.nBlock; ++i) RaiseAccent(i);
    }
    return true;
  }

 private:
  bool IsConnected(int first, int last, int gap, tagGAPDIR sides = kBothSides) const {
    return WORD_IsConnectedBlk(form_, first, last, gap, sides, kMaxCharacterStrokes);
  }

  // The cheapest reading of the blocks up to last, or from first on; null when there is none.
  tagKAVRESULT* FindBefore(int last, int* first) {
    tagKAVRESULT* best = nullptr;
    for (int i = 0; i <= last; ++i) Choose(i, last, i, &best, first);
    return best;
  }
  tagKAVRESULT* FindBehind(int first, int* last) {
    tagKAVRESULT* best = nullptr;
    for (int i = first; i < form_.nBlock; ++i) Choose(first, i, i, &best, last);
    return best;
  }
  void Choose(int first, int last, int at, tagKAVRESULT** best, int* found) {
    if (word_.Distance(first, last) >= (*best == nullptr ? kUnread : (*best)->udCandList[0].nDist)) return;
    *best = word_.Result(first, last);
    *found = at;
  }

  bool IsFullStop(int block) {
    if (block == 0) return IsDot(rc_, form_.pudBlock[0].udRect, nullptr);
    int first = block - 1;
    const tagKAVRESULT* before = FindBefore(block - 1, &first);
    const PreviousCharacter character = {before == nullptr ? u'\0' : before->udCandList[0].unCode,
                                         GetBoundRect(form_, first, block - 1)};
    return IsDot(rc_, form_.pudBlock[block].udRect, &character);
  }

  bool ReadSpan(int first, int last, tagKAVRESULT& result) {
    const int end = form_.Boundary(last + 1);
    if (first == last && IsFullStop(first)) {
      result.Clear();
      result.nCand = 1;
      result.udCandList[0] = {'.', 0, IsConnected(first, last, size_ / 10) ? 500 : 200, form_.pudBlock[first].udRect};
    } else if (!reader_.Read(rc_, form_.Boundary(first), end, result)) {
      return false;
    }
    result.nInkStrokes = end;
    Regulate(first, last, result);
    return true;
  }

  void Regulate(int first, int last, tagKAVRESULT& result) {
    const int32_t distance = result.udCandList[0].nDist;
    if (distance < kLeastThinDistance && IsAmong(kThinCodes, TopCode(result))) {
      Raise(result, kLeastThinDistance - distance);
    }
    if (last > first) WORD_DivideDistance(result, last + 1 - first);
    const bool has_languages = rc_.nEuroLang1 != 0 || rc_.nEuroLang2 != 0;
    const bool is_latin =
        !has_languages || (rc_.nEuroLang1 & kEuropeanLanguages1) != 0 || (rc_.nEuroLang2 & kLatinLanguages2) != 0;
    if ((rc_.nRecogMode & kLetterModes) != 0 && is_latin) RaiseEndOfCharacter(first, last, result);
    if ((rc_.nRecogMode & (kDigitMode | kSymbolMode)) != 0 && first == last) RaisePartOfDigit(first, result);
  }

  // Whether the span and the blocks from earlier on to its start are one character.
  bool IsEndOfCharacter(int earlier, int first, int last, char16_t code, const tagKAVRECT& box) {
    tagKAVRESULT* before = word_.Result(earlier, first - 1);
    tagKAVRESULT* merged = word_.Result(earlier, last);
    if (before == nullptr || merged == nullptr) return false;
    const auto* rule = std::find_if(std::begin(kCompositions), std::end(kCompositions), [&](const Composition& c) {
      return IsAmong(c.earlier, TopCode(*before)) && IsAmong(c.later, code) && IsAmong(c.merged, TopCode(*merged));
    });
    if (rule == std::end(kCompositions)) return false;
    constexpr int32_t kWorstMerged = 699;
    if (rule->columns == kAnyColumns) return merged->udCandList[0].nDist <= kWorstMerged;
    return GetColumnsBetween(box, GetBoundRect(form_, earlier, first - 1)) <= rule->columns;
  }

  void RaiseEndOfCharacter(int first, int last, tagKAVRESULT& result) {
    if (first == 0) return;
    const char16_t code = TopCode(result);
    const tagKAVRECT box = GetBoundRect(form_, first, last);
    const tagKAVRECT& before = form_.pudBlock[first - 1].udRect;
    if (IsEndOfCharacter(first - 1, first, last, code, box)) {
      char16_t& merged = TopCode(*word_.Result(first - 1, last));
      const bool is_m = TopCode(*word_.Result(first - 1, first - 1)) == 'l' && (code == 'k' || code == 'n');
      if (is_m && merged == 'B') merged = 'M';
    } else if (!(IsAmong(u"IlLı", code) && IsOver(box, before)) &&
               !(first > 1 && IsEndOfCharacter(first - 2, first, last, code, box))) {
      return;
    }
    Raise(result, kNoMatch);
  }

  // Whether the boxes share more than a tenth of the narrower one's width.
  static bool IsOver(const tagKAVRECT& a, const tagKAVRECT& b) {
    const int narrower = std::min(a.Width(), b.Width()) + 1;
    return -GetColumnsBetween(a, b) * 100 / narrower > 10;
  }

  void RaisePartOfDigit(int block, tagKAVRESULT& result) {
    const auto is_connected = [&](int gap, tagGAPDIR sides) { return IsConnected(block, block, gap, sides); };
    switch (TopCode(result)) {
      case '1':
        if (is_connected(size_ / 10, kBothSides)) Raise(result, 300);
        break;
      case '2':
        if (is_connected(-(size_ / 5), kNotLeft)) Raise(result, 150);
        break;
      case '7':
        if (is_connected(size_ / 7, kNotRight)) Raise(result, 300);
        break;
      case '0':
        if (is_connected(-(size_ / 2), kBothSides)) {
          Raise(result, 600);
        } else if (is_connected(-(size_ / 5), kBothSides)) {
          Raise(result, 300);
        }
        break;
    }
  }

  // A stroke that looks like a letter, but stands over its neighbour as an accent, or under it as a cedilla.
  void RaiseAccent(int block) {
    tagKAVRESULT* result = word_.Result(block, block);
    if (result == nullptr || !(IsAlphaMode(TopCode(*result)) || IsEuropeanAlphabet(TopCode(*result)))) return;
    int first = 0;
    int last = block - 1;
    tagKAVRESULT* neighbour = FindBefore(last, &first);
    if (neighbour == nullptr) {
      first = block + 1;
      neighbour = FindBehind(first, &last);
    }
    if (neighbour == nullptr) return;
    const tagKAVRECT letter = GetBoundRect(form_, first, last);
    const tagKAVRECT& stroke = form_.pudBlock[block].udRect;
    const bool is_accent = 3 * stroke.nBottom < 2 * letter.nTop + letter.nBottom &&
                           letter.Height() >= 3 * GetColumnsBetween(stroke, letter);
    const bool is_cedilla = rc_.nEuroLang1 != 0 && IsLatinCedilla(rc_, TopCode(*neighbour), letter, stroke);
    if (is_accent || is_cedilla) Raise(*result, 600);
  }

  const tagKAVRC& rc_;
  SpanReader& reader_;
  const int size_;  // of the line's characters
  tagMATRIXLST& word_;
  const tagCFORM form_;
};

}  // namespace

int ARUNON_WordRecognition(tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max) {
  SpanReader reader(ink);
  BlockList blocks;
  if (!blocks.Reserve(ink.nStrokes)) return 0;
  for (int i = 0; i < ink.nStrokes; ++i) blocks.PushBack({i, i + 1, reader.Box(i), 0});
  const int height = WORD_AverageHeight(blocks, reader.height());
  const int width = WORD_AverageWidth(blocks, reader.width());
  const int size = (width + height + std::max(width, height)) / 3;
  const int gap = WORD_AverageHorizontalGap(blocks, size);

  tagKAVRC all = rc;
  all.nCandidate = kMaxCandidates;
  engine._bAlnumWordRec = true;
  tagMATRIXLST words[kMaxSegments];
  int count = 0;
  for (int first = 0; first < ink.nStrokes && count < kMaxSegments; first += words[count++].udForm.nBlock) {
    if (!words[count].Start(WORD_GetNextBlockSegment(rc, blocks, first, gap))) break;
    if (!WordReader(all, reader, size, words[count]).Run()) break;
  }
  const int written = WORD_MATRIX2RCRESULT(rc, words, count, results, max);
  engine._bAlnumWordRec = false;
  return written;
}

}  // namespace umber
