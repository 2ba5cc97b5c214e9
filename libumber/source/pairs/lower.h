#pragma once

#include "pairs/character.h"

// Small letters told from their look-alikes. What is declared here serves other letters, too: accented ones by their
// body.
namespace umber {

void PairRec4GeneralEngLower(const Character& c);

char16_t pair_a_from_n_1(const Stroke& s);
char16_t pair_a_from_u_1(const Stroke& s);
char16_t pair_u_from_a_1(const Stroke& s);
char16_t pair_a_from_z_1(const Stroke& s);
char16_t pair_c_from_a_1(const Stroke& s);
char16_t pair_g_from_s_1(const Stroke& s);
char16_t pair_g_from_s_1_resampled(const Character& c);
char16_t pair_N_from_w_2(const Stroke& s);
char16_t pair_r_from_n_1(const Stroke& s);
char16_t pair_R_from_n_1(const Stroke& s);
char16_t pair_R_from_n_2(const Stroke& s0, const Stroke& s1);
// An R, too, where capitals are wanted.
char16_t pair_u_from_n_1(const Stroke& s, bool capitals);
char16_t pair_u_from_o_1(const Stroke& s);
char16_t confirm_y(const Stroke& s);

}  // namespace umber
