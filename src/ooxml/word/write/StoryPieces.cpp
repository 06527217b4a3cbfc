// Part of TextStory.h: what stands in the lines of a paragraph.
#include <map>

#include "io/schema/office/w.h"
#include "io/streams/ReadAllBytes.h"
#include "layout/elements/insets/Canvas.h"
#include "layout/elements/insets/Insets.h"
#include "ooxml/values/Attempt.h"
#include "ooxml/word/format/TrackedChanges.h"
#include "ooxml/word/made/MadeBarcode.h"
#include "ooxml/word/write/SourceText.h"
#include "ooxml/word/write/TextStory.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
using Layout::ContentNode;
using Layout::Element;
using XML::Node;

bool IsReference(const Node& node) {
  return node.GetName() == w::el::footnoteReference || node.GetName() == w::el::endnoteReference;
}

}  // namespace

// Pieces found in the source go back under their own wrappers. For the others WriteText and
// AddPicture make new runs.
void TextStory::WritePieces(const ContentNode& paragraph, const Node& into) {
  OpenWrappers wrappers(m_source, m_copies, into);
  for (const Element* piece = paragraph.First(); piece; piece = piece->Next()) {
    if (const auto* run = Layout::As<Layout::TextRun>(piece)) {
      // Neighbouring runs that share one style object are joined first, because WriteText compares
      // the whole with the source text. Pieces "ab" and "cd" of a source text "abcd" would each
      // look changed on their own.
      std::string text = run->text;
      for (const auto* next = Layout::As<Layout::TextRun>(piece->Next()); next && next->style == run->style;
           next = Layout::As<Layout::TextRun>(piece->Next())) {
        text += next->text;
        // Moves the outer loop along, so that its Next() goes on after the last run joined.
        piece = next;
      }
      WriteText(*run->style, text, wrappers);
      continue;
    }
    const SourceTree::Place* place = m_source.Find(*piece);
    if (!place) {
      AddPicture(*piece, wrappers);
      continue;
    }
    // Must come before the kinds are told apart, as each of the three writes into the parent
    // opened here.
    const Node& parent = wrappers.Open(*place);
    const ContentNode* box = Layout::AsNode(piece);
    if (!box)
      m_copies.Copy(parent, *place->first);
    else if (IsReference(*place->first))
      WriteReference(*box, *place->first, parent);
    else
      WriteDrawing(*box, *place->first, parent);
  }
}

// Three cases: a style that isn't recorded for a run gets a new run, changed text goes as
// characters into the run of the source, and unchanged text is copied node by node.
void TextStory::WriteText(const Layout::Style& style, StringRef text, OpenWrappers& wrappers) {
  if (text.empty()) return;
  const auto found = m_source.texts.find(&style);
  // Looks up this very style and none that it is based on; a style derived from a run's style
  // therefore ends in AddRun. A place may also be a paragraph, which has no run to open.
  const bool is_run = found != m_source.texts.end() && found->second.place.first->GetName() != w::el::p;
  if (!is_run) return AddCharacters(m_copies.GetTree(), AddRun(style, wrappers), text);
  const SourceTree::Place& place = found->second.place;
  const Node& run = wrappers.Open(place);
  if (JoinCharacters(*place.first, *place.last) != text.View()) return AddCharacters(m_copies.GetTree(), run, text);
  // Relies on last being first itself or a later sibling of it; otherwise the loop would run past
  // the end.
  for (const Node* piece = place.first;; piece = piece->Next()) {
    m_copies.Copy(run, *piece);
    if (piece == place.last) return;
  }
}

