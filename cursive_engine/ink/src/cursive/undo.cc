/*
 * Takes back the last recorded change to the ink and hands its reverse to an opposite history, so
 * that two histories, each the other's opposite, make undo and redo. Records find their elements
 * by life number, not by index, since other changes shift the indexes. Elements that have gone
 * meanwhile are passed over. When the same ink comes back as new objects, Detach first notes which
 * elements the records name, and Attach later gives those numbers to their counterparts.
 */
#include "cursive/undo.h"

#include <algorithm>
#include <climits>
#include <map>
#include <unordered_map>
#include <unordered_set>

#include "cursive/files.h"

namespace cursive {
namespace {

template <typename T>
using Steps = std::vector<UndoElement<T>>;

// The indexes hold only until an element is inserted or removed.
template <typename T>
std::unordered_map<uint64_t, int> IndexByNumber(const ElementArray<T>& elements) {
  std::unordered_map<uint64_t, int> indexes;
  for (int i = 0; i < elements.GetSize(); ++i) indexes[elements[i]->number] = i;
  return indexes;
}

// Puts deleted elements back and names them.
template <typename T>
Steps<T> PutBack(ElementArray<T>& elements, Steps<T>& steps) {
  Steps<T> reverse;
  reverse.reserve(steps.size());
  // Room is made before the first element goes in, so that running out of memory can't leave half
  // of them back.
  elements.Reserve(elements.GetSize() + static_cast<int>(steps.size()));
  const auto present = IndexByNumber(elements);
  for (auto& [number, index, kept] : steps) {
    // An element that is there already isn't put in twice.
    if (present.contains(number)) continue;
    // Older records know the element by this number, so it must have it again.
    kept->number.Inherit(number);
    // Steps go in as listed, each index counting those already back. With A and D left, B at 1 and
    // then C at 2 give A, B, C, D; C first would give A, B, D, C. An index past the end means the
    // end.
    elements.InsertAt(std::min(index, elements.GetSize()), std::move(kept));
    reverse.push_back({number, index, nullptr});
  }
  return reverse;
}

template <typename T>
Steps<T> TakeOutAdded(ElementArray<T>& elements, const Steps<T>& steps) {
  // Only the numbers matter here, not the indexes. As a set they also count a number named twice
  // once.
  std::unordered_set<uint64_t> added;
  for (const auto& step : steps) added.insert(step.number);
  return TakeOut(elements, static_cast<int>(added.size()), [&](const T& e) { return added.contains(e.number); });
}

// `exchange` gives an element the kept state and keeps the present one.
template <typename T, typename Exchange>
Steps<T> Change(ElementArray<T>& elements, Steps<T>& steps, Exchange exchange) {
  Steps<T> reverse;
  reverse.reserve(steps.size());
  const auto indexes = IndexByNumber(elements);
  for (auto& step : steps) {
    const auto found = indexes.find(step.number);
    if (found == indexes.end()) continue;
    exchange(elements[found->second], step.kept);
    // After the exchange the step holds the state from before, which makes it the reverse without
    // another copy.
    reverse.push_back(std::move(step));
  }
  return reverse;
}

template <typename T>
Steps<T> ChangeObjects(ElementArray<T>& elements, Steps<T>& steps) {
  return Change(elements, steps, [](std::unique_ptr<T>& object, std::unique_ptr<T>& kept) {
    // The kept object takes the place of the present one, so it needs its number first, or later
    // steps wouldn't find it. The address of the element changes with the swap.
    kept->number.Inherit(object->number);
    object.swap(kept);
  });
}

void ExchangeShape(std::unique_ptr<CVStroke>& stroke, std::unique_ptr<CVStroke>& kept) {
  // From the inside out: kept gives up its points, the stroke takes them and gives up its own, and
  // kept receives those. Thus nothing is copied, and a scaling under way is stored before it is
  // exchanged.
  kept->SetShape(stroke->SetShape(kept->SetShape({})));
}

void ExchangeColour(std::unique_ptr<CVStroke>& stroke, std::unique_ptr<CVStroke>& kept) {
  std::swap(stroke->width, kept->width);
  std::swap(stroke->colour, kept->colour);
}

// Texts and images that a file leaves out have no place.
template <typename T>
std::vector<std::pair<int, T*>> Places(const ElementArray<T>& objects) {
  std::vector<std::pair<int, T*>> places;
  for (const auto& object : objects) {
    // Places count only objects with content: of a text, an empty one and another text, the last
    // has place 1.
    if (object->HasContent()) places.push_back({static_cast<int>(places.size()), object.get()});
  }
  return places;
}

template <typename T>
void NotePlaces(const ElementArray<T>& objects, const std::unordered_set<uint64_t>& named,
                std::vector<std::pair<uint64_t, int>>* notes) {
  for (const auto& [place, object] : Places(objects)) {
    if (named.contains(object->number)) notes->push_back({object->number, place});
  }
}

template <typename T>
void FindPlaces(const ElementArray<T>& objects, std::vector<std::pair<uint64_t, int>>* notes) {
  const auto present = IndexByNumber(objects);
  const auto places = Places(objects);
  for (const auto& [number, place] : *notes) {
    // A number still present means the object itself is still there. A place beyond the end
    // belongs to none and is passed over.
    if (!present.contains(number) && place < static_cast<int>(places.size())) {
      places[place].second->number.Inherit(number);
    }
  }
  notes->clear();
}

}  // namespace

void CUndoAction::Add(std::unique_ptr<CUndoData> record) {
  record->changed = {};
  records_.push_back(std::move(record));
  DropOldest();
}

void CUndoAction::DropOldest() {
  // The newest record is at the back, so with 10 levels and 12 records the first two go.
  const int surplus = static_cast<int>(records_.size()) - levels_;
  if (surplus > 0) records_.erase(records_.begin(), records_.begin() + surplus);
}

void CUndoAction::SetUndoLevel(int levels) {
  // Below 1 means 10, and more than 100 means 100. A lower level drops records at once.
  levels_ = levels < 1 ? 10 : std::min(levels, 100);
  DropOldest();
}

bool CUndoAction::DoUndo(InkContent& content, CUndoAction* opposite) {
  if (records_.empty()) return false;
  // Memory is taken before anything changes: without it the step stays.
  CUndoData* const record = records_.back().get();
  opposite->records_.reserve(opposite->records_.size() + 1);
  auto reverse = std::make_unique<CUndoData>(0);
  // Deleting and adding are each other's reverse, while a change is its own, since exchanging
  // twice restores the first state.
  switch (record->type) {
    case kStrokesDeleted:
      reverse->type = kStrokesAdded;
      for (auto& step : record->strokes) {
        step.index = INT_MAX;  // they go to the end
        step.kept->Set(CVStroke::kSelected, false);
      }
      reverse->strokes = PutBack(content.strokes, record->strokes);
      break;
    case kStrokesAdded:
      reverse->type = kStrokesDeleted;
      // The elements taken out go into the reverse, from where a redo puts them back.
      reverse->strokes = TakeOutAdded(content.strokes, record->strokes);
      break;
    case kStrokesReshaped:
      reverse->type = kStrokesReshaped;
      reverse->strokes = Change(content.strokes, record->strokes, ExchangeShape);
      break;
    case kStrokesColoured:
      reverse->type = kStrokesColoured;
      reverse->strokes = Change(content.strokes, record->strokes, ExchangeColour);
      break;
    case kTextsChanged:
      reverse->type = kTextsChanged;
      reverse->texts = ChangeObjects(content.texts, record->texts);
      break;
    case kTextsDeleted:
      reverse->type = kTextsAdded;
      reverse->texts = PutBack(content.texts, record->texts);
      break;
    case kTextsAdded:
      reverse->type = kTextsDeleted;
      reverse->texts = TakeOutAdded(content.texts, record->texts);
      break;
    case kTextMoved:
      // A move only sets the old frame and exchanges nothing, so the steps that Change answers
      // aren't kept and the reverse stays without any.
      Change(content.texts, record->texts,
             [](const auto& text, const auto& kept) { text->SetFrame(kept->x, kept->y, kept->width, kept->height); });
      break;
    case kImagesChanged:
      reverse->type = kImagesChanged;
      reverse->images = ChangeObjects(content.images, record->images);
      break;
    case kImagesDeleted:
      reverse->type = kImagesAdded;
      reverse->images = PutBack(content.images, record->images);
      break;
    case kImagesAdded:
      reverse->type = kImagesDeleted;
      reverse->images = TakeOutAdded(content.images, record->images);
      break;
    case kImageMoved:
      Change(content.images, record->images, [](const auto& image, const auto& kept) {
        image->SetFrame(kept->corners[0].x, kept->corners[0].y, kept->width, kept->height);
      });
      break;
  }
  // Only now, as `record` points into records_. The step is used up even if none of its elements
  // was found.
  records_.pop_back();
  if (!reverse->IsEmpty()) opposite->Add(std::move(reverse));
  return true;
}

void CUndoAction::Detach(const InkContent& content) {
  std::unordered_set<uint64_t> named;
  for (const auto& record : records_) {
    for (const auto& step : record->strokes) named.insert(step.number);
    for (const auto& step : record->texts) named.insert(step.number);
    for (const auto& step : record->images) named.insert(step.number);
  }
  std::map<Trace, int> equal;
  for (const auto& stroke : content.strokes) {
    Trace trace = QuarterTrace(*stroke);
    // Strokes with equal traces are told apart by their order: the first has place 0, the next 1.
    // Strokes that no record names count too, because Attach counts them all.
    const int place = equal[trace]++;
    if (named.contains(stroke->number)) strokes_.push_back({stroke->number, std::move(trace), place});
  }
  NotePlaces(content.texts, named, &texts_);
  NotePlaces(content.images, named, &images_);
}

// Expects the ink that Detach saw, with equal strokes, texts and images in the same order. The
// notes are emptied at the end, so they serve once.
void CUndoAction::Attach(InkContent& content) {
  const auto present = IndexByNumber(content.strokes);
  std::map<Trace, std::vector<CVStroke*>> strokes;
  for (const auto& stroke : content.strokes) strokes[QuarterTrace(*stroke)].push_back(stroke.get());
  for (const auto& [number, trace, place] : strokes_) {
    const auto found = strokes.find(trace);
    // A stroke that kept its number needs no match, and one whose trace isn't found stays unknown
    // to the records, which then pass over it.
    if (present.contains(number) || found == strokes.end()) continue;
    if (place < static_cast<int>(found->second.size())) found->second[place]->number.Inherit(number);
  }
  strokes_.clear();
  FindPlaces(content.texts, &texts_);
  FindPlaces(content.images, &images_);
}

}  // namespace cursive
