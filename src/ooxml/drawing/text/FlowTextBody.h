// Text of DrawingML: a:txBody and its kin.
#pragma once

#include "io/opc/OfficePackage.h"
#include "ooxml/drawing/objects/iDrawingHost.h"
#include "ooxml/drawing/text/FlowDmlRunProperties.h"

namespace qox::OOXML {

// What holds for text that states nothing of its own
struct UsualText {
  std::optional<uint32_t> color = {};
  int32_t size = 1800;               // 1/100 point
  bool is_heading = false;           // in the theme's font for headings
  FlowDmlRunProperties format = {};  // what else is known, stronger than the above
  std::optional<XML::Token> alignment = {};
};

// Puts the paragraphs of a text body into the box.
void BuildTextBody(const XML::Node& body, const opc::Part& part, const UsualText& usual, const iDrawingHost& host,
                   Layout::Box& into);

}  // namespace qox::OOXML
