#pragma once

#include <memory>

#include "apexor/char_type.h"
#include "apexor/ink.h"
#include "hwr/apexor/char_set.h"
#include "hwr/apexor/feature_set.h"
#include "hwr/apexor/svm_model.h"
#include "porting/bytes.h"

// Template sets, read where their image lies. StaticStorage::Load (static_storage.h) checks the whole image once; after
// that these accessors check nothing. The image must outlive the set. Loops that run per template and per point should
// copy points and codes out first: an image is packed for size, and its records aren't aligned.
namespace SCRB {

// Points behind a head of two 16-bit words, one of which (kSizeAt) counts them.
template <size_t kSizeAt>
class PointsRO {
 public:
  explicit PointsRO(const uint8_t* data) : m_data(data) {}
  uint32_t size() const { return kavrin::LoadLittleEndian<uint16_t>(m_data + kSizeAt); }
  tagPoint operator[](size_t i) const {
    return {kavrin::LoadLittleEndian<uint16_t>(m_data + 4 + 4 * i),
            kavrin::LoadLittleEndian<uint16_t>(m_data + 6 + 4 * i)};
  }
  size_t ByteSize() const { return 4 + size_t{4} * size(); }

 protected:
  const uint8_t* m_data;
};

// A template stroke.
using StrokeRO = PointsRO<0>;

class ShapeRO : public PointsRO<2> {
 public:
  using PointsRO::PointsRO;
  uint16_t type() const { return kavrin::LoadLittleEndian<uint16_t>(m_data); }
};

// The direction codes (0 to 7) of a template stroke, one per point.
class QSlopeRO {
 public:
  // A stroke without codes.
  QSlopeRO() = default;
  explicit QSlopeRO(const uint8_t* data) : m_data(data) {}
  uint32_t size() const { return m_data == nullptr ? 0 : kavrin::LoadLittleEndian<uint16_t>(m_data); }
  bool empty() const { return size() == 0; }
  uint8_t operator[](size_t i) const { return m_data[2 + i]; }
  size_t ByteSize() const { return (size() + size_t{5}) & ~size_t{3}; }

 private:
  const uint8_t* m_data = nullptr;
};

// A text that a template or a class of templates stands for; normally one character.
class CodeRO {
 public:
  // The empty text.
  CodeRO() = default;
  explicit CodeRO(const uint8_t* data) : m_data(data) {}
  uint32_t size() const { return m_data == nullptr ? 0 : kavrin::LoadLittleEndian<uint16_t>(m_data); }
  bool empty() const { return size() == 0; }
  WideChar operator[](size_t i) const { return kavrin::LoadLittleEndian<uint16_t>(m_data + 2 + 2 * i); }
  WideChar first() const { return empty() ? u'\0' : (*this)[0]; }
  size_t ByteSize() const { return (size_t{2} * size() + 7) & ~size_t{3}; }
  string ToString() const;
  bool Is(const string& text) const;
  friend bool operator==(const CodeRO& a, const CodeRO& b);

 private:
  const uint8_t* m_data = nullptr;
};

// Records of varying length that lie one behind the other. Going through them in order is cheap; [] walks to its
// record.
template <typename Record>
class RecordList {
 public:
  class Iterator {
   public:
    Iterator(const uint8_t* data, uint32_t left) : m_data(data), m_left(left) {}
    Record operator*() const { return Record(m_data); }
    Iterator& operator++() {
      m_data += Record(m_data).ByteSize();
      --m_left;
      return *this;
    }
    bool operator!=(const Iterator& other) const { return m_left != other.m_left; }

   private:
    const uint8_t* m_data;
    uint32_t m_left;
  };

  RecordList(const uint8_t* data, uint32_t size) : m_data(data), m_size(size) {}
  uint32_t size() const { return m_size; }
  bool empty() const { return m_size == 0; }
  Iterator begin() const { return {m_data, m_size}; }
  Iterator end() const { return {nullptr, 0}; }
  Record operator[](size_t i) const {
    Iterator it = begin();
    while (i-- > 0) ++it;
    return *it;
  }

 private:
  const uint8_t* m_data;
  uint32_t m_size;
};

// One template.
class InkRO : public InkHeader {
 public:
  RecordList<StrokeRO> strokes() const { return {m_strokes, m_strokeCount}; }
  // Either empty or one record per stroke, with one code per point of that stroke.
  RecordList<QSlopeRO> slopes() const { return {m_slopes, m_slopes == nullptr ? 0u : m_strokeCount}; }
  RecordList<ShapeRO> shapes() const { return {m_shapes, m_shapeCount}; }
  uint32_t region_count() const { return m_regionCount; }
  CRegion region(size_t i) const;
  CodeRO code() const { return CodeRO(m_code); }

  // The codes of one stroke; without codes, an empty record.
  QSlopeRO slope(size_t stroke) const { return m_slopes == nullptr ? QSlopeRO() : slopes()[stroke]; }

 private:
  friend class TemplateImageReader;
  const uint8_t* m_strokes = nullptr;
  const uint8_t* m_slopes = nullptr;
  const uint8_t* m_shapes = nullptr;
  const uint8_t* m_regions = nullptr;
  const uint8_t* m_code = nullptr;
  uint16_t m_strokeCount = 0;
  uint16_t m_shapeCount = 0;
  uint16_t m_regionCount = 0;
};

// A run of consecutive templates of one character type. The runs of a set don't overlap.
struct InkIndex {
  CharType m_type;
  uint16_t m_first = 0;
  uint16_t m_count = 0;
  friend bool operator==(const InkIndex&, const InkIndex&) = default;
};

// Tells look-alikes apart: the features to measure, the model that decides on a class, and the codes of each class. The
// same position in different lists names variants that correspond to each other.
struct CRegionGroupRO {
  vector<FeatureSet> m_featureSets;
  vector<vector<CodeRO>> m_codeLists;
  vector<CharType> m_types;           // the group acts when the current character type has all bits of the first one
  std::unique_ptr<SVMModel> m_model;  // may be null
};

// A template set. At most 65536 templates take part.
class InkSetRO : public Object {
 public:
  // Fills the list with the templates that take part for the character set, in ascending order; answers their number.
  uint32_t GetMatchList(const CharSet& charSet, vector<int32_t>* list) const;
  // The same by what the labels are, without the index.
  uint32_t GetMatchListByRange(const CharSet& charSet, vector<int32_t>* list) const;

  uint32_t m_headerWord = 0;
  vector<InkRO> m_templates;
  vector<InkIndex> m_index;  // empty: all templates always take part
  vector<CRegionGroupRO> m_regionGroups;

 private:
  // Drops the templates that the caller's characters rule out.
  void FilterUserCharset(const vector<WideChar>& userCodes, vector<int32_t>* list) const;
};

}  // namespace SCRB
