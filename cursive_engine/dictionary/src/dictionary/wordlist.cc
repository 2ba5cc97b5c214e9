/*
 * Replaces known slips by the right text, in the capitals of what was written. Entries come singly
 * through Add, as lines through Import or as binary records through Load; the last two fill a new
 * vector and put it in place only when the input is accepted, so a refusal leaves the list as it
 * was. Add and Correct both search with Find, where the first matching entry wins. Export and Save
 * write the forms that Import and Load read.
 */
#include "dictionary/wordlist.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <utility>

#include "dictionary/records.h"
#include "lowlevel/base.h"

namespace dictionary {
namespace {

constexpr uint32_t kHeaderSize = 32;
// Two texts, each with a size of two bytes and a zero at its end, then four bytes of flags and two
// of weight.
constexpr size_t kLargestEntry = 2 * (2 + WordList::kMaxText + 1) + 6;
constexpr size_t kLongestLine = 510;

// Every list begins with the first; languages without one of their own have the second, too.
constexpr const char *kEverywhere = "smartfone,smartphone\n", *kElsewhere = "intrenet,internet\n";
constexpr struct {
  uint16_t language;
  const char* lines;
} kSlips[] = {
#include "dictionary/slips.inc"
};

bool EqualInAnyCase(std::string_view a, std::string_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) {
    return x == y || lowlevel::ToLower(x & 0xFF) == lowlevel::ToLower(y & 0xFF);
  });
}

bool ReadText(kavrin::ByteReader* in, std::string* text) {
  uint16_t size;
  std::span<const std::byte> bytes;
  if (!in->ReadU16(&size) || size < 2 || size > WordList::kMaxText + 1 || !in->ReadSpan(size, &bytes)) return false;
  // The text is taken up to its first zero, so one at the end is needed to keep the reading within
  // these bytes.
  if (bytes.back() != std::byte{0}) return false;
  *text = reinterpret_cast<const char*>(bytes.data());
  return !text->empty();
}

// Fields are word, replacement and up to three flags; empty ones are passed over, so "a,,b" reads
// as "a,b". Flags that the line lacks keep the entry's defaults.
bool ParseLine(std::string_view line, WordList::Entry* entry) {
  std::string field;
  int fields = 0;
  bool quoted = false;
  for (size_t i = 0; i <= line.size(); ++i) {
    // A comma after the end closes the last field. Within open quotes it is text like any other,
    // and that field is never stored.
    const char c = i < line.size() ? line[i] : ',';
    if (c == '"') {
      if (quoted && i + 1 < line.size() && line[i + 1] == '"') {
        field += line[++i];
      } else {
        quoted = !quoted;
      }
    } else if (c != ',' || quoted) {
      field += c;
    } else if (!field.empty()) {
      if (fields > 4) return false;
      if (fields < 2) {
        (fields == 0 ? entry->word : entry->replacement) = field.substr(0, WordList::kMaxText);
      } else {
        // The third to fifth fields set or clear bits 0 to 2, by their first character alone.
        const uint32_t flag = 1u << (fields - 2);
        entry->flags = field[0] == '1' ? entry->flags | flag : entry->flags & ~flag;
      }
      ++fields;
      field.clear();
    }
  }
  return fields >= 2;
}

std::string Quoted(std::string_view text) {
  std::string quoted = "\"";
  for (const char c : text) quoted.append(c == '"' ? 2 : 1, c);
  return quoted + '"';
}

}  // namespace

WordList WordList::Default(uint16_t language) {
  const auto own =
      std::find_if(std::begin(kSlips), std::end(kSlips), [&](const auto& s) { return s.language == language; });
  WordList list(language);
  if (!list.Import(std::string(kEverywhere) + (own == std::end(kSlips) ? kElsewhere : own->lines))) list.Clear();
  return list;
}

const WordList::Entry* WordList::Find(std::string_view word) const {
  const auto found = std::find_if(entries_.begin(), entries_.end(), [&](const Entry& e) {
    // Each entry decides by its own flag whether case matters.
    return e.flags & kAnyCase ? EqualInAnyCase(e.word, word) : e.word == word;
  });
  return found == entries_.end() ? nullptr : &*found;
}

