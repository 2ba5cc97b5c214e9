#pragma once

#include <cstdint>

// The items of a template-set image. An image is a file header and a sequence of items: id, count, body. A template is
// a group of such items, and so is a region group. All of it is little-endian, and every item and record starts at a
// multiple of four bytes.
namespace SCRB::image {

enum ItemId : uint32_t {
  kTemplates = 1,
  kTemplate = 2,
  kHeader = 3,
  kStrokes = 4,
  kSlopes = 5,
  kShapes = 6,
  kRegions = 7,
  kCode = 8,
  kRegionGroups = 256,
  kRegionGroup = 257,
  kFeatureSets = 258,
  kCodeLists = 259,
  kCodeList = 260,
  kCharTypes = 261,
  kModel = 262,
  kSupportVectors = 263,
  kCoefficients = 264,
  kRho = 265,
  kLabels = 266,
  kVectorCounts = 267,
  kIndex = 512,
};

}  // namespace SCRB::image
