// Files of web fonts: fetched once, then kept in memory for the whole process. Small ones, style sheets and catalogues
// stay; of the large ones, the two used last.
#pragma once

#include <atomic>
#include <memory>
#include <string>

#include "graphics/font/FontData.h"

namespace qox::FontSupport {

// Nothing is downloaded until a client allows it; what is in memory is found all the same.
std::atomic<bool>& WebFontDownloadsEnabled() noexcept;

// Null when there is no such file, or it may not be had. Only a catalogue on this machine may name local files
// ("file:/..."), and these must be ordinary ones.
std::shared_ptr<const FT::FontData> FetchUrl(const std::string& url, bool allow_local);

}  // namespace qox::FontSupport
