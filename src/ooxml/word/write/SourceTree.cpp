/*
 * Reads the tagged text of a Word document into a flow that a template can fill, and remembers
 * which nodes each element came from. ReadSource prepares the styles, then reads the body with its
 * notes, then headers and footers. FillSource fills the flow and hands the places on to the
 * copies. Places are found by the style for text and tagged paragraphs, and by the serial number
 * for other elements. Their order numbers rise in reading order, by which a writer can tell that a
 * loop has come back.
 */
#include "ooxml/word/write/SourceTree.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/mc.h"
#include "layout/elements/ElementTypes.h"
#include "ooxml/word/document/WordBuild.h"
#include "ooxml/word/format/TrackedChanges.h"
#include "ooxml/word/tables/TableGrid.h"
#include "ooxml/word/text/ParagraphFormats.h"
#include "ooxml/word/text/ParagraphStyle.h"
#include "ooxml/word/write/SourceText.h"
#include "ooxml/word/write/TaggedNodes.h"
#include "ooxml/word/write/TreeWalk.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace mc = XML::mc;
namespace tok = XML::tok;
using Layout::ContentNode;
using Layout::Element;
using XML::Node;

bool IsOneOf(XML::Name name, std::initializer_list<XML::Name> names) {
  return std::ranges::find(names, name) != names.end();
}

// Marks that show nothing don't keep the paragraph that they stand in.
bool ShowsNothing(const Node& node) {
  const XML::Name name = node.GetName();
  // w:r is here for runs without content, which ReadPiece passes to AddLeaf.
  return IsOneOf(
      name, {w::el::bookmarkStart, w::el::bookmarkEnd, w::el::commentRangeStart, w::el::commentRangeEnd,
             w::el::moveFromRangeStart, w::el::moveFromRangeEnd, w::el::moveToRangeStart, w::el::moveToRangeEnd,
             w::el::permStart, w::el::permEnd, w::el::proofErr, w::el::fldChar, w::el::instrText, w::el::delInstrText,
             w::el::lastRenderedPageBreak, w::el::annotationRef, w::el::commentReference, w::el::r, XML::Name{}});
}

bool HoldsDrawing(const Node& node) {
  return IsOneOf(node.GetName(), {w::el::drawing, w::el::pict, w::el::object, mc::el::AlternateContent});
}

// For headers and footers
std::vector<std::shared_ptr<const Layout::Group>*> ListRooms(const Layout::FlowDocument& flow) {
  // Six rooms for each section, in a fixed order. ReadRunning counts on it: sections added at the
  // end don't move the rooms before them. Each child of the flow has to be a section.
  std::vector<std::shared_ptr<const Layout::Group>*> rooms;
  for (Element* child = flow.First(); child; child = child->Next()) {
    auto& section = *Layout::As<Layout::Section>(child);
    for (Layout::RepeatedContent* content : {&section.header, &section.footer})
      for (auto* room : {&content->first, &content->even, &content->other}) rooms.push_back(room);
  }
  return rooms;
}

// One reader serves the body, the notes, headers and footers, so that m_order runs on through all
// of them and no two places get the same number. ReadBody goes first.
class SourceReader {
public:
  SourceReader(WordBuild& build, const Layout::TemplateOptions& tags, SourceTree& into)
      : m_build(build), m_tags(tags), m_into(into) {}

  void ReadBody();
  void ReadRunning();

private:
  // Without a part, `tagged` is null and `notes` is empty, so no reference leads here.
  struct Source {
    opc::Part* part = nullptr;
    std::unique_ptr<TaggedNodes> tagged = nullptr;
    std::map<int32_t, const Node*> notes = {};  // that it has, and that nobody has referred to yet
  };
  // Where reading stands. ReadBlock moves `into` on when a section ends, so blocks get this by
  // reference; whoever goes into a paragraph, a cell or a box makes a Place of its own.
  struct Place {
    ContentNode* into;
    const Source* source;
    bool is_in_box = false;
    bool is_in_table = false;  // that has tags: values may fill all its cells
  };

