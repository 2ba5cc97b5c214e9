// A word's first four characters are nodes on four levels, and the rest is a chain on a fifth. Each level keeps its
// nodes by the high byte of the word's first character, and below that in the order of their parents. So a walk through
// the tree reads each level from front to back, and a list is written the same way.

#include "line_engine/word_list.h"

#include <algorithm>
#include <vector>

#include "porting/bytes.h"

namespace line_engine {

namespace {

constexpr uint32_t kVersion = 0x01000001;
// Offsets in the header of five 32-bit words, with the version at 0. RoomOf reads just the lower
// 16 bits of the kind.
constexpr size_t kKindField = 4, kUsedField = 8, kCapacityField = 12, kCounterField = 16;
constexpr size_t kHeader = 20;
constexpr int kLevels = 5, kBuckets = 256;
constexpr int kTail = kLevels - 1;
constexpr uint32_t kTables = kLevels * kBuckets * 4;
constexpr size_t kLongestWord = 19;

// On the first four levels.
constexpr uint8_t kHasChildren = 0x80, kNoEnd = 0x40, kLastOfGroup = 0x20;
// On the last one.
constexpr uint8_t kEndOfChain = 0x20, kEndOfGroup = 0x80;

struct Entry {
  std::u16string text;
  int stamp;  // -1: only a first character
};

// The tables and nodes of a sorted list.
class Image {
 public:
  // The words must be sorted, free of duplicates and not empty: a group is a run of neighbours,
  // and the first character is read unasked. They are read only while the constructor runs, so a
  // temporary vector will do.
  explicit Image(const std::vector<Entry>& words) : words_(words) {
    size_t first = 0;
    for (int bucket = 0; bucket < kBuckets; bucket++) {
      // A bucket without words gets the same start as the next one, which is how Walk sees that it
      // is empty.
      for (int level = 0; level < kLevels; level++) starts_[level][bucket] = nodes_[level].size();
      size_t last = first;
      while (last < words.size() && words[last].text[0] >> 8 == bucket) last++;
      WriteGroup(first, last, 0);
      first = last;
    }
  }

  size_t size() const {
    size_t size = kTables;
    for (const auto& level : nodes_) size += level.size();
    return size;
  }

  // Offsets count from the end of the header, so in an empty list each of them is 5,120, the size
  // of the tables.
  void CopyTo(uint8_t* out) const {
    size_t start = kTables;
    uint8_t* table = out;
    for (int level = 0; level < kLevels; level++) {
      for (const size_t offset : starts_[level]) {
        const auto value = static_cast<uint32_t>(start + offset);
        std::memcpy(table, &value, sizeof(value));
        table += sizeof(value);
      }
      std::copy(nodes_[level].begin(), nodes_[level].end(), out + start);
      start += nodes_[level].size();
    }
  }

 private:
  void Write(int level, uint8_t flags, char16_t code) {
    nodes_[level].insert(nodes_[level].end(), {flags, static_cast<uint8_t>(code), static_cast<uint8_t>(code >> 8)});
  }

  // Words that share their first `level` characters, and go on.
  void WriteGroup(size_t first, size_t last, int level) {
    // Here words share nothing. 中华人民共和国 and 中华人民币 become 共, 和, 国 with kEndOfChain and a stamp,
    // then 币 with both end flags and a stamp: 4 * 3 + 2 = 14 bytes.
    if (level == kTail) {
      for (size_t i = first; i < last; i++) {
        const std::u16string& text = words_[i].text;
        for (size_t k = kTail; k < text.size(); k++) {
          const bool ends = k + 1 == text.size();
          Write(kTail, (ends ? kEndOfChain : 0) | (ends && i + 1 == last ? kEndOfGroup : 0), text[k]);
        }
        nodes_[kTail].push_back(static_cast<uint8_t>(words_[i].stamp));
      }
      return;
    }
    for (size_t i = first; i < last;) {
      const char16_t code = words_[i].text[level];
      size_t next = i;
      while (next < last && words_[next].text[level] == code) next++;
      // Of the words with the same beginning the shortest is sorted first, so only the first of
      // the run can end at this node. The others are its children.
      const bool is_word = words_[i].text.size() == static_cast<size_t>(level) + 1;
      const int stamp = is_word ? words_[i].stamp : -1;
      const size_t children = i + is_word;
      // The first level has no last-of-group flag, because Walk finds its end in the tables.
      Write(
          level,
          (children < next ? kHasChildren : 0) | (stamp < 0 ? kNoEnd : 0) | (level && next == last ? kLastOfGroup : 0),
          code);
      if (stamp >= 0) nodes_[level].push_back(static_cast<uint8_t>(stamp));
      // Going down before the next sibling is written puts the groups of the next level in the
      // order of their parents, which Walk depends on.
      if (children < next) WriteGroup(children, next, level + 1);
      i = next;
    }
  }

