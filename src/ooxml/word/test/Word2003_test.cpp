/*
 * Reads small documents in the XML format of Word 2003, where everything is in one file, and
 * checks the layout that comes out. Read puts the root element with its namespaces around the
 * content, so that a test gives only what stands below the root. The first test packs many kinds
 * of wrappers into one document, the second has a picture whose data follows its use.
 */
#include "io/streams/ExtBufInputFilter.h"
#include "layout/elements/insets/Note.h"
#include "ooxml/word/test/WordFile.h"

namespace qox::OOXML {
namespace {

// The content may use only the prefixes declared here. The title before it must not turn up as
// text of the body.
std::shared_ptr<const Layout::FlowDocument> Read(const std::string& content) {
  const std::string xml =
      "\xEF\xBB\xBF<?xml version='1.0'?><w:wordDocument xmlns:w='http://schemas.microsoft.com/office/word/2003/wordml' "
      "xmlns:wx='http://schemas.microsoft.com/office/word/2003/auxHint' "
      "xmlns:aml='http://schemas.microsoft.com/aml/2001/core' xmlns:v='urn:schemas-microsoft-com:vml' "
      "xmlns:o='urn:schemas-microsoft-com:office:office' xmlns:st='urn:schemas-microsoft-com:office:smarttags'>"
      "<o:DocumentProperties><o:Title>t</o:Title></o:DocumentProperties>" +
      content + "</w:wordDocument>";
  RunInfo info;
  const auto file =
      Filters::ExtSharedBufInputFilter::CreateFromCopy(reinterpret_cast<const unsigned char*>(xml.data()), xml.size());
  return ReadWordDocument(file->CreateInputIterator(), {}, info);
}

TEST(Word2003, NothingBetweenWrappersIsLost) {
  const auto text = [](const std::string& shown) { return "<w:r><w:t>" + shown + "</w:t></w:r>"; };
  const auto document = Read(
      "<w:fonts><w:defaultFonts w:ascii='Courier' w:h-ansi='Courier'/></w:fonts><w:lists><w:listDef w:listDefId='0'>"
      "<w:lvl w:ilvl='0'><w:start w:val='3'/><w:nfc w:val='1'/><w:lvlText w:val='%1-'/></w:lvl></w:listDef>"
      "<w:list w:ilfo='1'><w:ilst w:val='0'/></w:list></w:lists>"
      "<w:body><wx:sect><wx:sub-section>" +
      Paragraph(text("a") + "<aml:annotation w:type='Word.Insertion'><aml:content>" + text("b") +
                "</aml:content></aml:annotation><aml:annotation w:type='Word.Deletion'><aml:content><w:r><w:delText>c"
                "</w:delText></w:r></aml:content></aml:annotation><st:City>" +
                text("d") + "</st:City>") +
      "<wx:pBdrGroup><wx:borders/>" +
      Paragraph("<w:hlink w:dest='http://x/'>" + text("e") + "</w:hlink><w:r><w:footnote>" + Paragraph(text("n")) +
                    "</w:footnote></w:r>" + text("f"),
                "<w:listPr><w:ilvl w:val='0'/><w:ilfo w:val='1'/></w:listPr><w:spacing w:line='300' "
                "w:line-rule='at-least'/>") +
      "</wx:pBdrGroup></wx:sub-section><w:sectPr><w:hdr w:type='odd'>" + Paragraph(text("h")) +
      "</w:hdr><w:pgSz w:w='1000.7' w:h='3000'/></w:sectPr></wx:sect></w:body>");
  // Each letter stands in another wrapper. The deleted c is left out, the inserted b and the d in
  // a smart tag stay, and the note with its own paragraph stands between e and f, where its run
  // was.
  EXPECT_EQ(Describe(document->GetBody()), "[abd][e[[n]]f]");
  EXPECT_EQ(Describe(*document->GetBody().header.other), "[h]");
  // A twip is two units: of 1000.7 the fraction is dropped first, which leaves 1000 and so 2000
  // units.
  EXPECT_EQ(document->GetBody().page.width, 2000);
  const auto& last = *Layout::As<Layout::Paragraph>(document->GetBody().Last());
  // The next check goes through the item, so the test has to stop here without one.
  ASSERT_TRUE(last.item);
  // The paragraph names list 1, which leads to definition 0 and its level 0 with number format 1.
  EXPECT_EQ(last.item->style->GetLevels()[0].format, Layout::NumberFormat::upper_roman);
  EXPECT_EQ(last.style->Get<&Layout::ResolvedParagraph::height_rule>(), Layout::LineHeightRule::at_least);
  EXPECT_EQ(last.style->Get<&Layout::ResolvedParagraph::after>(), 0);
  // The run inside the link is the first child, as the link itself leaves no node around it.
  const auto& link = *Layout::As<Layout::TextRun>(last.First());
  EXPECT_EQ(link.style->Get<&Layout::ResolvedFormat::link>(), "http://x/");
  // The run names no font, so this one has to come from the default fonts.
  EXPECT_EQ(link.style->Get<&Layout::ResolvedFormat::font>(), "Courier");
}

// 1 pixel, named before it comes
TEST(Word2003, PicturesMayComeLate) {
  const auto document = Read(
      "<w:body><w:p><w:r><w:pict><v:shape style='width:10pt;height:10pt'><v:imagedata src='wordml://1.gif'/></v:shape>"
      "<w:binData w:name='wordml://1.gif'>R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7</w:binData></w:pict>"
      "</w:r></w:p></w:body>");
  // The paragraph has no text, so a child can only come from the picture.
  EXPECT_TRUE(Layout::AsNode(document->GetBody().First())->First());
  // A root without a body is an error, not an empty document.
  EXPECT_ANY_THROW(Read(""));
}

}  // namespace
}  // namespace qox::OOXML
