// Paragraphs: their format is that of the defaults, the table, the style, the list and the paragraph itself, one over
// the other.
#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "layout/elements/PlainText.h"
#include "layout/elements/SharedStyles.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/controls/BoundControls.h"
#include "ooxml/word/fields/TableOfContents.h"
#include "ooxml/word/format/TrackedChanges.h"
#include "ooxml/word/math/OfficeMath.h"
#include "ooxml/word/sections/SectionFormat.h"
#include "ooxml/word/text/WordFloats.h"
#include "ooxml/word/text/WordRuns.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using Layout::Paragraph;
using Layout::ResolvedFormat;
using Layout::ResolvedParagraph;
using Layout::Style;
using XML::Node;

constexpr XML::Emu kAutomaticSpace = 14 * 12700;  // as between paragraphs of a web page
constexpr XML::Emu kLine = 12 * 12700;            // what spaces in lines count

struct Formats {
  const WordStyle& style;
  ParagraphProperties paragraph;
  RunFormats run;
};

// Whether the style has this property, if at all, from the one of paragraphs that name none.
bool IsFromDefault(const StyleSheet& styles, const WordStyle& style, XML::Name group_name, XML::Name property) {
  const WordStyle* at = &style;
  for (const WordStyle& usual = styles.GetDefault(tok::paragraph); at && at != &usual; at = at->base) {
    const Node* group = at->node ? at->node->Child(group_name) : nullptr;
    if (group && group->Child(property)) return false;
  }
  return at;
}

// Older documents give a table's style a say where the paragraph's only repeats what Word takes for granted. What such
// a style leaves open is as in the defaults of the document. Where text is small in these, the paragraph's size holds.
void TakeFromTable(const CellText& cell, const WordDocument& document, Formats& formats) {
  constexpr XML::Emu kUsualSize = 12 * 12700, kSmallSize = 10 * 12700;
  const StyleSheet& styles = document.styles;
  const bool has_format = cell.is_in_table && (StatesAnything(cell.run) || StatesAnything(cell.paragraph));
  if (document.settings.has_own_text_in_tables || !has_format) return;
  const auto is_default = [&](XML::Name group, XML::Name property) {
    return IsFromDefault(styles, formats.style, group, property);
  };
  const auto choose = [](const auto& of_table, const auto& of_document) { return of_table ? of_table : of_document; };
  if (formats.run.base.size == kUsualSize && styles.default_run.size != kSmallSize && is_default(w::el::rPr, w::el::sz))
    formats.run.base.size = choose(cell.run.size, styles.default_run.size);
  if (formats.paragraph.justification == Layout::Justification::start && is_default(w::el::pPr, w::el::jc))
    formats.paragraph.justification = choose(cell.paragraph.justification, styles.default_paragraph.justification);
}

// Properties count at the start of a paragraph only, or where others stand before them.
const Node* FindProperties(const Node& paragraph) {
  XML::Walk walk(paragraph);
  const Node* child = walk.Next();
  for (bool skips = child && child->GetName() == w::el::r; child; child = walk.Next())
    if (child->GetName() == w::el::pPr && !std::exchange(skips, false)) return child;
  return nullptr;
}

const WordStyle& FindStyle(const StyleSheet& styles, const Node* properties) {
  const Node* named = properties ? properties->Child(w::el::pStyle) : nullptr;
  return styles.FindOrDefault(tok::paragraph, named ? named->Get(w::String::val) : std::nullopt);
}

