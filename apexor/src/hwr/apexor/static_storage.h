#pragma once

#include "hwr/apexor/template_set.h"

namespace SCRB {

// Reads and writes template-set images.
class StaticStorage {
 public:
  // Checks the whole image and opens it in place. A refused image leaves the set empty.
  static ResultCode Load(InkSetRO* set, const uint8_t* image, uint32_t size);

  // Writes the templates without the kDontStore flag, and the index, whose runs count just those.
  static ResultCode Store(const vector<Ink>& templates, const vector<InkIndex>& index,
                          kavrin::MutableArray<std::byte>* image);

  // Editable copies. Each ink has its label as first candidate text.
  static ResultCode ConvertROToVector(const vector<InkRO>& templates, vector<Ink>* inks);
};

}  // namespace SCRB
