#!/usr/bin/env python3
"""Prints Korean words as people write them, one a line: what the word sets of the model file are made from.

    python3 libwesra/scripts/words.py > WORD_LIST

Those of everyday sentences and of the pages in the package libreoffice-help-ko, everyday nouns (listed ones and those of
unicode-cldr-core) with their commonest particles and the listed verbs with their commonest endings. --root names the folder into which the
packages were unpacked, if they aren't installed.
"""

import argparse
import itertools
import pathlib
import re

from korean_text import paragraphs, sentences
from lexicon import annotations, open_and_joined, read_lists, verb_forms, with_final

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
    closed = ("은", "이", "을", "과", "이나", "이랑", "이에요", "이야", "이다", "입니다", "이었다", "으로")
    open_ = ("는", "가", "를", "와", "나", "랑", "예요", "야", "다", "입니다", "였다", "로")
    particles = open_ if final(noun) == 0 else closed
    if final(noun) == 8:  # ㄹ
        particles = particles[:-1] + ("로",)
    common = ("", "의", "에", "에서", "에는", "도", "만", "에게", "한테", "께서", "까지", "부터", "처럼", "보다", "하고", "마다",
              "밖에", "들", "들이", "들은")
    return [noun + p for p in particles + common]


# Endings behind the stem itself, behind one that ends in 으 or a vowel (먹으, 가), and behind the past (먹었).
PLAIN = "다 고 지 지만 지요 죠 잖아 잖아요 기 게 자 거나 다가 던 겠다 겠어요 겠습니다".split()
PLAIN_WITH_N = "는 는데 네 네요 니 나요 냐".split()
OPEN = "면 면서 려고 러".split()
OPEN_WITH_N = "니 니까 세요 셨다 셨어요 셨습니다 시고 시는 시면 십시오 신 실".split()
PAST = "다 고 지만 지요 죠 잖아 습니다 습니까 어 어요 는데 네 네요 니 나요 거나 다가 던 으면 으니까 을".split()


def predicate_forms(stem, irregular):
    open_stem, joined = open_and_joined(stem, irregular)
    drops = final(stem) == 8  # ㄹ stays in 만들면 and falls away in 만드네요
    before_n = open_stem if drops else stem
    before_m = stem if drops else open_stem
    result = verb_forms(stem, irregular) - {stem}
    result |= {stem + e for e in PLAIN} | {before_n + e for e in PLAIN_WITH_N}
    result |= {before_m + e for e in OPEN} | {open_stem + e for e in OPEN_WITH_N}
    result |= {with_final(open_stem, 8) + e for e in ("", "까", "까요", "게", "게요", "래", "래요", "지", "수록")}
    result |= {with_final(open_stem, 17) + "시다", with_final(open_stem, 4) + "데"}
    result |= {joined + e for e in ("야지", "야겠다", "야겠어요")}
    # 갑니다, 간다; 먹습니다, 먹는다.
    if final(stem) in (0, 8):
        result |= {with_final(open_stem, 17) + e for e in ("니다", "니까")} | {with_final(open_stem, 4) + "다"}
    else:
        result |= {stem + e for e in ("습니다", "습니까", "는다")}
    if final(joined) == 0:
        result |= {with_final(joined, 20) + e for e in PAST}
    return result


def main():
    parser = argparse.ArgumentParser()
    parser.add_argument("--root", type=pathlib.Path, default=pathlib.Path("/"))
    share = parser.parse_args().root / "usr/share"
    pages = sorted((share / "libreoffice/help/ko/text").rglob("*.html"))
    words = set()
    for text in itertools.chain(sentences(), paragraphs(pages)):
        # Words of Hangul, and those that mix it with letters and numbers.
        words.update(re.findall(r"(?<![\w.,/%])[0-9A-Za-z.,%]*[가-힣]+(?![\w.,/%])", text))
    for noun in annotations(share / "unicode/cldr/common/annotations/ko.xml"):
        words.update(noun_forms(noun))
    for kinds, stems in itertools.chain(read_lists("words.txt"), read_lists("everyday.txt")):
        for word in stems:
            words.update(noun_forms(word) if set(kinds) & set("NPUH") else [word])
            if kinds == "H":
                words.update(predicate_forms(word + "하", ""))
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
