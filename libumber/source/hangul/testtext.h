/*
 * Helpers for tests that build results by hand or compare them as readable text.
 */
#pragma once

#include <string>

#include "common/records.h"
#include "hangul/codes.h"

namespace umber {

inline std::string ToUtf8(char16_t c) {
  if (c < 0x80) return {static_cast<char>(c)};
  // Three bytes carry 4, 6 and 6 bits: U+AC00 becomes EA B0 80.
  return {static_cast<char>(0xE0 | c >> 12), static_cast<char>(0x80 | (c >> 6 & 63)),
          static_cast<char>(0x80 | (c & 63))};
}

// Distances rise evenly: a first of 30 and a step of 10 give 30, 40, 50.
inline tagKAVRESULT MakeResult(std::u16string_view codes, int32_t first, int32_t step, uint16_t info = 0) {
  tagKAVRESULT result;
  result.Clear();
  for (const char16_t code : codes) {
    result.udCandList[result.nCand] = {code, info, first + step * result.nCand, {}};
    ++result.nCand;
  }
  return result;
}

// "ㄱ:30 ㄴ:40"
inline std::string Show(const tagKAVRESULT& result) {
  std::string text;
  for (int i = 0; i < result.nCand; ++i) {
    text +=
        (i == 0 ? "" : " ") + ToUtf8(result.udCandList[i].unCode) + ":" + std::to_string(result.udCandList[i].nDist);
  }
  return text;
}

}  // namespace umber
