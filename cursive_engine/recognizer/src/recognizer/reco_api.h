// What scrb/hwr.h shares with scrb/reco.h.
#pragma once

#include <memory>
#include <string>

#include "dictionary/pzdict.h"

namespace recognizer {

// The reading of words that can't be read.
const std::string& ErrorText();

// An image tells its own length. Null makes an empty dictionary.
std::unique_ptr<dictionary::PzDict> LoadDictImage(const void* image);

}  // namespace recognizer
