/*
 * Remembers the words a user writes and what they were corrected to, and uses that to reorder
 * later readings. Learn and Replace fill words_, where a word is known by its place; index_ finds
 * that place from the word in small letters. Each replaced_by entry holds a count in its upper 16
 * bits and the place of the replacement in its lower 16, so words can't be moved or removed
 * singly. Score reads these counts for Better and Sort, while Save and Load carry them in the same
 * order.
 */
#include "dictionary/learner.h"

#include <algorithm>
#include <utility>

#include "dictionary/records.h"
#include "lowlevel/base.h"

namespace dictionary {
namespace {

constexpr uint32_t kHeaderSize = 28;
// Length byte, text with its closing zero, 8 bytes for uses, weight and number of replacements,
// then 4 bytes for each replacement.
constexpr size_t kLargestRecord = 1 + Learner::kMaxWord + 1 + 8 + 4 * Learner::kMaxWords;
// Low enough for the 16 bits that hold uses and for the upper half of a replacement entry.
constexpr int kMostUses = 64000;
constexpr int kLeastWeight = 51;  // weights up to here say nothing about the word
constexpr int kUsualWeight = 75;
constexpr int kBonus = 75;        // shared out among the readings
constexpr int kUnknownFirst = 5;  // what a first reading loses that no dictionary has

std::string Small(std::string_view word) {
  std::string small(word);
  for (char& c : small) c = static_cast<char>(lowlevel::ToLower(c & 0xFF));
  return small;
}

int CountOf(const Learner::Word& word, int replacement) {
  for (const uint32_t r : word.replaced_by) {
    if (static_cast<int>(r & 0xFFFF) == replacement) return static_cast<int>(r >> 16);
  }
  return 0;
}

// Each new weight counts as much as all before it: 65 and then 90 give 77, the half dropped.
void Average(Learner::Word* word, uint16_t weight) {
  const int given = weight & 0xFF;
  if (given > kLeastWeight) word->weight = static_cast<uint16_t>((word->weight + given) / 2);
}

}  // namespace

int Learner::Find(std::string_view word) const {
  const auto found = index_.find(Small(word));
  return found == index_.end() ? -1 : found->second;
}

int Learner::FindOrAdd(std::string_view word, uint16_t weight) {
  const int found = Find(word);
  // A full list still finds its old words, but gives -1 for a new one.
  if (found >= 0 || words_.size() >= kMaxWords) return found;
  const uint16_t given = weight & 0xFF;
  words_.push_back(
      {std::string(word), given > kLeastWeight ? given : uint16_t{kUsualWeight}, 1, (weight & kKnown) != 0, {}});
  return index_[Small(word)] = static_cast<int>(words_.size()) - 1;
}

bool Learner::Learn(std::string_view word, uint16_t weight) {
  if (word.empty() || word.size() > kMaxWord) return false;
  const size_t before = words_.size();
  const int index = FindOrAdd(word, weight);
  // A word just added already has its first use and weight from FindOrAdd.
  if (index < 0 || words_.size() > before) return index >= 0;
  Average(&words_[index], weight);
  if (words_[index].uses < kMostUses) ++words_[index].uses;
  words_[index].known = weight & kKnown;
  return true;
}

bool Learner::Replace(std::string_view old_word, uint16_t old_weight, std::string_view new_word, uint16_t new_weight) {
  for (const std::string_view word : {old_word, new_word}) {
    if (word.empty() || word.size() > kMaxWord) return false;
  }
  const int from = FindOrAdd(old_word, old_weight);
  const int to = FindOrAdd(new_word, new_weight);
  if (from < 0 || to < 0) return false;

  // Taken only now, as adding either word may move the whole vector.
  Word& replaced = words_[from];
  auto& list = replaced.replaced_by;
  const auto entry =
      std::find_if(list.begin(), list.end(), [&](uint32_t r) { return static_cast<int>(r & 0xFFFF) == to; });
  if (entry == list.end()) {
    list.push_back(1u << 16 | static_cast<uint32_t>(to));
  } else if (*entry >> 16 < kMostUses) {
    *entry += 1u << 16;
  }
  // A correction takes back a use of the old word, but never the last one.
  if (replaced.uses > 1) --replaced.uses;
  Average(&replaced, old_weight);
  Average(&words_[to], new_weight);
  if (words_[to].uses < kMostUses) ++words_[to].uses;
  return true;
}

// First what the user writes often gains, then what the user preferred to the first reading.
std::vector<int> Learner::Score(const std::vector<Reading>& readings) const {
  std::vector<int> scores, words;
  int64_t all_uses = 0;
  for (const Reading& r : readings) {
    words.push_back(Find(r.text));
    scores.push_back((r.weight & 0xFF) - (scores.empty() && !(r.weight & kKnown) ? kUnknownFirst : 0));
    all_uses += words.back() < 0 ? 1 : words_[words.back()].uses;
  }
  if (readings.empty()) return scores;
  const auto add = [&](size_t i, int64_t part, int64_t all) {
    scores[i] = std::max(scores[i], kLeastWeight) + static_cast<int>(kBonus * part / all);
  };
  // Uses read from a file may be 0, so the sum is checked before dividing. Take weights 60, 55 and
  // 50, uses of 1, none and 3, and a first reading not marked known: 55, 55 and 50 become 70, 55
  // and 96, as all_uses is 1 + 1 + 3.
  for (size_t i = 0; all_uses > 0 && i < scores.size(); ++i) {
    add(i, words[i] < 0 ? 0 : words_[words[i]].uses, all_uses);
  }

  if (words[0] < 0) return scores;
  std::vector<int> preferred(readings.size());
  int64_t all = 0;
  for (const uint32_t r : words_[words[0]].replaced_by) {
    const int count = static_cast<int>(r >> 16);
    all += count;
    // The search starts behind the first reading, so a word replaced by itself gains nothing. A
    // match also proves the place valid, which an entry read from a file needn't be.
    const auto later = std::find(words.begin() + 1, words.end(), static_cast<int>(r & 0xFFFF));
    if (later == words.end()) continue;
    const int back = CountOf(words_[*later], words[0]);
    // Corrections in the other direction count against it, so the share can be negative: 1 there
    // and 3 back give -2 of 4, or -37 points.
    preferred[later - words.begin()] = count - back;
    all += back;
  }
  for (size_t i = 0; all > 0 && i < scores.size(); ++i) add(i, preferred[i], all);
  return scores;
}

int Learner::Better(const std::vector<Reading>& readings) const {
  if (readings.size() < 2) return -1;
  const std::vector<int> scores = Score(readings);
  const auto best = std::max_element(scores.begin(), scores.end());
  // A tie keeps the first reading, since max_element returns the earliest of equals.
  return best == scores.begin() ? -1 : static_cast<int>(best - scores.begin());
}

std::vector<Learner::Reading> Learner::Sort(std::vector<Reading> readings) const {
  std::vector<int> scores = Score(readings);
  for (size_t i = 0; i < scores.size(); ++i) {
    for (size_t k = i + 1; k < scores.size(); ++k) {
      if (scores[k] <= scores[i]) continue;
      std::swap(scores[i], scores[k]);
      std::swap(readings[i], readings[k]);
    }
  }
  return readings;
}

// An empty file means nothing learned yet, as Save writes no bytes for no words.
bool Learner::LoadFile(std::span<const std::byte> file) {
  if (!file.empty()) return Load(file, true);
  words_.clear();
  index_.clear();
  return true;
}

bool Learner::LoadImage(const void* image) {
  const auto bytes = RecordHeader::ImageOf(image, kHeaderSize, kLargestRecord);
  return !bytes.empty() && Load(bytes, false);
}

bool Learner::Load(std::span<const std::byte> image, bool may_end_early) {
  kavrin::ByteReader in(image);
  RecordHeader header;
  if (!header.Read(kHeaderSize, &in) || header.count > kMaxWords) return false;
  // Filled apart, so a broken file leaves the present words untouched.
  Learner loaded;
  loaded.language_ = header.language;
  while (loaded.words_.size() < header.count && !(may_end_early && in.left() == 0)) {
    uint8_t length;
    std::span<const std::byte> text, replaced_by;
    uint16_t uses, weight;
    uint32_t entries;
    if (!in.ReadU8(&length) || length < 2 || length > kMaxWord + 1 || !in.ReadSpan(length, &text) ||
        text.back() != std::byte{0} || text[0] == std::byte{0} || !in.ReadU16(&uses) || !in.ReadU16(&weight) ||
        !in.ReadU32(&entries) || entries > kMaxWords || !in.ReadSpan(4 * size_t{entries}, &replaced_by)) {
      return false;
    }
    Word word{reinterpret_cast<const char*>(text.data()),
              static_cast<uint16_t>(weight & 0xFF),
              uses,
              (weight & kKnown) != 0,
              {}};
    for (size_t i = 0; i < replaced_by.size(); i += 4) {
      word.replaced_by.push_back(kavrin::LoadLittleEndian<uint32_t>(&replaced_by[i]));
    }
    // If a word comes twice, the first is the one found, but both keep their places so that
    // replacement entries still point right.
    loaded.index_.try_emplace(Small(word.text), static_cast<int>(loaded.words_.size()));
    loaded.words_.push_back(std::move(word));
  }
  *this = std::move(loaded);
  return true;
}

std::vector<std::byte> Learner::Save(uint16_t language) {
  if (language != 0) language_ = language;
  if (words_.empty()) return {};
  kavrin::MutableArray<std::byte> image;
  kavrin::ByteWriter out(&image);
  RecordHeader{language_, static_cast<uint32_t>(words_.size())}.Write(kHeaderSize, &out);
  for (const Word& word : words_) {
    out.U8(static_cast<uint8_t>(word.text.size() + 1));
    out.Write(word.text.c_str(), word.text.size() + 1);
    out.U16(word.uses);
    out.U16(word.weight | (word.known ? kKnown : 0));
    out.U32(static_cast<uint32_t>(word.replaced_by.size()));
    for (const uint32_t r : word.replaced_by) out.U32(r);
  }
  return {image.begin(), image.end()};
}

}  // namespace dictionary
