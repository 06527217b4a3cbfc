// The files that conversions read.
#pragma once

#include <memory>

#include "base/text/UString.h"
#include "io/streams/Filter.h"
#include "sdf/objects/Obj.h"

namespace qox::PDF {

// Raises an error for all that can't be read back and forth, such as a pipe, instead of waiting for it.
std::unique_ptr<Filters::Filter> OpenInputFile(const UString& path);

// That of the option "FileExtension", or else of the path: in small letters, with its ".", or empty.
std::string FindExtension(const UString& path, const SDF::Obj* options);

}  // namespace qox::PDF
