// The titles of a chart and of its axes, which become boxes with text.
#pragma once

#include "layout/elements/charts/Chart.h"
#include "ooxml/drawing/charts/look/ChartLook.h"

namespace qox::OOXML {

// c:title. `usual` is what it says without a text of its own.
Layout::ChartTitle ReadTitle(const XML::Node& title, const FlowDmlRunProperties& text, StringRef usual,
                             const ChartLook& look, Layout::Chart& into);
// cx:title. `text` is its whole format.
Layout::ChartTitle ReadExtendedTitle(const XML::Node& title, const FlowDmlRunProperties& text, StringRef usual,
                                     const ChartLook& look, Layout::Chart& into);
Layout::ChartTitle AddTitle(StringRef text, const FlowDmlRunProperties& format, const ChartLook& look,
                            Layout::Chart& into);

}  // namespace qox::OOXML
