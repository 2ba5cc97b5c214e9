/*
 * Looks up the stems of a word's analyses in the lexicon and splits those that are not there or
 * allow a further reading. ConfirmStems hands each analysis to a Tester, which goes by its tag:
 * nouns and single words to IsNoun, verbs to IsVerb. The two can reach each other, since a verb
 * may be a noun with a suffix and a noun may be a verb with 음 or 기. Readings are changed in place
 * and alternatives are appended to the same word while pointers to earlier analyses stay in use,
 * so adding one must not move the others.
 */
#include "wesra/stems.h"

#include <algorithm>
#include <initializer_list>
#include <utility>

#include "wesra/endings.h"
#include "wesra/lexicon.h"

// A stem that the lexicon doesn't have is taken apart: 공부하 is 공부 with the suffix 하, 먹어보 is 먹 with the
// auxiliary verb 보, 사람들 is 사람 with the suffix 들. What is cut goes into the fields of the analysis; where the
// whole stem is a word too, that reading stays as a copy.
namespace kavrin::wesra {
namespace {

using Stem = FixedString<kMaxWord>;

// Counts two-byte characters from the end, 1 being the last, and gives 0 when the text is too
// short: in 학교에서, 2 is 에 and 5 is 0.
Syllable FromEnd(std::string_view text, size_t back) {
  return text.size() < 2 * back ? Syllable{0} : SyllableAt(text, text.size() - 2 * back);
}
// Cuts at most what is there, so a short text becomes empty. The result is a view into text, which
// has to outlive it.
std::string_view Without(std::string_view text, size_t syllables) {
  return text.substr(0, text.size() - std::min(text.size(), 2 * syllables));
}
std::string_view Tail(std::string_view text, size_t syllables) { return text.substr(Without(text, syllables).size()); }
bool IsVowelFused(int form) { return form >= 4 && form <= 12; }

// The pattern behind a change; others stay.
uint8_t Change(uint8_t pattern, std::initializer_list<std::pair<Pattern, Pattern>> changes) {
  for (const auto& [from, to] : changes) {
    if (pattern == from) return to;
  }
  return pattern;
}
// Patterns outside the list, among them those that already have an auxiliary, come back as they
// are.
uint8_t WithAuxiliary(uint8_t pattern) {
  return Change(pattern, {{kNounEnding, kVerbAuxiliary},
                          {kVerb, kVerbAuxiliary},
                          {kNounEndingParticle, kVerbAuxiliaryParticle},
                          {kVerbParticle, kVerbAuxiliaryParticle}});
}
uint8_t VerbToNoun(uint8_t pattern) {
  return Change(pattern, {{kVerb, kNounEnding}, {kVerbParticle, kNounEndingParticle}});
}
uint8_t NounToVerb(uint8_t pattern) { return Change(pattern, {{kNoun, kVerb}, {kNounParticle, kVerbParticle}}); }

// The code when the lexicon's stem can have been found in this way, else 0.
uint8_t MatchClass(int type, bool prefinal, uint8_t code) {
  const std::string_view letters = CodeLetters(code);
  // Indexed by the type itself, so the order has to follow the values from kD to kH.
  constexpr char kMarks[] = {0, 'd', 'b', 'l', 'r', 's', 'u', 'h'};
  const auto is_kind = [](char c) { return c >= 'A' && c <= 'Z'; };
  bool fits = true;
  if (type >= kD && type <= kH) {
    fits = letters.find(kMarks[type]) != std::string_view::npos;
  } else if (type == kRegularOnly) {
    fits = false;
    // Looks at the places 1, 3, 5 for a capital that is followed by another capital or by the end,
    // which means a kind without a mark: "T" and "TI" fit, "Tb" does not.
    for (size_t i = 1; i <= letters.size(); i += 2) fits = fits || i == letters.size() || is_kind(letters[i]);
  } else if (type == kVerbOnly && !prefinal) {
    // Refuses a code that is J or K alone or with one mark, such as "J" or "Jb". "JT" passes,
    // because a second kind stands beside it. Behind a prefinal ending neither this test nor the
    // next one applies.
    const bool adjective = letters.starts_with('J') || letters.starts_with('K');
    fits = !adjective || letters.size() > 2 || (letters.size() == 2 && is_kind(letters[1]));
  } else if (type == kAdjectiveOnly && !prefinal) {
    fits = letters.find_first_of("JIK") != std::string_view::npos;
  }
  return fits ? code : 0;
}

// Where a particle begins that can stand in front of the copula: 학교에서이다. 0 for none.
size_t ParticleBeforeCopula(std::string_view stem) {
  // The result is a byte offset: 학교에서 has 8 bytes and the particle 4, so it is 4. If the particle
  // is the whole text, no noun is left and the result is 0.
  const size_t n = stem.size();
  const Syllable before = FromEnd(stem, 2);
  size_t length = 0;
  if (EndsWith(stem, u"에서") || EndsWith(stem, u"대로") || EndsWith(stem, u"까지")) {
    length = 4;
  } else if (EndsWith(stem, u"서") && before != 0 && !HasFinal(before)) {
    length = 2;
  } else if (n >= 8 && EndsWith(stem, u"부터")) {
    const Syllable third = FromEnd(stem, 4);
    // The longest particle has to be tried first. 서울에서부터 has 12 bytes and loses 8, which leaves
    // 서울; a test for 부터 alone would leave 서울에서.
    if (EndsWith(stem, u"에서부터") || EndsWith(stem, u"으로부터")) {
      length = 8;
    } else if (EndsWith(stem, u"로부터") || (EndsWith(stem, u"서부터") && !HasFinal(third))) {
      length = 6;
    } else {
      length = 4;
    }
  }
  return length > 0 && length < n ? n - length : 0;
}

// 음 and 기 count as endings when something stands in front of them. A final ㅁ or ㄻ is enough even
// in one syllable, as in 삶.
bool IsNominal(const KWord& a) {
  const Syllable last = Last(a.stem);
  return (a.stem.size() > 2 && IsOneOf(last, u"음기")) || Final(last) == FinalOf(u'ㅁ') ||
         Final(last) == FinalOf(u'ㄻ');
}

// Works on one word. Its methods rewrite the reading they are given, often even when they fail, so
// a caller that still needs the old state has to copy it first.
class Tester {
 public:
  explicit Tester(ZelmWord* word) : word_(word) {}

