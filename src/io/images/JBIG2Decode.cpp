// JBIG2Decode of ImageCodecs.h: the decoder of jbig2dec/ as a filter.
#include <algorithm>

#include "base/core/Exception.h"
#include "io/images/ImageCodecs.h"
#include "io/images/jbig2dec/Jbig2Decoder.h"
#include "io/streams/ReadAllBytes.h"

namespace qox::Filters {
namespace {

// Caps the stride times the height at 2^28 bytes; with the smallest stride, 8, that still allows
// 33,554,432 rows.
constexpr uint64_t kMaxPageBytes = 1 << 28;

}  // namespace

// Rows are padded to whole 64-bit units: a width of 100 gives a stride of 16 bytes, of which 13
// count as the row. The base starts without data or rows, which DecodeOnce supplies.
JBIG2Decode::JBIG2Decode(std::unique_ptr<Filter> source, std::unique_ptr<Filter> globals, uint32_t width,
                         uint32_t height)
    : StridedExtBufFilter(nullptr, (static_cast<uint64_t>(width) + 63) / 64 * 8, (static_cast<uint64_t>(width) + 7) / 8,
                          0),
      m_globals(std::move(globals)),
      m_height(height) {
  m_attached = std::move(source);
}

unsigned char* JBIG2Decode::Begin() {
  DecodeOnce();
  return StridedExtBufFilter::Begin();
}

size_t JBIG2Decode::Size() {
  DecodeOnce();
  return StridedExtBufFilter::Size();
}

// Begin and Size both pass through here, so the first of them to be called does the decoding. A
// height of 0 leaves before DecodePage divides by it.
void JBIG2Decode::DecodeOnce() {
  if (m_dec_ok || m_height == 0) return;
  m_dec_ok = DecodePage();
  QOX_REQUIRE_AS("m_dec_ok", m_dec_ok, "An error occurred while decoding JBIG2 stream");
  m_data = m_page.data();
  m_num_rows = m_height;
}

bool JBIG2Decode::DecodePage() {
  if (m_stride == 0 || static_cast<uint64_t>(m_stride) > kMaxPageBytes / m_height) return false;
  JBIG2::Decoder decoder(static_cast<uint32_t>(8 * m_stride), m_height);
  try {
    // The globals go in first, because segments of the page may refer to them.
    if (m_globals) decoder.Read(ReadAll(*m_globals));
    decoder.Read(ReadAll(Attached()));
  } catch (const Common::Exception&) {
    return false;
  }
  m_globals.reset();
  const JBIG2::Bitmap* page = decoder.GetPage();
  if (!page) return false;

  // White wherever the decoded page is narrower or lower than the filter promises.
  m_page.assign(m_stride * m_height, 0xFF);
  const size_t row_length = std::min<size_t>(m_row_length, (page->GetWidth() + 7) / 8);
  for (uint32_t y = 0; y < std::min(m_height, page->GetHeight()); ++y) {
    const uint32_t* const words = page->GetRow(y);
    unsigned char* const row = m_page.data() + y * m_stride;
    // The leftmost pixel is the top bit of a word, so byte 5 is word 1 shifted right by 16. JBIG2
    // has 1 for black, hence the inversion.
    for (size_t i = 0; i < row_length; ++i) row[i] = static_cast<unsigned char>(~(words[i / 4] >> (24 - i % 4 * 8)));
  }
  return true;
}

}  // namespace qox::Filters
