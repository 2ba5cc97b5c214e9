#pragma once

#include <memory>
#include <string>
#include <vector>

#include "bpmf/kananet.h"
#include "umber/learn/template_learning.h"

namespace models {

// The net that tells plain kana by their looks, learnt from these letters in some ten seconds.
std::unique_ptr<umber::KanaNet::Weights> LearnKanaLooks(const std::vector<WrittenLetter>& letters);

// Prints for each script what share of its letters the net tells from the others.
void PrintKanaLooks(const umber::KanaNet::Weights& weights, const std::vector<WrittenLetter>& letters);

// Writes the numbers as the library includes them. False, with a message on standard error, when it can't.
bool WriteKanaLooks(const umber::KanaNet::Weights& weights, const std::string& path);

}  // namespace models
