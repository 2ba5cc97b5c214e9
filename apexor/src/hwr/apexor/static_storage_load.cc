/*
 * Opens a template-set image in place: strokes, slopes, shapes, regions and texts stay where they
 * are and the set points to them, so the image has to outlive the set. Load runs a
 * TemplateImageReader over the bytes. Its methods share one position, which moves on through the
 * nested items. Sizes are tested against the bytes left before memory is taken for them, and
 * references between lists are tested last, when all lists are there. A failure at any depth comes
 * back as a result code and ends the reading.
 */
#include "hwr/apexor/static_storage.h"
#include "hwr/apexor/template_image.h"

namespace SCRB {
namespace {

using namespace image;

constexpr uint32_t kFileHeaderSize = 16;
// An id and a count. Elements that are items themselves take at least this much, so it serves as
// their lower bound in Allocate.
constexpr uint32_t kItemHeaderSize = 8;
constexpr uint32_t kRegionSize = 8;
constexpr uint32_t kIndexEntrySize = 16;
// An id of 4 bytes, search items of 12 bytes each and the 16-bit words. ReadFeatureSets has to
// consume just this much per set.
constexpr uint32_t kFeatureSetSize = 60;
constexpr uint32_t kCharTypeSize = 12;
constexpr uint32_t kNodeSize = 8;
constexpr uint32_t kMaxTemplates = 65536;  // a result names its template in 16 bits

}  // namespace

// Reads an image and checks everything that the accessors of the set rely on.
class TemplateImageReader {
 public:
  TemplateImageReader(const uint8_t* image, uint32_t size) : m_image(image), m_reader(image, size) {}

  // Fills the set as it goes and leaves it half filled on failure, which is why Load passes a
  // local one. An image without items is accepted and gives an empty set.
  ResultCode Read(InkSetRO* set) {
    uint32_t items = 0;
    if (!m_reader.ReadU32(&items) || !m_reader.ReadU32(&set->m_headerWord) || !m_reader.Seek(kFileHeaderSize)) {
      return kMalformedImage;
    }
    for (; items > 0; --items) {
      uint32_t id = 0, count = 0;
      if (!ReadItem(&id, &count)) return kMalformedImage;
      ResultCode result = kSuccess;
      // An item with another id costs its id and count and nothing more. There is no length to
      // skip by, so such an item must not have contents.
      if (id == kTemplates) result = ReadTemplates(count, &set->m_templates);
      if (id == kRegionGroups) result = ReadRegionGroups(count, &set->m_regionGroups);
      if (id == kIndex) result = ReadIndex(count, &set->m_index);
      if (result != kSuccess) return result;
    }
    // Has to wait until all items are read, since the index or the templates may come before the
    // lists they refer to.
    const ResultCode result = CheckIndex(*set);
    return result != kSuccess ? result : CheckRegions(*set);
  }

 private:
  const uint8_t* Here() const { return m_image + m_reader.position(); }
  bool ReadItem(uint32_t* id, uint32_t* count) { return m_reader.ReadU32(id) && m_reader.ReadU32(count); }
  // Divides instead of multiplying, so that no count can overflow. With 20 bytes left and a size
  // of 8, two elements fit and three don't.
  bool Fits(uint64_t count, uint32_t size) const { return count <= m_reader.left() / size; }

  // Makes room for the elements of a list of which each takes at least `size` bytes of the image.
  template <typename T>
  ResultCode Allocate(uint32_t count, uint32_t size, vector<T>* list) {
    // A list that comes twice replaces the earlier one. The test of the count comes before Resize,
    // so a tiny image can't ask for a huge list.
    list->Clear();
    if (!Fits(count, size)) return kMalformedImage;
    return list->Resize(count) ? kSuccess : kObjectMissing;
  }

