/*
 * Collects what a stream still has in one piece of memory, either in a vector or in a seekable
 * copy. Sizes known beforehand only save reallocations; the reading itself decides where the end
 * is.
 */
#include "io/streams/ReadAllBytes.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "io/streams/MemoryFilter.h"

namespace qox {

uint32_t ReadAllBytes(Filters::FilterReader& reader, FlexVector<unsigned char, 0>& bytes) {
  constexpr uint32_t kLeastRoom = 2048;
  uint32_t total = 0;
  for (bool more = true; more;) {
    // The sum is made in 64 bits so that it can't wrap before Reserve sees it.
    bytes.Reserve(uint64_t{total} + kLeastRoom);
    const uint32_t room = bytes.Capacity() - 1 - total;  // the last byte stays zero
    bytes.Resize(total + room);
    const auto count = static_cast<uint32_t>(reader.Read(bytes.data() + total, room));
    total += count;
    // A read that fills the room may have more behind it, so data that fit exactly take one more
    // round, which reads 0 bytes.
    more = count == room;
  }
  bytes.Resize(total);
  return total;
}

}  // namespace qox

namespace qox::Filters {

std::vector<unsigned char> ReadAll(Filter& source, size_t most) {
  QOX_REQUIRE(source.IsInputFilter(), "This filter is written, not read");
  std::vector<unsigned char> bytes;
  if (source.CanSeek()) {
    const size_t size = GetFilterSizeIfSeekable(source), begin = static_cast<size_t>(source.Tell());
    if (size > begin) bytes.reserve(std::min(size - begin, most));
  }
  for (size_t n; (n = source.Size()); source.Consume(n)) {
    // Checked before the bytes are copied, so `most - bytes.size()` can't go below zero: with most
    // 100 and 90 held, a block of 20 fails.
    QOX_REQUIRE(n <= most - bytes.size(), "The data are too long");
    bytes.insert(bytes.end(), source.Begin(), source.Begin() + n);
  }
  return bytes;
}

std::unique_ptr<Filter> MakeSeekable(std::unique_ptr<Filter> source) {
  if (source->CanSeek()) return source;
  auto copy = std::make_unique<MemoryFilter>(20000, false);
  CopyToFilter(*source, *copy);
  // The copy is filled as an output filter and has to be turned round before anybody can read it.
  copy->SetAsInputFilter();
  return copy;
}

}  // namespace qox::Filters
