// The look of Markdown documents. Elements that look the same share their styles.
#pragma once

#include <map>

#include "layout/document/FlowDocument.h"

namespace qox::Layout {

constexpr Unit kMarkdownGap = 560;  // between paragraphs: 14 points

enum MarkdownTextFlags : uint32_t { e_md_bold = 1, e_md_italic = 2, e_md_struck = 4, e_md_code = 8 };

class MarkdownStyles {
public:
  MarkdownStyles(FlowDocument& document, std::string font);

  struct ParagraphLook {
    Unit indent = 0;
    Unit first_indent = 0;
    // 427 units are 10.67 points, the size of plain text.
    Unit before = kMarkdownGap, after = 427;
    int heading = 0;  // from 1; 0: none
    Justification justification = Justification::start;
    bool is_code = false, is_table_head = false, is_rule = false;

    // Orders the keys of m_paragraphs. A new field joins the comparison by itself, but has no
    // effect on the look until Get reads it.
    friend auto operator<=>(const ParagraphLook&, const ParagraphLook&) = default;
  };
  std::shared_ptr<Style> Get(const ParagraphLook& look);
  // The flags are MarkdownTextFlags added up, so bold and struck is 1 + 4 = 5. An empty link
  // stands for none.
  std::shared_ptr<Style> GetText(const std::shared_ptr<Style>& paragraph, uint32_t flags, const std::string& link);

private:
  using TextKey = std::tuple<std::shared_ptr<Style>, uint32_t, std::string>;

  std::shared_ptr<const Style> m_base;
  std::string m_font;
  std::map<ParagraphLook, std::shared_ptr<Style>> m_paragraphs;
  // Each key owns its paragraph style, so the address can't pass to another style while the entry
  // lives.
  std::map<TextKey, std::shared_ptr<Style>> m_texts;
};

}  // namespace qox::Layout
