#pragma once

#include <memory>
#include <string>
#include <vector>

#include "common/joined.h"
#include "recognizer/cutnet.h"
#include "recognizer/letternet.h"
#include "recognizer/prototypes.h"
#include "recognizer/search.h"

namespace models {

// Makes the letter prototypes of the joined-writing search: writes words with each pen, cuts their strings into
// letters, and counts over all samples of a letter what its elements look like. The letters of a folder with people's
// ink (see people.h) join these.
recognizer::Prototypes MakePrototypes(const std::vector<JoinedPen>& pens, const std::vector<std::string>& words,
                                      const std::string& people);

// Reads a table as letter_prototypes prints it: a string a line.
[[nodiscard]] bool ReadTable(const std::string& path, recognizer::Prototypes* prototypes);

// What a search compares letters with, instead of what is compiled in.
struct Tables {
  // Those that letter_prototypes, letter_net and cut_net printed: LETTERS,LETTER_NET,CUT_NET. False when one is of
  // another version.
  [[nodiscard]] bool Read(const std::string& paths);
  void Use(recognizer::SearchSettings* settings) const;

  recognizer::Prototypes prototypes;
  std::unique_ptr<recognizer::LetterNet> net;
  std::unique_ptr<recognizer::CutNet> cut_net;
};

// The words of a list, a word a line, that have only small letters and apostrophes; in Latin-1, with
// accented letters on request.
std::vector<std::string> ReadWords(const std::string& path, bool accented = false);

// A pen for each writer of the ink files; writers without all small letters stay out. Each
// letter is also written anew so many times.
std::vector<JoinedPen> MakePens(const std::vector<std::string>& paths, const std::vector<std::string>& writers,
                                unsigned bent = 0);

// Gives a pen what its writer's file lacks: capitals, digits, signs and accents, as drawn in ink/. Each
// number writes them another way.
void AddOthers(const std::vector<InkSample>& samples, unsigned number, JoinedPen* pen);

// The pens that learn: those of some files, each INK_FILE or INK_FILE:WRITER,WRITER... The project's own capitals,
// digits, signs and accents do for all hands, each of which writes them its own way.
std::vector<JoinedPen> MakeAllPens(const std::vector<std::string>& arguments);

}  // namespace models
