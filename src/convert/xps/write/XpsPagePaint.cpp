// How the elements of a page are painted: brushes, masks, pictures, glyphs.
#include <algorithm>
#include <cmath>

#include "convert/pages/ElementPicture.h"
#include "convert/pages/ShownPage.h"
#include "convert/paint/ContentKey.h"
#include "convert/paint/PagePaint.h"
#include "convert/paint/TileCell.h"
#include "convert/xps/write/XpsGradients.h"
#include "convert/xps/write/XpsMarkup.h"
#include "convert/xps/write/XpsPage.h"
#include "pdf/colour/Shading.h"
#include "pdf/image/Raster.h"

namespace qox::XPS {

using PDF::Element;
using PDF::GState;
using PDF::PatternColor;

namespace {

constexpr uint32_t kInvisible = 3;
constexpr const char* kAbsolute = " ViewboxUnits=\"Absolute\" ViewportUnits=\"Absolute\"";

std::string GetImageBrush(const PDF::PagePictures::Picture& picture, const Rect& area) {
  std::string brush = "<ImageBrush";
  AppendAttribute(brush, "ImageSource", picture.part);
  AppendRect(brush, "Viewbox", {0, 0, picture.width, picture.height});
  AppendRect(brush, "Viewport", area);
  return brush + kAbsolute + "/>";
}

}  // namespace

// Brushes

std::string XpsPage::GetBrush(const GState& state, const Tint& tint) {
  // An empty result means that no brush can stand for the pattern; AddPath passes this on as
  // false. The pattern's matrix leads over its base space to the page, and `tint.to_element` from
  // there to the space in which the path is written.
  const PatternColor& pattern = tint.fill ? state.GetFillPattern() : state.GetStrokePattern();
  if (!pattern.IsValid()) return {};
  const Matrix2D base = m_walk->GetReader().GetPatternBaseMatrix(state, tint.fill);
  const Matrix2D to_page = m_out.to_page * base * pattern.GetMatrix();
  if (pattern.GetType() != PatternColor::e_shading) return GetTileBrush(state, tint, to_page);
  if (m_out.levels.back().is_translucent) return {};  // some viewers show gradients in such a canvas as opaque
  return GetGradientBrush(pattern.GetShading(), tint.to_element * to_page, tint.opacity);
}

// Tiles that cover their neighbours have these within them, too.
std::string XpsPage::GetTileBrush(const GState& state, const Tint& tint, const Matrix2D& to_page) {
  constexpr double kMostCopies = 50;
  constexpr size_t kMostMarkup = 20'000'000;  // of a page, as each use has all of it
  const std::optional<PDF::TileCell> cell = PDF::GetTileCell(state, tint.fill, to_page);
  if (!cell || cell->columns * cell->rows > kMostCopies) return {};
  const auto [entry, is_new] = m_captured.try_emplace(cell->key);
  // The new entry is empty until the tiles are ready. It stays so when nothing was captured, and
  // later uses then return early without another attempt.
  if (is_new) {
    const std::string content = Capture(cell->to_page.Inverse() * m_out.to_page, cell->box,
                                        [&] { m_walk->ReadPattern(state, tint.fill, *this); });
    std::string tiles;
    // Copies move by whole steps towards lower coordinates, to show what reaches in from
    // neighbours. With a step of 6.667 and a box of 13.333, the second column lies at -6.667 and
    // has its right half within the tile.
    for (double row = 0; row < cell->rows; ++row) {
      for (double column = 0; column < cell->columns; ++column) {
        tiles += "<Canvas";
        AppendMatrix(
            tiles, "RenderTransform",
            Matrix2D(1, 0, 0, 1, -column * (cell->step.x2 - cell->step.x1), -row * (cell->step.y2 - cell->step.y1)));
        AppendAttribute(tiles, "Clip", GetGeometry(cell->box));
        tiles += ">" + content + "</Canvas>";
      }
    }
    if (!content.empty()) entry->second = std::move(tiles);
  }
  // Counts uses rather than patterns, as each brush repeats the markup: tiles of 1,000,000 bytes
  // alone pass the limit at their 21st use. A refused use counts, too.
  m_brush_size += entry->second.size();
  if (entry->second.empty() || m_brush_size > kMostMarkup) return {};
  constexpr int kDecimals = 6;  // as each tile lies behind the last one
  std::string brush = "<VisualBrush TileMode=\"Tile\"";
  AppendRect(brush, "Viewbox", cell->step, kDecimals);
  AppendRect(brush, "Viewport", cell->step, kDecimals);
  AppendMatrix(brush, "Transform", tint.to_element * cell->to_page);
  if (tint.opacity < 1) AppendAttribute(brush, "Opacity", std::max(0., tint.opacity));
  return brush + kAbsolute + "><VisualBrush.Visual><Canvas>" + entry->second +
         "</Canvas></VisualBrush.Visual></VisualBrush>";
}

// All of a mask is drawn at once, for the next elements that have it.
std::string XpsPage::GetMaskBrush(const GState& state) {
  constexpr double kUnits = 96;
  // The key has no clip in it, which is why the mask is drawn with the outermost one: later
  // elements may have other clips. An entry that stayed empty is returned as well, so a mask
  // without a picture isn't drawn twice.
  const PDF::ContentKey key = PDF::ContentKey("mask")
                                  .Add(state.GetSoftMask()->GetSDFObj())
                                  .Add(m_out.to_page)
                                  .Add(state.GetSoftMaskTransform());
  const auto [entry, is_new] = m_captured.try_emplace(key.Get());
  if (!is_new) return entry->second;
  const PDF::ElementPicture drawn = PDF::DrawMask(*m_walk, m_shared.renderer, m_out.to_page, m_out.levels.front().clip,
                                                  m_shared.options.resolution / kUnits);
  if (drawn.png.empty()) return {};
  const PDF::PagePictures::Picture& picture = m_shared.pictures.Use(drawn.png, drawn.width, drawn.height);
  m_parts.insert(picture.part);
  return entry->second = GetImageBrush(picture, drawn.area);
}

// The state must have a soft mask. False leaves the level as it was. After true it counts as
// translucent, which makes GetBrush and AddShading refuse gradients in it.
bool XpsPage::BeginMask(const GState& state) {
  const std::string brush = GetMaskBrush(state);
  if (brush.empty()) return false;
  Level& level = m_out.levels.back();
  level.waiting.push_back({{}, "<Canvas.OpacityMask>" + brush + "</Canvas.OpacityMask>", {}});
  level.is_translucent = true;
  return true;
}

// Paths and shadings

bool XpsPage::AddPath(PathView path, const Element& element, bool fills, bool strokes) {
  // All attributes and brushes are put together before the page's markup is touched, so false,
  // which comes from a pattern without a brush, leaves no half of a path behind. Having nothing to
  // paint counts as success.
  const GState& state = element.GetGState();
  fills = fills && !PDF::IsNone(state.GetFillColorSpace());
  strokes = strokes && !PDF::IsNone(state.GetStrokeColorSpace());
  if ((!fills && !strokes) || path.codes.empty()) return true;
  const Matrix2D to_page = m_out.to_page * element.GetCTM();
  // A pen that isn't round on the page is written in the path's own space.
  const std::optional<double> scale = PDF::GetEvenScale(to_page);
  // The pen below relies on this: with a stroke, being on the page implies that `scale` has a
  // value.
  const bool is_on_page = !strokes || scale;
  const double largest = std::max(std::hypot(to_page.m_a, to_page.m_b), std::hypot(to_page.m_c, to_page.m_d));
  if (!(largest > 0)) return true;

  double fill_opacity = state.GetFillOpacity(), stroke_opacity = state.GetStrokeOpacity(), opacity = 1;
  if (fills && strokes && fill_opacity < 1 && stroke_opacity < 1) {  // the line covers the area below it
    // Both become one group with the higher opacity and keep their share within it: a fill of 0.4
    // and a line of 0.8 become 0.5 and 1, at 0.8 for the whole. When both are 0, nothing may be
    // divided.
    opacity = std::max(fill_opacity, stroke_opacity);
    if (opacity > 0) fill_opacity /= opacity, stroke_opacity /= opacity;
  }
  std::string attributes, brushes;
  // A colour fits into an attribute, while a brush has to be a child element. The path's transform
  // applies to its brushes, too, so a path in its own space hands over the inverse.
  const auto paint = [&](const char* name, bool fill, double paint_opacity) {
    if (!PDF::IsPattern(fill ? state.GetFillColorSpace() : state.GetStrokeColorSpace())) {
      AppendAttribute(attributes, name, GetColor(state, fill, paint_opacity));
      return true;
    }
    const std::string brush = GetBrush(state, {fill, paint_opacity, is_on_page ? Matrix2D() : to_page.Inverse()});
    const std::string property = std::string("Path.") + name;
    brushes += "<" + property + ">" + brush + "</" + property + ">";
    return !brush.empty();
  };
  if (fills && !paint("Fill", true, fill_opacity)) return false;
  if (strokes) {
    if (!paint("Stroke", false, stroke_opacity)) return false;
    const XpsOptions& options = m_shared.options;
    // Three quarters of a pixel in units of 1/96 inch, such as 0.24 at a resolution of 300. The
    // transform enlarges a pen in the path's own space, hence the division by `largest`.
    const double thinnest = 0.75 * 96 / options.resolution;
    AppendPen(attributes, state,
              {.unit = is_on_page ? *scale : 1,
               .thinnest = is_on_page ? thinnest : thinnest / largest,
               .thickens = options.thickens_lines});
  }
  if (opacity < 1) AppendAttribute(attributes, "Opacity", opacity);
  if (!is_on_page) AppendMatrix(attributes, "RenderTransform", to_page);
  // The transform enlarges rounding errors as well. At a scale of 100, 5 decimals are as exact on
  // the page as 3 are without it.
  const int decimals = is_on_page ? 3 : std::clamp(3 + static_cast<int>(std::ceil(std::log10(largest))), 3, 9);
  AppendAttribute(attributes, "Data",
                  GetGeometry(path, is_on_page ? to_page : Matrix2D(), element.IsWindingFill(), decimals));
  // Letters that still wait in a run come earlier in the content. Written after the path, they
  // would cover it.
  FinishText();
  OpenCanvases();
  m_out.markup += "<Path" + attributes + (brushes.empty() ? "/>\n" : ">" + brushes + "</Path>\n");
  return true;
}

// A shading has no outline of its own, so the path takes the shape of the level's clip.
bool XpsPage::AddShading(const Element& element) {
  const Level& level = m_out.levels.back();
  if (level.is_translucent) return false;
  const std::string brush =
      GetGradientBrush(element.GetShading(), m_out.to_page * element.GetCTM(), element.GetGState().GetFillOpacity());
  if (brush.empty()) return false;
  FinishText();
  OpenCanvases();
  m_out.markup += "<Path";
  AppendAttribute(m_out.markup, "Data", GetGeometry(level.clip));
  m_out.markup += "><Path.Fill>" + brush + "</Path.Fill></Path>\n";
  return true;
}

// Pictures

void XpsPage::AddDrawn(double resolution) {
  constexpr double kUnits = 96;
  const PDF::ElementPicture drawn =
      PDF::DrawElement(*m_walk, m_shared.renderer, m_out.to_page, m_out.levels.back().clip, resolution / kUnits);
  if (drawn.png.empty()) return;
  AddPicture(m_shared.pictures.Use(drawn.png, drawn.width, drawn.height), drawn.area);
}

void XpsPage::AddPicture(const PDF::PagePictures::Picture& picture, const Rect& area) {
  FinishText();
  OpenCanvases();
  m_parts.insert(picture.part);
  m_out.markup += "<Path";
  AppendAttribute(m_out.markup, "Data", GetGeometry(area));
  m_out.markup += "><Path.Fill>" + GetImageBrush(picture, area) + "</Path.Fill></Path>\n";
}

// Small files may have masks of many million pixels, and merging these with an image takes long.
bool XpsPage::AddImage(const Element& image) {
  // False leaves the image to the caller, with nothing written yet. True also covers an image that
  // has no picture and adds nothing to the page.
  constexpr double kBestResolution = 600, kUnits = 96;
  const GState& state = image.GetGState();
  if (image.IsImageMask() && PDF::IsPattern(state.GetFillColorSpace())) return false;
  const Matrix2D to_page = m_out.to_page * image.GetCTM();
  double width = image.GetImageWidth(), height = image.GetImageHeight();
  if (PDF::GetMaskedImageSize(image, width, height)) {
    // Compares the pixels with what 600 per inch can show. On 96 x 96 units these are 9216 x
    // 39.0625 = 360,000, so an image of 1000 x 1000 is drawn at that resolution instead.
    const double area = std::hypot(to_page.m_a, to_page.m_b) * std::hypot(to_page.m_c, to_page.m_d);
    if (width * height > area * std::pow(kBestResolution / kUnits, 2)) {
      if (state.GetSoftMask()) return false;
      return AddDrawn(kBestResolution), true;
    }
  }
  const double size = (std::hypot(to_page.m_a, to_page.m_b) + std::hypot(to_page.m_c, to_page.m_d)) / 2;
  const PDF::PagePictures::Picture& picture =
      m_shared.pictures.Use(image, PDF::FindOriginal(m_copies, image.GetXObject()), size / kUnitsPerPoint);
  if (picture.part.empty()) return true;
  FinishText();
  OpenCanvases();
  m_parts.insert(picture.part);
  m_out.markup += "<Path Data=\"M0,0L1,0L1,1L0,1Z\"";
  // Path and viewport are the unit square, and the matrix alone gives size, place and turn. PDF
  // has the first row of an image at y = 1 and a brush has it at 0, so the inner matrix turns y
  // into 1 - y.
  AppendMatrix(m_out.markup, "RenderTransform", to_page * Matrix2D(1, 0, 0, -1, 0, 1));
  m_out.markup += "><Path.Fill><ImageBrush";
  if (state.GetFillOpacity() < 1) AppendAttribute(m_out.markup, "Opacity", std::max(0., state.GetFillOpacity()));
  AppendAttribute(m_out.markup, "ImageSource", picture.part);
  AppendRect(m_out.markup, "Viewbox", {0, 0, picture.width, picture.height});
  m_out.markup += " Viewport=\"0,0,1,1\"" + std::string(kAbsolute) + "/></Path.Fill></Path>\n";
  return true;
}

// Text

void XpsPage::AddGlyphs(const Element& text, int32_t place, const std::string& fill) {
  const GState& state = text.GetGState();
  if (!state.GetFont()) return;
  XpsFont& font = m_shared.fonts.Use(text, PDF::FindOriginal(m_copies, state.GetFontObj()));
  OpenCanvases();
  if (!m_out.text.Add(text, font, fill, m_out.to_page, m_out.markup)) return;
  m_parts.insert(font.part);
  if (m_depth > 0) return;
  const unsigned char* const begin = text.GetTextData().Bytes();
  // The count also rises for text without a place, which is below 0, or the numbers of later
  // glyphs would shift. A text at 120 has the character that starts 2 bytes into it at 122.
  for (PDF::CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next(), ++m_glyph_count)
    if (place >= 0) m_glyph_places.push_back({place + static_cast<int32_t>(c->char_data - begin), m_glyph_count});
}

// What is painted with a pattern, which has its place on the page, becomes outlines. The text stays above them.
bool XpsPage::AddText(const Element& text, int32_t place) {
  // Order matters: coloured glyphs come first and their lines above them, or else outlines first
  // and transparent glyphs above. False means that nothing was written: only a pattern makes
  // AddPath fail, and patterned text is outlined, so its glyphs haven't gone out by then.
  const GState& state = text.GetGState();
  if (!state.GetFont()) return true;
  const bool fills = text.IsFilled() && !PDF::IsNone(state.GetFillColorSpace()), strokes = text.IsStroked();
  const bool is_patterned =
      (fills && PDF::IsPattern(state.GetFillColorSpace())) || (strokes && PDF::IsPattern(state.GetStrokeColorSpace()));
  if (state.GetFont().GetType() == PDF::Font::e_Type3) {  // its glyphs are content
    if (is_patterned) return false;
    const bool is_shown = state.GetTextRenderMode() != kInvisible;
    for (PDF::CharIterator c = text.GetCharIterator(); is_shown && c != text.GetCharIteratorEnd(); c.Next())
      m_walk->ReadGlyph(*c, *this);
    AddGlyphs(text, place, kNoColor);
    return true;
  }
  const bool is_turned = fills && m_shared.options.outlines_turned_text &&
                         !PDF::KeepsUpright(m_out.to_page * text.GetCTM() * text.GetTextMatrix());
  const bool is_outlined = is_patterned || is_turned;
  if (!is_outlined) AddGlyphs(text, place, fills ? GetColor(state, true, state.GetFillOpacity()) : kNoColor);
  if (is_outlined || strokes) {
    const GlyphOutline outlines = PDF::GetTextOutline(text);
    // Glyphs that were written in colour mustn't be filled again, so their path has the line
    // alone.
    if (!AddPath({outlines.codes, outlines.points}, text, fills && is_outlined, strokes)) return false;
  }
  if (is_outlined && !is_turned) AddGlyphs(text, place, kNoColor);
  return true;
}

}  // namespace qox::XPS
