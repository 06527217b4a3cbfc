#include "io/images/Jbig2Decoder.h"

#include <algorithm>
#include <cstring>

namespace qox::Filters {
namespace {

constexpr size_t kRegionInfo = 17;  // what all regions begin with

// Two bytes that depend on the coding, then the number of rows (32 bits).
size_t FindEndOfRegion(Bytes data) {
  static constexpr unsigned char kFax[] = {0, 0}, kArithmetic[] = {0xFF, 0xAC};
  if (data.size() <= kRegionInfo) return data.size();
  const Bytes mark = data[kRegionInfo] & 1 ? Bytes(kFax) : Bytes(kArithmetic);
  return std::search(data.begin() + kRegionInfo + 1, data.end(), mark.begin(), mark.end()) - data.begin() + 6;
}

// Text regions state how many symbols they place, each of which costs time even when the data have ended long ago.
bool HasModestTextRegion(Bytes region) {
  constexpr uint64_t kHuffman = 1, kRefinement = 2, kRefinementTemplate = 0x8000;
  constexpr uint64_t kAlwaysAllowed = 1000, kSymbolsPerByte = 32;
  NumberReader numbers(region);
  numbers.Skip(kRegionInfo);
  const uint64_t flags = numbers.Get(2);
  if (flags & kHuffman) numbers.Skip(2);
  if ((flags & kRefinement) && !(flags & kRefinementTemplate)) {
    if (flags & kHuffman) return false;  // jbig2dec takes the pixels that stand here for the number of symbols
    numbers.Skip(4);
  }
  return numbers.Get(4) <= kAlwaysAllowed + kSymbolsPerByte * region.size();
}

// A segment: its number (32 bits), flags (8: 6 of them the type, bit 6 for a long page number), the number of segments
// that it refers to (3 bits, 7: 29 bits follow them) and their flags, their numbers, its page, its length, its data.
bool HasModestTextRegions(Bytes data) {
  constexpr uint64_t kUnknownLength = 0xFFFFFFFF;  // of a generic region
  for (NumberReader numbers(data); !numbers.AtEnd();) {
    const uint64_t number = numbers.Get(4);
    const uint64_t flags = numbers.Get(1);
    uint64_t num_referred = numbers.Get(1) >> 5;
    if (num_referred == 7) {
      numbers = NumberReader(data.last(numbers.Rest().size() + 1));
      num_referred = numbers.Get(4) & 0x1FFFFFFF;
      numbers.Skip(num_referred / 8 + 1);
    }
    numbers.Skip(num_referred * (number <= 256 ? 1 : number <= 65536 ? 2 : 4) + (flags & 0x40 ? 4 : 1));
    uint64_t length = numbers.Get(4);
    if (length == kUnknownLength) length = FindEndOfRegion(numbers.Rest());
    const Bytes content = numbers.Rest().first(std::min<uint64_t>(length, numbers.Rest().size()));
    const uint64_t type = flags & 0x3F;
    const bool is_text = type == 4 || type == 6 || type == 7;
    if (is_text && !HasModestTextRegion(content)) return false;
    numbers.Skip(length);
  }
  return true;
}

}  // namespace

void* Jbig2Decoder::Resize(Jbig2Allocator* allocator, void* data, size_t size) {
  Jbig2Decoder& self = *static_cast<Jbig2Decoder*>(allocator);
  const size_t old_size = data ? (static_cast<Block*>(data) - 1)->size : 0;
  const size_t growth = size - std::min(size, old_size);
  Block* block = growth > self.m_memory_left ? nullptr : static_cast<Block*>(std::malloc(sizeof(Block) + size));
  if (!block) self.m_guard.Fail();
  self.m_memory_left -= growth;
  *block = {self.m_blocks, &self.m_blocks, size};
  if (block->next) block->next->link = &block->next;
  self.m_blocks = block;
  if (data) std::memcpy(block + 1, data, std::min(size, old_size));
  Free(allocator, data);
  return block + 1;
}

void Jbig2Decoder::Free(Jbig2Allocator*, void* data) {
  if (!data) return;
  Block* block = static_cast<Block*>(data) - 1;
  *block->link = block->next;
  if (block->next) block->next->link = block->link;
  std::free(block);
}

void Jbig2Decoder::CountMessage(void* self, const char*, Jbig2Severity, uint32_t) {
  Jbig2Decoder& decoder = *static_cast<Jbig2Decoder*>(self);
  if (decoder.m_messages_left-- == 0) decoder.m_guard.Fail();
}

bool Jbig2Decoder::Feed(Bytes data) {
  constexpr uint64_t kMemoryPerByte = 64, kMessagesPerByte = 64;
  if (!HasModestTextRegions(data)) return false;
  m_memory_left += kMemoryPerByte * data.size();
  m_messages_left += kMessagesPerByte * data.size();
  int result = -1;
  Run([&] {
    m_context = jbig2_ctx_new(this, JBIG2_OPTIONS_EMBEDDED, m_globals, CountMessage, this);
    if (m_context) result = jbig2_data_in(m_context, data.data(), data.size());
  });
  return m_is_sound && result >= 0;
}

bool Jbig2Decoder::ReadGlobals(Bytes data) {
  return Feed(data) && Run([this] { m_globals = jbig2_make_global_ctx(m_context); });
}

Jbig2Image* Jbig2Decoder::ReadPage(Bytes data) {
  Jbig2Image* image = nullptr;
  const bool is_whole = Feed(data);
  if (!m_context) return nullptr;
  Run([&] {
    if (is_whole) jbig2_complete_page(m_context);  // embedded data need not say that the page ends
    image = jbig2_page_out(m_context);
  });
  return m_is_sound ? image : nullptr;
}

}  // namespace qox::Filters
