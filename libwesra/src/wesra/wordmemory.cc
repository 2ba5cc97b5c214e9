/*
 * Remembers whether words can be analysed and whether they are compound nouns, in a table where a
 * word's hash picks its one slot. The two answers share the slot, but each is worked out only when
 * first asked for.
 */
#include "wesra/wordmemory.h"

#include "wesra/decomposition.h"
#include "wesra/records.h"
#include "wesra/sentence.h"

namespace kavrin::wesra {

bool WordMemory::IsAnalysed(std::string_view word, Work* work, uint8_t* pattern) {
  // Here *pattern stays as it was; a word without a best analysis sets it to 0.
  if (word.empty() || word.size() > kLongest) return false;
  Answer& answer = Find(word);
  if (answer.analysed == kUnasked) {
    ZelmWord analysed;
    AnalyseWord(word, &analysed, work);
    answer.analysed = analysed.status == wesra::kAnalysed ? kYes : kNo;
    if (const KWord* best = analysed.best()) answer.pattern = best->pattern;
  }
  if (pattern != nullptr) *pattern = answer.pattern;
  return answer.analysed == kYes;
}

bool WordMemory::IsCompound(std::string_view word) {
  if (word.empty() || word.size() > kLongest) return IsCompoundNoun(word);
  Answer& answer = Find(word);
  if (answer.compound == kUnasked) answer.compound = IsCompoundNoun(word) ? kYes : kNo;
  return answer.compound == kYes;
}

WordMemory::Answer& WordMemory::Find(std::string_view word) {
  uint32_t hash = 2166136261u;
  for (const char c : word) hash = (hash ^ static_cast<uint8_t>(c)) * 16777619u;
  // The shift mixes high bits into the low 11 that the remainder keeps.
  Answer& answer = answers_[(hash ^ hash >> 15) % kAnswers];
  if (answer.word.view() != word) {
    answer = Answer();
    answer.word.Assign(word);
  }
  return answer;
}

}  // namespace kavrin::wesra
