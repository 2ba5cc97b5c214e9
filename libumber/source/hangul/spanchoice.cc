/*
 * Decides whether a span of blocks is answered as a syllable, as a letter by itself or not at all,
 * from the two candidate lists and the span's geometry. Span measures the strokes, both as written
 * and in the stretched frame, while Choice copies the lists and works on the copies. Look-alikes
 * are first moved to the front, then letter and syllable are tested for plausible proportions,
 * then known pairs are compared, and what is left goes by distance. The steps share two flags and
 * a working distance per list that some tests scale, so their order matters.
 */
#include "hangul/spanchoice.h"

#include <cstdlib>
#include <string_view>
#include <utility>

#include "common/bounds.h"
#include "common/charclass.h"
#include "common/segmentation.h"
#include "hangul/codes.h"

// The limits were found on the line's writing: widths, heights and distances are compared in small ratios, as they are.
namespace umber {
namespace {

// A list under examination, with the distance of its first candidate as rules see it.
struct List {
  tagKAVRESULT result;
  // Needs result to be declared before it. In an empty list it means nothing, so the rules ask
  // empty() or match a code before they rely on it.
  int distance = result.udCandList[0].nDist;

  bool empty() const { return result.nCand == 0; }
  // An empty list gives 0, which matches none of the rules' cases.
  char16_t code(int i = 0) const { return i < result.nCand ? result.udCandList[i].unCode : u'\0'; }
  // A later candidate, if it's near; -1 without one.
  int FindNear(std::u16string_view codes) const {
    // The first hit settles it: if that one is too far, later ones aren't tried. With 40 in front,
    // 79 is near and 80 isn't.
    for (int i = 1; i < result.nCand; ++i) {
      if (IsAmong(codes, result.udCandList[i].unCode)) {
        return result.udCandList[i].nDist < 2 * result.udCandList[0].nDist ? i : -1;
      }
    }
    return -1;
  }
  void PutFirst(int i) {
    // FindNear's -1 ends here, so its answer can be passed on unchecked.
    if (i <= 0) return;
    std::swap(result.udCandList[0], result.udCandList[i]);
    // This drops any scaling the distance had, so reordering has to come before the plausibility
    // tests.
    distance = result.udCandList[0].nDist;
  }
  int DistanceOf(char16_t code) const {
    for (int i = 0; i < result.nCand; ++i) {
      if (result.udCandList[i].unCode == code) return result.udCandList[i].nDist;
    }
    // When the code isn't listed, the working distance stands in for it, so the rules for ㅊ and ㅕ
    // then test the first syllable.
    return distance;
  }
};

class Choice {
 public:
  Choice(const Span& span, const tagKAVRESULT& syllable, const tagKAVRESULT& letter)
      : s_(span), w_(span.width()), h_(span.height()), size_(span.size()), syllable_{syllable}, letter_{letter} {}

  tagKAVRESULT Run() {
    // A first candidate outside the Hangul syllables skips all the rules below. The letter then
    // needs less than half its distance: 39 wins against 80, 40 doesn't.
    if (!syllable_.empty() && !(syllable_.code() >= 0xac00 && syllable_.code() <= 0xd7a3)) {
      return !letter_.empty() && 2 * letter_.distance < syllable_.distance ? letter_.result : syllable_.result;
    }
    if (letter_.result.nCand > 1) ReorderLetters();
    if (syllable_.result.nCand > 1) ReorderSyllables();
    // The limit of 118 applies before IsLetter scales the distance. A letter already turned down
    // isn't tested, so its distance stays as it was.
    if (!prefers_syllable_) prefers_syllable_ = letter_.empty() || letter_.distance > 118 || !IsLetter();
    // Emptiness is asked first because IsDecidedByShape takes the syllable's code apart.
    if (syllable_.empty() || IsDecidedByShape()) is_decided_ = true;
    if (!syllable_.empty() && !letter_.empty() && !(is_decided_ && prefers_syllable_)) {
      // ComparePair stands first because it may also set is_decided_. An earlier preference for
      // the syllable survives its false.
      prefers_syllable_ = ComparePair() || prefers_syllable_;
    }
    return Decide();
  }

