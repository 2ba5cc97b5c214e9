// The layout of a character model. Behind a header with numbers and a table of offsets follow the sections; what a
// model doesn't have has the offset 0.

#include <cstring>
#include <iterator>
#include <utility>

#include "line/character_model.h"

namespace models {

namespace {

constexpr uint32_t kAnyLanguage = 0xFFFFFFFF;
constexpr uint32_t kModelKind = 3;

// Where the header's fields lie. Behind three texts, whose size depends on the script, the distances are the same.
enum Field {
  kKind = 4,
  kTexts = 8,
  kFeatureTypeField = 104,
  kWorkSizeField = 112,
  kRangeMask = 116,
  kDefaultRange = 120,
  kTemplateCount = 124,
  kSections = 136,
  kFeatureCount = 648,
  kDimensionCount = 650,
  kMultiplier = 652,
  kShift = 654,
  kRangeTableSize = 666,
  kSpecialCodeCount = 680,
  kBoundaries = 682,
  kPruning = 690,
  kData = 746,
};

enum Section {
  kWeights = 1,
  kRangeMasks = 7,
  kRangeLanguages = 8,
  kRangeFirst = 9,
  kRangeCount = 10,
  kTemplates = 30,
  kCodes = 32,
  kSpecialCodes = 40,
  kSpecialMasks = 41,
  kSpecialLanguages = 42,
  kScores = 48,
};

constexpr uint32_t kWorkSize = 12288;
// A search looks at an eighth of the dimensions of all characters, then at a further eighth of so many, and so on. The
// last number says how many are measured wholly at a time.
constexpr int16_t kKept[] = {600, 300, 120, 16};
constexpr int kPruningSets = 5;  // by how many characters a request admits; all are alike here

// How a distance becomes a score: kGoodScore for a good match, kBadScore for a bad one. Characters of lower classes
// would get scores that depend on the best of them.
constexpr int32_t kGoodScore = 22800;
constexpr int32_t kBadScore = 62800;
constexpr int32_t kScoreClass = 13;
// The next class is that of Latin letters, digits and signs. They come nearer to their templates than ideographs do, so
// they get worse scores, or parts of ideographs would pass for them, and "!" for a comma and a dot.
constexpr int32_t kAsciiClass = kScoreClass + 1;
constexpr int32_t kScoreFactor = 4000;  // more wouldn't fit into the engine's 32 bits
constexpr size_t kClassedCodes[] = {0x7E - 0x20 + 1, 0x4DB5 - 0x3400 + 1, 0x9FA5 - 0x4E00 + 1, 0xE864 - 0xE815 + 1};

class Image {
 public:
  explicit Image(const line_engine::Script& script)
      : less_text_(kFeatureTypeField - kTexts - 3 * script.version_text_size), bytes_(kData - less_text_) {}

  template <typename T>
  void Put(int field, T value) {
    std::memcpy(&bytes_[field < kFeatureTypeField ? field : field - less_text_], &value, sizeof(T));
  }

  // Begins a section; what is appended then belongs to it.
  void Begin(Section section) {
    // Never at 0, and numbers at multiples of their size.
    do {
      bytes_.emplace_back();
    } while (bytes_.size() % 4 != 0);
    Put(kSections + 4 * section, static_cast<uint32_t>(bytes_.size() - (kData - less_text_)));
  }
  template <typename T>
  void Append(T value) {
    bytes_.resize(bytes_.size() + sizeof(T));
    std::memcpy(&bytes_[bytes_.size() - sizeof(T)], &value, sizeof(T));
  }

  std::vector<std::byte> Take() { return std::move(bytes_); }

 private:
  int less_text_;
  std::vector<std::byte> bytes_;
};

void AppendScores(int good, int bad, Image* image) {
  image->Begin(kScores);
  image->Append<uint32_t>(kAsciiClass + 1);
  image->Append<uint32_t>(0);
  for (size_t count : kClassedCodes) image->Append(static_cast<uint32_t>(count));
  for (int i = 0; i <= kAsciiClass; ++i) {
    image->Append<int32_t>(i == kAsciiClass ? good * 5 / 8 : good);
    image->Append<int32_t>((bad - good) * kScoreFactor / (kBadScore - kGoodScore));
    image->Append<int32_t>(kGoodScore);
    image->Append<int32_t>(kScoreFactor);
  }
  for (size_t kind = 0; kind < std::size(kClassedCodes); ++kind) {
    for (size_t i = 0; i < kClassedCodes[kind]; ++i) image->Append<int8_t>(kind == 0 ? kAsciiClass : kScoreClass);
  }
}

}  // namespace

std::vector<std::byte> ModelImage(const CharacterModel& model) {
  const int dimensions = model.projection.dimensions;
  Image image(*model.script);

  const std::u16string codes = model.Characters();
  uint32_t range = 0;
  for (const CharacterKind& kind : model.kinds) range |= kind.range_bits;

  image.Put(kKind, kModelKind);
  image.Put<uint8_t>(kFeatureTypeField, kFeatureType);
  image.Put(kWorkSizeField, kWorkSize);
  image.Put(kRangeMask, range);
  image.Put(kDefaultRange, range);
  image.Put(kTemplateCount, static_cast<uint32_t>(codes.size()));
  image.Put(kFeatureCount, static_cast<int16_t>(model.projection.weights.size() / dimensions));
  image.Put(kDimensionCount, static_cast<int16_t>(dimensions));
  image.Put(kMultiplier, static_cast<int16_t>(model.projection.multiplier));
  image.Put(kShift, static_cast<int16_t>(model.projection.shift));
  image.Put(kRangeTableSize, static_cast<int16_t>(model.kinds.size()));
  image.Put<int16_t>(kSpecialCodeCount, model.full_stop_bits != 0 ? 1 : 0);
  for (int i = 0; i < 4; ++i) {
    image.Put(kBoundaries + 2 * i, static_cast<int16_t>(dimensions * (i + 1) / 8));
    for (int set = 0; set < kPruningSets; ++set) image.Put(kPruning + 8 * set + 2 * i, kKept[i]);
  }

  image.Begin(kWeights);
  for (int8_t weight : model.projection.weights) image.Append(weight);

  image.Begin(kRangeMasks);
  for (const CharacterKind& kind : model.kinds) image.Append(kind.range_bits);
  image.Begin(kRangeLanguages);
  for (size_t i = 0; i < model.kinds.size(); ++i) image.Append(kAnyLanguage);
  image.Begin(kRangeFirst);
  uint32_t first = 0;
  for (const CharacterKind& kind : model.kinds) {
    image.Append(first);
    first += static_cast<uint32_t>(kind.characters.size());
  }
  image.Begin(kRangeCount);
  for (const CharacterKind& kind : model.kinds) image.Append(static_cast<uint32_t>(kind.characters.size()));

  // A dimension of all characters, then the next.
  image.Begin(kTemplates);
  for (int k = 0; k < dimensions; ++k) {
    for (size_t c = 0; c < codes.size(); ++c) image.Append(model.templates[c * dimensions + k]);
  }
  image.Begin(kCodes);
  for (char16_t code : codes) image.Append(static_cast<uint16_t>(code));

  if (model.full_stop_bits != 0) {
    image.Begin(kSpecialCodes);
    image.Append<uint32_t>('.');
    image.Begin(kSpecialMasks);
    image.Append(model.full_stop_bits);
    image.Begin(kSpecialLanguages);
    image.Append(kAnyLanguage);
  }
  if (model.script->levels_scores) AppendScores(model.good, model.bad, &image);
  return image.Take();
}

}  // namespace models
