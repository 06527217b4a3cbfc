/*
 * Checks that content controls bound to custom XML show what the data say instead of the text
 * stored in them. Bind makes such a control, each test adds a data part whose itemID is the {a}
 * that Bind refers to, and the document read is compared as the short text that Describe gives.
 * Where the data can't be used, the stored content has to stay. Names of controls and rows
 * repeated for each element are covered as well.
 */
#include <gtest/gtest.h>

#include "ooxml/word/test/WordFile.h"

namespace qox::OOXML {
namespace {

// The path stands in double quotes because paths may hold single ones, as in c[@id='q/]']. Besides
// the type of the control, kind may bring other properties, such as a run format.
std::string Bind(const std::string& path, const std::string& kind, const std::string& content) {
  return "<w:sdt><w:sdtPr><w:dataBinding w:xpath=\"" + path + "\" w:storeItemID='{a}'/>" + kind +
         "</w:sdtPr><w:sdtContent>" + content + "</w:sdtContent></w:sdt>";
}

TEST(WordControls, ShowTheirData) {
  const std::string list = "<w:dropDownList><w:listItem w:value='2' w:displayText='two'/></w:dropDownList>";
  // In the data below, the first b is a dash and the second has two lines. The slash and bracket
  // inside the quoted id mustn't split the path. A value that isn't in the list, such as 3, shows
  // as it is. A dash is neither a date nor a picture, so fullDate is shown if there is one and the
  // old text otherwise.
  const struct {
    std::string path, kind, shown;
  } cases[] = {
      {"/n:a[1]/n:b[2]", "<w:text/>", "xy"},
      {"/n:a[1]/n:b[2]", "<w:text w:multiLine='1'/>", "x\ny"},
      {"/a/c[@id='q/]']", list, "two"},
      {"/a/c", list, "3"},
      {"/a/d", "<w:date><w:dateFormat w:val='d/M/yy'/></w:date>", "6/5/24"},
      {"/a/b", "<w:date w:fullDate='2023-01-02T00:00:00Z'/>", "02 Jan 2023"},
      {"/a/b", "<w:date/>", "old*er"},
      {"/a/b", "<w:picture/>", "old*er"},
      {"/a/e", "<w:text/>", "old*er"},
  };
  for (const auto& one : cases) {
    // The same control is tried inside a paragraph and around one, hence the two equal results
    // below.
    const std::string control = Bind(one.path, one.kind, MakeRun("old", "<w:b/>") + MakeRun("er"));
    WordFile file(Paragraph(control) + Bind(one.path, one.kind, Paragraph(MakeRun("old", "<w:b/>") + MakeRun("er"))));
    file.AddRaw(
        "customXml", "<a xmlns='u'><b>-</b><b>x\ny</b><c>3</c><c id='q/]'>2</c><d>2024-05-06T07:00:00</d></a>",
        "customXmlProps",
        "<d:datastoreItem d:itemID='{a}' xmlns:d='http://schemas.openxmlformats.org/officeDocument/2006/customXml'/>");
    // New text takes the format of the first old run, which is bold and marked by a star. Content
    // that is kept still has its two runs, so the star stays in the middle.
    const std::string shown = one.shown == "old*er" ? one.shown : one.shown + "*";
    EXPECT_EQ(Describe(file.Read()->GetBody()), "[" + shown + "][" + shown + "]") << one.path << one.kind;
  }
}

TEST(WordControls, NewTextHasTheFormatOfItsControl) {
  const auto bind = [](const std::string& text, const std::string& format) {
    return Bind("/a/b", format + "<w:text/>", text + Paragraph(MakeRun("old", "<w:b/>")));
  };
  const std::string italic = "<w:rPr><w:i/></w:rPr>";
  // The control's own run format goes before that of the old text. Data equal to the old text
  // change nothing, so it stays bold despite the italic format. Content also stays when a marked
  // range begins before the control and ends inside it.
  const struct {
    std::string data, control, shown;
  } cases[] = {
      {"new", bind("", italic), "[new/]"},
      {"new", bind("", ""), "[new*]"},
      {"old", bind("", italic), "[old*]"},
      {"new", "<w:customXmlDelRangeStart w:id='1'/>" + bind("<w:customXmlDelRangeEnd w:id='1'/>", italic), "[old*]"},
  };
  for (const auto& one : cases) {
    WordFile file(one.control);
    file.AddRaw(
        "customXml", "<a><b>" + one.data + "</b></a>", "customXmlProps",
        "<d:datastoreItem d:itemID='{a}' xmlns:d='http://schemas.openxmlformats.org/officeDocument/2006/customXml'/>");
    EXPECT_EQ(Describe(file.Read()->GetBody()), one.shown) << one.control;
  }
}

TEST(WordControls, GiveParagraphsTheirNames) {
  WordFile file("<w:sdt><w:sdtPr><w:alias w:val='Name'/><w:id w:val='-7'/></w:sdtPr><w:sdtContent>" +
                Paragraph(MakeRun("a")) + "</w:sdtContent></w:sdt>" + Paragraph(MakeRun("b")));
  const auto document = file.Read();
  // This refers into the document, which therefore has to be kept in a variable.
  const auto& first = *Layout::As<Layout::Paragraph>(document->GetBody().First());
  ASSERT_TRUE(first.part);
  EXPECT_EQ(first.part->id + first.part->name, "-7Name");
  EXPECT_FALSE(Layout::As<Layout::Paragraph>(first.Next())->part);
}

TEST(WordControls, PicturesComeFromTheirData) {
  const std::string drawing =
      "<w:r><w:drawing xmlns:wp='http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing' "
      "xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main' "
      "xmlns:p='http://schemas.openxmlformats.org/drawingml/2006/picture'><wp:inline><wp:extent cx='254000' "
      "cy='127000'/><a:graphic><a:graphicData><p:pic><p:blipFill><a:blip r:embed='no'/></p:blipFill></p:pic>"
      "</a:graphicData></a:graphic></wp:inline></w:drawing></w:r>";
  WordFile file(Paragraph(Bind("/a/b", "<w:picture/>", drawing)));
  // The picture is base64 text with a line break in it, which decoding has to pass over. The blip
  // itself names a relationship that the test doesn't add.
  file.AddRaw(
      "customXml",
      "<a><b>iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJ\nAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=="
      "</b></a>",
      "customXmlProps",
      "<d:datastoreItem d:itemID='{a}' xmlns:d='http://schemas.openxmlformats.org/officeDocument/2006/customXml'/>");
  const auto document = file.Read();
  const auto* image = Layout::As<Layout::Image>(Layout::AsNode(document->GetBody().First())->First());
  ASSERT_NE(image, nullptr);
  // The frame of 20 by 10 points is 800 by 400 units, at 40 to the point. The square picture is
  // limited by the height.
  EXPECT_EQ(image->picture.area, (Layout::Area{0, 0, 400, 400})) << "as large as there is room";
}

TEST(WordControls, RowsRepeatForEachElement) {
  const std::string section =
      "<w15:repeatingSection xmlns:w15='http://schemas.microsoft.com/office/word/2012/wordml'/>";
  const auto row = [](const std::string& path) {
    return "<w:tr><w:tc>" + Paragraph(Bind(path, "<w:text/>", MakeRun("old"))) + "</w:tc></w:tr>";
  };
  // The outer section repeats for each b and the inner one for each c within it. All paths are
  // written for b[1], so their indexes have to move along with the copies.
  WordFile file(
      "<w:tbl>" +
      Bind("/a[1]/b", section, row("/a[1]/b[1]/n[1]") + Bind("/a[1]/b[1]/c", section, row("/a[1]/b[1]/c[1]"))) +
      row("/a[1]/b[1]/n[1]") + "</w:tbl>");
  file.AddRaw(
      "customXml", "<a><b><n>1</n><c>x</c><c>y</c></b><b><n>2</n><c>z</c></b></a>", "customXmlProps",
      "<d:datastoreItem d:itemID='{a}' xmlns:d='http://schemas.openxmlformats.org/officeDocument/2006/customXml'/>");
  // The first b gives the rows 1, x and y, and the second gives 2 and z. The last row lies outside
  // the sections and shows 1 again.
  EXPECT_EQ(Describe(file.Read()->GetBody()), "[[[[1]]][[[x]]][[[y]]][[[2]]][[[z]]][[[1]]]]");
}

}  // namespace
}  // namespace qox::OOXML
