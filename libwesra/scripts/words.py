#!/usr/bin/env python3
"""Prints Korean words as people write them, one a line: what the word sets of the model file are made from.

    python3 libwesra/scripts/words.py > WORD_LIST

Those of the pages in the package libreoffice-help-ko, everyday nouns (listed ones and those of unicode-cldr-core) with
their commonest particles and the listed verbs with their commonest endings. --root names the folder into which the
packages were unpacked, if they aren't installed.
"""

import argparse
import itertools
import pathlib
import re

from korean_text import paragraphs
from lexicon import annotations, read_lists, verb_forms

COUNTED = "U"

# Latin words that Korean writing is full of, and measures behind numbers.
LATIN = ("PC TV IT AI CD DVD USB LCD LED SNS CCTV PD DJ MC CEO FIFA KTX UN EU DNA URL HTML GPS MVP VIP OK KBS MBC SBS EBS "
         "SK LG KT PC방 TV프로그램 비타민C 3D프린터 50%").split()
MEASURES = "mm cm m km mg g kg ml l D G KB MB GB TB cc W V A".split()
NUMBERS = ("3", "12", "1,234", "12,345", "3.5")
AFTER_LATIN = ("", "는", "은", "가", "이", "를", "을", "로", "의", "에", "에서", "도", "만", "와", "과")


def final(word):
    return (ord(word[-1]) - 0xAC00) % 28


def noun_forms(noun):
    closed = ("은", "이", "을", "과", "이다", "입니다", "이나", "으로")
    open_ = ("는", "가", "를", "와", "다", "입니다", "나", "로")
    particles = open_ if final(noun) == 0 else closed
    if final(noun) == 8:  # ㄹ
        particles = particles[:-1] + ("로",)
    common = ("", "의", "에", "에서", "에는", "도", "만", "에게", "까지", "부터", "들", "들이", "들은")
    return [noun + p for p in particles + common]


def predicate_forms(stem, irregular):
    forms = verb_forms(stem, irregular)
    joined = {f[:-1] for f in forms if len(f) > 1 and f[-1] == "서"}  # 먹어, 가
    past = {f[:-1] + chr(ord(f[-1]) + 20) for f in joined if final(f) == 0}
    endings = ("다", "고", "지", "지만", "기", "게", "는", "는데", "자", "습니다" if final(stem) else "")
    result = {stem + e for e in endings} | {f for f in forms if f != stem}
    result |= {p + e for p in past for e in ("다", "고", "지만", "습니다", "어요", "는데")}
    # With ㅂ, ㄹ and ㄴ below the stem: 갑니다, 갈, 간.
    if final(stem) in (0, 8):
        open_stem = ord(stem[-1]) - final(stem)
        result |= {stem[:-1] + chr(open_stem + 17) + "니다", stem[:-1] + chr(open_stem + 4) + "다"}
    return result


def main():
    parser = argparse.ArgumentParser()
    parser.add_argument("--root", type=pathlib.Path, default=pathlib.Path("/"))
    share = parser.parse_args().root / "usr/share"
    pages = sorted((share / "libreoffice/help/ko/text").rglob("*.html"))
    words = set()
    for text in paragraphs(pages):
        # Words of Hangul, and those that mix it with letters and numbers.
        words.update(re.findall(r"(?<![\w.,/%])[0-9A-Za-z.,%]*[가-힣]+(?![\w.,/%])", text))
    for noun in annotations(share / "unicode/cldr/common/annotations/ko.xml"):
        words.update(noun_forms(noun))
    for kinds, stems in itertools.chain(read_lists("words.txt"), read_lists("everyday.txt")):
        for word in stems:
            words.update(noun_forms(word) if set(kinds) & set("NPU") else [word])
            if COUNTED in kinds:
                words.update(number + form for number in NUMBERS for form in noun_forms(word))
    for kinds, stems in read_lists("predicates.txt"):
        for stem in stems:
            words.update(predicate_forms(stem, kinds[-1]))
    words.update(word + particle for word in LATIN for particle in AFTER_LATIN)
    words.update("3" + unit + particle for unit in MEASURES for particle in AFTER_LATIN)
    print("\n".join(sorted(words)))


if __name__ == "__main__":
    main()