 private:
  bool HasStrokes(int n) const { return s_.strokes() == n; }
  tagKAVRECT Box(int stroke) const { return s_.StrokeBox(stroke); }
  int last_stroke() const { return s_.strokes() - 1; }

  void ReorderLetters() {
    List& j = letter_;
    switch (j.code()) {
      case u'ㅏ':
        // The second stroke ends below two thirds of the height: at a height of 120, more than 80
        // under the top.
        if (HasStrokes(2) && 2 * h_ < 3 * (s_.End(last_stroke()).y - s_.box().nTop)) j.PutFirst(j.FindNear(u"ㅅ"));
        break;
      case u'ㅌ':
        if (2 * (s_.End(last_stroke()).x - s_.Start(last_stroke()).x) < w_) j.PutFirst(j.FindNear(u"ㅕ"));
        break;
      case u'ㅟ': {
        if (!HasStrokes(3)) break;
        const int before = std::max(Box(0).nBottom, Box(1).nBottom) - std::min(Box(0).nTop, Box(1).nTop);
        // The last stroke spans the full height, and the first two together cover more than two
        // thirds of it.
        if (Box(2).Height() == h_ && 2 * h_ < 3 * before) j.PutFirst(j.FindNear(u"ㅠ"));
        break;
      }
      case u'ㅗ':
        if (HasStrokes(2) && 3 * std::abs(Box(0).Width() - Box(1).Width()) < w_) j.PutFirst(j.FindNear(u"ㅋ"));
        break;
      case u'ㄱ': {
        // The search is made only for a single stroke in a single block, the case that
        // StartsDownOnTheLeft is meant for.
        const int other = s_.blocks() == 1 && HasStrokes(1) ? j.FindNear(u"ㄲㅐ") : -1;
        if (other < 0 || !s_.StartsDownOnTheLeft()) break;
        if (j.code(other) == u'ㄲ') {
          // ㄲ isn't moved to the front: ㄱ stays there, but the syllable is preferred to it.
          prefers_syllable_ = true;
        } else {
          j.PutFirst(other);
        }
        break;
      }
    }
  }

  void ReorderSyllables() {
    List& h = syllable_;
    switch (h.code()) {
      case u'라':
      case u'니': {
        const tagCANDINFO* block = s_.blocks() == 2 ? s_.BlockReading(s_.first()) : nullptr;
        if (block != nullptr && block->unCode == u'ㄹ') h.PutFirst(h.FindNear(u"리"));
        break;
      }
      case u'기':
      case u'끼': {
        if (!HasStrokes(2)) break;
        // How soon the first stroke leads to the right.
        const tagKAVPOINT* p = &s_.FrameStart(0);
        // The stroke's end serves as its number of points, since the first stroke begins at index
        // 0.
        const int points = s_.frame().unStrokeEnd[1];
        int q = 1;
        while (q < points && p[q].x <= p[q - 1].x) ++q;
        // With 12 points one first step that doesn't lead right is enough: q is 2, and 12 < 14.
        if (points < 7 * q) h.PutFirst(h.FindNear(u"에"));
        break;
      }
      case u'겁':
      case u'낍': {
        if (!HasStrokes(7)) break;
        const tagKAVRECT a = s_.FrameBox(0);
        const tagKAVRECT b = s_.FrameBox(1);
        const bool fits =
            h.code() == u'겁' ? a.Height() < 4 * b.Height() : a.Height() > 2 * b.Height() || a.Width() > 2 * b.Width();
        if (fits) h.PutFirst(h.FindNear(u"집"));
        break;
      }
      case u'는':
        if (h.code(1) == u'늘' && 2 * h.result.udCandList[1].nDist < 3 * h.distance && HasStrokes(3) &&
            5 * s_.PartBox(2, 0, 1, 4).Height() <= Box(2).Height()) {
          h.PutFirst(1);
        }
        break;
    }
  }

