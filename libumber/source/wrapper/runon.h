#pragma once

#include "common/records.h"
#include "hwr/recognizer/recognizer.h"

// Lines whose characters touch or stand close: the ink is cut into word segments, and every span of their blocks is
// read as one character.
namespace umber {

// Lets the engine choose among the readings: the number of characters written to results, at most max.
int MRunonRecognize(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max);

// Korean lines: keeps the readings, a matrix for each word, for the framework's path search.
void MRunonRecognize(const tagKAVRC& rc, const tagKAVINK& ink);
bool HasHwrMatrix();
// Moves them to out, whose own go.
void MGetHwrMatrix(kavrin::MutableArray<kavrin::hwr::Recognizer::BlockMatrix>& out);
void ClearHwrMatrix();

}  // namespace umber
