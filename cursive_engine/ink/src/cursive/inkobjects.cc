// The part of CInkData that keeps texts and images.
#include "cursive/inkdata.h"

namespace cursive {
namespace {

template <typename T>
int IndexOf(const ElementArray<T>& elements, const T* element) {
  // Compares addresses, not content, so a copy of an object isn't found.
  for (int i = 0; i < elements.GetSize(); ++i) {
    if (elements[i].get() == element) return i;
  }
  return -1;
}

// An index outside appends. The new object is the old one in another state, also for the undo history.
template <typename T>
int Place(ElementArray<T>& objects, std::unique_ptr<T> object, int index) {
  if (index < 0 || index >= objects.GetSize()) return objects.Add(std::move(object));
  // Entries of the undo history refer to an object by number, so the new one takes over the old
  // number, and it must do so before the old object is destroyed on the next line.
  object->number.Inherit(objects[index]->number);
  objects[index] = std::move(object);
  return index;
}

// Makes no undo entry, so neither do the single deletes of texts and images built on it.
template <typename T>
bool Delete(ElementArray<T>& objects, int index) {
  if (index < 0 || index >= objects.GetSize()) return false;
  objects.RemoveAt(index);
  return true;
}

template <typename T>
T* HitTest(T* object, int index, double x, double y, POINTS point) {
  // A point on the frame itself misses: at x = 5 with width 10, 5 and 15 are outside. The sum is
  // taken as double, so a large frame can't overflow an int.
  if (!(x < point.x && point.x < x + object->width && y < point.y && point.y < y + object->height)) return nullptr;
  object->hitTestIndex = index;
  return object;
}

}  // namespace

// Texts.

CTextObject* CInkData::AddTextObject(int x, int y, int width, int height, uint32_t valueA, const tagLOGFONTW* font,
                                     const char16_t* text, int index) {
  auto object = std::make_unique<CTextObject>(x, y, width, height, font, text);
  object->valueA = valueA;
  if (const CTextObject* old = GetTextObject(index)) {
    CUndoData* record = Recording(kTextsChanged);
    // The old text is copied once per record, at its first change, so undo goes back to the state
    // before the recording. The copy has to be made before Place, which destroys the old text.
    if (record != nullptr && record->IsFirstChange(old->number)) {
      record->texts.push_back({old->number, index, std::make_unique<CTextObject>(*old)});
    }
  } else if (CUndoData* record = Recording(kTextsAdded)) {
    record->texts.push_back({object->number, 0, nullptr});
  }
  return GetTextObject(Place(content_.texts, std::move(object), index));
}

bool CInkData::DeleteTextObject(int index) { return Delete(content_.texts, index); }

bool CInkData::DeleteAllTextObjects(bool recordUndo) {
  if (TextsTotal() == 0) return false;
  auto record = std::make_unique<CUndoData>(kTextsDeleted);
  for (int i = 0; i < TextsTotal(); ++i) {
    // The copy has no user data: that is the host's to free now.
    const CTextObject& text = *GetTextObject(i);
    record->texts.push_back({text.number, i, std::make_unique<CTextObject>(text)});
  }
  content_.texts.SetSize(0);
  if (recordUndo) Record(std::move(record));
  return true;
}

CTextObject* CInkData::GetTextObject(POINTS point) const {
  // Where texts overlap, the first one is found; for images it is the last, as that search runs
  // backward.
  for (int i = 0; i < TextsTotal(); ++i) {
    CTextObject* text = GetTextObject(i);
    if (HitTest(text, i, text->x, text->y, point)) return text;
  }
  return nullptr;
}

int CInkData::GetTextObjectIndex(const CTextObject* object) const { return IndexOf(content_.texts, object); }

bool CInkData::SetTextFrame(int index, int x, int y, int width, int height) {
  CTextObject* text = GetTextObject(index);
  if (text != nullptr) text->SetFrame(x, y, width, height);
  return text != nullptr;
}

// Images.

int CInkData::AddImageObject(int x, int y, int width, int height, uint32_t hostValue, int zOrder, void* bytes,
                             uint32_t size, void* userData, int index) {
  CImageObject* old = GetImageObject(index);
  ImageBytes content;
  // The caller may pass the very block that the image being replaced holds. It is moved over then,
  // since a second ImageBytes on the same block would make two owners.
  if (old != nullptr && bytes != nullptr && old->bytes.data() == bytes) {
    content = std::move(old->bytes);
    content.Shrink(size);
  } else {
    content = ImageBytes(bytes, size);
  }
  auto object = std::make_unique<CImageObject>(x, y, width, height, std::move(content), userData);
  object->zOrder = zOrder;
  object->hostValue = hostValue;
  return Place(content_.images, std::move(object), index);
}

CImageObject* CInkData::AddImageObject(int x, int y, int width, int height, const char* path) {
  auto object = std::make_unique<CImageObject>(x, y, path, width, height);
  // Without a path the image is still added, but no undo entry is made.
  if (path != nullptr) {
    // An undo step of its own, unless one of added images is being recorded.
    auto step = std::make_unique<CUndoData>(kImagesAdded);
    // With such a recording open, the entry goes there and step reaches Record empty.
    CUndoData* open = Recording(kImagesAdded);
    (open != nullptr ? open : step.get())->images.push_back({object->number, 0, nullptr});
    Record(std::move(step));
  }
  return GetImageObject(content_.images.Add(std::move(object)));
}

bool CInkData::DeleteImageObject(int index) { return Delete(content_.images, index); }

// No undo step is made, unlike in DeleteAllTextObjects(true).
bool CInkData::DeleteAllImageObjects() {
  const bool any = ImagesTotal() > 0;
  content_.images.SetSize(0);
  return any;
}

CImageObject* CInkData::GetImageObject(POINTS point) const {
  for (int i = ImagesTotal() - 1; i >= 0; --i) {
    CImageObject* image = GetImageObject(i);
    if (HitTest(image, i, image->corners[0].x, image->corners[0].y, point)) return image;
  }
  return nullptr;
}

int CInkData::GetImageObjectIndex(const CImageObject* object) const { return IndexOf(content_.images, object); }

// The frame changes without an undo entry; false means there is no image at index.
bool CInkData::SetImageFrame(int index, int x, int y, int width, int height) {
  CImageObject* image = GetImageObject(index);
  if (image != nullptr) image->SetFrame(x, y, width, height);
  return image != nullptr;
}

}  // namespace cursive
