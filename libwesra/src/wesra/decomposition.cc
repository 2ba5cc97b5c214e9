/*
 * Cuts a noun into the nouns it is made of and ranks the ways to do it. Text comes in as KS C 5601
 * and is turned into Johab for the lexicon; both take two bytes a syllable, so lengths found in
 * one hold in the other. A Hangul word that isn't itself a known compound goes to a recursive walk
 * that collects candidate cuts, rescores them, sorts them and drops doubles before they are copied
 * out. A word with letters, digits or marks is first cut mainly where the script changes, and its
 * longer Hangul stretches then take the Hangul path.
 */
#include "wesra/decomposition.h"

#include <algorithm>
#include <utility>

#include "wesra/lexicon.h"
#include "wesra/records.h"
#include "wesra/wordfile.h"

// The word is walked from the left. Where a known noun begins, one way takes it and others go on as if there were none;
// syllables without a noun wait until the next one and become a piece of their own. Known nouns of like length that
// cover the word score best.
namespace kavrin::wesra {
namespace {

// Three syllables take six bytes, so a word up to that length is looked up whole and not walked.
constexpr size_t kShortestSplit = 7;  // bytes

// A way to cut a Johab word; lengths are syllables.
struct Way {
  int count = 0;
  uint16_t confirmed = 0;  // a bit for each piece
  uint8_t lengths[Decomposition::kMaxPieces] = {};
  // Grows while pieces are added; Rescore finishes it once each piece has its neighbours.
  int score = 0;

  int last() const { return count == 0 ? 0 : lengths[count - 1]; }
  bool is_confirmed(int i) const { return (confirmed >> i & 1) != 0; }
  // With three pieces the mask is 0b111, so one cleared bit makes this false.
  bool all_confirmed() const { return confirmed == (1 << count) - 1; }

  // Needs a piece to lengthen. The bit is cleared because the longer piece is no longer the noun
  // that was looked up.
  void LengthenLast(int syllables) {
    lengths[count - 1] = static_cast<uint8_t>(lengths[count - 1] + syllables);
    confirmed &= static_cast<uint16_t>(~(1 << (count - 1)));
  }
  void Add(int syllables, bool noun) {
    // When all places are taken the last piece swallows the rest, so the lengths still add up to
    // the word.
    if (count == Decomposition::kMaxPieces) return LengthenLast(syllables);
    if (noun) confirmed |= static_cast<uint16_t>(1 << count);
    lengths[count++] = static_cast<uint8_t>(syllables);
  }
  // Syllables in which no noun was found.
  void AddWaiting(int syllables) {
    if (syllables == 0) return;
    // A lone syllable is dear (70), as it is seldom a piece by itself; behind a two-syllable piece
    // it costs 17, since the two make a plausible three-syllable word. Longer stretches cost 20
    // whatever their length.
    score += syllables > 1 ? 20 : last() == 2 ? 17 : 70;
    // A lone syllable joins the piece before it and makes that one unconfirmed. At the start of
    // the word there is nothing to join, so it becomes a piece.
    if (syllables == 1 && count > 0) {
      LengthenLast(1);
    } else {
      Add(syllables, false);
    }
  }
  // A known noun, or the parts of a known compound.
  void AddNoun(int syllables, const char* split, int bonus) {
    // A noun without a split, or with one that starts with 0, stays one piece and gets no bonus.
    if (split == nullptr || split[0] == '0') return Add(syllables, true);
    // Each digit is a number of syllables: "22" adds two confirmed pieces of two.
    for (const char* part = split; *part != 0; ++part) Add(*part - '0', true);
    score -= bonus;
  }
};

class Splitter {
 public:
  // The size of `out` limits how many ways are collected, before any ranking takes place.
  Splitter(std::string_view word, std::span<Way> out)
      : word_(word), size_(static_cast<int>(word.size() / 2)), out_(out) {}

  int Run() {
    Split(0, Way{}, 0);
    // Scores must be final before the sort, and the sort must come before the search for doubles:
    // of several ways with the same lengths the best scored comes first and is the one kept.
    for (int i = 0; i < count_; ++i) Rescore(&out_[i]);
    std::stable_sort(out_.begin(), out_.begin() + count_, RanksBefore);
    int kept = 0;
    for (int i = 0; i < count_; ++i) {
      const auto is_same = [&](const Way& way) { return Pieces(way) == Pieces(out_[i]); };
      if (std::none_of(out_.begin(), out_.begin() + kept, is_same)) out_[kept++] = out_[i];
    }
    return kept;
  }

