/*
 * Splits a word behind its last ASCII character: the part in front becomes a noun stem, and the
 * Hangul behind it is read as a suffix, a particle, a copula with its ending or, failing these, as
 * a word of its own. AnalyseMixedWord tries these in that order and stops at the first that fits.
 * In the last case AnalyseHangul fills the word, and its records are then rewritten in place to
 * carry the prefix. The word must come in without analyses, since some steps write to analyses[0].
 */
#include "wesra/mixedword.h"

#include "wesra/lexicon.h"
#include "wesra/sentence.h"
#include "wesra/stems.h"
#include "wesra/tail.h"

namespace kavrin::wesra {
namespace {

constexpr size_t kLongestStem = 50;
// In bytes: a tail of eleven syllables takes 22 and passes, one of twelve takes 24 and doesn't.
constexpr size_t kLongestTail = 23;

// Suffixes that stand directly behind Latin letters and digits.
int DirectSuffix(std::string_view syllable) {
  for (const std::u16string_view suffix : {u"뿐", u"들", u"등", u"씩", u"쯤", u"측"}) {
    if (Equals(syllable, suffix)) return NounSuffixIndex(Johab(suffix[0]));
  }
  return 0;
}

// Behind the last ASCII character.
size_t TailAt(std::string_view text) {
  size_t tail = 0;
  // A negative byte opens a two-byte syllable. Its second byte is stepped over because it can look
  // like ASCII in Johab. For PC를 the result is 2.
  for (size_t at = 0; at < text.size(); at += text[at] < 0 ? 2 : 1) {
    if (text[at] >= 0) tail = at + 1;
  }
  return tail;
}

// Null when work->Add gives no record, so callers must check before they set more fields.
KWord* AddNoun(std::string_view stem, Pattern pattern, char subtag, std::string_view text, ZelmWord* word, Work* work) {
  KWord* added = work->Add(word, text);
  if (added == nullptr) return nullptr;
  added->pattern = pattern;
  added->tag = 'N';
  added->subtag = subtag;
  added->dicinfo = kKnownWithoutCode;
  added->stem.Assign(stem);
  return added;
}

void AddCopula(std::string_view stem, std::string_view ending, std::string_view text, ZelmWord* word, Work* work) {
  if (KWord* added = AddNoun(stem, kNounEnding, '$', text, word, work)) {
    added->vsfx = 1;
    added->eomi.Assign(ending);
  }
}

void AddParticle(std::string_view stem, std::string_view particle, std::string_view text, ZelmWord* word, Work* work) {
  if (KWord* added = AddNoun(stem, kNounParticle, '$', text, word, work)) {
    added->josa.Assign(particle);
    added->josatype = static_cast<uint8_t>(ParticleType(First(particle)));
  }
}

void AnalyseParticleTail(std::string_view text, size_t at, ZelmWord* word, Work* work) {
  const std::string_view stem = text.substr(0, at);
  const std::string_view tail = text.substr(at);
  const std::string_view rest = tail.substr(2);
  if (First(tail) == Johab(u'이') && IsEnding(rest) && AgreesWithCopula(rest)) {
    AddCopula(stem, rest, text, word, work);
  } else if (!IsOneOf(First(tail), u"을은는") && IsEnding(tail)) {
    AddCopula(stem, tail, text, word, work);
    // The copula was added first to an empty word, so its record is at 0.
    word->analyses[0].joemtype = 15;
  }
  AddParticle(stem, tail, text, word, work);
  if (Equals(tail, u"도") || Equals(tail, u"만")) {
    AddNoun(text, kNoun, '*', text, word, work);
  } else if (First(tail) == Johab(u'만') && !rest.empty() && First(rest) != Johab(u'큼')) {
    // 만 may also be the unit of a number: 3만을 gets the stem 3 with 만을, then the stem 3만 with 을. 만큼
    // is not split this way.
    AddParticle(text.substr(0, at + 2), rest, text, word, work);
  }
}

// Gives a stem that was found in the tail the characters in front of it.
void PutInFront(std::string_view prefix, KWord* analysis) {
  // A copy, because Assign overwrites the old stem before it can be appended.
  const FixedString<kMaxWord> stem(analysis->stem);
  analysis->stem.Assign(prefix);
  analysis->stem.Append(stem);
  analysis->subtag = '*';
}

// The tail's analyses become those of the whole word.
void RewriteTail(std::string_view prefix, ZelmWord* word) {
  for (int i = 0; i < word->count; ++i) {
    KWord& a = word->analyses[i];
    // The entry was found for the tail and not for the whole word, so its code is given up and
    // only the fact that it is known remains.
    if (a.dicinfo != 0) a.dicinfo = a.tag == 'Z' ? 0 : kKnownWithoutCode;
    // The tail by itself was read as a particle (j) or an ending (e). Its text moves from the stem
    // to josa or eomi, which frees the stem for the prefix.
    if (a.pattern == kSymbol && (a.tag == 'j' || a.tag == 'e')) {
      const FixedString<kMaxWord> tail(a.stem);
      if (a.tag == 'j') {
        a.pattern = kNounParticle;
        a.josa.Assign(tail);
      } else {
        a.pattern = kNounEnding;
        a.eomi.Assign(tail);
        a.vsfx = 1;
        a.joemtype = 15;
      }
      a.tag = 'N';
      a.subtag = '$';
      a.stem.Assign(prefix);
    } else if (a.pattern == kSymbol) {
      --word->count;
    } else if (const int suffix = a.tag == 'V' ? VerbSuffixIndex(a.stem) : 0; suffix != 0) {
      // The stem found in the tail is itself a verb suffix, so it is kept as an index and the
      // prefix alone becomes the stem.
      a.vsfx = static_cast<uint8_t>(suffix);
      a.pattern = a.pattern == kVerbParticle ? kNounEndingParticle : kNounEnding;
      a.tag = 'N';
      a.subtag = '*';
      a.stem.Assign(prefix);
    } else if (const int noun_suffix = a.tag == 'N' ? DirectSuffix(a.stem) : 0; noun_suffix != 0) {
      a.nsfx = static_cast<uint8_t>(noun_suffix);
      a.stem.Assign(prefix);
    } else {
      PutInFront(prefix, &a);
    }
  }
  // Only the patterns are compared: of two bare nouns at the end the later one goes, even if their
  // stems differ.
  if (word->count >= 2 && word->analyses[word->count - 1].pattern == kNoun &&
      word->analyses[word->count - 2].pattern == kNoun) {
    --word->count;
  }
}

}  // namespace

void AnalyseAsciiWord(std::string_view text, ZelmWord* word, Work* work) {
  KWord* added = AddNoun(text, kNoun, '$', text, word, work);
  if (added == nullptr || text.size() <= kMaxWord) return;
  // The stem shrinks to at most 50 bytes and three dots. The record stays in the word although an
  // error is reported.
  added->stem.Assign(WholeCharacters(text, kLongestStem));
  added->stem.Append("...");
  added->dicinfo = 0;
  work->options.Fail(kWordTooLong, text);
}

void AnalyseMixedWord(std::string_view text, ZelmWord* word, Work* work) {
  const size_t at = TailAt(text);
  const std::string_view prefix = text.substr(0, at);
  const std::string_view tail = text.substr(at);
  if (text.size() > kMaxWord || tail.size() > kLongestTail) {
    AnalyseAsciiWord(text, word, work);
    // Only the tail was too long here, so the stem is the full text, marked as unknown.
    if (text.size() <= kMaxWord) {
      word->analyses[0].subtag = '*';
      word->analyses[0].dicinfo = 0;
    }
    return;
  }
  if (const int suffix = DirectSuffix(tail); suffix != 0) {
    if (KWord* added = AddNoun(prefix, kNoun, '@', text, word, work)) added->nsfx = static_cast<uint8_t>(suffix);
    return;
  }
  if (IsParticle(tail)) {
    AnalyseParticleTail(text, at, word, work);
    return;
  }
  if (First(tail) == Johab(u'이') && IsEnding(tail.substr(2)) && AgreesWithCopula(tail.substr(2))) {
    AddCopula(prefix, tail.substr(2), text, word, work);
    return;
  }
  const bool analysed = AnalyseHangul(tail, word, work) == kAnalysed;
  // Six bytes are three syllables. Such a noun skips RewriteTail and simply gets the prefix in the
  // loop below, as do the records of a tail that AnalyseHangul did not report as kAnalysed.
  const bool bare_noun = tail.size() == 6 && word->count > 0 && word->analyses[0].pattern == kNoun;
  if (analysed && !bare_noun) {
    RewriteTail(prefix, word);
    return;
  }
  for (int i = 0; i < word->count; ++i) {
    KWord& a = word->analyses[i];
    if (Equals(a.stem, u"쯤")) {
      a.stem.Assign(prefix);
      a.nsfx = static_cast<uint8_t>(NounSuffixIndex(Johab(u'쯤')));
      a.subtag = '*';
    } else {
      PutInFront(prefix, &a);
    }
  }
}

}  // namespace kavrin::wesra
