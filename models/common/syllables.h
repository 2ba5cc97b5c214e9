#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "common/ink_file.h"

namespace models {

// Puts the strokes of a letter into the order and direction of that of the samples that is most like it and has as many
// strokes; leaves them alone when there is none.
std::vector<InkStroke> InSchoolOrder(const std::vector<InkStroke>& strokes, const std::vector<InkSample>& school,
                                     const std::u16string& letter);

// Leaves out the smallest strokes as long as they are loose dots, or short ones too many for the letter.
std::vector<InkStroke> WithoutDots(std::vector<InkStroke> strokes, const std::vector<InkSample>& school,
                                   const std::u16string& letter);

// The letters of a final consonant that is made of two, such as ㄳ; else none.
std::u16string_view HalvesOf(char16_t final);

// A syllable and which of its strokes belong to which letter.
struct Syllable {
  std::vector<InkStroke> strokes;
  size_t vowel, final;  // their first strokes; without a final consonant that's the number of all
  // Strokes of the first half of a composite vowel or a tense initial consonant; 0 when there are none or it isn't
  // known.
  int initial_part, vowel_part;
};

// Writes Hangul syllables with the letters of ink samples, each as large as it usually is there.
class SyllableComposer {
 public:
  // Samples of single letters, ㄱ to ㅣ. Final consonants of two letters are made of these.
  explicit SyllableComposer(const std::vector<InkSample>& letters);

  bool CanWrite(char16_t syllable) const;
  // Other numbers choose other samples, sizes and places. About 290 units high.
  Syllable Write(char16_t syllable, unsigned number) const;
  // A line of syllables, with blanks between words.
  std::vector<InkStroke> WriteLine(const std::u16string& text, unsigned number) const;

 private:
  std::map<char16_t, std::vector<std::vector<InkStroke>>> letters_;
};

// Takes the pen-up before a stroke out.
void JoinBefore(size_t stroke, Syllable* syllable);

}  // namespace models
