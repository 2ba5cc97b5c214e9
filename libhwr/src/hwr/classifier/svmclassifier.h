#pragma once

#include "hwr/classifier/classifier.h"

namespace kavrin::hwr {

// A support-vector machine in whole numbers: features, coefficients and decisions are multiples of 1 / scale of the
// model. Of several classes, each pair is decided on its own and the class that wins most pairs is taken.
//
//   SVMClassifier classifier;
//   if (classifier.SetModel(stream) != kSuccess) …
//   int32_t label;
//   classifier.Run(features, &label);
//
// docs/formats/svm-model.md describes the stream. Predicting doesn't change the classifier. What exceeds 32 bits
// becomes the nearest 32-bit number.
class SVMClassifier : public Classifier {
 public:
  // An entry of a sparse vector. Vectors are in ascending order of their indexes, which start at 0 or above; the last
  // entry has the index kEnd and no value.
  struct Node {
    int32_t index;
    int32_t value;
  };
  using Vector = MutableArray<Node>;
  static constexpr int32_t kEnd = -1;

  enum SvmType : uint16_t {
    // 0, 1 and all others: one of several classes.
    kOneClass = 2,  // labels 1, belongs to it, and -1
    // The label is the decision value itself.
    kRegression1 = 3,
    kRegression2 = 4,
  };
  enum KernelType : uint16_t { kLinear = 0, kCubic = 1 };  // any other kernel is 0 everywhere

  struct Parameter {
    uint16_t svm_type = 0;
    uint16_t kernel_type = 0;
    int32_t scale = 0;
    int32_t class_count = 0;
    int32_t reserved = 0;  // kept for the next writer
    int32_t gamma = 0;     // factor and addend of the cubic kernel
    int32_t coef0 = 0;
  };

  SVMClassifier() = default;
  // A copy may find no memory: use Clone.
  SVMClassifier(const SVMClassifier&) = delete;
  SVMClassifier& operator=(const SVMClassifier&) = delete;

  SVMClassifier* Clone() const override;

  // 1 for a stream that ends early or holds no consistent model; the classifier then keeps the model it had.
  Result SetModel(BasicIStream<char>& stream) override;
  // 1 when the stream couldn't take everything.
  Result GetModel(BasicOMStream<char>& stream) const;

  // Takes the features as the entries 1, 2, and so on. 1 without a model.
  Result Run(const MutableArray<int32_t>& features, int32_t* label) override;
  Result Predict(const Vector& x, int32_t* label) const;
  // One value per pair of classes, in the order (0,1), (0,2), …, (1,2), …: above 0 the first class of the pair wins.
  // The other types have a single value.
  Result PredictValues(const Vector& x, MutableArray<int32_t>& decisions) const;

 private:
  struct Model {
    Parameter parameter;
    MutableArray<Vector> support_vectors;              // class by class
    MutableArray<MutableArray<int32_t>> coefficients;  // one per support vector in each row; see PredictValues
    MutableArray<int32_t> rho;                         // the bias of each decision
    MutableArray<int32_t> labels;                      // of each class
    MutableArray<int32_t> class_sv_counts;             // support vectors of each class

    // Predicting relies on it.
    bool IsConsistent() const;
  };

  Model model_;
};

}  // namespace kavrin::hwr
