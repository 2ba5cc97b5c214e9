#pragma once

#include <cstdint>
#include <span>

#include "hwr/recognizer/recognizer.h"

// What the scripts' rules on the candidates of a cell have in common.
namespace kavrin::hwr {

// The class bits (MainSub::Class) of a cell's strokes, each kind united. Main strokes are the body of a character, sub
// strokes its marks and dots.
struct CellClasses {
  uint32_t main = 0;
  uint32_t sub = 0;
  uint32_t sub_count = 0;
  uint32_t all() const { return main | sub; }
};

// False when the strokes weren't classified.
bool GetCellClasses(const FeatureMap& features, const Segmentation::Cell& cell, CellClasses* classes);

// Whether one of the candidates is among these characters. Where no rule applies, the features needn't be measured.
bool HasAnyOf(std::u16string_view characters, const Recognizer::Candidates& candidates);

// Lowers all scores by the cell's merge penalty in percent.
void ApplyPenalty(const Segmentation::Cell& cell, Recognizer::Candidates& candidates);

// Takes a share off a score.
void Lower(double share, int32_t* score);
inline void Halve(int32_t* score) { Lower(0.5, score); }
inline void CutScore(int32_t* score) { Lower(0.1, score); }

inline int64_t Height(const Segmentation::Cell& cell) { return cell.bound.Height(); }

inline int64_t Width(const Segmentation::Cell& cell) { return cell.bound.Width(); }

// 1 for what begins above the middle of the line's core zone, as letters and the dot of an i do, -1 for what begins
// below it, as a full stop; 0 without a zone.
int GetPlace(const FeatureMap& features, const Rect& bound);

// The accents and dots of a letter: strokes much smaller than the cell and wholly above the others. 0 without any other
// stroke or when the strokes weren't measured.
struct Marks {
  uint32_t count = 0;
  bool first = false;    // all were written before the rest
  bool is_long = false;  // one of them is longer than a dot
  uint64_t above = 0;    // a bit for each of the cell's strokes
  int32_t tail = -1;     // that of the cell's strokes that hangs below the others, as a cedilla does

  bool IsAbove(uint32_t stroke) const { return stroke < 64 && (above >> stroke & 1) != 0; }
};
Marks GetMarks(const FeatureMap& features, const Segmentation::Cell& cell);

// Whether a stem ends above the dot, as in "!".
bool IsUnderStem(const FeatureMap& features, const Rect& dot);

// Whether a cell is a stroke far smaller than the letters beside it, and below their middle. Only what is higher than
// `least_letter` times its size counts as a letter.
bool IsLowDot(const FeatureMap& features, const Segmentation::Cell& cell, int64_t least_letter = 2);

// Halves the scores of letters and digits where a short stroke begins so low in its line that it is a full stop or a
// comma.
void CheckLowMark(const FeatureMap& features, const Segmentation::Cell& cell, Recognizer::Candidates& candidates);

// Halves the scores of letters and digits that leave out a full stop, a comma or the dot of "!": the template matcher
// takes no notice of dots. Also those of full stops and commas that stand as high as the dot of an i.
void CheckStops(const FeatureMap& features, const Segmentation::Cell& cell, Recognizer::Candidates& candidates);

// What Latin and Cyrillic ask of the signs " ' , . : ; given a cell's number of strokes and all their classes. Other
// characters keep their score.
void CheckPunctuation(WideChar sign, size_t strokes, uint32_t classes, int32_t* score);

// The main strokes of a cell, and the rows from the top of the highest to the bottom of the lowest.
struct MainStrokes {
  uint32_t count = 0;
  uint32_t count_in_ink = 0;
  int32_t top = INT32_MAX;
  int32_t bottom = INT32_MIN;
};

// False when the strokes weren't measured, and when the ink has no others.
bool GetMainStrokes(const FeatureMap& features, const Segmentation::Cell& cell, MainStrokes* main);

// Takes a little off letters of the wrong case, so that it isn't chance which of two letters with one shape comes
// first. The height tells the case, except for a character on its own, which has nothing to be tall or small against.
void CheckCase(const FeatureMap& features, const Segmentation::Cell& cell, std::u16string_view capitals,
               std::u16string_view small_letters, Recognizer::Candidates& candidates);

// Where Latin letters differ from their capitals only in size, the better score goes to the one that is as high as the
// ink in its writing area. Nothing without an area. Leaves the order.
void TellCaseByArea(const Rect& ink, const Rect& area, std::span<Recognizer::Candidate> candidates);

// Signs of one stroke often differ in nothing but size and place: "," is a low tick, "'" a high one and "/" a long one.
// Lowers those that stand elsewhere in the writing area. Nothing without an area. Leaves the order.
void TellSignsByArea(const Rect& ink, const Rect& area, std::span<Recognizer::Candidate> candidates);

}  // namespace kavrin::hwr
