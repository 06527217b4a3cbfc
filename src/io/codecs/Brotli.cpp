// BrotliDecode of Codecs.h, by the Brotli library.
#include <brotli/decode.h>

#include <new>

#include "io/codecs/Codecs.h"

namespace qox::Filters {

BrotliDecode::BrotliDecode(std::unique_ptr<Filter> source)
    : BufFilter(std::move(source), 65536, true), m_state(BrotliDecoderCreateInstance(nullptr, nullptr, nullptr)) {
  if (!m_state) throw std::bad_alloc();
}

BrotliDecode::~BrotliDecode() { BrotliDecoderDestroyInstance(m_state); }

size_t BrotliDecode::Process() {
  size_t room = m_buf_size;
  unsigned char* to = mp_buf_begin;
  while (room && !m_ended) {
    const size_t available = Attached().Size();
    size_t rest = available;
    const unsigned char* from = available ? Attached().Begin() : nullptr;
    const BrotliDecoderResult result = BrotliDecoderDecompressStream(m_state, &rest, &from, &room, &to, nullptr);
    // The decoder has lowered rest to what it left unread, so only the bytes it took are consumed.
    Attached().Consume(available - rest);
    // Damaged data ends the output just as complete data does, without raising, and what was
    // decoded before is still returned. A wish for more input is final only if the source had none
    // to offer; otherwise the loop goes on with the next bytes.
    m_ended = result == BROTLI_DECODER_RESULT_ERROR || result == BROTLI_DECODER_RESULT_SUCCESS ||
              (result == BROTLI_DECODER_RESULT_NEEDS_MORE_INPUT && !available);
  }
  return to - mp_buf_begin;
}

}  // namespace qox::Filters
