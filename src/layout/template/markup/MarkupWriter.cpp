/*
 * Builds paragraphs, lists and tables at the place that m_flow describes: a parent node, the
 * element to insert before, a style and the number of lists that lie outside. Text goes into
 * m_paragraph while m_is_open is set; the end of a paragraph, item or list clears that flag, and
 * the next text begins a new paragraph when it needs one. BeginTable puts the flow aside in
 * m_tables, each cell becomes the flow in turn, and EndTable brings the outer one back. AddRow and
 * AddCell rely on an open table, BeginItem and EndList on an open list.
 */
#include "layout/template/markup/MarkupWriter.h"

#include <algorithm>

#include "layout/template/TemplateErrors.h"

namespace qox::Layout {
namespace {

constexpr Unit kListStep = 1440, kMarkerRoom = 720;
constexpr uint32_t kMostLevels = 9;  // lists that lie deeper look like those around them: a page has no room
constexpr double kHeadingSizes[] = {24, 18, 13.5, 12, 10, 7.5};
constexpr uint32_t kRuleColor = 0xFF808080;
constexpr Unit kRuleWidth = 60, kCellPadding = 80;
constexpr uint32_t kMostColumns = 1000, kMostRows = 65534, kMostCells = 1'000'000;

std::shared_ptr<Style> Derive(const std::shared_ptr<Style>& base) {
  auto style = std::make_shared<Style>();
  style->AddBase(base);
  return style;
}

}  // namespace

MarkupWriter::MarkupWriter(TextRun& place, FlowDocument& document, std::shared_ptr<Style> style, bool ignores_headings)
    : m_document(document),
      m_ignores_headings(ignores_headings),
      m_place(place),
      m_flow{place.Parent()->Parent(), place.Parent(), std::move(style)},
      m_paragraph(As<Paragraph>(place.Parent())),
      m_paragraph_text(place.style) {
  // Bases added first win, so the run's own look goes over that of its paragraph.
  if (m_flow.style) return;
  m_flow.style = Derive(place.style);
  m_flow.style->AddBase(m_paragraph->style);
}

void MarkupWriter::SetFormat(std::shared_ptr<Style> format) {
  m_format = std::move(format);
  m_text_style = nullptr;
}

// Runs and formats to come back to may share the one in hand.
Style& MarkupWriter::ChangeFormat() {
  // The cached style has the old format as its base, so it must go before the caller changes
  // anything. The returned reference is good only until the next text: later changes would reach
  // runs already written.
  m_text_style = nullptr;
  if (!m_format) m_format = std::make_shared<Style>();
  return Own(m_format);
}

// Gives the same pointer until the format or the paragraph changes, by which Append sees that a
// run can go on.
const std::shared_ptr<Style>& MarkupWriter::GetTextStyle() {
  if (m_text_style) return m_text_style;
  if (!m_format) return m_text_style = m_paragraph_text;
  m_text_style = Derive(m_format);
  m_text_style->AddBase(m_paragraph_text);
  return m_text_style;
}

void MarkupWriter::AddText(StringRef text) {
  if (text.empty()) return;
  if (!m_is_open) BeginParagraph();
  // The space keeps the style it was asked for in: between a bold "a" and a bold italic "b" it can
  // be bold only.
  if (m_space) Append(" ", std::exchange(m_space, nullptr));
  Append(text, GetTextStyle());
  m_has_text = true;
}

void MarkupWriter::Append(StringRef text, const std::shared_ptr<Style>& style) {
  if (!m_run || m_run->style != style) {
    Element* before = m_place.Parent() == m_paragraph ? &m_place : nullptr;
    m_run = &static_cast<TextRun&>(m_paragraph->Insert(std::make_unique<TextRun>("", style), before));
  }
  m_run->text += text.View();
}

void MarkupWriter::AddSpace() {
  if (m_is_open && m_has_text && !m_space) m_space = GetTextStyle();
}

void MarkupWriter::BreakLine() {
  m_space = nullptr;
  AddText("\n");
  // AddText has counted the line break as text; without this reset a space could begin the new
  // line.
  m_has_text = false;
}

void MarkupWriter::SplitParagraph() {
  if (m_is_split) return;
  m_is_split = true;
  Paragraph& first = *m_paragraph;
  auto& second = static_cast<Paragraph&>(m_flow.node->Insert(std::make_unique<Paragraph>(first.style), first.Next()));
  second.item = first.item;
  for (Element* at = &m_place; at;) {
    Element& moved = *at;
    at = at->Next();
    second.Insert(first.Take(moved));
  }
  // If nothing stood before the run, the first half would be an empty paragraph. It is dropped
  // then, and the second half keeps the state of the list item; otherwise the marker stays with
  // the first.
  if (!first.First())
    m_flow.node->Take(first);
  else if (second.item)
    second.item->is_continuation = true;
  m_flow.before = m_rest = &second;
}

// Paragraphs in the middle of an item belong to it. The first one has its marker if nothing stands in front of it, and
// the others begin where its text does.
void MarkupWriter::JoinItem() {
  ListItem& item = *m_rest->item;
  const bool is_first = !item.is_continuation;
  const auto join = [&](Paragraph& paragraph, bool has_marker) {
    paragraph.style = Derive(paragraph.style);
    paragraph.style->Set<&ResolvedParagraph::start_indent>(m_rest->style->Get<&ResolvedParagraph::start_indent>())
        .Set<&ResolvedParagraph::first_indent>(has_marker ? m_rest->style->Get<&ResolvedParagraph::first_indent>()
                                                          : GivenLength());
  };
  // The order matters: the item is copied while it may still have the marker, and the first indent
  // of m_rest is read before the last join clears it.
  m_paragraph->item = item;
  join(*m_paragraph, is_first);
  item.is_continuation = true;
  join(*m_rest, false);
}

void MarkupWriter::BeginParagraph(const std::shared_ptr<Style>& style) {
  SplitParagraph();
  // Content between cells gets a cell of its own. `style` may refer to m_flow.style, which AddCell
  // sets anew, so it then has the look of that cell.
  if (!m_flow.node) AddCell(1, 1, false);
  List* list = IsInList() && m_lists.back().has_item ? &m_lists.back() : nullptr;
  m_paragraph_text = style;
  if (list) {
    m_paragraph_text = Derive(style);
    // At level 0 the text starts at 1440 and the marker at 720; at level 2 they are at 4320 and
    // 3600.
    m_paragraph_text->Set<&ResolvedParagraph::start_indent>(kListStep * static_cast<Unit>(list->item.level + 1));
    m_paragraph_text->Set<&ResolvedParagraph::first_indent>(list->item.is_continuation ? 0 : -kMarkerRoom);
  }
  m_paragraph =
      &static_cast<Paragraph&>(m_flow.node->Insert(std::make_unique<Paragraph>(m_paragraph_text), m_flow.before));
  if (list) {
    m_paragraph->item = list->item;
    list->item.is_continuation = true;
  } else if (m_rest && m_rest->item && m_flow.before == m_rest) {
    JoinItem();
  }
  m_text_style = nullptr;
  m_run = nullptr;
  m_is_open = true;
  m_has_text = false;
  m_space = nullptr;
}

void MarkupWriter::BeginHeading(int level) {
  // The nearest higher heading stands in for a missing one: level 3 takes the style of level 2, or
  // else of level 1.
  for (int known = level; known > 0 && !m_ignores_headings; --known)
    if (m_document.headings[known - 1]) return BeginParagraph(m_document.headings[known - 1]);
  const auto style = Derive(m_flow.style);
  style->Set<&ResolvedFormat::size>(ToUnits({kHeadingSizes[level - 1]})).SetFlags(e_bold, true);
  style->Set<&ResolvedParagraph::keeps_with_next>(true).Set<&ResolvedParagraph::outline_level>(level - 1);
  BeginParagraph(style);
}

void MarkupWriter::AddRule() {
  const auto style = Derive(m_flow.style);
  BoxBorder border;
  border[Direction::down] = {kRuleWidth, 0, kRuleColor};
  style->Set<&ResolvedParagraph::border>(border);
  BeginParagraph(style);
  m_paragraph->Add<TextRun>("", style);  // there is something in it
  m_is_open = false;
}

ListLevel& MarkupWriter::BeginList(bool is_numbered) {
  CompleteItem();
  // Lists outside the table don't count, so a list in a cell starts again at level 0.
  const size_t outer = IsInList() ? m_lists.size() - m_flow.lists : 0;
  const auto depth = static_cast<uint32_t>(std::min<size_t>(outer, kMostLevels - 1));
  List list{.item = {.list = ++m_document.list_count, .level = depth, .style = std::make_shared<ListStyle>()}};
  ListLevel& look = list.item.style->GetLevel(depth);
  static constexpr NumberFormat formats[] = {NumberFormat::decimal, NumberFormat::lower_letter,
                                             NumberFormat::lower_roman};
  static constexpr const char* bullets[] = {"•", "◦", "▪"};
  look.is_numbered = is_numbered;
  // Looks repeat after three levels: depth 4 has letters or "◦", like depth 1.
  look.format = formats[depth % 3];
  if (is_numbered)
    look.marker = {{static_cast<int32_t>(depth), "."}};
  else
    look.marker = {{-1, bullets[depth % 3]}};
  m_lists.push_back(std::move(list));
  m_is_open = false;
  return look;
}

void MarkupWriter::EndList() {
  m_lists.pop_back();
  m_is_open = false;
}

void MarkupWriter::BeginItem() {
  m_lists.back().has_item = true;
  m_lists.back().item.is_continuation = false;
  m_is_open = false;
}

void MarkupWriter::EndItem() {
  if (m_lists.empty()) return;  // HTML inside Markdown may end an item whose list has ended already
  CompleteItem();
  m_lists.back().has_item = false;
  m_is_open = false;
}

// An item without text has its marker all the same.
void MarkupWriter::CompleteItem() {
  if (IsInList() && m_lists.back().has_item && !m_lists.back().item.is_continuation) BeginParagraph();
}

Table& MarkupWriter::BeginTable() {
  CompleteItem();
  SplitParagraph();
  if (!m_flow.node) AddCell(1, 1, false);
  auto& table = static_cast<Table&>(m_flow.node->Insert(std::make_unique<Table>(), m_flow.before));
  table.fits_content = true;
  m_tables.push_back({&table, m_flow});
  m_flow = {nullptr, nullptr, m_flow.style, m_lists.size()};
  m_is_open = false;
  return table;
}

void MarkupWriter::EndTable() {
  EndCell();
  m_flow = m_tables.back().outer;
  if (!m_tables.back().table->First()) m_flow.node->Take(*m_tables.back().table);
  m_tables.pop_back();
  m_is_open = false;
}

void MarkupWriter::CountCells(uint32_t count) {
  if ((m_cells += count) > kMostCells) FailTemplate("The HTML tables have too many cells.");
}

void MarkupWriter::AddRow() {
  EndCell();
  OpenTable& open = m_tables.back();
  if (open.row == kMostRows) FailTemplate("The HTML table has too many rows.");
  // Cells whose last row is the one now ending reach no further. One with rowspan 3 in row 1 is
  // noted under row 3: it counts for rows 2 and 3, and leaves before row 4 is counted.
  const auto ended = open.last_rows.find(open.row);
  if (ended != open.last_rows.end()) open.from_above -= ended->second;
  // A row also pays for the cells that reach into it, so long spans over many rows come up against
  // the limit too.
  CountCells(open.from_above + 1);
  ++open.row;
  open.columns = 0;
  open.table->Add<TableRow>();
}

TableCell& MarkupWriter::AddCell(uint32_t columns, uint32_t rows, bool is_heading) {
  EndCell();
  OpenTable& open = m_tables.back();
  if (!open.row) AddRow();
  // Spans of 0 become 1, and clamping first keeps the sum below from overflowing.
  columns = std::clamp(columns, 1u, kMostColumns);
  rows = std::clamp(rows, 1u, kMostRows);
  if ((open.columns += columns) > kMostColumns) FailTemplate("The HTML table has too many columns.");
  CountCells(1);
  if (rows > 1) {
    ++open.from_above;
    ++open.last_rows[open.row + rows - 1];
  }
  auto& cell = static_cast<TableRow*>(open.table->Last())->Add<TableCell>();
  cell.SetSpans(columns, rows);
  cell.down = Alignment::middle;
  cell.padding[Direction::left] = cell.padding[Direction::right] = kCellPadding;
  // The style comes from around the table, not from the cell before, which may have been a
  // heading.
  m_flow = {&cell, nullptr, open.outer.style, m_flow.lists};
  if (is_heading) {
    m_flow.style = Derive(m_flow.style);
    m_flow.style->Set<&ResolvedParagraph::justification>(Justification::center).SetFlags(e_bold, true);
  }
  return cell;
}

void MarkupWriter::EndCell() {
  // A cell holds at least one paragraph, even if that is empty.
  if (m_flow.node && !m_flow.node->First()) BeginParagraph();
  m_flow.node = nullptr;
  m_is_open = false;
}

}  // namespace qox::Layout
