/*
 * Checks bare samples against their description in JSON, keeps them in memory and hands them out
 * with at most 16 bits each. The constructor takes size, depth and colours from the JSON, and
 * refuses samples whose total size differs from what these give. GetDecodedData opens the bytes
 * directly, or through a filter that narrows samples of 32 bits.
 */
#include "graphics/image/DICOMImage.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "graphics/image/RowFilter.h"

namespace qox::Img {

DICOMImage::DICOMImage(Filters::Filter& samples, const JSONValue& whole, const JSONValue& frame) {
  const auto get = [&](const char* name) { return frame.Contains(name) ? frame.Get(name) : whole.Get(name); };
  const int width = get("width").GetInt(), height = get("height").GetInt();
  m_stored_bits = get("bits_per_sample").GetInt();
  const bool is_well_formed =
      width > 0 && height > 0 && (m_stored_bits == 8 || m_stored_bits == 16 || m_stored_bits == 32);
  QOX_REQUIRE(is_well_formed,
              "The DICOM Image is not well formed, size must be non-zero and pixel format must be well specified\n");
  const std::string model = get("color_model").GetString();
  const bool is_gray = model == "MONOCHROME1" || model == "MONOCHROME2", is_rgb = model == "RGB" || model == "YBR_FULL";
  // A model that isn't listed gets three components here, but is refused below together with a
  // wrong size.
  m_color_space = is_gray ? e_gray : is_rgb ? e_rgb : e_unknown_cs;
  m_num_comps = is_gray ? 1 : 3;
  const JSONValue resolution = get("Resolution");
  m_dpi_x = resolution.GetAt(0).GetDouble();
  m_dpi_y = resolution.GetAt(1).GetDouble();
  m_width = static_cast<uint32_t>(width);
  m_height = static_cast<uint32_t>(height);
  // The stored depth stands here until the size is checked, since the row size must count the
  // bytes as stored; only then is it lowered to what is handed out.
  m_bps = m_stored_bits;
  RequireFewPixels(m_width, m_height);
  const uint64_t size = uint64_t{GetRowSize()} * m_height;
  QOX_REQUIRE_AS("m_buff_size == (m_width * m_height * m_bps * m_num_comps) / 8",
                 m_color_space != e_unknown_cs && samples.GetTotalSize() == size, "Unexpected image size");
  m_file = FileBytes(samples);
  m_bps = std::min(m_stored_bits, 16);  // as many as pages can show
}

std::unique_ptr<Filters::Filter> DICOMImage::GetDecodedData() const {
  if (m_bps == m_stored_bits) return m_file.Open();
  // This is the row as handed out, at 16 bits; the stored one is twice as long. A gray row of 512
  // pixels has 1024 bytes here and 2048 in the file.
  const size_t row = GetRowSize();
  return std::make_unique<RowFilter>(m_file.Open(), row * 2, row, [row](const uint8_t* samples, uint8_t* result) {
    for (size_t i = 0; i < row; i += 2) std::copy_n(samples + 2 * i, 2, result + i);
  });
}

}  // namespace qox::Img
