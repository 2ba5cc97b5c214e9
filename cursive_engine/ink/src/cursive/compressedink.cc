// Compressed ink: docs/formats/compressed-ink.md. Strokes are kept in quarters of a unit, as small steps from point to
// point; a longer step begins a new record that continues the stroke.
#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "cursive/files.h"

namespace cursive {
namespace {

constexpr uint32_t kMagic = 'Z' | 'Q' << 8 | 'K' << 16 | 'N' << 24;
constexpr uint32_t kVersion = '1' | '.' << 8 | '0' << 16 | uint32_t{'4'} << 24;
constexpr uint32_t kVersion100 = '1' | '.' << 8 | '0' << 16 | uint32_t{'0'} << 24;
constexpr uint32_t kVersion101 = '1' | '.' << 8 | '0' << 16 | uint32_t{'1'} << 24;

// The four high bits of a byte, where versions 1.00 and 1.01 keep the colour index, reach from 0
// to 15. The reader's colour array has this size too.
constexpr uint32_t kMaxColours = 16;
// The count of steps is kept in 16 bits. With its starting point, a full record holds 65535
// points.
constexpr int kMaxSteps = 65534;  // of a record

enum FileFlags : uint8_t { kTexts = 0x01, kImages = 0x02, kAlwaysSet = 0x04, kZOrders = 0x08, kWithPressures = 0x10 };

enum RecordFlags : uint8_t {
  kContinues = 0x01,  // the stroke of the record before
  kSameStyle = 0x02,  // width and colour are left out
  kWide = 0x04,       // steps up to 15, with a table of signs
  kNarrow = 0x08,     // steps up to 7, with their signs
  kShortCount = 0x10,
  kRelative = 0x20,  // starts near the end of the record before
  kOnePoint = 0x40,
  kNotRecognizable = 0x80
};

// Takes 16 bytes whatever the count of records, so the writer can overwrite it in place. The count
// is split into halves: 70000 records give low 4464 and high 1.
struct Header {
  uint32_t magic = kMagic;
  uint32_t version = kVersion;
  uint32_t records = 0;
  uint8_t flags = 0;
  uint8_t colours = 0;

  bool Write(CCVStream& s) const {
    return s.Put(magic) && s.Put(version) && s.Put(uint16_t{0}) && s.Put(static_cast<uint16_t>(records)) &&
           s.Put(flags) && s.Put(colours) && s.Put(static_cast<uint16_t>(records >> 16));
  }

  // The version is not checked but kept, because ReadStyle depends on it. Refusing more than 16
  // colours here keeps the reader's loop within its colour array.
  bool Read(CCVStream& s) {
    uint16_t unused, low, high;
    if (!s.Get(&magic) || !s.Get(&version) || !s.Get(&unused) || !s.Get(&low) || !s.Get(&flags) || !s.Get(&colours) ||
        !s.Get(&high)) {
      return false;
    }
    records = low | uint32_t{high} << 16;
    return magic == kMagic && colours <= kMaxColours;
  }
};

using QuarterPoint = std::pair<int32_t, int32_t>;

// Collects the colours first, then turns each stroke into records, and puts texts and images last.
// Records must stay in stroke order, because a record may take its style, its starting place or
// its whole stroke from the one before.
class Writer {
 public:
  Writer(const InkContent& content, bool pressures, CCVMemStream& s)
      : content_(content), pressures_(pressures), s_(s) {}

  bool Write() {
    for (const auto& stroke : content_.strokes) {
      // ColourIndex returns the size of the table for a colour it doesn't find, so equality means
      // a new colour.
      if (colours_.size() < kMaxColours && ColourIndex(stroke->colour) == colours_.size()) {
        colours_.push_back(stroke->colour);
      }
    }
    Header header;
    header.flags = kTexts | kImages | kAlwaysSet | kZOrders | (pressures_ ? kWithPressures : 0);
    header.colours = static_cast<uint8_t>(colours_.size());
    if (!header.Write(s_)) return false;
    for (uint32_t colour : colours_) {
      if (!s_.Put(colour)) return false;
    }
    for (const auto& stroke : content_.strokes) {
      if (!WriteStroke(*stroke)) return false;
    }
    if (!WriteObjects(content_.texts) || !WriteObjects(content_.images)) return false;
    header.records = records_;
    // The number of records is known only now, so the header is written a second time over the
    // first one, which had a count of 0.
    s_.SetPos(0, 0);
    return header.Write(s_);
  }

