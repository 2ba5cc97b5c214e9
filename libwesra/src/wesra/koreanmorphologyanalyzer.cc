/*
 * Turns wide text into KS C 5601, corrects its blanks and either gives that back or analyses it
 * and writes the best reading of each word as morphemes with tags. Initialize has to come first,
 * as it makes the Work that both need. Clones share this Work and count its owners. An analysis
 * leaves its words in the shared Work until they are written out, so an analyzer and its clones
 * must take turns.
 */
#include "wesra/koreanmorphologyanalyzer.h"

#include <algorithm>

#include "cconv/korean.h"
#include "porting/library/debug.h"
#include "wesra/lexicon.h"
#include "wesra/sentence.h"
#include "wesra/spacing.h"

namespace kavrin::ma {
namespace {

using wesra::KWord;

constexpr int kShortestRun = 8;  // syllables that are looked at for missing blanks

// Collects the output in KS C 5601, each morpheme as text, slash, tag and blank, such as "먹/V ".
// `complete` turns false at the first character that finds no room and stays so, which lets the
// caller check once at the end.
struct Line {
  BasicString<char> text;
  bool complete = true;

  void Put(std::string_view morpheme, char tag) {
    for (const char c : morpheme) complete = text.PushBack(c) && complete;
    complete = text.PushBack('/') && complete;
    if (tag != '\0') complete = text.PushBack(tag) && complete;
    complete = text.PushBack(' ') && complete;
  }
  // For morphemes spelled in the code: they become Johab first and then KS C 5601, so that the
  // line stays in one code.
  void Put(std::u16string_view morpheme, char tag) {
    wesra::FixedString<30> ksc;
    wesra::Append(&ksc, morpheme);
    wesra::JohabToKsc(&ksc);
    Put(ksc.view(), tag);
  }
};

// Writes the morphemes in the order they have in the word, stem first: 먹었다 becomes 먹/V 었/f 다/e.
void PutWord(const KWord& a, Line* line) {
  line->Put(a.stem.view(), a.tag);
  if (a.pattern == wesra::kNounParticle && a.subtag == 'O') line->Put(u"이", 's');
  if (a.nsfx != 0) line->Put(wesra::NounSuffix(a.nsfx), 's');
  const bool copula = a.vsfx == 1 || a.vsfx == 14;
  const bool particle_first = a.josatype == 6 || a.josatype == 7;
  // Here the particle stands between the noun and the copula, so it goes out now and is left out
  // at the end.
  if (copula && particle_first) line->Put(a.josa.view(), 'j');
  if (a.vsfx != 0) line->Put(wesra::VerbSuffix(a.vsfx), copula ? 'c' : 't');
  if (!a.xverb.empty()) {
    // Only an auxiliary verb is joined to the stem by an ending. A verb right after a noun has
    // none and gets the tag of a full verb.
    if (a.pattern != wesra::kNounVerb) line->Put(wesra::AuxiliaryEnding(a.xomi), 'e');
    line->Put(a.xverb.view(), a.pattern == wesra::kNounVerb ? 'V' : 'W');
  }
  if (a.pomi != 0) line->Put(wesra::PrefinalEnding(a.pomi), 'f');
  if (!a.eomi.empty()) line->Put(a.eomi.view(), 'e');
  if (!a.josa.empty() && !particle_first) line->Put(a.josa.view(), 'j');
}

size_t CountWithoutBlanks(std::string_view text) {
  return text.size() - std::count_if(text.begin(), text.end(),
                                     [](char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; });
}

// The text with its blanks put right, in KS C 5601. False when the room didn't do for all words.
bool PutBlanks(std::string_view text, wesra::FixedString<wesra::kMaxSentence>* spaced, wesra::Work* work) {
  if (text.size() > wesra::kMaxSentence) return false;
  wesra::AdjustSpacing(text, kShortestRun, spaced, work);
  // Spacing may add or take away blanks only, so a different number of other bytes means that
  // words were lost.
  return CountWithoutBlanks(text) == CountWithoutBlanks(*spaced);
}

// Whether the text stays as it is for sure: one run of letters, digits and signs, of which few are syllables or none.
bool StaysAsItIs(std::u16string_view text) {
  // Counted as in KS C 5601, two for a syllable and one for any other character let through.
  int bytes = 0;
  bool has_syllables = false;
  for (const char16_t unit : text) {
    const bool is_syllable = unit >= 0xAC00 && unit <= 0xD7A3;
    if (!is_syllable && (unit <= u' ' || unit >= 0x7F)) return false;
    has_syllables = has_syllables || is_syllable;
    bytes += is_syllable ? 2 : 1;
    // Seven syllables and a digit make 15 bytes and pass; an eighth syllable makes 16 and the text
    // has to be looked at. Without syllables any length passes.
    if (has_syllables && bytes >= 2 * kShortestRun) return false;
  }
  return true;
}

}  // namespace

KoreanMorphologyAnalyzer::KoreanMorphologyAnalyzer(const KoreanMorphologyAnalyzer& other)
    : MorphologyAnalyzer(other), work_(other.work_) {
  if (work_ != nullptr) ++work_->owners;
}

// The last analyzer that holds the Work deletes it, whether it is the first one or a clone.
KoreanMorphologyAnalyzer::~KoreanMorphologyAnalyzer() {
  if (work_ != nullptr && --work_->owners == 0) delete work_;
}

Result KoreanMorphologyAnalyzer::Initialize() {
  // A clone of an initialised analyzer already has a Work and keeps sharing it.
  if (work_ == nullptr) work_ = new wesra::Work;
  return work_ == nullptr ? KAVRIN_FAIL(kOutOfMemory) : kSuccess;
}

KoreanMorphologyAnalyzer* KoreanMorphologyAnalyzer::Clone() const { return new KoreanMorphologyAnalyzer(*this); }

Result KoreanMorphologyAnalyzer::Analysis(const WideString& text, WideString* result) {
  if (text.empty() || work_ == nullptr) return KAVRIN_FAIL(kInvalidArgument);
  BasicString<char> narrow;
  utility::korean::ConvertUnicodeToKcs5601()(text, &narrow);
  wesra::FixedString<wesra::kMaxSentence> spaced;
  const bool complete = PutBlanks(narrow, &spaced, work_);
  // If the text with new blanks lost words, the text goes in with the blanks it had.
  wesra::AnalyseSentence(complete ? spaced.view() : narrow.view(), work_);
  if (work_->options.error == wesra::kTooManyWords) return KAVRIN_FAIL(kOutOfRange);

  Line line;
  for (int i = 0; i < work_->out.count; ++i) {
    const wesra::ZelmWord& word = work_->out.words[i];
    if (const KWord* best = word.best()) {
      PutWord(*best, &line);
    } else {
      line.Put(word.text.view(), 'Z');
    }
    // The blank after the last morpheme becomes a tab, so blanks part morphemes and tabs part
    // words.
    if (line.text.size() > 0) line.text.data()[line.text.size() - 1] = '\t';
  }
  // Drops the tab after the last word. A text of blanks alone has no words and gives an empty
  // result.
  if (line.text.size() > 0) line.text.Resize(line.text.size() - 1);
  if (!line.complete) return KAVRIN_FAIL(kOutOfMemory);
  utility::korean::ConvertKcs5601ToUnicode()(line.text, result);
  return kSuccess;
}

// Takes an empty text, unlike Analysis. When the blanks can't be put right for lack of room, the
// text comes back unchanged and the call still succeeds.
Result KoreanMorphologyAnalyzer::AdjustAutoSpacing(const WideString& text, WideString* result) {
  if (work_ == nullptr) return KAVRIN_FAIL(kInvalidArgument);
  if (StaysAsItIs(text)) return result->Assign(text.view()) ? kSuccess : KAVRIN_FAIL(kOutOfMemory);
  BasicString<char> narrow;
  utility::korean::ConvertUnicodeToKcs5601()(text, &narrow);
  wesra::FixedString<wesra::kMaxSentence> spaced;
  if (PutBlanks(narrow, &spaced, work_)) {
    utility::korean::ConvertKcs5601ToUnicode()(BasicString<char>(spaced.view()), result);
  } else {
    *result = text;
  }
  return kSuccess;
}

}  // namespace kavrin::ma
