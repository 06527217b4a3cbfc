/*
 * Turns a Glyphs element into the text operators of a PDF content stream and the rectangle they
 * cover. MakeGlyphText reads the look, the font and the clusters, then RunWriter writes them
 * between BT and ET. The writer keeps two positions along the line: the one the markup wants and
 * the one that the font's widths lead to. For upright runs their difference becomes a number in a
 * TJ array, while each glyph of a sideways run gets a matrix of its own. The bounds depend on
 * where the pen ends, so they are asked for after Write.
 */
#include "convert/xps/text/GlyphText.h"

#include "base/text/UString.h"
#include "convert/paint/PathMarkup.h"
#include "convert/xps/package/XpsValues.h"
#include "convert/xps/text/GlyphIndices.h"
#include "io/schema/office/xps.h"

namespace qox::XPS {
namespace {

namespace xps = XML::xps;

constexpr double kItalicShear = 0.364;    // the tangent of 20 degrees
constexpr double kBoldOutline = 1 / 50.;  // font sizes
constexpr double kBoldStep = 20;          // thousandths of the size, by which bold glyphs stand farther apart

struct RunLook {
  // An odd BidiLevel means right to left: 3 leaves 1 and is backwards, 2 leaves 0 and isn't. What
  // the markup omits falls back to 0 or false.
  explicit RunLook(const XML::Node& glyphs)
      : size(ReadNumber(glyphs.Get(xps::Glyphs::FontRenderingEmSize), 0)),
        origin{ReadNumber(glyphs.Get(xps::Glyphs::OriginX), 0), ReadNumber(glyphs.Get(xps::Glyphs::OriginY), 0)},
        is_backwards(std::fmod(ReadNumber(glyphs.Get(xps::Glyphs::BidiLevel), 0), 2) == 1),
        is_sideways(ReadBool(glyphs.Get(xps::Glyphs::IsSideways), false)) {
    const StringRef simulations = glyphs.Get(xps::Glyphs::StyleSimulations).value_or(StringRef());
    is_italic = simulations == "ItalicSimulation" || simulations == "BoldItalicSimulation";
    is_bold = simulations == "BoldSimulation" || simulations == "BoldItalicSimulation";
  }

  double size;
  Point origin;
  bool is_backwards, is_sideways, is_italic = false, is_bold = false;
};

// Writes four digits, the highest first, so 0x2A becomes 002A. Glyph numbers and UTF-16 units both
// go through here, and bits above the lower 16 are not written.
void AppendHex(std::string& text, uint32_t unit) {
  constexpr const char* kDigits = "0123456789ABCDEF";
  for (int shift = 12; shift >= 0; shift -= 4) text += kDigits[unit >> shift & 15];
}

// Places along the line and above it are thousandths of the size, seen from the origin.
class RunWriter {
public:
  RunWriter(const RunLook& look, PackageFont& font, const XpsPlace& place)
      : m_look(look), m_font(font), m_place(place) {}

  void Write(const std::vector<GlyphCluster>& clusters, const std::string& font_name) {
    const Matrix2D& m = m_place.matrix;
    // The length of the matrix's vertical axis. With size 1 under a matrix that enlarges 12 times,
    // Tf gets 12, and WriteMatrix divides the same 12 out again, so the product stays what the
    // markup asks for.
    m_scale = std::hypot(m.m_c, m.m_d);  // the size has it, as texts of size 1 may be shown large
    m_text = "BT /" + font_name + ' ';
    AppendNumber(m_look.size * m_scale, 4);
    m_text += "Tf\n";
    // The page's y runs downwards and a font's upwards, hence the -1. The shear moves a point to
    // the right by 0.364 of its height above the line. Sideways glyphs set their own matrices
    // later.
    if (!m_look.is_sideways)
      WriteMatrix({1, 0, m_look.is_italic ? kItalicShear : 0, -1, m_look.origin.x, m_look.origin.y});
    for (const GlyphCluster& cluster : clusters) WriteCluster(cluster);
    EndArray();
    // The rise is text state that outlives ET, so it would lift the next text object if it stayed.
    if (m_rise != 0) m_text += "0 Ts\n";
    m_text += "ET\n";
  }

