// How the elements of a page are painted: colours, patterns, masks, pictures, glyphs.
#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "convert/pages/ElementPicture.h"
#include "convert/pages/ShownPage.h"
#include "convert/paint/ContentKey.h"
#include "convert/paint/PagePaint.h"
#include "convert/paint/PathMarkup.h"
#include "convert/paint/TileCell.h"
#include "convert/svg/SvgMarkup.h"
#include "convert/svg/pages/SvgPage.h"
#include "convert/svg/paint/SvgGradients.h"
#include "pdf/colour/Shading.h"
#include "pdf/image/Raster.h"
#include "sdf/objects/Lookup.h"

namespace qox::SVG {

using PDF::AppendAttribute;
using PDF::AppendNumber;
using PDF::ContentKey;
using PDF::Element;
using PDF::GState;
using PDF::PatternColor;

namespace {

void AppendDeclaration(std::string& out, const char* name, double value) {
  out.append(name).append(":");
  AppendNumber(out, value, 5);
  out += ';';
}

// Opacity of 1 is the default in SVG, so nothing is written for it; negative values become 0.
void AppendOpacity(std::string& out, const char* name, double opacity) {
  if (opacity < 1) AppendDeclaration(out, name, std::max(0., opacity));
}

// The state's lengths are so many pixels.
std::string GetPen(const GState& state, double unit) {
  constexpr const char* kCaps[] = {"", "stroke-linecap:round;", "stroke-linecap:square;"};
  constexpr const char* kJoins[] = {"", "stroke-linejoin:round;", "stroke-linejoin:bevel;"};
  std::string pen;
  const double width = std::abs(state.GetLineWidth());
  if (width > 0) {
    AppendDeclaration(pen, "stroke-width", width * unit);
  } else {
    // A width of 0 means the thinnest line there is, not no line. It becomes one pixel that keeps
    // its width even when the path has a transform.
    pen = "stroke-width:1;vector-effect:non-scaling-stroke;";
  }
  // Values above 2 have no entry in the tables and leave the default of SVG, as 0 does.
  if (state.GetLineCap() <= 2) pen += kCaps[state.GetLineCap()];
  if (state.GetLineJoin() <= 2) pen += kJoins[state.GetLineJoin()];
  AppendDeclaration(pen, "stroke-miterlimit", std::max(1., state.GetMiterLimit()));
  const std::span<const double> dashes = state.GetDashes();
  // Without a dash longer than 0 the line stays solid. Past this check the loop runs at least
  // once, so the last character is a comma that can be replaced: dashes 3 and 2 at a unit of 2
  // give "6,4," and then "6,4;".
  if (std::ranges::none_of(dashes, [](double d) { return d > 0; })) return pen;
  pen += "stroke-dasharray:";
  for (const double dash : dashes) {
    AppendNumber(pen, std::max(dash, 0.) * unit, 5);
    pen += ',';
  }
  pen.back() = ';';
  if (state.GetPhase() != 0) AppendDeclaration(pen, "stroke-dashoffset", state.GetPhase() * unit);
  return pen;
}

bool IsReference(const std::string& paint) { return paint.starts_with("url"); }

}  // namespace

// Empty for a transfer function other than Identity. The key holds the matrices too, as the
// content is written in page pixels: the same mask at another place is another definition.
std::string SvgPage::DefineMask(const GState& state) {
  const PDF::SoftMask& mask = *state.GetSoftMask();
  const SDF::Obj* const transfer = mask.GetTransferFunct();
  if (transfer && !transfer->IsName("Identity")) return {};
  const ContentKey key = ContentKey("mask").Add(mask.GetSDFObj()).Add(m_out.to_page).Add(state.GetSoftMaskTransform());
  // The reference stays valid while Capture adds entries of its own, since a std::map doesn't move
  // its nodes. The assignment in the last line fills this entry.
  std::string& id = m_captured[key.Get()];
  if (!id.empty()) return id;
  // The box of the outermost level, not of the current clip, because elements under other clips
  // may use the same id later.
  const Rect box = m_out.levels.front().box;
  std::string rest = " maskUnits=\"userSpaceOnUse\"" + GetBoxAttributes(box);
  if (mask.IsAlpha()) rest += " style=\"mask-type:alpha\"";
  rest += ">\n";
  PDF::ColorPt backdrop, rgb;
  // A luminance mask hides what its content leaves empty. The backdrop lies below the content, so
  // that such places count with its brightness instead.
  if (!mask.IsAlpha() && mask.GetColorSpace() && mask.GetBackdropColor(backdrop)) {
    mask.GetColorSpace().Convert2RGB(backdrop, rgb);
    rest += "<rect" + GetBoxAttributes(box) + " fill=\"" + PDF::GetColor(rgb) + "\"/>\n";
  }
  rest += Capture(m_out.to_page, box, [&] { m_walk->ReadMask(*this); });
  return id = m_definitions.Define("msk", "mask", rest + "</mask>");
}

// Empty when there is no cell or it has more than one column or row; AddPath then returns false.
std::string SvgPage::DefineTiles(const GState& state, bool fill) {
  const PatternColor& pattern = fill ? state.GetFillPattern() : state.GetStrokePattern();
  const Matrix2D to_page = m_out.to_page * m_walk->GetReader().GetPatternBaseMatrix(state, fill) * pattern.GetMatrix();
  const std::optional<PDF::TileCell> cell = PDF::GetTileCell(state, fill, to_page);
  if (!cell || cell->columns * cell->rows > 1) return {};
  std::string& id = m_captured[cell->key];
  if (!id.empty()) return id;
  // The content is taken to the page and from there back into the space of the cell. The
  // patternTransform below leads to the page again, so both must use the same matrix.
  const std::string markup =
      Capture(cell->to_page.Inverse() * m_out.to_page, cell->box, [&] { m_walk->ReadPattern(state, fill, *this); });
  std::string rest = " patternUnits=\"userSpaceOnUse\"" + GetBoxAttributes(cell->step);
  AppendTransform(rest, "patternTransform", cell->to_page);
  return id = m_definitions.Define("pat", "pattern", rest + ">\n" + markup + "</pattern>");
}

// Gives "none", a colour or a reference "url(#id)". Empty means that SVG can't express the paint,
// which callers must tell from "none", where nothing is to be painted.
std::string SvgPage::GetPaint(const GState& state, bool fill) {
  const PDF::ColorSpace& space = fill ? state.GetFillColorSpace() : state.GetStrokeColorSpace();
  if (PDF::IsNone(space)) return "none";
  if (!PDF::IsPattern(space)) return PDF::GetColor(state, fill);
  const PatternColor& pattern = fill ? state.GetFillPattern() : state.GetStrokePattern();
  if (!pattern.IsValid()) return "none";
  std::string id;
  if (pattern.GetType() == PatternColor::e_shading) {
    const Matrix2D base = m_walk->GetReader().GetPatternBaseMatrix(state, fill);
    id = DefineGradient(pattern.GetShading(), m_out.to_page * base * pattern.GetMatrix(), m_definitions);
  } else {
    id = DefineTiles(state, fill);
  }
  return id.empty() ? id : "url(#" + id + ")";
}

// True also when there is nothing to paint. False is returned only before the path or its group is
// written, so the caller can still paint the element in another way.
bool SvgPage::AddPath(PathView path, const Element& element, bool fills, bool strokes, const std::string& effects) {
  if ((!fills && !strokes) || path.codes.empty()) return true;
  const GState& state = element.GetGState();
  const std::string fill = fills ? GetPaint(state, true) : "none", stroke = strokes ? GetPaint(state, false) : "none";
  if (fill.empty() || stroke.empty()) return false;
  if (fill == "none" && stroke == "none") return true;

  const Matrix2D to_page = m_out.to_page * element.GetCTM();
  // A pen that isn't round on the page is written in the path's own space, where patterns aren't.
  const std::optional<double> scale = PDF::GetEvenScale(to_page);
  const bool is_on_page = stroke == "none" || scale;
  // Gradients and tiles are defined in page pixels. The transform that such a path gets would move
  // them a second time.
  if (!is_on_page && (IsReference(fill) || IsReference(stroke))) return false;
  const double largest = std::max(std::hypot(to_page.m_a, to_page.m_b), std::hypot(to_page.m_c, to_page.m_d));
  // A matrix that collapses both axes shows nothing, and the logarithm below needs a value above
  // 0.
  if (!(largest > 0)) return true;
  // Points in the path's own space are enlarged by its transform, and so are their rounding
  // errors. A scale of 50 has a logarithm of about 1.7, rounded up to 2, which gives 5 decimals;
  // scales up to 1 stay at 3.
  const int decimals = is_on_page ? 3 : std::clamp(3 + static_cast<int>(std::ceil(std::log10(largest))), 3, 9);

  // Written even for "none", as SVG fills with black by default.
  std::string paint = "fill:" + fill + ";";
  if (fill != "none") {
    if (!element.IsWindingFill()) paint += "fill-rule:evenodd;";
    AppendOpacity(paint, "fill-opacity", state.GetFillOpacity());
  }
  if (stroke != "none") {
    paint += "stroke:" + stroke + ";";
    AppendOpacity(paint, "stroke-opacity", state.GetStrokeOpacity());
  }
  // Text that was gathered before must be in the markup first, or the order of painting would
  // change.
  FinishText();
  OpenGroup(effects);
  m_out.markup += "<path class=\"" + m_definitions.GetClass(SvgDefinitions::paint, paint);
  // The pen has a class of its own, which paths of other colours can share. Its lengths are scaled
  // here only for a path in page pixels; otherwise the transform does it.
  if (stroke != "none")
    m_out.markup += ' ' + m_definitions.GetClass(SvgDefinitions::line, GetPen(state, is_on_page ? *scale : 1));
  m_out.markup += '"';
  if (!is_on_page) AppendTransform(m_out.markup, "transform", to_page);
  AppendAttribute(m_out.markup, "d", PDF::GetGeometry(path, is_on_page ? to_page : Matrix2D(), false, decimals));
  m_out.markup += "/>\n";
  return true;
}

bool SvgPage::AddShading(const Element& element, const std::string& effects) {
  const std::string id = DefineGradient(element.GetShading(), m_out.to_page * element.GetCTM(), m_definitions);
  if (id.empty()) return false;
  FinishText();
  OpenGroup(effects);
  // A shading has no outline, so it fills the box of what shows at the current level. The gradient
  // carries its own place on the page.
  m_out.markup += "<rect" + GetBoxAttributes(m_out.levels.back().box) + " fill=\"url(#" + id + ")\"";
  if (const double opacity = element.GetGState().GetFillOpacity(); opacity < 1)
    AppendAttribute(m_out.markup, "opacity", std::max(0., opacity));
  m_out.markup += "/>\n";
  return true;
}

// Pictures

void SvgPage::AddPicture(const std::string& part, const Matrix2D& unit_square, double opacity, bool is_smooth,
                         const std::string& effects) {
  FinishText();
  OpenGroup(effects);
  // The first use of a part decides the id and the smoothness; later uses only refer to it.
  const auto [entry, is_new] = m_pictures.try_emplace(part);
  if (is_new) entry->second = {m_definitions.NewId("img"), is_smooth};
  m_out.markup += "<use xlink:href=\"#" + entry->second.id + "\"";
  if (opacity < 1) AppendAttribute(m_out.markup, "opacity", std::max(0., opacity));
  AppendTransform(m_out.markup, "transform", unit_square);
  m_out.markup += "/>\n";
}

void SvgPage::AddDrawn(double resolution, const std::string& effects) {
  constexpr double kPoints = 72;
  const PDF::ElementPicture drawn =
      PDF::DrawElement(*m_walk, m_shared.renderer, m_out.to_page, m_out.levels.back().box, resolution / kPoints);
  if (drawn.png.empty()) return;
  const Rect& area = drawn.area;
  // Takes the unit square to the drawn area: one from 10,20 to 40,30 gives a scale of 30 by 10 and
  // a shift of 10,20.
  AddPicture(m_shared.pictures.Use(drawn.png, drawn.width, drawn.height).part,
             Matrix2D(area.x2 - area.x1, 0, 0, area.y2 - area.y1, area.x1, area.y1), 1, true, effects);
}

// Small files may have masks of many million pixels, and merging these with an image takes long.
bool SvgPage::AddImage(const Element& image, const std::string& effects) {
  constexpr double kBestResolution = 600, kPoints = 72;
  const GState& state = image.GetGState();
  // A stencil that is painted with a pattern has no single colour, so it must be drawn.
  if (image.IsImageMask() && PDF::IsPattern(state.GetFillColorSpace())) return false;
  const Matrix2D to_page = m_out.to_page * image.GetCTM();
  double width = image.GetImageWidth(), height = image.GetImageHeight();
  if (PDF::GetMaskedImageSize(image, width, height)) {
    const double area = std::hypot(to_page.m_a, to_page.m_b) * std::hypot(to_page.m_c, to_page.m_d);
    // An image with a mask is drawn when it has more pixels than 600 per inch would need. On 72 by
    // 72 page pixels the limit is 5184 * (600 / 72)², which is 360000, so one of 1000 by 1000 is
    // drawn.
    if (width * height > area * std::pow(kBestResolution / kPoints, 2)) return AddDrawn(kBestResolution, effects), true;
  }
  const std::string& part = m_shared.pictures.Use(image, PDF::FindOriginal(m_copies, image.GetXObject())).part;
  // The inner matrix turns the picture over, since PDF has the bottom of an image at 0 and SVG the
  // top.
  if (!part.empty())
    AddPicture(part, to_page * Matrix2D(1, 0, 0, -1, 0, 1), state.GetFillOpacity(), image.IsImageInterpolate(),
               effects);
  return true;
}

// Text

void SvgPage::AddGlyphs(const Element& text, const std::string& paint, const std::string& effects) {
  const GState& state = text.GetGState();
  if (!state.GetFont()) return;
  SvgFont& font = m_shared.fonts.Use(state.GetFont(), PDF::FindOriginal(m_copies, state.GetFontObj()));
  // Unlike for paths and pictures, the text isn't finished here, so that pieces which follow each
  // other can become one text element.
  OpenGroup(effects);
  m_out.text.Add(text, font, paint, m_out.to_page, m_shared.options, m_definitions, m_out.markup);
}

// Glyphs of Type 3 fonts are content, which is written once for all that look the same.
void SvgPage::AddDrawnGlyphs(const Element& text, const std::string& effects) {
  const GState& state = text.GetGState();
  const Matrix2D place = m_out.to_page * text.GetCTM() * text.GetTextMatrix();
  // The shift is left out of the matrix, so a glyph is shared wherever it stands. Whatever else
  // changes its look must be in the key.
  const ContentKey look = ContentKey("glyph")
                              .Add(state.GetFontObj())
                              .Add(Matrix2D(place.m_a, place.m_b, place.m_c, place.m_d))
                              .Add(state.GetFontSize())
                              .Add(state.GetHorizontalScale())
                              .Add(state.GetFillOpacity())
                              .Add(PDF::GetColor(state, true));
  const double reach = m_width + m_height;
  for (PDF::CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
    Point at{c->x, c->y};
    place.Mult(&at.x, &at.y);
    // An entry is made even if the glyph turns out empty, which keeps it from being read again
    // each time.
    const auto [entry, is_new] = m_captured.try_emplace(ContentKey(look).Add(static_cast<double>(c->char_code)).Get());
    if (is_new) {
      // Moves the origin of the glyph to 0,0. The x and y of each use bring it back, so the box
      // must reach to all sides of that origin.
      const std::string glyph = Capture(Matrix2D(1, 0, 0, 1, -at.x, -at.y) * m_out.to_page,
                                        Rect(-reach, -reach, reach, reach), [&] { m_walk->ReadGlyph(*c, *this); });
      if (!glyph.empty()) entry->second = m_definitions.Define("gly", "g", ">\n" + glyph + "</g>");
    }
    if (entry->second.empty()) continue;
    FinishText();
    OpenGroup(effects);
    m_out.markup += "<use xlink:href=\"#" + entry->second + "\"";
    AppendAttribute(m_out.markup, "x", at.x);
    AppendAttribute(m_out.markup, "y", at.y);
    m_out.markup += "/>\n";
  }
}

bool SvgPage::AddText(const Element& text, const std::string& effects) {
  constexpr uint32_t kInvisible = 3;
  constexpr const char* kNoPaint = "fill:none;";
  const GState& state = text.GetGState();
  if (!state.GetFont()) return true;
  const uint32_t mode = state.GetTextRenderMode();
  if (state.GetFont().GetType() == PDF::Font::e_Type3) {
    if (mode != kInvisible) AddDrawnGlyphs(text, effects);
    // The drawn glyphs aren't text, so the characters are added invisibly as well. They need no
    // effects, as nothing of them blends.
    AddGlyphs(text, kNoPaint, {});
    return true;
  }
  const bool is_plain = !PDF::IsPattern(state.GetFillColorSpace()), fills = text.IsFilled();
  std::string paint = kNoPaint;
  if (fills && is_plain) {
    paint = "fill:" + GetPaint(state, true) + ";";
    AppendOpacity(paint, "fill-opacity", state.GetFillOpacity());
  }
  const bool draws_fill = fills && !is_plain;  // patterns have their places on the page
  if (draws_fill || text.IsStroked()) {
    const GlyphOutline outlines = PDF::GetTextOutline(text);
    // The view only points into the outlines, which must live as long as it is used.
    const PathView path{outlines.codes, outlines.points};
    // A pattern fill takes the stroke along in the same path. This comes before the glyphs, so
    // that no text has been added when it fails.
    if (draws_fill && !AddPath(path, text, true, text.IsStroked(), effects)) return false;
    AddGlyphs(text, paint, paint == kNoPaint ? "" : effects);
    // After the glyphs, because the stroke lies on top of the fill.
    if (!draws_fill && text.IsStroked()) AddPath(path, text, false, true, effects);
    return true;
  }
  AddGlyphs(text, paint, effects);
  return true;
}

}  // namespace qox::SVG
