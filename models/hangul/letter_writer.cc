/*
 * Turns samples of single Hangul letters into models by composing a syllable around each, running
 * the engine's preprocessing on the whole and keeping what it makes of the letter's own strokes.
 * WriteLetters hands an empty set to Writer, which chooses the syllables and stroke orders; a
 * Cutter measures each syllable, and the set drops models that come out equal. Cutter works on
 * static and global data, so only one thread may write letters at a time.
 */
#include "hangul/letter_writer.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <set>

#include "common/resample.h"
#include "common/stroke_variants.h"
#include "common/syllables.h"
#include "hangul/codes.h"
#include "hangul/match.h"
#include "hangul/preprocess.h"
#include "porting/bytes.h"

namespace models {

namespace {

constexpr size_t kAllOrders = 3;  // strokes
constexpr int kPenLift = 2;       // the oddity of variants with one more or fewer
constexpr int kNeighbours = 2;    // turns more or fewer
constexpr int kFewNeighbours = 1;

// The fields are compared in this order, so the set, and with it the block, is sorted by class
// first and then by code. Moving a field changes the order of the records.
struct Model {
  int jaso_class;
  uint16_t code;
  uint16_t attr;
  std::vector<uint8_t> starts;
  std::vector<uint8_t> points;

  friend auto operator<=>(const Model&, const Model&) = default;
};

// What the engine makes of a part of a character.
class Cutter {
 public:
  // Stroke ends count from 1: strokes of 5 and 3 points put 5 in unStrokeEnd[1] and 8 in
  // unStrokeEnd[2]. The ink is static and keeps its last contents, so its counts must go back to 0
  // first.
  explicit Cutter(const std::vector<InkStroke>& strokes) {
    static umber::tagKAVINK ink;
    ink.nStrokes = ink.nPoints = 0;
    for (const InkStroke& stroke : strokes) {
      for (const auto& [x, y] : stroke) {
        // Too many points leave is_ready_ false, so that Cut refuses the ink instead of measuring
        // a piece of it.
        if (ink.nPoints == umber::kMaxPoints) return;
        ink.udPoints[ink.nPoints++] = {static_cast<int16_t>(x), static_cast<int16_t>(y)};
      }
      ink.unStrokeEnd[++ink.nStrokes] = static_cast<uint16_t>(ink.nPoints);
    }
    umber::tagKAVRC rc{};
    rc.nRecogMode = umber::kHangulMode;
    // Cut is given stroke numbers of the input. If the compact ink had fewer strokes, first and
    // end would pick the wrong ones.
    is_ready_ = umber::Ink2InkC(compact_, ink) && compact_.nStrokes == static_cast<int>(strokes.size()) &&
                umber::PREP_Preprocessing(rc, compact_);
  }

  // The strokes first to end - 1; code is that of the letter. False when they don't fit into a model.
  bool Cut(size_t first, size_t end, umber::JasoKind kind, uint16_t code, int part, Model* model) const {
    umber::tagPREPJASO jaso;
    if (!is_ready_) return false;
    // The strokes come from the engine's global data, not from compact_, so a Cutter has to cut
    // before the next one is made.
    model->jaso_class = umber::CLAS_PreClassification(umber::hangul._udPrepData, static_cast<int>(first),
                                                      static_cast<int>(end), kind, code, jaso);
    if (model->jaso_class < 0) return false;
    model->code = code;
    // Part 0 gives 0, part 1 gives kTwoParts alone, and part 2 gives kTwoParts with 0x1000 set.
    model->attr = part == 0 ? 0 : static_cast<uint16_t>(umber::kTwoParts | (part - 1) << 12);
    // One entry more than there are segments; WriteLetters gets the number of segments back as the
    // size less one.
    model->starts.assign(jaso.cSegStart.begin(), jaso.cSegStart.begin() + jaso.cSegCount + 1);
    model->points.clear();
    for (int i = 0; i < jaso.cPointCount; ++i) {
      model->points.push_back(jaso.udPoints[i].x);
      model->points.push_back(jaso.udPoints[i].y);
    }
    return true;
  }

