// Windows metafiles (WMF, EMF) as pages.
#pragma once

#include <string>

#include "base/values/ByteFields.h"
#include "io/streams/Filter.h"

namespace qox::Meta {

bool IsMetafile(Filters::Filter& file);                   // by its first bytes, which stay
std::string ConvertToPDF(std::span<const uint8_t> file);  // one page; an error when it has no size

}  // namespace qox::Meta