  std::string TakeText() { return std::move(m_text); }
  // Reaches from the origin to where the pen stopped, and from ascent to descent, which are
  // subtracted because y runs downwards. In a backwards run the pen is negative, so the end lies
  // left of the origin.
  Rect GetBounds() const {
    const PDF::Font& font = m_font.GetFont().GetFont();
    const double unit = m_look.size / 1000, end = m_look.origin.x + m_pen * unit;
    return Rect(m_look.origin.x, m_look.origin.y - font.GetAscent() * unit, end,
                m_look.origin.y - font.GetDescent() * unit)
        .Transform(m_place.matrix);
  }

private:
  void AppendNumber(double value, int decimals) {
    PDF::AppendNumber(m_text, value, decimals);
    m_text += ' ';
  }

  // The size in Tf already has the scale, so the four linear parts are divided by it and the
  // offset is not. A flat matrix has scale 0 and is left undivided.
  void WriteMatrix(const Matrix2D& own) {
    const Matrix2D m = m_place.matrix * own;
    const double scale = m_scale > 0 ? m_scale : 1;
    AppendMatrix(m_text, {m.m_a / scale, m.m_b / scale, m.m_c / scale, m.m_d / scale, m.m_h, m.m_v},
                 m_place.out.GetDecimals());
    m_text += "Tm\n";
  }

  // What a reader would take for another text is told beside it.
  void WriteCluster(const GlyphCluster& cluster) {
    PDF::FlowFont& font = m_font.GetFont();
    // A glyph can carry the text of its cluster in the font only if it is alone. Two glyphs for
    // one text, or a glyph for which Use returns false, need ActualText instead. Each glyph still
    // goes through Use before it is written, and a cluster without text needs no such note.
    bool speaks = cluster.glyphs.size() == 1 || cluster.text.empty();
    for (const GlyphCluster::Glyph& glyph : cluster.glyphs) {
      const bool says_it = font.Use(glyph.glyph, speaks ? cluster.text : std::u16string());
      speaks = speaks && (says_it || cluster.text.empty());
    }
    if (!speaks) {
      // Marked content can't begin inside an array. FEFF announces UTF-16 with the high byte
      // first, so "fi" is written as FEFF00660069.
      EndArray();
      m_text += "/Span<</ActualText<FEFF";
      for (const char16_t unit : cluster.text) AppendHex(m_text, unit);
      m_text += ">>>BDC\n";
    }
    for (const GlyphCluster::Glyph& glyph : cluster.glyphs) WriteGlyph(glyph);
    if (speaks) return;
    EndArray();
    m_text += "EMC\n";
  }

  void WriteGlyph(const GlyphCluster::Glyph& glyph) {
    const double own = (m_look.is_sideways ? m_font.GetHeight(glyph.glyph) : m_font.GetWidth(glyph.glyph)) +
                       (m_look.is_bold ? kBoldStep : 0);
    // The markup counts in hundredths and the pen in thousandths, so an advance of 50 becomes 500.
    // A negative advance means that none is given, and the font's own is taken.
    const double advance = glyph.advance < 0 ? own : glyph.advance * 10, along = glyph.along * 10, up = glyph.up * 10;
    const double width = m_font.GetWidth(glyph.glyph);
    // A backwards glyph ends at the pen and starts its own extent before it: from pen 0, a width
    // of 600 begins at -600. A sideways glyph takes up its height along the line, not its width.
    const double begin = m_look.is_backwards ? m_pen - along - (m_look.is_sideways ? own : width) : m_pen + along;
    if (m_look.is_sideways)
      WriteSideways(glyph.glyph, begin, up, width);
    else
      WriteUpright(glyph.glyph, begin, up);
    m_pen += m_look.is_backwards ? -advance : advance;
  }

