#include "hwr/api/inkdump.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>

#include "ink/inkset.h"
#include "ink/vnkio.h"

namespace kavrin::api {

namespace {

// The first text of every block: blocks joined by blanks, lines by line feeds.
WideString TextOf(const hwr::ResultObject& result) {
  WideString text;
  bool first_line = true;
  for (const auto& line : result.lines()) {
    if (!first_line) text += u'\n';
    first_line = false;
    bool first_block = true;
    for (const auto& block : line) {
      if (!first_block) text += u' ';
      first_block = false;
      if (!block.candidates.empty()) text += block.candidates[0].view();
    }
  }
  return text;
}

// Takes a file name that nobody has, other processes included, by making the file.
bool ReserveFile(const String& directory, String* path) {
  // The nanoseconds scatter the numbers, so that a free one is near. Room to count up stays within 31 bits.
  uint32_t number = std::chrono::steady_clock::now().time_since_epoch().count() & 0x3fffffff;
  for (int tries = 0; tries < 10000; ++tries, ++number) {
    *path = directory;
    String name;
    *path += name.Format("ink_%u.vnk", number).view();
    const int file = open(path->CStr(), O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, 0600);
    if (file >= 0) {
      close(file);
      return true;
    }
    if (errno != EEXIST) break;
  }
  KAVRIN_LOG(kError, "Error No: %d -> %s\n", errno, path->CStr());
  return false;
}

}  // namespace

void WriteInkToFile(const String& directory, const hwr::Trace& trace, const hwr::ResultObject& result) {
  if (mkdir(directory.CStr(), 0700) == 0 || errno != EEXIST) {
    KAVRIN_LOG(kInfo, "set Ink output dir : %s\n", directory.CStr());
  }
  ink::InkBlock sample;
  sample.text = TextOf(result);
  sample.trace = trace;
  for (hwr::Point& point : sample.trace) point.z = 0;
  ink::InkSet set;
  // Without memory the set stays empty, and the writer refuses it.
  (void)set.PushBack(std::move(sample));
  String path;
  if (ReserveFile(directory, &path) && ink::VnkIO().Write(path, set) != kSuccess) unlink(path.CStr());
}

}  // namespace kavrin::api