  // True makes ConfirmStems mark the word as analysed. False doesn't remove the reading, and
  // copies added on the way stay in the word.
  bool Confirm(KWord* a) {
    if (a->stem.size() < 2) return false;
    if (a->tag == 'Z') return IsSingle(a);
    if (a->tag == 'N') return IsNoun(a);
    if (a->tag != 'V') return false;
    if (a->irrtype == kCopulaOnly) return IsNounWithCopula(a);
    const int found = IsVerb(a);
    // These results are enough even if dicinfo is 0 or kKnownWithoutCode. kAuxiliary2 is left out,
    // since its main verb may be a guess; it then needs a real code in dicinfo.
    const bool split = found == kCopied || found == kAuxiliary || found == kSuffix || found == kPrefixCopied;
    if (a->dicinfo == 0) return split;
    // A stem in ㄹ takes its endings without 으, 살면 and not 살으면, so this reading is dropped although
    // the lexicon has the stem.
    if (found >= 1 && a->pomi == 0 && a->vsfx == 0 && First(a->eomi) == Johab(u'으') &&
        Final(Last(a->stem)) == FinalOf(u'ㄹ')) {
      a->dicinfo = 0;
      return false;
    }
    // A verb made of a noun that itself lost a suffix counts only if at most two syllables of the
    // noun remain.
    if (a->nsfx != 0 && a->stem.size() > 4) return false;
    return a->dicinfo != kKnownWithoutCode || split;
  }

 private:
  // What IsVerb found.
  enum Found {
    // Negative, so the test for found >= 1 in Confirm passes it by, while AddNominal still takes
    // it as a success.
    kSuffix = -1,
    kNothing = 0,
    kStem = 1,
    kPrefixed = 2,
    kAuxiliary = 3,
    kAuxiliary2 = 4,
    // The whole stem was known and went into a copy; the reading itself goes on to be split.
    kCopied = 11,
    kPrefixCopied = 12
  };

  // Keeps a reading beside the one that comes.
  bool Keep(KWord* a) {
    // dicinfo and xverb are handed over separately here. The reading loses its vsfx and xverb even
    // if no copy could be made, which the result tells the caller.
    KWord* copy = word_->AddCopy(*a);
    if (copy != nullptr) {
      copy->dicinfo = a->dicinfo;
      copy->xverb = a->xverb;
    }
    a->vsfx = 0;
    a->xverb.Clear();
    return copy != nullptr;
  }