 private:
  umber::tagKAVINKC compact_;
  bool is_ready_ = false;
};

using Strokes = std::vector<InkStroke>;

// next_permutation stops when it comes round to ascending order, so the numbers must begin sorted.
// Three strokes then give all 6 orders, the given one first.
std::vector<Strokes> OrdersOf(const Strokes& strokes) {
  std::vector<size_t> order(strokes.size());
  std::iota(order.begin(), order.end(), 0);
  std::vector<Strokes> orders;
  do {
    Strokes& next = orders.emplace_back();
    for (const size_t i : order) next.push_back(strokes[i]);
  } while (std::next_permutation(order.begin(), order.end()));
  return orders;
}

class Writer {
 public:
  // Learnt samples stay out of forms_, so they neither stand beside other letters nor serve as
  // halves of doubles.
  Writer(const std::vector<InkSample>& letters, std::set<Model>* models) : models_(models) {
    for (const InkSample& sample : letters) {
      if (IsLearnt(sample)) {
        learnt_.push_back(sample);
      } else {
        forms_[sample.text][sample.strokes.size()].push_back(sample);
      }
    }
  }

  void WriteAll() {
    // ComposerWith may add empty entries to forms_ while this loop runs. A std::map keeps its
    // iterators valid then, and an empty entry has no samples to add.
    for (const auto& [letter, forms] : forms_) {
      for (const auto& [strokes, samples] : forms) {
        for (const InkSample& sample : samples) AddLetter(sample);
      }
    }
    for (const InkSample& sample : learnt_) Add(sample.text, CodeOf(sample.text[0]), sample.strokes, kNeighbours);
    // The range also holds single consonants such as ㄴ; a letter without halves is skipped.
    for (char16_t final = u'ㄳ'; final <= u'ㅄ'; ++final) {
      if (const std::u16string_view halves = HalvesOf(final); !halves.empty()) AddDouble(final, halves);
    }
  }

 private:
  // Puts a consonant that is known only as a final where initials have their bits: 3 becomes 3 <<
  // 10, or 0xC00. AddDouble shifts it down again when it builds the syllable.
  static int CodeOf(char16_t letter) {
    const int code = umber::CODE_Unicode2Ksa(letter) & 0x7FFF;
    return code < 32 ? code << 10 : code;  // consonants that can only end a syllable
  }

  void AddLetter(const InkSample& sample) {
    const int code = CodeOf(sample.text[0]);
    // Three strokes have at most 6 orders, four would have 24. Vowels are written in the given
    // order only.
    const bool reorder = umber::VowelOf(static_cast<uint16_t>(code)) == 0 && sample.strokes.size() <= kAllOrders;
    for (const Strokes& strokes : reorder ? OrdersOf(sample.strokes) : std::vector<Strokes>{sample.strokes}) {
      Add(sample.text, code, strokes, kNeighbours);
    }
    for (const StrokeVariant& variant : MakeVariants(sample.strokes)) {
      if (variant.oddity == kPenLift && forms_[sample.text].count(variant.strokes.size()) == 0) {
        Add(sample.text, code, variant.strokes, kFewNeighbours);
      }
    }
  }

  // Each half with every number of strokes that somebody wrote it in.
  void AddDouble(char16_t final, std::u16string_view halves) {
    const std::u16string first(1, halves[0]);
    const std::u16string second(1, halves[1]);
    for (const auto& [strokes1, samples1] : forms_[first]) {
      for (const auto& [strokes2, samples2] : forms_[second]) {
        const int code = CodeOf(final);
        // Only the first sample of each number of strokes is used: 2 numbers for one half and 3
        // for the other give up to 6 syllables. If a half has no samples, the loops do nothing.
        Cut(ComposerWith({samples1[0], samples2[0]}), umber::kIung | umber::kAA | code >> 10, code, 2, kNeighbours);
      }
    }
  }

  // Writes the letter with these strokes into a syllable, a vowel also into one with a final consonant. As finals,
  // consonants look as they do as initials once they are in their frame.
  void Add(const std::u16string& letter, int code, const Strokes& strokes, int neighbours) {
    const SyllableComposer composer = ComposerWith({{letter, "", strokes}});
    if (umber::VowelOf(static_cast<uint16_t>(code)) == 0) {
      Cut(composer, code | umber::kAA, code, 0, neighbours);
    } else {
      // A vowel stays in the class it was measured in, whatever number of neighbours the caller
      // asked for.
      Cut(composer, umber::kIung | code, code, 1, 0);
      Cut(composer, umber::kIung | code | umber::InitialOf(umber::kNiun), code, 1, 0);
    }
  }

