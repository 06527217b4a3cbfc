/*
 * Builds a table from byte positions in a page's shown text to the font and code found there. The
 * constructor walks the page once, marks codes as used in their fonts and files each under the
 * position of its first byte; Find then looks a position up. The table keeps pointers into the
 * fonts passed in, which must therefore outlive it.
 */
#include "convert/html/reflow/PageGlyphs.h"

#include "base/core/Exception.h"
#include "convert/pages/PageWalk.h"
#include "sdf/objects/Obj.h"

namespace qox::HTML {
namespace {

using PDF::Element;

struct TextWriter final : PDF::iElementTaker {
  std::function<void(const Element& text, int32_t place)> add;

  void Add(const Element& element, int32_t place) override {
    if (element.GetType() == Element::e_text) add(element, place);
  }
};

}  // namespace

HtmlFont* UseFont(HtmlFonts& fonts, const PDF::Font& font) {
  if (!font || font.GetType() == PDF::Font::e_Type3) return nullptr;
  return &fonts.Use(font, font.GetSDFObj()->GetDirect(), true);
}

PageGlyphs::PageGlyphs(const PDF::Page& page, PDF::OCG::Context* layers, HtmlFonts& fonts) {
  constexpr size_t kMostCodes = 10'000'000;  // nobody reads a page with more
  TextWriter writer;
  writer.add = [&](const Element& text, int32_t place) {
    HtmlFont* const font = UseFont(fonts, text.GetGState().GetFont());
    const size_t begin = static_cast<size_t>(place), end = begin + text.GetTextData().size();
    if (!font || place < 0 || end > kMostCodes) return;
    if (m_codes.size() < end) m_codes.resize(end);
    // Only the first byte of a code gets an entry. Four bytes at place 10 that hold two codes of
    // two bytes fill 10 and 12, while 11 and 13 keep a null font, so that Find answers null there.
    size_t at = begin;
    for (PDF::CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd() && at < end; c.Next()) {
      font->font.Use(c->char_code);
      m_codes[at] = {font, c->char_code};
      at += static_cast<size_t>(c->bytes);
    }
  };
  try {
    PDF::PageWalk(layers).Read(page, writer);
  } catch (const Common::Exception&) {  // it has too much: the rest is plain text
  }
}

const PDF::ExportFont::Glyph* PageGlyphs::Find(int32_t position) const {
  if (position < 0 || static_cast<size_t>(position) >= m_codes.size()) return nullptr;
  const Code& code = m_codes[static_cast<size_t>(position)];
  return code.font ? &code.font->font.Get(code.code) : nullptr;
}

}  // namespace qox::HTML
