/*
 * Keeps a word list as the bytes of its file and a table of line positions sorted by word, which
 * Find searches by halving. Load fills a second WordFile and swaps it in at the end, so a failed
 * load leaves the old words. What Find returns points into the bytes and ends with the next
 * successful Load.
 */
#include "wesra/wordfile.h"

#include <algorithm>

#include "porting/files.h"

namespace kavrin::wesra {
namespace {

constexpr size_t kLongestLine = 512;

}  // namespace

bool WordFile::Load(const char* path, Layout layout) {
  WordFile loaded;
  if (!ReadFile(path, &loaded.text_, kLargestFile)) return false;
  const std::string_view text = TextOf(loaded.text_);
  // One more than the line ends, for a last line without one.
  if (!loaded.lines_.Reserve(static_cast<size_t>(std::count(text.begin(), text.end(), '\n')) + 1)) return false;
  for (size_t at = 0; at < text.size();) {
    const size_t end = std::min(text.find('\n', at), text.size());
    loaded.AddLine(text.substr(at, end - at), layout);
    at = end + 1;
  }
  // Of equal words the first one counts.
  std::stable_sort(loaded.lines_.begin(), loaded.lines_.end(),
                   [&loaded](const Line& a, const Line& b) { return loaded.WordOf(a) < loaded.WordOf(b); });
  text_.Swap(loaded.text_);
  lines_.Swap(loaded.lines_);
  return true;
}

// The line must be a view into text_, as its position is a difference of pointers. The limit on
// its length keeps the sizes within 16 bits.
void WordFile::AddLine(std::string_view line, Layout layout) {
  if (!line.empty() && line.back() == '\r') line.remove_suffix(1);
  if (line.empty() || line.front() == ';' || line.size() > kLongestLine) return;
  const size_t begin = layout == kMarkedWord ? 1 : 0;
  const size_t end = layout == kNotedWord ? std::min(line.find_first_of("\t "), line.size()) : line.size();
  if (begin >= end) return;
  lines_.PushBack({static_cast<uint32_t>(line.data() - TextOf(text_).data()), static_cast<uint16_t>(begin),
                   static_cast<uint16_t>(end - begin), static_cast<uint16_t>(line.size())});
}

std::optional<std::string_view> WordFile::Find(std::string_view word) const {
  const auto* found = std::lower_bound(lines_.begin(), lines_.end(), word,
                                       [this](const Line& line, std::string_view key) { return WordOf(line) < key; });
  if (found == lines_.end() || WordOf(*found) != word) return std::nullopt;
  const std::string_view line = TextOf(text_).substr(found->begin, found->size);
  if (found->word > 0) return line.substr(0, found->word);
  // For "abc", a tab and "N" this skips 3 + 1 bytes and gives "N". A line without a note is cut at
  // its end and gives an empty text.
  return line.substr(std::min(line.size(), size_t{found->word_size} + 1));
}

}  // namespace kavrin::wesra
