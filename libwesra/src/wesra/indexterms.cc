/*
 * Turns a sentence into typed index terms. The sentence is spaced if the options ask for it and
 * analysed with Johab output; then a Collector goes through the words in order, and for each word
 * through its analyses from the best rank down. An analysis gets a type letter, passes the stop
 * word, exclusion and query filters, may lose a mark or an ending, and is stored in KS C 5601
 * unless the word has the same term already. The terms point into work->out, so they hold only as
 * long as that analysis does.
 */
#include "wesra/indexterms.h"

#include <algorithm>

#include "wesra/lexicon.h"
#include "wesra/scoring.h"
#include "wesra/sentence.h"
#include "wesra/spacing.h"
#include "wesra/tokenizer.h"

namespace kavrin::wesra {
namespace {

bool IsLetter(Syllable s) { return (s >= 'a' && s <= 'z') || (s >= 'A' && s <= 'Z'); }
bool IsDigit(Syllable s) { return s >= '0' && s <= '9'; }
// Counts on char being signed, so that bytes from 0x80 up are negative.
bool HasWide(std::string_view text) {
  return std::any_of(text.begin(), text.end(), [](char c) { return c < 0; });
}
// The syllable at a place counted from the end; 0 in shorter texts.
Syllable FromEnd(std::string_view text, size_t back) {
  // Place 1 is the last syllable.
  return text.size() < 2 * back ? Syllable{0} : SyllableAt(text, text.size() - 2 * back);
}
bool EndsWithOneOf(std::string_view text, std::initializer_list<std::u16string_view> endings) {
  return std::any_of(endings.begin(), endings.end(), [text](auto ending) { return EndsWith(text, ending); });
}
bool ContainsFrom(std::string_view text, size_t at, std::initializer_list<std::u16string_view> parts) {
  // Steps by whole syllables, so a part can't match across the halves of two of them; the text
  // must be of two-byte characters throughout.
  for (; at < text.size(); at += 2) {
    if (std::any_of(parts.begin(), parts.end(), [&](auto part) { return StartsWith(text.substr(at), part); }))
      return true;
  }
  return false;
}

// Of KS C 5601.
bool IsSymbolOrHanja(std::string_view text) {
  const auto lead = static_cast<uint8_t>(text[0]);
  // Lead bytes 0xB0 to 0xC8 are the Hangul syllables; what lies around them from 0xA1 on is
  // symbols or Hanja.
  return lead >= 0xA1 && (lead < 0xB0 || lead > 0xC8) && static_cast<uint8_t>(text[1]) >= 0xA1;
}

char TypeOfMixedStem(std::string_view stem) {
  const Syllable first = First(stem);
  // The first character decides: 12 and 3D are both #, while 12월 is %.
  if (IsDigit(first)) return HasWide(stem) ? '%' : '#';
  const size_t letters = std::find_if_not(stem.begin(), stem.end(), [](char c) { return IsLetter(c); }) - stem.begin();
  if (letters == stem.size()) return 'A';
  // Letters followed by a wide character give *, as in PC방; followed by anything else they give @,
  // as in MP3.
  if (letters > 0) return stem[letters] < 0 ? '*' : '@';
  if (IsWide(first)) return stem.size() >= 5 && stem[2] < 0 ? '*' : '@';
  return std::all_of(stem.begin(), stem.end(), IsPunctuation) ? '`' : '@';
}

char TypeOf(const KWord& a, const ZelmWord& word) {
  switch (a.tag) {
    case 'q':
      return '.';
    case 'Q':
      return '`';
    case 'V':
      return a.pattern == kVerbParticle || a.pattern == kVerbAuxiliaryParticle ? 'v' : 'V';
    case 'N':
      break;
    default:
      // A word may be an adverb by its tag or by a letter of its dictionary code; the first of the
      // three tests that fits wins.
      if (a.tag == 'B' || HasLetter(a.dicinfo, 'B')) return 'a';
      if (a.tag == 'D' || HasLetter(a.dicinfo, 'D')) return 'd';
      if (a.tag == 'L' || HasLetter(a.dicinfo, 'L')) return 'i';
      return a.tag == 'Z' ? 'W' : 'X';
  }
  const std::string_view stem = a.stem;
  if (!IsHangul(First(stem)) || a.subtag == '@' || a.subtag == '$' || a.subtag == '*') return TypeOfMixedStem(stem);
  if (stem.size() == 2) return '1';
  if (a.subtag == 'C') return 'C';
  // The scores are tested before the long and unknown stems, so a guessed noun stays 2 (90 to 179)
  // or 3 (180 and more) even without a dictionary code.
  if (a.score > 179) return '3';
  if (a.score > 89) return '2';
  // A full stop right behind ten syllables marks the stem as L, for which Collect takes the whole
  // word instead.
  if (stem.size() > 20 && stem[20] == '.') return 'L';
  return a.dicinfo == 0 || a.dicinfo == kKnownWithoutCode || word.status == kFailedWord ? 'K' : 'N';
}

// Stems that are rather the beginning of a verb form.
bool IsWronglyCut(const KWord& a) {
  const std::string_view stem = a.stem;
  // Three syllables or fewer are not judged, since short nouns may well contain these parts.
  if (stem.size() <= 6) return false;
  return EndsWithOneOf(stem, {u"달라", u"하게하", u"하려하", u"어야하", u"져야하", u"되지못", u"라할지", u"다시피",
                              u"해봄직", u"습니다", u"기도하", u"지어져"}) ||
         ContainsFrom(stem, 4, {u"으로", u"스럽", u"시키", u"시켜", u"까지", u"없"}) ||
         ContainsFrom(stem, 2, {u"면된"}) ||
         (a.vsfx == 1 && (EndsWithOneOf(stem, {u"로서", u"워서", u"어서", u"아서"}) ||
                          (EndsWith(stem, u"해가지") && StartsWith(a.eomi, u"고")) ||
                          (EndsWith(stem, u"아") && StartsWith(a.eomi, u"래"))));
}
// Long stems with the beginning of an ending, which can be taken off.
bool HasEndingLeft(const KWord& a) {
  // The endings listed here have two syllables each, because Collect takes off four bytes without
  // looking which one it was.
  return a.stem.size() > 6 &&
         (EndsWithOneOf(a.stem, {u"여서", u"이랄"}) || (a.vsfx == 11 && EndsWith(a.stem, u"하기")));
}
// A long stem in front of a noun with the copula and one of these is rather a verb: 지, 게 ...
bool HasRareEnding(const KWord& a) {
  return a.pattern == kNounEnding && a.eomi.size() == 2 && IsOneOf(First(a.eomi), u"지게기군건곤");
}

// Guessed nouns that look like the end of a verb form.
bool IsUnlikelyNoun(const ZelmWord& word, const KWord* next, bool first_word) {
  const KWord* noun = nullptr;
  // Only the two best ranks are searched, and the first noun among them is judged.
  for (int place = 0; place < std::min(word.rankcount, 2) && noun == nullptr; ++place) {
    const KWord& a = word.analyses[word.rank[place]];
    if (a.tag == 'N') noun = &a;
  }
  if (noun == nullptr || noun->stem.size() < 4 || !IsAllWide(noun->stem)) return false;
  const std::string_view stem = noun->stem;
  for (size_t at = 0; at < stem.size(); at += 2) {
    const Syllable s = SyllableAt(stem, at);
    const Syllable before = at < 2 ? Syllable{0} : SyllableAt(stem, at - 2);
    if (Final(s) == FinalOf(u'ㅆ') || IsOneOf(s, u"것는같를끝및싶않싫놓몇")) return true;
    // From the third syllable on, so that at least one stands in front of 에 or 기: 학교에대 is caught,
    // 에대 at the beginning is not.
    if (at >= 4 &&
        ((before == Johab(u'에') && IsOneOf(s, u"대관비의반")) || (before == Johab(u'기') && s == Johab(u'위')))) {
      return true;
    }
  }
  const Syllable last = Last(stem);
  const Syllable before = FromEnd(stem, 2);
  // A final ㄹ in front of 수, 때 and the like is a verb form written together with the next word:
  // 할수, 할때.
  const bool after_l = Final(before) == FinalOf(u'ㄹ');
  if (after_l && IsOneOf(last, u"수때까듯뻔")) return true;
  if (after_l && last == Johab(u'리') && !first_word && next != nullptr && StartsWith(next->stem, u"없")) return true;
  if (last == Johab(u'고') && (noun->josatype == 6 || noun->josatype == 7)) return true;
  if (last == Johab(u'중') && StartsWith(noun->josa, u"에")) return true;
  const int third = Final(FromEnd(stem, 3));
  // FromEnd gives 0 when there is no third syllable from the end, and the size test leaves such
  // stems out.
  if (stem.size() >= 6 &&
      (EndsWith(stem, u"운데") || (EndsWith(stem, u"경우") && (third == FinalOf(u'ㄴ') || third == FinalOf(u'ㄹ'))))) {
    return true;
  }
  switch (noun->vsfx) {
    case 1:
      // A verb of unknown stem as a noun: 쁌쁌하기이다.
      return EndsWithOneOf(stem, {u"어서", u"하기", u"되기", u"시키기", u"스럽기", u"있기", u"없기", u"같기"});
    case 2:
      if (IsOneOf(last, u"뻔다") || (IsOneOf(last, u"려라") && !HasFinal(before)) ||
          (last == Johab(u'고') && IsOneOf(before, u"자다려라")) ||
          (before == Johab(u'기') && IsOneOf(last, u"도는만")) || EndsWith(stem, u"도록")) {
        return true;
      }
      [[fallthrough]];
    case 3:
      return (before == Johab(u'까') && IsOneOf(last, u"게야지")) || EndsWithOneOf(stem, {u"야만", u"음직"});
    case 11:
      return before == Johab(u'까') && IsOneOf(last, u"야지");
    default:
      return false;
  }
}

class Collector {
 public:
  Collector(bool by_type, std::span<IndexTerm> out, const Work& work)
      : out_(out), by_type_(by_type), options_(work.options), sentence_(work.out) {}

