/*
 * Lays changed values over an element that stays as it is. SetElement binds the shadow to its
 * source and drops earlier overrides; from then on a getter returns what was set or else asks the
 * source. The graphics state shares the source's values until Change copies them. New text is
 * measured only by UpdateTextMetrics, and until then places, length and end point are the
 * source's.
 */
#include "pdf/content/ShadowElement.h"

#include "pdf/colour/Shading.h"

namespace qox::PDF {

void GStateShadow::SetSource(GState& state) noexcept {
  if (m_now == &m_own) m_own = {};  // it may hold fonts and colour spaces
  m_source = &state;
  m_now = state.m_now;
}

// Copies all values at the first change; later ones go to the same copy, and changes of the source
// no longer show.
GState::Values* GStateShadow::Change(Attribute) {
  if (m_now != &m_own) {
    m_own = *m_now;
    m_now = &m_own;
  }
  return &m_own;
}

// Without own values there is nothing to undo, as m_now still points to the source's.
void GStateShadow::ResetTransform() {
  if (m_now == &m_own) m_own.transform = m_source->GetTransform();
}

void GStateShadow::SetCTM(const Matrix2D& ctm) {
  Values& own = *Change(e_transform);
  own.ctm = ctm;
  own.transform = {};
}

// Elements are many, and hardly one is changed.
void ShadowElement::SetElement(Element& source) {
  m_source = &source;
  m_state.SetSource(source.GetGState());
  m_denies_text_matrix = false;
  m_clip = m_stroke = m_fill = m_winding_fill = m_clip_winding = m_interpolate = std::nullopt;
  m_codes.reset();
  m_points.reset();
  m_object = nullptr;
  m_text.reset();
  m_text_matrix.reset();
  m_adjustment.reset();
  m_line_offset.reset();
  m_metrics.reset();
}

std::span<const uint8_t> ShadowElement::GetPathTypes() const {
  return m_codes ? std::span<const uint8_t>(*m_codes) : m_source->GetPathTypes();
}

std::span<const double> ShadowElement::GetPathPoints() const {
  return m_points ? std::span<const double>(*m_points) : m_source->GetPathPoints();
}

Shading ShadowElement::GetShading() const { return m_source->GetShading(); }

const Matrix2D& ShadowElement::GetTextMatrix() const {
  return m_text_matrix ? *m_text_matrix : m_source->GetTextMatrix();
}

// The denial is used up by the first call, even though the method is const.
bool ShadowElement::HasTextMatrix() const {
  if (std::exchange(m_denies_text_matrix, false)) return false;
  return m_text_matrix || m_source->HasTextMatrix();
}

void ShadowElement::GetNewTextLineOffset(double& dx, double& dy) const {
  if (!m_line_offset) return m_source->GetNewTextLineOffset(dx, dy);
  dx = m_line_offset->x;
  dy = m_line_offset->y;
}

void ShadowElement::SetTextData(StringRef text) {
  m_text = text.ToStdString();
  // The old places and code sizes fit only the text they were measured from.
  m_metrics.reset();
}

void ShadowElement::UpdateTextMetrics() {
  Point start;
  GetStartPoint(start.x, start.y);
  if (!m_text) m_text = GetTextData().ToStdString();  // which may have to become longer
  m_metrics.emplace();
  ComputeTextMetrics(m_state, *m_text, GetPosAdjustment(), start, *m_metrics);
  // The added zeros complete a last code that was cut off; the iterator would otherwise read past
  // the end.
  if (m_metrics->bytes > m_text->size()) m_text->resize(m_metrics->bytes);
}

CharIterator ShadowElement::GetCharIterator() const {
  if (!m_metrics) return m_source->GetCharIterator();
  // m_text is set here, because UpdateTextMetrics fills it before it creates the metrics.
  return {m_metrics->places, m_metrics->code_sizes, *m_text};
}

void ShadowElement::GetCurrentPoint(double& x, double& y) const {
  if (!m_metrics) return m_source->GetCurrentPoint(x, y);
  x = m_metrics->end.x;
  y = m_metrics->end.y;
}

}  // namespace qox::PDF
