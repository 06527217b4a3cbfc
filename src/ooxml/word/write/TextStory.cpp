/*
 * Turns the elements of a source tree back into the XML of one part. Each public writer makes a
 * copy of its node behind the siblings, fills it and lets it take the node's place last, as the
 * source node serves as a model until then. Elements with a place in the source are copied from
 * there; tables and paragraphs without one are made anew. Meanwhile, notes whose references are
 * repeated gather for GetNotes, and marks of sections gather until EndSection settles which of
 * them stays.
 */
#include "ooxml/word/write/TextStory.h"

#include <algorithm>
#include <map>
#include <set>

#include "io/schema/office/a.h"
#include "io/schema/office/w.h"
#include "ooxml/word/made/MadeTable.h"
#include "ooxml/word/text/ParagraphFormats.h"
#include "ooxml/word/write/MarkPairs.h"
#include "ooxml/word/write/TreeWalk.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
using Layout::ContentNode;
using Layout::Element;
using XML::Node;

const Node* FindLast(const Node& parent) {
  const Node* last = parent.First();
  while (last && last->Next()) last = last->Next();
  return last;
}

// Bookmarks, properties and other children that are no blocks don't count, so that one behind the
// last paragraph doesn't hide it.
const Node* FindLastBlock(const Node& parent) {
  const Node* last = nullptr;
  for (const Node* block = parent.First(); block; block = block->Next())
    if (block->GetName() == w::el::p || block->GetName() == w::el::tbl || block->GetName() == w::el::sdt) last = block;
  return last;
}

}  // namespace

TextStory::TextStory(StoryContext& all, opc::Part& part)
    : m_all(all), m_source(all.source), m_part(part), m_copies(part, all.ids) {
  // A repeated reference needs a note with an id of its own. The null content later makes
  // WriteNote copy the blocks of the source. The callback holds this object's address, so a story
  // must not move.
  m_copies.repeat_note = [this](const Node& reference, uint32_t copy) {
    const auto old = static_cast<uint32_t>(GetNoteId(reference));
    const auto id = static_cast<int32_t>(m_all.ids.Get(FreshIds::Kind::note, old, copy));
    m_notes.push_back({&reference, nullptr, id});
    return id;
  };
}

// The copy stands behind all its siblings. Those behind the node, such as more bodies, are to stay behind it.
void TextStory::TakePlace(const Node& node, const Node& copy) {
  XML::Tree& tree = m_copies.GetTree();
  CleanMarks(tree, node, copy);
  // With node, A, B, copy as the children, A and B are copied to the end and removed, which leaves
  // node, copy, A, B. The step to the next sibling comes before the removal, while the link still
  // holds.
  for (const Node* next = node.Next(); next != &copy;) {
    const Node& moved = *next;
    next = next->Next();
    m_copies.Copy(*node.Parent(), moved);
    tree.Remove(moved);
  }
  tree.Remove(node);
  // This must follow the removal: while the node stands in the tree, its ids would still count as
  // used.
  DropRelationships(node);
}

// What only lost text has led to, such as pictures, goes with it.
void TextStory::DropRelationships(const Node& source) {
  std::set<std::string> lost;
  const auto visit = [](const Node& top, const auto& take) {
    VisitNodes(top, [&](const Node& node) {
      for (const XML::Name name : {w::Hyperlink::r_id.name, XML::a::Blip::r_embed.name, XML::a::Blip::r_link.name})
        if (const auto id = node.Find(name)) take(id->ToStdString());
    });
  };
  // If the lost node names rId4 and rId7 and the tree still names rId4, only rId7 goes. The whole
  // tree is searched, since several nodes can share a relationship.
  visit(source, [&](std::string id) { lost.insert(std::move(id)); });
  visit(m_copies.GetTree().Root(), [&](const std::string& id) { lost.erase(id); });
  for (const std::string& id : lost)
    if (const opc::Relationship* one = m_part.GetRelationships().Find({.id = id}))
      m_part.GetRelationships().Remove(*one);
}

