/*
 * Splits a word from left to right, so the longest endings are tried first, and each hit adds an
 * analysis with stem, ending, form and irregular class to the caller's word. Isolation does this
 * scan. A second pass then hands the added analyses to Prefinal, which first adds irregular
 * readings and then peels 겠, 었 and 시 off the stem from the right. 갔다 ends as the stem 가 with
 * kPast. The scan limit, the start of the verb analyses and the answered position change on the
 * way, so the order of the steps matters.
 */
#include "wesra/endings.h"

#include <algorithm>

#include "wesra/lexicon.h"

// Positions are syllables; every syllable takes two bytes. The ending is tried at each of them, and for each way in
// which it can have changed the stem's last syllable there is a rule of its own. A rule that could be wrong adds its
// reading as a copy, and the lexicon decides later.
namespace kavrin::wesra {
namespace {

constexpr int kLongestEnding = 7;
// No stem is longer than this many syllables. With more than 34 syllables the first place to try
// lies behind it, and the scan finds nothing.
constexpr int kLastSplit = 27;

// A negative position gives 0, the sign for no syllable, so the rules can look one or two
// syllables back without checking for the start of the word.
Syllable At(std::string_view text, int at) {
  return at < 0 ? Syllable{0} : SyllableAt(text, 2 * static_cast<size_t>(at));
}
int Count(std::string_view text) { return static_cast<int>(text.size() / 2); }

bool IsPositive(Syllable s) {
  return Vowel(s) == VowelOf(u'ㅏ') || Vowel(s) == VowelOf(u'ㅑ') || Vowel(s) == VowelOf(u'ㅗ');
}
bool HasFinalOf(Syllable s, std::u16string_view letters) {
  for (const char16_t letter : letters) {
    if (Final(s) == FinalOf(letter)) return true;
  }
  return false;
}
bool BeginsWith(Syllable s, std::u16string_view consonants) {
  for (const char16_t letter : consonants) {
    if (s != 0 && Initial(s) == InitialOf(letter)) return true;
  }
  return false;
}

// Whether the ending at `at` can stand behind the syllable in front of it.
bool Agrees(std::string_view text, int at) {
  const Syllable s = At(text, at - 1);
  const Syllable e = WithoutFinal(At(text, at));
  const bool vowel = !HasFinal(s);
  // 어 needs a stem without a positive vowel. Behind an open ㅡ or ㅓ it would have fused, as 크어 does
  // to 커, so it is refused there unless a ㅅ may have been lost: 저어 is 젓.
  if (e == Johab(u'어')) {
    if (Final(s) == FinalOf(u'ㅆ')) return true;
    if (IsPositive(s) || s == Johab(u'키')) return false;
    const bool weak = Vowel(s) == VowelOf(u'ㅡ') || Vowel(s) == VowelOf(u'ㅓ');
    if (weak && vowel && !IsSIrregular(s)) return false;
  }
  // The same for 아: 가아 is refused because it fuses to 가, but 나아 stands, from 낫.
  if (e == Johab(u'아')) {
    if (!IsPositive(s) || s == Johab(u'오')) return false;
    if (Vowel(s) == VowelOf(u'ㅏ') && vowel && !IsSIrregular(s)) return false;
  }
  // 으 follows a consonant, as in 먹으면. An open syllable is accepted only where ㅅ may be lost (지으면),
  // a final ㄹ only where it may be a ㄷ (들으면).
  if (e == Johab(u'으')) {
    if (vowel && !IsSIrregular(s)) return false;
    if (Final(s) == FinalOf(u'ㄹ') && !IsDIrregular(s)) return false;
  }
  // These endings need an open stem or, for ㄹ and ㅁ, one in ㄹ: 가면 and 살면 pass, 먹면 doesn't. 으 in
  // front belongs to the ending, except in 모으.
  if ((BeginsWith(e, u"ㄹㅁ") && Final(s) != FinalOf(u'ㄹ')) || e == Johab(u'오')) {
    if (s == Johab(u'으') && At(text, at - 2) != Johab(u'모')) return false;
    if (!vowel) return false;
  }
  // A final ㄴ is normally part of the ending. 간다 is refused here, and AddFusedConsonant reads it
  // as 가 and ㄴ다.
  if (Final(s) == FinalOf(u'ㄴ') && !IsOneOf(s, u"신안논문")) return false;
  return s != Johab(u'으') || (at > 1 && At(text, at - 2) == Johab(u'모'));
}

// Which verbs a regular ending goes with.
Irregular RegularClass(std::string_view text, int at) {
  // The first rule that fits decides. The class also steers the second pass:
  // IsolatePrefinalEndings passes over kCopulaOnly and kRegularOnly.
  const Syllable s = At(text, at - 1);
  const Syllable e = At(text, at);
  const Syllable f = At(text, at + 1);
  if (IsOneOf(e, u"자는") && !IsOneOf(s, u"없있되")) return kVerbOnly;
  if (IsOneOf(e, u"러세")) return kVerbOnly;
  if (e == Johab(u'라') && IsOneOf(f, u"도서야오")) return kCopulaOnly;
  if (e == Johab(u'로') && IsOneOf(f, u"고구군다되세")) return kCopulaOnly;
  if (e == Johab(u'다') && f != 0 && !IsOneOf(f, u"가니시")) return kAdjectiveOnly;
  if (e == Johab(u'지') && f == Johab(u'가')) return kAdjectiveOnly;
  const Syllable open = WithoutFinal(e);
  // An irregular stem would have changed in front of a vowel. When the consonant is still there,
  // as in 잡아, only a regular verb fits.
  if (IsOneOf(open, u"아어") && HasFinalOf(s, u"ㅂㄷㅎㅅ")) return kRegularOnly;
  if (e == Johab(u'으') && HasFinalOf(s, u"ㅅㄷ")) return kRegularOnly;
  return kRegular;
}

// The numbers go to joemtype. They must stay outside 4 to 12, which RecoverIrregular takes for a
// fused vowel. 먹어서 gets 2, 잡아서 1, 가면 13 and 먹고 0.
uint8_t RegularForm(Syllable e) {
  if (e == Johab(u'어')) return 2;
  if (e == Johab(u'아')) return 1;
  return BeginsWith(e, u"ㄹㅁ") ? 13 : 0;
}

// The form of 아/어 that is fused into an open syllable: 6 ㅘ, 7 ㅝ, 8 ㅕ, 9 ㅐ, 10 ㅙ; 0 for none.
int FusedForm(std::string_view text, int at, Syllable s) {
  const Syllable open = WithoutFinal(s);
  // Here `at` is the place of the fused syllable itself, not that of the ending. The syllable may
  // still have a final ㅆ, so 했 gives 9 as 해 does.
  const Syllable before = At(text, at - 1);
  if (Vowel(s) == VowelOf(u'ㅘ')) return open == Johab(u'과') ? 0 : 6;
  if (Vowel(s) == VowelOf(u'ㅝ')) return 7;
  if (Vowel(s) == VowelOf(u'ㅕ')) return open == Johab(u'여') && (at == 0 || before == Johab(u'하')) ? 0 : 8;
  if (open == Johab(u'해')) return 9;
  if (open == Johab(u'돼')) return 10;
  if (at > 0 && (IsOneOf(open, u"개때매얘") || (open == Johab(u'래') && Final(before) != FinalOf(u'ㄹ')))) return 9;
  return 0;
}

// ㅡ that fell away in front of 아/어: 6 when ㅏ is left, 7 for ㅓ, 0 for none.
int DroppedEu(std::string_view text, int at, Syllable s) {
  const bool a = Vowel(s) == VowelOf(u'ㅏ');
  if (!a && Vowel(s) != VowelOf(u'ㅓ')) return 0;
  const Syllable before = At(text, at - 1);
  // Syllables with these initials are not taken for a lost ㅡ. ㅇ counts only behind 모, where 모아
  // comes from 모으.
  if (BeginsWith(s, u"ㅁㄷㅅㅂㅊㅈ")) return 0;
  if (BeginsWith(s, u"ㅇ") && before != Johab(u'모')) return 0;
  // The vowel left over must agree with the syllable in front: 바빠 gives 6 and 기뻐 7. At the start
  // of a word only ㅓ will do, as in 커.
  const bool harmony = a ? at > 0 && IsPositive(before) : at == 0 || !IsPositive(before);
  return harmony ? (a ? 6 : 7) : 0;
}

// Expects the last syllable without a final. 커 becomes 크, and only a stem that is just 퍼 becomes
// 푸, with a class of its own.
void RestoreEu(KWord* analysis) {
  const Syllable s = Last(analysis->stem);
  const bool pu = Equals(analysis->stem, u"퍼");
  analysis->irrtype = pu ? kU : kRegularOnly;
  SetLast(&analysis->stem, WithVowel(s, VowelOf(pu ? u'ㅜ' : u'ㅡ')));
}

// A copy with another last syllable.
KWord* AddReading(const KWord& from, Syllable last, Irregular type, ZelmWord* word) {
  KWord* copy = word->AddCopy(from);
  if (copy == nullptr) return nullptr;
  SetLast(&copy->stem, last);
  copy->irrtype = type;
  return copy;
}

// Cutting more syllables than there are leaves an empty stem.
void CutLast(KWord* analysis, int syllables = 1) {
  analysis->stem.Truncate(analysis->stem.size() - std::min(analysis->stem.size(), 2 * static_cast<size_t>(syllables)));
}

// The stem behind a syllable with a fused 아/어.
void RestoreFused(KWord* analysis, ZelmWord* word) {
  // Copies are made before the analysis itself changes, because they start from the syllable as it
  // was written. `before` is 0 for a stem of one syllable.
  const size_t size = analysis->stem.size();
  const Syllable s = Last(analysis->stem);
  const Syllable before = size >= 4 ? SyllableAt(analysis->stem, size - 4) : Syllable{0};
  // 추워 can be 추우 or 춥.
  const auto add_b = [&] {
    KWord* copy = word->AddCopy(*analysis);
    if (copy == nullptr) return;
    CutLast(copy);
    SetLast(&copy->stem, WithFinal(before, FinalOf(u'ㅂ')));
    copy->irrtype = kB;
  };
  if (Vowel(s) == VowelOf(u'ㅘ')) {
    // 도와 gives 돕 as a copy and 도오 in place.
    if (s == Johab(u'와') && IsOneOf(before, u"도고")) add_b();
    SetLast(&analysis->stem, WithVowel(s, VowelOf(u'ㅗ')));
  } else if (Vowel(s) == VowelOf(u'ㅝ')) {
    if (s == Johab(u'워') && before != 0 && !HasFinal(before)) add_b();
    SetLast(&analysis->stem, WithVowel(s, VowelOf(u'ㅜ')));
  } else if (Vowel(s) == VowelOf(u'ㅕ')) {
    // 켜 and 펴 can be whole stems, so that reading stays beside 키 and 피.
    if (IsOneOf(s, u"켜펴")) word->AddCopy(*analysis);
    // 가셔 is 가 with 시 in front of 어, or the stem 가시. The copy takes the first, the analysis the
    // second.
    if (s == Johab(u'셔') && before != 0) {
      if (KWord* honorific = word->AddCopy(*analysis)) {
        CutLast(honorific);
        honorific->pomi |= kHonorific;
      }
    }
    SetLast(&analysis->stem, WithVowel(s, VowelOf(u'ㅣ')));
  } else if (s == Johab(u'해')) {
    SetLast(&analysis->stem, Johab(u'하'));
  } else if (s == Johab(u'돼')) {
    SetLast(&analysis->stem, Johab(u'되'));
  } else {
    // 그래 is 그렇, 파래 파랗, 하얘 하얗.
    const char16_t vowel = Vowel(s) == VowelOf(u'ㅒ') ? u'ㅑ' : IsOneOf(before, u"그이저어") ? u'ㅓ' : u'ㅏ';
    AddReading(*analysis, WithFinal(WithVowel(s, VowelOf(vowel)), FinalOf(u'ㅎ')), kH, word);
  }
}

// `analysis` must already end in the syllable in front of the vowel. 걸어 keeps 걸 and gets 걷 as a
// copy.
void RestoreDS(KWord* analysis, Syllable e, ZelmWord* word) {
  const Syllable s = Last(analysis->stem);
  if (IsDIrregular(s)) AddReading(*analysis, WithFinal(s, FinalOf(u'ㄷ')), kD, word);
  if (!IsSIrregular(s)) return;
  const Syllable restored = WithFinal(s, FinalOf(u'ㅅ'));
  // A regular 저 or 나 would have fused with the vowel, so 저어 can only be 젓 and is changed in place.
  // 지어 can be 지 or 짓 and keeps both.
  if (IsOneOf(e, u"아어") && (Vowel(s) == VowelOf(u'ㅓ') || Vowel(s) == VowelOf(u'ㅏ'))) {
    SetLast(&analysis->stem, restored);
    analysis->irrtype = kS;
  } else {
    AddReading(*analysis, restored, kS, word);
  }
}

// 추우면 is 추우 or 춥: the 우 may be a ㅂ that softened. The ending must be one that goes with this, and
// the syllable in front must be open to take the ㅂ.
void RestoreB(const KWord& analysis, Syllable e, ZelmWord* word) {
  const size_t size = analysis.stem.size();
  if (size < 4 || Last(analysis.stem) != Johab(u'우')) return;
  const Syllable before = SyllableAt(analysis.stem, size - 4);
  const bool fits = BeginsWith(e, u"ㅁㄹ") || (BeginsWith(e, u"ㄴ") && analysis.pomi == 0) || IsOneOf(e, u"오시");
  if (HasFinal(before) || !fits) return;
  if (KWord* copy = word->AddCopy(analysis)) {
    CutLast(copy);
    SetLast(&copy->stem, WithFinal(before, FinalOf(u'ㅂ')));
    copy->irrtype = kB;
  }
}

// ㄹ falls away in front of ㄴ, ㅂ, ㅅ and 오, so 사니 gets 살 beside 사.
void RestoreL(const KWord& analysis, Syllable e, ZelmWord* word) {
  const Syllable s = Last(analysis.stem);
  if (HasFinal(s) || analysis.stem.empty()) return;
  const bool fits = BeginsWith(e, u"ㄴㅂㅅ") || IsOneOf(e, u"ㄹ오") || (analysis.pomi & kHonorific) != 0;
  if (fits) AddReading(analysis, WithFinal(s, FinalOf(u'ㄹ')), kLDropped, word);
}

void RecoverIrregular(KWord* analysis, ZelmWord* word) {
  const Syllable e = WithoutFinal(First(analysis->eomi));
  // With a fused 아/어 the syllable is whole: 만나서 has nothing to do with 낫.
  const bool fused = analysis->joemtype >= 4 && analysis->joemtype <= 12;
  if (IsOneOf(e, u"아어으") && !fused) RestoreDS(analysis, e, word);
  RestoreB(*analysis, e, word);
  // Read only now, since RestoreDS may have put a ㅅ back. The rules below restore a final and need
  // an open syllable.
  const Syllable s = Last(analysis->stem);
  if (HasFinal(s)) return;
  RestoreL(*analysis, e, word);
  // A lost ㅎ: 파라면 gets 파랗 as a copy.
  if (IsOneOf(s, u"거가러라떠다머마야") && BeginsWith(e, u"ㄴㄹㅁㅂ")) {
    AddReading(*analysis, WithFinal(s, FinalOf(u'ㅎ')), kH, word);
  }
}

// One run over the places where an ending can begin.
class Isolation {
 public:
  // What the word already has when the scan begins counts as noun readings; first_ marks where the
  // verb ones start.
  Isolation(std::string_view text, ZelmWord* word, Work* work)
      : text_(text), n_(Count(text)), word_(word), work_(work), first_(word->count), position_(n_) {}