  void ReadBlocks(const Node& parent, Place& place);
  void ReadBlock(const Node& block, Place& place);
  void ReadParagraph(const Node& node, const Place& place);
  void ReadTable(const Node& node, const Place& place);
  void ReadPieces(const Node& parent, const Place& place, const RunFormats& formats);
  void ReadPiece(const Node& piece, const Place& place, const RunFormats& formats);
  void ReadRun(const Node& run, const Place& place, const RunFormats& formats);
  bool ReadDrawing(const Node& node, const Place& place);
  bool ReadNote(const Node& reference, const Place& place);
  void ReadTexts(const Node& parent, ContentNode& into, const Place& place);
  bool PassField(const Node& mark);
  std::pair<int32_t, int32_t> FindList(const Node& paragraph) const;
  void SetItem(const Node& node, const Place& place, Layout::Paragraph& paragraph);
  bool HasItems(const Node& table) const;

  // The number is taken before anything is read into the element, so a container comes ahead of
  // its content.
  template <class T, class... Args>
  T& Add(const Node& node, ContentNode& into, Args&&... args) {
    T& element = into.Add<T>(std::forward<Args>(args)...);
    m_into.others[element.GetSerial()] = {&node, &node, ++m_order};
    return element;
  }
  // Stands for a node that isn't read any further. The element carries the place through the
  // template, so the node is kept, repeated or dropped with what surrounds it. A rule counts as
  // content, an empty anchor doesn't.
  void AddLeaf(const Node& node, ContentNode& into) {
    if (ShowsNothing(node))
      Add<Layout::Anchor>(node, into, "");
    else
      Add<Layout::Rule>(node, into, 0);
  }
  const Node* FindNote(const Node& reference) const;  // one with tags; may be null
  static void FindStrays(const Node& parent, std::unordered_map<const Node*, const Node*>& into);
  Source FindNotes(StringRef relationship, XML::Name root);

  WordBuild& m_build;
  const Layout::TemplateOptions& m_tags;
  SourceTree& m_into;
  // Shared by the paragraphs without tags: their places go by serial numbers, so they need no
  // styles of their own.
  const std::shared_ptr<Layout::Style> m_plain = std::make_shared<Layout::Style>();
  uint32_t m_order = 0;
  std::vector<bool> m_fields;  // that the paragraph has begun: does the instruction go on?
  Source m_footnotes, m_endnotes;
};

// All blocks share one Place, so a section that begins in one of them, even inside a wrapper,
// holds for those that follow.
void SourceReader::ReadBlocks(const Node& parent, Place& place) {
  for (const Node* block = parent.First(); block; block = block->Next())
    if (!IsProperties(*block)) ReadBlock(*block, place);
}

void SourceReader::ReadBlock(const Node& block, Place& place) {
  m_build.info.Check();
  const XML::Name name = block.GetName();
  // The properties of the last section stand in the body itself, behind its blocks. Within
  // anything but a section they are a leaf.
  if (name == w::el::sectPr && place.into->GetKind() == Layout::Kind::section) {
    m_into.others[place.into->GetSerial()] = {&block, &block, ++m_order};
  } else if (name == w::el::p) {
    ReadParagraph(block, place);
    // Properties of a section in a paragraph end the section with this paragraph. Their place
    // belongs to the section that was open so far, so it has to be noted before `into` moves to
    // the new one.
    const Node* section = Descend(&block, w::el::pPr, w::el::sectPr);
    if (!section || place.into->GetKind() != Layout::Kind::section) return;
    m_into.others[place.into->GetSerial()] = {section, section, ++m_order};
    place.into = &m_into.flow->Add<Layout::Section>();
  } else if (name == w::el::tbl && (place.source->tagged->Contains(block) || HasItems(block))) {
    // A table without tags is read as well if it has list items, so that these are counted with
    // the others. Any other table is one leaf.
    ReadTable(block, place);
  } else if (IsWrapper(block) && block.First()) {
    // The wrapper gets the number that the first node in it will have: 8 when m_order is 7. If
    // m_order is still 7 after reading, nothing inside has made an element, and the wrapper
    // becomes a leaf, which takes the 8.
    m_into.orders[&block] = m_order + 1;
    if (place.source->tagged->Contains(block)) m_into.changed.insert(&block);
    const uint32_t before = m_order;
    ReadBlocks(block, place);
    if (m_order == before) AddLeaf(block, *place.into);
  } else {
    AddLeaf(block, *place.into);
  }
}