  const std::vector<Entry>& words_;
  std::vector<uint8_t> nodes_[kLevels];
  size_t starts_[kLevels][kBuckets];
};

std::vector<Entry> Entries(const WordList& list) {
  std::vector<Entry> words;
  // First characters that aren't words come along with stamp -1, so they outlive a rewrite of the
  // list. The sorting gives the order that Image and the search in Insert need.
  list.ForEach(0, [&](std::u16string_view word, int stamp) {
    words.push_back({std::u16string(word), stamp});
    return true;
  });
  std::sort(words.begin(), words.end(), [](const Entry& a, const Entry& b) { return a.text < b.text; });
  return words;
}

bool StartsWith(std::u16string_view word, std::u16string_view text) { return word.substr(0, text.size()) == text; }

// Bytes behind the header: those that a list may have, and has.
size_t RoomOf(const uint8_t* buffer) {
  constexpr size_t kMost[] = {1048575, 511999};
  const auto kind = kavrin::LoadLittleEndian<uint16_t>(buffer + kKindField);
  // The stated capacity must be at least the header's size, or the subtraction wraps; the
  // constructor of UserWordList replaces a list that states less than kSmallest. A capacity of
  // 10,000 leaves 9,980 bytes.
  return std::min<size_t>(kavrin::LoadLittleEndian<uint32_t>(buffer + kCapacityField), kMost[kind == 1]) - kHeader;
}
size_t UsedOf(const uint8_t* buffer) {
  return std::min<size_t>(kavrin::LoadLittleEndian<uint32_t>(buffer + kUsedField), RoomOf(buffer));
}

// Puts the image in the place of the list, if it fits.
bool Replace(const Image& image, uint8_t* buffer) {
  // Nothing is written before this test, so a failed change leaves the old list whole.
  if (image.size() > RoomOf(buffer)) return false;
  const size_t before = UsedOf(buffer);
  // A shorter list would otherwise leave the end of the old one behind it.
  if (image.size() < before) std::memset(buffer + kHeader + image.size(), 0, before - image.size());
  image.CopyTo(buffer + kHeader);
  const auto used = static_cast<uint32_t>(image.size());
  std::memcpy(buffer + kUsedField, &used, sizeof(used));
  return true;
}

}  // namespace

// Keeps one reading place per level. As the levels are stored in the order of the walk, each place
// just moves forward, and no node has to say where its children are.
class WordList::Walk {
 public:
  Walk(const WordList& list, int bucket, const Visit& visit) : list_(list), visit_(visit) {
    const auto start = [&](int level, int b) {
      const uint8_t* const entry = list.data_ + kHeader + 4 * (level * kBuckets + b);
      return kHeader + size_t{kavrin::LoadLittleEndian<uint32_t>(entry)};
    };
    for (int level = 0; level < kLevels; level++) places_[level] = start(level, bucket);
    // The nodes of the second level follow those of the first, so their start also ends the last
    // bucket.
    end_ = bucket + 1 < kBuckets ? start(0, bucket + 1) : start(1, 0);
  }

  bool Run() {
    while (places_[0] < end_) {
      if (!VisitNode(0)) return false;
    }
    return true;
  }

 private:
  struct Node {
    uint8_t flags;
    int stamp;
  };

