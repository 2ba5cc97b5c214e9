// Chooses the pair rules that templates of Latin, or of kana and Bopomofo, switch on, by counting:
//
//   enable_bits TEMPLATE_FOLDER INK_FILE... > models/umber/enable_bits.inc
//   enable_bits --kana TEMPLATE_FOLDER INK_FILE... > models/umber/kana_bits.inc
//   enable_bits --unseen [--kana] TEMPLATE_FOLDER INK_FILE...
//
// The templates are made of the ink of a folder, as for model files. The characters of the ink files, each bent in
// several ways, are read with them, and again with each set of rules; so is each half of the folder's own characters,
// with templates of the other half, and all of them with all templates: who writes in a rare order finds just one like
// it, and the other half lacks that. A row of the table: character, strokes, bits.
//
// With --unseen each writer's characters are read with the rules that the others chose. It prints what the rules
// repaired and broke.

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <functional>
#include <map>
#include <set>
#include <string>

#include "bpmf/kanapairs.h"
#include "common/bend.h"
#include "common/calls.h"
#include "common/candidates.h"
#include "common/charclass.h"
#include "common/efeature.h"
#include "common/ink_file.h"
#include "common/matching.h"
#include "common/modes.h"
#include "common/state.h"
#include "common/templateblock.h"
#include "pairs/character.h"
#include "umber/template_writer.h"

namespace {

using models::InkSample;

constexpr unsigned kBends = 12;
constexpr int kMasks = 0x40;  // the last bit is for lines that mix scripts

// Templates with pair rules of their own, and the requests in which they are found.
struct Script {
  umber::tagTemplate id;
  std::vector<uint32_t> modes;
  void (*apply_rules)(const umber::Character&, umber::tagKAVRESULT&);
};
const Script kLatin = {umber::kLatinTemplate,
                       {umber::kLetterModes, umber::kDigitMode, umber::kLetterDigitModes, umber::kAlnumModes},
                       [](const auto& c, auto& result) { umber::PairWiseRecognizer(c, result); }};
const Script kKana = {
    umber::kKanaTemplate, {umber::kHiraganaMode, umber::kKatakanaMode, umber::kKanaModes}, umber::BasicKanaPairwise};
const Script kBopomofo = {umber::kBopomofoTemplate, {umber::kBopomofoMode}, [](const auto& c, auto& result) {
                            umber::BPMFPairWiseRecognition(result, umber::engine._cvtData, umber::engine._pFet, c.rc);
                          }};
const Script* script = &kLatin;

// The templates that a rule belongs to.
struct Kind {
  char16_t character;
  int strokes;
  auto operator<=>(const Kind&) const = default;
};

// Whether the character was read: without rules, and with each set of them.
struct Reading {
  std::string writer;
  bool is_known;  // its own drawing is among the templates
  bool plain;
  std::vector<bool> right;
};
using Readings = std::map<Kind, std::vector<Reading>>;

std::vector<std::byte> block;
std::span<const std::byte> GetBlock(umber::tagTemplate id) {
  return id == script->id ? std::span<const std::byte>(block) : std::span<const std::byte>();
}

// Small and capital letters of one shape are told apart by their size, later.
bool IsSame(char16_t a, char16_t b) { return umber::ToLower(a) == umber::ToLower(b); }

void Read(const InkSample& sample, const std::vector<models::InkStroke>& strokes, uint32_t mode, bool is_known,
          Readings* readings) {
  static umber::tagKAVINKC ink;
  if (!models::ToCharacter(script->id, strokes, ink)) return;
  umber::tagKAVRC rc{};
  rc.nCandidate = umber::kMaxCandidates;
  rc.nRecogMode = mode;
  if (!umber::IsSameMode(rc, sample.text[0]) || !umber::Ink2engData(rc, ink, umber::engine._cvtData)) return;
  umber::GetFeature(umber::engine._cvtData, umber::engine._pFet);
  const int count = umber::engine._cvtData.ucStrokes;
  umber::tagKAVRESULT matched;
  if (!umber::newTestLetter(rc, script->id, umber::engine._pFet, count, matched) || matched.nCand == 0) {
    return;
  }
  Reading reading{sample.writer, is_known, IsSame(matched.udCandList[0].unCode, sample.text[0]), {}};
  for (int bits = 0; bits < kMasks; ++bits) {
    umber::tagKAVRESULT result = matched;
    result.udCandList[0].unModelInfo = static_cast<uint16_t>(bits);
    script->apply_rules(umber::Character(rc, ink, umber::engine._pFet), result);
    reading.right.push_back(IsSame(result.udCandList[0].unCode, sample.text[0]));
  }
  (*readings)[{matched.udCandList[0].unCode, count}].push_back(std::move(reading));
}

// What each rule alone makes of a character that was taken for another one. Writers of kana and Bopomofo make few
// mistakes here, so this is how their rules show what they can do.
struct Decisions {
  struct Counts {
    int all = 0;
    int right[6] = {};  // by bit
  };
  std::map<Kind, std::map<char16_t, Counts>> by_truth;

