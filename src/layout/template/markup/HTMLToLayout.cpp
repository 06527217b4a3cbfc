/*
 * Reads HTML token by token and passes it on to a MarkupWriter. Words and spaces go straight
 * through; a start tag opens a block or changes the format, and its end tag closes the block and
 * brings the old format back. The elements still open are kept in `m_open`, which outlasts a call
 * of Read, so an element may begin in one piece and end in another. A style attribute is applied
 * last, to the targets that StartBlock has filled in.
 */
#include "layout/template/markup/HTMLToLayout.h"

#include "layout/template/TemplateErrors.h"

namespace qox::Layout {
namespace {

// Relies on h1 to h6 standing side by side in the enum, as does the level in StartBlock, where h3
// gives 3.
bool IsHeading(HTMLTag tag) { return tag >= HTMLTag::h1 && tag <= HTMLTag::h6; }
bool IsIgnored(HTMLTag tag) { return tag == HTMLTag::html || tag == HTMLTag::head || tag == HTMLTag::body; }

// Without the attribute a cell covers one row or column.
uint32_t ReadSpan(const HTMLElement& element, StringRef name) {
  uint32_t span = 1;
  if (const std::string* value = element.GetAttribute(name)) StringRef(*value).ParseUInt32(&span);
  return span;
}

}  // namespace

void HTMLToLayout::Read(StringRef html) {
  using Token = HTMLTokenizer::Token;
  HTMLTokenizer tokens(html, m_info);
  for (Token token; (token = tokens.Next()) != Token::end_of_text;) {
    const HTMLElement& element = tokens.GetElement();
    // Tags of html, head and body match none of these branches and leave no trace, though their
    // content is read. Of the whole elements, only br and hr add something.
    if (token == Token::word)
      m_writer.AddText(tokens.GetWord());
    else if (token == Token::white_space)
      m_writer.AddSpace();
    else if (token == Token::start_tag && !IsIgnored(element.tag))
      StartElement(element);
    else if (token == Token::end_tag && !IsIgnored(element.tag))
      EndElement(element.tag);
    else if (element.tag == HTMLTag::br)
      m_writer.BreakLine();
    else if (element.tag == HTMLTag::hr)
      m_writer.AddRule();
  }
}

void HTMLToLayout::CheckEnd() const {
  if (!m_open.empty()) FailTemplate("Unclosed HTML tag.");
}

void HTMLToLayout::StartElement(const HTMLElement& element) {
  // Has to come first: the format must be saved before the element changes it, and StartBlock
  // writes to this entry when an item stands in no list.
  m_open.push_back({element.tag, m_writer.GetFormat()});
  CSSTargets targets;
  StartBlock(element, targets);
  // The tag's own format comes before the style attribute, so that a link with a colour in its
  // style doesn't keep the usual one.
  ChangeFormat(element);
  const std::string* style = element.GetAttribute("style");
  if (!style) return;
  const CSSBases bases{m_writer.GetFontSize(), ToPoints(m_document.style->Get<&ResolvedFormat::size>())};
  targets.text = &m_writer.ChangeFormat();
  ApplyCSS(*style, targets, bases);
}

void HTMLToLayout::StartBlock(const HTMLElement& element, CSSTargets& targets) {
  switch (element.tag) {
    case HTMLTag::p:
      m_web_paragraph ? m_writer.BeginParagraph(m_web_paragraph) : m_writer.BeginParagraph();
      return;
    case HTMLTag::h1:
    case HTMLTag::h2:
    case HTMLTag::h3:
    case HTMLTag::h4:
    case HTMLTag::h5:
    case HTMLTag::h6:
      return m_writer.BeginHeading(static_cast<int>(element.tag) - static_cast<int>(HTMLTag::h1) + 1);
    case HTMLTag::division:
      // A division only ends the paragraph before it and gives ApplyCSS no box, so its style
      // reaches the text alone.
      return m_writer.EndParagraph();
    case HTMLTag::ol:
    case HTMLTag::ul:
      return StartList(element, targets);
    case HTMLTag::li:
      // Must be asked before BeginList, after which the item would be in a list. EndElement uses
      // the answer to end the bulleted list made here.
      m_open.back().is_own_list = !m_writer.IsInList();
      if (!m_writer.IsInList()) m_writer.BeginList(false);
      return m_writer.BeginItem();
    case HTMLTag::table:
      targets.table = &m_writer.BeginTable();
      return;
    case HTMLTag::tr:
      if (!m_writer.IsInTable()) FailTemplate("HTML table row outside of a table.");
      return m_writer.AddRow();
    case HTMLTag::th:
    case HTMLTag::td:
      return StartCell(element, targets);
    default:
      return;
  }
}

void HTMLToLayout::StartList(const HTMLElement& element, CSSTargets& targets) {
  const bool is_numbered = element.tag == HTMLTag::ol;
  ListLevel& level = m_writer.BeginList(is_numbered);
  targets.level = &level;
  targets.level_number = static_cast<int32_t>(m_writer.GetListDepth());
  // Gives ApplyCSS a place for the text format of the markers, which is needed only when there is
  // a style to read.
  if (element.GetAttribute("style")) level.style = std::make_shared<Style>();
  // Counts for numbered lists alone. A negative start such as -3 becomes 0; one that is no number
  // gives a warning and the list keeps its usual start.
  const std::string* start = is_numbered ? element.GetAttribute("start") : nullptr;
  if (!start) return;
  int32_t number = 0;
  if (StringRef(*start).ParseInt32(&number))
    level.start = std::max(number, 0);
  else if (m_info)
    m_info->Warn("HTML parse error: List numbering start attribute is not a number");
}

void HTMLToLayout::StartCell(const HTMLElement& element, CSSTargets& targets) {
  if (!m_writer.IsInTable()) FailTemplate("HTML table cell outside of a table.");
  targets.cell =
      &m_writer.AddCell(ReadSpan(element, "colspan"), ReadSpan(element, "rowspan"), element.tag == HTMLTag::th);
}

void HTMLToLayout::ChangeFormat(const HTMLElement& element) {
  switch (element.tag) {
    case HTMLTag::b:
    case HTMLTag::strong:
      m_writer.ChangeFormat().SetFlags(e_bold, true);
      return;
    case HTMLTag::i:
    case HTMLTag::em:
      m_writer.ChangeFormat().SetFlags(e_italic, true);
      return;
    case HTMLTag::u:
    case HTMLTag::ins:
      m_writer.ChangeFormat().Set<&ResolvedFormat::underline>(Underline::plain);
      return;
    case HTMLTag::a:
      // Without a target it is no link, and the text keeps its format.
      if (const std::string* target = element.GetAttribute("href"))
        m_writer.ChangeFormat()
            .Set<&ResolvedFormat::link>(*target)
            .Set<&ResolvedFormat::color>(MarkupWriter::kLinkColor)
            .Set<&ResolvedFormat::underline>(Underline::plain);
      return;
    default:
      return;
  }
}

void HTMLToLayout::EndElement(HTMLTag tag) {
  // Elements must end in the reverse of the order in which they began, and none is closed
  // implicitly: a list that ends while an item is open raises an error.
  if (m_open.empty() || m_open.back().tag != tag) FailTemplate("Mismatched HTML tags.");
  const OpenElement element = std::move(m_open.back());
  m_open.pop_back();
  // One step undoes what the tag and its style attribute changed in the format.
  m_writer.SetFormat(element.outer_format);
  if (tag == HTMLTag::p || IsHeading(tag) || tag == HTMLTag::td || tag == HTMLTag::th || tag == HTMLTag::division)
    m_writer.EndParagraph();
  else if (tag == HTMLTag::ol || tag == HTMLTag::ul)
    m_writer.EndList();
  else if (tag == HTMLTag::table)
    m_writer.EndTable();
  if (tag != HTMLTag::li) return;
  m_writer.EndItem();
  // The list made for a lone item ends with it, after the item itself, so two such items in a row
  // get a list each.
  if (element.is_own_list) m_writer.EndList();
}

}  // namespace qox::Layout