  // Passes over the records of an item, and answers where they start.
  template <typename Record>
  ResultCode ReadRecords(uint32_t count, const uint8_t** records) {
    if (count == 0) return kMalformedImage;
    *records = Here();
    // Records differ in length, so the only way to the end of the item is from one to the next.
    // Each must lie within the image as a whole, which lets the views walk the same records later
    // without tests of their own.
    for (uint32_t i = 0; i < count; ++i) {
      // The length comes from the record's leading words, so these must be there before ByteSize
      // is asked.
      if (m_reader.left() < 4 || !m_reader.Skip(Record(Here()).ByteSize())) return kMalformedImage;
    }
    return kSuccess;
  }

  ResultCode ReadTemplates(uint32_t count, vector<InkRO>* templates) {
    if (count == 0 || count > kMaxTemplates) return kMalformedImage;
    if (ResultCode result = Allocate(count, kItemHeaderSize, templates); result != kSuccess) return result;
    for (InkRO& ink : *templates) {
      if (ResultCode result = ReadTemplate(&ink); result != kSuccess) return result;
    }
    return kSuccess;
  }

  // Reads one template. Its items may come in any order, and strokes, slopes, shapes, regions and
  // label may be missing.
  ResultCode ReadTemplate(InkRO* ink) {
    uint32_t tag = 0, items = 0, slopeCount = 0;
    if (!ReadItem(&tag, &items) || tag != kTemplate) return kMalformedImage;
    for (; items > 0; --items) {
      uint32_t id = 0, count = 0;
      if (!ReadItem(&id, &count)) return kMalformedImage;
      // The counts are kept in 16 bits. Without this test 65537 strokes would become 1 in the
      // casts below.
      if (id >= kStrokes && id <= kRegions && count > UINT16_MAX) return kMalformedImage;
      ResultCode result = kSuccess;
      switch (id) {
        case kHeader:
          if (!ReadHeader(ink)) result = kMalformedImage;
          break;
        case kStrokes:
          result = ReadRecords<StrokeRO>(count, &ink->m_strokes);
          ink->m_strokeCount = static_cast<uint16_t>(count);
          break;
        case kSlopes:
          result = ReadRecords<QSlopeRO>(count, &ink->m_slopes);
          // Not kept in the ink, so CheckTemplate gets it separately to compare it with the number
          // of strokes.
          slopeCount = count;
          break;
        case kShapes:
          result = ReadRecords<ShapeRO>(count, &ink->m_shapes);
          ink->m_shapeCount = static_cast<uint16_t>(count);
          break;
        case kRegions:
          ink->m_regions = Here();
          ink->m_regionCount = static_cast<uint16_t>(count);
          if (!m_reader.Skip(size_t{count} * kRegionSize)) result = kMalformedImage;
          break;
        case kCode:
          result = ReadRecords<CodeRO>(1, &ink->m_code);
          break;
        default:
          break;
      }
      if (result != kSuccess) return result;
    }
    // Comes after the loop because the slopes may stand before the strokes they belong to.
    return CheckTemplate(*ink, slopeCount) ? kSuccess : kMalformedImage;
  }

  bool ReadHeader(InkHeader* header) {
    tagRect& box = header->m_box;
    return m_reader.ReadU32(&header->m_id) && m_reader.ReadU32(&header->m_reserved1) &&
           m_reader.ReadU32(&header->m_flags) && m_reader.ReadU32(&header->m_reserved2) &&
           m_reader.ReadU16(&box.left) && m_reader.ReadU16(&box.top) && m_reader.ReadU16(&box.right) &&
           m_reader.ReadU16(&box.bottom);
  }

  // Slope codes come one per point and are directions; a dot has a position.
  static bool CheckTemplate(const InkRO& ink, uint32_t slopeCount) {
    for (ShapeRO shape : ink.shapes()) {
      if (shape.type() == Shape::kDot && shape.size() == 0) return false;
    }
    if (ink.m_slopes == nullptr) return true;
    // The loop below steps through strokes and slopes side by side. Without equal numbers it could
    // step past the last stroke.
    if (slopeCount != ink.m_strokeCount) return false;
    auto stroke = ink.strokes().begin();
    for (QSlopeRO slopes : ink.slopes()) {
      if (slopes.size() != (*stroke).size()) return false;
      for (uint32_t i = 0; i < slopes.size(); ++i) {
        if (slopes[i] > 7) return false;
      }
      ++stroke;
    }
    return true;
  }

