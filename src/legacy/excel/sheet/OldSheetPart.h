// A sheet of an old Excel file as a part of a new one. All that parts lead to stands at once; their content is made
// when somebody reads them.
//
//   columns   16 bits each: first and last, width in 1/256 of a letter, format; flags: 0 hidden, 1 own width, 2 as wide
//             as its texts
//   merged    16 bits number, then the areas
#pragma once

#include "io/opc/OfficePackage.h"
#include "legacy/excel/drawing/OldSheetDrawing.h"
#include "legacy/excel/looks/OldRules.h"
#include "legacy/excel/looks/OldTables.h"

namespace qox::Legacy {

class OldSheetPart {
public:
  OldSheetPart(std::shared_ptr<const OldWorkbook> workbook, const OldSheet& sheet);

  // What the styles of the workbook must have from `first_format` on
  std::vector<PartialFormat> TakeFormats(uint32_t first_format);

  // With all that belongs to it; returns the id of the relationship.
  static std::string Add(opc::Part& workbook_part, std::shared_ptr<OldSheetPart> sheet, WorkbookPictures& pictures,
                         WorkbookPictures& header_pictures);

private:
  XML::Tree MakeTree() const;
  void PutViews(XML::Tree& tree, const XML::Node& root) const;
  void PutColumns(XML::Tree& tree, const XML::Node& root) const;
  void PutMergedCells(XML::Tree& tree, const XML::Node& root) const;
  void PutControls(XML::Tree& tree, const XML::Node& root) const;
  void PutLinks(XML::Tree& tree, const XML::Node& root) const;

  const std::shared_ptr<const OldWorkbook> m_workbook;
  const OldSheet& m_sheet;  // of the workbook
  const OldRules m_rules;
  const std::vector<OldTable> m_tables;
  uint32_t m_first_format = 0;
  std::shared_ptr<OldSheetDrawing> m_drawing;  // null: it has none
  std::string m_drawing_id, m_header_pictures_id;
  std::vector<std::string> m_table_ids;
};

// A sheet that is a chart
std::string AddChartSheet(opc::Part& workbook_part, const std::shared_ptr<const OldWorkbook>& workbook,
                          const OldSheet& sheet, WorkbookPictures& pictures);

}  // namespace qox::Legacy
