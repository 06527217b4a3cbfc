/*
 * Tests two ways of joining filters into one stream: a chain that is read once from front to back,
 * and an adaptor that can also seek, cut, remove and append segments. Empty segments lie between
 * the others, since an empty window usually means the end and must not end the joined stream.
 */
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "io/streams/ChainedFilter.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/MemoryFilter.h"
#include "io/streams/MultipleFilterAdaptor.h"
#include "io/streams/test/SmallWindows.h"

namespace qox::Filters {
namespace {

std::unique_ptr<Filter> Segment(const char* text) {
  return std::make_unique<ExtBufInputFilter>(reinterpret_cast<const unsigned char*>(text), std::strlen(text));
}

}  // namespace

TEST(ChainedFilter, ReadsOneAfterTheOther) {
  // The chain gets pointers, so the sources have to outlive it.
  SmallSource a("012", 2), b("", 2), c("3456789", 5);
  ChainedFilter chain({&a, &b, &c}, 4);
  EXPECT_EQ(Rest(chain), "0123456789");
}

TEST(MultipleFilterAdaptor, IsOneSeekableStream) {
  MultipleFilterAdaptor all(Segment(""));
  for (const char* text : {"0123", "", "", "456", "789"}) all.PushBackFilter(Segment(text));
  EXPECT_EQ(Rest(all), "0123456789");
  // 4 and 7 are borders between segments, with empty ones at 4, and 10 is the end.
  for (const int position : {0, 3, 4, 5, 7, 9, 10}) {
    all.Seek(position, Filter::e_begin);
    EXPECT_EQ(all.Tell(), position);
    EXPECT_EQ(Rest(all), std::string("0123456789").substr(position));
  }
  EXPECT_THROW(all.Seek(11, Filter::e_begin), Common::Exception);
  all.Seek(2, Filter::e_begin);
  // An iterator of the adaptor starts at the beginning, though the adaptor itself stands at 2.
  EXPECT_EQ(Rest(*all.CreateInputIterator()), "0123456789");
  all.SetStreamLength(5);
  EXPECT_EQ(Rest(all), "23456");
  // Lifting the limit lets reading go on at 7, where it had stopped.
  all.SetStreamLength(SIZE_MAX);
  all.SetCount(0);
  EXPECT_EQ(Rest(all), "789");
  EXPECT_EQ(all.Count(), 3u);

  EXPECT_EQ(all.Truncate(8), 8u);
  EXPECT_EQ(Rest(*all.CreateInputIterator()), "01234567");
  // Segment 5 is "789", which Truncate had cut to one byte. A length of 100 is held to the three
  // it has, so the total is 10 again.
  all.SetSegmentLength(5, 100);
  EXPECT_EQ(all.GetTotalSize(), 10u);
  all.RemoveFilter(1);
  EXPECT_EQ(Rest(*all.CreateInputIterator()), "456789");
  EXPECT_EQ(all.Truncate(0), 0u);
  // Truncating to 0 has removed the segments as well.
  EXPECT_EQ(all.PopBackFilter(), nullptr);
}

TEST(MultipleFilterAdaptor, GrowsInItsSink) {
  const auto adaptor = MultipleFilterAdaptor::MakeAdaptor(Segment("0123456789"));
  EXPECT_EQ(MultipleFilterAdaptor::MakeAdaptor(nullptr)->Size(), 0u);
  auto& all = static_cast<MultipleFilterAdaptor&>(*adaptor);
  // Cuts the first segment to "01234", so the sink's text starts at 5.
  all.SetSegmentLength(0, 5);
  all.PushBackSinkFilter(std::make_unique<MemoryFilter>(0, false));
  FilterWriter writer(all);
  writer.WriteString("<sign here>.");
  // 5 bytes and the 12 just written.
  EXPECT_EQ(writer.Tell(), 17);
  writer.Seek(6, Filter::e_begin);
  // Nine characters replace the nine of "sign here".
  writer.WriteString("signed   ");  // in place: the stream is no longer than before
  writer.Seek(0, Filter::e_end);
  writer.WriteString("!");
  writer.Flush();
  EXPECT_EQ(all.GetTotalSize(), 18u);
  EXPECT_EQ(Rest(*all.CreateInputIterator()), "01234<signed   >.!");
  EXPECT_EQ(all.PopBackFilter()->Count(), 13u);
  // Without the sink the stream ends at 5, and the position goes back to there.
  EXPECT_EQ(all.Tell(), 5);
}

}  // namespace qox::Filters
