#!/usr/bin/env python3
"""Lists the characters that only traditional texts have: those of code page 950 that GB 2312 lacks."""

# Measures and numerals, and variants that simplified texts have too.
SHARED = set("兙兛兝兞兡兣卄嗧瓩糎")


def has(character, charset):
    try:
        return len(character.encode(charset)) == 2
    except UnicodeEncodeError:
        return False


codes = [code for first, last in ((0x4E00, 0x9FFF), (0xF900, 0xFAFF)) for code in range(first, last + 1)
         if has(chr(code), "cp950") and not has(chr(code), "gb2312") and chr(code) not in SHARED]

print(f"""\
// Written by: python3 line_engine/scripts/traditional_characters.py > line_engine/src/line_engine/line/traditional.cc
// clang-format off

#include "line_engine/line/traditional.h"

#include <algorithm>
#include <iterator>

namespace line_engine {{

namespace {{

constexpr uint16_t kCodes[{len(codes)}] = {{""")
for i in range(0, len(codes), 14):
    print("    " + " ".join(f"0x{code:04X}," for code in codes[i:i + 14]))
print("""\
};

}  // namespace

bool IsTraditional(uint16_t code) { return std::binary_search(std::begin(kCodes), std::end(kCodes), code); }

}  // namespace line_engine""")
