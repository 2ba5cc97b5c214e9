#include "apexor/dot_groups.h"

#include "hwr/apexor/region_group_writer.h"

namespace models {

namespace {

template <typename T>
SCRB::vector<T> List(std::initializer_list<T> values) {
  SCRB::vector<T> list;
  for (const T& value : values) list.push_back(value);
  return list;
}

// A linear model with a vector for each class. It decides for the plain character while the border less the feature is
// above 0.
SCRB::SVMModel MakeModel(int32_t border) {
  constexpr int32_t kOne = 8192;  // 1.0 in fixed point
  const SCRB::SVMNode feature{1, kOne};
  const SCRB::SVMNode end;
  SCRB::SVMModel model;
  model.m_classCount = 2;
  model.m_vectorCount = 2;
  model.m_nodes = List({feature, end, feature, end});
  model.m_coefficients = List({0, -kOne});
  model.m_rho = List({-border});
  model.m_labels = List({0, 1});
  model.m_counts = List({1, 1});
  return model;
}

}  // namespace

void AppendDotGroups(const std::vector<DotPair>& pairs, uint32_t language_bits,
                     kavrin::MutableArray<std::byte>* image) {
  constexpr uint32_t kDotCount = 0x8016;  // the feature: 100 a dot
  std::vector<SCRB::SVMModel> deciders;
  for (const DotPair& pair : pairs) deciders.push_back(MakeModel(50 * (pair.plain_dots + pair.dots)));
  std::vector<SCRB::RegionGroup> groups;
  for (size_t i = 0; i < pairs.size(); ++i) {
    groups.push_back({{{.id = kDotCount, .param = {}}},
                      {{std::u16string(1, pairs[i].plain)}, {std::u16string(1, pairs[i].dotted)}},
                      {{language_bits, 0, 0}},
                      &deciders[i]});
  }
  SCRB::AppendRegionGroups(groups, image);
}

}  // namespace models