  bool ReadCharType(CharType* type) {
    return m_reader.ReadU32(&type->m_language) && m_reader.ReadU32(&type->m_reserved) &&
           m_reader.ReadU32(&type->m_type);
  }

  ResultCode ReadIndex(uint32_t count, vector<InkIndex>* index) {
    if (count > UINT16_MAX) return kMalformedImage;
    if (ResultCode result = Allocate(count, kIndexEntrySize, index); result != kSuccess) return result;
    for (InkIndex& entry : *index) {
      if (!ReadCharType(&entry.m_type) || !m_reader.ReadU16(&entry.m_first) || !m_reader.ReadU16(&entry.m_count)) {
        return kMalformedImage;
      }
    }
    return kSuccess;
  }

  ResultCode ReadRegionGroups(uint32_t count, vector<CRegionGroupRO>* groups) {
    if (count == 0) return kMalformedImage;
    if (ResultCode result = Allocate(count, kItemHeaderSize, groups); result != kSuccess) return result;
    for (CRegionGroupRO& group : *groups) {
      if (ResultCode result = ReadRegionGroup(&group); result != kSuccess) return result;
    }
    return kSuccess;
  }

  // Reads one region group. The variable list tells which of the announced code lists is filled
  // next.
  ResultCode ReadRegionGroup(CRegionGroupRO* group) {
    uint32_t tag = 0, items = 0, list = 0;
    if (!ReadItem(&tag, &items) || tag != kRegionGroup) return kMalformedImage;
    while (items-- > 0) {
      uint32_t id = 0, count = 0;
      if (!ReadItem(&id, &count)) return kMalformedImage;
      ResultCode result = kSuccess;
      switch (id) {
        case kFeatureSets:
          result = ReadFeatureSets(count, &group->m_featureSets);
          break;
        case kCodeLists:
          // Each list is an item of its own later on.
          result = count == 0 ? kMalformedImage : Allocate(count, kItemHeaderSize, &group->m_codeLists);
          list = 0;
          break;
        case kCodeList:
          // Refuses a code list that comes before kCodeLists has made room, or one more than was
          // announced there.
          if (list == group->m_codeLists.size()) return kMalformedImage;
          result = ReadCodeList(count, &group->m_codeLists[list++]);
          break;
        case kCharTypes:
          result = Allocate(count, kCharTypeSize, &group->m_types);
          // Allocate has made sure that the bytes are there, so these reads can't run out.
          for (CharType& type : group->m_types) (void)ReadCharType(&type);
          break;
        case kModel:
          // The items of the model count as items of the group.
          if (count > items) return kMalformedImage;
          // ReadModel consumes these items itself. If a group has 9 items and the fourth is a
          // model with 5, then 5 are left on arrival here and 0 afterwards, which ends the loop.
          items -= count;
          group->m_model.reset(new SVMModel);
          result = group->m_model == nullptr ? kObjectMissing : ReadModel(count, group->m_model.get());
          break;
        default:
          break;
      }
      if (result != kSuccess) return result;
    }
    return kSuccess;
  }

  ResultCode ReadFeatureSets(uint32_t count, vector<FeatureSet>* sets) {
    if (ResultCode result = Allocate(count, kFeatureSetSize, sets); result != kSuccess) return result;
    bool ok = true;
    for (FeatureSet& set : *sets) {
      ok = ok && m_reader.ReadU32(&set.id);
      for (SearchPoint::Item& item : set.param.search.items) {
        // The reader has no signed 16-bit read here, so the value takes the way through an
        // unsigned one: 65532 becomes -4.
        uint16_t offset = 0;
        ok = ok && m_reader.ReadU16(&item.kind) && m_reader.ReadU16(&item.index) && m_reader.ReadU16(&item.mode) &&
             m_reader.ReadU16(&offset) && m_reader.ReadU32(&item.param);
        item.offset = static_cast<int16_t>(offset);
      }
      for (uint16_t& word : set.param.words) ok = ok && m_reader.ReadU16(&word);
    }
    return ok ? kSuccess : kMalformedImage;
  }

