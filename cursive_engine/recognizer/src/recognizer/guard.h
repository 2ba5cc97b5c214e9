#pragma once

#include <new>

namespace recognizer {

// What a function of a C interface answers when there is no memory. What it was to change is then as before.
template <typename Answer, typename Function>
Answer Guard(Answer neutral, Function function) {
  try {
    return static_cast<Answer>(function());
  } catch (const std::bad_alloc&) {
    return neutral;
  }
}

}  // namespace recognizer
