// The partial answers of a search.
#pragma once

#include <cstdint>
#include <vector>

#include "dictionary/pzdict.h"

namespace recognizer {

inline constexpr int kMaxText = 30;
inline constexpr int kMaxBeam = 256;

// What proposed a word's letters. Those with bit 0 are dictionaries, and the state machines are as strict as these.
enum Kind : uint8_t {
  kNoKind = 0,
  kMain = 0x01,
  kUser = 0x11,
  kPrefix = 0x41,
  kSuffix = 0x81,
  kMachines = 0x02,
  kCharacters = 0x08,
  kLeading = 0x10,
  kTrailing = 0x20,
};
inline bool IsDictionary(uint8_t kind) { return kind & 3; }

// What a letter's neighbours cost depends on.
enum SymbolClass : uint8_t { kWordStart, kOtherClass, kLower, kUpper, kDigit, kFromDictionary, kMath };

// A partial answer: letters up to some place of the word.
struct Partial {
  int16_t weight;
  uint8_t source;  // the location at which the last letter begins
  uint8_t last_class;
  uint8_t kind;
  uint8_t word_letters;  // of the current word
  bool glued;            // to a prefix: its end earns nothing
  bool first_word;       // it began with the first word's bonus
  dictionary::fw_buf_type record;
  uint8_t length;
  char text[kMaxText];
  int8_t weights[kMaxText];
  uint8_t spans[kMaxText];  // in locations; 0 for a blank
  uint8_t variants[kMaxText];

  uint8_t last() const { return length ? static_cast<uint8_t>(text[length - 1]) : 0; }
  // The total, and the share of the last letter.
  void Add(int change);
};

// The partial answers that end at one place. Those from dictionaries have most of the room to themselves, so that
// strings of letters can't crowd them out.
class Position {
 public:
  Position(int beam, int delta);
  void Clear();

  bool Accepts(int weight, uint8_t kind) const { return weight > sections_[IsDictionary(kind)].threshold; }
  // Makes room for a partial answer of this weight, and puts a copy there that is to be completed.
  Partial* Insert(const Partial& partial, int weight);
  // Nobody far behind these will be kept.
  void Expect(int best, int free_threshold, int dictionary_threshold);
  // Finds the survivors: those that aren't far behind the best.
  void Trim();
  // Orders them, the best first, and drops who fell behind since.
  void Sort();

  int best() const { return best_; }
  std::vector<Partial*> survivors;

 private:
  struct Section {
    int begin;
    int size;
    int count;
    int next;
    int threshold;
  };
  int delta_;
  int best_ = 0;
  Section sections_[2];  // free, dictionary
  std::vector<Partial> partials_;
  // The weight that each came with, and its number: to find the first of the least. Each section has a tree of them, in
  // which a node is the lesser of the two below it.
  std::vector<int32_t> keys_;
};

}  // namespace recognizer
