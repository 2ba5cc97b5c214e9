#pragma once

#include <string_view>

namespace umber {

// What a character that stands alone among English words and numbers is, if digits are read, too: an upright stroke is
// I in "and I am" and 1 in "1 apple"; 5 looks like S, 2 like Z and 9 like q, which are no words. The words beside it
// may be empty. Answers the character itself where nothing speaks for another one.
char16_t ReadLoneCharacter(std::u16string_view before, char16_t code, std::u16string_view after);

}  // namespace umber
