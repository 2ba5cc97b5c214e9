/*
 * Decides where a text has spaces, judging by the gaps between the blocks of its characters.
 * AppendSpace offers a path with one more space behind a letter, PruneSpaces drops the spaces of a
 * path that don't stand out from the gaps within its words, and InsertSpaces adds some where
 * letters lie far apart. A space has no entry in ends, so the loops count characters apart from
 * places in the text.
 */
#include "line_engine/line/spacing.h"

#include <algorithm>

namespace line_engine {

namespace {

template <typename Test>
void RemoveSpaces(Path* path, const Test& is_wrong) {
  // The test gets a place in the text as it was before this call, and the number of characters
  // before that place. Writing in place works because kept never passes i.
  int kept = 0, characters = 0;
  for (int i = 0; i < path->length; i++) {
    const bool is_space = path->text[i] == kTextSpace;
    if (is_space && is_wrong(i, characters)) continue;
    characters += !is_space;
    path->text[kept++] = path->text[i];
  }
  path->length = static_cast<uint8_t>(kept);
  path->text[kept] = 0;
}

}  // namespace

bool IsLatin(uint16_t code) { return (code >= 0xFF21 && code <= 0xFF3A) || (code >= 0xFF41 && code <= 0xFF5A); }

bool AppendSpace(const Path& path, Path* spaced) {
  if (path.length >= kMaxLineText || !IsLatin(path.text[path.length - 1])) return false;
  *spaced = path;
  spaced->Append(kTextSpace);
  return true;
}

void PruneSpaces(const Blocks& blocks, Path* path) {
  if (path->length >= 2 && path->text[path->length - 1] == kTextSpace) path->text[--path->length] = 0;
  if (path->length == path->characters) return;
  constexpr int kUsualGap = 160;
  const auto gap_after = [&](int character) {
    const int block = path->ends[character];
    return blocks.RelativeGap(block, block + 1);
  };
  // The gaps between the letters of the word so far, and the widest that any word has on average.
  int sum = 0, count = 0, widest = 0, character = 0;
  bool wrong[kMaxLineText] = {};
  for (int i = 1; i < path->length && character + 1 < path->characters; i++) {
    if (path->text[i - 1] == kTextSpace) continue;
    const int block = path->ends[character], gap = gap_after(character);
    if (path->text[i] != kTextSpace) {
      sum += gap;
      count++;
    } else {
      // A word of one letter has no gap within it, so the space behind it needs more than 320.
      // After gaps of 40 and 60 the mean is 50, and the least gap of 128 decides instead.
      const int mean = count ? sum / count : kUsualGap;
      if (count) widest = std::max(widest, mean);
      wrong[i] = blocks.Gap(block, block + 1) <= 32 || gap < 128 || gap <= 2 * mean;
      sum = count = 0;
    }
    character++;
  }
  if (count) widest = std::max(widest, sum / count);
  RemoveSpaces(path, [&](int place, int) { return wrong[place]; });
  if (widest > 0) {
    // The first pass has moved the text, so places in wrong no longer fit; the count of characters
    // still finds the gap. A space that passed beside a narrow word can fall here to a wider one.
    RemoveSpaces(path, [&](int, int characters) { return gap_after(characters - 1) < 2 * widest; });
  }
}

void InsertSpaces(const Blocks& blocks, Path* path) {
  // Gaps as wide as a letter part two of them; among more, a gap stands out from the usual ones.
  constexpr int kLetter = 256, kLeast = 128;
  const auto is_ascii = [](uint16_t code) { return code >= 0xFF01 && code <= 0xFF5E; };
  int gaps[kMaxLineText] = {}, known[kMaxLineText], count = 0;  // before each place
  for (int i = 1, character = 0; i < path->length; i++) {
    const uint16_t before = path->text[i - 1], code = path->text[i];
    if (before == kTextSpace) continue;
    const int block = path->ends[character++];
    if (!is_ascii(before) || !is_ascii(code) || (!IsLatin(before) && !IsLatin(code))) continue;
    gaps[i] = known[count++] = blocks.InkGapAfter(block);
  }
  if (!count) return;
  // The lower median, so that a few wide gaps don't raise the limit: 20, 30 and 200 give 30, the
  // limit becomes 128, and only the last gap gets a space.
  int* const usual = known + (count - 1) / 2;
  std::nth_element(known, usual, known + count);
  const int least = count > 1 ? std::max(2 * *usual, kLeast) : kLetter;
  // From the back, so that the places in gaps still hold for what is left to visit. The copy takes
  // the closing zero along.
  for (int i = path->length - 1; i > 0; i--) {
    if (gaps[i] <= least) continue;
    std::copy_backward(path->text + i, path->text + path->length + 1, path->text + path->length + 2);
    path->text[i] = kTextSpace;
    path->length++;
  }
}

}  // namespace line_engine
