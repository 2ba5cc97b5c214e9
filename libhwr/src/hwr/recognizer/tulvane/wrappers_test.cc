/*
 * Runs the wrappers around the line engine on drawn ink, with small models made up on the spot. A
 * fixture describes a few characters as stroke text, builds a model image from them and stores it
 * through WriteModel; its Read sets up a request, runs a recogniser and returns a short string to
 * compare. In the Chinese fixtures a failed run gives "!", which none of the models here has as a
 * character. The tests of ink conversion and of the places of marks call the code beneath directly
 * and read no model.
 */
#include <gtest/gtest.h>

#include "hwr/common/inktext.h"
#include "hwr/context/settingobject.h"
#include "hwr/context/testmodels.h"
#include "hwr/feature/baseline.h"
#include "hwr/feature/overlapvalue.h"
#include "hwr/feature/segmentbound.h"
#include "hwr/recognizer/tulvane/line_ink.h"
#include "hwr/recognizer/tulvane/skimwrite_wrapper.h"
#include "hwr/recognizer/tulvane/thai_wrapper.h"
#include "support/failing_allocator.h"
#include "support/line_pack.h"

namespace kavrin::hwr {
namespace {

using lm::LanguageRange;
using lm::Resource;
using support::LineModel;

// The image becomes the one resource of a file named after the language's code. A failed write is
// reported here but doesn't stop the test, so later failures may stem from it.
void WriteModel(const TestModels& models, LanguageRange::Language language, std::vector<std::byte> image) {
  const support::ModelFile file{
      language,
      0,
      {{language, Resource::kTulvane, Resource::kRecognitionModel, Resource::kEtcModel, std::move(image)}}};
  const std::string path = models.directory() + LanguageRange::kLanguageCode[language] + ".hdb";
  EXPECT_TRUE(support::WriteFile(path, support::ModelFileImage(file)));
}

// Joins the texts in the candidates' order without a separator, so a result can be told apart only
// while each text is one character.
std::u16string Texts(const Recognizer::Candidates& candidates) {
  std::u16string texts;
  for (const auto& candidate : candidates) texts += candidate.text.view();
  return texts;
}

// Pairs are x,y and a bar ends a stroke: the cross and the roof have two strokes, the box three.
constexpr std::string_view kCross = "10,250 500,250 | 250,10 250,500 |";
constexpr std::string_view kBox = "10,10 10,500 | 10,10 500,10 500,500 | 10,500 500,500 |";
constexpr std::string_view kRoof = "250,10 10,500 | 250,10 500,500 |";

class ChineseTest : public testing::Test {
 protected:
  ChineseTest() {
    LineModel model;
    // A class for each form, and signs.
    model.characters = {{u'汉', kCross, 0x1}, {u'漢', kCross, 0x2}, {u'a', kRoof, 0x400}, {u'，', kBox, 0x1800}};
    // Byte 8 of the header holds 84, its own length and so the place where the character image
    // begins. Bytes that aren't set here stay zero.
    std::vector<std::byte> image(84);
    std::memcpy(image.data(), "CHS", 3);
    image[8] = std::byte(84);
    const std::vector<std::byte> characters = model.Image();
    image.insert(image.end(), characters.begin(), characters.end());
    WriteModel(m_models, LanguageRange::kChinese, std::move(image));
  }

  // The texts of the only list, sorted, or "!" for a failure.
  std::u16string Read(std::initializer_list<LanguageRange> languages, const Trace& trace, bool single = true) {
    // Context and recogniser are new for each call, while m_setting lasts through a test, so that
    // a sign put into it counts for the calls after.
    Context context = m_models.Request(languages);
    context.languages.single_character = single;
    context.setting = &m_setting;
    SkimwriteWrapper recognizer(&context);
    EXPECT_EQ(recognizer.Initialize(), kSuccess);
    MutableArray<Recognizer::Candidates> lines;
    if (recognizer.Run(trace, lines) != kSuccess) return u"!";
    std::u16string texts = Texts(lines[0]);
    // Sorting takes the ranking out of the comparison, for 汉 and 漢 are drawn alike. By code, a
    // (0061) comes before 汉 (6C49), 漢 (6F22) and ， (FF0C); expected texts must be written in that
    // order.
    std::sort(texts.begin(), texts.end());
    return texts;
  }

