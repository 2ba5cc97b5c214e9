/*
 * Keeps the prototypes of the letters, reads and writes them as lines of hexadecimal text, and
 * lays them out for fast comparison. Parse builds a LetterTable for each letter it has read, in
 * which the gains of all variants lie side by side, one row for each value that a feature of a
 * word's element can have. Compare then picks one row for each feature and adds them up in plain
 * loops. The tables are derived data: Print leaves them out and Parse makes them again.
 */
#include "recognizer/prototypes.h"

#include <algorithm>
#include <span>
#include <string_view>

namespace recognizer {

namespace {

const char kBuiltIn[] =
#include "recognizer/letters.inc"
    ;

constexpr char kDigits[] = "0123456789abcdef";

void AddLine(std::string* text, char kind, std::span<const uint8_t> bytes) {
  *text += kind;
  for (const uint8_t byte : bytes) {
    *text += kDigits[byte >> 4];
    *text += kDigits[byte & 0xF];
  }
  *text += '\n';
}

// False for another kind of line or another length.
bool ReadLine(std::string_view line, char kind, std::span<uint8_t> bytes) {
  // The length must fit exactly, so 'c' with two bytes takes five characters, as in "c6105". On
  // failure some of the bytes may already be written.
  if (line.size() != 1 + 2 * bytes.size() || line[0] != kind) return false;
  for (size_t i = 0; i < bytes.size(); ++i) {
    int byte = 0;
    for (const char c : line.substr(1 + 2 * i, 2)) {
      const bool is_letter = c >= 'a' && c <= 'f';
      if (!is_letter && (c < '0' || c > '9')) return false;
      byte = byte << 4 | (is_letter ? c - 'a' + 10 : c - '0');
    }
    bytes[i] = static_cast<uint8_t>(byte);
  }
  return true;
}

// The rows of a letter's table.
enum Row { kTypes = 0, kHeights = 64, kShifts = 80, kLinks = 96, kOrients = 112, kInside = 144, kRows };
// The floor of a gain, and the span above it that other features can fill. A type that the element
// doesn't allow gets -125, so even 75 points from the rest leave it at -50.
constexpr int8_t kNoGain = -50;
constexpr int kMostGain = 75;  // above that

std::span<uint8_t> Bytes(xrp_type& element) { return {reinterpret_cast<uint8_t*>(&element), sizeof element}; }

}  // namespace

LetterTable::LetterTable(const Letter& letter) {
  for (const Variant& v : letter.variants) length_ = std::max(length_, static_cast<int>(v.elements.size()));
  const int size = length_ * kMaxVariants;
  skips_.resize(size);
  open_.resize(size);
  rows_.resize(kRows * size);
  for (int v = 0; v < kMaxVariants; ++v) {
    for (size_t k = 0; k < letter.variants[v].elements.size(); ++k) {
      const xrp_type& element = letter.variants[v].elements[k];
      // Element first, then variant, the order in which Matrix walks through the gains. Entries
      // behind the end of a shorter variant keep the zeros of resize, also in open_.
      const int entry = static_cast<int>(k) * kMaxVariants + v;
      skips_[entry] = element.skip;
      open_[entry] = -1;
      const auto set = [&](int row, int value) { rows_[row * size + entry] = static_cast<int8_t>(value); };
      for (int i = 0; i < 64; ++i) set(kTypes + i, element.types[i] ? kNoGain + element.types[i] : kNoGain - kMostGain);
      for (int i = 0; i < 16; ++i) {
        set(kHeights + i, element.heights[i]);
        set(kShifts + i, element.shifts[i]);
        set(kLinks + i, element.links[i]);
      }
      for (int i = 0; i < 32; ++i) set(kOrients + i, element.orients[i]);
      // For letter elements that want the edge of a stroke. Compare adds this row just for
      // elements of the word that aren't at one, and it takes even a gain of 25 down to the floor.
      if (element.flags & lowlevel::kStrokeEdge) set(kInside, -kMostGain);
    }
  }
}

void LetterTable::Compare(const lowlevel::xrd_el_type& xr, int8_t* gains) const {
  const int size = length_ * kMaxVariants;
  const auto row = [&](int number) { return &rows_[number * size]; };
  // The masks keep each value within the rows of its feature.
  const int8_t *types = row(kTypes + (xr.type & 63)), *heights = row(kHeights + (xr.height & 15)),
               *shifts = row(kShifts + (xr.shift & 15)), *orients = row(kOrients + (xr.orient & 31)),
               *links = row(kLinks + (xr.link & 15));
  for (int i = 0; i < size; ++i) {
    const auto gain = static_cast<int8_t>(types[i] + heights[i] + shifts[i] + orients[i] + links[i]);
    // The floor has to come before the second loop: -125 and another -75 would make -200, which
    // wraps to 56 in an int8_t and turns the worst match into a good one.
    gains[i] = std::max(gain, kNoGain);
  }
  if (xr.flags & lowlevel::kStrokeEdge) return;
  const int8_t* inside = row(kInside);
  for (int i = 0; i < size; ++i) gains[i] = std::max(static_cast<int8_t>(gains[i] + inside[i]), kNoGain);
}

const Prototypes& Prototypes::BuiltIn() {
  // Made at the first call and shared from then on. If Parse refuses the text, the set stays empty
  // and Find answers null for each letter.
  static const Prototypes kAll = [] {
    Prototypes all;
    all.Parse(kBuiltIn);
    return all;
  }();
  return kAll;
}

const Letter* Prototypes::Find(int code) const {
  const int i = code - kFirstCode;
  return i >= 0 && i < kCodes && letters_[i] ? &*letters_[i] : nullptr;
}

const LetterTable* Prototypes::FindTable(int code) const {
  const int i = code - kFirstCode;
  // Null also for a letter that was added by hand and never parsed; Matrix then builds a table of
  // its own.
  return i >= 0 && i < kCodes && tables_[i].length() != 0 ? &tables_[i] : nullptr;
}

std::string Prototypes::Print() const {
  std::string text;
  const uint8_t version = lowlevel::kAnalysisVersion;
  AddLine(&text, 'v', {&version, 1});
  for (int i = 0; i < kCodes; ++i) {
    if (!letters_[i]) continue;
    const uint8_t letter[] = {static_cast<uint8_t>(kFirstCode + i), letters_[i]->position};
    AddLine(&text, 'c', letter);
    for (int number = 0; number < kMaxVariants; ++number) {
      const Variant& v = letters_[i]->variants[number];
      // An empty variant isn't written, so its flags and penalty don't survive a round trip. The
      // number in the line keeps the others in their places.
      if (v.elements.empty()) continue;
      const uint8_t variant[] = {static_cast<uint8_t>(number), v.flags, v.penalty, v.band, v.size};
      AddLine(&text, 's', variant);
      // A copy, since Bytes needs an element that may be written to.
      for (xrp_type element : v.elements) AddLine(&text, ' ', Bytes(element));
    }
  }
  return text;
}

// Reads into a set of its own and moves it over at the very end, so a text that is refused leaves
// the old prototypes as they were. The first line has to give the version; after it a 'c' line
// opens a letter, an 's' line one of its variants, and the lines that begin with a space add
// elements to that variant.
bool Prototypes::Parse(const std::string& text) {
  Prototypes all;
  Letter* letter = nullptr;
  Variant* variant = nullptr;
  uint8_t version = 0;
  for (size_t at = 0, end; at < text.size(); at = end + 1) {
    end = std::min(text.find('\n', at), text.size());
    const std::string_view line(text.data() + at, end - at);
    uint8_t l[2], v[5];
    xrp_type element;
    if (at == 0) {
      if (!ReadLine(line, 'v', {&version, 1}) || version != lowlevel::kAnalysisVersion) return false;
    } else if (ReadLine(line, 'c', l)) {
      if (l[0] < kFirstCode || l[0] >= kFirstCode + kCodes) return false;
      letter = &all.Add(l[0]);
      letter->position = l[1];
      // Elements must not run on into the variant of the letter before; a new 's' line has to come
      // first.
      variant = nullptr;
    } else if (ReadLine(line, 's', v)) {
      if (letter == nullptr || v[0] >= kMaxVariants) return false;
      // A number given twice starts over: the later line empties the variant.
      variant = &letter->variants[v[0]];
      *variant = {v[1], v[2], v[3], v[4], {}};
    } else if (ReadLine(line, ' ', Bytes(element))) {
      if (variant == nullptr) return false;
      variant->elements.push_back(element);
    } else {
      return false;
    }
  }
  // An empty text never enters the loop, so it is caught here.
  if (version == 0) return false;
  // Just now are all elements known, and a table doesn't follow later changes to its letter.
  for (int i = 0; i < kCodes; ++i) {
    if (all.letters_[i]) all.tables_[i] = LetterTable(*all.letters_[i]);
  }
  *this = std::move(all);
  return true;
}

}  // namespace recognizer
