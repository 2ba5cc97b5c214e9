#include "line_engine/engine.h"

#include <algorithm>
#include <cstring>

namespace line_engine {

namespace {

constexpr char kMagic[8] = "Tulvane";
constexpr int32_t kMaxResults = 10;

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

bool IsSetUp(const TVRecogContext& context) {
  return !std::memcmp(context.settings.magic, kMagic, sizeof(kMagic)) &&
         context.checksum == ChecksumOf(context.settings);
}

void Seal(TVRecogContext* context) { context->checksum = ChecksumOf(context->settings); }

bool IsMode(int32_t mode) { return (mode >= kSingleCharacterMode && mode <= kEnglishMode) || mode == kReservedMode; }
bool IsChinese(int32_t mode) { return mode == kSingleCharacterMode || mode == kLineMode; }

uint32_t DefaultRange(const TVRecogContext& context) {
  if (context.settings.mode == kEnglishMode) return 1;
  return context.characters ? context.characters.default_range : 0;
}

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
  request.work = {reinterpret_cast<Candidate*>(context->workspace + sizeof(CharacterResult)),
                  (context->workspace_size - sizeof(CharacterResult)) / sizeof(Candidate)};
  if (settings.input_box.width > 0 && settings.input_box.height > 0) request.box = &settings.input_box;
  return RecognizeCharacter(ink, request, ResultIn(*context));
}

// The table at the start of a dictionary: names and offsets. The first unknown name ends it.
bool ReadSections(const unsigned char* image, size_t size,
                  TVRecogContext::Section (&sections)[TVRecogContext::kSections]) {
  static constexpr char kNames[TVRecogContext::kSections][8] = {"CHS",    "SLM",    "ENG",    "WORD",
                                                                "TC_CHS", "TC_SLM", "PRE_SYS"};
  constexpr size_t kEntry = 12;
  if (size < kEntry * TVRecogContext::kSections) return false;
  for (const unsigned char* entry = image; entry < image + kEntry * TVRecogContext::kSections; entry += kEntry) {
    const auto* name = std::find_if(std::begin(kNames), std::end(kNames), [&](const char* known) {
      return !std::strncmp(known, reinterpret_cast<const char*>(entry), sizeof(kNames[0]));
    });
    if (name == std::end(kNames)) break;
    const uint32_t offset = kavrin::LoadLittleEndian<uint32_t>(entry + 8);
    if (offset > size) return false;
    sections[name - kNames] = {image + offset, size - offset};
  }
  return true;
}

}  // namespace

Result TVRC_SetWorkSpace(TVRecogContext* context, void* buffer, int32_t size) {
  if (!context) return kNoContext;
  if (!buffer) return kNothing;
  auto* bytes = static_cast<unsigned char*>(buffer);
  const auto skipped = static_cast<int32_t>(-reinterpret_cast<uintptr_t>(bytes) % alignof(CharacterResult));
  const bool was_set_up = IsSetUp(*context);
  context->settings.language = 1;
  context->workspace = bytes + skipped;
  context->workspace_size = size - skipped;
  if (was_set_up) Seal(context);
  if (context->workspace_size < kCharacterWorkSpace) return kWorkSpaceTooSmall;
  context->recognized = 0;
  return kSuccess;
}

Result TVRC_SetRecogDic(TVRecogContext* context, const void* image, size_t size) {
  if (!context) return kNoContext;
  if (!image) return kNothing;
  const auto* bytes = static_cast<const unsigned char*>(image);
  if (context->dictionary == bytes) return kSuccess;
  TVRecogContext::Section sections[TVRecogContext::kSections]{};
  CharacterModel characters{};
  if (!ReadSections(bytes, size, sections)) return kNoModel;
  const auto& section = sections[TVRecogContext::kCharacters];
  constexpr size_t kRoom = kCharacterWorkSpace - sizeof(CharacterResult);
  if (section.data && !CharacterModel::Open(kChinese, section.data, section.size, kRoom, &characters)) return kNoModel;
  context->dictionary = bytes;
  std::copy(std::begin(sections), std::end(sections), context->sections);
  context->characters = characters;
  return TVRC_SetRecogMode(context, kSingleCharacterMode);
}

Result TVRC_SetRecogMode(TVRecogContext* context, int32_t mode) {
  if (!context) return kNoContext;
  if (!IsMode(mode)) return kWrongMode;
  auto& settings = context->settings;
  if (settings.mode == mode) return kSuccess;
  const bool keep = IsChinese(settings.mode) && IsChinese(mode);
  settings.mode = mode;
  if (!keep) {
    settings.range = DefaultRange(*context);
    settings.candidate_count = kMaxResults;
    settings.input_box = {};
    std::memcpy(settings.magic, kMagic, sizeof(kMagic));
  }
  Seal(context);
  context->recognized = 0;
  return kSuccess;
}

Result TVRC_SetRecogRange(TVRecogContext* context, uint32_t range) {
  if (!context) return kNoContext;
  if (!IsChinese(context->settings.mode) && range >= 16) return kWrongRange;
  context->settings.range = range ? range : DefaultRange(*context);
  Seal(context);
  context->recognized = 0;
  return kSuccess;
}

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
  context->recognized = 0;
  // Lines aren't read yet.
  if (context->settings.mode != kSingleCharacterMode) return kNothing;
  if (const Result result = RecognizeSingleCharacter(context, ink); result != kSuccess) return result;
  context->recognized = 1;
  return kSuccess;
}

int32_t TVRC_GetResult(const TVRecogContext* context, int32_t count, uint16_t* out) {
  if (const Result result = Validate(context); result != kSuccess) return result;
  if (count < 0) return kNothing;
  if (!context->recognized) return kNoResult;
  const int32_t limit = std::min(count, kMaxResults);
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

}  // namespace line_engine
