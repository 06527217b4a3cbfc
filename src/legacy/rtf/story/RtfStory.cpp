/*
 * Reads one text of the document, such as its body, token by token into paragraphs, tables and
 * sections of an XML tree. ReadToken keeps a stack of states, one for each open group, and sends
 * words on to ChangeFormat or Do. Text gathers in m_text, Flush turns it into a piece with the
 * format of the moment, and EndParagraph writes the pieces out. So whatever changes the text
 * format has to call Flush first, or earlier text would take the new look. Finish writes what is
 * left.
 */
#include "legacy/rtf/story/RtfStory.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "legacy/parts/WordNodes.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;
namespace el = XML::w::el;
using rtf::Cell, rtf::Document, rtf::Paragraph, rtf::Text;
using XML::Name;
using XML::Node;

constexpr int32_t kMostTables = 100;  // one in the other

}  // namespace

RtfStory::RtfStory(RtfDocument& document, opc::Part& part, XML::Tree& tree, const Node& parent, Kind kind)
    : m_document(document),
      m_reader(document.reader),
      m_header(document.header),
      m_part(part),
      m_tree(tree),
      m_parent(parent),
      m_kind(kind),
      m_tables(tree, parent, document.header) {
  m_state.code_page = m_header.GetCodePage(m_header.default_font);
  m_text.SetCodePage(m_state.code_page);
}

// The brace that closes the story's own group was opened outside, so it is put back for whoever
// opened it. If the file ends early, the groups still open are closed here, which ends their
// fields as well.
void RtfStory::Read() {
  for (;;) {
    const RtfToken token = m_reader.Next();
    const bool ends = token.kind == RtfToken::close && m_groups.empty();
    if (token.kind == RtfToken::end) m_document.is_cut = true;
    if (ends) m_reader.StepBackToBrace();
    if (ends || token.kind == RtfToken::end) break;
    ReadToken(token);
  }
  while (!m_groups.empty()) CloseGroup();
  Finish();
}

void RtfStory::ReadToken(const RtfToken& token) {
  // Both flags last for one token: in {\*\x the brace sets m_is_begin, the star then sets
  // m_is_optional, and the word behind it finds is_optional true.
  const bool is_begin = std::exchange(m_is_begin, token.kind == RtfToken::open),
             is_optional = std::exchange(m_is_optional, false);
  switch (token.kind) {
    case RtfToken::open:
      m_text.StopSkipping();
      m_groups.push_back(m_state);
      break;
    case RtfToken::close:
      m_text.StopSkipping();
      CloseGroup();
      break;
    case RtfToken::word:
      ReadWord(token, is_optional);
      break;
    case RtfToken::sign:
    case RtfToken::letters:
    case RtfToken::byte:
      m_is_optional = is_begin && token.kind == RtfToken::sign && token.text == "*";
      if (m_state.mode != Mode::hidden) m_text.Add(token, m_state.replaced);
      break;
    default:
      break;
  }
}

void RtfStory::CloseGroup() {
  // Text goes out first, while the inner format, the mode and the field it may belong to still
  // hold. The field's group number is compared before the pop lowers the count.
  Flush();
  if (!m_fields.empty() && m_fields.back().group == m_groups.size()) EndField();
  m_state = std::move(m_groups.back());
  m_groups.pop_back();
  // Here action stands for no border, so border words behind the brace are ignored until another
  // border begins.
  m_state.border_target = RtfTarget::action;
  m_text.SetCodePage(m_state.code_page);
}

void RtfStory::ReadWord(const RtfToken& token, bool is_optional) {
  const RtfWord* word = FindRtfWord(token.text);
  // An unknown word without the star loses only itself, and the text behind it is still read; with
  // the star its whole group goes.
  if (!word && is_optional) m_reader.SkipGroup();
  if (!word) return;
  if (word->target == RtfTarget::action)
    Do(*word, token);
  else
    ChangeFormat(*word, token);
}

