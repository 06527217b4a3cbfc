// Rich text of annotations, as a flow document and back: XHTML of paragraphs ("p") and spans with styles in CSS.
//
//   <body><p style="text-align:center">one <span style="font-weight:bold">two</span></p></body>
#pragma once

#include "io/streams/FilterRW.h"
#include "layout/document/FlowDocument.h"

namespace qox::Layout {

struct RCConversionOptions {
  std::string default_style = {};  // declarations in CSS; font, size and colour go before those in it
  std::string font = {};           // may have a style behind its name, as "Helvetica-Bold"
  double size = 12;                // points
  uint32_t color = 0xFF000000;
  double spacing = 0, leading = 0;  // between letters, and from line to line, in points; 0: as usual
  double stretch = 100;             // how wide letters are, in percent
  int quadding = -1;                // 0 left, 1 centred, 2 right, unless the style says something else
  std::string contents = {};        // the same as plain text, which may have line ends that the rich text lacks
  double width = 0, height = 0;     // of the room, in points
  double slack = 0;                 // by which lines may be longer, and the last one lower
};

// The page has no margins: it is the room with the slack on its right and below. A text that doesn't begin with "<" is
// a plain one. Of damaged XML counts what stands before the damage.
std::shared_ptr<FlowDocument> ReadRichContent(StringRef text, const RCConversionOptions& options);

void WriteRichContent(const ContentNode& node, Filters::FilterWriter& out);

}  // namespace qox::Layout
