#pragma once

#include <array>
#include <functional>
#include <vector>

#include "umber/learn/stroke_shape.h"

namespace models {

// Writers from this number on are the project's drawings.
inline constexpr int kFirstDrawing = 1000;

// What somebody wrote, prepared.
struct WrittenLetter {
  char16_t letter;
  int writer;
  std::vector<InkStroke> strokes;
  StrokeShape shape;
};

struct LearntTemplate {
  char16_t letter;
  StrokeShape shape;
};
// By number of strokes, less 1.
using LearntTemplates = std::array<std::vector<LearntTemplate>, umber::kMaxCharacterStrokes>;

struct FirstPlan {
  // What is made of a letter's strokes. False when nothing compares them with templates.
  std::function<bool(char16_t letter, const std::vector<InkStroke>& strokes, StrokeShape* shape)> prepare;
  size_t most;      // templates of a letter, for people's own manners
  size_t most_odd;  // and for what others might do: lift the pen elsewhere, join strokes
  // Learning will mend templates that are means of unlike letters. Otherwise there are none.
  bool is_mended;
};

// Templates that are like many people's letters. Each is the mean of several people's, or else a drawing.
LearntTemplates ChooseFirst(const FirstPlan& plan, const std::vector<WrittenLetter>& letters);

// Moves each letter's templates towards what people write, and away from what is taken for that letter.
void Learn(umber::tagTemplate id, const std::vector<WrittenLetter>& letters, LearntTemplates* templates);

// The characters that requests ask for together.
int KindOf(char16_t letter);

// Whether the nearest template among those of its kind, or among all, has the same letter.
bool IsRead(const LearntTemplates& templates, const WrittenLetter& letter, bool among_all);

}  // namespace models
