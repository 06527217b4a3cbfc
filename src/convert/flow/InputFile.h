// The files that conversions read.
#pragma once

#include <memory>

#include "base/text/UString.h"
#include "io/streams/Filter.h"

namespace qox::PDF {

// Raises an error for all that can't be read back and forth, such as a pipe, instead of waiting for it.
std::unique_ptr<Filters::Filter> OpenInputFile(const UString& path);

}  // namespace qox::PDF
