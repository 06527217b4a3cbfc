/*
 * Runs the template commands on small documents built in memory and checks both the answers and
 * the changed pages. AddPage builds a page, ContentEdit::Begin makes the document current, and Run
 * sends commands as XML. Texts are read back with a TextExtractor after ContentEdit::End, pictures
 * by the answer of "Edit Page" while editing still goes on.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <regex>

#include "editor/EditError.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/run/ContentEdit.h"
#include "editor/commands/run/RunCommands.h"
#include "io/streams/TempFile.h"
#include "sdf/test/TextObjects.h"
#include "text/page/TextExtractor.h"

namespace qox::PDF::Editor {
namespace {

// The destructor forgets the current document even if a failed ASSERT leaves a test before
// ContentEdit::End, so the next test starts without it.
struct TemplatesTest : testing::Test, TextObjects {
  ~TemplatesTest() override { CurrentDocument::Forget(); }

  // Sets doc first, as the objects made here and later in the test belong to that document.
  void AddPage(PDFDoc& pdf, const std::string& content, const std::string& resources = "") {
    doc = pdf.GetHandle();
    SDF::Obj* const page =
        Make("<</Type /Page /MediaBox [0 0 400 400] /Resources <<" + resources +
             "/Font <</F <</Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding>> >> >> >>");
    page->Put("Contents", MakeStream("", content));
    pdf.PagePushBack(Page(page));
  }

  static std::string Run(const std::string& commands) {
    try {
      // Line breaks and the tabs behind them go, so that expected answers can be written without
      // layout.
      return std::regex_replace(RunCommands(commands), std::regex("\n\t*"), "");
    } catch (const EditError& error) {
      // The code comes first, so a test can check the start of the result alone.
      return std::to_string(error.GetErrorCode()) + ' ' + error.GetMessage();
    }
  }

  // What the page shows then; lines are divided by "/".
  std::string Fill(const std::string& lines, const std::string& data) {
    PDFDoc pdf;
    // TL sets the line distance for the ' operator, which goes to the next line before it shows
    // its text: the first such line is at 288, 12 below 300.
    AddPage(pdf, "BT /F 10 Tf 12 TL 50 300 Td " + lines + " ET");
    ContentEdit::Begin(pdf);
    answer = Run("<Command Name='Replace Fielded Text'><Token Start='{' End='}'/>" + data + "</Command>");
    ContentEdit::End();
    Text::TextExtractor extractor;
    extractor.Begin(pdf.GetPage(1), nullptr, 0);
    std::string text = extractor.GetAsText(false).ConvertToUtf8();
    while (!text.empty() && text.back() == '\n') text.pop_back();
    return std::regex_replace(text, std::regex("\n"), "/");
  }

  std::string answer;
};

// A Token attribute matches a key in any case, an element's own name only in the exact one: <Name>
// fills {Name} but leaves nothing for {name}. Repeatable data are used up in turn, so with two for
// three {x} the last key just vanishes. A line whose only key gets empty text goes altogether.
TEST_F(TemplatesTest, TextsTakeThePlaceOfKeys) {
  const struct {
    // Repeat='Next' repeats the paragraph, each copy taking the next data: "Tea: 3", then "Cake:
    // 4". Each <p> becomes a paragraph, and a key inside the data is not filled in turn, so {note}
    // stays as text.
    const char *lines, *data, *expected;
  } cases[] = {
      {"(Dear {name}, {NAME}!) Tj", "<Text Token='Name'>Ann</Text>", "Dear Ann, Ann!"},
      {"(Dear {name}, {Name}!) Tj", "<Name>Ann</Name>", "Dear , Ann!"},
      {"({x} {x} {x}) Tj", "<Text Token='x' Repeatable='true'>1</Text><Text Token='x' Repeatable='true'>2</Text>",
       "1 2"},
      {"(One and a line that is long) ' ({gone.d}) ' (Three {x}) '", "<Text Token='gone'/><Text Token='x'>3</Text>",
       "One and a line that is long/Three 3"},
      {"({item}: {price}) Tj",
       "<Text Token='item' Repeat='Next'>Tea</Text><Text Token='price' Repeatable='true'>3</Text>"
       "<Text Token='item'>Cake</Text><Text Token='price'>4</Text>",
       "Tea: 3/Cake: 4"},
      {"({note}) Tj", "<Text Token='note'><p>First</p><p>Then</p></Text>", "First/Then"},
      {"({note}) Tj", "<Text Token='note'><p>First</p><p>Then {note}</p></Text>", "First/Then {note}"},
  };
  for (const auto& test : cases) EXPECT_EQ(Fill(test.lines, test.data), test.expected) << answer;
  // A key without data is no error: the answer names it with a warning and its page.
  Fill("({a%b}) Tj", "");
  EXPECT_EQ(answer,
            "<UlvexServerResults><Commands><Command Name=\"Replace Fielded Text\" StartToken=\"{\" EndToken=\"}\">"
            "<Text Token=\"a%b\"><Status>Warning</Status><Detail Code=\"3\">Key a@b on page 1 not defined in xml"
            "</Detail></Text></Command></Commands></UlvexServerResults>");
}

TEST_F(TemplatesTest, FieldsNeedNoMarksInTheirText) {
  PDFDoc pdf;
  // Puts text between a start mark with the field's number and an end mark, as NamedFields reads
  // them.
  const auto field = [](int id, const std::string& text) {
    return "/MirokObject <</Type /TextAttribs /FID " + std::to_string(id) + ">> DP (" + text +
           ") Tj /TextAttribsEnd MP ";
  };
  // The words " costs " stand between the two fields and must stay as they are.
  AddPage(pdf,
          "BT /F 10 Tf 50 300 Td " + field(3, "Some thing") + "( costs ) Tj " + field(4, "[@$&%price@$&%]") + "ET");
  // The first field turns its text to capitals, so "Tea" is shown as "TEA".
  doc->GetRoot()->Put("Ulvex",
                      Make("<</NamedStyles <</Field [<</Type /Field /ID 3 /CalloutName (item) /Repeatable 1 /Case "
                           "(Upper)>> <</Type /Field /ID 4 /CalloutName (price)>>]>> >>"));
  ContentEdit::Begin(pdf);
  Run("<Command Name='Replace Fielded Text'><Text Token='item' Repeatable='true'>Tea</Text>"
      "<Text Token='item'>Cake</Text><Text Token='price'>5</Text></Command>");
  ContentEdit::End();
  Text::TextExtractor extractor;
  extractor.Begin(pdf.GetPage(1), nullptr, 0);
  // Two data for "item" repeat the whole line, while the single "price" serves both copies.
  EXPECT_EQ(extractor.GetAsText(false).ConvertToUtf8(), "TEA costs 5\nCAKE costs 5\n");
}

TEST_F(TemplatesTest, PicturesTakeThePlaceOfNamedOnes) {
  PDFDoc pdf;
  doc = pdf.GetHandle();
  // One gray pixel of 8 bits needs one byte, so a single letter is enough data for each picture.
  const std::string entries =
      "/Type /XObject /Subtype /Image /Width 1 /Height 1 /BitsPerComponent 8 /ColorSpace /DeviceGray";
  AddPage(pdf, "q 50 0 0 50 10 10 cm /Logo Do Q q 50 0 0 50 100 10 cm /Plain Do Q");
  // The pictures are added once the page is in the document, by way of its own resources. Only
  // Logo has a name; Plain can be reached by its place alone.
  SDF::Obj& pictures = *pdf.GetPage(1).GetResourceDict()->PutDict("XObject");
  pictures.Put("Logo", MakeStream(entries + " /MirokName /Logo", "x"));
  pictures.Put("Plain", MakeStream(entries, "y"));
  SDF::TempFile file;
  const std::string path = file.MakeUniquePath(".bmp").ConvertToUtf8();
  constexpr char kHeader[] =  // of 20 by 10 pixels
      "BM\x8E\2\0\0\0\0\0\0\x36\0\0\0\x28\0\0\0\x14\0\0\0\x0A\0\0\0\1\0\x18\0\0\0\0\0\x58\2\0\0\0\0\0\0\0\0\0\0\0\0\0"
      "\0\0\0\0\0";
  // The length of the header is given because it holds zero bytes, at which a plain C string would
  // end. The pixels take 20 x 10 x 3 = 600 bytes.
  std::ofstream(path, std::ios::binary) << std::string(kHeader, 54) << std::string(600, 'x');
  ContentEdit::Begin(pdf);
  const std::string begin = "<Command Name='Replace Named Images'>";
  // Both commands must fail: 26 is the code for pictures from a template, 5 the one for a file
  // that doesn't exist. The blank behind the 5 rules out longer codes that begin with it.
  EXPECT_EQ(Run(begin + "<Template>x.pdf</Template></Command>").substr(0, 2), "26");
  EXPECT_EQ(Run(begin + "<Image Name='LOGO'>/no/such</Image></Command>").substr(0, 2), "5 ");
  // Plain is the second picture of the first page, hence image0-1, and its empty element removes
  // it.
  const std::string answer = Run(begin + "<Image Name='logo'>" + path + "</Image><image0-1/></Command>");
  EXPECT_NE(answer.find("<Image Name=\"logo\"><Status>OK</Status></Image><image0-1><Status>OK</Status></image0-1>"),
            answer.npos)
      << answer;
  const std::string page = Run("<Command Name='Edit Page'/>");
  // The new picture is twice as wide as high, so within 50 by 50 it becomes 50 by 25. Set in the
  // middle, it leaves 12.5 above and below, and its top is at 10 + 50 - 12.5 = 47.5.
  EXPECT_NE(page.find("<Point Name=\"TL\" X=\"10\" Y=\"47.5\" />"), page.npos) << page;  // as wide as the old one
  // Plain stood at 100, so nothing may be left there.
  EXPECT_EQ(page.find("X=\"100\""), page.npos);
}

// Text that shall fill its frame keeps to it, and callers learn by how much it doesn't.
TEST_F(TemplatesTest, FullFramesAreFitted) {
  PDFDoc pdf;
  AddPage(pdf, "BT /F 10 Tf 12 TL 50 300 Td (A line that is as long as it can be) ' (goes on with {x}) ' ET");
  ContentEdit::Begin(pdf);
  const std::string page = Run("<Command Name='Edit Page'/>");
  std::smatch id;
  // The commands below need the text's identifier, so without one there is no point in going on.
  ASSERT_TRUE(std::regex_search(page, id, std::regex("OID=\"([^\"]+)\""))) << page;
  Run("<Command Name='Set Text Align' OID='" + id[1].str() +
      "'><Fitting><VAlignment>Full</VAlignment></Fitting></Command>");
  std::string words;
  // About 1100 characters are far more than two short lines can hold, so the answer must report an
  // excess.
  for (int i = 0; i < 100; ++i) words += "many words ";
  const std::string filled = Run("<Command Name='Replace Fielded Text'><Token Start='{' End='}'/><Text Token='x'>" +
                                 words + "</Text></Command>");
  EXPECT_NE(filled.find("Overset by "), filled.npos) << filled;

  // The opposite case: two lines of size 10 in a frame 250 wide and 150 high leave much of it
  // empty, so the answer must say that it is underset.
  const std::string placed =
      Run("<Command Name='Place Text'><Rect><Left>50</Left><Top>200</Top><Right>300</Right><Bottom>50</Bottom></Rect>"
          "<String>[y]<br/>below</String><FontName>Helvetica</FontName><Size>10</Size></Command>");
  ASSERT_TRUE(std::regex_search(placed, id, std::regex("OID=\"([^\"]+)\""))) << placed;
  Run("<Command Name='Set Text Align' OID='" + id[1].str() +
      "'><Fitting><VAlignment>Full</VAlignment></Fitting></Command>");
  const std::string loose =
      Run("<Command Name='Replace Fielded Text'><Token Start='[' End=']'/><Text Token='y'>above</Text></Command>");
  EXPECT_NE(loose.find("Underset by "), loose.npos) << loose;
  ContentEdit::End();
}

}  // namespace
}  // namespace qox::PDF::Editor
