// Reads Hangul sentences with the character engine alone: hangul_line_rate MODEL_INK INK_FILE
//
// The models are made of the first ink, letters in school order; the sentences have the letters of each writer of the
// second. Of each word's readings the path of the least mean distance is taken. Prints a line for each writer.

#include <cstdio>
#include <map>

#include "common/calls.h"
#include "common/reader.h"
#include "common/segmentation.h"
#include "common/state.h"
#include "common/syllables.h"
#include "hangul/letter_writer.h"
#include "libhwr/blocksegmentation.h"
#include "libhwr/converter.h"
#include "lines/mixrunon.h"

namespace {

// The last sentence has no spaces, so nothing in its text marks where words end.
constexpr const char16_t* kSentences[] = {
    u"오늘 날씨가 좋다",          u"내일 아침에 만나자",
    u"우리는 함께 노래를 부른다", u"친구와 저녁을 먹었다",
    u"비가 와서 집에 있었다",     u"책을 읽고 편지를 썼다",
    u"바다에서 고기를 잡는 사람", u"학교 앞에 큰 나무가 있다",
    u"기차는 여덟 시에 떠난다",   u"아버지는마당에서꽃을심고어머니는부엌에서밥을지으신다고한다",
};

// Gives the best reading of a whole line without spaces, or an empty text when a step fails. The
// ink is static, so each call must clear it first, and two calls can't run at once.
std::u16string Read(const std::vector<models::InkStroke>& strokes) {
  static umber::tagKAVINK ink;
  ink = {};
  for (const models::InkStroke& stroke : strokes) {
    for (const auto& [x, y] : stroke) {
      ink.udPoints[ink.nPoints++] = {static_cast<int16_t>(x), static_cast<int16_t>(y)};
    }
    // Entry i is the number of points up to the end of stroke i, and entry 0 stays 0: strokes of 4
    // and 6 points give 0, 4, 10.
    ink.unStrokeEnd[++ink.nStrokes] = static_cast<uint16_t>(ink.nPoints);
  }
  umber::engine.Reset();
  umber::tagKAVRC rc{};
  rc.nRecogMode = umber::kHangulMode | umber::kUnicodeOutput;
  rc.nCandidate = 10;
  umber::SpanReader reader(ink);
  umber::MixedLine line;
  kavrin::hwr::Trace trace;
  std::u16string text;
  // Each step feeds the next: the ink becomes a trace, the trace is cut into the line's blocks,
  // and the words are read from these. The first failure skips the rest.
  if (kavrin::hwr::Converter::ConvertInk(ink, trace) != kavrin::kSuccess ||
      !umber::Korean_BlockSegmentation(trace, std::max(reader.width(), reader.height()), line.blocks) ||
      !umber::MIXRUNON_ReadWords(rc, reader, line)) {
    return text;
  }
  for (int i = 0; i < line.count; ++i) {
    umber::SegmentPart part;
    // A word is taken in parts, each search starting behind the last segment of the part before.
    // Of each segment on a part's path the first candidate is added.
    for (int from = 0; umber::GetNextPart(line.words[i], from, &part); from = part.last + 1) {
      umber::tagPATHCANDIDATE path;
      umber::WORD_MakeBSEGMENTlist(line.words[i], part, &path);
      for (int k = 0; k < path.nChar; ++k) text += path.udSeg[k].pudResult->udCandList[0].unCode;
    }
  }
  return text;
}

}  // namespace

int main(int argc, char** argv) {
  const bool show_wrong = models::TakeWrongFlag(&argc, &argv);
  std::vector<models::InkSample> taught;
  std::vector<models::InkSample> samples;
  if (argc != 3 || !models::ReadInk(argv[1], &taught) || !models::ReadInk(argv[2], &samples)) {
    std::fprintf(stderr, "usage: hangul_line_rate [--wrong] MODEL_INK INK_FILE\n");
    return 2;
  }
  const std::vector<std::byte> block = models::WriteLetters(taught);
  if (!umber::MODEL_LoadModel(reinterpret_cast<const uint8_t*>(block.data()), static_cast<uint32_t>(block.size()))) {
    return 1;
  }
  // The map sorts by name, so the lines come out in that order whatever the order of the file.
  std::map<std::string, std::vector<models::InkSample>> writers;
  for (const models::InkSample& sample : samples) writers[sample.writer].push_back(sample);
  std::printf("%-8s %10s %8s %12s\n", "writer", "syllables", "right %", "us/syllable");
  for (const auto& [writer, letters] : writers) {
    const models::SyllableComposer pen(letters);
    size_t all = 0;
    size_t wrong = 0;
    std::chrono::duration<double, std::micro> time{};
    for (unsigned i = 0; i < std::size(kSentences); ++i) {
      std::u16string text = kSentences[i];
      const auto can_write = [&pen](char16_t c) { return c == u' ' || pen.CanWrite(c); };
      // One syllable that the writer's letters can't make leaves out the whole sentence, so
      // writers may be measured on different numbers of syllables.
      if (!std::all_of(text.begin(), text.end(), can_write)) continue;
      const std::vector<models::InkStroke> strokes = pen.WriteLine(text, 100 * i);
      // Only the reading is timed, not the composing of the ink.
      const auto start = std::chrono::steady_clock::now();
      const std::u16string read = Read(strokes);
      time += std::chrono::steady_clock::now() - start;
      // Read gives no spaces, so they must go before the comparison; they would count as errors
      // and raise the number of syllables, too.
      std::erase(text, u' ');
      all += text.size();
      wrong += models::CountWrongLetters(text, read);
      if (show_wrong) std::printf("%s\n%s\n", models::ToUtf8(text).c_str(), models::ToUtf8(read).c_str());
    }
    // A writer who can write none of the sentences gets no line, and nothing is divided by 0.
    if (all == 0) continue;
    const double count = static_cast<double>(all);
    // With 80 syllables and 4 wrong, 95.0 is printed.
    std::printf("%-8s %10zu %8.1f %12.0f\n", writer.c_str(), all, 100 - 100 * static_cast<double>(wrong) / count,
                time.count() / count);
  }
  return 0;
}
