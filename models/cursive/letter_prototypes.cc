// Prints the table of letter prototypes of the joined-writing search, which is compiled in:
//
//   letter_prototypes WORD_LIST INK_FILE[:WRITER,WRITER...]... > cursive_engine/recognizer/src/recognizer/letters.inc
#include <cstdio>
#include <sstream>

#include "prototype_maker.h"

// How many times each letter is also written anew, as it might have come out another day.
constexpr unsigned kBent = 6;

int main(int argc, char** argv) {
  if (argc < 3) {
    std::fprintf(stderr, "usage: letter_prototypes WORD_LIST INK_FILE[:WRITER,WRITER...]...\n");
    return 2;
  }
  std::vector<models::JoinedPen> pens;
  for (int i = 2; i < argc; ++i) {
    const std::string argument = argv[i];
    const size_t colon = argument.rfind(':');
    std::vector<std::string> writers;
    if (colon != argument.npos) {
      std::istringstream list(argument.substr(colon + 1));
      for (std::string writer; std::getline(list, writer, ',');) writers.push_back(writer);
    }
    for (models::JoinedPen& pen : models::MakePens({argument.substr(0, colon)}, writers, kBent))
      pens.push_back(std::move(pen));
  }
  // The project's own capitals, digits, signs and accents do for all hands, each of which writes them its own way.
  std::vector<models::InkSample> others;
  for (int i = 2; i < argc; ++i) {
    const std::string argument = argv[i];
    models::ReadInk(argument.substr(0, argument.rfind(':')), &others);
  }
  for (size_t i = 0; i < pens.size(); ++i)
    models::AddOthers(others, static_cast<unsigned>(i * others.size()), &pens[i]);
  const std::vector<std::string> words = models::ReadWords(argv[1]);
  if (pens.empty() || words.empty()) {
    std::fprintf(stderr, "no writer with all small letters, or no words\n");
    return 1;
  }
  std::istringstream table(models::MakePrototypes(pens, words).Print());
  std::puts("// Printed by models/cursive/letter_prototypes.cc; cursive_engine/README.md tells from what ink.");
  for (std::string line; std::getline(table, line);) std::printf("\"%s\\n\"\n", line.c_str());
}
