/*
 * Tests filters over memory: one that grows and can change direction, and readers of a caller's
 * buffer, a shared block and rows with padding. For a filter that writes, Size is the free room;
 * for one that reads, it is the data at hand. Many cases make a second reader with
 * CreateInputIterator and then go on using the first filter, to show that neither disturbs the
 * other.
 */
#include "io/streams/MemoryFilter.h"

#include <gtest/gtest.h>

#include <cstring>

#include "base/core/Exception.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/test/SmallWindows.h"

namespace qox::Filters {
TEST(MemoryFilter, GrowsAndReadsBack) {
  MemoryFilter filter(0, false);
  // A filter made for 0 bytes still offers 64.
  EXPECT_EQ(filter.Size(), 64u);
  std::string text;
  // The numbers make 10 + 180 + 2700 + 16000 = 18890 bytes, far more than the first 64.
  for (int i = 0; i < 5000; ++i) text += std::to_string(i);
  Write(filter, text);
  EXPECT_EQ(filter.Count(), text.size());

  const auto reader = filter.CreateInputIterator();
  // The reader was made before this write and must end where the data ended then.
  Write(filter, "more");
  EXPECT_EQ(Rest(*reader), text);

  filter.SetAsInputFilter();
  EXPECT_EQ(filter.GetTotalSize(), text.size() + 4);
  EXPECT_EQ(Rest(filter), text + "more");
  filter.Reset();
  filter.SetStreamLength(3);
  EXPECT_EQ(Rest(filter), "012");
  // The data ends at text.size() + 4, so this is one byte too far.
  EXPECT_THROW(filter.Seek(text.size() + 5, Filter::e_begin), Common::Exception);
  EXPECT_THROW(filter.Truncate(1), Common::Exception);
}

TEST(MemoryFilter, SkippedBytesAreZero) {
  MemoryFilter filter(128, false);
  Write(filter, std::string(100, 'x'));
  EXPECT_EQ(filter.Truncate(50), 50u);
  EXPECT_EQ(filter.Tell(), 50);
  // Bytes 50 to 59 still held an 'x' before the truncation; they must read as zeros now.
  filter.Seek(10, Filter::e_cur);
  Write(filter, "y");
  filter.Seek(300, Filter::e_begin);
  Write(filter, "z");
  // Truncate can lengthen too: 'z' is at 300, so nine zeros make up the 310 bytes.
  EXPECT_EQ(filter.Truncate(310), 310u);
  EXPECT_EQ(Rest(*filter.CreateInputIterator()),
            std::string(50, 'x') + std::string(10, '\0') + 'y' + std::string(239, '\0') + 'z' + std::string(9, '\0'));
}

TEST(MemoryFilter, SwitchesDirectionAndKeepsItsData) {
  MemoryFilter filter(64, false);
  Write(filter, "0123456789");
  filter.SetReadMode(true);
  filter.Seek(4, Filter::e_begin);
  EXPECT_EQ(Rest(filter), "456789");
  filter.Seek(0, Filter::e_begin);
  const auto reader = filter.CreateInputIterator();
  // Writing on must not change the block the reader still uses: it later gives the old ten bytes,
  // while a new iterator gives the eleven new ones.
  filter.SetReadMode(false);
  filter.Seek(8, Filter::e_begin);
  Write(filter, "abc");
  EXPECT_EQ(Rest(*filter.CreateInputIterator()), "01234567abc");
  EXPECT_EQ(Rest(*reader), "0123456789");
}

TEST(MemoryFilter, EmptyStaysEmpty) {
  MemoryFilter filter(64, false);
  // The 64 bytes are room and not data, so a reader finds nothing.
  EXPECT_EQ(Rest(*filter.CreateInputIterator()), "");
}

TEST(ExtBufInputFilter, SeeksLimitsAndCounts) {
  const std::string data = "0123456789";
  ExtBufInputFilter filter(reinterpret_cast<const unsigned char*>(data.data()), data.size());
  filter.Seek(-6, Filter::e_end);
  filter.SetCount(4);
  const auto iterator = filter.CreateInputIterator();
  // The iterator takes over the position, 10 - 6 = 4, and the count.
  EXPECT_EQ(iterator->Tell(), 4);
  EXPECT_EQ(iterator->Count(), 4u);
  EXPECT_EQ(Rest(*iterator), "456789");
  // SetCount returns the old count: 4 taken over and 6 read.
  EXPECT_EQ(iterator->SetCount(0), 10u);
  iterator->Seek(8, Filter::e_begin);
  EXPECT_EQ(Rest(*iterator), "89");

  filter.SetStreamLength(3);
  // This filter still stands at 4, although its iterator has moved.
  EXPECT_EQ(Rest(filter), "456");
  filter.Seek(0, Filter::e_begin);
  // Reading used up the limit of three, and seeking back doesn't renew it.
  EXPECT_EQ(Rest(filter), "");
  // The extreme values would overflow if they were added to a position before the range check.
  for (const ptrdiff_t wrong : {ptrdiff_t{-1}, ptrdiff_t{11}, PTRDIFF_MIN, PTRDIFF_MAX}) {
    EXPECT_THROW(filter.Seek(wrong, Filter::e_begin), Common::Exception);
  }
}

TEST(ExtSharedBufInputFilter, KeepsItsBlock) {
  auto block = RefCountedLargeBuffer::Create(100);
  std::memset(block->data(), 'a', 100);
  // The first filter is gone after this statement, so the iterator has to keep the block alive
  // itself.
  const auto filter = ExtSharedBufInputFilter(std::move(block)).CreateInputIterator();
  EXPECT_EQ(Rest(*filter), std::string(100, 'a'));
}

TEST(StridedExtBufFilter, SkipsThePadding) {
  const std::string bitmap = "01234xxx56789xxxabcde";
  // Rows start 8 bytes apart and have 5 bytes of data. The third ends without padding, so nothing
  // behind its 'e' may be touched.
  StridedExtBufFilter filter(reinterpret_cast<const unsigned char*>(bitmap.data()), 8, 5, 3);
  FilterReader reader(filter);
  unsigned char some[7];
  reader.Read(some, 7);
  // Gives the unread part of the window back to the filter, whose count is then the 7 bytes read:
  // five of the first row and two of the second.
  reader.ReturnWindow();
  EXPECT_EQ(filter.SetCount(0), 7u);
  EXPECT_EQ(Rest(filter), "789abcde");
  EXPECT_EQ(filter.Count(), 8u);
  filter.Reset();
  EXPECT_EQ(Rest(filter), "0123456789abcde");
}

}  // namespace qox::Filters
