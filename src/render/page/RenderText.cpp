// Text: each glyph is a path, or, in Type 3 fonts, content of its own.
#include "render/page/RenderPage.h"
#include "render/paint/GlyphPathCache.h"
#include "render/paint/GlyphPathElement.h"

namespace qox::PDF {
namespace {

struct TextMode {
  uint32_t use;  // of GlyphPathElement
  bool clips;
};
constexpr uint32_t kInvisible = 3;
// The low two bits choose fill, stroke, both or neither, and modes above 3 clip as well: 6 is fill
// and stroke with clip, 7 is clip alone.
constexpr TextMode ModeOf(uint32_t mode) {
  constexpr uint32_t kUse[] = {GlyphPathElement::fill, GlyphPathElement::stroke,
                               GlyphPathElement::fill | GlyphPathElement::stroke, 0};
  return {kUse[mode & 3], mode > kInvisible};
}

// From the units of the font to the space of the text
Matrix2D GlyphMatrix(const GState& state, uint32_t units) {
  // At size 12, with 1000 units and a scale of 100, each unit is 0.012, so 500 units become 6. The
  // y axis is turned round.
  const double size = state.GetFontSize(), unit = 1. / units;
  return {size * state.GetHorizontalScale() / 100 * unit, 0, 0, -size * unit};
}

void AddPath(const GlyphOutline& glyph, const Matrix2D& matrix, GlyphOutline& path) {
  path.codes.insert(path.codes.end(), glyph.codes.begin(), glyph.codes.end());
  // Starts at the end of the old points, so that glyphs added before aren't transformed again.
  size_t i = path.points.size();
  path.points.insert(path.points.end(), glyph.points.begin(), glyph.points.end());
  for (; i + 1 < path.points.size(); i += 2) matrix.Mult(&path.points[i], &path.points[i + 1]);
}

}  // namespace

void RenderPage::RenderText(bool culls) {
  const PixFmt::StateGuard guard(m_pixels);
  GlyphOutline clip;
  bool clips = false;
  for (bool has_more = true; has_more && !IsCancelled();) {
    Guarded([&] {
      Element* const element = m_reader->Next();
      has_more = element;
      if (!element) return;
      const Element::Type type = element->GetType();
      if (type == Element::e_text_end) {
        has_more = false;
        // The glyphs of the whole text clip together at its end. Clipping after each run would cut
        // one run by another and leave next to nothing.
        if (clips) ClipText(*element, clip);
      } else if (type == Element::e_text) {
        if (!element->IsOCVisible() || element->GetCharIterator() == element->GetCharIteratorEnd()) return;
        const GState& state = element->GetGState();
        // Glyphs that are content have no outline: they are drawn in every mode, and never clip.
        if (ModeOf(state.GetTextRenderMode()).clips && state.GetFont().GetType() != Font::e_Type3) clips = true;
        RenderTextRun(*element, culls, clip);
      } else if (type != Element::e_text_new_line && type != Element::e_text_begin) {  // texts don't nest
        RenderElement(*element, true);
      }
    });
  }
}

// A run that is painted goes one of three ways: Type 3 glyphs are drawn as content, fills with a
// plain colour go to FillTextRun, and the rest become paths for RenderPath. With an outline font,
// a hidden run in a clipping mode still adds to `clip`.
void RenderPage::RenderTextRun(Element& text, bool culls, GlyphOutline& clip) {
  const GState& state = text.GetGState();
  if (state.GetTextRenderMode() == kInvisible) return;
  const bool is_hidden = !SetTransparency(text);
  const Font font = state.GetFont();
  if (font.GetType() == Font::e_Type3) {
    if (!is_hidden) RenderType3Run(text);
    return;
  }

  const TextMode mode = ModeOf(state.GetTextRenderMode());
  const uint32_t use = is_hidden ? 0 : mode.use;
  if (!use && !mode.clips) return;
  const std::shared_ptr<GlyphPathCache> glyphs = m_glyphs->Select(font);
  const Matrix2D glyph_matrix = GlyphMatrix(state, font.GetUnitsPerEm());
  const auto place = [&](const CharIterator& c) {
    return text.GetTextMatrix() * Matrix2D(1, 0, 0, 1, c->x, c->y) * glyph_matrix;
  };
  // The points end up in the space before the CTM, which RenderPath applies when ClipText calls
  // it.
  for (CharIterator c = text.GetCharIterator(); mode.clips && c != text.GetCharIteratorEnd(); c.Next())
    AddPath(glyphs->Get(c->char_code).outline, place(c), clip);
  if (!use) return;
  if (use == GlyphPathElement::fill && !IsPattern(state.GetFillColorSpace()))
    return FillTextRun(text, culls, *glyphs, glyph_matrix);

  const Matrix2D to_device = m_device * text.GetCTM();
  GlyphPathElement path(text, use);
  GlyphOutline outline;
  for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
    const GlyphPath& glyph = glyphs->Get(c->char_code);
    if (glyph.outline.codes.empty()) continue;
    const Matrix2D to_text = place(c);
    // A stroke reaches beyond the glyph's box, so a stroked glyph isn't skipped on account of it.
    if (culls && !(use & GlyphPathElement::stroke) && !IsVisible(glyph, to_device * to_text)) continue;
    outline.Clear();
    AddPath(glyph.outline, to_text, outline);
    path.SetPath(outline.codes, outline.points);
    RenderPath(path, false, true);
  }
}

