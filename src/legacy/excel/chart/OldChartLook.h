// Lines, fills and texts of old charts.
//
//   line    colour, 16 bits style: 5 none; 16 bits thickness from -1 on, flags: 0 automatic
//   area    two colours, 16 bits pattern: 0 none, 1 plain; flags, 16 bits each: both colours by their numbers
//   marker  two colours, 16 bits kind, flags: 4 no fill, 5 no line; colours by their numbers, size in 1/20 points
//   label   8 bits place across, 8 bits down, 16 bits, colour, four edges in 32 bits; at 24 flags: 1 the mark of its
//           series, 2 the value, 6 deleted, 11 and 12 shares, 13 the size, 14 the name; at 28 bits 0 to 3 place beside
//           its point, at 30 rotation
//
// A colour has 8 bits each of red, green and blue.
#pragma once

#include "legacy/excel/chart/ChartRecord.h"
#include "legacy/excel/looks/PictureLinks.h"

namespace qox::Legacy {

// What is drawn where a chart states nothing; nothing: that is left to its reader.
struct UsualChartLook {
  std::optional<uint32_t> fill = {}, line = {};  // 0xRRGGBB
};

class OldChartLook {
public:
  // Both must outlive it.
  OldChartLook(const OldWorkbook& workbook, const PictureLinks& pictures)
      : m_workbook(workbook), m_pictures(pictures), m_source(pictures.MakeSource(workbook)) {}

  const OldWorkbook& GetWorkbook() const noexcept { return m_workbook; }

  // The c:spPr, from the records `line`, `area` and `drawn_fill` of a frame or format; null: there is none.
  void Put(XML::Tree& tree, const XML::Node& parent, const ChartRecord* holder, const UsualChartLook& usual = {}) const;
  // The same around a chart or its legend, where silence means: nothing
  void PutFrame(XML::Tree& tree, const XML::Node& parent, const ChartRecord* frame,
                const UsualChartLook& usual = {}) const;
  void PutLine(XML::Tree& tree, const XML::Node& properties, const ChartRecord& line) const;
  void PutMarker(XML::Tree& tree, const XML::Node& series, const ChartRecord& marker, uint32_t number) const;

  // The c:txPr with the font of a label or an axis, turned by a number of degrees
  void PutFont(XML::Tree& tree, const XML::Node& parent, const ChartRecord& holder, int32_t angle = 0) const;
  // The c:tx of a label with a text of its own; false: it has none.
  bool PutText(XML::Tree& tree, const XML::Node& parent, const ChartRecord& label) const;
  // The colour of automatic areas and lines, by the number of a series or point
  uint32_t GetAreaColour(uint32_t number) const { return GetColour(24, number); }
  uint32_t GetLineColour(uint32_t number) const { return GetColour(32, number); }

private:
  uint32_t GetColour(uint32_t first, uint32_t number) const;
  void PutFill(XML::Tree& tree, const XML::Node& properties, const ChartRecord& area, const ChartRecord* drawn) const;

  const OldWorkbook& m_workbook;
  const PictureLinks& m_pictures;
  const LookSource m_source;
};

// Of a text: from 0 to 90 up, from 91 to 180 down by what exceeds 90
int32_t GetTextAngle(uint16_t rotation);

}  // namespace qox::Legacy
