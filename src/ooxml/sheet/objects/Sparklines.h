// Small charts that fill a cell, from the numbers of other cells.
#pragma once

#include "base/values/Point.h"
#include "layout/drawing/Shape.h"
#include "ooxml/sheet/objects/SheetAnchor.h"

namespace qox::Sheets {

struct SparklineLook {
  enum class Kind : uint8_t { line, columns, signs } kind = Kind::line;  // signs: columns of one height, up or down
  Layout::Unit width = 30;                                               // of the line
  uint32_t color = 0;
  std::optional<uint32_t> axis, markers, first, last, high, low;  // nothing: not shown
};

struct Sparkline {
  CellPlace cell;
  StringRef source;  // "Data!A1:A9"
  std::shared_ptr<const SparklineLook> look;
};

std::vector<Sparkline> ReadSparklines(const XML::Node& sheet, const CellColors& colors);

// Over an area of this size
std::vector<std::shared_ptr<const Layout::Shape>> DrawSparkline(const SparklineLook& look,
                                                                const std::vector<double>& values, Layout::Vec size);

}  // namespace qox::Sheets
