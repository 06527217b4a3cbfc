// Text of DrawingML: a:txBody and its kin.
#pragma once

#include "ooxml/drawing/objects/iDrawingHost.h"
#include "ooxml/opc/OfficePackage.h"

namespace qox::OOXML {

// Puts the paragraphs of a text body into the box. The colour is for text that has none of its own.
void BuildTextBody(const XML::Node& body, const opc::Part& part, std::optional<uint32_t> color,
                   const iDrawingHost& host, Layout::Box& into);

}  // namespace qox::OOXML
