/*
 * Drives the engine through its public calls, with inks written as short strings and results
 * compared as text. A test prepares an engine with a language and a type, teaches it shapes as
 * user templates, then draws an ink and runs it. The expected distances, such as 230 for L, are
 * exact, so a change to how inks are compared shows up here. Template images carry the shapes from
 * one engine to another, and two tests alter such an image before loading it.
 */
#include "apexor/engine_handler.h"

#include <gtest/gtest.h>

#include "hwr/apexor/ink_text.h"
#include "hwr/apexor/test_image.h"

namespace SCRB {
namespace {

constexpr char kL[] = "0,0 0,100 100,100";
constexpr char kC[] = "100,0 0,0 0,100 100,100";
constexpr char kV[] = "0,0 50,100 100,0";
constexpr char kInk[] = "0,0 10,90 100,100";

class EngineHandlerTest : public testing::Test {
 protected:
  EngineHandlerTest() { Prepare(engine, 0x1); }

  // The language goes first: SetType returns kStateMissing on an engine that has none, as
  // WantsLanguageAndInk shows. Static, so that tests can prepare engines besides the fixture's
  // own.
  static void Prepare(EngineHandler& engine, uint32_t language) {
    EXPECT_EQ(engine.SetLang(language, 0x3, 0), kSuccess);
    EXPECT_EQ(engine.SetType(0x3), kSuccess);
  }

  // Clears the ink of the previous drawing first, then ends each stroke after its points. In the
  // strings a bar separates strokes and a space separates points.
  static void Draw(EngineHandler& engine, const std::string& ink) {
    EXPECT_EQ(engine.Clear(), kSuccess);
    for (const Ink::Stroke& stroke : ReadInk(ink).m_strokes) {
      for (tagPoint point : stroke.m_points) EXPECT_EQ(engine.Add(point.x, point.y), kSuccess);
      EXPECT_EQ(engine.EndStroke(), kSuccess);
    }
  }

  // "L:230 C:990", or the failure code.
  static std::string Recognise(EngineHandler& engine, const std::string& ink) {
    Draw(engine, ink);
    uint16_t codes[15];
    uint32_t distances[15];
    uint32_t count = 0;
    const ResultCode result = engine.Run(codes, distances, 15, &count);
    // A run that succeeds without candidates gives an empty string, so tests can tell it from a
    // failure.
    if (Failed(result)) return "failed " + std::to_string(result);
    std::string text;
    for (uint32_t i = 0; i < count; ++i) {
      // Keeps the low byte of a code, which is enough for the ASCII labels used here.
      text += (i == 0 ? "" : " ") + std::string(1, static_cast<char>(codes[i])) + ":" + std::to_string(distances[i]);
    }
    return text;
  }

  ResultCode Register(const WideChar* label, const std::string& ink) {
    Draw(engine, ink);
    return engine.RegisterUserTemplate(label);
  }

  // The order counts: tests reach the templates by position, L at 0, C at 1 and V at 2.
  void RegisterShapes() {
    EXPECT_EQ(Register(u"L", kL), kSuccess);
    EXPECT_EQ(Register(u"C", kC), kSuccess);
    EXPECT_EQ(Register(u"V", kV), kSuccess);
  }

  std::vector<uint8_t> Store() {
    const uint8_t* image = nullptr;
    uint32_t size = 0;
    EXPECT_EQ(engine.StoreUserTemplate(&image, &size), kSuccess);
    // Two pointers make a range, so the bytes are copied and the result doesn't depend on the
    // engine's memory.
    return {image, image + size};
  }

