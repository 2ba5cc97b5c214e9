#include "wrapper/scrb_umber.h"

#include <climits>
#include <utility>

#include "bpmf/kanatext.h"
#include "common/bounds.h"
#include "common/calls.h"
#include "common/charclass.h"
#include "common/gesture.h"
#include "common/kavpen.h"
#include "common/templateblock.h"
#include "hwr/context/settingobject.h"
#include "hwr/context/vocabulary.h"
#include "lines/mixrunon.h"
#include "lines/worddict.h"
#include "lm/resource.h"
#include "wrapper/inkset.h"
#include "wrapper/recogmode.h"
#include "wrapper/runon.h"

namespace umber {
namespace {

using kavrin::Result;
using kavrin::hwr::Context;
using kavrin::hwr::Recognizer;
using kavrin::hwr::SettingObject;
using kavrin::hwr::Trace;
using kavrin::lm::LanguageRange;
using kavrin::lm::Resource;

const Context* _hwr_context = nullptr;

// The model files that hold the blocks.
constexpr struct {
  tagTemplate id;
  LanguageRange::Language file;
  LanguageRange::Language block;
  Resource::VendorType vendor = Resource::kKavrin;
} kTemplates[] = {
    {kLatinTemplate, LanguageRange::kKorean, LanguageRange::kLatin},
    {kLatinExtendedTemplate, LanguageRange::kKorean, LanguageRange::kLatinEx},
    {kVietnameseTemplate, LanguageRange::kVietnamese, LanguageRange::kVietnamese},
    {kArabicTemplate, LanguageRange::kArabic, LanguageRange::kArabic},
    {kPersianTemplate, LanguageRange::kPersian, LanguageRange::kArabic},
    {kArabicSymbolTemplate, LanguageRange::kArabic, LanguageRange::kSymbol},
    {kHangulTemplate, LanguageRange::kKorean, LanguageRange::kKorean},
    {kKanaTemplate, LanguageRange::kJapanese, LanguageRange::kJapanese},
    {kKanaMarkTemplate, LanguageRange::kJapanese, LanguageRange::kEtc, Resource::kTulvane},
    {kBopomofoTemplate, LanguageRange::kBopomofo, LanguageRange::kBopomofo},
    {kHindiTemplate, LanguageRange::kHindi, LanguageRange::kHindi},
    {kBengaliTemplate, LanguageRange::kBengali, LanguageRange::kBengali},
    {kHebrewTemplate, LanguageRange::kHebrew, LanguageRange::kHebrew},
};

// That of a line's Latin words.
kavrin::hwr::SecondVocabulary vocabulary;
kavrin::lm::BasicVocabMph kana_vocabulary;

// The last request's set must not stay, so one that is too long restricts nothing.
void SetRequestCharacters(const SettingObject::Settings& settings) {
  const std::u16string_view set = settings.character_set;
  SetUserCharSet(set.substr(0, set.find(u'\0')));
}

// Appends texts, each of a candidate of every character. A character that has fewer stands with its best. Texts that
// are there already stay out. False without memory.
bool AddTexts(const tagKAVRESULT* results, int characters, int count, int32_t strokes, Recognizer::Candidates& texts) {
  for (int i = 0; i < count; ++i) {
    Recognizer::Candidate text;
    text.stroke_count = strokes;
    for (const tagKAVRESULT& result : std::span(results, characters)) {
      const char16_t code = result.udCandList[i < result.nCand ? i : 0].unCode;
      if (result.nCand > 0 && code != 0) text.text.PushBack(code);
    }
    const bool is_there = std::any_of(texts.begin(), texts.end(), [&](const auto& t) { return t.text == text.text; });
    if (!is_there && !texts.PushBack(std::move(text))) return false;
  }
  return true;
}

// Texts and gestures at once: programs know this gesture by another number.
void RenameGesture(const tagKAVRC& rc, tagKAVRESULT& result) {
  constexpr char16_t kOwnCode = 1;
  constexpr char16_t kCode = 16;
  if ((rc.nRecogMode & kGestureMode) == 0 || result.nCand < 1 || result.udCandList[0].unCode != kOwnCode) return;
  result.udCandList[0].unCode = kCode;
  result.nCand = 1;
}

// Whether a stroke begins another line: it goes back to the left, and all later ones lie below all before it.
bool HasTwoLines(const tagKAVINK& ink) {
  tagKAVRECT boxes[kMaxStrokes];
  int top[kMaxStrokes];  // of this stroke and the later ones
  for (int s = ink.nStrokes - 1; s >= 0; --s) {
    PREP_GetBoundingRectangle(ink.udPoints, ink.unStrokeEnd[s], ink.unStrokeEnd[s + 1], boxes[s]);
    top[s] = s + 1 < ink.nStrokes ? std::min<int>(boxes[s].nTop, top[s + 1]) : boxes[s].nTop;
  }
  for (int s = 1, bottom = INT_MIN; s < ink.nStrokes; ++s) {
    bottom = std::max<int>(bottom, boxes[s - 1].nBottom);
    if (bottom < top[s] && boxes[s].nRight < boxes[s - 1].nLeft) return true;
  }
  return false;
}

Result RecognizeLine(const Context& context, tagKAVRC& rc, tagKAVINK& ink, int32_t strokes,
                     Recognizer::Candidates& texts, kavrin::MutableArray<Recognizer::BlockMatrix>& words) {
  // Kana and Bopomofo would be read as one line. Without a text the caller splits the ink.
  const bool may_be_split = !context.may_leave_out_strokes && (rc.nRecogMode & (kKanaModes | kBopomofoMode)) != 0;
  if (may_be_split && HasTwoLines(ink)) return kavrin::kSuccess;
  // Toned letters are read one at a time only. Beside another script a line has to do without them.
  rc.nEuroLang1 &= ~kVietnamese;
  if ((rc.nEuroLang1 & kBrazilian) != 0) rc.nEuroLang1 = (rc.nEuroLang1 & ~kBrazilian) | kPortuguese;
  tagKAVRESULT results[kMaxResults];
  const int count = kavRecognizeSentence(rc, ink, results, kMaxResults);
  if (count == kKoreanLine) return MReadKoreanWords(rc, ink, words) ? kavrin::kSuccess : kavrin::kOutOfMemory;
  if (count < 1) return kavrin::kFailed;
  RenameGesture(rc, results[0]);
  const int ranks = std::min(results[0].nCand, rc.nCandidate);
  return AddTexts(results, count, ranks, strokes, texts) ? kavrin::kSuccess : kavrin::kOutOfMemory;
}

Result RecognizeCharacter(tagKAVRC& rc, tagKAVINK& ink, int32_t strokes, Recognizer::Candidates& texts) {
  tagKAVRESULT result;
  result.Clear();
  if (!kavRecognizeOneChar(rc, ink, result)) return kavrin::kFailed;
  RenameGesture(rc, result);
  const int ranks = std::min(result.nCand, rc.nCandidate);
  return AddTexts(&result, 1, ranks, strokes, texts) ? kavrin::kSuccess : kavrin::kOutOfMemory;
}

}  // namespace

void MCreateHWR(const Context* context) {
  MCloseHWR();
  _hwr_context = context;
  SetTemplateSource(GetTempletModel);
  SetLineReader(MIXRUNON_Recognize);
  if (context == nullptr || context->resource == nullptr || context->languages.single_character) return;
  vocabulary.Attach(*context);
  if (vocabulary.attached()) SetVocabulary([](std::u16string_view word) { return vocabulary.Has(word); });
  Resource::DataType block;
  if (kavrin::lm::PrimaryLanguage(context->languages) == LanguageRange::kJapanese &&
      context->resource->Get(LanguageRange::kJapanese, LanguageRange::kJapanese, Resource::kKavrin,
                             Resource::kRecognitionVocab, Resource::kMinimumPerfectHash, block) == kavrin::kSuccess &&
      kana_vocabulary.Attach(block.data, block.size)) {
    SetKanaVocabulary([](std::u16string_view word) { return kana_vocabulary.Find(word); });
  }
}

void MCloseHWR() {
  kavCloseAllDict();
  MODEL_FreeModel();
  SetTemplateSource(nullptr);
  SetVocabulary(nullptr);
  SetKanaVocabulary(nullptr);
  _hwr_context = nullptr;
}

Result MRecognize(const Context& context, const Trace& trace, Recognizer::Candidates& texts,
                  kavrin::MutableArray<Recognizer::BlockMatrix>& words) {
  if (context.setting == nullptr) return KAVRIN_FAIL(kavrin::kInvalidArgument);
  const SettingObject::Settings& settings = context.setting->recognition;
  const bool is_character = settings.mode == SettingObject::kSingleCharacter;
  ForgetMissingBlocks();  // the last request may have been short of memory
  engine.Reset();
  engine._nSizeRate = settings.size_rate;
  tagKAVINK ink;
  if (!MInkSet(trace, settings.writing_area, is_character ? kMaxCharacterPoints : kMaxPoints, ink,
               engine._udSettingArea)) {
    return kavrin::kFailed;
  }
  tagKAVRC rc;
  MSetRecogMode(settings, rc);
  // These are the signs that the user's set names. Mixed lines find them on their own, and lines of kana alone are read
  // better without them.
  const bool takes_signs = is_character || (rc.nRecogMode & kBopomofoMode) != 0;
  if (takes_signs && (rc.nRecogMode & kSecondSymbolMode) != 0) rc.nRecogMode |= kSymbolMode;
  SetRequestCharacters(settings);
  kavSetRecogMode(rc.nRecogMode);
  const int32_t strokes = trace.CountStrokes();
  return is_character ? RecognizeCharacter(rc, ink, strokes, texts)
                      : RecognizeLine(context, rc, ink, strokes, texts, words);
}

Result MRecognizeGesture(const Trace& trace, Recognizer::Candidates& texts) {
  if (trace.empty()) return kavrin::kOutOfRange;
  if (std::any_of(trace.begin(), trace.end() - 1, Trace::EndsWriting)) return kavrin::kOutOfRange;
  engine.Reset();
  SetUserCharSet({});
  tagKAVINK ink;
  if (!MInkSet(trace, {}, kMaxCharacterPoints, ink, engine._udSettingArea)) return kavrin::kOutOfRange;
  tagKAVRC rc{};
  rc.nRecogMode = kGestureMode;
  const char16_t gesture = RecognizeGesture(rc, ink);
  constexpr char16_t kKnown[] = {kMergeGesture, kDownGesture,   kBackspaceGesture, kDeleteGesture,
                                 kEnterGesture, kCornerGesture, kSpaceGesture};
  if (std::find(std::begin(kKnown), std::end(kKnown), gesture) == std::end(kKnown)) return kavrin::kFailed;
  Recognizer::Candidate text;
  text.stroke_count = 1;
  return text.text.PushBack(gesture) && texts.PushBack(std::move(text)) ? kavrin::kSuccess : kavrin::kOutOfMemory;
}

std::span<const std::byte> GetTempletModel(tagTemplate id) {
  if (_hwr_context == nullptr) {
    KAVRIN_LOG(kError, "Context is null.\n");
    return {};
  }
  const auto* row =
      std::find_if(std::begin(kTemplates), std::end(kTemplates), [&](const auto& r) { return r.id == id; });
  if (row == std::end(kTemplates)) return {};
  Resource::DataType data;
  const auto get = [&](LanguageRange::Language file) {
    return _hwr_context->resource->Get(file, row->block, row->vendor, Resource::kRecognitionModel,
                                       Resource::kUmberTemplate, data);
  };
  Result result = get(row->file);
  // Persian has the letters of Arabic and takes its newer templates, but only where Persian is installed.
  if (id == kPersianTemplate && result != kavrin::kFailed && get(LanguageRange::kArabic) == kavrin::kSuccess) {
    result = kavrin::kSuccess;
  }
  if (result != kavrin::kSuccess) return {};
  return {reinterpret_cast<const std::byte*>(data.data), data.size};
}

}  // namespace umber
