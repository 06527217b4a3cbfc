/*
 * Draws the annotations of a page one by one: the appearance first, or a border for links without
 * one, then the marks of form fields over it. FindAppearance says what to draw and PlaceAppearance
 * where; FindArea asks the same two, so that its area matches what Draw paints. The reader, the
 * renderer, the layers and the options belong to the rasterizer, which must outlive the painter
 * and is prepared in the constructor.
 */
#include "render/draw/AnnotPainter.h"

#include "pdf/annot/Widget.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/ocg/Context.h"
#include "render/draw/AnnotPlacement.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

bool IsSigned(const Field& field) {
  // The value may come from a parent field. One without Contents doesn't count as signed.
  Obj* node = field.GetSDFObj();
  return SDF::FindLive(acroforms::FindInheritableAttribute(node, N::V), N::Contents);
}

}  // namespace

AnnotPainter::AnnotPainter(PDFRasterizer& rasterizer, Page page, const PixelTarget& target, const Matrix2D& device,
                           const Rect& box, PDFRasterizer::CancelFlag cancel)
    : m_rasterizer(rasterizer), m_page(page), m_target(target), m_device(device), m_box(box), m_cancel(cancel) {
  // The renderer gets the same flag that stops DrawAll between annotations, so a long appearance
  // can be given up too.
  rasterizer.PrepareRenderer(cancel);
}

void AnnotPainter::DrawAll() {
  DrawAll(m_page);
  // The page with the same index in the second document comes last, so its annotations lie on top.
  // If there is no valid page, the overload below draws nothing.
  if (const auto& comments = m_rasterizer.m_options.comments) DrawAll(comments->FindPage(m_page.GetIndex()));
}

void AnnotPainter::DrawAll(const Page& page) {
  const uint32_t count = page.IsValid() ? page.GetNumAnnots() : 0;
  for (uint32_t i = 0; i < count && !(m_cancel && *m_cancel); ++i) {
    // Caught for each annotation, so that a broken one is reported and the next ones are still
    // drawn.
    try {
      if (const Annot annot(page.GetAnnot(i)); annot.IsValid()) Draw(annot);
    } catch (const Common::Exception& error) {
      m_rasterizer.Report(error.what());
    }
  }
}

bool AnnotPainter::Draw(Annot annot) {
  OCG::Context* const layers = m_rasterizer.m_layers;
  if (m_rasterizer.IsHidden(*annot.GetSDFObj()) || !annot.IsShown(m_rasterizer.m_options.print_mode)) return false;
  // Without a layer context the annotation is shown whatever layer it belongs to.
  if (const Obj* layer = annot.GetOptionalContent(); layer && layers && !layers->IsVisible(layer)) return false;
  const ShownAppearance appearance = FindAppearance(annot);
  Rect common;
  if (!common.IntersectRect(appearance.rect, m_box)) return false;

  // Without a form only links draw something here. A form field may still get its marks below, and
  // either of them makes the result true.
  bool is_drawn =
      appearance.form ? DrawAppearance(annot, appearance) : annot.GetType() == Annot::e_link && DrawLinkBorder(annot);
  if (m_rasterizer.m_options.highlight_fields && annot.GetType() == Annot::e_widget)
    is_drawn |= DrawFieldMarks(Widget(annot));
  return is_drawn;
}

Rect AnnotPainter::FindArea(Annot annot) {
  const ShownAppearance appearance = FindAppearance(annot);
  Rect rect = appearance.rect;
  const bool is_widget = annot.GetType() == Annot::e_widget;
  // DrawFieldMarks strokes that border 2 points wide along the rectangle, so half of it, 1 point,
  // is outside.
  if (is_widget) rect.Inflate(1, 1);  // the border of fields that must be filled in lies outside
  const Rect area = BoxOf(ToQuad(rect, m_device));
  const auto place = appearance.form ? PlaceAppearance(annot, appearance.rect, *appearance.form, m_device,
                                                       m_rasterizer.m_options.device_scale)
                                     : std::nullopt;
  if (!place) return area;
  const Rect drawn = BoxOf(ToQuad(place->box, place->to_device));
  // The marks follow the rectangle and the appearance follows its placement, so a form field needs
  // both.
  return is_widget ? Unite(drawn, area) : drawn;
}

