#include "dot_groups.h"

#include <cstring>
#include <initializer_list>

namespace models {

namespace {

// Items of a template-set image.
enum Item : uint32_t {
  kRegionGroups = 256,
  kRegionGroup = 257,
  kFeatures = 258,
  kCodeLists = 259,
  kCodeList = 260,
  kCharTypes = 261,
  kModel = 262,
  kVectors = 263,
  kCoefficients = 264,
  kRho = 265,
  kLabels = 266,
  kVectorCounts = 267,
};

class ImageWriter {
 public:
  explicit ImageWriter(std::vector<std::byte>* image) : image_(image) {}

  void Header(Item item, size_t count) { Numbers({item, static_cast<uint32_t>(count)}); }
  void Numbers(std::initializer_list<uint32_t> values) {
    for (const uint32_t value : values) {
      Zeros(sizeof(value));
      std::memcpy(image_->data() + image_->size() - sizeof(value), &value, sizeof(value));
    }
  }
  // A text of one unit: its length and the unit, closed with zeros.
  void Code(char16_t c) { Numbers({1u | static_cast<uint32_t>(c) << 16, 0}); }
  void Zeros(size_t count) { image_->resize(image_->size() + count); }

 private:
  std::vector<std::byte>* image_;
};

}  // namespace

void AppendDotGroups(const std::vector<DotPair>& pairs, uint32_t language_bits, std::vector<std::byte>* image) {
  if (pairs.empty()) return;
  uint32_t items;
  std::memcpy(&items, image->data(), sizeof(items));
  ++items;
  std::memcpy(image->data(), &items, sizeof(items));

  constexpr uint32_t kDotCount = 0x8016;  // the feature: 100 a dot
  constexpr size_t kFeatureParameters = 56;
  constexpr uint32_t kOne = 8192;  // 1.0 in fixed point
  constexpr uint32_t kEnd = UINT32_MAX;
  ImageWriter out(image);
  out.Header(kRegionGroups, pairs.size());
  for (const DotPair& pair : pairs) {
    out.Header(kRegionGroup, 11);
    out.Header(kFeatures, 1);
    out.Numbers({kDotCount});
    out.Zeros(kFeatureParameters);
    out.Header(kCodeLists, 2);
    out.Header(kCodeList, 1);
    out.Code(pair.plain);
    out.Header(kCodeList, 1);
    out.Code(pair.dotted);
    out.Header(kCharTypes, 1);
    out.Numbers({language_bits, 0, 0});
    // A linear model with a vector for each class. It decides for the plain character while the border less the feature
    // is above 0.
    const int32_t border = 50 * (pair.plain_dots + pair.dots);
    out.Header(kModel, 5);
    out.Numbers({0, 0, 0, 0, 2, 2, 0, 0, 0, 0, 0});
    out.Header(kVectors, 2);
    out.Numbers({1, kOne, kEnd, 0, 1, kOne, kEnd, 0});
    out.Header(kCoefficients, 1);
    out.Numbers({0, -kOne});
    out.Header(kRho, 1);
    out.Numbers({static_cast<uint32_t>(-border)});
    out.Header(kLabels, 2);
    out.Numbers({0, 1});
    out.Header(kVectorCounts, 2);
    out.Numbers({1, 1});
  }
}

}  // namespace models
