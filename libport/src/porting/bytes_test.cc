/*
 * Checks that writer and reader agree on a packed little-endian layout, and that running short of
 * bytes or memory is reported. WriteAll supplies the same 25 bytes to both tests: the first reads
 * them back cut at each length, the second writes them while allocations fail.
 */
#include "porting/bytes.h"

#include <gtest/gtest.h>

#include "support/failing_allocator.h"

namespace kavrin {
namespace {

// 1 + 2 + 4 + 4 + 4 + 8 + 2 = 25 bytes, with no padding between the fields.
void WriteAll(ByteWriter& out) {
  out.U8(0x01);
  out.U16(0x0302);
  out.U32(0x07060504);
  out.I32(-2);
  out.Float(1.0f);
  out.Double(1.0);
  out.Zeros(2);
}

TEST(BytesTest, ReadsLittleEndianFieldsUpToTheEnd) {
  MutableArray<std::byte> bytes;
  ByteWriter out(&bytes);
  WriteAll(out);
  ASSERT_TRUE(out.ok());
  const unsigned char kExpected[] = {1,    2,    3, 4, 5, 6, 7, 0xFE, 0xFF, 0xFF, 0xFF, 0, 0,
                                     0x80, 0x3F, 0, 0, 0, 0, 0, 0,    0xF0, 0x3F, 0,    0};
  ASSERT_EQ(bytes.size(), sizeof(kExpected));
  EXPECT_EQ(std::memcmp(bytes.data(), kExpected, sizeof(kExpected)), 0);

  // Cut at every length: the fields before the cut are read, the one at the cut leaves value and position alone.
  const size_t kEnds[] = {1, 3, 7, 11, 25};
  for (size_t size = 0; size <= bytes.size(); ++size) {
    ByteReader in(bytes.data(), size);
    uint8_t u8 = 9;
    uint16_t u16 = 9;
    uint32_t u32 = 9;
    int32_t i32 = 9;
    std::span<const std::byte> span;
    // The && stops at the first field that doesn't fit. The span of 14 covers the float, the
    // double and the two zeros.
    const bool read =
        in.ReadU8(&u8) && in.ReadU16(&u16) && in.ReadU32(&u32) && in.ReadI32(&i32) && in.ReadSpan(14, &span);
    EXPECT_EQ(read, size == 25) << size;
    EXPECT_EQ(u8, size >= 1 ? 1 : 9);
    EXPECT_EQ(u16, size >= 3 ? 0x0302 : 9);
    EXPECT_EQ(u32, size >= 7 ? 0x07060504u : 9u);
    EXPECT_EQ(i32, size >= 11 ? -2 : 9);
    size_t position = 0;
    // Keeps the last field end within the cut: for size 5 that is 3, since the U32 would need 7
    // bytes.
    for (size_t end : kEnds) position = end <= size ? end : position;
    EXPECT_EQ(in.position(), position);
    EXPECT_FALSE(in.Skip(in.left() + 1));
    EXPECT_FALSE(in.Seek(size + 1));
    EXPECT_TRUE(in.Seek(size));
  }
}

TEST(BytesTest, WriterTellsThatMemoryRanOut) {
  EXPECT_GE(support::ForEachFailedAllocation([](int n) {
              MutableArray<std::byte> bytes;
              ByteWriter out(&bytes);
              WriteAll(out);
              EXPECT_EQ(out.ok(), bytes.size() == 25) << n;
              EXPECT_TRUE(out.ok() || n == 1 || bytes.size() < 25);
            }),
            1);
}

}  // namespace
}  // namespace kavrin