  // Whether the letter is plausible. Makes its distance larger when others are more likely.
  bool IsLetter() {
    const char16_t c = letter_.code();
    const bool is_consonant = c <= u'ㅎ';
    const bool is_eu = c == u'ㅡ';
    if (is_consonant && !(10 * h_ < 31 * w_ && size_ <= 5 * w_)) return false;
    // ㅡ has to be wider than 2.4 times its height: at a height of 40, at least 97.
    if (is_eu && 5 * w_ <= 12 * h_) return false;
    // A vowel from ㅏ to ㅖ, or ㅣ, that takes up the whole word is spared the general limits below,
    // as ㅡ is.
    const bool is_whole_word = ((c >= u'ㅏ' && c <= u'ㅖ') || c == u'ㅣ') && s_.blocks() == s_.word_blocks();
    if (!is_eu && !is_whole_word) {
      if (!(2 * h_ < 7 * w_ && size_ <= 100 * w_ && 100 * w_ <= 223 * size_ && 5 * w_ < 12 * h_)) return false;
      if (c == u'ㅗ' && 21 * h_ >= 50 * w_) return false;
    }
    if (c == u'ㅓ' && HasStrokes(2) && 7 * (s_.Start(1).x - s_.End(0).x) >= 2 * w_) return false;
    return HasLetterShape(c);
  }

  bool HasLetterShape(char16_t c) {
    int& distance = letter_.distance;
    constexpr std::u16string_view kCompound = u"ㄵㄶㄺㄻㄼㄽㄾㄿㅀ";
    constexpr std::u16string_view kLevel = u"ㅗㅜㅠㅡ";
    // A distance of 70 becomes 88. The surcharge stays even if a later check refuses the letter,
    // and Decide then weighs the syllable against the larger value.
    if (IsAmong(kCompound, c) || (c >= u'ㅏ' && !IsAmong(kLevel, c))) distance = distance * 127 / 100;
    if (!s_.HasConsonantShape(c, letter_.code(1))) return false;
    if (c == u'ㅐ' && HasStrokes(3)) {
      const int wide = (2 * Box(0).Width() > w_) + (2 * Box(1).Width() > w_) + (2 * Box(2).Width() > w_);
      // This answer is final for ㅐ in three strokes; the checks for a single block aren't reached.
      return 2 * s_.Drop(0) >= s_.Drop(2) && (letter_.code(1) != u'ㅂ' || wide < 2);
    }
    return s_.blocks() != 1 || HasBlockShape(c);
  }

  // The same for a letter that is one block.
  bool HasBlockShape(char16_t c) {
    int& distance = letter_.distance;
    const bool is_long = 9 * h_ < 5 * w_ || 9 * w_ < 5 * h_;
    // Rather a syllable, but if there's none it may be a letter written badly.
    const auto doubt = [&](int numerator, int denominator) {
      if (!syllable_.empty()) return false;
      distance = distance * numerator / denominator;
      // An assignment, not a comparison: the letter passes with its raised distance, and nothing
      // is left to compare it with. A squarish ㅡ at 60 gets 111.
      return is_decided_ = true;
    };
    switch (c) {
      case u'ㅡ':
        return 2 * h_ < w_ || doubt(37, 20);
      case u'ㄴ':
        return !is_long || doubt(19, 10);
      case u'ㄹ':
        // Long means that one side is under 5/9 of the other. Such a ㄹ pays five times its
        // distance, without a look at its strokes.
        distance = is_long ? 5 * distance : s_.GetRiulDistance(distance);
        return true;
      case u'ㄷ':
        if (2 * (s_.End(last_stroke()).x - s_.box().nLeft) < w_) distance = distance * 37 / 20;
        return true;
      case u'ㅊ':
        // In two strokes, the second may start at most 3/5 of the height below the first one's
        // end.
        return !HasStrokes(2) || 3 * h_ >= 5 * (s_.Start(1).y - s_.End(0).y);
      default:
        return true;
    }
  }

