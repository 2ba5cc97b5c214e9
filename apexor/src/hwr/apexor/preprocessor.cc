/*
 * Prepares an ink for classification by running a list of editing steps over it.
 * ChoosePreprocessors makes such a list from language and type bits, and PreprocessorManager::Run
 * works through the one in the context, getting each step from GetObject. Run first saves the
 * strokes as written, since the steps change the ink in place.
 */
#include "hwr/apexor/preprocessor.h"

#include "hwr/apexor/cleanup_ink.h"
#include "hwr/apexor/dot.h"
#include "hwr/apexor/normalize_space.h"
#include "hwr/apexor/quantized_slope.h"
#include "hwr/apexor/shirorekha.h"

namespace SCRB {
namespace {

// The caller owns the new object. An id without a class gives null.
Preprocessor* Create(uint32_t id, Context* context) {
  switch (id) {
    case kCleanupInk:
      return new CleanupInk(context);
    case kNormallizeSpace:
      return new NormallizeSpace(context);
    case kNormallizeTimeSpace:
      return new NormallizeTimeSpace(context);
    case kRemoveShirorekha:
      return new RemoveShirorekha(context);
    case kResizeShirorekha:
      return new ResizeShirorekha(context);
    case kQuantizedSlope:
      return new QuantizedSlope(context);
    case kFindDot:
      return new FindDot(context);
    case kRemoveDot:
      return new RemoveDot(context);
    default:
      return nullptr;
  }
}

}  // namespace

bool ChoosePreprocessors(uint32_t language, uint32_t type, vector<uint16_t>* ids) {
  constexpr uint32_t kHindi = 0x20;
  constexpr uint32_t kBengali = 0x40;
  constexpr uint32_t kWithHeadLine = 0x10000000;
  ids->Clear();
  constexpr int32_t kMost = 7;
  // Reserving the longest list, Bengali's 1 + 2 + 4 ids, up front lets the appends below go
  // unchecked.
  if (!ids->reserve(kMost)) return false;
  ids->push_back(kCleanupInk);
  // Hindi wins when both bits are set: 0x60 gets no Bengali steps.
  if (language & kHindi) {
    if (type & kWithHeadLine) ids->push_back(kRemoveShirorekha);
  } else if (language & kBengali) {
    // Space is normalized here and once more in the common tail, after the head line was resized.
    ids->push_back(kNormallizeSpace);
    ids->push_back(kResizeShirorekha);
  }
  for (uint16_t id : {kNormallizeSpace, kFindDot, kNormallizeTimeSpace, kQuantizedSlope}) ids->push_back(id);
  return true;
}

ResultCode PreprocessorManager::GetObject(uint32_t id, Preprocessor** out) {
  constexpr uint32_t kUnused = 8;
  // Slot 0 and slot 8 exist in the array but have no preprocessor.
  if (id == 0 || id == kUnused || id >= m_objects.size()) return kOutOfRange;
  if (m_objects[id] == nullptr) m_objects[id].reset(Create(id, m_pContext));
  if (m_objects[id] == nullptr) return kObjectMissing;
  *out = m_objects[id].get();
  return kSuccess;
}

ResultCode PreprocessorManager::Run(Ink* ink) {
  if (ink->m_strokes.empty()) return kNoStrokes;
  if (ink->m_flags & InkHeader::kPreprocessed) return kSuccess;
  // The strokes as written. The empty one that a finished ink ends with isn't one of them.
  ink->m_rawStrokes.Clear();
  for (const Ink::Stroke& stroke : ink->m_strokes) {
    if (!stroke.m_points.empty() && !ink->m_rawStrokes.push_back(stroke)) return kObjectMissing;
  }
  ink->m_box = {kUnset, kUnset, kUnset, kUnset};
  ink->m_shapes.Clear();
  // Set before the steps run, so an ink whose step failed counts as done too, and another call
  // returns kSuccess without touching it.
  ink->m_flags |= InkHeader::kPreprocessed;

  ResultCode result = kSuccess;
  // The order matters, as each step works on what the one before left. The first failure ends the
  // run and keeps the edits made so far.
  for (uint16_t id : m_pContext->m_preprocessors) {
    Preprocessor* preprocessor = nullptr;
    result = GetObject(id, &preprocessor);
    if (Failed(result)) return result;
    result = preprocessor->Run(ink);
    if (Failed(result)) {
      KAVRIN_LOG(kWarning, "Faild\n");
      return result;
    }
  }
  return result;
}

}  // namespace SCRB
