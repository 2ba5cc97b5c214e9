/*
 * Converts counted KS C 5601 text to 16-bit Unicode units and back, with Johab as the step
 * between: KscToJohab and kssm2uni one way, uni2kssm and JohabToKsc the other. Both loops stop at
 * a zero, at the end of the count or when the next character no longer fits whole, and they write
 * no terminator.
 */
#include "cconv/korean.h"

#include "cconv/johab.h"

namespace kavrin::utility::korean {

size_t NarrowUnits(const WideChar* from, size_t count, char* to, size_t room) {
  size_t written = 0;
  for (size_t i = 0; i < count && from[i] != 0 && written < room; ++i) {
    if (from[i] < 0x80) {
      to[written++] = static_cast<char>(from[i]);
      continue;
    }
    if (room - written < 2) break;
    const uint16_t code = JohabToKsc(uni2kssm(from[i]));
    to[written++] = static_cast<char>(code >> 8);
    to[written++] = static_cast<char>(code);
  }
  return written;
}

size_t WidenBytes(const char* from, size_t count, WideChar* to, size_t room) {
  size_t written = 0;
  for (size_t i = 0; i < count && from[i] != 0 && written < room; ++i) {
    const auto lead = static_cast<uint8_t>(from[i]);
    if (lead < 0x80) {
      to[written++] = lead;
      continue;
    }
    // A lead byte with nothing behind it gives one question mark and ends the text; a full but
    // unknown pair gives two.
    if (i + 1 == count || from[i + 1] == 0) {
      to[written++] = u'?';
      break;
    }
    const uint16_t code = KscToJohab(lead, static_cast<uint8_t>(from[++i]));
    if (code >= 0x8000) {
      to[written++] = kssm2uni(code);
      continue;
    }
    if (room - written < 2) break;
    to[written++] = code >> 8;
    to[written++] = code & 0xFF;
  }
  return written;
}

void ConvertKcs5601ToUnicode::operator()(const BasicString<char>& from, BasicString<WideChar>* to) const {
  to->Clear();
  if (to->Resize(from.size())) to->Resize(WidenBytes(from.data(), from.size(), to->data(), to->size()));
}

void ConvertUnicodeToKcs5601::operator()(const BasicString<WideChar>& from, BasicString<char>* to) const {
  to->Clear();
  // A unit takes at most two bytes; the second Resize cuts off what stayed unused.
  if (to->Resize(size_t{from.size()} * 2)) to->Resize(NarrowUnits(from.data(), from.size(), to->data(), to->size()));
}

}  // namespace kavrin::utility::korean
