/*
 * Keeps a bonus for pairs of characters in a table of fixed size, so that what was confirmed costs
 * less the next time. A pair's hash picks its bucket, which is unpacked, changed and packed again
 * as a whole; Clear has to lay out the buckets before IsValid accepts the table. Each bucket has a
 * clock of its own that ages its entries, and the oldest make room for new ones. Learn compares a
 * found text with the confirmed one and raises bonuses through Update.
 */
#include "line_engine/user_pairs.h"

#include <algorithm>
#include <cstring>

namespace line_engine {

namespace {

constexpr int kBuckets = 40, kSlots = 128, kSlotSize = 4;
constexpr uint16_t kEndOfDirectory = 0xFFFF;

struct Entry {
  uint16_t first;
  uint16_t second;
  uint8_t age;  // the clock when it was last used
  uint8_t bonus;
};

// A bucket, unpacked. It is stored as a header, a directory of first characters, and at its end their entries, the last
// used one first. Each takes a slot.
struct Bucket {
  explicit Bucket(const uint8_t* data) : clock(data[2]), uses(data[3]) {
    const int directory = data[0];
    // The last slot of the directory only closes the group before it, as a group ends where the
    // next one begins. The limits by kSlots keep damaged counts from leading out of the bucket.
    for (int i = 1; i + 1 < directory && i + 1 < kSlots; i++) {
      const uint8_t* slot = data + kSlotSize * i;
      for (int k = slot[2]; k < slot[kSlotSize + 2] && k < kSlots && count < kSlots; k++) {
        const uint8_t* entry = data + kSlotSize * k;
        entries[count++] = {kavrin::LoadLittleEndian<uint16_t>(slot), kavrin::LoadLittleEndian<uint16_t>(entry),
                            std::min(entry[2], clock), entry[3]};
      }
    }
    // No whole one has more than fits in.
    if (count + CountGroups() + 2 > kSlots) count = 0;
  }

  // Entries with the same first character must stand together, or a group would be counted, and
  // stored, twice.
  int CountGroups() const {
    int groups = 0;
    for (int i = 0; i < count; i++) groups += !i || entries[i].first != entries[i - 1].first;
    return groups;
  }

  void Store(uint8_t* data) const {
    std::memset(data, 0, kSlots * kSlotSize);
    int directory = 1, at = kSlots - count;
    const auto put = [](uint8_t* slot, uint16_t code, int a, int b) {
      std::memcpy(slot, &code, sizeof(code));
      slot[2] = static_cast<uint8_t>(a);
      slot[3] = static_cast<uint8_t>(b);
    };
    // A single entry goes to slot 127. Its group is in slot 1 and the end of the directory in slot
    // 2, pointing to 128, so data[0] becomes 3. An empty bucket has 2 and 128 here.
    data[1] = static_cast<uint8_t>(at);
    for (int i = 0; i < count; i++, at++) {
      if (!i || entries[i].first != entries[i - 1].first) {
        put(data + kSlotSize * directory++, entries[i].first, at, 0);
      }
      put(data + kSlotSize * at, entries[i].second, entries[i].age, entries[i].bonus);
    }
    put(data + kSlotSize * directory++, kEndOfDirectory, kSlots, 0);
    data[0] = static_cast<uint8_t>(directory);
    data[2] = clock;
    data[3] = uses;
  }

  Entry* Find(uint16_t first, uint16_t second) {
    Entry* const found =
        std::find_if(entries, entries + count, [&](const Entry& e) { return e.first == first && e.second == second; });
    return found == entries + count ? nullptr : found;
  }

