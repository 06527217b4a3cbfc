// All that lies over the cells of a sheet: pictures, shapes and charts, what shows objects of other programs, and
// controls.
#pragma once

#include "ooxml/drawing/objects/DrawingObject.h"
#include "ooxml/sheet/objects/FormControl.h"
#include "ooxml/sheet/objects/OldDrawing.h"
#include "ooxml/sheet/objects/SheetAnchor.h"

namespace qox::Sheets {

struct SheetObject {
  SheetAnchor anchor;
  OOXML::DrawingObject drawing;
  std::optional<FormControl> control = {};
  SheetArea area = {};  // as soon as the sheet has a grid
};

class SheetObjects {
public:
  // Objects that can't be read are left out, with a warning. The rest lies in parts of the sheet's package.
  SheetObjects(const Worksheet& sheet, RunInfo& info);

  CellPlace GetEnd() const;  // the last row and column that they name
  void Place(Grid& grid, bool grows_exactly);
  const std::vector<SheetObject>& Get() const { return m_objects; }  // the lowest one first

private:
  void ReadDrawing(const XML::Node& sheet, const opc::Part& part, RunInfo& info);
  using OldPictures = std::map<uint32_t, OldPicture>;
  void ReadControls(const XML::Node& sheet, const opc::Part& part, const OldPictures& pictures);
  void ReadPrograms(const XML::Node& sheet, const opc::Part& part, const OldPictures& pictures);
  void AddOldPicture(const OldPictures& pictures, uint32_t shape);
  void AddPicture(SheetAnchor anchor, const opc::Part& part, StringRef id);

  std::vector<SheetObject> m_objects;
  bool m_has_old_offsets = false;
};

}  // namespace qox::Sheets
