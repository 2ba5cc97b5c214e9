/*
 * Tests recognition from ink to candidate codes, with small models built from the same drawings
 * that are then read. A LineModel makes an image, Recognizer opens it and keeps it together with
 * the work memory and the request, and Read gives the codes as a string that is easy to compare.
 * Tests change the request between reads, or the model's options and sections before a Recognizer
 * is made from it. The last test damages images directly and opens them without the helper.
 */
#include "line_engine/character.h"

#include <gtest/gtest.h>

#include <string>

#include "support/line_model.h"

namespace line_engine {
namespace {

using support::LineModel;

constexpr std::string_view kBar = "10,250 500,250 |";
constexpr std::string_view kCross = "10,250 500,250 | 250,10 250,500 |";
constexpr std::string_view kBox = "10,10 10,500 | 10,10 500,10 500,500 | 10,500 500,500 |";
constexpr std::string_view kRoof = "250,10 10,500 | 250,10 500,500 |";
constexpr std::string_view kSlash = "500,10 10,500 |";
constexpr std::string_view kSpace = "10,10 10,300 500,300 |";

// A request with a model and all memory.
class Recognizer {
 public:
  // The request points to the model and the work memory in this same object, and the model points
  // into m_image. A copy would still refer to the members of the first object.
  explicit Recognizer(const LineModel& model) : m_image(model.Image()), m_work(1024) {
    EXPECT_TRUE(CharacterModel::Open(*model.script, m_image.data(), m_image.size(), 8192, &m_model));
    m_request.model = &m_model;
    m_request.range = 1;
    m_request.work = m_work;
  }
  CharacterRequest& request() { return m_request; }

  // The candidates, best first; "!" for a failure.
  std::u16string Read(std::string_view ink) {
    CharacterResult result;
    // The points of EngineInk are a temporary that lives until the end of this call, which is long
    // enough as the result is read by value afterwards.
    if (RecognizeCharacter(support::EngineInk(ink).data(), m_request, &result) != kSuccess) return u"!";
    std::u16string codes;
    for (int i = 0; i < result.count; i++) codes += static_cast<char16_t>(result.candidates[i].code);
    return codes;
  }