  // Writes these letters; others may stand beside them.
  SyllableComposer ComposerWith(std::vector<InkSample> letters) {
    // Add and AddDouble build their syllables around these three. A letter that is already given
    // isn't added again, and begin() picks the form with the fewest strokes.
    for (const std::u16string other : {u"ㅇ", u"ㅏ", u"ㄴ"}) {
      const bool there = std::any_of(letters.begin(), letters.end(), [&](auto& s) { return s.text == other; });
      if (!there && !forms_[other].empty()) letters.push_back(forms_[other].begin()->second[0]);
    }
    return SyllableComposer(letters);
  }

  // Adds the letter at a place of the syllable: 0 initial, 1 vowel, 2 final.
  void Cut(const SyllableComposer& composer, int syllable, int code, int place, int neighbours) {
    const char16_t character = umber::CODE_Ksa2Unicode(static_cast<uint16_t>(0x8000 | syllable));
    if (!composer.CanWrite(character)) return;
    // The number rises with each syllable written, so the order of all these calls decides which
    // number a letter gets.
    const Syllable written = composer.Write(character, number_++);
    const Cutter cutter(written.strokes);
    // Each place runs from its own border to the next. With the vowel at 1, the final at 3 and 4
    // strokes in all, place 1 cuts strokes 1 and 2.
    const size_t borders[] = {0, written.vowel, written.final, written.strokes.size()};
    constexpr umber::JasoKind kKinds[] = {umber::kInitial, umber::kAnyVowel, umber::kFinal};
    const int parts[] = {written.initial_part, written.vowel_part, 0};
    Model model;
    if (!cutter.Cut(borders[place], borders[place + 1], kKinds[place], static_cast<uint16_t>(code), parts[place],
                    &model)) {
      return;
    }
    if (neighbours == 0) {
      models_->insert(model);
      return;
    }
    // The turns are read back from the class: 75 % 48 / 6 is 4 and 75 % 6 is 3. With 2 neighbours
    // the same points are then stored for 2 to 6 and 1 to 5, 25 classes in all; at the edges there
    // are fewer.
    const int strokes = umber::MATCH_GetStrokeNumber(model.jaso_class);
    const int x = model.jaso_class % 48 / 6;
    const int y = model.jaso_class % 6;
    for (int turns_x = std::max(x - neighbours, 0); turns_x <= std::min(x + neighbours, 7); ++turns_x) {
      for (int turns_y = std::max(y - neighbours, 0); turns_y <= std::min(y + neighbours, 5); ++turns_y) {
        model.jaso_class = umber::ConsonantClass(strokes, turns_x, turns_y);
        models_->insert(model);
      }
    }
  }

  std::map<std::u16string, std::map<size_t, std::vector<InkSample>>> forms_;  // by letter and number of strokes
  std::vector<InkSample> learnt_;                                             // each is a manner of its own
  std::set<Model>* const models_;
  unsigned number_ = 0;
};

}  // namespace

std::vector<std::byte> WriteLetters(const std::vector<InkSample>& samples) {
  std::set<Model> models;
  Writer(samples, &models).WriteAll();

  kavrin::MutableArray<std::byte> records;
  kavrin::ByteWriter writer(&records);
  for (const Model& model : models) {
    // Six numbers of two bytes, 11 zeros, then starts and points: 2 segments and 10 points make 12
    // + 11 + 3 + 20 = 46 bytes.
    writer.U16(static_cast<uint16_t>(model.jaso_class));
    writer.U16(static_cast<uint16_t>(model.starts.size() - 1));
    writer.U16(static_cast<uint16_t>(model.points.size() / 2));
    writer.U16(model.attr);
    writer.U16(0);
    writer.U16(model.code);
    writer.Zeros(11);
    writer.Write(model.starts.data(), model.starts.size());
    writer.Write(model.points.data(), model.points.size());
  }
  if (records.empty()) return {};
  std::vector<std::byte> block(sizeof(uint32_t));
  // Counts the records alone, without these four bytes.
  const uint32_t length = records.size();
  std::memcpy(block.data(), &length, sizeof(length));
  block.insert(block.end(), records.begin(), records.end());
  return block;
}

}  // namespace models