 private:
  size_t ColourIndex(uint32_t colour) const {
    return std::find(colours_.begin(), colours_.end(), colour) - colours_.begin();
  }

  bool WriteStroke(const CVStroke& stroke) {
    // A stroke with an empty trace writes no record and still counts as a success. Coordinates are
    // checked before the stroke's first byte, but strokes written earlier stay in the stream if
    // this one fails.
    const std::vector<QuarterPoint> trace = QuarterTrace(stroke);
    const auto fits = [](int32_t value) { return value == static_cast<int16_t>(value); };
    if (!std::all_of(trace.begin(), trace.end(), [&](auto point) { return fits(point.first) && fits(point.second); })) {
      return false;
    }
    const auto width = static_cast<uint8_t>(std::clamp(stroke.width, 0, 255));
    // Colours beyond the table become the first one.
    const size_t index = ColourIndex(stroke.colour);
    const std::pair<uint8_t, uint8_t> style{width, index < colours_.size() ? static_cast<uint8_t>(index) : uint8_t{0}};

    // Each pass writes one record: a starting point and the steps that follow it. With x at 0, 10,
    // 30 and 35 quarters, the first record starts at 0 with the step 10; 20 is too long for a
    // step, so the second starts at 30 with the step 5.
    for (size_t start = 0; start < trace.size();) {
      uint8_t flags = stroke.Is(CVStroke::kRecognizable) ? 0 : kNotRecognizable;
      QuarterPoint place = trace[start];
      if (start > 0) {
        flags |= kContinues;
        // Measured from the last point of the record before, which is where the reader's position
        // stands at that moment. In the example above this is 20, so the start fits into two
        // signed bytes.
        const int dx = trace[start].first - trace[start - 1].first, dy = trace[start].second - trace[start - 1].second;
        if (std::abs(dx) <= 127 && std::abs(dy) <= 127) {
          flags |= kRelative;
          place = {dx, dy};
        }
      }
      steps_.clear();
      bool narrow = true;
      size_t end = start + 1;
      for (; end < trace.size() && steps_.size() < kMaxSteps; ++end) {
        const int dx = trace[end].first - trace[end - 1].first, dy = trace[end].second - trace[end - 1].second;
        const int longer = std::max(std::abs(dx), std::abs(dy));
        // Each direction has four bits for its size. The point that is too far away is not lost,
        // since the next record starts with it.
        if (longer > 15) break;
        narrow = narrow && longer <= 7;
        steps_.push_back({dx, dy});
      }
      start = end;

      flags |= narrow ? kNarrow : kWide;
      // A continuing record belongs to a stroke whose style is already known. The test of records_
      // matters for the first record: lastStyle_ begins as zeros, and a stroke of width 0 in the
      // first colour would seem to repeat it.
      if ((flags & kContinues) != 0 || (records_ > 0 && style == lastStyle_)) flags |= kSameStyle;
      if (steps_.empty()) {
        // Without steps `narrow` is still true, so the record is also marked kNarrow and the
        // reader expects no table of signs.
        flags |= kOnePoint;
      } else if (steps_.size() <= 255) {
        flags |= kShortCount;
      }
      if (!s_.Put(flags) || !s_.Put(stroke.zOrder)) return false;
      if ((flags & kSameStyle) == 0) {
        if (!s_.Put(style.first) || !s_.Put(style.second)) return false;
        lastStyle_ = style;
      }
      if (!WriteSteps(flags, place)) return false;
      if (pressures_ && !WritePressures()) return false;
      ++records_;
    }
    return true;
  }

