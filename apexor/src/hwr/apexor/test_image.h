#pragma once

#include <initializer_list>
#include <string>
#include <vector>

#include "hwr/apexor/static_storage.h"

// Template images for the tests: inks, their index and, unlike user templates, region groups with models.
namespace SCRB {

using Points = std::initializer_list<tagPoint>;

inline Ink MakeInk(std::initializer_list<Points> strokes, std::u16string_view label = {}) {
  Ink ink;
  for (Points points : strokes) {
    Ink::Stroke stroke;
    for (tagPoint point : points) stroke.m_points.push_back(point);
    ink.m_strokes.push_back(std::move(stroke));
  }
  if (!label.empty()) ink.m_candidates.push_back(string(label));
  return ink;
}

struct TestRegionGroup {
  std::vector<FeatureSet> features;
  std::vector<std::vector<std::u16string>> codes;
  std::vector<CharType> types;
  const SVMModel* model = nullptr;
};

inline std::vector<uint8_t> MakeTemplateImage(const vector<Ink>& inks, const vector<InkIndex>& index,
                                              const std::vector<TestRegionGroup>& groups = {}) {
  kavrin::MutableArray<std::byte> bytes;
  (void)StaticStorage::Store(inks, index, &bytes);
  kavrin::ByteWriter out(&bytes);
  const auto item = [&out](uint32_t id, size_t count) {
    out.U32(id);
    out.U32(static_cast<uint32_t>(count));
  };
  const auto numbers = [&](uint32_t id, size_t count, const vector<int32_t>& values) {
    item(id, count);
    for (int32_t value : values) out.I32(value);
  };

  if (!groups.empty()) {
    bytes[0] = std::byte{3};
    item(256, groups.size());
  }
  for (const TestRegionGroup& group : groups) {
    item(257, 3 + group.codes.size() + (group.model != nullptr ? 6 : 0));
    item(258, group.features.size());
    for (const FeatureSet& set : group.features) {
      out.U32(set.id);
      for (const SearchPoint::Item& search : set.param.search.items) {
        out.U16(search.kind);
        out.U16(search.index);
        out.U16(search.mode);
        out.U16(static_cast<uint16_t>(search.offset));
        out.U32(search.param);
      }
      for (uint16_t word : set.param.words) out.U16(word);
    }
    item(259, group.codes.size());
    for (const std::vector<std::u16string>& list : group.codes) {
      item(260, list.size());
      for (const std::u16string& code : list) {
        out.U16(static_cast<uint16_t>(code.size()));
        for (char16_t c : code) out.U16(c);
        out.Zeros(code.size() % 2 == 0 ? 2 : 4);
      }
    }
    item(261, group.types.size());
    for (const CharType& type : group.types) {
      out.U32(type.m_language);
      out.U32(type.m_reserved);
      out.U32(type.m_type);
    }
    if (group.model == nullptr) continue;
    const SVMModel& model = *group.model;
    item(262, 5);
    out.U16(model.m_param.type);
    out.U16(model.m_param.kernel);
    out.U32(0);
    out.I32(model.m_param.gamma);
    out.I32(model.m_param.coef0);
    out.U32(model.m_classCount);
    out.U32(model.m_vectorCount);
    out.Zeros(20);
    item(263, model.m_vectorCount);
    for (uint32_t i = 0; i < model.m_vectorCount * model.m_classCount; ++i) {
      out.I32(model.m_nodes[i].index);
      out.I32(model.m_nodes[i].value);
    }
    numbers(264, model.m_classCount - 1, model.m_coefficients);
    numbers(265, model.m_rho.size(), model.m_rho);
    numbers(266, model.m_labels.size(), model.m_labels);
    numbers(267, model.m_counts.size(), model.m_counts);
  }
  const auto* data = reinterpret_cast<const uint8_t*>(bytes.data());
  return {data, data + bytes.size()};
}

}  // namespace SCRB