  // Tries the whole stem first, then noun with suffix, a prefix such as 못, and the auxiliaries.
  // The result tells which way succeeded; code, suffix and auxiliary are in the reading. One that
  // already has a dicinfo is not taken up again.
  int IsVerb(KWord* a) {
    if (a->dicinfo != 0) return kNothing;
    // A copy, because a->stem is cut below and the later attempts need it as it came.
    const Stem stem(a->stem);
    const uint8_t pattern = a->pattern;
    const Syllable last = Last(stem);
    int found = kNothing;
    const bool dropped = AddDroppedCopula(*a);

    if (const uint8_t code = PredicateCode(stem); code != 0) {
      a->dicinfo = MatchClass(a->irrtype, a->pomi != 0, code);
      if (a->dicinfo != 0) found = kStem;
    }
    if (a->pomi == 0 && HasFinal(last)) {
      // A stem in ㄹ makes its noun with ㄻ, 삶 and not 살음, so the lexicon's answer is withdrawn. The
      // splits below are still tried.
      if (Final(last) == FinalOf(u'ㄹ') && First(a->eomi) == Johab(u'음')) {
        a->dicinfo = 0;
        found = kNothing;
      }
      // A short ending with 소 is accepted here only with the letter J in the code. Otherwise the
      // method ends at once, without trying any split.
      if (First(a->eomi) == Johab(u'소') && a->eomi.size() <= 4 && !HasLetter(a->dicinfo, 'J')) {
        a->dicinfo = 0;
        return kNothing;
      }
    }
    // One syllable can't be taken apart any further.
    if (stem.size() == 2) return found;
    // 자랑스런 is short for 자랑스러운, so 자랑스러 with ㄴ is looked up as 자랑스럽. If the lexicon lacks it, the
    // changed stem stays in the reading, and SuffixLength can find 스럽 at its end.
    if (EndsWith(stem, u"스러") && Equals(a->eomi, u"ㄴ")) {
      SetLast(&a->stem, Johab(u'럽'));
      a->dicinfo = PredicateCode(a->stem);
      if (a->dicinfo != 0) return kStem;
    }

    bool noun_with_suffix = false;
    bool suffix_tried = false;
    if (const size_t length = SuffixLength(*a); length != 0 && a->vsfx == 0) {
      // CutVerbSuffix overwrites the reading, so a known whole stem has to be saved before.
      if (found != kNothing && Keep(a)) found = kCopied;
      noun_with_suffix = CutVerbSuffix(a, length);
      suffix_tried = true;
    }
    // For 못먹 the lexicon is asked for 먹. The stem keeps its prefix and is restored with pattern
    // and tag, since a failed suffix cut may have changed them; only the code comes from the rest.
    if (found == kNothing && a->dicinfo == 0 && IsOneOf(First(stem), u"못안되")) {
      const uint8_t code = MatchClass(a->irrtype, a->pomi != 0, PredicateCode(stem.view().substr(2)));
      if (code != 0) {
        a->stem = stem.view();
        a->pattern = pattern;
        a->tag = 'V';
        a->vsfx = 0;
        a->dicinfo = code;
        a->origin = kVerbPrefix;
        found = kPrefixed;
      }
    }

    // The other ways to split begin with the stem as it came. They replace a reading only when they succeed.
    KWord whole = *a;
    whole.stem = stem.view();
    whole.pattern = pattern;
    whole.tag = 'V';
    whole.vsfx = 0;
    whole.dicinfo = 0;
    const auto replace = [&](const KWord& split) {
      // A reading with a code moves to a copy before the split takes its place. Without a code
      // there is nothing worth keeping.
      const bool keep = found != kNothing || noun_with_suffix;
      if (keep && a->dicinfo != 0) Keep(a);
      *a = split;
    };
    // Left out when the lexicon has the whole stem or a noun with suffix was found, as the simpler
    // reading is preferred.
    if (found != kStem && !noun_with_suffix) {
      if (KWord split = whole; CutAuxiliary(&split)) {
        replace(split);
        AddAmbiguousStem(*a);
        return kAuxiliary;
      }
    }
    // Also tried after a successful noun with suffix, because 있 and 되 are suffixes as well as
    // auxiliaries.
    if (found != kStem && a->irrtype != kLDropped) {
      if (KWord split = whole; CutAuxiliaryBehindEnding(&split)) {
        replace(split);
        // Confirm will not accept such a main verb, so the word is marked as guessed here, unless
        // another reading has already settled it.
        if (a->dicinfo == kKnownWithoutCode && word_->status != kAnalysed) word_->status = kGuessed;
        return kAuxiliary2;
      }
    }
    if (found == kNothing && !noun_with_suffix) {
      if (KWord split = whole; CutNegation(&split)) {
        *a = split;
        return kStem;
      }
    }
    if (noun_with_suffix) return found == kNothing ? kSuffix : found;
    if (found == kNothing && !dropped && !suffix_tried && last == Johab(u'있')) *a = whole;
    return found;
  }

  // ---- Suffixes that make a verb of a noun

