#pragma once

#include <cstdint>

// The item ids of template-set images; docs/formats/template-set.md describes them.
namespace SCRB::image {

enum ItemId : uint32_t {
  // Of the file.
  kTemplates = 1,
  kRegionGroups = 256,
  kIndex = 512,

  // A template, and its items.
  kTemplate = 2,
  kHeader = 3,
  kStrokes = 4,
  kSlopes = 5,
  kShapes = 6,
  kRegions = 7,
  kCode = 8,

  // A region group, and its items.
  kRegionGroup = 257,
  kFeatureSets = 258,
  kCodeLists = 259,
  kCodeList = 260,
  kCharTypes = 261,
  kModel = 262,

  // Items of a model.
  kSupportVectors = 263,
  kCoefficients = 264,
  kRho = 265,
  kLabels = 266,
  kVectorCounts = 267,
};

}  // namespace SCRB::image