  int Run() {
    last_ = std::min(n_, kLastSplit);
    int stopped = 0;
    // The stem keeps at least one syllable. At n_ nothing is left behind the cut, and only an
    // ending fused into the last syllable can be found. The rules in the loop may lower last_ and
    // so end it early.
    for (int at = std::max(1, n_ - kLongestEnding); at <= last_; ++at) {
      if (AddRegular(at)) {
        stopped = at;
        break;
      }
      // A fused ending gets one syllable more than what is left, so it may start from at most six:
      // 가서 leaves 서 but is looked up as 어서.
      const bool short_rest = n_ - at < kLongestEnding;
      if (short_rest) AddFusedConsonant(at);
      AddIrregularBeginning(at);
      if (short_rest) AddFusedVowel(at);
    }
    if (stopped > 0) {
      // Only when no verb form was found, 이 is cut from words in 같이 and 없이.
      KeepVerbsOnly(stopped);
    } else if (word_->count == first_ && n_ >= 2 && n_ <= 25 &&
               (EndsWith(text_, u"같이") || EndsWith(text_, u"없이"))) {
      Add(n_ - 1, text_.substr(text_.size() - 2));
    }
    IsolatePrefinalEndings(text_, first_, word_, &position_);
    return position_;
  }

 private:
  std::string_view Rest(int at) const { return text_.substr(2 * static_cast<size_t>(at)); }

