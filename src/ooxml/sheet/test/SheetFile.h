// Workbooks for tests, made of the XML that counts, and what their pages show.
#pragma once

#include <gtest/gtest.h>

#include "io/opc/test/SavedPackage.h"
#include "layout/paginate/pages/test/PageReader.h"
#include "ooxml/sheet/SheetInput.h"

namespace qox::Sheets {

// Each Add method writes its part into the package at once, while the workbook part that lists the
// sheets is written by Save. So properties, names and options may still change up to the call that
// opens or reads the file.
class SheetFile {
public:
  // The rest of the worksheet comes before its rows and behind them.
  SheetFile& AddSheet(const std::string& rows, const std::string& before = {}, const std::string& behind = {}) {
    // One number serves the part, the sheet's name and its sheetId: the first sheet is S1 in
    // sheet1.xml, and formulas and defined names in the tests count on that.
    const std::string number = std::to_string(++m_count);
    const std::string id = AddPart(
        "worksheet", "sheet" + number + ".xml",
        "<worksheet" + kSpaces + ">" + before + "<sheetData>" + rows + "</sheetData>" + behind + "</worksheet>");
    // The id leads back to the part just made, so that AddTable and AddToSheet can hang theirs on
    // it.
    m_sheet = m_main.Related(id);
    m_sheets += "<sheet name='S" + number + "' sheetId='" + number + "' r:id='" + id + "'/>";
    return *this;
  }
  SheetFile& AddStyles(const std::string& styles) {
    AddPart("styles", "styles.xml", "<styleSheet" + kSpaces + ">" + styles + "</styleSheet>");
    return *this;
  }
  SheetFile& AddTheme(const std::string& colors) {
    AddPart("theme", "theme.xml",
            "<a:theme xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main'><a:themeElements><a:clrScheme>" +
                colors + "</a:clrScheme></a:themeElements></a:theme>");
    return *this;
  }
  SheetFile& AddTexts(const std::string& texts) {
    AddPart("sharedStrings", "texts.xml", "<sst" + kSpaces + ">" + texts + "</sst>");
    return *this;
  }

  // A table of the last sheet, or a pivot table: the whole element
  SheetFile& AddTable(const std::string& kind, const std::string& xml) {
    // A second table of one kind asks for the same name, so a conflict must not fail here as it
    // does for the other parts.
    opc::Part& part = m_package.AddRelatedPart(m_sheet->GetRelationships(), "x/" + kind, kind + ".xml", "",
                                               opc::PartConflict::number_new);
    // The namespaces go right behind the element's name: "<table name=" is cut after its 6th
    // character. The XML must therefore start with "<" and the kind, without a prefix or a
    // declaration.
    return Set(part, xml.substr(0, kind.size() + 1) + kSpaces + xml.substr(kind.size() + 1)), *this;
  }

  // A part that the last sheet names by its id
  opc::Part& AddToSheet(const std::string& kind, const std::string& id, const std::string& xml) {
    // The path comes from the id, so an id can serve once in a package, even across sheets.
    opc::Part& part = m_package.AddPart("/xl/" + id + ".xml", "application/x+xml", opc::PartConflict::fail);
    // The id is given rather than made up, because the sheet's XML names it, as in r:id='d'.
    m_sheet->GetRelationships().Add("/xl/" + id + ".xml", "x/" + kind, false, id);
    Set(part, xml);
    return part;
  }

  std::unique_ptr<Filters::Filter> Save() {
    Set(m_main, "<workbook" + kSpaces + ">" + properties + "<sheets>" + m_sheets + "</sheets>" + names + "</workbook>");
    return opc::SaveToMemory(m_package);
  }
  OOXML::OfficeFile Open() { return OOXML::OpenOfficeFile(Save(), options, info); }
  void Draw(Layout::iContentHandler& output) {
    SheetInput input(Open(), options, info, "book.xlsx");
    // At least one page is read, since the progress is asked for after the first Read. Each
    // document has to fill exactly one page.
    for (double progress = 0; progress < 1; progress = input.GetProgress()) {
      const auto document = input.Read();
      Layout::Pagination page(*document, output, info, {});
      EXPECT_TRUE(page.PaginateNextPage());
      EXPECT_TRUE(page.IsDone()) << "a page has no room for its cells";
    }
  }
  // The lines of each page
  std::vector<std::string> Read() {
    Draw(reader);
    return reader.pages;
  }

  std::string properties, names;
  OOXML::OfficeOptions options;
  RunInfo info;
  Layout::PageReader reader;

private:
  static inline const std::string kSpaces =
      " xmlns='http://schemas.openxmlformats.org/spreadsheetml/2006/main'"
      " xmlns:r='http://schemas.openxmlformats.org/officeDocument/2006/relationships'";

  static void Set(opc::Part& part, const std::string& xml) { part.SetData(ByteSpan({xml.begin(), xml.end()})); }
  std::string AddPart(const std::string& kind, const std::string& name, const std::string& xml) {
    std::string id;
    // The id comes back through the last argument. Relationship types are just "x/" and the kind,
    // not the long addresses of real files.
    Set(m_package.AddRelatedPart(m_main.GetRelationships(), "x/" + kind, name, "", opc::PartConflict::fail, &id), xml);
    return id;
  }

  opc::Package m_package;
  // Its initializer adds the part to m_package, which must therefore be declared before it.
  opc::Part& m_main = m_package.AddRelatedPart(
      m_package.GetRelationships(), "x/officeDocument", "xl/workbook.xml",
      "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet.main+xml", opc::PartConflict::fail);
  // Null until AddSheet, so AddTable and AddToSheet need a sheet first.
  opc::Part* m_sheet = nullptr;  // the last one
  std::string m_sheets;
  int m_count = 0;
};

}  // namespace qox::Sheets