 private:
  std::vector<std::byte> m_image;
  CharacterModel m_model{};
  std::vector<Candidate> m_work;
  CharacterRequest m_request;
};

// Two scripts, three encodings and five kinds of weights make 30 models. All four characters must
// come back for the box, not just the best one.
TEST(Character, IsFoundInEveryKindOfModel) {
  for (const Script* script : {&kChinese, &kThai}) {
    for (const auto encoding : {LineModel::kBytes, LineModel::kNibbles, LineModel::kCodeWords}) {
      for (const auto weights : {LineModel::kSparse, LineModel::kSparseWide, LineModel::kDense, LineModel::kDenseWide,
                                 LineModel::kIndexed}) {
        Recognizer recognizer({.script = script,
                               .characters = {{u'十', kCross}, {u'口', kBox}, {u'人', kRoof}, {u'一', kBar}},
                               .encoding = encoding,
                               .weights = weights});
        SCOPED_TRACE(std::to_string(encoding) + ", weights " + std::to_string(weights));
        EXPECT_EQ(recognizer.Read(kCross).front(), u'十');
        EXPECT_EQ(recognizer.Read(kBox).front(), u'口');
        EXPECT_EQ(recognizer.Read(kRoof).front(), u'人');
        EXPECT_EQ(recognizer.Read(kBox).size(), 4);
      }
    }
  }
}

TEST(Character, IsOneOfThoseAsked) {
  // Two ways to write 十, and one character that only another range has.
  Recognizer recognizer({.characters = {{u'十', kCross}, {u'口', kBox}, {u'十', kRoof}, {u'人', kRoof, 2}}});
  // Both the second 十 and 人 are drawn as a roof, but 人 is in range 2. The two classes of 十 give
  // one candidate, so two codes are left.
  EXPECT_EQ(recognizer.Read(kRoof), u"十口");
  recognizer.request().range = 3;
  // Range 3 has the bits 1 and 2, which brings in 人. It fits as well as 十, and comes second.
  EXPECT_EQ(recognizer.Read(kRoof), u"十人口");
  recognizer.request().count = 2;
  EXPECT_EQ(recognizer.Read(kRoof), u"十人");
  constexpr uint16_t kAllowed[] = {u'人', u'口'};
  recognizer.request().allowed = kAllowed;
  // Range 3 and the count of 2 still apply, so both allowed characters are expected, though
  // neither is the cross that was drawn.
  EXPECT_EQ(recognizer.Read(kCross).size(), 2);
  recognizer.request().allowed = {};
  recognizer.request().range = 4;
  // No character has the bit 4, and an empty choice is a failure rather than an empty list.
  EXPECT_EQ(recognizer.Read(kRoof), u"!");
  EXPECT_EQ(recognizer.Read(""), u"!");
}

TEST(Character, FollowsTheModelsOptions) {
  // The cross is c and the roof is C, so without options a cross reads as c first. The cases then
  // show how an option for one case folds both into one candidate, and how the one for Ｆ makes it
  // full width.
  const LineModel letters{.characters = {{u'c', kCross}, {u'C', kRoof}, {u'口', kBox}}};
  const struct {
    std::vector<LineModel::Option> options;
    std::string_view ink;
    std::u16string_view codes;
  } cases[] = {
      {{}, kCross, u"cC口"},
      {{{'C'}}, kCross, u"C口"},
      {{{'c'}}, kCross, u"c口"},
      {{{'C'}, {u'Ｆ'}}, kCross, u"Ｃ口"},
      {{{'C', 1, 2}}, kCross, u"cC口"},  // for another language
      {{{'.'}}, "5,5 |", u"."},          // what can't be measured
      {{{8}}, kSpace, u" "},
      {{}, "5,5 |", u"!"},
  };
  for (const auto& c : cases) {
    // A fresh copy for each case, so that options don't carry over to the next.
    LineModel model = letters;
    model.options = c.options;
    EXPECT_EQ(Recognizer(model).Read(c.ink), c.codes) << c.options.size() << " options, " << c.ink;
  }
}

TEST(Character, IsConvertedToTheOtherForm) {
  LineModel model{.characters = {{u'汉', kCross, 1}, {u'人', kRoof, 1}, {u'漢', kBox, 2}}};
  // The layout that ReadCodes expects: 2, 0 is the 32-bit count of two pairs, then come the keys
  // 汉, 汉 and then the values 漢, 灘. One simplified form thus has two traditional ones.
  model.sections[46] = LineModel::Bytes<uint16_t>({2, 0, u'汉', u'汉', u'漢', u'灘'});
  model.options = {{u'漢', 1}};
  // 人 has no other form.
  EXPECT_EQ(Recognizer(model).Read(kCross), u"漢灘");
  // Now the pairs are used backwards, from value to key. The option has the mask 2 and so covers
  // the class of 漢.
  model.options = {{u'汉', 2}};
  Recognizer simplified(model);
  simplified.request().range = 2;
  EXPECT_EQ(simplified.Read(kBox), u"汉");
}

// A dot and a cross share one request and one work buffer. Reading them alternately shows that
// neither leaves anything behind that changes the next result.
TEST(Character, HasOneRecognitionAfterTheOther) {
  Recognizer recognizer({.characters = {{u'十', kCross}, {u'口', kBox}}, .options = {{'.'}}});
  const std::u16string dot = recognizer.Read("5,5 |"), cross = recognizer.Read(kCross);
  EXPECT_EQ(recognizer.Read("5,5 |"), dot);
  EXPECT_EQ(recognizer.Read(kCross), cross);
}

TEST(Character, IsReadBetweenBracketsAsAPattern) {
  // Two long upright strokes enclose eight short slanted ones. The same ink is read without and
  // with the bracket sections, so the plain result has to be taken before they are set.
  LineModel model{.characters = {{u'口', kBox}}};
  constexpr std::string_view kBracketed =
      "10,500 10,10 | 500,500 500,10 | 50,200 90,300 | 100,200 140,300 | 150,200 190,300 | 200,200 240,300 |"
      "250,200 290,300 | 300,200 340,300 | 350,200 390,300 | 400,200 440,300 |";
  const std::u16string plain = Recognizer(model).Read(kBracketed);
  // Sizes are those that ReadCodes asks for: 256 * 8 weights, 16 shapes and 30 codes of two bytes.
  // Bytes 0 and 2 are the low halves of the first two codes; the others stay 0 and don't appear in
  // the result.
  model.sections[43] = std::vector<uint8_t>(2048);
  model.sections[44] = std::vector<uint8_t>(16, 128);
  model.sections[45] = std::vector<uint8_t>(60);
  model.sections[45][0] = 'a';
  model.sections[45][2] = 'b';
  EXPECT_EQ(plain, u"口");
  EXPECT_EQ(Recognizer(model).Read(kBracketed), u"ab");
}

TEST(CharacterModel, RefusesOrSurvivesDamage) {
  const LineModel model{.characters = {{u'十', kCross}, {u'口', kBox}, {u'人', kRoof}}, .options = {{'.'}, {8}}};
  const std::vector<support::LineModel::Encoding> encodings = {LineModel::kBytes, LineModel::kCodeWords};
  for (const auto encoding : encodings) {
    LineModel encoded = model;
    encoded.encoding = encoding;
    const std::vector<std::byte> image = encoded.Image();
    std::vector<Candidate> work(1024);
    const std::vector<InkPoint> ink = support::EngineInk(kBox);
    // Tells whether the model was opened. An opened one is also used for a recognition, as damage
    // may show only there, but its result doesn't matter.
    const auto read = [&](const std::vector<std::byte>& damaged) {
      CharacterModel opened{};
      if (!CharacterModel::Open(kChinese, damaged.data(), damaged.size(), 8192, &opened)) return false;
      CharacterRequest request;
      request.model = &opened;
      request.range = 1;
      request.work = work;
      CharacterResult result;
      (void)RecognizeCharacter(ink.data(), request, &result);
      return true;
    };
    // Without this, the refusals below would prove nothing, as the whole image might be refused
    // too.
    ASSERT_TRUE(read(image));
    // Steps by single bytes through the header and a little beyond, then by 997 to keep the number
    // of runs small.
    for (size_t size = 0; size < image.size(); size += size < 800 ? 1 : 997) {
      EXPECT_FALSE(read({image.begin(), image.begin() + size})) << size;
    }
    // Overwrites four bytes at multiples of 4 and two bytes in between, so both 32-bit and 16-bit
    // fields are hit. The values give zero, all bits set and a large positive number such as
    // 0x7F7F = 32639. Refusal and success are both fine here; a crash isn't.
    for (size_t at = 0; at + 4 <= 746; at += 2) {
      for (const int value : {0, 0xFF, 0x7F}) {
        std::vector<std::byte> damaged = image;
        std::fill_n(damaged.begin() + at, at % 4 ? 2 : 4, std::byte(value));
        (void)read(damaged);
      }
    }
  }
}

}  // namespace
}  // namespace line_engine
