/*
 * Hands out content as one run of bytes by switching between the current stream and a one-byte
 * separator. A reader calls Size, then Begin, then Consume; Size also moves on to the next part,
 * so Begin has nothing of a new part before it.
 */
#include "pdf/content/ContentInput.h"

namespace qox::PDF {

unsigned char* ContentInput::Begin() {
  if (m_at_separator) return &m_separator;
  return m_stream ? m_stream->Begin() : nullptr;
}

size_t ContentInput::Size() {
  if (m_at_separator) return 1;
  try {
    if (!m_stream) return Process();
    if (const size_t size = m_stream->Size()) return size;
  } catch (...) {
    m_stream.reset();
    // The failed stream is dropped before the error goes on, so the next call continues with the
    // separator and the part behind it.
    m_at_separator = m_part_count > 1;
    throw;
  }
  m_stream.reset();
  m_at_separator = m_part_count > 1;
  return m_at_separator;
}

// Opens the next stream that has any bytes.
size_t ContentInput::Process() {
  while (m_next < m_part_count) {
    const SDF::Obj* stream = m_parts->IsArray() ? m_parts->GetAt(m_next) : m_parts;
    // Counted before the part is opened, so that one that fails to open is not tried again.
    ++m_next;
    if (!stream->IsStream()) {
      m_has_skipped = true;
      continue;
    }
    m_stream = stream->GetDecodedStream();
    if (const size_t size = m_stream->Size()) return size;
  }
  m_stream.reset();
  return 0;
}

void ContentInput::Consume(size_t n) {
  m_count += n;
  if (m_at_separator)
    m_at_separator = n == 0;
  else if (m_stream)
    m_stream->Consume(n);
}

}  // namespace qox::PDF
