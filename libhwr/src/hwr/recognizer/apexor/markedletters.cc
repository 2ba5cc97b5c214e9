/*
 * Builds accented letters from plain ones by taking the cost of each accent, judged by the shape
 * of the marks, off the score of the letter. AddMarkedLetters first widens the plain letters with
 * those that a stem may stand for, then puts on what hangs below, and then what stands above.
 * Accented candidates that were there before are lowered in between. PutAccents does the joining
 * at each stage, and PutTones runs it twice for letters with two marks.
 */
#include "hwr/recognizer/apexor/markedletters.h"

#include <algorithm>
#include <string_view>

#include "hwr/recognizer/apexor/accentshape.h"

namespace kavrin::hwr {

namespace {

using Candidate = Recognizer::Candidate;
using Candidates = Recognizer::Candidates;

// Below its dot or accent, an i is a stem.
bool AddStems(Candidates* letters) {
  constexpr std::u16string_view kStems = u"lı1|!/";
  constexpr int32_t kDot = 300;  // what its templates take off for the dot that isn't there
  constexpr int32_t kBest = 5000;
  for (Candidate& letter : *letters) {
    if (letter.text[0] == u'i') letter.score = std::min(letter.score + kDot, kBest);
  }
  // The count is taken before the loop, because "ı" is itself a stem: going on to the added
  // letters would never end.
  for (uint32_t i = 0, count = letters->size(); i < count; ++i) {
    if (kStems.find((*letters)[i].text[0]) == kStems.npos) continue;
    // Several stems add the same three letters again. PutAccents later keeps the best of them.
    for (const WideChar c : {u'ı', u'i', u'I'}) {
      Candidate letter = (*letters)[i];
      letter.text[0] = c;
      if (!letters->PushBack(std::move(letter))) return false;
    }
  }
  return true;
}

// Adds the letters with each accent that they may have.
bool PutAccents(const Candidates& letters, const AccentCosts& costs, SCRB::EngineHandler* engine, Candidates* out) {
  for (const Candidate& letter : letters) {
    for (int i = 0; i < kAccents; ++i) {
      // What is left must be above zero. A cost of INT32_MAX thus rules an accent out, which
      // PutTones makes use of.
      if (costs[i] >= letter.score) continue;
      const WideChar marked = PutAccent(letter.text[0], static_cast<Accent>(i));
      if (marked == 0 || !engine->CanAnswer(marked)) continue;
      const int32_t score = letter.score - costs[i];
      Candidate* const same =
          std::find_if(out->begin(), out->end(), [=](const auto& c) { return c.text[0] == marked; });
      // The letter may come from another plain letter or have been in the list before; it stays
      // there once, with the better score.
      if (same != out->end()) {
        same->score = std::max(same->score, score);
        continue;
      }
      Candidate candidate = letter;
      candidate.text[0] = marked;
      candidate.score = score;
      if (!out->PushBack(std::move(candidate))) return false;
    }
  }
  return true;
}

// Vietnamese vowels may bear a tone above their own mark.
bool PutTones(const LetterMarks& marks, const Candidates& letters, SCRB::EngineHandler* engine, Candidates* out) {
  // Each mark in turn is taken for the vowel's own, and the rest for the tone, so the order of the
  // strokes doesn't matter. For "ấ", the first step makes "â" of "a" and the second adds the
  // acute, each taking off its cost.
  for (uint32_t i = 0; i < marks.count; ++i) {
    AccentCosts own = JudgeAccent({&marks.above[i], 1}, marks.height);
    for (int k = 0; k < kAccents; ++k) {
      if (k != kCircumflex && k != kBreve) own[k] = INT32_MAX;
    }
    std::array<Range, LetterMarks::kMost> rest;
    // Marks are told apart by address, not by content, so exactly one is left out.
    Range* const end = std::copy_if(marks.above.begin(), marks.above.begin() + marks.count, rest.begin(),
                                    [&](const Range& mark) { return &mark != &marks.above[i]; });
    Candidates vowels;
    if (!PutAccents(letters, own, engine, &vowels) ||
        !PutAccents(vowels, JudgeAccent({rest.begin(), end}, marks.height), engine, out)) {
      return false;
    }
  }
  return true;
}

// Candidates whose accents are unlike all marks lose a share of what these cost.
void LowerOthers(const LetterMarks& marks, AccentCosts costs, Candidates* candidates) {
  // Together, the two marks of "ấ" may look like neither accent. Each accent therefore costs the
  // least that all marks or a single one would ask.
  for (uint32_t i = 0; marks.count > 1 && i < marks.count; ++i) {
    const AccentCosts own = JudgeAccent({&marks.above[i], 1}, marks.height);
    for (int k = 0; k < kAccents; ++k) costs[k] = std::min(costs[k], own[k]);
  }
  for (Candidate& candidate : *candidates) {
    // Accents come off one at a time, so a letter with two pays half the cost of both.
    for (AccentedLetter l = TakeAccent(candidate.text[0]); l.accent != kAccents; l = TakeAccent(l.letter)) {
      // These costs judge marks above, so accents from kDotBelow on are passed over; this relies
      // on the order of the Accent values.
      if (l.accent < kDotBelow) candidate.score = std::max(0, candidate.score - costs[l.accent] / 2);
    }
  }
}

}  // namespace

// The plain letters are taken by value, as they are changed on the way. After false, the
// candidates may already be altered in part.
bool AddMarkedLetters(const LetterMarks& marks, Candidates plain, SCRB::EngineHandler* engine, Candidates* candidates) {
  if (!AddStems(&plain)) return false;
  if (marks.tail != nullptr) {
    const AccentCosts costs = JudgeTail(*marks.tail, marks.height);
    if (marks.count == 0) return PutAccents(plain, costs, engine, candidates);
    Candidates letters;
    if (!PutAccents(plain, costs, engine, &letters)) return false;
    // From here on only letters with a tail accent go on, since the tail has to be accounted for.
    plain.Swap(letters);
  }
  const AccentCosts costs = JudgeAccent({marks.above.begin(), marks.count}, marks.height);
  // This must come before anything is added, or the new letters would pay for their accents twice.
  LowerOthers(marks, costs, candidates);
  // Whether the engine may answer "ấ" stands for whether tones are wanted at all.
  const bool has_tones = marks.count > 1 && engine->CanAnswer(u'ấ');
  return (!has_tones || PutTones(marks, plain, engine, candidates)) && PutAccents(plain, costs, engine, candidates);
}

}  // namespace kavrin::hwr
