// What a recogniser has learned from its user, and how that changes its readings.
#pragma once

#include <cstdint>
#include <optional>

#include "dictionary/learner.h"
#include "dictionary/wordlist.h"
#include "recognizer/dicts.h"
#include "recognizer/session.h"

namespace recognizer {

struct Corrections {
  std::optional<dictionary::WordList> list;  // nothing until the program asks for one
  std::optional<dictionary::Learner> learner;
};

// Mends capitals, and puts the reading in front that the word list, the learner or the dictionary prefers to the first.
// Language and mode are those of scrb/hwr.h.
void Correct(const Corrections& corrections, const Dicts& dicts, int32_t language, int32_t mode, Word* word);

}  // namespace recognizer
