#pragma once

#include <string>
#include <vector>

#include "common/compose.h"
#include "common/joined.h"
#include "common/syllables.h"

namespace models {

// Writes texts of any script as one person does, with the letters of ink samples.
//
//   Hand hand(samples);
//   if (hand.CanWrite(u"안녕하세요")) strokes = hand.Write(u"안녕하세요", 0);
class Hand {
 public:
  // The drawings have all letters on one line, in school order. Letters that were recorded one by one need them; those
  // that the person hasn't written are taken from there.
  explicit Hand(const std::vector<InkSample>& drawings);
  Hand(std::vector<InkSample> letters, const std::vector<InkSample>& drawings);

  bool CanWrite(const std::u16string& text) const;
  // "\n" begins a line, a blank a word. Other numbers choose other samples and gaps.
  std::vector<InkStroke> Write(const std::u16string& text, unsigned number) const;

  // The same for Latin words written in one go.
  bool CanJoin(const std::u16string& text) const;
  std::vector<InkStroke> WriteJoined(const std::u16string& text, unsigned number) const;

 private:
  Composer pen_;
  SyllableComposer hangul_pen_;
  JoinedPen joined_pen_;
};

}  // namespace models
