#include "convert/xps/write/XpsPage.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "convert/pages/ElementPicture.h"
#include "convert/paint/PagePaint.h"
#include "convert/xps/write/XpsGradients.h"
#include "convert/xps/write/XpsMarkup.h"
#include "pdf/colour/Shading.h"
#include "pdf/image/Raster.h"
#include "sdf/objects/Lookup.h"

namespace qox::XPS {

using PDF::ColorSpace;
using PDF::Element;
using PDF::GState;

namespace {

constexpr const char* kNoColor = "#00000000";
constexpr uint32_t kInvisible = 3;

bool NeedsPixels(const Element& element) {
  const GState& state = element.GetGState();
  if (state.GetSoftMask() || element.GetType() == Element::e_shading) return true;
  const bool is_image = element.GetType() == Element::e_image || element.GetType() == Element::e_inline_image;
  if (is_image) return element.IsImageMask() && PDF::IsPattern(state.GetFillColorSpace());
  return (element.IsFilled() && PDF::IsPattern(state.GetFillColorSpace())) ||
         (element.IsStroked() && PDF::IsPattern(state.GetStrokeColorSpace()));
}

}  // namespace

double GetPageScale(const PDF::Page& page) {
  constexpr double kLargest = 75000;  // that other programs take
  const SDF::Obj* const found = SDF::FindNumber(page.GetSDFObj(), "UserUnit");
  const double unit = found ? found->GetNumber() : 1;
  return kUnitsPerPoint * (unit > 0 && unit <= kLargest ? unit : 1);
}

XpsPage::XpsPage(XpsShared& shared, const PDF::Page& page, const PDF::ScratchDoc* copies)
    : m_shared(shared),
      m_page(page),
      m_copies(copies),
      m_width(page.GetPageWidth() * GetPageScale(page)),
      m_height(page.GetPageHeight() * GetPageScale(page)),
      m_to_page(Matrix2D(GetPageScale(page), 0, 0, GetPageScale(page)) * page.GetDefaultMatrix(true)) {
  m_levels.push_back({.waiting = {}, .clip = Rect(0, 0, m_width, m_height)});
}

void XpsPage::Read(PDF::OCG::Context* layers) {
  PDF::PageWalk walk(layers);
  m_walk = &walk;
  Save();
  walk.Read(m_page, *this);
  Restore();
  FinishText();
}

void XpsPage::Save() {
  if (m_hidden) return;
  const Level& outer = m_levels.back();
  m_levels.push_back({.waiting = {}, .clip = outer.clip, .is_translucent = outer.is_translucent});
}

void XpsPage::Restore() {
  if (m_hidden) return;
  if (m_levels.back().open > 0) FinishText();
  for (int i = 0; i < m_levels.back().open; ++i) m_markup += "</Canvas>\n";
  m_levels.pop_back();
}

void XpsPage::OpenCanvases() {
  for (Level& level : m_levels) {
    for (const Canvas& canvas : level.waiting) {
      FinishText();
      m_markup += "<Canvas" + canvas.attributes;
      if (canvas.box) AppendAttribute(m_markup, "Clip", GetGeometry(*canvas.box));
      m_markup += ">\n";
      ++level.open;
    }
    level.waiting.clear();
  }
}

void XpsPage::ClipTo(const Rect& box) {
  Level& level = m_levels.back();
  if (box.ContainsRect(level.clip)) return;
  const Rect before = level.clip;
  level.clip.IntersectRect(before, box);
  if (!level.waiting.empty() && level.waiting.back().box) {
    level.waiting.back().box = level.clip;
  } else {
    level.waiting.push_back({{}, level.clip});
  }
}

void XpsPage::ClipTo(std::string geometry, const Rect& box) {
  Level& level = m_levels.back();
  const Rect before = level.clip;
  level.clip.IntersectRect(before, box);
  std::string attributes;
  AppendAttribute(attributes, "Clip", geometry);
  level.waiting.push_back({std::move(attributes), {}});
}

void XpsPage::Clip(const Element& path) {
  const PathView view{path.GetPathTypes(), path.GetPathPoints()};
  if (m_hidden || view.codes.empty()) return;
  const Matrix2D to_page = m_to_page * path.GetCTM();
  if (view.codes.size() == 1 && view.codes[0] == e_rect && PDF::KeepsUpright(to_page)) {
    const double* const r = view.numbers.data();
    Rect box = Rect(r[0], r[1], r[0] + r[2], r[1] + r[3]).Transform(to_page);
    box.Normalize();
    return ClipTo(box);
  }
  Rect box;
  if (!path.GetBBox(box)) box = m_page.GetCropBox();
  box = box.Transform(m_to_page);
  box.Normalize();
  ClipTo(GetGeometry(view, to_page, path.IsClipWindingFill()), box);
}

bool XpsPage::IsOutside(const Element& element) const {
  Rect box, common;
  if (!element.GetBBox(box)) return false;
  box = box.Transform(m_to_page);
  box.Normalize();
  box.Inflate(1, 1);  // thin lines have no area
  return !common.IntersectRect(box, m_levels.back().clip);
}

void XpsPage::NoteBlending(const GState& state) {
  const PDF::BlendMode mode = state.GetBlendMode();
  if (mode != PDF::BlendMode::normal && mode != PDF::BlendMode::compatible) m_blends = true;
  if (m_shared.options.overprint == 1 && (state.GetFillOverprint() || state.GetStrokeOverprint())) m_blends = true;
}

const SDF::Obj* XpsPage::FindOriginal(const SDF::Obj* object) const {
  const SDF::Obj* const original = m_copies && object ? m_copies->FindOriginal(*object) : nullptr;
  return original ? original : object ? object->GetDirect() : nullptr;
}

bool XpsPage::BeginForm(const Element& element) {
  if (m_hidden) return ++m_hidden;
  if (IsOutside(element)) return false;
  const GState& state = element.GetGState();
  const PDF::FormXObj form = element.GetFormXObj();
  bool is_isolated = false, is_knockout = false;
  const bool is_group = form.GetTransparencyGroup(is_isolated, is_knockout);
  if (is_group) NoteBlending(state);
  if (is_group && (is_knockout || state.GetSoftMask())) {
    AddDrawn(m_shared.options.resolution);
    return ++m_hidden;
  }
  Save();
  if (is_group && state.GetFillOpacity() < 1) {
    std::string opacity;
    AppendAttribute(opacity, "Opacity", std::max(0., state.GetFillOpacity()));
    m_levels.back().waiting.push_back({std::move(opacity), {}});
    m_levels.back().is_translucent = true;
  }
  if (Rect box; form.GetBBox(box)) {
    const Matrix2D to_page = m_to_page * element.GetCTM() * form.GetMatrix();
    Rect on_page = box.Transform(to_page);
    on_page.Normalize();
    if (PDF::KeepsUpright(to_page)) {
      ClipTo(on_page);
    } else {
      const uint8_t codes[] = {e_rect};
      const double numbers[] = {box.x1, box.y1, box.x2 - box.x1, box.y2 - box.y1};
      ClipTo(GetGeometry({codes, numbers}, to_page, true), on_page);
    }
  }
  return true;
}

void XpsPage::EndForm() {
  if (m_hidden) {
    --m_hidden;
  } else {
    Restore();
  }
}

void XpsPage::Add(const Element& element, int32_t) {
  const bool is_text = element.GetType() == Element::e_text;
  if (m_hidden) {
    if (is_text) AddGlyphs(element, kNoColor);
    return;
  }
  if (IsOutside(element)) return;
  if (is_text) m_text_clip += PDF::GetTextClip(element, m_to_page);
  NoteBlending(element.GetGState());
  if (NeedsPixels(element)) {
    if (AddGradient(element)) return;
    AddDrawn(m_shared.options.resolution);
    if (is_text) AddGlyphs(element, kNoColor);
    return;
  }
  if (is_text) return AddText(element);
  if (element.GetType() != Element::e_path) return AddImage(element);
  AddPath({element.GetPathTypes(), element.GetPathPoints()}, element, element.IsFilled(), element.IsStroked());
}

void XpsPage::AddPath(PathView path, const Element& element, bool fills, bool strokes) {
  const GState& state = element.GetGState();
  fills = fills && !PDF::IsNone(state.GetFillColorSpace());
  strokes = strokes && !PDF::IsNone(state.GetStrokeColorSpace());
  if ((!fills && !strokes) || path.codes.empty()) return;
  const Matrix2D to_page = m_to_page * element.GetCTM();
  // A pen that isn't round on the page is written in the path's own space.
  const std::optional<double> scale = PDF::GetEvenScale(to_page);
  const bool is_on_page = !strokes || scale;
  const double largest = std::max(std::hypot(to_page.m_a, to_page.m_b), std::hypot(to_page.m_c, to_page.m_d));
  if (!(largest > 0)) return;
  const int decimals = is_on_page ? 3 : std::clamp(3 + static_cast<int>(std::ceil(std::log10(largest))), 3, 9);
  const std::string geometry = GetGeometry(path, is_on_page ? to_page : Matrix2D(), element.IsWindingFill(), decimals);

  FinishText();
  OpenCanvases();
  double fill_opacity = state.GetFillOpacity(), stroke_opacity = state.GetStrokeOpacity(), opacity = 1;
  if (fills && strokes && fill_opacity < 1 && stroke_opacity < 1) {  // the line covers the area below it
    opacity = std::max(fill_opacity, stroke_opacity);
    if (opacity > 0) fill_opacity /= opacity, stroke_opacity /= opacity;
  }
  m_markup += "<Path";
  if (fills) AppendAttribute(m_markup, "Fill", GetColor(state, true, fill_opacity));
  if (strokes) {
    AppendAttribute(m_markup, "Stroke", GetColor(state, false, stroke_opacity));
    const XpsOptions& options = m_shared.options;
    const double thinnest = 0.75 * 96 / options.resolution;
    AppendPen(m_markup, state,
              {.unit = is_on_page ? *scale : 1,
               .thinnest = is_on_page ? thinnest : thinnest / largest,
               .thickens = options.thickens_lines});
  }
  if (opacity < 1) AppendAttribute(m_markup, "Opacity", opacity);
  if (!is_on_page) AppendMatrix(m_markup, "RenderTransform", to_page);
  AppendAttribute(m_markup, "Data", geometry);
  m_markup += "/>\n";
}

bool XpsPage::AddGradient(const Element& element) {
  const GState& state = element.GetGState();
  const bool is_path = element.GetType() == Element::e_path;
  if (m_levels.back().is_translucent) return false;  // some viewers show gradients in such a canvas as opaque
  if (state.GetSoftMask() || !(is_path || element.GetType() == Element::e_shading)) return false;
  std::string brush, area;
  if (is_path) {
    const PDF::PatternColor& pattern = state.GetFillPattern();
    if (!element.IsFilled() || element.IsStroked() || pattern.GetType() != PDF::PatternColor::e_shading) return false;
    const Matrix2D base = m_walk->GetReader().GetPatternBaseMatrix(state, true);
    brush = GetGradientBrush(pattern.GetShading(), m_to_page * base * pattern.GetMatrix(), state.GetFillOpacity());
    area = GetGeometry({element.GetPathTypes(), element.GetPathPoints()}, m_to_page * element.GetCTM(),
                       element.IsWindingFill());
  } else {
    brush = GetGradientBrush(element.GetShading(), m_to_page * element.GetCTM(), state.GetFillOpacity());
    area = GetGeometry(m_levels.back().clip);
  }
  if (brush.empty()) return false;
  FinishText();
  OpenCanvases();
  m_markup += "<Path";
  AppendAttribute(m_markup, "Data", area);
  m_markup += "><Path.Fill>" + brush + "</Path.Fill></Path>\n";
  return true;
}

void XpsPage::AddDrawn(double resolution) {
  constexpr double kUnits = 96;
  const PDF::ElementPicture drawn =
      PDF::DrawElement(*m_walk, m_shared.renderer, m_to_page, m_levels.back().clip, resolution / kUnits);
  if (drawn.png.empty()) return;
  AddPicture(m_shared.pictures.Use(drawn.png, drawn.width, drawn.height), drawn.area);
}

void XpsPage::AddPicture(const PDF::PagePictures::Picture& picture, const Rect& area) {
  FinishText();
  OpenCanvases();
  m_parts.insert(picture.part);
  m_markup += "<Path";
  AppendAttribute(m_markup, "Data", GetGeometry(area));
  m_markup += "><Path.Fill><ImageBrush";
  AppendAttribute(m_markup, "ImageSource", picture.part);
  AppendRect(m_markup, "Viewbox", {0, 0, picture.width, picture.height});
  AppendRect(m_markup, "Viewport", area);
  m_markup += " ViewboxUnits=\"Absolute\" ViewportUnits=\"Absolute\"/></Path.Fill></Path>\n";
}

// Small files may have masks of many million pixels, and merging these with an image takes long.
void XpsPage::AddImage(const Element& image) {
  constexpr double kBestResolution = 600, kUnits = 96;
  double width = image.GetImageWidth(), height = image.GetImageHeight();
  if (PDF::GetMaskedImageSize(image, width, height)) {
    const Matrix2D m = m_to_page * image.GetCTM();
    const double area = std::hypot(m.m_a, m.m_b) * std::hypot(m.m_c, m.m_d);
    if (width * height > area * std::pow(kBestResolution / kUnits, 2)) return AddDrawn(kBestResolution);
  }
  const PDF::PagePictures::Picture& picture = m_shared.pictures.Use(image, FindOriginal(image.GetXObject()));
  if (picture.part.empty()) return;
  FinishText();
  OpenCanvases();
  m_parts.insert(picture.part);
  const Matrix2D to_page = m_to_page * image.GetCTM() * Matrix2D(1, 0, 0, -1, 0, 1);
  m_markup += "<Path Data=\"M0,0L1,0L1,1L0,1Z\"";
  AppendMatrix(m_markup, "RenderTransform", to_page);
  m_markup += "><Path.Fill><ImageBrush";
  const double opacity = image.GetGState().GetFillOpacity();
  if (opacity < 1) AppendAttribute(m_markup, "Opacity", std::max(0., opacity));
  AppendAttribute(m_markup, "ImageSource", picture.part);
  AppendRect(m_markup, "Viewbox", {0, 0, picture.width, picture.height});
  m_markup += " Viewport=\"0,0,1,1\" ViewboxUnits=\"Absolute\" ViewportUnits=\"Absolute\"/></Path.Fill></Path>\n";
}

void XpsPage::AddGlyphs(const Element& text, const std::string& fill) {
  const GState& state = text.GetGState();
  if (!state.GetFont()) return;
  XpsFont& font = m_shared.fonts.Use(state.GetFont(), FindOriginal(state.GetFontObj()));
  OpenCanvases();
  m_parts.insert(font.part);
  m_text.Add(text, font, fill, m_to_page, m_markup);
}

void XpsPage::AddText(const Element& text) {
  const GState& state = text.GetGState();
  if (!state.GetFont()) return;
  const uint32_t mode = state.GetTextRenderMode();
  if (state.GetFont().GetType() == PDF::Font::e_Type3) {  // its glyphs are content
    for (PDF::CharIterator c = text.GetCharIterator(); mode != kInvisible && c != text.GetCharIteratorEnd(); c.Next())
      m_walk->ReadGlyph(*c, *this);
    return AddGlyphs(text, kNoColor);
  }
  const bool fills = text.IsFilled() && !PDF::IsNone(state.GetFillColorSpace());
  AddGlyphs(text, fills ? GetColor(state, true, state.GetFillOpacity()) : kNoColor);
  if (!text.IsStroked()) return;
  const GlyphOutline outlines = PDF::GetTextOutline(text);
  AddPath({outlines.codes, outlines.points}, text, false, true);
}

void XpsPage::EndText(const Element&) {
  if (!m_hidden) ClipTo("F1" + std::exchange(m_text_clip, {}), m_levels.back().clip);
}

}  // namespace qox::XPS
