#include "convert/wvp/package/WvpStream.h"

#include "base/core/Exception.h"

namespace qox::WVP {

void DrainedMemory::Drain() {
  m_drained += static_cast<ptrdiff_t>(Count());
  Reset();
}

void DrainedMemory::Seek(ptrdiff_t offset, ReferencePos origin) {
  QOX_REQUIRE(origin == e_begin && offset >= m_drained, "File seek failed");
  MemoryFilter::Seek(offset - m_drained, e_begin);
}

size_t DrainedMemory::Truncate(size_t new_size) {
  const auto drained = static_cast<size_t>(m_drained);
  QOX_REQUIRE(new_size >= drained, "File seek failed");
  return MemoryFilter::Truncate(new_size - drained) + drained;
}

namespace {

// A stream has no folder, and nothing can lie beside it: the package has the annotations then.
WvpSettings ForStream(WvpSettings settings) {
  settings.is_folder = false;
  if (settings.annots == WvpSettings::beside) settings.annots = WvpSettings::apart;
  return settings;
}

}  // namespace

WvpStream::WvpStream(const PDF::PDFDoc& doc, const WvpSettings& settings)
    : BufFilter(std::span<unsigned char>(), true),
      m_converter(doc, std::make_unique<PDF::ZipParts>(m_memory, settings.password), ForStream(settings), true) {}

size_t WvpStream::Process() {
  m_memory.Drain();
  while (m_state != finished && m_memory.Count() == 0) {
    const auto state = std::exchange(m_state, finished);  // also after an error: a part is open then
    const bool has_more = state == not_begun ? (m_converter.Begin(), true) : m_converter.Step();
    if (has_more) m_state = at_work;
  }
  mp_buf_begin = m_memory.GetBuffer();
  return m_memory.Count();
}

}  // namespace qox::WVP