  // Whether the span's size and proportions tell enough.
  bool IsDecidedByShape() {
    // True rules the syllable out, not in: Decide then gives the letter or nothing. Run has made
    // sure that the code is a Hangul syllable, so it can be split into its fields.
    const char16_t c = syllable_.code();
    const uint16_t code = CODE_Unicode2Ksa(c);
    const bool closed = FinalOf(code) != 0;
    const uint16_t vowel = static_cast<uint16_t>(VowelOf(code) << 5);
    const bool is_part = s_.word_blocks() > 1;
    // For a size of 200, a span is out if it is at most 81 wide and 43 high, wider than 480 or
    // narrower than 44. It is also out when flat, and a syllable with a final consonant has to be
    // higher than one without.
    if ((32 * w_ <= 13 * size_ && 32 * h_ <= 7 * size_) || 12 * size_ < 5 * w_ || 1000 * w_ < 217 * size_ ||
        12 * h_ <= 5 * w_ || (closed && 93 * h_ <= 56 * w_)) {
      return true;
    }
    if (is_part) {
      if (c == u'기' && (209 * w_ <= 50 * h_ || (HasStrokes(2) && 11 * s_.Drop(1) > 55 * s_.Drop(0)))) return true;
      if ((c == u'라' || c == u'니') && 100 * h_ >= 269 * w_) return true;
      if (c == u'시' && 100 * h_ >= 261 * w_) return true;
      // Returns either way, so 디 in three strokes skips the rules that follow.
      if (c == u'디' && HasStrokes(3)) return 20 * Box(1).Height() <= 3 * h_;
    }
    if (s_.blocks() <= 2 && !closed) {
      // The syllable isn't ruled out here but goes into the comparison with a tenth more distance,
      // 50 as 55.
      if (vowel == kOO && 63 * w_ > 100 * Box(last_stroke()).Width()) syllable_.distance = syllable_.distance * 11 / 10;
      return false;
    }
    if (s_.blocks() > 2 && vowel == kYA && !closed && syllable_.distance <= 47) return 116 * h_ < 53 * w_;
    // For a width of 200, heights up to 83 were caught above; this adds 84 to 95 unless the
    // initial is a double consonant.
    return !IsDoubleConsonant(static_cast<uint16_t>(0x3130 + InitialOf(code))) && 90 * h_ < 43 * w_;
  }

  // Pairs of a letter and a syllable that look alike; true: the syllable.
  bool ComparePair() {
    const char16_t j = letter_.code();
    const char16_t h = syllable_.code();
    const int jd = letter_.distance;
    const int hd = syllable_.distance;
    if (j == u'ㄲ' && h == u'거' && HasStrokes(2)) {
      const tagKAVRECT a = s_.FrameBox(0);
      const tagKAVRECT b = s_.FrameBox(1);
      // The second stroke starts in the upper half of its box. Then its lower end decides: level
      // with the first stroke's or below gives the syllable, higher rules it out.
      if (2 * (s_.FrameStart(1).y - b.nTop) < b.Height()) {
        if (b.nBottom >= a.nBottom) return true;
        is_decided_ = true;
      }
    }
    // Comes after the rule for ㄲ and 거, which can rule out even a syllable that was preferred.
    if (prefers_syllable_) return true;
    switch (j) {
      case u'ㄱ':
        return h == u'어' && HasStrokes(1) && h_ < 4 * s_.PartBox(0, 0, 1, 3).Height();
      case u'ㄷ':
        // The syllable may be up to 1.35 times as far: against ㄷ at 40, 53 still wins and 54
        // doesn't.
        return (h == u'고' || h == u'도') && 20 * hd < 27 * jd;
      case u'ㄹ':
        switch (h) {
          case u'는':
          case u'로':
            return 129 * jd > 100 * hd;
          case u'국':
            return 67 * jd > 50 * hd;
          case u'나':
            return 137 * jd > 100 * hd;
          case u'그':
            return 69 * jd > 50 * hd;
          case u'리':
          case u'래':
            return 21 * jd > 20 * hd;
          case u'고':
            return 31 * jd > 23 * hd;
          default:
            return false;
        }
      case u'ㅊ':
        return HasStrokes(1) && syllable_.DistanceOf(u'오') < 2 * jd && 5 * s_.PartBox(0, 3, 4, 4).Height() < h_;
      case u'ㅌ':
        return (h == u'는' && 129 * jd > 100 * hd) || (h == u'근' && 125 * hd < 128 * jd);
      case u'ㅕ':
        // Takes the list's own distance, so the surcharge for vowels doesn't count here.
        return HasStrokes(3) && syllable_.DistanceOf(u'의') < 2 * letter_.result.udCandList[0].nDist &&
               2 * Box(0).Width() < w_;
      case u'ㅗ': {
        if (IsAmong(u"로모오", h)) return 100 * hd < 117 * jd;
        if (!HasStrokes(2)) return false;
        const auto [narrow, wide] =
            Box(0).Width() < Box(1).Width() ? std::pair(Box(0), Box(1)) : std::pair(Box(1), Box(0));
        return (h == u'고' && h_ < 3 * wide.Height()) ||
               (h == u'으' && narrow.Height() + wide.Height() < h_ && w_ <= 4 * narrow.Width());
      }
      default:
        return false;
    }
  }

