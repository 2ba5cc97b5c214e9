/*
 * Turns region groups held in memory into the tagged items of a template-set image.
 * AppendRegionGroups writes to the end of an image that already holds its templates and index. For
 * each group it puts features, code lists and character types first, then the model if there is
 * one. Items start with an id and a count, so counts and contents must be changed together.
 */
#pragma once

#include <string>
#include <vector>

#include "apexor/char_type.h"
#include "hwr/apexor/feature_set.h"
#include "hwr/apexor/svm_model.h"
#include "hwr/apexor/template_image.h"
#include "porting/bytes.h"

// Writes region groups, which tell look-alikes apart, into template-set images. The engine only reads them; they come
// from the programs that build models, and from tests.
namespace SCRB {

struct RegionGroup {
  std::vector<FeatureSet> features;
  // One list per class of the model, chosen by label. Variants that correspond stand at the same
  // position in each list.
  std::vector<std::vector<std::u16string>> codes;
  std::vector<CharType> types;
  // Not owned; it must live until the groups are written. Null leaves out the model's items.
  const SVMModel* model = nullptr;
};

// Appends the groups to the image of a set that has none. The templates name them by their index.
inline void AppendRegionGroups(const std::vector<RegionGroup>& groups, kavrin::MutableArray<std::byte>* bytes) {
  // Without groups the image, and the item count at its start, stay as they were.
  if (groups.empty()) return;
  (*bytes)[0] = std::byte{3};  // items of the file: templates, index, and these
  kavrin::ByteWriter out(bytes);
  const auto item = [&out](uint32_t id, size_t count) {
    out.U32(id);
    out.U32(static_cast<uint32_t>(count));
  };
  const auto numbers = [&](uint32_t id, size_t count, const vector<int32_t>& values) {
    item(id, count);
    for (int32_t value : values) out.I32(value);
  };

  item(image::kRegionGroups, groups.size());
  for (const RegionGroup& group : groups) {
    // Nested items are counted flat: features, code lists and types make 3, each list adds 1 and a
    // model adds 6. A group with two lists and a model has 3 + 2 + 6 = 11.
    item(image::kRegionGroup, 3 + group.codes.size() + (group.model != nullptr ? 6 : 0));
    item(image::kFeatureSets, group.features.size());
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
    item(image::kCodeLists, group.codes.size());
    for (const std::vector<std::u16string>& list : group.codes) {
      item(image::kCodeList, list.size());
      for (const std::u16string& code : list) {
        out.U16(static_cast<uint16_t>(code.size()));
        for (char16_t c : code) out.U16(c);
        // Pads to a multiple of 4 bytes and leaves at least one zero unit after the code: one unit
        // takes 2 + 2 + 4 = 8 bytes, two take 2 + 4 + 2 = 8.
        out.Zeros(code.size() % 2 == 0 ? 2 : 4);
      }
    }
    item(image::kCharTypes, group.types.size());
    for (const CharType& type : group.types) {
      out.U32(type.m_language);
      out.U32(type.m_reserved);
      out.U32(type.m_type);
    }
    if (group.model == nullptr) continue;
    const SVMModel& model = *group.model;
    item(image::kModel, 5);
    out.U16(model.m_param.type);
    out.U16(model.m_param.kernel);
    out.U32(0);
    out.I32(model.m_param.gamma);
    out.I32(model.m_param.coef0);
    out.U32(model.m_classCount);
    out.U32(model.m_vectorCount);
    out.Zeros(20);
    // The count is that of vectors, not of nodes, as a vector may have several nodes.
    item(image::kSupportVectors, model.m_vectorCount);
    for (const SVMNode& node : model.m_nodes) {
      out.I32(node.index);
      out.I32(node.value);
    }
    // Counts rows, one fewer than the classes, though all coefficients follow: two classes with
    // two vectors give count 1 and 2 values.
    numbers(image::kCoefficients, model.m_classCount - 1, model.m_coefficients);
    numbers(image::kRho, model.m_rho.size(), model.m_rho);
    numbers(image::kLabels, model.m_labels.size(), model.m_labels);
    numbers(image::kVectorCounts, model.m_counts.size(), model.m_counts);
  }
}

}  // namespace SCRB
