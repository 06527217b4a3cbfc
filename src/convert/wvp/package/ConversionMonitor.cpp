/*
 * Spreads the preparation over calls: the first Next makes the stream, and later ones let the
 * converter look at a page each.
 */
#include "convert/wvp/package/ConversionMonitor.h"

#include "base/core/Exception.h"

namespace qox::WVP {

bool ConversionMonitor::Next() {
  if (m_is_ready) return false;
  if (!m_stream) {
    m_stream = std::make_unique<WvpStream>(m_doc, m_settings);
    // Shared, so that progress can still be told after TakeStream.
    m_progress = m_stream->GetConverter().GetProgress();
    return true;
  }
  m_is_ready = !m_stream->GetConverter().Prepare();
  return !m_is_ready;
}

std::unique_ptr<Filters::Filter> ConversionMonitor::TakeStream() {
  QOX_REQUIRE_AS("m_ready", m_is_ready, "Filter not ready, don't call this method until Ready() returns true.");
  return std::move(m_stream);
}

}  // namespace qox::WVP