  // Reads the next node of a level into the word.
  bool Read(int level, Node* node) {
    const size_t at = places_[level];
    // Without the first test the subtraction would wrap for a damaged offset. As each node moves
    // its place on by three bytes or more, even a damaged list comes to an end here.
    if (at > list_.size_ || list_.size_ - at < 3) return false;
    node->flags = list_.data_[at];
    word_ += static_cast<char16_t>(list_.data_[at + 1] | list_.data_[at + 2] << 8);
    places_[level] += 3;
    // On the last level a flag marks the end of a word, on the others a flag marks that there is
    // none. Where a word ends, a user list has a stamp as fourth byte; a system list has none and
    // reports 0.
    const bool ends = level == kTail ? node->flags & kEndOfChain : !(node->flags & kNoEnd);
    node->stamp = ends ? 0 : -1;
    if (!ends || list_.kind_ == kSystem) return true;
    if (list_.size_ - at < 4) return false;
    node->stamp = list_.data_[at + 3];
    places_[level]++;
    return true;
  }

  bool VisitNode(int level) {
    Node node;
    if (!Read(level, &node)) return false;
    // A first character is reported even if it is no word, with stamp -1; Entries and Find count
    // on it.
    if ((node.stamp >= 0 || !level) && !visit_(word_, node.stamp)) return false;
    if (node.flags & kHasChildren && !(level + 1 == kTail ? VisitTails() : VisitChildren(level + 1))) return false;
    word_.pop_back();
    // Set after the children were visited, since their nodes overwrite it. VisitChildren has to
    // see the flag of the node it has just finished.
    last_of_group_ = node.flags & kLastOfGroup;
    return true;
  }

  bool VisitChildren(int level) {
    do {
      if (!VisitNode(level)) return false;
    } while (!last_of_group_);
    return true;
  }

  bool VisitTails() {
    for (Node node{};;) {
      if (!Read(kTail, &node)) return false;
      if (node.stamp < 0) continue;
      if (!visit_(word_, node.stamp)) return false;
      // Back to the four shared characters, ready for the next chain and for the pop_back in
      // VisitNode.
      word_.resize(kTail);
      if (node.flags & kEndOfGroup) return true;
    }
  }

