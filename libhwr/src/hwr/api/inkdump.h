#pragma once

#include "hwr/context/resultobject.h"
#include "hwr/trace.h"

namespace kavrin::api {

// Writes a recognised ink with its text to a new file "ink_<number>.vnk". The directory is made if it is missing; its
// name ends with "/". A failure is logged.
void WriteInkToFile(const String& directory, const hwr::Trace& trace, const hwr::ResultObject& result);

}  // namespace kavrin::api
