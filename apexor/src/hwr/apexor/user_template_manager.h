#pragma once

#include "hwr/apexor/static_storage.h"

namespace SCRB {

// The user's own templates: an editable list, and the template set made from it. They're kept grouped by character
// type. Every change builds image and set aside and swaps them in on success, so a refused change changes nothing;
// the caller then has to rebuild whatever refers to the set.
class UserTemplateManager {
 public:
  // The ink's first candidate text is the label.
  ResultCode Register(Ink* ink, const CharType& type);
  ResultCode Unregister(int32_t index);
  // Hands out the image, which stays here; null and 0 without templates.
  ResultCode Store(const uint8_t** image, uint32_t* size) const;
  // Replaces the templates by those of an image, which is copied.
  ResultCode Load(const uint8_t* image, uint32_t size);
  void Clear();

  const vector<Ink>& GetInk() const { return m_templates; }
  // Null without templates.
  const InkSetRO* GetSet() const { return m_templates.empty() ? nullptr : &m_set; }

 private:
  ResultCode Rebuild(vector<Ink> templates, vector<CharType> types);

  vector<Ink> m_templates;
  vector<CharType> m_types;                 // of each template
  kavrin::MutableArray<std::byte> m_image;  // m_set reads it in place
  InkSetRO m_set;
};

}  // namespace SCRB