// For text that looks other than any in the source: like the run that it comes from, or the paragraph, but for what its
// own style states.
const Node& TextStory::AddRun(const Layout::Style& style, OpenWrappers& wrappers) {
  XML::Tree& tree = m_copies.GetTree();
  // Text in a heading's style is treated as if it came from nowhere, so that it takes no
  // properties from the run or paragraph where its tag stood.
  const SourceTree::Place* place = m_source.FindHeading(style).empty() ? m_source.Find(style) : nullptr;
  const bool is_in_run = place && place->first->GetName() != w::el::p;
  const Node* parent = is_in_run ? &wrappers.OpenAround(*place) : &wrappers.Close();
  const StatedFormat stated = GetStated(style);
  const std::string* link = stated.Find<&Layout::ResolvedFormat::link>();
  // Links don't nest: inside a hyperlink of the source the text stays in that one, whatever link
  // its style states.
  if (link && !link->empty() && parent->GetName() != w::el::hyperlink) {
    if (IsChange(parent->GetName())) parent = &wrappers.Close();  // it holds no links
    parent = &AddLink(m_part, *parent, *link);
  }
  // The place of a run's text is a node inside the run, so the properties are looked up in its
  // parent. For a paragraph they are those of its mark, in w:pPr.
  const Node* properties = !place      ? nullptr
                           : is_in_run ? place->first->Parent()->Child(w::el::rPr)
                                       : Descend(place->first, w::el::pPr, w::el::rPr);
  const Node& run = tree.Insert(*parent, w::el::r);
  if (properties) {
    const Node& copy = m_copies.Copy(run, *properties);
    // These record that a paragraph mark or a format was changed, with author and date. Copied
    // along, they would claim the same change for the new text.
    for (const XML::Name mark : {w::el::ins, w::el::del, w::el::moveFrom, w::el::moveTo, w::el::rPrChange})
      if (const Node* change = copy.Child(mark)) tree.Remove(*change);
  }
  StateRun(tree, run, stated);
  return run;
}

// One that can't be read leaves its place free, as in pages.
void TextStory::AddPicture(const Element& element, OpenWrappers& wrappers) {
  const auto* image = Layout::As<Layout::Image>(&element);
  const auto* canvas = Layout::As<Layout::Canvas>(&element);
  // A canvas counts only if it is a barcode, which a code_level of 0 or more tells. This check
  // also keeps the cast below from wrapping a negative level.
  if (!image && (!canvas || canvas->code_level < 0)) return;
  constexpr uint32_t kNone = UINT32_MAX;  // it is no copy of another one
  // All new pictures share kNone, so the count is what tells them apart: the first passes 1, the
  // second 2. It goes up even if the picture then fails.
  const uint32_t id = m_all.ids.Get(FreshIds::Kind::drawing, kNone, ++m_all.pictures);
  XML::Tree& tree = m_copies.GetTree();
  const Node& run = tree.Insert(wrappers.Close(), w::el::r);
  if (canvas)
    return AddBarcode(m_part, run, {canvas->text, static_cast<uint32_t>(canvas->code_level), canvas->size}, id);
  const Layout::Area area = image->picture.area;
  const auto add = [&] {
    // Opened and read inside the lambda, so that a failure here is handled by Attempt just like a
    // picture that is refused.
    const ByteSpan file(Filters::ReadAll(*image->picture.source->open()));
    QOX_REQUIRE(OOXML::AddPicture(m_part, run, {file, {area.width, area.height}, image->text}, id),
                "it is no picture that Word shows");
  };
  // The run was inserted before the attempt, so it has to go again if that fails.
  if (!Attempt(m_all.info, image->picture.source->key, add)) tree.Remove(run);
}

// Texts that have lost all content are there no more, but their frames are.
void TextStory::WriteDrawing(const ContentNode& box, const Node& node, const Node& into) {
  // Keyed by the node that each text comes from, as the copying below meets nodes and not
  // elements. A text that was removed is simply not in the map.
  std::map<const Node*, const ContentNode*> texts;
  for (const Element* child = box.First(); child; child = child->Next())
    if (const SourceTree::Place* place = m_source.Find(*child)) texts[place->first] = Layout::AsNode(child);
  m_copies.CopyAround(into, node, [&](const Node& inner, const Node& copy) {
    // Returning false leaves the node to the ordinary copying; that goes for texts of boxes that
    // the source tree has no order for.
    if (inner.GetName() != w::el::txbxContent || !m_source.orders.contains(&inner)) return false;
    if (const auto text = texts.find(&inner); text != texts.end()) WriteBlocks(*text->second, copy);
    // Also done where no text was found, so that an emptied frame still holds a paragraph.
    EndWithParagraph(copy, inner);
    return true;
  });
}

void TextStory::WriteReference(const ContentNode& box, const Node& node, const Node& into) {
  // Copying may itself enter the note in m_notes. With 3 notes before and still 3 after, a fourth
  // is added here; with 4 after, it is there already. Either way back() is the one whose content
  // is set below.
  const size_t known = m_notes.size();
  m_copies.Copy(into, node);
  if (m_notes.size() == known) m_notes.push_back({&node, nullptr, GetNoteId(node)});
  const ContentNode* text = Layout::AsNode(box.Last());
  // The content is the last child if that has children of its own kind, or else the box itself.
  m_notes.back().content = text ? text : &box;
}

}  // namespace qox::OOXML
