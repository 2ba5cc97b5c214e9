/*
 * Reads Chinese, also mixed with letters, digits and signs, as single characters or as lines.
 * Initialize gives the engine its workspace and model and has to succeed before Run, which sets
 * mode and range anew for each request. A line goes through RunLine, which reads overlapping
 * pieces from ink_ and joins the settled part of each to the text so far. ReadLatinWords then
 * takes the strokes behind the best text, reads the English stretches once more and puts the new
 * texts first. Point numbers from the engine refer to the piece in ink_, so they have to be used
 * before the next piece is filled.
 */
#include "hwr/recognizer/tulvane/skimwrite_wrapper.h"

#include <algorithm>

#include "hwr/context/settingobject.h"
#include "hwr/preprocessor/latestrokes.h"
#include "hwr/recognizer/number_text.h"
#include "lm/resource.h"

namespace kavrin::hwr {

using lm::LanguageRange;

namespace {

constexpr int32_t kCount = 10;
// Characters at the end of a piece that the next one reads again.
constexpr int32_t kLeftOut = 2;
// No line is longer. Hatching takes far longer to read than writing, and would go on for minutes.
constexpr uint32_t kMostCharacters = 500;

// Whether the character was written in the area. A page says nothing of its size.
bool IsBoxOf(const Rect& area, const Rect& ink) {
  constexpr int64_t kPage = 8;  // characters high
  // Ink 50 wide and 80 high has size 80: the area may be up to 640 high, and the ink may stick out
  // of it by 80 on each side. An area without width or height counts as none.
  const int64_t size = std::max<int64_t>({ink.Width(), ink.Height(), 1});
  return area.Height() > 0 && area.Width() > 0 && area.Height() <= kPage * size && ink.left >= area.left - size &&
         ink.top >= area.top - size && ink.right <= area.right + size && ink.bottom <= area.bottom + size;
}

bool IsLetter(char16_t code) { return (code >= u'A' && code <= u'Z') || (code >= u'a' && code <= u'z'); }

}  // namespace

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

// Collects one bit or more for each language. Chinese of any form together with numbers gives
// 0x100, then 0x101, and at last 0x13F with all forms; Chinese of any form alone stays 0.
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
        // English with neither case named means both, 0x600; with upper case alone it is 0x200.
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
        // Such a language is logged and adds no bits, while the others still count.
        KAVRIN_LOG(kError, "Invalid Language range value. Please recheck the option.\n");
    }
  }
  if (any_form && range != 0) range |= 0x1;
  return (range & 0x41) != 0 ? range | kAllForms : range;
}

Result SkimwriteWrapper::Run(const Trace& trace, MutableArray<Candidates>& lines) {
  lines.Clear();
  const auto mode = context_->languages.single_character ? line_engine::kSingleCharacterMode : line_engine::kLineMode;
  // engine_ lives on between requests, so all its settings are made again here. The box is emptied
  // too, lest one set for an earlier single character apply to this ink.
  if (TVRC_SetRecogMode(&engine_, mode) != line_engine::kSuccess ||
      TVRC_SetRecogRange(&engine_, ConvertMode()) != line_engine::kSuccess) {
    return KAVRIN_FAIL(kFailed);
  }
  (void)TVRC_SetInputBox(&engine_, {});
  if (mode == line_engine::kLineMode) {
    Candidates texts;
    if (const Result result = RunLine(trace, &texts); result != kSuccess) return result;
    const auto has = [this](LanguageRange::Language l) {
      return context_->languages.Find(l) != context_->languages.end();
    };
    for (Candidate& text : texts) {
      if (has(LanguageRange::kNumeric)) {
        // The numbers are mended in place: the call gets a pointer and a length, so it can change
        // characters but not the size of the text.
        MendNumbers({text.text.begin(), text.text.size()}, has(LanguageRange::kSymbol));
      }
    }
    return lines.PushBack(std::move(texts)) ? kSuccess : KAVRIN_FAIL(kOutOfMemory);
  }
  const Rect area = context_->setting == nullptr ? Rect{} : context_->setting->recognition.writing_area;
  if (IsBoxOf(area, Trace::GetPointBound(trace.All()))) {
    (void)TVRC_SetInputBox(&engine_, ink_.Set(trace, area));
  } else {
    ink_.Set(trace);
  }
  if (TVRC_Recognize(&engine_, ink_.points) != line_engine::kSuccess) return kFailed;

  // Each answer takes two entries, its code and the one that closes it, so answer i is at 2 * i.
  // Ten answers and a last entry make 21.
  uint16_t codes[2 * kCount + 1];
  const int32_t count = TVRC_GetResult(&engine_, kCount, codes);
  if (count <= 0) return kFailed;
  if (!lines.Resize(1)) return KAVRIN_FAIL(kOutOfMemory);
  for (int32_t i = 0; i < count; ++i) {
    // Unwanted and repeated answers are dropped here, so there may be fewer candidates than count,
    // even none, and Run still succeeds.
    if (!AddText({}, {&codes[2 * i], 1}, trace.CountStrokes(), &lines[0])) return KAVRIN_FAIL(kOutOfMemory);
  }
  return kSuccess;
}

