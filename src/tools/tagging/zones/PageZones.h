// Reads what a recognizer found on the pages of a document:
//
//   {"pages": [{"properties": {"pageNumber": 1, "width": 612, "height": 792, "rotation": 0},
//               "elements": [{"type": "paragraph", "rect": [x1, y1, x2, y2], "contents": "text, or an array of zones"},
//                            {"type": "heading", "level": 1, "contents": ...},
//                            {"type": "list", "level": 0, "listId": 0, "items":
//                               [{"type": "listItem", "label": {"text": ...}, "body": {"contents": [...]}}]},
//                            {"type": "table", "columnWidths": [...], "trs": [{"tds": [{"type": "th", "rowStart": 0,
//                               "rowSpan": 1, "colStart": 0, "colSpan": 1, "scope": "Row", "contents": [...]}]}]},
//                            {"type": "toc", "items": [{"type": "tocItem", "contents": [...]}]}]}]}
//
// Every zone has a "rect", whose y grows downwards. Groups, text boxes, headers and footers have "contents", too; a
// "span" has "text"; images, graphics, text lines and page numbers have nothing else. A zone may name an annotation by
// the number of its object ("annotID"): it then stands for that, and a span for what the annotation covers.
#pragma once

#include "pdf/doc/Page.h"
#include "tools/tagging/zones/StructureZone.h"

namespace qox::PDF::structure_zones {

struct PageZones {
  int32_t page_number = 0;
  int32_t rotation = 0;  // in degrees
  double width = 0, height = 0;
  std::unique_ptr<StructureZone> root = std::make_unique<StructureZone>(ZoneType::page);
};

std::vector<PageZones> ReadZones(StringRef json);

// Turns places of the description into places on the page.
void MoveToPage(PageZones& zones, const Page& page);

}  // namespace qox::PDF::structure_zones