  static size_t SuffixLength(const KWord& a) {
    const std::string_view stem = a.stem;
    const Syllable last = Last(stem);
    const Syllable before = FromEnd(stem, 2);
    if (last == Johab(u'이')) {
      // AgreesWithCopula refuses endings that begin with a bare consonant, such as ㄴ, so these are
      // let in separately.
      const bool fits = a.pomi != 0 || AgreesWithCopula(a.eomi) || Vowel(First(a.eomi)) == kNoVowel;
      return fits ? 2 : 0;
    }
    if (IsOneOf(last, u"같되없있받답")) return 2;
    if (stem.size() < 6) return 0;
    // 거절당하 has 8 bytes and loses 당하, which leaves 거절. 감당하 has 6 and loses only 하, so that 감당 stays
    // whole.
    if (last == Johab(u'하')) return stem.size() >= 8 && IsOneOf(before, u"만당") ? 4 : 2;
    return EndsWith(stem, u"스럽") || EndsWith(stem, u"시키") || EndsWith(stem, u"드리") ? 4 : 0;
  }

  bool CutVerbSuffix(KWord* a, size_t length) {
    const size_t end = a->stem.size() - length;
    const Stem suffix(a->stem.view().substr(end));
    // Measured on the text in front of the suffix and before the stem is shortened; the offset
    // stays valid afterwards because only the end is cut.
    const size_t particle = ParticleBeforeCopula(a->stem.view().substr(0, end));
    a->stem.Truncate(end);
    a->tag = 'N';
    a->vsfx = static_cast<uint8_t>(VerbSuffixIndex(suffix));
    if (particle != 0 && Equals(suffix, u"이")) {
      a->subtag = 'N';
      return CutParticleBeforeCopula(a, particle);
    }
    a->pattern = VerbToNoun(a->pattern);
    return IsNoun(a);
  }

  // Noun, particle, copula. 서 can also be part of the noun.
  bool CutParticleBeforeCopula(KWord* a, size_t at) {
    bool noun = false;
    const bool seo = a->stem.size() - at == 2;
    if (seo) {
      // 도서이다 can be 도서 or 도 with 서. The copy is made before the particle is cut and keeps 서 in the
      // noun.
      if (KWord* copy = word_->AddCopy(*a)) {
        copy->pattern = kNounEnding;
        noun = FindNoun(copy);
      }
    }
    a->josatype = seo ? 7 : 6;
    a->pattern = kNounParticleCopula;
    a->josa.Assign(a->stem.view().substr(at));
    a->stem.Truncate(at);
    const bool found = FindNoun(a);
    if (found) word_->status = kAnalysed;
    // True also when just the copy has a noun, so the reading itself may still be unknown then.
    return found || noun;
  }

  // 사과다 is 사과이다. True when an analysis says so.
  bool AddDroppedCopula(const KWord& a) {
    // 이 can be left out only behind a vowel. Readings with a prefinal ending, suffix or particle
    // are no candidates.
    if (a.pomi != 0 || a.vsfx != 0 || !a.josa.empty() || a.eomi.empty() || HasFinal(Last(a.stem))) return false;
    if (IsOneOf(First(a.eomi), u"래게") || a.irrtype != kRegular || !AgreesWithCopula(a.eomi)) return false;
    KWord* added = word_->AddCopy(a);
    if (added == nullptr) return false;
    added->tag = 'N';
    added->subtag = 'N';
    // 15 marks a copula that is not written; IsNounWithCopula sets 0 where 이 does stand in the
    // text. The 1 below is the place of 이 in kVerbSuffixes.
    added->joemtype = 15;
    added->vsfx = 1;
    bool found;
    if (const size_t at = ParticleBeforeCopula(added->stem); at != 0) {
      found = CutParticleBeforeCopula(added, at);
    } else {
      added->pattern = VerbToNoun(added->pattern);
      found = FindNoun(added);
    }
    // The added copy doesn't pass through Confirm, so the status has to be set here.
    if (found) word_->status = kAnalysed;
    return found;
  }

  // Endings that only the copula has: 사과라도, 책이라서.
  bool IsNounWithCopula(KWord* a) {
    // 아니 takes these endings itself, so no noun is looked for and the code is given directly.
    if (Equals(a->stem, u"아니")) {
      a->dicinfo = CodeOfLetters("J");
      a->joemtype = 0;
      return true;
    }
    const Syllable last = Last(a->stem);
    // Behind a final consonant 이 must be written. 책이라서 arrives with the stem 책이, which ends in a
    // vowel.
    if (HasFinal(last)) return false;
    a->joemtype = 15;
    if (last == Johab(u'이') && a->stem.size() >= 4 && HasFinal(FromEnd(a->stem, 2))) {
      Stem whole(a->stem);
      a->stem.Truncate(whole.size() - 2);
      // 책이 becomes 책 with a written 이. 호랑이 stays whole if the lexicon has it but not 호랑; then 이
      // counts as left out. If neither is known, the shorter stem is taken.
      if (NounCode(a->stem) != 0 || NounCode(whole) == 0) {
        a->joemtype = 0;
      } else {
        a->stem = whole.view();
      }
    }
    a->vsfx = 1;
    a->tag = 'N';
    a->pattern = kNounEnding;
    return FindNoun(a);
  }

