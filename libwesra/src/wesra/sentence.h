#pragma once

#include <string_view>

#include "wesra/records.h"

// From a text to the ranked analyses of its words.
namespace kavrin::wesra {

// Analyses a whole sentence in KS C 5601 (or Johab, as the options say) into work->out.
void AnalyseSentence(std::string_view text, Work* work);

// One KS C 5601 word of under 40 bytes, scored; a longer one gets no analysis. `word` may belong to work->out.
void AnalyseWord(std::string_view ksc_word, ZelmWord* word, Work* work);

// The steps behind them, for a word in Johab. The record must be clear.
WordStatus AnalyseJohabWord(std::string_view text, ZelmWord* word, Work* work);
WordStatus AnalyseHangul(std::string_view text, ZelmWord* word, Work* work);

}  // namespace kavrin::wesra
