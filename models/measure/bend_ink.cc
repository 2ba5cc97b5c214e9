// Writes the samples of an ink file anew, as other and faster hands would: bend_ink [--joined] INK_FILE OUTPUT
//
// With --joined the pen is never lifted within a character, and corners get round.

#include <cstdio>
#include <string>

#include "common/ink_file.h"
#include "line/bend.h"

int main(int argc, char** argv) {
  const bool joined = argc > 1 && std::string(argv[1]) == "--joined";
  if (argc != 3 + joined) {
    std::fprintf(stderr, "usage: bend_ink [--joined] INK_FILE OUTPUT\n");
    return 2;
  }
  std::vector<models::InkSample> samples;
  if (!models::ReadInk(argv[argc - 2], &samples)) return 1;
  models::Haste haste;
  if (joined) haste.joined = 1;
  // Models are trained with seeds that count up from 1.
  models::Bender hand(0xFFFFFFFF);
  for (models::InkSample& sample : samples) sample.strokes = hand.Write(sample.strokes, haste);
  return models::WriteInk(argv[argc - 1], samples) ? 0 : 1;
}
