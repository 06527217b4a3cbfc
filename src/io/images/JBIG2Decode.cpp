#include <algorithm>

#include "base/core/Exception.h"
#include "io/images/ImageCodecs.h"
#include "io/images/Jbig2Decoder.h"

namespace qox::Filters {
namespace {

constexpr uint64_t kMaxPageBytes = 1 << 28;
using Data = std::vector<unsigned char>;

Data ReadAll(Filter& source) {
  Data data;
  for (size_t n; (n = source.Size()); source.Consume(n)) data.insert(data.end(), source.Begin(), source.Begin() + n);
  return data;
}

}  // namespace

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

void JBIG2Decode::DecodeOnce() {
  if (m_dec_ok || m_height == 0) return;
  m_dec_ok = DecodePage();
  if (!m_dec_ok) {
    Common::Throw("m_dec_ok", __LINE__, __FILE__, "qox::Filters::JBIG2Decode::Process",
                  "An error occurred while decoding JBIG2 stream");
  }
  m_data = m_page.data();
  m_num_rows = m_height;
}

bool JBIG2Decode::DecodePage() {
  if (m_stride == 0 || static_cast<uint64_t>(m_stride) > kMaxPageBytes / m_height) return false;
  Jbig2Decoder decoder(m_stride * m_height);
  if (m_globals && !decoder.ReadGlobals(ReadAll(*m_globals))) return false;
  m_globals.reset();
  const Jbig2Image* image = decoder.ReadPage(ReadAll(*m_attached));
  if (!image) return false;

  m_page.assign(m_stride * m_height, 0xFF);
  const size_t row_length = std::min<size_t>(image->stride, m_row_length);
  for (uint32_t y = 0; y < std::min(m_height, image->height); ++y) {
    const unsigned char* from = image->data + static_cast<size_t>(y) * image->stride;
    std::transform(from, from + row_length, m_page.data() + y * m_stride, [](unsigned char c) { return ~c; });
  }
  return true;
}

}  // namespace qox::Filters
