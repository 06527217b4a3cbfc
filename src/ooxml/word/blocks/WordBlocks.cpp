// What stands below each other: paragraphs and tables, also those in wrappers.
#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "ooxml/office/OfficeInfo.h"
#include "ooxml/values/Attempt.h"
#include "ooxml/word/document/WordBuild.h"
#include "ooxml/word/document/WordFonts.h"
#include "ooxml/word/fields/TableOfContents.h"
#include "ooxml/word/format/TrackedChanges.h"
#include "ooxml/word/sections/PageBackground.h"
#include "ooxml/word/sections/SectionFormat.h"
#include "ooxml/word/text/WordComments.h"
#include "ooxml/word/text/WordFrames.h"
#include "ooxml/word/text/WordNotes.h"
#include "ooxml/word/text/WordRuns.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;

// Declared ahead because it and BuildInner call each other, once for each level of wrappers in
// wrappers.
void BuildBlock(WordBuild& build, const Story& story, const XML::Node& block);

void BuildInner(WordBuild& build, const Story& story, const XML::Node& wrapper) {
  for (XML::Walk walk(wrapper); const XML::Node* block = walk.Next();) BuildBlock(build, story, *block);
}

// Null stands for content outside of any change, which stays. Once changes are shown, removed
// content is built as well.
bool IsGone(const WordBuild& build, const XML::Node* change) {
  return change && IsRemoval(change->GetName()) && !build.document.options.shows_changes;
}

// Some programs mark whole paragraphs as new or removed.
void BuildChange(WordBuild& build, const Story& story, const XML::Node& change) {
  // Leaving here skips the whole subtree. BuildBody opens the changes that it meets itself, as it
  // still needs the section properties in them.
  if (IsGone(build, &change)) return;
  // A copy, so that the change holds only for the blocks in it. A change within this one puts
  // itself in its place for its own blocks.
  Story changed = story;
  changed.change = &change;
  BuildInner(build, changed, change);
}

using Builder = void (*)(WordBuild&, const Story&, const XML::Node&);

Builder FindBuilder(XML::Name name) {
  // The four kinds of change share one builder, which tells removals from the rest by the name of
  // the node.
  constexpr std::pair<XML::Name, Builder> kBuilders[] = {
      {w::el::p, BuildParagraph},
      {w::el::tbl, BuildTable},
      {w::el::altChunk, BuildChunk},
      {w::el::ins, BuildChange},
      {w::el::moveTo, BuildChange},
      {w::el::del, BuildChange},
      {w::el::moveFrom, BuildChange},
      {w::el::bookmarkStart, [](WordBuild& build, const Story&,
                                const XML::Node& mark) { build.Part<WaitingBookmarks>().marks.push_back(&mark); }},
      {w::el::commentRangeStart,
       [](WordBuild& build, const Story&, const XML::Node& mark) { PassCommentMark(build, mark); }},
      {w::el::commentRangeEnd,
       [](WordBuild& build, const Story&, const XML::Node& mark) { PassCommentMark(build, mark); }}};
  for (const auto& [known, builder] : kBuilders)
    if (known == name) return builder;
  // Not an error: BuildBlock then looks for blocks inside the element.
  return nullptr;
}

bool HidesEnd(const XML::Node& cell) { return IsOn(&cell, w::el::tcPr, w::el::hideMark); }

// A cell has to end with a paragraph. Below a table, and where the cell wants it, one with nothing in it has no height.
bool IsMereEnd(const XML::Node& block, const XML::Node& cell) {
  // Only a paragraph right in the cell with nothing behind it is its end. One in a wrapper, or
  // with another block below, is built as usual.
  if (block.GetName() != w::el::p || block.Parent() != &cell || block.Next()) return false;
  const XML::Node* first = block.First();
  // Both a paragraph without children and one with nothing but w:pPr count as empty. With w:numPr
  // it has a number to show, so it stays.
  return !first || (first->GetName() == w::el::pPr && !first->Next() && !first->Child(w::el::numPr));
}

void BuildBlock(WordBuild& build, const Story& story, const XML::Node& block) {
  build.info.Check();
  const Builder builder = FindBuilder(block.GetName());
  if (!builder) return BuildInner(build, story, block);  // it may be a wrapper that nobody knows
  std::vector<OpenField>& fields = *story.fields;
  // Remembered for the case that the builder fails halfway. If one field is open before and the
  // block opens two more, the list goes back from three to one.
  const size_t count = fields.size();
  const auto build_it = [&] { builder(build, story, block); };
  if (Attempt(build.info, *story.into, "A part of the text is left out", build_it)) return;
  while (fields.size() > count) fields.pop_back();  // else they would hide the text below
}

