// The layers of a drawing and of those that it refers to, as a tree for readers:
//
//   house            the drawing itself
//     Walls
//     garden         another one that is drawn into it
//       Trees        called "garden|Trees" there
#pragma once

#include <vector>

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

struct CadDrawing {
  UString name{};
  int id = 0, parent = -1;  // the first one is 0
  std::vector<UString> layers{};
};

// Made before pages come into a document; what it has by then stays as it is.
class CadLayers {
public:
  explicit CadLayers(const PDFDoc& doc);
  void Arrange(const std::vector<CadDrawing>& drawings);  // the layers that came since

private:
  PDFDoc m_doc;
  size_t m_group_count, m_order_size;
};

}  // namespace qox::PDF
