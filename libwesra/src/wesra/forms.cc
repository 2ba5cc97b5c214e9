/*
 * Rewrites the particle and ending texts of the analyses in a Work, in place and syllable by
 * syllable, two bytes each. Both entry points visit each analysis of each word, ranked or not. One
 * brings the variants of a particle or ending to a single form; the other puts contracted endings
 * back and turns the pre-final bits into table numbers. The codes that steer this mostly stay as
 * they are, so a second run over the same Work would change the texts again.
 */
#include "wesra/forms.h"

#include <utility>

#include "wesra/lexicon.h"

namespace kavrin::wesra {
namespace {

using Particle = decltype(KWord::josa);
using Ending = decltype(KWord::eomi);

template <typename Function>
void ForEachAnalysis(Work* work, Function function) {
  for (int i = 0; i < work->out.count; ++i) {
    ZelmWord& word = work->out.words[i];
    for (int k = 0; k < word.count; ++k) function(&word.analyses[k]);
  }
}

// Replaces a number of syllables at the beginning.
template <size_t kRoom>
void ReplaceStart(size_t syllables, std::u16string_view by, FixedString<kRoom>* text) {
  // The rest is copied before the text is cleared. A text shorter than the part to replace leaves
  // an empty rest, so that `by` stands alone.
  const FixedString<kRoom> rest(text->view().substr(text->size() < 2 * syllables ? text->size() : 2 * syllables));
  text->Clear();
  Append(text, by);
  text->Append(rest);
}

void NormaliseParticle(KWord* a) {
  Particle& josa = a->josa;
  switch (a->josatype) {
    case 1: {
      constexpr std::pair<char16_t, std::u16string_view> kTwins[] = {
          {u'가', u"이"}, {u'는', u"은"}, {u'를', u"을"}, {u'와', u"과"}, {u'야', u"아"}};
      // Read once in front of the loop, so a syllable that was just replaced isn't compared again.
      const Syllable first = First(josa);
      for (const auto& [vowel, consonant] : kTwins) {
        if (first == Johab(vowel)) ReplaceStart(1, consonant, &josa);
      }
      break;
    }
    case 2:
      Prepend(u"으", &josa);
      break;
    case 3:
      Prepend(u"이", &josa);
      break;
    case 4:
    case 7:
      Prepend(u"에", &josa);
      break;
  }
  // Works on what the first switch has left, so the order of the two matters.
  switch (a->josaclass) {
    case 1:
      Prepend(u"에", &josa);
      break;
    case 2:
      if (!StartsWith(josa, u"께서")) {
        ReplaceStart(1, u"에게", &josa);
      } else if (Equals(josa, u"께서는")) {
        // 께서는 becomes 은 and counts as josatype 1 from here on; below, 께서 alone becomes 이 and 께서도
        // keeps just 도.
        ReplaceStart(3, u"은", &josa);
        a->josatype = 1;
      } else {
        ReplaceStart(2, josa.size() == 4 ? u"이" : u"", &josa);
      }
      break;
    case 3:
      ReplaceStart(2, u"에게", &josa);
      break;
  }
}

void NormaliseEnding(int form, Ending* eomi) {
  if (form == 1) ReplaceStart(1, u"어", eomi);
  if (form == 14) ReplaceStart(1, u"습", eomi);
  if (form != 13) return;
  const Syllable first = First(*eomi);
  if (first == Johab(u'ㄹ')) {
    ReplaceStart(1, u"을", eomi);
  } else if (first == Johab(u'ㅁ')) {
    ReplaceStart(1, u"음", eomi);
  } else if (first == Johab(u'ㅂ')) {
    ReplaceStart(1, u"읍", eomi);
  } else if (first == Johab(u'ㄴ')) {
    // Offset 2 is the second syllable: ㄴ다 becomes 는다, but ㄴ데 becomes 은데.
    ReplaceStart(1, SyllableAt(*eomi, 2) == Johab(u'다') ? u"는" : u"은", eomi);
  } else {
    Prepend(u"으", eomi);
  }
}

// The entry of PrefinalEnding for a form of 었, 시 and 겠.
uint8_t WrittenPrefinal(int variant, uint8_t bits) {
  // 었, 었겠, 었었, 었었겠 and their forms stand together.
  constexpr uint8_t kPastForms[] = {0, 16, 0, 20, 35, 39, 43, 47, 51, 55, 64};
  const bool honorific = (bits & kHonorific) != 0;
  const int future = bits & kFuture;
  const bool past = (bits & (kPast | kDoublePast)) != 0;
  // Either bit makes a past, but only both together make the double one, which lies two entries
  // further on.
  const bool twice = (bits & (kPast | kDoublePast)) == (kPast | kDoublePast);
  const int form = (twice ? 2 : 0) + future;
  if (variant >= 11) {
    if (!honorific) return bits;
    if (!past) return variant == 11 ? static_cast<uint8_t>(24 + future) : bits;
    return static_cast<uint8_t>((variant == 11 ? 26 : 60) + form);
  }
  // A zero marks a variant without an entry of its own, whose bits go back unchanged. Variant 3
  // with kPast alone gives 20, variant 4 gives 35.
  if (!past || variant >= static_cast<int>(sizeof(kPastForms)) || kPastForms[variant] == 0) return bits;
  if (honorific) return variant == 7 ? static_cast<uint8_t>(31 + form) : bits;
  return static_cast<uint8_t>(kPastForms[variant] + form);
}

void RebuildEnding(int form, Ending* eomi) {
  switch (form) {
    case 3:
      ReplaceStart(1, u"여", eomi);
      break;
    case 4:
    case 5:
      // Drops the first syllable; an ending of just that syllable becomes the word NULL instead of
      // an empty text.
      ReplaceStart(1, eomi->size() == 2 ? u"NULL" : u"", eomi);
      break;
    case 6:
      ReplaceStart(1, u"ㅏ", eomi);
      break;
    case 7:
      ReplaceStart(1, u"ㅓ", eomi);
      break;
    case 8:
      ReplaceStart(1, u"ㅕ", eomi);
      break;
    case 9:
      ReplaceStart(1, u"ㅐ", eomi);
      break;
    case 10:
      ReplaceStart(1, u"ㅙ", eomi);
      break;
    case 11:
      ReplaceStart(1, u"러", eomi);
      break;
  }
}

}  // namespace

void NormaliseForms(Work* work) {
  ForEachAnalysis(work, [](KWord* a) {
    if (!a->josa.empty()) NormaliseParticle(a);
    if (!a->eomi.empty()) NormaliseEnding(a->joemtype, &a->eomi);
  });
}

void RebuildEndings(Work* work) {
  constexpr uint8_t kAuxiliaryEndings[] = {0, 3, 0, 4, 10, 10, 5, 6, 7, 8, 9};
  ForEachAnalysis(work, [&](KWord* a) {
    if (a->vsfx == 1 && a->joemtype == 15) a->vsfx = 14;
    if (!a->xverb.empty() && a->xomi == 0 && a->aotype < sizeof(kAuxiliaryEndings))
      a->xomi = kAuxiliaryEndings[a->aotype];
    // From here on pomi is a table number, no longer a set of bits to be tested for kPast and the
    // like.
    if (a->pomi != 0) a->pomi = WrittenPrefinal(a->variant, a->pomi);
    if (!a->eomi.empty()) RebuildEnding(a->joemtype, &a->eomi);
  });
}

}  // namespace kavrin::wesra
