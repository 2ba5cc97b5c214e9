/*
 * Turns short texts into candidates and blocks and back, so that a test can state input and
 * expected output as strings. ToBlocks cuts out the blocks and hands the texts of each to
 * ToCandidates; Text and Join write lists in the same form. A character becomes one unit of a text
 * and the reverse, so tests must keep to ASCII.
 */
#pragma once

#include <charconv>
#include <string>
#include <string_view>
#include <vector>

#include "hwr/multi_recognizer/block_aligner.h"

namespace kavrin::hwr {

// For tests: candidates as text "the text:score, b:2500" and a recognizer's blocks as "0-10 a:5000, b:2500; 20-30 c:1",
// each with its left and right bound in front.

inline std::vector<std::string_view> Split(std::string_view text, std::string_view separator) {
  // The parts are views into text. An empty text has none, and a separator at the very end adds
  // none.
  std::vector<std::string_view> parts;
  while (!text.empty()) {
    parts.push_back(text.substr(0, text.find(separator)));
    // No separator follows the last part, so min keeps the cut within the text.
    text.remove_prefix(std::min(text.size(), parts.back().size() + separator.size()));
  }
  return parts;
}

inline int32_t Number(std::string_view text) {
  int32_t number = 0;
  // Stops at the first character that doesn't belong to the number: "0-10 a" gives 0. Without a
  // number in front it stays 0.
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

inline Recognizer::Candidates ToCandidates(std::string_view text) {
  Recognizer::Candidates candidates;
  for (const std::string_view part : Split(text, ", ")) {
    const size_t colon = part.find(':');
    Recognizer::Candidate candidate;
    for (const char c : part.substr(0, colon)) candidate.text.PushBack(c);
    candidate.score = Number(part.substr(colon + 1));
    candidates.PushBack(std::move(candidate));
  }
  return candidates;
}

inline BlockAligner::Blocks ToBlocks(std::string_view text) {
  BlockAligner::Blocks blocks;
  for (const std::string_view part : Split(text, "; ")) {
    const size_t space = part.find(' ');
    Recognizer::Block block;
    // The right bound begins after the first hyphen, so the left one can't be negative.
    block.bound = {Number(part), 0, Number(part.substr(part.find('-') + 1)), 10};
    if (space != part.npos) block.candidates = ToCandidates(part.substr(space + 1));
    blocks.PushBack(std::move(block));
  }
  return blocks;
}

inline std::string Text(const WideString& text) { return std::string(text.begin(), text.end()); }

inline std::string Text(const Recognizer::Candidates& candidates) {
  std::string text;
  for (const auto& candidate : candidates) {
    if (!text.empty()) text += ", ";
    text += Text(candidate.text) + ':' + std::to_string(candidate.score);
  }
  return text;
}

template <typename T>
std::string Join(const MutableArray<T>& parts, std::string_view separator) {
  std::string text;
  for (const T& part : parts) {
    if (&part != parts.begin()) text += separator;
    text += Text(part);
  }
  return text;
}

}  // namespace kavrin::hwr
