/*
 * Reads a font file, opens it as a program and writes what it says of itself into the dictionaries
 * of a new font. ReadFontFile and OpenFontFile report failures with the same message.
 * FillFontDescriptor and FillWidths convert font units into thousandths of an em and load glyphs
 * into the face's glyph slot, so nobody else may use the face meanwhile.
 */
#include "pdf/font/FontCreation.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <cmath>
#include <cstring>

#include "base/core/Exception.h"
#include "io/streams/StdFile.h"
#include "pdf/font/FontImpl.h"
#include "sdf/objects/Obj.h"

namespace qox::PDF::Fnt {

using SDF::N;

namespace {
constexpr char kUnreadable[] = "The font file could not be opened or read";
}

FontProgram::Bytes ReadFontFile(const UString& path) {
  std::vector<unsigned char> file;
  QOX_REQUIRE(Filters::FileIntoBuffer(path, file) && !file.empty(), kUnreadable);
  FontProgram::Bytes bytes;
  bytes.Resize(static_cast<uint32_t>(file.size()));
  std::memcpy(bytes.data(), file.data(), file.size());
  return bytes;
}

FontProgram OpenFontFile(FontProgram::Bytes file) {
  try {
    // The bytes are moved in, so the caller has none left even when FreeType refuses them; only
    // its exceptions become the common message.
    return FontProgram(std::move(file));
  } catch (const FT::FreeTypeException&) {
    QOX_FAIL(kUnreadable);
  }
}

// Falls back from the PostScript name to the family name without its spaces, and to a fixed name
// for a face that has neither.
std::string GetFontName(FT_Face face) {
  if (const char* name = FT_Get_Postscript_Name(face)) return name;
  std::string family = face->family_name ? face->family_name : "TimesNewRoman";
  std::erase(family, ' ');
  return family;
}

void FillFontDescriptor(FT_Face face, SDF::Obj& descriptor) {
  // With 2048 units per em an ascender of 1854 becomes 905. The lower bound of 1 avoids a division
  // by zero.
  const double scale = 1000.0 / std::max<int>(face->units_per_EM, 1);
  const auto scaled = [&](double value) { return std::nearbyint(value * scale); };
  descriptor.PutName(N::Type, N::FontDescriptor);
  descriptor.PutName(N::FontName, GetFontName(face));
  const double ascent = scaled(face->ascender);
  descriptor.PutNumber(N::Ascent, ascent);
  descriptor.PutNumber(N::Descent, scaled(face->descender));
  const FT_BBox& box = face->bbox;
  descriptor.PutRect(N::FontBBox, scaled(static_cast<double>(box.xMin)), scaled(static_cast<double>(box.yMin)),
                     scaled(static_cast<double>(box.xMax)), scaled(static_cast<double>(box.yMax)));
  descriptor.PutNumber(N::ItalicAngle, 0);
  descriptor.PutNumber(N::Flags, e_symbolic | (FT_IS_FIXED_WIDTH(face) ? uint32_t{e_fixed_pitch} : 0) |
                                     (face->style_flags & FT_STYLE_FLAG_ITALIC ? uint32_t{e_italic} : 0));
  const auto measure = [&](char letter, FT_Pos FT_Glyph_Metrics::*part, double otherwise) {
    // A letter that the face lacks gives glyph 0, whose metrics are then taken; `otherwise` is
    // used only when loading fails.
    const FT_UInt glyph = FT_Get_Char_Index(face, static_cast<FT_ULong>(letter));
    const bool is_loaded = FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE | FT_LOAD_NO_BITMAP) == 0;
    return is_loaded ? scaled(static_cast<double>(face->glyph->metrics.*part)) : otherwise;
  };
  const double max_width = scaled(face->max_advance_width);
  descriptor.PutNumber(N::CapHeight, measure('X', &FT_Glyph_Metrics::height, ascent));
  descriptor.PutNumber(N::StemV, measure('l', &FT_Glyph_Metrics::width, 0));
  descriptor.PutNumber(N::AvgWidth, measure('x', &FT_Glyph_Metrics::horiAdvance, max_width));
  descriptor.PutNumber(N::MaxWidth, max_width);
}

void FillWidths(FT_Face face, const std::array<uint32_t, 256>& glyphs, SDF::Obj& font, SDF::Obj& descriptor) {
  const double scale = 1000.0 / std::max<int>(face->units_per_EM, 1);
  font.PutNumber(N::FirstChar, 0);
  font.PutNumber(N::LastChar, 255);
  SDF::Obj& widths = *font.PutArray(N::Widths);
  double sum = 0, widest = 0;
  int count = 0;
  for (const uint32_t glyph : glyphs) {
    const bool is_loaded = FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE | FT_LOAD_NO_BITMAP) == 0;
    // A glyph that can't be loaded still gets a width of 0, since the position in the array is the
    // code; the average leaves it out.
    const double width = is_loaded ? static_cast<double>(face->glyph->metrics.horiAdvance) * scale : 0;
    widths.PushBackNumber(width);
    sum += width;
    widest = std::max(widest, width);
    if (is_loaded) ++count;
  }
  // These are two keys that FillFontDescriptor writes as well, so this has to run later for its
  // values to stay.
  descriptor.PutNumber(N::AvgWidth, count ? sum / count : 0);
  descriptor.PutNumber(N::MaxWidth, widest);
}

}  // namespace qox::PDF::Fnt
