#pragma once

#include <cstddef>
#include <cstdint>

#include "porting/string.h"
#include "porting/types.h"

// Conversion between the narrow text of the C library, the log, file names and the Korean analyser (ASCII and KS C 5601
// with the Unified Hangul Code extension, as in code page 949) and the wide text of the framework (UTF-16).
//
//   kavrin::WideString wide;
//   kavrin::utility::korean::ConvertKcs5601ToUnicode()(narrow, &wide);
//
// ASCII, the 11172 Hangul syllables and the 51 compatibility jamo convert both ways. Symbols widen to two ASCII
// characters that look like them (a full-width A to " A"); Hanja and all other characters become "??". Text ends at its
// first zero. Nothing here fails loudly.
namespace kavrin::utility::korean {

// Replace *to. Without memory for it *to is left empty.
struct ConvertKcs5601ToUnicode {
  void operator()(const BasicString<char>& from, BasicString<WideChar>* to) const;
};
struct ConvertUnicodeToKcs5601 {
  void operator()(const BasicString<WideChar>& from, BasicString<char>* to) const;
};

// The same without heap, into `room` units of the caller's: as many whole characters as fit, no terminator. Answer the
// units written. Widening never needs more units than there are bytes, narrowing at most two bytes a unit. A lead byte
// that ends the text widens to one "?".
size_t NarrowUnits(const WideChar* from, size_t count, char* to, size_t room);
size_t WidenBytes(const char* from, size_t count, WideChar* to, size_t room);

// ---- Single codes
//
// All conversions lead through Johab (KSSM), the 16-bit code that spells a syllable: bit 15 set, then five bits each
// for the initial consonant, the vowel and the final consonant. 0x3F3F ("??") stands for a code without a counterpart.

uint16_t KSSMcode(uint8_t lead, uint8_t trail);    // KS C syllable to Johab; 0 outside the Hangul rows
uint16_t KSSMsymbol(uint8_t lead, uint8_t trail);  // KS C symbol to a Johab jamo or two ASCII bytes; 0 outside the rows
uint16_t KSC_code_ALL(uint16_t johab);             // Johab 0x8861 to 0xD3BD to KS C or extension; 0 outside
uint16_t KSC_code(uint16_t johab);                 // the same for the 2350 syllables of KS C 5601 only, else 0
uint16_t KSCsymbol(uint16_t johab);                // Johab symbol 0xD931 to 0xDEF1 to KS C; 0 outside
WideChar kssm2uni(uint16_t johab);
uint16_t uni2kssm(WideChar unit);

// The same over pairs of bytes, high byte first; those that read a pair answer the position after it.
char* kssm2uni_2(char* pair);
const char* kssm2uni_3(const char* from, char* to);
const char* kssm2uni_4(const char* from, WideChar* to);
char* uni2kssm_2(char* pair);
const char* uni2kssm_3(const char* from, char* to);
uint16_t uni2kssm_4(WideChar unit, char* to);  // answers the Johab code

constexpr bool isKSC5601S(uint8_t b) { return b >= 0xA1 && b <= 0xAC; }  // lead byte of a symbol row
constexpr bool isKSC5601H(uint8_t b) { return b >= 0xB0 && b <= 0xC8; }  // lead byte of a Hangul row
constexpr bool isKSC5601L(uint8_t b) { return b >= 0xA1 && b <= 0xFE; }  // trail byte
constexpr bool isKSC5601_XTND1(uint8_t lead, uint8_t trail) {
  return lead >= 0x81 && lead <= 0xA0 && trail >= 0x41 && trail <= 0xFE;
}
constexpr bool isKSC5601_XTND2(uint8_t lead, uint8_t trail) {
  return lead >= 0xA1 && lead <= 0xC6 && trail >= 0x41 && trail <= 0xA0;
}
constexpr bool is_KSCODE_11172(uint8_t lead, uint8_t trail) {
  return isKSC5601H(lead) || isKSC5601_XTND1(lead, trail) || isKSC5601_XTND2(lead, trail);
}

constexpr WideChar ReorderByte(WideChar unit) { return static_cast<WideChar>(unit << 8 | unit >> 8); }
constexpr WideChar ReorderByteToUnicode(WideChar unit) { return unit < 127 ? unit : ReorderByte(unit); }

// ---- Zero-terminated streams
//
// KSC and KSSM streams are bytes; a UNI stream is UTF-16 with the high byte first, closed by a zero unit; UTF is UTF-8.
// "2" writes to a second buffer, "to" converts in place; "_2" has native 16-bit units in place of a UNI stream.
// The caller provides the room: a UNI stream takes two bytes a character and two for its end, UTF-8 up to three bytes a
// character. UTF2KSSM and UTF2KSC need the room of the UNI stream, UNItoUTF that of the UNI stream and a byte for every
// character that takes three.

void KSC2KSSM(const char* from, char* to);  // a lead byte that ends the text becomes two bytes
void KSCtoKSSM(char* text);
void KSSM2KSC(const char* from, char* to);  // drops a lead byte that ends the text
void KSSMtoKSC(char* text);                 // leaves it
void KSSM2UNI(const char* from, char* to);
void KSSMtoUNI(char* text);
void UNI2KSSM(const char* from, char* to);
void UNItoKSSM(char* text);
void KSC2UNI(const char* from, char* to);
void KSCtoUNI(char* text);
void UNI2KSC(const char* from, char* to);
void UNItoKSC(char* text);

size_t KSSM2UNI_2(const char* from, WideChar* to);  // closes with two zero units; answers the units before them plus 1
size_t KSC2UNI_2(char* from, WideChar* to);         // the same; turns `from` into Johab
void UNI2KSSM_2(const WideChar* from, char* to);
void UNI2KSC_2(const WideChar* from, char* to);

void UTF2UNI(const char* from, char* to);
void UNI2UTF(const char* from, char* to);
void UNItoUTF(char* text);
size_t count_unicode_bytes(const char* text);  // before the zero unit
void UTF2KSSM(const char* from, char* to);
void UTF2KSC(const char* from, char* to);
void KSSM2UTF(const char* from, char* to);
void KSSMtoUTF(char* text);
void KSC2UTF(const char* from, char* to);
void KSCtoUTF(char* text);

}  // namespace kavrin::utility::korean
