// What the series of an old chart show: cells, or where these aren't in the file, the values that the chart was last
// drawn with.
//
//   source   8 bits: 0 name, 1 values, 2 categories, 3 sizes; 8 bits: 1 it stands in the chart, 2 in cells; 16 bits
//            unused, 16 bits number format, the formula
//   values   behind a record with 16 bits kind as above: cells, whose row is the point and whose column the series
#pragma once

#include "io/schema/Tree.h"
#include "legacy/excel/chart/ChartRecord.h"
#include "legacy/excel/file/OldWorkbook.h"
#include "legacy/excel/formula/FormulaAreas.h"

namespace qox::Legacy {

enum class SourceKind : uint8_t { name, values, categories, sizes };

class OldChartData {
public:
  // All must outlive it.
  OldChartData(const OldWorkbook& workbook, const ChartRecord& part);

  // The element for a source of a series, such as c:val; nothing when it has none.
  void Put(XML::Tree& tree, const XML::Node& series_node, XML::Name name, const ChartRecord& series, uint32_t number,
           SourceKind kind);
  // Into c:tx of a title or a series: a text, or where it comes from
  bool PutName(XML::Tree& tree, const XML::Node& parent, const ChartRecord& holder);

private:
  struct Points {
    uint32_t count = 0;
    std::string format;
    bool has_texts = false;
    std::vector<std::pair<uint32_t, std::string>> values;
  };
  const ChartRecord* FindSource(const ChartRecord& series, SourceKind kind) const;
  Points Read(const ChartRecord& source, uint32_t series, SourceKind kind);
  void ReadCells(const std::vector<SheetArea>& areas, Points& points);

  const OldWorkbook& m_workbook;
  std::map<std::pair<SourceKind, uint32_t>, std::vector<std::pair<uint32_t, const Biff*>>> m_stored;  // by series
  size_t m_points_left;
};

}  // namespace qox::Legacy
