// What shapes of a part are painted with: the colours of the workbook, and pictures that the part leads to.
#pragma once

#include "legacy/drawing/DrawingLook.h"
#include "legacy/excel/file/WorkbookPictures.h"

namespace qox::Legacy {

class PictureLinks {
public:
  void Add(opc::Part& part, WorkbookPictures& pictures, uint32_t number);  // 0: none
  // Both must outlive it.
  LookSource MakeSource(const OldWorkbook& workbook) const;

private:
  struct Link {
    std::string id;  // empty: there is no such picture
    uint8_t mark = 0;
  };
  std::map<uint32_t, Link> m_links;  // by the numbers of the pictures
};

}  // namespace qox::Legacy
