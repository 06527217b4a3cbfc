// What a recognizer of layouts says of a page: where its tables and figures are, its headers and footers. All places
// are on the page, in its own space.
//
// It comes as JSON, a list of objects with a "type" and a "rect" [x1, y1, x2, y2] on the page as it is displayed, from
// the top left corner on. Tables may have "cells", whose rows and columns count from 0.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "base/text/UString.h"
#include "pdf/doc/Page.h"

namespace qox::PDF::Text {

enum class ZoneKind : uint8_t {
  image = 1,
  drawing,
  figure,
  diagram,
  chart,
  equation,
  table,
  header,
  footer,
  footnote,
  page_number
};
const char* GetZoneName(ZoneKind kind) noexcept;

struct Zone {
  ZoneKind kind;
  Rect box;
  double confidence = 0;
  uint32_t turns = 0;  // of the page's text against the page as displayed, in quarters
  // Of one within a line: how far the text before and behind it is, and how far it stands above the baseline
  std::optional<double> left = {}, right = {}, bottom = {};
};

struct TableCell {
  Rect box;
  int32_t first_row, last_row, first_column, last_column;
};

struct Table {
  Rect box;
  double confidence = 0;
  int32_t rows = 0, columns = 0;
  std::vector<TableCell> cells;
  std::vector<double> row_separators, column_separators;  // where these lines cross the page
  uint32_t turns = 0;                                     // the same of its own text
};

struct PageZones {
  std::vector<Zone> zones;
  std::vector<Table> tables;
  UString language;
};

// An error for a text that is no list, and for cells without a sound place in their table. What else is strange is left
// out.
PageZones ReadZones(StringRef json, const Page& page);

}  // namespace qox::PDF::Text