  // Null when there is no analysis to be had. The ending is passed apart from the cut, because a
  // fused one differs from the syllables written there.
  KWord* Add(int at, std::string_view ending) {
    KWord* added = work_->Add(word_, text_);
    if (added == nullptr) return nullptr;
    added->pattern = kVerb;
    added->tag = 'V';
    added->subtag = '?';
    added->stem.Assign(text_.substr(0, 2 * static_cast<size_t>(at)));
    added->eomi.Assign(ending);
    return added;
  }

  KWord* AddRegularAt(int at) {
    KWord* added = Add(at, Rest(at));
    if (added == nullptr) return nullptr;
    added->irrtype = RegularClass(text_, at);
    added->joemtype = RegularForm(At(text_, at));
    return added;
  }

  // True when the word is a verb for sure: its noun readings go.
  bool AddRegular(int at) {
    if (at >= n_ || !IsEnding(Rest(at)) || !Agrees(text_, at)) return false;
    // Later cuts overwrite this, so the shortest regular ending stays. It is set before the return
    // below, which leaves the adding to KeepVerbsOnly.
    position_ = at;
    if (first_ != 0 && Final(At(text_, at - 1)) == FinalOf(u'ㅆ')) return true;
    AddRegularAt(at);
    // An ending of three syllables or more makes the last cut needless. In a word of five
    // syllables, one found at 2 lowers the limit from 5 to 4.
    if (n_ - at >= 3) --last_;
    return false;
  }

