/*
 * Builds nested lists out of ordinary paragraphs. The document keeps a ListPart for each list and
 * each item, found by the serial of its first paragraph, and the C handles are pointers to these
 * records. A part's `last` marks where its content ends and `outer` leads to the part around it,
 * so AddBehind can insert in the middle of a document and move the ends of the enclosing parts. A
 * list's first item, and an item's first paragraph, take over the paragraph that already exists;
 * later ones get new paragraphs.
 */
#include "lumosa/QOX_List.h"

#include "api/frame/SameValues.h"
#include "api/layout/Elements.h"
#include "lumosa/QOX_ContentElement.h"
#include "lumosa/QOX_FlowDocument.h"

using namespace qox;
using namespace qox::api;
using namespace qox::Layout;

static_assert(SameValues({QOX_NumberDecimalZero}, {NumberFormat::decimal_zero}));

namespace {

constexpr double kIndent = 40;  // points, for each level

// Lists and items share the ListPart type, so only the handle type picks the overload and the
// message. Null is caught; a handle of the wrong kind is not.
ListPart& Get(QOX_List handle) {
  QOX_REQUIRE(handle, "self is not a list");
  return *reinterpret_cast<ListPart*>(handle);
}
ListPart& Get(QOX_ListItem handle) {
  QOX_REQUIRE(handle, "self is not a list item");
  return *reinterpret_cast<ListPart*>(handle);
}
QOX_List ToList(ListPart& part) { return reinterpret_cast<QOX_List>(&part); }
QOX_ListItem ToItem(ListPart& part) { return reinterpret_cast<QOX_ListItem>(&part); }

// Level 0 starts at 0 points, level 2 at 80. Own comes first so that paragraphs sharing the style
// are not indented too.
void SetIndent(Paragraph& paragraph, uint32_t level) {
  Own(paragraph.style)
      .Set<&ResolvedParagraph::first_indent>(ToUnits({level * kIndent}))
      .Set<&ResolvedParagraph::tab_width>(ToUnits({kIndent}));
}

// Behind all that the part has.
Paragraph& AddBehind(ListPart& part, uint32_t indent_level, ListItem item) {
  // A part with no `last` yet ends at its own paragraph.
  Element* place = part.last ? part.last : part.paragraph;
  auto added = std::make_unique<Paragraph>(GetDocument(*place).style);
  Paragraph& paragraph = *added;
  paragraph.item = std::move(item);
  SetIndent(paragraph, indent_level);
  place->Parent()->Insert(std::move(added), place->Next());
  // Lists and items around it that ended there end here now.
  for (ListPart* outer = &part; outer && (!outer->last || outer->last == place); outer = outer->outer)
    outer->last = &paragraph;
  // Example: a list and its first item both end at P1. A second paragraph P2 for the item moves
  // both ends to P2, so the next item lands behind it. Had the list already ended at a later item,
  // the loop would stop there and leave its end alone.
  return paragraph;
}

// A null text adds no run, which QOX_ListItemAddParagraph relies on.
void AddText(Paragraph& paragraph, QOX_UString text) {
  if (text) paragraph.Add<TextRun>(ToDocumentText(text), paragraph.style);
}

// Addresses of std::map entries stay valid as others are added, so they can serve as handles and
// as `outer`. Lists and items need separate maps because a list and its first item share a
// paragraph, and so a serial.
ListPart& AddPart(std::map<uint64_t, ListPart>& parts, const ListPart& part) {
  return parts.insert_or_assign(part.paragraph->GetSerial(), part).first->second;
}

}  // namespace

QOX_Exception QOX_FlowDocumentAddList(QOX_FlowDocument doc, QOX_List* result) {
  return Guard([&] {
    FlowDocument& document = GetFlowDocument(doc);
    const auto style = std::make_shared<ListStyle>();
    style->GetLevel(0);
    Paragraph& paragraph = AddParagraph(document.GetBody());
    // The document's counter gives each list its own identifier, nested lists included.
    paragraph.item = ListItem{.list = ++document.list_count, .style = style};
    SetIndent(paragraph, 0);
    *result = ToList(AddPart(document.lists, {&paragraph, 0, nullptr}));
  });
}

