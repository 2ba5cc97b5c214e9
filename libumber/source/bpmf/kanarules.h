#pragma once

#include "bpmf/kana.h"

// Rules for look-alikes among the kana, each named for the two that it tells apart. They answer one of these, sometimes
// a third one, or kUndecided.
namespace umber {

char16_t pair_3044_from_306b(const Kana& k);
char16_t pair_3044_from_308a(const Kana& k);
char16_t pair_3046_from_3089(const Kana& k);
char16_t pair_304a_from_3080(const Kana& k);
char16_t pair_304d_from_3082(const Kana& k);
char16_t pair_304f_from_3057(const Kana& k);
char16_t pair_304f_from_3093(const Kana& k);
char16_t pair_3055_from_3061(const Kana& k);
char16_t pair_3055_from_3088(const Kana& k);
char16_t pair_3055_from_3092(const Kana& k);
char16_t pair_3059_from_3061(const Kana& k);
char16_t pair_305d_from_308b(const Kana& k);
char16_t pair_305d_from_308d(const Kana& k);
char16_t pair_305f_from_306a(const Kana& k);    // four strokes
char16_t pair_305f_from_306a_2(const Kana& k);  // three strokes
char16_t pair_3061_from_3089(const Kana& k);
char16_t pair_3061_from_3092(const Kana& k);
char16_t pair_3064_from_308d(const Kana& k);
char16_t pair_3064_from_309d(const Kana& k);
char16_t pair_3064_from_3078(const Kana& k);
char16_t pair_3064_from_30d5(const Kana& k);
char16_t pair_3057_from_30ec(const Kana& k);
char16_t pair_3066_from_3068(const Kana& k);
char16_t pair_3066_from_3072(const Kana& k);
char16_t pair_3086_from_308f(const Kana& k);
char16_t pair_308c_from_308f(const Kana& k);
char16_t pair_306c_from_3081(const Kana& k);
char16_t pair_306d_from_308c(const Kana& k);
char16_t pair_307e_from_3082(const Kana& k);
char16_t pair_308b_from_3090(const Kana& k);
char16_t pair_308b_from_308d(const Kana& k);
char16_t pair_3089_from_308d(const Kana& k);

char16_t pair_30a2_from_30d5(const Kana& k);
char16_t pair_30a2_from_30de(const Kana& k);    // one stroke
char16_t pair_30a2_from_30de_2(const Kana& k);  // two strokes
char16_t pair_30a6_from_30e9(const Kana& k);
char16_t pair_30a8_from_30f1(const Kana& k);    // two or three strokes
char16_t pair_30a8_from_30f1_2(const Kana& k);  // one stroke
char16_t pair_30ab_from_30e4(const Kana& k);
char16_t pair_30b1_from_30af(const Kana& k);    // two strokes
char16_t pair_30b1_from_30af_2(const Kana& k);  // one stroke
char16_t pair_30b1_from_30c1(const Kana& k);
char16_t pair_30b3_from_30e6(const Kana& k);
char16_t pair_30bb_from_30d2(const Kana& k);
char16_t pair_30bb_from_30e4(const Kana& k);
char16_t pair_30bd_from_30af(const Kana& k);
char16_t pair_30c1_from_30ad(const Kana& k);
char16_t pair_30c1_from_30e2(const Kana& k);
char16_t pair_30c1_from_30f2(const Kana& k);
char16_t pair_30c4_from_30ef(const Kana& k);
char16_t pair_30c6_from_30c1(const Kana& k);
char16_t pair_30c6_from_30e9(const Kana& k);
char16_t pair_30ca_from_30e1(const Kana& k);
char16_t pair_30cb_from_30f3(const Kana& k);
char16_t pair_30cf_from_30eb(const Kana& k);
char16_t pair_30d8_from_30fd(const Kana& k);
char16_t pair_30de_from_30b9(const Kana& k);    // one stroke; also ヌ
char16_t pair_30de_from_30b9_2(const Kana& k);  // two strokes; also ヌ
char16_t pair_30e6_from_30f1(const Kana& k);
char16_t pair_30ea_from_30bd(const Kana& k);    // two strokes
char16_t pair_30ea_from_30bd_2(const Kana& k);  // one stroke
char16_t pair_30ef_from_30af(const Kana& k);

// The code that should come first, for a first candidate and its template's info; kUndecided leaves it there.
char16_t BasicHiraganaPairwise(const Kana& k, char16_t top, int info);
char16_t BasicKatakanaPairwise(const Kana& k, char16_t top, int info);
// Both are candidates, one of each script; this one comes first.
char16_t MixedKanaPairwise(const Kana& k, char16_t top, int info);

}  // namespace umber
