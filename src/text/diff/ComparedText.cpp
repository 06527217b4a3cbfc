/*
 * Reads pages one after another into a single string of UTF-16 units, with a quad for each unit
 * and, if asked for, a style number. The constructor calls Read for each page; Read walks the
 * extractor's lines, drops the ignored ones and has Append add the words and blanks of the others.
 * Units, quads and styles share one index, so they must grow together. A line's span follows from
 * its own end and that of the line before.
 */
#include "text/diff/ComparedText.h"

#include <algorithm>
#include <cmath>

#include "pdf/font/Font.h"
#include "text/page/TextExtractor.h"

namespace qox::PDF::Text {
namespace {

// To where the line that holds the quads goes on
Quad GapBetween(const Quad& a, const Quad& b) { return {a[1], b[0], b[3], a[2]}; }

// Behind the last letter of a line
Quad GapBehind(const Quad& last) {
  const Point line = last[1] - last[0];
  const double length = Length(line);
  // The blank is 0.4 of the letter's height wide, along the line: 4 for a height of 10. A letter
  // without width gives no direction, so its blank gets no width either.
  const Point step = length > 0 ? line * (0.4 * Length(last[3] - last[0]) / length) : Point();
  return {last[1], last[1] + step, last[2] + step, last[2]};
}

// On the page, from areas that are told from the upper left corner of what it shows.
std::vector<Rect> ToPage(const std::vector<Rect>& zones, const Page& page) {
  Rect shown = page.GetCropBox();
  shown.Normalize();
  std::vector<Rect> areas;
  for (const Rect& zone : zones) {
    // Zones count downwards from the top, pages upwards: with the top edge at 800, a zone from 10
    // to 30 becomes 770 to 790.
    areas.emplace_back(shown.x1 + zone.x1, shown.y2 - zone.y2, shown.x1 + zone.x2, shown.y2 - zone.y1);
    areas.back().Normalize();
  }
  return areas;
}

bool Touches(const Rect& a, const Rect& b) { return a.x1 <= b.x2 && b.x1 <= a.x2 && a.y1 <= b.y2 && b.y1 <= a.y2; }

}  // namespace

uint32_t StyleNumbers::Get(const Style& style) {
  const Font font(style.font);
  // Used only for a new look, as try_emplace leaves a known entry alone. Sizes are rounded to
  // hundredths, so 12 and 12.004 share a number.
  const auto next = static_cast<uint32_t>(m_numbers.size() + 1);
  return m_numbers
      .try_emplace({GetFontName(style), font.IsItalic(), GetWeight(style),
                    static_cast<int>(std::lround(100 * style.size)), style.red, style.green, style.blue},
                   next)
      .first->second;
}

ComparedText::ComparedText(std::vector<Page> pages, const Settings& settings) : m_pages(std::move(pages)) {
  for (size_t i = 0; i < m_pages.size(); ++i) Read(i, settings);
}

void ComparedText::Read(size_t page, const Settings& settings) {
  constexpr uint32_t kOptions = e_keep_ligatures | e_ignore_adjustment;
  TextExtractor extractor;
  if (page < settings.recognized.size()) extractor.zones = settings.recognized[page];
  extractor.Begin(m_pages[page], nullptr, settings.in_content_order ? kOptions | e_content_order : kOptions);
  const PageText& text = extractor.GetText();
  std::vector<uint32_t> numbers;
  if (settings.styles) {
    for (const Style& style : text.styles)  // what stands for a zone has no font
      numbers.push_back(style.font ? settings.styles->Get(style) : 0);
  }
  std::vector<Rect> areas;
  if (page < settings.ignored.size()) areas = ToPage(settings.ignored[page], m_pages[page]);
  int paragraph = -1;
  const Style* look = nullptr;
  for (LineView line = FirstLine(text); line.IsValid(); line = line.GetNext()) {
    const Style* const line_look = FindStyle(line);
    // Done before ignored lines are left out, so a new paragraph or look that begins with such a
    // line still counts.
    if (line.GetParagraph() != paragraph || line_look != look) ++m_paragraph;
    paragraph = line.GetParagraph();
    look = line_look;
    const Rect box = line.GetBox();
    if (std::any_of(areas.begin(), areas.end(), [&box](const Rect& area) { return Touches(area, box); })) continue;
    const size_t begin = m_units.size();
    Append(line, numbers);
    if (m_units.size() == begin) continue;  // only a zone
    // The end takes in the blank behind the last word. Lines without units were skipped, so no
    // span is empty.
    m_lines.push_back({m_units.size(), static_cast<uint32_t>(page), m_paragraph, line.GetQuad()});
  }
  ++m_paragraph;
}

void ComparedText::Append(const LineView& line, const std::vector<uint32_t>& styles) {
  const PageText& text = *line.text;
  for (WordView word = line.GetFirstWord(); word.IsValid(); word = word.GetNext()) {
    if (word.IsZone()) continue;
    const auto begin = static_cast<size_t>(word.word[e_text_begin]);
    const size_t end = begin + word.GetText().size();
    for (size_t i = begin; i < end; ++i)
      Append(text.units[i], text.quads[i], styles.empty() ? 0 : styles[text.style_of[i]]);
    const WordView next = word.GetNext();
    const Quad last = word.GetGlyphQuad(word.GetGlyphCount() - 1);
    Append(u' ', next.IsValid() ? GapBetween(last, next.GetGlyphQuad(0)) : GapBehind(last), 0);
  }
}

void ComparedText::Append(char16_t unit, const Quad& quad, uint32_t style) {
  m_units.push_back(unit);
  m_quads.Append(quad);
  // No styles are kept until the first one other than 0. Then the units before it are filled up
  // with 0: after three units without a style, style 2 gives 0, 0, 0, 2.
  if (style || !m_styles.empty()) {
    m_styles.resize(m_units.size() - 1);
    m_styles.push_back(style);
  }
}

size_t ComparedText::FindLine(size_t unit) const noexcept {
  const auto line = std::upper_bound(m_lines.begin(), m_lines.end(), unit,
                                     [](size_t place, const Line& other) { return place < other.end; });
  return line == m_lines.end() ? m_lines.size() - 1 : line - m_lines.begin();
}

}  // namespace qox::PDF::Text
