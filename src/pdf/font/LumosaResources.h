// The library's own resource document: a PDF whose trailer leads to
//
//   /F   the standard 14 fonts: name -> font dictionary, with its program
//   /C   the predefined CMaps: name -> stream
//   /JS  scripts: name -> stream
//
// It is opened at its first use and closed when the library stops. One lookup runs at a time.
#pragma once

#include <memory>
#include <span>

#include "base/core/StringRef.h"
#include "io/streams/Filter.h"

namespace qox::SDF {
class Obj;
}

namespace qox::Lumosa {

// Lets a file of the caller take the place of the built-in one; an empty one brings that back. The data are not copied.
// When they are no such file, an error is raised and everything stays as it was.
void SetResourceData(std::span<const unsigned char> data);

}  // namespace qox::Lumosa

namespace qox::PDF::Resource {

// A dictionary of the resource document, so it is good until that closes or is replaced. Its font program is
// compressed.
SDF::Obj* GetFontDict(StringRef name);

// The decoded data; null for a CMap or script that there is not.
std::unique_ptr<Filters::Filter> GetCMapStream(StringRef name);
std::unique_ptr<Filters::Filter> GetCompiledJS();

// False while a file of the caller is in force.
bool IsBuiltIn() noexcept;

void ReleaseResourceDocument() noexcept;

}  // namespace qox::PDF::Resource
