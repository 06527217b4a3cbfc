/*
 * Sends commands as XML text to a document of two pages, then checks the answer or the lines that
 * the page's story holds. The fixture builds the pages and begins the edit before a test runs, and
 * its destructor forgets the current document. Place and Run turn failures into text, so that a
 * test compares errors and answers in the same way.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <regex>

#include "editor/EditError.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/run/ContentEdit.h"
#include "editor/commands/run/RunCommands.h"
#include "editor/recognition/Stories.h"
#include "io/streams/TempFile.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF::Editor {
namespace {

struct PlaceTextTest : testing::Test, TextObjects {
  PlaceTextTest() {
    doc = pdf.GetHandle();
    for (int i = 0; i < 2; ++i) {
      SDF::Obj* const page = Make("<</Type /Page /MediaBox [0 0 400 400] /Resources <<>> >>");
      // The pages draw a rectangle and no text, so any line that GetLines finds comes from a
      // command.
      page->Put("Contents", MakeStream("", "0 0 5 5 re f"));
      pdf.PagePushBack(Page(page));
    }
    ContentEdit::Begin(pdf);
  }
  // The body runs before pdf is destroyed, so the current document is forgotten while its PDF
  // still exists.
  ~PlaceTextTest() override { CurrentDocument::Forget(); }

  static std::string Run(const std::string& commands) {
    try {
      // Line breaks and indents go, so that expected answers can be written as one string.
      return std::regex_replace(RunCommands(commands), std::regex("\n\t*"), "");
    } catch (const EditError& error) {
      return std::to_string(error.GetErrorCode()) + ' ' + error.GetMessage();
    }
  }

  // The options have to end the opening tag with their own ">". Child elements such as EndPage can
  // follow it.
  static std::string Place(const std::string& text, const std::string& options = "") {
    return Run("<Command Name='Place Text'" + options +
               "<Rect><Left>100</Left><Top>300</Top><Right>200</Right><Bottom>200</Bottom></Rect>"
               "<FontName>Helvetica</FontName><Size>10</Size><String>" +
               text + "</String></Command>");
  }

  // The lines of the page, with their places
  std::string GetLines(uint32_t page) {
    // A line that begins at 100.2 with y at 290.4 and reads "End" gives "100,290 End|". Units are
    // cut to char, which suits plain ASCII text only. A page without lines gives an empty string.
    std::string text;
    for (const TextLine& line : GetStory(pdf.GetDocument().Part<EditSession>(), page).lines) {
      text += std::to_string(std::lround(line.begin)) + ',' + std::to_string(std::lround(line.y)) + ' ';
      for (const Letter& letter : line.letters) text += static_cast<char>(letter.unit);
      text += '|';
    }
    return text;
  }

  PDFDoc pdf;
};

TEST_F(PlaceTextTest, TextFillsItsFrameAndCanBeEdited) {
  const std::string answer = Place("The quick brown fox jumps over the lazy dog<br/>End", "><EndPage>1</EndPage>");
  const size_t id = answer.find("OID=\"");
  // The test must stop here if there is no identifier: npos + 5 would wrap to 4 and cut out a
  // wrong name.
  ASSERT_NE(id, answer.npos) << answer;
  // The 5 is the length of OID=" and the name ends before the next quote.
  const std::string name = answer.substr(id + 5, answer.find('"', id + 5) - id - 5);
  Run("<Command Name='Insert Text' OID='" + name + "' Pos='4'><Text>very </Text></Command>");
  // The target is 100 by 100, as is the rectangle in Place.
  Run("<Command Name='TransformToRect'><OID>" + name +
      "</OID><Rect><Left>0</Left><Top>100</Top><Width>100</Width><Height>100</Height></Rect><Isometric>true</"
      "Isometric></Command>");
  ContentEdit::End();
  const std::string lines = GetLines(1);
  EXPECT_NE(lines.find("The very quick"), lines.npos) << lines;
  EXPECT_NE(lines.find("End"), lines.npos) << lines;
  EXPECT_EQ(GetLines(2), "");
}

TEST_F(PlaceTextTest, StoriesWithoutAPlaceGetFramesOfTheirOwn) {
  SDF::TempFile file;
  const std::string path = file.MakeUniquePath().ConvertToUtf8();
  const auto insert = [&path](const std::string& stories, const std::string& options) {
    // The stream is a temporary and closes at the end of this statement, so the file is complete
    // before Run reads it.
    std::ofstream(path) << "<DOC>" << stories << "</DOC>";
    return Run("<Command Name='Insert Text Box'><File>" + path + "</File>" + options + "</Command>");
  };
  const std::string story = "<STORY><p>Read <b>this</b></p><p>End</p></STORY>";
  // The paragraph has no id, so the story counts as new even without a Rect, and then fails for
  // want of a box.
  EXPECT_EQ(insert(story, ""), "10 command 1, \"Insert Text Box\": BBox not defined for Insert New Text Box Command");
  const std::string answer = insert(story,
                                    "<Rect><Left>100</Left><Top>300</Top><Right>200</Right><Bottom>200</Bottom></Rect>"
                                    "<FontName>Helvetica</FontName><Size>10</Size>");
  EXPECT_NE(answer.find("<NewPara>100001</NewPara><NewPara>100002</NewPara></NewParas><Status>OK"), answer.npos)
      << answer;
  // The galley_ids make this a story of the document. Its paragraph 100002 is the second one from
  // the insert above, "End", which becomes "Fin".
  insert("<STORY galley_ids='1'><p id='100002'>Fin</p></STORY>", "");
  EXPECT_NE(GetLines(1).find("Read this"), std::string::npos) << GetLines(1);
  EXPECT_NE(GetLines(1).find("Fin"), std::string::npos) << GetLines(1);
}

TEST_F(PlaceTextTest, ChecksBeforeItPlaces) {
  EXPECT_EQ(Place("x", " TOID='A-Z'>"), "24 command 1, \"Place Text\": Cannot specify an OID for multiple pages");
  EXPECT_EQ(Run("<Command Name='Place Text'/>"), "34 command 1, \"Place Text\": No rect specified for Insert Text Box");
  // An empty Rect is enough to get past the check for one, so the font is what fails.
  EXPECT_EQ(Run("<Command Name='Place Text'><Rect/><String>x</String><FontName>No Such Font</FontName><Size>9</Size>"
                "</Command>"),
            "26 command 1, \"Place Text\": Font No Such Font not available");
  ContentEdit::End();
  EXPECT_EQ(GetLines(1), "");
}

}  // namespace
}  // namespace qox::PDF::Editor
