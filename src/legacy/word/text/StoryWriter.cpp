/*
 * Turns a range of an old Word file's text into WordprocessingML paragraphs and tables below a
 * given node. Write first works out how deep in tables the paragraphs of the range stand;
 * WriteBlocks, WriteTable and WriteRow then call one another, one level deeper per nested table,
 * down to WriteParagraph. Paragraphs are cut into runs, and runs are read character by character
 * into text, breaks, fields and marks. Open fields and the numbers of comments and revisions stay
 * in the writer from one paragraph to the next, so text has to be walked in its own order.
 */
#include "legacy/word/text/StoryWriter.h"

#include <algorithm>

#include "base/text/UString.h"
#include "legacy/cfb/TextDecode.h"
#include "legacy/word/format/ParagraphFormat.h"
#include "legacy/word/styles/SettingsPart.h"
#include "legacy/word/text/OldFormFields.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;
namespace el = XML::w::el;
using XML::Node;

// WriteBlocks, WriteTable and WriteRow recurse once per level, so this also bounds the stack a
// damaged file can use.
constexpr int kMostDepth = 300;  // deeper tables are text of the last one
// 40 is the ordinary opening parenthesis as well, so WriteRun takes it for a symbol only in a
// special run.
constexpr char16_t kPicture = 1, kNote = 2, kComment = 5, kDrawing = 8, kSectionEnd = 12, kParagraphEnd = 13,
                   kFieldBegin = 19, kFieldMiddle = 20, kFieldEnd = 21, kSymbol = 40;

// The first of these codes to appear decides, and the own list is read before that of the piece.
bool IsSpecial(const ModifierLists& modifiers, ModifierForm form) {
  Modifier modifier;
  for (const Bytes part : {modifiers.own, modifiers.piece})
    for (Modifiers list(part, form); list.Next(modifier);) {
      if (modifier.code == 0x6A03 || modifier.code == 0x6A12 || modifier.code == 0x6A09) return true;
      // An operand other than 1 ends the search with false, even if one of the codes above comes
      // later.
      if (modifier.code == 0x0855) return modifier.Get<uint8_t>() == 1;
    }
  return false;
}

}  // namespace

// A range longer than what is left of the shared budget is left out whole, not cut. With 1000
// characters in the file the budget is 10000, so ten stories over the full text use it up and an
// eleventh adds no text.
void StoryWriter::Write(const Node& parent, OldWordFile::Range range) {
  m_range = range;
  if (range.begin < range.end && range.end - range.begin <= m_source.text_left) {
    m_source.text_left -= range.end - range.begin;
    const auto& paragraphs = m_file.GetParagraphs();
    // GetPlace subtracts this from a paragraph's number, so it has to match the start of m_places.
    m_first = OldWordFile::FindAt(paragraphs, range.begin);
    // The range's end is exclusive, hence the minus one: if paragraphs end at 5 and 9, the range 0
    // to 5 takes the first and not the second.
    const size_t end = OldWordFile::FindAt(paragraphs, range.end - 1) + 1;
    m_places.clear();
    for (size_t i = m_first; i < end; ++i) m_places.push_back(FindPlace(i));
    WriteBlocks(parent, m_first, end, 0);
  }
  if (!parent.First()) m_tree.Insert(parent, el::p);
}

