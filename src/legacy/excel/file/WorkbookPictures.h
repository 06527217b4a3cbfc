// The pictures of an old workbook, each stored once for all its sheets.
#pragma once

#include "io/opc/OfficePackage.h"
#include "legacy/drawing/OfficeRecord.h"
#include "legacy/excel/file/OldWorkbook.h"

namespace qox::Legacy {

class WorkbookPictures {
public:
  // `drawings`: the records of all drawings, joined
  WorkbookPictures(opc::Package& package, std::vector<unsigned char> drawings);

  // By their numbers from 1 on. Null: there is none.
  opc::Part* Find(uint32_t number);
  uint8_t GetMark(uint32_t number);
  // One that a shape has in an option of its own: its record. Returns its number, which is above those of the others.
  uint32_t AddOwn(Bytes record);

private:
  struct Picture {
    opc::Part* part = nullptr;
    uint8_t mark = 0;
  };
  const Picture& Read(uint32_t number);
  Picture Make(const OfficeRecord& entry, const std::shared_ptr<const std::vector<unsigned char>>& owner);

  opc::Package& m_package;
  const std::shared_ptr<const std::vector<unsigned char>> m_drawings;
  const RecordTree m_tree;
  std::vector<const OfficeRecord*> m_entries;
  std::map<uint32_t, Picture> m_known;
  uint32_t m_last_own = 1u << 31;
};

std::vector<unsigned char> JoinDrawingGroup(const BiffIndex& records);  // and what goes on with it

}  // namespace qox::Legacy
