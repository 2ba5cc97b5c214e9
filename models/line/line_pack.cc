#include "line/line_pack.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <map>
#include <sstream>
#include <string_view>

#include "common/ink_file.h"

namespace models {

namespace {

class Bytes {
 public:
  template <typename T>
  void Append(T value) {
    const auto* bytes = reinterpret_cast<const std::byte*>(&value);
    data.insert(data.end(), bytes, bytes + sizeof value);
  }
  template <typename T>
  void AppendAll(const std::vector<T>& values) {
    for (T value : values) Append(value);
    Align();
  }
  void Append(const Bytes& other) { data.insert(data.end(), other.data.begin(), other.data.end()); }
  void Align() { data.resize((data.size() + 3) / 4 * 4); }

  std::vector<std::byte> data;
};

constexpr uint32_t kEndMark = 0x9BDF8ACE;

// The engine's numbers for characters: 0 for 〇, ideographs from 1 on, then signs; one each for digits, capital and
// small letters.
constexpr int kNoWord = -1;
constexpr int kWords = 20965;
constexpr int kFirstSign = 20925;
constexpr int kDigit = kWords - 3;
constexpr char16_t kSigns[] = u"、。～‘’“”《》！＃￥％＆＇（）＊＋，－．／：；＜＝＞？＠［＼］｀｛｜｝";

int NumberOf(char16_t c) {
  if (c > ' ' && c < 0x7F) c += 0xFEE0;
  if (c == u'〇') return 0;
  if (c >= 0x4E00 && c <= 0x9FBB) return c - 0x4DFF;
  if (c >= u'０' && c <= u'９') return kDigit;
  if (c >= u'Ａ' && c <= u'Ｚ') return kDigit + 1;
  if (c >= u'ａ' && c <= u'ｚ') return kDigit + 2;
  const auto* end = std::end(kSigns) - 1;
  const auto* sign = std::find(kSigns, end, c);
  return sign == end ? kNoWord : static_cast<int>(kFirstSign + (sign - kSigns));
}

// Parts that texts never have alone. Those who leave much room in their characters would be read as writing them.
constexpr std::u16string_view kParts =
    u"丨丶丿亠亻冂冖冫勹匚卄凵刂卩厶囗宀屮巛廴廾彐彡彳忄扌攴攵氵灬犭疒癶礻糸糹纟罒艹虍衤訁讠辶釒钅阝飠饣丬";

bool IsPart(int number) {
  return number > 0 && number < kFirstSign && kParts.find(static_cast<char16_t>(number + 0x4DFF)) != kParts.npos;
}

// Texts are taken for words side by side, whichever follow each other.
struct Counts {
  std::vector<double> single = std::vector<double>(kWords);
  std::vector<double> first = single;  // at the start of a word
  std::vector<double> last = single;   // and at its end
  std::map<std::pair<int, int>, double> pairs;
  double words = 0;

