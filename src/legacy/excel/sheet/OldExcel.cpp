/*
 * Turns an old workbook into a package by building the tree of the workbook part piece by piece:
 * sheets, links to other files, then names. The sheets go first because they fill two lists that
 * later steps read: the partial formats that the styles need, and the places through which names
 * find their sheet. The maker of the styles shares ownership of the workbook and takes the formats
 * with it, so it doesn't depend on the converter, which is gone once the package is returned.
 */
#include "legacy/excel/sheet/OldExcel.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/x.h"
#include "legacy/excel/formula/FormulaText.h"
#include "legacy/excel/looks/OldTheme.h"
#include "legacy/excel/sheet/HeaderPictures.h"
#include "legacy/excel/sheet/OldSheetPart.h"
#include "legacy/excel/sheet/OtherFileParts.h"
#include "legacy/parts/OfficeParts.h"
#include "legacy/parts/OldProperties.h"

namespace qox::Legacy {

namespace {

namespace x = XML::x;
namespace el = XML::x::el;
namespace tok = XML::tok;
using XML::Node;
using XML::Tree;

class OldExcelConverter {
public:
  OldExcelConverter(CompoundFile file, StringRef password, RunInfo& info)
      : m_workbook(std::make_shared<const OldWorkbook>(std::move(file), password)),
        m_info(info),
        m_part(AddPart(*m_package, PartKind::workbook)) {}

  // Good for one call, as it moves the formats and the package out of the object.
  std::unique_ptr<opc::Package> Convert() {
    if (m_workbook->GetTexts().GetCount()) AddSharedTexts(m_part, m_workbook);
    AddTheme(m_part, *m_workbook);
    Tree tree;
    const Node& root = tree.Insert(tree.Root(), el::workbook);
    PutSheets(tree, root);
    const std::vector<std::string> files = AddOtherFiles(m_part, *m_workbook);
    // Null exactly when there are no files, and then the loop below doesn't run.
    const Node* references = files.empty() ? nullptr : &tree.Insert(root, el::externalReferences);
    for (const std::string& id : files)
      tree.Set(tree.Insert(*references, el::externalReference), x::ExternalReference::r_id, id);
    PutNames(tree, root);
    m_part.SetTree(std::move(tree));
    // Sheets must not be added after this point: their formats would miss the list that is moved
    // here.
    AddPart(m_part, PartKind::sheet_styles).SetMaker([workbook = m_workbook, formats = std::move(m_formats)] {
      return MakeSheetStyles(*workbook, formats);
    });
    AddProperties(*m_package, m_workbook->GetFile());
    return std::move(m_package);
  }

private:
  void PutSheets(Tree& tree, const Node& root) {
    if (m_workbook->CountsFrom1904()) tree.Set(tree.Insert(root, el::workbookPr), x::WorkbookPr::date1904, true);
    const Node& sheets = tree.Insert(root, el::sheets);
    uint32_t number = 0;
    for (const OldSheet& sheet : m_workbook->GetSheets()) {
      m_info.Check();
      // An entry is made before anything can be skipped, so the index stays that of the old sheet.
      // With the second of three sheets left out, the places are 0, none, 1 and the sheet ids 1
      // and 2.
      std::optional<uint32_t>& place = m_places.emplace_back();
      if (!sheet.IsWritten()) continue;
      const std::string id = AddSheet(sheet);
      if (id.empty()) continue;
      place = number;
      const Node& node = tree.Insert(sheets, el::sheet);
      tree.Set(node, x::Sheet::name, sheet.name);
      tree.Set(node, x::Sheet::sheetId, ++number);
      tree.Set(node, x::Sheet::r_id, id);
      if (sheet.visibility) tree.Set(node, x::Sheet::state, sheet.visibility == 1 ? tok::hidden : tok::veryHidden);
    }
  }

  // Empty: it is left out.
  std::string AddSheet(const OldSheet& sheet) {
    if (sheet.records.empty()) {
      m_info.Warn("The sheet \"" + sheet.name + "\" is left out, as it can't be read");
      return {};
    }
    if (sheet.kind == OldSheet::Kind::chart) return AddChartSheet(m_part, m_workbook, sheet, m_pictures);
    auto part = std::make_shared<OldSheetPart>(m_workbook, sheet);
    // The count so far is the number of this sheet's first format: after sheets with 3 and 2
    // formats, the next begins at 5. It must be taken before the sheet is added, as the tables use
    // it there.
    const std::vector<PartialFormat> formats = part->TakeFormats(static_cast<uint32_t>(m_formats.size()));
    m_formats.insert(m_formats.end(), formats.begin(), formats.end());
    return OldSheetPart::Add(m_part, std::move(part), m_pictures, m_header_pictures);
  }

  void PutNames(Tree& tree, const Node& root) {
    const Node* names = nullptr;
    for (const OldName& name : m_workbook->GetReferences().GetNames()) {
      const std::string text = FormulaText(*m_workbook, name.formula);
      // A sheet number counts from 1 and 0 stands for the whole workbook. With the places 0, none,
      // 1, a name of sheet 3 gets the local id 1 and a name of sheet 2 is dropped.
      if (text.empty() || name.sheet > m_places.size()) continue;
      if (name.sheet && !m_places[name.sheet - 1]) continue;
      if (!names) names = &tree.Insert(root, el::definedNames);
      const Node& node = tree.Insert(*names, el::definedName);
      tree.Set(node, x::DefinedName::name, name.name);
      if (name.sheet) tree.Set(node, x::DefinedName::localSheetId, *m_places[name.sheet - 1]);
      if (name.is_hidden) tree.Set(node, x::DefinedName::hidden, true);
      tree.SetText(node, text);
    }
  }

  const std::shared_ptr<const OldWorkbook> m_workbook;
  RunInfo& m_info;
  std::unique_ptr<opc::Package> m_package = std::make_unique<opc::Package>();
  opc::Part& m_part;
  // Members are initialised in the order of their declaration, so the workbook and the package
  // must stay above the members built from them.
  WorkbookPictures m_pictures{*m_package, JoinDrawingGroup(m_workbook->GetRecords())};
  WorkbookPictures m_header_pictures{*m_package, JoinHeaderDrawings(m_workbook->GetRecords(), HeaderDrawing::pictures)};
  std::vector<PartialFormat> m_formats;
  std::vector<std::optional<uint32_t>> m_places;  // of the old sheets among the written ones; none: it is left out
};

}  // namespace

std::unique_ptr<opc::Package> ConvertOldWorkbook(CompoundFile file, StringRef password, RunInfo& info) {
  return OldExcelConverter(std::move(file), password, info).Convert();
}

}  // namespace qox::Legacy
