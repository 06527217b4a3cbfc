/*
 * Writes a face's family name, metrics and flags into a font descriptor, in thousandths of an em.
 * A face that can't be scaled gets no CapHeight, StemV, AvgWidth or MaxWidth; for others three
 * letters are loaded and measured.
 */
#include "pdf/font/FontDescriptor.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <cmath>
#include <string>

#include "pdf/font/FontImpl.h"
#include "sdf/objects/Obj.h"

namespace qox::PDF::Fnt {

using SDF::N;

void FillFontDescriptor(FT_Face face, SDF::Obj& descriptor) {
  // 1000 units per em leave values as they are, 2000 halve them; at least 1 avoids dividing by
  // zero.
  const double scale = 1000.0 / std::max<int>(face->units_per_EM, 1);
  const auto scaled = [&](double value) { return std::nearbyint(value * scale); };
  std::string name = face->family_name ? face->family_name : "";
  std::erase(name, ' ');
  // Without a family name, a FontName that is already there stays as it is.
  if (!name.empty()) descriptor.PutName(N::FontName, name);
  const double ascent = scaled(face->ascender);
  descriptor.PutNumber(N::Ascent, ascent);
  descriptor.PutNumber(N::Descent, scaled(face->descender));
  descriptor.PutRect(N::FontBBox, scaled(face->bbox.xMin), scaled(face->bbox.yMin), scaled(face->bbox.xMax),
                     scaled(face->bbox.yMax));
  descriptor.PutNumber(N::ItalicAngle, 0);
  descriptor.PutNumber(N::Flags, e_symbolic | (FT_IS_FIXED_WIDTH(face) ? uint32_t{e_fixed_pitch} : 0) |
                                     (face->style_flags & FT_STYLE_FLAG_ITALIC ? uint32_t{e_italic} : 0));
  // Loading with FT_LOAD_NO_SCALE below needs outlines, which a face of bitmaps alone doesn't
  // have.
  if (!FT_IS_SCALABLE(face)) return;

  const auto measure = [&](char letter, FT_Pos FT_Glyph_Metrics::*part, double otherwise) {
    const FT_UInt glyph = FT_Get_Char_Index(face, static_cast<FT_ULong>(letter));
    // Each load replaces what is in the face's glyph slot, so the metric is read at once.
    const bool is_loaded = FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE) == 0;
    return is_loaded ? scaled(static_cast<double>(face->glyph->metrics.*part)) : otherwise;
  };
  const double max_width = scaled(face->max_advance_width);
  descriptor.PutNumber(N::CapHeight, measure('X', &FT_Glyph_Metrics::height, ascent));
  descriptor.PutNumber(N::StemV, measure('l', &FT_Glyph_Metrics::width, 0));
  descriptor.PutNumber(N::AvgWidth, measure('x', &FT_Glyph_Metrics::horiAdvance, max_width));
  descriptor.PutNumber(N::MaxWidth, max_width);
}

}  // namespace qox::PDF::Fnt
