#pragma once

#include "wesra/records.h"

namespace kavrin::wesra {

// Reads the word files that the options ask for from Options::directory: with use_frequent_words hfwords.dic, with
// use_stop_words the list of that name, which may have a path of its own. A missing hfwords.dic leaves its words empty;
// without stop words the answer is false and the error kNoStopWords.
bool LoadWordFiles(Work* work);

}  // namespace kavrin::wesra
