/*
 * Receives a page's content from a PageWalk and writes it as markup in fixed page coordinates.
 * Save() and Restore() keep a stack of levels, on which clips, masks and opacity wait as canvases
 * until OpenCanvases() writes them. Add() passes each element to the writer for its type, and
 * falls back to a picture when that one reports false. All output goes through m_out, which
 * Capture() exchanges for a while to make separate markup, so code that writes must not hold
 * references into it across a capture.
 */
#include "convert/xps/write/XpsPage.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "convert/paint/PagePaint.h"
#include "convert/xps/write/XpsMarkup.h"
#include "sdf/objects/Lookup.h"

namespace qox::XPS {

using PDF::Element;
using PDF::GState;

double GetPageScale(const PDF::Page& page) {
  constexpr double kLargest = 75000;  // that other programs take
  const SDF::Obj* const found = SDF::FindNumber(page.GetSDFObj(), "UserUnit");
  const double unit = found ? found->GetNumber() : 1;
  // A UserUnit of 2 gives 2 * 96 / 72, about 2.67; one that is missing, not positive or too large
  // counts as 1.
  return kUnitsPerPoint * (unit > 0 && unit <= kLargest ? unit : 1);
}

Matrix2D GetPageMatrix(const PDF::Page& page) {
  const double scale = GetPageScale(page);
  return Matrix2D(scale, 0, 0, scale) * page.GetDefaultMatrix(true);
}

XpsPage::XpsPage(XpsShared& shared, const PDF::Page& page, const PDF::ScratchDoc* copies)
    : m_shared(shared),
      m_page(page),
      m_copies(copies),
      m_width(page.GetPageWidth() * GetPageScale(page)),
      m_height(page.GetPageHeight() * GetPageScale(page)) {
  m_out.to_page = GetPageMatrix(page);
  // The outermost level clips to the whole page. It must stay, since the other methods take
  // levels.back() without a check.
  m_out.levels.push_back({.waiting = {}, .clip = Rect(0, 0, m_width, m_height)});
}

void XpsPage::Read(PDF::OCG::Context* layers) {
  PDF::PageWalk walk(layers);
  m_walk = &walk;
  Save();
  walk.Read(m_page, *this);
  Restore();
  // Restore() finishes the text only if it closes a canvas, so text may still be pending here.
  FinishText();
  m_walk = nullptr;
}

// Canvases

void XpsPage::Save() {
  // Hidden forms add no levels, and Restore() skips them by the same test, which keeps the pairs
  // matched.
  if (m_out.hidden) return;
  const Level& outer = m_out.levels.back();
  m_out.levels.push_back({.waiting = {}, .clip = outer.clip, .is_translucent = outer.is_translucent});
}

void XpsPage::Restore() {
  if (m_out.hidden) return;
  // Pending text belongs inside the canvases, so it must come out before their end tags.
  if (m_out.levels.back().open > 0) FinishText();
  for (int i = 0; i < m_out.levels.back().open; ++i) m_out.markup += "</Canvas>\n";
  m_out.levels.pop_back();
}

void XpsPage::OpenCanvases() {
  // Goes from the outermost level inwards, so that the tags nest as the levels do. Since canvases
  // open only here, a clip in which nothing is shown leaves no markup.
  for (Level& level : m_out.levels) {
    for (const Canvas& canvas : level.waiting) {
      // Text gathered so far lies outside the new canvas and has to be written before it.
      FinishText();
      m_out.markup += "<Canvas" + canvas.attributes;
      if (canvas.box) AppendAttribute(m_out.markup, "Clip", GetGeometry(*canvas.box));
      m_out.markup += ">" + canvas.properties + "\n";
      ++level.open;
    }
    level.waiting.clear();
  }
}

std::string XpsPage::Capture(const Matrix2D& to_page, const Rect& box, const std::function<void()>& read) {
  constexpr int kMostDepth = 6;
  if (m_depth == kMostDepth) return {};
  Output inner;
  inner.to_page = to_page;
  inner.levels.push_back({.waiting = {}, .clip = box});
  // From here until the second swap everything is written to the fresh output, with its own
  // matrix, levels and hidden count. The depth limit above ends patterns or masks that contain
  // themselves.
  std::swap(m_out, inner);
  ++m_depth;
  try {
    read();
    FinishText();
  } catch (const Common::Exception&) {  // what can't be read shows nothing
    m_out.markup.clear();
  }
  --m_depth;
  std::swap(m_out, inner);
  return std::move(inner.markup);
}

void XpsPage::ClipTo(const Rect& box) {
  Level& level = m_out.levels.back();
  if (box.ContainsRect(level.clip)) return;
  const Rect before = level.clip;
  level.clip.IntersectRect(before, box);
  // Rectangles that follow each other with nothing shown between them share one canvas: 0 to 100
  // and then 50 to 200 leaves 50 to 100. A clip with a geometry has no box and so is never merged.
  if (!level.waiting.empty() && level.waiting.back().box) {
    level.waiting.back().box = level.clip;
  } else {
    level.waiting.push_back({.attributes = {}, .properties = {}, .box = level.clip});
  }
}

void XpsPage::ClipTo(std::string geometry, const Rect& box) {
  Level& level = m_out.levels.back();
  const Rect before = level.clip;
  // The level keeps only the bounds of the shape, which is enough for IsOutside(); the exact form
  // is in the attribute.
  level.clip.IntersectRect(before, box);
  std::string attributes;
  AppendAttribute(attributes, "Clip", geometry);
  level.waiting.push_back({std::move(attributes), {}, {}});
}

void XpsPage::Clip(const Element& path) {
  const PathView view{path.GetPathTypes(), path.GetPathPoints()};
  if (m_out.hidden || view.codes.empty()) return;
  const Matrix2D to_page = m_out.to_page * path.GetCTM();
  // A single rectangle that stays upright is handled as a box, which can be merged or left out
  // altogether.
  if (view.codes.size() == 1 && view.codes[0] == e_rect && PDF::KeepsUpright(to_page)) {
    const double* const r = view.numbers.data();
    Rect box = Rect(r[0], r[1], r[0] + r[2], r[1] + r[3]).Transform(to_page);
    box.Normalize();
    return ClipTo(box);
  }
  Rect box;
  // Without bounds the crop box stands in. Both are in the space of the page, so to_page alone is
  // applied, without the element's own matrix.
  if (!path.GetBBox(box)) box = m_page.GetCropBox();
  box = box.Transform(m_out.to_page);
  box.Normalize();
  ClipTo(GetGeometry(view, to_page, path.IsClipWindingFill()), box);
}

void XpsPage::EndText(const Element&) {
  // The outlines that Add() has gathered become one clip with the nonzero rule, "F1". The exchange
  // empties them for the next text.
  if (!m_out.hidden) ClipTo("F1" + std::exchange(m_out.text_clip, {}), m_out.levels.back().clip);
}

bool XpsPage::IsOutside(const Element& element) const {
  Rect box, common;
  // An element whose bounds aren't known counts as inside, so that it isn't lost.
  if (!element.GetBBox(box)) return false;
  box = box.Transform(m_out.to_page);
  box.Normalize();
  box.Inflate(1, 1);  // thin lines have no area
  return !common.IntersectRect(box, m_out.levels.back().clip);
}

void XpsPage::NoteBlending(const GState& state) {
  const PDF::BlendMode mode = state.GetBlendMode();
  if (mode != PDF::BlendMode::normal && mode != PDF::BlendMode::compatible) m_blends = true;
  if (m_shared.options.overprint == 1 && (state.GetFillOverprint() || state.GetStrokeOverprint())) m_blends = true;
}

// Forms and elements

bool XpsPage::BeginForm(const Element& element) {
  // The count is above 0 after this, so the result is true. EndForm() takes it down again, one for
  // each form.
  if (m_out.hidden) return ++m_out.hidden;
  if (IsOutside(element)) return false;
  const GState& state = element.GetGState();
  const PDF::FormXObj form = element.GetFormXObj();
  bool is_isolated = false, is_knockout = false;
  Save();
  if (form.GetTransparencyGroup(is_isolated, is_knockout)) {
    NoteBlending(state);
    m_blends |= is_knockout;
    if (state.GetSoftMask() && !BeginMask(state)) {
      // Takes back the level, as EndForm() will now lower the hidden count instead of restoring.
      // Add() then keeps only the form's texts, without colour.
      Restore();
      return ++m_out.hidden;
    }
    if (state.GetFillOpacity() < 1) {
      std::string opacity;
      AppendAttribute(opacity, "Opacity", std::max(0., state.GetFillOpacity()));
      // The opacity goes on a canvas around the whole group, since overlapping parts would show
      // through each other if each had it alone.
      m_out.levels.back().waiting.push_back({std::move(opacity), {}, {}});
      m_out.levels.back().is_translucent = true;
    }
  }
  if (Rect box; form.GetBBox(box)) {
    const Matrix2D to_page = m_out.to_page * element.GetCTM() * form.GetMatrix();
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
  if (m_out.hidden) {
    --m_out.hidden;
  } else {
    Restore();
  }
}

void XpsPage::Add(const Element& element, int32_t place) {
  const bool is_text = element.GetType() == Element::e_text;
  if (!is_text) ++m_element_count;
  if (m_out.hidden) {
    // Hidden text is still written without colour, and its glyphs remain in the markup.
    if (is_text) AddGlyphs(element, place, kNoColor);
    return;
  }
  if (IsOutside(element)) return;
  const GState& state = element.GetGState();
  // Gathered before the text is written, so the clip is the same whether the text becomes glyphs
  // or a picture.
  if (is_text) m_out.text_clip += PDF::GetTextClip(element, m_out.to_page);
  NoteBlending(state);
  bool is_done = false;
  if (state.GetSoftMask()) {
    // A level of its own keeps the mask's canvas to this one element.
    Save();
    is_done = BeginMask(state) && AddElement(element, place);
    Restore();
  } else {
    is_done = AddElement(element, place);
  }
  if (is_done) return;
  // Comes after Restore(), so the picture isn't placed in the canvas of the mask. For text,
  // invisible glyphs are added over it.
  AddDrawn(m_shared.options.resolution);
  if (is_text) AddGlyphs(element, place, kNoColor);
}

bool XpsPage::AddElement(const Element& element, int32_t place) {
  switch (element.GetType()) {
    case Element::e_text:
      return AddText(element, place);
    case Element::e_shading:
      return AddShading(element);
    case Element::e_path:
      return AddPath({element.GetPathTypes(), element.GetPathPoints()}, element, element.IsFilled(),
                     element.IsStroked());
    default:
      return AddImage(element);
  }
}

}  // namespace qox::XPS
