/*
 * Runs commands as callers do, between ContentEdit::Begin and End, and compares the answers and
 * the documents that come out of it. The fixture makes a small document current for each test;
 * some tests begin others in its place. Run gives answers and errors alike as one string, so that
 * both can be compared in the same way.
 */
#include "editor/commands/run/RunCommands.h"

#include <gtest/gtest.h>

#include <regex>

#include "editor/EditError.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/run/ContentEdit.h"
#include "io/streams/ReadAllBytes.h"
#include "io/streams/TempFile.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF::Editor {
namespace {

// A square A-B; a clip A-C with its path A-D and a square A-E in it; a line A-F
constexpr char kContent[] = "0 0 1 rg 10 10 20 20 re f q 50 50 9 9 re W n 40 40 20 20 re f Q 2 w 10 100 m 90 100 l S";

struct RunCommandsTest : testing::Test, TextObjects {
  RunCommandsTest() {
    Add(pdf);
    // The page has to be there before the document becomes current.
    ContentEdit::Begin(pdf);
  }
  // The body runs before the members are destroyed, so the current document is forgotten while pdf
  // still exists.
  ~RunCommandsTest() override { CurrentDocument::Forget(); }

  void Add(PDFDoc& to, const std::string& content = kContent, const std::string& resources = "") {
    // Make and MakeStream build their objects in doc, so it has to be set before the first of them
    // is called.
    doc = to.GetHandle();
    SDF::Obj* const page = Make("<</Type /Page /MediaBox [0 0 200 200] /Resources <<" + resources + ">> >>");
    page->Put("Contents", MakeStream("", content));
    to.PagePushBack(Page(page));
  }

  // The answers without the indents, or what the error says
  static std::string Run(const std::string& commands) {
    try {
      // Takes each line break with the tabs behind it, so expected answers can be written in one
      // piece.
      const std::string answer = std::regex_replace(RunCommands(commands), std::regex("\n\t*"), "");
      return std::regex_replace(answer, std::regex("</?(UlvexServerResults|Commands)>"), "");
    } catch (const EditError& error) {
      // The code comes first, as in "29 command 1, ...", so one string checks the code, the number
      // of the command and the message.
      return std::to_string(error.GetErrorCode()) + ' ' + error.GetMessage();
    }
  }

  static std::string GetContent(const PDFDoc& document) {
    // Reads the page as the document has it, not as the session does: edits show here after End.
    const SDF::Obj* const content = document.GetPage(1).GetContents();
    const std::vector<unsigned char> bytes = Filters::ReadAll(*content->GetDecodedStream());
    return {bytes.begin(), bytes.end()};
  }

