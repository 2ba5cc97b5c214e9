// The letter net: rates by the ink of a letter how much it looks like each character. The search lets it move the
// scores of capitals, digits and signs a little; cutnet.h tells what else rates letters.
//
//   settings.net = &LetterNet::BuiltIn();                           // for all languages
//   auto net = LetterNet::Load(lowlevel::kEnglish, image);          // another one; null when the image is broken
//
// docs/formats/letter-net.md has the image's bytes.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "lowlevel/types.h"

namespace recognizer {

class LetterNet {
 public:
  static constexpr int kInputs = 288;
  static constexpr int kWindow = 32;            // signals that a cell reads
  static constexpr int kNeutral = 150;          // a rating that leaves a letter's score as it is
  static constexpr int16_t kNeutralBias = 176;  // with which a cell without weights answers that
  // What English nets know, by output.
  static constexpr std::string_view kSymbols =
      "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789@#$%&!?*/+=-(){}[];:~\\<>^|\xA3\xA5  ";

  struct Cell {
    uint16_t first;  // of its signals: those of the cells, then the inputs
    int16_t bias;
    int16_t weights[kWindow];
  };

  // The net of a language before any training: no weights, and the neutral rating for every character.
  explicit LetterNet(int language);
  // The one compiled in.
  static const LetterNet& BuiltIn();
  static std::unique_ptr<LetterNet> Load(int language, std::span<const std::byte> image);
  std::vector<std::byte> Save() const;

  // Whether it has no weights and so needn't be asked.
  bool neutral() const;
  // By character, 1 to 255; 0 for those that the net doesn't know. Accented letters may have the rating of the bare
  // one. `input` is what GetPolyCo writes.
  void Rate(const uint8_t* input, uint8_t ratings[256]) const;

 private:
  std::string symbols_;  // of the outputs; 0 for none
  std::vector<Cell> cells_;
  std::vector<int16_t> curve_;
};

// Draws a letter and, fainter, what stands around it into 16 tiles of 4 by 4 cells; see lowlevel::SnnBitMap.
int GetSnnBitMap(int start, int count, const lowlevel::xrdata_type* xrdata, const lowlevel::PS_point_type* trace,
                 uint8_t* out, const lowlevel::_RECT* box, const lowlevel::Part_of_letter* parts);

}  // namespace recognizer