  void Add(const std::u16string& word, double count) {
    std::vector<int> numbers(word.size());
    std::transform(word.begin(), word.end(), numbers.begin(), NumberOf);
    if (std::any_of(numbers.begin(), numbers.end(), [](int n) { return n == kNoWord || IsPart(n); })) return;
    for (size_t i = 0; i < numbers.size(); ++i) {
      single[numbers[i]] += count;
      if (i > 0) pairs[{numbers[i - 1], numbers[i]}] += count;
    }
    first[numbers.front()] += count;
    last[numbers.back()] += count;
    words += count;
  }
};

bool ReadCounts(const std::string& path, Counts* counts) {
  std::ifstream file(path);
  std::string line;
  while (std::getline(file, line)) {
    std::istringstream fields(line);
    std::string word;
    double count = 0;
    if (fields >> word >> count) counts->Add(ToUtf16(word), count);
  }
  if (counts->words == 0) return false;
  // Any character may stand alone, were it but in a name.
  constexpr double kAlone = 0.02;
  const std::vector<double> single = counts->single;
  for (int number = 0; number < kWords; ++number) {
    for (auto* list : {&counts->single, &counts->first, &counts->last}) (*list)[number] += kAlone * single[number];
    counts->words += kAlone * single[number];
  }
  // Word lists have neither numbers, such as the years 2000 and 二〇二六, prices, times and dates, nor foreign words
  // nor signs, but texts do.
  const double words = counts->words;
  counts->Add(u"2000", words / 400);
  counts->Add(u"1", words / 400);
  for (const char16_t* number : {u"3.5", u"1,200", u"10:30", u"12-25", u"12/25", u"10.50元", u"2026年12月25日"}) {
    counts->Add(number, words / 1000);
  }
  counts->Add(u"words", words / 400);
  counts->Add(u"Words", words / 1000);
  counts->Add(u"ABC", words / 1000);
  for (char16_t digit : std::u16string(u"〇一二三四五六七八九")) {
    counts->Add({digit, u'〇'}, words / 20000);
    counts->Add({u'〇', digit}, words / 20000);
  }
  for (char16_t sign : std::u16string(u"，。")) counts->Add({sign}, words / 40);
  for (char16_t sign : std::u16string(u"、？！：；（“《．％")) counts->Add({sign}, words / 500);
  // The search rewards those that close something. Others are ones, or parts of a character.
  for (char16_t sign : std::u16string(u"）”》")) counts->Add({sign}, words / 10000);
  return true;
}

constexpr double kScale = 14;
// The cost of a pair that the model hasn't is so much of the sum of its second character's, the first one's back-off
// and a constant that makes up for the part left out.
constexpr double kBackoffPart = 181.0 / 256;
constexpr uint8_t kBackoff = 40;

uint8_t CostOf(double count, double all, double scale = kScale) {
  return static_cast<uint8_t>(count > 0 ? std::min(255.0, std::round(-scale * std::log(count / all))) : 255);
}

Bytes PairSection(const Counts& counts) {
  constexpr uint32_t kStartStep = 65000;
  std::vector<uint16_t> seconds;
  std::vector<uint16_t> starts;
  std::vector<uint8_t> costs;
  std::vector<uint8_t> singles;   // of a word's first character
  std::vector<uint8_t> backoffs;  // of a word's end behind a character
  std::vector<uint32_t> thresholds;
  auto pair = counts.pairs.begin();
  for (int word = 0; word < kWords; ++word) {
    const auto start = static_cast<uint32_t>(seconds.size());
    while (thresholds.size() <= start / kStartStep) thresholds.push_back(word);
    starts.push_back(static_cast<uint16_t>(start % kStartStep));
    singles.push_back(CostOf(counts.first[word], counts.words));
    backoffs.push_back(counts.single[word] > 0 ? CostOf(counts.last[word], counts.single[word], kScale / kBackoffPart)
                       : IsPart(word)          ? 255
                                               : 0);
    for (; pair != counts.pairs.end() && pair->first.first == word; ++pair) {
      seconds.push_back(static_cast<uint16_t>(pair->first.second));
      const double apart = counts.last[word] * counts.first[pair->first.second] / counts.words;
      costs.push_back(CostOf(pair->second + apart, counts.single[word]));
    }
  }
  constexpr uint8_t kBias = 64;
  Bytes section;
  section.Append<uint16_t>(2);
  section.Append<uint16_t>(0);
  section.Append<uint16_t>(kWords - 1);
  section.Append(static_cast<uint16_t>(thresholds.size()));
  section.Append(static_cast<uint32_t>(seconds.size()));
  section.data.resize(36);
  section.Append(kBackoff);
  section.Append(kBias);
  section.data.resize(104);
  section.AppendAll(seconds);
  section.AppendAll(costs);
  section.AppendAll(backoffs);
  section.AppendAll(starts);
  section.AppendAll(thresholds);
  section.AppendAll(singles);
  section.Append(kEndMark);
  return section;
}

// Parts of a character stand closer to each other than characters do: runs with little room beside them are
// implausible.
Bytes GeometrySection() {
  constexpr size_t kHeader = 16;
  constexpr size_t kClassifier = 84;
  constexpr size_t kMostStumps = 20;
  struct Stump {
    uint8_t feature, threshold;
    int16_t weight;
  };
  Bytes section;
  section.Append<uint32_t>(4);
  section.Append<uint16_t>(1);
  section.data.resize(kHeader + (4 + 3) * kClassifier);
  const auto set = [&](size_t classifier, const std::vector<Stump>& stumps) {
    std::byte* data = &section.data[kHeader + classifier * kClassifier];
    data[0] = static_cast<std::byte>(stumps.size());
    data += sizeof(uint32_t);
    for (size_t i = 0; i < stumps.size(); ++i) {
      data[i] = static_cast<std::byte>(stumps[i].feature);
      data[kMostStumps + i] = static_cast<std::byte>(stumps[i].threshold);
      std::memcpy(data + 2 * kMostStumps + 2 * i, &stumps[i].weight, sizeof stumps[i].weight);
    }
  };
  constexpr uint8_t kRoomOnTheLeft = 3;
  constexpr uint8_t kRoomOnTheRight = 4;
  // The first one passes on what that for the run's length says.
  set(0, {{0, 127, 16500}});
  for (size_t length = 1; length <= 3; ++length) {
    set(length, {{kRoomOnTheLeft, 55, -16000}, {kRoomOnTheRight, 55, -16000}});
  }
  return section;
}

Bytes WeightSection() {
  Bytes section;
  // Language, recognition, segmentation, geometry; then what words of dictionaries are worth. More for
  // language would read common words a little better, and names and other rare texts worse.
  for (int32_t weight : {48, 2, 64, 0, 0, 0, 0, 0, 0, 0}) section.Append(weight);
  return section;
}

Bytes EmptyWordList() {
  constexpr uint32_t kTables = 5 * 256;
  Bytes list;
  list.Append<uint32_t>(0x01000001);
  list.Append<uint32_t>(4096 << 16);
  list.Append<uint32_t>(4 * kTables);
  list.Append<uint32_t>(20 + 4 * kTables);
  list.Append<uint32_t>(0);
  list.AppendAll(std::vector<uint32_t>(kTables, 4 * kTables));
  return list;
}

Bytes Pack(const Counts& counts) {
  Bytes pack;
  pack.Append<uint32_t>(0x00727064);
  pack.Append<uint32_t>(0);
  pack.Append<uint16_t>(5);
  pack.Append<uint16_t>(1);  // the language that characters are read in
  pack.Append<uint32_t>(0);
  const auto add = [&](uint32_t tag, const Bytes& section) {
    pack.Append(tag);
    pack.Append(static_cast<uint32_t>(section.data.size()));
    pack.Append(section);
  };
  add(0x736C6D, PairSection(counts));
  add(0x67736D, GeometrySection());
  add(0x667064, WeightSection());
  add(0x65736D, EmptyWordList());
  add(0x656574, EmptyWordList());
  add(0x656E74, {});
  pack.Append(kEndMark);
  return pack;
}

}  // namespace

std::vector<std::byte> AddLinePack(std::vector<std::byte> dictionary, const std::string& word_counts) {
  Counts counts;
  if (!ReadCounts(word_counts, &counts)) {
    std::fprintf(stderr, "%s: no words with their counts\n", word_counts.c_str());
    return {};
  }
  Bytes all{std::move(dictionary)};
  constexpr size_t kEntry = 12;
  size_t entry = 0;
  const auto name = [&](const char* text, uint32_t offset) {
    std::memcpy(&all.data[entry], text, std::strlen(text));
    std::memcpy(&all.data[entry + 8], &offset, sizeof offset);
    entry += kEntry;
  };
  uint32_t characters = 0;
  std::memcpy(&characters, &all.data[8], sizeof characters);
  all.Align();
  const auto words = static_cast<uint32_t>(all.data.size());
  all.Append(EmptyWordList());
  const auto pack = static_cast<uint32_t>(all.data.size());
  all.Append(Pack(counts));
  name("CHS", characters);
  name("TC_CHS", characters);
  name("SLM", pack);
  name("TC_SLM", pack);
  for (const char* list : {"WORD", "ENG", "PRE_SYS"}) name(list, words);
  return std::move(all.data);
}

}  // namespace models