// The number of the list that the paragraph or its style names, and the level; 0: none
std::pair<int32_t, int32_t> SourceReader::FindList(const Node& paragraph) const {
  const Node* properties = paragraph.Child(w::el::pPr);
  const Node* numbering = Descend(properties, w::el::numPr);
  const WordStyle& style = FindStyle(m_build.document.styles, properties);
  // Number and level fall back to the style separately. An element in the paragraph wins even with
  // the value 0, so numId 0 takes a paragraph out of the list of its style.
  const auto get = [&](XML::Name name, const std::optional<int32_t>& of_style) {
    const Node* number = Descend(numbering, name);
    return (number ? number->Get(w::DecimalNumber::val) : of_style).value_or(0);
  };
  return {get(w::el::numId, style.paragraph.list), get(w::el::ilvl, style.paragraph.list_level)};
}

// Loops around items begin a new list.
void SourceReader::SetItem(const Node& node, const Place& place, Layout::Paragraph& paragraph) {
  const auto [number, level] = FindList(node);
  if (!number) return;
  paragraph.item = m_build.lists.Take(number, level, {place.source->part, place.is_in_box});
  // Paragraphs with the same item style share one entry, which gathers the different lists that
  // they count in.
  SourceTree::List& list = m_into.lists[paragraph.item->style.get()];
  list.style = paragraph.item->style;
  list.number = number;
  list.counts.insert(paragraph.item->list);
}

// Looks at the whole tree below the table, including tables in its cells.
bool SourceReader::HasItems(const Node& table) const {
  bool has_items = false;
  VisitNodes(table, [&](const Node& node) { has_items |= node.GetName() == w::el::p && FindList(node).first; });
  return has_items;
}

void SourceReader::ReadParagraph(const Node& node, const Place& place) {
  // A paragraph without tags is taken as a whole, and only its list item matters. In a table with
  // tags, each paragraph is read in full, because values may fill its cells.
  if (!place.is_in_table && !place.source->tagged->Contains(node)) {
    SetItem(node, place, Add<Layout::Paragraph>(node, *place.into, m_plain));
    return;
  }
  const Node* properties = node.Child(w::el::pPr);
  const Story story{place.into, place.source->part, nullptr};
  const ParagraphFormats formats =
      ReadFormats(m_build, story, FindStyle(m_build.document.styles, properties), properties);
  auto& paragraph = place.into->Add<Layout::Paragraph>(MakeStyle(m_build, formats, properties));
  // The place goes by the style here. SourceTree::Find also looks through base styles, so text
  // with a style derived from this one still leads back to the node.
  m_into.texts[paragraph.style.get()] = {paragraph.style, {&node, &node, ++m_order}};
  SetItem(node, place, paragraph);
  Place inside = place;
  inside.into = &paragraph;
  // A box may stand in the middle of a field. Its paragraphs begin without open fields, and
  // afterwards the text around it goes on with its own. Fields still open at the end of a
  // paragraph are forgotten with it.
  const std::vector<bool> fields = std::exchange(m_fields, {});  // of the text around a box
  ReadPieces(node, inside, formats.run);
  m_fields = fields;
}

void SourceReader::ReadPieces(const Node& parent, const Place& place, const RunFormats& formats) {
  for (const Node* piece = parent.First(); piece; piece = piece->Next())
    if (!IsProperties(*piece)) ReadPiece(*piece, place, formats);
}