void TextStory::WriteBody(const Node& body) {
  const Node& made = m_copies.CopyAlone(*body.Parent(), body, 0);
  for (const Element* child = m_source.flow->First(); child; child = child->Next()) {
    const auto& section = *Layout::As<Layout::Section>(child);
    // If the last child is the same after WriteBlocks, the section has written nothing. EndSection
    // must know, or it would take the last paragraph of the section before for its own.
    const Node* before = FindLast(made);
    WriteBlocks(section, made);
    EndSection(section, made, FindLast(made) == before);
  }
  TakePlace(body, made);
}

// The properties of a section stand in its last paragraph, but for the last section.
void TextStory::EndSection(const Layout::Section& section, const Node& body, bool is_empty) {
  XML::Tree& tree = m_copies.GetTree();
  const SourceTree::Place* place = m_source.Find(section);
  const Node* last = is_empty ? nullptr : FindLast(body);
  const Node* kept = last && last->GetName() == w::el::p ? Descend(last, w::el::pPr, w::el::sectPr) : nullptr;
  // Copied paragraphs may have brought several marks, as when one with a mark is repeated three
  // times. Just the one in the last paragraph may stay, or the text would fall into more sections
  // than the tree has. The exchange empties the list for the next section.
  for (const Node* mark : std::exchange(m_sections, {}))
    if (mark != kept || !place) tree.Remove(*mark);
  if (!place || kept) return;
  // An empty section at the end that the source doesn't know counts as none, so the one before it
  // is still the last.
  const bool is_last = !section.Next() || (!section.Next()->Next() && !m_source.Find(*section.Next()) &&
                                           !Layout::AsNode(section.Next())->First());
  // The properties of the last section are a child of the body itself if they stood there in the
  // source.
  if (is_last && place->first->Parent()->GetName() == w::el::body) {
    m_copies.Copy(body, *place->first);
    return;
  }
  // A section that is empty or ends with a table gets an empty paragraph to carry its properties.
  if (!last || last->GetName() != w::el::p) last = &tree.Insert(body, w::el::p);
  const Node* properties = last->Child(w::el::pPr);
  if (!properties) properties = &tree.Insert(*last, w::el::pPr);
  tree.Copy(*properties, tree, *place->first);
}

void TextStory::WriteRunning(const Node& root, const ContentNode& content) {
  const Node& made = m_copies.CopyAlone(*root.Parent(), root, 0);
  WriteBlocks(content, made);
  // The root of the source must still be there, as the model for a paragraph that is added.
  EndWithParagraph(made, root);
  TakePlace(root, made);
}

// Notes with tags stay only where something still refers to them. Where some have become several, all stand in the
// order of the text, by which some programs find them.
bool TextStory::WriteNotes(const Node& root, const std::vector<FilledNote>& notes,
                           const std::vector<int32_t>& references) {
  std::map<int32_t, const FilledNote*> filled;
  for (const FilledNote& note : notes) filled[note.id] = &note;
  std::map<int32_t, const Node*> sources;
  std::vector<int32_t> ids;
  for (const Node* source = root.First(); source; source = source->Next()) {
    const int32_t id = source->Get(w::FtnEdn::id).value_or(0);
    sources[id] = source;
    if (filled.contains(id) || !m_source.orders.contains(source)) ids.push_back(id);
  }
  const auto is_new = [&](int32_t id) { return !sources.contains(id); };
  const bool has_new = std::ranges::any_of(references, is_new);
  // With notes 1, 2, 3 in the source and references 1, 2, 7, 3, where 7 repeats 2, these four go
  // in that order behind the notes that the text doesn't name. Without a new id, the order of the
  // source holds and the references aren't used.
  if (has_new) {
    const std::set<int32_t> named(references.begin(), references.end());
    std::erase_if(ids, [&](int32_t id) { return named.contains(id); });
    ids.insert(ids.end(), references.begin(), references.end());
  }
  const Node& made = m_copies.CopyAlone(*root.Parent(), root, 0);
  std::set<int32_t> done;
  for (const int32_t id : ids) {
    if (!done.insert(id).second) continue;  // it is referred to again
    const auto note = filled.find(id);
    // A repeated note is found by the id in its reference, so 7 leads to the source note 2. An id
    // that leads to no source is skipped.
    const auto source = sources.find(note == filled.end() ? id : GetNoteId(*note->second->reference));
    if (source == sources.end()) continue;
    if (note == filled.end())
      m_copies.Copy(made, *source->second);
    else
      WriteNote(made, *source->second, *note->second);
  }
  TakePlace(root, made);
  return has_new;
}