  void Add(char16_t truth, const std::vector<models::InkStroke>& strokes, const std::set<char16_t>& characters) {
    static umber::tagKAVINKC ink;
    if (!models::ToCharacter(script->id, strokes, ink) || !umber::Ink2engData({}, ink, umber::engine._cvtData)) return;
    umber::GetFeature(umber::engine._cvtData, umber::engine._pFet);
    const int count = umber::engine._cvtData.ucStrokes;
    umber::tagKAVRC rc{};
    rc.nCandidate = umber::kMaxCandidates;
    rc.nRecogMode = script->modes.back();
    for (const char16_t taken_for : characters) {
      Counts& counts = by_truth[{taken_for, count}][truth];
      ++counts.all;
      for (int bit = 0; bit < 6; ++bit) {
        umber::tagKAVRESULT result;
        result.Clear();
        result.nCand = 1;
        result.udCandList[0] = {taken_for, static_cast<uint16_t>(1 << bit), 100, {}};
        script->apply_rules(umber::Character(rc, ink, umber::engine._pFet), result);
        counts.right[bit] += result.udCandList[0].unCode == truth;
      }
    }
  }

  // The rules that often take a character for another one.
  int HarmfulBits(const Kind& kind) const {
    const auto found = by_truth.find(kind);
    if (found == by_truth.end()) return 0;
    const auto own = found->second.find(kind.character);
    int bits = 0;
    for (int bit = 0; own != found->second.end() && bit < 6; ++bit) {
      if (10 * own->second.right[bit] < 8 * own->second.all) bits |= 1 << bit;
    }
    return bits;
  }