// What is said of a border goes into the fields of whatever has it.
void RtfStory::ChangeFormat(const RtfWord& word, const RtfToken& token) {
  if (word.target == RtfTarget::border) {
    // m_state.border is the first field of the border and word.field the offset from it: with 10
    // and 2, field 12 changes. The copied word names the real target, so the second call goes past
    // this branch.
    const auto field = static_cast<uint8_t>(m_state.border + word.field);
    if (m_state.border_target != RtfTarget::action)
      ChangeFormat({word.name, m_state.border_target, field, word.kind, word.value}, token);
    return;
  }
  if (word.kind == RtfWord::begins_border) {
    m_state.border_target = word.target;
    m_state.border = word.field;
    return ChangeFormat({word.name, word.target, word.field, RtfWord::sets, kUnstatedBorder}, token);
  }
  switch (word.target) {
    case RtfTarget::text:
      Flush();
      if (m_state.is_default_text) return word.Apply(m_header.default_text, token);
      if (word.field == static_cast<uint8_t>(Text::size) && m_state.text.Edit().Get(Text::right_to_left))
        m_state.text.Edit().Unset(Text::complex_size);  // it is that of the text itself now
      return word.Apply(m_state.text.Edit(), token);
    case RtfTarget::paragraph:
      return word.Apply(EditParagraph(), token);
    case RtfTarget::section:
      return word.Apply(m_section.format, token);
    case RtfTarget::document:
      return word.Apply(m_header.format, token);
    case RtfTarget::row:
      return word.Apply(GetRow().format, token);
    case RtfTarget::cell:
      return word.Apply(GetRow().next_cell, token);
    case RtfTarget::tab: {
      RtfTabStop& next = EditParagraph().next_tab;
      (word.field == 0 ? next.alignment : next.leader) = word.value;
      return;
    }
    default:
      return;
  }
}

// Each function tells whether it took the word, which keeps it from those behind. DoFormat gets
// what is left and passes on to DoDocument what it doesn't know.
void RtfStory::Do(const RtfWord& word, const RtfToken& token) {
  if (!DoGroup(word) && !DoText(word, token) && !DoTable(word.GetAction(), token)) DoFormat(word, token);
}

void RtfStory::SetFont(int32_t font) {
  if (m_state.is_default_text) return m_header.default_text.Set(Text::font, font);
  // Flush decodes the bytes so far in the page of the old font, so it comes before SetCodePage.
  Flush();
  RtfTextFormat& format = m_state.text.Edit();
  format.Set(Text::font, font);
  // Fonts set earlier for low, high or, from right to left, complex characters would otherwise
  // outlive the new one.
  format.Unset(Text::low_font);
  format.Unset(Text::high_font);
  if (format.Get(Text::right_to_left)) format.Unset(Text::complex_font);
  m_state.script = Script::none;
  m_state.code_page = m_header.GetCodePage(font);
  m_text.SetCodePage(m_state.code_page);
}

void RtfStory::SetOtherFont(int32_t font) {
  // The script is the index here, so the order has to match that of Script.
  constexpr Text kFields[] = {Text::font, Text::low_font, Text::high_font, Text::asian_font, Text::complex_font};
  if (m_state.script == Script::none) return;
  Flush();
  (m_state.is_default_text ? m_header.default_text : m_state.text.Edit())
      .Set(kFields[static_cast<size_t>(m_state.script)], font);
}

// Groups that are open already have begun before the fonts were known.
void RtfStory::UpdateCodePages() {
  const auto update = [this](State& state) {
    state.code_page = m_header.GetCodePage(state.text->Get(Text::font, m_header.default_font));
  };
  std::ranges::for_each(m_groups, update);
  update(m_state);
  m_text.SetCodePage(m_state.code_page);
}