  void WriteUpright(uint32_t glyph, double begin, double up) {
    // Ts takes plain text units, not thousandths: up 250 at size 12 gives 3. It can't stand in an
    // array, so the array is closed first.
    if (up != m_rise) {
      EndArray();
      AppendNumber(up * m_look.size * m_scale / 1000, 4);
      m_text += "Ts\n";
      m_rise = up;
    }
    // Numbers in TJ move back when positive: written 600 and wanted 550 gives 50. The step is
    // whole, and m_written follows the rounded value, so errors don't add up. With widths of 500
    // and advances of 500.4, the second glyph is off by 0.4 and gets no step; the third is off by
    // 0.8 and gets -1.
    const double back = std::round(m_written - begin);
    if (!m_is_in_array) m_text += '[';
    if (back != 0) {
      if (m_is_in_array) m_text += '>';
      AppendNumber(back, 0);
      m_written -= back;
    }
    // A string is open whenever m_is_in_array is set. A step closes it and a new one starts behind
    // the number, as in [<0041>50 <0042.
    if (!m_is_in_array || back != 0) m_text += '<';
    m_is_in_array = true;
    AppendHex(m_text, glyph);
    m_written += m_font.GetFont().GetWidth(glyph);
  }

  // The glyph is turned to the left about the middle of its upper edge, which lies where the line is.
  void WriteSideways(uint32_t glyph, double begin, double up, double width) {
    const double unit = m_look.size / 1000;
    // Tm sets the place outright, so m_written plays no part here. Adding half the width centres
    // the turned glyph on the line, and up is subtracted as y runs downwards.
    WriteMatrix({0, -1, -1, 0, m_look.origin.x + (begin + m_font.GetTop(glyph)) * unit,
                 m_look.origin.y + (width / 2 - up) * unit});
    m_text += '<';
    AppendHex(m_text, glyph);
    m_text += ">Tj\n";
  }

  void EndArray() {
    if (m_is_in_array) m_text += ">]TJ\n";
    m_is_in_array = false;
  }

  const RunLook& m_look;
  PackageFont& m_font;
  const XpsPlace& m_place;
  double m_scale = 1;
  std::string m_text;
  double m_pen = 0;      // where the next glyph is wanted
  double m_written = 0;  // where it would come without a step
  double m_rise = 0;
  bool m_is_in_array = false;
};

}  // namespace

GlyphText MakeGlyphText(const XML::Node& glyphs, const XpsPlace& place, XpsRun& run) {
  const RunLook look(glyphs);
  const auto link = glyphs.Get(xps::Glyphs::FontUri);
  QOX_REQUIRE(link, "FixedPage: Glyphs: FontUri is not specified");
  PackageFont& font = run.fonts.Get(*link, place.resources->GetPart());
  StringRef text = glyphs.Get(xps::Glyphs::UnicodeString).value_or(StringRef());
  text.ConsumePrefix("{}");  // in front of a text that begins with a brace
  const std::vector<GlyphCluster> clusters =
      ReadClusters(glyphs.Get(xps::Glyphs::Indices).value_or(StringRef()), UString(text).Body(), font);
  // Leaves before the font is given a name for the output, so a run without glyphs adds no
  // operators.
  if (clusters.empty()) return {{XpsShape::text, {}}, {}};
  RunWriter writer(look, font, place);
  writer.Write(clusters, place.out.GetFontName(*font.GetFont().GetFont().GetSDFObj()));
  const double scale = std::hypot(place.matrix.m_c, place.matrix.m_d);
  const Rect bounds = writer.GetBounds();
  // Bold is imitated by an outline of a fiftieth of the shown size: 0.24 for size 12. It is 0 when
  // the run isn't bold.
  return {{XpsShape::text, writer.TakeText(), look.is_bold ? look.size * scale * kBoldOutline : 0}, bounds};
}

}  // namespace qox::XPS
