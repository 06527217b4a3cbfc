/*
 * Walks through a flow in reading order and replaces its tags by data, changing the tree as it
 * goes. FillBetween drives the walk: FillTag handles a tag and returns the element to go on from,
 * and loops and conditions call FillBetween again for what they enclose. Elements taken out are
 * kept in m_removed, and their parents are noted in m_losers. When the walk is over, RemoveEmpty
 * uses these notes to tell nodes that were emptied from those that were empty before.
 */
#include "layout/template/TemplateFiller.h"

#include <algorithm>

#include "layout/elements/ElementCopy.h"
#include "layout/template/TemplateValue.h"

namespace qox::Layout {
namespace {

using Type = TemplateTag::Type;

// What stands behind an element, from its own neighbours outwards.
using Tail = std::vector<std::vector<std::unique_ptr<Element>>>;

// Climbs from the element to the child of `outer` that holds it and takes out the later siblings
// on each level. For a run in a paragraph directly below a piece, level 0 has runs and level 1 has
// paragraphs. Siblings of the topmost piece itself stay.
Tail TakeBehind(Element& element, const ContentNode& outer) {
  Tail tail;
  for (Element* at = &element; at->Parent() != &outer; at = at->Parent()) {
    auto& level = tail.emplace_back();
    while (Element* next = at->Next()) level.push_back(at->Parent()->Take(*next));
  }
  return tail;
}

// Appends each level at the end of its node, so the element must lie as deep as the one the tail
// came from and have nothing behind it on those levels.
void PutBehind(Element& element, Tail tail) {
  ContentNode* node = element.Parent();
  for (auto& level : tail) {
    for (std::unique_ptr<Element>& moved : level) node->Insert(std::move(moved));
    node = node->Parent();
  }
}

}  // namespace

// What a loop repeats: neighbours, with its first tag in the first of them and its last tag in the last one.
struct TemplateFiller::Body {
  std::unique_ptr<Group> pieces;
  Element *first = nullptr, *last = nullptr;
};

void TemplateFiller::Fill(ContentNode& flow) {
  m_flow = &flow;
  FillBetween(flow, nullptr);
  // The result is ignored: the flow itself stays even if nothing is left in it.
  RemoveEmpty(flow);
  m_removed.clear();
}

void TemplateFiller::FillBetween(const Element& first, const Element* last) {
  for (Element* at = NextInTree(first, *m_flow); at != last;) {
    if (!at) FailTemplate("Template internal error.");  // a value has replaced the cell that the last tag stood in
    // A paragraph is met before its runs, so its list is chosen before a loop tag in it is filled
    // or copied.
    if (Paragraph* paragraph = As<Paragraph>(at)) ChooseList(*paragraph);
    const PlacedTag* placed = m_tags.Get(*at);
    at = placed ? FillTag(*at, *placed->tag) : NextInTree(*at, *m_flow);
  }
}

Element* TemplateFiller::FillTag(Element& run, const TemplateTag& tag) {
  if (tag.type == Type::value) return FillValue(*As<TextRun>(&run), tag);
  // What is left must be a condition. FillLoop and FillCondition deal with the tags that divide or
  // end their blocks and return what is behind them.
  return tag.type == Type::loop ? FillLoop(run, tag) : FillCondition(run, tag);
}

Element* TemplateFiller::FillValue(TextRun& run, const TemplateTag& tag) {
  const JSONValue value = m_data.Evaluate(*tag.expression, tag);
  if (m_is_strict && IsMissing(value))
    FailTemplate("Template value missing with strict mode enabled for tag: '" + tag.text + "'");
  // If a value has both keys, table_cells wins.
  const JSONValue cells = value.Get("table_cells"), rows = value.Get("insert_rows");
  if (cells.GetType() != JSONValue::eUndefined) return FillCells(run, tag, cells);
  if (rows.GetType() != JSONValue::eUndefined) return InsertRows(run, tag, rows);
  // Found before the run is changed or removed, as its place in the tree is needed for this.
  Element* next = NextBehind(run, *m_flow);
  if (!ShowTemplateValue(run, tag, value, m_document, m_info)) Remove(run);
  return next;
}

// Up to three tags are handled: the opening one, perhaps an else, and the end. The unwanted branch
// is removed without evaluating its tags, so data missing there raise no error even in strict
// mode.
Element* TemplateFiller::FillCondition(Element& first, const TemplateTag& tag) {
  const bool is_true = IsTrue(m_data.Evaluate(*tag.expression, tag));
  Element* last = &FindClosingTag(first, true);
  is_true ? FillBetween(first, last) : RemoveBetween(first, *last);
  Remove(first);
  if (m_tags.Get(*last)->tag->type == Type::otherwise) {
    // The else tag now opens the second branch, and the search from it goes on to the end tag of
    // the same condition.
    Element& middle = *last;
    last = &FindClosingTag(middle, false);
    is_true ? RemoveBetween(middle, *last) : FillBetween(middle, last);
    Remove(middle);
  }
  Element* next = NextBehind(*last, *m_flow);
  Remove(*last);
  return next;
}

// Counts nested blocks. From a loop that holds one condition, the depth goes 1, 2 at the
// condition, 1 at its end and 0 at the end of the loop. An else at depth 2 belongs to the inner
// condition and is passed over.
Element& TemplateFiller::FindClosingTag(const Element& first, bool stops_at_else) const {
  int depth = 1;
  for (Element* at = NextInTree(first, *m_flow); at; at = NextInTree(*at, *m_flow)) {
    const PlacedTag* placed = m_tags.Get(*at);
    if (!placed) continue;
    const Type type = placed->tag->type;
    if (type == Type::loop || type == Type::condition) ++depth;
    if (type == Type::end_loop || type == Type::end_condition) --depth;
    if (depth == 0 || (depth == 1 && stops_at_else && type == Type::otherwise)) return *at;
  }
  FailTemplate("Template internal error.");
}

JSONValue TemplateFiller::FindArray(const TemplateTag& tag) const {
  JSONValue items = m_data.Evaluate(*tag.expression, tag);
  if (m_is_strict && IsMissing(items))
    FailTemplate("Template value missing with strict mode enabled for tag: '" + tag.text + "'");
  // An undefined value gets through when strict mode is off; other types that are not arrays are
  // errors in both modes.
  if (items.GetType() != JSONValue::eArray && items.GetType() != JSONValue::eUndefined)
    FailTemplate("The JSON value for the loop '" + tag.text + "' is not an array.");
  return items;
}

Element* TemplateFiller::FillLoop(Element& first, const TemplateTag& tag) {
  const JSONValue items = FindArray(tag);
  Element* last = &FindClosingTag(first, false);
  // This has to come before Repeat, which works out from the places of both tags what is to be
  // copied.
  if (m_tags.Get(first)->content == LoopContent::rows) MoveIntoRowAbove(*last);
  if (items.ArraySize() > 0) {
    const Paragraph& paragraph = *As<Paragraph>(first.Parent());
    const uint32_t list = paragraph.item ? paragraph.item->list : 0;
    // The walk may already have given this paragraph a new list. The loop keeps the template's
    // number, since ChooseList compares by that.
    const auto origin = m_list_origins.find(list);
    m_data.loops.push_back(
        {.tag = &tag, .items = items, .list = origin == m_list_origins.end() ? list : origin->second});
    // The last tag of the last copy replaces the original one, which Repeat has removed.
    last = &Repeat(&first, last, items.ArraySize());
    m_data.loops.pop_back();
  } else {
    RemoveBetween(first, *last);
    Remove(first);
  }
  Element* next = NextBehind(*last, *m_flow);
  Remove(*last);
  return next;
}

// A last tag in the first cell below the repeated rows belongs to the row above. Its own one isn't wanted when it holds
// nothing but such tags.
void TemplateFiller::MoveIntoRowAbove(Element& last) {
  const TableCell& cell = *FindCell(last);
  ContentNode* row = cell.Parent();
  const ContentNode* above = AsNode(row->Previous());
  // Nothing is moved if the tag's cell is the last of its row, or if there is no row with a cell
  // above.
  if (!cell.Next() || !above || !above->Last()) return;
  std::vector<Element*> tags;
  bool has_content = false;
  // Only collects, since taking tags out here would break the walk. Any leaf that is not a block
  // tag, even a value tag, counts as content.
  for (Element* at = NextInTree(*row, *row); at; at = NextInTree(*at, *row)) {
    if (IsBlockTag(*at))
      tags.push_back(at);
    else
      has_content |= !AsNode(at);
  }
  // The row stays if it has content, and then only the loop's own last tag moves. Otherwise all
  // its block tags move up in order, because the row goes.
  if (has_content) tags = {&last};
  auto paragraph = std::make_unique<Paragraph>(As<Paragraph>(last.Parent())->style);
  for (Element* tag : tags) paragraph->Insert(tag->Parent()->Take(*tag));
  AsNode(above->Last())->Insert(std::move(paragraph));
  if (!has_content) Remove(*row);
}

TemplateFiller::Body TemplateFiller::Copy(const Element* piece, const Element* end, const Element* first,
                                          const Element* last) {
  Body body{std::make_unique<Group>()};
  // Runs for each copied element. AddCopy makes the tags known in the copy too, and the two
  // comparisons find the counterparts of the loop's own tags.
  const ElementCopied note = [&](const Element& element, Element& copy) {
    m_tags.AddCopy(element, copy);
    if (m_tell) m_tell(element, copy);
    if (&element == first) body.first = &copy;
    if (&element == last) body.last = &copy;
  };
  // A null `end` means all siblings up to the last.
  for (; piece != end; piece = piece->Next()) body.pieces->Insert(CopyElement(*piece, note));
  return body;
}

// Returns the last tag of the last copy. Text before the first tag and behind the last one is not repeated: it stays
// the same, with the tags in it that end what is around the loop.
Element& TemplateFiller::Repeat(Element* first, Element* last, uint32_t count) {
  const ContentNode* parent = FindCommonParent(*first, *last);
  // Tags in different cells of one row have the row as common parent. Going up to the table
  // repeats the row as a whole and not its cells.
  if (parent->GetKind() == Kind::table_row) parent = parent->Parent();
  // A value of several paragraphs may move the last tag into another one, but that lies as deep.
  int levels = 0;
  // Counts how deep the last tag lies below the parent. With the tag directly in a paragraph that
  // is itself a piece, this is 1.
  Element* last_piece = last;
  for (; last_piece->Parent() != parent; last_piece = last_piece->Parent()) ++levels;
  Element* piece = first;
  while (piece->Parent() != parent) piece = piece->Parent();

  Body unfilled;
  Tail tail;
  if (count > 1) {
    // The copy must be made before the first item is filled, while the tags are still there. The
    // tail is taken out afterwards and moved, not copied, so pointers to an enclosing loop's last
    // tag stay valid.
    unfilled = Copy(piece, last_piece->Next(), first, last);
    tail = TakeBehind(*last, *parent);
  }
  for (uint32_t index = 0;; ++index) {
    m_data.loops.back().index = index;
    // Iterations are counted over all loops and not reset, so a number belongs to a single pass of
    // a single loop. ChooseList relies on this.
    m_data.loops.back().iteration = ++m_iterations;
    FillBetween(*first, last);
    Remove(*first);
    if (index + 1 == count) return *last;

    const bool is_last = index + 2 == count;
    // The last pass uses up the unfilled body itself. With 3 items, the original serves item 0, a
    // copy of the body item 1 and the body item 2.
    Body next = is_last ? std::move(unfilled) : Copy(unfilled.pieces->First(), nullptr, unfilled.first, unfilled.last);
    // The body was copied with the text before the first tag and behind the last. That is cleared
    // here, so the tail can be appended at the right place.
    RemoveBeside(*next.first, *next.pieces, &Element::Previous);
    RemoveBeside(*next.last, *next.pieces, &Element::Next);
    if (is_last) PutBehind(*next.last, std::move(tail));
    Element* before = last;
    // Climbs from the tag again, because filling may have moved it into another paragraph than
    // last_piece.
    for (int level = 0; level < levels; ++level) before = before->Parent();
    ContentNode& into = *before->Parent();
    Element* behind = before->Next();
    while (Element* added = next.pieces->First()) into.Insert(next.pieces->Take(*added), behind);
    // Only now, since the climb above needed the tag in the tree.
    Remove(*last);
    first = next.first;
    last = next.last;
  }
}

// An item of a list that a loop repeats as a whole stands in a new list each time. Loops over the items themselves go
// on counting.
void TemplateFiller::ChooseList(Paragraph& paragraph) {
  // A list that is already new is left alone, as copies made by an inner loop bring it along.
  if (!paragraph.item || m_list_origins.contains(paragraph.item->list)) return;
  const uint32_t list = paragraph.item->list;
  // Finds the innermost open loop whose first tag is not in this list. For a loop over the items
  // of list 3 inside a loop that starts in plain text, this is the outer one, so each outer pass
  // gets a new list and the inner passes share it.
  const auto loop = std::ranges::find_if(m_data.loops.rbegin(), m_data.loops.rend(),
                                         [&](const TemplateData::Loop& open) { return open.list != list; });
  if (loop == m_data.loops.rend()) return;
  uint32_t& number = m_lists[{list, loop->iteration}];
  // Zero means that this list has no number yet for this pass. With 5 lists in the document, list
  // 3 becomes 6 in one pass and 7 in the next.
  if (!number) m_list_origins[number = ++m_document.list_count] = list;
  paragraph.item->list = number;
}

void TemplateFiller::Remove(Element& element) {
  // Noted before Take, as the element has no parent afterwards.
  m_losers.insert(element.Parent()->GetSerial());
  m_removed.push_back(element.Parent()->Take(element));
}

// Removes the siblings on one side of the tag, and of each ancestor below the pieces that are
// children of `outer`. Those pieces themselves stay.
void TemplateFiller::RemoveBeside(Element& tag, const ContentNode& outer, Element* (Element::*next)() const) {
  for (Element* at = &tag; at->Parent() != &outer; at = at->Parent())
    while (Element* other = (at->*next)()) Remove(*other);
}

void TemplateFiller::RemoveBetween(const Element& first, const Element& last) {
  for (Element* at = NextInTree(first, *m_flow); at != &last;) {
    Element& element = *at;
    at = NextInTree(element, *m_flow);
    const ContentNode* node = AsNode(&element);
    // A node with children stays for now, since the walk goes on into it and it may also hold
    // `last`. If it ends up empty, RemoveEmpty takes it.
    if (node && node->First()) continue;
    // A missing cell would move its neighbours.
    if (element.GetKind() == Kind::table_cell)
      m_losers.insert(element.GetSerial());
    else
      Remove(element);
  }
}

// Takes out what has lost all its content. A cell keeps its place as long as its row stays.
bool TemplateFiller::RemoveEmpty(ContentNode& node) {
  // Works from the bottom up: a node goes if it or a node in it has lost something and nothing but
  // anchors or lost cells is left. A node that was empty from the start has lost nothing and
  // counts as content.
  bool has_lost = m_losers.contains(node.GetSerial()), keeps = false;
  for (Element* child = node.First(); child;) {
    Element& element = *child;
    child = child->Next();
    ContentNode* inner = AsNode(&element);
    if (inner && RemoveEmpty(*inner)) {
      has_lost = true;
      // A lost cell doesn't make its row keep, but stays in it. In a row of two cells, the row
      // goes only if both are lost.
      if (inner->GetKind() != Kind::table_cell) node.Take(element);
    } else if (element.GetKind() != Kind::anchor) {
      keeps = true;
    }
  }
  // Sections are not reported as lost, so the document keeps them even when empty.
  return has_lost && !keeps && node.GetKind() != Kind::section;
}

}  // namespace qox::Layout
