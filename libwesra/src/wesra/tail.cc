/*
 * Finds the places where a Hangul word can be divided into a noun and a particle and adds an
 * analysis for each to the word. IsolateTail leads: FindParticles proposes up to two splits,
 * AddNoun records them, IsolateEndings tries verb forms, and AddWholeNoun may add the undivided
 * word. The number of analyses found so far steers the later steps, so their order matters.
 * RebuildParticles works on the collected output and relies on the josatype and josaclass that
 * AddNoun stored.
 */
#include "wesra/tail.h"

#include <algorithm>

#include "wesra/endings.h"
#include "wesra/lexicon.h"

// Positions are syllables here; every syllable takes two bytes.
namespace kavrin::wesra {
namespace {

constexpr int kLongestParticle = 12;
constexpr int kLastSplit = 26;
constexpr int kLongestVerbForm = 10;

// Where a particle begins and its form: 0 to 4 for KWord::josatype, from 101 on KWord::josaclass and 100.
struct Split {
  int at = 0;  // 0 for none
  int type = 0;
};
constexpr int kContractedFrom = 4;  // 서 for 에서
constexpr int kClasses = 100;
constexpr int kMeClass = 1;         // 게 behind 내, 네, 제
constexpr int kHonorificClass = 2;  // 께
constexpr int kSpokenClass = 3;     // 한테

Syllable At(std::string_view text, int at) { return SyllableAt(text, 2 * static_cast<size_t>(at)); }
int Count(std::string_view text) { return static_cast<int>(text.size() / 2); }
bool IsMe(Syllable s) { return IsOneOf(s, u"네내제"); }

// Whether a particle begins at a place. *variant gets the class of a form that stands for 에게.
bool IsParticleAt(std::string_view text, int at, int* variant) {
  std::string_view rest = text.substr(2 * at);
  *variant = 0;
  // A single syllable is looked up as it stands, and *variant stays 0 even for 게 and 께.
  if (rest.size() == 2) return IsParticle(rest);
  if (Count(rest) > kLongestParticle) return false;
  FixedString<60> normal;
  // Several forms share one lookup: 로는 is asked as 으로는, and 한테는, 께는 and the 게는 of 내게는 are asked as
  // 에게는.
  if (StartsWith(rest, u"로")) {
    Append(&normal, u"으");
  } else if (at == 1 && StartsWith(rest, u"게") && IsMe(First(text))) {
    *variant = kMeClass;
    Append(&normal, u"에");
  } else if (StartsWith(rest, u"한테")) {
    *variant = kSpokenClass;
    Append(&normal, u"에게");
    rest.remove_prefix(4);
  } else if (StartsWith(rest, u"께")) {
    *variant = kHonorificClass;
    Append(&normal, u"에게");
    rest.remove_prefix(2);
  }
  normal.Append(rest);
  return IsParticle(normal);
}

// The type of a particle behind its stem, or -1 when they don't go together.
int Agreement(std::string_view text, int at) {
  // Needs at >= 1, since the syllable in front of the particle decides.
  const Syllable s = At(text, at - 1);
  const Syllable p = At(text, at);
  if (Count(text) == 2) {
    // 나, 너 and 저 take 가 in the forms 내가, 네가 and 제가, so 나가 is refused. Behind 네 and 제 a single
    // syllable must be 게 or 가; behind 내 it may be another one.
    if (p == Johab(u'가') && IsOneOf(s, u"너나저")) return -1;
    if (IsMe(s)) return s == Johab(u'내') || IsOneOf(p, u"게가") ? 0 : -1;
  }
  const bool vowel = !HasFinal(s);
  const int type = ParticleType(p);
  // 로 wants a vowel or ㄹ in front, as in 학교로 and 서울로. Behind 으 it is refused, because the particle
  // is then 으로 and begins one syllable earlier.
  if (type == 2) return s != Johab(u'으') && (vowel || Final(s) == FinalOf(u'ㄹ')) ? type : -1;
  // 집은 passes and 학교은 does not. The forms with a type of 1 or 3 want the reverse: 학교는 but not 집는.
  if (IsOneOf(p, u"으을은이과아")) return vowel ? -1 : 0;
  if (type != 0) return vowel ? type : -1;
  if (p == Johab(u'게')) return at == 1 && IsMe(s) ? 0 : -1;
  return 0;
}

// A form that stands for 에게 gets a number above 100, which AddNoun takes apart again. 께 is asked
// for by name because IsParticleAt sets no variant when it stands alone.
int SplitType(std::string_view text, int at, int variant, int agreement) {
  if (variant != 0) return kClasses + variant;
  return At(text, at) == Johab(u'께') ? kClasses + kHonorificClass : agreement;
}

// 학교서 can be read as 학교에서, with a particle from the 서 on.
bool IsContractedFrom(std::string_view text, int at) {
  if (at < 2 || At(text, at) != Johab(u'서') || HasFinal(At(text, at - 1))) return false;
  // For 학교서 with at 2 the copy reads 학에서, and 에서 is looked up from 1 on. The word itself is not
  // changed.
  FixedString<kMaxWord> read(text);
  SetSyllable(&read, 2 * (at - 1), Johab(u'에'));
  int variant = 0;
  return IsParticleAt(read, at - 1, &variant);
}

// At most two places where a particle can begin.
void FindParticles(std::string_view text, Split (&splits)[2]) {
  const int n = Count(text);
  int variant = 0;
  // Going from left to right finds the longest particle first. The bounds keep a particle to 12
  // syllables and a stem to 26.
  for (int at = std::max(1, n - kLongestParticle); at < n && at <= kLastSplit && splits[0].at == 0; ++at) {
    const int agreement = IsParticleAt(text, at, &variant) ? Agreement(text, at) : -1;
    if (agreement >= 0) {
      splits[0] = {at, SplitType(text, at, variant, agreement)};
    } else if (IsContractedFrom(text, at)) {
      splits[0] = {at, kContractedFrom};
      if (at + 1 < n) splits[1] = {at + 1, 0};
      return;
    }
  }
  // A particle that begins one syllable later gives a second reading. Behind 으 this is left out,
  // or 집으로 could also be cut into 집으 and 로.
  if (const int next = splits[0].at + 1; splits[0].at > 0 && next < n && At(text, next - 1) != Johab(u'으')) {
    const int agreement = IsParticleAt(text, next, &variant) ? Agreement(text, next) : -1;
    if (agreement >= 0) splits[1] = {next, SplitType(text, next, variant, agreement)};
  }

  if (splits[1].at > 0 || At(text, n - 1) != Johab(u'요')) return;
  // 요 can follow a particle, so the search is repeated without it. The place found holds for the
  // full word too, and AddNoun leaves the 요 in the josa.
  const std::string_view shorter = text.substr(0, text.size() - 2);
  for (int at = 1; at < n - 1 && at <= kLastSplit; ++at) {
    const bool particle = IsParticleAt(shorter, at, &variant);
    const bool contracted = !particle && IsContractedFrom(shorter, at);
    if (!particle && !contracted) continue;
    int type = Agreement(shorter, at);
    if (type < 0) return;
    type = SplitType(shorter, at, variant, type);
    if (contracted && type == 0) type = kContractedFrom;
    splits[splits[0].at > 0 ? 1 : 0] = {at, type};
    return;
  }
}

// The noun in front of a split; with the split at the end, the whole word.
void AddNoun(std::string_view text, Split split, ZelmWord* word, Work* work) {
  KWord* added = work->Add(word, text);
  if (added == nullptr) return;
  const std::string_view stem = text.substr(0, 2 * split.at);
  const std::string_view josa = text.substr(2 * split.at);
  added->stem.Assign(stem);
  added->josa.Assign(josa);
  added->pattern = josa.empty() ? kNoun : kNounParticle;
  added->tag = josa.empty() ? 'Z' : 'N';
  added->subtag = josa.empty() ? '?' : 'N';
  if (split.type > kClasses) {
    added->josaclass = static_cast<uint8_t>(split.type - kClasses);
  } else {
    added->josatype = static_cast<uint8_t>(split.type);
  }
  // 내가 is 나 and 가.
  const bool two = text.size() == 4 && (Equals(josa, u"게") || Equals(josa, u"가"));
  if (split.at != 1 || !IsMe(First(stem)) || !(two || split.type == kClasses + kMeClass)) return;
  // 제게 becomes 저 and 게, 네가 becomes 너 and 가. Words of two syllables arrive here with type 0, so the
  // class or type is set below.
  SetSyllable(&added->stem, 0, WithVowel(First(stem), VowelOf(First(stem) == Johab(u'내') ? u'ㅏ' : u'ㅓ')));
  if (Equals(josa, u"게")) added->josaclass = kMeClass;
  if (Equals(josa, u"가")) added->josatype = 1;
}

// Adds the whole word as a noun unless its last syllable is more likely a particle.
void AddWholeNoun(std::string_view text, ZelmWord* word, Work* work) {
  const int n = Count(text);
  // The last syllable counts only when there is another analysis. A word that has none yet is
  // added whatever its end.
  if (word->count > 0 && n >= 2) {
    const Syllable last = At(text, n - 1);
    if (last == Johab(u'는') && First(text) != Johab(u'또')) return;
    if (last == Johab(u'를')) return;
    if (last == Johab(u'을')) {
      // 마을 and 가을 pass through the syllable in front of 을, while 책을 is left to its particle.
      const bool likely =
          n == 4 ? IsOneOf(At(text, 2), u"먹맞") : IsOneOf(At(text, n - 2), u"고가마노") || Equals(text, u"갑을");
      if (!likely) return;
    }
  }
  AddNoun(text, {n, 0}, word, work);
}

// Needs at least three syllables, because it looks at the one in front of 니다: in 갑니다 the final ㅂ
// decides.
bool IsVerbForSure(std::string_view text) {
  const int n = Count(text);
  return EndsWith(text, u"는데") || (EndsWith(text, u"니다") && Final(At(text, n - 3)) == FinalOf(u'ㅂ'));
}

}  // namespace

int ParticleType(Syllable first) {
  // The order of the tests matters: 로 and 를 also begin with ㄹ and would otherwise come out as 3.
  if (first == Johab(u'로')) return 2;
  if (IsOneOf(first, u"를는와가야")) return 1;
  return Initial(first) == InitialOf(u'ㄹ') || IsOneOf(first, u"나고다니라든며랑여요") ? 3 : 0;
}

WholeWord IsolateTail(std::string_view text, ZelmWord* word, Work* work) {
  const int n = Count(text);
  const bool verb = n > 2 && IsVerbForSure(text);
  int noun_end = n;
  int variant = 0;
  const bool particle = !verb && IsParticleAt(text, 0, &variant);
  if (!verb) {
    Split splits[2];
    if (n >= 2) FindParticles(text, splits);
    for (const Split& split : splits) {
      if (split.at > 0) AddNoun(text, split, word, work);
    }
    if (splits[0].at > 0) noun_end = splits[0].at;
  }
  const auto one_noun_with_particle = [&] { return word->count == 1 && !word->analyses[0].josa.empty(); };
  const WholeWord without_ending = particle ? WholeWord::kParticle : WholeWord::kNeither;
  // 콜로라도 ends like a noun with a particle. It is added undivided as well, and no endings are
  // tried.
  if (n > 3 && EndsWith(text, u"로라도")) {
    AddNoun(text, {n, 0}, word, work);
    return without_ending;
  }

  bool ending = false;
  // A word of more than ten syllables gets in only while it has no analysis. IsolateEndings is
  // then skipped and verb_end is n.
  if (n <= kLongestVerbForm || word->count == 0) {
    const int verb_end = n <= kLongestVerbForm ? IsolateEndings(text, word, work) : n;
    ending = verb_end >= 1 && !particle && IsEnding(text);
    // The undivided word joins in when both tails are shorter than three syllables. If 에게서 is cut
    // from 사람에게서, n - noun_end is 3 and nothing is added here.
    if (!verb && verb_end >= 1 && n - noun_end < 3 && n - verb_end < 3) AddWholeNoun(text, word, work);
  }
  // A single reading with a particle gets the undivided word as a rival. The word can't be added
  // twice, since its own analysis has an empty josa.
  if (one_noun_with_particle()) AddWholeNoun(text, word, work);
  return ending ? WholeWord::kEnding : without_ending;
}

// To be called once: josatype and josaclass stay as they are, so a second pass would put another 에
// in front. 서 becomes 에서 and 게 becomes 에게.
void RebuildParticles(Work* work) {
  for (int i = 0; i < work->out.count; ++i) {
    ZelmWord& word = work->out.words[i];
    for (int k = 0; k < word.count; ++k) {
      KWord& a = word.analyses[k];
      const bool contracted = a.josatype == kContractedFrom || a.josatype == 7 || a.josaclass == kMeClass;
      if (contracted && !a.josa.empty()) Prepend(u"에", &a.josa);
    }
  }
}

}  // namespace kavrin::wesra