void SourceReader::ReadPiece(const Node& piece, const Place& place, const RunFormats& formats) {
  if (!IsWrapper(piece)) return AddLeaf(piece, *place.into);
  const uint32_t before = m_order;
  m_into.orders[&piece] = m_order + 1;
  // Marks where the elements of this piece begin; null means that the paragraph was empty before.
  const Element* const last = place.into->Last();
  if (piece.GetName() == w::el::r)
    ReadRun(piece, place, formats);
  else
    ReadPieces(piece, place, formats);
  if (m_order == before) AddLeaf(piece, *place.into);
  if (piece.GetName() != w::el::sdt) return;
  // The texts of the runs are joined first, since a delimiter may be split between them. One
  // delimiter is enough, as a tag may begin in the control and end behind it. For controls in
  // `changed`, OpenWrappers removes the data binding from the copy.
  std::string text;
  for (const Element* added = last ? last->Next() : place.into->First(); added; added = added->Next())
    if (const auto* run = Layout::As<Layout::TextRun>(added)) text += run->text;
  if (text.find(m_tags.left) != text.npos || text.find(m_tags.right) != text.npos) m_into.changed.insert(&piece);
}

// True for what stands in the instruction of a field, and for the marks themselves.
bool SourceReader::PassField(const Node& mark) {
  // One entry for each open field: true from its begin to its separator, false in its result. In
  // begin, instruction, separator, result, end, only the result gives false. The search covers all
  // open fields, so the result of a field inside another one's instruction counts as instruction,
  // too.
  const auto type = mark.GetName() == w::el::fldChar ? mark.Get(w::FldChar::fldCharType) : std::nullopt;
  if (type == tok::begin) m_fields.push_back(true);
  if (type == tok::separate && !m_fields.empty()) m_fields.back() = false;
  if (type == tok::end && !m_fields.empty()) m_fields.pop_back();
  return type || std::ranges::find(m_fields, true) != m_fields.end();
}

void SourceReader::ReadRun(const Node& node, const Place& place, const RunFormats& formats) {
  const RunProperties run = ReadRunFormat(m_build.document, formats, node.Child(w::el::rPr));
  const bool is_hidden = run.hidden.value_or(false) && !m_build.document.options.shows_hidden_text;
  for (const Node* piece = node.First(); piece; piece = piece->Next()) {
    if (IsProperties(*piece)) continue;
    // Ruby holds runs of its own, so it is read like a wrapper and not as a character of this run.
    if (piece->GetName() == w::el::ruby) {
      ReadPiece(*piece, place, formats);
      continue;
    }
    // Called for every piece, even in hidden runs, because it keeps count of the fields; inside
    // the condition below it could be skipped.
    const bool is_in_field = PassField(*piece);
    if (is_hidden || is_in_field || !GetCharacters(*piece)) {
      if (!ReadDrawing(*piece, place) && !ReadNote(*piece, place)) AddLeaf(*piece, *place.into);
      continue;
    }
    // Neighbours that are text become one run: w:t, w:tab, w:t give a single text, so a tag that
    // is spread over them is whole again. None of them is a mark of a field, so PassField misses
    // nothing.
    const Node* last = piece;
    while (last->Next() && GetCharacters(*last->Next())) last = last->Next();
    std::string text = JoinCharacters(*piece, *last);
    // An empty text keeps its node through an anchor. Only this piece is taken; the next one has
    // its own turn.
    if (text.empty()) {
      Add<Layout::Anchor>(*piece, *place.into, "");
      continue;
    }
    // A new style for every text, even if the format is the same, since its address is the key to
    // the place.
    const auto style = std::make_shared<Layout::Style>();
    const FontSlot slot = run.UsesComplexFormat() ? FontSlot::complex : FontSlot::ascii;
    style->SetFormat(MakeFormat(run, slot, formats.paper));
    place.into->Add<Layout::TextRun>(std::move(text), style);
    m_into.texts[style.get()] = {style, {piece, last, ++m_order}};
    piece = last;
  }
}

