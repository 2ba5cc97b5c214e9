#pragma once

#include <map>
#include <string>
#include <vector>

#include "common/ink_file.h"

namespace models {

// Writes texts with the letters of ink samples, side by side as a hand does that doesn't join them, and as large as on
// a phone.
//
//   Composer pen(samples);                 // ink/latin.ink, or one writer's letters
//   if (pen.CanWrite(text)) strokes = pen.Write(text, 0);
class Composer {
 public:
  // Samples of single characters. Of plain kana and the sound marks it also makes those with a mark and the small ones.
  // Letters that were recorded one by one have no common base line: with a pattern, whose
  // letters have one, each gets the height and the place of the pattern's first sample of that letter.
  explicit Composer(const std::vector<InkSample>& letters, const std::vector<InkSample>& pattern = {});

  // Whether it has all the letters.
  bool CanWrite(const std::u16string& text) const;
  // "\n" begins a line, a blank a word. Other numbers choose other samples and gaps. Letters that it hasn't stay out.
  std::vector<InkStroke> Write(const std::u16string& text, unsigned number) const;

 private:
  // The letter moved so that its left edge is at 0.
  struct Letter {
    std::vector<InkStroke> strokes;
    int width;
  };
  void AddKana();
  std::map<char16_t, std::vector<Letter>> letters_;
};

}  // namespace models
