#include "io/images/Codestream.h"

#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"
#include "io/images/CodestreamChecks.h"

namespace qox::Filters::JPX {
namespace {

constexpr uint64_t kMaxSamplesAtOnce = 1 << 26;  // beyond, the image is decoded in bands
constexpr uint64_t kSamplesOfBand = 1 << 24;
constexpr uint32_t kBandAlignment = 64;  // so that bands begin with a sample of every component
constexpr uint64_t kMaxSamplesOfBand = 1 << 27;

[[noreturn]] void Fail() {
  Common::Throw("!m_should_raise_message_exception", __LINE__, "JPXDecode", "qox::Filters::JPXErrorHandler::put_text",
                "JPXDecode: An error occurred reading the image");
}

}  // namespace

Codestream::Codestream(Bytes data) : m_input{data} {
  if (!HasModestHeader(data)) Fail();
  m_is_tolerant = MendTileParts(data, m_mended);
  if (!m_mended.empty()) m_input.data = m_mended;
  Open();
  if (!HasModestTiles(m_codec.get(), *m_image)) Fail();
  const opj_image_comp_t& first = m_image->comps[0];
  m_left = first.x0;
  m_top = first.y0;
  m_width = first.w;
  m_height = first.h;
}

void Codestream::Open() {
  m_input.position = 0;
  m_stream.reset(opj_stream_default_create(OPJ_TRUE));
  m_codec.reset(opj_create_decompress(OPJ_CODEC_J2K));
  if (!m_stream || !m_codec) throw std::bad_alloc();
  opj_stream_set_user_data(m_stream.get(), &m_input, nullptr);
  opj_stream_set_user_data_length(m_stream.get(), m_input.data.size());
  opj_stream_set_read_function(m_stream.get(), [](void* to, OPJ_SIZE_T n, void* user) -> OPJ_SIZE_T {
    Input& input = *static_cast<Input*>(user);
    n = std::min(n, input.data.size() - input.position);
    if (n == 0) return -1;
    std::memcpy(to, input.data.data() + input.position, n);
    input.position += n;
    return n;
  });
  opj_stream_set_skip_function(m_stream.get(), [](OPJ_OFF_T n, void* user) -> OPJ_OFF_T {
    Input& input = *static_cast<Input*>(user);
    n = std::clamp<OPJ_OFF_T>(n, -static_cast<OPJ_OFF_T>(input.position), input.data.size() - input.position);
    input.position += n;
    return n;
  });
  opj_stream_set_seek_function(m_stream.get(), [](OPJ_OFF_T position, void* user) -> OPJ_BOOL {
    Input& input = *static_cast<Input*>(user);
    if (position < 0 || static_cast<size_t>(position) > input.data.size()) return OPJ_FALSE;
    input.position = position;
    return OPJ_TRUE;
  });

  opj_dparameters_t parameters;
  opj_set_default_decoder_parameters(&parameters);
  opj_image_t* image = nullptr;
  const bool ok = opj_setup_decoder(m_codec.get(), &parameters) &&
                  opj_decoder_set_strict_mode(m_codec.get(), !m_is_tolerant) &&
                  opj_read_header(m_stream.get(), m_codec.get(), &image);
  m_image.reset(image);
  if (!ok || !image || image->numcomps == 0) Fail();
}

void Codestream::Decode(uint32_t y) {
  const uint64_t samples_per_row = static_cast<uint64_t>(m_width) * NumComponents();
  if (m_band_end) Open();  // a decoder serves once
  m_band_begin = 0;
  m_band_end = m_height;
  if (samples_per_row * m_height > kMaxSamplesAtOnce) {
    const uint64_t rows = std::max<uint64_t>(kSamplesOfBand / samples_per_row, kBandAlignment);
    if (samples_per_row * std::min<uint64_t>(rows, m_height) > kMaxSamplesOfBand) Fail();
    const uint32_t top = (m_top + y) / kBandAlignment * kBandAlignment;
    const uint32_t bottom = top + rows / kBandAlignment * kBandAlignment;
    m_band_begin = std::max(top, m_top) - m_top;
    m_band_end = std::min(bottom - m_top, m_height);
    const uint32_t step = m_image->comps[0].dy;
    if (!opj_set_decode_area(m_codec.get(), m_image.get(), m_image->x0, std::max(top * step, m_image->y0), m_image->x1,
                             std::min(bottom * step, m_image->y1))) {
      Fail();
    }
  }
  if (!opj_decode(m_codec.get(), m_stream.get(), m_image.get())) Fail();
  for (uint32_t i = 0; i < NumComponents(); ++i) {
    const opj_image_comp_t& component = m_image->comps[i];
    if (!component.data || component.w == 0 || component.h == 0) Fail();
  }
}

const int32_t* Codestream::Row(uint32_t index, uint32_t y) {
  if (y < m_band_begin || y >= m_band_end) Decode(y);
  const opj_image_comp_t& component = m_image->comps[index];
  const opj_image_comp_t& first = m_image->comps[0];
  const auto place = [](uint64_t position, uint32_t begin, uint32_t size) {
    return std::clamp<int64_t>(static_cast<int64_t>(position) - begin, 0, size - 1);
  };
  const int64_t row = place(static_cast<uint64_t>(m_top + y) * first.dy / component.dy, component.y0, component.h);
  const int32_t* samples = component.data + row * component.w;
  const bool on_grid = component.dx == first.dx && component.w == m_width;
  if (on_grid && !component.sgnd) return samples;

  m_row.resize(m_width);
  const int32_t zero = component.sgnd ? 1 << (component.prec - 1) : 0;
  for (uint32_t x = 0; x < m_width; ++x) {
    const uint64_t position = static_cast<uint64_t>(m_left + x) * first.dx / component.dx;
    m_row[x] = samples[on_grid ? x : place(position, component.x0, component.w)] + zero;
  }
  return m_row.data();
}

}  // namespace qox::Filters::JPX