// The box keeps itself when its text goes.
bool SourceReader::ReadDrawing(const Node& node, const Place& place) {
  // False lets ReadRun go on: the node may be a reference to a note, and otherwise becomes a leaf.
  if (!HoldsDrawing(node) || !place.source->tagged->Contains(node)) return false;
  auto& box = Add<Layout::Box>(node, *place.into);
  box.Add<Layout::Rule>(0);
  ReadTexts(node, box, place);
  return true;
}

void SourceReader::ReadTexts(const Node& parent, ContentNode& into, const Place& place) {
  for (const Node* node = parent.First(); node; node = node->Next()) {
    // Follows only branches with tags, down to the texts of boxes. Where both branches of
    // mc:AlternateContent have them, both are read and filled.
    if (!place.source->tagged->Contains(*node)) continue;
    if (node->GetName() != w::el::txbxContent) {
      ReadTexts(*node, into, place);
      continue;
    }
    // One less than the number that the box gets in the next line. The place inside doesn't carry
    // `is_in_table` on, so each paragraph of the box is judged by its own tags.
    m_into.orders[node] = m_order;
    Place inside{&Add<Layout::Box>(*node, into), place.source, true};
    ReadBlocks(*node, inside);
  }
}

bool SourceReader::ReadNote(const Node& reference, const Place& place) {
  const Node* note = FindNote(reference);
  // Only references in the main part take their notes along.
  if (!note || place.source->part != m_build.document.file.main) return false;
  Source& notes = reference.GetName() == w::el::footnoteReference ? m_footnotes : m_endnotes;
  // A note is read once, at its first reference. Later references no longer find it and become
  // leaves. The node itself belongs to the tree, so `note` stays valid.
  notes.notes.erase(reference.Get(w::FtnEdnRef::id).value_or(0));
  auto& box = Add<Layout::Box>(reference, *place.into);
  box.Add<Layout::Rule>(0);
  m_into.orders[note] = m_order;
  // The outer box stands for the reference and the inner one for the note. From here on the tags
  // are looked up in the part of the notes.
  Place inside{&Add<Layout::Box>(*note, box), &notes};
  ReadBlocks(*note, inside);
  return true;
}

// What stands between the rows, also those in wrappers
void SourceReader::FindStrays(const Node& parent, std::unordered_map<const Node*, const Node*>& into) {
  // Keeps the first of a row of stray nodes until something else follows. With a bookmark start, a
  // row and a bookmark end, the row is the key to the start, and the parent to the end, as no row
  // comes behind it.
  const Node* first = nullptr;
  for (const Node* node = parent.First(); node; node = node->Next()) {
    const bool is_row = node->GetName() == w::el::tr;
    if (!is_row && !IsWrapper(*node) && !IsProperties(*node)) {
      if (!first) first = node;
      continue;
    }
    if (is_row && first) into[node] = first;
    if (IsWrapper(*node)) FindStrays(*node, into);
    first = nullptr;
  }
  if (first) into[&parent] = first;
}

// Cells that go on from above, and what else stands between rows and cells, is no element: it goes with the row behind.
void SourceReader::ReadTable(const Node& node, const Place& place) {
  auto& table = Add<Layout::Table>(node, *place.into);
  FindStrays(node, m_into.strays);
  // Handed on through the cells, so a table inside a tagged one counts as tagged, too.
  const bool has_tags = place.is_in_table || place.source->tagged->Contains(node);
  const TableGrid grid = ReadTableGrid(m_build, node);
  const Node* last = nullptr;
  for (const GridRow& source : grid.rows) {
    // Neighbouring rows of the grid with the same node make one row of the table.
    if (std::exchange(last, source.node) == source.node) continue;  // one for each element of bound data
    auto& row = Add<Layout::TableRow>(*source.node, table);
    for (const GridCell& cell : source.cells) {
      if (cell.goes_on) continue;
      auto& made = Add<Layout::TableCell>(*cell.node, row);
      made.SetSpans(cell.columns, cell.rows);
      m_into.spans[cell.node] = {cell.columns, cell.rows};
      Place inside{&made, place.source, place.is_in_box, has_tags};
      ReadBlocks(*cell.node, inside);
    }
  }
}