void RtfStory::DoFormat(const RtfWord& word, const RtfToken& token) {
  const RtfAction action = word.GetAction();
  const int32_t value = token.GetNumber(word.value);
  switch (action) {
    case RtfAction::plain:
      Flush();
      m_state.text = {};
      m_state.script = Script::none;
      m_state.code_page = m_header.GetCodePage(m_header.default_font);
      m_text.SetCodePage(m_state.code_page);
      break;
    case RtfAction::new_paragraph:
      m_state.paragraph = {};
      if (m_header.format.Get(Document::widow_control)) m_state.paragraph.Edit().Set(Paragraph::widow_control, 1);
      break;
    case RtfAction::tab_place:
    case RtfAction::bar_place: {
      RtfParagraphFormat& format = EditParagraph();
      // Taking next_tab out leaves a plain one, so alignment and leader count for one tab only.
      RtfTabStop stop = std::exchange(format.next_tab, {});
      stop.place = value;
      if (action == RtfAction::bar_place) stop.alignment = static_cast<int32_t>(XML::tok::bar);
      format.tabs.push_back(stop);
      break;
    }
    case RtfAction::replaced:
      m_state.replaced = value;
      break;
    case RtfAction::deleted:
      Flush();
      m_state.is_deleted = !token.has_number || token.number != 0;
      break;
    case RtfAction::low:
      m_state.script = Script::low;
      break;
    case RtfAction::high:
      m_state.script = Script::high;
      break;
    case RtfAction::asian:
      m_state.script = Script::asian;
      break;
    case RtfAction::left_to_right:
    case RtfAction::right_to_left:
      if (m_state.is_default_text) break;
      Flush();
      // From right to left, the other_font and other_size that follow go to the complex fields.
      // From left to right other_size is ignored, and so is other_font until a script is named.
      m_state.script = action == RtfAction::right_to_left ? Script::complex : Script::none;
      m_state.text.Edit().Set(Text::right_to_left, action == RtfAction::right_to_left);
      break;
    case RtfAction::font:
      SetFont(value);
      break;
    case RtfAction::other_font:
      SetOtherFont(value);
      break;
    case RtfAction::other_size:
      if (m_state.script != Script::complex || m_state.is_default_text) break;
      Flush();
      m_state.text.Edit().Set(Text::complex_size, value);
      break;
    case RtfAction::tab_leader:
      m_state.tab_leader = word.value;
      break;
    case RtfAction::default_text:
      m_state.is_default_text = true;
      break;
    case RtfAction::default_paragraph:
      m_state.is_default_paragraph = true;
      break;
    default:
      DoDocument(action, value);
  }
}

void RtfStory::DoDocument(RtfAction action, int32_t value) {
  constexpr size_t kMostColumns = 45;
  const auto column = [&]() -> RtfColumn& {
    // Columns may be described in any order: a width for column 3 alone makes three, the first two
    // with default values.
    if (m_section.columns.size() <= m_column) m_section.columns.resize(m_column + 1);
    return m_section.columns[m_column];
  };
  switch (action) {
    case RtfAction::new_section:
      m_section = {};
      m_column = 0;
      break;
    case RtfAction::column_number:
      // Held from 1 to 45, then counted from 0: 3 gives 2, 0 gives 0 and 99 gives 44.
      m_column = static_cast<size_t>(std::clamp<int32_t>(value, 1, kMostColumns)) - 1;
      break;
    case RtfAction::column_width:
      column().width = value;
      break;
    case RtfAction::column_gap:
      column().space = value;
      break;
    case RtfAction::code_page:
      m_header.code_page = static_cast<uint32_t>(value);
      UpdateCodePages();
      break;
    case RtfAction::default_font:
      m_header.default_font = value;
      UpdateCodePages();
      break;
    default:
      break;
  }
}

RtfPiece RtfStory::MakePiece(Name element, std::vector<std::pair<Name, std::string>> attributes) const {
  return {m_state.text, element, std::move(attributes), {}, nullptr, m_state.is_deleted};
}

void RtfStory::Add(RtfPiece piece) {
  // Text read before the piece has to stand in front of it.
  Flush();
  if (m_state.mode == Mode::shown || m_state.mode == Mode::label) GetPieces().Add(std::move(piece));
}

void RtfStory::Flush() {
  if (m_text.IsEmpty()) return;
  // Taken even when hidden, so that it can't turn up later in a mode that shows text.
  std::string text = m_text.Take();
  if (text.empty() || m_state.mode == Mode::hidden) return;
  if (m_state.mode == Mode::instruction) {
    Field& field = m_fields.back();
    // The field takes the look of the first text of its instruction. This mode needs an open
    // field, as m_fields must not be empty here.
    if (field.instruction.empty()) field.format = m_state.text;
    field.instruction += text;
    return;
  }
  RtfPiece piece = MakePiece(el::t);
  piece.text = std::move(text);
  GetPieces().AddText(std::move(piece));
}

