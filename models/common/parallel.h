#pragma once

#include <algorithm>
#include <atomic>
#include <cstddef>
#include <thread>
#include <vector>

namespace models {

// Calls work(i) for every i below count, on all processors at once.
template <typename Work>
void Parallel(size_t count, const Work& work) {
  std::atomic<size_t> next = 0;
  std::vector<std::thread> threads;
  for (unsigned t = std::max(std::thread::hardware_concurrency(), 1U); t > 0; --t) {
    threads.emplace_back([&] {
      for (size_t i; (i = next++) < count;) work(i);
    });
  }
  for (std::thread& thread : threads) thread.join();
}

}  // namespace models