// Modifiers apply in the order they stand, own list first, so a later one overrides or adjusts
// what an earlier one set.
StoryWriter::Place StoryWriter::FindPlace(size_t number) const {
  const OldWordFile::Paragraph& paragraph = m_file.GetParagraphs()[number];
  Place place;
  bool ends_row = false, ends_inner_cell = false, ends_inner_row = false;
  Modifier modifier;
  for (const Bytes part : {paragraph.modifiers.own, paragraph.modifiers.piece})
    for (Modifiers list(part, m_file.GetForm()); list.Next(modifier);) {
      const bool is_on = modifier.Get<uint8_t>() == 1;
      // On means at least the outermost table and leaves a greater depth alone; off takes the
      // paragraph out of tables.
      if (modifier.code == 0x2416) place.depth = is_on ? std::max(place.depth, 1) : 0;
      if (modifier.code == 0x2417) ends_row = is_on;
      if (modifier.code == 0x244B) ends_inner_cell = is_on;
      if (modifier.code == 0x244C) ends_inner_row = is_on;
      if (modifier.code == 0x6467) place.formatted_in = modifier.Get<uint32_t>();
      // Limited while still unsigned, so a huge value can't become a negative depth.
      if (modifier.code == 0x6649)
        place.depth = static_cast<int>(std::min<uint32_t>(modifier.Get<uint32_t>(), kMostDepth));
      if (modifier.code == 0x664A) place.depth = std::clamp(place.depth + modifier.Get<int32_t>(), 0, kMostDepth);
    }
  const bool is_cell_mark = m_file.GetText()[paragraph.end - 1] == 7;
  // In the outermost table the paragraph must end with character 7, and 0x2417 tells a row's mark
  // from a cell's. In nested tables the character doesn't count and the modifiers decide.
  place.ends_row = place.depth > 1 ? ends_inner_row : place.depth == 1 && is_cell_mark && ends_row;
  place.ends_cell = !place.ends_row && (place.depth > 1 ? ends_inner_cell : place.depth == 1 && is_cell_mark);
  return place;
}

// Deeper paragraphs are passed over, so the end of a nested row isn't taken for one of the outer
// table. A shallower paragraph stops the search, and `last` means that no mark was found.
size_t StoryWriter::FindEnd(size_t first, size_t last, int depth, bool Place::*mark) const {
  for (size_t i = first; i < last; ++i) {
    const Place& place = GetPlace(i);
    if (place.depth < depth) return last;
    if (place.depth == depth && place.*mark) return i;
  }
  return last;
}

void StoryWriter::WriteBlocks(const Node& parent, size_t first, size_t last, int depth) {
  while (first < last) {
    if (GetPlace(first).depth <= depth) {
      WriteParagraph(parent, first++);
      continue;
    }
    // Goes down one level at a time: a paragraph of depth 3 met at depth 0 opens a table of depth
    // 1 first, and its cells lead on to 2 and 3.
    const size_t behind = WriteTable(parent, first, last, depth + 1);
    // Without the end of any row, it is no table.
    for (const size_t begin = first; behind == begin && first < last && GetPlace(first).depth > depth; ++first)
      WriteParagraph(parent, first);
    // After a table `first` still stands at its start and `behind` leads; after plain paragraphs
    // it is the other way round. Either way the loop moves on.
    first = std::max(first, behind);
  }
}

// Where it ends; `first` when there is no table, as none of its rows has an end.
size_t StoryWriter::WriteTable(const Node& parent, size_t first, size_t last, int depth) {
  // Rows are gathered before anything is written, because the table's edges are collected from all
  // of them.
  std::vector<std::pair<size_t, OldRow>> rows;  // each with its mark
  TableEdges edges;
  size_t end = first;
  while (end < last) {
    const size_t mark = FindEnd(end, last, depth, &Place::ends_row);
    // Paragraphs behind the last complete row are left to the caller, which writes them as text.
    if (mark == last) break;
    // The format of a row stands with the paragraph that ends it.
    rows.emplace_back(mark, OldRow(m_file.GetParagraphs()[mark].modifiers, m_file.GetForm()));
    edges.Add(rows.back().second.edges);
    end = mark + 1;
  }
  if (rows.empty()) return first;
  edges.Finish();
  const Node& table = m_tree.Insert(parent, el::tbl);
  PutTableFormat(m_tree, m_tree.Insert(table, el::tblPr), m_source.formats, rows.front().second);
  edges.Write(m_tree, table);
  // The paragraph of the mark lies outside its row's range and isn't written.
  for (const auto& [mark, row] : rows) {
    WriteRow(table, first, mark, depth, row, edges);
    first = mark + 1;
  }
  return end;
}

