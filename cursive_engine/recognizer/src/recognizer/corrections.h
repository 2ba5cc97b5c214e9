// What a recogniser of the C interface has learned from its user, and how that changes its readings.
#pragma once

#include <scrb/hwr.h>

#include <optional>
#include <string>

#include "dictionary/learner.h"
#include "dictionary/wordlist.h"
#include "recognizer/session.h"

namespace recognizer {

struct Corrections {
  std::optional<dictionary::WordList> list;  // nothing until the program asks for one
  std::optional<dictionary::Learner> learner;
};

// Null without a recogniser.
Corrections* CorrectionsOf(HWRRecognizer hwr);

// Mends capitals, and puts the reading in front that the word list, the learner or the dictionary prefers to the first.
void Correct(HWRRecognizer hwr, Word* word);

}  // namespace recognizer