  size_t Run() {
    for (int i = 0; i < sentence_.count; ++i) Collect(i);
    return count_;
  }

 private:
  void Collect(int i) {
    const ZelmWord& word = sentence_.words[i];
    // Terms from here on belong to this word; Add looks for equal ones only among them.
    first_ = count_;
    // The stems are Johab, so the word is brought to Johab, too, before its length and syllables
    // are compared with theirs.
    FixedString<kMaxWord> text(word.text);
    if (options_.input_code == kKscCode) KscToJohab(&text);
    as_written_ = options_.input_code == kKscCode && options_.symbols != 0 && IsSymbolOrHanja(word.text);
    if (options_.query == kWholeWords) {
      if (!std::all_of(text.data(), text.data() + text.size(), IsPunctuation)) {
        Add(i, IsAllWide(text) ? 'C' : '*', text, nullptr);
      }
      return;
    }
    // Without a ranked analysis there is no best one to read below.
    if (word.rankcount == 0) return;
    const KWord& best = *word.best();
    if (as_written_) Add(i, '`', text.view().substr(0, best.stem.size()), &best);
    if (word.analyses[0].tag == 'q') return;
    // True when the best reading cuts something off the word and the second one doesn't keep it
    // whole either.
    const bool differs = best.pattern != kNoun && best.stem.size() < text.size() &&
                         (word.rankcount < 2 || word.analyses[word.rank[1]].stem.size() != text.size());
    if (options_.add_word_itself == 1 || (options_.add_word_itself == 2 && differs)) {
      if (as_written_ && count_ > first_ && best.stem.size() >= text.size()) {
        out_[first_].type = 'I';
      } else {
        Add(i, 'I', text, nullptr);
      }
    }
    if (options_.use_stop_words != 0 && word.status != kAnalysed) {
      const KWord* next = i + 1 < sentence_.count ? sentence_.words[i + 1].best() : nullptr;
      // Ends the word for good, but a term for its symbols or for the word itself has been stored
      // by now and stays.
      if (IsUnlikelyNoun(word, next, i == 0)) return;
    }

    const bool exclude = options_.exclude_some_nouns != 0 || options_.exclude_most_nouns != 0;
    for (int place = 0; place < (exclude ? 1 : word.rankcount); ++place) {
      const KWord& a = word.analyses[word.rank[place]];
      // Stems without a dictionary code count only in a failed word.
      if (word.status != kFailedWord && a.dicinfo == 0) continue;
      // Returns instead of going on: one wrongly cut reading discards the lower ranks as well.
      if (options_.use_stop_words != 0 && (IsWronglyCut(a) || (a.stem.size() > 6 && RareEndingFollows(word, place)))) {
        return;
      }
      char type = TypeOf(a, word);
      if ((type == '1' || type == 'N') && IsExcluded(i, a)) continue;
      // With an exclusion option only the best rank is looked at, so passing it over would leave
      // the word without a term.
      if (options_.query != 0 && !exclude && IsPassedOver(word, place, type)) continue;
      std::string_view stem = type == 'L' ? text.view() : a.stem.view();
      if (options_.use_stop_words != 0 && type != 'L' && HasEndingLeft(a)) stem.remove_suffix(4);
      // The day of 3월12일 and the like.
      if (type == '%' && stem.size() > 2 &&
          ((!IsWide(Last(stem)) && StartsWith(text.view().substr(std::min(stem.size(), text.size())), u"일")) ||
           Last(stem) == Johab(u'까'))) {
        continue;
      }
      // "(주)회사" and the like
      if (type == '@' && stem.size() > 1 && IsPunctuation(stem[0]) && stem[1] < 0) {
        // Takes off one mark only: "(회사" becomes 회사 with type K, while "(주)회사" becomes "주)회사" and
        // stays @.
        stem.remove_prefix(1);
        if (IsAllWide(stem)) type = 'K';
      }
      // Johab text has its marks in its words: 한글"은
      if (type == '*' && stem.size() <= 6 && Last(stem) < 0x80 && IsPunctuation(stem.back()) &&
          IsWide(Last(stem.substr(0, stem.size() - 1)))) {
        stem.remove_suffix(1);
      }
      // Set only now, since the steps above still need the type that TypeOf found.
      if (as_written_) type = '`';
      Add(i, type, stem, &a);
      if (options_.query != 0) return;
    }
  }

