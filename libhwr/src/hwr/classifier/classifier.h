#pragma once

#include "porting/stream.h"
#include "porting/utility/processormanager.h"

namespace kavrin::hwr {

// Tells the class of a vector of whole-number features.
class Classifier : public ProcessorPrototype {
 public:
  virtual Result SetModel(BasicIStream<char>& stream) = 0;
  // The label is only written on success.
  virtual Result Run(const MutableArray<int32_t>& features, int32_t* label) = 0;
};

using ClassifierManager = ProcessorManager<Classifier>;

}  // namespace kavrin::hwr
