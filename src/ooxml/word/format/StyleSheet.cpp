/*
 * Builds the style sheet of a document and answers lookups in it. The constructor does all the
 * work in a fixed order: document defaults, an index of the styles by kind and id, the default
 * style of each kind, then Resolve, which merges every style with its bases, and last an index by
 * normalized name. The Find functions and GetDefault only read these tables. Bases, m_defaults and
 * m_named all point into m_styles, so its entries must stay where they are.
 */
#include "ooxml/word/format/StyleSheet.h"

#include <vector>

#include "io/schema/office/Tokens.h"
#include "ooxml/word/format/StyleNames.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using XML::Node;

// 278 of 240 is about 1.16 lines.
constexpr int32_t kNewLine = 278;  // the distance of lines in new documents, in 240ths

std::optional<StringRef> GetBaseId(const Node& style) {
  const Node* base = style.Child(w::el::basedOn);
  return base ? base->Get(w::String::val) : std::nullopt;
}

}  // namespace

// Also works for the empty style from GetDefault, which has no node: the name is empty then.
StringRef WordStyle::GetName() const {
  const Node* name = Descend(node, w::el::name);
  return name ? name->Get(w::String::val).value_or(StringRef()) : StringRef();
}

StringRef WordStyle::GetId() const { return node ? node->Get(w::Style::styleId).value_or(StringRef()) : StringRef(); }

StyleSheet::StyleSheet(const Node* styles, const FormatContext& context, bool has_new_standard) {
  ReadDefaults(Descend(styles, w::el::docDefaults), context);
  if (!styles) {  // then the text looks as in a new document
    default_paragraph.line = kNewLine;
    default_paragraph.line_rule = tok::auto_;
    return;
  }
  for (XML::Walk walk(*styles); const Node* node = walk.Next();) {
    if (node->GetName() != w::el::style) continue;
    const XML::Token kind = node->Get(w::Style::type).value_or(tok::paragraph);
    // If an id occurs twice within a kind, both share one entry and the later node replaces the
    // earlier.
    WordStyle& style = m_styles[{kind, node->Get(w::Style::styleId).value_or(StringRef()).ToStdString()}];
    style.node = node;
    // If several styles of a kind are marked as default, the last one counts.
    if (node->Get(w::Style::default_).value_or(false)) m_defaults[kind] = &style;
  }
  if (!m_defaults.contains(tok::paragraph))  // then the name tells
    for (const auto& [key, style] : m_styles)
      if (key.first == tok::paragraph && style.GetName() == "Normal") m_defaults[tok::paragraph] = &style;
  const auto standard = m_styles.find({tok::paragraph, "Normal"});
  // Must come before the loop below: Resolve then finds this style done, skips it and passes the
  // new values on to the styles based on it.
  if (has_new_standard && standard != m_styles.end()) SetNewStandard(context, standard->second);
  for (auto& [key, style] : m_styles) {
    Resolve(style, context);
    // Of several paragraph styles whose names normalize alike, the first in the order of m_styles
    // is kept.
    if (key.first == tok::paragraph) m_named.try_emplace(NormalizeStyleName(style.GetName()), &style);
  }
}

// What Word takes depends on which of the default elements are there, even without anything in them.
void StyleSheet::ReadDefaults(const Node* defaults, const FormatContext& context) {
  // These values hold if the elements are missing. Without w:rPrDefault the text is Calibri at 12
  // points; with an empty one it is Times New Roman at 10. The space after paragraphs is 8 points
  // without w:pPrDefault and 0 with an empty one.
  default_run.ascii = default_run.high_ansi = default_run.east_asian = default_run.complex = "Times New Roman";
  default_run.size = 12 * XML::Emu{12700};
  default_paragraph.after = 8 * XML::Emu{12700};
  const Node* run = Descend(defaults, w::el::rPrDefault);
  if (!run) {
    default_run.ascii = default_run.high_ansi = "Calibri";
  } else {
    default_run.size = 10 * XML::Emu{12700};
    if (const Node* properties = run->Child(w::el::rPr)) Overlay(default_run, ReadRunProperties(*properties, context));
    // Set after the overlay, so that defaults cannot raise or lower the text of the whole
    // document.
    default_run.place = VerticalPlace::baseline;
  }
  if (const Node* paragraph = Descend(defaults, w::el::pPrDefault)) {
    default_paragraph.after = 0;
    if (const Node* properties = paragraph->Child(w::el::pPr))
      OverlayParagraph(default_paragraph, ReadParagraphProperties(*properties, context.colors));
  }
}