  // 갑니다 is 가 and ㅂ니다, which the lexicon has as 습니다.
  void AddFusedConsonant(int at) {
    const Syllable s = At(text_, at - 1);
    const Syllable before = At(text_, at - 2);
    const Syllable open = WithoutFinal(s);
    char16_t letter;
    char16_t full;
    if (Final(s) == FinalOf(u'ㄴ')) {
      letter = u'ㄴ';
      full = u'는';
    } else if (Final(s) == FinalOf(u'ㄹ')) {
      letter = u'ㄹ';
      full = u'을';
    } else if (Final(s) == FinalOf(u'ㅂ')) {
      letter = u'ㅂ';
      full = At(text_, at) == Johab(u'시') ? u'읍' : u'습';
    } else if (HasFinalOf(s, u"ㅁㄻ")) {
      letter = u'ㅁ';
      full = u'음';
    } else {
      return;
    }
    // These syllables are mostly endings themselves. They count as a stem with a fused consonant
    // only for 느 at the start or behind 가, and for 으 in 모으 and 그으.
    if (IsOneOf(s, u"은는음을습")) {
      const bool stem = open == Johab(u'느')
                            ? at == 1 || (at == 2 && before == Johab(u'가'))
                            : open == Johab(u'으') && (before == Johab(u'모') || (at == 2 && before == Johab(u'그')));
      if (!stem) return;
    }
    if (s == Johab(u'임') && before == Johab(u'게')) return;
    // Looked up with the full syllable but stored with the bare consonant: 갑니다 is found as 습니다 and
    // kept as ㅂ니다.
    FixedString<20> ending{SyllableText(Johab(full))};
    ending.Append(Rest(at));
    if (!IsEnding(ending)) return;
    const Syllable next = At(text_, at);
    ending.Assign(SyllableText(Johab(letter)));
    ending.Append(Rest(at));
    if (KWord* added = Add(at, ending)) {
      // ㄻ leaves its ㄹ to the stem: 삶 is 살 and ㅁ.
      SetLast(&added->stem, Final(s) == FinalOf(u'ㄻ') ? WithFinal(s, FinalOf(u'ㄹ')) : open);
      added->joemtype = letter == u'ㅂ' && next == Johab(u'니') ? 14 : 13;
    }
    // In 갑니다 the limit falls from 3 to 1, so 니다 and 다 are not tried as endings of their own.
    if (n_ - at >= 2 && next == Johab(u'니')) last_ -= 2;
  }

