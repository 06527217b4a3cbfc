/*
 * Writes rectangles, matrices and the attributes of a pen, each with a leading blank so that they
 * can be appended to an open tag. AppendPen() settles the width first, since the miter limit and
 * the dashes are both adjusted to the width that is really written.
 */
#include "convert/xps/write/XpsMarkup.h"

#include <algorithm>
#include <cmath>

namespace qox::XPS {

void AppendRect(std::string& out, const char* name, const Rect& r, int decimals) {
  out.append(" ").append(name).append("=\"");
  for (const double value : {r.x1, r.y1, r.x2 - r.x1, r.y2 - r.y1}) {
    AppendNumber(out, value, decimals);
    out += ',';
  }
  // Replaces the last comma. The corners (10, 20) and (110, 50) give "10,20,100,30".
  out.back() = '"';
}

void AppendMatrix(std::string& out, const char* name, const Matrix2D& m) {
  if (m.IsIdentity()) return;
  out.append(" ").append(name).append("=\"");
  for (const double value : {m.m_a, m.m_b, m.m_c, m.m_d}) {
    AppendNumber(out, value, 8);
    out += ',';
  }
  AppendNumber(out, m.m_h);
  out += ',';
  AppendNumber(out, m.m_v);
  out += '"';
}

namespace {

// Lengths are multiples of the width.
void AppendDashes(std::string& out, const PDF::GState& state, double width) {
  const auto dashes = state.GetDashes();
  // Dashes are divided by the width, so it must be above 0; a pattern without any positive length
  // is written as a solid line.
  if (dashes.empty() || !(width > 0) || std::ranges::all_of(dashes, [](double d) { return !(d > 0); })) return;
  out += " StrokeDashArray=\"";
  // An odd pattern is written twice to make it even: a single 3 with a width of 2 becomes "1.5
  // 1.5".
  const bool is_odd = dashes.size() % 2;  // then lines and gaps change places each time
  for (int round = 0; round <= is_odd; ++round) {
    for (const double dash : dashes) {
      AppendNumber(out, std::max(dash, 0.) / width, 5);
      out += ' ';
    }
  }
  out.back() = '"';
  if (state.GetPhase() != 0) AppendAttribute(out, "StrokeDashOffset", state.GetPhase() / width, 5);
}

}  // namespace

void AppendPen(std::string& out, const PDF::GState& state, const PenOptions& options) {
  constexpr const char* kCaps[] = {nullptr, "Round", "Square"};
  constexpr const char* kJoins[] = {nullptr, "Round", "Bevel"};
  double width = std::abs(state.GetLineWidth()) * options.unit, miter = state.GetMiterLimit();
  if (width == 0 || (options.thickens && width < options.thinnest)) {
    // A width of 0.1 with limit 10, raised to 0.5, gets the limit 0.1 * 10 / 0.5 = 2.
    miter = std::max(1., width * miter / options.thinnest);  // corners stay as long as they were
    width = options.thinnest;
  }
  AppendAttribute(out, "StrokeThickness", width, 6);
  if (const uint32_t cap = state.GetLineCap(); cap == 1 || cap == 2)
    for (const char* const end : {"StrokeStartLineCap", "StrokeEndLineCap", "StrokeDashCap"})
      AppendAttribute(out, end, kCaps[cap]);
  const uint32_t join = state.GetLineJoin();
  if (join == 1 || join == 2) {
    AppendAttribute(out, "StrokeLineJoin", kJoins[join]);
  } else if (miter != 10) {
    AppendAttribute(out, "StrokeMiterLimit", std::max(1., miter));
  }
  // Dashes and phase are in the state's lengths, so the width is brought back to them.
  AppendDashes(out, state, width / options.unit);
}

}  // namespace qox::XPS
