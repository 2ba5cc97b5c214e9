// Prints the autocorrector's list of a language: common_slips COUNT COMMON_WORDS WORD_LIST...
//
// Each pair is a common word and a slip of the pen that makes no word of any list: one of two double letters missing,
// or the last two letters swapped. The lists have a word a line, in Latin-1.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <map>
#include <string>
#include <unordered_set>
#include <vector>

namespace {

constexpr char kHeader[] = R"(// Printed by scripts/common-slips.
//
// The words are from SCOWL, Copyright 2000-2011 by Kevin Atkinson. Permission to use, copy, modify, distribute and sell
// these word lists, the associated scripts, the output created from the scripts, and its documentation for any purpose
// is hereby granted without fee, provided that the above copyright notice appears in all copies and that both that
// copyright notice and this permission notice appear in supporting documentation. Kevin Atkinson makes no
// representations about the suitability of this array for any purpose. It is provided "as is" without express or
// implied warranty.
)";

std::vector<std::string> ReadWords(const char* path) {
  std::vector<std::string> words;
  std::ifstream file(path);
  for (std::string line; std::getline(file, line);) words.push_back(line);
  return words;
}

std::string Slip(std::string word) {
  const auto twice = std::adjacent_find(word.begin(), word.end());
  if (twice != word.end()) {
    word.erase(twice);
  } else {
    std::swap(word[word.size() - 1], word[word.size() - 2]);
  }
  return word;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 3) {
    std::fprintf(stderr, "usage: common_slips COUNT COMMON_WORDS WORD_LIST...\n");
    return 2;
  }
  std::unordered_set<std::string> all;
  for (int i = 2; i < argc; ++i) {
    for (std::string word : ReadWords(argv[i])) {
      for (char& c : word) c = c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;  // names are words, too
      all.insert(word);
    }
  }

  std::map<std::string, std::vector<std::string>> slips;  // and the words that they may stand for
  for (const std::string& word : ReadWords(argv[2])) {
    const bool plain = std::all_of(word.begin(), word.end(), [](char c) { return c >= 'a' && c <= 'z'; });
    if (word.size() < 3 || !plain) continue;
    const std::string slip = Slip(word);
    if (slip.size() > 2 && !all.contains(slip)) slips[slip].push_back(word);
  }
  std::erase_if(slips, [](const auto& slip) { return slip.second.size() > 1; });

  const size_t count = std::strtoul(argv[1], nullptr, 10);
  if (slips.size() < count) {
    std::fprintf(stderr, "only %zu pairs\n", slips.size());
    return 1;
  }
  // The shortest words are the commonest.
  std::vector<std::pair<std::string, std::string>> pairs;
  for (const auto& [slip, words] : slips) pairs.emplace_back(slip, words[0]);
  std::stable_sort(pairs.begin(), pairs.end(),
                   [](const auto& a, const auto& b) { return a.second.size() < b.second.size(); });
  pairs.resize(count);
  std::sort(pairs.begin(), pairs.end());
  std::printf("%s", kHeader);
  for (const auto& [slip, word] : pairs) std::printf("\"%s,%s\\n\"\n", slip.c_str(), word.c_str());
}
