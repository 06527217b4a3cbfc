// Paragraphs: their format first, then their text. What they look like in the end depends on both.
#include "layout/elements/PlainText.h"
#include "layout/elements/SharedStyles.h"
#include "ooxml/word/controls/BoundControls.h"
#include "ooxml/word/fields/TableOfContents.h"
#include "ooxml/word/format/TrackedChanges.h"
#include "ooxml/word/math/OfficeMath.h"
#include "ooxml/word/text/FrameProperties.h"
#include "ooxml/word/text/HiddenParagraphs.h"
#include "ooxml/word/text/PageBreaks.h"
#include "ooxml/word/text/ParagraphItem.h"
#include "ooxml/word/text/ParagraphSpaces.h"
#include "ooxml/word/text/ParagraphStyle.h"
#include "ooxml/word/text/WordFrames.h"
#include "ooxml/word/text/WordRuns.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
using Layout::Paragraph;
using Layout::ResolvedParagraph;
using Layout::Style;
using XML::Node;

// A paragraph whose end was removed, or stands in a field that doesn't show it: the next one goes on in it.
struct UnendedParagraph {
  uint64_t serial = 0;
};

void AddRunningText(const WordStyle& style, Paragraph& paragraph) {
  std::string title = GetPlainText(paragraph);
  if (title.empty()) return;
  paragraph.Insert(std::make_unique<Layout::RunningText>(GetRunningName(style), std::move(title)), paragraph.First());
  if (!paragraph.item) return;
  auto number = std::make_unique<Layout::RunningText>(GetRunningName(style, true), "");
  number->shows_number = true;
  paragraph.Insert(std::move(number), paragraph.First());
}

Paragraph& AddParagraph(WordBuild& build, const Story& story, const ParagraphFormats& formats, const Node* properties) {
  const std::shared_ptr<Style> style = MakeStyle(build, formats, properties);
  auto& paragraph = story.into->Add<Paragraph>(style);
  if (formats.paragraph.snaps_to_grid.value_or(true)) SetGrid(build, story, formats.paragraph, *style);
  if (!EndsPages(build, story)) style->Set<&ResolvedParagraph::begins_page>(false);
  return paragraph;
}

// In cells numbers stand at the only tab stop, though no tab leads there.
void AddDecimalTab(const Story& story, Paragraph& paragraph) {
  const std::vector<Layout::TabStop> tabs = paragraph.style->Get<&ResolvedParagraph::tabs>();
  const bool has_stop = tabs.size() == 1 && tabs[0].alignment == Layout::TabAlignment::decimal && tabs[0].position > 0;
  const auto* first = Layout::As<Layout::TextRun>(paragraph.First());
  if (!has_stop || story.into->GetKind() != Layout::Kind::table_cell || !first || first->text.starts_with('\t')) return;
  paragraph.Insert(std::make_unique<Layout::TextRun>("\t", first->style), paragraph.First());
}

bool EndsPage(const Paragraph& paragraph) {
  const auto* last = Layout::As<Layout::TextRun>(paragraph.Last());
  return last && last->text.ends_with('\f');
}

// Nothing floats in tables, and in boxes only where these repeat or belong to notes.
bool MayFloat(const WordBuild& build, const Story& story) {
  return !story.cell || (!story.cell->is_in_table && story.part != build.document.file.main);
}

// Null: it stands in the text.
const Node* FindFrame(const WordBuild& build, const Story& story, const Node* properties) {
  const Node* frame = MayFloat(build, story) ? Descend(properties, w::el::framePr) : nullptr;
  return frame && ReadFrame(build.document.styles, *frame).IsPositioned() ? frame : nullptr;
}

