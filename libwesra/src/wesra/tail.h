#pragma once

#include <string_view>

#include "wesra/records.h"

// Cuts particles and endings from the tail of a Hangul word. A particle or an ending can begin at several places; each
// gives an analysis of its own.
namespace kavrin::wesra {

enum class WholeWord { kNeither, kParticle, kEnding };

// Adds every analysis that the forms allow. Whether their stems exist is asked later (stems.h). Answers what the word
// as a whole may be.
WholeWord IsolateTail(std::string_view text, ZelmWord* word, Work* work);

// 0 ordinary, 1 form behind a vowel, 2 로, 3 a dropped copula; by the particle's first syllable.
int ParticleType(Syllable first);

// Rebuilds contracted particles: 학교서 is 학교에서.
void RebuildParticles(Work* work);

}  // namespace kavrin::wesra
