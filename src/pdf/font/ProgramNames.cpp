/*
 * Collects the names of all glyphs in a font program through FreeType, as a sorted set in which a
 * name shared by several glyphs stands once.
 */
#include "pdf/font/ProgramNames.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include "base/core/Exception.h"
#include "pdf/font/FontImpl.h"

namespace qox::PDF::Fnt {

std::set<std::string> ReadGlyphNames(const Font& font) {
  const FontProgram* const program = font.GetImpl().GetProgram();
  QOX_REQUIRE(program, "The font can't be read");
  std::set<std::string> names;
  program->WithFace([&](FT_Face face) {
    for (FT_Long glyph = 0; glyph < face->num_glyphs; ++glyph) {
      // FreeType cuts a longer name so that it fits with its closing zero.
      char name[256];
      QOX_REQUIRE(FT_Get_Glyph_Name(face, static_cast<FT_UInt>(glyph), name, sizeof name) == 0,
                  "The font has a glyph without a name");
      names.insert(name);
    }
  });
  return names;
}

}  // namespace qox::PDF::Fnt
