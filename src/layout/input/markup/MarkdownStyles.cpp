/*
 * Builds the styles of Markdown elements on demand and keeps them in two maps, so that equal
 * requests get the same object. The constructor writes the base look into the document's own
 * style, which Get puts under each paragraph style; GetText in turn puts a paragraph style under
 * that of a piece of text. As the objects are shared, a change to a returned style shows in the
 * other elements that have it.
 */
#include "layout/input/markup/MarkdownStyles.h"

#include <algorithm>
#include <cmath>

namespace qox::Layout {
namespace {

constexpr double kTextSize = 32 / 3.0, kGap = 14;  // points
constexpr uint32_t kTextColor = 0xFF24292E, kLinkColor = 0xFF0000FF, kCodeGround = 0xFFF8F8F8;
constexpr uint32_t kHeadingLine = 0xFF606060, kRuleLine = 0xFF777777;
constexpr int kTableHeadLevel = 4, kLastLevelWithLine = 3;

// Headings from the smallest one up grow with a square root.
void SetHeading(Style& style, int level) {
  // Level 1 has rank 5 and 10.67 * sqrt(4) = 21.3 points, level 6 has rank 0 and 13.1 points.
  // Deeper levels count as 6, which keeps the rank from going below zero.
  const double rank = 6 - std::min(level, 6);
  const Unit gap = ToUnits({kGap * std::sqrt(1.2 + 0.3 * rank)});
  style.Set<&ResolvedFormat::size>(ToUnits({kTextSize * std::sqrt(1.5 + 0.5 * rank)}));
  style.Set<&ResolvedFormat::font>("Segoe UI").SetFlags(e_bold, true);
  style.Set<&ResolvedParagraph::before>(gap).Set<&ResolvedParagraph::after>(gap);
}

void SetLineBelow(Style& style, uint32_t color) {
  BoxBorder border;
  border[Direction::down] = {40, 0, color};
  style.Set<&ResolvedParagraph::border>(border);
}

}  // namespace

MarkdownStyles::MarkdownStyles(FlowDocument& document, std::string font) : m_font(std::move(font)) {
  Style& style = *document.style;
  style.Set<&ResolvedFormat::font>(m_font.empty() ? "Georgia" : m_font).Set<&ResolvedFormat::color>(kTextColor);
  style.Set<&ResolvedFormat::size>(ToUnits({kTextSize})).Set<&ResolvedParagraph::line_height>(1.5);
  style.SetFlags(kUsualFeatures, true);
  m_base = document.style;
}

std::shared_ptr<Style> MarkdownStyles::Get(const ParagraphLook& look) {
  std::shared_ptr<Style>& known = m_paragraphs[look];
  if (known) return known;
  known = std::make_shared<Style>();
  Style& style = *known;
  style.AddBase(m_base);
  style.Set<&ResolvedParagraph::before>(look.before).Set<&ResolvedParagraph::after>(look.after);
  style.Set<&ResolvedParagraph::start_indent>(look.indent).Set<&ResolvedParagraph::first_indent>(look.first_indent);
  style.Set<&ResolvedParagraph::justification>(look.justification);
  // Where the first line hangs out to the left, tabs are as wide as the indent, but at least one
  // unit, so that the width can't be zero.
  if (look.first_indent < 0) style.Set<&ResolvedParagraph::tab_width>(std::max(look.indent, 1));
  if (look.heading) {
    SetHeading(style, look.heading);
    style.Set<&ResolvedParagraph::outline_level>(look.heading - 1).Set<&ResolvedParagraph::keeps_with_next>(true);
    if (look.heading <= kLastLevelWithLine) SetLineBelow(style, kHeadingLine);
  }
  if (look.is_table_head) {
    SetHeading(style, kTableHeadLevel);
    // SetHeading has put in the gaps of a heading, so those of the look are set again.
    style.Set<&ResolvedParagraph::before>(look.before).Set<&ResolvedParagraph::after>(look.after);
  }
  // SetHeading names a font of its own, so the caller's font has to come after it, and that of
  // code after both.
  if ((look.heading || look.is_table_head) && !m_font.empty()) style.Set<&ResolvedFormat::font>(m_font);
  if (look.is_code) style.Set<&ResolvedFormat::font>("Consolas");
  if (look.is_rule) SetLineBelow(style, kRuleLine);
  return known;
}

std::shared_ptr<Style> MarkdownStyles::GetText(const std::shared_ptr<Style>& paragraph, uint32_t flags,
                                               const std::string& link) {
  if (!flags && link.empty()) return paragraph;
  // The key compares the paragraph style by its address, so text styles are shared as far as the
  // paragraph styles are.
  std::shared_ptr<Style>& known = m_texts[{paragraph, flags, link}];
  if (known) return known;
  known = std::make_shared<Style>();
  known->AddBase(paragraph);
  if (flags & e_md_bold) known->SetFlags(e_bold, true);
  if (flags & e_md_italic) known->SetFlags(e_italic, true);
  if (flags & e_md_struck) known->SetFlags(e_strike, true);
  if (flags & e_md_code) known->Set<&ResolvedFormat::font>("Consolas").Set<&ResolvedFormat::background>(kCodeGround);
  if (!link.empty()) known->Set<&ResolvedFormat::link>(link).Set<&ResolvedFormat::color>(kLinkColor);
  return known;
}

}  // namespace qox::Layout