void StoryWriter::WriteRow(const Node& table, size_t first, size_t end, int depth, const OldRow& row,
                           const TableEdges& edges) {
  const Node& node = m_tree.Insert(table, el::tr);
  PutRowFormat(m_tree, node, m_source.formats, row, edges);
  // A row whose mark comes at once still gets one cell.
  for (size_t cell = 0; first < end || cell == 0; ++cell) {
    const Node& cell_node = m_tree.Insert(node, el::tc);
    PutCellFormat(m_tree, m_tree.Insert(cell_node, el::tcPr), m_source.formats, row, cell, edges);
    // Without a further mark FindEnd gives `end`, and one more would reach the row's mark: with
    // `end` 7, 8 is cut back to 7. The remaining paragraphs then form the last cell.
    const size_t behind = std::min(FindEnd(first, end, depth, &Place::ends_cell) + 1, end);
    WriteBlocks(cell_node, first, behind, depth);
    const Node* last = nullptr;
    for (const Node* child = cell_node.First(); child; child = child->Next()) last = child;
    // A cell has to end with a paragraph, which is missing after a nested table or in an empty
    // cell. `last` can't be null, as tcPr is already there.
    if (last->GetName() != el::p) m_tree.Insert(cell_node, el::p);
    first = behind;
  }
}

void StoryWriter::WriteParagraph(const Node& parent, size_t number) {
  const auto& paragraphs = m_file.GetParagraphs();
  const OldWordFile::Paragraph& paragraph = paragraphs[number];
  // Paragraphs store their ends, so one begins where the one before ends. Both bounds are clipped,
  // since a range may start or stop inside a paragraph.
  const uint32_t begin = std::max(number > 0 ? paragraphs[number - 1].end : 0, m_range.begin);
  const uint32_t end = std::min(paragraph.end, m_range.end);
  const Node& node = m_tree.Insert(parent, el::p);
  NoteSession(node, w::P::rsidP.name, GetPlace(number).formatted_in);
  const Node& properties = m_tree.Insert(node, el::pPr);
  PutParagraphFormat(m_tree, properties, m_source.formats, paragraph.modifiers, paragraph.style);
  // The paragraph's mark is its last character, and its run gives the mark's format. WriteRun
  // writes nothing for the mark, so its revisions are recorded here.
  const ModifierLists& mark = m_file.GetRuns()[OldWordFile::FindAt(m_file.GetRuns(), end - 1)].modifiers;
  const Node& mark_format = m_tree.Insert(properties, el::rPr);
  const TextRevision revision(mark, m_file.GetForm());
  PutText(mark_format, mark, paragraph.style, revision);
  if (revision.is_inserted) Describe(m_tree.Insert(mark_format, el::ins), revision);
  if (revision.is_deleted) Describe(m_tree.Insert(mark_format, el::del), revision);
  if (!mark_format.First()) m_tree.Remove(mark_format);
  // Passes the unclipped end, which PutSection compares with the end of a section.
  if (m_source.put_section && m_kind == Kind::body) PutSection(properties, paragraph.end);
  WriteRuns(node, begin, end, paragraph.style);
}

// The last section stands in the body itself.
void StoryWriter::PutSection(const Node& properties, uint32_t end) {
  const auto& sections = m_file.GetSections();
  const size_t number = OldWordFile::FindAt(sections, end - 1);
  if (number + 1 < sections.size() && sections[number].end == end)
    m_source.put_section(m_tree, m_tree.Insert(properties, el::sectPr), number);
}

