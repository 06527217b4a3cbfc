/*
 * Tests reading a whole stream into one buffer, for several lengths and for a stream that is being
 * written.
 */
#include "io/streams/ReadAllBytes.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "io/streams/MemoryFilter.h"

namespace qox::Filters {

TEST(ReadAllBytes, TakesStreamsOfAnyLength) {
  FlexVector<unsigned char, 0> bytes;
  // The buffer is used again with falling lengths, so bytes left from a longer text would show.
  for (uint32_t size : {5000u, 2048u, 2047u, 100u, 0u}) {
    MemoryFilter stream(64, false);
    FilterWriter writer(stream);
    const std::string text(size, 'x');
    writer.WriteString(text);
    writer.Flush();
    stream.SetAsInputFilter();
    FilterReader reader(stream);
    EXPECT_EQ(ReadAllBytes(reader, bytes), size);
    EXPECT_EQ(bytes.GetStringRef(), StringRef(text));
  }
}

TEST(ReadAllBytes, RefusesStreamsThatAreWritten) {
  MemoryFilter stream(64, false);  // it has room without end
  // Reading until the room ends would not come to an end, so this has to throw.
  EXPECT_THROW(ReadAll(stream), Common::Exception);
}

}  // namespace qox::Filters
