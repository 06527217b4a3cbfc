/*
 * Measures text by laying it out in a document of its own. Content is put on the desk, the body of
 * that document; TakeWidth or TakeHeight measures it and clears the desk, so it has to be added
 * again for a second measurement. GetLineHeight asks the font alone and needs no content.
 */
#include "ooxml/sheet/cells/TextMeter.h"

namespace qox::Sheets {

using Layout::Unit;

namespace {

std::shared_ptr<Layout::FontChooser> MakeFonts(RunInfo& info) {
  return std::make_shared<Layout::FontChooser>(info, Layout::DocumentKind::sheet);
}

}  // namespace

TextMeter::TextMeter(RunInfo& info) : m_run(m_document, info, m_totals, MakeFonts(info)) {
  m_document.made_for = Layout::DocumentKind::sheet;
}

void TextMeter::Clear() {
  while (GetDesk().Last()) GetDesk().Take(*GetDesk().Last());
  m_run.styles.ForgetMany();
}

Unit TextMeter::TakeWidth() {
  Unit width = 0;
  for (const Layout::Element* element = GetDesk().First(); element; element = element->Next())
    width = std::max(width, MeasureContent(m_run, *element).natural);
  Clear();
  return width;
}

Unit TextMeter::TakeHeight(Unit width) {
  // Placing content changes the state of the run; it is taken back so that one measurement doesn't
  // affect the next.
  const Layout::PageState before = m_run.Save();
  Unit height = 0;
  for (const Layout::Element* element = GetDesk().First(); element; element = element->Next())
    height += PlaceContent(m_run, *element, nullptr, {.width = width, .height = Layout::kEndless}).height;
  m_run.TakeBack(before);
  Clear();
  return height;
}

Unit TextMeter::MeasureWidth(StringRef text, const std::shared_ptr<Layout::Style>& style) {
  GetDesk().Add<Layout::Paragraph>(style).Add<Layout::TextRun>(text.ToStdString(), style);
  return TakeWidth();
}

Unit TextMeter::GetLineHeight(const std::shared_ptr<Layout::Style>& style) {
  const Layout::FontHeight& height = m_run.fonts.GetHeight(m_run.fonts.Keep(m_run.styles.Get(style).text));
  return height.line_ascent + height.line_descent;
}

}  // namespace qox::Sheets
