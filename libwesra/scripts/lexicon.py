#!/usr/bin/env python3
"""Writes the analyser's lexicon.

    python3 libwesra/scripts/lexicon.py > libwesra/src/wesra/lexicon_table.cc

Nouns come from the dictionary of Chinese words in the package libhangul-data (its notice is in libwesra/data/NOTICE) and
from the Korean annotations of unicode-cldr-core, everything else from the lists in libwesra/data. --root names the
folder into which the packages were unpacked, if they aren't installed.
"""

import argparse
import itertools
import pathlib
import re
import unicodedata

DATA = pathlib.Path(__file__).parent.parent / "data"

# The kinds that a code stands for: nouns from 1, predicates from 13, modifiers from 94.
NOUN_CODES = " N NU U NP M P NM NUM NPU - PU NPUM".split(" ")
PREDICATE_CODES = (
    "J I T TI Jb S Jh C Tl - IJ TJ - Jl IS Ig TC TIJ Il In CS Td Tg Tn Ts - ICS TW TS Tb Id IC TCS TICS Jr Is TlIl TlJl "
    "TIS Ib W K TsIs TnIn IWK IW TIW TIC TWK WK TgIg IgW TbIb TId TICJW TIl TdId TIs TdIId JWK TlIlJl TTdI IJ IJbJ TJ "
    "TTsIs JK TbJ InW TlIlIrJl IIg IgJWK TgI TICW IWK TTd TlI Tu TS IsJs TJWK").split()
MODIFIER_CODES = "B D L BL BD DL".split()

# One-syllable particles and endings.
PARTICLES = "가게고과께나는니다도든라랑로를만며아야에엔엘여와요은을의이"
ENDINGS = "건게고곤군기긴길나냐냔네는니다단대던되든듯디라란랄래랴러려련렴마매며면세소아어오은을음자잔잘죠지진질"

# Annotations that end so are no nouns.
VERB_ENDS = "는은한운린진인된던른쁜난픈친들해워요다려게서써와줘봐돼져켜겨춰러라"

# Behind a noun of two syllables these make another one.
NOUN_ENDS = set("회부과원계급력비률점껏율단씩사국류실직")


def ksc(text):
    """The word in KS C 5601 without top bits, or None when a syllable isn't part of it."""
    try:
        code = text.encode("euc_kr")
    except UnicodeEncodeError:
        return None
    if len(code) != 2 * len(text) or not all(0xB0 <= lead <= 0xC8 for lead in code[::2]):
        return None
    return "".join(chr(b & 0x7F) for b in code)


def read_lists(name):
    """Pairs of a line's first word and its others."""
    for line in (DATA / name).read_text().splitlines():
        if line and not line.startswith("#"):
            head, *words = line.split()
            yield head, words


def units(kinds):
    return set(re.findall("[A-Z][a-z]?", kinds))


def nearest_code(kinds, codes):
    """The code that stands for most of these kinds, irregular ones first, and for fewest others."""
    def fit(code):
        return sum(1 + len(kind) for kind in kinds & units(code)) - len(units(code) - kinds)
    return max(range(len(codes)), key=lambda i: (fit(codes[i]), -i))


def coded(entries, codes):
    kinds = {}
    for head, words in entries:
        for word in words:
            kinds.setdefault(word, set()).update(units(head))
    return {word: nearest_code(k, codes) for word, k in kinds.items()}


def chinese_words(path):
    """Readings of more than one syllable."""
    for line in path.read_text().splitlines():
        if line and line[0] != "#":
            reading = unicodedata.normalize("NFC", line.split(":")[0])
            if 2 <= len(reading) <= 8 and ksc(reading):
                yield reading


def annotations(path):
    """Single words among the annotations, without plurals and what looks like a form of a verb."""
    for names in re.findall(r"<annotation [^>]*>([^<]*)<", path.read_text()):
        for name in names.split("|"):
            name = name.strip()
            if 2 <= len(name) <= 8 and ksc(name) and name[-1] not in VERB_ENDS:
                yield name


