// A document that has no pages yet: sections, and what all its elements share.
#pragma once

#include <array>
#include <map>
#include <vector>

#include "layout/drawing/Shape.h"
#include "layout/elements/Paragraph.h"
#include "layout/elements/Section.h"
#include "layout/values/DocumentKind.h"

namespace qox::Layout {

class EmbeddedFonts;

// A list, or one of its items, that somebody goes on writing.
struct ListPart {
  Paragraph* paragraph;     // the first one of the list, or that of the item
  uint32_t level;           // from 0
  ListPart* outer;          // of an item: its list; of a list: the item that it stands in, or null
  Element* last = nullptr;  // new content comes behind it; null: there is none yet
  uint32_t items = 0;       // that the list has; of an item: those before it
};

// What the document says of itself; empty texts say nothing.
struct DocumentInfo {
  std::string title = {}, author = {}, subject = {}, keywords = {};
  std::string language = {};  // such as "en-US"
};

// What a reader says about a part of the text, or about another comment. Dates are ISO 8601, or empty.
struct Comment {
  struct Reaction {
    std::string author, date;
  };
  std::string author = {}, date = {}, text = {};
  std::string rich_text = {};  // the same with its formats, see RichContent.h; empty: there is none
  bool is_resolved = false;
  std::optional<int32_t> answers = {};  // the comment that its thread begins with
  std::vector<Reaction> reactions = {};
};

class FlowDocument final : public ContentNode {
public:
  static constexpr Kind kKind = Kind::document;
  FlowDocument() : ContentNode(kKind) {
    style->Set<&ResolvedFormat::size>(ToUnits({11}));
    Add<Section>();
  }

  Section& GetBody() const { return *As<Section>(Last()); }  // where the document is written on

  DocumentInfo about;
  DocumentKind made_for = DocumentKind::plain;
  bool mirrors_margins = false;                              // on pages with even numbers the left one is the right one
  bool stretches_ended_lines = false;                        // justified ones in front of a line end in a paragraph
  bool tabs_leave_margins = false;                           // where their stops lie outside, but for left ones
  bool underlines_blanks = false;                            // at the ends of lines
  bool has_decimal_comma = false;                            // in numbers that decimal tabs align
  bool breaks_behind_dashes = true;                          // lines, where words have some
  std::shared_ptr<const Shape> background;                   // that fills all pages, without a path; null: none
  std::shared_ptr<const EmbeddedFonts> fonts;                // that it brings along; null: none
  std::shared_ptr<Style> style = std::make_shared<Style>();  // of new paragraphs
  // Between the text and its notes; the second one where notes go on from the page before. Null: a short line.
  std::shared_ptr<const Group> note_separator, later_note_separator;
  std::shared_ptr<const Group> note_notice;        // below notes that go on elsewhere; may be null
  bool notes_span_columns = false;                 // they stand below all of a page; else below that of their number
  std::array<std::shared_ptr<Style>, 6> headings;  // for those in markup that comes in; may be null
  std::vector<std::unique_ptr<Element>> removed;   // which callers may still have handles of
  std::map<int32_t, Comment> comments;             // by their numbers
  uint32_t renumbered_color = 0xFF000000;          // of numbers that are others because items have come or gone
  std::map<uint64_t, ListPart> lists, list_items;  // by the serials of their paragraphs
  uint32_t list_count = 0;                         // also the number of the last one
};

// The one that the element stands in.
inline FlowDocument& GetDocument(Element& element) {
  Element* top = &element;
  while (top->Parent()) top = top->Parent();
  return *As<FlowDocument>(top);
}

}  // namespace qox::Layout
