// Writes runs of glyphs as text: each becomes one array of strings, with a number between them only where the glyphs
// don't stand where their widths put them.
#pragma once

#include <string>

#include "layout/drawing/ContentHandler.h"
#include "pdf/content/ElementBuilderImpl.h"
#include "pdf/content/ElementWriter.h"
#include "pdf/flow/FlowFontCache.h"

namespace qox::PDF {

class FlowTextWriter {  // of one page
public:
  FlowTextWriter(ElementWriter& writer, FlowFontCache& fonts) : m_writer(writer), m_fonts(fonts) {}

  void Write(const Layout::GlyphRun& run, Point place);  // of the baseline, in points from the lower left corner
  void EndText();

  void FillRect(const Rect& area, uint32_t color);

  // What these operators set holds until the end of the group.
  void BeginGroup(const std::string& operators);
  void EndGroup();

  // What is written in between belongs to a mark of the logical structure.
  void BeginMark(const char* type, uint32_t number);
  void BeginArtifact();  // or is only there to look at
  void EndMark();

private:
  struct Look {
    const FT::FreeTypeFace* face;
    uint32_t color, outline_color;
    int32_t outline;
    double stretch;
    bool is_bold, is_italic;
    friend bool operator==(const Look&, const Look&) = default;
  };

  void SetState(const Layout::GlyphRun& run);
  void SetColors(uint32_t fill, uint32_t stroke);
  void SetPaint(const Layout::GlyphRun& run);
  void SetOutline(const Layout::GlyphRun& run);
  void Draw(const Layout::GlyphRun& run, Point place);
  void DrawGlyph(const ShapedGlyph& glyph, const Layout::GlyphRun& run);
  void WriteCluster(std::span<const ShapedGlyph> cluster, const Layout::GlyphRun& run);
  void WriteGlyph(const ShapedGlyph& glyph, int32_t shift);
  void WriteUpright(const ShapedGlyph& glyph, int32_t shift, bool changes_corner);
  void WriteCode(const ShapedGlyph& glyph);
  void MoveTo(double along, int32_t rise);
  void EndArray();

  ElementWriter& m_writer;
  FlowFontCache& m_fonts;
  ElementBuilderImpl m_state;  // only its graphics state counts
  bool m_is_in_text = false;
  bool m_has_colors = false;  // others than the first black
  Look m_look{};

  // Of the run in hand
  FlowFont* m_font = nullptr;
  double m_size = 0;  // of the font
  double m_skew = 0, m_stretch = 1;
  Point m_place{};
  int32_t m_rise = 0;  // of the last glyph, as faces count
  double m_pen = 0;    // behind it, in thousandths of the font size
  bool m_is_vertical = false;
  bool m_is_in_array = false;
  std::string m_operators;
};

}  // namespace qox::PDF
