/*
 * Builds a whole dictionary in memory for tests, and ink to read with it. LinePack::Image() writes
 * the costs of characters and pairs as tables, wrapped in tagged blocks; LineDictionary() puts
 * that pack and the image of a LineModel behind a directory of names. WriteLine() composes text
 * from the inks of the same model, so what is written matches the templates.
 */
#pragma once

#include <algorithm>
#include <cstring>
#include <map>
#include <vector>

#include "support/line_model.h"

namespace support {

// A small pack for tests: a few characters and pairs with their costs, and boxes that say nothing.
struct LinePack {
  std::map<char16_t, uint8_t> singles = {};  // ideographs; all others cost 200
  std::map<std::pair<char16_t, char16_t>, uint8_t> pairs = {};
  std::vector<int32_t> weights = {32, 2, 1, 1, 0, 32, 100, 10, 5, 20};
  std::vector<uint8_t> geometry = Neutral();

  static std::vector<uint8_t> Neutral() {
    std::vector<uint8_t> section(604);
    section[0] = 4;
    section[4] = 1;
    return section;
  }

  std::vector<uint8_t> Image() const {
    constexpr int kWords = 20965;
    // U+4E00 is word 1. Codes in singles and pairs must lie from U+4DFF to U+9FE3; others give a
    // number outside the tables of kWords entries.
    const auto word = [](char16_t c) { return static_cast<uint16_t>(c - 0x4DFF); };
    std::vector<uint8_t> image, section;
    const auto append = [](std::vector<uint8_t>* to, auto value) {
      const auto* bytes = reinterpret_cast<const uint8_t*>(&value);
      to->insert(to->end(), bytes, bytes + sizeof(value));
    };
    const auto align = [&] { section.resize((section.size() + 3) / 4 * 4); };
    append(&section, uint32_t{2});
    append(&section, uint32_t{kWords - 1});
    append(&section, static_cast<uint32_t>(pairs.size()));
    section.resize(104);
    section[36] = 30;
    section[37] = 64;
    // The map is sorted by first character, so pairs that begin alike lie together. The costs
    // below follow in the same order.
    for (const auto& [codes, cost] : pairs) append(&section, word(codes.second));
    align();
    for (const auto& [codes, cost] : pairs) append(&section, cost);
    align();
    section.resize((section.size() + kWords + 3) / 4 * 4);
    auto pair = pairs.begin();
    // Entry i counts the pairs whose first word is below i, so those of word i run from entry i up
    // to entry i + 1. Two pairs beginning with word 1 and one with word 2 give 0, 0, 2, 3 and then
    // 3 to the end.
    for (int i = 0; i < kWords; i++) {
      while (pair != pairs.end() && word(pair->first.first) < i) ++pair;
      append(&section, static_cast<uint16_t>(std::distance(pairs.begin(), pair)));
    }
    align();
    const size_t start = section.size();
    section.resize(start + kWords, 200);
    for (const auto& [code, cost] : singles) section[start + word(code)] = cost;
    align();
    append(&section, uint32_t{0x9BDF8ACE});

    append(&image, uint32_t{0x00727064});
    append(&image, uint32_t{0});
    append(&image, uint32_t{1 << 16 | 5});
    append(&image, uint32_t{0});
    // The length counts the data alone, without the tag and itself.
    const auto add = [&](uint32_t tag, const std::vector<uint8_t>& data) {
      append(&image, tag);
      append(&image, static_cast<uint32_t>(data.size()));
      image.insert(image.end(), data.begin(), data.end());
    };
    std::vector<uint8_t> last;
    for (const int32_t weight : weights) append(&last, weight);
    add(0x67736D, geometry);
    add(0x667064, last);
    add(0x736C6D, section);
    append(&image, uint32_t{0x9BDF8ACE});
    return image;
  }
};

// A dictionary with characters, and a pack for both searches.
inline std::vector<std::byte> LineDictionary(const LineModel& characters, const LinePack& pack) {
  // Seven entries of twelve bytes: a name of up to eight, then the offset. Three are filled; the
  // zeros of the others end the search for a free entry.
  std::vector<std::byte> image(84);
  const auto add = [&](std::initializer_list<const char*> names, const void* data, size_t size) {
    // Taken before the data is appended, and shared by all names of one call.
    const auto offset = static_cast<uint32_t>(image.size());
    for (const char* name : names) {
      std::byte* entry = image.data();
      while (*entry != std::byte()) entry += 12;
      std::memcpy(entry, name, std::strlen(name));
      std::memcpy(entry + 8, &offset, sizeof(offset));
    }
    const auto* bytes = static_cast<const std::byte*>(data);
    image.insert(image.end(), bytes, bytes + size);
    image.resize((image.size() + 3) / 4 * 4);
  };
  // Works on a copy, so the caller's model keeps its own section 48, if it has one.
  LineModel scored = characters;
  // Distances from good to bad.
  scored.sections[48] = LineModel::Bytes<uint32_t>({1, 0, 0, 0, 0, 0, 0, 1, 29000, 10});
  const std::vector<std::byte> model = scored.Image();
  const std::vector<uint8_t> texts = pack.Image();
  add({"CHS"}, model.data(), model.size());
  add({"SLM", "TC_SLM"}, texts.data(), texts.size());
  return image;
}

// A text with the model's own characters side by side, as in ink_text.h.
inline std::string WriteLine(const LineModel& model, std::u16string_view text) {
  std::string ink;
  int left = 0;
  for (const char16_t code : text) {
    for (const LineModel::Character& character : model.characters) {
      std::vector<InkStroke> strokes;
      if (character.code != code || !ParseInk(character.ink, &strokes)) continue;
      for (const InkStroke& stroke : strokes) {
        for (const auto& p : stroke.points) ink += std::to_string(left + p.x) + ',' + std::to_string(p.y) + ' ';
        ink += "| ";
      }
    }
    // Also done for a character that the model lacks or whose ink can't be parsed, which leaves a
    // gap. EngineInk keeps 16 bits of x, so points from the 110th character on may wrap round to
    // the left.
    left += 600;
  }
  return ink;
}

}  // namespace support
