#!/usr/bin/env python3
"""Writes the inventory of Thai writing clusters: 3382 of them, by rule.

    python3 liblm/scripts/thai_clusters.py > liblm/source/lm/syntax/thaiclusters.cc

A cluster is a consonant and a frame around it: vowel signs, a tone mark, after some vowels the final consonant. A frame
takes the consonants that are common in written Thai and only a few of the rare ones. So each frame below has a number,
how many of CONSONANTS from the left it takes, and the consonants that it takes besides.
"""

import collections

CONSONANTS = "จตปกอบดทมซรลชพยนคหขสงวฮฟผถฉฝญภศธณฑษฆฬฏฐฌฎฒฤฃฅฦ"  # those that take all four tone marks come first
LEADING = "เแโใไ"

# Whole syllables and what text is made of besides. A new cluster may follow them. The sums by shape are checked below.
CORE = """
_ 46

_ั 40  _ี 39ฎ  _ิ 42  _ึ 26ฝศธณฎ  _ื 28  _็ 17วฮฟผ
_ู 34  _ุ 38ฎ
_า 41ฤ  _ำ 21ธ  _ะ 39  _ๅ 0ฤฦ
_้ 27ฆ  _่ 32  _๋ 7ร  _๊ 7ทรลช
_ิ่ 28  _ี่ 29  _ื่ 25  _ี๊ 7ร  _ี้ 25  _ิ้ 21  _ิ๋ 4  _ี๋ 6  _ั้ 24  _ึ่ 18ฮผฉ  _ิ๊ 7ร  _ั่ 28  _ึ๊ 5ร  _ึ้ 12ขผ  _ั๊ 7ล  _ื้ 24
_ึ๋ 5  _ื๊ 2  _ั๋ 5  _ื๋ 3ร
_ู่ 30  _ุ่ 24ฝ  _ู้ 25  _ุ้ 24  _ุ๊ 7ร  _ุ๋ 7  _ู๋ 7ร  _ู๊ 7ร
_้า 29  _่า 29ฆ  _้ำ 18งผถ  _๊า 4ดรว  _่ำ 22ฉ  _๋า 7  _่ะ 0ลพยนควฮ  _้ะ 1  _๊ะ 2อบ  _๋ะ 1  _๋ำ 0บป
_์ 21วฮฟถฉญภศธณฑษฆฏฐฌฎ
_ิ์ 9ธ
_ุ์ 4ดทคสถศธ  _ู์ 0ข
_าะ 22

เ_ 37ฌ  แ_ 28ธ  โ_ 36  ใ_ 0กคจชดตนบฝยสห  ไ_ 33
เ_่ 27ธฆ  เ_้ 24  เ_๊ 6  เ_๋ 7  แ_่ 27  แ_้ 26  แ_๊ 6  แ_๋ 7  โ_่ 23ฉธ  โ_้ 23  โ_๊ 7  โ_๋ 6
ใ_่ 0ชสฝ  ใ_้ 0ชตบหภด  ไ_่ 19ผถฉ  ไ_้ 26  ไ_๊ 6  ไ_๋ 4
เ_า 32ษ  เ_ะ 25  แ_ะ 24ฉ  โ_ะ 7ลฮผ
เ_่า 13นหขสงผฒ  เ_้า 26ฝ  เ_๊า 4  เ_๋า 4  เ_๊ะ 7  แ_่ะ 0น  แ_๊ะ 3  โ_๊ะ 5
เ_าะ 27ฑ
เ_๊าะ 7
เ_ีย 35  เ_ือ 28
เ_ิก 8ลพวถศ  เ_ิง 15ขถฉ  เ_ิญ 0อรช  เ_ิด 18ถฉ  เ_ิน 27  เ_ิบ 5ทรยนขสงถฉ  เ_ิฟ 0ล  เ_ิม 2ดมรห  เ_ิร 0หฮ  เ_ิล 10ควฟ  เ_ิศ 0รล  เ_ิส 0ว
เ_็ก 14นฟ  เ_็ค 1อบรชน  เ_็ง 14ขสง  เ_็จ 0กดทรพหว  เ_็ช 0พ  เ_็ญ 0พคข  เ_็ด 25  เ_็ต 5ซรลนว  เ_็ท 1อซ  เ_็น 21  เ_็บ 1กดรลยหขว  เ_็ป 2ซ
เ_็ม 12คข  เ_็ล 2อทพว  เ_็ว 0ร
แ_็ก 15ฮฟ  แ_็ค 11พฮ  แ_็ง 0ทซข  แ_็ต 0มชพค  แ_็ท 0พ  แ_็บ 0อบทลยควฟ  แ_็ป 0ล  แ_็พ 0ร  แ_็ม 0ว
เ_ี่ย 22ฉฆ  เ_ี้ย 24  เ_ี๊ย 7น  เ_ี๋ย 7  เ_ื่อ 28  เ_ื้อ 21ฟ  เ_ื๊อ 1อบ  เ_ี้อ 0บน
เ_ิ่ก 0ล  เ_ิ่ง 2กบทพ  เ_ิ่น 3ดพยนสง  เ_ิ่ม 0ทรพฉ  เ_ิ้ง 1กซลวผ  เ_ิ้ต 0ช  เ_ิ้น 8  เ_ิ้ม 0บทรย  เ_ิ้ล 4  เ_ิ้อ 0บ  เ_ิ๊บ 0ป
เ_ียะ 10ชข
เ_ี้ยะ 2ย  เ_ี๊ยะ 7
เ_ิร์ 24ธ  เ_ิล์ 2ว

_ๆ 30
_ิๆ 8  _ีๆ 22
_าๆ 30
_่ๆ 15  _้ๆ 15
_ี่ๆ 15  _ี้ๆ 14น
_ู่ๆ 15ค  _ู้ๆ 3ร
_่าๆ 11ว  _้าๆ 19  _้ำๆ 0ซน
แ_ๆ 7  โ_ๆ 7  ใ_ๆ 0นบส  ไ_ๆ 13
เ_่ๆ 4  แ_่ๆ 15น  แ_้ๆ 8  โ_่ๆ 0งต
เ_าๆ 24
เ_่าๆ 16  เ_้าๆ 7ช
เ_ิกๆ 0บล  เ_ิดๆ 7  เ_ินๆ 7  เ_ียๆ 0สล  เ_็กๆ 0ดล  เ_็นๆ 0ปยคห  เ_็บๆ 0กจล  เ_็มๆ 0คต  เ_็วๆ 0ร  แ_็งๆ 0ข
เ_ี่ยๆ 12  เ_ื้อๆ 12

_ฯ 30
_ิฯ 8  _ีฯ 7
_าฯ 18
_้าฯ 0จฉผฟล
"""

