/*
 * Sends the link and annotation commands as XML strings to a document of one page that is built in
 * memory. The fixture begins a content edit and takes the identifier of the text frame from the
 * answer to "Edit Page", which later commands name. Both tests count the annotations of the page
 * before and after ContentEdit::End, since changes reach the page only there.
 */
#include <gtest/gtest.h>

#include <regex>

#include "editor/EditError.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/run/ContentEdit.h"
#include "editor/commands/run/RunCommands.h"
#include "pdf/annot/Annot.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF::Editor {
namespace {

struct NotesTest : testing::Test, TextObjects {
  NotesTest() {
    doc = pdf.GetHandle();
    SDF::Obj* const page = Make(
        "<</Type /Page /MediaBox [0 0 400 400] /Annots [<</Type /Annot /Subtype /Link /Rect [10 10 20 20]>>] "
        "/Resources <</Font <</F <</Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding>> >> "
        ">> >>");
    page->Put("Contents", MakeStream("", "BT /F 10 Tf 50 300 Td (Read the terms of use first) Tj ET"));
    pdf.PagePushBack(Page(page));
    ContentEdit::Begin(pdf);
    const std::string report = Run("<Command Name='Edit Page'/>");
    std::smatch found;
    if (std::regex_search(report, found, std::regex("Subtype=\"Text\" OID=\"([^\"]*)\""))) frame = found[1];
  }
  ~NotesTest() override { CurrentDocument::Forget(); }

  // Takes out each line break with its tabs, so that expectations can name adjoining elements. An
  // EditError comes back as its code and message, so failures are compared as text too.
  static std::string Run(const std::string& commands) {
    try {
      return std::regex_replace(RunCommands(commands), std::regex("\n\t*"), "");
    } catch (const EditError& error) {
      return std::to_string(error.GetErrorCode()) + ' ' + error.GetMessage();
    }
  }

  // Over "terms"
  std::string Link(const std::string& name, const std::string& more) const {
    // Counted from 0, "Read the " takes places 0 to 8, so "terms" starts at 9.
    return Run("<Command Name='" + name + "' OID='" + frame + "' Pos='9' GlyphCount='5'>" + more + "</Command>");
  }

  PDFDoc pdf;
  std::string frame;
};

TEST_F(NotesTest, LinksGoWithTheirWords) {
  EXPECT_EQ(Link("Insert Hyperlink", "").substr(0, 49), "11 command 1, \"Insert Hyperlink\": URL missing for");
  Link("Insert Hyperlink", "<URL>example.org</URL><Colour col1='0' col2='0' col3='255'/>");
  const std::string answer = Link("Insert Hyperlink", "<URL>mailto:a@example.org</URL>");
  EXPECT_NE(answer.find("<A><S>/URI</S><URI>http://example.org</URI></A>"), answer.npos) << answer;
  EXPECT_NE(Link("Get Hyperlink URL", "").find("<URL>mailto:a@example.org</URL>"), std::string::npos);
  Run("<Command Name='Replace Text'><MatchCase>true</MatchCase><Replace><From><Text>Read</Text></From><To><Text>Please "
      "read</Text></To>"
      "</Replace></Command>");
  EXPECT_EQ(pdf.GetPage(1).GetNumAnnots(), 1u);
  ContentEdit::End();
  ASSERT_EQ(pdf.GetPage(1).GetNumAnnots(), 2u);
  const Annot link(pdf.GetPage(1).GetAnnot(1));
  EXPECT_STREQ(link.GetSDFObj()->FindObjWithPath("A/URI")->GetUTF8String().c_str(), "mailto:a@example.org");
  // The widths are those of "Please read the " in thousandths of the font size. They add up to
  // 7282, so at size 10 "terms" now starts at 50 + 72.82 = 122.82.
  EXPECT_NEAR(
      link.GetRect().x1,
      50 + 10 * 0.001 * (667 + 222 + 556 + 556 + 500 + 556 + 278 + 333 + 556 + 556 + 556 + 278 + 278 + 556 + 556 + 278),
      1);
}

TEST_F(NotesTest, AnnotationsComeAndGoWithTheCommit) {
  // The top is off by 0.001 from the link that the page starts with, which is enough to miss it.
  // Without ".001" the rectangle names that link.
  const std::string rect = "<Left>10</Left><Top>20.001</Top><Right>20</Right><Bottom>10</Bottom>";
  EXPECT_NE(Run("<Command Name='Delete Hyperlink'>" + rect + "</Command>").find("Hyperlink not found"),
            std::string::npos);
  Run("<Command Name='Delete Hyperlink'>" + std::regex_replace(rect, std::regex("\\.001"), "") + "</Command>");
  const std::string begin = "<Command Name='Add Annot Dicts'><Annot><Subtype>/Text</Subtype>";
  EXPECT_EQ(Run(begin + "<Name>/</Name></Annot></Command>"), "12 command 1, \"Add Annot Dicts\": Missing name");
  Run(begin + "<Rect>" + rect +
      "</Rect><Contents>2026</Contents><C>1</C><C>0.5</C><C>0</C><IC>-1</IC><IC>0</IC><IC>0</IC><P>{No Link ID}</P>"
      "<BS><W>2</W></BS></Annot></Command>");
  // The count is 1 on both sides of the commit: first the old link, then the note alone. Only the
  // type below tells them apart.
  EXPECT_EQ(pdf.GetPage(1).GetNumAnnots(), 1u);
  ContentEdit::End();
  ASSERT_EQ(pdf.GetPage(1).GetNumAnnots(), 1u);
  const Annot note(pdf.GetPage(1).GetAnnot(0));
  EXPECT_EQ(note.GetType(), Annot::e_text);
  EXPECT_EQ(note.GetContents().ConvertToUtf8(), "2026");
  EXPECT_EQ(note.GetColor()[1], 0.5);
  EXPECT_EQ(note.GetSDFObj()->FindObj("IC"), nullptr);  // -1: it has none
  EXPECT_EQ(note.GetBorderStyle().width, 2);
  EXPECT_EQ(note.GetSDFObj()->FindObj("P"), pdf.GetPage(1).GetSDFObj());
}

}  // namespace
}  // namespace qox::PDF::Editor
