#pragma once

#include "ink/fileio.h"

namespace kavrin::ink {

// Binary ink files, ".vnk": text and strokes of each sample; docs/formats/vnk.md has the layout. Coordinates are cut to
// 16 bits. A sample with more than 32767 points, strokes or units of text doesn't fit.
class VnkIO : public FileIO {
 public:
  VnkIO* Clone() const override { return new VnkIO(*this); }

  using FileIO::Read;
  using FileIO::Write;
  // 6 when the file can't be opened, 1 without a block count. A file that ends early, or is damaged, gives the samples
  // before that place and 0.
  Result Read(const String& path, InkSet& set, uint32_t first, uint32_t count) override;
  // 1 for an empty set and for a write that fails, 4 for a sample that doesn't fit, 6 when the file can't be made.
  Result Write(const String& path, const InkSet& set) override;
  // Not supported: 9.
  Result Append(const String& path, const InkSet& set) override;
  int32_t GetSize(const String& path) override;
};

}  // namespace kavrin::ink
