#pragma once

#include <cstdint>

namespace line_engine {

// Whether only traditional texts have this character.
bool IsTraditional(uint16_t code);

}  // namespace line_engine
