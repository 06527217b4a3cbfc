/*
 * Pins down how FlexVector grows, refuses oversized requests, checks indices, terminates text, and
 * swaps or copies elements held in place or on the heap.
 */
#include "base/core/FlexVector.h"

#include <gtest/gtest.h>

#include <string>

#include "base/core/Exception.h"

namespace qox {

TEST(FlexVector, GrowsByItsSteps) {
  FlexVector<uint32_t, 0> numbers;
  // Capacity goes 32, 64, 128 for the smaller sizes, while 300 gets exactly 300.
  for (const auto& [size, capacity] : {std::pair{1u, 32u}, {33u, 64u}, {100u, 128u}, {300u, 300u}}) {
    numbers.Resize(size);
    EXPECT_EQ(numbers.Capacity(), capacity);
  }
  FlexVector<unsigned char, 128> text;
  // 127 characters and the zero just fill 128 bytes; one more character needs 129 and moves the
  // capacity to 256.
  text.Append(std::string(127, 'x'));
  EXPECT_EQ(text.Capacity(), 128u);
  text.push_back('y');
  EXPECT_EQ(text.Capacity(), 256u);
  EXPECT_EQ(text.data()[128], 0);
}

TEST(FlexVector, RefusesSizesThatWouldWrap) {
  FlexVector<std::pair<uint64_t, uint64_t>, 2> pairs{{1, 2}};
  try {
    // 0xFFFFF01 elements of 16 bytes make 0xFFFFF010 bytes, the number expected as the error code.
    pairs.Reserve(0xFFFFF01);
    FAIL();
  } catch (const Common::BadAllocException& e) {
    EXPECT_EQ(e.GetErrorCode(), 0xFFFFF010u);
    EXPECT_EQ(e.GetCondExpr(), "new_size is over the maximum capacity of AlignedBuffer.");
  }
  // One further byte for the terminator would wrap a 32-bit size to 0.
  EXPECT_THROW((FlexVector<char, 0>().Reserve(0xFFFFFFFF)), Common::BadAllocException);
  EXPECT_EQ(pairs[0].second, 2u);
}

// With three elements the valid indices are -3 to 2, so 3 and -4 are the first ones outside.
TEST(FlexVector, AtCountsFromBothEnds) {
  FlexVector<int, 4> numbers{7, 8, 9};
  EXPECT_EQ(numbers.At(0), 7);
  EXPECT_EQ(numbers.At(-1), 9);
  EXPECT_THROW(numbers.At(3), std::runtime_error);
  EXPECT_THROW(numbers.At(-4), std::runtime_error);
}

TEST(FlexVector, TextAlwaysEndsInAZero) {
  FlexVector<char, 16> text("0123456789");
  text.Resize(4);
  // Growing again must show zeros, not the old "456789".
  text.Resize(10);
  EXPECT_EQ(text.GetStringRef(), StringRef("0123\0\0\0\0\0\0", 10));
  EXPECT_STREQ((FlexVector<char, 0>("").data()), "");
  text.Append(text.GetStringRef());  // its own bytes, while it moves to the heap
  text.Append(text.GetStringRef());
  EXPECT_EQ(text.size(), 40u);
  // The size doubled from 10 to 20 to 40, so the fourth copy starts at 30, and its first zero ends
  // the C string.
  EXPECT_STREQ(text.data() + 30, "0123");
}

// Elements that know their own address, in place and on the heap, against each other.
TEST(FlexVector, SwapsAndCopiesWholeElements) {
  const auto make = [](uint32_t count) {
    FlexVector<std::string, 4> words;
    // Lengths 1, 11, 21 and so on mix strings short enough to be stored inside the object with
    // longer ones on the heap.
    for (uint32_t i = 0; i < count; ++i) words.push_back(std::string(1 + 10 * i, 'w'));
    return words;
  };
  // Up to four elements fit in place, so 9 and 7 are the heap cases and the loops pair both kinds
  // of storage in each direction.
  for (uint32_t a : {0, 2, 4, 9}) {
    for (uint32_t b : {0, 1, 3, 7}) {
      FlexVector<std::string, 4> x = make(a), y = make(b);
      x.swap(y);
      const FlexVector<std::string, 4> copy = x;
      EXPECT_TRUE(std::ranges::equal(x, make(b)));
      EXPECT_TRUE(std::ranges::equal(copy, make(b)));
      EXPECT_TRUE(std::ranges::equal(y, make(a)));
    }
  }
}

}  // namespace qox
