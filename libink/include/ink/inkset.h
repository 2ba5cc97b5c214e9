#pragma once

#include <memory>

#include "hwr/trace.h"
#include "ink/segment.h"
#include "ink/verify.h"
#include "porting/string.h"

namespace kavrin::ink {

// The runs of text between delimiters, which stay parts of `text`.
MutableArray<WideString::View> Tokenise(WideString::View text, WideString::View delimiters);

// A handwriting sample: ink and what it says.
struct InkBlock {
  InkBlock() = default;
  InkBlock(const InkBlock& other);
  InkBlock(InkBlock&&) noexcept = default;
  InkBlock& operator=(InkBlock other) noexcept;

  // Empties everything but the deleted strokes and the words.
  void Clear();

  // As the functions of SegmentArray, with the text and ink of the sample.
  Result GetText(const RangeType& range, WideString* out) const;
  Result GetTrace(const RangeType& range, hwr::Trace* out) const;

  // Marks where lines end: where a character lies wholly to the left of the one before it, and at the end. Fails for
  // less than two characters, and then marks the end only.
  Result LineSegmentationByCharacterSegment();
  // Puts all lines side by side. The text keeps its line feeds, the ink its marks. Answers 1.
  int32_t MakeOneLine();
  // Appends a sample as a line below the others. An empty sample becomes a copy of it. Answers 1.
  int32_t AddLine(const InkBlock& line);

  // Appends the words of the text to `words`.
  void MakeWord();
  // The word of a character, blanks and line feeds not counted; the number of words for one behind the last.
  int32_t GetWordIndex(int32_t character) const;
  // Whether this is a normal sample with a segment for every character.
  bool IsCorrectSegment() const;

  WideString text;     // words parted by blanks, lines by line feeds
  hwr::Trace trace;    // each stroke closed by a mark
  int32_t attrib = 0;  // 0 for a normal sample
  SegmentArray segments;
  MutableArray<MutableArray<int32_t>> words;  // for each word, the key of each character's first piece
  std::unique_ptr<Verify> verify;             // may be null
};

struct Date {
  int32_t year;
  int32_t month;
  int32_t day;
  friend bool operator==(const Date&, const Date&) = default;
};

struct Version {
  int32_t major = 0;
  int32_t minor = 0;
  int32_t revision = 0;
  friend bool operator==(const Version&, const Version&) = default;
};

// Samples in the order of their file, with who wrote them and how.
class InkSet : public MutableArray<InkBlock> {
 public:
  static constexpr Date kNoDate = {80, 1, 1};

  WideString description;
  int32_t language = 0;
  Date create_date = kNoDate;
  int32_t style = 0;
  WideString writer;
  int32_t mother_tongue = 0;
  int32_t habitation = 0;
  int32_t gender = 0;
  int32_t hand = 0;
  Date birthday = kNoDate;
  int32_t source = 0;
  int32_t collect_nation = 0;
  int32_t device = 0;
  int32_t filtering = 0;
  Version segmentation_version;
  Version verification_version;
  Version version;  // of the file format; major and minor
};

}  // namespace kavrin::ink