  ResultCode ReadCodeList(uint32_t count, vector<CodeRO>* codes) {
    if (count == 0) return kMalformedImage;
    // A code has no fixed size; 4 bytes is the least that ReadRecords accepts for one.
    if (ResultCode result = Allocate(count, 4, codes); result != kSuccess) return result;
    for (CodeRO& code : *codes) {
      const uint8_t* record = nullptr;
      if (ResultCode result = ReadRecords<CodeRO>(1, &record); result != kSuccess) return result;
      code = CodeRO(record);
    }
    return kSuccess;
  }

  // Reads the fixed part first, since the class and vector counts in it decide how long each of
  // the following arrays must be. The arrays themselves may then come in any order.
  ResultCode ReadModel(uint32_t items, SVMModel* model) {
    constexpr size_t kPointerSlots = 5 * 4;  // room that the image keeps for addresses
    SVMParam& param = model->m_param;
    if (!m_reader.ReadU16(&param.type) || !m_reader.ReadU16(&param.kernel) || !m_reader.Skip(4) ||
        !m_reader.ReadI32(&param.gamma) || !m_reader.ReadI32(&param.coef0) || !m_reader.ReadU32(&model->m_classCount) ||
        !m_reader.ReadU32(&model->m_vectorCount) || !m_reader.Skip(kPointerSlots)) {
      return kMalformedImage;
    }
    // Whatever counts a valid model has, it has bytes for them. This also keeps the products below within 64 bits.
    const uint64_t classes = model->m_classCount;
    const uint64_t vectors = model->m_vectorCount;
    // The image has less than 2^32 bytes, so after this both counts are below 2^30 and their
    // product is below 2^60. Two classes are the least even for models that don't choose between
    // classes.
    if (classes < 2 || vectors == 0 || !Fits(classes, 4) || !Fits(vectors, 4)) return kMalformedImage;

    for (; items > 0; --items) {
      uint32_t id = 0, count = 0;
      if (!ReadItem(&id, &count)) return kMalformedImage;
      ResultCode result = kSuccess;
      switch (id) {
        case kSupportVectors:
          result = count == vectors ? ReadSupportVectors(model) : kMalformedImage;
          break;
        case kCoefficients:
          // There is one row of coefficients for each class but one, with a number per vector: 3
          // classes and 10 vectors make 2 * 10 = 20 numbers.
          result = count == classes - 1 ? ReadNumbers(count * vectors, &model->m_coefficients) : kMalformedImage;
          break;
        case kRho:
          // One number for each pair of classes: 2 classes have 1, 4 classes have 4 * 3 / 2 = 6.
          result = count == classes * (classes - 1) / 2 ? ReadNumbers(count, &model->m_rho) : kMalformedImage;
          break;
        case kLabels:
          result = count == classes ? ReadNumbers(count, &model->m_labels) : kMalformedImage;
          break;
        case kVectorCounts:
          result = count == classes ? ReadNumbers(count, &model->m_counts) : kMalformedImage;
          break;
        default:
          break;
      }
      if (result != kSuccess) return result;
    }
    // The loop accepts a model in which arrays are missing; which of them it can do without is
    // decided here.
    return CheckModel(*model) ? kSuccess : kMalformedImage;
  }

  ResultCode ReadNumbers(uint64_t count, vector<int32_t>* numbers) {
    // After this test the reads below have all their bytes, so their results can be ignored.
    if (!Fits(count, 4)) return kMalformedImage;
    if (!numbers->Resize(count)) return kObjectMissing;
    for (int32_t& number : *numbers) (void)m_reader.ReadI32(&number);
    return kSuccess;
  }

