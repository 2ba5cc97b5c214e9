/*
 * Drives MultiRecognizer with members that answer the blocks written in their model data, so the
 * expected scores can be worked out by hand. An image or a list file says which members to have,
 * Ensemble builds them, Initialize puts them into the list that the process shares, and Lines runs
 * the ensemble and shows its candidates or its result code. That list outlives an ensemble, so it
 * has to be empty again before the next test, or foreign members would add to the scores. In the
 * expected lines a member's score is first raised, 625 to 2500 for example, and the member then
 * gives half of it.
 */
#include <gtest/gtest.h>
#include <pthread.h>

#include <barrier>
#include <cstring>
#include <filesystem>
#include <fstream>

#include "common/model_file.h"
#include "hwr/common/inktext.h"
#include "hwr/multi_recognizer/multi_recognizer.h"
#include "hwr/multi_recognizer/testblocks.h"
#include "lm/resource.h"
#include "porting/bytes.h"
#include "support/failing_allocator.h"
#include "support/log_recorder.h"

namespace kavrin::hwr {
namespace {

// Where the members of a run wait for each other.
std::barrier<>* meeting = nullptr;

// Finds the blocks of its model data in any ink.
class FakeMember : public MultiRecognizer::Member {
 public:
  explicit FakeMember(std::string_view blocks) : blocks_(ToBlocks(blocks)) {}
  Result Run(const Trace& trace, MutableArray<Recognizer::Candidates>& lists, MutableArray<Rect>& boxes) override {
    // Waits before anything can return: a member that left early would keep the other one here for
    // good.
    if (meeting != nullptr) meeting->arrive_and_wait();
    if (trace.empty()) return kFailed;
    for (const Recognizer::Block& block : blocks_) {
      // A list and its box belong together by index, so a list that found no memory gets no box.
      if (lists.PushBack(block.candidates)) boxes.PushBack(block.bound);
    }
    return kSuccess;
  }

 private:
  BlockAligner::Blocks blocks_;
};

// Answers a list without a box.
class BrokenMember : public FakeMember {
 public:
  using FakeMember::FakeMember;
  Result Run(const Trace& trace, MutableArray<Recognizer::Candidates>& lists, MutableArray<Rect>& boxes) override {
    const Result result = FakeMember::Run(trace, lists, boxes);
    boxes.Clear();
    return result;
  }
};

// Builds a fake by the type in its record or by the name in a list file. Both kinds parse their
// text at once into blocks of their own, so they don't need the model data later.
class Ensemble : public MultiRecognizer {
 public:
  static constexpr uint32_t kMember = 1;
  static constexpr uint32_t kBroken = 2;

  using MultiRecognizer::MultiRecognizer;
  // The copy gets no combiner and no aligner, so it must be initialized before it runs.
  Ensemble* Clone() const override { return new Ensemble(context_); }

