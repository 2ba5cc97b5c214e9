/*
 * Implements the calls on a TVRecogContext. A caller gives it a workspace, then a dictionary, then
 * perhaps a mode, range or input box, and only then recognises ink and reads the result. The
 * settings are sealed by a checksum after each change, and Validate turns the context away when
 * magic or checksum fail. Results are not copied out by recognition: they stay in the workspace,
 * which must live until they have been read. Changing the mode or range drops them.
 */
#include "line_engine/engine.h"

#include <algorithm>
#include <cstring>

#include "line_engine/english.h"
#include "line_engine/line/line.h"

namespace line_engine {

namespace {

constexpr char kMagic[8] = "Tulvane";
constexpr int32_t kMaxResults = 10;

// The CRC-32 of the settings' raw bytes, worked out bit by bit. The size is pinned because a
// changed layout would change the sum.
uint32_t ChecksumOf(const TVRecogContext::Settings& settings) {
  static_assert(sizeof(settings) == 32);
  unsigned char bytes[sizeof(settings)];
  std::memcpy(bytes, &settings, sizeof(settings));
  uint32_t crc = 0xFFFFFFFF;
  for (const unsigned char byte : bytes) {
    crc ^= byte;
    for (int bit = 0; bit < 8; bit++) crc = crc >> 1 ^ (crc & 1 ? 0xEDB88320 : 0);
  }
  return ~crc;
}

// The magic is written by TVRC_SetRecogMode and the checksum by Seal, so a zeroed context fails
// until its first mode is set.
bool IsSetUp(const TVRecogContext& context) {
  return !std::memcmp(context.settings.magic, kMagic, sizeof(kMagic)) &&
         context.checksum == ChecksumOf(context.settings);
}

// The workspace keeps its bytes; TVRC_GetResult refuses them while recognized is 0.
void ClearResults(TVRecogContext* context) { context->recognized = context->block_count = context->current_block = 0; }

void Seal(TVRecogContext* context) { context->checksum = ChecksumOf(context->settings); }

bool IsMode(int32_t mode) { return (mode >= kSingleCharacterMode && mode <= kEnglishMode) || mode == kReservedMode; }
bool IsChinese(int32_t mode) { return mode == kSingleCharacterMode || mode == kLineMode; }

// Without an open character model the default is 0, except in English mode, which needs no model
// for it.
uint32_t DefaultRange(const TVRecogContext& context) {
  if (context.settings.mode == kEnglishMode) return 1;
  return context.characters ? context.characters.default_range : 0;
}

// The order of the checks decides which error a caller sees: an unsound context first, then the
// mode, the workspace size and last the dictionary.
Result Validate(const TVRecogContext* context) {
  if (!context || !context->workspace || !IsSetUp(*context)) return kNothing;
  const int32_t mode = context->settings.mode, size = context->workspace_size;
  if (!IsMode(mode)) return kWrongMode;
  const int32_t needed = mode == kSingleCharacterMode ? kCharacterWorkSpace
                         : mode == kLineMode          ? kLineWorkSpace
                         : mode == kEnglishMode       ? kEnglishWorkSpace
                                                      : 1;
  if (size < needed) return kWorkSpaceTooSmall;
  return context->dictionary ? kSuccess : kNoModel;
}

// The result stands at the start of the workspace, and the recogniser works behind it.
CharacterResult* ResultIn(const TVRecogContext& context) {
  return reinterpret_cast<CharacterResult*>(context.workspace);
}

Result RecognizeSingleCharacter(TVRecogContext* context, const InkPoint* ink) {
  const auto& settings = context->settings;
  CharacterRequest request;
  request.model = &context->characters;
  request.language = settings.language;
  request.range = settings.range;
  request.count = std::min(settings.candidate_count, kMaxResults);
  // Candidates get what is left behind the result, rounded down to whole ones.
  request.work = {reinterpret_cast<Candidate*>(context->workspace + sizeof(CharacterResult)),
                  (context->workspace_size - sizeof(CharacterResult)) / sizeof(Candidate)};
  // A box without area counts as none, which is also what a cleared input box gives.
  if (settings.input_box.width > 0 && settings.input_box.height > 0) request.box = &settings.input_box;
  return RecognizeCharacter(ink, request, ResultIn(*context));
}

// The line's recogniser lives in the workspace.
constexpr int32_t kLineOffset = 2048;
// The extra alignment covers the bytes LineIn may skip to reach an aligned start.
static_assert(sizeof(LineRecognizer) + alignof(LineRecognizer) <= kLineWorkSpace - kLineOffset);

LineRecognizer* LineIn(const TVRecogContext& context) {
  const auto start = reinterpret_cast<uintptr_t>(context.workspace + kLineOffset);
  // The negated remainder is the distance to the next boundary: with an alignment of 8, a start 3
  // past a boundary moves on by 5, and an aligned one by 0.
  return reinterpret_cast<LineRecognizer*>(start + -start % alignof(LineRecognizer));
}

// The request points at models inside the context, so it must not outlive it. Recognition and the
// later reading of single characters both build theirs here, and so agree on the settings.
LineRequest LineRequestOf(const TVRecogContext& context) {
  LineRequest request;
  request.characters.model = &context.characters;
  request.characters.language = context.settings.language;
  request.characters.range = context.settings.range;
  request.simplified = &context.simplified;
  request.traditional = &context.traditional;
  return request;
}

Result RecognizeLine(TVRecogContext* context, const InkPoint* ink) {
  LineRecognizer* const line = LineIn(*context);
  // Asked before Reset, so that a busy recogniser keeps its state.
  if (line->IsBusy()) return kNothing;
  line->Reset();
  const LineRequest request = LineRequestOf(*context);
  // A gesture settles the call, and the ink is then not read as a line.
  if (line->ReadGesture(ink, request)) return kSuccess;
  // The end point is counted too: when it stands at index 5, the count is 6.
  int count = 1;
  while (!ink[count - 1].IsInkEnd()) count++;
  return line->Recognize(ink, count, request);
}

// Full-width forms come back as the usual ones.
uint16_t NarrowForm(uint16_t code) {
  // Most forms lie 0xFEE0 above the usual ones, so 0xFF21 becomes 0x41, the letter A. The cases
  // are exceptions to that: 0xFFE5 would otherwise become 0x0105. A zero passes unchanged, which
  // keeps terminators intact.
  switch (code) {
    case 0xFFE5:
      return 0x00A5;
    case 0xFFE1:
      return 0x00A3;
    case 0xFFE3:
      return code;
    default:
      return code >= 0xFF00 ? static_cast<uint16_t>(code - 0xFEE0) : code;
  }
}

// Returns the bytes needed when out is null, and the number of texts otherwise. Texts of 3 and 1
// codes take 4 + 2 units with their terminators and 1 for the closing zero, so 14 bytes.
int32_t GetLineTexts(const LineTexts& texts, int32_t limit, uint16_t* out) {
  const int32_t count = std::min(texts.count, limit);
  int32_t units = 1;
  for (int32_t i = 0; i < count; i++) {
    const LineText& text = texts.texts[i];
    units += text.length + 1;
    if (out) out = std::transform(text.codes, text.codes + text.length + 1, out, NarrowForm);
  }
  if (!out) return 2 * units;
  *out = 0;
  return count;
}

// The table at the start of a dictionary: names and offsets. The first unknown name ends it.
bool ReadSections(const unsigned char* image, size_t size,
                  TVRecogContext::Section (&sections)[TVRecogContext::kSections]) {
  // A name's place here is its index in sections, so the order has to agree with SectionName.
  static constexpr char kNames[TVRecogContext::kSections][8] = {"CHS",    "SLM",    "ENG",    "WORD",
                                                                "TC_CHS", "TC_SLM", "PRE_SYS"};
  constexpr size_t kEntry = 12;
  // The whole table of 7 entries, 84 bytes, must be there even when it ends early.
  if (size < kEntry * TVRecogContext::kSections) return false;
  for (const unsigned char* entry = image; entry < image + kEntry * TVRecogContext::kSections; entry += kEntry) {
    const auto* name = std::find_if(std::begin(kNames), std::end(kNames), [&](const char* known) {
      // Names fill 8 bytes and the offset the next 4, which makes an entry of 12.
      return !std::strncmp(known, reinterpret_cast<const char*>(entry), sizeof(kNames[0]));
    });
    if (name == std::end(kNames)) break;
    const uint32_t offset = kavrin::LoadLittleEndian<uint32_t>(entry + 8);
    if (offset > size) return false;
    // The table holds no lengths, so a section is taken to run to the end of the image.
    sections[name - kNames] = {image + offset, size - offset};
  }
  return true;
}

}  // namespace

Result TVRC_SetWorkSpace(TVRecogContext* context, void* buffer, int32_t size) {
  if (!context) return kNoContext;
  if (!buffer) return kNothing;
  auto* bytes = static_cast<unsigned char*>(buffer);
  // Moves the start up to the alignment of CharacterResult. The skipped bytes come off the size,
  // so an unaligned buffer needs some to spare.
  const auto skipped = static_cast<int32_t>(-reinterpret_cast<uintptr_t>(bytes) % alignof(CharacterResult));
  // Has to be asked before the language changes, since that is under the checksum. Only a sound
  // context is sealed again; otherwise broken settings would become valid here.
  const bool was_set_up = IsSetUp(*context);
  context->settings.language = 1;
  context->workspace = bytes + skipped;
  context->workspace_size = size - skipped;
  if (was_set_up) Seal(context);
  if (context->workspace_size < kCharacterWorkSpace) return kWorkSpaceTooSmall;
  ClearResults(context);
  return kSuccess;
}

// The image is not copied: the context keeps pointers into it, so it must stay in place while the
// context is used.
Result TVRC_SetRecogDic(TVRecogContext* context, const void* image, size_t size) {
  if (!context) return kNoContext;
  if (!image) return kNothing;
  const auto* bytes = static_cast<const unsigned char*>(image);
  // Only the address is compared, so an image changed in place is not read again.
  if (context->dictionary == bytes) return kSuccess;
  // Sections and character model are read into locals first, so a failed load leaves the context
  // as it was.
  TVRecogContext::Section sections[TVRecogContext::kSections]{};
  CharacterModel characters{};
  if (!ReadSections(bytes, size, sections)) return kNoModel;
  const auto& section = sections[TVRecogContext::kCharacters];
  // The model has to manage with the room that the smallest allowed workspace leaves behind the
  // result.
  constexpr size_t kRoom = kCharacterWorkSpace - sizeof(CharacterResult);
  if (section.data && !CharacterModel::Open(kChinese, section.data, section.size, kRoom, &characters)) return kNoModel;
  context->dictionary = bytes;
  std::copy(std::begin(sections), std::end(sections), context->sections);
  context->characters = characters;
  const auto open = [&](TVRecogContext::SectionName name, LineModel* model) {
    *model = {};
    const auto& pack = sections[name];
    // Line models are optional, and one that does not open does not fail the load.
    if (pack.data) (void)LineModel::Open(pack.data, pack.size, model);
  };
  open(TVRecogContext::kModel, &context->simplified);
  open(TVRecogContext::kTraditionalModel, &context->traditional);
  // Comes after the models are stored, because a change of mode may take its default range from
  // them.
  return TVRC_SetRecogMode(context, kSingleCharacterMode);
}

Result TVRC_SetRecogMode(TVRecogContext* context, int32_t mode) {
  if (!context) return kNoContext;
  if (!IsMode(mode)) return kWrongMode;
  auto& settings = context->settings;
  if (settings.mode == mode) return kSuccess;
  // Going between character and line mode keeps range, candidate count and input box. Any other
  // change resets them, and so does the first mode of a zeroed context, which thereby gets its
  // magic.
  const bool keep = IsChinese(settings.mode) && IsChinese(mode);
  settings.mode = mode;
  if (!keep) {
    settings.range = DefaultRange(*context);
    settings.candidate_count = kMaxResults;
    settings.input_box = {};
    std::memcpy(settings.magic, kMagic, sizeof(kMagic));
  }
  Seal(context);
  ClearResults(context);
  return kSuccess;
}

Result TVRC_SetRecogRange(TVRecogContext* context, uint32_t range) {
  if (!context) return kNoContext;
  // Outside the Chinese modes a range has four bits, 0 to 15.
  if (!IsChinese(context->settings.mode) && range >= 16) return kWrongRange;
  // Zero asks for the mode's default.
  context->settings.range = range ? range : DefaultRange(*context);
  Seal(context);
  ClearResults(context);
  return kSuccess;
}

// Unlike a new range, a new box leaves the last result readable.
Result TVRC_SetInputBox(TVRecogContext* context, const WritingBox& box) {
  if (!context) return kNoContext;
  context->settings.input_box = box;
  Seal(context);
  return kSuccess;
}

Result TVRC_GetInputBox(const TVRecogContext* context, WritingBox* box) {
  if (!context) return kNoContext;
  if (!box) return kNothing;
  *box = context->settings.input_box;
  return kSuccess;
}

Result TVRC_Recognize(TVRecogContext* context, const InkPoint* ink) {
  if (const Result result = Validate(context); result != kSuccess) return result;
  if (!ink) return kNothing;
  // Done before reading, so that after a failure no older result can be taken for the new one.
  ClearResults(context);
  const int32_t mode = context->settings.mode;
  // English and reserved modes pass Validate but are not read here; TVX_RecogEngSingleChar reads
  // English characters.
  if (!IsChinese(mode)) return kNothing;
  const Result result = mode == kLineMode ? RecognizeLine(context, ink) : RecognizeSingleCharacter(context, ink);
  if (result != kSuccess) return result;
  context->recognized = 1;
  return kSuccess;
}

// Gives an error code, the bytes to allocate when out is null, or the number of results written.
int32_t TVRC_GetResult(const TVRecogContext* context, int32_t count, uint16_t* out) {
  if (const Result result = Validate(context); result != kSuccess) return result;
  if (count < 0) return kNothing;
  if (!context->recognized) return kNoResult;
  const int32_t limit = std::min(count, kMaxResults);
  if (context->settings.mode == kLineMode) return GetLineTexts(LineIn(*context)->texts(), limit, out);
  if (context->settings.mode == kEnglishMode) {
    return CopyEnglishBlock(reinterpret_cast<const uint16_t*>(context->workspace + kEnglishList), limit, out);
  }
  // A candidate takes two units, its code and a zero, and one zero closes the list: 10 candidates
  // need 42 bytes. This is the room for the limit, not for the number found.
  if (!out) return 4 * limit + 2;
  const CharacterResult& result = *ResultIn(*context);
  const int32_t found = std::min(result.count, limit);
  for (int32_t i = 0; i < found; i++) {
    *out++ = static_cast<uint16_t>(result.candidates[i].code);
    *out++ = 0;
  }
  *out = 0;
  return found;
}

// Any failure gives an empty range, as there is no error code to return.
InkRange TVRC_GetCharacterInk(const TVRecogContext* context, int32_t text, int32_t place) {
  if (Validate(context) != kSuccess || !context->recognized || context->settings.mode != kLineMode) return {};
  return LineIn(*context)->InkOf(text, place);
}

int32_t TVRC_GetSegCharCand(const TVRecogContext* context, const InkPoint* ink, int32_t text, int32_t place,
                            uint16_t* out) {
  if (const Result result = Validate(context); result != kSuccess) return result;
  if (!ink) return kNothing;
  // A missing line result counts as no candidates here, not as an error.
  if (context->settings.mode != kLineMode || !context->recognized) return 0;
  Cell cell;
  LineIn(*context)->ReadCharacter(ink, text, place, LineRequestOf(*context), &cell);
  const int32_t count = std::min(cell.count, context->settings.candidate_count);
  if (!out) return 4 * count + 2;
  for (int32_t i = 0; i < count; i++) {
    // 0xFFE5 stays full-width among the candidates, though GetLineTexts narrows it to 0x00A5.
    const uint16_t code = cell.candidates[i].code;
    *out++ = code == 0xFFE5 ? code : NarrowForm(code);
    *out++ = 0;
  }
  *out = 0;
  return count;
}

}  // namespace line_engine