  // Puts the count, the starting place and the steps, in the order ReadRecord takes them. The
  // count has one byte up to 255, two above that, and is missing for a single point.
  bool WriteSteps(uint8_t flags, QuarterPoint place) {
    const size_t count = steps_.size();
    if ((flags & kShortCount) != 0) {
      if (!s_.Put(static_cast<uint8_t>(count))) return false;
    } else if (count != 0) {
      if (!s_.Put(static_cast<uint16_t>(count))) return false;
    }
    if ((flags & kRelative) != 0) {
      if (!s_.Put(static_cast<int8_t>(place.first)) || !s_.Put(static_cast<int8_t>(place.second))) return false;
    } else {
      if (!s_.Put(static_cast<int16_t>(place.first)) || !s_.Put(static_cast<int16_t>(place.second))) return false;
    }
    if (count == 0) return true;

    const bool narrow = (flags & kNarrow) != 0;
    // In the wide form the signs come before the steps, two bits for each. With 8 steps the table
    // has 3 bytes, one more than they fill; the reader uses the same formula, so both must change
    // together.
    bytes_.assign(narrow ? 0 : count / 4 + 1, 0);
    for (size_t i = 0; i < count; ++i) {
      const auto [dx, dy] = steps_[i];
      const int signs = (dx < 0 ? 1 : 0) | (dy < 0 ? 2 : 0);
      // The size of dx goes into the low four bits and that of dy into the high four.
      int step = std::abs(dx) | std::abs(dy) << 4;
      if (narrow) {
        // The signs take bit 3 and bit 7, which are free because sizes end at 7. The step (-3, 5)
        // becomes 0x53 and, with the sign of dx, 0x5B.
        step |= (signs & 1) << 3 | (signs & 2) << 6;
      } else {
        // The sixth step, i = 5, has its signs in bits 2 and 3 of byte 1. For (12, -9) that adds 8
        // there, and the step itself is 0x9C.
        bytes_[i / 4] |= signs << 2 * (i % 4);
      }
      bytes_.push_back(static_cast<uint8_t>(step));
    }
    return s_.Write(bytes_.data(), static_cast<int>(bytes_.size()));
  }

  // Every point has the same pressure, so all differences are 0.
  bool WritePressures() {
    constexpr uint16_t kThreeEqual = 0x8000;
    const size_t last = steps_.size();
    if (last == 0) return s_.Put(uint8_t{kDefaultPressure});
    if (!s_.Put(uint8_t{1})) return false;
    if (last <= 3) {
      for (size_t i = 0; i <= last; ++i) {
        if (!s_.Put(uint8_t{kDefaultPressure})) return false;
      }
      return true;
    }
    size_t i = 1;
    if (!s_.Put(uint16_t{kDefaultPressure})) return false;
    // One word stands for three points. With last = 7 there are the first word, two of these and
    // one plain word, for 1 + 3 + 3 + 1 = 8 points. The bound leaves one to three points for the
    // plain words.
    for (; i + 2 < last; i += 3) {
      if (!s_.Put(kThreeEqual)) return false;
    }
    for (; i <= last; ++i) {
      if (!s_.Put(uint16_t{kDefaultPressure})) return false;
    }
    return true;
  }

  // Those without content are left out.
  template <typename T>
  bool WriteObjects(const ElementArray<T>& objects) {
    const auto hasContent = [](const auto& object) { return object->HasContent(); };
    const auto count = std::count_if(objects.begin(), objects.end(), hasContent);
    // The count covers just the objects that are written, because the reader takes exactly that
    // many.
    return s_.Put(static_cast<uint32_t>(count)) && std::all_of(objects.begin(), objects.end(), [&](const auto& object) {
             return !hasContent(object) || object->Write(s_);
           });
  }

