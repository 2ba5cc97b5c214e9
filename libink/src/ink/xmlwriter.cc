/*
 * Writes an InkSet as an XML ink file in the form that XMLIO::Read takes. XMLIO::Write opens the
 * file and gives WriteSet a printer that streams into it; WriteSet puts out the annotations and
 * then each block with its strokes, its characters and its lines, the last two as lists of keys
 * from the segment info. The printer can't go back, so attributes have to follow the opening of
 * their element before any text or child. It doesn't escape either, so text from the set must pass
 * through References.
 */
#include <tinyxml2.h>

#include <cstdio>
#include <set>
#include <string>

#include "ink/xmlio.h"
#include "porting/files.h"

namespace kavrin::ink {

namespace {

using hwr::Point;
using hwr::Trace;
using tinyxml2::XMLPrinter;

// Text as character references, so that the file is ASCII. What XML can't hold, a zero and half a character, becomes
// the replacement character.
std::string References(WideString::View text) {
  std::string out;
  for (size_t i = 0; i < text.size(); ++i) {
    uint32_t code = text[i];
    // D83D DE00 becomes &#x1f600;, and the step inside text[++i] uses up the second half.
    if (code >= 0xD800 && code < 0xDC00 && i + 1 < text.size() && text[i + 1] >= 0xDC00 && text[i + 1] < 0xE000) {
      code = 0x10000 + ((code - 0xD800) << 10) + (text[++i] - 0xDC00);
    } else if (code == 0 || (code >= 0xD800 && code < 0xE000)) {
      code = 0xFFFD;
    }
    // The longest reference, &#x10ffff;, takes ten characters and the closing zero.
    char reference[16];
    std::snprintf(reference, sizeof(reference), "&#x%04x;", code);
    out += reference;
  }
  return out;
}

// The 64-bit sum holds years that int32 can't: from 214749 on, the product alone is too large. The
// year 2024, month 3 and day 15 give 20240315, which ReadDate takes apart again.
int32_t Number(const Date& date) { return ClampToInt32(date.year * int64_t{10000} + date.month * 100LL + date.day); }

std::string Text(const Version& version) {
  return std::to_string(version.major) + "." + std::to_string(version.minor) + "." + std::to_string(version.revision);
}

void Add(std::string& list, int32_t number) {
  if (!list.empty()) list += ", ";
  list += std::to_string(number);
}

void WriteElement(XMLPrinter& out, const char* name, const std::string& text) {
  out.OpenElement(name);
  // Without text the element stays empty, and the reader takes it as an empty list.
  if (!text.empty()) out.PushText(text.c_str());
  out.CloseElement();
}

void WriteAnnotation(XMLPrinter& out, const InkSet& set) {
  // Leaves the element open, so that the writer entry can add its attributes before the text.
  const auto open = [&](const char* type) {
    out.OpenElement("annotation");
    out.PushAttribute("type", type);
  };
  const auto write = [&](const char* type, const std::string& text) {
    open(type);
    if (!text.empty()) out.PushText(text.c_str());
    out.CloseElement();
  };
  // ReadAnnotation stops at the first other element, so all annotations have to stay in one run
  // ahead of the blocks.
  write("description", References(set.description));
  write("language", std::to_string(set.language));
  write("style", std::to_string(set.style));
  write("filtering", std::to_string(set.filtering));
  write("source", std::to_string(set.source));
  write("collect_nation", std::to_string(set.collect_nation));
  write("device", std::to_string(set.device));
  write("create_date", std::to_string(Number(set.create_date)));
  open("writer");
  out.PushAttribute("gender", set.gender);
  out.PushAttribute("mother_tongue", set.mother_tongue);
  out.PushAttribute("birthday", Number(set.birthday));
  out.PushAttribute("habitation", set.habitation);
  out.PushAttribute("hand", set.hand);
  if (!set.writer.empty()) out.PushText(References(set.writer).c_str());
  out.CloseElement();
  write("segmentation_version", Text(set.segmentation_version));
  write("verification_version", Text(set.verification_version));
}

void WriteInk(XMLPrinter& out, const InkBlock& block, uint32_t id) {
  out.OpenElement("param");
  // Of this element the reader takes only attrib; id and the rectangle aren't read back.
  out.PushAttribute("id", id);
  out.PushAttribute("attrib", block.attrib);
  hwr::Rect box;
  Trace::GetBound(block.trace.All(), box);
  out.OpenElement("rect");
  out.PushAttribute("left", box.left);
  out.PushAttribute("top", box.top);
  out.PushAttribute("right", box.right);
  out.PushAttribute("bottom", box.bottom);
  out.CloseElement();
  out.CloseElement();
  if (!block.text.empty()) {
    out.OpenElement("code");
    out.PushAttribute("value", References(block.text).c_str());
    out.CloseElement();
  }

  out.OpenElement("trace");
  const std::set<uint32_t> deleted(block.segments.deleted.begin(), block.segments.deleted.end());
  std::string points;
  std::string kinds;  // what follows each point
  bool cut = false;
  uint32_t stroke = 0;
  // Runs for a stroke without points as well, since that stroke has a number too and the deleted
  // list goes by those numbers.
  const auto write_stroke = [&] {
    // Gives the last point its kind, so that there are as many kinds as points, which ReadStroke
    // insists on.
    if (!points.empty()) kinds += "1";
    out.OpenElement("stroke");
    if (deleted.count(stroke) > 0) out.PushAttribute("deleted", 1);
    WriteElement(out, "point", points);
    WriteElement(out, "attrib", kinds);
    out.CloseElement();
    points.clear();
    kinds.clear();
    cut = false;
    ++stroke;
  };
  for (const Point& p : block.trace) {
    // Ends are asked for first, so that a mark that gets past this test counts as a cut.
    if (Trace::EndsWriting(p)) {
      write_stroke();
    } else if (Trace::IsMark(p)) {
      cut = true;
    } else {
      // What follows a point is known only when the next one arrives, so this adds the kind of the
      // point before. Two points, a cut, a third point and the end give "0, 4096, 1". A cut ahead
      // of the first point or behind the last one is dropped.
      if (!points.empty()) kinds += cut ? "4096, " : "0, ";
      cut = false;
      Add(points, p.x);
      points += " " + std::to_string(p.y);
    }
  }
  // Points with no end mark behind them still make a stroke.
  if (!points.empty()) write_stroke();
  out.CloseElement();
}

// Names pieces by their keys. One without points is left out, since its key means the piece before it.
std::string Keys(const SegmentInfo& info, const IndexArray& pieces) {
  std::string keys;
  for (const uint32_t piece : pieces) {
    // A piece beyond the info empties the whole answer, not just its own key.
    if (piece >= info.size()) return {};
    if (info.HasPoints(piece)) Add(keys, static_cast<int32_t>(info[piece].point));
  }
  return keys;
}

// The first key stands in front of the list, too.
void WriteSegment(XMLPrinter& out, const std::string& keys, int32_t attrib = 0) {
  out.OpenElement("segment");
  // "12, 15" gives the id 12. A single key has no comma, and npos then takes all of it.
  out.PushAttribute("id", keys.substr(0, keys.find(',')).c_str());
  // The reader takes a missing attrib as 0.
  if (attrib != 0) out.PushAttribute("attrib", attrib);
  out.PushText(keys.c_str());
  out.CloseElement();
}

void WriteCharacters(XMLPrinter& out, const SegmentArray& segments) {
  const SegmentInfo& info = segments.info;
  if (segments.empty()) return;
  // One segment without keys keeps out the whole list, since ReadCharacters couldn't tell a
  // partial list from a full one.
  if (std::none_of(segments.begin(), segments.end(), [&](const Segment& s) { return Keys(info, s.pieces).empty(); })) {
    out.OpenElement("character");
    for (const Segment& segment : segments) WriteSegment(out, Keys(info, segment.pieces), segment.attrib);
    out.CloseElement();
  }

  const std::set<uint32_t> deleted(segments.deleted.begin(), segments.deleted.end());
  bool open = false;
  // What remains are pieces in no character and in no deleted stroke. The element is opened at the
  // first of them, so a block without any gets none.
  for (const SegmentInfoElement& piece : info) {
    if ((piece.attrib & SegmentInfoElement::kInCharacter) != 0 || deleted.count(piece.stroke) > 0) continue;
    if (!open) out.OpenElement("ligature");
    open = true;
    WriteSegment(out, std::to_string(static_cast<int32_t>(piece.point)));
  }
  if (open) out.CloseElement();
}

void WriteLines(XMLPrinter& out, const SegmentInfo& info, const Trace& trace) {
  if (info.empty()) return;
  out.OpenElement("line");
  std::string keys;
  for (uint32_t i = 0; i < info.size(); ++i) {
    // A stroke without points that begins a line would reach into the line above.
    if (!keys.empty() || info.HasPoints(i)) Add(keys, static_cast<int32_t>(info[i].point));
    // The end of a line is a bit in the y of the mark that the piece refers to. An index past the
    // trace counts as no line end.
    const bool ends = info[i].mark < trace.size() && (trace[info[i].mark].y & Trace::kEndLine) != 0;
    // The last piece closes its line even without a mark: the keys 0, 5 and 9 with a line end
    // behind 5 give "0, 5" and "9".
    if (keys.empty() || (!ends && i + 1 < info.size())) continue;
    WriteSegment(out, keys);
    keys.clear();
  }
  out.CloseElement();
}

void WriteVerify(XMLPrinter& out, const Verify& verify) {
  const auto write_comment = [&](int type, const std::u16string& comment) {
    out.OpenElement("comment");
    out.PushAttribute("type", type);
    if (!comment.empty()) out.PushText(References(comment).c_str());
    out.CloseElement();
  };
  out.OpenElement("verify");
  out.PushAttribute("number", verify.GetNumber());
  for (auto issue = verify.IssueBegin(); issue != verify.IssueEnd(); ++issue) {
    out.OpenElement("issue");
    out.PushAttribute("complete", issue->complete ? 1 : 0);
    std::string ids;
    for (const int32_t id : issue->characters) Add(ids, id);
    WriteElement(out, "character_id", ids);
    // ReadVerify sorts the comments by these two numbers.
    write_comment(0, issue->verifier_comment);
    write_comment(1, issue->tagger_comment);
    out.CloseElement();
  }
  out.CloseElement();
}

void WriteSet(XMLPrinter& out, const InkSet& set) {
  // References must keep their ampersands.
  out.VisitEnter(tinyxml2::XMLDocument(/*processEntities=*/false));
  out.PushDeclaration("xml version=\"1.0\" encoding=\"UTF-8\"");
  out.OpenElement("inkdb");
  // Two parts only: ReadSet has two fields for them, and a third part would make ReadVersion
  // ignore the text.
  out.PushAttribute("version", (std::to_string(set.version.major) + "." + std::to_string(set.version.minor)).c_str());
  out.OpenElement("inkgroup");
  WriteAnnotation(out, set);
  for (uint32_t i = 0; i < set.size(); ++i) {
    const InkBlock& block = set[i];
    out.OpenElement("ink");
    WriteInk(out, block, i);
    if (block.segments.info.empty()) {
      // The set is const, so the missing info is made in a copy and the block itself stays
      // without.
      SegmentArray segments = block.segments;
      segments.info.Update(block.trace);
      (void)segments.UpdateSegmentInfo(block.text);
      WriteCharacters(out, segments);
      WriteLines(out, segments.info, block.trace);
    } else {
      WriteCharacters(out, block.segments);
      WriteLines(out, block.segments.info, block.trace);
    }
    if (block.verify != nullptr) WriteVerify(out, *block.verify);
    out.CloseElement();
  }
  out.CloseElement();
  out.CloseElement();
}

constexpr Result kNoFile{6};

}  // namespace

Result XMLIO::Write(const String& path, const InkSet& set) {
  // Refused before the file is opened, so nothing at path is touched.
  if (set.empty()) return kFailed;
  try {
    NewFile file(path.CStr());
    if (file.get() == nullptr) return KAVRIN_FAIL(kNoFile);
    XMLPrinter out(file.get());
    WriteSet(out, set);
    // Commit comes after all output, and its failure is reported like a file that can't be opened.
    return file.Commit() ? kSuccess : KAVRIN_FAIL(kNoFile);
  } catch (const std::bad_alloc&) {
    return KAVRIN_FAIL(kOutOfMemory);
  }
}

Result XMLIO::Append(const String&, const InkSet&) { return KAVRIN_FAIL(kNotSupported); }

}  // namespace kavrin::ink
