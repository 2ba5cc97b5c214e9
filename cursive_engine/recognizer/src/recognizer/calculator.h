// Works out a written line such as "12*3=".
#pragma once

#include <string>

namespace recognizer {

// Puts the value behind a text that ends with "=", in place of the blank that may follow. Texts that are no sum stay.
void AppendValue(std::string& text);

}  // namespace recognizer