bool WordList::Add(std::string_view word, std::string_view replacement, uint32_t flags, bool replace) {
  if (word.empty() || word.size() > kMaxText || replacement.empty() || replacement.size() > kMaxText) return false;
  auto* found = const_cast<Entry*>(Find(word));
  if (found != nullptr && !replace) return false;
  // A replaced entry keeps its place in the list, which matters as the first match wins; its
  // spelling, flags and weight are all overwritten.
  if (found == nullptr) found = &entries_.emplace_back();
  *found = {std::string(word), std::string(replacement), flags, 0};
  return true;
}

std::string WordList::Correct(std::string_view word) const {
  const Entry* found = Find(word);
  // Also makes sure that `word[0]` exists further down.
  if (word.empty() || found == nullptr || found->flags & kOff) return "";
  std::string text = found->replacement;
  const auto capital = [](char c) { return lowlevel::IsUpper(c & 0xFF); };
  // A single capital counts as a word in capitals: if "A" stands for "b c", the answer is "B C".
  // With "Teh" only the first letter is raised.
  if (std::all_of(word.begin(), word.end(), [&](char c) { return c == ' ' || capital(c); })) {
    for (char& c : text) c = static_cast<char>(lowlevel::ToUpper(c & 0xFF));
  } else if (capital(word[0])) {
    text[0] = static_cast<char>(lowlevel::ToUpper(text[0] & 0xFF));
  }
  return text;
}

bool WordList::LoadFile(std::span<const std::byte> file) {
  // An empty file is a valid empty list, unlike an empty span in Load, where the header can't be
  // read.
  if (!file.empty()) return Load(file, true);
  Clear();
  return true;
}

bool WordList::LoadImage(const void* image) {
  // The size of an image in memory isn't given, so the span is the most that its count of records
  // could take. Its end says nothing about where the records end, which is why Load may not stop
  // early here.
  const auto bytes = RecordHeader::ImageOf(image, kHeaderSize, kLargestEntry);
  return !bytes.empty() && Load(bytes, false);
}

bool WordList::Load(std::span<const std::byte> image, bool may_end_early) {
  kavrin::ByteReader in(image);
  RecordHeader header;
  if (!header.Read(kHeaderSize, &in)) return false;
  std::vector<Entry> entries;
  // A file that ends exactly between two entries is accepted with those before the cut; a cut
  // within an entry is refused.
  while (entries.size() < header.count && !(may_end_early && in.left() == 0)) {
    Entry& e = entries.emplace_back();
    if (!ReadText(&in, &e.word) || !ReadText(&in, &e.replacement) || !in.ReadU32(&e.flags) || !in.ReadU16(&e.weight)) {
      return false;
    }
  }
  entries_ = std::move(entries);
  language_ = header.language;
  header_pair_ = header.pair;
  return true;
}

std::vector<std::byte> WordList::Save(uint16_t language) {
  // A language given here stays with the list; 0 keeps the one it has.
  if (language != 0) language_ = language;
  kavrin::MutableArray<std::byte> image;
  kavrin::ByteWriter out(&image);
  RecordHeader{language_, static_cast<uint32_t>(entries_.size()), header_pair_}.Write(kHeaderSize, &out);
  for (const Entry& e : entries_) {
    for (const std::string* text : {&e.word, &e.replacement}) {
      out.U16(static_cast<uint16_t>(text->size() + 1));
      out.Write(text->c_str(), text->size() + 1);
    }
    out.U32(e.flags);
    out.U16(e.weight);
  }
  return {image.begin(), image.end()};
}

bool WordList::Import(std::string_view text) {
  if (text.find('\0') != text.npos) return false;  // wide characters
  std::vector<Entry> entries;
  while (!text.empty()) {
    const size_t end = std::min(text.find('\n'), text.size());
    std::string line(text.substr(0, end));
    // The last line may lack its newline, and the smaller value then keeps the cut within the
    // text.
    text.remove_prefix(std::min(end + 1, text.size()));
    std::erase(line, '\r');
    if (line.size() < 2) continue;
    // One bad line refuses the whole text.
    if (line.size() > kLongestLine || !ParseLine(line, &entries.emplace_back())) return false;
  }
  entries_ = std::move(entries);
  return true;
}

std::string WordList::Export() const {
  std::string text;
  for (const Entry& e : entries_) {
    text += Quoted(e.word) + ',' + Quoted(e.replacement);
    // The order has to be that of the bits in ParseLine, or flags would change places when read
    // back.
    for (const uint32_t flag : {kAnyCase, kSure, kOff}) text += e.flags & flag ? ",1" : ",0";
    text += "\r\n";
  }
  return text;
}

}  // namespace dictionary
