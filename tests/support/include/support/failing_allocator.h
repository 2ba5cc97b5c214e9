#pragma once

namespace support {

// While it lives, the n-th allocation of the library (counted from 1) finds no memory; with `onward` so do all later
// ones. One at a time. The test's own std:: containers aren't touched.
class FailingAllocator {
 public:
  explicit FailingAllocator(int n, bool onward = false);
  ~FailingAllocator();
  FailingAllocator(const FailingAllocator&) = delete;
  FailingAllocator& operator=(const FailingAllocator&) = delete;

  // Whether the program got as far as the n-th allocation.
  bool failed() const;
};

// Runs `run` with its first allocation failing, then its second and so on, until a run needs no more memory than it
// gets; answers how many runs had a failure. `run` gets the number of the allocation that fails.
template <typename Run>
int ForEachFailedAllocation(Run run) {
  for (int n = 1;; ++n) {
    FailingAllocator allocator(n);
    run(n);
    if (!allocator.failed()) return n - 1;
  }
}

}  // namespace support
