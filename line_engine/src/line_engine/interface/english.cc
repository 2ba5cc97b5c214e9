/*
 * Keeps the list of English results in the workspace: zero-terminated strings, with 0xFFFF between
 * blocks and one more zero at the end. TVRC_GetResult copies the first block through
 * CopyEnglishBlock, and TVRC_GetNextBlockResult steps through the rest. A character read on its
 * own is put at the front of the list, using a copy of the context whose workspace lies behind it.
 */
#include "line_engine/english.h"

#include <algorithm>

namespace line_engine {

namespace {

constexpr uint16_t kBlockEnd = 0xFFFF;

uint16_t* ListIn(const TVRecogContext& context) {
  return reinterpret_cast<uint16_t*>(context.workspace + kEnglishList);
}

const uint16_t* SkipString(const uint16_t* string) {
  while (*string) string++;
  return string + 1;
}

// A character's word stands first, and an apostrophe second where it might be one. Neither comes twice.
void PutFirst(uint16_t first, bool apostrophe, uint16_t* list, uint16_t* spare, const uint16_t* spare_end) {
  // The new list is built in the spare room, as writing in place would overwrite strings not yet
  // read.
  uint16_t* out = spare;
  const auto put = [&](uint16_t code) {
    *out++ = code;
    *out++ = 0;
  };
  put(first);
  if (apostrophe) put('\'');
  const uint16_t* old = list;
  while (*old) {
    if (*old == kBlockEnd) {
      *out++ = *old++;
      continue;
    }
    const uint16_t* const next = SkipString(old);
    // One code and its zero.
    const bool is_single = next - old == 2;
    const bool is_gesture = *old >= 8 && *old <= 32;
    const bool is_there = is_single && (*old == first || (apostrophe && *old == '\''));
    if (!is_gesture && !is_there) {
      // Stops while a unit is still free for the closing zero; the strings left over are dropped.
      if (next - old >= spare_end - out) break;
      out = std::copy(old, next, out);
    }
    old = next;
  }
  *out++ = 0;
  std::copy(spare, out, list);
}

}  // namespace

int32_t CopyEnglishBlock(const uint16_t* block, int32_t limit, uint16_t* out) {
  const uint16_t* end = block;
  int32_t count = 0;
  for (; count < limit && *end && *end != kBlockEnd; count++) end = SkipString(end);
  // The strings "at" and "a" take 5 units, so 10 bytes and 2 for the closing zero.
  if (!out) return static_cast<int32_t>(2 * (end - block)) + 2;
  *std::copy(block, end, out) = 0;
  return count;
}

int32_t TVRC_GetNextBlockResult(TVRecogContext* context, uint16_t* out) {
  // Asking for the size of nothing runs all the checks of TVRC_GetResult without writing.
  if (const int32_t size = TVRC_GetResult(context, 0, nullptr); size < 0) return size;
  if (context->settings.mode != kEnglishMode || context->block_count < 2 ||
      context->current_block + 1 >= context->block_count) {
    return 0;
  }
  context->current_block++;
  const uint16_t* block = ListIn(*context);
  for (uint32_t i = 0; i < context->current_block; i++) {
    while (*block && *block != kBlockEnd) block = SkipString(block);
    // The list ended before the wanted block.
    if (!*block) return 0;
    block++;
  }
  return CopyEnglishBlock(block, 10, out);
}

Result TVX_RecogEngSingleChar(TVRecogContext* context, const InkPoint* ink) {
  if (!context || !ink || context->settings.mode != kEnglishMode || !context->workspace) return kNothing;
  // The list stays at the beginning of the workspace, and the character is read behind it.
  constexpr int32_t kList = kEnglishWorkSpace - kCharacterWorkSpace - 8;
  if (context->workspace_size < kEnglishWorkSpace) return kNothing;
  const uint32_t wanted = context->settings.range;
  // The low bits of the English range each add character classes: 1 gives 0x2E00, and 3 gives
  // 0x7E00.
  uint32_t range = 0x600;
  if (wanted & 0x1) range |= 0x2800;
  if (wanted & 0x2) range |= 0x5000;
  if (wanted & 0x4) range |= 0x8000;
  TVRecogContext single = *context;
  uint16_t found[21];
  // The range must follow the mode, because leaving English mode resets it.
  if (TVRC_SetWorkSpace(&single, context->workspace + kList, context->workspace_size - kList) != kSuccess ||
      TVRC_SetRecogMode(&single, kSingleCharacterMode) != kSuccess || TVRC_SetRecogRange(&single, range) != kSuccess ||
      TVRC_Recognize(&single, ink) != kSuccess) {
    return kNothing;
  }
  const int32_t count = TVRC_GetResult(&single, 10, found);
  if (count < 1) return kNothing;
  bool apostrophe = false;
  // Starts at 1, since the first candidate goes to the front anyway.
  for (int32_t i = 1; i < count; i++) apostrophe = apostrophe || found[2 * i] == '\'';
  uint16_t* const list = ListIn(*context);
  auto* const spare = reinterpret_cast<uint16_t*>(context->workspace + kList / 2);
  // The spare is the second half of the list's room, less 4 units.
  PutFirst(found[0], apostrophe, list, spare, spare + kList / 4 - 4);
  return kSuccess;
}

void CorrectLetterL(const TVRecogContext& context, const InkPoint* ink, CharacterResult* result) {
  constexpr uint32_t kSpaces = 0x4;
  if (result->count != 1 || !(context.settings.range & kSpaces)) return;
  InkBox box;
  if (result->candidates[0].code == 'L' && MeasureInk(ink, -1, &box) == 1 && box.Width() > box.Height()) {
    result->candidates[0].code = ' ';
  }
}

}  // namespace line_engine
