#pragma once

#include <chrono>
#include <string>
#include <utility>
#include <vector>

#include "common/ink_file.h"
#include "scrb/scrb.h"

namespace models {

// A word's readings, the best first.
using Word = std::vector<std::u16string>;
// The words of each line.
using Lines = std::vector<std::vector<Word>>;

// The first readings, with blanks between words and "\n" between lines.
std::u16string TextOf(const Lines& lines);
// Whether the text was read in as many words and lines, and each word is among its first `count` readings.
bool IsAmongFirst(size_t count, const std::u16string& text, const Lines& lines);
// The same in small letters.
std::u16string IgnoreCase(std::u16string text);
Lines IgnoreCase(Lines lines);
// How many letters of a text were read wrongly, left out or added. Their case doesn't count.
size_t CountWrongLetters(const std::u16string& text, const std::u16string& read);
// To print: with "/" between lines.
std::string OnOneLine(std::u16string text);

// Takes "--wrong" out of a program's arguments if it stands first there.
bool TakeWrongFlag(int* argc, char*** argv);

// Reads ink through the C interface with the settings of one request. One at a time: there is one engine in a process.
class Reader {
 public:
  // Language ids and options are those of the C interface.
  Reader(const std::string& model_folder, int language, int options, int mode);
  Reader(const Reader&) = delete;
  Reader& operator=(const Reader&) = delete;
  ~Reader();

  // Reads another language beside the first one.
  void AddLanguage(int language);
  // Reads other languages from now on: their ids and options.
  void Choose(const std::vector<std::pair<int, int>>& languages, int mode);
  void SetCandidateSize(int count);
  // Where the ink is written, from 0,0 on, and how much of its height letters take, in percent.
  void SetWritingArea(int width, int height, int size_rate);
  void SetUserCharSet(const std::u16string& characters);
  // Tells the size of the area that the following inks are written in; 0 for none.
  void SetWritingArea(int width, int height);

  // From now on, prints all that is read: a line of text for every word, with its type, strokes, score and readings.
  void PrintAnswers() { prints_answers_ = true; }

  // Empty when nothing was recognised.
  Lines Read(const std::vector<InkStroke>& strokes);

  // Time spent in recognition, without that of the first ink, which loads the models.
  std::chrono::duration<double, std::micro> time() const { return time_; }

 private:
  SCRBSetting setting_;
  SCRBInk ink_;
  SCRBResult result_;
  bool loaded_ = false;
  bool prints_answers_ = false;
  std::chrono::duration<double, std::micro> time_{};
};

// The language id of the C interface for the script of a character; -1 when the library has no recogniser for it.
int LanguageOf(char16_t c);

}  // namespace models
