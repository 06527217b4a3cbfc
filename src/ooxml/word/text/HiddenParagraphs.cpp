#include "ooxml/word/text/HiddenParagraphs.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
using Layout::Paragraph;
using XML::Node;

// One that has a hidden mark and something to see: the text of the next one belongs to it.
struct HiddenEnd {
  uint64_t serial = 0;
};

bool IsHiddenMark(const WordBuild& build, const RunFormats& formats, const Node* properties) {
  if (build.document.options.shows_hidden_text) return false;
  const Node* hidden = Descend(properties, w::el::rPr, w::el::vanish);
  return hidden ? IsOn(*hidden) : formats.base.hidden.value_or(false);
}

// A cell keeps its last paragraph.
bool IsLastInCell(const Story& story, const Node& paragraph) {
  return story.into->GetKind() == Layout::Kind::table_cell && !paragraph.Next();
}

bool ShowsNothing(const Paragraph& paragraph) {
  for (const Layout::Element* element = paragraph.First(); element; element = element->Next())
    if (element->GetKind() != Layout::Kind::anchor) return false;
  return true;
}

// Word shows no line for a paragraph that only ends its section, unless nothing stands before it there.
bool OnlyEndsSection(const WordBuild& build, const Paragraph& paragraph, const Node& node) {
  const auto* above = Layout::As<Paragraph>(paragraph.Previous());
  return Descend(&node, w::el::pPr, w::el::sectPr) && above && above->GetSerial() == build.last.serial &&
         build.last.section == build.section && !paragraph.item;
}

}  // namespace

bool TakesNoRoom(WordBuild& build, const Story& story, const RunFormats& formats, const Paragraph& paragraph,
                 const Node& node) {
  const bool has_hidden_mark = IsHiddenMark(build, formats, FindParagraphProperties(node));
  const uint64_t hidden_end = std::exchange(build.Part<HiddenEnd>().serial, 0);
  if (!ShowsNothing(paragraph)) {
    if (has_hidden_mark) build.Part<HiddenEnd>().serial = paragraph.GetSerial();
    return false;
  }
  if (OnlyEndsSection(build, paragraph, node)) return true;
  const auto* above = Layout::As<Paragraph>(paragraph.Previous());
  const bool follows = above && above->GetSerial() == hidden_end;
  return (follows || has_hidden_mark) && !IsLastInCell(story, node);
}

}  // namespace qox::OOXML
