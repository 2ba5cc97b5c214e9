/*
 * Feeds the classifier hand-built models as byte streams and checks the labels, decision values
 * and error results it gives back. A case changes fields of a TestModel, Bytes lays it out as a
 * stream, SetModel loads that into a classifier, and Predict runs dense features through it. Since
 * the arithmetic is integer with truncating divisions, the expected numbers are exact and depend
 * on where each division happens. The later tests cover the way back to bytes, refusal of damaged
 * models, and copying when memory runs out.
 */
#include "hwr/classifier/svmclassifier.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "hwr/common/inktext.h"
#include "support/failing_allocator.h"
#include "support/log_recorder.h"

namespace kavrin::hwr {
namespace {

// The fields of a model stream in their order. As it stands, a regression whose label is the kernel of the features and
// the one support vector, less the bias.
struct TestModel {
  uint16_t svm_type = 3;
  uint16_t kernel_type = 0;
  // The unit of the fixed-point numbers: at 10, a vector value of 10 and a coefficient of 10 both
  // stand for 1. Features and coef0 are plain integers, so feature 7 gives 7 * 10 / 10 = 7 and
  // then 10 * 7 / 10 = 7.
  int32_t scale = 10;
  int32_t class_count = 1;
  int32_t reserved = 0x20202020;  // white space
  int32_t gamma = 0;
  int32_t coef0 = 0;
  // Nodes are index and value, with indexes from 1 and rising; the node with index -1 ends the
  // vector and is stored and counted like the others.
  std::vector<std::vector<SVMClassifier::Node>> support_vectors = {{{1, 10}, {-1, 0}}};
  std::vector<std::vector<int32_t>> coefficients = {{10}};
  std::vector<int32_t> rho = {0};
  std::vector<int32_t> labels = {0};
  std::vector<int32_t> class_sv_counts = {1};
};

// Copies the raw bytes of each value without padding between fields, so the types in TestModel fix
// the layout. Each array is preceded by its count as an int32_t, the nested ones at both levels.
// No consistency is checked, which lets the tests write broken models.
std::string Bytes(const TestModel& m) {
  std::string bytes;
  const auto put = [&](const auto& value) { bytes.append(reinterpret_cast<const char*>(&value), sizeof(value)); };
  const auto put_numbers = [&](const std::vector<int32_t>& numbers) {
    // Without the cast, put would write the size in the width of size_t and shift all that
    // follows.
    put(static_cast<int32_t>(numbers.size()));
    for (const int32_t number : numbers) put(number);
  };
  put(m.svm_type);
  put(m.kernel_type);
  for (const int32_t field : {m.scale, m.class_count, m.reserved, m.gamma, m.coef0}) put(field);
  put(static_cast<int32_t>(m.support_vectors.size()));
  for (const auto& vector : m.support_vectors) {
    put(static_cast<int32_t>(vector.size()));
    for (const auto& node : vector) put(node);
  }
  put(static_cast<int32_t>(m.coefficients.size()));
  for (const auto& row : m.coefficients) put_numbers(row);
  put_numbers(m.rho);
  put_numbers(m.labels);
  put_numbers(m.class_sv_counts);
  return bytes;
}

// Buffer and stream end with this call, so later predictions rest on what the classifier took over
// from them.
Result SetModel(SVMClassifier& classifier, const std::string& bytes) {
  BasicMemoryBuffer<char> buffer;
  buffer.Write(bytes.data(), bytes.size());
  BasicIStream<char> stream(&buffer);
  return classifier.SetModel(stream);
}

int32_t Predict(Classifier& classifier, std::initializer_list<int32_t> features) {
  // No case expects this label, so a run that leaves it unwritten shows up in the comparison as
  // well.
  int32_t label = -999;
  EXPECT_EQ(classifier.Run(Array(features), &label), kSuccess);
  return label;
}

// The features are 7, 0, 5 unless a case says so.
TEST(SVMClassifier, DecidesOnOneValue) {
  constexpr int32_t kMax = 0x7fffffff;
  const struct {
    const char* what;
    TestModel model;
    int32_t label;
  } cases[] = {
      {"21 / 10", {.support_vectors = {{{1, 3}, {-1, 0}}}}, 2},
      {"-21 / 10", {.svm_type = 4, .support_vectors = {{{1, -3}, {-1, 0}}}}, -2},
      {"each product is cut", {.support_vectors = {{{1, 4}, {2, 9}, {3, 5}, {-1, 0}}}}, 4},
      {"indexes that only one side has", {.support_vectors = {{{0, 99}, {3, 4}, {4, 99}, {-1, 0}}}}, 2},
      // 14 + 6 = 20; t = 20 * 5 / 10 + 2 = 12; 144 / 10 * 12 / 10 = 16
      {"cubic", {.kernel_type = 1, .gamma = 5, .coef0 = 2, .support_vectors = {{{1, 20}, {3, 12}, {-1, 0}}}}, 16},
      {"unknown kernel", {.kernel_type = 2, .rho = {5}}, -5},
      {"two vectors, 14 - 14 - 1",
       {.support_vectors = {{{1, 10}, {-1, 0}}, {{1, 20}, {-1, 0}}},
        .coefficients = {{20, -10}},
        .rho = {1},
        .class_sv_counts = {2}},
       -1},
      {"beyond 32 bits", {.scale = 1, .support_vectors = {{{1, kMax}, {3, kMax}, {-1, 0}}}, .rho = {-9}}, kMax},
      {"one class, above 0", {.svm_type = 2, .rho = {6}}, 1},
      {"one class, 0", {.svm_type = 2, .rho = {7}}, -1},
  };
  // The truncations tell the orders of calculation apart. In "each product is cut", 28 / 10 + 0 /
  // 10 + 25 / 10 gives 2 + 0 + 2 = 4, where dividing the sum 53 would give 5. "-21 / 10" gives -2,
  // not -3, because division goes toward zero. A one-class model answers 1 only above 0: 7 - 6 is
  // 1, but 7 - 7 already counts as outside.
  for (const auto& c : cases) {
    SVMClassifier classifier;
    ASSERT_EQ(SetModel(classifier, Bytes(c.model)), kSuccess) << c.what;
    EXPECT_EQ(Predict(classifier, {7, 0, 5}), c.label) << c.what;
  }
}

// Class c has the support vectors of feature c + 1, so a feature decides the pairs of its class alone.
TestModel ThreeClasses() {
  // Type 0 with three classes has the pairs 0-1, 0-2 and 1-2, in that order for rho and the
  // decisions. A vector has one coefficient per other class, hence two rows of four. Feature 2
  // alone at 1 gives kernels 0, 1, 2, 0: pair 0-1 is -1 - 2 = -3, pair 0-2 is 0, and pair 1-2 is 3
  // + 6 = 9.
  return {.svm_type = 0,
          .scale = 1,
          .class_count = 3,
          .support_vectors = {{{1, 1}, {-1, 0}}, {{2, 1}, {-1, 0}}, {{2, 2}, {-1, 0}}, {{3, 1}, {-1, 0}}},
          // Classes 0 1 1 2 against 1 0 0 0, then against 2 2 2 1.
          .coefficients = {{1, -1, -1, -10}, {2, 3, 3, -100}},
          .rho = {0, 0, 0},
          .labels = {70, 80, 90},
          .class_sv_counts = {1, 2, 1}};
}

TEST(SVMClassifier, LetsPairsOfClassesVote) {
  const struct {
    std::vector<int32_t> rho;
    std::initializer_list<int32_t> features;
    const char* decisions;
    int32_t label;
  } cases[] = {
      {{0, 0, 0}, {1, 0, 0}, "1 2 0", 70},      {{0, 0, 0}, {0, 1, 0}, "-3 0 9", 80},
      {{0, 0, 0}, {0, 0, 1}, "0 -10 -100", 90}, {{0, 0, 0}, {5, 1, 1}, "2 0 -91", 90},
      {{0, -5, 3}, {0, 0, 0}, "0 5 -3", 70},  // a vote each
  };
  // A decision above 0 votes for the first class of its pair, 0 or less for the second. For "2 0
  // -91" the votes go to classes 0, 2 and 2, so 90 wins; were 0 a vote for the first class, it
  // would be 70. When all have one vote, the class that stands first wins.
  for (const auto& c : cases) {
    SVMClassifier classifier;
    TestModel model = ThreeClasses();
    model.rho = c.rho;
    ASSERT_EQ(SetModel(classifier, Bytes(model)), kSuccess);
    SVMClassifier::Vector x;
    // Builds by hand the sparse form that PredictValues takes: indexes from 1, zeros included, and
    // the end node after the last feature.
    for (const int32_t feature : c.features) x.PushBack({static_cast<int32_t>(x.size() + 1), feature});
    x.PushBack({SVMClassifier::kEnd, 0});
    MutableArray<int32_t> decisions;
    EXPECT_EQ(classifier.PredictValues(x, decisions), kSuccess);
    EXPECT_EQ(Text(decisions), c.decisions);
    EXPECT_EQ(Predict(classifier, c.features), c.label) << c.decisions;
  }
}

TEST(SVMClassifier, WritesWhatItRead) {
  SVMClassifier classifier;
  const std::string bytes = Bytes(ThreeClasses());
  ASSERT_EQ(SetModel(classifier, bytes), kSuccess);
  BasicOMStream<char> out;
  EXPECT_EQ(classifier.GetModel(out), kSuccess);
  // The comparison covers the reserved field too, so the classifier has to keep even what no
  // prediction uses.
  EXPECT_EQ(std::string(out.buffer().content().data(), out.buffer().content().size()), bytes);

  // Stands after the successful round trip because it stays in force to the end of the test.
  // Memory running out during the write must come back as kFailed.
  support::FailingAllocator exhausted(1);
  BasicOMStream<char> full;
  EXPECT_EQ(classifier.GetModel(full), kFailed);
}

TEST(SVMClassifier, RefusesABrokenModelAndKeepsTheOldOne) {
  support::LogRecorder log;
  SVMClassifier classifier;
  int32_t label = 5;
  // Before any model is loaded a run fails and must leave the caller's label alone.
  EXPECT_EQ(classifier.Run(Array({1}), &label), kFailed);
  EXPECT_EQ(label, 5);

  const TestModel good = ThreeClasses();
  const std::string bytes = Bytes(good);
  ASSERT_EQ(SetModel(classifier, bytes), kSuccess);
  // Tries each proper prefix, the empty one included, so the stream breaks off once at every byte.
  // The same classifier is used throughout, which is what makes the prediction at the end a proof
  // that the old model survived.
  for (size_t length = 0; length < bytes.size(); ++length) {
    EXPECT_EQ(SetModel(classifier, bytes.substr(0, length)), kFailed) << length;
  }
  // Each array's count lies in front of it; the support vectors' is at 24.
  for (const size_t at : {size_t{24}, size_t{28}, bytes.size() - 48, bytes.size() - 32, bytes.size() - 16}) {
    // Offset 28 is the node count of the first vector. The last three arrays take 4 + 3 * 4 = 16
    // bytes each, so their counts start 48, 32 and 16 bytes before the end. A negative count and a
    // huge one must both be refused.
    for (const int32_t count : {-1, 0x7fffffff}) {
      std::string broken = bytes;
      broken.replace(at, 4, reinterpret_cast<const char*>(&count), 4);
      EXPECT_EQ(SetModel(classifier, broken), kFailed) << at << ' ' << count;
    }
  }
  const struct {
    const char* what;
    void (*change)(TestModel&);
  } changes[] = {
      {"scale", [](TestModel& m) { m.scale = 0; }},
      {"classes", [](TestModel& m) { m.class_count = 0; }},
      {"many classes", [](TestModel& m) { m.class_count = 0x7fffffff; }},
      {"fewer rows", [](TestModel& m) { m.coefficients.pop_back(); }},
      {"shorter row", [](TestModel& m) { m.coefficients[1].pop_back(); }},
      {"fewer biases", [](TestModel& m) { m.rho.pop_back(); }},
      {"fewer labels", [](TestModel& m) { m.labels.pop_back(); }},
      {"sum of the counts",
       [](TestModel& m) {
         // Adds up to 3, but there are four support vectors.
         m.class_sv_counts = {1, 1, 1};
       }},
      {"negative count",
       [](TestModel& m) {
         // Adds up to 4 as it should, so a check of the sum alone would let the negative count
         // through.
         m.class_sv_counts = {5, -2, 1};
       }},
      {"no end", [](TestModel& m) { m.support_vectors[0].pop_back(); }},
      {"empty vector", [](TestModel& m) { m.support_vectors[0].clear(); }},
      {"order",
       [](TestModel& m) {
         m.support_vectors[0] = {{2, 1}, {1, 1}, {-1, 0}};
       }},
      {"end inside",
       [](TestModel& m) {
         m.support_vectors[0] = {{-1, 1}, {-1, 0}};
       }},
      {"one class needs one row", [](TestModel& m) { m.svm_type = 2; }},
  };
  for (const auto& c : changes) {
    // Starts from the good model each time, so a refusal can be put down to the one change.
    TestModel broken = good;
    c.change(broken);
    EXPECT_EQ(SetModel(classifier, Bytes(broken)), kFailed) << c.what;
  }
  // Decisions of -3 0 9 give class 1 two votes, as before all the refused models.
  EXPECT_EQ(Predict(classifier, {0, 1, 0}), 80);
  EXPECT_EQ(classifier.Predict({}, &label), kInvalidArgument);
}

TEST(SVMClassifier, CopiesWholeOrNotAtAll) {
  SVMClassifier prototype;
  ASSERT_EQ(SetModel(prototype, Bytes(ThreeClasses())), kSuccess);
  std::unique_ptr<SVMClassifier> copy;
  const int failures = support::ForEachFailedAllocation([&](int n) {
    // Judges the run before this one, hence n - 1: a Clone that met a failed allocation must have
    // returned null, not a partial copy.
    EXPECT_EQ(copy, nullptr) << n - 1;
    copy.reset(prototype.Clone());
  });
  // Guards against a loop that passes without having made Clone fail at many different places.
  EXPECT_GT(failures, 10);
  ASSERT_NE(copy, nullptr);

  ClassifierManager manager;
  ASSERT_EQ(manager.Register(*copy), kSuccess);
  // The registered classifier is destroyed before the manager is asked, so the manager must hold a
  // copy of its own.
  copy.reset();
  EXPECT_EQ(Predict(*manager.get(), {0, 1, 0}), 80);
}

}  // namespace
}  // namespace kavrin::hwr
