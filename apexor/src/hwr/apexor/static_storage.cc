/*
 * Turns templates into a template-set image and opened templates back into inks that can be
 * edited. Store writes a file header, then the templates and the index, through a
 * TemplateImageWriter that appends to the caller's array. Every item starts with an id and a
 * count, so each count has to be known before the contents follow. Write errors are not tested on
 * the way: ok() is asked once at the end and decides the result of Store.
 */
#include "hwr/apexor/static_storage.h"

#include <algorithm>

#include "hwr/apexor/template_image.h"

namespace SCRB {

// Copies everything out of the views, label included, so the inks no longer need the image. Inks
// from before are dropped first.
ResultCode StaticStorage::ConvertROToVector(const vector<InkRO>& templates, vector<Ink>* inks) {
  inks->Clear();
  if (!inks->reserve(static_cast<int32_t>(templates.size()))) return kObjectMissing;
  for (const InkRO& from : templates) {
    Ink ink;
    static_cast<InkHeader&>(ink) = from;
    for (StrokeRO points : from.strokes()) {
      Ink::Stroke stroke;
      for (uint32_t i = 0; i < points.size(); ++i) stroke.m_points.push_back(points[i]);
      ink.m_strokes.push_back(std::move(stroke));
    }
    uint32_t k = 0;
    for (QSlopeRO codes : from.slopes()) {
      // Slope lists are matched to strokes by position; codes without a stroke of that position
      // are left out.
      for (uint32_t i = 0; i < codes.size() && k < ink.m_strokes.size(); ++i) {
        ink.m_strokes[k].m_slopes.push_back(codes[i]);
      }
      ++k;
    }
    for (ShapeRO points : from.shapes()) {
      Shape shape;
      shape.m_type = points.type();
      for (uint32_t i = 0; i < points.size(); ++i) shape.m_points.push_back(points[i]);
      ink.m_shapes.push_back(std::move(shape));
    }
    for (uint32_t i = 0; i < from.region_count(); ++i) ink.m_regions.push_back(from.region(i));
    if (!from.code().empty()) ink.m_candidates.push_back(from.code().ToString());
    inks->push_back(std::move(ink));
  }
  return kSuccess;
}

namespace {

using namespace image;

// Lays out the image in the order and widths in which TemplateImageReader takes it, so the two
// have to change together.
class TemplateImageWriter {
 public:
  explicit TemplateImageWriter(kavrin::MutableArray<std::byte>* image) : m_writer(image) {}

  bool ok() const { return m_writer.ok(); }

  void Item(uint32_t id, uint32_t count) {
    m_writer.U32(id);
    m_writer.U32(count);
  }

  void FileHeader(uint32_t items) {
    Item(items, 1);
    // Fills the header up to the 16 bytes after which the reader looks for the first item.
    m_writer.Zeros(8);
  }

  void Template(const Ink& ink) {
    const bool strokes = !ink.m_strokes.empty() && !ink.m_strokes[0].m_points.empty();
    const bool slopes = strokes && HasSlopes(ink);
    const bool code = !ink.m_candidates.empty() && !ink.m_candidates[0].empty();
    // The count must equal the number of items written below, or the reader would take what
    // follows for the wrong thing. The header is the one item that is there in any case: a
    // template with strokes and a label but no slopes, shapes or regions has 3.
    Item(kTemplate, 1u + strokes + slopes + !ink.m_shapes.empty() + !ink.m_regions.empty() + code);
    Header(ink);
    if (strokes) {
      Item(kStrokes, ink.m_strokes.size());
      // A stroke record begins with its size and a zero, a shape record with its type and its
      // size; the points follow in the same form.
      for (const Ink::Stroke& stroke : ink.m_strokes) Points(stroke.m_points.size(), 0, stroke.m_points);
    }
    if (slopes) {
      Item(kSlopes, ink.m_strokes.size());
      for (const Ink::Stroke& stroke : ink.m_strokes) Slopes(stroke.m_slopes);
    }
    if (!ink.m_shapes.empty()) {
      Item(kShapes, ink.m_shapes.size());
      for (const Shape& shape : ink.m_shapes) Points(shape.m_type, shape.m_points.size(), shape.m_points);
    }
    if (!ink.m_regions.empty()) {
      Item(kRegions, ink.m_regions.size());
      for (const CRegion& region : ink.m_regions) Region(region);
    }
    if (code) {
      Item(kCode, ink.m_regions.size());
      Code(ink.m_candidates[0].view());
    }
  }

