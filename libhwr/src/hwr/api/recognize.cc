// The call that turns ink into text.

#include <algorithm>
#include <mutex>
#include <new>
#include <thread>

#include "hwr/api/inkdump.h"
#include "hwr/api/session.h"
#include "hwr/arrangestroke/arrangestroke.h"
#include "hwr/enginehandler/wiring.h"
#include "hwr/recognizer/corvista/corvista_wrapper.h"
#include "scrb/scrb.h"

using namespace kavrin;
using api::Session;
using hwr::InkObject;
using hwr::ResultObject;
using hwr::SettingObject;

namespace {

bool IsEmpty(const InkObject& ink) {
  std::lock_guard lock(ink.mutex());
  return ink.Empty();
}

// Copies what the caller may change while the recognition runs.
void TakeCopies(InkObject& ink, SettingObject& setting) {
  {
    std::lock_guard lock(ink.mutex());
    ink.busy = true;
    ink.CopyRecognizeInk();
    ink.busy = false;
  }
  std::lock_guard lock(setting.mutex());
  setting.busy = true;
  setting.CopyRecognizeSetting();
  setting.busy = false;
}

// 1 when a line fails, with the lines before it in the result.
Result RecognizeLines(hwr::UmberEngineHandler& engine, InkObject& ink, ResultObject& result) {
  const hwr::LineForm form = hwr::GetLineForm(lm::PrimaryLanguage(engine.context().languages));
  const bool arrange = form == hwr::kLeftToRight || form == hwr::kStacked;
  const int32_t count = static_cast<int32_t>(ink.GetLineSize());
  for (int32_t i = 0; i < count; ++i) {
    hwr::Trace& line = ink.GetRecognizeInk(i);
    if (arrange) hwr::ArrangeStroke().Run(line);
    if (engine.Run(line) != kSuccess) return kFailed;
    // A line before the first text needs no new one, so only missing memory is a failure.
    if (i + 1 < count && result.PushLine() == kOutOfMemory) return kFailed;
  }
  return kSuccess;
}

// As RecognizeLines; 5 when the ink can't be split.
Result SplitAndRecognize(hwr::UmberEngineHandler& engine, InkObject& ink, ResultObject& result) {
  const auto& languages = engine.context().languages;
  const auto language = lm::PrimaryLanguage(languages);
  const auto* range = languages.Find(language);
  hwr::LineForm form = languages.single_character ? hwr::kAlone : hwr::GetLineForm(language);
  if (range != languages.end() &&
      hwr::ChooseChain(range->second, languages.single_character) == hwr::CorvistaChains::Joined) {
    form = hwr::kJoined;
  }
  if (ink.LineSegment(form) != kSuccess) return kEmptyInk;
  // What can't be read as one line may be two. Only then are strokes left out.
  engine.context().may_leave_out_strokes = ink.GetLineSize() > 1;
  const Result code = RecognizeLines(engine, ink, result);
  engine.context().may_leave_out_strokes = true;
  if (code != kSuccess || !result.lines().empty()) return code;
  (void)ink.SplitFewStrokes();
  return RecognizeLines(engine, ink, result);
}

Result Recognize(hwr::UmberEngineHandler& engine, InkObject& ink, ResultObject& result) {
  SettingObject& setting = *engine.context().setting;
  if (IsEmpty(ink)) {
    KAVRIN_LOG(kWarning, "Ink is empty.\n");
    return kEmptyInk;
  }
  TakeCopies(ink, setting);
  if (setting.recognition.languages.empty()) return kInvalidArgument;
  switch (setting.recognition.mode) {
    case SettingObject::kSingleCharacter:
      KAVRIN_LOG(kInfo, "Single Char MODE Start\n");
      break;
    case SettingObject::kMultiCharacter:
      KAVRIN_LOG(kInfo, "Multi Char MODE Start\n");
      break;
    default:
      KAVRIN_LOG(kInfo, "Please Choose Single Or Multi\n");
      return kNotSupported;
  }
  engine.context().ink = &ink;
  engine.context().result = &result;
  result.Clear();
  result.max_candidates = std::max(setting.recognition.candidate_count, 1u);

  lm::LanguageRangeMap languages;
  if (engine.language_converter().Run(setting, &languages) != kSuccess) return kNotSupported;
  (void)engine.set_range(languages);
  const hwr::Trace& trace = ink.GetRecognizeInk(-1);
  if (trace.empty()) return kEmptyInk;
  ink.EraseInk();

  const auto language = lm::PrimaryLanguage(languages);
  Result code = kSuccess;
  if (trace.empty()) {
    KAVRIN_LOG(kDebug, "All ink is rubbed out.\n");
  } else if (language == lm::LanguageRange::kGesture) {
    KAVRIN_LOG(kDebug, "Begin Gesture Recognition\n");
    (void)engine.Gesture(trace);
    KAVRIN_LOG(kDebug, "End Gesture Recognition\n");
  } else if (language != lm::LanguageRange::kNone) {
    engine.language_converter().LogPrintSetting(languages);
    if (setting.recognition.multi_line) {
      code = SplitAndRecognize(engine, ink, result);
      if (code == kEmptyInk) return code;
    } else if (engine.Run(trace) != kSuccess) {
      code = kFailed;
    }
  }
  if (result.lines().empty()) code = kFailed;

  Debug::ReportMemoryUsage();
  String directory;
  if (engine.GetOutputInkPath(directory) == kSuccess) api::WriteInkToFile(directory, ink.GetRecognizeInk(-1), result);
  return code;
}

// Under the recognition lock.
Result RecognizeWithContext(SCRBInk ink, SCRBResult result) {
  // It may have been closed since the caller looked.
  hwr::UmberEngineHandler* engine = Session::engine();
  if (engine == nullptr) return api::NoEngine();
  if (engine->context().setting == nullptr || !Session::Use(ink, result)) return KAVRIN_FAIL(kInvalidArgument);
  Result code = kFailed;
  const uint32_t failures = Memory::failures();
  bool exhausted = false;
  try {
    code = Recognize(*engine, *static_cast<InkObject*>(ink), *static_cast<ResultObject*>(result));
  } catch (const std::bad_alloc&) {
    // Standard containers throw.
    exhausted = true;
  }
  if (exhausted || Memory::failures() != failures) {
    // The framework's containers keep what they have, so the text may be another one. What is left of this request goes
    // with the chain.
    engine->context().may_leave_out_strokes = true;
    engine->context().needs_update = true;
    if (code == kSuccess) code = KAVRIN_FAIL(kFailed);
  }
  Session::EndUse();
  return code;
}

}  // namespace

extern "C" uint32_t SCRBRecognize(SCRBInk ink, SCRBResult result) {
  KAVRIN_LOG(kInfo, "Ink: 0x%08x, Result: 0x%08x\n", api::LogHandle(ink), api::LogHandle(result));
  if (!Session::HasEngine()) return api::NoEngine();
  while (true) {
    Thread::Mutex lock{Thread::Mutex::Try()};
    if (lock.owns_lock()) return RecognizeWithContext(ink, result);
    if (Thread::Mutex::is_lock_) return api::Locked();
    // Another call holds the lock for a moment, to change a path or the like.
    std::this_thread::yield();
  }
}
