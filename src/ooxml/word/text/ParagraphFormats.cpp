#include "ooxml/word/text/ParagraphFormats.h"

#include "io/schema/office/Tokens.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using XML::Node;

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
void TakeFromTable(const CellText& cell, const WordDocument& document, ParagraphFormats& formats) {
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

}  // namespace

const Node* FindParagraphProperties(const Node& paragraph) {
  XML::Walk walk(paragraph);
  const Node* child = walk.Next();
  for (bool skips = child && child->GetName() == w::el::r; child; child = walk.Next())
    if (child->GetName() == w::el::pPr && !std::exchange(skips, false)) return child;
  return nullptr;
}

const WordStyle& FindStyle(const StyleSheet& styles, const Node* properties) {
  const Node* named = Descend(properties, w::el::pStyle);
  return styles.FindOrDefault(tok::paragraph, named ? named->Get(w::String::val) : std::nullopt);
}

ParagraphFormats ReadFormats(WordBuild& build, const Story& story, const WordStyle& style, const Node* properties) {
  const StyleSheet& styles = build.document.styles;
  ParagraphFormats formats{style, styles.default_paragraph, {styles.default_run, &style.run}};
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

}  // namespace qox::OOXML