 private:
  std::unique_ptr<MultiRecognizer::Member> BuildRecognizer(const RecoHeader& record,
                                                           const MemoryBlock<unsigned char>& data) override {
    const std::string_view blocks(reinterpret_cast<const char*>(data.data()), data.size());
    if (record.type == kBroken) return std::make_unique<BrokenMember>(blocks);
    return record.type == kMember ? std::make_unique<FakeMember>(blocks) : nullptr;
  }
  std::unique_ptr<MultiRecognizer::Member> BuildRecognizer(std::string_view name, std::string_view argument) override {
    return name == "member" ? std::make_unique<FakeMember>(argument) : nullptr;
  }
};

struct MemberData {
  std::string_view blocks;
  uint32_t type = Ensemble::kMember;
};

// The header's words and the members' records and data.
std::vector<std::byte> Image(const std::vector<MemberData>& members) {
  MutableArray<std::byte> image;
  ByteWriter out(&image);
  // Eight words make 32 bytes, the number that the fourth word holds. The test of broken images
  // patches them by position: the count is at byte 8, the first record at 32.
  for (const uint32_t word : {0u, 0x6B00u, static_cast<uint32_t>(members.size()), 32u, 9000u, 10000u, 0u, 0u}) {
    out.U32(word);
  }
  // Offsets count from the end of the header, so the first data lies behind the records: with two
  // members at 24, and after the 32 characters of kFirst the next at 56.
  size_t offset = 12 * members.size();
  for (const MemberData& member : members) {
    out.U32(member.type);
    out.U32(static_cast<uint32_t>(offset));
    out.U32(static_cast<uint32_t>(member.blocks.size()));
    offset += member.blocks.size();
  }
  for (const MemberData& member : members) out.Write(member.blocks.data(), member.blocks.size());
  return {image.begin(), image.end()};
}

Result Initialize(MultiRecognizer& ensemble, const std::vector<std::byte>& image) {
  return ensemble.Initialize(
      MemoryBlock<unsigned char>(reinterpret_cast<const unsigned char*>(image.data()), image.size()));
}

// The lines of a run or its result code.
std::string Lines(MultiRecognizer& recognizer, std::string_view ink = "1,1 2,2 |") {
  MutableArray<Recognizer::Candidates> lines;
  // An earlier result: a success must replace it, a failure must leave it as it was.
  lines.PushBack(ToCandidates("old:7"));
  const Result result = recognizer.Run(Ink(ink), lines);
  if (result == kSuccess) return Join(lines, " | ");
  EXPECT_EQ(Join(lines, " | "), "old:7");
  return std::to_string(result);
}

// Together they give a 2500 from 5000 and 1250 from 625, o only 1250, b twice 2500, and h half of
// the 999 that 40 becomes.
constexpr std::string_view kFirst = "0-10 a:5000, o:625; 20-30 b:5000";
constexpr std::string_view kSecond = "0-10 a:625; 20-30 b:5000, h:40";

// A folder of the test's own.
class MultiRecognizerTest : public testing::Test {
 protected:
  MultiRecognizerTest() {
    // mkdtemp writes the folder's name over the six X in place, so it needs a string that can be
    // changed. The slash lets a file name follow directly.
    std::string name = testing::TempDir() + "ensembleXXXXXX";
    folder_ = std::string(mkdtemp(name.data())) + '/';
  }
  ~MultiRecognizerTest() override { std::filesystem::remove_all(folder_); }