// Whether the text may go on in the last section, as nobody could tell that another one begins
bool IsSame(const Layout::Section& last, const Layout::Section& next) {
  const auto is_plain = [](const Layout::Section& section) {
    return section.columns.count == 1 && !section.line_numbers && section.border.sides == Layout::BoxBorder();
  };
  // The sections have to agree in all of this, and neither notes nor page numbers may start again,
  // since text that simply goes on would lose the new count.
  return next.start == Layout::Section::Start::below && is_plain(last) && is_plain(next) && next.page == last.page &&
         next.down == last.down && next.header == last.header && next.footer == last.footer &&
         next.notes == last.notes && !next.notes.begins_anew && !next.first_number &&
         next.number_format == last.number_format && next.chapter == last.chapter;
}

// The end of one may be gone with that of its last paragraph. Then its text stands on the pages of the next one.
void BeginSection(WordBuild& build, bool is_joined) {
  const std::vector<const XML::Node*>& sections = build.document.sections;
  // The index goes on past the end on purpose. With two entries it is 1 behind the first
  // properties and 2 behind the second, which is what DropEmptyEnd compares.
  if (++build.section >= sections.size()) {  // nothing is said of the last one, see DropEmptyEnd
    if (!is_joined) build.flow.Add<Layout::Section>(ReadPageFormat(nullptr, build.document));
    return;
  }
  const XML::Node& section = *sections[build.section];
  const Layout::PageFormat page = ReadPageFormat(&section, build.document, &build.flow.GetBody().page);
  // No section is added here. The open one keeps its text and takes page, start and settings from
  // the next properties.
  if (is_joined) {
    build.flow.GetBody().page = page;
    build.flow.GetBody().start = ReadStart(section, build.document);
    return SetSection(build, section, build.flow.GetBody());
  }
  // Fetched before Add, because the body is the last section of the flow and would then be the new
  // one.
  Layout::Section& last = build.flow.GetBody();
  auto& next = build.flow.Add<Layout::Section>(page);
  next.start = ReadStart(section, build.document);
  if (next.start != Layout::Section::Start::page) last.down = Layout::Alignment::begin;  // they share a page
  SetSection(build, section, next);
  // This has to follow the change of last.down above: a next section that is aligned otherwise
  // then differs and stays. If they match, the new one goes away again and the next blocks land in
  // the old one.
  if (IsSame(last, next)) build.flow.Take(next);
}

// Up to Word 2010, lines of Chinese documents don't end behind them.
bool KeepsDashes(const WordDocument& document) {
  constexpr StringRef kFonts[] = {"SimSun", "宋体", "PMingLiU", "新細明體", "MingLiU"};
  // The default font of the document decides for all of its text; fonts of single runs play no
  // part.
  const StringRef font = document.styles.default_run.GetFont(FontSlot::east_asian);
  return document.settings.mode < 15 && document.settings.squeezes_signs &&
         std::ranges::find(kFonts, font) != std::end(kFonts);
}

// Behind the properties of the last section there may be no text.
void DropEmptyEnd(const WordBuild& build) {
  Layout::Section& last = build.flow.GetBody();
  // Equal numbers mean that the last properties stood in a paragraph and not behind all content.
  // Without any properties both are 0, but then no section stands before this one, so the flow
  // keeps it.
  if (build.section == build.document.sections.size() && last.Previous() && !last.First()) build.flow.Take(last);
}

// When the last paragraph ends with a break, its mark stands on one more page.
void AddLastPage(Layout::FlowDocument& flow) {
  // Each step may give null, as when a table comes last. Then nothing is added.
  Layout::ContentNode* section = Layout::AsNode(flow.Last());
  const auto* last = section ? Layout::As<Layout::Paragraph>(section->Last()) : nullptr;
  const auto* run = last ? Layout::As<Layout::TextRun>(last->Last()) : nullptr;
  // A run such as "End\f" gets an empty paragraph in the same style behind it, which takes the
  // place of the mark on the new page.
  if (run && run->text.ends_with('\f')) section->Add<Layout::Paragraph>(last->style);
}

// Asked for anew for each block, since the body changes whenever a section begins. The open fields
// are shared by pointer, so a field may begin in one paragraph and end in a later one.
Story GetStory(const WordBuild& build, std::vector<OpenField>& fields) {
  return {&build.flow.GetBody(), build.document.file.main, &fields};
}

// The properties of a section stand in its last paragraph, and those of the last one behind all content.
void BuildBody(WordBuild& build, const XML::Node& parent, std::vector<OpenField>& fields,
               const XML::Node* change = nullptr) {
  const bool is_gone = IsGone(build, change);
  for (XML::Walk walk(parent); const XML::Node* block = walk.Next();) {
    if (IsChange(block->GetName())) {
      // Within a removal that is not shown, the outer change is handed on. Otherwise an insertion
      // inside it would count as the nearest change and its text would come back.
      BuildBody(build, *block, fields, is_gone ? change : block);
      continue;
    }
    Story story = GetStory(build, fields);
    story.change = change;
    // Only the building is skipped. The section properties of a removed paragraph are still read
    // below, so that build.section keeps in step with document.sections.
    if (!is_gone) BuildBlock(build, story, *block);
    const XML::Node* properties = block->Child(w::el::pPr);
    const XML::Node* section = Descend(properties, w::el::sectPr);
    if (!section) continue;
    const bool is_joined =
        is_gone || (!build.document.options.shows_changes && IsRemoved(properties->Child(w::el::rPr)));
    // Endnotes go into the section that ends, so they have to be built before the next one begins.
    // A joined section doesn't end here.
    if (!is_joined && EndsWithNotes(build, *section)) BuildEndnotes(build, build.flow.GetBody());
    BeginSection(build, is_joined);
  }
}