Result SkimwriteWrapper::RunLine(const Trace& written, Candidates* texts) {
  const int32_t strokes = written.CountStrokes();
  // The late strokes are put in order in a copy, for the written trace is const. The strokes in
  // `characters` point into this copy, so ReadLatinWords has to run before this method returns.
  Trace trace;
  if (!trace.Assign(written)) return KAVRIN_FAIL(kOutOfMemory);
  if (const Result result = LateStrokes().Run(trace); result != kSuccess) return result;
  WideString before;  // the best text of the pieces so far
  // Those of the best text, of which so many belong to the pieces before the last one.
  MutableArray<Character> characters;
  uint32_t character_count = 0;
  LineInk line(trace);
  while (!line.IsAtEnd() && before.size() < kMostCharacters) {
    line.Next(&ink_);
    uint16_t codes[kCount * (line_engine::kMaxLineCodes + 1) + 1];
    const bool is_read = TVRC_Recognize(&engine_, ink_.points) == line_engine::kSuccess;
    const int32_t count = is_read ? TVRC_GetResult(&engine_, kCount, codes) : 0;
    if (count <= 0) {
      // Dots that are no character hide those behind them.
      int32_t start = 0;
      while (!ink_.points[start].IsInkEnd() && ink_.points[start + 1].IsMark()) start += 2;
      // A dot takes two entries, its point and its stroke end, so two dots in front make start 4
      // and the next piece begins with the third stroke. Without such dots the whole piece is
      // given up and reading goes on behind it.
      if (start > 0) line.GoBackTo(ink_, start);
      continue;
    }

    // Those of the last piece with a text stay when nothing but a dot follows.
    texts->Clear();
    // The texts lie one behind the other, each closed by a zero. All get the same `before`, so
    // they differ in their last piece alone.
    const uint16_t* code = codes;
    for (int32_t i = 0; i < count; ++i) {
      const uint16_t* const end = std::find(code, std::cend(codes), 0);
      if (!AddText(before, {code, end}, strokes, texts)) return KAVRIN_FAIL(kOutOfMemory);
      code = end + 1;
    }
    const auto length = static_cast<int32_t>(std::find(codes, std::end(codes), 0) - codes);
    // Cuts off the characters that the piece before had left out, because this piece has read
    // their strokes again.
    if (!characters.Resize(character_count) ||
        !AppendCharacters(line, {codes, static_cast<size_t>(length)}, &characters)) {
      return KAVRIN_FAIL(kOutOfMemory);
    }
    const line_engine::InkRange last = TVRC_GetCharacterInk(&engine_, 0, length - 1);
    // The engine may stop before the last strokes even when the line has no more to give. Then
    // what lies behind last.end goes into another piece. An end of 0 means that the last code has
    // no ink of its own.
    if (line.IsAtEnd() && (last.end == 0 || ink_.points[last.end + 1].IsInkEnd())) {
      return ReadLatinWords(characters, texts);
    }
    // There was no room for more. Half of the last character may be missing, and the one before it may have taken the
    // other half. What is left has to be a character at least, for each piece has to get further. A gesture takes all
    // of its piece.
    int32_t kept = length;
    int32_t next = last.end + 1;
    // Of fifteen characters with ink the last two, at places 14 and 13, are left out: kept becomes
    // 13, and the next piece begins with the first point of character 13. Spaces don't count as
    // left out.
    for (int32_t left_out = 0, place = length - 1; left_out < kLeftOut && place > 0; --place) {
      const line_engine::InkRange ink = TVRC_GetCharacterInk(&engine_, 0, place);
      if (ink.end == 0) continue;  // a space
      // This character begins the piece. Going back to it would read the same ink again without
      // end.
      if (ink.first == 0) break;
      kept = place;
      next = ink.first;
      ++left_out;
    }
    if (!AppendWanted({codes, static_cast<size_t>(kept)}, &before)) return KAVRIN_FAIL(kOutOfMemory);
    // `characters` has one entry for each wanted code, as `before` does, so this size also tells
    // how many of them are settled.
    character_count = before.size();
    if (last.end != 0) line.GoBackTo(ink_, next);
  }
  // Comes here when the line is too long or its last piece gave no way to finish above. The texts
  // of the last piece that could be read are still there, with `before` in front.
  return before.empty() ? kFailed : ReadLatinWords(characters, texts);
}