  // ---- Auxiliary verbs

  // Gives a main verb in front of an auxiliary its stem back: 먹어 is 먹, 도와 돕. False when the lexicon has none.
  static bool RestoreMainStem(KWord* a) {
    Stem stem(a->stem);
    const Syllable s = Last(stem);
    const Syllable before = FromEnd(stem, 2);
    if (IsVowelFused(a->joemtype) || HasFinal(s)) return false;
    const auto try_stem = [&](std::string_view text, int type, int form) {
      const uint8_t code = MatchClass(type, false, PredicateCode(text));
      if (code == 0) return false;
      const Stem found(text);
      a->stem = found.view();
      a->dicinfo = code;
      a->irrtype = static_cast<uint8_t>(type);
      a->aotype = static_cast<uint8_t>(form);
      return true;
    };
    const auto with_last = [&](std::string_view text, Syllable last) {
      Stem changed(text);
      SetLast(&changed, last);
      return changed;
    };
    // For verbs of which the lexicon has just the noun: 공부해 becomes 공부하 through 공부. There is no
    // predicate code to store, hence kKnownWithoutCode.
    const auto known_noun = [&](std::string_view noun, std::u16string_view verb, int form) {
      if (NounCode(noun) == 0) return false;
      a->stem.Assign(noun);
      Append(&a->stem, verb);
      a->dicinfo = kKnownWithoutCode;
      a->irrtype = kRegular;
      a->aotype = static_cast<uint8_t>(form);
      return true;
    };

    if (IsOneOf(s, u"아어")) {
      const int form = s == Johab(u'아') ? 1 : 2;
      // Has to come before the general rule, which would take 아 off and ask for 모.
      if (Equals(stem, u"모아")) return try_stem(with_last(stem, Johab(u'으')), kRegular, form);
      const std::string_view rest = Without(stem, 1);
      // The regular stem wins: 걸어 gives 걸 if the lexicon has it, and 걷 is left to
      // AddAmbiguousStem. The irregular forms below serve stems such as 깨달 for 깨닫 and 지 for 짓.
      if (try_stem(rest, kRegular, form)) return true;
      if (before == Johab(u'되')) return known_noun(Without(stem, 2), u"되", form);
      if (IsDIrregular(before)) return try_stem(with_last(rest, WithFinal(before, FinalOf(u'ㄷ'))), kD, form);
      return IsSIrregular(before) && try_stem(with_last(rest, WithFinal(before, FinalOf(u'ㅅ'))), kS, form);
    }
    if (Equals(stem, u"퍼")) return try_stem(with_last(stem, Johab(u'푸')), kU, 7);
    if (IsOneOf(s, u"워와")) {
      const bool wo = s == Johab(u'워');
      // 배워 is 배우. If that fails, the syllable goes and the one before gets ㅂ: 고마워 is 고맙, 도와 is 돕.
      if (try_stem(with_last(stem, Johab(wo ? u'우' : u'오')), kRegular, wo ? 7 : 6)) return true;
      return before != 0 && try_stem(with_last(Without(stem, 1), WithFinal(before, FinalOf(u'ㅂ'))), kB, wo ? 7 : 6);
    }
    if (IsOneOf(s, u"러라")) {
      const int form = s == Johab(u'러') ? 7 : 6;
      // Three ways to read 러: 이르러 keeps 이르, 치러 becomes 치르, and 흘러 becomes 흐르, where the doubled ㄹ
      // also leaves the syllable before.
      if (before == Johab(u'르')) return try_stem(Without(stem, 1), kR, form);
      Stem changed = with_last(stem, Johab(u'르'));
      if (Final(before) != FinalOf(u'ㄹ')) return try_stem(changed, kRegularOnly, form);
      SetSyllable(&changed, changed.size() - 4, WithoutFinal(before));
      return try_stem(changed, kL, form);
    }
    if (IsOneOf(s, u"해돼")) {
      const char16_t verb = s == Johab(u'해') ? u'하' : u'되';
      const int form = s == Johab(u'해') ? 9 : 10;
      return try_stem(with_last(stem, Johab(verb)), kRegular, form) ||
             known_noun(Without(stem, 1), std::u16string_view(&verb, 1), form);
    }
    const auto with_vowel = [&](char16_t vowel) { return with_last(stem, WithVowel(s, VowelOf(vowel))); };
    if (Vowel(s) == VowelOf(u'ㅓ') || Vowel(s) == VowelOf(u'ㅏ')) {
      const bool eo = Vowel(s) == VowelOf(u'ㅓ');
      // 가 is its own stem. If the lexicon has no such verb, the vowel may have replaced ㅡ: 써 is 쓰,
      // 바빠 is 바쁘.
      return try_stem(stem, kRegular, eo ? 5 : 4) || try_stem(with_vowel(u'ㅡ'), kRegularOnly, eo ? 7 : 6);
    }
    if (Vowel(s) == VowelOf(u'ㅐ') || Vowel(s) == VowelOf(u'ㅔ')) return try_stem(stem, kRegular, 4);
    if (Vowel(s) == VowelOf(u'ㅕ')) {
      // These three have ㅕ in the stem itself; elsewhere it is ㅣ with 어, so 가려 is 가리.
      const bool whole = Equals(stem, u"펴") || Equals(stem, u"켜") || Equals(stem, u"여");
      return try_stem(whole ? stem : with_vowel(u'ㅣ'), kRegular, 8);
    }
    if (Vowel(s) == VowelOf(u'ㅝ')) return try_stem(with_vowel(u'ㅜ'), kRegular, 7);
    return Vowel(s) == VowelOf(u'ㅘ') && try_stem(with_vowel(u'ㅗ'), kRegular, 6);
  }

