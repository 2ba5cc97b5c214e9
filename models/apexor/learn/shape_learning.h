#pragma once

#include <memory>
#include <string>
#include <vector>

#include "apexor/learn/sample.h"
#include "hwr/apexor/shape_net.h"

namespace models {

// The net that tells characters by their looks, learnt from samples of ASCII, or of Hebrew where `bits` are its own.
// They also tell how ink is prepared.
std::unique_ptr<SCRB::ShapeNet::AsciiWeights> LearnShapes(const std::vector<Sample>& samples, uint32_t bits);

// Prints for each kind of characters what share the net tells from the others of that kind.
void PrintShapeRates(const SCRB::ShapeNet::AsciiWeights& weights, const std::vector<Sample>& samples, uint32_t bits);

// Writes the numbers as the library includes them. False, with a message on standard error, when it can't.
bool WriteShapes(const SCRB::ShapeNet::AsciiWeights& weights, uint32_t bits, const std::string& path);

}  // namespace models
