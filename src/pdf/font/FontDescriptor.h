// Tells a font descriptor what a program knows about itself.
#pragma once

using FT_Face = struct FT_FaceRec_*;

namespace qox::SDF {
class Obj;
}

namespace qox::PDF::Fnt {

// Writes the name, the metrics and the flags. The face must be the caller's alone.
void FillFontDescriptor(FT_Face face, SDF::Obj& descriptor);

}  // namespace qox::PDF::Fnt
