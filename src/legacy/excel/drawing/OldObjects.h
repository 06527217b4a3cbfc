// What lies over the cells of an old Excel sheet. Its drawing is one tree of records [MS-ODRAW], which lies in pieces
// between the records of objects and of their texts; these belong to the shapes in their order.
//
//   object   parts, each 16 bits kind and size: 21 16 bits what it is, its number, flags: 4 it is printed; 18 a check
//            box: 16 bits 1: it is checked
//   text     16 bits flags: 1 to 3 and 4 to 6 where it stands, 16 bits rotation; at 10 16 bits length, size of its
//            formats; both follow in records `more`: the characters with flags for each record, 8 bytes a format
//
// A chart is a part of the stream behind its object.
#pragma once

#include <unordered_map>

#include "legacy/drawing/OfficeRecord.h"
#include "legacy/excel/file/BiffText.h"

namespace qox::Legacy {

struct OldObject {
  enum Kind : uint16_t { e_line = 1, e_chart = 5, e_picture = 8, e_check_box = 11, e_note = 25 };

  uint16_t kind = 0;
  uint32_t number = 0;
  bool is_printed = true;
  std::optional<bool> is_checked = {};
  Bytes chart = {};
  Bytes older = {};  // the record, when it describes the whole object, as in files up to Excel 95
};

struct OldObjectText {
  FormattedText text;
  uint8_t across = 0, down = 0;  // 1 begin, 2 middle, 3 end, 4 justified, 7 distributed
  uint16_t rotation = 0;         // 1 letters below each other, 2 to the left, 3 to the right
};

class OldObjects {
public:
  explicit OldObjects(Bytes records);  // from the first one of a drawing on

  const OfficeRecord& GetRoot() const noexcept { return *m_root; }
  // Of a shape's container; null: it has none.
  const OldObject* FindObject(const OfficeRecord& shape) const;
  const OldObjectText* FindText(const OfficeRecord& shape) const;
  const std::vector<OldObject>& GetAll() const noexcept { return m_objects; }

private:
  void Read(Bytes records);
  void Assign();

  std::vector<unsigned char> m_drawing;
  std::vector<OldObject> m_objects;
  std::vector<OldObjectText> m_texts;
  std::unique_ptr<RecordTree> m_tree;
  const OfficeRecord* m_root = nullptr;
  std::unordered_map<const OfficeRecord*, size_t> m_numbers;  // of client data and text boxes
};

}  // namespace qox::Legacy
