#include <gtest/gtest.h>

#include <regex>

#include "base/core/StringConcat.h"
#include "base/sys/PathOps.h"
#include "editor/EditError.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/run/ContentEdit.h"
#include "editor/commands/run/RunCommands.h"
#include "io/streams/ReadAllBytes.h"
#include "io/streams/TempFile.h"
#include "pdf/image/Image.h"
#include "pdf/image/ImageImport.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF::Editor {
namespace {

struct RenderTest : testing::Test, TextObjects {
  RenderTest() : folder(files.MakeUniquePath().ConvertToUtf8()) { doc = pdf.GetHandle(); }
  ~RenderTest() override {
    CurrentDocument::Forget();
    PathOps::Remove(folder);
  }

  void Add(const std::string& content, const std::string& entries = "") {
    SDF::Obj* const page = Make("<</Type /Page /MediaBox [0 0 612 792] /Resources <<>> " + entries + ">>");
    page->Put("Contents", MakeStream("", content));
    pdf.PagePushBack(Page(page));
    ContentEdit::Begin(pdf);
  }

  static std::string Run(const std::string& commands) {
    try {
      return std::regex_replace(RunCommands(commands), std::regex("\n\t*"), "");
    } catch (const EditError& error) {
      return std::to_string(error.GetErrorCode()) + ' ' + error.GetMessage();
    }
  }

  std::string Render(const std::string& name, const std::string& options) const {
    return Run("<Command Name='Render'><File>" + folder + '/' + name + "</File>" + options + "</Command>");
  }

  std::unique_ptr<Filters::Filter> Open(const std::string& name) const {
    return std::make_unique<Filters::StdFile>(UString(folder + '/' + name), Filters::StdFile::e_read_mode);
  }
  std::vector<unsigned char> GetBytes(const std::string& name) const { return Filters::ReadAll(*Open(name)); }

  std::pair<int, int> GetSize(const std::string& name) const {
    PDFDoc other;
    const Image image(ImportImage(other.GetDocument(), Open(name)));
    return {image.GetImageWidth(), image.GetImageHeight()};
  }

