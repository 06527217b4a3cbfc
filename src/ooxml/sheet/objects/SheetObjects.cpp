// Objects of other programs and controls show the picture that was stored of them. In files up to 2007 it stands in a
// drawing of the older language:
//
//   <oleObjects><oleObject shapeId="1025"/></oleObjects>
//   <v:shape id="_x0000_s1025" style="margin-left:48pt;..."><v:imagedata o:relid="rId1"/></v:shape>
#include "ooxml/sheet/objects/SheetObjects.h"

#include "io/schema/office/a.h"
#include "io/schema/office/v.h"
#include "io/schema/office/x.h"
#include "io/schema/office/xdr.h"
#include "ooxml/shapes/VmlValues.h"
#include "ooxml/values/Attempt.h"
#include "ooxml/values/Lengths.h"

namespace qox::Sheets {

namespace {

namespace x = XML::x;
namespace xdr = XML::xdr;
using OOXML::DrawingObject;
using XML::Node;

constexpr StringRef kOldFile = "[b2x]";  // begins names in files that come from older ones

// The first child with properties decides, whatever its name is; later ones aren't asked.
bool HasOldName(const Node& object) {
  for (const Node* about = object.First(); about; about = about->Next())
    if (const Node* properties = about->Child(xdr::el::cNvPr))
      return properties->Get(XML::a::NonVisualDrawingProps::name).value_or(StringRef()).StartsWith(kOldFile);
  return false;
}

}  // namespace

// The order counts: ReadControls looks for its shapes among the objects that ReadDrawing has
// added. The old drawing is read only if the sheet has objects of other programs or controls,
// since nothing else uses its pictures.
SheetObjects::SheetObjects(const Worksheet& sheet, RunInfo& info) {
  const Node& root = *sheet.root;
  const opc::Part& part = *sheet.entry->part;
  // Each step has an attempt of its own, so that a failure in one doesn't take the others with it.
  const auto attempt = [&](StringRef what, const auto& read) {
    OOXML::Attempt(info, sheet.entry->name + ": " + what.ToStdString() + " are left out", read);
  };
  attempt("The drawings", [&] { ReadDrawing(root, part, info); });
  if (!root.Child(x::el::oleObjects) && !root.Child(x::el::controls)) return;
  const OldPictures pictures = ReadOldPictures(root, part);
  attempt("The objects of other programs", [&] { ReadPrograms(root, part, pictures); });
  attempt("The controls", [&] { ReadControls(root, part, pictures); });
}

void SheetObjects::ReadDrawing(const Node& sheet, const opc::Part& part, RunInfo& info) {
  const Node* drawing = sheet.Child(x::el::drawing);
  // The drawing is named by a relationship of the sheet's part. If the element, the part or its
  // root is missing, the sheet simply has no drawing.
  opc::Part* file = drawing ? part.Related(drawing->Get(x::Drawing::r_id).value_or(StringRef())) : nullptr;
  const Node* objects = file ? file->Content().Root().Child(xdr::el::wsDr) : nullptr;
  if (!objects) return;
  for (XML::Walk walk(*objects); const Node* node = walk.Next();) {
    // One attempt for each anchor: a broken one is left out and the walk goes on. The return
    // inside leaves just this anchor, too.
    OOXML::Attempt(info, "A drawing is left out", [&] {
      const Node* data = node->Child(xdr::el::clientData);
      const SheetAnchor anchor = ReadAnchor(*node);
      // What isn't meant to be printed is left out. Without clientData or the attribute, an object
      // counts as printed.
      if (!anchor.IsOnSheet() || (data && !data->Get(xdr::AnchorClientData::fPrintsWithSheet).value_or(true))) return;
      // One old name is enough to set the flag for the whole sheet, since Place hands it to every
      // anchor.
      for (XML::Walk children(*node); const Node* child = children.Next();) m_has_old_offsets |= HasOldName(*child);
      // One anchor can hold several objects; each gets its own copy of the anchor, and they keep
      // their order.
      if (auto all = OOXML::ReadDrawingObject(*node, *file))
        for (DrawingObject& object : all->members) m_objects.push_back({anchor, std::move(object)});
    });
  }
}

// Makes a drawing whose fill is the stored picture, so that it joins the list like one from the
// drawing part. Ids of relationships hold only within one part, so the id is kept together with
// its part, which must outlive this object.
void SheetObjects::AddPicture(SheetAnchor anchor, const opc::Part& part, StringRef id) {
  if (id.empty() || !anchor.IsOnSheet()) return;
  DrawingObject picture;
  picture.kind = DrawingObject::Kind::picture;
  picture.part = &part;
  picture.look.fill = OOXML::FlowBlipFillProperties{.part = &part, .embed = id};
  m_objects.push_back({anchor, std::move(picture)});
}

// What shows an object or a control in files up to 2007
void SheetObjects::AddOldPicture(const OldPictures& pictures, uint32_t shape) {
  const auto picture = pictures.find(shape);
  if (picture != pictures.end()) AddPicture(picture->second.anchor, *picture->second.part, picture->second.id);
}

// An object with properties brings its own anchor and picture, which the sheet's part resolves.
// Only one without properties falls back to the old drawing, by its shape's number; properties
// without an anchor add nothing.
void SheetObjects::ReadPrograms(const Node& sheet, const opc::Part& part, const OldPictures& pictures) {
  const Node* objects = sheet.Child(x::el::oleObjects);
  if (!objects) return;
  for (XML::Walk walk(*objects); const Node* object = walk.Next();) {
    const Node* properties = object->Child(x::el::objectPr);
    const Node* anchor = Descend(properties, x::el::anchor);
    if (anchor) AddPicture(ReadAnchor(*anchor), part, properties->Get(x::ObjectPr::r_id).value_or(StringRef()));
    if (!properties) AddOldPicture(pictures, object->Get(x::OleObject::shapeId).value_or(0));
  }
}

// The drawing of a form's control has its text; other controls have a picture.
void SheetObjects::ReadControls(const Node& sheet, const opc::Part& part, const OldPictures& pictures) {
  const Node* controls = sheet.Child(x::el::controls);
  if (!controls) return;
  std::map<uint32_t, size_t> drawn;  // by their numbers; of equal ones the first counts
  // Places in the list rather than pointers, because AddPicture below appends to m_objects and may
  // move its members. Pictures added later aren't in this map, so they can't be taken for the
  // drawing of a control.
  for (size_t i = 0; i < m_objects.size(); ++i) drawn.try_emplace(m_objects[i].drawing.about.id, i);
  for (XML::Walk walk(*controls); const Node* node = walk.Next();) {
    const uint32_t shape = node->Get(x::Control::shapeId).value_or(0);
    const Node* properties = node->Child(x::el::controlPr);
    const Node* anchor = Descend(properties, x::el::anchor);
    if (anchor) AddPicture(ReadAnchor(*anchor), part, properties->Get(x::ControlPr::r_id).value_or(StringRef()));
    if (!properties) AddOldPicture(pictures, shape);
    const std::optional<FormControl> control = ReadControl(*node, part);
    const auto found = drawn.find(shape);
    if (!control || found == drawn.end()) continue;
    // Taken after this round's last AddPicture, which could leave an earlier reference dangling.
    SheetObject& object = m_objects[found->second];
    // A drawing may be marked as hidden although its control is to be seen. For other kinds the
    // mark stays.
    if (control->kind != FormControl::Kind::other) object.drawing.about.is_hidden = false;
    object.control = control;
  }
}

// Rows and columns are compared apart, so the result may be a cell that no object names: ends at
// row 10, column 2 and row 3, column 7 give row 10, column 7.
CellPlace SheetObjects::GetEnd() const {
  CellPlace end;
  for (const SheetObject& object : m_objects) {
    const CellPlace own = object.anchor.GetEnd();
    end = {std::max(end.row, own.row), std::max(end.column, own.column)};
  }
  return end;
}

// Areas are found here and not while reading, because they need the grid, and because any drawing
// read later could still set m_has_old_offsets. Until then they are empty.
void SheetObjects::Place(Grid& grid, bool grows_exactly) {
  for (SheetObject& object : m_objects) {
    object.area = object.anchor.Find(grid, m_has_old_offsets);
    grid.Reach(object.area.x + object.area.width, object.area.y + object.area.height, grows_exactly);
  }
}

}  // namespace qox::Sheets
