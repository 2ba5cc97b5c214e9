#pragma once

#include "hwr/apexor/preprocessor.h"

// The head line (shirorekha) from which the letters of Hindi and Bengali hang. Writers draw it as one long stroke over
// several letters; its length says little about the letter but would rule the ink's box.
namespace SCRB {

// Turns the head line of a Hindi ink from a stroke into a shape.
class RemoveShirorekha : public Preprocessor {
 public:
  using Preprocessor::Preprocessor;
  ResultCode Run(Ink* ink) override;

 private:
  struct LineFeature {
    uint32_t length;
    uint32_t deviation;
    uint32_t stroke;
  };

  // kNotFound: the ink has no head line.
  static ResultCode Find(const Ink& ink, int32_t maxSlope, uint32_t* stroke);
  static void EraseStroke(Ink* ink, uint32_t stroke);
};

// Shrinks a head line of a Bengali ink that's wider than the rest of the letter to the rest's width. Needs an ink of
// normalised size, and size normalisation runs again after it.
class ResizeShirorekha : public Preprocessor {
 public:
  using Preprocessor::Preprocessor;
  ResultCode Run(Ink* ink) override;

 private:
  bool IsHeadLine(const Ink::Stroke& stroke) const;
};

}  // namespace SCRB
