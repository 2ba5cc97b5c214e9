// Writes texts with the letters of ink files, and makes an ink file of them: write_ink [--joined] INK OUTPUT TEXT...
//
// With --joined, the pen isn't lifted within a word.

#include <cstdio>
#include <string>

#include "common/hand.h"

int main(int argc, char** argv) {
  const bool joined = argc > 1 && std::string(argv[1]) == "--joined";
  std::vector<models::InkSample> letters;
  if (argc < 4 + joined || !models::ReadInk(argv[1 + joined], &letters)) {
    std::fprintf(stderr, "usage: write_ink [--joined] INK OUTPUT TEXT...\n");
    return 2;
  }
  const models::Hand hand(letters);
  std::vector<models::InkSample> samples;
  for (int i = 3 + joined; i < argc; ++i) {
    const std::u16string text = models::ToUtf16(argv[i]);
    if (joined ? !hand.CanJoin(text) : !hand.CanWrite(text)) {
      std::fprintf(stderr, "%s: a letter is missing\n", argv[i]);
      return 1;
    }
    samples.push_back({text, "1", joined ? hand.WriteJoined(text, 0) : hand.Write(text, 0)});
  }
  return models::WriteInk(argv[2 + joined], samples) ? 0 : 1;
}
