#pragma once

#include <cstdint>
#include <string_view>

#include "wesra/fixedstring.h"

namespace kavrin::wesra {

struct Work;

// What the spacing knows of single words. A path search asks for the same words thousands of times, so the last answers
// are remembered; a new one takes the place of an older one with the same hash. They hold for the options that the
// words were analysed with: call Clear behind a change.
class WordMemory {
 public:
  // Words are KS C 5601. IsAnalysed also tells the pattern of the best analysis.
  bool IsAnalysed(std::string_view word, Work* work, uint8_t* pattern = nullptr);
  bool IsCompound(std::string_view word);

  void Clear() {
    for (Answer& answer : answers_) answer = Answer();
  }

 private:
  static constexpr size_t kLongest = 39;  // longer words aren't analysed
  static constexpr size_t kAnswers = 2048;

  enum State : uint8_t { kUnasked, kNo, kYes };
  struct Answer {
    FixedString<kLongest> word;
    uint8_t pattern = 0;
    State analysed = kUnasked;
    State compound = kUnasked;
  };

  // Where the answers for a word go; forgets those for another word.
  Answer& Find(std::string_view word);

  Answer answers_[kAnswers];
};

}  // namespace kavrin::wesra
