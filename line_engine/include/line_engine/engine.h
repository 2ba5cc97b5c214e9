#pragma once

#include <cstddef>

#include "line_engine/character.h"
#include "line_engine/line_model.h"

namespace line_engine {

// The engine's calls for Chinese. The caller owns all memory: a context, which starts out as zeros, a workspace, the
// dictionary image and the ink. Contexts share nothing that is written.
//
//   TVRecogContext context{};
//   TVRC_SetWorkSpace(&context, buffer, size);
//   TVRC_SetRecogDic(&context, image, image_size);
//   TVRC_SetRecogMode(&context, kSingleCharacterMode);
//   TVRC_SetRecogRange(&context, 0);
//   if (TVRC_Recognize(&context, ink) == kSuccess) count = TVRC_GetResult(&context, 10, out);

enum RecognitionMode : int32_t {
  kSingleCharacterMode = 1,
  kLineMode = 2,
  kEnglishMode = 3,
  kReservedMode = 5,
};

// Usable bytes of the workspace; kCharacterWorkSpace for single characters.
inline constexpr int32_t kLineWorkSpace = 153600;
inline constexpr int32_t kEnglishWorkSpace = 204800;

struct TVRecogContext {
  // What settings decide. The checksum tells whether a context was set up at all, and only by the calls below.
  struct Settings {
    char magic[8];
    int32_t mode;
    int32_t language;
    uint32_t range;
    int32_t candidate_count;
    WritingBox input_box;  // counts when it has a width and a height
  } settings;
  uint32_t checksum;
  uint32_t recognized;
  // Of a list of English words: english.h.
  uint32_t block_count;
  uint32_t current_block;

  unsigned char* workspace;
  int32_t workspace_size;

  const unsigned char* dictionary;
  // The sections of the dictionary, up to its end; null when they are absent.
  struct Section {
    const unsigned char* data;
    size_t size;
  };
  enum SectionName { kCharacters, kModel, kEnglish, kWords, kTraditional, kTraditionalModel, kPresystem, kSections };
  Section sections[kSections];
  CharacterModel characters;
  // Of the two searches for lines. A damaged one counts as missing.
  LineModel simplified;
  LineModel traditional;
};

Result TVRC_SetWorkSpace(TVRecogContext* context, void* buffer, int32_t size);
// Checks the image. kNoModel for one that is damaged; the context then keeps what it had.
Result TVRC_SetRecogDic(TVRecogContext* context, const void* image, size_t size);
Result TVRC_SetRecogMode(TVRecogContext* context, int32_t mode);
// 0 stands for the dictionary's default.
Result TVRC_SetRecogRange(TVRecogContext* context, uint32_t range);
Result TVRC_SetInputBox(TVRecogContext* context, const WritingBox& box);
Result TVRC_GetInputBox(const TVRecogContext* context, WritingBox* box);

// Results of the ink before are gone, whatever the answer. kNoResult for a line without a text.
Result TVRC_Recognize(TVRecogContext* context, const InkPoint* ink);

// At most `count` results, and no more than 10, each with a 0 behind it and another 0 at the end: single characters, or
// texts of kMaxLineCodes codes at most. Returns how many there are, the bytes needed when `out` is null, or a Result
// below 0.
int32_t TVRC_GetResult(const TVRecogContext* context, int32_t count, uint16_t* out);

// Which entries of the ink a character of a line's text was read from: the first one, and its last stroke end. Both are
// 0 for a space, or when there is no such character.
struct InkRange {
  int32_t first;
  int32_t end;
};
InkRange TVRC_GetCharacterInk(const TVRecogContext* context, int32_t text, int32_t place);

// What else that character might be, read again from the same ink: codes with a 0 behind each, and another 0 at the
// end. Returns as TVRC_GetResult does; 0 for spaces.
int32_t TVRC_GetSegCharCand(const TVRecogContext* context, const InkPoint* ink, int32_t text, int32_t place,
                            uint16_t* out);

}  // namespace line_engine