// The notes with tags, by their ids
SourceReader::Source SourceReader::FindNotes(StringRef relationship, XML::Name root) {
  // Notes without tags aren't listed; their references become leaves and stay as they are.
  Source source{m_build.document.file.main->Related(relationship)};
  if (!source.part) return source;
  const Node& top = source.part->Content().Root();
  source.tagged = std::make_unique<TaggedNodes>(top, m_tags);
  const Node* all = top.Child(root);
  for (const Node* note = all ? all->First() : nullptr; note; note = note->Next())
    if (const auto id = note->Get(w::FtnEdn::id); id && source.tagged->Contains(*note)) source.notes[*id] = note;
  return source;
}

// Also tells ReadBody whether a reference counts as tagged, so that the paragraph around it is
// read even if it has no tags itself.
const Node* SourceReader::FindNote(const Node& reference) const {
  const bool is_footnote = reference.GetName() == w::el::footnoteReference;
  if (!is_footnote && reference.GetName() != w::el::endnoteReference) return nullptr;
  const std::map<int32_t, const Node*>& notes = (is_footnote ? m_footnotes : m_endnotes).notes;
  const auto found = notes.find(reference.Get(w::FtnEdnRef::id).value_or(0));
  return found == notes.end() ? nullptr : found->second;
}

void SourceReader::ReadBody() {
  // The notes have to be known before the tagged nodes of the body are sought, for the function
  // given there looks them up.
  m_footnotes = FindNotes("/footnotes", w::el::footnotes);
  m_endnotes = FindNotes("/endnotes", w::el::endnotes);
  Source source{m_build.document.file.main};
  source.tagged = std::make_unique<TaggedNodes>(source.part->Content().Root(), m_tags,
                                                [this](const Node& node) { return FindNote(node) != nullptr; });
  m_into.has_tags = !source.tagged->IsEmpty();
  // The flow then has none of the document's sections, and ReadRunning adds those that it needs.
  if (!m_into.has_tags) return;
  Place place{&m_into.flow->GetBody(), &source};
  ReadBlocks(m_build.document.GetBody(), place);
}

// Each is a flow of its own, wherever a section has room for it: what shows them doesn't count here.
void SourceReader::ReadRunning() {
  // The parts with tags fill the rooms one after the other, whatever section they belong to in the
  // document.
  std::vector<std::shared_ptr<const Layout::Group>*> rooms = ListRooms(*m_into.flow);
  for (const opc::Relationship& one : m_build.document.file.main->GetRelationships().All()) {
    const StringRef type = one.type;
    if (!type.EndsWith("/header") && !type.EndsWith("/footer")) continue;
    Source source{m_build.document.file.main->Related(one.id)};
    if (!source.part) continue;
    const Node& root = source.part->Content().Root();
    source.tagged = std::make_unique<TaggedNodes>(root, m_tags);
    if (source.tagged->IsEmpty()) continue;
    const auto group = std::make_shared<Layout::Group>();
    Place place{group.get(), &source};
    if (root.First()) ReadBlocks(*root.First(), place);
    // FillSource finds the part of a filled group by this root.
    m_into.others[group->GetSerial()] = {&root, &root, ++m_order};
    // All rooms are taken: with one section, the seventh part is the first to need another one.
    // The list is made anew, since it holds pointers to the rooms of the sections that were there.
    if (m_into.running.size() == rooms.size()) {  // text without tags hasn't been read, with its sections
      m_into.flow->Add<Layout::Section>();
      rooms = ListRooms(*m_into.flow);
    }
    *rooms[m_into.running.size()] = group;
    m_into.running.push_back({source.part, group});
  }
}

}  // namespace

