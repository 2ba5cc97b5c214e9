#pragma once

#include <cstdint>

namespace line_engine {

// Results as UTF-8, each with a 0 behind it and another 0 at the end. Up to six bytes a code, as the older standard has
// it.

// Bytes written, or needed when `out` is null; 0 for codes from 2^31 on.
int32_t EncodeUtf8(uint32_t code, char* out);
// Bytes read; 0, and `code` as it was, for anything malformed.
int32_t DecodeUtf8(const char* in, uint32_t* code);

// Each returns how many results there are, or the bytes needed when `out` is null. Counts are 1 to 10.
int32_t CandidatesToUtf8(const uint16_t* candidates, int32_t count, char* out);
int32_t TextsToUtf8(const uint16_t* texts, int32_t count, char* out);
// The strings of a block of the English list, up to `count`.
int32_t BlockToUtf8(const uint16_t* block, int32_t count, char* out);

}  // namespace line_engine
