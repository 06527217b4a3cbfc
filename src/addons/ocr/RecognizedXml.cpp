// The form in XML of what RecognizedText.h tells.
#include <charconv>
#include <cmath>

#include "addons/ocr/RecognizedText.h"
#include "base/core/Exception.h"
#include "base/text/XmlEscape.h"
#include "base/values/JSON.h"
#include "io/packages/XMLParser.h"
#include "io/streams/ExtBufInputFilter.h"

namespace qox::PDF {

namespace {

// Without a number at its start, 0, as for one that no place can have.
double ReadNumber(const char* text) {
  // A failed read leaves the 0 in place, and what follows the digits is passed over: "12pt" gives
  // 12. A leading blank gives 0, since from_chars skips none. It also reads "inf" and "nan", hence
  // the test below.
  double number = 0;
  const std::string_view digits(text);
  std::from_chars(digits.data(), digits.data() + digits.size(), number);
  return std::isfinite(number) ? number : 0;
}

// Builds the pages while the parser runs. The start of a "Page" picks the entry that m_page points
// to, paragraphs and lines are appended there, and a word is gathered in m_word until its end tag
// shows whether it is complete. Outside a wanted page m_page is null, and what comes is dropped.
class Reader : public XML::XMLParser {
public:
  Reader(Filters::FilterReader& text, std::vector<RecognizedPage>& pages) : XMLParser(text, true), m_pages(pages) {}

  bool has_document = false;

private:
  void OnStartElement(const char* name, const char** attributes) override {
    const StringRef element(name);
    ++m_level;
    if (m_level == 1) {
      // Another root leaves this false, which ReadRecognizedXml turns into an error.
      has_document = element == "Doc";
    } else if (element == "Page" && m_level == 2) {
      StartPage(attributes);
    } else if (m_page && element == "Para") {
      m_page->paragraphs.emplace_back();
    } else if (m_page && element == "Line") {
      // A line straight below the page needs a paragraph to hold it. The line's own box isn't
      // read, so it stays all zeros.
      if (m_page->paragraphs.empty()) m_page->paragraphs.emplace_back();
      m_page->paragraphs.back().emplace_back();
    } else if (m_page && element == "Word") {
      StartWord(attributes);
    }
  }

  void OnCharacterData(const char* text, int length) override {
    // The parser may hand over one text in several pieces, so they are joined.
    if (m_is_word) m_word.text.append(text, length);
  }

  void OnEndElement(const char* name) override {
    --m_level;
    // The level is already lowered here: 1 means that a direct child of the root has just ended.
    // Words that come before the next "Page" thus find no page.
    if (m_level == 1) m_page = nullptr;  // a "Page" that lies deeper is none
    if (!m_is_word || StringRef(name) != "Word") return;
    m_is_word = false;
    // The -1 set by StartWord marks a missing attribute. A place of 0 is allowed, but an
    // unreadable length or size was read as 0 and drops the word.
    if (m_word.x < 0 || m_word.y < 0 || !(m_word.length > 0) || !(m_word.size > 0) || m_word.text.empty()) return;
    auto& paragraphs = m_page->paragraphs;
    if (paragraphs.empty()) paragraphs.emplace_back();
    if (paragraphs.back().empty()) paragraphs.back().emplace_back();
    paragraphs.back().back().words.push_back(std::move(m_word));
  }

  void StartPage(const char** attributes) {
    RecognizedPage page;
    double number = 0;
    for (; *attributes; attributes += 2) {
      const StringRef name(attributes[0]), value(attributes[1]);
      if (name == "num") number = std::trunc(ReadNumber(attributes[1]));
      if (name == "dpi") page.dots_per_inch = ReadNumber(attributes[1]);
      if (name == "origin") page.counts_from_bottom = value == "BottomLeft";
    }
    // The number is cut to a whole one, so 1.9 means page 1 and 0.5 is an error. It is compared as
    // a double before the cast, as a huge one wouldn't fit into size_t.
    QOX_REQUIRE(number >= 1, "A page has no number");
    if (number > m_pages.size()) return;
    // A second page of the same number replaces the first, words included.
    m_page = &m_pages[static_cast<size_t>(number) - 1];
    *m_page = std::move(page);
  }