  const WordList& list_;
  const Visit& visit_;
  size_t places_[kLevels];
  size_t end_;
  std::u16string word_;
  bool last_of_group_ = false;
};

void WordList::ForEach(char16_t first, const Visit& visit) const {
  if (!data_ || size_ < kHeader + kTables) return;
  const int bucket = first >> 8;
  for (int b = first ? bucket : 0; b < (first ? bucket + 1 : kBuckets); b++) {
    // A bucket holds all characters with the same high byte, 人 (4EBA) as well as 中 (4E2D), so the
    // others are passed over here. The filter needs a name because Walk keeps a reference to it.
    const Visit filter = [&](std::u16string_view word, int stamp) {
      return (first && word[0] != first) || visit(word, stamp);
    };
    if (!Walk(*this, b, filter).Run()) return;
  }
}

WordStatus WordList::Find(std::u16string_view text, int* stamp) const {
  int status = kNotListed;
  if (stamp) *stamp = 0;
  if (text.empty()) return kNotListed;
  // Looks at all words with this first character, since one text can be both a word and the
  // beginning of others: with 中国 and 中国人 listed, 中国 gets both bits. A first character with stamp
  // -1 counts as a prefix, even if nothing longer is listed.
  ForEach(text[0], [&](std::u16string_view word, int found) {
    if (!StartsWith(word, text)) return true;
    if (word.size() > text.size() || found < 0) {
      status |= kWordPrefix;
    } else {
      status |= kWholeWord;
      if (stamp) *stamp = found;
    }
    return true;
  });
  return static_cast<WordStatus>(status);
}

UserWordList::Result UserWordList::Create(void* buffer, size_t size) {
  if (!buffer || !size) return kBadArgument;
  if (size < kSmallest) return kNoRoom;
  auto* data = static_cast<uint8_t*>(buffer);
  const uint32_t header[] = {kVersion, 4096 << 16, kTables, static_cast<uint32_t>(size), 0};
  std::memcpy(data, header, sizeof(header));
  Image({}).CopyTo(data + kHeader);
  return kDone;
}

UserWordList::UserWordList(void* buffer, size_t size)
    : buffer_(size < kSmallest ? nullptr : static_cast<uint8_t*>(buffer)) {
  if (!buffer_) return;
  const auto field = [&](size_t at) { return kavrin::LoadLittleEndian<uint32_t>(buffer_ + at); };
  // RoomOf goes by the stored capacity, so one above the real size would let Replace write past
  // the buffer. A list with another version or such a capacity is given up for an empty one.
  if (field(0) != kVersion || field(kCapacityField) < kSmallest || field(kCapacityField) > size)
    (void)Create(buffer_, size);
}

// The size is fixed here, so a view has to be taken again after a change.
WordList UserWordList::words() const { return {buffer_, buffer_ ? kHeader + UsedOf(buffer_) : 0, WordList::kUser}; }

// Sixteen counts share a stamp, and after 4,096 the stamps start over: a counter of 35 gives 2.
int UserWordList::stamp() const { return kavrin::LoadLittleEndian<uint32_t>(buffer_ + kCounterField) >> 4 & 0xFF; }

UserWordList::Result UserWordList::Add(std::u16string_view word) {
  if (!buffer_ || word.empty()) return kBadArgument;
  const Result result = Insert(word, stamp());
  if (result != kDone && result != kPresent) return result;
  uint32_t counter = kavrin::LoadLittleEndian<uint32_t>(buffer_ + kCounterField);
  // Using a word that is there already counts too. The counter stays at its maximum instead of
  // wrapping.
  counter += counter < INT32_MAX;
  std::memcpy(buffer_ + kCounterField, &counter, sizeof(counter));
  return result;
}

UserWordList::Result UserWordList::Add(std::u16string_view word, int stamp) {
  if (!buffer_ || word.empty()) return kBadArgument;
  // Stamps given by the caller don't follow the counter, so it starts over; from here on stamp()
  // is 0, whatever Insert returns.
  std::memset(buffer_ + kCounterField, 0, sizeof(uint32_t));
  return Insert(word, std::clamp(stamp, 0, 255));
}

// The new list is made aside, and takes the place of the old one only if it fits.
UserWordList::Result UserWordList::Insert(std::u16string_view word, int stamp) {
  if (word.size() > kLongestWord) return kBadArgument;
  // Forgetting starts below 50 free bytes and goes on to 64, so that it isn't due again at once. A
  // word of 19 characters that shares no node takes 19 * 3 + 1 = 58 bytes, so Replace may still
  // refuse it.
  constexpr size_t kLeastFree = 50, kFreed = 64;
  std::vector<Entry> words = Entries(this->words());
  const size_t room = RoomOf(buffer_);
  const auto free_bytes = [&] { return room - std::min(room, Image(words).size()); };
  if (free_bytes() < kLeastFree) {
    const int now = this->stamp();
    // Until the stamps have gone round, 0 is the oldest; afterwards it is the one behind the
    // current. At a counter of 4,100 the stamp is 0 again and forgetting starts with 1. Words with
    // the current stamp are kept in either case.
    const bool wrapped = kavrin::LoadLittleEndian<uint32_t>(buffer_ + kCounterField) >= 4081;
    for (int old = wrapped ? (now + 1) & 0xFF : 0; old != now && free_bytes() < kFreed; old = (old + 1) & 0xFF) {
      std::erase_if(words, [&](const Entry& e) { return e.stamp == old && e.text.size() > 1; });
      for (Entry& e : words) e.stamp = e.stamp == old ? -1 : e.stamp;
    }
    if (free_bytes() < kLeastFree) return kNoRoom;
  }

  const auto put = [&](std::u16string_view text, int value) {
    const auto place = std::lower_bound(words.begin(), words.end(), text,
                                        [](const Entry& e, std::u16string_view t) { return e.text < t; });
    const bool found = place != words.end() && place->text == text;
    if (!found) return words.insert(place, {std::u16string(text), value});
    if (text.size() > 1) place->stamp = value;
    return place;
  };
  // Asked of the buffer, which is still unchanged, so a word just forgotten above counts as
  // present. Up to four characters are nodes of the tree, so being the beginning of a longer word
  // is enough; a longer text needs a chain of its own. A single character is reported as kDone
  // each time.
  const bool was_there = word.size() > 1 && this->words().Find(word) >= (word.size() > 4 ? kWholeWord : kWordPrefix);
  put(word.substr(0, 1), -1);
  if (word.size() > 1) put(word, stamp);
  if (!Replace(Image(words), buffer_)) return kNoRoom;
  return was_there ? kPresent : kDone;
}

UserWordList::Result UserWordList::Remove(std::u16string_view word) {
  if (!buffer_ || word.empty()) return kBadArgument;
  const WordStatus status = words().Find(word);
  // The same rule as in Insert. A text of two to four characters that only begins longer words has
  // no entry, so the list is written back with the same words and the result is kDone.
  if (status == kNotListed || (status == kWordPrefix && word.size() > 4)) return kFailed;
  std::vector<Entry> words = Entries(this->words());
  std::erase_if(words, [&](const Entry& e) { return e.text == word && word.size() > 1; });
  // Matches only a single character, which stays in the list but is no longer a word.
  for (Entry& e : words) e.stamp = e.text == word ? -1 : e.stamp;
  if (!Replace(Image(words), buffer_)) return kNoRoom;
  uint32_t counter = kavrin::LoadLittleEndian<uint32_t>(buffer_ + kCounterField);
  counter -= counter > 0;
  std::memcpy(buffer_ + kCounterField, &counter, sizeof(counter));
  return kDone;
}

int CompleteWord(std::u16string_view prefix, const WordList* system, const UserWordList* user, size_t least_prefix,
                 char16_t* out, size_t size) {
  constexpr size_t kLeastSize = 40, kUserEntry = 23, kLongestPrefix = 5, kLongestSystemWord = 17;
  if (size < kLeastSize || !out) return -1;
  // `size` is in bytes. Two characters are set aside for the zeros at the end, so 400 bytes leave
  // room for 198, with a line break counted for each word.
  const size_t room = size / 2 - 2;
  out[0] = out[1] = 0;
  if (prefix.empty() || prefix.size() < least_prefix || prefix.size() > kLongestPrefix) return 0;
  std::vector<Entry> words;
  if (user) {
    user->words().ForEach(prefix[0], [&](std::u16string_view word, int stamp) {
      if (StartsWith(word, prefix) && word.size() > prefix.size()) words.push_back({std::u16string(word), stamp});
      return true;
    });
    const int now = user->stamp();
    std::stable_sort(words.begin(), words.end(), [&](const Entry& a, const Entry& b) {
      // The age holds across the wrap of the stamps: with 2 as the current one, 250 is (2 - 250) &
      // 0xFF = 8 steps old.
      return ((now - a.stamp) & 0xFF) < ((now - b.stamp) & 0xFF);
    });
    // 400 bytes allow eight words of the user, and fewer than 46 none at all.
    words.resize(std::min(words.size(), size / 2 / kUserEntry));
  }
  size_t used = 0;
  const auto fits = [&](std::u16string_view word) {
    if (used + word.size() + 1 > room) return false;
    used += word.size() + 1;
    return true;
  };
  // Cuts at the first word that doesn't fit, even if a later one would. `fits` also adds up the
  // room, so the system words below go on from there.
  words.erase(std::find_if_not(words.begin(), words.end(), [&](const Entry& e) { return fits(e.text); }), words.end());
  const size_t users = words.size();
  if (system) {
    system->ForEach(prefix[0], [&](std::u16string_view word, int) {
      const bool is_wanted =
          StartsWith(word, prefix) && word.size() > prefix.size() && word.size() <= kLongestSystemWord &&
          std::none_of(words.begin(), words.begin() + users, [&](auto& e) { return e.text == word; });
      if (!is_wanted) return true;
      // System words are taken in the order of the list until one doesn't fit, and sorted by
      // length only then. So a short word late in the list can be missing.
      if (!fits(word)) return false;
      words.push_back({std::u16string(word), 0});
      return true;
    });
    std::stable_sort(words.begin() + users, words.end(),
                     [](const Entry& a, const Entry& b) { return a.text.size() < b.text.size(); });
  }
  for (const Entry& word : words) {
    out = std::copy(word.text.begin(), word.text.end(), out);
    *out++ = u'\n';
  }
  out[0] = out[1] = 0;
  return static_cast<int>(words.size());
}

}  // namespace line_engine