  const InkContent& content_;
  const bool pressures_;
  CCVMemStream& s_;
  std::vector<uint32_t> colours_;
  std::pair<uint8_t, uint8_t> lastStyle_;
  uint32_t records_ = 0;
  std::vector<QuarterPoint> steps_;
  std::vector<uint8_t> bytes_;
};

// Reads in the writer's order and adds to the content as it goes. The position x_, y_ runs on from
// record to record, and steps_ tells SkipPressures how many points the record had.
class Reader {
 public:
  Reader(CCVStream& s, InkContent* content) : s_(s), content_(*content) {}

  bool Read(bool skipImages) {
    if (!header_.Read(s_)) return false;
    for (uint32_t i = 0; i < header_.colours; ++i) {
      if (!s_.Get(&colours_[i])) return false;
      // A colour with 0 in its top byte gets 0xFF there: 0x00123456 becomes 0xFF123456.
      if (colours_[i] >> 24 == 0) colours_[i] |= 0xFF000000;
    }
    for (uint32_t i = 0; i < header_.records; ++i) {
      if (!ReadRecord() || ((header_.flags & kWithPressures) != 0 && !SkipPressures())) return false;
    }
    if ((header_.flags & kTexts) != 0 && !ReadObjects(content_.texts)) return false;
    // Images come last, so they can be left unread without losing the place of anything else.
    return (header_.flags & kImages) == 0 || skipImages || ReadObjects(content_.images);
  }

 private:
  bool ReadStyle(CVStroke* stroke) {
    uint8_t width, colour;
    if (!s_.Get(&width)) return false;
    if (header_.version == kVersion100 || header_.version == kVersion101) {
      // Both values share one byte in these versions: 0x35 means colour 3 and width 5.
      colour = width >> 4;
      width &= 15;
    } else if (!s_.Get(&colour)) {
      return false;
    }
    stroke->width = width;
    // An index beyond the table falls back to the first colour, which is 0 if the file has none.
    stroke->colour = colours_[colour < header_.colours ? colour : 0];
    return true;
  }

  bool ReadPlace(bool relative) {
    if (relative) {
      int8_t dx, dy;
      if (!s_.Get(&dx) || !s_.Get(&dy)) return false;
      Step(dx, dy);
      return true;
    }
    return s_.Get(&x_) && s_.Get(&y_);
  }

  // The sum is cut to 16 bits, so a step past 32767 wraps round to the negative end.
  void Step(int dx, int dy) {
    x_ = static_cast<int16_t>(x_ + dx);
    y_ = static_cast<int16_t>(y_ + dy);
  }

  bool ReadRecord() {
    uint8_t flags;
    auto stroke = std::make_unique<CVStroke>();
    if (!s_.Get(&flags) || ((header_.flags & kZOrders) != 0 && !s_.Get(&stroke->zOrder)) ||
        ((flags & kSameStyle) == 0 && !ReadStyle(stroke.get()))) {
      return false;
    }
    uint8_t shortCount = 0;
    steps_ = 0;
    if ((flags & kOnePoint) == 0) {
      if (!((flags & kShortCount) != 0 ? s_.Get(&shortCount) : s_.Get(&steps_))) return false;
      // Just one of the two was read and the other is 0, so this takes whichever it was. A single
      // point leaves both at 0.
      steps_ |= shortCount;
    }
    const bool narrow = (flags & kNarrow) != 0;
    // The whole record is read before the content is touched, so one that breaks off adds no
    // stroke.
    if (!ReadPlace((flags & kRelative) != 0) || (!narrow && !s_.ReadBytes(steps_ / 4 + 1, &signs_)) ||
        !s_.ReadBytes(steps_, &bytes_)) {
      return false;
    }

    const int strokes = content_.strokes.GetSize();
    // Must be looked up before the new stroke is added, or a stroke would copy its style from
    // itself.
    CVStroke* const last = strokes == 0 ? nullptr : content_.strokes[strokes - 1].get();
    CVStroke* target = stroke.get();
    if ((flags & kContinues) != 0) {
      // The points go to the stroke before, and the new object is dropped together with its
      // z-order. If there is no stroke before, the points are dropped with it.
      if (last != nullptr) target = last;
    } else {
      if ((flags & kSameStyle) != 0 && last != nullptr) {
        stroke->width = last->width;
        stroke->colour = last->colour;
      }
      stroke->Set(CVStroke::kRecognizable, (flags & kNotRecognizable) == 0);
      content_.strokes.Add(std::move(stroke));
    }

    points_.assign(1, Point());
    for (int i = 0; i < steps_; ++i) {
      const int dx = bytes_[i] & 15, dy = bytes_[i] >> 4;
      if (narrow) {
        // A nibble above 8 is negative: 0xB is 11, and 8 - 11 gives -3.
        Step((dx & 8) != 0 ? 8 - dx : dx, (dy & 8) != 0 ? 8 - dy : dy);
      } else {
        const int signs = signs_[i / 4] >> 2 * (i % 4);
        Step((signs & 1) != 0 ? -dx : dx, (signs & 2) != 0 ? -dy : dy);
      }
      points_.push_back(Point());
    }
    target->AddPoints(points_.data(), static_cast<int>(points_.size()));
    return true;
  }

