/*
 * Cuts the element string of a word into a sample for each letter. The cuts must be known by then;
 * without them it adds nothing.
 */
#include "cursive/spelled_word.h"

#include "lowlevel/lowlevel.h"
#include "recognizer/boxes.h"

namespace models {

void AddLetters(const SpelledWord& word, Letters* letters) {
  const lowlevel::xrdata_type& xr = word.ink.string();
  for (size_t i = 0; i + 1 < word.cuts.size(); ++i) {
    // Cuts 0, 5, 9 give elements 1 to 5 and 6 to 9, less breaks at the end.
    const int begin = word.cuts[i];
    int end = word.cuts[i + 1];
    while (end > begin && lowlevel::X_IsBreak(&xr.elements[end])) --end;
    if (end == begin) continue;
    Sample sample = {.elements = {xr.elements + begin + 1, xr.elements + end + 1},
                     .alone = word.text.size() == 1,
                     .composed = word.composed};
    if (word.line.height > 0) {
      lowlevel::_RECT box;
      recognizer::GetSymBox(static_cast<uint8_t>(word.text[i]), begin + 1, end + 1, xr, &box, word.language);
      const double x = (box.left + box.right) / 2.0 - word.ink.rc().trace_box.left;
      const double middle = (box.top + box.bottom) / 2.0 - word.line.slope * x;
      // On a level line of height 20 and baseline 100, a box from 80 to 100 gets height 6 and
      // position 7.5.
      sample.height = 6 * (box.bottom - box.top) / word.line.height;
      sample.position = 10 + 5 * (middle - word.line.baseline) / word.line.height;
    }
    (*letters)[word.text[i]].push_back(std::move(sample));
  }
}

}  // namespace models