  // The rules that never harm the character itself and nearly always find the one that it looks like.
  int SafeBits(const Kind& kind) const {
    const auto found = by_truth.find(kind);
    if (found == by_truth.end()) return 0;
    const auto own = found->second.find(kind.character);
    if (own == found->second.end()) return 0;
    int bits = 0;
    for (int bit = 0; bit < 6; ++bit) {
      bool is_useful = false;
      bool is_safe = own->second.right[bit] == own->second.all;
      for (const auto& [truth, counts] : found->second) {
        if (truth == kind.character || counts.right[bit] == 0) continue;
        is_useful = true;
        is_safe = is_safe && 10 * counts.right[bit] >= 9 * counts.all;
      }
      if (is_useful && is_safe) bits |= 1 << bit;
    }
    return bits;
  }
} decisions;

struct Score {
  int repaired = 0;
  int broken = 0;
  int writers = 0;  // who gain, less those who lose
  int gain() const { return repaired - broken; }
  bool IsEmpty() const { return repaired + broken == 0; }
  void Add(bool before, bool after) {
    repaired += after && !before;
    broken += before && !after;
  }
  void Add(const Score& other) {
    repaired += other.repaired;
    broken += other.broken;
  }
};

using Writers = std::vector<std::string>;
bool Has(const Writers& writers, const std::string& writer) {
  return std::find(writers.begin(), writers.end(), writer) != writers.end();
}

// What the rules of a set do for the characters of all other writers.
Score Count(const std::vector<Reading>& readings, int bits, const Writers& without) {
  Score score;
  std::map<std::string, int> gains;
  for (const Reading& reading : readings) {
    if (Has(without, reading.writer)) continue;
    score.Add(reading.right[0], reading.right[bits]);
    gains[reading.writer] += reading.right[bits] - reading.right[0];
  }
  for (const auto& [writer, gain] : gains) score.writers += (gain > 0) - (gain < 0);
  return score;
}

// Templates get right what they know. A set that breaks much of that does harm, whatever else it repairs.
bool IsHarmful(const std::vector<Reading>& readings, int bits) {
  int known = 0;
  int broken = 0;
  for (const Reading& reading : readings) {
    if (!reading.is_known) continue;
    ++known;
    broken += reading.right[0] && !reading.right[bits];
  }
  return 50 * broken > known;
}

// The least set that repairs most beyond what it breaks, and for so many more writers.
int FindBest(const std::vector<Reading>& readings, const Writers& without, int writers) {
  int best = 0;
  int most = 0;
  for (int bits = 1; bits < kMasks; ++bits) {
    const Score score = Count(readings, bits, without);
    const bool is_clear = score.repaired >= 3 * score.broken;
    if (is_clear && score.gain() > most && score.writers >= writers && !IsHarmful(readings, bits)) {
      best = bits;
      most = score.gain();
    }
  }
  return best;
}

// That set if such sets also help writers who had no part in the choice; otherwise none.
int Choose(const std::vector<Reading>& readings, const Writers& without) {
  const int best = FindBest(readings, without, 2);
  if (best == 0) return 0;
  std::map<std::string, int> sets;
  int gain = 0;
  for (const Reading& reading : readings) {
    if (Has(without, reading.writer)) continue;
    const auto [set, is_new] = sets.try_emplace(reading.writer);
    if (is_new) {
      Writers others = without;
      others.push_back(reading.writer);
      set->second = FindBest(readings, others, 1);
    }
    gain += reading.right[set->second] - reading.right[0];
  }
  return gain > 0 ? best : 0;
}

void PrintTable(const Readings& readings) {
  std::puts("// Written by models/enablebits from the drawings of ink/ and people's ink:");
  std::puts(script == &kLatin
                ? "// UNIPEN train_r01_v07, CC BY 4.0, The International Unipen Foundation, doi 10.5281/zenodo.1195803."
                : "// Omniglot, MIT License, Brenden Lake, github.com/brendenlake/omniglot.");
  std::set<Kind> kinds;
  for (const auto& [kind, own] : readings) kinds.insert(kind);
  for (const auto& [kind, own] : decisions.by_truth) kinds.insert(kind);
  for (const Kind& kind : kinds) {
    static const std::vector<Reading> kNoReadings;
    const auto found = readings.find(kind);
    const std::vector<Reading>& own = found == readings.end() ? kNoReadings : found->second;
    int bits = Choose(own, {}) & ~decisions.HarmfulBits(kind);
    for (int bit = 1; bit < kMasks; bit <<= 1) {
      if ((decisions.SafeBits(kind) & bit) != 0 && Count(own, bits | bit, {}).gain() >= Count(own, bits, {}).gain()) {
        bits |= bit;
      }
    }
    if (bits == 0) continue;
    const Score score = Count(own, bits, {});
    std::printf("{%#x, %d, %#x},  // %s: repaired %d, broke %d\n", kind.character, kind.strokes, bits,
                models::ToUtf8({kind.character}).c_str(), score.repaired, score.broken);
  }
}

// By the letter that was read first: repaired and broken characters, by rules that always run and by chosen ones.
void PrintUnseen(const Readings& readings) {
  size_t count = 0;
  int plain = 0;
  Score always;
  Score chosen;
  for (const auto& [kind, own] : readings) {
    std::map<std::string, int> bits;
    for (const Reading& reading : own) bits[reading.writer] = 0;
    for (auto& [writer, set] : bits) set = Choose(own, {writer});
    Score by_always;
    Score by_chosen;
    for (const Reading& reading : own) {
      plain += reading.plain;
      by_always.Add(reading.plain, reading.right[0]);
      by_chosen.Add(reading.right[0], reading.right[bits[reading.writer]]);
    }
    count += own.size();
    always.Add(by_always);
    chosen.Add(by_chosen);
    if (by_always.IsEmpty() && by_chosen.IsEmpty()) continue;
    std::printf("%s %d: always +%d -%d, chosen +%d -%d\n", models::ToUtf8({kind.character}).c_str(), kind.strokes,
                by_always.repaired, by_always.broken, by_chosen.repaired, by_chosen.broken);
  }
  std::printf("of %zu characters %d were right without rules; always +%d -%d, chosen +%d -%d\n", count, plain,
              always.repaired, always.broken, chosen.repaired, chosen.broken);
}

// Appends what the templates can hold. Writers of several files get different names.
bool ReadScript(const std::string& path, const std::string& prefix, std::vector<InkSample>* samples) {
  const size_t before = samples->size();
  if (!models::ReadInk(path, samples)) return false;
  std::erase_if(*samples, [](const InkSample& sample) {
    return sample.text.size() != 1 || !models::IsInBlock(script->id, sample.text[0]);
  });
  for (size_t i = before; i < samples->size(); ++i) (*samples)[i].writer.insert(0, prefix);
  return true;
}

void ReadAll(const std::vector<InkSample>& templates, const std::vector<InkSample>& samples, Readings* readings) {
  const bool is_known = &templates == &samples;
  block = models::WriteTemplates(script->id, templates, true);
  umber::SetTemplateSource(GetBlock);
  for (const InkSample& sample : samples) {
    for (const uint32_t mode : script->modes) {
      for (unsigned bend = 0; bend < kBends; ++bend)
        Read(sample, models::Bend(sample.strokes, bend), mode, is_known, readings);
    }
  }
}

// Each half with the templates of the other one.
void ReadHalves(std::vector<InkSample> samples, Readings* readings) {
  const auto middle = std::stable_partition(samples.begin(), samples.end(),
                                            [](const InkSample& sample) { return sample.writer.back() % 2 != 0; });
  const std::vector<InkSample> odd(samples.begin(), middle);
  const std::vector<InkSample> even(middle, samples.end());
  ReadAll(odd, even, readings);
  ReadAll(even, odd, readings);
}

void ReadDecisions(const std::vector<InkSample>& drawn, const std::vector<InkSample>& written) {
  std::set<char16_t> characters;
  for (const InkSample& sample : drawn) characters.insert(sample.text[0]);
  for (const auto* samples : {&drawn, &written}) {
    for (const InkSample& sample : *samples) {
      for (unsigned bend = 0; bend < kBends; ++bend) {
        decisions.Add(sample.text[0], models::Bend(sample.strokes, bend), characters);
      }
    }
  }
}

// False when there is nothing to read.
bool MeasureScript(int argc, char** argv, Readings* readings) {
  std::vector<InkSample> drawn;
  if (!ReadScript(argv[1], "", &drawn)) return false;
  std::vector<InkSample> written;
  for (int i = 2; i < argc; ++i) {
    if (!ReadScript(argv[i], argv[i], &written)) return false;
  }
  ReadAll(drawn, written, readings);
  ReadHalves(drawn, readings);
  ReadAll(drawn, drawn, readings);
  if (script != &kLatin) ReadDecisions(drawn, written);
  // Of these few drawings were made.
  if (script == &kKana) ReadHalves(written, readings);
  return true;
}

bool TakeFlag(const char* flag, int* argc, char*** argv) {
  if (*argc < 2 || std::strcmp((*argv)[1], flag) != 0) return false;
  --*argc;
  ++*argv;
  return true;
}

}  // namespace

int main(int argc, char** argv) {
  const bool unseen = TakeFlag("--unseen", &argc, &argv);
  const bool kana = TakeFlag("--kana", &argc, &argv);
  if (argc < 3) {
    std::fprintf(stderr, "usage: enable_bits [--unseen] [--kana] TEMPLATE_FOLDER INK_FILE...\n");
    return 2;
  }
  Readings readings;
  for (const Script* s : kana ? std::vector{&kKana, &kBopomofo} : std::vector{&kLatin}) {
    script = s;
    if (!MeasureScript(argc, argv, &readings)) return 1;
  }
  unseen ? PrintUnseen(readings) : PrintTable(readings);
  umber::SetTemplateSource(nullptr);
  return 0;
}
