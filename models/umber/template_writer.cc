#include "umber/template_writer.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <iterator>
#include <limits>
#include <map>
#include <set>
#include <span>
#include <string>

#include "bpmf/kanacodes.h"
#include "bpmf/kanapairs.h"
#include "common/candidates.h"
#include "common/charclass.h"
#include "common/efeature.h"
#include "common/resample.h"
#include "common/stroke_variants.h"
#include "umber/enable_bits.h"
#include "wrapper/inkset.h"

namespace models {

namespace {

using kavrin::hwr::Trace;

// The code of a character in the narrow block of Latin, whose codes are bytes. 0 for those it has none for.
uint8_t NarrowCode(char16_t c) {
  if (c == u'₩') return 10;
  if (c == u'√') return 26;
  if ((c > u' ' && c < 0x7F) || (c > 0xA0 && c <= 0xFF)) return static_cast<uint8_t>(c);
  if (c <= 0xFF || umber::FindEuroCodeRange(c) == 2) return 0;  // the latter are letters of another block
  const auto sign = std::find(std::begin(umber::_latin1Symbol), std::end(umber::_latin1Symbol), c);
  return sign == std::end(umber::_latin1Symbol) ? 0 : static_cast<uint8_t>(128 + (sign - umber::_latin1Symbol));
}

// The Arabic signs stand for the Latin ones that they look like from the other side.
uint8_t ArabicSignCode(char16_t c) {
  switch (c) {
    case u'،':
      return ',';
    case u'؛':
      return ';';
    case u'؟':
      return '?';
    case u',':
    case u';':
    case u'?':
      return 0;
    default:
      return c < 0x80 && umber::IsSymbolMode(c) ? static_cast<uint8_t>(c) : 0;
  }
}

char16_t CodeOf(umber::tagTemplate id, char16_t c) {
  switch (id) {
    case umber::kLatinTemplate:
      return NarrowCode(c);
    case umber::kLatinExtendedTemplate:
      return umber::FindEuroCodeRange(c) == 2 ? c : 0;
    case umber::kVietnameseTemplate:
      return c == 0x300 || c == 0x301 || c == 0x303 || c == 0x309 ? c : 0;
    case umber::kArabicTemplate:
    case umber::kPersianTemplate:
      return c > 0x620 && c < 0x700 ? c : 0;
    case umber::kArabicSymbolTemplate:
      return ArabicSignCode(c);
    case umber::kBopomofoTemplate:
      return umber::IsBPMFMode(c) ? c : 0;
    case umber::kKanaTemplate:  // the others are composed or told by their size
      return umber::GetKanaType(c) == umber::KanaType::kBasic && !umber::IsRareKana(c) ? c : 0;
    case umber::kKanaMarkTemplate:
      return c == umber::kDakuten || c == umber::kHandakuten ? c : 0;
    default:
      return 0;
  }
}

using Features = std::vector<umber::tagENGFEATURE>;

// A learnt template has the points of its features.
Features TakeLearnt(const std::vector<InkStroke>& strokes) {
  Features features(strokes.size());
  for (size_t i = 0; i < strokes.size(); ++i) {
    features[i].unCoordBytes = sizeof(features[i].ucPoints);
    const size_t points = std::min<size_t>(strokes[i].size(), umber::kFeaturePoints);
    std::transform(strokes[i].begin(), strokes[i].begin() + static_cast<std::ptrdiff_t>(points), features[i].ucPoints,
                   [](const InkPoint& p) {
                     return umber::tagKAVPOINTB{static_cast<uint8_t>(p.x), static_cast<uint8_t>(p.y)};
                   });
  }
  return features;
}

struct Template {
  char16_t code;
  uint16_t info;
  int rank;  // of equally near ones the first in the block wins
  Features features;
};

uint16_t InfoOf(umber::tagTemplate id, char16_t character, int strokes) {
  if (id == umber::kKanaMarkTemplate) return 1;
  // These shapes come easily to pieces of others. Penalties for them improve the cuts of lines, those for others don't.
  const bool is_penalised = std::u16string_view(u"タハヘへ").find(character) != std::u16string_view::npos;
  if (id == umber::kKanaTemplate) return EnableBitsOf(character, strokes) | (is_penalised ? 0x40 : 0);
  if (id == umber::kLatinTemplate || id == umber::kBopomofoTemplate) return EnableBitsOf(character, strokes);
  if (id != umber::kArabicTemplate && id != umber::kPersianTemplate) return 0;
  // Urdu has two letters for this one: the bit says that it is the round one.
  if (character == u'ه') return 4;
  const bool is_digit = (character >= u'٠' && character <= u'٩') || (character >= u'۰' && character <= u'۹');
  return is_digit ? 0 : umber::kWithoutRules;
}

int RankOf(char16_t character, int oddity) {
  // Persian and Urdu have letters that look like Arabic ones, which their requests admit, too.
  const bool is_extended_arabic = character > 0x66F && character < 0x700;
  return 2 * oddity + (umber::IsUpperMode(character) ? 1 : is_extended_arabic ? -1 : 0);
}

// A hasty b of a stem and a closed ring. As a template it takes "lo" in words for a b.
bool IsTwoLetters(const InkSample& sample) {
  if (sample.text != u"b" || !sample.writer.starts_with('-') || sample.strokes.size() != 2) return false;
  const InkPoint& start = sample.strokes[1].front();
  const InkPoint& end = sample.strokes[1].back();
  return start.x == end.x && start.y == end.y;
}

// How wide people write a character, as parts of the drawn width.
std::span<const double> WidthsOf(umber::tagTemplate id, char16_t character) {
  static constexpr double kWidths[] = {1, 0.8, 1.25};
  // More of ハ and ヘ would take the ノー of ノート.
  const bool varies =
      id == umber::kKanaTemplate && umber::IsKatakanaCode(character) && character != u'ハ' && character != u'ヘ';
  return std::span(kWidths).first(varies ? 3 : 1);
}

std::vector<InkStroke> Widen(std::vector<InkStroke> strokes, double width) {
  for (InkStroke& stroke : strokes) {
    for (InkPoint& p : stroke) p.x = static_cast<int32_t>(std::lround(p.x * width));
  }
  return strokes;
}

// With two strokes joined these become ソ and ン, which differ from them by no more than that.
bool IsWrittenApart(char16_t character) { return character == u'ツ' || character == u'シ'; }

class Writer {
 public:
  void Put(uint32_t value, int bytes) {
    for (; bytes > 0; --bytes, value >>= 8) out_.push_back(static_cast<std::byte>(value));
  }
  void Put(const umber::tagENGFEATURE& feature) {
    Put(feature.unCoordBytes, 2);
    Put(feature.unShape, 2);
    for (const umber::tagKAVPOINTB& p : feature.ucPoints) {
      Put(p.x, 1);
      Put(p.y, 1);
    }
  }
  void Append(const std::vector<std::byte>& bytes) { out_.insert(out_.end(), bytes.begin(), bytes.end()); }
  const std::vector<std::byte>& out() const { return out_; }

