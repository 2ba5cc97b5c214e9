#include <gtest/gtest.h>

#include "scrb/scrb.h"
#include "support/failing_allocator.h"

namespace {

TEST(SCRBCreate, AnswersNoEngineWithoutMemory) {
  const support::FailingAllocator none(1, true);
  EXPECT_EQ(SCRBCreate(), SCRB_NO_ENGINE);
}

}  // namespace
