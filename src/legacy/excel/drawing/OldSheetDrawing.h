// The drawing of an old Excel sheet as that of a new one.
//
//   anchor   16 bits flags: 0 it stays as cells move, 1 and as they change their size; then for both corners column,
//            place in it in 1/1024, row, place in it in 1/256. In groups left, top, right and bottom edge in 32 bits
//            each, in the units of the group
//            Over a chart the two corners are 32 bits each of 1/4000 of its width and height.
//   shape    32 bits number; flags: 6 and 7 mirrored, 8 a connector
//   older    32 bits, 16 bits each: 1 line, 2 rectangle, 3 ellipse; number, flags; the anchor without its own; 8 bytes;
//            8 bits each: for areas two colours, pattern, 0 automatic; colour, style, thickness of the line, 0
//            automatic; then for lines 16 bits ends, 16 bits: 1 from the right, 2 also from below, 3 only that
#pragma once

#include "legacy/drawing/ShapeOptions.h"
#include "legacy/excel/drawing/OldObjects.h"
#include "legacy/excel/looks/PictureLinks.h"

namespace qox::Legacy {

class OldSheetDrawing {
public:
  OldSheetDrawing(std::shared_ptr<const OldWorkbook> workbook, const SheetIndex& sheet);  // of the workbook

  // With all that it leads to; returns the id of the relationship.
  static std::string Add(opc::Part& sheet, std::shared_ptr<OldSheetDrawing> drawing, WorkbookPictures& pictures);
  // What is drawn over a chart, whose records these are. Empty: nothing is.
  static std::string AddOverChart(opc::Part& chart, const std::shared_ptr<const OldWorkbook>& workbook, Bytes records,
                                  WorkbookPictures& pictures);
  const OldObjects& GetObjects() const noexcept { return m_objects; }

private:
  friend class SheetDrawingWriter;
  void LinkPictures(opc::Part& part, WorkbookPictures& pictures);

  const std::shared_ptr<const OldWorkbook> m_workbook;
  const OldObjects m_objects;
  const SheetIndex& m_sheet;
  PictureLinks m_pictures;
  std::map<const OldObject*, std::string> m_chart_ids;
};

// The drawing of a sheet that is a chart
std::string AddChartDrawing(opc::Part& sheet, const std::shared_ptr<const OldWorkbook>& workbook, Bytes chart,
                            WorkbookPictures& pictures);

}  // namespace qox::Legacy
