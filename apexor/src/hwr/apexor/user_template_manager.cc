/*
 * Edits a list of typed templates and derives from it the image and the set that reads it.
 * Register, Unregister and Load each prepare a whole new list and pass it to Rebuild, which drops
 * what isn't to be stored, groups the rest by type, writes the image and loads it back. The
 * members are replaced at the very end, or emptied by Clear when no template is left.
 */
#include "hwr/apexor/user_template_manager.h"

namespace SCRB {
namespace {

// InkIndex takes a run's start and count as 16-bit numbers, and 65535 is the largest count that
// fits.
constexpr uint32_t kMaxTemplates = 65535;

// Brings templates of one type together. Groups come in the order of their first template and keep their inner order.
bool Group(vector<Ink>* templates, vector<CharType>* types, vector<InkIndex>* index) {
  vector<Ink> groupedInks;
  vector<CharType> groupedTypes;
  vector<uint8_t> done;
  const uint32_t count = templates->size();
  // Room for all templates is made up front, so the unchecked push_backs below don't have to grow
  // anything.
  if (!groupedInks.reserve(static_cast<int32_t>(count)) || !groupedTypes.reserve(static_cast<int32_t>(count)) ||
      !done.Resize(count)) {
    return false;
  }
  for (uint32_t first = 0; first < count; ++first) {
    if (done[first]) continue;
    const CharType type = (*types)[first];
    const uint32_t start = groupedInks.size();
    // Types A B A give the runs 0+2 and 2+1: the first pass takes templates 0 and 2, the second
    // template 1. The done flags keep a moved-out ink from being taken again.
    for (uint32_t i = first; i < count; ++i) {
      if (done[i] || !((*types)[i] == type)) continue;
      done[i] = 1;
      groupedInks.push_back(std::move((*templates)[i]));
      groupedTypes.push_back(type);
    }
    const auto size = static_cast<uint16_t>(groupedInks.size() - start);
    if (!index->push_back({type, static_cast<uint16_t>(start), size})) return false;
  }
  *templates = std::move(groupedInks);
  *types = std::move(groupedTypes);
  return true;
}

}  // namespace

ResultCode UserTemplateManager::Register(Ink* ink, const CharType& type) {
  // This marks the caller's own ink, which keeps the flag even when registering fails.
  ink->m_flags |= InkHeader::kUserTemplate;
  vector<Ink> templates(m_templates);
  vector<CharType> types(m_types);
  // A copy that found no memory is empty, and the list with it.
  if (templates.size() != m_templates.size() || !templates.push_back(*ink) || !types.push_back(type)) {
    return kObjectMissing;
  }
  return Rebuild(std::move(templates), std::move(types));
}

// The index counts in the grouped order of GetInk, not in the order of registration, and may shift
// with each change.
ResultCode UserTemplateManager::Unregister(int32_t index) {
  if (index < 0 || static_cast<uint32_t>(index) >= m_templates.size()) return kOutOfRange;
  vector<Ink> templates(m_templates);
  vector<CharType> types(m_types);
  if (templates.size() != m_templates.size() || types.size() != m_types.size()) return kObjectMissing;
  templates.Erase(templates.begin() + index);
  types.Erase(types.begin() + index);
  return Rebuild(std::move(templates), std::move(types));
}

// The pointer leads into m_image, so the caller has to copy the bytes before the next change.
ResultCode UserTemplateManager::Store(const uint8_t** image, uint32_t* size) const {
  *image = m_image.empty() ? nullptr : reinterpret_cast<const uint8_t*>(m_image.data());
  *size = m_image.size();
  return kSuccess;
}

ResultCode UserTemplateManager::Load(const uint8_t* image, uint32_t size) {
  InkSetRO set;
  if (ResultCode result = StaticStorage::Load(&set, image, size); result != kSuccess) return result;
  // Without an index the templates have no types, which Rebuild needs for grouping.
  if (set.m_index.empty() && !set.m_templates.empty()) return kMalformedImage;
  vector<Ink> all;
  if (ResultCode result = StaticStorage::ConvertROToVector(set.m_templates, &all); result != kSuccess) return result;
  // A template outside every run could never take part.
  vector<Ink> templates;
  vector<CharType> types;
  for (const InkIndex& entry : set.m_index) {
    for (uint32_t i = 0; i < entry.m_count; ++i) {
      if (!templates.push_back(std::move(all[entry.m_first + i])) || !types.push_back(entry.m_type)) {
        return kObjectMissing;
      }
    }
  }
  return Rebuild(std::move(templates), std::move(types));
}

void UserTemplateManager::Clear() {
  // The set goes first because it reads m_image in place.
  m_set = InkSetRO();
  m_templates.DestroyAllocData();
  m_types.DestroyAllocData();
  m_image.DestroyAllocData();
}

ResultCode UserTemplateManager::Rebuild(vector<Ink> templates, vector<CharType> types) {
  // Going backwards, an Erase moves only entries that were already checked, and both lists stay
  // parallel.
  for (uint32_t i = templates.size(); i-- > 0;) {
    if ((templates[i].m_flags & InkHeader::kDontStore) == 0) continue;
    templates.Erase(templates.begin() + i);
    types.Erase(types.begin() + i);
  }
  if (templates.empty()) {
    Clear();
    return kSuccess;
  }
  if (templates.size() > kMaxTemplates) return kOutOfRange;
  // Only model templates have region groups that regions could name.
  for (Ink& ink : templates) ink.m_regions.Clear();

  vector<InkIndex> index;
  if (!Group(&templates, &types, &index)) return kObjectMissing;
  kavrin::MutableArray<std::byte> image;
  if (ResultCode result = StaticStorage::Store(templates, index, &image); result != kSuccess) return result;
  InkSetRO set;
  ResultCode result = StaticStorage::Load(&set, reinterpret_cast<const uint8_t*>(image.data()), image.size());
  if (result != kSuccess) return result;

  // Nothing is left to check here. The four belong together: types run parallel to templates, and
  // the set reads the image.
  m_templates = std::move(templates);
  m_types = std::move(types);
  m_image = std::move(image);
  m_set = std::move(set);
  return kSuccess;
}

}  // namespace SCRB