void TextStory::WriteNote(const Node& into, const Node& source, const FilledNote& note) {
  const Node& made = m_copies.CopyAlone(into, source, 0);
  // The copy has the id of its source, which would clash when several notes are made from one.
  m_copies.GetTree().Set(made, w::FtnEdn::id, note.id);
  if (note.content) {
    WriteBlocks(*note.content, made);
    EndWithParagraph(made, source);
  } else {
    for (const Node* block = source.First(); block; block = block->Next()) m_copies.Copy(made, *block);
  }
}

// Cells, notes and the like need a paragraph at their end, unless the source does without. An empty one looks like the
// first of the source.
void TextStory::EndWithParagraph(const Node& into, const Node& source) {
  const Node *last = FindLastBlock(into), *last_before = FindLastBlock(source);
  const bool is_table = last && last->GetName() == w::el::tbl;
  // A last block that is no table will do, and so will a table if the source ends with one too. A
  // new cell passes itself as its source: its table would then excuse itself, so that case is
  // ruled out.
  if (last && (!is_table || (last_before && last_before->GetName() == w::el::tbl && &into != &source))) return;
  XML::Tree& tree = m_copies.GetTree();
  const Node& made = tree.Insert(into, w::el::p);
  const Node* like = source.Child(w::el::p);
  const Node* properties = like ? like->Child(w::el::pPr) : nullptr;
  if (!properties) return;
  const Node& copy = m_copies.Copy(made, *properties);
  // The added paragraph must not become another item of a list or end a section.
  for (const XML::Name name : {w::el::numPr, w::el::sectPr})
    if (const Node* unwanted = copy.Child(name)) tree.Remove(*unwanted);
}

void TextStory::WriteBlocks(const ContentNode& content, const Node& into) {
  OpenWrappers wrappers(m_source, m_copies, into);
  for (const Element* block = content.First(); block; block = block->Next()) WriteBlock(*block, wrappers);
}

void TextStory::WriteBlock(const Element& block, OpenWrappers& wrappers) {
  m_all.info.Check();
  if (const auto* paragraph = Layout::As<Layout::Paragraph>(&block)) return WriteParagraph(*paragraph, wrappers);
  const SourceTree::Place* place = m_source.Find(block);
  const auto* table = Layout::As<Layout::Table>(&block);
  // A table without a place is made anew. Its cells come back to WriteBlocks through the callback,
  // so tables can lie within tables. Blocks with a place that are no tables are copied whole.
  if (!place) {
    const auto write = [this](const Layout::TableCell& cell, const Node& into) {
      WriteBlocks(cell, into);
      EndWithParagraph(into, into);
    };
    if (table) AddTable(m_copies.GetTree(), wrappers.Close(), *table, write);
  } else if (table) {
    WriteTable(*table, *place->first, wrappers.Open(*place));
  } else {
    m_copies.Copy(wrappers.Open(*place), *place->first);
  }
}

// There are three ways to the node. A paragraph with a place is copied whole, so its pieces aren't
// written again. One whose style belongs to a text of the source is opened from that text's
// paragraph and then filled. Any other is new and goes through AddParagraph. Styles are looked up
// by address, not by value.
void TextStory::WriteParagraph(const Layout::Paragraph& paragraph, OpenWrappers& wrappers) {
  const SourceTree::Place* whole = m_source.Find(paragraph);
  const auto text = m_source.texts.find(paragraph.style.get());
  const bool is_new = !whole && text == m_source.texts.end();
  const Node& made = whole    ? m_copies.Copy(wrappers.Open(*whole), *whole->first)
                     : is_new ? AddParagraph(paragraph, wrappers)
                              : m_copies.Open(wrappers.Open(text->second.place), *text->second.place.first);
  if (const Node* mark = Descend(&made, w::el::pPr, w::el::sectPr)) m_sections.push_back(mark);
  SetItem(paragraph, made, is_new);
  if (!whole) WritePieces(paragraph, made);
}

