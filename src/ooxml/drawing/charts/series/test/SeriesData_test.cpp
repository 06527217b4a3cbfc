/*
 * Checks how ReadCategories sorts the cells of a reference into levels of names when the chart
 * holds no copy of them, with a host that gives the same seven cells for every reference.
 */
#include "ooxml/drawing/charts/series/SeriesData.h"

#include <gtest/gtest.h>

#include "io/opc/OfficePackage.h"
#include "ooxml/drawing/paint/FlowTheme.h"

namespace qox::OOXML {
namespace {

class Host final : public iDrawingHost {
public:
  ColorContext GetColors() const override { return {m_theme}; }
  Layout::FlowDocument& GetDocument() const override { return m_document; }
  void BuildWordText(const DrawingObject&, const WordTextLook&, Layout::Box&) const override {}
  void DrawChart(const DrawingObject&, Layout::Canvas&) const override {}
  void AddFormula(const XML::Node&, const Layout::ResolvedFormat&, Layout::Paragraph&) const override {}
  // The last one is more than most references name, as in damaged copies.
  std::vector<Calc::Scalar> GetValues(StringRef) const override { return {"a", "b", {}, "c", "d", "e", "f"}; }

private:
  FlowTheme m_theme;
  // Mutable because GetDocument is const but hands out a document that can be changed.
  mutable Layout::FlowDocument m_document;
};

// Scripts write charts without copies of their cells.
TEST(SeriesData, CellsInSeveralColumnsAreLevels) {
  // The levels are printed last one first, each name after its point. A2:B4 has more rows than
  // columns, so column B gives 0b1c2e and column A gives 0a2d, its empty cell left out. A2:C3 has
  // more columns, so its rows are the levels. The single row A2:F2 stays one level and takes the
  // seventh value too.
  constexpr std::pair<const char*, const char*> kCases[] = {
      {"S!$A$2:$B$4", "0b1c2e/0a2d/"}, {"S!$A$2:$C$3", "0c1d2e/0a1b/"}, {"S!$A$2:$F$2", "0a1b3c4d5e6f/"}};
  for (const auto& [reference, expected] : kCases) {
    opc::Package package;
    opc::Part& part = package.AddPart("/c.xml", "", opc::PartConflict::replace_existing);
    // There is only c:f and no cache beside it, so the names have to come from the host.
    const std::string text =
        std::string("<c:cat xmlns:c='http://schemas.openxmlformats.org/drawingml/2006/chart'><c:numRef><c:f>") +
        reference + "</c:f></c:numRef></c:cat>";
    part.SetData(ByteSpan({text.begin(), text.end()}));
    std::string found;
    for (const Layout::ChartNames& level : ReadCategories(part.Content().Root().First(), Host(), false)) {
      for (const Layout::ChartName& name : level) found += std::to_string(name.point) + name.text;
      found += '/';
    }
    EXPECT_EQ(found, expected) << reference;
  }
}

}  // namespace
}  // namespace qox::OOXML
