// What each element of a page needs: whether it shows, its blend mode and soft mask, and who paints it.
#include "graphics/vector/PathStorage.h"
#include "pdf/colour/Shading.h"
#include "render/page/RenderPage.h"

namespace qox::PDF {

bool RenderPage::ClipQuad(const Quad& quad) {
  PathStorage path;
  path.MoveTo(quad[0].x, quad[0].y);
  for (size_t i = 1; i < quad.size(); ++i) path.LineTo(quad[i].x, quad[i].y);
  path.Close();
  return m_clips.ClipPath(std::move(path), ScanlineRasterizer::FillRule::non_zero);
}

// The hinted quad serves only when it has become an upright box of whole pixels, as that needs no
// mask; else the exact corners clip as a path. With no clip and no moved coordinates before it,
// sides at 10.2 and 20.1 are 9.9 apart, which gives 10 pixels, from 10 to 20.
bool RenderPage::ClipBox(Quad quad) {
  const Quad exact = quad;
  m_hinter->HintClipQuad(quad);
  const Rect box = BoxOf(quad);
  return IsUpright(quad) && IsWhole(box) ? m_clips.ClipBox(box) : ClipQuad(exact);
}

ScanlineRasterizer& RenderPage::ClipShape() {
  const Rect& box = m_clips.Box();
  ScanlineRasterizer& shape = NewShape();
  shape.SetRule(ScanlineRasterizer::FillRule::non_zero);
  for (const Point corner : ToQuad(box, {})) shape.LineTo(corner.x, corner.y);
  return shape;
}

// Thin lines beside the clip may be moved into it by one pixel.
bool RenderPage::IsOutside(const Rect& box) const {
  Rect common;
  if (common.IntersectRect(box, m_clips.Box())) return false;
  const double width = box.x2 - box.x1, height = box.y2 - box.y1;
  // A box without width or height has no area to share with the clip, so the intersection says
  // little about it. It counts as not outside, or level and upright hairlines could be lost.
  if (width == 0 || height == 0) return false;
  if (!m_options.path_hinting || (width > 1 && height > 1)) return true;
  const Rect clip = m_clips.Box();
  // With a clip from 0 to 100, a line from 100.2 to 100.8 meets the wider box and stays, while one
  // from 101.5 to 102 is dropped.
  return !common.IntersectRect(box, Rect(clip.x1 - 1, clip.y1 - 1, clip.x2 + 1, clip.y2 + 1));
}

// After a clip that leaves nothing: the element that restores the state, or null.
Element* RenderPage::SkipState() {
  // One group is open already, so depth starts at 1. In begin, end, end the first end brings it
  // from 2 back to 1, and the second is the one returned.
  for (int depth = 1; Element* const element = m_reader->Next();) {
    if (element->GetType() == Element::e_group_begin) ++depth;
    if (element->GetType() == Element::e_group_end && --depth == 0) return element;
  }
  return nullptr;
}

bool RenderPage::RenderElements() {
  bool has_drawn = false;
  for (bool has_more = true; has_more && !IsCancelled();) {
    Guarded([&] {
      Element* const element = m_reader->Next();
      // Set before the element is painted: if painting throws and Guarded catches it, the loop
      // still goes on with the next one.
      has_more = element;
      if (element && RenderElement(*element, false)) has_drawn = true;
    });
  }
  return has_drawn;
}

bool RenderPage::RenderElement(Element& first, bool culls) {
  Element* element = &first;
  const auto keeps_order = [](Element::Type type) {
    return type == Element::e_text_begin || type == Element::e_group_begin || type == Element::e_group_end;
  };
  // Hidden group begins and ends still go through, or the levels of the clip and the hinter would
  // no longer match those of the page.
  if (!element->IsOCVisible() && !keeps_order(element->GetType())) return false;

  Rect box;
  if (element->GetBBox(box) && culls && IsOutside(BoxOf(ToQuad(box, m_device)))) {
    // A clipping path outside the clip leaves nothing to paint until its group ends. What lies
    // between is read and dropped, and the switch then gets the group end, which closes the level.
    if (!element->IsClippingPath()) return false;
    element = SkipState();
    if (!element) return false;
  }

  switch (element->GetType()) {
    case Element::e_group_begin:
      m_clips.Push();
      m_hinter->SaveState();
      return true;
    case Element::e_group_end:
      m_clips.Pop();
      m_hinter->RestoreState();
      return true;
    case Element::e_path:
      // Unlike an image or a shading, a path goes on even if its soft mask fails, as it may also
      // be a clipping path that later elements depend on.
      RenderPath(*element, !SetTransparency(*element));
      return true;
    case Element::e_image:
    case Element::e_inline_image:
      if (SetTransparency(*element)) m_images.RenderImage(m_device, *element);
      return true;
    case Element::e_shading: {
      if (!SetTransparency(*element)) return false;
      const GState& state = element->GetGState();
      const PixFmt::StateGuard guard(m_pixels);
      SetAlpha(state, state.GetFillOpacity(), false);
      RenderShading(element->GetShading(), m_device * element->GetCTM(), state, true, nullptr);
      return true;
    }
    case Element::e_form:
      return RenderForm(*element);
    case Element::e_text_begin:
      RenderText(culls);
      return true;
    case Element::e_text: {  // some files leave out where the text begins
      ReportError("Bad text block");
      if (element->GetCharIterator() == element->GetCharIteratorEnd()) return false;
      const PixFmt::StateGuard guard(m_pixels);
      GlyphOutline clip;
      RenderTextRun(*element, culls, clip);
      return true;
    }
    case Element::e_text_end:
      ReportError("Bad text block");
      return false;
    default:
      return false;
  }
}

bool RenderPage::SetTransparency(const Element& element) {
  const GState& state = element.GetGState();
  PaintState& paint = m_pixels.Paint();
  paint.blend_mode = m_options.ignores_blend_modes ? BlendMode::normal : state.GetBlendMode();
  // The paint state outlasts an element, so a mask left from the one before would cut this one,
  // too.
  paint.soft_mask.reset();
  const SoftMask* const mask = state.GetSoftMask();
  return !mask || RenderSoftMask(*mask, element);
}

bool RenderPage::RenderForm(Element& element) {
  // Holds the forms being painted now: one that draws itself, directly or through others, is
  // refused here instead of recursing without end. Visit takes the entry out on every way back, so
  // the same form may be painted again afterwards.
  const auto [entry, is_new] = m_forms.insert(element.GetXObject());
  if (!is_new) return false;
  struct Visit {
    std::set<const SDF::Obj*>& forms;
    std::set<const SDF::Obj*>::iterator entry;
    ~Visit() { forms.erase(entry); }
  } const visit{m_forms, entry};

  const FormXObj form = element.GetFormXObj();
  const StateScope state(*this);
  Rect box;
  if (form.GetBBox(box) && !ClipBox(ToQuad(box, m_device * element.GetCTM() * form.GetMatrix()))) return false;

  bool is_isolated = false, is_knockout = false;
  if (form.GetTransparencyGroup(is_isolated, is_knockout)) {
    if (m_reader->IsFormEmpty()) return false;
    if (m_options.ignores_groups) is_isolated = is_knockout = false;
    return RenderGroup(element, is_isolated, is_knockout);
  }
  const PixFmt::StateGuard guard(m_pixels);
  const IPDFElementReader::Scope content = m_reader->ScopedFormBegin();
  return RenderElements();
}

}  // namespace qox::PDF
