/*
 * Turns the ink of one character into a list of codes, best first. RecognizeCharacter looks for a
 * gesture before anything else; failing that, Recognize classifies the ink, replaces classes by
 * codes and sends the list through the candidate steps, and at the end codes are mapped and folded
 * to the forms the model asks for. FindGesture runs the first part alone. Both need an open model
 * and enough work space, and both go on with the request as Restrict leaves it.
 */
#include "line_engine/character.h"

#include <algorithm>
#include <array>

#include "line_engine/character/candidate_steps.h"
#include "line_engine/character/gestures.h"
#include "line_engine/character/grid_features.h"
#include "line_engine/character/prepare.h"
#include "line_engine/character/search.h"

namespace line_engine {

namespace {

// The classes nearest to the ink, best first.
int Classify(const CharacterRequest& request, const InkPoint* ink, Candidate* found) {
  const CharacterModel& model = *request.model;
  std::array<uint8_t, kMaxFeatures> features;
  // Recognize takes the 0 for ink too small to measure and offers a full stop instead.
  if (!MeasureFeatures(*model.script, model.feature_type, ink, features.data())) return 0;
  Query query;
  Project(model, features.data(), &query);
  return Search(request, query, found);
}

// Reads the ink from the second stroke on as a letter and takes the first of the best three
// candidates that names a command.
Gesture FindCommand(const CharacterRequest& request, const InkPoint* ink, std::span<const StrokeBox> strokes) {
  if (!IsArchBeforeLetter(ink, strokes)) return kNoGesture;
  CharacterRequest letter = request;
  // The letter only names the command, so neither the caller's range nor the allowed codes may
  // keep it from being found.
  letter.range = request.model->range_mask;
  letter.count = 10;
  letter.allowed = {};
  Candidate found[kMaxCandidates];
  const int count = std::min(Classify(letter, ink + strokes[1].first, found), 3);
  for (int i = 0; i < count; i++) {
    // Search leaves class numbers in `code`; they have to be looked up before they mean a
    // character.
    const Gesture command = CommandOf(request.model->class_codes[static_cast<int>(found[i].code)]);
    if (command) return command;
  }
  return kNoGesture;
}

// What stands between the brackets, by a small classifier of its own: 3, 4, 5 or 0.
int ClassifyBrackets(const CharacterModel& model, const InkPoint* inner) {
  std::array<InkPoint, kMaxCharacterPoints> clean;
  if (!CleanInk(inner, clean)) return 0;
  const int strokes = NormalizeInk(*model.script, 4, clean.data());
  if (!strokes) return 0;
  std::array<uint8_t, kSideFeatures> features;
  MeasureSides(*model.script, clean.data(), features.data());
  const Column<int16_t> weights{model.bracket_weights};
  int values[4];
  for (int k = 0; k < 4; k++) {
    int sum = 0;
    for (int i = 0; i < kSideFeatures; i++) sum += features[i] * weights[4 * i + k];
    // Brings the sum to a byte around 128: a sum of 20480 gives 20 + 128 = 148.
    values[k] = std::clamp((sum >> 10) + 128, 0, 255);
  }
  // A shape counts only when its squared distance is below 10240. If none is that near, the answer
  // is 0.
  int best = -1, best_distance = 10240;
  for (int shape = 0; shape < 4; shape++) {
    int distance = 0;
    for (int k = 0; k < 4; k++) {
      const int d = values[k] - model.bracket_shapes[4 * shape + k];
      distance += d * d;
    }
    if (distance < best_distance) {
      best = shape;
      best_distance = distance;
    }
  }
  if (best < 0) return 0;
  const Script::Bracket& limits = model.script->brackets[best];
  if (best_distance > limits.max_distance || strokes < limits.min_strokes || strokes > limits.max_strokes) return 0;
  // Shapes 0, 1 and 2 give 3, 4 and 5, and shape 3 gives 5 as well.
  return std::min(best + 3, 5);
}

// Lower and upper case, narrow and wide forms become one where the model asks for it. A code that comes twice then
// keeps its better score.
int FoldCodes(const CharacterRequest& request, Candidate* list, int count) {
  const auto is_on = [&](uint32_t code) { return request.model->IsSwitchedOn(code, request.range, request.language); };
  const auto fold = [&](const auto& change) {
    // Works in place, as `kept` never passes `i`. Of equal codes the first one in the list stays.
    int kept = 0;
    for (int i = 0; i < count; i++) {
      const Candidate folded{change(list[i].code), list[i].distance};
      if (std::none_of(list, list + kept, [&](const Candidate& c) { return c.code == folded.code; })) {
        list[kept++] = folded;
      }
    }
    count = kept;
  };
  if (is_on('C')) {
    fold([](uint32_t c) { return c >= 'a' && c <= 'z' ? c - 32 : c; });
  } else if (is_on('c')) {
    fold([](uint32_t c) { return c >= 'A' && c <= 'Z' ? c + 32 : c; });
  }
  if (is_on(u'Ｆ')) {
    fold([](uint32_t c) -> uint32_t {
      // Printable ASCII moves as one block, 0x41 to 0xFF21 for instance; the signs below have no
      // common offset and are listed one by one.
      if (c >= 0x21 && c <= 0x7E) return c + 0xFEE0;
      switch (c) {
        case ' ':
          return 0x3000;
        case 0x00A2:
          return 0xFFE0;
        case 0x00A3:
          return 0xFFE1;
        case 0x00AC:
          return 0xFFE2;
        case 0x00AF:
          return 0xFFE3;
        case 0x00A6:
          return 0xFFE4;
        case 0x00A5:
          return 0xFFE5;
        case 0x20A9:
          return 0xFFE6;
        default:
          return c;
      }
    });
  }
  return count;
}

// A model has a map of one kind, so a call for another kind does nothing. Only the low 16 bits of
// a code are looked up, and a code without an entry stays.
void MapCodes(const CharacterModel& model, int kind, Candidate* list, int count) {
  if (model.code_map_kind != kind) return;
  for (int i = 0; i < count; i++) {
    const int at = model.code_map_keys.Find(list[i].code & 0xFFFF);
    if (at >= 0) list[i].code = kind == 2 ? model.code_map_values[at] : model.code_map_wide_values[at];
  }
}

// The allowed codes must be sorted ascending for the binary search. An empty list allows
// everything.
bool IsAllowed(const CharacterRequest& request, uint32_t code) {
  return request.allowed.empty() || std::binary_search(request.allowed.begin(), request.allowed.end(), code);
}

// Candidates as the search and all rules leave them.
int Recognize(const CharacterRequest& request, const InkPoint* ink, Candidate* list) {
  const CharacterModel& model = *request.model;
  int count = Classify(request, ink, list);
  if (!count) {
    // Even a dot is something.
    list[0] = {'.', 0};
    // The truth value serves as the count: 1 with the full stop in the list, 0 when the model
    // doesn't admit it.
    return model.Admits('.', request.range, request.language);
  }
  // The codes overwrite the classes in the list, but the next two steps still need both, in the
  // same order.
  uint32_t classes[kMaxCandidates];
  for (int i = 0; i < count; i++) {
    classes[i] = list[i].code;
    list[i].code = model.class_codes[static_cast<int>(classes[i])];
  }
  if (model.script->levels_scores) LevelLookAlikes(model, list, classes, count);
  // From here on the list may be longer and no longer match `classes`, so the later steps go by
  // codes alone. This is why `list` needs kMaxExpandedCandidates.
  if (model.conversion_keys.size) count = ConvertForms(model, list, classes, count);
  count = CheckSize(request, ink, list, count);
  if (request.box) CheckPlace(*request.box, ink, list, count);
  MapCodes(model, 2, list, count);
  // Has to follow the conversion and the map, since both can turn different candidates into the
  // same code.
  count = RemoveRepeated(list, count);
  if (model.script->levels_scores) ScaleDistances(model, list, count);
  return count;
}

CharacterRequest Restrict(const CharacterRequest& request) {
  CharacterRequest restricted = request;
  restricted.range &= request.model->range_mask;
  restricted.count = std::clamp(request.count, 1, kMaxCandidates);
  return restricted;
}

int FindGestureIn(const CharacterRequest& request, const InkPoint* ink) {
  const CharacterModel& model = *request.model;
  // One more than the 20 strokes that brackets may have, so that longer ink can be told apart.
  std::array<StrokeBox, 21> boxes;
  const int count = FindStrokes(ink, boxes);
  const std::span<const StrokeBox> strokes = std::span(boxes).first(count);
  if (count == 1) {
    const auto admits = [&](uint32_t code) { return model.Admits(code, request.range, request.language); };
    if (admits(kUpwardStroke) && IsUpwardStroke(ink, strokes[0])) return kUpwardStroke;
    return admits(kBackspace) ? FindStrokeGesture(*model.script, ink, strokes[0]) : kNoGesture;
  }
  // Two to five strokes can only be an editing command, six are no gesture, and 7 to 20 may be
  // writing between brackets.
  if (count <= 5) {
    return request.range & CharacterRequest::kEditCommands ? FindCommand(request, ink, strokes) : kNoGesture;
  }
  const bool brackets = model.bracket_weights && count >= 7 && count <= 20;
  if (!brackets || !IsBetweenBrackets(*model.script, ink, strokes)) return kNoGesture;
  // The first two strokes are the brackets, so what they enclose starts with the third.
  return ClassifyBrackets(model, ink + strokes[2].first);
}

bool HasRoom(const CharacterRequest& request) { return request.work.size_bytes() >= request.model->work_size; }

}  // namespace

int FindGesture(const InkPoint* ink, const CharacterRequest& request) {
  return request.model && *request.model && HasRoom(request) ? FindGestureIn(Restrict(request), ink) : kNoGesture;
}

Result RecognizeCharacter(const InkPoint* ink, const CharacterRequest& original, CharacterResult* result) {
  result->count = 0;
  if (!original.model || !*original.model) return kNoModel;
  if (!HasRoom(original)) return kWorkSpaceTooSmall;
  const CharacterRequest request = Restrict(original);
  const CharacterModel& model = *request.model;
  Candidate* out = result->candidates;

  const int gesture = FindGestureIn(request, ink);
  // These three results are no codes but choose a row of ten: 4 takes entries 10 to 19. A zero
  // ends a row early.
  if (gesture >= 3 && gesture <= 5) {
    while (result->count < std::min(request.count, 10)) {
      const uint16_t code = model.bracket_codes[10 * (gesture - 3) + result->count];
      if (!code) break;
      out[result->count++] = {code, 0};
    }
    return result->count ? kSuccess : kNothing;
  }
  // A gesture that isn't allowed isn't an error: the ink goes on to be read as a character.
  if (gesture && IsAllowed(request, gesture)) {
    out[result->count++] = {static_cast<uint32_t>(gesture), 0};
    return kSuccess;
  }

  Candidate list[kMaxExpandedCandidates];
  const int count = std::min(Recognize(request, ink, list), request.count);
  // A gesture stands alone, or not at all.
  for (int i = 0; i < count; i++) {
    // Codes up to 32 are gestures here. A list of 13 and a gives 13 alone, while a, 13 and b give
    // a and b.
    if (list[i].code > 32 || !i) out[result->count++] = list[i];
    if (list[0].code <= 32) break;
  }
  if (!result->count) return kNothing;
  // With a list of allowed codes the results stay as they are, since a changed code might not be
  // on it.
  if (request.allowed.empty()) {
    MapCodes(model, 4, out, result->count);
    result->count = FoldCodes(request, out, result->count);
  }
  return kSuccess;
}

}  // namespace line_engine
