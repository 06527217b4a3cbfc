/*
 * Turns the content of a page into SVG markup. A PageWalk goes through the content and calls back
 * here for saved states, clips, forms and elements, and the markup grows in m_out. That also holds
 * a stack of levels with the clip in force, and the open group; a group is opened when an element
 * needs it and shared by those that follow with the same clip. What SVG can't express is drawn as
 * a picture, with invisible text over it. Annotations are added after the page was read, so they
 * lie on top.
 */
#include "convert/svg/pages/SvgPage.h"

#include <algorithm>

#include "annots/marks/Link.h"
#include "base/core/Exception.h"
#include "base/text/XmlEscape.h"
#include "convert/pages/LinkAddress.h"
#include "convert/paint/PagePaint.h"
#include "convert/paint/PathMarkup.h"
#include "convert/svg/SvgMarkup.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/doc/Action.h"
#include "render/draw/AnnotPlacement.h"
#include "sdf/objects/Lookup.h"

namespace qox::SVG {

using PDF::AppendAttribute;
using PDF::Element;
using PDF::GState;

namespace {

// "ColorDodge" is "color-dodge" in style sheets.
std::string GetBlending(PDF::BlendMode mode) {
  if (mode == PDF::BlendMode::normal || mode == PDF::BlendMode::compatible) return {};
  std::string name;
  for (const char c : std::string(PDF::GetBlendModeName(mode))) {
    const bool is_capital = c >= 'A' && c <= 'Z';
    if (is_capital && !name.empty()) name += '-';
    // Setting the bit 0x20 makes an ASCII capital small.
    name += is_capital ? static_cast<char>(c | 0x20) : c;
  }
  return name.empty() ? name : " style=\"mix-blend-mode:" + name + "\"";
}

}  // namespace

SvgPage::SvgPage(SvgShared shared, const PDF::Page& page, const PDF::ScratchDoc* copies)
    : m_shared(shared), m_page(page), m_copies(copies), m_width(page.GetPageWidth()), m_height(page.GetPageHeight()) {
  m_out.to_page = page.GetDefaultMatrix(true);
  // The first level is the whole page and isn't cut, so elements get no clip until the content
  // sets one.
  m_out.levels.push_back({.clip = {}, .box = Rect(0, 0, m_width, m_height)});
}

void SvgPage::Read(PDF::OCG::Context* layers) {
  PDF::PageWalk walk(layers);
  m_walk = &walk;
  Save();
  walk.Read(m_page, *this);
  Restore();
  CloseGroup();
  m_walk = nullptr;
}

// Groups

void SvgPage::Save() {
  // Hidden content makes no levels. Restore tests the same count, so the two stay in step as long
  // as a form begins and ends within one saved state.
  if (m_out.hidden) return;
  Level inner = m_out.levels.back();
  // The layer belongs to the level outside; a copied flag would let an inner form close it too
  // early.
  inner.is_layer = false;
  m_out.levels.push_back(std::move(inner));
}

void SvgPage::Restore() {
  if (!m_out.hidden) m_out.levels.pop_back();
}

// A cut box becomes a clip path when something is shown in it, not when it is set, so boxes that
// are narrowed several times need one definition. It refers to the earlier path of the level, and
// SVG then shows what lies in both. OpenGroup compares the text, so the same clip should give the
// same id.
std::string SvgPage::GetClip() {
  Level& level = m_out.levels.back();
  if (level.is_cut) {
    std::string rest;
    if (!level.clip.empty()) AppendAttribute(rest, "clip-path", "url(#" + level.clip + ")");
    const std::string& id =
        m_definitions.Define("clp", "clipPath", rest + "><rect" + GetBoxAttributes(level.box) + "/></clipPath>");
    return " clip-path=\"url(#" + id + ")\"";
  }
  return level.clip.empty() ? "" : " clip-path=\"url(#" + level.clip + ")\"";
}

void SvgPage::OpenGroup(const std::string& effects) {
  const std::string wanted = GetClip() + effects;
  // A group with effects isn't shared: opacity or a mask applies to the group as a whole, so two
  // elements that overlap would look different in one group than in two.
  if (wanted == m_out.group && effects.empty()) return;
  CloseGroup();
  if (wanted.empty()) return;
  m_out.markup += "<g id=\"" + m_definitions.NewId("q") + "\"" + wanted + ">\n";
  m_out.group = wanted;
}

void SvgPage::CloseGroup() {
  // The text must be closed first, else its tag would end outside the group that it started in.
  FinishText();
  if (!m_out.group.empty()) m_out.markup += "</g>\n";
  m_out.group.clear();
}

void SvgPage::OpenLayer(const std::string& id, const std::string& attributes) {
  CloseGroup();
  m_out.markup += "<g id=\"" + id + "\"" + attributes + ">\n";
  Level& level = m_out.levels.back();
  // The group of the layer already has the clip, so content in it starts without one. The box
  // stays, as it still tells what is outside.
  level = {.clip = {}, .box = level.box, .is_cut = false, .is_layer = true};
}

void SvgPage::CloseLayer() {
  CloseGroup();
  m_out.markup += "</g>\n";
}

// Reads into an output of its own and returns its markup, while the definitions still go to the
// page. The outer output is put back afterwards, also after an exception of the library. Content
// that nests deeper than six captures gives no markup, which ends forms or patterns that contain
// themselves.
std::string SvgPage::Capture(const Matrix2D& to_page, const Rect& box, const std::function<void()>& read) {
  constexpr int kMostDepth = 6;
  if (m_depth == kMostDepth) return {};
  Output inner;
  inner.to_page = to_page;
  inner.levels.push_back({.clip = {}, .box = box});
  std::swap(m_out, inner);
  ++m_depth;
  try {
    read();
    CloseGroup();
  } catch (const Common::Exception&) {  // what can't be read shows nothing
    m_out.markup.clear();
  }
  --m_depth;
  std::swap(m_out, inner);
  return std::move(inner.markup);
}

// Clips

void SvgPage::ClipTo(const Rect& box) {
  Level& level = m_out.levels.back();
  // A box around the current one changes nothing, so it costs no definition.
  if (box.ContainsRect(level.box)) return;
  const Rect before = level.box;
  // Boxes that don't meet leave one without area, which shows nothing. The path of the level is
  // kept, and GetClip joins both.
  if (!level.box.IntersectRect(before, box)) level.box = Rect(before.x1, before.y1, before.x1, before.y1);
  level.is_cut = true;
}

void SvgPage::ClipTo(const std::string& geometry, bool is_winding, const Rect& box) {
  // GetClip must run before the level changes: the new path refers to the clip so far, with a cut
  // box included. That is why the level is no longer cut at the end.
  std::string rest = GetClip() + "><path";
  AppendAttribute(rest, "d", geometry);
  if (!is_winding) rest += " clip-rule=\"evenodd\"";
  Level& level = m_out.levels.back();
  level.clip = m_definitions.Define("clp", "clipPath", rest + "/></clipPath>");
  const Rect before = level.box;
  if (!level.box.IntersectRect(before, box)) level.box = Rect(before.x1, before.y1, before.x1, before.y1);
  level.is_cut = false;
}

void SvgPage::ClipToBox(const Rect& box, const Matrix2D& to_page) {
  Rect on_page = box.Transform(to_page);
  on_page.Normalize();
  // A box that stays upright is kept as four numbers. Turned or skewed, it needs a path, and its
  // bounds on the page are then just used to find what is outside.
  if (PDF::KeepsUpright(to_page)) return ClipTo(on_page);
  const uint8_t codes[] = {e_rect};
  const double numbers[] = {box.x1, box.y1, box.x2 - box.x1, box.y2 - box.y1};
  ClipTo(PDF::GetGeometry({codes, numbers}, to_page, false), true, on_page);
}

void SvgPage::Clip(const Element& path) {
  const PathView view{path.GetPathTypes(), path.GetPathPoints()};
  if (m_out.hidden || view.codes.empty()) return;
  const Matrix2D to_page = m_out.to_page * path.GetCTM();
  if (view.codes.size() == 1 && view.codes[0] == e_rect) {
    // The numbers are x, y, width and height, and the sizes may be negative: 10, 10, -5, 5 goes
    // from 5 to 10 across once it is normalized.
    const double* const r = view.numbers.data();
    Rect box(r[0], r[1], r[0] + r[2], r[1] + r[3]);
    box.Normalize();
    return ClipToBox(box, to_page);
  }
  Rect box;
  if (!path.GetBBox(box)) box = m_page.GetCropBox();
  // The box of the path already includes its own matrix, so it takes to_page of the output and not
  // the product above.
  box = box.Transform(m_out.to_page);
  box.Normalize();
  ClipTo(PDF::GetGeometry(view, to_page, false), path.IsClipWindingFill(), box);
}

void SvgPage::EndText(const Element&) {
  // Add has gathered the outlines of the glyphs. They are taken out here, so the next text starts
  // with none, and the box stays as it was because no bounds are known for them.
  if (!m_out.hidden) ClipTo(std::exchange(m_out.text_clip, {}), true, m_out.levels.back().box);
}

bool SvgPage::IsOutside(const Element& element) const {
  Rect box, common;
  // An element whose box isn't known is kept, since leaving it out could lose something visible.
  if (!element.GetBBox(box)) return false;
  box = box.Transform(m_out.to_page);
  box.Normalize();
  box.Inflate(1, 1);  // thin lines have no area
  return !common.IntersectRect(box, m_out.levels.back().box);
}

// Forms and elements

bool SvgPage::BeginForm(const Element& element) {
  // The count is above zero, so this returns true and the walk goes on into the form. Its text is
  // still needed, and EndForm takes the count back.
  if (m_out.hidden) return ++m_out.hidden;
  if (IsOutside(element)) return false;
  const GState& state = element.GetGState();
  const PDF::FormXObj form = element.GetFormXObj();
  bool is_isolated = false, is_knockout = false;
  std::string effects;
  if (form.GetTransparencyGroup(is_isolated, is_knockout)) {
    effects = GetBlending(state.GetBlendMode());
    const std::string mask = state.GetSoftMask() ? DefineMask(state) : "";
    // Knockout groups and masks that can't be defined have no markup, so the form is drawn as a
    // picture. Its content is then walked as hidden and adds nothing but invisible text.
    if (is_knockout || (state.GetSoftMask() && mask.empty())) {
      AddDrawn(m_shared.options.resolution, effects);
      return ++m_out.hidden;
    }
    if (!mask.empty()) AppendAttribute(effects, "mask", "url(#" + mask + ")");
    if (state.GetFillOpacity() < 1) AppendAttribute(effects, "opacity", std::max(0., state.GetFillOpacity()));
    // Blending, a mask or opacity isolate a group by themselves, so this is needed just when there
    // is none of them.
    if (effects.empty() && is_isolated) effects = " style=\"isolation:isolate\"";
  }
  // Save comes first, so the layer is marked on the level that EndForm looks at and removes. The
  // box of the form is clipped after that and thus inside the layer.
  Save();
  if (!effects.empty()) OpenLayer(m_definitions.NewId("frm"), GetClip() + effects);
  if (Rect box; form.GetBBox(box)) ClipToBox(box, m_out.to_page * element.GetCTM() * form.GetMatrix());
  return true;
}

void SvgPage::EndForm() {
  // A hidden form made no level, so there is none to restore, not even for the form that was drawn
  // as a picture.
  if (m_out.hidden) {
    --m_out.hidden;
    return;
  }
  if (m_out.levels.back().is_layer) CloseLayer();
  Restore();
}

void SvgPage::Add(const Element& element, int32_t) {
  constexpr const char* kInvisible = "fill:none;";
  const bool is_text = element.GetType() == Element::e_text;
  if (m_out.hidden) {
    if (is_text) AddGlyphs(element, kInvisible, {});
    return;
  }
  if (IsOutside(element)) return;
  // Gathered before the text is drawn, as it has to clip later content in whichever way it is
  // shown itself.
  if (is_text) m_out.text_clip += PDF::GetTextClip(element, m_out.to_page);
  const GState& state = element.GetGState();
  const std::string blending = GetBlending(state.GetBlendMode());
  std::string effects = blending;
  const std::string mask = state.GetSoftMask() ? DefineMask(state) : "";
  if (!mask.empty()) AppendAttribute(effects, "mask", "url(#" + mask + ")");
  const bool is_expressed = !state.GetSoftMask() || !mask.empty();
  if (is_expressed && AddElement(element, effects)) return;
  // The picture gets the blending but no mask attribute. Invisible glyphs follow so that the text
  // can still be selected.
  AddDrawn(m_shared.options.resolution, blending);
  if (is_text) AddGlyphs(element, kInvisible, {});
}

// False means that markup can't express the element, and Add then draws it.
bool SvgPage::AddElement(const Element& element, const std::string& effects) {
  switch (element.GetType()) {
    case Element::e_text:
      return AddText(element, effects);
    case Element::e_shading:
      return AddShading(element, effects);
    case Element::e_path:
      return AddPath({element.GetPathTypes(), element.GetPathPoints()}, element, element.IsFilled(),
                     element.IsStroked(), effects);
    default:
      return AddImage(element, effects);
  }
}

// Annotations

void SvgPage::AddAnnots(const PDF::Page& source, PDF::OCG::Context* layers) {
  PDF::PageWalk walk(layers);
  m_walk = &walk;
  // The annotations are read from the source and not from a copy, so the copies of the page don't
  // apply to them.
  m_copies = nullptr;
  for (uint32_t i = 0, count = source.GetNumAnnots(); i < count; ++i) {
    try {
      const PDF::Annot annot(source.GetAnnot(i));
      if (!annot.IsValid() || !annot.IsShown(false)) continue;
      AddAnnot(annot, i);
      // The link comes after the appearance and lies over it, so it gets the clicks.
      if (annot.GetType() == PDF::Annot::e_link) AddLink(annot);
    } catch (const Common::Exception&) {  // it is damaged
    }
  }
  m_walk = nullptr;
}

void SvgPage::AddAnnot(const PDF::Annot& annot, uint32_t index) {
  const PDF::ShownAppearance appearance =
      PDF::GetShownAppearance(annot, [this]() -> SDF::Document& { return m_shared.appearances; });
  if (!appearance.form) return;
  Rect rect = appearance.rect;
  rect.Normalize();
  const auto placed = PDF::PlaceAppearance(annot, rect, *appearance.form, m_out.to_page, 1);
  if (!placed) return;
  std::string attributes;
  const bool is_marker = annot.GetType() == PDF::Annot::e_highlight;  // text shows through it
  if (is_marker) attributes += " opacity=\"0.5\"";
  const SDF::Obj* const mode = SDF::FindLive(annot.GetSDFObj(), "BM");
  if (mode && mode->IsName()) attributes += GetBlending(PDF::GetBlendModeFromName(mode->GetName()));
  // Capture gives the appearance its own matrix and levels, so its clips end with it. If it can't
  // be read, the group is still written, but empty.
  const std::string markup = Capture(placed->to_device, m_out.levels.back().box, [&] {
    ClipToBox(placed->box, placed->to_device);
    m_walk->ReadAppearance(*appearance.form, *this);
  });
  m_out.markup += "<g id=\"annot" + std::to_string(index) + "\"" + attributes + ">\n" + markup + "</g>\n";
}

void SvgPage::AddLink(const PDF::Annot& annot) {
  const PDF::Action action = PDF::Link(annot.GetSDFObj()).GetAction();
  if (!action.IsValid() || action.GetType() != PDF::ActionType::URI) return;
  const SDF::Obj* const address = SDF::FindLive(action.GetSDFObj(), SDF::N::URI);
  if (!address || !address->IsString()) return;
  const std::string target = PDF::GetWebAddress(address->GetAsPDFText().ConvertToUtf8());
  if (target.empty()) return;
  Rect area = annot.GetRect().Transform(m_out.to_page);
  area.Normalize();
  // A rectangle with an opacity of 0 still takes clicks, while one without a fill would not; the
  // color itself is never seen.
  m_out.markup += "<a xlink:href=\"" + XMLEscapeAttribute(target) + "\"><rect" + GetBoxAttributes(area) +
                  " opacity=\"0\" fill=\"red\" stroke=\"none\"/></a>\n";
}

}  // namespace qox::SVG