  SDF::TempFile files;
  const std::string folder;
  PDFDoc pdf;
};

TEST_F(RenderTest, PicturesAreAsLargeAsTheyShall) {
  Add("0 0 612 792 re f", "/TrimBox [0 0 306 396] /Rotate 90");
  const std::tuple<std::string, int, int> kCases[] = {
      {"", 612, 792},
      {"<IgnoreRotation>false</IgnoreRotation>", 792, 612},
      {"<Scale ScaleMode='width'>800</Scale>", 800, 1035},
      {"<Scale ScaleMode='max'>800</Scale>", 618, 800},
      {"<Scale>2</Scale>", 1224, 1584},
      {"<Scale>50</Scale>", 306, 396},
      {"<DPI>144</DPI>", 1224, 1584},
      {"<Width>800</Width><Height>800</Height>", 618, 800},
      {"<Width>800</Width><Height>800</Height><Stretch/>", 800, 800},
      {"<BBox>TrimBox</BBox>", 306, 396},
      {"<BBox>BleedBox</BBox>", 612, 792},
      {"<Patch><Left>100</Left><Top>200</Top><Width>50</Width><Height>20</Height></Patch>", 50, 20},
  };
  for (const auto& [options, width, height] : kCases) {
    const std::string answer = Render("a/page.png", options);
    EXPECT_NE(answer.find("<Status>OK</Status>"), answer.npos) << options << answer;
    EXPECT_EQ(GetSize("a/page.png"), std::pair(width, height)) << options;
  }
}

TEST_F(RenderTest, RefusesWhatCantBeDrawn) {
  Add("");
  const std::pair<std::string, std::string> kCases[] = {
      {"<Patch><Left>9</Left><Top>9</Top><Right>9</Right><Bottom>9</Bottom></Patch>", "Empty render rect"},
      {"<Width>0</Width>", "0 width in render"},
      {"<Scale>nan</Scale>", "'nan' in tag Scale"},
      {"<Width>99999999</Width>", "too large"},
      {"<ColourDepth>CMYK</ColourDepth>", "CMYK images supported for Tiff output only"},
      {"<ParaID>p99999999999-1</ParaID>", "'p99999999999-1' in tag ParaID"},
      {"<ParaID>p1-100007</ParaID>", "Page 1 has no paragraph 7"},
  };
  for (const auto& [options, error] : kCases) {
    const std::string answer = Render("page.png", options);
    EXPECT_NE(answer.find(error), answer.npos) << answer;
  }
  EXPECT_FALSE(PathOps::Exists(folder));
}

TEST_F(RenderTest, PagesOfOneNameGetNumbers) {
  for (int i = 0; i < 3; ++i) Add("");
  Render("page.jpg", "");
  for (const char* name : {"/page.jpg", "/page-2.jpg", "/page-3.jpg"}) EXPECT_TRUE(PathOps::Exists(folder + name));
}

TEST_F(RenderTest, PicturesShowEditsThatTheDocumentDoesntHaveYet) {
  Add("0 0 612 792 re f");
  Add("");
  Run("<Command Name='Edit Page'/>");
  Render("before.png", "");
  Run("<Command Name='DeleteObject'><OID>A-B</OID></Command>");
  Render("page.png", "");
  EXPECT_EQ(GetBytes("page.png"), GetBytes("page-2.png"));
  EXPECT_NE(GetBytes("page.png"), GetBytes("before.png"));
  const std::vector<unsigned char> content = Filters::ReadAll(*pdf.GetPage(1).GetContents()->GetDecodedStream());
  EXPECT_EQ(std::string(content.begin(), content.end()), "0 0 612 792 re f");
}

TEST_F(RenderTest, LinksGoWithTextThatWasEdited) {
  Add("BT /F 20 Tf 50 400 Td (See our page) Tj ET",
      "/Annots [<</Type /Annot /Subtype /Link /Rect [146 395 194 416] /Border [0 0 3] /C [1 0 0]>>]");
  pdf.GetPage(1).GetSDFObj()->Put("Resources",
                                  Make("<</Font <</F <</Type /Font /Subtype /Type1 /BaseFont /Courier>> >> >>"));
  const std::string page = Run("<Command Name='Edit Page'/>");
  std::smatch frame;
  ASSERT_TRUE(std::regex_search(page, frame, std::regex("Subtype=\"Text\" (OID=\"[^\"]*\")")));
  Run("<Command Name='Insert Text' " + std::string(frame[1]) + " Pos='0'><Text>Please </Text></Command>");
  Render("edited.png", "<RenderAnnots/>");
  ContentEdit::End();
  Render("stored.png", "<RenderAnnots/>");
  EXPECT_EQ(GetBytes("edited.png"), GetBytes("stored.png"));
  EXPECT_GT(pdf.GetPage(1).GetAnnot(0)->FindObj("Rect")->GetAt(0)->GetNumber(), 200);
}

TEST_F(RenderTest, TellsBoxesOfPages) {
  // Marks at the corners of 100 100 500 700, as one path and as thin rectangles
  const std::string marks =
      "70 100 m 90 100 l 70 700 m 90 700 l 510 100 m 530 100 l 510 700 m 530 700 l "
      "100 70 m 100 90 l 500 70 m 500 90 l 100 710 m 100 730 l 500 710 m 500 730 l S ";
  Add(marks + "200 200 m 210 200 l S", "/TrimBox [1 2 3 4]");
  const std::string page =
      Run("<Command Name='Page BBox'><BBox Name='BleedBox'/><BBox Name='TrimBox'/>"
          "<BBox Name='AutoTrimBox'/><BBox Name='AutoBleedBox'/></Command>");
  const auto box = [](const char* name, int top, int left, int bottom, int right) {
    return StringPrintf(
        "<BBox Name=\"%s\"><Top>%d.0000</Top><Left>%d.0000</Left><Bottom>%d.0000</Bottom>"
        "<Right>%d.0000</Right></BBox>",
        name, top, left, bottom, right);
  };
  EXPECT_NE(page.find("<BBox Name=\"BleedBox\" />" + box("TrimBox", 4, 1, 2, 3) +
                      box("AutoTrimBox", 700, 100, 100, 500) + box("AutoBleedBox", 710, 90, 90, 510)),
            page.npos)
      << page;
  const size_t id = page.find("UID=\"");
  ASSERT_NE(id, page.npos);
  Run("<Command Name='Edit Page'/><Command Name='DeleteObject'><OID>A-B</OID></Command>");
  ContentEdit::End();
  EXPECT_EQ("UID=\"" + pdf.GetPage(1).GetSDFObj()->FindObj("ZIZIV")->GetAsPDFText().ConvertToUtf8(),
            page.substr(id, 25));
}

}  // namespace
}  // namespace qox::PDF::Editor