void StoryWriter::WriteRuns(const Node& paragraph, uint32_t begin, uint32_t end, uint16_t style) {
  const auto& runs = m_file.GetRuns();
  // The binary search needs the bookmarks sorted by position.
  const auto next_mark = [this](uint32_t position) {
    return std::ranges::lower_bound(m_source.bookmarks, position, {}, &StorySource::Mark::position);
  };
  auto mark = next_mark(begin);
  // Text is cut where the format changes and where a bookmark stands: from 10 to 20, with a run
  // ending at 14 and a bookmark at 17, the pieces are 10 to 14, 14 to 17 and 17 to 20.
  for (size_t run = OldWordFile::FindAt(runs, begin); begin < end;) {
    if (mark != m_source.bookmarks.end() && mark->position == begin) {
      WriteMarks(paragraph, begin);
      // Skips the marks just written; otherwise `stop` would equal `begin` and the loop would
      // stand still.
      mark = next_mark(begin + 1);
    }
    uint32_t stop = std::min(runs[run].end, end);
    if (mark != m_source.bookmarks.end()) stop = std::min(stop, mark->position);
    WriteRun(paragraph, begin, stop, runs[run].modifiers, style);
    begin = stop;
    while (run + 1 < runs.size() && runs[run].end <= begin) ++run;
  }
}

// Programs that merge documents compare them.
void StoryWriter::NoteSession(const Node& node, XML::Name attribute, uint32_t session) {
  // Attribute and set go together, so a session named in the output is in the set as well.
  if (session == 0 || !m_source.sessions) return;
  SetText(m_tree, node, attribute, FormatSession(session));
  m_source.sessions->insert(session);
}

void StoryWriter::WriteMarks(const Node& paragraph, uint32_t position) {
  const auto marks = std::ranges::equal_range(m_source.bookmarks, position, {}, &StorySource::Mark::position);
  for (const StorySource::Mark& mark : marks) {
    const Node& node = m_tree.Insert(paragraph, mark.is_end ? el::bookmarkEnd : el::bookmarkStart);
    SetNumber(m_tree, node, w::Bookmark::id.name, mark.number);
    // An end has no name; it is matched to its start by the number.
    if (!mark.is_end) SetText(m_tree, node, w::Bookmark::name.name, mark.name);
  }
}

void StoryWriter::PutText(const Node& properties, const ModifierLists& modifiers, uint16_t style,
                          const TextRevision& revision) {
  PutTextFormat(m_tree, properties, m_source.formats, modifiers, style);
  if (!revision.is_reformatted) return;
  // The properties hold the new format, and the change inside them the former one.
  const Node& change = m_tree.Insert(properties, el::rPrChange);
  Describe(change, revision);
  PutFormerTextFormat(m_tree, m_tree.Insert(change, el::rPr), m_source.formats, modifiers, style);
}

void StoryWriter::Describe(const Node& change, const TextRevision& revision) {
  // Counts from 1 through the whole writer; a run both inserted and reformatted takes two numbers.
  SetNumber(m_tree, change, w::RunTrackChange::id.name, ++m_revision);
  SetText(
      m_tree, change, w::RunTrackChange::author.name,
      revision.author < m_source.authors.size() ? StringRef(m_source.authors[revision.author]) : StringRef("Unknown"));
  if (const std::string time = FormatTime(revision.time); !time.empty())
    SetText(m_tree, change, w::RunTrackChange::date.name, time);
}

const Node& StoryWriter::OpenRevision(const Node& paragraph, const TextRevision& revision) {
  if (!revision.is_inserted && !revision.is_deleted) return paragraph;
  // A run both inserted and deleted appears as deleted alone, while a paragraph's mark gets both
  // elements.
  const Node& node = m_tree.Insert(paragraph, revision.is_deleted ? el::del : el::ins);
  Describe(node, revision);
  return node;
}