// Changes the style that the list's items share, so items already added follow. A nested list has
// its own copy, taken when it was added, and does not.
QOX_Exception QOX_ListSetNumberFormat(QOX_List list, int format, QOX_UString text, bool cascade) {
  return Guard([&] {
    const ListPart& part = Get(list);
    // With format 0 the text is not read, so it may be null.
    const std::string behind = format ? ToDocumentText(text) : std::string();
    ListStyle& style = *part.paragraph->item->style;
    std::vector<ListLevel::Piece> marker;
    // Cascading puts the numbers of the outer levels in front. On level 1, with "." after the
    // outer number and ")" as text, the marker becomes {0, "."}, {1, ")"}, shown like 2.1). An
    // outer level without a numbered piece adds nothing.
    for (uint32_t i = 0; cascade && i < part.level; ++i)
      for (const ListLevel::Piece& piece : style.GetLevel(i).marker)
        if (piece.level >= 0) {
          marker.push_back({static_cast<int32_t>(i), piece.text});
          break;
        }
    ListLevel& level = style.GetLevel(part.level);
    level.is_numbered = format != QOX_NumberNone;
    if (level.is_numbered) marker.push_back({static_cast<int32_t>(part.level), behind});
    // Formats outside this range leave the level's number format as it was.
    if (format >= QOX_NumberDecimal && format <= QOX_NumberDecimalZero)
      level.format = static_cast<NumberFormat>(format);
    level.marker = std::move(marker);
  });
}
QOX_Exception QOX_ListSetStartIndex(QOX_List list, uint32_t start) {
  return Guard([&] {
    const ListPart& part = Get(list);
    part.paragraph->item->style->GetLevel(part.level).start = static_cast<int32_t>(start);
  });
}

QOX_Exception QOX_ListAddItem(QOX_List list, QOX_ListItem* result) {
  return Guard([&] {
    ListPart& part = Get(list);
    Paragraph* paragraph = part.paragraph;  // which the first item takes
    // Later items copy the list's ListItem and so keep its identifier and style. The first only
    // marks the list's paragraph as taken.
    if (part.last)
      paragraph = &AddBehind(part, part.level, *part.paragraph->item);
    else
      part.last = paragraph;
    *result =
        ToItem(AddPart(GetDocument(*paragraph).list_items, {paragraph, part.level, &part, nullptr, part.items++}));
  });
}
// Moves the end of the list, and of all parts around it, to the last element of the parent. The
// next item then comes behind whatever was added after the list, still under the same identifier.
QOX_Exception QOX_ListContinueList(QOX_List list) {
  return Guard([&] {
    for (ListPart* part = &Get(list); part; part = part->outer) part->last = part->paragraph->Parent()->Last();
  });
}
QOX_Exception QOX_ListGetIndentationLevel(QOX_List list, uint32_t* result) {
  return Guard([&] { *result = Get(list).level; });
}
QOX_Exception QOX_ListGetListIdentifier(QOX_List list, uint32_t* result) {
  return Guard([&] { *result = Get(list).paragraph->item->list; });
}
QOX_Exception QOX_ListAsContentElement(QOX_List list, QOX_ContentElement* result) {
  return Guard([&] { *result = ToHandle(Get(list).paragraph); });
}
QOX_Exception QOX_ListGetTextStyledElement(QOX_List list, QOX_TextStyledElement* result) {
  return QOX_ListAsContentElement(list, result);
}
// Walks the content of the list's first paragraph, not its items.
QOX_Exception QOX_ListGetContentNodeIterator(QOX_List list, QOX_Iterator* result) {
  return Guard([&] { *result = MakeChildIterator(*Get(list).paragraph); });
}