// What describes its parent and isn't read as content. NodeCopies::Open copies these along with a
// wrapper. The upper text of ruby, w:rt, is among them and goes with its ruby unread.
bool IsProperties(const Node& node) {
  return IsOneOf(node.GetName(), {w::el::pPr, w::el::rPr, w::el::tblPr, w::el::tblGrid, w::el::tblPrEx, w::el::trPr,
                                  w::el::tcPr, w::el::sdtPr, w::el::sdtEndPr, w::el::smartTagPr, w::el::customXmlPr,
                                  w::el::fldData, w::el::rubyPr, w::el::rt});
}

// Nodes whose children are read as if they stood in the parent. Deleted text, w:del, isn't listed,
// so it stays one leaf and its tags aren't filled.
bool IsWrapper(const Node& node) {
  return IsOneOf(node.GetName(),
                 {w::el::r, w::el::ruby, w::el::rubyBase, w::el::sdt, w::el::sdtContent, w::el::customXml,
                  w::el::smartTag, w::el::hyperlink, w::el::fldSimple, w::el::ins, w::el::moveTo, w::el::dir,
                  w::el::bdo, mc::el::AlternateContent, mc::el::Choice, mc::el::Fallback});
}

const SourceTree::Place* SourceTree::Find(const Element& element) const {
  const auto found = others.find(element.GetSerial());
  return found == others.end() ? nullptr : &found->second;
}

const SourceTree::Place* SourceTree::Find(const Layout::Style& style) const {
  // The style itself goes first, then its bases in depth, and the first place found counts. Null
  // means that neither it nor a base comes from the source.
  if (const auto found = texts.find(&style); found != texts.end()) return &found->second.place;
  for (const auto& base : style.GetBases())
    if (const Place* place = Find(*base)) return place;
  return nullptr;
}

StringRef SourceTree::FindHeading(const Layout::Style& style) const {
  // The same search as for places; an empty id means that no heading is behind the style.
  if (const auto found = headings.find(&style); found != headings.end()) return found->second;
  for (const auto& base : style.GetBases())
    if (const StringRef id = FindHeading(*base); !id.empty()) return id;
  return {};
}

SourceTree ReadSource(const WordDocument& document, const Layout::TemplateOptions& tags, RunInfo& info) {
  SourceTree source;
  // `build` and the reader keep references to the flow, which lies behind a pointer and stays
  // where it is when the result is returned.
  source.flow = std::make_shared<Layout::FlowDocument>();
  WordBuild build{
      document, *source.flow, info,
      WordLists(document.numbering, document.file.main->Related("/numbering"), document.context, *source.flow)};
  const Story story{&source.flow->GetBody(), document.file.main, nullptr};
  for (size_t level = 0; level < source.flow->headings.size(); ++level) {
    // Levels count from 0 and the ids from 1: level 0 is "Heading1". A style that can't be made
    // leaves its level null and gets no entry.
    const std::string id = "Heading" + std::to_string(level + 1);
    std::shared_ptr<Layout::Style>& heading = source.flow->headings[level];
    heading = MakeNamedStyle(build, story, id);
    if (heading) source.headings[heading.get()] = id;
  }
  SourceReader reader(build, tags, source);
  reader.ReadBody();
  reader.ReadRunning();
  return source;
}

void FillSource(SourceTree& source, StringRef json, const Layout::TemplateOptions& tags, RunInfo& info) {
  // A copy has a serial number of its own, so it takes over the place of its original; that way a
  // copy of a copy is found, too. Text needs no such step, as it is found through its style.
  FillTemplate(*source.flow, json, tags, &info, [&source](const Element& element, const Element& copy) {
    if (const SourceTree::Place* place = source.Find(element))
      source.others.emplace(copy.GetSerial(), SourceTree::Place(*place));
  });
  // Filling may put new groups into the rooms, so each part has to be pointed to the group that is
  // there now. The root in its place tells which part it belongs to. Empty rooms are passed over.
  for (const auto* room : ListRooms(*source.flow)) {
    const SourceTree::Place* place = *room ? source.Find(**room) : nullptr;
    for (SourceTree::Running& running : source.running)
      if (place && &running.part->Content().Root() == place->first) running.content = *room;
  }
}

}  // namespace qox::OOXML