void StoryWriter::WriteRun(const Node& paragraph, uint32_t begin, uint32_t end, const ModifierLists& modifiers,
                           uint16_t style) {
  const std::u16string& text = m_file.GetText();
  // The paragraph or cell node already stands for this character; without the return an empty run
  // would be left behind.
  if (end - begin == 1 && (text[begin] == kParagraphEnd || text[begin] == 7)) return;
  const TextRevision revision(modifiers, m_file.GetForm());
  const Node& run = m_tree.Insert(OpenRevision(paragraph, revision), el::r);
  NoteSession(run, w::R::rsidR.name, revision.written_in);
  NoteSession(run, w::R::rsidDel.name, revision.deleted_in);
  NoteSession(run, w::R::rsidRPr.name, revision.formatted_in);
  const Node& properties = m_tree.Insert(run, el::rPr);
  PutText(properties, modifiers, style, revision);
  if (!properties.First()) m_tree.Remove(properties);
  const bool is_special = IsSpecial(modifiers, m_file.GetForm());
  std::u16string pending;
  for (uint32_t at = begin; at < end; ++at) {
    const char16_t unit = text[at];
    // Asked for ordinary characters too, since the mark of a note can be plain text.
    if (m_kind == Kind::body) WriteNoteMark(run, at);
    if (unit >= 0x20 && !(is_special && unit == kSymbol)) {
      pending += unit == 0xDBC0 ? u'\u2610' : unit;  // how old files write a check box
      continue;
    }
    // Text collected so far goes out before the control character's node, to keep their order.
    WriteText(run, pending, revision.is_deleted);
    // A comment's mark counts even without the modifier "special"; the other characters of
    // WriteSpecial need it.
    if (!WriteBreak(run, at, modifiers) && (is_special || unit == kComment)) WriteSpecial(run, at, modifiers);
  }
  WriteText(run, pending, revision.is_deleted);
}

void StoryWriter::WriteText(const Node& run, std::u16string& text, bool is_deleted) {
  if (text.empty()) return;
  // True between the beginning and the middle of the innermost open field.
  const bool is_instruction = !m_fields.empty() && m_fields.back();
  const Node& node = m_tree.Insert(run, is_instruction ? (is_deleted ? el::delInstrText : el::instrText)
                                        : is_deleted   ? el::delText
                                                       : el::t);
  m_tree.Set(node, w::Text::xml_space, "preserve");
  const Bytes bytes(reinterpret_cast<const unsigned char*>(text.data()), text.size() * 2);
  m_tree.SetText(node, CleanText(DecodeText(bytes, e_page_utf16)));
  text.clear();
}

// True means that the character is dealt with, even if nothing was written, and keeps it from
// WriteSpecial.
bool StoryWriter::WriteBreak(const Node& run, uint32_t position, const ModifierLists& modifiers) {
  const char16_t unit = m_file.GetText()[position];
  const auto put = [&](StringRef kind) {
    SetText(m_tree, m_tree.Insert(run, el::br), w::Br::type.name, kind);
    return true;
  };
  switch (unit) {
    case 9:
      m_tree.Insert(run, el::tab);
      return true;
    case 11:
      WriteLineBreak(run, modifiers);
      return true;
    case 14:
      return put("column");
    case kSectionEnd: {
      const auto& sections = m_file.GetSections();
      const size_t number = OldWordFile::FindAt(sections, position);
      // A 12 at position 99 writes nothing if its section ends at 100, as the section itself makes
      // the break; elsewhere it is a page break.
      return !sections.empty() && sections[number].end == position + 1 ? true : put("page");
    }
    case 30:
      m_tree.Insert(run, el::noBreakHyphen);
      return true;
    case kFieldBegin:
    case kFieldMiddle:
    case kFieldEnd:
      WriteField(run, position);
      return true;
    default:
      return false;
  }
}

// Text may go on below what floats beside it.
void StoryWriter::WriteLineBreak(const Node& run, const ModifierLists& modifiers) {
  // The operand is the index, so 3 gives "all". 0 is the default and, like values from 4 on, adds
  // no attribute.
  constexpr StringRef kSides[] = {"none", "left", "right", "all"};
  const Node& node = m_tree.Insert(run, el::br);
  Modifier modifier;
  for (const Bytes part : {modifiers.own, modifiers.piece})
    for (Modifiers list(part, m_file.GetForm()); list.Next(modifier);)
      if (const auto side = modifier.Get<uint8_t>(); modifier.code == 0x2879 && side > 0 && side < std::size(kSides))
        SetText(m_tree, node, w::Br::clear.name, kSides[side]);
}

