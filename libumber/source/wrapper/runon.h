#pragma once

#include "common/records.h"
#include "hwr/recognizer/recognizer.h"

namespace umber {

// Reads a Korean line, whose characters touch or stand close: the ink is cut into words, and every span of a word's
// blocks is read as one character. Appends a matrix for each word, for the framework's path search. False without
// memory.
bool MReadKoreanWords(const tagKAVRC& rc, const tagKAVINK& ink,
                      kavrin::MutableArray<kavrin::hwr::Recognizer::BlockMatrix>& words);

}  // namespace umber
