/*
 * Judges whether the first candidate of a span is believable as Hangul in a line that may hold
 * emoticons. The judge first tries to put a punctuation mark in front, then swaps in a likelier
 * letter, and last measures the span against the size of the writing with separate limits for
 * syllables, consonants and vowels. The steps share the result list and change it in place, codes,
 * order and distances alike, so their order matters. A separate check tells whether a number of
 * strokes suits a sign.
 */
#include "hangul/emoticons.h"

#include <string_view>
#include <utility>

#include "common/charclass.h"
#include "hangul/codes.h"

namespace umber {
namespace {

constexpr uint32_t kWestern = 0x1;  // of kEmoticonOptions
constexpr uint32_t kEastern = 0x2;

// top_ refers to the first place of the list, so after a swap it is the new first candidate. The
// width and height are copied at the start and stay those of the original first candidate.
class Judge {
 public:
  Judge(const tagKAVRC& rc, const Span& span, tagKAVRESULT& result)
      : options_(rc.nRecogOption & kEmoticonOptions),
        s_(span),
        result_(result),
        top_(result.udCandList[0]),
        w_(top_.udRect.Width()),
        h_(top_.udRect.Height()),
        size_(span.size()) {}

  EmoVerdict Run() {
    // This has to come before the code is read below, since it can replace the first candidate.
    const bool has_sign = options_ != 0 && PutSignFirst();
    const bool may_be = result_.nCand < 2 || Reorder();
    const char16_t c = top_.unCode;
    const bool is_syllable = c >= 0xac00 && c <= 0xd7a3;
    if (may_be && !is_syllable && !(c >= 0x3131 && c <= 0x3163)) return kKept;
    const bool fits =
        may_be && (is_syllable ? IsSyllable(c) : s_.blocks() <= 4 && (c <= u'ㅎ' ? IsConsonant(c) : IsVowel(c)));
    // Letters wider than 2.4 times their height are turned down unless a sign is likely. ㅡ is
    // exempt, because IsVowel asks for just that width.
    if (fits && (has_sign || c == u'ㅡ' || 5 * w_ < 12 * h_)) return has_sign ? kKeptBesideSign : kKept;
    // Without a sign the distance grows to 8/3, 30 to 80 for example, up to kUnread. With a sign,
    // what doesn't fit goes to kUnread at once.
    top_.nDist = has_sign && !fits ? kUnread : std::min(8 * top_.nDist / 3, kUnread);
    return kRejected;
  }

 private:
  bool EndsWord() const { return s_.last() + 1 == s_.word_blocks(); }
  int last_stroke() const { return s_.strokes() - 1; }

  // Returns 0 when no sign is likely, and also when the first candidate is a full stop already.
  // For a size of 100, a comma is at most 40 high and 36 wide; a dot is at most 25 each way and 10
  // in the smaller one. A dot overrules the bracket.
  char16_t FindSign() const {
    const char16_t c = top_.unCode;
    char16_t sign = 0;
    if ((options_ & kWestern) != 0 && EndsWord() && s_.first() > 0 && c == u'>') {
      sign = u')';
    } else if ((options_ & kEastern) != 0 && EndsWord() && IsAmong(u"ㄴㄱㅡㅣㅗㅜㅇ)", c) && 57 * h_ <= 23 * size_ &&
               61 * w_ <= 22 * size_) {
      return u',';
    } else if (c == u'.') {
      return 0;
    }
    const bool is_dot = s_.blocks() == 1 && 4 * h_ <= size_ && 4 * w_ <= size_ && 10 * std::min(h_, w_) <= size_;
    return is_dot ? u'.' : sign;
  }

  // Whether a sign is likely. A later candidate that is too far stays where it is.
  bool PutSignFirst() {
    const char16_t sign = FindSign();
    if (sign == 0) return false;
    tagCANDINFO* found = Find(std::u16string_view(&sign, 1));
    // If the sign isn't in the list, it takes over the first candidate's distance and box, and
    // that candidate's code is lost.
    if (found == nullptr) {
      top_.unCode = sign;
    } else if (IsNear(found)) {
      std::swap(top_, *found);
    }
    return true;
  }

  tagCANDINFO* Find(std::u16string_view codes) {
    tagCANDINFO* end = result_.udCandList + result_.nCand;
    tagCANDINFO* found =
        std::find_if(result_.udCandList + 1, end, [codes](const tagCANDINFO& c) { return IsAmong(codes, c.unCode); });
    return found == end ? nullptr : found;
  }
  // With a distance of 0 in the first place nothing is near, so an exact match is never swapped
  // out by this test.
  bool IsNear(const tagCANDINFO* c) const { return c != nullptr && c->nDist < 2 * top_.nDist; }

  // False when it can't be the letter that it's taken for.
  bool Reorder() {
    const char16_t c = top_.unCode;
    // The last stroke of a ㅌ runs to the right over at least half the width. Otherwise it's a ㅕ,
    // or nothing at all if that isn't among the candidates.
    if (c == u'ㅌ' && 2 * (s_.End(last_stroke()).x - s_.Start(last_stroke()).x) < w_) {
      tagCANDINFO* found = Find(u"ㅕ");
      if (found == nullptr) return false;
      if (IsNear(found)) std::swap(top_, *found);
    } else if (c == u'ㄱ' && s_.blocks() == 1 && s_.strokes() == 1) {
      tagCANDINFO* found = Find(u"ㄲㅐ");
      // The two strokes of a ㄲ can't be this single one, so a near ㄲ refutes the reading, while a
      // near ㅐ replaces it.
      if (!IsNear(found) || !s_.StartsDownOnTheLeft()) return true;
      if (found->unCode == u'ㄲ') return false;
      std::swap(top_, *found);
    } else if ((c == u'라' || c == u'니') && s_.blocks() == 2) {
      const tagCANDINFO* block = s_.BlockReading(s_.first());
      tagCANDINFO* found = Find(u"리");
      if (block != nullptr && block->unCode == u'ㄹ' && IsNear(found)) std::swap(top_, *found);
    }
    return true;
  }

