/*
 * Converts zero-terminated text between KS C 5601, Johab, UTF-8 and 16-bit units, copying or in
 * place. Routes to and from KS C 5601 run through Johab and those from UTF-8 through units, each
 * step working in the buffer that the last one filled. Units in char buffers have the high byte
 * first and end with two zero bytes. No function is told the size of a buffer, so the caller must
 * provide room for the result and for the steps between.
 */
#include <algorithm>
#include <cstring>

#include "cconv/johab.h"
#include "cconv/korean.h"

// The zero-terminated forms. Where a text can grow in place, it moves up first, just as far as keeps the writing behind
// the reading.
namespace kavrin::utility::korean {
namespace {

uint16_t LoadPair(const char* p) {
  return static_cast<uint16_t>(static_cast<uint8_t>(p[0]) << 8 | static_cast<uint8_t>(p[1]));
}

char* StorePair(char* p, WideChar code) {
  p[0] = static_cast<char>(code >> 8);
  p[1] = static_cast<char>(code);
  return p + 2;
}

bool IsAscii(char c) { return static_cast<uint8_t>(c) < 0x80; }

// Answers the end of the result, where no terminator is written yet.
char* ConvertJohabToKsc(const char* from, char* to) {
  // Each step writes as many bytes as it reads, so `from` and `to` may be the same buffer.
  while (*from != 0) {
    if (IsAscii(*from)) {
      *to++ = *from++;
      continue;
    }
    // A lead byte without a trail byte ends the text. It is not copied, but in place it stays
    // where it was.
    if (from[1] == 0) break;
    to = StorePair(to, JohabToKsc(LoadPair(from)));
    from += 2;
  }
  return to;
}

// Sources of 16-bit units: answer the next one and step behind it, or 0 at the end.
WideChar NextOfJohab(const char** from) {
  const char* p = *from;
  if (IsAscii(*p)) {
    *from += *p != 0;
    return *p;
  }
  if (p[1] == 0) return 0;
  *from += 2;
  return kssm2uni(LoadPair(p));
}

WideChar NextOfUnicode(const char** from) {
  const WideChar unit = LoadPair(*from);
  if (unit != 0) *from += 2;
  return unit;
}

// Targets of 16-bit units.
char* StoreUtf(char* to, WideChar unit) {
  if (unit < 0x80) {
    *to++ = static_cast<char>(unit);
    return to;
  }
  if (unit < 0x800) {
    *to++ = static_cast<char>(0xC0 | unit >> 6);
  } else {
    *to++ = static_cast<char>(0xE0 | unit >> 12);
    *to++ = static_cast<char>(0x80 | (unit >> 6 & 0x3F));
  }
  *to++ = static_cast<char>(0x80 | (unit & 0x3F));
  return to;
}

using Next = WideChar (*)(const char**);
using Store = char* (*)(char*, WideChar);

// The closing zero goes through `store` as well and becomes the terminator, one byte in UTF-8 and
// two in units.
void Convert(const char* from, char* to, Next next, Store store) {
  WideChar unit;
  do {
    unit = next(&from);
    to = store(to, unit);
  } while (unit != 0);
}

// `size` is the text's, terminator included.
void ConvertInPlace(char* text, size_t size, Next next, Store store) {
  // How far the result runs ahead of the text at its worst.
  ptrdiff_t ahead = 0;
  ptrdiff_t worst = 0;
  const char* from = text;
  const char* before = from;
  // A dry run measures each character. For Johab "ab" to units, `ahead` goes 1, 2 and `worst` is
  // 2, so the text moves to byte 2 and each write ends no later than the next read begins. From
  // units to UTF-8, ASCII shrinks again, so the peak may lie before the end.
  while (const WideChar unit = next(&from)) {
    char scratch[3];
    ahead += (store(scratch, unit) - scratch) - (from - before);
    worst = std::max(worst, ahead);
    before = from;
  }
  // The buffer must hold the moved text, `size + worst` bytes, as well as the result.
  std::memmove(text + worst, text, size);
  Convert(text + worst, text, next, store);
}

bool IsUtfTail(char c) { return (static_cast<uint8_t>(c) & 0xC0) == 0x80; }

}  // namespace

void KSC2KSSM(const char* from, char* to) {
  while (*from != 0) {
    if (IsAscii(*from)) {
      *to++ = *from++;
      continue;
    }
    // Read before the store, which in place overwrites from[1].
    const bool cut = from[1] == 0;
    to = StorePair(to, KscToJohab(from[0], from[1]));
    if (cut) break;
    from += 2;
  }
  *to = 0;
}

void KSCtoKSSM(char* text) { KSC2KSSM(text, text); }

void KSSM2KSC(const char* from, char* to) { *ConvertJohabToKsc(from, to) = 0; }

// The lengths are equal, so the terminator stands already.
void KSSMtoKSC(char* text) { ConvertJohabToKsc(text, text); }

void KSSM2UNI(const char* from, char* to) { Convert(from, to, NextOfJohab, StorePair); }

void KSSMtoUNI(char* text) { ConvertInPlace(text, std::strlen(text) + 1, NextOfJohab, StorePair); }

// Two bytes become one or two, so the writing never overtakes the reading and both pointers may
// start at the same place.
void UNI2KSSM(const char* from, char* to) {
  for (WideChar unit; (unit = LoadPair(from)) != 0; from += 2) {
    if (unit < 0x80) {
      *to++ = static_cast<char>(unit);
    } else {
      to = StorePair(to, uni2kssm(unit));
    }
  }
  *to = 0;
}

void UNItoKSSM(char* text) { UNI2KSSM(text, text); }

void KSC2UNI(const char* from, char* to) {
  KSC2KSSM(from, to);
  KSSMtoUNI(to);
}

void KSCtoUNI(char* text) { KSC2UNI(text, text); }

void UNI2KSC(const char* from, char* to) {
  UNI2KSSM(from, to);
  KSSMtoKSC(to);
}

void UNItoKSC(char* text) { UNI2KSC(text, text); }

// The answer counts one terminator, but two zero units are written, so `to` needs room for one
// unit more than the answer.
size_t KSSM2UNI_2(const char* from, WideChar* to) {
  size_t units = 0;
  while (const WideChar unit = NextOfJohab(&from)) to[units++] = unit;
  to[units] = 0;
  to[units + 1] = 0;
  return units + 1;
}

// The source is overwritten with its Johab form.
size_t KSC2UNI_2(char* from, WideChar* to) {
  KSCtoKSSM(from);
  return KSSM2UNI_2(from, to);
}

void UNI2KSSM_2(const WideChar* from, char* to) {
  for (; *from != 0; ++from) {
    if (*from < 0x80) {
      *to++ = static_cast<char>(*from);
    } else {
      uni2kssm_4(*from, to);
      to += 2;
    }
  }
  *to = 0;
}

void UNI2KSC_2(const WideChar* from, char* to) {
  UNI2KSSM_2(from, to);
  KSSMtoKSC(to);
}

// A zero is no tail byte, so the checks never look past the terminator. EA B0 80 gives 0xA000 |
// 0xC00 | 0 = 0xAC00. Bytes that form no such sequence are taken two at a time as a unit, and a
// single one before the terminator is dropped.
void UTF2UNI(const char* from, char* to) {
  while (*from != 0) {
    const auto lead = static_cast<uint8_t>(*from);
    if (lead < 0x80) {
      to = StorePair(to, lead);
      ++from;
    } else if (lead >> 4 == 0xE && IsUtfTail(from[1]) && IsUtfTail(from[2])) {
      to = StorePair(to, static_cast<uint16_t>((lead & 0xF) << 12 | (from[1] & 0x3F) << 6 | (from[2] & 0x3F)));
      from += 3;
    } else if (lead >> 5 == 6 && IsUtfTail(from[1])) {
      to = StorePair(to, static_cast<uint16_t>((lead & 0x1F) << 6 | (from[1] & 0x3F)));
      from += 2;
    } else if (from[1] != 0) {
      to = StorePair(to, LoadPair(from));
      from += 2;
    } else {
      break;
    }
  }
  StorePair(to, 0);
}

void UNI2UTF(const char* from, char* to) { Convert(from, to, NextOfUnicode, StoreUtf); }

void UNItoUTF(char* text) { ConvertInPlace(text, count_unicode_bytes(text) + 2, NextOfUnicode, StoreUtf); }

// Steps by whole units, since one byte of a unit may be zero, as in 0xAC00. The terminator is not
// counted.
size_t count_unicode_bytes(const char* text) {
  size_t length = 0;
  while (LoadPair(text + length) != 0) length += 2;
  return length;
}

// The units pass through `to`, which needs room for them: "Ink" takes 8 bytes there, against 4 in
// the result.
void UTF2KSSM(const char* from, char* to) {
  UTF2UNI(from, to);
  UNItoKSSM(to);
}

void UTF2KSC(const char* from, char* to) {
  UTF2KSSM(from, to);
  KSSMtoKSC(to);
}

void KSSM2UTF(const char* from, char* to) { Convert(from, to, NextOfJohab, StoreUtf); }

void KSSMtoUTF(char* text) { ConvertInPlace(text, std::strlen(text) + 1, NextOfJohab, StoreUtf); }

void KSC2UTF(const char* from, char* to) {
  KSC2KSSM(from, to);
  KSSMtoUTF(to);
}

void KSCtoUTF(char* text) { KSC2UTF(text, text); }

char* kssm2uni_2(char* pair) { return StorePair(pair, kssm2uni(LoadPair(pair))); }

const char* kssm2uni_3(const char* from, char* to) {
  StorePair(to, kssm2uni(LoadPair(from)));
  return from + 2;
}

const char* kssm2uni_4(const char* from, WideChar* to) {
  *to = kssm2uni(LoadPair(from));
  return from + 2;
}

char* uni2kssm_2(char* pair) { return StorePair(pair, uni2kssm(LoadPair(pair))); }

const char* uni2kssm_3(const char* from, char* to) {
  StorePair(to, uni2kssm(LoadPair(from)));
  return from + 2;
}

uint16_t uni2kssm_4(WideChar unit, char* to) {
  const uint16_t code = uni2kssm(unit);
  StorePair(to, code);
  return code;
}

}  // namespace kavrin::utility::korean