Formats ReadFormats(WordBuild& build, const Story& story, const WordStyle& style, const Node* properties) {
  const StyleSheet& styles = build.document.styles;
  Formats formats{style, styles.default_paragraph, {styles.default_run, &style.run}};
  if (story.cell) {
    OverlayParagraph(formats.paragraph, story.cell->paragraph);
    Overlay(formats.run.base, story.cell->run);
  }
  const RunProperties& outer = formats.run.base;
  formats.run.outer_bold = outer.bold.value_or(false);
  formats.run.outer_italic = outer.italic.value_or(false);
  formats.run.outer_complex_bold = outer.complex_bold.value_or(false);
  formats.run.outer_complex_italic = outer.complex_italic.value_or(false);
  OverlayParagraph(formats.paragraph, style.paragraph);
  Overlay(formats.run.base, style.run);
  if (story.cell) TakeFromTable(*story.cell, build.document, formats);

  const ParagraphProperties own =
      properties ? ReadParagraphProperties(*properties, build.document.context.colors) : ParagraphProperties();
  // Lists that nobody but the usual style names are for the document's own text.
  const bool has_list = properties || story.part == build.document.file.main;
  const int32_t list = has_list ? own.list.value_or(style.paragraph.list.value_or(0)) : 0;
  const int32_t level = own.list_level.value_or(style.paragraph.list_level.value_or(0));
  if (list) {
    if (const ParagraphProperties* of_level = build.lists.FindParagraph(list, level)) {
      OverlayParagraph(formats.paragraph, *of_level);
      // A style that names its list and its own indents keeps these.
      const bool is_own = own.list || own.list_level;
      if (!is_own && style.list_start_indent) formats.paragraph.start_indent = style.list_start_indent;
      if (!is_own && style.list_first_indent) formats.paragraph.first_indent = style.list_first_indent;
    }
  }
  OverlayParagraph(formats.paragraph, own);
  formats.paragraph.list = list;
  formats.paragraph.list_level = level;
  const uint32_t page = build.flow.background ? build.flow.background->fill : 0;
  const uint32_t around = story.cell && story.cell->background ? story.cell->background : page;
  formats.run.paper = formats.paragraph.shading.value_or(0) ? *formats.paragraph.shading : around;
  return formats;
}

Layout::Unit GetSpace(const std::optional<XML::Emu>& space, const std::optional<int32_t>& lines, bool is_automatic) {
  if (is_automatic) return ToUnits(kAutomaticSpace);
  return ToUnits(lines.value_or(0) ? *lines * kLine / 100 : space.value_or(0));
}

void SetLineHeight(const ParagraphProperties& paragraph, Style& style) {
  const int32_t line = paragraph.line.value_or(0);
  if (line && paragraph.line_rule != tok::exact && paragraph.line_rule != tok::atLeast) {
    style.Set<&ResolvedParagraph::line_height>(std::abs(line) / 240.0);
    return;
  }
  if (line <= 0) return;
  const bool is_exact = paragraph.line_rule == tok::exact;
  style
      .Set<&ResolvedParagraph::height_rule>(is_exact ? Layout::LineHeightRule::exactly
                                                     : Layout::LineHeightRule::at_least)
      .Set<&ResolvedParagraph::fixed_height>(ToUnits(line * kEmuPerTwip));
}

std::vector<Layout::TabStop> ListTabs(const ParagraphProperties& paragraph) {
  std::vector<Layout::TabStop> tabs;
  for (const auto& [position, tab] : paragraph.tabs)
    if (tab) tabs.push_back(*tab);
  return tabs;
}

