// The text of a page as XML.
#include <cstdio>

#include "base/text/XmlEscape.h"
#include "text/page/LineWalk.h"
#include "text/page/TextExtractor.h"

namespace qox::PDF::Text {
namespace {

// Builds the XML in one walk over the lines. A Flow or Para is opened when its number differs from
// the one before, and closed at the next change or at the end, so m_flow and m_paragraph tell what
// is open. An m_flow of 0 means nothing yet, as the reader begins a flow before it writes lines.
class XMLWriter {
public:
  XMLWriter(const TextExtractor& text, uint32_t options)
      : m_extractor(text), m_text(text.GetText()), m_options(options) {}

  std::string Write() {
    m_out = m_options & e_ascii ? "<?xml version=\"1.0\" encoding=\"utf-16\" ?>\n"
                                : "<?xml version=\"1.0\" encoding=\"utf-8\" ?>\n";
    BeginPage();
    for (LineView line = FirstLine(m_text); line.IsValid(); line = line.GetNext()) Add(line);
    if (m_flow) m_out += "</Para>\n</Flow>\n";
    return std::move(m_out) + "</Page>\n";
  }

private:
  // For short formats with numbers: snprintf returns the full length even when it cuts the text,
  // so a result must stay below 256 characters. Longer text is appended to m_out directly.
  void Add(const char* format, auto... values) {
    char buffer[256];
    m_out.append(buffer, static_cast<size_t>(std::snprintf(buffer, sizeof buffer, format, values...)));
  }

  void AddBox(const char* name, const Rect& box) {
    m_out.append(" ").append(name).append("=\"");
    // Corner and size, not two corners: a box from 10, 20 to 110, 50 becomes 10, 20, 100, 30.
    const double values[] = {box.x1, box.y1, box.x2 - box.x1, box.y2 - box.y1};
    for (const double& value : values) m_out += (&value == values ? "" : ", ") + ToSixDigits(value);
    m_out += '"';
  }

  void BeginPage() {
    const Page& page = m_extractor.GetPage();
    const bool is_valid = page.GetSDFObj();
    Add("<Page num=\"%u\"", is_valid ? page.GetIndex() : 0u);
    Rect crop = is_valid ? page.GetCropBox() : Rect(), media = is_valid ? page.GetMediaBox() : Rect();
    crop.Normalize();
    media.Normalize();
    AddBox("crop_box", crop);
    AddBox("media_box", media);
    // The rotation comes in quarter turns, so 1 gives 90.
    Add(" rotate=\"%u\">\n", is_valid ? static_cast<unsigned>(page.GetRotation()) * 90 : 0u);
  }

  // Paragraph 0 is text that belongs to none.
  void Add(const LineView& line) {
    const int flow = line.GetFlow(), paragraph = line.GetParagraph();
    if (flow != m_flow) {
      if (m_flow) m_out += "</Para>\n</Flow>\n";
      // A flow opens together with a paragraph, even one of number 0, so that the closing tags of
      // both fit later.
      Add("<Flow id=\"%d\">\n<Para id=\"%d\">\n", flow, paragraph);
    } else if (paragraph != m_paragraph) {
      Add("</Para>\n<Para id=\"%d\">\n", paragraph);
    }
    m_flow = flow;
    m_paragraph = paragraph;
    m_out += "<Line";
    const Style* style = FindStyle(line);
    AddAttributes(line.GetBox(), style);
    m_out += ">\n";
    for (WordView word = line.GetFirstWord(); word.IsValid(); word = word.GetNext()) Add(word, style);
    if (!(m_options & e_words)) m_out += '\n';
    m_out += "</Line>\n";
  }

  void Add(const WordView& word, const Style* line_style) {
    if (m_options & e_words) {
      const Style* style = FindStyle(word);
      m_out += "<Word";
      // A style that the line has given already isn't repeated at the word.
      AddAttributes(word.GetBox(), style == line_style ? nullptr : style);
      m_out += '>';
    } else if (word.number > 1) {
      // Without Word elements a blank parts the words; the first, number 1, gets none.
      m_out += ' ';
    }
    const UStringRef text = word.GetText();
    const std::string safe = ToXMLSafeUtf8(text);  // not even a reference may stand for other characters
    m_out += m_options & e_ascii ? XMLEscapeCodePointsToAscii(UString(safe).View()) : XMLEscape(safe);
    if (m_options & e_words) m_out += "</Word>\n";
  }

  void AddAttributes(const Rect& box, const Style* style) {
    if (m_options & e_boxes) AddBox("box", box);
    if (!(m_options & e_styles) || !style) return;
    m_out += " style=\"" + ToCSS(*style) + '"';
  }

  const TextExtractor& m_extractor;
  const PageText& m_text;
  uint32_t m_options;
  std::string m_out;
  int m_flow = 0, m_paragraph = 0;
};

}  // namespace

// A writer serves once, since Write moves its string out.
UString WriteXML(const TextExtractor& text, uint32_t options) { return UString(XMLWriter(text, options).Write()); }

}  // namespace qox::PDF::Text