  void StartWord(const char** attributes) {
    m_word = {.x = -1, .y = -1, .length = -1, .size = -1};
    m_is_word = true;
    for (; *attributes; attributes += 2) {
      const StringRef name(attributes[0]);
      if (name == "x") m_word.x = ReadNumber(attributes[1]);
      if (name == "y") m_word.y = ReadNumber(attributes[1]);
      if (name == "length") m_word.length = ReadNumber(attributes[1]);
      if (name == "font-size") m_word.size = ReadNumber(attributes[1]);
      // Only the first letter counts, and anything else leaves the default 'U'.
      if (name == "orientation" && StringRef("LDR").Contains(attributes[1][0])) m_word.orientation = attributes[1][0];
    }
  }

  std::vector<RecognizedPage>& m_pages;
  RecognizedPage* m_page = nullptr;  // null for one that the document lacks
  RecognizedWord m_word;
  bool m_is_word = false;
  // 1 inside the root, 2 inside a page
  int m_level = 0;
};

std::string Attribute(const char* name, double number) {
  // Room for the longest double: a sign, 309 digits, the point and 6 decimals make 317 characters.
  // 2.5 becomes "2.500000", whatever the locale.
  char text[400];
  const auto end = std::to_chars(std::begin(text), std::end(text), number, std::chars_format::fixed, 6).ptr;
  return std::string(" ") + name + "=\"" + std::string(text, end) + "\"";
}

std::string WriteWord(const RecognizedWord& word) {
  return "<Word" + Attribute("x", word.x) + Attribute("y", word.y) + Attribute("length", word.length) +
         Attribute("font-size", word.size) + " orientation=\"" + word.orientation + "\">" + XMLEscape(word.text) +
         "</Word>\n";
}

// Lines are numbered from 1 in each paragraph, as the caller restarts its count there.
std::string WriteLine(const RecognizedLine& line, int number) {
  std::string box, text;
  for (const double side : line.box) {
    if (!box.empty()) box += ' ';
    AppendCompactNumber(side, box);
  }
  for (const RecognizedWord& word : line.words) text += "                " + WriteWord(word);
  return "            <Line box=\"" + box + "\" id=\"" + std::to_string(number) + "\">\n" + text +
         "            </Line>\n";
}

}  // namespace

std::vector<RecognizedPage> ReadRecognizedXml(StringRef text, uint32_t page_count) {
  // Sized at the start and never resized after that, so the reader's pointer into it stays valid.
  // Pages that the text doesn't name keep their defaults.
  std::vector<RecognizedPage> pages(page_count);
  Filters::ExtBufInputFilter source(text.Bytes(), text.size());
  Filters::FilterReader bytes(source);
  Reader reader(bytes, pages);
  try {
    reader.ParseAll();
  } catch (const Common::Exception&) {
    // The root may have been seen before the text broke off, as in "<Doc><Page num='1'>". Without
    // this, half a document would be returned as a whole one.
    reader.has_document = false;
  }
  QOX_REQUIRE_AS("success1", reader.has_document, "XML could not be parsed");
  return pages;
}

std::string WriteRecognizedXml(const std::vector<RecognizedPage>& pages) {
  std::string out = "<Doc>";
  int count = 0;
  for (const RecognizedPage& page : pages) {
    // The number is the place in the list. Empty pages are written too, so that the numbers match
    // the pages of the document.
    out += "<Page num=\"" + std::to_string(++count) + "\"" + Attribute("dpi", page.dots_per_inch) + " origin=\"" +
           (page.counts_from_bottom ? "BottomLeft" : "TopLeft") + "\"";
    out += page.paragraphs.empty() ? " />\n" : ">\n";
    int paragraphs = 0;
    for (const RecognizedParagraph& paragraph : page.paragraphs) {
      int lines = 0;
      out += "    <Para id=\"" + std::to_string(++paragraphs) + "\">\n";
      for (const RecognizedLine& line : paragraph) out += WriteLine(line, ++lines);
      out += "    </Para>\n";
    }
    // Must follow the same condition as above, where a page without paragraphs has already closed
    // its own tag.
    if (!page.paragraphs.empty()) out += "</Page>\n";
  }
  return out + "</Doc>";
}

}  // namespace qox::PDF
