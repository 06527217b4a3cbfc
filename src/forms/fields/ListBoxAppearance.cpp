/*
 * Draws the options of a list box as lines of text, with bars behind the chosen ones. The
 * constructor finds the chosen options; SetFont then settles font and size, and has to come before
 * any drawing. DrawBars and WriteOptions both ask GetLines and GetBaseline, so bars and texts
 * agree as long as the size stays the same between them. The bars must be written first, or they
 * would cover the text.
 */
#include "forms/fields/ListBoxAppearance.h"

#include <cmath>
#include <set>

#include "annots/shapes/ShapePaint.h"
#include "annots/text/AppearanceText.h"
#include "forms/fields/FieldTextLayout.h"
#include "pdf/field/FieldValue.h"

namespace qox::PDF {
namespace {

std::vector<size_t> FindChosen(const Field& field, const ChoiceOptions& options) {
  const SDF::Obj* const value = GetFieldValue(field);
  // The set drops doubles and sorts; GetLines relies on that order for its first line and its
  // binary search.
  std::set<size_t> chosen;
  if (value && value->IsString()) chosen.insert(options.Find(*value));
  if (value && value->IsArray())
    for (size_t i = 0; i < value->Size(); ++i) chosen.insert(options.Find(*value->GetAt(i)));
  chosen.erase(ChoiceOptions::kNone);
  return {chosen.begin(), chosen.end()};
}

}  // namespace

// The box is held by reference and must outlive this object. m_chosen is found with the help of
// m_options, which must stay declared before it.
ListBoxAppearance::ListBoxAppearance(const Widget& widget, const UprightBox& box)
    : m_box(box),
      m_options(widget.GetField()),
      m_border(GetFrameWidth(widget)),
      m_chosen(FindChosen(widget.GetField(), m_options)) {}

UString ListBoxAppearance::GetText() const {
  UString text;
  for (size_t i = 0; i < m_options.Count(); ++i) text += m_options.GetText(i);
  return text;
}

void ListBoxAppearance::SetFont(const Font& font, double size) {
  m_font = font;
  m_size = size;
  if (size > 0) return;
  m_size = 12;
  TextWidths widths(font);
  double widest = 0;
  for (size_t i = 0; i < m_options.Count(); ++i) widest = std::max(widest, widths.Of(m_options.GetText(i).Body()));
  // The widths are those at a size of 1: with 10 for the widest option and a room of 98, 12 points
  // would take 120, so the size becomes 9.
  const double room = m_box.width - 2 * m_border;
  if (widest * m_size > room) m_size = std::max(std::trunc(room / widest), 1.);
}

// A list that is scrolled to its end shows a line less than would fit, unless its last one is nearly whole.
std::vector<ListBoxAppearance::Line> ListBoxAppearance::GetLines() const {
  const double room = std::clamp((m_box.height - 2 * m_border) / (m_size * kLineHeight), 0., 1e6);
  const auto visible = static_cast<size_t>(std::ceil(room));
  const size_t count = m_options.Count();
  size_t first = m_chosen.empty() ? 0 : m_chosen.front();
  size_t shown = visible;
  // With ten options, index 8 the first chosen and room for 4.3 lines, only two would be left to
  // show. So the cut fifth line is dropped and the list starts at index 6. The first chosen one
  // stays in view, as the start only moves up the list.
  if (first && visible > count - first) {
    // The 0.001 makes a room of 3.9995 count as four whole lines, not as three and a nearly whole
    // one.
    if (room - std::trunc(room + 0.001) < 0.85 && shown > 1) --shown;
    first = count - std::min(count, shown);
  }
  std::vector<Line> lines;
  for (size_t i = first; i < count && lines.size() < shown; ++i)
    lines.push_back({m_options.GetText(i), std::ranges::binary_search(m_chosen, i)});
  return lines;
}

double ListBoxAppearance::GetBaseline(size_t line) const {
  const double advance = m_size * kLineHeight;
  // Lines hang from the top of the box. In a box lower than one line, the first is placed from the
  // bottom edge instead.
  return m_box.height - std::min(m_box.height, advance) - 1.5 - static_cast<double>(line) * advance;
}

void ListBoxAppearance::DrawBars(AppearanceStream& appearance) const {
  const double depth = m_size * std::abs(m_font.GetDescent()) / 1000;
  const std::vector<Line> lines = GetLines();
  ElementBuilder builder;  // the other one has the colour of the text
  static const ColorPt bar_color(0.6, 0.75, 0.85);
  SetFillColor(builder.Path().State(), bar_color, 3);
  for (size_t i = 0; i < lines.size(); ++i) {
    if (!lines[i].is_chosen) continue;
    Element& bar =
        builder.CreateRect(m_border, GetBaseline(i) - depth, m_box.width - 2 * m_border, m_size * kLineHeight);
    bar.SetPathFill(true);
    bar.SetPathStroke(false);
    appearance.writer.WriteElement(bar);
  }
}

void ListBoxAppearance::WriteOptions(AppearanceStream& appearance) const {
  GState& state = appearance.builder.Path().State();
  state.SetFont(m_font, m_size);
  const ColorSpace space = state.GetFillColorSpace();
  // Black would stay on for the lines after a chosen one, so the field's own colour is kept to be
  // set again.
  const ColorPt color = state.GetFillColor();
  const std::vector<Line> lines = GetLines();
  for (size_t i = 0; i < lines.size(); ++i) {
    if (lines[i].is_chosen) {
      SetFillColor(state, ColorPt(0), 1);
    } else {
      state.SetFillColorSpace(space);
      state.SetFillColor(color);
    }
    WriteTextLine(ToDrawnOrder(lines[i].text), m_font, {m_border + 2, GetBaseline(i)}, appearance);
  }
}

}  // namespace qox::PDF