  // ending is an index into kAuxiliaryEndings: 0 for 어, 1 for 고, 2 for 게, 11 for 지.
  static void SetAuxiliary(KWord* a, std::string_view verb, int ending) {
    a->xverb.Assign(verb);
    a->pattern = WithAuxiliary(a->pattern);
    a->xomi = static_cast<uint8_t>(ending);
  }

  // 먹어보
  static bool CutAuxiliary(KWord* a) {
    const Stem stem(a->stem);
    size_t length = 0;
    if (stem.size() >= 4 && IsOneOf(Last(stem), u"지가보하오있대주받두놓내") &&
        !(stem.size() == 4 && StartsWith(stem, u"돼"))) {
      length = 1;
    } else if (stem.size() >= 6) {
      for (const std::u16string_view verb : {u"버리", u"드리", u"나오", u"나가", u"치우", u"빠지", u"터지", u"가지"}) {
        if (EndsWith(stem, verb)) length = 2;
      }
    }
    if (length == 0 || (stem.size() == 6 && IsVowelFused(a->joemtype))) return false;
    a->stem.Truncate(stem.size() - 2 * length);
    if (Equals(a->stem, u"나")) return false;
    // joemtype belongs to the ending behind the auxiliary, as in 먹어봤다. RestoreMainStem would
    // refuse its fused form, so it is put aside during the call and then set again.
    const uint8_t form = std::exchange(a->joemtype, uint8_t{0});
    const bool restored = RestoreMainStem(a);
    a->joemtype = form;
    if (restored) SetAuxiliary(a, Tail(stem, length), 0);
    return restored;
  }

  // The stem in front of an auxiliary verb can belong to two verbs: 걸어가 to 걸 and 걷.
  void AddAmbiguousStem(const KWord& a) {
    if (a.stem.size() != 2) return;
    const Syllable s = First(a.stem);
    // These get ㄷ: 닫, 묻, 듣, 긷, 걷. 이, 지 and 나 get ㅅ: 잇, 짓, 낫. The first reading stays, and the
    // second is added if the lexicon has that verb in the irregular class.
    const bool d = IsOneOf(s, u"달물들길걸");
    if (!d && !IsOneOf(s, u"이지나")) return;
    const Syllable other = WithFinal(s, FinalOf(d ? u'ㄷ' : u'ㅅ'));
    const uint8_t code = MatchClass(d ? kD : kS, false, PredicateCode(SyllableText(other)));
    KWord* copy = code == 0 ? nullptr : word_->AddCopy(a);
    if (copy == nullptr) return;
    SetLast(&copy->stem, other);
    copy->xverb = a.xverb;
    copy->irrtype = d ? kD : kS;
    copy->dicinfo = code;
  }

  // 먹고있, 하게되
  static bool CutAuxiliaryBehindEnding(KWord* a) {
    const Stem stem(a->stem);
    const Syllable last = Last(stem);
    const Syllable before = FromEnd(stem, 2);
    size_t length = 0;
    if (stem.size() <= 4 || last == Johab(u'에')) return false;
    // In front of these syllables 게 and 고 are not taken for an ending.
    if (before == Johab(u'게') && IsOneOf(last, u"가까오나끄")) return false;
    if (before == Johab(u'고') && IsOneOf(last, u"서자이기")) return false;
    if (IsOneOf(before, u"게고")) {
      length = 1;
    } else if (stem.size() > 6 && IsOneOf(FromEnd(stem, 3), u"게고") && before != Johab(u'기')) {
      length = 2;
    } else {
      return false;
    }
    const std::string_view auxiliary = Tail(stem, length);
    const std::string_view main = Without(stem, length + 1);
    const uint8_t code = PredicateCode(main);
    if (PredicateCode(auxiliary) == 0) return false;
    // An unknown main verb is let through if it has more than one syllable and ends in 되, 하 or 키.
    // It gets kKnownWithoutCode, from which IsVerb makes a guess.
    if (code == 0 && (main.size() <= 2 || !IsOneOf(Last(main), u"되하키"))) return false;
    a->dicinfo = code == 0 ? kKnownWithoutCode : code;
    SetAuxiliary(a, auxiliary, FromEnd(stem, length + 1) == Johab(u'게') ? 2 : 1);
    a->stem.Assign(main);
    return true;
  }

