#pragma once

#include <algorithm>
#include <atomic>
#include <cstddef>
#include <thread>
#include <vector>

namespace models {

// Calls work(i) for every i below count, on some threads at once.
template <typename Work>
void Parallel(size_t count, const Work& work) {
  constexpr unsigned kMostThreads = 4;
  std::atomic<size_t> next = 0;
  std::vector<std::thread> threads;
  for (unsigned t = std::clamp(std::thread::hardware_concurrency(), 1U, kMostThreads); t > 0; --t) {
    threads.emplace_back([&] {
      for (size_t i; (i = next++) < count;) work(i);
    });
  }
  for (std::thread& thread : threads) thread.join();
}

}  // namespace models
