/*
 * Cuts a paragraph in two behind the nearest page break ahead of a floating box. SplitAtBreaks
 * walks the elements from last to first, so it meets a box before the break ahead of it, and Split
 * moves all that follows the break into a new paragraph right below.
 */
#include "ooxml/word/text/PageBreaks.h"

namespace qox::OOXML {

namespace {

using Layout::Paragraph;
using Layout::ResolvedParagraph;
using Layout::Style;

bool HasOnlyBreaksAndFloats(const Paragraph& paragraph) {
  for (const Layout::Element* element = paragraph.First(); element; element = element->Next()) {
    const auto* run = Layout::As<Layout::TextRun>(element);
    const Layout::Kind kind = element->GetKind();
    if (run ? run->text != "\f" : kind != Layout::Kind::floating_box && kind != Layout::Kind::anchor) return false;
  }
  return true;
}

// What stands behind the first letters of the run becomes a paragraph of its own.
Paragraph& Split(const Story& story, Paragraph& paragraph, Layout::TextRun& run, size_t length) {
  auto style = std::make_shared<Style>(*paragraph.style);
  // Only the start of the whole has these. Left in the copy, space, indent, outline level and page
  // start would come a second time.
  style->Set<&ResolvedParagraph::before>(0).Set<&ResolvedParagraph::first_indent>(0);
  style->Set<&ResolvedParagraph::outline_level>(-1).Set<&ResolvedParagraph::begins_page>(false);
  auto rest = std::make_unique<Paragraph>(std::move(style));
  if (length < run.text.size()) rest->Add<Layout::TextRun>(run.text.substr(length), run.style);
  run.text.resize(length);
  while (run.Next()) rest->Insert(paragraph.Take(*run.Next()));
  return *Layout::As<Paragraph>(&story.into->Insert(std::move(rest), paragraph.Next()));
}

}  // namespace

Paragraph& SplitAtBreaks(const Story& story, Paragraph& paragraph) {
  if (HasOnlyBreaksAndFloats(paragraph)) return paragraph;
  Paragraph* end = &paragraph;
  bool floats = false;
  for (Layout::Element* at = paragraph.Last(); at;) {
    Layout::Element* before = at->Previous();
    floats |= at->GetKind() == Layout::Kind::floating_box;
    auto* run = floats ? Layout::As<Layout::TextRun>(at) : nullptr;
    // With "ab\fcd" and a box behind it, place is 2: "ab\f" stays, and "cd" moves down with the
    // box.
    const size_t place = run ? run->text.rfind('\f') : std::string::npos;
    if (place != std::string::npos) {
      Paragraph& rest = Split(story, paragraph, *run, place + 1);
      // The first cut is the one nearest the end. Later ones put their rest above this one.
      if (end == &paragraph) end = &rest;
      floats = false;
    }
    at = before;
  }
  return *end;
}

}  // namespace qox::OOXML
