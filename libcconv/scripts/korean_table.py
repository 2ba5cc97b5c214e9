#!/usr/bin/env python3
"""Writes the tables of the Korean text conversion from Python's own codecs.

    python3 libcconv/scripts/korean_table.py > libcconv/src/cconv/korean_table.cc

Only what no rule yields is stored. The rest follows from order: the 2350 syllables of KS C 5601 stand in Unicode order,
and the extension holds the other 8822, in Unicode order as well; this script checks both.
"""

FILLER = 0x3164


def decode(code, codec):
    """The character of a two-byte code, or None."""
    try:
        return ord(code.to_bytes(2, "big").decode(codec))
    except UnicodeDecodeError:
        return None


def print_table(comment, declaration, cells):
    print(f"\n// {comment}\nconst {declaration} = {{")
    width = max(map(len, cells)) + 2
    per_line = 118 // width
    for i in range(0, len(cells), per_line):
        print("    " + ", ".join(cells[i:i + per_line]) + ",")
    print("};")


def main():
    syllables = [decode(lead << 8 | trail, "cp949") - 0xAC00 for lead in range(0xB0, 0xC9) for trail in range(0xA1, 0xFF)]
    assert syllables == sorted(syllables) and len(syllables) == 2350

    extension = [decode(lead << 8 | trail, "cp949") for lead in range(0x81, 0xC7)
                 for trail in range(0x41, 0xFF if lead <= 0xA0 else 0xA1)]
    extension = [unit - 0xAC00 for unit in extension if unit is not None]
    assert extension == sorted(set(range(11172)) - set(syllables))

    # The codes with a single letter; the other two fields hold their fill values.
    fields = {
        "initial": [decode(0x8041 | field << 10, "johab") for field in range(32)],
        "vowel": [decode(0x8401 | field << 5, "johab") for field in range(32)],
        "final": [decode(0x8440 | field, "johab") for field in range(32)],
    }
    jamo = [chr(unit).encode("johab").hex() for unit in range(0x3131, 0x3164)]

    symbols = []
    for lead in range(0xA1, 0xAD):
        for trail in range(0xA1, 0xFF):
            code = lead << 8 | trail
            if 0xA4A1 <= code <= 0xA4D3 or decode(code, "cp949") is None:
                continue
            if symbols and symbols[-1][1] == code - 1:
                symbols[-1][1] = code
            else:
                symbols.append([code, code])

    print("// Written by: python3 libcconv/scripts/korean_table.py > libcconv/src/cconv/korean_table.cc")
    print("// clang-format off")
    print('\n#include "cconv/korean_table.h"\n\nnamespace kavrin::utility::korean {')
    print_table("In the order of their codes.", "uint16_t kKscSyllables[2350]", [str(s) for s in syllables])
    heads = [sum(s < 28 * i for s in syllables) for i in range(400)]
    print_table("How many of them come before those with an initial and a vowel, in the order of these.",
                "uint16_t kKscHeads[400]", [str(head) for head in heads])
    print_table("U+3131 to U+3163.", "uint16_t kJohabOfJamo[51]", ["0x" + code for code in jamo])
    for name, units in fields.items():
        cells = [f"0x{unit if unit is not None and 0x3131 <= unit < FILLER else FILLER:04x}" for unit in units]
        print_table(f"By the value of the {name} field.", f"WideChar k{name.capitalize()}Jamo[32]", cells)
    print_table("First and last code.", f"KscRange kKscSymbols[{len(symbols)}]",
                [f"{{0x{first:04x}, 0x{last:04x}}}" for first, last in symbols])
    print("\n}  // namespace kavrin::utility::korean")


if __name__ == "__main__":
    main()