// Has to run while ink_ and the line still hold the piece that was recognized. The strokes of a
// character reach from its first one to the beginning of the one behind its last, with the marks
// between them.
bool SkimwriteWrapper::AppendCharacters(const LineInk& line, std::span<const uint16_t> codes,
                                        MutableArray<Character>* characters) const {
  for (size_t i = 0; i < codes.size(); ++i) {
    const char16_t wanted = WantedAt(codes, i);
    if (wanted == 0) continue;
    // The engine counts places in its own text, so i is passed and not the number of characters
    // added, which is smaller once a code was left out.
    const line_engine::InkRange ink = TVRC_GetCharacterInk(&engine_, 0, static_cast<int32_t>(i));
    ConstRange strokes{nullptr, nullptr};
    if (ink.end != 0) strokes = {line.StrokeOf(ink_, ink.first), line.StrokeOf(ink_, ink.end + 1)};
    if (!characters->PushBack({wanted, strokes})) return false;
  }
  return true;
}

// Leaves the texts as they are when English isn't asked for or no word is found. Otherwise it
// needs at least one text, whose stroke count the new ones take over.
Result SkimwriteWrapper::ReadLatinWords(const MutableArray<Character>& characters, Candidates* texts) {
  const auto* const english = context_->languages.Find(LanguageRange::kEnglish);
  if (english == context_->languages.end()) return kSuccess;
  lm::LanguageRangeMap languages;
  LanguageRange range = english->second;
  range.options &= ~(LanguageRange::kCursive | LanguageRange::kUnistroke);
  languages.Insert({LanguageRange::kEnglish, range});
  // A failed insertion shows only in the map being empty.
  if (languages.empty()) return KAVRIN_FAIL(kOutOfMemory);
  MutableArray<LatinWords::Texts> parts;  // words, and all else character by character
  bool has_words = false;
  for (const Character* c = characters.begin(); c != characters.end();) {
    const Character* const end = FindLatinEnd(characters, c);
    const uint32_t before = parts.size();
    if (end != c) {
      Trace strokes;
      // The last character before end is a letter or stands for one, never a space, so the range
      // doesn't end in the null strokes that a space has.
      if (!strokes.Append(c->strokes.begin(), end[-1].strokes.end())) return KAVRIN_FAIL(kOutOfMemory);
      if (const Result result = latin_words_.Read(*context_, languages, strokes, &parts); result != kSuccess)
        return result;
    }
    if (parts.size() != before) {
      has_words = true;
      c = end;
      continue;
    }
    // Where no word was read, only this one character is passed over, and the next may begin a
    // word of its own.
    LatinWords::Texts character;
    if (!character.Resize(1) || !character[0].PushBack(c++->code) || !parts.PushBack(std::move(character))) {
      return KAVRIN_FAIL(kOutOfMemory);
    }
  }
  if (!has_words) return kSuccess;

  // Then come the texts of the line engine.
  Candidates all;
  if (!LatinWords::AddTexts(parts, texts->front().stroke_count, kCount / 2, &all)) return KAVRIN_FAIL(kOutOfMemory);
  for (Candidate& text : *texts) {
    // Texts of the engine that the words have already given aren't repeated, and the list ends at
    // ten.
    const bool is_there =
        std::any_of(all.begin(), all.end(), [&](const Candidate& c) { return c.text.view() == text.text.view(); });
    if (all.size() < kCount && !is_there && !all.PushBack(std::move(text))) return KAVRIN_FAIL(kOutOfMemory);
  }
  *texts = std::move(all);
  return kSuccess;
}

