/*
 * Builds inks from literal points and turns them, with an index of typed runs, into the bytes of a
 * template image for StaticStorage::Load.
 */
#pragma once

#include <initializer_list>
#include <string>
#include <vector>

#include "hwr/apexor/region_group_writer.h"
#include "hwr/apexor/static_storage.h"

// Template images for the tests.
namespace SCRB {

using Points = std::initializer_list<tagPoint>;

inline Ink MakeInk(std::initializer_list<Points> strokes, std::u16string_view label = {}) {
  Ink ink;
  for (Points points : strokes) {
    Ink::Stroke stroke;
    for (tagPoint point : points) stroke.m_points.push_back(point);
    ink.m_strokes.push_back(std::move(stroke));
  }
  // Without a label the ink has no candidate at all, rather than an empty one.
  if (!label.empty()) ink.m_candidates.push_back(string(label));
  return ink;
}

inline std::vector<uint8_t> MakeTemplateImage(const vector<Ink>& inks, const vector<InkIndex>& index,
                                              const std::vector<RegionGroup>& groups = {}) {
  kavrin::MutableArray<std::byte> bytes;
  (void)StaticStorage::Store(inks, index, &bytes);
  // The groups go behind what Store wrote, so this has to come second.
  AppendRegionGroups(groups, &bytes);
  const auto* data = reinterpret_cast<const uint8_t*>(bytes.data());
  return {data, data + bytes.size()};
}

}  // namespace SCRB
