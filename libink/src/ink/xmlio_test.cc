/*
 * Tests the XML format by round trips, with hand-written files and with damaged ones. Labelled
 * supplies a set with many kinds of labels, and ExpectEqual compares two sets field by field.
 * ReadSamples wraps the content of samples in a minimal file and reads it. The fixture works in a
 * directory of its own, so a test can count the files there.
 */
#include "ink/xmlio.h"

#include <sys/resource.h>
#include <unistd.h>

#include <csignal>
#include <ctime>
#include <filesystem>
#include <fstream>

#include "ink/testsample.h"
#include "support/failing_allocator.h"

namespace kavrin::ink {
namespace {

namespace fs = std::filesystem;

class XmlFile : public testing::Test {
 protected:
  XmlFile() : dir_(testing::TempDir() + "xml" + std::to_string(getpid())) { fs::create_directory(dir_); }
  ~XmlFile() override { fs::remove_all(dir_); }

  std::string File() const { return dir_ / "set.xml"; }
  String Path() const { return String(File().c_str()); }
  std::string Load() const {
    std::ifstream in(File(), std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
  }
  void Store(const std::string& bytes) const {
    // Some file systems write a file to the disk at once where it replaces the contents of another.
    fs::remove(File());
    std::ofstream(File(), std::ios::binary) << bytes;
  }
  // Reads samples that are given as the content of their elements.
  InkSet ReadSamples(const std::string& samples) const {
    Store("<inkdb><inkgroup>" + samples + "</inkgroup></inkdb>");
    InkSet set;
    // Reading succeeds even if a sample is skipped, so callers look at the size of the set.
    EXPECT_EQ(XMLIO().Read(Path(), set, 0, UINT32_MAX), kSuccess);
    return set;
  }

  const fs::path dir_;
};

// Cuts, joining ink, two lines, a deleted stroke, a stroke without points, a comment of those who check.
InkSet Labelled() {
  InkSet set;
  // Markup characters and a letter that needs two UTF-16 units must survive escaping and encoding.
  set.description = u"<&\"> 가 😀";
  set.language = 5;
  set.create_date = {2012, 3, 5};
  set.birthday = {1970, 12, 31};
  set.gender = 2;
  set.hand = 1;
  set.segmentation_version = {3, 1, 4};
  set.version = {2, 7, 0};
  // Keys 4, 6 and 8 are left out: the joining point 5,5, the stroke without points and 8,8 belong
  // to no character.
  set.PushBack(Sample(u"ab c\nd", "1,1 -2,2 |4 3,3 | 4,4 |4 5,5 |4 6,6 | |17 7,7 | 8,8 |17", {{1}, {3, 2}, {5}, {7}}));
  InkBlock& block = set[0];
  block.attrib = 2;
  block.segments[1].attrib = 9;
  block.segments.deleted.PushBack(3);
  block.MakeWord();
  block.verify = std::make_unique<Verify>(12);
  block.verify->AddIssue({true, {3, -4}, u"", u"ok 😀"});
  block.verify->AddIssue({false, {}, u"?", u""});
  // Without text, characters or verification, this sample covers the empty and null parts.
  set.PushBack(Sample(u"", "5,5 |17", {}));
  return set;
}

void ExpectEqual(const InkSet& a, const InkSet& b) {
  const auto fields = [](const InkSet& s) {
    return std::tie(s.description, s.language, s.create_date, s.style, s.writer, s.mother_tongue, s.habitation,
                    s.gender, s.hand, s.birthday, s.source, s.collect_nation, s.device, s.filtering,
                    s.segmentation_version, s.verification_version, s.version);
  };
  EXPECT_TRUE(fields(a) == fields(b));
  // Stops here if the sizes differ, as the loop indexes b by the size of a.
  ASSERT_EQ(a.size(), b.size());
  for (uint32_t i = 0; i < a.size(); ++i) {
    EXPECT_TRUE(a[i].text == b[i].text);
    EXPECT_EQ(Text(a[i].trace), Text(b[i].trace));
    EXPECT_EQ(a[i].attrib, b[i].attrib);
    EXPECT_EQ(a[i].segments, b[i].segments);
    EXPECT_EQ(a[i].segments.info, b[i].segments.info);
    EXPECT_EQ(a[i].segments.deleted, b[i].segments.deleted);
    EXPECT_EQ(a[i].segments.text_map, b[i].segments.text_map);
    EXPECT_EQ(a[i].words, b[i].words);
    // After this both pointers are null or neither is, so the check of a covers b too.
    ASSERT_EQ(a[i].verify == nullptr, b[i].verify == nullptr);
    if (a[i].verify == nullptr) continue;
    EXPECT_EQ(a[i].verify->GetNumber(), b[i].verify->GetNumber());
    EXPECT_TRUE(std::equal(a[i].verify->IssueBegin(), a[i].verify->IssueEnd(), b[i].verify->IssueBegin(),
                           b[i].verify->IssueEnd(), [](const Issue& x, const Issue& y) {
                             return std::tie(x.complete, x.characters, x.tagger_comment, x.verifier_comment) ==
                                    std::tie(y.complete, y.characters, y.tagger_comment, y.verifier_comment);
                           }));
  }
}

TEST_F(XmlFile, KeepsWhatSamplesAreLabelledWith) {
  const InkSet set = Labelled();
  ASSERT_EQ(XMLIO().Write(Path(), set), kSuccess);
  EXPECT_EQ(XMLIO().GetSize(Path()), 2);
  InkSet read;
  // Labelled sets no writer, so this name must be gone after reading. The second round shows that
  // reading replaces the samples instead of adding to them.
  read.writer = u"someone else";
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(XMLIO().Read(Path(), read, 0, UINT32_MAX), kSuccess);
    ExpectEqual(read, set);
  }
  EXPECT_EQ(XMLIO().Read(Path(), read, 1, UINT32_MAX), kSuccess);
  EXPECT_EQ(read.size(), 1u);
  // Starting right behind the last sample is no error and yields an empty set.
  EXPECT_EQ(XMLIO().Read(Path(), read, 2, 1), kSuccess);
  EXPECT_TRUE(read.empty());
}

TEST_F(XmlFile, DerivesMissingPiecesAndChecksNumbers) {
  InkSet set = Labelled();
  InkBlock& block = set[0];
  const SegmentInfo info = block.segments.info;
  // The characters still refer to pieces by number, so reading has to get the pieces from the cuts
  // in the ink. Writing must leave the set itself unchanged, which the check after it shows.
  block.segments.info.Clear();
  block.trace.PushBack({9, 9, 0});  // a stroke that isn't closed
  ASSERT_EQ(XMLIO().Write(Path(), set), kSuccess);
  EXPECT_TRUE(block.segments.info.empty());
  InkSet read;
  EXPECT_EQ(XMLIO().Read(Path(), read, 0, 1), kSuccess);
  EXPECT_EQ(Text(read[0].trace), Text(block.trace) + " |");
  EXPECT_EQ(read[0].segments, block.segments);

  block.segments.info = info;
  // No piece has this number. The sample is kept but loses its characters.
  block.segments[1].pieces[0] = 99;
  ASSERT_EQ(XMLIO().Write(Path(), set), kSuccess);
  EXPECT_EQ(XMLIO().Read(Path(), read, 0, 1), kSuccess);
  EXPECT_TRUE(read[0].segments.empty());
}

TEST_F(XmlFile, ReadsStrokesAsFilesHaveThem) {
  // kinds has a number per point: the 4096 at the second point of cut is the cut behind 2,2. An
  // empty list is accepted, but one with fewer numbers than points makes the sample unreadable.
  const auto stroke = [](const std::string& points, const std::string& kinds) {
    return "<stroke><point>" + points + "</point><attrib>" + kinds + "</attrib></stroke>";
  };
  const auto segments = [](const char* name, const std::string& keys) {
    return "<" + std::string(name) + "><segment>" + keys + "</segment></" + name + ">";
  };
  const std::string cut = stroke("1 1, 2 2, 3 3", "0, 4096, 1");
  // In the cut stroke, the cut stays with character key 1 and goes with key 0 or without
  // characters. Line keys 1 and 2 turn the stroke's end into |17, while key 7, which fits no
  // piece, changes nothing. Line breaks and extra spaces between numbers pass, but a tab or a
  // third number gets the sample skipped.
  const struct {
    std::string strokes, labels;
    const char* ink;  // null for a sample that is skipped
  } kCases[] = {
      {cut, segments("character", "1"), "1,1 2,2 |4 3,3 |"},
      {cut, segments("character", "0"), "1,1 2,2 3,3 |"},
      {cut, "", "1,1 2,2 3,3 |"},
      {cut, segments("line", "1, 2"), "1,1 2,2 3,3 |17"},
      {cut, segments("line", "7"), "1,1 2,2 3,3 |"},
      {stroke("\n  1  1 , 2 2,\n  3 3,\n", ""), "", "1,1 2,2 3,3 |"},
      {stroke("1 1, ", "0, ") + "<stroke/>" + stroke("2 2", "1"), "", "1,1 | | 2,2 |"},
      // Marks that older files have as points.
      {stroke("1 1", "1") + stroke("2147483647 1, 2 2", "0, 1") + stroke("2 2", "1"), "", "1,1 | | 2,2 |"},
      {stroke("2147483647 1, 2 2, 2147483647 4, 3 3", "0, 4096, 0, 1"), segments("character", "0"), "2,2 |4 3,3 |"},
      {"<stroke/>", "", nullptr},
      {stroke("1 1 1", ""), "", nullptr},
      {stroke("1\t1", ""), "", nullptr},
      {stroke("1 1, 2 2", "1"), "", nullptr},
  };
  for (const auto& c : kCases) {
    const InkSet set = ReadSamples("<ink><trace>" + c.strokes + "</trace>" + c.labels + "</ink>");
    ASSERT_EQ(set.size(), c.ink == nullptr ? 0u : 1u) << c.strokes;
    if (c.ink == nullptr) continue;
    EXPECT_EQ(Text(set[0].trace), c.ink) << c.strokes << c.labels;
  }
}

TEST_F(XmlFile, ReadsTextsAndVersionsAsFilesHaveThem) {
  // Two references that form a surrogate pair become one letter; a half without its partner
  // empties the text but keeps the sample.
  const std::pair<const char*, const char16_t*> kTexts[] = {
      {"&#x0041;&#x0042;", u"AB"}, {"가&#128512;", u"가😀"}, {"a&#xd83d;&#xde00;b", u"a😀b"}, {"a&#xd83d;b", u""}};
  for (const auto& [text, expected] : kTexts) {
    const std::string ink = "<trace><stroke><point>1 1</point></stroke></trace>";
    const InkSet set = ReadSamples("<ink>" + ink + "<code value='" + text + "'/></ink>");
    EXPECT_TRUE(set[0].text == expected) << text;
  }
  // A missing version, or one with three numbers, is read as {1, 0, 0}.
  const std::pair<const char*, Version> kVersions[] = {
      {"", {1, 0, 0}}, {"version='2'", {2, 0, 0}}, {"version='2.5'", {2, 5, 0}}, {"version='2.5.1'", {1, 0, 0}}};
  for (const auto& [version, expected] : kVersions) {
    Store("<inkdb " + std::string(version) + "><inkgroup/></inkdb>");
    InkSet set;
    EXPECT_EQ(XMLIO().Read(Path(), set, 0, 1), kSuccess);
    EXPECT_EQ(set.version, expected) << version;
  }
}

TEST_F(XmlFile, SaysWhatFailed) {
  InkSet set;
  EXPECT_EQ(XMLIO().Write(Path(), set), kFailed);
  EXPECT_EQ(XMLIO().Read(Path(), set, 0, 1), 6u);
  EXPECT_EQ(XMLIO().Read(String(dir_.c_str()), set, 0, 1), 6u);
  // An empty inkgroup would do, but without that element the file is refused.
  Store("<inkdb/>");
  EXPECT_EQ(XMLIO().Read(Path(), set, 0, 1), kFailed);
  EXPECT_EQ(XMLIO().GetSize(Path()), 0);
  EXPECT_EQ(XMLIO().Append(Path(), set), kNotSupported);
  set = Labelled();
  EXPECT_EQ(XMLIO().Write("/nowhere/x.xml", set), 6u);
  EXPECT_EQ(XMLIO().Write("/dev/full", set), 6u);
  // The failed writing must not have replaced the device with an ordinary file.
  EXPECT_TRUE(fs::is_character_file("/dev/full"));
}

TEST_F(XmlFile, KeepsTheOldFileUntilTheNewOneIsComplete) {
  const InkSet set = Labelled();
  Store("old");
  // New files don't get execute permission by default, so finding it later shows that the mode was
  // taken over.
  fs::permissions(File(), fs::perms::owner_all);
  fs::create_symlink("set.xml", dir_ / "link");
  const String link((dir_ / "link").c_str());

  // As on a full disk.
  const auto old_handler = std::signal(SIGXFSZ, SIG_IGN);
  // Exceeding the file size limit raises SIGXFSZ, which ends the process by default; when it is
  // ignored, the write returns an error instead. So the signal is ignored before the limit is
  // lowered and restored after the limit is back.
  rlimit limit;
  getrlimit(RLIMIT_FSIZE, &limit);
  // Only the soft limit is lowered, since a process without privileges can't raise the hard one
  // again.
  const rlimit small{100, limit.rlim_max};
  setrlimit(RLIMIT_FSIZE, &small);
  const Result result = XMLIO().Write(link, set);
  setrlimit(RLIMIT_FSIZE, &limit);
  std::signal(SIGXFSZ, old_handler);
  EXPECT_EQ(result, 6u);
  EXPECT_EQ(Load(), "old");
  // These are set.xml and link, so no temporary file stays behind.
  EXPECT_EQ(std::distance(fs::directory_iterator(dir_), {}), 2);

  EXPECT_EQ(XMLIO().Write(link, set), kSuccess);
  EXPECT_EQ(XMLIO().GetSize(Path()), 2);
  EXPECT_TRUE(fs::is_symlink(dir_ / "link"));
  EXPECT_EQ(fs::status(File()).permissions(), fs::perms::owner_all);
  EXPECT_EQ(std::distance(fs::directory_iterator(dir_), {}), 2);
}

TEST_F(XmlFile, ReadsDamagedFiles) {
  ASSERT_EQ(XMLIO().Write(Path(), Labelled()), kSuccess);
  const std::string whole = Load();
  // Loading takes no notice of what stands behind the last element.
  const size_t end = whole.rfind('>');
  for (size_t i = 0; i < end; ++i) {
    InkSet set;
    Store(whole.substr(0, i));
    // The last end tag is incomplete at each of these lengths, so none may succeed.
    EXPECT_NE(XMLIO().Read(Path(), set, 0, 9), kSuccess) << i;
    for (const char c : {'\0', ',', '9', '-', '<', static_cast<char>(whole[i] ^ 1)}) {
      std::string broken = whole;
      broken[i] = c;
      Store(broken);
      if (XMLIO().Read(Path(), set, 0, 9) != kSuccess) continue;
      for (InkBlock& block : set) {
        // A changed byte may still leave a readable file. Its labels are then used, to show that
        // odd numbers in them don't lead outside the ink.
        hwr::Trace ink;
        (void)block.GetTrace({0, block.segments.size()}, &ink);
        (void)block.LineSegmentationByCharacterSegment();
      }
    }
  }
}

TEST_F(XmlFile, ReadsWhatMemoryAllows) {
  ASSERT_EQ(XMLIO().Write(Path(), Labelled()), kSuccess);
  // Results are ignored: what counts is that reading and the steps on the samples get through
  // failures without crashing. The check of the count keeps the test from passing when hardly an
  // allocation failed.
  const int failures = support::ForEachFailedAllocation([&](int) {
    InkSet set;
    (void)XMLIO().Read(Path(), set, 0, 9);
    InkBlock page;
    for (const InkBlock& block : set) page.AddLine(block);
    (void)page.LineSegmentationByCharacterSegment();
    page.MakeOneLine();
    page.MakeWord();
  });
  EXPECT_GT(failures, 50);
}

TEST_F(XmlFile, ReadsLongSamplesQuickly) {
  constexpr int kCount = 100000;
  std::string strokes, characters, lines, text;
  for (int i = 0; i < kCount; ++i) {
    strokes += i % 2 == 0 ? "<stroke><point>1 1,2 2</point><attrib>4096,1</attrib></stroke>" : "<stroke/>";
    // This gives 0, 0, 2, 2, 4, 4 and so on, so two characters claim the same piece.
    characters += "<segment>" + std::to_string(2 * (i / 2)) + "</segment>";
    if (i % 2 == 0) lines += "<segment>" + std::to_string(i + 1) + "</segment>";
    text += "a ";
  }
  const std::string trace = "<trace>" + strokes + "</trace><code value='" + text + "'/>";
  const std::clock_t begin = std::clock();
  // The characters share pieces, so all cuts go.
  const InkSet set = ReadSamples("<ink>" + trace + "<character>" + characters + "</character><line>" + lines +
                                 "</line></ink><ink>" + trace + "</ink>");
  ASSERT_EQ(set.size(), 2u);
  // 50000 uncut strokes of two points and a mark, plus 50000 bare marks, make 150000 + 50000
  // entries.
  EXPECT_EQ(set[0].trace.size(), 2u * kCount);
  // Each took many times as long when it searched or moved everything for each key, mark or word.
  EXPECT_LT((std::clock() - begin) / CLOCKS_PER_SEC, 10);
}

}  // namespace
}  // namespace kavrin::ink