  void IndexEntry(const InkIndex& entry) {
    m_writer.U32(entry.m_type.m_language);
    m_writer.U32(entry.m_type.m_reserved);
    m_writer.U32(entry.m_type.m_type);
    m_writer.U16(entry.m_first);
    m_writer.U16(entry.m_count);
  }

 private:
  // The reader wants a code for every point.
  static bool HasSlopes(const Ink& ink) {
    // One stroke that doesn't match is enough to leave out the slopes of the whole template.
    for (const Ink::Stroke& stroke : ink.m_strokes) {
      if (stroke.m_slopes.size() != stroke.m_points.size()) return false;
    }
    return true;
  }

  void Header(const InkHeader& header) {
    Item(kHeader, 1);
    m_writer.U32(header.m_id);
    m_writer.U32(header.m_reserved1);
    m_writer.U32(header.m_flags);
    m_writer.U32(header.m_reserved2);
    for (uint16_t side : {header.m_box.left, header.m_box.top, header.m_box.right, header.m_box.bottom}) {
      m_writer.U16(side);
    }
  }

  void Points(uint32_t first, uint32_t second, const vector<tagPoint>& points) {
    m_writer.U16(static_cast<uint16_t>(first));
    m_writer.U16(static_cast<uint16_t>(second));
    for (const tagPoint& point : points) {
      m_writer.U16(point.x);
      m_writer.U16(point.y);
    }
  }

  void Slopes(const vector<uint8_t>& codes) {
    m_writer.U16(static_cast<uint16_t>(codes.size()));
    m_writer.Write(codes.data(), codes.size());
    // Fills the record, with its two bytes of length, up to a multiple of 4. Three codes make 5
    // bytes and get (2 - 3) & 3 = 3 zeros, two codes make 4 and get none.
    m_writer.Zeros((2 - codes.size()) & 3);
  }

  void Region(const CRegion& region) {
    for (uint16_t word : {region.m_kind, region.m_stroke, region.m_group, region.m_reserved}) m_writer.U16(word);
  }

  // At least one zero follows the text.
  void Code(std::u16string_view text) {
    m_writer.U16(static_cast<uint16_t>(text.size()));
    for (WideChar c : text) m_writer.U16(c);
    // Keeps records at multiples of 4 as well: one character takes 2 + 2 + 4 = 8 bytes, two take 2
    // + 4 + 2 = 8.
    m_writer.Zeros(text.size() % 2 == 0 ? 2 : 4);
  }

  kavrin::ByteWriter m_writer;
};

}  // namespace

ResultCode StaticStorage::Store(const vector<Ink>& templates, const vector<InkIndex>& index,
                                kavrin::MutableArray<std::byte>* image) {
  const auto stored = [](const Ink& ink) { return (ink.m_flags & InkHeader::kDontStore) == 0; };
  image->Clear();
  TemplateImageWriter writer(image);
  writer.FileHeader(2);
  // Counts with the same test that picks the templates below, so that number and contents agree.
  writer.Item(image::kTemplates, static_cast<uint32_t>(std::count_if(templates.begin(), templates.end(), stored)));
  for (const Ink& ink : templates) {
    if (stored(ink)) writer.Template(ink);
  }
  writer.Item(image::kIndex, index.size());
  for (const InkIndex& entry : index) writer.IndexEntry(entry);
  return writer.ok() ? kSuccess : kObjectMissing;
}

}  // namespace SCRB