// In "ok 中" the end is behind the k: the space is passed in search of another word, but end moves
// only with a letter or its look-alike. A single letter isn't enough, and start comes back.
const SkimwriteWrapper::Character* SkimwriteWrapper::FindLatinEnd(const MutableArray<Character>& line,
                                                                  const Character* start) {
  constexpr int32_t kFewest = 2;  // letters
  // Long texts are read in parts that end with a word. What has no spaces then is hatching, and would take long.
  constexpr int32_t kMany = 60;
  // What letters are taken for behind others, and what only if no Chinese character stands beside it.
  constexpr std::u16string_view kDigits = u"01", kIdeographs = u"七十卜丨丁";
  const auto is_among = [](std::u16string_view codes, const Character* c) { return codes.find(c->code) != codes.npos; };
  const auto is_space = [&](const Character* c) { return c == line.end() || c->code == u' '; };
  // The end of the line counts as a space, so the character behind the last one may be asked
  // about.
  const auto is_foreign = [&](const Character* c) { return !is_space(c) && !IsLetter(c->code); };
  const bool begins_word = start == line.begin() || is_space(start - 1);
  if (!IsLetter(start->code) && !(begins_word && is_among(kIdeographs, start))) return start;
  const Character* end = start;
  int32_t letters = 0;
  for (const Character* c = start; c != line.end(); ++c) {
    if (IsLetter(c->code)) {
      ++letters;
      end = c + 1;
    } else if (c == end && letters >= kFewest &&
               (is_among(kDigits, c) || (is_among(kIdeographs, c) && !is_foreign(c + 1)))) {
      // In "hel1o" the 1 follows three letters directly and belongs to the word. In "h1" there is
      // only one letter before it, so the search stops.
      end = c + 1;
    } else if (c != start && (!is_space(c) || letters >= kMany)) {
      // A look-alike at the start may pass without being a letter, for it can begin a word. From
      // 60 letters on the next space ends the part.
      break;
    }
  }
  return letters < kFewest || letters > 2 * kMany ? start : end;
}

char16_t SkimwriteWrapper::WantedAt(std::span<const uint16_t> codes, size_t i) const {
  // For the first code i - 1 wraps round to the largest size_t, which fails the test against
  // size() before codes is read.
  const auto is_digit = [&](size_t k) { return k < codes.size() && codes[k] >= u'0' && codes[k] <= u'9'; };
  const char16_t wanted = WantedForm(*context_, codes[i]);
  const bool is_time = codes[i] == u':' && is_digit(i - 1) && is_digit(i + 1);
  return wanted == 0 && is_time && WantedForm(*context_, u'.') != 0 ? u':' : wanted;
}

bool SkimwriteWrapper::AppendWanted(std::span<const uint16_t> codes, WideString* text) const {
  for (size_t i = 0; i < codes.size(); ++i) {
    const char16_t wanted = WantedAt(codes, i);
    if (wanted != 0 && !text->PushBack(wanted)) return false;
  }
  return true;
}

bool SkimwriteWrapper::AddText(const WideString& before, std::span<const uint16_t> codes, int32_t stroke_count,
                               Candidates* texts) const {
  Candidate candidate;
  candidate.stroke_count = stroke_count;
  if (!candidate.text.Append(before) || !AppendWanted(codes, &candidate.text)) return false;
  // Leaving out signs can make two texts alike, as "a!" and "a" when signs aren't wanted. The
  // earlier one stays, which is the better. Neither this nor an empty text is a failure.
  const bool is_there = std::any_of(texts->begin(), texts->end(),
                                    [&](const Candidate& other) { return other.text.view() == candidate.text.view(); });
  return candidate.text.empty() || is_there || texts->PushBack(std::move(candidate));
}

}  // namespace kavrin::hwr
