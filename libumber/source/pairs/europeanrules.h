#pragma once

#include "pairs/character.h"

// Rules for letters of the European languages and what their bodies are mistaken for. Rules of two letters answer one
// of them unless something else is said.
namespace umber {

// A capital or small thorn.
char16_t pair_p_from_thorn_1(const Stroke& s);                       // p or undecided
char16_t pair_b_from_thorn_1(const Stroke& s);                       // b or undecided
char16_t pair_D_from_thorn_1(const Stroke& s);                       // D or undecided
char16_t pair_D_P_from_thorn_2(const Stroke& s0, const Stroke& s1);  // D, p or undecided
bool confirm_thorn_circle_2(const Stroke& s0, const Stroke& s1);

// Bodies.
char16_t pair_y_from_g_2(const Stroke& s0, const Stroke& s1);
char16_t pair_y_from_i_1(const Stroke& s);
char16_t pair_y_from_z_1(const Stroke& s);
char16_t pair_K_from_R_2(const Stroke& s0, const Stroke& s1);
char16_t pair_N_from_r_1(const Stroke& s);  // or undecided
char16_t pair_I_from_T_2(const Stroke& s0, const Stroke& s1);
char16_t pair_z_from_L(const Stroke& s);
char16_t pair_r_from_L(const Stroke& s);  // or undecided
char16_t pair_s_from_l_1(const Stroke& s);
char16_t pair_u_from_e6_1(const Stroke& s);  // or undecided

// Letters with a hook below.
char16_t pair_a_from_105_1(const Stroke& s);
char16_t pair_a_from_105_2(const Stroke& s0, const Stroke& s1);
char16_t pair_173_from_105_1(const Stroke& s);
char16_t pair_u_from_173_1(const Stroke& s);
char16_t pair_l_from_12e_1(const Stroke& s);
char16_t pair_l_from_13c_1(const Stroke& s);
char16_t pair_13c_from_12e_1(const Stroke& s);  // or undecided
char16_t pair_13c_from_12e_2(const Character& c);
char16_t pair_s_from_13c_1(const Stroke& s);
char16_t pair_t_from_12e_2(const Stroke& s0);
char16_t pair_I_from_12e_2(const Stroke& s0, const Stroke& s1);
char16_t pair_i_from_12f_2(const Character& c);
char16_t pair_T_from_162_2(const Character& c);
char16_t pair_t_from_163_2(const Character& c);

// Letters with a bar.
char16_t pair_t_from_141_2(const Stroke& s0, const Stroke& s1);
char16_t pair_f_from_142_2(const Stroke& s0, const Stroke& s1);

// An l or L with an acute or a caron, two strokes; or undecided.
char16_t pair_013a_from_013e(const Character& c);
char16_t pair_0139_from_013d(const Character& c);

}  // namespace umber
