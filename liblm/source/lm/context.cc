/*
 * Drops paths and nodes but keeps the language map, whose replacement hands back the old one.
 */
#include "lm/context.h"

namespace kavrin::lm {

void Context::Clear() {
  path_list_.Clear();
  node_data_.Clear();
}

LanguageRangeMap Context::SetLanguageMap(const LanguageRangeMap& map) {
  LanguageRangeMap next(map);
  std::swap(language_map_, next);
  return next;
}

}  // namespace kavrin::lm
