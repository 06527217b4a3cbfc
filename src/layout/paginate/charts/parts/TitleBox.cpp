/*
 * Measures the text of a title and draws it turned at a given corner. The constructor finds the
 * box and measures it lying flat; a text that is too high is replaced by a shortened label in
 * m_cut. GetSize and FindCorner then work with the turned size, and Draw repeats the form that was
 * measured. The object keeps pointers to the title and its box, so both must outlive it.
 */
#include "layout/paginate/charts/parts/TitleBox.h"

#include <numbers>

#include "layout/elements/PlainText.h"
#include "layout/elements/boxes/Box.h"
#include "layout/paginate/charts/parts/TurnedRoom.h"

namespace qox::Layout {
namespace {

const Box* FindBox(const Chart& chart, uint32_t number) {
  // Children are counted from one. Zero or a number past the last child leaves this null.
  const Element* child = number > 0 ? chart.First() : nullptr;
  while (child && --number > 0) child = child->Next();
  return As<Box>(child);
}

Unit PlaceText(PaginationRun& run, const Box& box, Unit width) {
  return PlaceContent(run, box, nullptr, {.width = width, .height = kEndless}).height;
}

// The format of the first letter, and all letters.
const TextRun* CollectText(const Box& box, std::string& text) {
  const TextRun* first = nullptr;
  for (const Element* element = box.First(); element; element = NextInTree(*element, box)) {
    if (const Paragraph* paragraph = As<Paragraph>(element))
      text += (text.empty() ? "" : "\n") + GetPlainText(*paragraph);
    if (const TextRun* run = As<TextRun>(element); run && !first) first = run;
  }
  return first;
}

}  // namespace

TitleBox::TitleBox(PaginationRun& run, const Chart& chart, const ChartTitle& title, double usual_turn, Vec most)
    : m_title(&title), m_box(FindBox(chart, title.box)), m_turn(title.turn.value_or(usual_turn)) {
  // The limit is given as the title is seen, but the text is measured flat, so the two sides are
  // swapped once the turn is nearer to upright. 0.7 is about the sine of 45 degrees.
  const bool is_on_side = std::abs(std::sin(m_turn * std::numbers::pi / 180)) > 0.7;
  if (m_box) Measure(run, chart, is_on_side ? Vec{most.y, most.x} : most);
}

void TitleBox::Measure(PaginationRun& run, const Chart& chart, Vec most) {
  m_size.x = std::min(MeasureContent(run, *m_box).natural, most.x);
  if (m_size.x <= 0) return;
  // Measuring the height means placing the text, so the state of the page is saved and taken back;
  // otherwise the text would be there twice.
  const PageState before = run.Save();
  m_size.y = PlaceText(run, *m_box, m_size.x);
  run.TakeBack(before);
  if (m_size.y <= most.y) return;
  std::string text;
  const TextRun* first = CollectText(*m_box, text);
  const ResolvedFormat& format = GetChartFormat(run, chart.model, first ? first->style : nullptr);
  m_cut = ChartLabel(run, format, text);
  // At least one line is kept, even if it is too high: 1000 with lines of 300 gives three.
  m_cut.Fit(most.x, static_cast<size_t>(std::max(most.y / std::max(GetLineHeight(run, format), 1), 1)), most.x);
  m_size = m_cut.GetSize();
}

Vec TitleBox::GetSize() const { return GetTurnedSize(m_size, m_turn); }

Vec TitleBox::FindCorner(Vec otherwise, Vec chart_size) const {
  const Vec size = GetSize();
  const auto find = [](const std::optional<double>& part, Unit usual, Unit length, Unit room) {
    const Unit place = part ? static_cast<Unit>(std::lround(std::clamp(*part, 0., 1.) * room)) : usual;
    // Keeps the title within the chart; one larger than the chart begins at 0.
    return std::max(std::min(place, room - length), 0);
  };
  return {find(m_title->place.left, otherwise.x, size.x, chart_size.x),
          find(m_title->place.top, otherwise.y, size.y, chart_size.y)};
}

void TitleBox::Draw(PaginationRun& run, Vec corner) const {
  if (IsEmpty()) return;
  run.drawing.BeginTransform(TurnIntoRoom(m_size, m_turn, corner));
  if (!m_cut.IsEmpty()) {
    // The label stands in for the paragraphs of the box, so it needs a tag of its own here.
    run.drawing.BeginTag({"P", m_box->GetSerial()});
    m_cut.Draw(run.drawing, {});
    run.drawing.EndTag();
  } else {
    // Uses the measured width again, so that the lines break as they did in Measure.
    PlaceText(run, *m_box, m_size.x);
  }
  run.drawing.EndTransform();
}

}  // namespace qox::Layout
