/*
 * Reorders the readings of one word so that the best comes first. Correct mends capitals, then
 * asks the word list, the learner and the dictionaries in turn, as far as flags and mode allow.
 * The winner takes the front place with the weight of the reading it displaces; without a winner
 * the order stays.
 */
#include "recognizer/corrections.h"

#include <scrb/hwr.h>

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "lowlevel/base.h"

namespace recognizer {

using dictionary::Learner;
using dictionary::WordList;

namespace {

// The std::equal with four iterators finds texts of different length unequal instead of reading
// past the shorter one. The masks keep characters above 0x7F from turning negative where char is
// signed.
bool EqualInAnyCase(const std::string& a, const std::string& b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [](char x, char y) { return lowlevel::ToLower(x & 0xFF) == lowlevel::ToLower(y & 0xFF); });
}

// Always written with a capital; the last one for its frequency.
constexpr const char* kNames[] = {"Monday",    "Tuesday",  "Wednesday", "Thursday", "Friday",   "Saturday", "Sunday",
                                  "January",   "February", "March",     "April",    "June",     "July",     "August",
                                  "September", "October",  "November",  "December", "Christmas"};

// A word that no dictionary has gets capitals everywhere, at its beginning or nowhere.
std::string RepairCase(std::string word, bool english) {
  const auto upper = [&](size_t i) { return lowlevel::IsUpper(word[i] & 0xFF); };
  // Reads word[0], so the caller keeps empty texts out. "hOUSE" becomes "house" and "HOuse"
  // becomes "House", but "HOUSE", which has no small letter, and "McAdam", whose second letter is
  // small, stay.
  if (lowlevel::IsLower(word[0] & 0xFF)) {
    lowlevel::StrLwr(word.data());
  } else if (word.size() > 2 && upper(0) && upper(1) &&
             std::any_of(word.begin(), word.end(), [](char c) { return lowlevel::IsLower(c & 0xFF); })) {
    lowlevel::StrLwr(word.data() + 1);
  }
  for (const char* name : kNames) {
    if (english && EqualInAnyCase(word, name)) return name;
  }
  return word;
}

void RepairCases(const Dicts& dicts, bool english, std::vector<Word::Reading>* readings) {
  std::vector<Word::Reading> repaired;
  // A spelling that a dictionary knows is left alone. Mending can make two readings equal; then
  // the earlier one keeps its place and weight and the later one is dropped.
  for (Word::Reading& r : *readings) {
    if (!r.text.empty() && !dicts.Know(r.text)) r.text = RepairCase(std::move(r.text), english);
    const bool known =
        std::any_of(repaired.begin(), repaired.end(), [&](const Word::Reading& other) { return other.text == r.text; });
    if (!known) repaired.push_back(std::move(r));
  }
  *readings = std::move(repaired);
}

// Of readings whose first is in no dictionary, the best that is; -1 for none.
int FirstKnown(const Dicts& dicts, const std::vector<Word::Reading>& readings) {
  const auto known =
      std::find_if(readings.begin(), readings.end(), [&](const Word::Reading& r) { return dicts.Know(r.text); });
  return known == readings.begin() || known == readings.end() ? -1 : static_cast<int>(known - readings.begin());
}

// A capital at the beginning stays when the word behind it changes.
std::string WithCapitalOf(const std::string& first, std::string text) {
  if (lowlevel::IsUpper(first[0] & 0xFF)) text[0] = static_cast<char>(lowlevel::ToUpper(text[0] & 0xFF));
  return text;
}

}  // namespace

void Correct(const Corrections& corrections, const Dicts& dicts, int32_t language, int32_t mode, Word* word) {
  const uint32_t flags = dicts.flags;
  auto& readings = word->readings;
  if (readings.empty() || readings[0].text.empty()) return;
  if (mode == HWR_INTERNET) {
    for (Word::Reading& r : readings) lowlevel::StrLwr(r.text.data());
  } else if (mode != HWR_CAPITALS && flags & HWR_USE_WORD_LIST) {
    RepairCases(dicts, language == HWR_ENGLISH, &readings);
  }
  const Word::Reading first = readings[0];

  std::string better;
  bool sure = false;
  if (flags & HWR_USE_WORD_LIST && corrections.list) {
    better = corrections.list->Correct(first.text);
    // Find's result is used at once, so it has to wait until the list has given an answer. A pair
    // without kSure needs a second witness: "tne" to "the" counts when another reading says "the"
    // in any case.
    sure = !better.empty() && (corrections.list->Find(first.text)->flags & WordList::kSure ||
                               std::any_of(readings.begin() + 1, readings.end(),
                                           [&](const Word::Reading& r) { return EqualInAnyCase(r.text, better); }));
  }
  // An unsure answer of the list ends here: better is overwritten below or forgotten at the
  // return.
  if (!sure) {
    int index = -1;
    if (flags & HWR_USE_LEARNER && corrections.learner && first.text.size() > 1) {
      std::vector<Learner::Reading> all;
      for (const Word::Reading& r : readings) all.push_back({r.text, static_cast<uint16_t>(r.weight)});
      if (dicts.Know(first.text)) all[0].weight |= Learner::kKnown;
      index = corrections.learner->Better(all);
      if (index >= 0) better = WithCapitalOf(first.text, readings[index].text);
    }
    if (index < 0 && flags & HWR_ONLY_DICT && mode == HWR_TEXT) {
      index = FirstKnown(dicts, readings);
      if (index >= 0) better = readings[index].text;
    }
    if (index < 0) return;
    // Erased by its place, since WithCapitalOf may have changed the spelling: behind a first "Tne"
    // the reading "the" moves up as "The", and comparing texts would leave "the" in the list.
    readings.erase(readings.begin() + index);
  }
  if (mode == HWR_INTERNET) lowlevel::StrLwr(better.data());
  std::erase_if(readings, [&](const Word::Reading& r) { return r.text == better; });
  readings.insert(readings.begin(), {better, first.weight});
}

}  // namespace recognizer
