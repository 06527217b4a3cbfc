/*
 * Gives a paragraph its place in a list and, where changes are shown, marks how it came there.
 * SetItem takes the place from build.lists, MarkItem then marks the item, and
 * CompareWithFormerItem goes last, because it leaves alone an item that already has a mark.
 */
#include "ooxml/word/text/ParagraphItem.h"

#include "ooxml/word/format/TrackedChanges.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
using Layout::Paragraph;
using XML::Node;

Strand GetStrand(const Story& story) { return {story.part, story.is_in_box}; }

// New and removed ones are marked, as their text is.
void MarkItem(WordBuild& build, const Story& story, const Node* properties, Layout::ListItem& item) {
  using Layout::ItemChange;
  Authors& authors = build.Part<Authors>();
  // With no change in the story, the paragraph's own properties decide. Otherwise the name of the
  // story's change does.
  if (!story.change) return SetItemChange(authors, properties, item);
  const bool is_removed = IsRemoval(story.change->GetName());
  SetItemChange(authors, *story.change, is_removed ? ItemChange::removed : ItemChange::added, item);
}

// A change of properties may have brought a paragraph into a list, out of one, or to another place there.
void CompareWithFormerItem(WordBuild& build, const Story& story, const Node* properties, Paragraph& paragraph) {
  const Node* change = Descend(properties, w::el::pPrChange);
  const Node* former = Descend(change, w::el::pPr);
  Layout::Rare<Layout::ListItem>& item = paragraph.item;
  if (!former || (item && item->change != Layout::ItemChange::none)) return;
  const ParagraphProperties old = ReadFormats(build, story, FindStyle(build.document.styles, former), former).paragraph;
  // ReadFormats always fills list and list_level, with 0 for no list, so both can be read without
  // a check.
  if (!*old.list && !item) return;
  Authors& authors = build.Part<Authors>();
  if (!*old.list) return SetItemChange(authors, *change, Layout::ItemChange::added, *item);
  const Layout::ListItem place = build.lists.Take(*old.list, *old.list_level, GetStrand(story));
  if (!item) {
    // A paragraph that left its list gets the former place back, so that the removal has an item
    // to mark.
    item = place;
    SetItemChange(authors, *change, Layout::ItemChange::removed, *item);
  } else if (place.list != item->list || place.level != item->level) {
    // Only another list or another level counts as a move.
    item->former = std::make_shared<Layout::ListItem>(place);
  }
}

}  // namespace

void SetItem(WordBuild& build, const Story& story, const ParagraphFormats& formats, const Node* properties,
             Paragraph& paragraph) {
  if (*formats.paragraph.list) {
    paragraph.item = build.lists.Take(*formats.paragraph.list, *formats.paragraph.list_level, GetStrand(story));
    if (build.document.options.shows_changes) MarkItem(build, story, properties, *paragraph.item);
  }
  if (build.document.options.shows_changes) CompareWithFormerItem(build, story, properties, paragraph);
}

}  // namespace qox::OOXML