  // A query takes one stem of a word: the longer of two, and a guess only when there is nothing else.
  static bool IsPassedOver(const ZelmWord& word, int place, char type) {
    if (place + 1 >= word.rankcount) return false;
    const KWord& a = word.analyses[word.rank[place]];
    const KWord& next = word.analyses[word.rank[place + 1]];
    // Collect would skip such a next analysis, so the present one must be kept.
    if (word.status != kFailedWord && next.dicinfo == 0) return false;
    return next.stem.size() > a.stem.size() || (place == 0 && (type == 'L' || a.tag == 'Z'));
  }

  static bool RareEndingFollows(const ZelmWord& word, int place) {
    return std::any_of(word.rank + place + 1, word.rank + word.rankcount,
                       [&word](uint8_t analysis) { return HasRareEnding(word.analyses[analysis]); });
  }

  bool IsExcluded(int i, const KWord& a) const {
    const auto is_noun = [this](int at) {
      const KWord* best = at >= 0 && at < sentence_.count ? sentence_.words[at].best() : nullptr;
      return best != nullptr && best->tag == 'N';
    };
    // Neighbours are judged by their best analysis, and places outside the sentence are no nouns;
    // the single word of a sentence is therefore alone.
    const bool alone = !is_noun(i - 1) && !is_noun(i + 1);
    switch (options_.exclude_some_nouns) {
      case 0:
        return options_.exclude_most_nouns != 0 && alone;
      case 1:
        return a.nsfx != 0 || a.vsfx != 0;
      case 2:
        return alone;
      case 3:
        // Sizes are bytes: below 5 means at most two syllables, below 7 at most three.
        return a.stem.size() < 5;
      case 4:
        return a.stem.size() < 7;
      case 5:
        return a.stem.size() < 5 || alone;
      case 6:
        return a.stem.size() < 7 || alone;
      default:
        return true;
    }
  }

