#include "ooxml/word/text/ParagraphSpaces.h"

#include <algorithm>

namespace qox::OOXML {

namespace {

using Layout::Paragraph;
using Layout::ResolvedParagraph;
using Layout::Style;

// Neighbours of one style have no space between them where the one above asks for it. What it gives up, the one below
// loses of its own.
void DropSpace(const LastParagraph& last, const ParagraphFormats& formats, Style& style) {
  if (!last.drops_space || last.style != &formats.style) return;
  Style& above = *last.paragraph->style;
  const Layout::Unit before = style.Get<&ResolvedParagraph::before>(), after = above.Get<&ResolvedParagraph::after>();
  above.Set<&ResolvedParagraph::after>(0);
  style.Set<&ResolvedParagraph::before>(std::max(before - after, 0));
}

// Whether the paragraph is the first one in a table that stands right below the last one
bool BeginsTable(const LastParagraph& last, const Paragraph& paragraph) {
  const Layout::Element* at = &paragraph;
  while (!at->Previous() && at->GetKind() != Layout::Kind::table && at->Parent()) at = at->Parent();
  return at->GetKind() == Layout::Kind::table && at->Previous() && at->Previous()->GetSerial() == last.serial;
}

// Of two spaces in a row the larger one counts, unless the document wants their sum.
void JoinSpaces(const WordSettings& settings, const LastParagraph& last, const ParagraphFormats& formats,
                bool is_in_table, Style& style) {
  Style& above = *last.paragraph->style;
  if (!is_in_table || !settings.keeps_space_in_cells) {
    DropSpace(last, formats, style);
    if (last.style == &formats.style && formats.paragraph.contextual_spacing.value_or(false))
      style.Set<&ResolvedParagraph::before>(0);
  }
  if (last.list && last.list == formats.paragraph.list) {  // as in lists of web pages
    if (last.has_automatic_after) above.Set<&ResolvedParagraph::after>(0);
    if (formats.paragraph.automatic_before.value_or(false)) style.Set<&ResolvedParagraph::before>(0);
  }
  if (settings.sums_spacing) return;
  const Layout::Unit before = style.Get<&ResolvedParagraph::before>(), after = above.Get<&ResolvedParagraph::after>();
  above.Set<&ResolvedParagraph::after>(std::max(after - before, 0));  // the other one also counts on top of a page
}

// The space below the last section's end counts, too.
void JoinSections(const LastParagraph& last, const Paragraph& first) {
  const auto* section = Layout::As<Layout::Section>(first.Parent());
  const Layout::ContentNode* above = section && section->Previous() ? Layout::AsNode(section->Previous()) : nullptr;
  if (!above || !above->Last() || above->Last()->GetSerial() != last.serial) return;
  const Layout::Unit before = first.style->Get<&ResolvedParagraph::before>();
  const Layout::Unit after = last.paragraph->style->Get<&ResolvedParagraph::after>();
  first.style->Set<&ResolvedParagraph::before>(std::max(before - after, 0));
}

}  // namespace

void JoinWithNeighbour(WordBuild& build, const Story& story, const ParagraphFormats& formats, Paragraph& paragraph) {
  Style& style = *paragraph.style;
  const bool follows = paragraph.Previous() && paragraph.Previous()->GetSerial() == build.last.serial;
  if (follows) JoinSpaces(build.document.settings, build.last, formats, story.cell, style);
  if (story.cell && BeginsTable(build.last, paragraph)) DropSpace(build.last, formats, style);
  if (!paragraph.Previous() && !build.document.settings.sums_spacing) {
    const bool begins_text = story.into->GetKind() != Layout::Kind::section || !story.into->Previous();
    if (begins_text && formats.paragraph.automatic_before.value_or(false)) style.Set<&ResolvedParagraph::before>(0);
    JoinSections(build.last, paragraph);
  }
}

}  // namespace qox::OOXML
