#pragma once

#include "line_engine/character.h"

namespace line_engine {

// What happens to the candidates of one character between the search and the result. The candidates carry codes now;
// `classes` has their classes in the same order.

// Levels the distances of look-alikes, so that a group's members don't stand apart by chance, and settles a few pairs.
void LevelLookAlikes(const CharacterModel& model, Candidate* list, uint32_t* classes, int count);

// Simplified forms become traditional ones or the other way round, where the classes say so. One may become several:
// `list` takes kMaxExpandedCandidates. Returns how many there are; a form without its counterpart is left out.
int ConvertForms(const CharacterModel& model, Candidate* list, const uint32_t* classes, int count);

// Settles what shape alone can't: dots, commas, quotes and brackets by their size and strokes, and by their place in
// the writing box when there is one. Returns how many there are: a gesture that can't be one goes.
int CheckSize(const CharacterRequest& request, const InkPoint* ink, Candidate* list, int count);
void CheckPlace(const WritingBox& box, const InkPoint* ink, Candidate* list, int count);

// Turns distances into scores that compare between characters of different kinds, from 0 to 65,535; smaller is better.
void ScaleDistances(const CharacterModel& model, Candidate* list, int count);

}  // namespace line_engine
