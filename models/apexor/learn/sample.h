#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "apexor/ink_preparer.h"
#include "hwr/apexor/match_table.h"

namespace models {

// A character as the template matcher compares it.
struct MatchedInk {
  SCRB::PackedInk packed{SCRB::Ink()};
  std::vector<SCRB::tagPoint> dots;
};

// False for ink that can't be matched: it's too large, or has no more than dots.
bool Prepare(const std::vector<InkStroke>& strokes, InkPreparer* preparer, MatchedInk* out);

// A character that somebody wrote.
struct Sample {
  char16_t letter = 0;
  uint32_t type = 0;  // a request may name it: capitals, digits and so on
  int writer = 0;
  uint32_t times = 1;  // how often it's learnt from in a round
  float share = 1;     // what it counts where looks are learnt
  std::vector<InkStroke> strokes;
  MatchedInk ink;
};

// Brings a character that was written on its own to the size in which the engine gets it.
void ScaleCharacter(std::vector<InkStroke>* strokes);

// Reads words whose fourth column tells the strokes of each letter: "J=0 e=1 f=5,6:0-37" says that J is stroke 0, and
// that f is stroke 5 and the points 0 to 37 of stroke 6. Appends the letters that share no stroke with another one, in
// the size in which the engine gets letters of words: the writer's small letters tell it. False, with a message on
// standard error, when the file can't be read.
bool ReadLettersOfWords(const std::string& path, std::vector<InkSample>* letters);

}  // namespace models
