#pragma once

#include <cstddef>
#include <span>

#include "line_engine/character.h"

namespace line_engine {

// Characters as chains of strokes: a recogniser for whoever brings a dictionary of hidden Markov models. It judges
// candidates that another recogniser found, and tells where a character's parts (radicals) lie in the ink.
//
// Scores are distances from 0 to 65,534; kUnscored is the worst.

inline constexpr uint32_t kUnscored = 0xFFFF;

// A view of a dictionary image; docs/formats/stroke-models.md has the layout. Its records are checked as they are read:
// a damaged one is as good as none.
class StrokeModels {
 public:
  // One state of a chain: what each observation costs in it, and what staying and leaving do.
  struct State {
    const uint8_t* costs;
    uint16_t size;
    uint8_t stay;
    uint8_t leave;

    int CostOf(uint8_t observation) const { return observation < size ? costs[observation] : 255; }
  };
  struct Radical {
    uint16_t begin_stroke;
    uint16_t end_stroke;
    int states;
    const uint8_t* transitions;
    const uint8_t* places;  // tables of the states' places; null for a radical that has none
    const uint8_t* costs;
  };
  // One way to write a class.
  struct Variant {
    Column<uint16_t> radicals;
    const uint8_t* links;          // between radicals; null when the dictionary has none
    const uint8_t* section_links;  // those of the section matcher
  };
  // A radical of the section matcher: several chains, of which any may fit.
  struct SectionRadical {
    int types;
    const uint8_t* state_counts;
    const uint8_t* states;  // kSectionState bytes each, those of the first type first
  };

  static constexpr int kSectionState = 40;
  static constexpr int kMaxVariants = 255;

  // Features of a frame, as bits.
  enum Feature { kDirection = 1, kStep = 2, kTurn = 4, kWindow = 8, kHeight = 16, kReserved = 32 };
  static constexpr uint32_t kRawFeatures = 0x800;

  StrokeModels() = default;
  [[nodiscard]] static bool Open(const void* image, size_t size, StrokeModels* models);
  explicit operator bool() const { return m_image != nullptr; }

  template <typename T>
  T Header(int offset) const {
    return kavrin::LoadLittleEndian<T>(m_image + offset);
  }
  const uint8_t* HeaderBytes(int offset) const { return m_image + offset; }
  bool HasLinkStates() const { return Header<uint32_t>(528) != 0; }
  bool HasPlaces() const { return m_image[1932] != 0; }
  bool HasSections() const { return m_image[1933] != 0; }
  int RadicalCount() const;

  // Bytes of a section, null when they aren't all there.
  const uint8_t* Section(int section, uint64_t offset, uint64_t size) const;

  // The variants of a class; 0 when it isn't there.
  int FindVariants(uint32_t code, std::span<Variant, kMaxVariants> variants) const;
  bool GetRadical(int id, Radical* radical) const;
  bool GetSectionRadical(int id, SectionRadical* radical) const;
  State GetState(const Radical& radical, int state) const;
  // The state between two radicals.
  bool GetLinkState(uint8_t link, State* state) const;

  // States of a variant, those between radicals included; 0 when a radical is missing.
  int CountStates(const Variant& variant) const;

 private:
  const uint8_t* m_image = nullptr;
  size_t m_size = 0;
  int m_symbols = 0;       // observations that a state knows
  int m_link_symbols = 0;  // and one between radicals
};

struct RadicalRange {
  int first;  // entries of the ink
  int last;
};

struct CharacterSegments {
  static constexpr int kMax = 12;
  int count = 0;
  RadicalRange ranges[kMax];
  uint32_t score = kUnscored;
  uint32_t place_score = kUnscored;  // how well the strokes lie where the radicals have them
};

// In a list of candidates: a place that isn't scored.
inline constexpr uint32_t kNoCode = 0xFFFFFFFF;

// Scores the candidates for the ink; a place with kNoCode gets its score from its neighbours. False when nothing could
// be scored: the candidates then stay as they were.
bool Apl_RecognizeChar(const StrokeModels& models, const InkPoint* ink, std::span<Candidate> candidates);

// The radicals from `first` up to `end` nearest to the ink, best first. Returns how many there are.
int Apl_RecogRadical(const StrokeModels& models, const InkPoint* ink, int first, int end, std::span<Candidate> found);

// Makes scores of simple and of complex characters comparable, with the dictionary's own numbers or, for scores of the
// plain recogniser, with fixed ones.
void Apl_NormalizeScoreByComplexity(const StrokeModels& models, std::span<Candidate> candidates);
void Apl_NormalizeScoreByComplexity_1(const StrokeModels& models, std::span<Candidate> candidates);
// The same without a dictionary, for a complexity that is known.
void AdjustScore(std::span<Candidate> candidates, int complexity);

// Where the radicals of a known character lie in its ink.
CharacterSegments Seg_SegmentAChar(const StrokeModels& models, const InkPoint* ink, uint32_t code);

// Scores the first ten candidates by the section models; the others get a little more than the worst of them. False
// when none could be scored.
bool HMMS_SectRecognize(const StrokeModels& models, const InkPoint* ink, std::span<Candidate> candidates);

}  // namespace line_engine
