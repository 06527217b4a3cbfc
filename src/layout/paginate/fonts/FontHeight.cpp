// How high lines are, and how large and how far up small raised letters stand.
//
// Text documents and all others take the numbers of the font's OS/2 table: what Windows keeps free for its letters, or
// what its designer asks for, and more for Chinese, Japanese and Korean. Slides take fixed parts of the font size.
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>

#include "base/core/Rounding.h"
#include "graphics/font/SymbolFonts.h"
#include "layout/paginate/fonts/FontChooser.h"

namespace qox::Layout {
namespace {

constexpr double kSlideAscent = 0.934735, kSlideLine = 1.2;    // of the font size
constexpr double kSymbolAscent = 0.9, kSymbolDescent = 0.212;  // of Wingdings
constexpr FT_ULong kEastAsianPages = 0x3E0000;
constexpr FT_UShort kUseTypographicHeights = 0x80;

struct DesignHeight {
  int32_t ascent, descent;  // in font units
};

bool IsForFormulas(const FT::FreeTypeFace& face) {
  FT_ULong size = 0;
  face.With([&](FT_Face font) {
    if (FT_Load_Sfnt_Table(font, FT_MAKE_TAG('M', 'A', 'T', 'H'), 0, nullptr, &size) != 0) size = 0;
  });
  return size > 0;
}

// Fonts with signs of all kinds stand in for Wingdings and its like, but are far higher.
bool StandsInForSymbols(const ResolvedFormat& format, const FT::FreeTypeFace& face) {
  return FontSupport::GetSymbolFontNumber(format.font) && !FontSupport::GetSymbolFontNumber(face.GetFamilyName());
}

DesignHeight GetDesignHeight(const FT::FreeTypeFace& face, const TT_OS2& os2, bool is_named) {
  DesignHeight height{os2.usWinAscent, os2.usWinDescent};
  // Tall signs make these several times as high as a line of text may be.
  if (height.ascent + height.descent > 2 * static_cast<int32_t>(face.GetUnitsPerEm()) && IsForFormulas(face))
    return {std::max(0, os2.sTypoAscender + os2.sTypoLineGap), std::max(0, -int32_t{os2.sTypoDescender})};
  if (face.GetFontFormat() == FT::FontFormat::kCFF) return height;
  const bool typographic = os2.fsSelection & kUseTypographicHeights;
  if (typographic)
    height = {std::max(0, os2.sTypoAscender + os2.sTypoLineGap), std::max(0, -int32_t{os2.sTypoDescender})};
  if (os2.ulCodePageRange1 & kEastAsianPages) {
    // Fonts that documents name are as high as their letters. What stands in for them may not push lines apart.
    const double whole = height.ascent + height.descent, em = face.GetUnitsPerEm();
    if (!is_named && whole > em)
      height = {RoundEven(height.ascent * em / whole), RoundEven(height.descent * em / whole)};
    const int32_t more = RoundEven(0.15 * (height.ascent + height.descent));
    return {height.ascent + more, height.descent + more};
  }
  if (!typographic) {
    face.With([&](FT_Face font) {
      const auto* hhea = static_cast<const TT_HoriHeader*>(FT_Get_Sfnt_Table(font, FT_SFNT_HHEA));
      if (!hhea) return;
      const int32_t line = hhea->Ascender - hhea->Descender + hhea->Line_Gap;
      height.ascent += std::max(0, line - height.ascent - height.descent);
    });
  }
  return height;
}

}  // namespace

double FontChooser::GetScriptScale(const ResolvedFormat& format, const FT::FreeTypeFace& face) const {
  if (!(format.flags & (e_superscript | e_subscript))) return 1;
  if (m_made_for == DocumentKind::slides) return 0.66;
  if (m_made_for == DocumentKind::sheet) return 0.6666;
  const TT_OS2* os2 = face.GetOS2Table();
  if (m_made_for != DocumentKind::text || !os2) return 0.6;
  const double height = format.flags & e_subscript ? os2->ySubscriptYSize : os2->ySuperscriptYSize;
  return height > 0 ? height / face.GetUnitsPerEm() : 0.6;
}

static double GetRaiseInPoints(const ResolvedFormat& format, const FT::FreeTypeFace& face, const FontHeight& height,
                               DocumentKind made_for) {
  const bool below = format.flags & e_subscript;
  const double size = ToPoints(format.size);
  if (made_for == DocumentKind::sheet) return below ? -0.2 * size : 0.5 * size;
  if (made_for == DocumentKind::slides) return below ? -0.25 * size : 0.3 * size;
  const double ascent = ToPoints(height.line_ascent), descent = ToPoints(height.line_descent);
  const TT_OS2* os2 = face.GetOS2Table();
  if (!os2) return below ? -std::min(0.2 * size, 0.4 * descent) : std::min(0.4 * size, 0.4 * ascent);
  const double em = face.GetUnitsPerEm();
  if (below) return -std::min(size * os2->ySubscriptYOffset / em, descent * (1 - os2->ySubscriptYSize / em));
  return std::min(size * os2->ySuperscriptYOffset / em, ascent * std::max(0.33, 1 - os2->ySuperscriptYSize / em));
}

FontHeight FontChooser::Measure(const ResolvedFormat& format, const FT::FreeTypeFace& face, bool is_named) const {
  FontHeight height;
  Unit gap = 0;
  face.With([&](FT_Face font) {
    const FT_Size_Metrics& metrics = font->size->metrics;
    height.ascent = RoundEven(metrics.ascender * kUnitsPerFacePixel);
    height.descent = RoundEven(-metrics.descender * kUnitsPerFacePixel);
    gap = RoundEven((metrics.height - metrics.ascender + metrics.descender) * kUnitsPerFacePixel);
  });
  const double size = m_made_for == DocumentKind::text ? format.size : face.GetSize().size / 64.0 * kUnitsPerPoint;
  const TT_OS2* os2 = face.GetOS2Table();
  if (m_made_for == DocumentKind::slides) {
    height.ascent = RoundEven(kSlideAscent * size);
    height.descent = RoundEven(kSlideLine * size) - height.ascent;
    height.line_ascent = height.ascent;
    height.line_descent = height.descent;
  } else if (os2) {
    const DesignHeight design = GetDesignHeight(face, *os2, is_named);
    const double scale = size / face.GetUnitsPerEm();
    height.line_ascent = RoundEven(design.ascent * scale);
    height.line_descent = RoundEven((design.ascent + design.descent) * scale) - height.line_ascent;
  } else {
    height.line_ascent = height.ascent + gap;
    height.line_descent = height.descent;
  }
  if (StandsInForSymbols(format, face)) {
    height.line_ascent = std::min(height.line_ascent, RoundEven(kSymbolAscent * size));
    height.line_descent = std::min(height.line_descent, RoundEven(kSymbolDescent * size));
  }
  height.line_ascent = std::max(height.line_ascent, 0);
  height.line_descent = std::max(height.line_descent, 0);
  if (format.flags & (e_superscript | e_subscript))
    height.raise = RoundEven(GetRaiseInPoints(format, face, height, m_made_for) * kUnitsPerPoint);
  return height;
}

const FontHeight& FontChooser::GetHeight(const ResolvedFormat* format, const Face& face) {
  Fonts& fonts = FindFonts(format);
  const Face& measured = face ? face : fonts.own;
  const auto [height, is_new] = fonts.heights.try_emplace(measured);
  if (is_new) height->second = Measure(*format, *measured, fonts.is_named && measured == fonts.own);
  return height->second;
}

}  // namespace qox::Layout
