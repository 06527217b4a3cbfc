/*
 * Builds a small package of a workbook, two sheets, a drawing and a picture, and checks the names,
 * relationships and content type that come out.
 */
#include "legacy/parts/OfficeParts.h"

#include <gtest/gtest.h>

namespace qox::Legacy {
namespace {

TEST(OfficeParts, StandWhereOthersLookForThem) {
  opc::Package package;
  opc::Part& workbook = AddPart(package, PartKind::workbook);
  opc::Part& sheet = AddPart(workbook, PartKind::worksheet);
  std::string id;
  const opc::Part& second = AddPart(workbook, PartKind::worksheet, &id);
  opc::Part& drawing = AddPart(sheet, PartKind::drawing);
  const opc::Part& picture = AddPicture(package, ByteSpan({1, 2, 3}), "emf");
  // The link is made by hand here, so the id must lead from the drawing to the very part that was
  // added to the package.
  const std::string to_picture = LinkPart(drawing, picture, PartKind::picture);
  EXPECT_EQ(package.Related("/officeDocument"), &workbook);
  EXPECT_EQ(sheet.Name(), "/xl/worksheets/sheet1.xml");
  EXPECT_EQ(second.Name(), "/xl/worksheets/sheet2.xml");
  EXPECT_EQ(workbook.Related(id), &second);
  EXPECT_EQ(drawing.Name(), "/xl/drawings/drawing1.xml");
  EXPECT_EQ(drawing.Related(to_picture), &picture);
  EXPECT_EQ(picture.ContentType(), "image/x-emf");
}

}  // namespace
}  // namespace qox::Legacy