  // Each vector has a slot of one node per class, its end node included.
  ResultCode ReadSupportVectors(SVMModel* model) {
    const uint64_t count = uint64_t{model->m_vectorCount} * model->m_classCount;
    if (!Fits(count, kNodeSize)) return kMalformedImage;
    if (!model->m_nodes.Resize(count)) return kObjectMissing;
    model->m_slot = model->m_classCount;
    bool ended = true;
    // The position within the current slot, counted along to save a division per node. With 2
    // classes it runs 0, 1, 0, 1.
    uint32_t place = 0;
    for (SVMNode& node : model->m_nodes) {
      if (place == 0) ended = false;
      (void)(m_reader.ReadI32(&node.index) && m_reader.ReadI32(&node.value));
      ended = ended || node.index == -1;
      place = place + 1 == model->m_slot ? 0 : place + 1;
      // A slot must have a node with index -1. A walk that stops at that node would otherwise run
      // on into the next vector, or past the last one.
      if (place == 0 && !ended) return kMalformedImage;
    }
    return kSuccess;
  }

  // Models that don't choose between classes need neither labels nor counts.
  static bool CheckModel(const SVMModel& model) {
    // An array whose item never came is still empty.
    if (model.m_nodes.empty() || model.m_coefficients.empty() || model.m_rho.empty()) return false;
    const bool chooses = model.m_param.type != SVMParam::kOneClass && model.m_param.type != SVMParam::kEpsilonSvr &&
                         model.m_param.type != SVMParam::kNuSvr;
    if (chooses && (model.m_labels.empty() || model.m_counts.empty())) return false;
    int64_t sum = 0;
    for (int32_t count : model.m_counts) {
      // Tested one by one, because the sum alone would let -1 and 3 pass for 2 vectors.
      if (count < 0) return false;
      sum += count;
    }
    // Counts that are present must add up even if the model doesn't choose between classes.
    return model.m_counts.empty() || sum == model.m_vectorCount;
  }

  // The runs name templates of the set, and none twice: a result list has one place per template.
  static ResultCode CheckIndex(const InkSetRO& set) {
    vector<uint8_t> taken;
    if (set.m_index.empty()) return kSuccess;
    if (!taken.Resize(set.m_templates.size())) return kObjectMissing;
    // Marks each template that a run covers and refuses the second mark. Runs 0 to 1 and 1 to 2
    // would share template 1. Templates that no run covers are accepted.
    for (const InkIndex& entry : set.m_index) {
      // The sum is taken in 32 bits: in 16 bits a run of 2 from 65535 would end at 1 and pass.
      if (uint32_t{entry.m_first} + entry.m_count > taken.size()) return kMalformedImage;
      for (uint32_t i = entry.m_first; i < uint32_t{entry.m_first} + entry.m_count; ++i) {
        if (taken[i]++ != 0) return kMalformedImage;
      }
    }
    return kSuccess;
  }

  static ResultCode CheckRegions(const InkSetRO& set) {
    for (const InkRO& ink : set.m_templates) {
      for (uint32_t i = 0; i < ink.region_count(); ++i) {
        const CRegion region = ink.region(i);
        // Holds for regions of every kind, so templates with regions need an image with region
        // groups. The stroke matters for kStroke alone.
        if (region.m_group >= set.m_regionGroups.size()) return kMalformedImage;
        if (region.m_kind == CRegion::kStroke && region.m_stroke >= ink.strokes().size()) return kMalformedImage;
      }
    }
    return kSuccess;
  }

  const uint8_t* m_image;
  kavrin::ByteReader m_reader;
};

ResultCode StaticStorage::Load(InkSetRO* set, const uint8_t* image, uint32_t size) {
  // Wrong arguments are refused before the set is touched, so it keeps what it had. From here on a
  // failure leaves it empty.
  if (set == nullptr || image == nullptr || size == 0) return kInvalidArgument;
  *set = InkSetRO();
  // Read works on this one, so the caller never sees a set that has been filled in part.
  InkSetRO loaded;
  const ResultCode result = TemplateImageReader(image, size).Read(&loaded);
  if (result == kSuccess) *set = std::move(loaded);
  return result;
}

}  // namespace SCRB