  TestModels m_models;
  SettingObject m_setting;
};

TEST_F(ChineseTest, ReadsTheFormsThatWereAsked) {
  const LanguageRange english{LanguageRange::kEnglish, 0, 0}, capitals{LanguageRange::kEnglish, 0x4000, 0};
  const struct {
    std::initializer_list<LanguageRange> languages;
    std::u16string_view texts;
  } cases[] = {
      {{{LanguageRange::kChinese, 0, 0x1}}, u"汉漢"},  // simplified: all forms
      {{{LanguageRange::kChinese, 0, 0x2}}, u"漢"},
      {{{LanguageRange::kChinese, 0, 0x800}}, u"汉"},  // the model's default range
      {{{LanguageRange::kChinese, 0, 0x800}, english}, u"a汉漢"},
      {{{LanguageRange::kChinese, 0, 0x1000}, capitals}, u"汉漢"},
      {{{LanguageRange::kChinese, 0, 0x2}, {LanguageRange::kSymbol, 0, 0}}, u"漢"},  // the sign isn't wanted
  };
  for (const auto& c : cases) EXPECT_EQ(Read(c.languages, Ink(kCross)), c.texts);
  // The last request above is repeated with the sign named in the setting, and now the sign is
  // among the answers, though its drawing is a box and the ink a cross.
  EXPECT_EQ(m_setting.recognition_characters.Insert({u'，', 0}).second, true);
  EXPECT_EQ(Read({{LanguageRange::kChinese, 0, 0x2}, {LanguageRange::kSymbol, 0, 0}}, Ink(kCross)), u"漢，");
  // A line can't be read with this model, which has characters but no line dictionary as
  // ChineseLineTest writes.
  EXPECT_EQ(Read({{LanguageRange::kChinese, 0, 0x1}}, Ink(kCross), false), u"!");
}

class ChineseLineTest : public testing::Test {
 protected:
  ChineseLineTest() {
    m_characters.characters = {{u'木', "10,200 490,200 | 250,10 250,500 | 240,210 20,450 | 260,210 480,450 |"},
                               {u'口', "60,60 60,440 | 60,60 440,60 440,440 | 60,440 440,440 |"},
                               {u'々', "200,20 60,260 | 190,90 400,90 240,400 | 180,200 330,330 |"},
                               {u'；', "250,30 260,60 | 240,300 260,330 200,480 |"},
                               {u'7', "60,20 440,20 200,480 |"},
                               {u':', "250,150 260,190 | 250,350 260,390 |"}};
    // Just 木, 口 and their pair have entries here. The other characters have none and must be read
    // in lines all the same.
    const support::LinePack pack{.singles = {{u'木', 30}, {u'口', 40}}, .pairs = {{{u'木', u'口'}, 20}}};
    WriteModel(m_models, LanguageRange::kChinese, support::LineDictionary(m_characters, pack));
    // The recogniser has held the address of m_context since its construction, so filling it now
    // is enough, provided that Initialize comes after.
    m_context = m_models.Request({{LanguageRange::kChinese, 0, 0x1}});
    m_context.setting = &m_setting;
    EXPECT_EQ(m_recognizer.Initialize(), kSuccess);
  }

  // The best text, or "!".
  std::u16string Read(const Trace& trace) {
    // The lists stay in a member, so a test can look at the other candidates after Read. They
    // belong to the latest call.
    if (m_recognizer.Run(trace, m_lines) != kSuccess) return u"!";
    return m_lines[0].size() == 0 ? u"" : std::u16string(m_lines[0][0].text.view());
  }
  Trace Write(std::u16string_view text) { return Ink(support::WriteLine(m_characters, text)); }

