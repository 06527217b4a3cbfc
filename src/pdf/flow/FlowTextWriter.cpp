/*
 * Turns glyph runs into the text operators of a page, or into paths for runs that are to be drawn.
 * Write sets font and paint through SetState, which opens a text object if none is open, then
 * gathers matrices and strings in m_operators and hands them over at the end of the run. m_pen and
 * m_rise follow where a reader would put the next glyph, so that only deviations need a number or
 * a new matrix. Rectangles, groups and marks end an open text object first, and the next text run
 * begins another.
 */
#include "pdf/flow/FlowTextWriter.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <cmath>

#include "base/text/ScriptClass.h"
#include "base/text/Unicode.h"
#include "base/values/PackedColor.h"
#include "pdf/colour/ColorSpace.h"
#include "pdf/flow/ContentText.h"

namespace qox::PDF {
namespace {

// An x of 6400 is 10 points.
constexpr double kFacePixelsPerPoint = 640;  // in which glyphs have their places
constexpr double kFreedom = 0.02;            // points by which a glyph may stand beside its place
// The top of a letter 9 points high moves 3 points to the right.
constexpr double kItalicSkew = 1 / 3.0;
constexpr double kBoldWidth = 1 / 35.0;  // of an outline that makes letters bold, in font sizes

constexpr int32_t kNoRise = INT32_MIN;  // the next glyph tells its place anew

constexpr uint32_t kBlack = 0xFF000000;
constexpr uint32_t kFill = 0, kStroke = 1, kFillAndStroke = 2;  // how text is painted

bool IsItalic(const FT::FreeTypeFace& face) {
  return face.With([](FT_Face font) { return (font->style_flags & FT_STYLE_FLAG_ITALIC) != 0; });
}

bool NeedsBold(const FT::FreeTypeFace& face) {
  FontSupport::FontFaceInfo wanted;
  wanted.SetWeightCode(6);
  return face.NeedsSyntheticBold(wanted);
}

// Brackets in text from right to left come as the ones that are drawn, which look the other way.
uint32_t GetCharacter(const ShapedGlyph& glyph, bool right_to_left) {
  const uint32_t mirrored = right_to_left ? Uni::GetMirroredChar(glyph.character) : 0;
  return mirrored ? mirrored : glyph.character;
}

std::u16string CollectText(std::span<const ShapedGlyph> records, bool right_to_left) {
  std::u16string text;
  for (size_t i = 0; i < records.size(); ++i) {
    // Runs from right to left hold their records as they are seen, so reading order starts with
    // the last one.
    const uint32_t character = GetCharacter(records[right_to_left ? records.size() - 1 - i : i], right_to_left);
    char16_t units[2];
    size_t count = 0;
    if (character) Uni::CodePoint_to_UTF16Nat(character, units, 2, &count);
    text.append(units, count);
  }
  return text;
}

// A glyph with the records behind it that only stand for more of its characters.
size_t CountRecords(std::span<const ShapedGlyph> records) {
  // The first record counts whatever it holds, so that callers always move on. A glyph, two
  // records without one and another glyph give 3.
  size_t count = 1;
  while (count < records.size() && records[count].glyph == ShapedGlyph::kNoGlyph) ++count;
  return count;
}

}  // namespace

void FlowTextWriter::FillRect(const Rect& area, uint32_t color) {
  // PDF allows no path inside a text object. Ending the text also makes the next run set its own
  // colours again, in place of those set here.
  EndText();
  SetColors(color, color);
  m_state.Prepare();
  m_state.Rect(area.x1, area.y1, area.x2 - area.x1, area.y2 - area.y1);
  m_state.PaintPath(true, false, true);
  m_writer.WriteElement(m_state);
}

void FlowTextWriter::BeginGroup(const std::string& operators) {
  EndText();
  m_state.Prepare();
  m_state.SaveState();
  m_writer.WriteElement(m_state);
  m_writer.WriteBuffer(operators + '\r');
}

void FlowTextWriter::EndGroup() {
  EndText();
  m_state.Prepare();
  m_state.RestoreState();
  m_writer.WriteElement(m_state);
}

// Text objects lie inside marks.
void FlowTextWriter::BeginMark(const char* type, uint32_t number) {
  // A text object left open would begin outside the mark and end inside it, which PDF forbids.
  EndText();
  m_writer.WriteBuffer('/' + std::string(type) + "<</MCID " + std::to_string(number) + ">>BDC\r");
}

void FlowTextWriter::BeginArtifact() {
  EndText();
  m_writer.WriteBuffer("/Artifact BMC\r");
}

void FlowTextWriter::EndMark() {
  EndText();
  m_writer.WriteBuffer("EMC\r");
}

void FlowTextWriter::EndText() {
  if (!m_is_in_text) return;
  m_state.Prepare();
  m_state.EndText();
  m_writer.WriteElement(m_state);
  m_is_in_text = false;
}

void FlowTextWriter::SetState(const Layout::GlyphRun& run) {
  const Look look{run.face.get(), run.color, run.outline_color, run.outline, run.stretch, run.is_bold, run.is_italic};
  // Outside a text object even the same look is set again, since a new object has to be opened and
  // FillRect may have changed the colours.
  if (m_is_in_text && look == m_look) return;
  m_look = look;
  m_font = &m_fonts.Get(run.face);
  // Sizes come in 64ths of a point: 768 is 12 points.
  m_size = run.face->GetSize().size / 64.0;
  m_stretch = run.stretch;
  m_skew = run.is_italic && !IsItalic(*run.face) ? kItalicSkew : 0;

  GState& state = m_state.State();
  state.SetFont(m_font->GetFont(), m_size);
  SetPaint(run);
  m_state.Prepare();
  if (m_is_in_text) return m_writer.WriteGStateChanges(m_state);
  m_state.BeginText();
  m_writer.WriteElement(m_state);
  m_is_in_text = true;
}

void FlowTextWriter::SetPaint(const Layout::GlyphRun& run) {
  const uint32_t line = run.outline_color >> 24 ? run.outline_color : run.color;
  const bool is_hollow = run.outline && !(run.color >> 24);
  // A page starts with black, so colours go unsaid until something has another one. From then on
  // black has to be told, too.
  if (run.color != kBlack || line != kBlack || m_has_colors) SetColors(is_hollow ? line : run.color, line);
  SetOutline(run);
}

void FlowTextWriter::SetColors(uint32_t fill, uint32_t stroke) {
  GState& state = m_state.State();
  state.SetFillColorSpace(ColorSpace::CreateDeviceRGB());
  state.SetFillColor(UnpackColor(fill));
  state.SetStrokeColorSpace(ColorSpace::CreateDeviceRGB());
  state.SetStrokeColor(UnpackColor(stroke));
  const double fill_opacity = (fill >> 24) / 255.0, stroke_opacity = (stroke >> 24) / 255.0;
  if (fill_opacity != state.GetFillOpacity()) state.SetFillOpacity(fill_opacity);
  if (stroke_opacity != state.GetStrokeOpacity()) state.SetStrokeOpacity(stroke_opacity);
  m_has_colors = true;
}

// An outline in the colour of the text makes letters bold whose font can't be.
void FlowTextWriter::SetOutline(const Layout::GlyphRun& run) {
  GState& state = m_state.State();
  // An outline of the run's own wins over bold, as both need the one line width. For bold, a size
  // of 14 points gives a line of 0.4 points.
  const bool is_bold = !run.outline && run.is_bold && NeedsBold(*run.face);
  const uint32_t mode = run.outline ? (run.color >> 24 ? kFillAndStroke : kStroke) : is_bold ? kFillAndStroke : kFill;
  if (mode != state.GetTextRenderMode()) state.SetTextRenderMode(mode);
  if (mode != kFill) state.SetLineWidth(is_bold ? m_size * kBoldWidth : Layout::ToPoints(run.outline));
}

void FlowTextWriter::Write(const Layout::GlyphRun& run, Point place) {
  if (run.glyphs.empty()) return;
  if (run.is_drawing) return Draw(run, place);
  SetState(run);
  m_operators.clear();
  m_place = place;
  m_is_vertical = run.is_vertical;
  m_is_in_array = false;
  const ShapedGlyph& first = run.glyphs.front();
  MoveTo((first.x + run.shift) / kFacePixelsPerPoint, first.y);
  for (size_t i = 0; i < run.glyphs.size();) {
    // Records without bytes belong to the cluster before them: bytes of 3, 0 and 1 make one
    // cluster of two records and one of a single record.
    size_t end = i + 1;
    while (end < run.glyphs.size() && run.glyphs[end].cluster_bytes == 0) ++end;
    WriteCluster(run.glyphs.subspan(i, end - i), run);
    i = end;
  }
  EndArray();
  m_writer.WriteBuffer(m_operators);
}

void FlowTextWriter::Draw(const Layout::GlyphRun& run, Point place) {
  EndText();
  m_size = run.face->GetSize().size / 64.0;
  m_stretch = run.stretch;
  m_skew = run.is_italic && !IsItalic(*run.face) ? kItalicSkew : 0;
  m_place = place;
  SetPaint(run);
  m_state.Prepare();
  for (const ShapedGlyph& glyph : run.glyphs)
    if (glyph.glyph != ShapedGlyph::kNoGlyph) DrawGlyph(glyph, run);
  // All glyphs of the run make one path, so a see-through fill isn't painted twice where they
  // overlap. Whether there is a line follows from the mode that SetPaint has left in the state.
  m_state.PaintPath(run.color >> 24 != 0, m_state.State().GetTextRenderMode() != kFill, true);
  m_writer.WriteElement(m_state);
}

void FlowTextWriter::DrawGlyph(const ShapedGlyph& glyph, const Layout::GlyphRun& run) {
  GlyphOutline outline;
  if (!run.face->GetGlyphPath(glyph.glyph, true, outline)) return;
  // From font units to points: 12 points and 1000 units give 0.012. A face that tells 0 units
  // counts as having 1, which avoids a division by zero.
  const double scale = m_size / std::max(run.face->GetUnitsPerEm(), 1u);
  const Point origin = m_place + Point{(glyph.x + run.shift) / kFacePixelsPerPoint, -glyph.y / kFacePixelsPerPoint};
  std::vector<double>& points = outline.points;
  for (size_t i = 0; i + 1 < points.size(); i += 2) {
    // Outlines come with y running downwards. At a scale of 0.012 and no stretch, the point (500,
    // -700) lies 6 points to the right and 8.4 up, and a slant adds another 2.8 to the right.
    const double up = -points[i + 1] * scale;
    points[i] = origin.x + points[i] * scale * m_stretch + up * m_skew;
    points[i + 1] = origin.y + up;
  }
  const double* at = points.data();
  for (const uint8_t code : outline.codes) {
    if (code == e_moveto) m_state.MoveTo(at[0], at[1]);
    if (code == e_lineto) m_state.LineTo(at[0], at[1]);
    if (code == e_cubicto) m_state.CurveTo(at[0], at[1], at[2], at[3], at[4], at[5]);
    if (code == e_closepath) m_state.ClosePath();
    at += GetPointNumbers(code);
  }
}

// Where the font says something else than the text, the cluster as a whole says what it stands for.
void FlowTextWriter::WriteCluster(std::span<const ShapedGlyph> cluster, const Layout::GlyphRun& run) {
  if (cluster.size() == 1 && cluster[0].glyph != ShapedGlyph::kNoGlyph) {
    const uint32_t character = GetCharacter(cluster[0], run.right_to_left);
    // Also for text from left to right: the font says what a bracket looks like.
    if (character != cluster[0].character) m_font->Use(cluster[0].glyph, cluster[0].character);
    if (m_font->Use(cluster[0].glyph, character)) return WriteGlyph(cluster[0], run.shift);
  }

  bool speaks = true;
  for (size_t i = 0, count; i < cluster.size(); i += count) {
    // The result is joined without a shortcut, so each glyph is told to the font even after an
    // earlier one has failed.
    count = CountRecords(cluster.subspan(i));
    if (cluster[i].glyph != ShapedGlyph::kNoGlyph)
      speaks &= m_font->Use(cluster[i].glyph, CollectText(cluster.subspan(i, count), run.right_to_left));
  }
  if (!speaks) {
    // A mark can't begin inside an array of strings. FEFF announces UTF-16 with the high byte
    // first.
    EndArray();
    m_operators += "/Span<</ActualText<FEFF";
    AppendHex(m_operators, CollectText(cluster, run.right_to_left));
    m_operators += ">>>BDC\r";
  }
  for (const ShapedGlyph& glyph : cluster)
    if (glyph.glyph != ShapedGlyph::kNoGlyph) WriteGlyph(glyph, run.shift);
  if (speaks) return;
  EndArray();
  m_operators += "EMC\r";
}

void FlowTextWriter::WriteGlyph(const ShapedGlyph& glyph, int32_t shift) {
  const auto form = m_is_vertical ? Uni::GetVerticalForm(glyph.character) : Uni::VerticalForm::lies;
  if (form != Uni::VerticalForm::lies) return WriteUpright(glyph, shift, form == Uni::VerticalForm::changes_corner);
  const double along = (glyph.x + shift) / kFacePixelsPerPoint;
  // Numbers in an array only move along the line, so another height needs a new matrix.
  if (glyph.y != m_rise) {
    EndArray();
    MoveTo(along, glyph.y);
  }
  // PDF subtracts these numbers, so a positive one goes back. At size 10 without stretch, a pen at
  // 500 and a glyph at 4.8 points give 500 - 480 = 20, or 0.2 points, which is more than kFreedom
  // and gets written. The stretch is divided out because the matrix applies it to these steps,
  // too.
  const double ahead = m_pen - along * 1000 / (m_size * m_stretch);
  if (!m_is_in_array) m_operators += '[';
  if (std::abs(ahead) * m_size > kFreedom * 1000) {
    const double step = std::round(ahead);
    if (m_is_in_array) m_operators += ')';
    AppendNumber(m_operators, step);
    m_operators += '(';
    // The pen moves by the rounded step, so what rounding leaves over is seen by the next glyph
    // and can't add up.
    m_pen -= step;
  } else if (!m_is_in_array) {
    m_operators += '(';
  }
  m_is_in_array = true;
  WriteCode(glyph);
  // The width in the font counts here, not the glyph's own advance, as that is how far a reader
  // moves.
  m_pen += m_font->GetWidth(glyph.glyph);
}

void FlowTextWriter::WriteCode(const ShapedGlyph& glyph) {
  AppendByte(m_operators, glyph.glyph >> 8 & 0xFF);
  AppendByte(m_operators, glyph.glyph & 0xFF);
}

// The line runs downwards: a letter that is turned back by a quarter, about the middle of its square, stands upright.
void FlowTextWriter::WriteUpright(const ShapedGlyph& glyph, int32_t shift, bool changes_corner) {
  constexpr double kMiddle = 0.38, kToOtherCorner = 0.55;  // font sizes; the first one is above the baseline
  EndArray();
  const double half = glyph.advance / kFacePixelsPerPoint / 2, middle = kMiddle * m_size;
  const double move = changes_corner ? kToOtherCorner * m_size : 0;
  // The origin is chosen so that the turn leaves the middle of the square in place. At size 10, a
  // glyph at 0 with an advance of 10 points has a half of 5 and a middle of 3.8, which gives 8.8
  // and -1.2; with the other corner it is 3.3 and 4.3.
  const Point place = m_place + Point{(glyph.x + shift) / kFacePixelsPerPoint + half + middle - move,
                                      middle - half + move - glyph.y / kFacePixelsPerPoint};
  m_operators += "0 ";
  AppendNumber(m_operators, m_stretch);
  m_operators += " -1 0 ";
  AppendNumber(m_operators, place.x);
  m_operators += ' ';
  AppendNumber(m_operators, place.y);
  m_operators += " Tm(";
  WriteCode(glyph);
  m_operators += ")Tj\r";
  // The matrix is now that of the turned letter, so a glyph that lies needs its own again.
  m_rise = kNoRise;
}

// The array must be closed before this, as a matrix can't stand inside one.
void FlowTextWriter::MoveTo(double along, int32_t rise) {
  AppendNumber(m_operators, m_stretch);
  m_operators += " 0 ";
  AppendNumber(m_operators, m_skew);
  m_operators += " 1 ";
  AppendNumber(m_operators, m_place.x + along);
  m_operators += ' ';
  AppendNumber(m_operators, m_place.y - rise / kFacePixelsPerPoint);
  m_operators += " Tm\r";
  m_rise = rise;
  // The pen is now where the matrix has put it, so a glyph at this very place needs no number.
  m_pen = along * 1000 / (m_size * m_stretch);
}

void FlowTextWriter::EndArray() {
  if (m_is_in_array) m_operators += ")]TJ\r";
  m_is_in_array = false;
}

}  // namespace qox::PDF