 private:
  std::string_view Piece(int at, int syllables) const { return word_.substr(2 * at, 2 * syllables); }
  bool IsNoun(int at, int syllables) const { return NounCode(Piece(at, syllables)) != 0; }
  bool is_full() const { return count_ == static_cast<int>(out_.size()); }
  void Close(const Way& way) {
    if (!is_full()) out_[count_++] = way;
  }
  // The word as one piece.
  void CloseWhole(int score) {
    Way whole;
    whole.Add(size_, false);
    whole.score = score;
    Close(whole);
  }

  // `waiting` syllables in front of `at` are in no piece yet.
  void Split(int at, Way way, int waiting) {
    const int rest = size_ - at;
    if (is_full()) return;
    // One or two syllables left are too few for the choices below.
    if (rest <= 2) return SplitEnd(at, way, waiting);
    if (size_ == 3 && !IsNoun(0, 3)) return SplitThree();

    // Settles the waiting syllables first, since they stand in front of the noun. Returns the way
    // as it was before the walk went on behind it.
    const auto take = [&](int syllables, int bonus) {
      Way taken = way;
      taken.AddWaiting(waiting);
      taken.AddNoun(syllables, CompoundSplit(Piece(at, syllables)), bonus);
      Split(at + syllables, taken, 0);
      return taken;
    };
    bool found = false;
    // Of nouns with five to eight syllables the longest is enough; the loop stops at the first one
    // found.
    for (int syllables = std::min(rest, 8); syllables >= 5 && !found; --syllables) {
      if (!IsNoun(at, syllables)) continue;
      take(syllables, 20);
      found = true;
    }
    if (rest >= 4 && IsNoun(at, 4)) {
      const Way taken = take(4, 15);
      // A noun of four that is the whole word, or that ends a longer word whose pieces are all
      // known, leaves nothing to gain from shorter nouns.
      if (size_ == 4 || (size_ > 5 && rest == 4 && taken.all_confirmed() && taken.count <= 4)) return;
      found = true;
    }
    if (IsNoun(at, 3)) {
      take(3, 10);
      if (size_ == 3) return;
      found = true;
    }
    if (IsNoun(at, 2)) {
      Way taken = way;
      taken.AddWaiting(waiting);
      taken.Add(2, true);
      taken.score += 2;
      Split(at + 2, taken, 0);
      // The noun may begin here by chance, so the walk also goes on as if it didn't, while one or
      // two syllables wait already and fewer than 25 ways are closed. The limit holds down the
      // branching.
      if (count_ < 25 && (waiting == 1 || waiting == 2)) Split(at + 1, way, waiting + 1);
      // While few ways are closed, three syllables are also tried as an unknown piece, for 10
      // points. There are at least three left here, so `at + 3` stays within the word.
      if (count_ < 4 && size_ > 4) {
        Way longer = way;
        longer.AddWaiting(waiting);
        longer.Add(3, false);
        longer.score += 10;
        Split(at + 3, longer, 0);
      }
      found = true;
    }
    // Waiting is the fallback when no noun begins here, so each branch reaches the end and closes
    // a way unless `out` is full.
    if (!found) Split(at + 1, way, waiting + 1);
  }

  // Closes the way with the last two syllables or fewer, so that its lengths cover the word.
  void SplitEnd(int at, Way way, int waiting) {
    const int rest = size_ - at;
    if (rest == 2 && IsNoun(at, 2)) {
      // Unknown half and known half of a four-syllable word. The cut scores 20 + 2, then 10 - 3 in
      // Rescore, 29 in all; the whole word gets 15 + 100 and ranks behind it.
      const bool two_and_two = way.count == 0 && waiting == 2;
      way.AddWaiting(waiting);
      way.Add(2, true);
      way.score += 2;
      Close(way);
      if (two_and_two) CloseWhole(15);
      return;
    }
    if (rest == 2) {
      // Must be read before Add, which changes the last piece.
      const bool two_and_two = size_ == 4 && way.last() == 2;
      way.Add(waiting + 2, false);
      way.score += 20;
      Close(way);
      if (two_and_two) CloseWhole(15);
      return;
    }
    // One syllable left over behind a piece of two joins it for 8 points, less than the 17 for one
    // in the middle of a word.
    if (rest == 1 && waiting == 0 && way.last() == 2) {
      way.LengthenLast(1);
      way.score += 8;
    } else if (rest + waiting > 0) {
      way.Add(rest + waiting, false);
    }
    Close(way);
  }

  // Three syllables that are no noun.
  void SplitThree() {
    const bool first_two = IsNoun(0, 2);
    if (IsNoun(1, 2)) {
      Way way;
      way.Add(1, false);
      way.Add(2, true);
      way.score = first_two ? 10 : 20;
      Close(way);
    }
    CloseWhole(first_two ? 8 : 20);
  }

