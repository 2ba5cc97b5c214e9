/*
 * Builds the paths of the word files from the options and loads the files into the Work, where
 * only the stop words can make it fail.
 */
#include "wesra/setup.h"

namespace kavrin::wesra {
namespace {

constexpr std::string_view kFrequentWords = "hfwords.dic";

bool HasPath(std::string_view name) {
  // The colon in second place stands for a drive, as in C:\words.
  return name.starts_with('/') || name.starts_with('\\') || (name.size() > 1 && name[1] == ':');
}

}  // namespace

bool LoadWordFiles(Work* work) {
  Options& options = work->options;
  FixedString<1023> path(options.directory);
  // Nothing is put between the two, so the directory must end in its separator.
  path.Append(kFrequentWords);
  if (options.use_frequent_words != 0) (void)work->frequent_words.Load(path.c_str(), WordFile::kNotedWord);
  if (options.use_stop_words == 0) return true;
  path.Assign(HasPath(options.stop_words) ? "" : options.directory.view());
  path.Append(options.stop_words);
  if (work->stop_words.Load(path.c_str(), WordFile::kMarkedWord)) return true;
  options.Fail(kNoStopWords, path);
  return false;
}

}  // namespace kavrin::wesra