  LineModel m_characters;
  TestModels m_models;
  SettingObject m_setting;
  // Declared before the recogniser that points to it, and therefore destroyed after it.
  Context m_context;
  SkimwriteWrapper m_recognizer{&m_context};
  MutableArray<Recognizer::Candidates> m_lines;
};

TEST_F(ChineseLineTest, ReadsLinesOfAnyLength) {
  // More than the engine takes at a time, of strokes and of characters.
  std::u16string text;
  // The text grows by each part and one recogniser reads it anew, so nothing of a shorter line may
  // linger.
  for (const char16_t* part : {u"木口", u"木々口木木口口木口木木木木", u"木木口木口口口口口口木口口木口"}) {
    text += part;
    EXPECT_EQ(Read(Write(text)), text);
  }
  // Without memory there is no text, never another one.
  const Trace line = Write(text);
  // One recogniser serves all rounds, so a failed reading must also leave it fit for the next.
  const int failures = support::ForEachFailedAllocation([&](int n) {
    const std::u16string found = Read(line);
    EXPECT_TRUE(found == text || found == u"!") << n;
  });
  // Without this, a loop that met no failure would pass and prove nothing.
  EXPECT_GT(failures, 10);
  EXPECT_EQ(Read(Write(std::u16string(40, u'口'))), std::u16string(40, u'口'));
  // 口 has three strokes, so 40 of them make 120, and the best text must account for each.
  const int32_t last = static_cast<int32_t>(m_lines[0][0].stroke_count);
  EXPECT_EQ(last, 120);
  // A stroke of more points than there is room for.
  Trace trace = Write(u"木口");
  // x jumps between 1300 and 1700 while y creeps from 60 to 60 + 4999 / 13 = 444, all in one
  // stroke. What is read doesn't matter as long as the run succeeds.
  for (int i = 0; i < 5000; ++i) trace.PushBack({1300 + i % 2 * 400, 60 + i / 13, 0});
  trace.PushBack(Trace::Mark(Trace::kEndStroke));
  EXPECT_NE(Read(trace), u"!");
}

TEST_F(ChineseLineTest, ReadsAnywhereAndAnySize) {
  const Trace line = Write(u"木口々木");
  // Scale and offset, the same for both axes: with 100 and -3000000 a point 10,200 becomes
  // -2999000,-2980000.
  constexpr int kPlaces[][2] = {{1, -500}, {1, 40000}, {100, 0}, {100, -3000000}};
  for (const auto& [scale, offset] : kPlaces) {
    Trace moved = line;
    for (Point& p : moved) {
      // Marks are stored among the points; scaling one would destroy the border between two
      // strokes.
      if (!Trace::IsMark(p)) p = {p.x * scale + offset, p.y * scale + offset, 0};
    }
    EXPECT_EQ(Read(moved), u"木口々木") << scale << ' ' << offset;
  }
}

TEST_F(ChineseLineTest, ReadsLateStrokes) {
  // The last stroke of the first character comes last.
  Trace line = Write(u"木口口");
  const Segment strokes(line, Trace::kAnyMark);
  // 木 has four strokes, so strokes[3] is its last. The stretch up to strokes[4] takes in the mark
  // between them, so the stroke moves to the end together with its own mark.
  std::rotate(strokes[3].begin(), strokes[4].begin(), line.end());
  EXPECT_EQ(Read(line), u"木口口");
}

TEST(LineInk, ThinsDenseStrokes) {
  Trace dense;
  for (int x = 0; x <= 1000; ++x) dense.PushBack({x, 0, 0});
  dense.PushBack(Trace::Mark(Trace::kEndStroke));
  EngineInk ink;
  LineInk(dense).Next(&ink);
  const auto* const end = std::find_if(ink.points, std::end(ink.points), [](const auto& p) { return p.IsMark(); });
  // 1001 points shrink to a tenth of their width, and 26 of them remain: 25 steps of 4 on average
  // from 0 to 100.
  EXPECT_EQ(end - ink.points, 26);
  EXPECT_EQ(ink.points[0].x, 0);
  EXPECT_EQ(end[-1].x, 100);
}

TEST_F(ChineseLineTest, ReadsWhatStandsBesideStrayDots) {
  for (const char* ink : {"-2000,250 | %s", "%s 4000,250 |", "-2000,250 | -4000,250 | %s 4000,250 |"}) {
    std::string dotted = ink;
    dotted.replace(dotted.find("%s"), 2, support::WriteLine(m_characters, u"木口"));
    EXPECT_EQ(Read(Ink(dotted)), u"木口") << ink;
    EXPECT_GT(m_lines[0].size(), 1u) << ink;
  }
  // Dots alone, far apart, make no line.
  EXPECT_EQ(Read(Ink("0,0 | 65535,0 | 65535,0 |")), u"!");
}

TEST_F(ChineseLineTest, LeavesOutUnwantedSigns) {
  // The setting names no sign yet, so ； must be missing from each candidate and not just from the
  // best.
  EXPECT_EQ(Read(Write(u"木；口")), u"木口");
  for (const auto& candidate : m_lines[0]) EXPECT_EQ(candidate.text.view().find(u'；'), std::u16string_view::npos);
  // The model knows the wide ； while the setting names the narrow one; the named form comes out.
  EXPECT_TRUE(m_setting.recognition_characters.Insert({u';', 0}).second);
  EXPECT_EQ(Read(Write(u"木；口")), u"木;口");
  // Whoever names the other width gets that.
  SettingObject wide;
  EXPECT_TRUE(wide.recognition_characters.Insert({u'；', 0}).second);
  // The setting is reached through m_context at each run, so another pointer takes effect without
  // a new Initialize. The object has to live as long as it's in use.
  m_context.setting = &wide;
  EXPECT_EQ(Read(Write(u"木；口")), u"木；口");
  SettingObject narrow;
  for (const char16_t c : {u'.', u','}) EXPECT_TRUE(narrow.recognition_characters.Insert({c, 0}).second);
  m_context.setting = &narrow;
  EXPECT_EQ(WantedForm(m_context, u'。'), u'.');
  EXPECT_EQ(WantedForm(m_context, u'、'), u',');
  // Between digits the colon stays although this setting doesn't name it; beside 木 it is dropped.
  EXPECT_EQ(Read(Write(u"7:7")), u"7:7");
  EXPECT_EQ(Read(Write(u"木:7")), u"木7");
  m_context.setting = &m_setting;
  // Nothing of the ink before is left.
  EXPECT_EQ(Read(Ink("")), u"!");
  // A single dot may give one character, nothing or "!". A length below 2 allows these, but no
  // line left from before.
  EXPECT_LT(Read(Ink("5,5 |")).size(), 2u);
}

TEST(EngineInk, FitsIntoTheEngine) {
  const auto text = [](const Trace& trace) {
    EngineInk ink;
    ink.Set(trace);
    std::string text;
    // Relies on Set closing the ink with an end point, for empty ink too.
    for (const auto* p = ink.points; !p->IsInkEnd(); ++p) {
      text += p->IsMark() ? "| " : std::to_string(p->x) + ',' + std::to_string(p->y) + ' ';
    }
    return text;
  };
  // The empty stroke is dropped and the missing last mark supplied.
  EXPECT_EQ(text(Ink("0,0 32766,5 | | 7,7")), "0,0 32766,5 | 7,7 | ");
  // The least x and y become 0: -1,5 moves to 0,0 and 9,7 with it to 10,2.
  EXPECT_EQ(text(Ink("-1,5 9,7 |")), "0,0 10,2 | ");
  EXPECT_EQ(text(Ink("40000,40000 40010,40020 |")), "0,0 10,20 | ");
  // This width is 4294967294, more than a signed 32-bit difference can hold. The ink is scaled
  // down to 32766.
  EXPECT_EQ(text(Ink("-2147483648,0 2147483646,0 |")), "0,0 32766,0 | ");
  EXPECT_EQ(text(Ink("")), "");

  Trace many;
  for (int stroke = 0; stroke < 70; ++stroke) {
    for (int i = 0; i <= 100; ++i) many.PushBack({i, stroke, 0});
    many.PushBack(Trace::Mark(Trace::kEndStroke));
  }
  const std::string thinned = text(many);
  // Surplus strokes are cut off, while surplus points are thinned out within their strokes.
  EXPECT_EQ(std::count(thinned.begin(), thinned.end(), '|'), line_engine::kMaxStrokes);
  // Steps of 3 and then 4 show that the points left are spread over the stroke.
  EXPECT_EQ(thinned.substr(0, 9), "0,0 3,0 7") << "not even";
  // A thinned stroke keeps its last point, here x = 100 of the stroke at y = 63.
  EXPECT_NE(thinned.find("100,63 | "), thinned.npos);
}

class ThaiTest : public testing::Test {
 protected:
  ThaiTest() {
    // The two strokes of แ each have the shape of เ, and 1 leans from that shape by just 4. The
    // tests of two strokes and of the dot rest on this closeness.
    const LineModel model{.script = &line_engine::kThai,
                          .characters = {{u'ก', kRoof, 0x1},
                                         {u'แ', "10,10 10,200 | 200,10 200,200 |", 0x2},
                                         {u'เ', "10,10 10,200 |", 0x2},
                                         {u'1', "10,10 14,200 |", 0x100}}};
    WriteModel(m_models, LanguageRange::kThai, model.Image());
  }