  static tagKAVRESULT Answer(const List& list) {
    tagKAVRESULT result = list.result;
    // Only the first candidate gets the working distance, capped at kUnread. The others keep
    // theirs, so a list may come out unsorted.
    result.udCandList[0].nDist = std::min(list.distance, kUnread);
    return result;
  }

  tagKAVRESULT Decide() const {
    const char16_t j = letter_.code();
    const char16_t h = syllable_.code();
    const int64_t jd = letter_.distance;
    const int64_t hd = syllable_.distance;
    tagKAVRESULT nothing;
    nothing.Clear();
    const bool is_alike = (j == u'ㅎ' && IsAmong(u"긍능", h)) || (j == u'ㅊ' && IsAmong(u"긋늣", h));
    // The pairs that look alike favour the letter: against a syllable at 100 it wins up to 114. If
    // the syllable was preferred, no candidates are given.
    if (is_decided_ || (is_alike && 20 * jd < 23 * hd)) return prefers_syllable_ ? nothing : Answer(letter_);
    // Even a preferred syllable can be too far: against a letter at 60, 112 is answered and 113
    // gives no candidates.
    if (prefers_syllable_) return letter_.empty() || 120 * jd > 64 * hd ? Answer(syllable_) : nothing;
    // Without a preference the letter has to be clearly nearer: against a syllable at 100, 82 wins
    // and 83 doesn't.
    bool is_letter = 609 * jd < 500 * hd;
    if ((j == u'ㅄ' && h == u'바') || (j == u'ㄳ' && h == u'가')) is_letter = is_letter && s_.Drop(last_stroke()) > 4;
    if (j == u'ㅁ' && h == u'너' && s_.strokes() > 1) {
      is_letter = is_letter && s_.FrameStart(1).y <= s_.FrameStart(0).y + 10;
    }
    return Answer(is_letter ? letter_ : syllable_);
  }