  // Makes room: at least 32 entries go, the oldest ones.
  void Forget() {
    constexpr int kEnough = 31;
    // The first limit tried is a quarter of the clock, and it rises until enough entries are that
    // old. At the latest it stops at the clock, where all of them go, since no age is above it.
    int limit = std::max((clock >> 2) - 1, -1);
    do limit++;
    while (limit < clock &&
           std::count_if(entries, entries + count, [&](const Entry& e) { return e.age <= limit; }) <= kEnough);
    count = static_cast<int>(std::remove_if(entries, entries + count, [&](const Entry& e) { return e.age <= limit; }) -
                             entries);
    // Clock and ages go down alike, which keeps their distances: with a limit of 25, a clock of
    // 100 becomes 75 and an age of 60 becomes 35.
    clock = static_cast<uint8_t>(clock - limit);
    for (int i = 0; i < count; i++) entries[i].age = static_cast<uint8_t>(entries[i].age - limit);
  }

  Entry* Insert(uint16_t first, uint16_t second) {
    // The four slots are the header, the end of the directory, the new entry and perhaps a new
    // group. With 80 entries in 44 groups, 48 slots are left and 48 are asked for, so old ones go
    // first.
    if (clock == 255 || kSlots - count <= CountGroups() + 4) Forget();
    // Keeps the groups in ascending order. The new entry has age 0 until Use stamps it, and
    // pointers to entries from before the call may now show others.
    Entry* const place = std::find_if(entries, entries + count, [&](const Entry& e) { return e.first >= first; });
    std::copy_backward(place, entries + count, entries + count + 1);
    count++;
    *place = {first, second, 0, 0};
    return place;
  }

  // The entry goes to the front of its group.
  void Use(Entry* entry, bool advance) {
    constexpr int kUses = 4;
    if (advance || uses >= kUses) {
      // It must not begin anew, or what is used now would count as the oldest.
      if (clock == 255) Age();
      clock++;
      uses = 1;
    } else {
      uses++;
    }
    // Several uses in a row share an age, as the clock moves only after four of them or when told
    // to. That makes its 8 bits last longer.
    entry->age = clock;
    Entry* const front = std::find_if(entries, entry, [&](const Entry& e) { return e.first == entry->first; });
    std::rotate(front, entry, entry + 1);
  }

  void Age() {
    // Halving both keeps the order of the ages, though neighbours may become equal, and no age
    // gets above the clock.
    clock /= 2;
    for (int i = 0; i < count; i++) entries[i].age /= 2;
  }

