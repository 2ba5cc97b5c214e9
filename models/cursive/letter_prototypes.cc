// Prints the table of letter prototypes of the joined-writing search, which is compiled in:
//
//   letter_prototypes WORD_LIST PEOPLE INK_FILE[:WRITER,WRITER...]... >
//   cursive_engine/recognizer/src/recognizer/letters.inc
//
// PEOPLE is a folder with words that people wrote (see people.h); the files hold single letters, of which more words
// are composed.
#include <cstdio>
#include <sstream>

#include "cursive/prototype_maker.h"

int main(int argc, char** argv) {
  if (argc < 4) {
    std::fprintf(stderr, "usage: letter_prototypes WORD_LIST PEOPLE INK_FILE[:WRITER,WRITER...]...\n");
    return 2;
  }
  const std::vector<models::JoinedPen> pens = models::MakeAllPens({argv + 3, argv + argc});
  const std::vector<std::string> words = models::ReadWords(argv[1]);
  if (pens.empty() || words.empty()) {
    std::fprintf(stderr, "no writer with all small letters, or no words\n");
    return 1;
  }
  std::istringstream table(models::MakePrototypes(pens, words, argv[2]).Print());
  std::puts("// Printed by models/cursive/letter_prototypes.cc; cursive_engine/README.md tells from what ink.");
  for (std::string line; std::getline(table, line);) std::printf("\"%s\\n\"\n", line.c_str());
}