  PDFDoc pdf;
};

TEST_F(RunCommandsTest, DescribesAPage) {
  // The document has one page, so LastPage is page 1, whose ids begin with "A-". The square "10 10
  // 20 20 re" gives x, y, width and height, so its corners lie at 10 and 10 + 20 = 30, with the
  // top at the greater y.
  const std::string answer = Run("<Command Name='Edit Page'><StartPage>LastPage</StartPage></Command>");
  EXPECT_TRUE(
      answer.starts_with("<Command Name=\"Edit Page\"><Page><Object Type=\"Path\" OID=\"A-B\"><Quad><Point Name=\"TL\" "
                         "X=\"10\" Y=\"30\" />"
                         "<Point Name=\"TR\" X=\"30\" Y=\"30\" /><Point Name=\"BR\" X=\"30\" Y=\"10\" /><Point "
                         "Name=\"BL\" X=\"10\" Y=\"10\" />"
                         "</Quad><Shape Solid=\"1\">10 10 m 30 10 l 30 30 l 10 30 l h</Shape></Object>"
                         "<Object Type=\"Group\" Subtype=\"Clip\" OID=\"A-C\">"))
      << answer;
  EXPECT_TRUE(answer.ends_with("</Page><Status>OK</Status></Command>"));
}

TEST_F(RunCommandsTest, AnswersAndFails) {
  // Boxes follow from the content. A rectangle with its top at 40 and a height of 10 ends at 30.
  // The line at y = 100 with a stroke of 6 reaches 3 to both sides, from 97 to 103, while its left
  // end stays at 10.
  const std::pair<std::string, std::string> kCases[] = {
      {"<Command Name='Copy BBox' OID='A-B'/>",
       "<Command Name=\"Copy BBox\" OID=\"A-B\"><Top>30.0000</Top><Left>10.0000</Left><Bottom>10.0000</Bottom>"
       "<Right>30.0000</Right></Command>"},
      {"<Command Name='Set Colour'><OID>A-B</OID><F><RGB>255 0 0 1</RGB></F></Command>",
       "<Swatches><F>1 </F><S>0 </S><Op>5 </Op></Swatches><Status>OK</Status>"},
      {"<Command Name='Set Colour'><OID>A-B</OID><F><RGB>1 0 0</RGB></F></Command>",
       "29 command 1, \"Set Colour\": Wrong number of colour channels: 1 0 0"},
      {"<Command Name='Get Swatch Colour'>1</Command>", "<RGB>1 0 0</RGB>"},
      {"<Command Name='Set Swatches'><OID>A-B A-F</OID><F>1 1</F><S>1</S><P>5 15</P></Command>",
       "29 command 1, \"Set Swatches\": Mismatched fill/stroke count"},
      {"<Command Name='Get Stroke Widths'><OID>A-B A-F</OID></Command>", "<StrokeWidth>0 2 </StrokeWidth>"},
      {"<Command Name='Set Stroke Width'><OID>A-F</OID><Width>nan</Width></Command>",
       "24 command 1, \"Set Stroke Width\": 'nan' in tag Width"},
      {"<Command Name='TransformToRect'><OID>A-B</OID><Rect><Left>0</Left><Top>40</Top><Width>40</Width>"
       "<Height>10</Height></Rect></Command><Command Name='Copy BBox' OID='A-B'/>",
       "<Top>40.0000</Top><Left>0.0000</Left><Bottom>30.0000</Bottom><Right>40.0000</Right>"},
      {"<Command Name='Set Stroke Width'><OID>A-F</OID><Width>6</Width></Command><Command Name='Copy BBox' OID='A-F'/>",
       "<Top>103.0000</Top><Left>10.0000</Left><Bottom>97.0000</Bottom>"},
      {"<Command Name='Get Swatches'><OID>A-C</OID></Command>",
       "<Swatches><F>0 0 </F><S>0 0 </S><Op>0 5 </Op></Swatches>"},
      {"<Command Name='Set Swatches'><OID>A-C A-E</OID><F>0 2</F><S>0 0</S><P>0 15</P></Command>"
       "<Command Name='Get Swatches'><OID>A-E</OID></Command>",
       "<Op>15 </Op>"},
      {"<Command Name='IgnoreOID'><OID>A-C</OID></Command><Command Name='Get Swatches'><OID>A-C</OID></Command>",
       "<Swatches><F></F><S></S><Op></Op></Swatches>"},
      {"<Command Name='IgnoreOID'><OID>A-E</OID><GroupWide>1</GroupWide></Command>", "<OID>A-E A-C </OID>"},
      {"<Command Name='SavePDF'><File>/no/such/folder</File></Command>", "22 command 1, \"SavePDF\": "},
      {"<Command Name='LoadPDF'><File>/dev/null</File></Command>", "5 command 1, \"LoadPDF\": "},
      {"<Command Name='DeleteObject'><OID>A-B</OID></Command><Command Name='Copy BBox' OID='A-B'/>",
       "15 command 2, \"Copy BBox\": Unable to load vis from OID"},
      {"<Command Name='DeleteObject'/>",
       "<Status>Warning</Status><Detail Code=\"3\">No objects specified</Detail></Command>"},
      {"<Command Name='DeleteObject'><OID>99999999999-|</OID></Command>",
       "36 command 1, \"DeleteObject\": Encoded OID string (|)"},
      {"<Command Name='DeleteObject'><OID>B-A</OID></Command>",
       "26 command 1, \"DeleteObject\": Page 2 not available - try 'Edit Page' first"},
      {"<Command Name='IgnoreOID'><OID>A-F</OID></Command><Command Name='Get Swatches'><OID>A-F</OID></Command>",
       "<Swatches><F></F><S></S><Op></Op></Swatches>"},
      {"<Command Name='SendToFront' OID='A-B'/>", "<BBox><Top>30.0000</Top>"},
      {"<Command Name='Version'/><Command Name='version'/>",
       "12 command 2, \"version\": XML Parse Error: Unknown Command Name \"version\""},
      {"<Command Name='Version'>", "12 XML Parse Error: from stdin"},
  };
  for (const auto& [commands, expected] : kCases) {
    // A new document for each case, so that no case finds objects that an earlier one has moved or
    // deleted.
    PDFDoc document;
    Add(document);
    ContentEdit::Begin(document);
    // Ids can be used once their page has been described; the case with "B-A" shows the error for
    // a page that wasn't.
    Run("<Command Name='Edit Page'/>");
    const std::string answer = Run(commands);
    // The expected text is a part of the answer, as some cases run two commands and others check
    // just the end of a message.
    EXPECT_NE(answer.find(expected), answer.npos) << commands << '\n' << answer;
  }
}

TEST_F(RunCommandsTest, OnlyEndedEditsReachTheDocument) {
  const std::string remove = "<Command Name='Edit Page'/><Command Name='DeleteObject'><OID>A-B</OID></Command>";
  // This edit is never ended. Beginning the other document below drops it, so pdf has to keep its
  // content to the letter.
  Run(remove);
  PDFDoc other;
  Add(other);
  ContentEdit::Begin(other);
  Run(remove);
  ContentEdit::End();
  EXPECT_EQ(GetContent(pdf), kContent);
  EXPECT_EQ(GetContent(other).find("10 10 20 20 re"), std::string::npos);
}

constexpr char kFont[] = "/Font <</F <</Type /Font /Subtype /Type1 /BaseFont /Helvetica>> >>";

TEST_F(RunCommandsTest, FramesOfTextAreObjects) {
  PDFDoc document;
  // One text stands inside a clip at 9 9, the other one free at 9 150. Both have to be found as
  // frames, although the first is nested in a group.
  Add(document,
      "q 0 0 99 99 re W n BT /F 10 Tf 9 9 Td (Clipped) Tj ET Q BT /F 10 Tf 9 150 Td (Free) Tj ET 0 0 5 5 re f", kFont);
  // The first link lies around the free text, from 148 to 160 in height, the second around the
  // clipped one, from 8 to 18.
  document.GetPage(1).GetSDFObj()->Put(
      "Annots",
      Make("[<</Type /Annot /Subtype /Link /Rect [8 148 30 160]>> <</Type /Annot /Subtype /Link /Rect [8 8 45 18]>>]"));
  ContentEdit::Begin(document);
  const std::string page = Run("<Command Name='Edit Page'/>");
  std::vector<std::string> frames;
  const std::regex frame("Subtype=\"Text\" OID=\"([^\"]*)\"");
  // Collects the ids in the order in which the page lists them. The first belongs to the free
  // text, as the checks after End show.
  for (std::sregex_iterator i(page.begin(), page.end(), frame), end; i != end; ++i) frames.push_back((*i)[1]);
  ASSERT_EQ(frames.size(), 2u) << page;

  // Changes the order of the objects first: the ids that were read before must still lead to the
  // same frames.
  Run("<Command Name='SendToFront' OID='A-C'/>");  // the clip
  Run("<Command Name='TransformToRect'><OID>" + frames[0] +
      "</OID><Rect><Left>100</Left><Top>60</Top><Right>150</Right><Bottom>50</Bottom></Rect></Command>");
  // The answer has to give back the corners that were asked for, left 100, top 60 and bottom 50,
  // not just some place nearby.
  const std::string box = Run("<Command Name='Copy BBox' OID='" + frames[0] + "'/>");
  EXPECT_NE(box.find("<Top>60.0000</Top><Left>100.0000</Left><Bottom>50.0000</Bottom>"), box.npos) << box;
  // Describing the page once more must show the moved frame, so the page and its objects have to
  // agree.
  EXPECT_NE(Run("<Command Name='Edit Page'/>").find("\"TL\" X=\"100\" Y=\"60\""), std::string::npos);
  Run("<Command Name='DeleteObject'><OID>" + frames[0] + "</OID></Command>");
  // The quotes around the id keep it from being found as the beginning of a longer one.
  EXPECT_EQ(Run("<Command Name='Edit Page'/>").find('"' + frames[0] + '"'), std::string::npos);
  ContentEdit::End();
  EXPECT_EQ(GetContent(document).find("(Free)"), std::string::npos);
  EXPECT_EQ(document.GetPage(1).GetNumAnnots(), 1u);  // the link over the text has gone with it
}

TEST_F(RunCommandsTest, SwatchesOutliveTheResourcesOfTheirPages) {
  const std::string resources = std::string(kFont) +
                                "/ColorSpace <</C [/Separation /Gold /DeviceRGB <</FunctionType 2 /Domain [0 1] /C0 [1 "
                                "1 1] /C1 [1 0.8 0] /N 1>>]>>";
  PDFDoc document;
  // Each page gets a dictionary of colour spaces of its own, with the same Separation colour under
  // the name C.
  for (int i = 0; i < 2; ++i) Add(document, "/C cs 1 scn BT /F 9 Tf 9 99 Td (Gold) Tj ET 0 g 1 1 9 9 re f", resources);
  for (const char* page : {"1", "2"}) {
    ContentEdit::Begin(document);
    const std::string answer =
        Run(std::string("<Command Name='Edit Page'><StartPage>") + page + "</StartPage></Command>");
    // Five is the length of OID=" and so leads to the first character of the id of the first
    // object.
    const size_t begin = answer.find("OID=\"") + 5;
    const std::string id = answer.substr(begin, answer.find('"', begin) - begin);
    Run("<Command Name='Set Colour'><OID>" + id + "</OID><F><SID>0</SID></F></Command>");
    // Ending after each page writes it anew. The second round then asks for swatch 0 in a new
    // session, when the resources of page 1 may have been replaced.
    ContentEdit::End();
  }
  const SDF::Obj* const spaces = document.GetPage(2).GetResourceDict()->FindObj("ColorSpace");
  ASSERT_TRUE(spaces);
  // The name of a Separation space is the second item of its array. Finding "Gold" in each entry
  // shows that the colour was written as a whole and not as a reference to something that is gone.
  for (const SDF::DictEntry entry : spaces->Entries()) {
    ASSERT_TRUE(entry.value->IsArray());
    EXPECT_TRUE(entry.value->GetAt(1)->IsName("Gold"));
  }
}

TEST_F(RunCommandsTest, SavesACopyAndGoesOn) {
  SDF::TempFile file;
  const std::string path = file.MakeUniquePath(".pdf").ConvertToUtf8(), element = "<File>" + path + "</File>";
  const std::string answer =
      Run("<Command Name='Edit Page'/><Command Name='DeleteObject'><OID>A-B A-C</OID></Command>"
          "<Command Name='SavePDF'>" +
          element + "</Command>");
  // The answer to SavePDF describes the page again, with new ids: the line that was A-F is A-G
  // from here on, and it is the first object, as the square and the clip are deleted.
  EXPECT_NE(answer.find("<Command Name=\"SavePDF\" File=\"" + path + "\"><Page><Object Type=\"Path\" OID=\"A-G\">"),
            answer.npos)
      << answer;
  // Saving writes a copy; the edited document doesn't take over the name of that file.
  EXPECT_TRUE(pdf.GetDocument().file_name.Empty());
  // The session goes on after saving and knows the new id.
  EXPECT_EQ(Run("<Command Name='DeleteObject'><OID>A-G</OID></Command>"),
            "<Command Name=\"DeleteObject\"><Status>OK</Status></Command>");
  // The line was deleted after saving, so the file must still have it. The square went before, so
  // its path, which would begin with "10 10 m", must be missing.
  const std::string saved = Run("<Command Name='LoadPDF'>" + element + "</Command><Command Name='Edit Page'/>");
  EXPECT_NE(saved.find("10 100 m 90 100 l"), saved.npos);
  EXPECT_EQ(saved.find("10 10 m"), saved.npos);
}

TEST_F(RunCommandsTest, AClosedDocumentCantBeEdited) {
  {
    // Closed at the end of this block, while it is still the one that was begun.
    PDFDoc closed;
    ContentEdit::Begin(closed);
    doc = pdf.GetHandle();
  }
  EXPECT_EQ(Run("<Command Name='Edit Page'/>"), "32 command 1, \"Edit Page\": No current document");
  try {
    ContentEdit::End();
    // Reached when End doesn't throw, which would leave the expectation below unchecked.
    ADD_FAILURE();
  } catch (const Common::Exception& error) {
    EXPECT_EQ(error.GetMessage(),
              "Error performing content editing task 'qox::PDF::ContentEdit::End'; received error message 'Does not "
              "exist'");
  }
}

}  // namespace
}  // namespace qox::PDF::Editor