 private:
  std::vector<std::byte> out_;
};

// The templates with one number of strokes: their count, then each.
std::vector<std::byte> WriteModels(const std::vector<Template>& templates, size_t strokes, int code_bytes) {
  Writer models;
  std::set<std::vector<std::byte>> written;
  uint16_t count = 0;
  for (const Template& t : templates) {
    if (t.features.size() != strokes || count == std::numeric_limits<uint16_t>::max()) continue;
    Writer model;
    model.Put(t.code, code_bytes);
    model.Put(t.info, code_bytes);
    for (const umber::tagENGFEATURE& feature : t.features) model.Put(feature);
    if (!written.insert(model.out()).second) continue;
    models.Put(count++, 2);
    models.Append(model.out());
  }
  Writer out;
  out.Put(count, 2);
  out.Append(models.out());
  return out.out();
}

}  // namespace

bool IsInBlock(umber::tagTemplate id, char16_t character) { return CodeOf(id, character) != 0; }

bool ToCharacter(umber::tagTemplate id, const std::vector<InkStroke>& strokes, umber::tagKAVINKC& character) {
  Trace trace;
  for (const InkStroke& stroke : strokes) {
    for (const auto& [x, y] : stroke) trace.PushBack({x, y, 0});
    trace.PushBack(Trace::Mark(Trace::kEndStroke));
  }
  static thread_local umber::tagKAVINK ink;
  umber::tagKAVRECT area;
  if (!umber::MInkSet(trace, {}, umber::kMaxCharacterPoints, ink, area)) return false;
  if (id == umber::kKanaTemplate) umber::RemoveSlipsAndSerifs(ink);
  return ink.nStrokes <= umber::kMaxCharacterStrokes && ink.nPoints <= umber::kMaxCharacterPoints &&
         umber::Ink2InkC(character, ink);
}

std::vector<umber::tagENGFEATURE> FeaturesOf(umber::tagTemplate id, const std::vector<InkStroke>& strokes) {
  umber::tagKAVINKC character;
  static thread_local umber::engData data;
  if (!ToCharacter(id, strokes, character) || !umber::Ink2engData({}, character, data)) return {};
  Features features(data.ucStrokes);
  umber::GetFeature(data, features.data());
  umber::SettleOrder(id, features.data(), data.ucStrokes);
  return features;
}

std::vector<std::byte> WriteTemplates(umber::tagTemplate id, const std::vector<InkSample>& samples, bool variants) {
  std::vector<Template> templates;
  std::set<char16_t> learnt;
  for (const InkSample& sample : samples) {
    if (!IsLearnt(sample)) continue;
    const char16_t character = sample.text[0];
    learnt.insert(character);
    const uint16_t info = InfoOf(id, character, static_cast<int>(sample.strokes.size()));
    templates.push_back({CodeOf(id, character), info, RankOf(character, 0), TakeLearnt(sample.strokes)});
  }
  std::map<char16_t, size_t> usual_strokes;  // of each character's first sample
  for (const InkSample& sample : samples) {
    const char16_t character = sample.text[0];
    // Those of Latin letters stand beside the drawings.
    const bool is_replaced = IsLearnt(sample) || (id != umber::kLatinTemplate && learnt.contains(character));
    if (is_replaced || IsTwoLetters(sample)) continue;
    // Hasty writers use other orders and joins of the few strokes of a kana. Samples that are joined stand for
    // themselves.
    const size_t usual = usual_strokes.try_emplace(character, sample.strokes.size()).first->second;
    const bool vary = variants || (id == umber::kKanaTemplate && sample.strokes.size() == usual);
    const std::vector<StrokeVariant> ways =
        vary ? MakeVariants(sample.strokes) : std::vector<StrokeVariant>{{sample.strokes, 0}};
    for (const StrokeVariant& way : ways) {
      if (way.strokes.size() < sample.strokes.size() && IsWrittenApart(character)) continue;
      for (const double width : WidthsOf(id, character)) {
        Features features = FeaturesOf(id, Widen(way.strokes, width));
        if (features.empty()) continue;
        const uint16_t info = InfoOf(id, character, static_cast<int>(features.size()));
        const int rank = RankOf(character, way.oddity) + (width != 1);
        templates.push_back({CodeOf(id, character), info, rank, std::move(features)});
      }
    }
  }
  if (templates.empty()) return {};
  std::stable_sort(templates.begin(), templates.end(),
                   [](const Template& a, const Template& b) { return a.rank < b.rank; });

  Writer offsets;
  Writer models;
  for (int strokes = 1; strokes <= umber::kMaxCharacterStrokes; ++strokes) {
    offsets.Put(static_cast<uint32_t>(4 * umber::kMaxCharacterStrokes + models.out().size()), 4);
    models.Append(WriteModels(templates, strokes, umber::IsNarrow(id) ? 1 : 2));
  }
  offsets.Append(models.out());
  return offsets.out();
}

}  // namespace models
