/*
 * Holds a metafile of either format and draws it on a page. The constructor settles which bytes
 * are kept, preferring an enhanced metafile found inside an old one, and takes the size from their
 * frame. Draw works out the same frame and reduction again, so both must come from the same bytes.
 */
#include "graphics/metafile/MetafileDrawing.h"

#include "base/core/Exception.h"
#include "graphics/metafile/MetafilePlayer.h"

namespace qox::Meta {

namespace {

constexpr double kLargest = 14400, kLeast = 0.1;

MetafileFrame FindFrame(std::span<const uint8_t> file) {
  return IsEnhanced(file) ? FindEnhancedFrame(file) : FindOldFrame(file);
}

// A frame of 28800 by 7200 points gets 0.5 and ends as 14400 by 3600; smaller ones aren't
// enlarged.
double GetReduction(const MetafileFrame& frame) {
  return std::min(1.0, kLargest / std::max(frame.width, frame.height));
}

}  // namespace

bool IsMetafile(Filters::Filter& file) {
  const size_t size = file.Size();
  const std::span<const uint8_t> begin(size ? file.Begin() : nullptr, size);
  return IsEnhanced(begin) || IsOld(begin);
}

MetafileDrawing::MetafileDrawing(std::vector<uint8_t> file) : m_file(std::move(file)) {
  if (!IsEnhanced(m_file))
    if (std::vector<uint8_t> inside = FindEnhancedInside(m_file); !inside.empty()) m_file = std::move(inside);
  const MetafileFrame frame = FindFrame(m_file);
  QOX_REQUIRE(frame.width >= kLeast && frame.height >= kLeast, "The metafile has no size");
  m_size = Point{frame.width, frame.height} * GetReduction(frame);
}

void MetafileDrawing::Draw(iDrawingPage& page, FT::FreeTypeLibrary& fonts) const {
  const bool is_enhanced = IsEnhanced(m_file);
  if (is_enhanced)
    if (const auto document = FindDocumentInside(m_file); !document.empty() && page.ShowDocument(document)) return;
  const MetafileFrame frame = FindFrame(m_file);
  const double scale = GetReduction(frame);
  // Dots count downwards and the page upwards, hence the negative scale and the shift by the
  // height.
  DeviceContext context(page, fonts, Matrix2D(scale, 0, 0, -scale, 0, m_size.y) * frame.device, frame.dot);
  is_enhanced ? PlayEnhanced(m_file, context) : PlayOld(m_file, context);
}

}  // namespace qox::Meta
