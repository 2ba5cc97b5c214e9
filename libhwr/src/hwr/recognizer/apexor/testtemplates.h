/*
 * Draws L-shaped ink into a template engine, registers it under each letter and returns the
 * engine's stored image as bytes, for tests that need a template model. One engine takes the runs
 * one after the other, so a single image holds their letters together.
 */
#pragma once

#include <gtest/gtest.h>

#include <cstddef>
#include <string_view>
#include <vector>

#include "apexor/engine_handler.h"

namespace kavrin::hwr {

// For tests: characters that are all written like an L 100 units high, the later the less exactly.
struct Templates {
  SCRB::CharType type;
  std::u16string_view letters;
  bool has_accent = false;  // a stroke above, written last
};

inline std::vector<std::byte> MakeImage(std::initializer_list<Templates> runs) {
  SCRB::EngineHandler engine;
  (void)engine.SetLang(1, 0, 0);
  (void)engine.SetType(0);
  for (const Templates& run : runs) {
    // Starts at 0 again for each run, so its first letter is the exact L and its third has the
    // corner at x = 4.
    uint16_t slip = 0;
    for (const char16_t letter : run.letters) {
      const char16_t label[] = {letter, 0};
      (void)engine.Clear();
      const uint16_t top = run.has_accent ? 50 : 0;
      (void)engine.Add(0, top);
      (void)engine.Add(slip, top + 100);
      (void)engine.Add(100, top + 100);
      if (run.has_accent) {
        (void)engine.EndStroke();
        (void)engine.Add(80, 0);
        (void)engine.Add(40, 40);
      }
      EXPECT_EQ(engine.RegisterUserTemplate(label, &run.type), SCRB::kSuccess);
      slip += 2;
    }
  }
  const uint8_t* image = nullptr;
  uint32_t size = 0;
  EXPECT_EQ(engine.StoreUserTemplate(&image, &size), SCRB::kSuccess);
  const auto* bytes = reinterpret_cast<const std::byte*>(image);
  // Copies the bytes out while the engine is still alive.
  return {bytes, bytes + size};
}

}  // namespace kavrin::hwr
