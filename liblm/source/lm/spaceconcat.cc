#include "lm/spaceconcat.h"

namespace kavrin::lm {

Result SpaceConcat::Run(Context& context) {
  for (Path& path : context.GetPathList()) {
    for (Node& node : path) {
      if (&node == &path.front()) continue;
      for (const std::u16string_view ending : {u" 's", u" 't"}) {
        const size_t space = node.text.view().find(ending);
        if (space != ending.npos) node.text.Erase(node.text.begin() + space);
      }
    }
  }
  return kSuccess;
}

}  // namespace kavrin::lm
