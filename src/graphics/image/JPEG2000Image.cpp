/*
 * Takes size, depth and kind of colour from the file's header in the constructor and leaves the
 * samples to a JPXDecode filter, a new one for each call. HasPicture uses that filter too, but
 * just for a codestream that is cut off.
 */
#include "graphics/image/JPEG2000Image.h"

#include "base/core/Exception.h"
#include "io/images/CodestreamChecks.h"
#include "io/images/ImageCodecs.h"
#include "io/images/Jp2Boxes.h"

namespace qox::Img {

using Filters::JPXDecode;

JPEG2000Image::JPEG2000Image(FileBytes file) : ImageFile(std::move(file)) {
  JPXDecode::ImageProperties properties = {};
  const bool ok = JPXDecode::GetImagePropertiesWithOffset(*m_file.Open(), 0, properties);
  QOX_REQUIRE_AS("ok", ok, "JPEG2000: failed to get image parameters");
  m_width = properties.width;
  m_height = properties.height;
  m_bps = static_cast<int>(properties.precision);
  m_num_comps = static_cast<int>(properties.num_components);
  m_dpi_x = m_dpi_y = 96;
  // A kind that is none of these three leaves e_unknown_cs.
  if (properties.color_kind == JPXDecode::e_cmyk) m_color_space = e_cmyk;
  if (properties.color_kind == JPXDecode::e_rgb) m_color_space = e_rgb;
  if (properties.color_kind == JPXDecode::e_gray) m_color_space = e_gray;
}

std::unique_ptr<Filters::Filter> JPEG2000Image::GetDecodedData() const {
  return std::make_unique<JPXDecode>(m_file.Open(), m_num_comps);
}

bool JPEG2000Image::HasPicture() const {
  const Filters::JPX::File file = Filters::JPX::ParseFile(m_file.View());
  if (!Filters::JPX::Inspect(file.codestreams[file.CodestreamOfLayer(0)]).cut) return true;
  try {
    // Part of a cut picture may still decode. No bytes or an error both mean that there is nothing
    // to show.
    return GetDecodedData()->Size() != 0;
  } catch (const Common::Exception&) {
    return false;
  }
}

}  // namespace qox::Img
