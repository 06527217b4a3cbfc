// The numbers and names of a series, which a chart has copied from the cells that it shows.
#pragma once

#include "layout/elements/charts/ChartModel.h"
#include "ooxml/drawing/objects/iDrawingHost.h"

namespace qox::OOXML {

// `source` is an element such as c:val, c:cat or cx:numDim, or null. Where nothing was copied, the host has the cells.
Layout::ChartNumbers ReadNumbers(const XML::Node* source, const iDrawingHost& host);
Layout::ChartNames ReadTexts(const XML::Node* data);  // of a copy, or null
std::string ReadNumberFormat(const XML::Node* source);
Layout::ChartNames ReadPointFormats(const XML::Node* source);  // of cells with another format than the rest
uint32_t CountPoints(const XML::Node* source);                 // with the empty ones at the end

// Of all levels, the one next to the axis first. Numbers are written in the format of their cells.
std::vector<Layout::ChartNames> ReadNames(const XML::Node* source, const iDrawingHost& host, bool counts_from_1904);
// The same for an axis, whose names may stand in several columns
std::vector<Layout::ChartNames> ReadCategories(const XML::Node* source, const iDrawingHost& host,
                                               bool counts_from_1904);
bool HasNumbers(const XML::Node* source);

// The cells of a name or a title in one line
std::string ReadNameOf(const XML::Node* text, const iDrawingHost& host);  // c:tx or cx:txData

}  // namespace qox::OOXML
