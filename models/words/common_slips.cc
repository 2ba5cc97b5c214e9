// Prints the autocorrector's list of a language: common_slips LANGUAGE COUNT COMMON_WORDS WORD_LIST...
//
// Each pair is a common word and a slip of the pen that makes no word of any list: accents left out, one of two double
// letters missing, or neighbouring letters swapped. Words that come first in COMMON_WORDS are served first, all of them
// once before any gets a second slip. The lists are in Latin-1. LANGUAGE is the cursive engine's number.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

namespace {

bool IsSmall(char c) { return (c >= 'a' && c <= 'z') || (c >= '\xDF' && c <= '\xFF' && c != '\xF7'); }

// Names and German nouns are words in small letters, too.
std::string Small(std::string word) {
  for (char& c : word) {
    if ((c >= 'A' && c <= 'Z') || (c >= '\xC0' && c <= '\xDE' && c != '\xD7')) c = static_cast<char>(c + 32);
  }
  return word;
}

std::vector<std::string> ReadWords(const char* path) {
  std::vector<std::string> words;
  std::ifstream file(path);
  for (std::string word; file >> word;) words.push_back(word);
  return words;
}

// The likeliest first. Some may be the word itself.
std::vector<std::string> Slips(const std::string& word) {
  constexpr std::string_view kPlain = "?aaaaaa?ceeeeiiii?nooooo?ouuuuy?y";  // of the letters from 0xDF on
  std::vector<std::string> slips = {word};
  for (char& c : slips[0]) {
    if (c >= '\xDF' && c <= '\xFF' && kPlain[c - '\xDF'] != '?') c = kPlain[c - '\xDF'];
  }
  if (const size_t twice = std::adjacent_find(word.begin(), word.end()) - word.begin(); twice < word.size()) {
    slips.push_back(std::string(word).erase(twice, 1));
  }
  for (size_t i = word.size() - 1; i > 1; --i) {
    slips.push_back(word);
    std::swap(slips.back()[i], slips.back()[i - 1]);
  }
  return slips;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 4) {
    std::fprintf(stderr, "usage: common_slips LANGUAGE COUNT COMMON_WORDS WORD_LIST...\n");
    return 2;
  }
  const size_t count = std::strtoul(argv[2], nullptr, 10);
  const std::vector<std::string> common = ReadWords(argv[3]);
  std::unordered_set<std::string> all;
  for (const std::string& word : common) all.insert(Small(word));
  for (int i = 4; i < argc; ++i) {
    for (const std::string& word : ReadWords(argv[i])) all.insert(Small(word));
  }

  std::vector<std::pair<std::string, std::vector<std::string>>> words;
  std::map<std::string, std::set<std::string>> meanings;  // of a slip
  for (const std::string& word : common) {
    const std::string small = Small(word);
    if (word.size() < 3 || !std::all_of(small.begin(), small.end(), IsSmall)) continue;
    std::vector<std::string> slips = Slips(small);
    std::erase_if(slips, [&](const std::string& slip) { return slip.size() < 3 || all.contains(slip); });
    for (const std::string& slip : slips) meanings[slip].insert(word);
    words.emplace_back(word, std::move(slips));
  }

  std::map<std::string, std::string> pairs;
  bool more = true;
  for (size_t round = 0; more && pairs.size() < count; ++round) {
    more = false;
    for (const auto& [word, slips] : words) {
      if (round >= slips.size() || pairs.size() == count) continue;
      more = true;
      if (meanings[slips[round]].size() == 1) pairs.emplace(slips[round], word);
    }
  }
  if (pairs.size() < count) {
    std::fprintf(stderr, "only %zu pairs\n", pairs.size());
    return 1;
  }

  std::printf("{%s,\n", argv[1]);
  for (const auto& [slip, word] : pairs) {
    std::printf(" \"");
    for (const char c : slip + "," + word) std::printf(c & 0x80 ? "\\%o" : "%c", c & 0xFF);
    std::printf("\\n\"\n");
  }
  std::printf("},\n");
}
