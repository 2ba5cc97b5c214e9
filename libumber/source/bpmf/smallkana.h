#pragma once

#include <span>

#include "common/records.h"

// Small kana are written like the others: only their size and their place tell them.
namespace umber {

// Every kana that has a small form gets it as a neighbour with the same distance, before it or behind it.
void kavInsertSmallKanaToCand(tagKAVRESULT& result, bool small_first);

// The characters of a line: those that are small and low beside their neighbours get the small form first.
void ConvertSmallKana(std::span<tagKAVRESULT* const> line);

}  // namespace umber
