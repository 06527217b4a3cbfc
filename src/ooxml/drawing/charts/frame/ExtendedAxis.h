// An axis of an extended chart: cx:axis.
#pragma once

#include "layout/elements/charts/Chart.h"
#include "ooxml/drawing/charts/look/ExtendedLook.h"

namespace qox::OOXML {

// None for an axis that says neither of categories nor of values how they are scaled.
std::optional<Layout::ChartAxis> ReadExtendedAxis(const XML::Node& node, const ExtendedLook& look, Layout::Chart& into);

}  // namespace qox::OOXML