// Automatic space separates paragraphs only.
void DropSpaceAtEnd(const WordBuild& build, const Layout::ContentNode& node) {
  const LastParagraph& last = build.last;
  // The serial shows that the paragraph built last is really the last element here. If something
  // else came behind it, its space still separates the two and stays.
  if (last.has_automatic_after && !build.document.settings.sums_spacing && node.Last() &&
      node.Last()->GetSerial() == last.serial)
    last.paragraph->style->Set<&Layout::ResolvedParagraph::after>(0);
}

}  // namespace

void BuildBlocks(WordBuild& build, const Story& story, const XML::Node& parent) {
  const bool hides_end = story.cell && HidesEnd(parent);
  // Starts as true where the cell hides its end mark, so that even a cell with a single empty
  // paragraph gets no content.
  bool is_below_table = hides_end;
  for (XML::Walk walk(parent); const XML::Node* block = walk.Next();) {
    if (!is_below_table || !IsMereEnd(*block, parent)) BuildBlock(build, story, *block);
    // Only the block right above counts. For a table followed by an empty paragraph, the flag is
    // set after the table and the paragraph is left out.
    is_below_table = hides_end || (story.cell && block->GetName() == w::el::tbl);
  }
  DropSpaceAtEnd(build, *story.into);
  FloatFrames(build, *story.into);
}

std::shared_ptr<Layout::FlowDocument> BuildFlowDocument(const WordDocument& document, RunInfo& info,
                                                        const ChangeText& change) {
  auto flow = std::make_shared<Layout::FlowDocument>();
  flow->made_for = Layout::DocumentKind::text;
  flow->mirrors_margins = document.settings.mirrors_margins;
  flow->notes_span_columns = document.settings.mode >= 15;
  flow->stretches_ended_lines = document.settings.stretches_ended_lines;
  flow->tabs_leave_margins = document.settings.mode < 15;
  flow->underlines_blanks = document.settings.underlines_blanks;
  flow->has_decimal_comma = document.settings.has_decimal_comma;
  flow->breaks_behind_dashes = !KeepsDashes(document);
  flow->fonts = ReadFonts(document, info);
  flow->about = ReadDocumentInfo(*document.file.package);
  const std::optional<StringRef>& language = document.styles.GetDefault(XML::tok::paragraph).run.language;
  flow->about.language = language.value_or(document.styles.default_run.language.value_or(StringRef())).ToStdString();
  // The first section exists from the start and takes its page here. BeginSection deals with the
  // later ones only.
  flow->GetBody().page = ReadPageFormat(document.sections.empty() ? nullptr : document.sections[0], document);
  WordBuild build{document, *flow, info,
                  WordLists(document.numbering, document.file.main->Related("/numbering"), document.context, *flow)};
  flow->background = ReadPageBackground(document, flow->GetBody().page);
  if (document.options.shows_comments) ReadComments(build);
  if (!document.sections.empty()) SetSection(build, *document.sections[0], flow->GetBody());
  // One list for all bodies, and it has to outlive each story that points to it.
  std::vector<OpenField> fields;
  for (size_t level = 0; level < flow->headings.size(); ++level)
    flow->headings[level] = MakeNamedStyle(build, GetStory(build, fields), "Heading" + std::to_string(level + 1));
  for (const XML::Node* body = &document.GetBody(); body; body = body->Next())  // some programs write several
    if (body->GetName() == w::el::body) BuildBody(build, *body, fields);
  // The order matters from here on: an empty last section would keep AddLastPage from finding the
  // last paragraph, and endnotes built earlier would stand behind it.
  DropEmptyEnd(build);
  // BuildBody doesn't use BuildBlocks, which does this for other content, so the frames of the
  // body have their turn here.
  for (Layout::Element* section = flow->First(); section; section = section->Next())
    FloatFrames(build, *Layout::AsNode(section));
  AddLastPage(*flow);
  BuildEndnotes(build, flow->GetBody());
  if (change)
    change(*flow, [&build](const Layout::Element& element, const Layout::Element& copy) {
      InheritRecords(build, element, copy);
    });
  // Comes after the caller's change, so that the contents are filled from the text as it then
  // stands.
  FillContents(build);
  flow->renumbered_color = build.Part<Authors>().GetColor("");  // after those of all who have a name
  return flow;
}

}  // namespace qox::OOXML
