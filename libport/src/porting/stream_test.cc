/*
 * Checks binary streams over a memory buffer: numbers are written as raw little-endian bytes and
 * read back through a second stream on the same buffer. The state flags tell of the end, failed
 * reads and a broken buffer, while a number that couldn't be read keeps its old value.
 */
#include "porting/stream.h"

#include <gtest/gtest.h>

#include <string>

#include "support/failing_allocator.h"

namespace kavrin {
namespace {

using IStream = BasicIStream<char>;
using OMStream = BasicOMStream<char>;

std::string Content(OMStream& out) {
  const auto& content = out.buffer().content();
  return std::string(content.data(), content.size());
}

TEST(StreamTest, MovesRawFields) {
  OMStream out;
  out << int16_t{-2} << uint16_t{0x0201} << int32_t{0x20202020} << uint32_t{0xFFFFFFFE};
  EXPECT_EQ(Content(out), std::string("\xFE\xFF\x01\x02    \xFE\xFF\xFF\xFF"));

  IStream in(&out.buffer());
  // Without this the four 0x20 bytes that make up spaces would be skipped as white space.
  in.set_no_skip(true);
  char head[4] = {};
  int32_t spaces = 0, last = 0;
  in.Read(head, 4) >> spaces >> last;
  EXPECT_EQ(std::string(head, 4), "\xFE\xFF\x01\x02");
  EXPECT_EQ(spaces, 0x20202020);
  EXPECT_EQ(last, -2);
  EXPECT_EQ(in.state(), IStream::kGood);

  in >> last;
  EXPECT_EQ(in.state(), IStream::kFail | IStream::kEnd);
  EXPECT_EQ(in.read_count(), 0u);
  EXPECT_EQ(last, -2);
}

TEST(StreamTest, SkipsWhiteSpaceUnlessTold) {
  OMStream out;
  // In memory 09 20 0A 61 62 63 64 00: three white space bytes are skipped and the next four make
  // 0x64636261.
  out << int32_t{0x610A2009} << int32_t{0x00646362};  // "\t \nabcd\0"
  IStream in(&out.buffer());
  int32_t value = 0;
  in >> value;
  EXPECT_EQ(value, 0x64636261);
}

TEST(StreamTest, ReadsNumbersUpToTheCountOrTheEnd) {
  // The count comes first in the stream. A count beyond the numbers there keeps the three that
  // could be read, and a negative one reads none.
  const struct {
    int count, there;
    size_t read;
    uint32_t state;
  } kCases[] = {{2, 3, 2, 0}, {3, 3, 3, 0}, {0x7fffffff, 3, 3, 6}, {-1, 3, 0, 0}, {0, 0, 0, 0}};
  for (const auto& c : kCases) {
    OMStream out;
    out << c.count;
    for (int i = 0; i < c.there; ++i) out << i;
    IStream in(&out.buffer());
    in.set_no_skip(true);
    MutableArray<int32_t> numbers;
    // Stays in front, since reading appends.
    numbers.PushBack(7);
    in >> numbers;
    ASSERT_EQ(numbers.size(), 1 + c.read) << c.count;
    for (size_t i = 0; i < c.read; ++i) EXPECT_EQ(numbers[1 + i], static_cast<int>(i));
    EXPECT_EQ(in.state(), c.state) << c.count;
  }
}

TEST(StreamTest, AppendsOrOverwrites) {
  OMStream out;
  out << int16_t{0x6161} << int16_t{0x6262};
  out.buffer().SeekWrite(0);
  out << int16_t{0x6363};
  EXPECT_EQ(Content(out), "ccbb");
  // The write position is 2 by now; append mode goes to the end regardless.
  out.buffer().set_append(true);
  out << int16_t{0x6464};
  EXPECT_EQ(Content(out), "ccbbdd");
}

TEST(StreamTest, FlushesTheTiedStreamAndMarksFailures) {
  // A flush that fails marks the tied stream, which shows whether one took place.
  struct Broken : BasicMemoryBuffer<char> {
    bool Flush() override { return false; }
  } broken;
  BasicOStream<char> tied(&broken);
  OMStream out;
  out.Tie(&tied);
  out.set_no_skip(true);
  out << 1;
  EXPECT_EQ(tied.state(), IStream::kGood);
  out.set_no_skip(false);
  out << 1;
  EXPECT_EQ(tied.state(), IStream::kBad);
  EXPECT_EQ(out.state(), IStream::kGood);

  int32_t value = 5;
  MutableArray<int32_t> numbers;
  IStream none(nullptr);
  none >> value >> numbers;
  EXPECT_EQ(value, 5);
  EXPECT_EQ(none.state(), IStream::kBad | IStream::kEnd | IStream::kFail);

  support::FailingAllocator exhausted(1, true);
  OMStream full;
  full << 1;
  EXPECT_EQ(full.state(), IStream::kEnd);
}

}  // namespace
}  // namespace kavrin
