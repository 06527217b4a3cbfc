/*
 * Gathers a stream or a span into one reference-counted block, which the filters from Open share
 * instead of copying.
 */
#include "graphics/image/FileBytes.h"

#include <algorithm>
#include <cstring>

#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/FilterRW.h"

namespace qox::Img {

FileBytes::FileBytes(Filters::Filter& file) {
  constexpr size_t kLeast = 0x10000;
  size_t room = kLeast;
  // One byte more than is left: with 100 bytes to come the room is 101, the first read falls
  // short, and the loop ends without a second block.
  if (file.CanSeek()) room = Filters::GetFilterSize(file) - static_cast<size_t>(file.Tell()) + 1;
  Filters::FilterReader reader(file);
  for (;;) {
    auto block = RefCountedLargeBuffer::Create(room);
    // The old block is still held here; it may go only after its bytes are copied.
    if (m_size) std::memcpy(block->data(), m_block->data(), m_size);
    m_block = std::move(block);
    m_size += reader.Read(m_block->data() + m_size, room - m_size);
    if (m_size < room) return;
    room *= 2;
  }
}

FileBytes::FileBytes(std::span<const unsigned char> copied)
    : m_block(RefCountedLargeBuffer::Create(copied.size())), m_size(copied.size()) {
  std::copy(copied.begin(), copied.end(), m_block->data());
}

std::unique_ptr<Filters::Filter> FileBytes::Open() const {
  return std::make_unique<Filters::ExtSharedBufInputFilter>(m_block, m_size);
}

}  // namespace qox::Img
