#pragma once

#include "ink/inkset.h"
#include "porting/utility/processormanager.h"

namespace kavrin::ink {

// Reads and writes ink data sets in one file format. Every operation takes the file's path and leaves no file open.
// Paths are narrow (KS C 5601) or wide.
class FileIO : public ProcessorPrototype {
 public:
  FileIO* Clone() const override = 0;

  // Keep a path and drop nothing: the operations use the one that is given to them.
  virtual Result Open(const String& path);
  virtual Result Close() { return kSuccess; }

  // Replaces the blocks of `set` by those from first to first + count - 1, as far as the file holds them.
  virtual Result Read(const String& path, InkSet& set, uint32_t first, uint32_t count) = 0;
  // Creates or replaces the file.
  virtual Result Write(const String& path, const InkSet& set) = 0;
  virtual Result Append(const String& path, const InkSet& set) = 0;
  // Blocks in the file; 0 when it can't be read.
  virtual int32_t GetSize(const String& path) = 0;

  Result Read(const WideString& path, InkSet& set, uint32_t first, uint32_t count);
  Result Write(const WideString& path, const InkSet& set);

  const String& path() const { return path_; }

 private:
  String path_;
};

}  // namespace kavrin::ink
