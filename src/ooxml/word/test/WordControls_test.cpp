#include <gtest/gtest.h>

#include "ooxml/word/test/WordFile.h"

namespace qox::OOXML {
namespace {

std::string Bind(const std::string& path, const std::string& kind, const std::string& content) {
  return "<w:sdt><w:sdtPr><w:dataBinding w:xpath=\"" + path + "\" w:storeItemID='{a}'/>" + kind +
         "</w:sdtPr><w:sdtContent>" + content + "</w:sdtContent></w:sdt>";
}

TEST(WordControls, ShowTheirData) {
  const std::string list = "<w:dropDownList><w:listItem w:value='2' w:displayText='two'/></w:dropDownList>";
  const struct {
    std::string path, kind, shown;
  } cases[] = {
      {"/n:a[1]/n:b[2]", "<w:text/>", "xy"},
      {"/n:a[1]/n:b[2]", "<w:text w:multiLine='1'/>", "x\ny"},
      {"/a/c[@id='q']", list, "two"},
      {"/a/c", list, "3"},
      {"/a/d", "<w:date><w:dateFormat w:val='d/M/yy'/></w:date>", "6/5/24"},
      {"/a/b", "<w:date w:fullDate='2023-01-02T00:00:00Z'/>", "02 Jan 2023"},
      {"/a/b", "<w:date/>", "old*er"},
      {"/a/b", "<w:picture/>", "old*er"},
      {"/a/e", "<w:text/>", "old*er"},
  };
  for (const auto& one : cases) {
    const std::string control = Bind(one.path, one.kind, MakeRun("old", "<w:b/>") + MakeRun("er"));
    WordFile file(Paragraph(control) + Bind(one.path, one.kind, Paragraph(MakeRun("old", "<w:b/>") + MakeRun("er"))));
    file.AddRaw(
        "customXml", "<a xmlns='u'><b>-</b><b>x\ny</b><c>3</c><c id='q'>2</c><d>2024-05-06T07:00:00</d></a>",
        "customXmlProps",
        "<d:datastoreItem d:itemID='{a}' xmlns:d='http://schemas.openxmlformats.org/officeDocument/2006/customXml'/>");
    const std::string shown = one.shown == "old*er" ? one.shown : one.shown + "*";
    EXPECT_EQ(Describe(file.Read()->GetBody()), "[" + shown + "][" + shown + "]") << one.path << one.kind;
  }
}

}  // namespace
}  // namespace qox::OOXML
