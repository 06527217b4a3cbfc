#pragma once

#include <jbig2.h>

#include <cstdint>
#include <cstdlib>
#include <utility>

#include "io/images/GuardedCall.h"
#include "io/images/NumberReader.h"

namespace qox::Filters {

// Runs jbig2dec within bounds. A few damaged bytes make it fill any number of huge bitmaps, or tell of its steps in a
// loop without end; so both its memory and its messages are counted, with a share for each byte of data. The memory is
// this object's: jbig2dec is left where it stands, and nothing leaks.
class Jbig2Decoder : Jbig2Allocator {
public:
  explicit Jbig2Decoder(uint64_t page_bytes)
      : Jbig2Allocator{Allocate, Free, Resize}, m_memory_left((16 << 20) + 8 * page_bytes) {}
  ~Jbig2Decoder() {
    while (m_blocks) std::free(std::exchange(m_blocks, m_blocks->next));
  }

  // Both may be called once. Null when there is no whole page.
  bool ReadGlobals(Bytes data);
  Jbig2Image* ReadPage(Bytes data);

private:
  struct alignas(16) Block {
    Block* next;
    Block** link;  // what points here
    size_t size;
  };

  static void* Allocate(Jbig2Allocator* self, size_t size) { return Resize(self, nullptr, size); }
  static void* Resize(Jbig2Allocator* self, void* data, size_t size);
  static void Free(Jbig2Allocator* self, void* data);
  static void CountMessage(void* self, const char*, Jbig2Severity, uint32_t);

  template <class Call>
  bool Run(Call call) {
    m_is_sound = m_is_sound && m_guard.Try(call);
    return m_is_sound;
  }
  bool Feed(Bytes data);

  GuardedCall m_guard;
  bool m_is_sound = true;
  Block* m_blocks = nullptr;
  uint64_t m_memory_left;
  uint64_t m_messages_left = 1 << 20;
  Jbig2GlobalCtx* m_globals = nullptr;
  Jbig2Ctx* m_context = nullptr;
};

}  // namespace qox::Filters
