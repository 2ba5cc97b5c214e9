// How a user writes each letter, as programs keep it: RecoGetSetPicturesWeights in scrb/reco.h tells the table's form.
#pragma once

#include <cstdint>
#include <memory>

#include "recognizer/prototypes.h"

namespace recognizer {

class Shapes {
 public:
  explicit Shapes(int language) : language_(language) {}

  // What RecoGetSetPicturesWeights does, and its answer.
  int Exchange(int what, uint8_t* table);
  // Good until the next call of Exchange.
  const Prototypes& prototypes() const { return own_ ? *own_ : Prototypes::BuiltIn(); }

 private:
  void Read(uint8_t* table) const;
  void Write(const uint8_t* table);

  int language_;
  std::unique_ptr<Prototypes> own_;  // a copy, once the user's shapes are set
};

}  // namespace recognizer