def open_and_joined(stem, irregular):
    """What stands in front of 면 and 서: 먹으 and 먹어, 가 and 가."""
    head, last = stem[:-1], ord(stem[-1]) - 0xAC00
    initial, vowel, final = last // 588, last // 28 % 21, last % 28
    syllable = lambda v, f: chr(0xAC00 + initial * 588 + v * 28 + f)
    a, eo = (0, 8), 4  # vowels with 아 behind them, ㅓ
    bright = vowel in a
    if irregular == "b":
        return head + syllable(vowel, 0) + "우", head + syllable(vowel, 0) + "워"
    if irregular == "l" and head:
        before = ord(head[-1]) - 0xAC00
        return stem, head[:-1] + chr(ord(head[-1]) + 8) + ("라" if before // 28 % 21 in a else "러")
    if irregular == "h":  # 그렇다, 그래; 까맣다, 까매
        return head + syllable(vowel, 0), head + syllable(1 if head[-1:] in "그이저어떠" else vowel + 1, 0)
    if final and final != 8:
        final = {"d": 8, "s": 0}.get(irregular, final)
        return head + syllable(vowel, final) + "으", head + syllable(vowel, final) + ("아" if bright else "어")
    if final:
        return head + syllable(vowel, 0), stem + ("아" if bright else "어")
    if stem[-1] == "하":
        return stem, head + "해"
    if vowel == 16:  # ㅟ stays: 쉬어
        return stem, stem + "어"
    if vowel == 18:  # ㅡ falls away
        return stem, head + syllable(0 if head and (ord(head[-1]) - 0xAC00) // 28 % 21 in a else eo, 0)
    return stem, head + syllable({8: 9, 13: 14, 20: 6, 11: 10}.get(vowel, vowel), 0)


def with_final(text, final):
    """The text with a final consonant below its last syllable, which has none."""
    return text[:-1] + chr(ord(text[-1]) + final)


def verb_forms(stem, irregular):
    """The stem and the commonest forms that look like a noun: 간, 갈, 갑시, 가, 가서, 가요 ..."""
    open_stem, joined = open_and_joined(stem, irregular)
    fused = {f: with_final(open_stem, f) for f in (4, 8, 17)}
    return {stem, fused[4], fused[8], fused[17] + "시"} | {joined + e for e in ("", "서", "요", "도", "라", "야")}


def is_compound(word, nouns):
    """Found by the rules for compounds, from shorter nouns."""
    n = len(word)
    if n == 3:
        return word[:2] in nouns and word[2] in NOUN_ENDS
    cuts = {4: [(2,)], 5: [(2,), (3,)], 6: [(4,), (2, 4), (3,), (2,)]}.get(n, [(i,) for i in range(2, n - 1)])
    for cut in cuts:
        ends = (0,) + cut + (n,)
        if all(word[a:b] in nouns for a, b in zip(ends, ends[1:])):
            return True
    return False


def nouns(root, listed):
    """Everyday nouns, and those of the dictionary that nobody takes for another word."""
    everyday = set(annotations(root / "usr/share/unicode/cldr/common/annotations/ko.xml")) | listed
    tails = set(PARTICLES + ENDINGS)
    found = {w for w in everyday if 1 <= len(w) <= 8 and ksc(w)}
    words = set(chinese_words(root / "usr/share/libhangul/hanja/hanja.txt"))
    for kinds, stems in read_lists("predicates.txt"):
        for stem in stems:
            words -= verb_forms(stem, kinds[-1])
    found |= {w for w in words if len(w) == 2 and w[1] not in tails}
    for length in range(3, 9):
        for word in sorted(w for w in words - found if len(w) == length):
            if not is_compound(word, found):
                found.add(word)
    return found


def particles():
    parts = dict(read_lists("particles.txt"))
    cases, others, middle, last = (parts[group] for group in ("case", "other", "middle", "last"))
    stacked = [a + b for a, b in itertools.product(cases, middle) if a != b]
    result = set(cases + others + middle + last + stacked + parts["whole"])
    result |= {a + b for a, b in itertools.product(cases + others + middle + stacked, last)}
    return {p for p in result if 2 <= len(p) <= 12} | set(PARTICLES)


def endings():
    result = set()
    for group, words in read_lists("endings.txt"):
        result |= set(words)
        if group == "요":
            result |= {w + "요" for w in words}
        elif group == "에":
            result |= {w + p for w in words for p in ("는", "도", "만", "요")}
        elif group == "으":
            result |= {w[1:] for w in words if w[0] == "으"}
        elif group == "어":
            result |= {"아" + w[1:] for w in words}
    return {e for e in result if 2 <= len(e) <= 7} | set(ENDINGS)


def literal(text, width=116):
    text = text.replace("\\", "\\\\").replace('"', '\\"').replace("?", "\\?")
    lines = []
    while text:
        cut = min(width, len(text))
        while (len(text[:cut]) - len(text[:cut].rstrip("\\"))) % 2:
            cut -= 1
        lines.append(f'"{text[:cut]}"')
        text = text[cut:]
    return "\n".join(lines) or '""'


def digits(number):
    return "".join(chr(48 + (number >> shift & 63)) for shift in (12, 6, 0))


def print_table(comment, name, longest, words, codes=None):
    """`codes` adds a character to each word."""
    print(f"\n// {comment}\nconst WordTable {name}[{longest} + 1] = {{{{}},")
    longest = {"kLongestNoun": 8, "kLongestPredicate": 6, "kLongestModifier": 8, "kLongestParticle": 12,
               "kLongestEnding": 7}[longest]
    syllables = [lead + trail for lead in map(chr, range(0x30, 0x49)) for trail in map(chr, range(0x21, 0x7F))]
    for length in range(1, longest + 1):
        entries = sorted((ksc(w), codes[w] if codes else None) for w in words if len(w) == length)
        code = lambda c: "" if c is None else chr(33 + c)
        if len(entries) * 2 > 3 * len(syllables):
            starts, at = [], 0
            for s in syllables + ["~~"]:
                while at < len(entries) and entries[at][0][:2] < s:
                    at += 1
                starts.append(at)
            heads = "\n" + literal("".join(map(digits, starts)))
            text = "".join(w[2:] + code(c) for w, c in entries)
        else:
            heads = "nullptr"
            text = "".join(w + code(c) for w, c in entries)
        print(f"{{{heads},\n{literal(text)},\n{len(entries)}}},")
    print("};")


def hanja_readings(path):
    """The Hanja of KS C 5601 stand in the order of their readings, so their first places are enough."""
    readings = {}
    for line in path.read_text().splitlines():
        parts = line.split(":")
        if len(parts) > 1 and len(parts[0]) == len(parts[1]) == 1:
            readings.setdefault(unicodedata.normalize("NFKC", parts[1]), set()).add(parts[0])
    characters = [unicodedata.normalize("NFKC", bytes((lead, trail)).decode("euc_kr"))
                  for lead in range(0xCA, 0xFE) for trail in range(0xA1, 0xFF)]
    # The order of readings that contradicts the fewest characters.
    every = sorted({r for rs in readings.values() for r in rs})
    best = [0] * len(every)
    back = []
    for c in characters:
        known = readings.get(c, set())
        top, top_at, row = -1, 0, []
        for i, r in enumerate(every):
            if best[i] > top:
                top, top_at = best[i], i
            row.append(top_at)
            best[i] = top + (r in known)
        back.append(row)
    at = max(range(len(every)), key=lambda i: best[i])
    chosen = []
    for row in reversed(back):
        chosen.append(every[at])
        at = row[at]
    chosen.reverse()
    return [(i, r) for i, r in enumerate(chosen) if i == 0 or chosen[i - 1] != r], max(best)


def main():
    parser = argparse.ArgumentParser()
    parser.add_argument("--root", type=pathlib.Path, default=pathlib.Path("/"))
    root = parser.parse_args().root

    lists = list(read_lists("words.txt"))
    listed = {w for head, words in lists if head == "N" for w in words}
    special = coded([(h, w) for h, w in lists if h in NOUN_CODES and h != "N"], NOUN_CODES)
    special = {w: c for w, c in special.items() if ksc(w)}
    for word in set(special) & listed:
        special[word] = nearest_code(units(NOUN_CODES[special[word]]) | {"N"}, NOUN_CODES)
    predicates = coded(read_lists("predicates.txt"), PREDICATE_CODES)
    modifiers = coded([(h, w) for h, w in lists if h in MODIFIER_CODES], MODIFIER_CODES)

    print("// Written by: python3 libwesra/scripts/lexicon.py > libwesra/src/wesra/lexicon_table.cc")
    print("// clang-format off")
    print('\n#include "wesra/lexicon_table.h"\n\nnamespace kavrin::wesra {')
    print_table("Nouns.", "kNouns", "kLongestNoun", nouns(root, listed) - set(special))
    print_table("Pronouns, numbers, counters and dependent nouns, with their codes.", "kCodedNouns", "kLongestNoun",
                special, special)
    print_table("Stems, with codes lowered by 12.", "kPredicates", "kLongestPredicate", predicates,
                {w: c + 1 for w, c in predicates.items()})
    print_table("Adverbs, determiners, interjections, with codes lowered by 93.", "kModifiers", "kLongestModifier",
                modifiers, {w: c + 1 for w, c in modifiers.items()})
    print_table("Particles.", "kParticles", "kLongestParticle", particles())
    print_table("Endings.", "kEndings", "kLongestEnding", endings())
    readings, _ = hanja_readings(root / "usr/share/libhangul/hanja/hanja.txt")
    print("\nconst HanjaReading kHanjaReadings[] = {")
    cells = [f"{{{first}, {ord(r) - 0xAC00}}}" for first, r in readings]
    for i in range(0, len(cells), 8):
        print("    " + ", ".join(cells[i:i + 8]) + ",")
    print(f"}};\nconst int kHanjaReadingCount = {len(readings)};")
    print("\n}  // namespace kavrin::wesra")


if __name__ == "__main__":
    main()