void StoryWriter::WriteField(const Node& run, uint32_t position) {
  const char16_t unit = m_file.GetText()[position];
  // Nested fields have entries of their own. For a field inside another's instruction the stack
  // goes from {true} to {true, true}, {true, false} and back to {true}, so the outer instruction
  // goes on.
  if (unit == kFieldBegin) m_fields.push_back(true);
  // The calls of back and pop_back below need an entry.
  if (m_fields.empty()) return;  // an end without a beginning
  const Node& mark = m_tree.Insert(run, el::fldChar);
  SetText(m_tree, mark, w::FldChar::fldCharType.name,
          unit == kFieldBegin    ? "begin"
          : unit == kFieldMiddle ? "separate"
                                 : "end");
  if (unit == kFieldBegin) PutFormField(m_tree, mark, m_file, position);
  if (unit == kFieldMiddle) m_fields.back() = false;
  if (unit == kFieldEnd) m_fields.pop_back();
}

// A note whose mark is a text of its own has that, too.
void StoryWriter::WriteNoteMark(const Node& run, uint32_t position) {
  // The list must be sorted. The id is the mark's place in it, counted from 1: with marks at 5, 40
  // and 90, position 40 gives 2.
  const auto write = [&](const std::vector<uint32_t>& notes, XML::Name element) {
    const auto note = std::ranges::lower_bound(notes, position);
    if (note == notes.end() || *note != position) return;
    const Node& node = m_tree.Insert(run, element);
    SetNumber(m_tree, node, w::FtnEdnRef::id.name, note - notes.begin() + 1);
    if (m_file.GetText()[position] != kNote) SetText(m_tree, node, w::FtnEdnRef::customMarkFollows.name, "1");
  };
  write(m_source.footnotes, el::footnoteReference);
  write(m_source.endnotes, el::endnoteReference);
}

void StoryWriter::WriteSpecial(const Node& run, uint32_t position, const ModifierLists& modifiers) {
  switch (m_file.GetText()[position]) {
    case kPicture:
      if (m_source.put_picture) m_source.put_picture(m_tree, run, m_part, position, modifiers);
      break;
    case kDrawing:
      if (m_source.put_drawing) m_source.put_drawing(m_tree, run, m_part, position, modifiers);
      break;
    case kNote:
      // Inside a note the character stands for the note's own number; in the body WriteNoteMark
      // has already written the reference.
      if (m_kind == Kind::footnote) m_tree.Insert(run, el::footnoteRef);
      if (m_kind == Kind::endnote) m_tree.Insert(run, el::endnoteRef);
      break;
    case kComment:
      if (m_kind == Kind::comment) m_tree.Insert(run, el::annotationRef);
      // Comments are numbered from 0 in the order their marks are met, so the comments themselves
      // must carry the same numbers.
      if (m_kind == Kind::body)
        SetNumber(m_tree, m_tree.Insert(run, el::commentReference), w::Markup::id.name, m_comment++);
      break;
    case kSymbol:
      WriteSymbol(run, modifiers);
      break;
    default:
      break;
  }
}

void StoryWriter::WriteSymbol(const Node& run, const ModifierLists& modifiers) {
  Modifier modifier;
  for (const Bytes part : {modifiers.own, modifiers.piece})
    for (Modifiers list(part, m_file.GetForm()); list.Next(modifier);) {
      if (modifier.code != 0x6A09) continue;
      // The operand holds the font's index in its first two bytes, then the letter. Three bytes
      // with 0x4A as the last give "F04A".
      const size_t font = modifier.Get<uint16_t>(0);
      // A symbol whose font isn't in the list is left out.
      if (font >= m_source.formats.fonts.size()) return;
      // Before Word 97 the letter has 8 bits.
      const uint32_t letter =
          modifier.operand.size() > 3 ? modifier.Get<uint16_t>(2) : 0xF000u + modifier.Get<uint8_t>(2);
      char text[8];
      std::snprintf(text, sizeof text, "%04X", letter);
      const Node& node = m_tree.Insert(run, el::sym);
      SetText(m_tree, node, w::Sym::font.name, m_source.formats.fonts[font].name);
      SetText(m_tree, node, w::Sym::char_.name, text);
      return;
    }
}

}  // namespace qox::Legacy
