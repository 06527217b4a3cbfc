// What new fonts have in common, whatever kind of file they are made from.
#pragma once

#include <array>
#include <string>

#include "pdf/font/FontProgram.h"

namespace qox::PDF::Fnt {

FontProgram::Bytes ReadFontFile(const UString& path);  // an error when nothing can be read

FontProgram OpenFontFile(FontProgram::Bytes file);  // an error for anything else than a font with outlines

// These need a face that nobody else uses.
std::string GetFontName(FT_FaceRec_* face);
// The name, the metrics and the flags of the program.
void FillFontDescriptor(FT_FaceRec_* face, SDF::Obj& descriptor);
// Writes the widths of a simple font, given the glyph of each code.
void FillWidths(FT_FaceRec_* face, const std::array<uint32_t, 256>& glyphs, SDF::Obj& font, SDF::Obj& descriptor);

}  // namespace qox::PDF::Fnt
