// What shapes of a part are painted with: the colours of the workbook, and pictures that the part leads to.
#pragma once

#include "legacy/drawing/DrawingLook.h"
#include "legacy/drawing/ShapeOptions.h"
#include "legacy/excel/file/WorkbookPictures.h"

namespace qox::Legacy {

class PictureLinks {
public:
  // The picture that an option names or holds
  void Add(opc::Part& part, WorkbookPictures& pictures, const ShapeOptions& options, uint16_t id);
  // With numbers for the pictures that they hold
  ShapeOptions Number(ShapeOptions options) const;
  // Both must outlive it.
  LookSource MakeSource(const OldWorkbook& workbook) const;

private:
  struct Link {
    std::string id;  // empty: there is no such picture
    uint8_t mark = 0;
  };
  std::map<uint32_t, Link> m_links;                    // by the numbers of the pictures
  std::map<const unsigned char*, uint32_t> m_numbers;  // of those in options, by their place in memory
};

}  // namespace qox::Legacy
