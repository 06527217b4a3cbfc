// A document that draws the charts in its drawings. One that fails is left out, with a warning.
#pragma once

#include "base/sys/RunInfo.h"
#include "ooxml/drawing/objects/iDrawingHost.h"

namespace qox::OOXML {

class ChartHost : public iDrawingHost {
public:
  explicit ChartHost(RunInfo& info) : m_info(info) {}

  void DrawChart(const DrawingObject& chart, Layout::Canvas& into) const final;
  void DrawChartPart(opc::Part* chart, Layout::Canvas& into) const;  // null and charts that show themselves are errors

protected:
  RunInfo& m_info;

private:
  mutable std::vector<const opc::Part*> m_open;  // that are being drawn, one in the other
};

}  // namespace qox::OOXML