  // 먹지않, 먹지못하
  static bool CutNegation(KWord* a) {
    const Stem stem(a->stem);
    const size_t length = EndsWith(stem, u"지않") ? 1 : EndsWith(stem, u"지못하") ? 2 : 0;
    if (length == 0) return false;
    a->stem.Assign(Without(stem, length + 1));
    a->dicinfo = PredicateCode(a->stem);
    SetAuxiliary(a, Tail(stem, length), 11);
    return a->dicinfo != 0;
  }

  // ---- Nouns

  bool IsSingle(KWord* a) {
    const Stem whole(a->stem);
    const bool noun = IsNoun(a);
    const uint8_t code = ModifierCode(whole);
    if (code == 0) return noun;
    // A word can be both noun and modifier. IsNoun has used the reading by now, so the modifier
    // goes into a copy, with the stem as it was before any suffix was cut.
    KWord* modifier = noun ? word_->AddCopy(*a) : a;
    if (modifier == nullptr) return noun;
    modifier->stem = whole.view();
    modifier->tag = 'Z';
    modifier->subtag = '?';
    modifier->dicinfo = code;
    modifier->pattern = kModifier;
    modifier->nsfx = 0;
    return true;
  }

  // Goes from the whole noun to smaller parts: modifier, long suffixes, one-syllable suffixes, and
  // last a verb made into a noun. The first step that applies decides the result, even if its own
  // lookup fails.
  bool IsNoun(KWord* a) {
    a->tag = 'N';
    const bool found = FindNoun(a);
    // The name without its 이 is added beside whatever else is found, and doesn't affect the
    // result.
    if (EndsWith(a->stem, u"이") && a->stem.size() == 6 && HasFinal(FromEnd(a->stem, 2)) &&
        a->pattern == kNounParticle) {
      if (KWord* name = word_->AddCopy(*a)) {  // 길동이가
        name->stem.Truncate(4);
        name->dicinfo = kKnownWithoutCode;
        name->subtag = 'O';
        name->origin = kNameWithI;
      }
    }
    if (found) return true;
    const size_t size = a->stem.size();
    const Syllable last = Last(a->stem);
    if (a->pattern != kNoun && !(last == Johab(u'적') && size >= 6)) {
      if (const uint8_t code = ModifierCode(a->stem); code != 0) return SetModifier(code, a);
    }
    if (size >= 6) {
      size_t cut = 0;
      if (EndsWith(a->stem, u"짜리") || EndsWith(a->stem, u"끼리")) {
        // 사람들끼리 has 10 bytes; three syllables go, 사람 stays, and nsfx is 33, the place of 들끼리 in
        // kNounSuffixes.
        const bool plural = FromEnd(a->stem, 3) == Johab(u'들');
        const bool kkiri = EndsWith(a->stem, u"끼리");
        cut = plural ? 3 : 2;
        a->nsfx = kkiri ? (plural ? 33 : 32) : 34;
      } else if (EndsWith(a->stem, u"때문")) {
        cut = 2;
        a->nsfx = 39;
      }
      if (cut != 0) {
        a->stem.Truncate(size - 2 * cut);
        return FindNoun(a);
      }
    }
    if (const int strength = NounSuffixStrength(*a); strength != 0) return CutNounSuffix(a, strength);
    // The empty eomi matters: AddNominal fills it, so a noun that IsVerb cuts out of such a verb
    // does not start the same round again.
    if (a->pattern != kNoun && IsNominal(*a) && a->eomi.empty() && First(a->josa) != Johab(u'께') &&
        !(size >= 6 && FromEnd(a->stem, 2) == Johab(u'게'))) {
      return AddNominal(*a);
    }
    return false;
  }

  // Confirms just the codes that begin with B. For others the reading is still turned into a
  // modifier, but without dicinfo, and the caller gets false.
  static bool SetModifier(uint8_t code, KWord* a) {
    const std::string_view letters = CodeLetters(code);
    a->tag = 'Z';
    a->subtag = letters == "D" || letters == "DL" ? 'D' : letters.starts_with('B') ? 'B' : 'L';
    a->dicinfo = a->subtag == 'B' ? code : 0;
    return a->subtag == 'B';
  }