// Paragraphs stay in a table until their format is new.
size_t RtfStory::GetDepth() const {
  const RtfParagraphFormat& format = *m_state.paragraph;
  // Outside a table this gives 0, in a table without a stated depth 1. A depth of 2 counts even
  // without in_table, and 500 is held at 100.
  const int32_t depth = format.Get(Paragraph::table_depth, 1);
  if (!format.Get(Paragraph::in_table) && depth < 2) return 0;
  return static_cast<size_t>(std::clamp(depth, 1, kMostTables));
}

// Writes the paragraph with the format that holds at its end, even if words changed it after the
// text began. Flush goes first, or the last text would miss m_pieces. The current text format goes
// into the properties too, for the paragraph mark.
const Node& RtfStory::EndParagraph(size_t depth) {
  m_document.info.Check();
  Flush();
  const Node& paragraph = m_tree.Insert(m_tables.GetPlace(depth), el::p);
  const Node& properties = PutRtfParagraph(m_tree, paragraph, m_header, *m_state.paragraph, RtfUse::text);
  PutRtfText(m_tree, properties, m_header, *m_state.text, RtfUse::text);
  // A list of the document makes its labels anew.
  if (!m_header.HasList(m_state.paragraph->Get(Paragraph::list)))
    m_label.Write(m_tree, paragraph, m_header, m_document.changes);
  m_pieces.Write(m_tree, paragraph, m_header, m_document.changes);
  m_label.Clear();
  m_pieces.Clear();
  m_has_blocks = true;
  return properties;
}

bool RtfStory::DoTable(RtfAction action, const RtfToken& token) {
  RtfRow& row = GetRow();
  switch (action) {
    case RtfAction::cell:
      EndParagraph(1);
      m_tables.EndCell(1);
      return true;
    case RtfAction::nested_cell: {
      const size_t depth = std::max<size_t>(GetDepth(), 2);
      EndParagraph(depth);
      m_tables.EndCell(depth);
      return true;
    }
    case RtfAction::row:
      m_tables.EndRow(1, m_row);
      return true;
    case RtfAction::nested_row:
      m_tables.EndRow(std::max<size_t>(GetDepth(), 2), m_nested_row);
      return true;
    case RtfAction::nested_row_format:
      m_state.is_nested_row = true;
      return true;
    case RtfAction::new_row:
      row = {};
      return true;
    case RtfAction::new_cell:
      row.next_cell = {};
      return true;
    case RtfAction::cell_edge:
      // The edge completes a cell: formats read before it have gathered in next_cell, and edges
      // 1440 and 2880 make two cells. The next one starts empty.
      row.next_cell.Set(Cell::right_edge, token.number);
      row.cells.push_back(std::exchange(row.next_cell, {}));
      return true;
    default:
      return false;
  }
}

void RtfStory::EndSection(const Node& parent) {
  ++m_document.section;
  const Node& section = m_tree.Insert(parent, el::sectPr);
  PutRtfSection(m_tree, section, m_header, m_section);
  // With pages that differ, the header for all serves where a side has none of its own.
  const bool differ = m_header.format.Get(Document::facing_pages) != 0;
  // Four ids for headers come first, then four for footers, in this order. With facing pages and
  // only all filled, both even and default refer to it; without them default takes all, or right
  // if all is empty. A missing first has no substitute.
  enum Slot : size_t { all, left, right, first, count };
  for (size_t i = 0; i < m_headers.size(); i += count) {
    const auto refer = [&](size_t slot, size_t other, StringRef type) {
      const std::string& id = m_headers[i + (m_headers[i + slot].empty() ? other : slot)];
      if (id.empty()) return;
      const Node& node = m_tree.Insert(section, i == 0 ? el::headerReference : el::footerReference);
      SetText(m_tree, node, w::HdrFtrRef::type.name, type);
      SetText(m_tree, node, w::HdrFtrRef::r_id.name, id);
    };
    if (differ) refer(left, all, "even");
    refer(differ ? right : all, differ ? all : right, "default");
    refer(first, first, "first");
  }
  // Otherwise the next section would refer to these again without having any of its own.
  m_headers = {};
}

void RtfStory::Finish() {
  Flush();
  // A story without any block still gets one empty paragraph.
  if (!m_pieces.IsEmpty() || !m_has_blocks) EndParagraph(GetDepth());
  m_tables.Finish();
  if (m_kind == Kind::body) EndSection(m_parent);
}

}  // namespace qox::Legacy
