// A chart in a document. It stands in a figure and fills it.
#pragma once

#include "layout/elements/charts/ChartModel.h"
#include "layout/model/LayoutElement.h"

namespace qox::Layout {

// Its children are boxes with the text of its titles, see ChartTitle.
class Chart final : public ContentNode {
public:
  static constexpr Kind kKind = Kind::chart;
  Chart() : ContentNode(kKind) {}

  ChartModel model;
};

}  // namespace qox::Layout
