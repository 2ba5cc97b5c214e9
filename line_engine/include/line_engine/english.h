#pragma once

#include "line_engine/engine.h"

namespace line_engine {

// Calls for lists of English words. They read and rewrite a list that a recogniser of words leaves in the workspace:
// strings with a 0 behind them in blocks, one for each word, with 0xFFFF behind a block and 0 behind the last one.
// Whoever writes such a list sets the context's block_count and recognized.

inline constexpr int32_t kEnglishList = 8;  // where it is in the workspace

// The next block's strings, as TVRC_GetResult has them; 0 when there is none.
int32_t TVRC_GetNextBlockResult(TVRecogContext* context, uint16_t* out);

// Reads the ink as a single character and puts it before the words of the list. kNothing when it can't be read.
Result TVX_RecogEngSingleChar(TVRecogContext* context, const InkPoint* ink);

// A single letter L that is wider than it is tall is a space.
void CorrectLetterL(const TVRecogContext& context, const InkPoint* ink, CharacterResult* result);

// Strings of a block, 10 at most; out may be null. Returns as TVRC_GetResult does.
int32_t CopyEnglishBlock(const uint16_t* block, int32_t limit, uint16_t* out);

}  // namespace line_engine
