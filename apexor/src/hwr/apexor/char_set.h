#pragma once

#include <string_view>

#include "apexor/char_type.h"

namespace SCRB {

// Which characters may be answered: the character type, the code set of the languages and the caller's own characters.
// Template sets turn it into their match lists; whoever keeps a match list compares revision().
class CharSet {
 public:
  const CharType& type() const { return m_type; }
  const vector<WideChar>& codes() const { return m_codes; }  // sorted
  const vector<WideChar>& user_codes() const { return m_userCodes; }
  bool HasCode(WideChar code) const;

  void SetType(const CharType& type);
  // Adds the characters of a zero-terminated text; null adds nothing. False when some are missing for want of memory,
  // as with the next one.
  bool SetCodeSet(const WideChar* codes);
  // Replaces the caller's characters.
  bool SetUserCodes(std::u16string_view codes);

  // Changes whenever the contents change.
  uint32_t revision() const { return m_revision; }

 private:
  CharType m_type;
  vector<WideChar> m_codes;
  vector<WideChar> m_userCodes;
  uint32_t m_revision = 0;
};

}  // namespace SCRB