  POINTS Point() const { return {x_ / 4.0f, y_ / 4.0f}; }

  // They would all become the default.
  bool SkipPressures() {
    // Mirrors WritePressures. A first byte of 0, or a record of a single point, has nothing after
    // it; up to three steps have a byte for each point, and longer records have words that count
    // for three points or one.
    uint8_t first;
    if (!s_.Get(&first)) return false;
    if (steps_ == 0 || first == 0) return true;
    if (steps_ <= 3) return s_.ReadBytes(steps_ + 1, &bytes_);
    for (int i = 0; i <= steps_;) {
      uint16_t word;
      if (!s_.Get(&word)) return false;
      i += (word & 0x8000) != 0 ? 3 : 1;
    }
    return true;
  }

  template <typename T>
  bool ReadObjects(ElementArray<T>& objects) {
    int32_t count;
    if (!s_.Get(&count)) return false;
    // A count of 0 or below reads nothing. Objects read before a failure stay in the content.
    for (int32_t i = 0; i < count; ++i) {
      auto object = std::make_unique<T>();
      if (!object->Read(s_)) return false;
      objects.Add(std::move(object));
    }
    return true;
  }

  CCVStream& s_;
  InkContent& content_;
  Header header_;
  uint32_t colours_[kMaxColours] = {};
  int16_t x_ = 0;
  int16_t y_ = 0;
  uint16_t steps_ = 0;  // of the last record
  std::vector<uint8_t> signs_;
  std::vector<uint8_t> bytes_;
  std::vector<POINTS> points_;
};

}  // namespace

std::vector<std::pair<int32_t, int32_t>> QuarterTrace(const CVStroke& stroke) {
  std::vector<QuarterPoint> trace;
  for (const CVPoint& point : stroke.Shape()) {
    const QuarterPoint next{ToInt(4.0 * point.x), ToInt(4.0 * point.y)};
    // Taken in 64 bits, because the difference of two 32-bit values may not fit into 32. The 2
    // lets the first point through.
    const int64_t dx = trace.empty() ? 2 : std::abs(int64_t{next.first} - trace.back().first);
    const int64_t dy = trace.empty() ? 2 : std::abs(int64_t{next.second} - trace.back().second);
    // Compared with the last point kept, not the last one seen, so slow movement adds up: x at 0,
    // 0.25 and 0.5 gives 0, 1 and 2 quarters, and 0 and 2 are kept.
    if (dx + dy >= 2) trace.push_back(next);
  }
  return trace;
}

bool WriteCompressedInk(const InkContent& content, bool pressures, CCVMemStream& s) {
  return Writer(content, pressures, s).Write();
}

bool ReadCompressedInk(CCVStream& s, bool skipImages, InkContent* content) {
  return Reader(s, content).Read(skipImages);
}

}  // namespace cursive
