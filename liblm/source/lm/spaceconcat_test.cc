#include "lm/spaceconcat.h"

#include <gtest/gtest.h>

#include "lm/testlattice.h"

namespace kavrin::lm {
namespace {

TEST(SpaceConcat, JoinsEndingsBehindTheFirstCandidate) {
  const struct {
    std::vector<std::u16string_view> path;
    std::string_view joined;
  } cases[] = {
      {{}, ":5"},
      {{u"he 's"}, "he 's:5"},
      {{u"she 's", u"it 's", u"don 't"}, "she 'sit'sdon't:5"},
      {{u"", u"it 's not 't"}, "it's not't:5"},
      {{u"", u"a 's b 's"}, "a's b 's:5"},
      {{u"", u" 't"}, "'t:5"},
      {{u"", u"'s it's '"}, "'s it's ':5"},
  };
  for (const auto& c : cases) {
    Path path;
    path.score = 5;
    for (const auto text : c.path) {
      Node node;
      node.text = WideString(text);
      path.PushBack(node);
    }
    Context context;
    context.GetPathList().PushBack(path);
    EXPECT_EQ(SpaceConcat().Run(context), kSuccess);
    EXPECT_EQ(PathsOf(context.GetPathList()), c.joined);
  }
}

}  // namespace
}  // namespace kavrin::lm
