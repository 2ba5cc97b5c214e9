#pragma once

#include "pairs/character.h"

// Rules for look-alikes that no table asks about: the templates confuse these characters too rarely.
namespace umber {

char16_t confirmBbDp(const Stroke& s);        // b or p, for B and D
char16_t pair_p_from_B_1(const Stroke& s);    // B or p
char16_t pair_v_from_u(const Stroke& s);      // v or u
char16_t pair__from_1_1(const Character& c);  // 1, or the second candidate

char16_t confirm_symbol_emark(const Stroke& s0, const Stroke& s1);  // rejects what isn't a !
char16_t confirm_symbol_star(const Character& c);                   // a * of three strokes, or rejects it

// Brackets.
char16_t LoundLB_from_CenterLB(const Stroke& s);       // { or (
char16_t LoundRB_from_CenterRB(const Stroke& s);       // } or )
char16_t pair_c_C_LoundLB(const Stroke& s);            // ( or c
char16_t pair_smallB_from_LoundLB(const Stroke& s);    // < or (
char16_t pair_SquareLB_from_LoundLB(const Stroke& s);  // [ or (

}  // namespace umber
