/*
 * Keeps the language codes sorted and without duplicates, as the binary search in HasCode needs,
 * and raises the revision with each change so that match lists built earlier can be recognised as
 * stale.
 */
#include "hwr/apexor/char_set.h"

namespace SCRB {

bool CharSet::HasCode(WideChar code) const { return std::binary_search(m_codes.begin(), m_codes.end(), code); }

void CharSet::SetType(const CharType& type) {
  if (type == m_type) return;
  m_type = type;
  ++m_revision;
}

bool CharSet::SetCodeSet(const WideChar* codes) {
  for (; codes != nullptr && *codes != 0; ++codes) {
    const WideChar* place = std::lower_bound(m_codes.begin(), m_codes.end(), *codes);
    if (place != m_codes.end() && *place == *codes) continue;
    if (!m_codes.Insert(place, codes, codes + 1)) return false;
    ++m_revision;
  }
  return true;
}

bool CharSet::SetUserCodes(std::u16string_view codes) {
  // The same text again leaves the revision alone, which spares rebuilding match lists.
  if (std::equal(codes.begin(), codes.end(), m_userCodes.begin(), m_userCodes.end())) return true;
  m_userCodes.Clear();
  ++m_revision;
  return std::all_of(codes.begin(), codes.end(), [this](WideChar code) { return m_userCodes.push_back(code); });
}

}  // namespace SCRB
