/*
 * Turns the ink samples of a script into the bytes of its block, guided by a ScriptPlan. The
 * plan's range_bits function sorts characters into kinds, and a result of 0 keeps a character out.
 * MakeScriptBlock gets the kinds from PlannedModel, measures the characters, learns the projection
 * and then sets the templates, in this order since each step needs the one before. ScriptBlock
 * lays out the result, for Chinese behind a table of names that AddLinePack completes later.
 * BlockOf ties these steps to a plan for the block program.
 */
#include "line/scripts.h"

#include <iconv.h>

#include <algorithm>
#include <cstring>
#include <map>
#include <string_view>

#include "line/line_pack.h"

namespace models {

namespace {

using kavrin::lm::LanguageRange;

constexpr uint32_t kSimplified = 0x900041;
constexpr uint32_t kTraditional = 0x2;
// PlannedModel orders kinds by their bits. A script that learns from its own characters needs them
// to come first, so its own bits must stay below these, as the Thai ones from 0x1 to 0x20 do.
constexpr uint32_t kDigits = 0x100;
constexpr uint32_t kCapitals = 0x200;
constexpr uint32_t kSmallLetters = 0x400;
constexpr uint32_t kSigns = 0x1800;

bool IsHan(char16_t c) { return c >= 0x4E00 && c <= 0x9FA5; }

// Whether traditional texts have it, too: Big5 has no simplified forms.
bool IsTraditional(char16_t c) {
  static const iconv_t converter = iconv_open("BIG5", "UTF-16LE");
  // Without a converter each ideograph counts as belonging to both, so none is lost to requests
  // for traditional text.
  if (converter == reinterpret_cast<iconv_t>(-1)) return true;
  char in[sizeof c];
  char out[4];
  std::memcpy(in, &c, sizeof c);
  char* from = in;
  char* to = out;
  size_t in_left = sizeof in;
  size_t out_left = sizeof out;
  // Only an exact conversion gives 0. A character that Big5 lacks, such as 们, gives an error or a
  // count of substitutes, and so gets the simplified bits alone.
  return iconv(converter, &from, &in_left, &to, &out_left) == 0;
}

// Of what stands in texts of any script.
uint32_t AsciiBits(char16_t c) {
  if (c >= '0' && c <= '9') return kDigits;
  if (c >= 'A' && c <= 'Z') return kCapitals;
  if (c >= 'a' && c <= 'z') return kSmallLetters;
  // A full stop has no shape; the engine answers it when there is nothing to measure.
  return c > ' ' && c < 0x7F && c != '.' ? kSigns : 0;
}

// People write letters and digits in several ways. With all ways of signs and of 1, each would take the others'
// strokes.
constexpr int kShapes = 6;
bool HasShapes(char16_t c) { return c != '1' && (AsciiBits(c) & (kDigits | kCapitals | kSmallLetters)) != 0; }

uint32_t ChineseBits(char16_t c) {
  // They stand among the signs, but are written like any other character.
  if (c == u'〇' || c == u'々') return kSimplified | kTraditional;
  if (IsHan(c)) return IsTraditional(c) ? kSimplified | kTraditional : kSimplified;
  return c >= 0x3001 && c <= 0x3011 ? kSigns : AsciiBits(c);
}

uint32_t ThaiBits(char16_t c) {
  constexpr uint32_t kConsonant = 0x1;
  constexpr uint32_t kVowel = 0x2;
  constexpr uint32_t kCurrency = 0x4;
  constexpr uint32_t kTone = 0x8;
  constexpr uint32_t kSign = 0x10;
  constexpr uint32_t kDigit = 0x20;
  // The dot below has no shape either.
  if (c < 0xE01 || c > 0xE5B || (c >= 0xE3A && c < 0xE3F)) return AsciiBits(c);
  if (c <= 0xE2E) return kConsonant;
  if (c == 0xE3F) return kCurrency;
  if (c >= 0xE48 && c <= 0xE4B) return kTone;
  if (c >= 0xE50 && c <= 0xE59) return kDigit;
  // What no range above took is a sign if it is listed here, such as 0xE46, and otherwise a vowel,
  // such as 0xE30.
  const bool is_sign = std::u16string_view(u"ฯฺๆ์ํ๎๏๚๛").find(c) != std::u16string_view::npos;
  return is_sign ? kSign : kVowel;
}

bool IsThai(char16_t c) { return c >= 0xE01 && ThaiBits(c) != 0; }

}  // namespace

const ScriptPlan kChinesePlan = {.language = LanguageRange::kChinese,
                                 .script = &line_engine::kChinese,
                                 .dimensions = 128,
                                 .copies = 15,
                                 .range_bits = ChineseBits,
                                 .is_own = IsHan,
                                 .learns_from_own = false,
                                 .full_stop_bits = kSigns};
const ScriptPlan kThaiPlan = {.language = LanguageRange::kThai,
                              .script = &line_engine::kThai,
                              .dimensions = 64,
                              .copies = 60,
                              .range_bits = ThaiBits,
                              .is_own = IsThai,
                              .learns_from_own = true,
                              .full_stop_bits = kSigns};

CharacterModel PlannedModel(const ScriptPlan& plan, const std::vector<InkSample>& samples) {
  std::map<uint32_t, std::u16string> kinds;
  for (const InkSample& sample : samples) {
    const uint32_t bits = sample.text.size() == 1 ? plan.range_bits(sample.text[0]) : 0;
    if (bits != 0) kinds[bits] += sample.text;
  }
  CharacterModel model;
  model.script = plan.script;
  model.full_stop_bits = plan.full_stop_bits;
  for (auto& [bits, characters] : kinds) {
    std::sort(characters.begin(), characters.end());
    characters.erase(std::unique(characters.begin(), characters.end()), characters.end());
    // The last character in code order decides for its whole kind: with 0 to 9 present, the 9
    // allows digits up to 6 shapes, though HasShapes is false for 1.
    model.kinds.push_back({bits, characters, HasShapes(characters.back()) ? kShapes : 1});
  }
  return model;
}

// The functions in the block refer to the plan instead of copying it, so the plan must outlive the
// block. Both plans above last as long as the program.
Block BlockOf(const ScriptPlan& plan) {
  using kavrin::lm::Resource;
  return {
      .name = LanguageRange::kLanguageCode[plan.language],
      .file = plan.language,
      .language = plan.language,
      .model = Resource::kRecognitionModel,
      .db = Resource::kEtcModel,
      .vendor = Resource::kTulvane,
      .takes =
          [&](const auto& sample) {
            return sample.text.size() == 1 && plan.range_bits(sample.text[0]) != 0 &&
                   (!IsLearnt(sample) || HasShapes(sample.text[0]));
          },
      .make = [&](const auto& samples, bool) { return MakeScriptBlock(plan, samples); },
      .add_words = plan.language == LanguageRange::kChinese ? AddLinePack : nullptr,
  };
}

std::vector<std::byte> MakeScriptBlock(const ScriptPlan& plan, const std::vector<InkSample>& samples) {
  // Digits, letters and signs alone make no block: at least one sample has to begin with a
  // character of the script itself.
  if (std::none_of(samples.begin(), samples.end(), [&](const auto& sample) { return plan.is_own(sample.text[0]); })) {
    return {};
  }
  CharacterModel model = PlannedModel(plan, samples);
  // Taken before MakeTemplates repeats characters with several shapes. Each stands here once, and
  // its place is its class number.
  const std::u16string characters = model.Characters();
  // Kinds that the script shares with others have the higher bits and stand last.
  const size_t teachers =
      plan.learns_from_own ? std::count_if(characters.begin(), characters.end(), plan.is_own) : characters.size();
  const auto measure = [&](const std::u16string& some) {
    return MeasureBent(*plan.script, samples, some, plan.copies, 1);
  };
  FeatureTable features = measure(characters.substr(0, teachers));
  model.projection = MakeProjection(features, static_cast<int>(teachers), plan.dimensions);
  // Characters that didn't teach the projection still need templates. Where all of them teach, as
  // for Chinese, this measures an empty string and adds nothing.
  const FeatureTable others = measure(characters.substr(teachers));
  features.cells.insert(features.cells.end(), others.cells.begin(), others.cells.end());
  // MeasureBent numbers the classes of each call from 0. With 70 teachers, class 0 of the others
  // becomes 70, its place in `characters`.
  for (const int c : others.classes) features.classes.push_back(c + static_cast<int>(teachers));
  MakeTemplates(features, &model);
  return ScriptBlock(plan, model);
}

std::vector<std::byte> ScriptBlock(const ScriptPlan& plan, const CharacterModel& model) {
  const std::vector<std::byte> image = ModelImage(model);
  if (plan.language != LanguageRange::kChinese) return image;

  // Seven names with offsets; AddLinePack fills in those for texts.
  constexpr uint32_t kNameSize = 8;
  // 7 entries of 8 + 4 bytes make 84, a multiple of 4, so the numbers in the image keep their
  // alignment.
  constexpr uint32_t kTableSize = 7 * (kNameSize + sizeof(uint32_t));
  std::vector<std::byte> block(kTableSize);
  std::memcpy(block.data(), "CHS", 3);
  // The offset of the image, 84, follows the first name. AddLinePack reads it from byte 8 before
  // it writes the entries, so it has to be here.
  std::memcpy(&block[kNameSize], &kTableSize, sizeof kTableSize);
  block.insert(block.end(), image.begin(), image.end());
  return block;
}

}  // namespace models
