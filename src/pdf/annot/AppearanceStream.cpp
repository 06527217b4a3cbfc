/*
 * Collects the drawing of an appearance in a stream and turns it into a form. The constructor
 * opens the writer, on the target if the options have one, otherwise in the annotation's document.
 * Content then goes through `builder` and `writer` until End closes the stream and adds the form's
 * entries. Install calls End itself, so a caller uses one or the other, and once.
 */
#include "pdf/annot/AppearanceStream.h"

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

SDF::Document& GetDocOf(const Obj& object) {
  QOX_REQUIRE(object.GetDoc(), "The annotation belongs to no document");
  return *object.GetDoc();
}

}  // namespace

AppearanceStream::AppearanceStream(Annot annot, const RefreshOptions& options)
    : m_annot(annot), m_target(options.target), m_doc(GetDocOf(m_target ? *m_target : *annot.GetSDFObj())) {
  if (m_target)
    writer.BeginOnObj(*m_target, true, &m_resources);
  else
    writer.Begin(m_doc, true, &m_resources);
}

void AppearanceStream::BeginGroup(const Matrix2D& place) {
  Element& group = builder.CreateGroupBegin();
  writer.WriteElement(group);
  // The transform is written after the group's begin, so it belongs to the group and ends with it.
  builder.Path().State().SetTransform(place);
  writer.WriteGStateChanges(group);
}

Obj& AppearanceStream::End(const Rect& box, const Matrix2D& matrix) {
  Obj& form = *writer.End();
  MakeForm(form, box);
  // A target may still have a /Matrix from earlier use, which would distort the new content; so an
  // identity matrix erases it.
  if (!matrix.IsIdentity())
    form.PutMatrix(N::Matrix, matrix);
  else if (m_target)
    form.Erase(N::Matrix);
  return form;
}

Obj& AppearanceStream::Install(const Rect& rect, const Rect& box, const Matrix2D& matrix) {
  Obj& form = End(box, matrix);
  if (m_target) {
    form.PutRect(kWantedRect, rect);
  } else {
    m_annot.SetAppearance(form);
    if (!m_annot.GetRect().Equals(rect)) m_annot.SetRect(rect);
  }
  return form;
}

void MakeForm(Obj& stream, const Rect& box) {
  stream.PutName(N::Subtype, N::Form);
  stream.PutNumber(N::FormType, 1);
  stream.PutName(N::Type, N::XObject);
  stream.PutRect(N::BBox, box);
}

Element& CreateBorderRect(const Rect& r, const BorderStyle& border, ElementBuilder& builder,
                          const RefreshOptions& options) {
  // `hr` and `vr` are radii, while ArcTo takes the box of the whole ellipse, hence the doubling.
  // With x2 = 100 and hr = 10, the lower right box spans 80 to 100, and its arc runs from x = 90
  // at the bottom to x = 100 at the side.
  const double hr = border.hr, vr = border.vr, width = 2 * hr, height = 2 * vr;
  if (!options.round_corners || hr < 0.1 || vr < 0.1) return builder.CreateRect(r.x1, r.y1, r.x2 - r.x1, r.y2 - r.y1);
  builder.PathBegin();
  ElementBuilderImpl& path = builder.Path();
  path.MoveTo(r.x1 + hr, r.y1);
  path.LineTo(r.x2 - hr, r.y1);
  path.ArcTo(r.x2 - width, r.y1, width, height, 270, 90);
  path.LineTo(r.x2, r.y2 - vr);
  path.ArcTo(r.x2 - width, r.y2 - height, width, height, 0, 90);
  path.LineTo(r.x1 + hr, r.y2);
  path.ArcTo(r.x1, r.y2 - height, width, height, 90, 90);
  path.LineTo(r.x1, r.y1 + vr);
  path.ArcTo(r.x1, r.y1, width, height, 180, 90);
  path.ClosePath();
  return builder.PathEnd();
}

}  // namespace qox::PDF
