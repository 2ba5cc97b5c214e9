#pragma once

#include "common/records.h"

// Letters of one shape that differ only in height and in their place on the line, as c and C, comma and apostrophe, or
// kana and small kana.
namespace umber {

// Where the line would be if a box held the code.
struct tagBASEPOS {
  int32_t nOffset;  // offset class of the code
  int32_t nCenterX;
  int32_t nBase;  // y of the base line
  int32_t nSize;  // height of a capital; 0 for an empty record
};

// Codes of one class stand alike on the line; 0 for capitals, digits and all codes without a class of their own.
int AOFFSET_GetOffsetOfCode(char16_t code);
// False for code 0.
bool AOFFSET_GetBasePosition(char16_t code, const tagKAVRECT& box, tagBASEPOS* position);

// The codes of the same shape that the request admits, in the order of preference. Some count only if the matcher found
// them, too.
inline constexpr int kMaxSameShapes = 4;
struct SameShapes {
  int count;
  char16_t codes[kMaxSameShapes];
  const char16_t* begin() const { return codes; }
  const char16_t* end() const { return codes + count; }
};
SameShapes AOFFSET_GetSameShapes(const tagKAVRC& rc, char16_t code, const tagKAVRESULT& result);

// Whether a character read as code, in this box, may be alt instead: the line's base and the height of its capitals
// tell. alt is one of AOFFSET_GetSameShapes.
enum class Shift {
  kCode,   // it may
  kClass,  // any code of alt's offset class may stand here
  kKeep,   // it may not
};
Shift AOFFSET_GetShiftMethod(const tagKAVRC& rc, char16_t code, char16_t alt, int32_t size, int32_t base,
                             const tagKAVRECT& box);

}  // namespace umber