void StyleSheet::SetNewStandard(const FormatContext& context, WordStyle& style) {
  const auto get_font = [&](FontSlot slot) { return context.fonts.minor[static_cast<size_t>(slot)]; };
  style.run.ascii = get_font(FontSlot::ascii);
  style.run.high_ansi = get_font(FontSlot::high_ansi);
  style.run.complex = get_font(FontSlot::complex);
  style.run.east_asian = get_font(FontSlot::east_asian);
  style.run.size = style.run.complex_size = 12 * XML::Emu{12700};
  style.paragraph.after = 8 * XML::Emu{12700};
  style.paragraph.line = kNewLine;
  style.paragraph.line_rule = tok::auto_;
  // Keeps Resolve from reading the node of this style, so its own properties do not change the
  // values set here.
  style.state = WordStyle::State::done;
}

// From the lowest base up and without recursion, as a chain may be as long as the file wants.
void StyleSheet::Resolve(WordStyle& style, const FormatContext& context) {
  using State = WordStyle::State;
  std::vector<WordStyle*> chain;
  // Climbs from the style to its bases until one is already resolved or there is none left.
  for (WordStyle* next = &style; next && next->state == State::unread; next = const_cast<WordStyle*>(next->base)) {
    next->state = State::in_chain;
    chain.push_back(next);
    const XML::Token kind = next->node->Get(w::Style::type).value_or(tok::paragraph);
    const auto base = GetBaseId(*next->node);
    // Looks within the same kind only, so a paragraph style cannot be based on a character style.
    const WordStyle* found = base ? Find(kind, *base) : nullptr;
    // Breaks circles: if A is based on B and B on A, B finds A in the chain and gets no base. B is
    // then resolved first and A on top of it.
    if (found && found->state != State::in_chain) next->base = found;
  }
  for (auto at = chain.rbegin(); at != chain.rend(); ++at) {
    WordStyle& one = **at;
    // Runs from the far end of the chain, so the base is complete when it is copied and the
    // style's own properties go over it. A style without a base starts empty; the document
    // defaults are not mixed in.
    if (one.base) one.run = one.base->run, one.paragraph = one.base->paragraph;
    const Node* run = one.GetName() == "Default Paragraph Font" ? nullptr : one.node->Child(w::el::rPr);
    if (run) Overlay(one.run, ReadRunProperties(*run, context));
    const Node* paragraph = one.node->Child(w::el::pPr);
    const ParagraphProperties own =
        paragraph ? ReadParagraphProperties(*paragraph, context.colors) : ParagraphProperties();
    OverlayParagraph(one.paragraph, own);
    // A style with a list of its own does not take over the list indents of its base. They then
    // hold only what it states itself, so a base's indent does not count as set together with the
    // new list.
    const bool goes_on = one.base && !own.list;
    one.list_start_indent = own.start_indent || !goes_on ? own.start_indent : one.base->list_start_indent;
    one.list_first_indent = own.first_indent || !goes_on ? own.first_indent : one.base->list_first_indent;
    one.state = State::done;
  }
}

const WordStyle* StyleSheet::Find(XML::Token kind, StringRef id) const {
  const auto found = m_styles.find({kind, id.ToStdString()});
  return found == m_styles.end() ? nullptr : &found->second;
}

const WordStyle* StyleSheet::FindOfRun(const Node& properties) const {
  const Node* named = properties.Child(w::el::rStyle);
  const auto id = named ? named->Get(w::String::val) : std::nullopt;
  return id ? Find(tok::character, *id) : nullptr;
}

const WordStyle* StyleSheet::FindNamed(StringRef name) const {
  // The full name goes first, so a style whose name really has a comma is found. "heading
  // 1,Chapter" is then tried as "heading 1".
  for (const StringRef one : {name, name.SplitAtChar(',').first}) {  // behind the first may stand others of the style
    const auto found = m_named.find(NormalizeStyleName(one));
    // A text that is no known name may still be an id, and is looked up as one without
    // normalizing.
    if (const WordStyle* style = found == m_named.end() ? Find(tok::paragraph, one) : found->second) return style;
  }
  return nullptr;
}

const WordStyle& StyleSheet::GetDefault(XML::Token kind) const {
  // Lets callers have a reference even if the kind has no default: they get a style without node
  // or properties.
  static const WordStyle nothing;
  const auto found = m_defaults.find(kind);
  return found == m_defaults.end() ? nothing : *found->second;
}

// An id that no style of this kind has is treated like a missing one.
const WordStyle& StyleSheet::FindOrDefault(XML::Token kind, std::optional<StringRef> id) const {
  const WordStyle* style = id ? Find(kind, *id) : nullptr;
  return style ? *style : GetDefault(kind);
}

}  // namespace qox::OOXML