void SetParagraph(const ParagraphProperties& paragraph, const WordSettings& settings, Layout::Unit font_size,
                  Style& style) {
  const Layout::Unit first = paragraph.first_chars.value_or(0)
                                 ? Layout::ToUnits({*paragraph.first_chars / 100. * Layout::ToPoints(font_size)})
                                 : ToUnits(paragraph.first_indent.value_or(0));
  const auto get_space = [&](const auto& space, const auto& in_lines, const std::optional<bool>& is_automatic) {
    return GetSpace(space, in_lines, is_automatic.value_or(false) && !settings.sums_spacing);
  };
  const bool divides_words = settings.divides_words && !paragraph.keeps_words_whole.value_or(false);
  const Layout::Border none;
  const Layout::BoxBorder border = {{paragraph.left_border.value_or(none), paragraph.top_border.value_or(none),
                                     paragraph.right_border.value_or(none), paragraph.bottom_border.value_or(none)}};
  const uint32_t lines = paragraph.widow_control.value_or(true) ? 2 : 1;
  style.Set<&ResolvedParagraph::start_indent>(ToUnits(paragraph.start_indent.value_or(0)))
      .Set<&ResolvedParagraph::end_indent>(ToUnits(paragraph.end_indent.value_or(0)))
      .Set<&ResolvedParagraph::first_indent>(first)
      .Set<&ResolvedParagraph::before>(get_space(paragraph.before, paragraph.before_lines, paragraph.automatic_before))
      .Set<&ResolvedParagraph::after>(get_space(paragraph.after, paragraph.after_lines, paragraph.automatic_after))
      .Set<&ResolvedParagraph::justification>(paragraph.justification.value_or(Layout::Justification::start))
      .Set<&ResolvedParagraph::tabs>(ListTabs(paragraph))
      .Set<&ResolvedParagraph::tab_width>(ToUnits(settings.tab_width))
      .Set<&ResolvedParagraph::hyphen_zone>(divides_words ? std::max(ToUnits(settings.hyphen_zone), 0) : -1)
      .Set<&ResolvedParagraph::begins_page>(paragraph.begins_page.value_or(false))
      .Set<&ResolvedParagraph::keeps_together>(paragraph.keeps_together.value_or(false))
      .Set<&ResolvedParagraph::keeps_with_next>(paragraph.keeps_with_next.value_or(false))
      .Set<&ResolvedParagraph::has_line_numbers>(!paragraph.skips_line_numbers.value_or(false))
      .Set<&ResolvedParagraph::first_lines>(lines)
      .Set<&ResolvedParagraph::last_lines>(lines)
      .Set<&ResolvedParagraph::right_to_left>(paragraph.right_to_left.value_or(false))
      .Set<&ResolvedParagraph::sets_letters_apart>(paragraph.sets_letters_apart.value_or(true))
      .Set<&ResolvedParagraph::sets_digits_apart>(paragraph.sets_digits_apart.value_or(true))
      .Set<&ResolvedParagraph::hangs_punctuation>(paragraph.hangs_punctuation.value_or(true))
      .Set<&ResolvedParagraph::background>(paragraph.shading.value_or(0))
      .Set<&ResolvedParagraph::border>(border)
      .Set<&ResolvedParagraph::between>(paragraph.between.value_or(Layout::Border()));
  const int32_t outline = paragraph.outline_level.value_or(-1);
  if (outline >= 0 && outline < 9) style.Set<&ResolvedParagraph::outline_level>(outline);
  SetLineHeight(paragraph, style);
}

