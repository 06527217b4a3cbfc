#include "render/draw/AnnotPainter.h"

#include "pdf/field/Field.h"
#include "pdf/ocg/Context.h"
#include "render/draw/AnnotPlacement.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

ColorPt GetRGB(const Obj* color) {
  ColorPt rgb;
  const size_t count = color ? color->Size() : 0;
  if (count == 0) return rgb;
  ColorPt given;
  for (size_t i = 0; i < std::min<size_t>(count, 4); ++i)
    if (color->GetAt(i)->IsNumber()) given[static_cast<int>(i)] = color->GetAt(i)->GetNumber();
  const ColorSpace space = count == 1   ? ColorSpace::CreateDeviceGray()
                           : count == 3 ? ColorSpace::CreateDeviceRGB()
                                        : ColorSpace::CreateDeviceCMYK();
  space.Convert2RGB(given, rgb);
  return rgb;
}

bool IsSigned(const Field& field) {
  Obj* node = field.GetSDFObj();
  return SDF::FindLive(acroforms::FindInheritableAttribute(node, N::V), N::Contents);
}

}  // namespace

AnnotPainter::AnnotPainter(PDFRasterizer& rasterizer, Page page, const PixelTarget& target, const Matrix2D& device,
                           const Rect& box, PDFRasterizer::CancelFlag cancel)
    : m_rasterizer(rasterizer), m_page(page), m_target(target), m_device(device), m_box(box), m_cancel(cancel) {
  rasterizer.PrepareRenderer(cancel);
}

void AnnotPainter::DrawAll() {
  const uint32_t count = m_page.GetNumAnnots();
  for (uint32_t i = 0; i < count && !(m_cancel && *m_cancel); ++i) {
    try {
      if (Obj* annot = m_page.GetAnnot(i); annot && annot->IsDict()) Draw(*annot);
    } catch (const Common::Exception& error) {
      m_rasterizer.Report(error.what());
    }
  }
}

bool AnnotPainter::Draw(Obj& annot) {
  OCG::Context* const layers = m_rasterizer.m_layers;
  if (m_rasterizer.IsHidden(annot) || !IsAnnotShown(annot, m_rasterizer.m_options.print_mode)) return false;
  if (const Obj* layer = annot.FindObj(N::OC); layer && layers && !layers->IsVisible(layer)) return false;
  Rect common;
  if (!common.IntersectRect(GetAnnotRect(annot), m_box)) return false;

  Obj* const appearance = FindAppearance(annot);
  bool is_drawn = appearance ? DrawAppearance(annot, *appearance)
                             : SDF::HasName(&annot, N::Subtype, "Link") && DrawLinkBorder(annot);
  if (m_rasterizer.m_options.highlight_fields && Field(&annot).IsAnnot()) is_drawn |= DrawFieldMarks(annot);
  return is_drawn;
}

bool AnnotPainter::DrawAppearance(const Obj& annot, Obj& appearance) {
  const auto place = PlaceAppearance(annot, appearance, m_device, m_rasterizer.m_options.device_scale);
  if (!place) return false;
  const auto content = m_rasterizer.m_reader.ScopedBegin(appearance, m_page.FindInheritedAttribute(N::Resources),
                                                         m_rasterizer.m_layers, true);
  m_rasterizer.m_page.Render(m_target, m_rasterizer.m_reader, place->to_device, place->box);
  return true;
}

bool AnnotPainter::DrawLinkBorder(const Obj& link) {
  const BorderStyle style = GetBorderStyle(link);
  if (!(style.width > 0)) return false;
  Rect rect = GetAnnotRect(link);
  rect.Inflate(-style.width, -style.width);
  DrawBorder({m_target, m_device, m_box, m_rasterizer.m_page}, rect, GetRGB(SDF::FindArray(&link, N::C)), style);
  return true;
}

bool AnnotPainter::DrawFieldMarks(Obj& widget) {
  const Field field(&widget);
  const bool is_signature = field.GetType() == Field::e_signature;
  if (field.GetFlag(Field::e_read_only) || (is_signature && IsSigned(field))) return false;

  const Rect rect = GetAnnotRect(widget);
  Rect inner = rect;
  const double border = GetBorderStyle(widget).width;
  const Obj* color = SDF::FindArray(SDF::FindDict(&widget, N::MK), "BC");
  if (border > 0 && color && color->Size()) inner.Inflate(-border, -border);
  MarkCanvas canvas{m_target, m_device, m_box, m_rasterizer.m_page};
  DrawHighlight(canvas, inner, is_signature ? ColorPt(0.83, 0.76, 1) : ColorPt(0.87, 0.894, 1));
  const bool is_list = field.GetType() == Field::e_choice && field.GetFlag(Field::e_combo);
  if (is_list && m_rasterizer.m_options.draw_ui_elements)
    DrawListMarker(canvas, inner, m_rasterizer.m_options.device_scale);

  if (field.GetFlag(Field::e_required)) {
    canvas.clip.IntersectRect(m_box, Rect(rect.x1 - 1, rect.y1 - 1, rect.x2 + 1, rect.y2 + 1));
    DrawBorder(canvas, rect, ColorPt(1, 0, 0), {.width = 2}, field.GetType() == Field::e_radio);
  }
  return true;
}

}  // namespace qox::PDF
