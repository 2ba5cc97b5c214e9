#pragma once

#include <cstddef>
#include <span>
#include <string_view>

#include "common/records.h"

// Words of the language, looked up in a read-only image. Its numbers are little-endian:
//
//   0  "KDWR", version 1
//   5  bytes of a character (1 or 2)
//   6  the longest words' length, 10 at most
//   7  bytes behind each word (0 or 1)
//   8  where the words of each length begin among the words, and where the last ones end: 4 bytes each
//      the words, those of one length sorted without their accents, then with them
namespace umber {

inline constexpr int kMaxDictWord = 10;

struct tagKDFDICT {
  std::span<const std::byte> data;
  uint32_t off[kMaxDictWord + 1];  // words of length n begin at off[n - 1] and end at off[n]
  int width;
  int flag;
};

// False for a damaged image; the dictionary stays as it was. The image isn't copied.
bool KDF_ReadDict(tagKDFDICT& dict, std::span<const std::byte> image);
bool KDF_IsValidDict(const tagKDFDICT& dict);
int KDF_GetCurMaxWordLen(const tagKDFDICT& dict);  // 0 for an empty one
bool KDF_SearchData(const tagKDFDICT& dict, std::u16string_view word);
// Finds the word even if its accents are wrong or missing, and puts them right.
bool KDF_SearchDataApprox(const tagKDFDICT& dict, std::span<char16_t> word);

// Readings of a line are compared with the vocabulary that who joins the engine to the framework installs; null removes
// it. Without one there is a dictionary, which nothing attaches for the time being.
void SetVocabulary(bool (*has)(std::u16string_view word));
extern tagKDFDICT _udMainDict;
bool kavLoadMainDict();
int GetDictMaxWordLen();
bool kavCheckWordInDict(std::u16string_view word);
// Only for requests with European languages.
bool kavCheckWordInDictApprox(const tagKAVRC& rc, std::span<char16_t> word);

}  // namespace umber
