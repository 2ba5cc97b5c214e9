#pragma once

#include <memory>

#include "hwr/trace.h"
#include "ink/segment.h"
#include "ink/verify.h"
#include "porting/string.h"

namespace kavrin::ink {

// A handwriting sample: ink and what it says.
struct InkBlock {
  InkBlock() = default;
  InkBlock(const InkBlock& other);
  InkBlock(InkBlock&&) noexcept = default;
  InkBlock& operator=(InkBlock other) noexcept;

  // Empties everything but the deleted strokes and the words.
  void Clear();

  WideString text;     // words parted by blanks, lines by line feeds
  hwr::Trace trace;    // each stroke closed by a mark
  int32_t attrib = 0;  // 0 for a normal sample
  SegmentArray segments;
  MutableArray<MutableArray<int32_t>> words;  // for each word, the first piece of each character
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
