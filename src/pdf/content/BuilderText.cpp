// Text of elements. An array that is shown, as in [(A) 120 (W)], makes one element for each string; a number moves the
// next string by thousandths of the font size.
#include "pdf/content/ElementBuilderImpl.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

void ElementBuilderImpl::BeginText() {
  m_in_text = true;
  MoveTextTo({});
  m_has_text_matrix = false;
  m_line_offset = {};
  m_metrics.length = 0;
  Complete(e_text_begin);
}

void ElementBuilderImpl::EndText() {
  m_in_text = false;
  Complete(e_text_end);
}

void ElementBuilderImpl::SetFont(const Font& font, double size) {
  RescaleAdjustment(size);
  State().SetFont(font, size);
}

void ElementBuilderImpl::SetFontObj(SDF::Obj* dictionary, double size) {
  RescaleAdjustment(size);
  State().SetFontObj(dictionary, size);
}

// The adjustment behind the last text was measured by the old font size.
void ElementBuilderImpl::RescaleAdjustment(double new_size) {
  if (new_size != 0) m_trailing_adjustment *= State().GetFontSize() / new_size;
}

void ElementBuilderImpl::SetTextMatrix(const Matrix2D& matrix) {
  m_text_matrix = matrix;
  m_has_text_matrix = true;
}

void ElementBuilderImpl::MoveTextTo(const Matrix2D& matrix) {
  SetTextMatrix(matrix);
  MoveLineTo({0, 0});
}

void ElementBuilderImpl::MoveLineTo(Point place) {
  m_line = m_pen = place;
  m_trailing_adjustment = m_pending_adjustment = 0;
}

void ElementBuilderImpl::NewLine(double dx, double dy) {
  m_line_offset = {dx, dy};
  MoveLineTo({m_line.x + dx, m_line.y + dy});
  m_shows_on_new_line = false;
  Complete(e_text_new_line);
}

void ElementBuilderImpl::StartText(SDF::ObjHolder text) {
  m_is_array = m_has_offset = false;
  m_shaped_length = 0;
  m_text_data = {};
  m_text = std::move(text);
}

void ElementBuilderImpl::ShowText(SDF::ObjHolder string) {
  if (!State().GetFontObj()) return;
  StartText(std::move(string));
  StartRun(SDF::BytesOf(*m_text));
}

void ElementBuilderImpl::ShowTextOnNewLine(SDF::ObjHolder string) {
  NewLine();
  StartText(std::move(string));
  m_shows_on_new_line = State().GetFontObj() != nullptr;
}

void ElementBuilderImpl::ShowTextArray(SDF::ObjHolder array, double length) {
  if (!State().GetFontObj()) return;
  StartText(std::move(array));
  m_is_array = true;
  m_shaped_length = length;
  m_next_item = 0;
  StartNextRun();
}

// Goes on to the next string of the array. What moves text behind the last one, moves the next text.
bool ElementBuilderImpl::StartNextRun() {
  m_has_offset = false;
  const SDF::Obj& array = *m_text;
  double adjustment = 0;
  while (m_next_item < array.Size()) {
    const SDF::Obj& item = *array.GetAt(m_next_item++);
    if (item.IsString()) {
      m_pending_adjustment += adjustment;
      StartRun(SDF::BytesOf(item));
      return true;
    }
    if (item.IsNumber()) {
      adjustment += item.GetNumber();
      State().MarkChanged(GState::e_text_pos_adjustment);
    } else if (item.IsArray()) {
      adjustment = 0;
      TakeOffset(item);
    }
  }
  m_trailing_adjustment += adjustment;
  return false;
}

// [dx dy (text)]: where the next string is, and what it stands for.
void ElementBuilderImpl::TakeOffset(const SDF::Obj& item) {
  const size_t size = item.Size();
  if (size < 2 || size > 3 || !item.GetAt(0)->IsNumber() || !item.GetAt(1)->IsNumber()) return;
  m_has_offset = true;
  m_offset = {item.GetAt(0)->GetNumber(), item.GetAt(1)->GetNumber()};
  m_offset_string = size == 3 && item.GetAt(2)->IsString() ? item.GetAt(2) : nullptr;
}

void ElementBuilderImpl::StartRun(StringRef text) {
  m_text_data = text;
  m_start = m_pen;
  m_pos_adjustment = std::exchange(m_trailing_adjustment, 0) + std::exchange(m_pending_adjustment, 0);
  Complete(e_text);
  UpdateTextMetrics();
}

void ElementBuilderImpl::GetStartPoint(double& x, double& y) const {
  const Point& point = m_type == e_path ? m_path_start : m_start;
  x = point.x;
  y = point.y;
}

void ElementBuilderImpl::GetCurrentPoint(double& x, double& y) const {
  const Point& point = m_type == e_path ? m_path_end : m_pen;
  x = point.x;
  y = point.y;
}

bool ElementBuilderImpl::NextTextArrayRun() {
  if (!IsTextArrayRun()) return false;
  Prepare();
  return IsTextArrayRun();
}

// A string of an array changes in its place.
void ElementBuilderImpl::SetTextData(StringRef text) {
  SDF::Obj* shown = m_text.get();
  if (m_is_array && m_next_item > 0) {
    shown = m_text->GetAt(m_next_item - 1);
    if (!shown->IsString()) return;
    shown->SetString(text.Bytes(), text.size());
  } else {
    m_text.reset(shown = new SDF::Str(text));
  }
  m_text_data = SDF::BytesOf(*shown);
  m_metrics.places.clear();  // they were those of other bytes
  m_metrics.code_sizes.clear();
}

}  // namespace qox::PDF
