// A chart of an old Excel file as a part of a new one.
//
//   chart       place and size in 1/65536 points
//   properties  flags: 1 only what is seen, 3 the area has a place of its own; 8 bits: what is missing is 0 left out, 1
//               zero, 2 bridged
//   legend      four edges in 32 bits, 8 bits side: 0 below, 1 corner, 2 above, 3 right, 4 left
//   place       16 bits how each corner is meant, then left, top, width, height in 32 bits: 1/4000 of the chart
#pragma once

#include <functional>

#include "io/opc/OfficePackage.h"
#include "legacy/excel/file/OldWorkbook.h"
#include "legacy/excel/file/WorkbookPictures.h"

namespace qox::Legacy {

// Adds the part for what is drawn over a chart. Returns the id of the relationship; empty: nothing is drawn there.
using AddChartShapes = std::function<std::string(opc::Part& chart)>;

// `records` lie in the workbook. Returns the id of the relationship.
std::string AddChart(opc::Part& drawing, const std::shared_ptr<const OldWorkbook>& workbook, Bytes records,
                     WorkbookPictures& pictures, const AddChartShapes& add_shapes);

struct OldChartSize {
  double width = 0, height = 0;  // points
};
OldChartSize GetChartSize(Bytes records);

}  // namespace qox::Legacy