  bool IsSyllable(char16_t c) {
    const uint16_t code = CODE_Unicode2Ksa(c);
    const bool closed = FinalOf(code) != 0;
    // For a size of 100 this leaves widths from 22 to 240 and heights from 39. A syllable with a
    // final consonant must also be narrower than about 1.66 times its height.
    if ((32 * w_ <= 13 * size_ && 32 * h_ <= 7 * size_) || 12 * size_ < 5 * w_ || 1000 * w_ < 217 * size_ ||
        59 * h_ <= 23 * size_ || (closed && 56 * w_ >= 93 * h_)) {
      return false;
    }
    if (s_.word_blocks() > 1) {
      if (c == u'기' && (50 * h_ >= 209 * w_ || (s_.strokes() == 2 && 11 * s_.Drop(1) > 55 * s_.Drop(0)))) return false;
      if ((c == u'라' || c == u'니') && 100 * h_ >= 269 * w_) return false;
      if (c == u'시' && 100 * h_ >= 261 * w_) return false;
      if (c == u'디' && s_.strokes() == 3) return 20 * s_.StrokeBox(1).Height() > 3 * h_;
    }
    if (s_.blocks() <= 2 && !closed) {
      // A ㅗ whose bar is much shorter than the syllable is doubtful but possible, so it costs a
      // tenth more distance and isn't rejected.
      if (VowelOf(code) << 5 == kOO && 63 * w_ > 100 * s_.StrokeBox(last_stroke()).Width()) {
        top_.nDist = top_.nDist * 11 / 10;
      }
      return true;
    }
    // The initial field counts from U+3131, so ㄲ with 2 becomes U+3132. Doubled initials are wide
    // by nature and escape the limit.
    return IsDoubleConsonant(static_cast<uint16_t>(0x3130 + InitialOf(code))) || 43 * w_ <= 90 * h_;
  }

  bool IsConsonant(char16_t c) {
    if (10 * h_ >= 31 * w_ || size_ > 5 * w_) return false;
    if (IsDoubleConsonant(c) ? 57 * w_ <= 24 * h_ || 21 * w_ > 51 * size_ : 100 * w_ > 223 * size_) return false;
    if (IsAmong(u"ㄵㄶㄺㄻㄼㄽㄾㄿㅀ", c)) top_.nDist = top_.nDist * 127 / 100;
    // IsBlock can change the distance, so it runs last, when the shape has passed.
    return s_.HasConsonantShape(c, result_.nCand > 1 ? result_.udCandList[1].unCode : u'\0') &&
           (s_.blocks() != 1 || IsBlock(c));
  }

  // A consonant that is one block.
  bool IsBlock(char16_t c) {
    // Long means that one side is more than 1.8 times the other.
    const bool is_long = 9 * h_ < 5 * w_ || 9 * w_ < 5 * h_;
    if (c == u'ㄴ') return !is_long;
    if (c == u'ㄹ' && !is_long) top_.nDist = s_.GetRiulDistance(top_.nDist);
    if (c == u'ㄷ' && 2 * (s_.End(last_stroke()).x - s_.box().nLeft) < w_) top_.nDist = top_.nDist * 37 / 20;
    return c != u'ㅊ' || s_.strokes() != 2 || 5 * (s_.Start(1).y - s_.End(0).y) <= 3 * h_;
  }

  bool IsVowel(char16_t c) const {
    if (c == u'ㅡ' && 5 * w_ <= 12 * h_) return false;
    // The comparison takes in ㅏ to ㅖ. These and ㅣ skip the limits on size when they make up the
    // whole word.
    const bool is_whole_word = (c <= u'ㅖ' || c == u'ㅣ') && s_.blocks() == s_.word_blocks();
    if (!is_whole_word &&
        !(2 * h_ < 7 * w_ && size_ <= 100 * w_ && 100 * w_ <= 223 * size_ && (c != u'ㅗ' || 50 * w_ > 21 * h_))) {
      return false;
    }
    if (c == u'ㅐ' && s_.strokes() == 3) return 2 * s_.Drop(0) >= s_.Drop(2);
    return c != u'ㅡ' || s_.blocks() != 1 || w_ > 2 * h_;
  }

  const uint32_t options_;
  const Span& s_;
  tagKAVRESULT& result_;
  tagCANDINFO& top_;
  const int w_, h_, size_;
};

}  // namespace

// Four strokes fit no sign. Apart from the few signs listed for each style, it has to be a single
// stroke.
bool CheckValidEmoBlock(const tagKAVRC& rc, char16_t code, int strokes, bool bare_only) {
  if (strokes == 4) return false;
  if ((rc.nRecogOption & kWestern) != 0) {
    if (bare_only && (code == u'>' || code == u'(')) return false;
    if ((strokes == 3 && code == u'*') || (strokes == 2 && code == u';')) return true;
  }
  if (strokes == 2 && (rc.nRecogOption & kEastern) != 0) return IsAmong(u"!?:", code);
  return strokes == 1;
}

EmoVerdict ChooseEmoHangulJaso(const tagKAVRC& rc, const Span& span, tagKAVRESULT& result) {
  return Judge(rc, span, result).Run();
}

}  // namespace umber