  const Span& s_;
  const int w_, h_, size_;
  List syllable_, letter_;  // syllables and letters
  // Together with is_decided_ this means that neither reading is answered.
  bool prefers_syllable_ = false;
  bool is_decided_ = false;  // the other reading isn't compared any more
};

}  // namespace

// start_ has to be set before strokes_, which is counted from it. Ink strokes are found from
// start_ on, while those in compact count from 0 within the span.
Span::Span(const tagKAVINK& ink, const tagKAVINKC& compact, const tagMATRIXLST& word, int first, int last, int size)
    : ink_(ink),
      compact_(compact),
      word_(word),
      first_(first),
      last_(last),
      size_(size),
      start_(word.udForm.Boundary(first)),
      strokes_(word.udForm.Boundary(last + 1) - start_),
      box_(GetBoundRect(word.udForm, first, last)) {}

tagKAVRECT Span::PartBox(int stroke, int from, int to, int parts) const {
  const int start = ink_.unStrokeEnd[start_ + stroke];
  const int points = ink_.unStrokeEnd[start_ + stroke + 1] - start;
  tagKAVRECT box;
  // At least one point.
  const int first = start + std::min(points * from / parts, points - 1);
  // The end is exclusive. Of three points, the last quarter is index 2 alone and the first quarter
  // index 0 alone.
  PREP_GetBoundingRectangle(ink_.udPoints, first, std::max(start + points * to / parts, first + 1), box);
  return box;
}

tagKAVRECT Span::FrameBox(int stroke) const {
  tagKAVRECT box;
  PREP_GetBoundingRectangle(compact_.udPoints, compact_.unStrokeEnd[stroke], compact_.unStrokeEnd[stroke + 1], box);
  return box;
}

const tagCANDINFO* Span::BlockReading(int block) const {
  const tagKAVRESULT* result = word_.Result(block, block);
  return result == nullptr || result->nCand == 0 ? nullptr : &result->udCandList[0];
}

bool Span::StartsDownOnTheLeft() const {
  const tagKAVPOINT* start = &Start(0);
  const tagKAVPOINT* end = &End(0) + 1;
  int lowest = start->y;
  const tagKAVPOINT* p = start + 1;
  for (; p < end && p->x < box_.nLeft + width() / 2; ++p) lowest = std::max<int>(lowest, p->y);
  // Of 20 points at least 5 have to come before the stroke reaches the middle, and the lowest of
  // them must lie more than 26/56 of the height below the top.
  return 5 * (p - start) > end - start && 56 * (lowest - box_.nTop) > 26 * height();
}

bool Span::HasConsonantShape(char16_t code, char16_t second) const {
  const int last = strokes_ - 1;
  switch (code) {
    case u'ㅈ':
      // With ㅏ as runner-up, only the last stroke's fall counts. Otherwise ㅈ is refused only in
      // two strokes, with a narrow first and a flat second one.
      if (second == u'ㅏ') return Drop(last) > 5;
      return second == 0 || strokes_ != 2 || 2 * StrokeBox(0).Width() >= width() ||
             4 * StrokeBox(1).Height() >= height();
    case u'ㄲ': {
      const tagKAVRECT a = FrameBox(0);
      const tagKAVRECT b = FrameBox(last);
      if (b.Height() >= 3 * b.Width()) return false;
      return strokes_ != 2 ||
             (100 * a.Height() < 331 * a.Width() && 10 * (b.nLeft - a.nRight) < 3 * (b.nRight - a.nLeft) &&
              56 * FrameEnd(1).y <= 100 * FrameEnd(0).y);
    }
    case u'ㄳ': {
      const tagCANDINFO* block = blocks() == 2 ? BlockReading(first_) : nullptr;
      // An unread first block doesn't speak against ㄳ; one read as something else does.
      return block == nullptr || block->unCode == u'ㄱ';
    }
    default:
      return true;
  }
}

int Span::GetRiulDistance(int distance) const {
  const int n = compact_.nPoints;
  const auto x = [this](int i) { return compact_.udPoints[i].x; };
  // A ㄹ runs back to the left in its middle. If the middle third leads right by a tenth of the way
  // from start to end or more, the distance is left alone.
  if (10 * (x(2 * n / 3) - x(n / 3)) >= x(n - 1) - x(0)) return distance;
  const tagCANDINFO* before = first_ > 0 ? BlockReading(first_ - 1) : nullptr;
  // A distance of 40 becomes 89.
  if (before == nullptr || before->unCode != u'ㄹ') return distance * 56 / 25;
  // After another ㄹ the distance is kept, unless that one is more than 5/3 as wide: for a width of
  // 60, over 100.
  return 3 * before->udRect.Width() > 5 * width() ? 5 * distance : distance;
}

tagKAVRESULT FindBestCand(const Span& span, const tagKAVRESULT& syllable, const tagKAVRESULT& letter) {
  return Choice(span, syllable, letter).Run();
}

}  // namespace umber
