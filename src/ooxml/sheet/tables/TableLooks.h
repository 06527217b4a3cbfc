// What the tables of a sheet lay over its cells: the formats that a table names itself, then its style region by
// region.
//
//   header row        |first header cell  ...  last header cell|
//   first data row    |first column  stripes ...    last column|
//   ...
//   totals            |first total cell   ...   last total cell|
#pragma once

#include "ooxml/sheet/tables/TableStyles.h"

namespace qox::Sheets {

class TableLooks {
public:
  // Both must outlive it.
  TableLooks(Workbook& workbook, const Worksheet& sheet);

  bool IsEmpty() const { return m_tables.empty(); }
  // Appends the numbers of formats that CellStyles knows, the lowest first.
  void AddFormats(CellPlace place, std::vector<uint32_t>& formats);
  uint32_t FindNextRow(uint32_t row) const;  // this one or the first behind it with a table; UINT32_MAX: none

private:
  enum class Lines : uint8_t { at_edges, around_each };  // of the look, as opposed to those between rows and columns
  struct Stripes {
    uint32_t first = 0, begin = 0, end = 0, period = 0;  // of every `period` rows from the first one: these
    bool Has(uint32_t number) const {
      const uint32_t place = (number - first) % period;
      return place >= begin && place < end;
    }
  };
  struct Layer {
    CellRange cells;
    PartialLook look;
    CellRange edges;  // where its lines end
    Lines lines = Lines::at_edges;
    Stripes rows{}, columns{};           // with a period of 0: all
    std::array<uint32_t, 16> formats{};  // by the edges that a cell touches; 0: not made yet
  };
  struct TableLook {
    CellRange range;
    std::map<uint32_t, std::vector<Layer>> columns;
    std::vector<Layer> layers;
  };
  friend class TableLooksBuilder;

  void AddFormat(Layer& layer, CellPlace place, std::vector<uint32_t>& formats);

  CellStyles& m_styles;
  std::vector<TableLook> m_tables;
};

}  // namespace qox::Sheets