  // 2 for syllables that are often part of the noun, 0 for no suffix.
  static int NounSuffixStrength(const KWord& a) {
    const size_t size = a.stem.size();
    const Syllable last = Last(a.stem);
    // Behind a noun with 하 or 되, numbers 2 and 3 of the verb suffixes, only 시, 화 and 껏 are cut:
    // 현대화하.
    if (size < 4 || ((a.vsfx == 2 || a.vsfx == 3) && !IsOneOf(last, u"시화껏"))) return 0;
    if (IsOneOf(last, u"들뿐외")) return 1;
    if (IsOneOf(last, u"등랑적중")) return 2;
    if (IsOneOf(last, u"쯤측째쪽씩씩씨껏및네뒤")) return 1;
    if (size > 4 && IsOneOf(last, u"속별간내당후시경화용식형상성면")) return 2;
    return last == Johab(u'하') && First(a.josa) == Johab(u'에') ? 2 : 0;
  }

  bool CutNounSuffix(KWord* a, int strength) {
    const size_t size = a->stem.size();
    const Syllable last = Last(a->stem);
    const Syllable before = FromEnd(a->stem, 2);
    // Made before anything is cut, so the word keeps the uncut noun whatever happens below.
    KWord* whole = word_->AddCopy(*a);
    if (size >= 6 && before == Johab(u'들') && IsOneOf(last, u"간뿐중")) {
      a->nsfx = last == Johab(u'간') ? 35 : last == Johab(u'뿐') ? 31 : 40;
      a->stem.Truncate(size - 4);
      return FindNoun(a);
    }
    // 길동이네: the 이 belongs to the name's form, so both syllables go and 길동 remains.
    const bool name = size == 8 && last == Johab(u'네') && before == Johab(u'이') && HasFinal(FromEnd(a->stem, 3));
    a->nsfx = static_cast<uint8_t>(NounSuffixIndex(last));
    a->stem.Truncate(size - (name ? 4 : 2));
    if (!FindNoun(a)) return false;
    if (strength == 1) return true;
    // With a doubtful suffix the uncut noun is marked as known too. The split is confirmed only
    // for three syllables, as in 한국적; longer nouns return false although the part was found.
    if (whole != nullptr) whole->dicinfo = kKnownWithoutCode;
    return size == 6;
  }

  // 먹기를, 삶을
  bool AddNominal(const KWord& noun) {
    // The index that the copy will get. The loop below starts there and so also covers readings
    // added behind it.
    const int first = word_->count;
    KWord* a = word_->AddCopy(noun);
    if (a == nullptr) return false;
    const Syllable last = Last(a->stem);
    if (IsOneOf(last, u"음기")) {
      a->eomi.Assign(SyllableText(last));
      a->stem.Truncate(a->stem.size() - 2);
    } else {
      Append(&a->eomi, u"ㅁ");
      a->joemtype = 13;
      // 삶 becomes 살 with the ending ㅁ, 감 becomes 가.
      SetLast(&a->stem, Final(last) == FinalOf(u'ㄻ') ? WithFinal(last, FinalOf(u'ㄹ')) : WithoutFinal(last));
    }
    a->tag = 'V';
    a->subtag = '?';
    a->nsfx = 0;
    a->pattern = NounToVerb(a->pattern);
    int position = 0;
    const Stem text(noun.stem);
    IsolatePrefinalEndings(text, first, word_, &position);
    bool found = false;
    // Fixed before the loop, because IsVerb can add copies that need no second look.
    const int count = word_->count;
    for (int i = first; i < count; ++i) {
      KWord* verb = &word_->analyses[i];
      if (verb->tag != 'V') continue;
      const int result = IsVerb(verb);
      found = found || result == kSuffix || result > 0;
    }
    return found;
  }

  ZelmWord* word_;
};

}  // namespace

bool AgreesWithCopula(std::string_view ending) {
  if (Equals(ending, u"지") || Equals(ending, u"지만") || Equals(ending, u"지요")) return true;
  if (Equals(ending, u"어") || IsOneOf(First(ending), u"으아느은도는음을사읍자습단소오곤진대질")) return false;
  // An ending that begins with a bare consonant has no vowel and is refused, as is an empty one.
  return !ending.empty() && Vowel(First(ending)) != kNoVowel;
}

void ConfirmStems(ZelmWord* word) {
  Tester tester(word);
  // Taken once, so copies that the Tester adds are not tested again; the methods that add them
  // look them up themselves where needed.
  const int count = word->count;
  for (int i = 0; i < count; ++i) {
    if (tester.Confirm(&word->analyses[i])) word->status = kAnalysed;
  }
}

}  // namespace kavrin::wesra
