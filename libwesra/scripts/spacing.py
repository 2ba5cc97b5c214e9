#!/usr/bin/env python3
"""Writes how often blanks stand around pairs of syllables.

    python3 libwesra/scripts/spacing.py > libwesra/src/wesra/spacing_table.cc

Counted in everyday sentences and in the pages of the package libreoffice-help-ko; of these only the counts are kept.
--root names the folder into which the package was unpacked, if it isn't installed.
"""

import argparse
import collections
import pathlib
import re

from korean_text import paragraphs, sentences
from lexicon import digits, ksc, literal

MOST = 93  # the largest count that a character of the table can hold
# The pages are long and all about one thing, so that a sentence counts more than what stands there.
WEIGHT = 3


def count_pairs(texts):
    """For each pair: a blank in front of it, in it, behind it, none in it."""
    pairs = collections.defaultdict(lambda: [0, 0, 0, 0])
    for text in texts:
        for run in re.findall("[가-힣 ]+", text):
            syllables = run.replace(" ", "")
            blank = set()  # places of syllables with a blank in front
            at = 0
            for c in run:
                if c == " ":
                    blank.add(at)
                else:
                    at += 1
            for i in range(len(syllables) - 1):
                counts = pairs[syllables[i:i + 2]]
                counts[0] += i in blank
                counts[1] += i + 1 in blank
                counts[2] += i + 2 in blank
                counts[3] += i + 1 not in blank
    return pairs


def main():
    parser = argparse.ArgumentParser()
    parser.add_argument("--root", type=pathlib.Path, default=pathlib.Path("/"))
    pages = sorted((parser.parse_args().root / "usr/share/libreoffice/help/ko/text").rglob("*.html"))
    records = collections.defaultdict(list)
    for pair, counts in count_pairs([*sentences()] * WEIGHT + [*paragraphs(pages)]).items():
        code = ksc(pair)
        if code is None:
            continue
        scale = max(1, max(counts) / MOST)
        # What was seen at all doesn't become 0.
        scaled = [max(round(c / scale), 1) if c else 0 for c in counts]
        records[code[:2]].append(code[2:] + "".join(chr(33 + c) for c in scaled))
    starts, words = [0], []
    for lead in range(0x30, 0x49):
        for trail in range(0x21, 0x7F):
            words += sorted(records[chr(lead) + chr(trail)])
            starts.append(len(words))
    print("// Written by: python3 libwesra/scripts/spacing.py > libwesra/src/wesra/spacing_table.cc")
    print("// clang-format off")
    print('\n#include "wesra/spacing_table.h"\n\nnamespace kavrin::wesra {')
    print(f"\nconst char kSpacingHeads[] =\n{literal(''.join(map(digits, starts)))};")
    print(f"\nconst char kSpacingPairs[] =\n{literal(''.join(words))};")
    print("\n}  // namespace kavrin::wesra")


if __name__ == "__main__":
    main()
