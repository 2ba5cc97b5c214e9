/*
 * Loads, stores and evaluates a support-vector machine in scaled whole numbers. SetModel reads a
 * model into a local object and takes it over only when IsConsistent accepts it; the prediction
 * code indexes its arrays without further checks on that ground. Run turns plain features into a
 * sparse vector for Predict, which gets the decision values from PredictValues and makes a label
 * of them. Products and sums are formed in 64 bits and clamped to 32.
 */
#include "hwr/classifier/svmclassifier.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "hwr/trace.h"

namespace kavrin::hwr {
namespace {

using Vector = SVMClassifier::Vector;
using IStream = BasicIStream<char>;
using OStream = BasicOStream<char>;

// Whether the type has one decision value instead of one per pair of classes.
bool HasOneDecision(uint16_t svm_type) {
  // Relies on the three types having consecutive values, 2 to 4; any other number, known or not,
  // is treated as a choice between classes.
  return svm_type >= SVMClassifier::kOneClass && svm_type <= SVMClassifier::kRegression2;
}

// Four classes give 4 * 3 / 2 = 6 pairs, one class gives none. The product is formed in 64 bits
// because the class count comes from the stream and 100000 classes would already exceed 32.
int64_t DecisionCount(const SVMClassifier::Parameter& p) {
  return HasOneDecision(p.svm_type) ? 1 : int64_t{p.class_count} * (p.class_count - 1) / 2;
}

// The product of two scaled numbers.
int32_t Multiply(int32_t a, int32_t b, int32_t scale) { return ClampToInt32(int64_t{a} * b / scale); }

// Walks both vectors in step and skips indexes that only one of them has, as their product is 0.
// With scale 100, (1, 200) (3, 50) and (2, 70) (3, 400) meet only at index 3: 50 * 400 / 100 =
// 200. No size is checked, so both vectors must be ascending and closed by kEnd, as IsVector
// demands.
int32_t Dot(const Vector& x, const Vector& y, int32_t scale) {
  int64_t sum = 0;
  const SVMClassifier::Node* a = x.begin();
  const SVMClassifier::Node* b = y.begin();
  while (a->index != SVMClassifier::kEnd && b->index != SVMClassifier::kEnd) {
    if (a->index == b->index) {
      sum += Multiply(a++->value, b++->value, scale);
    } else if (a->index < b->index) {
      ++a;
    } else {
      ++b;
    }
  }
  return ClampToInt32(sum);
}

int32_t KernelFunction(const Vector& x, const Vector& y, const SVMClassifier::Parameter& parameter) {
  const int32_t scale = parameter.scale;
  switch (parameter.kernel_type) {
    case SVMClassifier::kLinear:
      return Dot(x, y, scale);
    case SVMClassifier::kCubic: {
      // Each product is divided by the scale again to stay a multiple of 1 / scale. With scale
      // 100, a dot product of 200, gamma 50 and coef0 100 give t = 200, and the cube is 400 * 200
      // / 100 = 800, that is 2 cubed.
      const int32_t t = ClampToInt32(int64_t{Multiply(Dot(x, y, scale), parameter.gamma, scale)} + parameter.coef0);
      return Multiply(Multiply(t, t, scale), t, scale);
    }
    // All weighted sums are then 0, and each decision is just its negated rho.
    default:
      return 0;
  }
}

bool IsVector(const Vector& vector) {
  if (vector.empty() || vector.back().index != SVMClassifier::kEnd) return false;
  // Starting at -1 rejects negative indexes, and with them a kEnd before the last entry; the
  // strict comparison rejects duplicates. A vector of the end entry alone passes and stands for
  // all zeros.
  int32_t previous = -1;
  for (const auto* node = vector.begin(); node != vector.end() - 1; ++node) {
    if (node->index <= previous) return false;
    previous = node->index;
  }
  return true;
}

// Fields are read raw, so that none loses bytes that look like white space.
template <typename T>
bool ReadNumber(IStream& stream, T& value) {
  // The bytes go straight into the number, so the stream must have its width and the byte order of
  // the machine. A short read counts as failure.
  return stream.Read(reinterpret_cast<char*>(&value), sizeof(T)).read_count() == sizeof(T);
}

template <typename T, typename ReadElement>
bool ReadArray(IStream& stream, MutableArray<T>& array, ReadElement read_element) {
  int32_t count;
  if (!ReadNumber(stream, count) || count < 0) return false;
  // Elements are added one by one instead of reserving count of them, so a huge count in a short
  // stream fails at the first missing element, not in one large allocation.
  for (; count > 0; --count) {
    T element{};
    if (!read_element(stream, element) || !array.PushBack(std::move(element))) return false;
  }
  return true;
}

bool ReadNumbers(IStream& stream, MutableArray<int32_t>& array) {
  return ReadArray(stream, array, ReadNumber<int32_t>);
}

// The end entry is part of the stream: nothing is appended here, and IsConsistent turns down a
// vector that lacks it.
bool ReadVector(IStream& stream, Vector& vector) {
  return ReadArray(stream, vector, [](IStream& in, SVMClassifier::Node& node) {
    return ReadNumber(in, node.index) && ReadNumber(in, node.value);
  });
}

void WriteNumbers(OStream& stream, const MutableArray<int32_t>& array) {
  stream << array.size();
  for (const int32_t value : array) stream << value;
}

}  // namespace

bool SVMClassifier::Model::IsConsistent() const {
  const Parameter& p = parameter;
  if (p.class_count < 1 || p.scale == 0) return false;
  const auto class_count = static_cast<uint32_t>(p.class_count);
  // Three classes need 3 labels, 3 counts, 3 rho and 2 rows of coefficients; types with one
  // decision need one rho and one row, whatever their number of classes.
  if (labels.size() != class_count || class_sv_counts.size() != class_count || rho.size() != DecisionCount(p) ||
      coefficients.size() != (HasOneDecision(p.svm_type) ? 1 : class_count - 1)) {
    return false;
  }
  // Summed in 64 bits, so that large counts can't wrap round to the right total. PredictValues
  // uses the counts as offsets into the support vectors.
  int64_t support_vector_count = 0;
  for (const int32_t count : class_sv_counts) {
    if (count < 0) return false;
    support_vector_count += count;
  }
  return support_vector_count == support_vectors.size() &&
         std::all_of(coefficients.begin(), coefficients.end(),
                     [&](const auto& row) { return row.size() == support_vectors.size(); }) &&
         std::all_of(support_vectors.begin(), support_vectors.end(), IsVector);
}

// Compares consistency instead of demanding it, so that a classifier without a model can be cloned
// too. The caller owns the result; an incomplete copy is deleted here.
SVMClassifier* SVMClassifier::Clone() const {
  std::unique_ptr<SVMClassifier> copy(new SVMClassifier);
  if (copy == nullptr) return nullptr;
  copy->model_ = model_;
  // Arrays that found no memory are empty.
  const bool complete = copy->model_.IsConsistent() == model_.IsConsistent();
  return complete ? copy.release() : nullptr;
}

Result SVMClassifier::SetModel(BasicIStream<char>& stream) {
  Model model;
  Parameter& p = model.parameter;
  // The order of the reads is the format of the stream, and GetModel has to write in the same one.
  // The first failed read stops the chain.
  const bool complete = ReadNumber(stream, p.svm_type) && ReadNumber(stream, p.kernel_type) &&
                        ReadNumber(stream, p.scale) && ReadNumber(stream, p.class_count) &&
                        ReadNumber(stream, p.reserved) && ReadNumber(stream, p.gamma) && ReadNumber(stream, p.coef0) &&
                        ReadArray(stream, model.support_vectors, ReadVector) &&
                        ReadArray(stream, model.coefficients, ReadNumbers) && ReadNumbers(stream, model.rho) &&
                        ReadNumbers(stream, model.labels) && ReadNumbers(stream, model.class_sv_counts);
  if (!complete || !model.IsConsistent()) return KAVRIN_FAIL(kFailed);
  model_ = std::move(model);
  return kSuccess;
}

Result SVMClassifier::GetModel(BasicOMStream<char>& stream) const {
  const Parameter& p = model_.parameter;
  stream << p.svm_type << p.kernel_type << p.scale << p.class_count << p.reserved << p.gamma << p.coef0;
  stream << model_.support_vectors.size();
  for (const Vector& vector : model_.support_vectors) {
    stream << vector.size();
    for (const Node& node : vector) stream << node.index << node.value;
  }
  stream << model_.coefficients.size();
  for (const auto& row : model_.coefficients) WriteNumbers(stream, row);
  WriteNumbers(stream, model_.rho);
  WriteNumbers(stream, model_.labels);
  WriteNumbers(stream, model_.class_sv_counts);
  // The state is looked at only once, after the last write. Without a model the class count
  // written is 0, which SetModel refuses.
  return stream.state() == stream.kGood ? kSuccess : KAVRIN_FAIL(kFailed);
}

Result SVMClassifier::Run(const MutableArray<int32_t>& features, int32_t* label) {
  Vector x;
  // Makes room for the features and the end entry, so the PushBack calls below go unchecked.
  // Features 7, 0, 9 become (1, 7) (2, 0) (3, 9) and the end; zeros are kept.
  if (!x.Reserve(features.size() + size_t{1})) return kOutOfMemory;
  for (uint32_t i = 0; i < features.size(); ++i) x.PushBack({static_cast<int32_t>(i + 1), features[i]});
  x.PushBack({kEnd, 0});
  return Predict(x, label);
}

Result SVMClassifier::Predict(const Vector& x, int32_t* label) const {
  MutableArray<int32_t> decisions;
  if (const Result result = PredictValues(x, decisions); result != kSuccess) return KAVRIN_FAIL(result);
  const Parameter& p = model_.parameter;
  if (HasOneDecision(p.svm_type)) {
    *label = p.svm_type != kOneClass ? decisions[0] : decisions[0] > 0 ? 1 : -1;
    return kSuccess;
  }
  // Decisions 5, -2, -3 for the pairs (0,1), (0,2), (1,2) give the votes 1, 0, 2 and so the label
  // of class 2. On a tie max_element returns the first, so the lowest class wins; a single class
  // wins without a vote.
  MutableArray<int32_t> votes;
  if (!votes.Resize(p.class_count, 0)) return KAVRIN_FAIL(kOutOfMemory);
  const int32_t* decision = decisions.begin();
  for (int32_t i = 0; i < p.class_count; ++i) {
    // Must visit the pairs in the order in which PredictValues fills them. A decision of exactly 0
    // goes to the second class.
    for (int32_t j = i + 1; j < p.class_count; ++j) ++votes[*decision++ > 0 ? i : j];
  }
  *label = model_.labels[std::max_element(votes.begin(), votes.end()) - votes.begin()];
  return kSuccess;
}

// A support vector of class i has its coefficient against class j in row j - 1 when i < j, else in row j.
Result SVMClassifier::PredictValues(const Vector& x, MutableArray<int32_t>& decisions) const {
  const Parameter& p = model_.parameter;
  // Only a classifier that never got a model has no classes, since SetModel accepts none with
  // fewer than one.
  if (p.class_count == 0) return KAVRIN_FAIL(kFailed);
  if (!IsVector(x)) return KAVRIN_FAIL(kInvalidArgument);

  const uint32_t count = model_.support_vectors.size();
  MutableArray<int32_t> kernel;
  if (!kernel.Resize(count) || !decisions.Resize(DecisionCount(p))) return KAVRIN_FAIL(kOutOfMemory);
  // Computed once per support vector, as each takes part in the decisions of its class against all
  // the others.
  for (uint32_t s = 0; s < count; ++s) kernel[s] = KernelFunction(x, model_.support_vectors[s], p);

  // The weighted sum over the support vectors from first on.
  const auto sum = [&](const MutableArray<int32_t>& coefficients, uint32_t first, uint32_t length) {
    int64_t total = 0;
    for (uint32_t s = first; s < first + length; ++s) total += Multiply(coefficients[s], kernel[s], p.scale);
    return total;
  };
  if (HasOneDecision(p.svm_type)) {
    decisions[0] = ClampToInt32(sum(model_.coefficients[0], 0, count) - model_.rho[0]);
    return kSuccess;
  }
  const auto& lengths = model_.class_sv_counts;
  uint32_t pair = 0;
  uint32_t first_i = 0;
  // The increment adds the length of the class just done before moving on, so first_i stays the
  // start of class i. With lengths 2, 3, 1 the classes start at 0, 2 and 5; pair (0,2) then takes
  // row 1 for vectors 0 and 1, and row 0 for vector 5.
  for (int32_t i = 0; i < p.class_count; first_i += lengths[i++]) {
    uint32_t first_j = first_i + lengths[i];
    for (int32_t j = i + 1; j < p.class_count; first_j += lengths[j++], ++pair) {
      decisions[pair] = ClampToInt32(sum(model_.coefficients[j - 1], first_i, lengths[i]) +
                                     sum(model_.coefficients[i], first_j, lengths[j]) - model_.rho[pair]);
    }
  }
  return kSuccess;
}

}  // namespace kavrin::hwr
