// The text of some pages in one piece, line after line, as it is compared with that of other pages. All words, and all
// lines, have a blank behind them.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "pdf/doc/Page.h"
#include "text/diff/QuadList.h"
#include "text/page/LineWalk.h"

namespace qox::PDF::Text {

// A part of the text
struct Span {
  size_t begin = 0, end = 0;
  bool IsEmpty() const noexcept { return begin == end; }
  friend bool operator==(const Span&, const Span&) = default;
};

// Numbers for looks: equal ones for equal fonts, sizes and colours. Both texts of a comparison share them.
class StyleNumbers {
public:
  uint32_t Get(const Style& style);  // from 1; 0 is that of blanks

private:
  struct Look {
    std::string font;
    bool is_italic;
    int weight, size;  // in hundredths
    uint8_t red, green, blue;
    friend auto operator<=>(const Look&, const Look&) = default;
  };
  std::map<Look, uint32_t> m_numbers;
};

class ComparedText {
public:
  struct Line {
    size_t end;          // of its text
    uint32_t page;       // its place in the list of pages
    uint32_t paragraph;  // lines of one look that stand together; counted from the first page on
    Quad quad;
  };

  // Lines that touch one of these areas of their page are left out. They are told from its upper left corner.
  using Zones = std::vector<std::vector<Rect>>;

  struct Settings {
    Zones ignored{};
    bool in_content_order = true;
    StyleNumbers* styles = nullptr;         // null: looks aren't kept
    std::vector<std::string> recognized{};  // zones of each page, as the extractor takes them
  };
  ComparedText(std::vector<Page> pages, const Settings& settings);

  const std::vector<Page>& GetPages() const noexcept { return m_pages; }
  const std::u16string& GetUnits() const noexcept { return m_units; }
  std::u16string_view GetText(Span span) const {
    return std::u16string_view(m_units).substr(span.begin, span.end - span.begin);
  }
  const std::vector<Line>& GetLines() const noexcept { return m_lines; }
  Span GetLineSpan(size_t line) const noexcept { return {line ? m_lines[line - 1].end : 0, m_lines[line].end}; }
  size_t FindLine(size_t unit) const noexcept;  // behind the text: the last one
  Quad GetQuad(size_t unit) const { return m_quads.Get(unit); }
  uint32_t GetStyle(size_t unit) const noexcept { return m_styles.empty() ? 0 : m_styles[unit]; }

private:
  void Read(size_t page, const Settings& settings);
  void Append(const LineView& line, const std::vector<uint32_t>& styles);
  void Append(char16_t unit, const Quad& quad, uint32_t style);

  std::vector<Page> m_pages;
  std::u16string m_units;
  QuadList m_quads;
  std::vector<uint32_t> m_styles;  // empty unless they are compared
  std::vector<Line> m_lines;
  uint32_t m_paragraph = 0;
};

}  // namespace qox::PDF::Text
