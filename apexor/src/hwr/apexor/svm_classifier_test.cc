#include "hwr/apexor/svm_classifier.h"

#include <gtest/gtest.h>

#include "hwr/apexor/ink_text.h"

namespace SCRB {
namespace {

template <typename T>
vector<T> Vector(const std::vector<T>& values) {
  vector<T> result;
  for (const T& value : values) result.push_back(value);
  return result;
}

// Support vectors with one node each, the same number in every class.
std::unique_ptr<SVMModel> MakeModel(SVMParam param, const std::vector<int32_t>& labels,
                                    const std::vector<int32_t>& vectors, const std::vector<int32_t>& coefficients,
                                    const std::vector<int32_t>& rho) {
  std::unique_ptr<SVMModel> model(new SVMModel);
  model->m_param = param;
  model->m_classCount = labels.size();
  model->m_vectorCount = vectors.size();
  model->m_slot = 2;
  for (int32_t value : vectors) {
    model->m_nodes.push_back({1, value});
    model->m_nodes.push_back({});
  }
  model->m_coefficients = Vector(coefficients);
  model->m_rho = Vector(rho);
  model->m_labels = Vector(labels);
  model->m_counts.Resize(labels.size(), static_cast<int32_t>(vectors.size() / labels.size()));
  return model;
}

constexpr int32_t kOne = 8192;

TEST(SVMClassifier, Predicts) {
  const std::vector<int32_t> kTwo = {7, 9}, kThree = {7, 8, 9};
  const struct {
    const char* name;
    SVMParam param;
    std::vector<int32_t> labels, vectors, coefficients, rho;
    int32_t feature;
    int16_t label;
  } cases[] = {
      {"regression", {.type = 3}, kTwo, {kOne, 0}, {2 * kOne, 0}, {1}, 100, 199},
      {"truncation of a small product", {.type = 4}, kTwo, {-8191, 0}, {kOne, 0}, {0}, 1, 0},
      {"truncation toward zero", {.type = 4}, kTwo, {8193, 0}, {kOne, 0}, {0}, -3, -3},
      {"cubic kernel", {3, 1, kOne, -kOne / 2}, kTwo, {kOne, 0}, {kOne, 0}, {0}, kOne, kOne / 8},
      {"unknown kernel", {.type = 3, .kernel = 2}, kTwo, {kOne, 0}, {kOne, 0}, {77}, kOne, -77},
      {"one class, outside", {.type = 2}, kTwo, {kOne, 0}, {kOne, 0}, {5}, 5, -1},
      {"one class, inside", {.type = 2}, kTwo, {kOne, 0}, {kOne, 0}, {5}, 6, 1},
      {"two classes, first", {}, kTwo, {kOne, 0}, {kOne, 0}, {5}, 6, 7},
      {"two classes, second", {}, kTwo, {kOne, 0}, {kOne, 0}, {5}, 5, 9},
      {"product beyond 32 bits", {}, kTwo, {655350, 0}, {kOne, 0}, {0}, 655350, 7},
      {"one vote each", {}, kThree, {0, 0, 0}, {0, 0, 0, 0, 0, 0}, {-1, 0, -1}, 0, 7},
      {"third class",
       {},
       kThree,
       {kOne, kOne, kOne},
       {kOne, -2 * kOne, -3 * kOne, 2 * kOne, -4 * kOne, 3 * kOne},
       {0, 0, 0},
       kOne,
       9},
  };
  for (const auto& c : cases) {
    CRegionGroupRO group;
    group.m_model = MakeModel(c.param, c.labels, c.vectors, c.coefficients, c.rho);
    int16_t label = 0;
    EXPECT_EQ(SVMClassifier(nullptr).Run(group, Vector<int32_t>({c.feature}), &label), kSuccess) << c.name;
    EXPECT_EQ(label, c.label) << c.name;
  }
}

TEST(SVMClassifier, MeasuresTheInk) {
  Ink ink = ReadInk("3,4 5,6");
  CRegionGroupRO group;
  int16_t label = 0;
  SVMClassifier classifier(nullptr);
  EXPECT_EQ(classifier.Run(group, ink, 0, &label), kNoTemplateSet);

  // The second feature succeeds without a value and so repeats the first one's.
  constexpr uint32_t kStartPointPosVerti = 0x8003, kExistence = 1;
  FeatureParam unknown_test;
  unknown_test.search.items[0].kind = 1;
  unknown_test.words[1] = 4;
  group.m_featureSets = Vector<FeatureSet>({{kStartPointPosVerti, {}}, {kExistence, unknown_test}});
  group.m_model = MakeModel({.type = 3}, {0, 1}, {kOne, kOne}, {kOne, kOne}, {0});
  group.m_model->m_nodes[2].index = 2;
  EXPECT_EQ(classifier.Run(group, ink, 0, &label), kSuccess);
  EXPECT_EQ(label, 80);
  EXPECT_EQ(classifier.Run(group, ink, 0xFFFF, &label), kNotApplicable);
}

}  // namespace
}  // namespace SCRB