  EngineHandler engine;
};

TEST_F(EngineHandlerTest, RecognisesShapesThatTheUserTaught) {
  RegisterShapes();
  const std::vector<uint8_t> image = Store();
  EngineHandler other;
  Prepare(other, 0x1);
  EXPECT_EQ(Recognise(other, kInk), "failed " + std::to_string(kNoTemplateSet));
  ASSERT_EQ(other.LoadUserTemplate(image.data(), static_cast<uint32_t>(image.size())), kSuccess);
  // The trailing space proves that another candidate follows L, since the separator is written
  // only before later ones.
  EXPECT_EQ(Recognise(other, kInk).substr(0, 6), "L:230 ") << Recognise(other, kInk);
  EXPECT_EQ(Recognise(other, kInk), Recognise(engine, kInk));
  EXPECT_EQ(Recognise(other, kV).substr(0, 4), "V:0 ");

  // A refused image changes nothing, and neither does a template too close to another.
  EXPECT_EQ(other.LoadUserTemplate(image.data(), 40), kMalformedImage);
  EXPECT_EQ(Recognise(other, kInk), Recognise(engine, kInk));
  // At 230 from L the ink isn't accepted as a template of its own, so the count below stays at
  // three.
  EXPECT_EQ(Register(u"X", kInk), kTooCloseToTemplate);

  uint16_t count = 0;
  EXPECT_EQ(engine.GetUserTemplateSize(&count), kSuccess);
  EXPECT_EQ(count, 3);
  EXPECT_EQ(Recognise(engine, kInk), Recognise(other, kInk));
  // Position 0 is L. Without it the same ink falls to C and V, at their own distances.
  EXPECT_EQ(engine.UnregisterUserTemplate(0), kSuccess);
  EXPECT_EQ(Recognise(engine, kInk), "C:1806 V:2203");
  // Later templates move up after a removal, so taking position 0 twice removes C and then V. An
  // emptied set then counts as no set at all.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(engine.UnregisterUserTemplate(0), kSuccess);
  EXPECT_EQ(engine.GetUserTemplateSize(&count), kNoTemplateSet);
  EXPECT_EQ(Recognise(engine, kInk), "failed " + std::to_string(kNoTemplateSet));
}

TEST_F(EngineHandlerTest, LatinIsReadAsWrittenOtherScriptsInAnyOrder) {
  const struct {
    uint32_t language;
    std::string expected;
  } cases[] = {{kLatinBit, ""}, {kRussianBit, "T:28"}, {kHebrewBit, "T:28"}};
  for (const auto& c : cases) {
    Prepare(engine, c.language);
    ASSERT_EQ(Register(u"T", "0,0 100,0|50,0 50,100"), kSuccess);
    // The strokes come in swapped order and both run backwards. For Latin the run succeeds without
    // a candidate; the other two scripts still read T, at 28.
    EXPECT_EQ(Recognise(engine, "50,100 50,0|100,0 0,0"), c.expected) << c.language;
    // The next case registers the same ink again, and a T still in place could be too close to it.
    EXPECT_EQ(engine.ClearUserTemplate(), kSuccess);
  }
}

TEST_F(EngineHandlerTest, HandsOutTheInkOfUserTemplates) {
  ASSERT_EQ(Register(u"xy", "0,0 100,0|0,100 100,100"), kSuccess);
  uint32_t size = 0;
  ASSERT_EQ(engine.GetUserTemplateInkPointSize(0, &size), kSuccess);
  // Each two-point stroke has become 15 points and is closed by a separator: 2 * 15 + 2 = 32.
  EXPECT_EQ(size, 32);  // 30 points, 2 separators
  std::vector<tagPoint> points(size);
  const WideChar* label = nullptr;
  ASSERT_EQ(engine.GetUserTemplateInkPoint(0, &label, points.data()), kSuccess);
  EXPECT_EQ(std::u16string(label), u"xy");
  // Index 15 follows the points of stroke 0, and index 31 those of stroke 1. A separator has
  // 0xFFFF as x and the stroke's number as y.
  EXPECT_EQ(points[15], (tagPoint{0xFFFF, 0}));
  EXPECT_EQ(points[30], (tagPoint{100, 100}));
  EXPECT_EQ(points[31], (tagPoint{0xFFFF, 1}));
  EXPECT_EQ(engine.GetUserTemplateInkPointSize(1, &size), kOutOfRange);
}

TEST_F(EngineHandlerTest, ALabelAnswersOnceAndAnEmptyOneNever) {
  RegisterShapes();
  const std::vector<uint8_t> image = Store();
  InkSetRO set;
  vector<Ink> inks;
  ASSERT_EQ(StaticStorage::Load(&set, image.data(), static_cast<uint32_t>(image.size())), kSuccess);
  ASSERT_EQ(StaticStorage::ConvertROToVector(set.m_templates, &inks), kSuccess);
  const std::string all = Recognise(engine, kInk);
  // From here on just the image set below can answer.
  EXPECT_EQ(engine.ClearUserTemplate(), kSuccess);

  inks[0].m_candidates.Clear();  // no label
  inks.push_back(inks[2]);       // V twice
  const std::vector<uint8_t> changed = MakeTemplateImage(inks, {});
  ASSERT_EQ(engine.SetTemplate(changed.data(), static_cast<uint32_t>(changed.size())), kSuccess);
  // The unlabelled L is gone and the doubled V appears once, so what remains must equal the first
  // reading without its leading L.
  EXPECT_EQ("L:230 " + Recognise(engine, kInk), all);

  // A gesture has to match better. Afterwards letters needn't.
  for (const auto& [language, readings] : {std::pair(0x10000, ""), std::pair(0x1, "C:1806 V:2203")}) {
    // The templates stay loaded across a change of language, so switching back brings the readings
    // back without another SetTemplate.
    Prepare(engine, language);
    EXPECT_EQ(Recognise(engine, kInk), readings);
  }
}

// The cut-off of gestures and that of the caller hold for one engine only.
TEST_F(EngineHandlerTest, SettingsBelongToTheEngine) {
  RegisterShapes();
  const std::string all = Recognise(engine, kInk);
  EngineHandler gestures;
  Prepare(gestures, 0x10000);
  EXPECT_EQ(gestures.SetCutoff(0), kInvalidArgument);
  EXPECT_EQ(gestures.SetCutoff(1), kSuccess);
  EXPECT_EQ(Recognise(engine, kInk), all);
  // The cut-off is inclusive: 229 drops the match at 230, and 230 keeps it.
  EXPECT_EQ(engine.SetCutoff(229), kSuccess);
  EXPECT_EQ(Recognise(engine, kInk), "");
  EXPECT_EQ(engine.SetCutoff(230), kSuccess);
  EXPECT_EQ(Recognise(engine, kInk), "L:230");
}

// Does without the fixture, because the engine must be unprepared. The 7 preset in count shows
// that the failed runs here leave it alone.
TEST(EngineHandler, WantsLanguageAndInk) {
  EngineHandler engine;
  uint16_t code = 7;
  uint32_t distance = 0, count = 7;
  EXPECT_EQ(engine.SetType(1), kStateMissing);
  // Ending a stroke that has no points succeeds but adds none, hence kNoStrokes from the run.
  EXPECT_EQ(engine.EndStroke(), kSuccess);
  EXPECT_EQ(engine.Run(&code, &distance, 1, &count), kNoStrokes);
  EXPECT_EQ(engine.Run(nullptr, &distance, 1, &count), kInvalidArgument);
  EXPECT_EQ(engine.Run(&code, &distance, 0, &count), kInvalidArgument);
  EXPECT_EQ(engine.RegisterUserTemplate(nullptr), kInvalidArgument);
  EXPECT_EQ(count, 7);
}

// Whatever happens to an image, it's refused or it works. The sanitizers watch over the reads.
TEST_F(EngineHandlerTest, DamagedImagesAreRefusedOrWork) {
  RegisterShapes();
  const std::vector<uint8_t> stored = Store();
  InkSetRO set;
  vector<Ink> inks;
  ASSERT_EQ(StaticStorage::Load(&set, stored.data(), static_cast<uint32_t>(stored.size())), kSuccess);
  ASSERT_EQ(StaticStorage::ConvertROToVector(set.m_templates, &inks), kSuccess);

  // The best match, L, is post-classified: its stroke's ends lie on a line that falls to the right, so it's a C.
  inks[0].m_regions.push_back({CRegion::kStroke, 0, 0, 0});
  SVMModel model;
  model.m_classCount = 2;
  model.m_vectorCount = 2;
  // Each support vector holds one value and is closed by a node with index -1. The second mirrors
  // the first, as do the coefficients, so neither class is favoured.
  for (SVMNode node : {SVMNode{1, 8192}, SVMNode{-1, 0}, SVMNode{1, -8192}, SVMNode{-1, 0}}) {
    model.m_nodes.push_back(node);
  }
  for (int32_t coefficient : {8192, -8192}) model.m_coefficients.push_back(coefficient);
  model.m_rho.push_back(0);
  for (int32_t label : {1, 0}) model.m_labels.push_back(label);
  for (int32_t count : {1, 1}) model.m_counts.push_back(count);
  FeatureSet feature;
  feature.id = 0x8002;
  const std::vector<uint8_t> image =
      MakeTemplateImage(inks, set.m_index, {{{feature}, {{u"L"}, {u"C"}}, {{0x1, 0, 0}}, &model}});

  const auto recognise = [](const uint8_t* data, size_t size) -> std::string {
    const std::unique_ptr<uint8_t[]> copy(new uint8_t[size]);  // ends where the image ends
    std::copy(data, data + size, copy.get());
    // A new engine for each image, so nothing carries over. It's declared after the copy and
    // therefore destroyed before it.
    EngineHandler other;
    Prepare(other, 0x1);
    // Only a refusal at loading counts as refused. An image that loads but can't be run gives
    // "failed" and a code, which the loop over the words counts as working.
    if (Failed(other.SetTemplate(copy.get(), static_cast<uint32_t>(size)))) return "refused";
    return Recognise(other, kInk);
  };
  const std::string intact = recognise(image.data(), image.size());
  // Shows that the intact image gets as far as the classifier, which puts C ahead of L. Otherwise
  // the damage below would test less.
  EXPECT_EQ(intact.substr(0, 11), "C:225 L:230") << intact;

  for (size_t size = 1; size < image.size(); ++size) EXPECT_EQ(recognise(image.data(), size), "refused") << size;
  int working = 0;
  for (size_t word = 0; word + 4 <= image.size(); word += 4) {
    // A fresh copy each round keeps the damage to one word at a time.
    std::vector<uint8_t> damaged = image;
    std::fill_n(damaged.begin() + static_cast<ptrdiff_t>(word), 4, uint8_t{0xFF});
    working += recognise(damaged.data(), damaged.size()) != "refused";
  }
  EXPECT_GT(working, 90);  // all points but those whose strokes' sizes broke, at least
}

}  // namespace
}  // namespace SCRB
