/*
 * Checks two text helpers: the filter that detects the encoding of a text by scanning it, and the
 * writer that produces indented XML. The sources and sinks feed them from memory, and the results
 * are compared with fixed values.
 */
#include <gtest/gtest.h>

#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/UTFEncodingFilter.h"
#include "io/streams/XMLTextWriter.h"
#include "io/streams/test/SmallWindows.h"

namespace qox::Filters {
namespace {

std::string Repeat(const std::string& text, int times) {
  std::string all;
  for (int i = 0; i < times; ++i) all += text;
  return all;
}

}  // namespace

TEST(UTFEncodingFilter, TellsTheEncodingOfWholeTexts) {
  using namespace std::string_literals;
  const std::string ascii(8192, 'a');
  // The 8191 or 8190 letters before a multi-byte character make it straddle offset 8192. The s
  // suffix keeps the zero bytes in the UTF-16 texts. A byte order mark decides even if an invalid
  // byte follows, while a lone 0xFC, which UTF-8 never uses, leaves no encoding.
  const struct {
    std::string text;
    Uni::DetectedEncoding encoding;
  } cases[] = {{"", Uni::e_det_none},
               {"\xEF\xBB\xBF\xFF", Uni::e_det_utf8_bom},
               {"a", Uni::e_det_utf8},
               {ascii.substr(1) + "\xC3\xA4" + ascii, Uni::e_det_utf8},
               {ascii.substr(2) + "\xF0\x9F\x98\x80", Uni::e_det_utf8},
               {ascii + Repeat("a\0"s, 5000), Uni::e_det_utf16le},
               {Repeat("\0\xDC"s, 5000), Uni::e_det_utf16be},
               {"M\xFCnchen " + ascii + ascii, Uni::e_det_none}};
  for (const auto& c : cases) {
    ExtBufInputFilter source(reinterpret_cast<const unsigned char*>(c.text.data()), c.text.size());
    UTFEncodingFilter scan(source);
    // The encoding is asked for only once ScanChunk has returned false.
    while (scan.ScanChunk()) {
    }
    EXPECT_EQ(scan.Encoding(), c.encoding) << c.text.substr(0, 10);
  }
}

TEST(XMLTextWriter, WritesElements) {
  std::string out;
  SmallSink sink(out, 7);
  FilterWriter writer(sink);
  SmallSource data("<\xFF", 1);
  FilterReader reader(data);
  XMLTextWriter xml(writer, false, true);
  // Attributes are collected for the next element to be started, so x and y land on a. They come
  // out latest first, y before x.
  xml.AddAttribute("x", "1 < 2");
  xml.AddAttribute("y", "\"");
  xml.StartElement("a");
  xml.StartElement("b");
  xml.EndElement();
  xml.AddAttribute("z", "");
  // The last argument selects escaping: true turns the markup characters into entities, false
  // writes the text as it is.
  xml.WriteTextElement("c", "<&>", true);
  xml.WriteTextElement("d", "<i/>", false);
  // The two source bytes, 0x3C and 0xFF, come out as the hex digits 3CFF.
  xml.WriteElement("e", XMLTextWriter::FromFilter(reader, true, false));
  xml.StartElement("f");
  xml.StartElement("g");
  xml.EndAllElements();
  // Without the flush, text still buffered in the writer could be absent from out.
  writer.Flush();
  EXPECT_EQ(out, R"(<?xml version="1.0" encoding="UTF-8"?>
<a y="&quot;" x="1 &lt; 2">
	<b />
	<c z="">&lt;&amp;&gt;</c>
	<d><i/></d>
	<e>3CFF</e>
	<f>
		<g />
	</f>
</a>)");
}

}  // namespace qox::Filters