  void Add(int word, char type, std::string_view johab, const KWord* analysis) {
    // When `out` is full, further terms are dropped without notice.
    if (count_ == out_.size() || johab.empty()) return;
    IndexTerm& term = out_[count_];
    term = {word, type, johab, analysis};
    if (as_written_) {
      // The original bytes are taken by length, which works because a syllable has two bytes in
      // both codes.
      term.text.Assign(sentence_.words[word].text.view().substr(0, johab.size()));
    } else {
      JohabToKsc(&term.text);
    }
    const auto is_same = [&](const IndexTerm& other) {
      return other.text.view() == term.text.view() && (!by_type_ || other.type == term.type);
    };
    // The term is in its slot already; only counting it makes it valid, and an equal one is
    // overwritten by the next.
    if (std::none_of(out_.begin() + first_, out_.begin() + count_, is_same)) ++count_;
  }

  std::span<IndexTerm> out_;
  bool by_type_;
  const Options& options_;
  const ZelmOut& sentence_;
  size_t count_ = 0;
  size_t first_ = 0;         // term of the current word
  bool as_written_ = false;  // the current word begins with a symbol or Hanja, which stay as they are
};

}  // namespace

size_t CollectIndexTerms(std::string_view sentence, bool by_type, std::span<IndexTerm> out, Work* work) {
  FixedString<kMaxSentence> spaced(sentence);
  if (work->options.auto_spacing != 0 && work->options.input_code == kKscCode) {
    const FixedString<kMaxSentence> text(sentence);
    AdjustSpacing(text, work->options.auto_spacing, &spaced, work);
  }
  // The Collector compares stems with Johab syllables, so the analysis must answer in Johab. The
  // caller's own setting is put back right afterwards.
  const uint8_t output_code = work->options.output_code;
  work->options.output_code = kJohabCode;
  AnalyseSentence(spaced, work);
  work->options.output_code = output_code;
  return Collector(by_type, out, *work).Run();
}

}  // namespace kavrin::wesra