  std::string folder_;
};

TEST_F(MultiRecognizerTest, RunsRegisteredInAChain) {
  using lm::LanguageRange;
  const support::ModelFile file{
      LanguageRange::kEnglish,
      1,
      {{LanguageRange::kEnglish, 0, lm::Resource::kRecognitionModel, 5, Image({{kFirst}, {kSecond}})}}};
  ASSERT_TRUE(support::WriteFile(folder_ + "en.hdb", support::ModelFileImage(file)));
  // The ensemble points to the context and that to the resource, so both are declared before the
  // manager and outlive it.
  lm::Resource resource(folder_.c_str(), folder_.c_str());
  Context context;
  context.resource = &resource;
  RecognizerManager manager;
  EXPECT_EQ(manager.Register(Ensemble(&context)), 6u);  // no language
  context.languages.Insert({LanguageRange::kEnglish, {LanguageRange::kEnglish, 0, 0}});
  ASSERT_EQ(manager.Register(Ensemble(&context)), kSuccess);

  // Both members have to meet here in each run below. If they ran one after the other, the first
  // would wait for good and the test would hang.
  std::barrier both(2);
  meeting = &both;
  auto& ensemble = static_cast<MultiRecognizer&>(*manager.get());
  EXPECT_EQ(Lines(ensemble), "a:3750, o:1250 | b:5000, h:499");
  MutableArray<WideString> strings;
  EXPECT_EQ(ensemble.Recognize(Ink("1,1 2,2 |"), strings), kSuccess);
  // This is the order of the sums of the pieces' scores: 8750, 6250, 4249 and 1749.
  EXPECT_EQ(Join(strings, ", "), "a b, o b, a h, o h");
  // The barrier dies with this test, and a member that runs alone in a later one would never get
  // past it.
  meeting = nullptr;
}

// A list without a box costs the member, not the run: kFirst alone then reads the line as one
// piece, and "o b" gets what its weaker part o has, 625 raised to 2500 and halved. When both
// members fail on empty ink the run still succeeds, without lines, while an ensemble without
// members fails with 1.
TEST_F(MultiRecognizerTest, TakesWhatItsMembersGive) {
  const struct {
    std::vector<MemberData> members;
    std::string_view ink;
    std::string_view lines;
  } cases[] = {
      // Half of 5000, 2500, 999, 292; 0 is no candidate.
      {{{"0-1 a:5000, b:625, c:40, d:1, e:0, f:-7"}}, "1,1 |", "a:2500, b:1250, c:499, d:146"},
      {{{kFirst}, {kSecond, Ensemble::kBroken}}, "1,1 |", "a b:2500, o b:1250"},
      {{{kFirst}, {kSecond}}, "", ""},  // both fail
      {{}, "1,1 |", "1"},
  };
  for (const auto& c : cases) {
    Ensemble ensemble(nullptr);
    ASSERT_EQ(Initialize(ensemble, Image(c.members)), kSuccess);
    EXPECT_EQ(Lines(ensemble, c.ink), c.lines);
    // Empties the shared list, or the next case would run with this one's members too.
    EXPECT_EQ(ensemble.Finalize(), kSuccess);
  }
}

TEST_F(MultiRecognizerTest, SurvivesAFullHeap) {
  Ensemble ensemble(nullptr);
  ASSERT_EQ(Initialize(ensemble, Image({{kFirst}, {kSecond}})), kSuccess);
  const Trace ink = Ink("1,1 |");
  MutableArray<Recognizer::Candidates> lines;
  EXPECT_GT(support::ForEachFailedAllocation([&](int) {
              // Cleared in each round, so the lines checked at the end are those of the last round
              // and not left over from an earlier one.
              lines.Clear();
              (void)ensemble.Run(ink, lines);
            }),
            10);
  EXPECT_EQ(Join(lines, " | "), "a:3750, o:1250 | b:5000, h:499");
  EXPECT_EQ(ensemble.Finalize(), kSuccess);
}

#ifdef __GLIBC__
TEST_F(MultiRecognizerTest, FailsWithoutThreads) {
  Ensemble ensemble(nullptr);
  ASSERT_EQ(Initialize(ensemble, Image({{kFirst}, {kSecond}})), kSuccess);
  pthread_attr_t usual, huge;
  pthread_getattr_default_np(&usual);
  pthread_attr_init(&huge);
  pthread_attr_setstacksize(&huge, size_t{1} << 60);  // more than any machine has
  // The default applies to threads made without attributes of their own. Setting it succeeds,
  // since a stack is mapped only when a thread is made, and that is what fails.
  ASSERT_EQ(pthread_setattr_default_np(&huge), 0);
  EXPECT_EQ(Lines(ensemble), "1");
  // The default belongs to the process and has to be put back before anything else makes a thread.
  // The same ensemble then works again.
  pthread_setattr_default_np(&usual);
  pthread_attr_destroy(&huge);
  pthread_attr_destroy(&usual);
  EXPECT_EQ(Lines(ensemble), "a:3750, o:1250 | b:5000, h:499");
  EXPECT_EQ(ensemble.Finalize(), kSuccess);
}
#endif

TEST_F(MultiRecognizerTest, RefusesABrokenImageBeforeItBuildsAnything) {
  support::LogRecorder log;
  Ensemble ensemble(nullptr);
  const std::vector<std::byte> image = Image({{"0-1 a:5000"}});
  ASSERT_EQ(Initialize(ensemble, image), kSuccess);
  // The image has 32 + 12 + 10 = 54 bytes; a shorter one lacks some of its header, record or data.
  for (size_t length = 0; length < image.size(); ++length) {
    EXPECT_EQ(Initialize(ensemble, {image.begin(), image.begin() + length}), 6u) << length;
  }
  // Two records would need 24 bytes behind the header, where 22 are left. An offset of 0xffffffff
  // plus the size 10 would wrap to 9 in 32 bits and seem to fit.
  const struct {
    size_t at;
    uint32_t value;
  } fields[] = {{4, 0x6B01}, {12, 28}, {8, 2}, {8, 0x7fffffff}, {36, 0xffffffff}, {40, 0xffffffff}};
  for (const auto& field : fields) {
    std::vector<std::byte> broken = image;
    std::memcpy(&broken[field.at], &field.value, 4);
    EXPECT_EQ(Initialize(ensemble, broken), 6u) << field.at;
  }
  // Still the half of one member: a second one from a refused image would make it 5000.
  EXPECT_EQ(Lines(ensemble), "a:2500");

  for (const size_t at : {16, 20, 32}) {  // an unknown combiner, aligner, member
    std::vector<std::byte> unknown = image;
    unknown[at] = std::byte{99};
    EXPECT_EQ(Initialize(ensemble, unknown), 6u) << at;
  }
  EXPECT_EQ(ensemble.Finalize(), kSuccess);

  // The base class builds no member, so it refuses this image, but one without members leaves it
  // nothing to build. It then runs into 1 because the ensemble above has emptied the shared list.
  MultiRecognizer plain(nullptr);
  EXPECT_EQ(Initialize(plain, image), 6u);
  EXPECT_EQ(Initialize(plain, Image({})), kSuccess);
  EXPECT_EQ(Lines(plain), "1");
  EXPECT_EQ(plain.Initialize(), kFailed);
}

TEST_F(MultiRecognizerTest, ReadsAListFile) {
  const std::string names = "simplefusion_combiner\nwhitespace_alignment\n";
  // The order of the cases matters: the third shows that the second's members are gone, the
  // seventh that a failing list takes the old ones away too. Members built before a list breaks
  // off stay, so a count of 2 with one member line answers 1 and yet reads a.
  const struct {
    std::string text;
    uint32_t result;
    std::string_view lines;
  } cases[] = {
      {names + "1\nmember 0-1 a:5000", 0, "a:2500"},
      {" simplefusion_combiner x\r\nwhitespace_alignment\r\n2 members\r\n\tmember 0-1 a b:5000\r\nmember\r\nmore", 0,
       "a b:2500"},
      {names + "2\nmember 0-1 a:5000\n", 1, "a:2500"},
      {names + "99999999999999999999\nmember 0-1 a:5000\n", 1, "a:2500"},
      {names + "1\nmember 0-1 a:5000\nother", 0, "a:2500"},
      {names + "2\nmember 0-1 a:5000\nother", 6, "a:2500"},
      {names + "1\n\n", 6, "1"},
      {names + "1\n", 1, "1"},
      {names + "0\nmember 0-1 a:5000", 1, "1"},
      {names + "-1\nmember 0-1 a:5000", 1, "1"},
      {names + "one\nmember 0-1 a:5000", 1, "1"},
      {names, 1, "1"},
      {"", 1, "1"},
      {"\nwhitespace_alignment\n1\nmember 0-1 a:5000", 1, "1"},
      {"Simplefusion_combiner\nwhitespace_alignment\n1\nmember 0-1 a:5000", 1, "1"},
      {"simplefusion_combiner\nwhitespace\n1\nmember 0-1 a:5000", 1, "1"},
  };
  support::LogRecorder log;
  const std::string path = folder_ + "list";
  Ensemble ensemble(nullptr);
  for (const auto& c : cases) {
    // The temporary stream closes at the end of this statement, so the text is in the file before
    // Initialize reads it.
    std::ofstream(path) << c.text;
    EXPECT_EQ(ensemble.Initialize(String(path.c_str())), c.result) << c.text;
    EXPECT_EQ(Lines(ensemble), c.lines) << c.text;
  }
  EXPECT_EQ(ensemble.Initialize(String("/no/such/file")), 6u);
  EXPECT_EQ(Lines(ensemble), "1");
}

TEST_F(MultiRecognizerTest, CopiesWholeOrNotAtAll) {
  Ensemble ensemble(nullptr);
  ASSERT_EQ(Initialize(ensemble, Image({{"0-1 a:5000"}})), kSuccess);
  MultiRecognizer plain(nullptr);
  // An image without members gives plain a combiner and an aligner to copy and leaves the shared
  // member the only one.
  ASSERT_EQ(Initialize(plain, Image({})), kSuccess);
  std::unique_ptr<MultiRecognizer> copy;
  // A copy that ran out of memory has to be null, so copy is still null when the next round
  // begins. Only the last round fills it.
  EXPECT_EQ(support::ForEachFailedAllocation([&](int) {
              EXPECT_EQ(copy, nullptr);
              copy.reset(plain.Clone());
            }),
            3);
  ASSERT_NE(copy, nullptr);
  EXPECT_EQ(Lines(*copy), "a:2500");  // the members are everybody's
  EXPECT_EQ(ensemble.Finalize(), kSuccess);
  EXPECT_EQ(Lines(*copy), "1");
}

}  // namespace
}  // namespace kavrin::hwr