  FixedString<20> WithEo(std::string_view rest) const {
    FixedString<20> ending;
    Append(&ending, u"어");
    ending.Append(rest);
    return ending;
  }

  // 하여, 가거라, 오너라, 불러, 몰라
  void AddIrregularBeginning(int at) {
    if (at >= n_) return;
    const Syllable s = At(text_, at - 1);
    const Syllable e = WithoutFinal(At(text_, at));
    const bool l = Final(s) == FinalOf(u'ㄹ');
    uint8_t form = 0;
    if ((e == Johab(u'여') && s == Johab(u'하')) || (e == Johab(u'거') && IsOneOf(s, u"나가자있")) ||
        (e == Johab(u'너') && s == Johab(u'오'))) {
      form = 3;
    } else if (e == Johab(u'러') && !IsPositive(s) && (l || s == Johab(u'르'))) {
      form = 11;
    } else if (e == Johab(u'라') && IsPositive(s) && l) {
      form = 12;
    }
    // A syllable with a final is no plain beginning of this kind.
    if (form == 0 || At(text_, at) != e) return;
    // The whole irregular syllable gives way to 어: 흘러서 is looked up with 어서.
    const FixedString<20> ending = WithEo(Rest(at + 1));
    if (!IsEnding(ending)) return;
    KWord* added = Add(at, ending);
    if (added == nullptr) return;
    added->joemtype = form;
    added->irrtype = kAnyClass;
    if (s == Johab(u'르')) added->irrtype = kR;
    // The doubled ㄹ belongs to the stem's 르: 흘 loses its final and gets 르 behind it, which makes
    // 흐르.
    if (l) {
      added->irrtype = kL;
      SetLast(&added->stem, WithoutFinal(s));
      Append(&added->stem, u"르");
    }
  }

