#pragma once

// The generated table of spacing pairs, written with printable characters.
namespace kavrin::wesra {

// For each syllable of KS C 5601 and one more, three digits to the base 64 (from '0'): where the pairs that begin with
// it start.
extern const char kSpacingHeads[];

// Six characters a pair, sorted: the second syllable's code without the top bits, and the counts of SpacingPair from
// '!'.
extern const char kSpacingPairs[];

}  // namespace kavrin::wesra