// `end` is what page breaks have left of the paragraph for its last lines, or all of it.
void Finish(WordBuild& build, const Story& story, const ParagraphFormats& formats, Paragraph& paragraph,
            Paragraph& end) {
  RecordStyle(build, paragraph, formats.style);
  if (!story.is_repeated && build.Part<RunningStyles>().styles.contains(&formats.style))
    AddRunningText(formats.style, paragraph);
  const Layout::Element* above = paragraph.Previous();
  if (above && above->GetSerial() == build.last.serial)  // which is finished now
    build.Part<Layout::SharedStyles>().Share(*build.last.paragraph);
  build.last = {end.GetSerial(),
                &end,
                &formats.style,
                formats.paragraph.contextual_spacing.value_or(false),
                *formats.paragraph.list,
                formats.paragraph.automatic_after.value_or(false),
                build.section};
  if (build.document.settings.ends_on_next_page && EndsPage(end)) story.into->Add<Paragraph>(paragraph.style);
}

// Of hidden paragraphs without another one above them: the next one that shows has them.
struct WaitingAnchors {
  std::vector<std::unique_ptr<Layout::Element>> anchors = {};
};

void DropHidden(WordBuild& build, const Story& story, Paragraph& paragraph) {
  if (paragraph.item) build.lists.Hide(std::move(*paragraph.item));
  auto* const neighbour = Layout::As<Paragraph>(paragraph.Previous());
  while (Layout::Element* const anchor = paragraph.First()) {
    if (neighbour)
      neighbour->Insert(paragraph.Take(*anchor));
    else
      build.Part<WaitingAnchors>().anchors.push_back(paragraph.Take(*anchor));
  }
  story.into->Take(paragraph);
}

void TakeBookmarks(WordBuild& build, Paragraph& paragraph) {
  Layout::Element* const first = paragraph.First();
  for (auto& anchor : std::exchange(build.Part<WaitingAnchors>().anchors, {}))
    paragraph.Insert(std::move(anchor), first);
}

}  // namespace

void BuildParagraph(WordBuild& build, const Story& story, const Node& node) {
  const TimedSection timed(build.info.timer, SectionTimer::e_paragraphs);
  const Node* properties = FindParagraphProperties(node);
  ParagraphFormats formats = ReadFormats(build, story, FindStyle(build.document.styles, properties), properties);
  if (const auto place = FindFormulaPlace(node)) {
    formats.run.is_formula = true;
    formats.paragraph.justification = *place;
    formats.paragraph.first_indent = formats.paragraph.first_chars = 0;
  }
  const bool is_removed = !build.document.options.shows_changes && IsRemoved(Descend(properties, w::el::rPr));
  const auto loses_end = [&] { return is_removed || (IsHidden(story) && !story.fields->back().is_in_contents); };
  Paragraph* unended = Layout::As<Paragraph>(story.into->Last());
  uint64_t& known_unended = build.Part<UnendedParagraph>().serial;
  if (unended && unended->GetSerial() == known_unended) {
    BuildRuns(build, story, formats.run, *unended, node);
    if (!loses_end()) known_unended = 0;
    return;
  }
  Paragraph& paragraph = AddParagraph(build, story, formats, properties);
  paragraph.part = FindNamedControl(node);
  const bool begins_hidden = IsHidden(story);
  const LastParagraph above = build.last;
  const Node* frame = FindFrame(build, story, properties);
  Story text = story;
  text.is_in_box |= frame != nullptr;  // so no page ends there
  BuildRuns(build, text, formats.run, paragraph, node);
  build.last = above;  // boxes in the text have left paragraphs of their own there
  const bool shows_elsewhere = begins_hidden && IsHidden(story);  // it is of a field that shows something else
  if (!paragraph.First() && (is_removed || shows_elsewhere)) {
    story.into->Take(paragraph);
    return;
  }
  SetItem(build, story, formats, properties, paragraph);  // only now: a list begins anew at an item that stays
  if (TakesNoRoom(build, story, formats.run, paragraph, node)) {
    DropHidden(build, story, paragraph);
    return;
  }
  JoinWithNeighbour(build, story, formats, paragraph);
  Paragraph& end = SplitAtBreaks(story, paragraph);
  if (loses_end()) known_unended = end.GetSerial();
  if (!paragraph.item) AddDecimalTab(story, paragraph);
  TakeBookmarks(build, paragraph);
  Finish(build, story, formats, paragraph, end);
  if (!frame) return;
  SetFrame(build, paragraph, *frame);
  build.last = {};
}

}  // namespace qox::OOXML