  // The best text and its score for each cell.
  std::string Read(std::initializer_list<LanguageRange> languages, std::string_view ink, bool single) {
    Context context = m_models.Request(languages);
    context.languages.single_character = single;
    context.writing_area = {0, 0, 1000, 1000};
    ThaiWrapper recognizer(&context);
    EXPECT_EQ(recognizer.Initialize(), kSuccess);
    Trace trace = Ink(ink);
    Segmentation::CellMatrix cells;
    // One cell takes all strokes, so no segmentation is involved. Its ranges point into the trace,
    // which must outlive the run.
    EXPECT_TRUE(cells.Resize(1));
    for (const Range& range : Segment(trace, Trace::kAnyMark)) cells.data()[0].ranges.PushBack(range);
    FeatureMap features;
    Recognizer::BlockMatrix blocks;
    EXPECT_EQ(recognizer.Run(trace, features, cells, blocks), kSuccess);
    const auto& candidates = blocks.data()[0].candidates;
    if (candidates.empty()) return "";
    char text[16];
    std::snprintf(text, sizeof text, "%x:%d", candidates[0].text[0], candidates[0].score);
    return text;
  }

  TestModels m_models;
};

TEST_F(ThaiTest, ReadsCells) {
  const LanguageRange thai{LanguageRange::kThai, 0, 0}, numbers{LanguageRange::kNumeric, 0, 0};
  EXPECT_EQ(Read({thai}, kRoof, true), "e01:5003");
  // Only vowels.
  EXPECT_NE(Read({{LanguageRange::kThai, LanguageRange::kVowel, 0}}, kRoof, true).substr(0, 3), "e01");
  // Two strokes that are characters themselves.
  EXPECT_EQ(Read({thai}, "10,10 10,200 | 200,10 200,200 |", true), "e41:5003");
  // The same ink as a cell of a line: both strokes look like เ, which doubles the score, 2 * 5003
  // = 10006.
  EXPECT_EQ(Read({thai}, "10,10 10,200 | 200,10 200,200 |", false), "e41:10006");
  // A tap, and a one that may be one.
  EXPECT_EQ(Read({thai}, "10,10 |", true), "e3a:5003");
  const LanguageRange consonants{LanguageRange::kThai, LanguageRange::kConsonant, 0};
  // Both inks have the same shape and differ in their number of points. With four the one leads;
  // with two the dot does, at 5103, which is 100 more.
  EXPECT_EQ(Read({consonants, numbers}, "10,10 14,200 14,200 14,200 |", true), "31:5003");
  EXPECT_EQ(Read({consonants, numbers}, "10,10 14,200 |", true), "e3a:5103");
}

TEST_F(ThaiTest, WeighsMarksByTheirPlace) {
  // A letter, and strokes over, under or beside it.
  const struct {
    std::vector<Rect> marks;
    // Of a tone mark, a vowel below and a letter with 3000 each, a digit with 3100 and ำ with 2900.
    std::string_view ranked;
  } cases[] = {
      {{{10, 0, 40, 20}}, "e48:3000 e01:1000 e33:966 e50:826 e38:333"},
      {{{10, 110, 40, 130}}, "e38:3000 e01:1000 e33:966 e50:826 e48:333"},
      {{{110, 0, 140, 100}}, "e01:3000 e33:2900 e50:2480 e38:1000 e48:1000"},
      {{{10, 0, 40, 20}, {10, 110, 40, 130}}, "e38:1000 e48:1000 e01:1000 e33:966 e50:826"},
  };
  for (const auto& c : cases) {
    auto bounds = std::make_unique<SegmentBound::DataType>();
    // The letter is stroke 0. It reaches from 30 to 100 in height, the same values that the base
    // line gets below.
    bounds->PushBack({0, 30, 100, 100});
    // Room for the letter and at most two marks.
    auto overlaps = std::make_unique<OverLapValue::DataType>();
    (void)overlaps->Resize(3);
    Segmentation::Cell cell;
    for (const Rect& mark : c.marks) {
      // The size before the push is the index the mark is about to get, beginning with 1.
      cell.strokes.PushBack(bounds->size());
      // Marks that begin left of 100 stand over or under the letter and overlap it; the one at 110
      // stands beside it.
      if (mark.left < 100) (*overlaps)[bounds->size()].PushBack({0, 100});
      bounds->PushBack(mark);
    }
    FeatureMap features;
    (void)features.Store(bounds.release());
    (void)features.Store(overlaps.release());
    (void)features.Store(new BaseLine::DataType({30, 100}));
    Recognizer::Candidates candidates;
    for (const auto& [code, score] :
         {std::pair{u'๐', 3100}, {u'ก', 3000}, {u'\x0E48', 3000}, {u'\x0E38', 3000}, {u'ำ', 2900}}) {
      candidates.PushBack({WideString(std::u16string_view(&code, 1)), score, 0, 0});
    }
    Context context;
    ASSERT_EQ(ThaiWrapper(&context).PostProcess(features, cell, candidates), kSuccess);
    std::string ranked;
    for (const auto& candidate : candidates) {
      char text[16];
      std::snprintf(text, sizeof text, "%x:%d", candidate.text[0], candidate.score);
      ranked += (ranked.empty() ? "" : " ") + std::string(text);
    }
    // A character in the wrong place gets a third: 3000 becomes 1000 and 2900 becomes 966. A mark
    // over the letter is wrong twice for the vowel below, 3000 / 9 = 333. The digit also loses a
    // fifth: 3100 becomes 2480, and a third of that is 826.
    EXPECT_EQ(ranked, c.ranked);
  }
}

}  // namespace
}  // namespace kavrin::hwr