// It looks like the one that its text comes from.
const Node& TextStory::AddParagraph(const Layout::Paragraph& paragraph, OpenWrappers& wrappers) {
  XML::Tree& tree = m_copies.GetTree();
  const StringRef heading = m_source.FindHeading(*paragraph.style);
  const SourceTree::Place* place = m_source.Find(*paragraph.style);
  // The place may lie deep in a paragraph, so this climbs to the paragraph around it. A heading
  // doesn't use it and gets a fresh paragraph that names its style.
  const Node* like = place ? place->first : nullptr;
  while (like && like->GetName() != w::el::p) like = like->Parent();
  const Node& made = like && heading.empty() ? m_copies.Open(wrappers.Open({like, like, place->order}), *like)
                                             : tree.Insert(wrappers.Close(), w::el::p);
  if (!heading.empty()) tree.Set(tree.Insert(tree.Insert(made, w::el::pPr), w::el::pStyle), w::String::val, heading);
  StateParagraph(tree, made, GetStated(*paragraph.style));
  return made;
}

// Paragraphs that go on in an item have no marker, and those that the data bring along are in no other list.
void TextStory::SetItem(const Layout::Paragraph& paragraph, const Node& made, bool is_new) {
  const Layout::ListItem* item = paragraph.item ? &*paragraph.item : nullptr;
  const auto list = item ? m_source.lists.find(item->style.get()) : m_source.lists.end();
  const bool is_known = list != m_source.lists.end();
  // Zero stands for no list, which is also what a numId of 0 means in the file. It stays zero for
  // an item that goes on and for a new paragraph outside lists.
  int32_t number = 0;
  if (item && !item->is_continuation) {
    // The copied properties already lead to the right list here.
    if (is_known && !is_new && list->second.counts.contains(item->list)) return;
    // A new paragraph joins a list of the source by its number. For a list that isn't known there,
    // MadeLists gives the number.
    number = is_known && list->second.counts.contains(item->list)
                 ? list->second.number
                 : m_all.lists.Get(*item, is_known ? list->second.number : 0);
  } else if (!item && !is_new) {
    return;
  }
  XML::Tree& tree = m_copies.GetTree();
  const Node* properties = made.Child(w::el::pPr);
  // A zero has to be written just where the paragraph's own numPr or its style could bring in a
  // list. So when properties are missing below, there is a number.
  if (!number && !(properties && (properties->Child(w::el::numPr) || properties->Child(w::el::pStyle)))) return;
  if (!properties) properties = &tree.Insert(made, w::el::pPr);
  // This must come before Put, which gives the paragraph the very numPr that is tested for.
  if (number && !properties->Child(w::el::numPr)) KeepIndents(*properties);
  const Node& place = tree.Put(*properties, w::el::numPr);
  tree.Set(tree.Insert(place, w::el::ilvl), w::DecimalNumber::val, item ? static_cast<int32_t>(item->level) : 0);
  tree.Set(tree.Insert(place, w::el::numId), w::DecimalNumber::val, number);
}

// The indents of a style count more than those of the list that it names, but less than those of a list that the
// paragraph names.
void TextStory::KeepIndents(const Node& properties) {
  const WordStyle& style = FindStyle(m_all.document.styles, &properties);
  if (!style.list_start_indent && !style.list_first_indent) return;
  XML::Tree& tree = m_copies.GetTree();
  const Node* own = properties.Child(w::el::ind);
  const Node& indent = own ? *own : tree.Insert(properties, w::el::ind);
  // Both names stand for the side where the text starts, so either one keeps the style's value
  // out.
  if (style.list_start_indent && !indent.Get(w::Ind::left) && !indent.Get(w::Ind::start))
    tree.Set(indent, w::Ind::left, *style.list_start_indent);
  // A first line of -360 becomes a hanging of 360, and one of 240 a firstLine of 240, as neither
  // attribute takes a sign.
  if (style.list_first_indent && !indent.Get(w::Ind::firstLine) && !indent.Get(w::Ind::hanging))
    tree.Set(indent, *style.list_first_indent < 0 ? w::Ind::hanging : w::Ind::firstLine,
             std::abs(*style.list_first_indent));
}

// The test holds for styles of the source's texts and headings. It goes by address, so an equal
// style in another object doesn't pass.
StatedFormat TextStory::GetStated(const Layout::Style& style) const {
  return StatedFormat(style, [this](const Layout::Style& one) {
    return m_source.texts.contains(&one) || m_source.headings.contains(&one);
  });
}

}  // namespace qox::OOXML
