#pragma once

#include "ink/fileio.h"

namespace kavrin::ink {

// Ink data sets as XML, with all that the samples are labelled with; docs/formats/ink-xml.md has the layout. Samples
// without ink are left out, as are z coordinates. Link ink_xml; the shared library doesn't hold this class.
class XMLIO : public FileIO {
 public:
  XMLIO* Clone() const override { return new XMLIO(*this); }

  using FileIO::Read;
  using FileIO::Write;
  // 6 when the file can't be read as XML, 1 when it holds no data set. Samples that are damaged are skipped, labels
  // that don't fit their sample are dropped. What the file says of the whole set replaces that of `set`.
  Result Read(const String& path, InkSet& set, uint32_t first, uint32_t count) override;
  // 1 for an empty set, 6 when the file can't be written. An older file stays as it is until the new one is complete.
  Result Write(const String& path, const InkSet& set) override;
  // Not supported: 9.
  Result Append(const String& path, const InkSet& set) override;
  int32_t GetSize(const String& path) override;
};

}  // namespace kavrin::ink
