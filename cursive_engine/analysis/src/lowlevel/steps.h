// The steps of a word's analysis that follow the extraction of turning points, in the order in which AnalyzeLowData
// calls them. All work on the element list and answer 0 for success unless they say otherwise.
#pragma once

#include "lowlevel/types.h"

namespace lowlevel {

// Candidates for marks that only some languages have. Destroying what is already destroyed does nothing.
int CreateUmlData(_UM_MARKS_CONTROL* marks, int16_t capacity);
void DestroyUmlData(_UM_MARKS_CONTROL* marks);
int Sketch(low_type* low);

// What each stroke is as a whole: a dot, a bar, or part of a letter. Surgeon then leaves only what was found so.
int Pict(low_type* low);
int Surgeon(low_type* low);

int FindSideExtr(low_type* low);  // 1 for success

int Cross(low_type* low);

void UmPostcrossModify(low_type* low);
void UmResultMark(low_type* low);
void DotPostcrossModify(low_type* low);

int lk_cross(low_type* low);
int lk_duga(low_type* low);
void Adjust_I_U(low_type* low);
int xt_st_zz(low_type* low);
int RestoreColons(low_type* low);

int PostFindSideExtr(low_type* low);  // 1 for success

}  // namespace lowlevel