// The borders of links are drawn without an appearance.
ShownAppearance AnnotPainter::FindAppearance(Annot annot) {
  if (annot.GetType() == Annot::e_link) return {annot.FindAppearance(), annot.GetRect()};
  return GetShownAppearance(annot, [this]() -> SDF::Document& {
    // Made when first needed and kept as a member, because the appearances in it must last until
    // they are drawn.
    if (!m_scratch) m_scratch = MakeRef<SDF::Document>();
    return *m_scratch;
  });
}

bool AnnotPainter::DrawAppearance(Annot annot, const ShownAppearance& appearance) {
  const auto place =
      PlaceAppearance(annot, appearance.rect, *appearance.form, m_device, m_rasterizer.m_options.device_scale);
  if (!place) return false;
  // The form is read only while `content` lives, so it has to stay in scope until Render is done.
  const auto content = m_rasterizer.m_reader.ScopedBegin(*appearance.form, m_page.FindInheritedAttribute(N::Resources),
                                                         m_rasterizer.m_layers, true);
  // Two limits apply: the form's own box, in its space, and the painter's box, in pixels.
  const PixelBox clip = PixelsOf(BoxOf(ToQuad(m_box, m_device)));
  m_rasterizer.m_page.Render(m_target, m_rasterizer.m_reader, place->to_device, place->box, &clip);
  return true;
}

bool AnnotPainter::DrawLinkBorder(Annot link) {
  const BorderStyle style = link.GetBorderStyle();
  if (!(style.width > 0)) return false;
  Rect rect = link.GetRect();
  // The stroke runs along the middle of its path, so with a width of 2 the border covers 1 to 3
  // points inside the rectangle.
  rect.Inflate(-style.width, -style.width);
  DrawBorder({m_target, m_device, m_box, m_rasterizer.m_page}, rect, link.GetColorAsRGB(), style);
  return true;
}

bool AnnotPainter::DrawFieldMarks(Widget widget) {
  const Field field = widget.GetField();
  const bool is_signature = field.GetType() == Field::e_signature;
  // Fields that can't be filled in any more, being read-only or signed, get no marks.
  if (field.GetFlag(Field::e_read_only) || (is_signature && IsSigned(field))) return false;

  const Rect rect = widget.GetRect();
  Rect inner = rect;
  const double border = widget.GetBorderStyle().width;
  // The highlight leaves out the field's own border. A border without color components takes no
  // room away.
  if (border > 0 && widget.GetBorderColorCompNum()) inner.Inflate(-border, -border);
  MarkCanvas canvas{m_target, m_device, m_box, m_rasterizer.m_page};
  DrawHighlight(canvas, inner,
                is_signature ? m_rasterizer.m_options.signature_color : m_rasterizer.m_options.field_color);
  const bool is_list = field.GetType() == Field::e_choice && field.GetFlag(Field::e_combo);
  if (is_list && m_rasterizer.m_options.draw_ui_elements)
    DrawListMarker(canvas, inner, m_rasterizer.m_options.device_scale);

  if (field.GetFlag(Field::e_required)) {
    // The highlight and the marker are done by now, so the clip can be changed. The margin of 1
    // leaves room for the outer half of the border, but not beyond the painter's box.
    canvas.clip.IntersectRect(m_box, Rect(rect.x1 - 1, rect.y1 - 1, rect.x2 + 1, rect.y2 + 1));
    DrawBorder(canvas, rect, m_rasterizer.m_options.required_border_color, {.width = 2},
               field.GetType() == Field::e_radio);
  }
  return true;
}

}  // namespace qox::PDF
