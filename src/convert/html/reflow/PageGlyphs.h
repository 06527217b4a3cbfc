// Which glyph of which font each code of a page's text shows.
#pragma once

#include <vector>

#include "convert/html/pages/HtmlFonts.h"
#include "pdf/doc/Page.h"
#include "pdf/ocg/Context.h"

namespace qox::HTML {

class PageGlyphs {
public:
  // The fonts learn of all glyphs.
  PageGlyphs(const PDF::Page& page, PDF::OCG::Context* layers, HtmlFonts& fonts);

  // The position counts the bytes of all shown text before the code, as PageText::positions does. Null when there is no
  // code, and for Type 3 fonts, whose glyphs are content.
  const PDF::ExportFont::Glyph* Find(int32_t position) const;

private:
  struct Code {
    const HtmlFont* font = nullptr;
    uint32_t code = 0;
  };
  std::vector<Code> m_codes;  // by position
};

// Null for Type 3 fonts and those that can't be read
HtmlFont* UseFont(HtmlFonts& fonts, const PDF::Font& font);

}  // namespace qox::HTML
