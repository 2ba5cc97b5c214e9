/*
 * Picks a pen by the text's first character: if the Hangul pen has it, that pen writes, otherwise
 * the plain one does. Latin words written in one go take a path of their own through the joined
 * pen. The constructors fill all three pens from one set of letters, and the other methods leave
 * them as they are. Ask CanWrite before Write, and CanJoin before WriteJoined.
 */
#include "common/hand.h"

#include <algorithm>
#include <set>

namespace models {
namespace {

constexpr double kWordGap = 1.2;  // heights of a small letter, between joined words

std::vector<InkSample> Complete(std::vector<InkSample> letters, const std::vector<InkSample>& drawings) {
  std::set<std::u16string> own;
  for (InkSample& letter : letters) {
    own.insert(letter.text);
    if (letter.text[0] < u'ㄱ' || letter.text[0] > u'ㅣ') continue;
    letter.strokes = InSchoolOrder(WithoutDots(letter.strokes, drawings, letter.text), drawings, letter.text);
  }
  std::copy_if(drawings.begin(), drawings.end(), std::back_inserter(letters),
               [&own](const InkSample& drawing) { return own.count(drawing.text) == 0; });
  return letters;
}

}  // namespace

Hand::Hand(const std::vector<InkSample>& drawings) : pen_(drawings), hangul_pen_(drawings) {
  joined_pen_.AddLetters(drawings);
}

// Relies on pen_ being declared first: its initializer assigns the completed set back to
// `letters`, which the other two pens then read.
Hand::Hand(std::vector<InkSample> letters, const std::vector<InkSample>& drawings)
    : pen_(letters = Complete(std::move(letters), drawings), drawings), hangul_pen_(letters) {
  joined_pen_.AddLetters(letters);
}

bool Hand::CanWrite(const std::u16string& text) const {
  // After a Hangul beginning, the rest must be Hangul or blanks.
  if (!hangul_pen_.CanWrite(text[0])) return pen_.CanWrite(text);
  return std::all_of(text.begin(), text.end(), [this](char16_t c) { return c == u' ' || hangul_pen_.CanWrite(c); });
}

std::vector<InkStroke> Hand::Write(const std::u16string& text, unsigned number) const {
  return hangul_pen_.CanWrite(text[0]) ? hangul_pen_.WriteLine(text, number) : pen_.Write(text, number);
}

bool Hand::CanJoin(const std::u16string& text) const {
  std::u16string letters = text;
  std::erase(letters, u' ');
  return joined_pen_.CanWrite(ToUtf8(letters));
}

std::vector<InkStroke> Hand::WriteJoined(const std::u16string& text, unsigned number) const {
  std::vector<InkStroke> strokes;
  int left = 100;
  for (size_t begin = 0; begin < text.size();) {
    const size_t end = std::min(text.size(), text.find(u' ', begin));
    const JoinedWord word =
        joined_pen_.Write(ToUtf8(text.substr(begin, end - begin)), {.left = left, .number = number});
    for (const InkPoint& point : word.points) {
      if (point.y == -1) {
        strokes.emplace_back();
      } else {
        strokes.back().push_back(point);
        left = std::max(left, point.x);
      }
    }
    // A lift opens a stroke, so the word's last lift leaves an empty one.
    strokes.pop_back();
    // Two blanks in a row make an empty word, which adds just this gap: 1.2 * 90 = 108.
    left += static_cast<int>(kWordGap * word.x_height);
    begin = end + 1;
  }
  return strokes;
}

}  // namespace models