# What only ends a text: elongated vowels, repetitions. The script adds the beginnings of all clusters.
LAST = """
_ุๆ 19  _ูๆ 20  _ๆๆๆ 18  _้าๆๆ 10
_าาาาา 20  _้าาาา 20  _่าาาา 12  _าาาาาาาาาาาาาาาาาา 0ม
"""

# The syllables after which a full stop is a cluster of its own, like a consonant: common words. After others the stop
# belongs to what follows it.
WITH_STOP = """
ก็ ที่ นี่ นี้ มี ดี ปี สี ที ชี้ สี่ ขี่ ตี รู้ ผู้ ดู หู งู ปู รู คู่ สู่ ปู่ ตู้ กู้ สู้ ขา คะ ตา มา หา ยา นา พา
ป่า ว่า ค่า ท่า ฆ่า น่า ย่า ข้า ช้า ฟ้า ป้า บ้า ผ้า ถ้า ม้า น้า ค้า งา ชา อา จะ นะ ค่ะ คำ ทำ นำ ดำ จำ น้ำ ต่ำ ค่ำ ซ้ำ
ย้ำ ถ้ำ รำ ลำ ไป ใจ ไม่ ให้ ได้ ใน ใช้ ใช่ ไฟ ใส ใส่ ใด ใบ ใต้ ไม้ ไว้ ไข่ ไก่ ไร ไร่ ไล่ ไส้ ไข้ โต โล่ โง่ โต้
แต่ แม่ แก่ แก แค่ แน่ แท้ แพ้ แก้ แห่ แช่ แผ่ แย่ แร่ แม้ แพะ แกะ แวะ และ โต๊ะ เตะ เขา เรา เอา เข้า เจ้า เช้า เก้า
เท้า เก่า เท่า เล่า เต่า เผา เบา เงา เสา เมา เข่า เผ่า เฝ้า เช่า เป่า เน่า เกิด เปิด เดิน เงิน เกิน เลิก เชิญ เริ่ม
เพิ่ม เติม เป็น เห็น เย็น เล็ก เด็ก เก็บ เจ็บ เร็ว เต็ม เค็ม เข็ม เจ็ด เผ็ด เห็ด เป็ด เม็ด เช็ด แข็ง เมีย เสีย เรือ
เสือ เมื่อ เพื่อ เนื้อ เสื้อ เชื่อ เบื่อ เบี้ย เตี้ย เกาะ เจาะ เงาะ
"""
RARE = "ฃฅฆฑฒฤฦฬ"  # not even as single consonants

