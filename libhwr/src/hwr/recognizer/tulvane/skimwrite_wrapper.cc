#include "hwr/recognizer/tulvane/skimwrite_wrapper.h"

#include <algorithm>

#include "lm/resource.h"

namespace kavrin::hwr {

using lm::LanguageRange;

Result SkimwriteWrapper::Initialize() {
  using lm::Resource;
  if (!workspace_.Resize(line_engine::kLineWorkSpace)) return KAVRIN_FAIL(kOutOfMemory);
  Resource::DataType block;
  if (context_->resource->Get(LanguageRange::kChinese, LanguageRange::kChinese, Resource::kTulvane,
                              Resource::kRecognitionModel, Resource::kAnyDB, block) != kSuccess) {
    return KAVRIN_FAIL(kFailed);
  }
  if (TVRC_SetWorkSpace(&engine_, workspace_.begin(), line_engine::kLineWorkSpace) != line_engine::kSuccess ||
      TVRC_SetRecogDic(&engine_, block.data, block.size) != line_engine::kSuccess) {
    return KAVRIN_FAIL(kFailed);
  }
  return kSuccess;
}

uint32_t SkimwriteWrapper::ConvertMode() const {
  constexpr uint32_t kAllForms = 0x3F;
  static constexpr uint32_t kForms[][2] = {{0x1, 0x1}, {0x2, 0x2}, {0x8, 0x40}, {0x10, 0x100000}, {0x400, 0x800000}};
  // Chinese without a form. Alone it is whatever the model has by default.
  constexpr uint32_t kAnyForm = 0x1800;
  uint32_t range = 0;
  bool any_form = false;
  for (const auto& [language, wanted] : context_->languages) {
    switch (language) {
      case LanguageRange::kChinese:
        for (const auto& [variant, bit] : kForms) {
          if ((wanted.variant & variant) != 0) range |= bit;
        }
        any_form = (wanted.variant & kAnyForm) != 0;
        break;
      case LanguageRange::kEnglish: {
        const bool upper = (wanted.options & LanguageRange::kUpperCase) != 0;
        const bool lower = (wanted.options & LanguageRange::kLowerCase) != 0;
        if (upper || !lower) range |= 0x200;
        if (lower || !upper) range |= 0x400;
        break;
      }
      case LanguageRange::kNumeric:
        range |= 0x100;
        break;
      case LanguageRange::kSymbol:
        range |= 0x1800;
        break;
      default:
        KAVRIN_LOG(kError, "Invalid Language range value. Please recheck the option.\n");
    }
  }
  if (any_form && range != 0) range |= 0x1;
  return (range & 0x41) != 0 ? range | kAllForms : range;
}

Result SkimwriteWrapper::Run(const Trace& trace, MutableArray<Candidates>& lines) {
  lines.Clear();
  const auto mode = context_->languages.single_character ? line_engine::kSingleCharacterMode : line_engine::kLineMode;
  if (TVRC_SetRecogMode(&engine_, mode) != line_engine::kSuccess ||
      TVRC_SetRecogRange(&engine_, ConvertMode()) != line_engine::kSuccess) {
    return KAVRIN_FAIL(kFailed);
  }
  ink_.Set(trace);
  if (TVRC_Recognize(&engine_, ink_.points) != line_engine::kSuccess) return kFailed;

  constexpr int32_t kCount = 10;
  uint16_t codes[2 * kCount + 1];
  const int32_t count = TVRC_GetResult(&engine_, kCount, codes);
  if (count <= 0) return kFailed;
  const auto strokes = static_cast<int32_t>(std::count_if(trace.begin(), trace.end(), Trace::EndsWriting));
  if (!lines.Resize(1) || !lines[0].Reserve(static_cast<uint32_t>(count))) return KAVRIN_FAIL(kOutOfMemory);
  for (int32_t i = 0; i < count; ++i) {
    if (!IsWanted(*context_, codes[2 * i])) continue;
    Candidate candidate;
    candidate.text += static_cast<WideChar>(codes[2 * i]);
    candidate.stroke_count = strokes;
    lines[0].PushBack(std::move(candidate));
  }
  return kSuccess;
}

}  // namespace kavrin::hwr