bool RenderPage::IsVisible(const GlyphPath& glyph, const Matrix2D& to_device) const {
  Rect visible;
  return visible.IntersectRect(BoxOf(ToQuad(glyph.box, to_device)), m_clips.Box());
}

// Most text is filled with one colour, and its glyphs were drawn before.
void RenderPage::FillTextRun(Element& text, bool culls, GlyphPathCache& glyphs, const Matrix2D& glyph_matrix) {
  const SpanColor color = UseColor(text.GetGState(), true);
  const ShapeClip clip = Clip();
  const Matrix2D &text_matrix = text.GetTextMatrix(), to_device = m_device * text.GetCTM();
  // The glyphs of a run share this matrix but for its translation, which the loop sets for each.
  // That is why one Size serves the whole run.
  Matrix2D glyph_to_device = to_device * (text_matrix * glyph_matrix);
  // PaintStamp compares a stamp with the clip's box alone, so a mask in the clip rules stamps out.
  GlyphPathCache::Size* const size =
      !clip.mask && clip.is_anti_aliased && m_options.caching ? &glyphs.Select(glyph_to_device) : nullptr;
  for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
    double x = c->x, y = c->y;
    text_matrix.Mult(&x, &y);
    to_device.Mult(&x, &y);
    if (size && PaintStamp(*size, c->char_code, x, y, color)) continue;
    const GlyphPath& glyph = glyphs.Get(c->char_code);
    glyph_to_device.m_h = x;
    glyph_to_device.m_v = y;
    if (glyph.outline.codes.empty() || (culls && !IsVisible(glyph, glyph_to_device))) continue;
    ScanlineRasterizer& shape = NewShape();
    shape.SetRule(ScanlineRasterizer::FillRule::non_zero);
    AddLines({glyph.outline.codes, glyph.outline.points}, glyph_to_device, shape);
    FillShape(m_pixels, shape, color, clip);
  }
  m_pixels.ResetColor();
}

// False for a glyph that has none, and where the clip cuts it.
bool RenderPage::PaintStamp(GlyphPathCache::Size& size, uint32_t code, double x, double y, const SpanColor& color) {
  // Positions are rounded to quarters of a pixel: x = 10.3 gives 41.2, rounded to 41, which is
  // pixel 10 and one quarter. The shift rounds down below 0 too, so -1 belongs to pixel -1.
  const int32_t quarters_x = RoundEven(x * 4), quarters_y = RoundEven(y * 4);
  const CoverStamp* const stamp = size.Get(code, quarters_x, quarters_y, m_shape);
  if (!stamp) return false;
  const PixelBox& box = stamp->Bounds();
  // A blank glyph such as a space counts as painted, which spares the caller the outline.
  if (box.IsEmpty()) return true;
  const Rect& clip = m_clips.Box();
  const int32_t left = quarters_x >> 2, top = quarters_y >> 2;
  const PixelBox& visible = m_pixels.State().clip;
  // The sums are made in 64 bits, as a far-off position plus the stamp's bounds may not fit 32.
  if (int64_t{box.y2} + top < visible.y1 || int64_t{box.y1} + top > visible.y2) return true;
  // The stamp's bounds include x2 but the clip's don't: with a clip up to 100, a stamp may end at
  // pixel 99, while 100 sends the glyph back to be drawn from its outline.
  if (int64_t{box.x1} + left < clip.x1 || int64_t{box.y1} + top < clip.y1 || int64_t{box.x2} + left >= clip.x2 ||
      int64_t{box.y2} + top >= clip.y2) {
    return false;
  }
  m_pixels.BlendStamp(*stamp, left, top, color.data());
  return true;
}

void RenderPage::RenderType3Run(Element& text) {
  for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd() && !IsCancelled(); c.Next()) {
    // Each glyph starts from the state of the text. Being declared first, this scope ends after
    // the glyph's content is closed.
    const StateScope state(*this);
    const IPDFElementReader::Scope glyph = m_reader->ScopedType3FontBegin(*c);
    RenderElements();
  }
}

// Without any outline nothing is left.
void RenderPage::ClipText(const Element& text, const GlyphOutline& clip) {
  // ClipPath leaves the clip alone for a path without codes; a lone closepath gets past that test
  // and encloses nothing.
  static constexpr uint8_t kNothing[] = {e_closepath};
  GlyphPathElement path(text, GlyphPathElement::clip);
  clip.codes.empty() ? path.SetPath(kNothing, {}) : path.SetPath(clip.codes, clip.points);
  RenderPath(path, false, true);
}

}  // namespace qox::PDF