# How many clusters the common shapes have. C is a consonant, L a leading vowel, A a sign above, B below, F a vowel that
# follows, T a tone mark, K a mark of silence, Y a repetition, P an abbreviation.
UNITS = {"C": "".join(sorted(CONSONANTS)), "L": LEADING, "A": "ัิีึื็", "B": "ุู", "F": "ะาำๅ", "T": "่้๊๋", "K": "์ํ",
         "Y": "ๆ", "P": "ฯ"}
SHAPES = {"LCAC": 374, "CAT": 295, "LCT": 260, "CA": 202, "LCATC": 163, "LC": 148, "CBT": 135, "CTF": 132, "CF": 105,
          "LCF": 93, "CT": 79, "CB": 73, "LCTF": 71, "C": 46, "CK": 38, "CTFY": 33, "LCACY": 31, "CP": 30}


def expand(table):
    """The clusters of a table, as pairs of frame and consonant."""
    items = table.split()
    for frame, taken in zip(items[::2], items[1::2]):
        digits = taken.rstrip(CONSONANTS)
        for consonant in CONSONANTS[:int(digits)] + taken[len(digits):]:
            yield frame, consonant


def split(cluster):
    at = 1 if cluster[0] in LEADING else 0
    return cluster[:at] + "_" + cluster[at + 1:], cluster[at]


def shape(cluster):
    return "".join(next(name for name, units in UNITS.items() if unit in units) for unit in cluster)


def bits(consonants):
    return f"0x{sum(1 << ord(consonant) - 0x0E01 for consonant in consonants):012x}"


def main():
    core, clusters, with_stop = (collections.defaultdict(set) for _ in range(3))
    for frame, consonant in expand(CORE):
        assert consonant not in core[frame], (frame, consonant)
        core[frame].add(consonant)
    for frame, consonant in [*expand(CORE), *expand(LAST)]:
        for length in range(frame.index("_") + 1, len(frame) + 1):
            clusters[frame[:length]].add(consonant)
    for frame, consonant in [*map(split, WITH_STOP.split()), *(("_", c) for c in CONSONANTS if c not in RARE)]:
        assert consonant in core[frame], (frame, consonant)
        with_stop[frame].add(consonant)

    def count(table):
        return sum(map(len, table.values()))

    shapes = collections.Counter(shape(frame.replace("_", c)) for frame, taken in core.items() for c in taken)
    assert all(shapes[name] == number for name, number in SHAPES.items()), shapes
    # The leading vowels alone end a text as well.
    assert (count(with_stop), count(core), count(clusters) + len(LEADING)) == (222, 2777, 3382), (
        count(with_stop), count(core), count(clusters))

    frames = ["_"] + [vowel + "_" for vowel in LEADING]
    first_longer = []
    for frame in frames:  # grows on the way
        first_longer.append(len(frames))
        frames += sorted(longer for longer in clusters if longer[:-1] == frame and longer[-1] != "_")

    print("""// Written by: python3 liblm/scripts/thai_clusters.py > liblm/source/lm/syntax/thaiclusters.cc
#include "lm/syntax/thaiclusters.h"

// clang-format off
namespace kavrin::lm {

const ThaiFrame kThaiFrames[] = {""")
    for i, frame in enumerate(frames):
        longer = (first_longer + [len(frames)])[i + 1] - first_longer[i]
        print(f"    {{0x{ord(frame[-1]) if frame[-1] != '_' else 0:04x}, {longer}, {first_longer[i]}, "
              f"{bits(clusters[frame])}, {bits(core[frame])}, {bits(with_stop[frame])}}},  // {frame}")
    print("};\n\n}  // namespace kavrin::lm")


if __name__ == "__main__":
    main()
