#pragma once

#include "wesra/records.h"

// The last step of an analysis: one form for each particle and ending, or the forms as they were written.
namespace kavrin::wesra {

void NormaliseForms(Work* work);
void RebuildEndings(Work* work);

}  // namespace kavrin::wesra