  // 가서 is 가 and 어서, 커서 크, 배워서 배우.
  void AddFusedVowel(int at) {
    const Syllable s = At(text_, at - 1);
    if (HasFinal(s)) return;
    const FixedString<20> ending = WithEo(Rest(at));
    if (!IsEnding(ending)) return;
    const bool a = Vowel(s) == VowelOf(u'ㅏ');
    const bool e = Vowel(s) == VowelOf(u'ㅔ');
    const bool ae = Vowel(s) == VowelOf(u'ㅐ');
    // A last 다 is left to the regular ending.
    if (!(s == Johab(u'다') && at == n_)) {
      // The rules from here on don't exclude each other. 바빠 gets 바쁘 here and keeps 바빠 with form 4
      // below.
      if (const int form = DroppedEu(text_, at - 1, s); form != 0) {
        if (KWord* added = Add(at, ending)) {
          added->joemtype = static_cast<uint8_t>(form);
          RestoreEu(added);
        }
      }
      uint8_t form = 0;
      if (a && !IsOneOf(s, u"하아다")) form = 4;
      if (IsOneOf(s, u"써서너") || e || (ae && !BeginsWith(s, u"ㅎ"))) form = 5;
      if (form != 0) {
        if (KWord* added = Add(at, ending)) added->joemtype = form;
      }
    }
    if (const int form = FusedForm(text_, at - 1, s); form != 0) {
      if (KWord* added = Add(at, ending)) {
        added->joemtype = static_cast<uint8_t>(form);
        // Set before RestoreFused so that copies inherit it; those with a class of their own
        // overwrite it.
        added->irrtype = kAnyClass;
        RestoreFused(added, word_);
      }
    }
  }

