/*
 * Turns an XML ink file into the blocks of an InkSet, or just counts them. XMLIO::Read goes
 * through ReadSet, which parses the whole document, takes the set's annotations and then builds an
 * InkBlock from each ink element in the wanted range. Within a block the order counts: the trace
 * comes first, the segment info is made from it, and only then can characters and lines be looked
 * up by their keys. The small parsers underneath take a missing text as an empty one. A block
 * whose ink can't be read is left out without failing the read.
 */
#include <tinyxml2.h>
#include <utf8.h>

#include <string>
#include <vector>

#include "ink/marks.h"
#include "ink/xmlio.h"
#include "porting/files.h"

namespace kavrin::ink {

namespace {

using hwr::Point;
using hwr::Trace;
using tinyxml2::XMLElement;

constexpr int32_t kCutBehind = 4096;  // what the files have for a cut behind a point

std::string_view View(const char* text) { return text == nullptr ? std::string_view() : text; }

const char* TextOf(const XMLElement* element) { return element == nullptr ? nullptr : element->GetText(); }

// The number that a text begins with, or 0.
int32_t Number(std::string_view text) {
  // In a text of nothing but blanks the search answers npos; the min turns that into the whole
  // length, and the empty rest gives 0.
  text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n\v\f"), text.size()));
  const bool negative = text.starts_with('-');
  if (negative || text.starts_with('+')) text.remove_prefix(1);
  int64_t value = 0;
  for (const char c : text) {
    if (c < '0' || c > '9') break;
    // The cap keeps value * 10 inside 64 bits however many digits follow, yet lies beyond the
    // int32 range, so the clamp still sees the overflow: 99999999999 ends as 2147483647.
    value = std::min<int64_t>(value * 10 + (c - '0'), int64_t{1} << 32);
  }
  return ClampToInt32(negative ? -value : value);
}

// The parts between separators that are more than blanks.
std::vector<std::string_view> Split(std::string_view text, char separator) {
  // The parts point into the caller's text, which has to outlive them. They keep their blanks: "1,
  // 2" split at the comma gives "1" and " 2".
  std::vector<std::string_view> parts;
  while (!text.empty()) {
    const size_t end = std::min(text.find(separator), text.size());
    const std::string_view part = text.substr(0, end);
    if (part.find_first_not_of(' ') != part.npos) parts.push_back(part);
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return parts;
}

// A text of items parted by commas, which may be broken into lines anywhere.
class List {
 public:
  explicit List(const char* text) : text_(View(text)) {
    // Line breaks go before the split, so that a number broken in two grows together again.
    std::erase(text_, '\n');
    items_ = Split(text_, ',');
  }
  // items_ points into text_, so a copy would hold views of the other object's text.
  List(const List&) = delete;
  List& operator=(const List&) = delete;

  size_t size() const { return items_.size(); }
  bool empty() const { return items_.empty(); }
  std::string_view operator[](size_t i) const { return items_[i]; }
  auto begin() const { return items_.begin(); }
  auto end() const { return items_.end(); }

 private:
  std::string text_;
  std::vector<std::string_view> items_;
};

IndexArray Keys(const XMLElement* segment) {
  const List list(segment->GetText());
  IndexArray keys;
  keys.Reserve(list.size());
  // The writer puts keys out as signed numbers: 4294967295 stands in the file as -1, and the cast
  // brings it back.
  for (const auto item : list) keys.PushBack(static_cast<uint32_t>(Number(item)));
  return keys;
}

// Older files have a character above U+FFFF as its two halves, each of which became three bytes.
std::string JoinHalves(std::string_view text) {
  std::string joined;
  const auto half = [&](size_t at, int row) {
    // The upper four bits of the second byte tell the halves apart: A0 for U+D800 to U+DBFF, B0
    // for U+DC00 to U+DFFF.
    return at + 2 < text.size() && text[at] == '\xED' && (static_cast<uint8_t>(text[at + 1]) & 0xF0) == row;
  };
  const auto bits = [&](size_t at) { return (text[at + 1] & 0x0F) << 6 | (text[at + 2] & 0x3F); };
  for (size_t i = 0; i < text.size(); ++i) {
    // ED A0 BD ED B8 80 has the bits 0x3D and 0x200, which give 0x10000 + 0xF400 + 0x200 =
    // U+1F600. A half without its partner is copied as it is, and Decode then refuses the text.
    if (half(i, 0xA0) && half(i + 3, 0xB0)) {
      utf8::unchecked::append(static_cast<uint32_t>(0x10000 + (bits(i) << 10 | bits(i + 3))),
                              std::back_inserter(joined));
      // The loop's own step makes it six bytes.
      i += 5;
    } else {
      joined += text[i];
    }
  }
  return joined;
}

// Replaces *out, which stays as it is when the text isn't valid.
void Decode(const char* text, WideString* out) {
  // A null text counts as empty and valid, so it clears *out.
  const std::string joined = JoinHalves(View(text));
  if (!utf8::is_valid(joined.begin(), joined.end())) return;
  std::u16string units;
  utf8::unchecked::utf8to16(joined.begin(), joined.end(), std::back_inserter(units));
  (void)out->Assign(units);
}

// Numbers parted by dots; more than there are fields for leave all fields alone.
void ReadVersion(const char* text, std::initializer_list<int32_t*> fields) {
  const auto parts = Split(View(text), '.');
  // A text without parts changes nothing either, while missing parts at the end become 0: "3" read
  // into three fields gives 3, 0, 0.
  if (parts.empty() || parts.size() > fields.size()) return;
  auto* const* field = fields.begin();
  for (const auto part : parts) **field++ = Number(part);
  while (field != fields.end()) **field++ = 0;
}

Date ReadDate(const char* text) {
  const int32_t n = Number(View(text));
  // 20240315 gives 2024, 3 and 15.
  return {n / 10000, n / 100 % 100, n % 100};
}

void ReadAnnotation(const XMLElement* group, InkSet& set) {
  // Only the versions start afresh; the other fields keep their values where the file doesn't name
  // them.
  set.segmentation_version = {};
  set.verification_version = {};
  const struct {
    std::string_view type;
    int32_t* value;
  } kNumbers[] = {{"language", &set.language},
                  {"style", &set.style},
                  {"filtering", &set.filtering},
                  {"source", &set.source},
                  {"collect_nation", &set.collect_nation},
                  {"device", &set.device}};
  const struct {
    const char* name;
    int32_t* value;
  } kOfWriter[] = {{"gender", &set.gender},
                   {"mother_tongue", &set.mother_tongue},
                   {"habitation", &set.habitation},
                   {"hand", &set.hand}};
  // The first element of another name ends the annotations, even if more of them follow.
  for (const auto* e = group->FirstChildElement("annotation"); e != nullptr && View(e->Name()) == "annotation";
       e = e->NextSiblingElement()) {
    const std::string_view type = View(e->Attribute("type"));
    const char* text = e->GetText();
    // Description and writer come before the test for a missing text: an empty element clears
    // them, and a writer without a name still has attributes.
    if (type == "description") {
      Decode(text, &set.description);
    } else if (type == "writer") {
      Decode(text, &set.writer);
      for (const auto& [name, value] : kOfWriter) {
        if (const char* number = e->Attribute(name)) *value = Number(number);
      }
      if (const char* date = e->Attribute("birthday")) set.birthday = ReadDate(date);
    } else if (text == nullptr) {
      continue;
    } else if (type == "create_date") {
      set.create_date = ReadDate(text);
    } else if (type == "segmentation_version") {
      Version& v = set.segmentation_version;
      ReadVersion(text, {&v.major, &v.minor, &v.revision});
    } else if (type == "verification_version") {
      Version& v = set.verification_version;
      ReadVersion(text, {&v.major, &v.minor, &v.revision});
    } else {
      for (const auto& number : kNumbers) {
        if (number.type == type) *number.value = Number(text);
      }
    }
  }
}

bool ReadStroke(const XMLElement* stroke, bool first, Trace& trace) {
  const List points(TextOf(stroke->FirstChildElement("point")));
  const List kinds(TextOf(stroke->FirstChildElement("attrib")));
  // The kinds may be missing altogether, but otherwise there must be one per point, since kinds[i]
  // below relies on it.
  if (!kinds.empty() && kinds.size() != points.size()) return false;
  for (size_t i = 0; i < points.size(); ++i) {
    const auto numbers = Split(points[i], ' ');
    if (numbers.size() != 2) return false;
    const Point point = {Number(numbers[0]), Number(numbers[1]), 0};
    if (Trace::IsMark(point)) {
      // Older files write a mark that follows another one as a point. Where it begins a stroke, the stroke is empty and
      // repeats the next one; only the first has points of its own behind it.
      if (i == 0 && !first) break;
      continue;
    }
    trace.PushBack(point);
    // A kind tells what follows its point: "1 2, 3 4, 5 6" with the kinds "0, 4096, 1" gets a cut
    // between the second and third points. The last kind isn't looked at, as the end of the stroke
    // follows there.
    if (i + 1 < points.size() && !kinds.empty() && Number(kinds[i]) == kCutBehind) trace.PushBack(Trace::Mark(kCut));
  }
  // A stroke without points gets its end mark too, which keeps the trace in step with the stroke
  // numbers that ReadInk puts into deleted.
  return trace.PushBack(Trace::Mark(Trace::kEndStroke));
}

bool ReadInk(const XMLElement* ink, InkBlock& block) {
  const auto* trace = ink->FirstChildElement("trace");
  if (trace == nullptr) return false;
  uint32_t number = 0;
  for (const auto* e = trace->FirstChildElement("stroke"); e != nullptr; e = e->NextSiblingElement("stroke")) {
    if (!ReadStroke(e, number == 0, block.trace)) return false;
    if (Number(View(e->Attribute("deleted"))) != 0) block.segments.deleted.PushBack(number);
    ++number;
  }
  if (!Trace::HasPoints(block.trace.All())) return false;
  // ReadCharacters and ReadLines look their keys up in this info, so it has to wait for the last
  // stroke.
  block.segments.info.Update(block.trace);
  if (const auto* code = ink->FirstChildElement("code")) Decode(code->Attribute("value"), &block.text);
  if (const auto* param = ink->FirstChildElement("param")) block.attrib = Number(View(param->Attribute("attrib")));
  return true;
}

bool ReadCharacters(const XMLElement* character, InkBlock& block) {
  if (character == nullptr) return false;
  for (const auto* e = character->FirstChildElement("segment"); e != nullptr; e = e->NextSiblingElement("segment")) {
    Segment segment;
    // A single key that can't be resolved makes ReadSegments treat the block as one without
    // characters.
    if (block.segments.info.GetSegment(Keys(e), &segment) != kSuccess) return false;
    segment.attrib = Number(View(e->Attribute("attrib")));
    block.segments.PushBack(std::move(segment));
  }
  return !block.segments.empty() && block.segments.UpdateSegmentInfo(block.text) == kSuccess;
}

bool ReadLines(const XMLElement* line, InkBlock& block) {
  if (line == nullptr) return false;
  for (const auto* e = line->FirstChildElement("segment"); e != nullptr; e = e->NextSiblingElement("segment")) {
    // Earlier lines may be marked by now; the caller takes the marks out again.
    if (block.segments.info.MarkLineSegment(Keys(e), &block.trace) != kSuccess) return false;
  }
  return true;
}

void ReadSegments(const XMLElement* ink, InkBlock& block) {
  const auto* line = ink->FirstChildElement("line");
  const bool has_characters = ReadCharacters(ink->FirstChildElement("character"), block);
  // While the cuts are there: lines may name pieces that end at one.
  if (!ReadLines(line, block)) RemoveMarks(block.trace, Trace::kEndLine);
  // The characters were looked up in an info made with the cuts in the trace, so the cuts stay
  // with them.
  if (has_characters) return;
  RemoveMarks(block.trace, kCut);
  (void)block.segments.UpdateAttributeInfo(block.trace);
  // The writer makes an info of its own for a block that has none.
  if (line == nullptr) block.segments.info.Clear();
}

void ReadVerify(const XMLElement* ink, InkBlock& block) {
  const auto* verify = ink->FirstChildElement("verify");
  if (verify == nullptr || verify->Attribute("number") == nullptr) return;
  block.verify = std::make_unique<Verify>(Number(verify->Attribute("number")));
  for (const auto* e = verify->FirstChildElement("issue"); e != nullptr; e = e->NextSiblingElement()) {
    Issue issue;
    issue.complete = Number(View(e->Attribute("complete"))) != 0;
    for (const auto id : List(TextOf(e->FirstChildElement("character_id")))) issue.characters.push_back(Number(id));
    for (const auto* c = e->FirstChildElement("comment"); c != nullptr; c = c->NextSiblingElement()) {
      const std::string_view type = View(c->Attribute("type"));
      // Type 0 is the verifier's comment and 1 the tagger's. A type that isn't a number reads as
      // 0.
      if (type.empty() || Number(type) < 0 || Number(type) > 1) continue;
      WideString comment;
      Decode(c->GetText(), &comment);
      (Number(type) == 0 ? issue.verifier_comment : issue.tagger_comment) = comment.view();
    }
    block.verify->AddIssue(issue);
  }
}

// Covers a file that can't be read as well as one that doesn't parse, since Load answers false to
// both.
constexpr Result kNoFile{6};

bool Load(const String& path, tinyxml2::XMLDocument& document) {
  MutableArray<std::byte> bytes;
  // Parse works on its own copy of the text, so bytes may go when Load returns.
  return ReadFile(path.CStr(), &bytes) &&
         document.Parse(reinterpret_cast<const char*>(bytes.data()), bytes.size()) == tinyxml2::XML_SUCCESS;
}

Result ReadSet(const String& path, InkSet& set, uint32_t first, uint32_t count) {
  tinyxml2::XMLDocument document;
  if (!Load(path, document)) return KAVRIN_FAIL(kNoFile);
  const auto* db = document.FirstChildElement("inkdb");
  if (db == nullptr) return KAVRIN_FAIL(kFailed);
  set.version = {1, 0, 0};
  ReadVersion(db->Attribute("version"), {&set.version.major, &set.version.minor});
  const auto* group = db->FirstChildElement("inkgroup");
  if (group == nullptr) return KAVRIN_FAIL(kFailed);
  ReadAnnotation(group, set);
  // The sum can pass 32 bits, as with first 10 and count 4294967295.
  const uint64_t end = uint64_t{first} + count;
  const auto* ink = group->FirstChildElement("ink");
  for (uint64_t i = 0; i < end && ink != nullptr; ++i, ink = ink->NextSiblingElement()) {
    InkBlock block;
    // A block that can't be read still takes up its position, so a range may bring fewer than
    // count blocks.
    if (i < first || !ReadInk(ink, block)) continue;
    ReadSegments(ink, block);
    ReadVerify(ink, block);
    block.MakeWord();
    set.PushBack(std::move(block));
  }
  return kSuccess;
}

}  // namespace

Result XMLIO::Read(const String& path, InkSet& set, uint32_t first, uint32_t count) {
  // The former content is gone even when the read fails. After kOutOfMemory, set may hold the
  // blocks read so far.
  set.Clear();
  try {
    return ReadSet(path, set, first, count);
  } catch (const std::bad_alloc&) {
    return KAVRIN_FAIL(kOutOfMemory);
  }
}

int32_t XMLIO::GetSize(const String& path) {
  try {
    tinyxml2::XMLDocument document;
    if (!Load(path, document)) return 0;
    const auto* db = document.FirstChildElement("inkdb");
    const auto* group = db == nullptr ? nullptr : db->FirstChildElement("inkgroup");
    if (group == nullptr) return 0;
    // Counts the elements without looking into them, so the result can exceed the number of blocks
    // that Read delivers.
    int32_t size = 0;
    for (const auto* e = group->FirstChildElement("ink"); e != nullptr; e = e->NextSiblingElement("ink")) ++size;
    return size;
  } catch (const std::bad_alloc&) {
    return 0;
  }
}

}  // namespace kavrin::ink
