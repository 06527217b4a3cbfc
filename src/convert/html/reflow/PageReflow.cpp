/*
 * Turns one page into a whole HTML document, once, at the first call of GetHtml, GetMarks or
 * SetMark. Read runs Write and keeps the document, the marks and the areas of the letters, from
 * which these three then answer. Write sends the extracted text through a ReflowWriter and wraps
 * the markup with head, fonts and styles. Options changed after that no longer matter.
 */
#include "convert/html/reflow/PageReflow.h"

#include "base/core/Exception.h"
#include "base/text/Base64Text.h"
#include "convert/html/reflow/PageFigures.h"
#include "convert/html/reflow/ReflowWriter.h"
#include "convert/pages/PageWalk.h"
#include "text/page/TextExtractor.h"

namespace qox::HTML {
namespace {

// The body stays open: callers append its content and close body and html.
std::string GetHead(const std::string& styles) {
  return "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<html xmlns=\"http://www.w3.org/1999/xhtml\">\n<head>\n"
         "<meta name=\"viewport\" content=\"width=device-width, initial-scale=1.0\"/>\n<meta charset=\"utf-8\"/>\n"
         "<link rel=\"stylesheet\" type=\"text/css\" href=\"theme.css\"/>\n"
         "<style>body.big{line-height:1.25;}</style>\n<style>a:link{color:#24a9db}</style>\n" +
         (styles.empty() ? "" : "<style>" + styles + "</style>\n") + "</head>\n<body class=\"big\">\n";
}

// It may hold markup.
std::string GetMessagePage(const std::string& styles, const std::string& message) {
  return GetHead(styles) + "<div class=\"center-block\" style=\"color:#696969;\">" + message +
         "</div></body>"
         "<style>body{height:100%;margin:0;padding:0;width:100%;display:table;}"
         ".center-block{text-align:center;display:table-cell;vertical-align:middle;}</style>\n</html>";
}

std::string GetFontData(const HtmlFont& font) {
  const std::string file = font.MakeFile();
  return "data:font/opentype;base64," + Common::Base64EncodeText(file.data(), file.size());
}

}  // namespace

PageReflow::PageReflow(const PDF::Page& page, std::string zones)
    : m_page(page), m_doc(page.GetSDFObj() ? page.GetSDFObj()->GetDoc() : nullptr), m_zones(std::move(zones)) {
  // The initializers run before this check, so they have to cope with a page that has no object.
  QOX_REQUIRE(page.IsValid(), "The page is not valid");
}

const std::string& PageReflow::GetHtml() {
  Read();
  return m_html;
}

std::string PageReflow::GetMarks(StringRef number) {
  Read();
  return m_marks ? m_marks->Describe(number) : "";
}

// Edits the marks but not m_html, so GetHtml goes on returning the page as it was first written.
std::string PageReflow::SetMark(StringRef json) {
  Read();
  return m_marks ? m_marks->Edit(json, m_letters) : "";
}

void PageReflow::Read() {
  // The flag is set before the work begins, so a page that fails isn't tried again with each call.
  if (std::exchange(m_is_read, true)) return;
  try {
    m_html = Write();
  } catch (const Common::Exception&) {  // readers see a message
    m_marks.reset();
    m_html = GetMessagePage(options.styles, options.failure_message);
  }
}

std::string PageReflow::Write() {
  PDF::Text::TextExtractor extractor;
  extractor.zones = m_zones;
  extractor.Begin(m_page, nullptr, 0);
  m_marks.emplace(m_page);
  const std::unique_ptr<PDF::OCG::Context> layers = PDF::ReadLayers(m_page);
  std::vector<Rect> figures;
  if (options.shows_images && m_zones.empty()) figures = FindFigures(m_page, layers.get(), options);
  if (extractor.GetText().LineCount() == 0 && figures.empty())
    return GetMessagePage(options.styles, options.empty_message);
  HtmlFonts fonts;
  // The writer keeps references to the glyphs, the fonts and the marks, so all of them are made
  // before it.
  const PageGlyphs glyphs(m_page, layers.get(), fonts);
  ReflowWriter writer({m_page, glyphs, fonts, *m_marks, options}, std::move(figures));
  WalkStructure(extractor.GetText(), writer);
  const std::string body = writer.Finish();
  // Finish closes the last paragraph and tells the marks its last letter, which it numbers by the
  // size of this list. Taken away earlier, the list would be empty and the ranges wrong.
  m_letters = writer.TakeLetters();
  return GetHead(options.styles) + body + "</body><style>\n" + fonts.GetFaces(GetFontData, options.font_family) +
         fonts.GetClasses(options.font_family) + "</style>\n</html>";
}

}  // namespace qox::HTML