// Neighbours of one style have no space between them where the one above asks for it. What it gives up, the one below
// loses of its own.
void DropSpace(const LastParagraph& last, const Formats& formats, Style& style) {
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
void JoinSpaces(const WordSettings& settings, const LastParagraph& last, const Formats& formats, bool is_in_table,
                Style& style) {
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

// That of the paragraph's own mark, which gives an empty line its height, and the markers of lists their look.
ResolvedFormat ReadMark(const WordBuild& build, const RunFormats& formats, const Node* properties) {
  RunProperties mark = formats.base;
  const Node* own = properties ? properties->Child(w::el::rPr) : nullptr;
  const WordStyle* style = own ? build.document.styles.FindOfRun(*own) : nullptr;
  if (style) OverlayCharacterStyle(*style, formats, mark);
  if (own) Overlay(mark, ReadRunProperties(*own, build.document.context));
  mark.underline.reset();
  mark.highlight.reset();
  mark.shading.reset();
  mark.border.reset();
  return MakeFormat(mark, mark.UsesComplexFormat() ? FontSlot::complex : FontSlot::ascii, formats.paper);
}

// A paragraph whose end was removed, or stands in a field that doesn't show it: the next one goes on in it.
struct UnendedParagraph {
  uint64_t serial = 0;
};

// One that has a hidden mark and something to see: the text of the next one belongs to it.
struct HiddenEnd {
  uint64_t serial = 0;
};

bool IsHiddenMark(const WordBuild& build, const RunFormats& formats, const Node* properties) {
  if (build.document.options.shows_hidden_text) return false;
  const Node* mark = properties ? properties->Child(w::el::rPr) : nullptr;
  const Node* hidden = mark ? mark->Child(w::el::vanish) : nullptr;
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

// Hidden paragraphs take no room. Nor does an empty one behind a hidden mark, or one that only ends a section below
// another empty one.
bool TakesNoRoom(WordBuild& build, const Story& story, bool has_hidden_mark, const Paragraph& paragraph,
                 const Node& node) {
  const uint64_t hidden_end = std::exchange(build.Part<HiddenEnd>().serial, 0);
  if (!ShowsNothing(paragraph)) {
    if (has_hidden_mark) build.Part<HiddenEnd>().serial = paragraph.GetSerial();
    return false;
  }
  const auto* above = Layout::As<Paragraph>(paragraph.Previous());
  const Node* properties = node.Child(w::el::pPr);
  if (above && properties && properties->Child(w::el::sectPr) && ShowsNothing(*above)) return true;
  const bool follows = above && above->GetSerial() == hidden_end;
  return (follows || has_hidden_mark) && !IsLastInCell(story, node);
}

void AddRunningText(const WordStyle& style, Paragraph& paragraph) {
  std::string title = GetPlainText(paragraph);
  if (title.empty()) return;
  paragraph.Insert(std::make_unique<Layout::RunningText>(GetRunningName(style), std::move(title)), paragraph.First());
  if (!paragraph.item) return;
  auto number = std::make_unique<Layout::RunningText>(GetRunningName(style, true), "");
  number->shows_number = true;
  paragraph.Insert(std::move(number), paragraph.First());
}

// The section's, which counts for running text only. Lines are as long as whole letters up to Word 2010.
void SetGrid(const WordBuild& build, const Story& story, const ParagraphProperties& paragraph, Style& style) {
  const WordDocument& document = build.document;
  const bool is_running = story.part == document.file.main && (!story.cell || document.settings.has_grid_in_tables);
  if (!is_running || build.section >= document.sections.size()) return;
  const auto& size = document.styles.GetDefault(tok::paragraph).run.size;
  const Layout::Unit usual = ToUnits(size.value_or(document.styles.default_run.size.value_or(0)));
  const TextGrid grid = ReadTextGrid(*document.sections[build.section], usual);
  style.Set<&ResolvedParagraph::line_grid>(grid.line);
  const bool ends_on_grid = paragraph.ends_on_grid.value_or(true) && document.settings.mode < 15 && !story.cell;
  if (ends_on_grid) style.Set<&ResolvedParagraph::letter_grid>(grid.letter);
}

std::shared_ptr<Style> MakeStyle(const WordBuild& build, const Formats& formats, const Node* properties) {
  const ResolvedFormat mark = ReadMark(build, formats.run, properties);
  auto style = std::make_shared<Style>();
  style->SetFormat(mark);
  SetParagraph(formats.paragraph, build.document.settings, mark.size, *style);
  return style;
}

Strand GetStrand(const Story& story) { return {story.part, story.is_in_box}; }

// New and removed ones are marked, as their text is.
void MarkItem(WordBuild& build, const Story& story, const Node* properties, Layout::ListItem& item) {
  using Layout::ItemChange;
  Authors& authors = build.Part<Authors>();
  if (!story.change) return SetItemChange(authors, properties, item);
  const bool is_removed = IsRemoval(story.change->GetName());
  SetItemChange(authors, *story.change, is_removed ? ItemChange::removed : ItemChange::added, item);
}

// A change of properties may have brought a paragraph into a list, out of one, or to another place there.
void CompareWithFormerItem(WordBuild& build, const Story& story, const Node* properties, Paragraph& paragraph) {
  const Node* change = properties ? properties->Child(w::el::pPrChange) : nullptr;
  const Node* former = change ? change->Child(w::el::pPr) : nullptr;
  Layout::Rare<Layout::ListItem>& item = paragraph.item;
  if (!former || (item && item->change != Layout::ItemChange::none)) return;
  const ParagraphProperties old = ReadFormats(build, story, FindStyle(build.document.styles, former), former).paragraph;
  if (!*old.list && !item) return;
  Authors& authors = build.Part<Authors>();
  if (!*old.list) return SetItemChange(authors, *change, Layout::ItemChange::added, *item);
  const Layout::ListItem place = build.lists.Take(*old.list, *old.list_level, GetStrand(story));
  if (!item) {
    item = place;
    SetItemChange(authors, *change, Layout::ItemChange::removed, *item);
  } else if (place.list != item->list || place.level != item->level) {
    item->former = std::make_shared<Layout::ListItem>(place);
  }
}

// An empty one, which knows its neighbour above
Paragraph& AddParagraph(WordBuild& build, const Story& story, const Formats& formats, const Node* properties) {
  const std::shared_ptr<Style> style = MakeStyle(build, formats, properties);
  auto& paragraph = story.into->Add<Paragraph>(style);
  if (formats.paragraph.snaps_to_grid.value_or(true)) SetGrid(build, story, formats.paragraph, *style);
  if (!EndsPages(build, story)) style->Set<&ResolvedParagraph::begins_page>(false);
  const bool follows = paragraph.Previous() && paragraph.Previous()->GetSerial() == build.last.serial;
  if (follows) JoinSpaces(build.document.settings, build.last, formats, story.cell, *style);
  if (story.cell && BeginsTable(build.last, paragraph)) DropSpace(build.last, formats, *style);
  if (!paragraph.Previous() && !build.document.settings.sums_spacing) {
    const bool begins_text = story.into->GetKind() != Layout::Kind::section || !story.into->Previous();
    if (begins_text && formats.paragraph.automatic_before.value_or(false)) style->Set<&ResolvedParagraph::before>(0);
    JoinSections(build.last, paragraph);
  }
  if (*formats.paragraph.list) {
    paragraph.item = build.lists.Take(*formats.paragraph.list, *formats.paragraph.list_level, GetStrand(story));
    if (build.document.options.shows_changes) MarkItem(build, story, properties, *paragraph.item);
  }
  if (build.document.options.shows_changes) CompareWithFormerItem(build, story, properties, paragraph);
  return paragraph;
}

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
  style->Set<&ResolvedParagraph::before>(0).Set<&ResolvedParagraph::first_indent>(0);
  style->Set<&ResolvedParagraph::outline_level>(-1).Set<&ResolvedParagraph::begins_page>(false);
  auto rest = std::make_unique<Paragraph>(std::move(style));
  if (length < run.text.size()) rest->Add<Layout::TextRun>(run.text.substr(length), run.style);
  run.text.resize(length);
  while (run.Next()) rest->Insert(paragraph.Take(*run.Next()));
  return *Layout::As<Paragraph>(&story.into->Insert(std::move(rest), paragraph.Next()));
}

// The layout places what floats where its paragraph begins. Behind a page break that has to be the next page. The
// result is the paragraph with the end of the text.
Paragraph& SplitAtBreaks(const Story& story, Paragraph& paragraph) {
  if (HasOnlyBreaksAndFloats(paragraph)) return paragraph;
  Paragraph* end = &paragraph;
  bool floats = false;
  for (Layout::Element* at = paragraph.Last(); at;) {
    Layout::Element* before = at->Previous();
    floats |= at->GetKind() == Layout::Kind::floating_box;
    auto* run = floats ? Layout::As<Layout::TextRun>(at) : nullptr;
    const size_t place = run ? run->text.rfind('\f') : std::string::npos;
    if (place != std::string::npos) {
      Paragraph& rest = Split(story, paragraph, *run, place + 1);
      if (end == &paragraph) end = &rest;
      floats = false;
    }
    at = before;
  }
  return *end;
}

// Nothing floats in tables, and in boxes only where these repeat or belong to notes.
bool MayFloat(const WordBuild& build, const Story& story) {
  return !story.cell || (!story.cell->is_in_table && story.part != build.document.file.main);
}

// In cells numbers stand at the only tab stop, though no tab leads there.
void AddDecimalTab(const Story& story, Paragraph& paragraph) {
  const std::vector<Layout::TabStop> tabs = paragraph.style->Get<&ResolvedParagraph::tabs>();
  const bool has_stop = tabs.size() == 1 && tabs[0].alignment == Layout::TabAlignment::decimal && tabs[0].position > 0;
  const auto* first = Layout::As<Layout::TextRun>(paragraph.First());
  if (!has_stop || story.into->GetKind() != Layout::Kind::table_cell || !first || first->text.starts_with('\t')) return;
  paragraph.Insert(std::make_unique<Layout::TextRun>("\t", first->style), paragraph.First());
}

}  // namespace

std::shared_ptr<Style> MakeNamedStyle(WordBuild& build, const Story& story, StringRef id) {
  const WordStyle* style = build.document.styles.Find(tok::paragraph, id);
  return style ? MakeStyle(build, ReadFormats(build, story, *style, nullptr), nullptr) : nullptr;
}

void BuildParagraph(WordBuild& build, const Story& story, const Node& node) {
  const TimedSection timed(build.info.timer, SectionTimer::e_paragraphs);
  const Node* properties = FindProperties(node);
  Formats formats = ReadFormats(build, story, FindStyle(build.document.styles, properties), properties);
  if (const auto place = FindFormulaPlace(node)) {
    formats.run.is_formula = true;
    formats.paragraph.justification = *place;
    formats.paragraph.first_indent = formats.paragraph.first_chars = 0;
  }
  const bool is_removed =
      !build.document.options.shows_changes && IsRemoved(properties ? properties->Child(w::el::rPr) : nullptr);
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
  BuildRuns(build, story, formats.run, paragraph, node);
  const bool shows_elsewhere = begins_hidden && IsHidden(story);  // it is of a field that shows something else
  if (!paragraph.First() && (is_removed || shows_elsewhere)) {
    story.into->Take(paragraph);
    return;
  }
  if (TakesNoRoom(build, story, IsHiddenMark(build, formats.run, properties), paragraph, node)) {
    if (paragraph.item) build.lists.Hide(*std::move(paragraph.item));
    story.into->Take(paragraph);
    return;
  }
  Paragraph& end = SplitAtBreaks(story, paragraph);
  if (loses_end()) known_unended = end.GetSerial();
  if (!paragraph.item) AddDecimalTab(story, paragraph);
  RecordStyle(build, paragraph, formats.style);
  if (!story.is_repeated && build.Part<RunningStyles>().styles.contains(&formats.style))
    AddRunningText(formats.style, paragraph);
  const Layout::Element* above = paragraph.Previous();
  if (above && above->GetSerial() == build.last.serial)  // which is finished now
    build.Part<Layout::SharedStyles>().Share(*build.last.paragraph);
  build.last = {end.GetSerial(),         &end,
                &formats.style,          formats.paragraph.contextual_spacing.value_or(false),
                *formats.paragraph.list, formats.paragraph.automatic_after.value_or(false)};
  const auto* last_run = Layout::As<Layout::TextRun>(end.Last());
  if (build.document.settings.ends_on_next_page && last_run && last_run->text.ends_with('\f'))
    story.into->Add<Paragraph>(paragraph.style);
  const Node* frame = properties && MayFloat(build, story) ? properties->Child(w::el::framePr) : nullptr;
  if (frame && IsPositioned(*frame)) {
    SetFrame(build, paragraph, *frame);
    build.last = {};
  }
}

}  // namespace qox::OOXML
