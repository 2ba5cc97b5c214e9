#include "hwr/apexor/template_set.h"

#include "hwr/apexor/recognition_range.h"

namespace SCRB {

string CodeRO::ToString() const {
  string text;
  for (uint32_t i = 0; i < size() && (*this)[i] != 0; ++i) text.push_back((*this)[i]);
  return text;
}

bool CodeRO::Is(const string& text) const {
  uint32_t i = 0;
  while (i < size() && (*this)[i] != 0 && i < text.size() && text.c_str()[i] == (*this)[i]) ++i;
  return i == text.size() && (i == size() || (*this)[i] == 0);
}

bool operator==(const CodeRO& a, const CodeRO& b) {
  if (a.size() != b.size()) return false;
  for (uint32_t i = 0; i < a.size(); ++i) {
    if (a[i] != b[i]) return false;
  }
  return true;
}

CRegion InkRO::region(size_t i) const {
  const auto word = [p = m_regions + 8 * i](size_t k) { return kavrin::LoadLittleEndian<uint16_t>(p + 2 * k); };
  return {word(0), word(1), word(2), word(3)};
}

uint32_t InkSetRO::GetMatchList(const CharSet& charSet, vector<int32_t>* list) const {
  list->Clear();
  list->reserve(static_cast<int32_t>(m_templates.size()));
  if (m_index.empty()) {
    for (uint32_t i = 0; i < m_templates.size(); ++i) list->push_back(static_cast<int32_t>(i));
  }
  const CharType& wanted = charSet.type();
  for (const InkIndex& entry : m_index) {
    const uint32_t language = entry.m_type.m_language;
    if ((language & wanted.m_language) == 0) continue;
    if (entry.m_type.m_type != 0 && (entry.m_type.m_type & wanted.m_type) == 0) continue;
    // These groups hold the special letters of many languages together; the code set picks those of the current ones.
    const bool shared = language == kLatinExBit || language == kLatin1Bit || language == kCyrillicBit;
    for (uint32_t i = entry.m_first; i < uint32_t{entry.m_first} + entry.m_count; ++i) {
      if (shared && !charSet.codes().empty() && !charSet.HasCode(m_templates[i].code().first())) continue;
      list->push_back(static_cast<int32_t>(i));
    }
  }
  FilterUserCharset(charSet.user_codes(), list);
  return list->size();
}

uint32_t InkSetRO::GetMatchListByRange(const CharSet& charSet, vector<int32_t>* list) const {
  list->Clear();
  const RecoRange range(charSet.type());
  for (uint32_t i = 0; i < m_templates.size(); ++i) {
    const CodeRO code = m_templates[i].code();
    if (!code.empty() && range.is_valid(code.first())) list->push_back(static_cast<int32_t>(i));
  }
  FilterUserCharset(charSet.user_codes(), list);
  return list->size();
}

void InkSetRO::FilterUserCharset(const vector<WideChar>& userCodes, vector<int32_t>* list) const {
  if (userCodes.empty()) return;
  RecoRange range;
  for (WideChar code : userCodes) range.Add(LanguageRange::GetRange(code));
  const auto ruledOut = [&](int32_t i) {
    const CodeRO code = m_templates[i].code();
    if (code.empty()) return true;
    return range.is_valid(code.first()) &&
           std::find(userCodes.begin(), userCodes.end(), code.first()) == userCodes.end();
  };
  list->Erase(std::remove_if(list->begin(), list->end(), ruledOut), list->end());
}

}  // namespace SCRB
