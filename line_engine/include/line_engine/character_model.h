#pragma once

#include <cstddef>
#include <cstdint>

#include "line_engine/script.h"
#include "porting/bytes.h"

namespace line_engine {

// A column of a model image: little-endian values at any address.
template <typename T>
struct Column {
  const uint8_t* data = nullptr;
  int size = 0;

  T operator[](int i) const { return kavrin::LoadLittleEndian<T>(data + size_t{sizeof(T)} * static_cast<unsigned>(i)); }

  // The first place of a value in an ascending column, -1 when it isn't there.
  int Find(uint32_t value) const {
    int low = 0, high = size;
    while (low < high) {
      const int middle = (low + high) / 2;
      (*this)[middle] < value ? low = middle + 1 : high = middle;
    }
    return low < size && (*this)[low] == value ? low : -1;
  }
};

// What the recogniser of single characters knows about them: a view of an image that somebody else keeps. The image is
// checked once, by Open; whoever holds an opened model trusts it. A zero-filled model is none.
//
// A class is one way to write a character; several may share a code. docs/formats/character-model.md has the layout.
struct CharacterModel {
  // Blocks of classes for a recognition range. Some apply when they share a bit with the range, others when all their
  // bits are in it; both only for their language, all ones being any.
  struct Ranges {
    Column<uint32_t> masks, languages, first_classes, class_counts, first_clusters, cluster_counts;
    bool all_bits = false;

    bool Applies(int i, uint32_t range, uint32_t language) const {
      const uint32_t mask = masks[i];
      return (all_bits ? mask && (mask & range) == mask : (mask & range) != 0) &&
             (languages[i] == kAnyLanguage || languages[i] == language);
    }
  };
  // How many candidates each stage of the search leaves, and how many the last one takes at a time.
  struct Keep {
    int counts[3];
    int block;
  };
  struct ScoreRecord {
    int32_t offset, divisor, base, multiplier;
  };
  // Templates: a byte for a dimension, for two, or the number of a code word for several.
  enum Encoding { kBytes, kNibbles, kCodeWords };

  static constexpr uint32_t kAnyLanguage = 0xFFFFFFFF;

  // False for an image that is damaged, of another kind, or that needs more than `work_size` bytes. The model is then
  // left as it was.
  [[nodiscard]] static bool Open(const Script& script, const void* image, size_t size, size_t work_size,
                                 CharacterModel* model);

  explicit operator bool() const { return script != nullptr; }

  // Options are entries (code, ranges, language). Most codes are admitted where any of their entries applies; a few
  // switch something on, by their first entry.
  bool Admits(uint32_t code, uint32_t range, uint32_t language) const;
  bool IsSwitchedOn(uint32_t code, uint32_t range, uint32_t language) const;

  // Which forms a class is to be converted to: kTraditional, kSimplified or 0.
  uint32_t ConversionOf(uint32_t character_class) const;
  static constexpr uint32_t kTraditional = 1 << 30, kSimplified = 1 << 29;

  int TemplateOf(uint32_t character_class) const {
    return class_templates.size ? class_templates[static_cast<int>(character_class)]
                                : static_cast<int>(character_class);
  }

  uint32_t ClusterStart(int cluster) const {
    return script->cluster_start_size == 4 ? Column<uint32_t>{cluster_starts}[cluster]
                                           : Column<uint16_t>{cluster_starts}[cluster];
  }
  ScoreRecord GetScoreRecord(int i) const {
    return kavrin::LoadLittleEndian<ScoreRecord>(score_records.data + sizeof(ScoreRecord) * i);
  }

  const Script* script = nullptr;
  int feature_type, feature_count, dimensions, rows;
  uint32_t work_size, range_mask, default_range, cluster_mask;
  int look_alike_weight;

  // Projection.
  bool wide_weights, dense_weights, indexed_weights;
  int multiplier, shift;
  const uint8_t *products, *weights;

  // Search.
  Encoding encoding;
  const uint8_t *quantizers, *decoders;  // of nibbles
  int segments;                          // of code words
  Column<uint8_t> segment_sizes;
  Column<uint16_t> segment_words;
  const uint8_t* code_words;
  int class_count, template_count;
  const uint8_t* templates;  // a row of template_count bytes for each dimension
  Column<uint16_t> class_templates, class_codes;
  Column<uint16_t> squares;  // of differences from -256 on; empty: they are computed
  Ranges classes[2], clusters[2];
  const uint8_t* cluster_starts;
  Column<uint8_t> cluster_sizes;
  const uint8_t* cluster_centers;
  int bounds[4];
  Keep keeps[5];
  int levels[4], clusters_kept[4];

  // Codes.
  int code_map_kind;  // 2: candidates while they are worked on, 4: the result
  Column<uint16_t> code_map_keys, code_map_values;
  Column<uint32_t> code_map_wide_values;
  Column<uint32_t> option_codes, option_masks, option_languages;
  Column<uint16_t> conversion_keys, conversion_values;
  Column<uint32_t> unlevelled_starts, unlevelled_counts;

  // Ink between brackets. Null: there is none.
  const uint8_t *bracket_weights, *bracket_shapes;
  Column<uint16_t> bracket_codes;

  // Scores. The classes of codes stand in four ranges.
  Column<uint8_t> score_records;
  Column<uint8_t> score_classes[4];
};

}  // namespace line_engine