  static void Rescore(Way* way) {
    // An uncut word ranks behind nearly any cut, but is still there to be chosen.
    if (way->count == 1) way->score += 100;
    if (way->count < 2) return;
    // Known nouns of like length earn 3 points each; one that is shorter than its neighbour by two
    // syllables or more costs 5. Thus 2 + 3 gets -6, while 2 + 4 gets 5 - 3 = 2. Unknown pieces
    // and single syllables cost 10.
    for (int i = 0; i < way->count; ++i) {
      const int length = way->lengths[i];
      if (!way->is_confirmed(i) || length == 1) {
        way->score += 10;
      } else if (i == 0) {
        way->score += length + 1 >= way->lengths[1] ? -3 : 5;
      } else {
        way->score += length + 1 < way->lengths[i - 1] ? 5 : -3;
      }
    }
  }

  static std::string_view Pieces(const Way& way) {
    return {reinterpret_cast<const char*>(way.lengths), static_cast<size_t>(way.count)};
  }
  // Of 2 + 3 and 3 + 2 the first is likelier.
  static bool RanksBefore(const Way& a, const Way& b) {
    return a.score != b.score ? a.score < b.score : Pieces(a) < Pieces(b);
  }

  std::string_view word_;
  int size_;
  std::span<Way> out_;
  int count_ = 0;
};

char TypeOf(std::string_view johab, bool confirmed) { return confirmed || NounCode(johab) != 0 ? 'P' : 'K'; }

size_t DecomposeHangul(std::string_view johab, std::span<Decomposition> out) {
  Decomposition& first = out[0] = Decomposition();
  // A compound that the lexicon can split needs no search and has this one way. The digits count
  // syllables, the lengths bytes: "22" becomes 4 and 4.
  if (const char* split = CompoundSplit(johab); split != nullptr && split[0] != '0') {
    for (; *split != 0; ++split) {
      first.types[first.count] = 'D';
      first.lengths[first.count++] = static_cast<uint8_t>((*split - '0') * 2);
    }
    return 1;
  }
  // Too short or too long to walk: one piece, with a length cut to what a byte holds. An empty
  // word gives one piece of length 0.
  if (johab.size() < kShortestSplit || johab.size() > kMaxWord) {
    first.types[0] = TypeOf(johab, false);
    first.lengths[0] = static_cast<uint8_t>(std::min<size_t>(johab.size(), UINT8_MAX));
    first.count = 1;
    return 1;
  }
  Way ways[kMaxDecompositions];
  // The splitter gets its full table even when the caller wants one way, because the best is known
  // after sorting.
  const size_t count = std::min<size_t>(Splitter(johab, ways).Run(), out.size());
  for (size_t i = 0; i < count; ++i) {
    out[i] = Decomposition();
    size_t at = 0;
    for (int k = 0; k < ways[i].count; ++k) {
      const size_t length = size_t{2} * ways[i].lengths[k];
      const bool single = length == 2;
      // Single syllables and an uncut word may have been added without a lookup, so they are
      // looked up here. For other pieces the bit from the walk decides.
      out[i].types[k] = TypeOf(single || ways[i].count == 1 ? johab.substr(at, length) : "", ways[i].is_confirmed(k));
      out[i].lengths[k] = static_cast<uint8_t>(length);
      at += length;
    }
    out[i].count = ways[i].count;
    out[i].score = ways[i].score;
  }
  return count;
}

// 대한전선 is 대한 and 전선, whether the name is a noun or not.
bool IsCompany(std::string_view johab) {
  // Four or five syllables: a business of two behind a name of two or three.
  if (johab.size() != 8 && johab.size() != 10) return false;
  for (const std::u16string_view business :
       {u"전자", u"전기", u"테크", u"산업", u"약품", u"기업", u"닷컴", u"화학", u"건설", u"제약",
        u"개발", u"통신", u"제지", u"물산", u"토건", u"실업", u"해운", u"기공", u"전선", u"식품",
        u"은행", u"증권", u"종금", u"창투", u"신금", u"합섬", u"기계", u"금속"}) {
    if (EndsWith(johab, business)) return true;
  }
  return johab.size() == 8 && EndsWith(johab, u"공업");
}

void DecomposeHangulTerm(std::string_view johab, Decomposition* out) {
  if (!IsCompany(johab)) {
    DecomposeHangul(johab, {out, 1});
    return;
  }
  // The business is the last two syllables, four bytes.
  const size_t name = johab.size() - 4;
  *out = Decomposition();
  out->types[0] = TypeOf(johab.substr(0, name), false);
  out->types[1] = TypeOf(johab.substr(name), false);
  out->lengths[0] = static_cast<uint8_t>(name);
  out->lengths[1] = 4;
  out->count = 2;
}

// ---- Words of mixed scripts, in KS C 5601

enum Script { kHangulScript, kLetterScript, kDigitScript, kOtherScript };

Script ScriptOf(char c) {
  // Bytes of wide characters have the top bit set and are negative where char is signed, which
  // this test relies on.
  if (c < 0) return kHangulScript;
  if ((c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z')) return kLetterScript;
  return c >= '0' && c <= '9' ? kDigitScript : kOtherScript;
}

// The bytes of the counter that a number's Hangul begins with: 3년 of 3년생활.
size_t CounterLength(std::string_view johab) {
  // A known noun of two syllables or more stands by itself behind a number.
  if (NounCode(johab) != 0 && johab.size() > 2) return 0;
  const auto starts_with = [johab](auto&... texts) { return (StartsWith(johab, texts) || ...); };
  // These nouns begin with a syllable that counts elsewhere, such as 세 in 세계, so they must be
  // ruled out before the lists below.
  for (const std::u16string_view none : {u"시즌", u"기념", u"세계", u"세력", u"대손", u"분과"}) {
    if (starts_with(none)) return 0;
  }
  // Must come before the longer counters: 년대회 starts with 년대 too, but only 년 belongs to the
  // number.
  if (StartsWith(johab, u"년대회") || Equals(johab, u"년전")) return 2;
  for (const std::u16string_view two :
       {u"년대", u"년제", u"년생", u"년전", u"차원", u"번째", u"원칙", u"원화", u"세기", u"세대", u"십만", u"십억",
        u"백만", u"백억", u"천만", u"천억", u"십년", u"백년", u"천년", u"만년", u"시간", u"분기", u"분간", u"분법"}) {
    if (starts_with(two)) return 4;
  }
  return IsOneOf(First(johab), u"년월일시분초대회차급번반원층세살기십백천만억위엔명인") ? 2 : 0;
}

// The bytes of the piece that a text begins with.
size_t MixedPieceLength(std::string_view text) {
  const Script script = ScriptOf(text[0]);
  const auto script_at = [text](size_t i) { return i < text.size() ? ScriptOf(text[i]) : kOtherScript; };
  size_t end = 0;
  if (script == kOtherScript) return 1;
  while (end < text.size() && script_at(end) == script) ++end;
  if (script == kDigitScript) {
    // A separator belongs to the number when a digit follows: 1,234.5 is one piece of 7 bytes, and
    // with 원 behind it 9.
    while (end + 1 < text.size() && (text[end] == ',' || text[end] == '.' || text[end] == '_') &&
           script_at(end + 1) == kDigitScript) {
      ++end;
      while (script_at(end) == kDigitScript) ++end;
    }
    while (script_at(end) == kLetterScript) ++end;
    if (end < text.size() && script_at(end) == kHangulScript) {
      FixedString<kMaxWord> hangul;
      size_t last = end;
      while (last < text.size() && script_at(last) == kHangulScript) ++last;
      hangul.Assign(text.substr(end, last - end));
      KscToJohab(&hangul);
      // A single syllable behind a number goes with it whatever it is; of a longer stretch just
      // the counter does.
      end += hangul.size() == 2 ? 2 : CounterLength(hangul);
    }
  } else if (script == kLetterScript && script_at(end) == kDigitScript && script_at(end + 1) != kDigitScript) {
    ++end;
  }
  // A mark at the end of the word stays with it.
  return end + 1 == text.size() && std::string_view("-+$%*!#~&").find(text[end]) != std::string_view::npos ? end + 1
                                                                                                           : end;
}

void AddPiece(std::string_view ksc, char type, Decomposition* out) {
  // The swallowed text makes the last piece unknown, whatever it was before.
  if (out->count == Decomposition::kMaxPieces) {
    out->lengths[out->count - 1] = static_cast<uint8_t>(out->lengths[out->count - 1] + ksc.size());
    out->types[out->count - 1] = 'K';
    return;
  }
  out->types[out->count] = type;
  out->lengths[out->count++] = static_cast<uint8_t>(ksc.size());
}

void DecomposeMixed(std::string_view ksc, Decomposition* out) {
  *out = Decomposition();
  // Here the digits of the split are bytes, not syllables: PC방 is "22". A 0 takes the whole word.
  if (const char* split = MixedCompoundSplit(ksc)) {
    for (size_t at = 0; *split != 0 && at < ksc.size(); at += *split++ - '0') {
      AddPiece(ksc.substr(at, *split == '0' ? ksc.size() : *split - '0'), 'D', out);
    }
    return;
  }
  // The ending is dropped before cutting, so PC's gives one piece of 2 bytes and the lengths don't
  // cover it.
  if (ksc.size() > 2 && (ksc.ends_with("'s") || ksc.ends_with("'S"))) ksc.remove_suffix(2);
  bool after_number = false;
  while (!ksc.empty()) {
    const std::string_view piece = ksc.substr(0, MixedPieceLength(ksc));
    // True when the piece before began with a digit and ended in a plain byte, that is, took no
    // Hangul counter.
    const bool may_count = std::exchange(after_number, ScriptOf(piece[0]) == kDigitScript && piece.back() >= 0);
    ksc.remove_prefix(piece.size());
    FixedString<kMaxWord> johab(piece);
    KscToJohab(&johab);
    // Letters, digits, marks and Hangul of up to two syllables are not cut further.
    if (ScriptOf(piece[0]) != kHangulScript || !IsAllWide(johab) || piece.size() < 5) {
      AddPiece(piece, TypeOf(johab, false), out);
      continue;
    }
    Decomposition hangul;
    DecomposeHangulTerm(johab, &hangul);
    size_t at = 0;
    if (may_count && hangul.HasUnknown()) {
      // The first syllable may count what the number says: 3쪽정보통신.
      Decomposition rest;
      DecomposeHangulTerm(johab.view().substr(2), &rest);
      // The syllable moves to the number only if that leaves no unknown part. In 3쪽정보통신 the number
      // grows from 1 byte to 3 and the rest is 4 + 4.
      if (!rest.HasUnknown()) {
        out->lengths[out->count - 1] = static_cast<uint8_t>(out->lengths[out->count - 1] + 2);
        hangul = rest;
        at = 2;
      }
    }
    for (int i = 0; i < hangul.count; ++i) {
      AddPiece(piece.substr(at, hangul.lengths[i]), hangul.types[i], out);
      at += hangul.lengths[i];
    }
  }
}

}  // namespace

bool Decomposition::HasUnknown() const { return std::find(types, types + count, 'K') != types + count; }

size_t DecomposeNoun(std::string_view ksc_word, std::span<Decomposition> out) {
  // Too long for the buffers: one unknown piece of at most 255 bytes, since lengths are kept in a
  // byte.
  if (ksc_word.size() > kMaxWord) {
    out[0] = Decomposition();
    AddPiece(ksc_word.substr(0, UINT8_MAX), 'K', &out[0]);
    return 1;
  }
  if (!IsAllWide(ksc_word)) {
    DecomposeMixed(ksc_word, &out[0]);
    return 1;
  }
  FixedString<kMaxWord> johab(ksc_word);
  KscToJohab(&johab);
  return DecomposeHangul(johab, out);
}

void DecomposeTerm(std::string_view ksc_word, const WordFile* stop_words, Decomposition* out) {
  // Only a Hangul word of usual length can be split as a company's name here; DecomposeNoun deals
  // with mixed and overlong ones.
  if (IsAllWide(ksc_word) && ksc_word.size() <= kMaxWord) {
    FixedString<kMaxWord> johab(ksc_word);
    KscToJohab(&johab);
    DecomposeHangulTerm(johab, out);
  } else {
    DecomposeNoun(ksc_word, {out, 1});
  }
  // Walks the KS C 5601 word piece by piece with the lengths found in Johab. A stop word loses its
  // P, K or D, and its mark decides between s and S.
  for (int i = 0; i < out->count && stop_words != nullptr; ++i) {
    if (const auto mark = stop_words->Find(ksc_word.substr(0, out->lengths[i]))) {
      out->types[i] = *mark == "1" || *mark == "*" ? 's' : 'S';
    }
    ksc_word.remove_prefix(out->lengths[i]);
  }
}

bool IsCompoundNoun(std::string_view ksc_word) {
  // No noun has letters or digits, so that what stands around them needs no look.
  const bool may_lose_ending = ksc_word.ends_with("'s") || ksc_word.ends_with("'S");
  if (!may_lose_ending && !IsAllWide(ksc_word)) return MixedCompoundSplit(ksc_word) != nullptr;
  Decomposition best;
  DecomposeNoun(ksc_word, {&best, 1});
  // A single known noun passes as well, since just K pieces count against the word.
  return !best.HasUnknown();
}

}  // namespace kavrin::wesra