QOX_Exception QOX_ListItemAddParagraph(QOX_ListItem item, QOX_Paragraph* result) {
  return QOX_ListItemAddParagraphWithText(item, nullptr, result);
}
QOX_Exception QOX_ListItemAddParagraphWithText(QOX_ListItem item, QOX_UString text, QOX_Paragraph* result) {
  return Guard([&] {
    ListPart& part = Get(item);
    Paragraph* paragraph = part.paragraph;
    if (part.last) {
      // Further paragraphs copy the item's data but are marked as continuations, one level deeper.
      // The list's item count stays as it is.
      ListItem continuation = *paragraph->item;
      continuation.is_continuation = true;
      paragraph = &AddBehind(part, part.level + 1, std::move(continuation));
    } else {
      part.last = paragraph;
    }
    AddText(*paragraph, text);
    *result = ToHandle(paragraph);
  });
}

// Its numbers go on where those of the lists around it are.
QOX_Exception QOX_ListItemAddList(QOX_ListItem item, QOX_List* result) {
  return Guard([&] {
    ListPart& part = Get(item);
    FlowDocument& document = GetDocument(*part.paragraph);
    const auto style = std::make_shared<ListStyle>(*part.paragraph->item->style);
    style->GetLevel(part.level + 1);
    int32_t& start = style->GetLevel(part.level).start;
    // The new list has its own identifier, so the outer number must be carried over as a start
    // value. In a list that starts at 1, the item with index 2 gives 3, and a cascading marker
    // inside begins with 3. Adding as unsigned avoids signed overflow.
    start = static_cast<int32_t>(static_cast<uint32_t>(start) + part.items);
    Paragraph& paragraph =
        AddBehind(part, part.level + 1, {.list = ++document.list_count, .level = part.level + 1, .style = style});
    *result = ToList(AddPart(document.lists, {&paragraph, part.level + 1, &part}));
  });
}
QOX_Exception QOX_ListItemGetIndentationLevel(QOX_ListItem item, uint32_t* result) {
  return Guard([&] { *result = Get(item).level; });
}
QOX_Exception QOX_ListItemGetListIdentifier(QOX_ListItem item, uint32_t* result) {
  return Guard([&] { *result = Get(item).paragraph->item->list; });
}
// For an item, `items` holds its own position, counted from 0; for a list it is the number of
// items added so far.
QOX_Exception QOX_ListItemGetItemIndex(QOX_ListItem item, uint32_t* result) {
  return Guard([&] { *result = Get(item).items; });
}
QOX_Exception QOX_ListItemAsContentElement(QOX_ListItem item, QOX_ContentElement* result) {
  return Guard([&] { *result = ToHandle(Get(item).paragraph); });
}
QOX_Exception QOX_ListItemGetTextStyledElement(QOX_ListItem item, QOX_TextStyledElement* result) {
  return QOX_ListItemAsContentElement(item, result);
}
QOX_Exception QOX_ListItemGetContentNodeIterator(QOX_ListItem item, QOX_Iterator* result) {
  return Guard([&] { *result = MakeChildIterator(*Get(item).paragraph); });
}

QOX_Exception QOX_ContentElementAsList(QOX_ContentElement element, QOX_List* result) {
  return Guard([&] {
    *result = nullptr;
    // Elements other than paragraphs give null. So do paragraphs that do not begin a list, such as
    // continuations, since they have no entry in the map.
    if (!As<Paragraph>(ToElement(element))) return;
    auto& lists = GetDocument(*ToElement(element)).lists;
    const auto found = lists.find(ToElement(element)->GetSerial());
    if (found != lists.end()) *result = ToList(found->second);
  });
}
QOX_Exception QOX_ContentElementAsListItem(QOX_ContentElement element, QOX_ListItem* result) {
  return Guard([&] {
    *result = nullptr;
    if (!As<Paragraph>(ToElement(element))) return;
    auto& items = GetDocument(*ToElement(element)).list_items;
    const auto found = items.find(ToElement(element)->GetSerial());
    if (found != items.end()) *result = ToItem(found->second);
  });
}
