// The paths of recorded drawings, with the colours and lines that are set before them. A path goes on until something
// else is drawn or set.
#pragma once

#include "convert/records/DrawingRecords.h"
#include "layout/drawing/Shape.h"

namespace qox::PDF {

class RecordedPaths {
public:
  RecordedPaths();

  // Whether AddStep or SetPaint takes records of this kind. Steps move the pen.
  static bool IsPath(RecordKind kind) { return kind >= RecordKind::move && kind <= RecordKind::rect; }
  static bool IsPaint(RecordKind kind) { return kind >= RecordKind::setting && kind <= RecordKind::dashes; }

  void AddStep(const DrawingRecord& record, Layout::Vec& pen);
  void SetPaint(const DrawingRecord& record, Layout::Vec pen);  // of paths that begin later

  Layout::Blend GetBlend() const { return m_paint.blend; }

  // The path that has waited; null when there is none. It is seen from where it began.
  std::shared_ptr<const Layout::Shape> Take(Layout::Vec& begin);

private:
  void Begin(Layout::Vec pen);
  void AddArc(const DrawingRecord& record, Layout::Vec& pen);
  void SetValue(const DrawingRecord& record);
  static std::shared_ptr<const Layout::Gradient> ReadGradient(const DrawingRecord& record);

  Layout::Shape m_path;  // without steps while none waits
  Layout::Vec m_begin;
  Layout::Vec m_part_begin;  // of what a close ends
  bool m_has_only_rects = false;

  struct Gradient {
    std::shared_ptr<const Layout::Gradient> gradient;
    Layout::Vec pen;  // when it was set
  };
  Layout::Shape m_paint;  // without a path
  Gradient m_fill, m_stroke;
};

// What the records of a path enclose, seen from the pen.
Layout::Shape ReadClip(StringRef records, Layout::Vec pen);

}  // namespace qox::PDF
