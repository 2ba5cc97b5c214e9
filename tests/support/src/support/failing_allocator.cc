#include "support/failing_allocator.h"

#include <atomic>
#include <cstdlib>

#include "porting/memory.h"

namespace support {
namespace {

std::atomic<int> left;  // allocations until the one that fails, which finds 1
bool all_later;

void* Allocate(size_t size) {
  const int now = left--;
  return now == 1 || (now < 1 && all_later) ? nullptr : std::malloc(size);
}

}  // namespace

FailingAllocator::FailingAllocator(int n, bool onward) {
  left = n;
  all_later = onward;
  kavrin::Memory::SetAllocateFunction(Allocate);
}

FailingAllocator::~FailingAllocator() { kavrin::Memory::SetAllocateFunction(nullptr); }

bool FailingAllocator::failed() const { return left < 1; }

}  // namespace support