  // Moves the verb analyses over the noun ones, shortest ending first. With first_ 2 and count 5,
  // entries 2 to 4 land on 0 to 2 and count becomes 3. first_ has to become 0 too, or the second
  // pass would skip some of them.
  void KeepVerbsOnly(int stopped) {
    std::reverse(word_->analyses + first_, word_->analyses + word_->count);
    std::move(word_->analyses + first_, word_->analyses + word_->count, word_->analyses);
    word_->count -= first_;
    first_ = 0;
    AddRegularAt(stopped);
  }

  std::string_view text_;
  int n_;
  ZelmWord* word_;
  Work* work_;
  int first_;     // the verb analyses begin here
  int position_;  // of the shortest regular ending
  int last_ = 0;
};

// The pre-final endings of one analysis.
class Prefinal {
 public:
  Prefinal(std::string_view text, KWord* analysis, ZelmWord* word, int* position)
      : text_(text), a_(*analysis), word_(word), position_(position) {}

  // False when the scan of the word ends here.
  bool Run() {
    // Must come before the cuts, while the stem still stands directly in front of the ending.
    RecoverIrregular(&a_, word_);
    if (IsPast(Surface())) {
      const int length = Count(a_.stem);
      // A past or future syllable sets the position to 0, apart from these two cases. Cut lowers
      // it further, so it can become negative.
      if (!(Surface() == Johab(u'쨌') && length == 2) && !(Surface() == Johab(u'갔') && length == 3)) *position_ = 0;
      if (Surface() == Johab(u'겠')) {
        a_.pomi |= kFuture;
        Cut(1);
        // With nothing in front of 겠 the stem becomes 하, and the scan of the other analyses ends.
        if (a_.stem.empty()) {
          Append(&a_.stem, u"하");
          return false;
        }
      }
      // 먹었었다 loses the second 었 here and the first in CutPast.
      if (Surface() == Johab(u'었') && a_.stem.size() > 2 && Final(Before()) == FinalOf(u'ㅆ')) {
        a_.pomi |= kDoublePast;
        Cut(1);
      }
      // When CutPast answers false, only the search for 시 is skipped; the next analysis still gets
      // its turn.
      if (IsPast(Surface()) && !CutPast()) return true;
    }
    CutHonorific();
    return true;
  }

 private:
  static bool IsPast(Syllable s) { return Final(s) == FinalOf(u'ㅆ') && s != Johab(u'있'); }
  // The stem's last syllable as it was written: a fused ending still shows.
  Syllable Surface() const { return At(text_, Count(a_.stem) - 1); }
  Syllable Before() const { return At(text_, Count(a_.stem) - 2); }
  void Cut(int syllables) {
    CutLast(&a_, syllables);
    --*position_;
  }