  uint8_t clock;
  uint8_t uses;  // since it last advanced
  int count = 0;
  Entry entries[kSlots + 1];
};

}  // namespace

uint8_t* UserPairs::BucketOf(uint16_t first, uint16_t second) const {
  uint32_t hash = 0;
  for (const int code : {first & 0xFF, first >> 8, second & 0xFF, second >> 8}) {
    // Bytes count as signed, so those from 0x80 up are subtracted. This and the order of the bytes
    // decide where a pair is stored; with either changed, pairs in an existing table would be
    // looked for in the wrong bucket.
    hash = (hash << 4) + static_cast<uint32_t>(static_cast<int8_t>(code));
    const uint32_t high = hash & 0xF0000000;
    if (high) hash = (hash ^ high >> 24) & ~high;
  }
  // Worked from left to right: the codes 1 and 2 hash to 4128, which leaves 8 of 40, so their
  // bucket begins at byte 4096.
  return table_ + (hash & 0x7FFFFFFF) % kBuckets * kSlots * kSlotSize;
}

void UserPairs::Clear() {
  if (!table_) return;
  std::memset(table_, 0, kSize);
  for (int i = 0; i < kBuckets; i++) {
    uint8_t* const bucket = table_ + i * kSlots * kSlotSize;
    // Unpacking the zeros gives an empty bucket, and storing it writes the header and the end of
    // the directory. Zeros alone would not be valid.
    Bucket(bucket).Store(bucket);
  }
}

bool UserPairs::IsValid() const {
  for (int i = 0; table_ && i < kBuckets; i++) {
    const uint8_t* const bucket = table_ + i * kSlots * kSlotSize;
    // Looks at the header and one byte of the first directory slot, which Store leaves zero. The
    // entries must not begin before the directory ends.
    if (bucket[7] || !bucket[0] || !bucket[1] || bucket[1] < bucket[0]) return false;
  }
  return table_;
}

int UserPairs::BonusOf(uint16_t first, uint16_t second) const {
  if (!table_) return 0;
  Bucket bucket(BucketOf(first, second));
  const Entry* const entry = bucket.Find(first, second);
  return entry ? entry->bonus : 0;
}

void UserPairs::Update(uint16_t first, uint16_t second, int value) {
  if (!table_) return;
  uint8_t* const data = BucketOf(first, second);
  Bucket bucket(data);
  Entry* entry = bucket.Find(first, second);
  // A negative value leaves the bonus of a known pair alone, and a new pair starts with 0. Either
  // way it counts as a use, but doesn't push the clock on.
  if (!entry) entry = bucket.Insert(first, second);
  if (value >= 0) entry->bonus = static_cast<uint8_t>(std::min(value, kHighest));
  // Comes after the bonus is set, because it moves the entry to the front of its group and the
  // pointer may then show another.
  bucket.Use(entry, value >= 0);
  bucket.Store(data);
}

void UserPairs::Touch(uint16_t first, uint16_t second) {
  if (!table_) return;
  uint8_t* const data = BucketOf(first, second);
  Bucket bucket(data);
  Entry* const entry = bucket.Find(first, second);
  if (!entry) return;
  bucket.Use(entry, false);
  bucket.Store(data);
}

void UserPairs::Learn(const PairModel& model, std::u16string_view found, std::u16string_view confirmed) {
  if (!table_ || found.empty() || confirmed.empty() || found == confirmed) return;
  // What a pair of the found text costs on average. Whatever was confirmed has to become cheaper.
  int mean = 0;
  for (size_t i = 1; i < found.size(); i++) {
    mean += std::max(model.CostOf(found[i - 1], found[i]) - BonusOf(found[i - 1], found[i]), 0);
  }
  if (found.size() > 1) mean /= static_cast<int>(found.size()) - 1;

  const char16_t first = confirmed[0];
  const int cost = model.CostOf(first);
  int bonus = BonusOf(first);
  if (first != found[0]) {
    const int other = std::max(model.CostOf(found[0]) - BonusOf(found[0]), 0);
    int value = std::min(cost, bonus + 10);
    // Closes about half of the distance to the other character at a time. With a cost of 200
    // against 100, the bonus goes to 60, then by steps of 20 to 100; from there on, it grows by 10
    // up to the cost, unless kHighest stops it sooner.
    if (cost - bonus > other) {
      value = (cost - other) / 2 + 10;
      if (value <= bonus) value = bonus + 20;
    }
    bonus = std::min(value, kHighest);
    Update(first, kSingle, bonus);
  }
  if (confirmed.size() == 1 && found.size() > 1) {
    // One character was confirmed where several were found, so it has to beat their pairs as well.
    // This builds on the bonus just raised: a cost of 200, a bonus of 60 and a mean of 100 give
    // 120.
    Update(first, kSingle, bonus + 10 + (cost - bonus > mean ? (cost - mean) / 2 : 0));
  }
  for (size_t i = 1; i < confirmed.size(); i++) {
    // A pair that the found text has anywhere needs no help. The others follow the rule of the
    // first character, with the mean as what they have to beat: a cost of 300 against 100 gives a
    // new pair 110, before Update applies its cap.
    if (found.find(confirmed.substr(i - 1, 2)) != found.npos) continue;
    const int pair = model.CostOf(confirmed[i - 1], confirmed[i]), old = BonusOf(confirmed[i - 1], confirmed[i]);
    int value = std::min(pair, old + 10);
    if (pair - old > mean) {
      value = (pair - mean) / 2 + 10;
      if (value <= old) value = old + 20;
    }
    Update(confirmed[i - 1], confirmed[i], value);
  }
}

}  // namespace line_engine