  // False when nothing stands in front of the past.
  bool CutPast() {
    const Syllable s = Surface();
    const Syllable before = Before();
    const Syllable open = WithoutFinal(s);
    // Set first, so that every copy made below has it.
    a_.pomi |= kPast;
    if (before != 0 && IsOneOf(s, u"았었")) {
      a_.variant = s == Johab(u'았') ? 1 : 2;
      if (before == Johab(u'모')) {
        SetLast(&a_.stem, Johab(u'으'));
        return true;
      }
      // The cut comes before RestoreDS, which works on the last syllable: 걸었다 must be down to 걸 to
      // get 걷.
      Cut(1);
      if (HasFinalOf(before, u"ㄷㅂㅅㅎ")) a_.irrtype = kRegularOnly;
      RestoreDS(&a_, open, word_);
      return true;
    }
    if (s == Johab(u'였') && before == Johab(u'하')) {
      a_.variant = 3;
      // 하였 is 하, or 하이 with a fused 었; the copy takes the second.
      if (KWord* copy = word_->AddCopy(a_)) {
        SetLast(&copy->stem, Johab(u'이'));
        copy->variant = 7;
      }
      Cut(1);
      return false;
    }
    if (before != 0 && (s == Johab(u'렀') || (s == Johab(u'랐') && IsPositive(before)))) {
      a_.variant = s == Johab(u'렀') ? 6 : 5;
      // One copy keeps 러 or 라 as part of the stem. The analysis itself goes on to a stem in 르:
      // 이르렀다 to 이르, 치렀다 to 치르.
      SetLast(&a_.stem, open);
      word_->AddCopy(a_);
      if (before == Johab(u'르')) {
        Cut(1);
        a_.irrtype = kR;
        a_.variant = 10;
      } else {
        const bool l = Final(before) == FinalOf(u'ㄹ');
        if (l) {
          // The copy 들르 needs the ㄹ of 들, so it is made before the next line takes that away for
          // the reading 드르.
          AddReading(a_, Johab(u'르'), kRegularOnly, word_);  // 들렀다
          SetSyllable(&a_.stem, a_.stem.size() - 4, WithoutFinal(before));
        }
        SetLast(&a_.stem, Johab(u'르'));
        a_.irrtype = l ? kL : kRegularOnly;
      }
      return false;
    }
    if (s == Johab(u'셨') && before != 0) {
      a_.variant = 7;
      SetLast(&a_.stem, Johab(u'시'));
      // True lets CutHonorific see the 시: 가셨다 ends as 가 with both marks.
      return true;
    }
    if (s == Johab(u'핬')) return false;
    const int at = Count(a_.stem) - 1;
    SetLast(&a_.stem, open);
    const int form = FusedForm(text_, at, s);
    // One less than the fused form, or 4 when nothing but ㅆ was added: 했다 gets 8, 갔다 4.
    a_.variant = static_cast<uint8_t>(form == 0 ? 4 : form - 1);
    if (DroppedEu(text_, at, s) != 0) {
      // 컸다 keeps 커 as a copy beside 크.
      word_->AddCopy(a_);
      RestoreEu(&a_);
    } else if (form != 0) {
      RestoreFused(&a_, word_);
    }
    return false;
  }

  void CutHonorific() {
    const size_t size = a_.stem.size();
    if (size < 4 || Last(a_.stem) != Johab(u'시')) return;
    const Syllable before = SyllableAt(a_.stem, size - 4);
    if (!HasFinal(before)) {
      // The 시 may belong to the stem, as in 마시다, so a copy keeps it.
      word_->AddCopy(a_);
      a_.pomi |= kHonorific;
      if (before == Johab(u'으') && size > 4) {
        // 먹으시다 loses both syllables and gets 11; 먹으셨다 comes with 7 from CutPast and gets 12.
        a_.variant = a_.variant == 7 ? 12 : 11;
        Cut(2);
        RestoreDS(&a_, Johab(u'으'), word_);
        return;
      }
      Cut(1);
      RestoreB(a_, Johab(u'시'), word_);
    }
    RestoreL(a_, Johab(u'시'), word_);
  }

  std::string_view text_;
  KWord& a_;
  ZelmWord* word_;
  int* position_;
};

}  // namespace

bool IsDIrregular(Syllable s) { return IsOneOf(s, u"길걸들물불실달컬"); }
bool IsSIrregular(Syllable s) { return IsOneOf(s, u"그지이부나저자"); }

int IsolateEndings(std::string_view text, ZelmWord* word, Work* work) { return Isolation(text, word, work).Run(); }

void IsolatePrefinalEndings(std::string_view text, int first, ZelmWord* word, int* position) {
  // Taken before the loop, so the copies that Prefinal adds are not scanned again.
  const int count = word->count;
  for (int i = first; i < count; ++i) {
    KWord& analysis = word->analyses[i];
    const bool open =
        analysis.irrtype == kRegular || analysis.irrtype == kVerbOnly || analysis.irrtype == kAdjectiveOnly;
    if (open && !analysis.stem.empty() && !Prefinal(text, &analysis, word, position).Run()) return;
  }
}

}  // namespace kavrin::wesra
