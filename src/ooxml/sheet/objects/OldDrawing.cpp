#include "ooxml/sheet/objects/OldDrawing.h"

#include "io/schema/office/v.h"
#include "io/schema/office/x.h"
#include "ooxml/drawing/objects/OldObjectPicture.h"
#include "ooxml/drawing/pictures/PictureFill.h"
#include "ooxml/shapes/VmlValues.h"
#include "ooxml/values/Lengths.h"

namespace qox::Sheets {

namespace {

namespace v = XML::v;
namespace x = XML::x;
using XML::Node;

constexpr StringRef kShapeName = "_x0000_s";

opc::Part* FindDrawing(const Node& sheet, const opc::Part& part, XML::Name name) {
  const Node* drawing = sheet.Child(name);
  return drawing ? part.Related(drawing->Get(x::LegacyDrawing::r_id).value_or(StringRef())) : nullptr;
}

// Shapes stand side by side, in the one element of the file.
template <class Take>
const Node* FindShape(opc::Part* drawing, const Take& is_wanted) {
  const Node* top = drawing ? OOXML::ReadOldDrawing(*drawing).First() : nullptr;
  for (const Node* shape = top ? top->First() : nullptr; shape; shape = shape->Next())
    if (shape->GetName() == v::el::shape && is_wanted(*shape)) return shape;
  return nullptr;
}

StringRef FindPictureId(const Node* shape) {
  const Node* picture = Descend(shape, v::el::imagedata);
  return picture ? picture->Get(v::ImageData::o_relid).value_or(StringRef()) : StringRef();
}

Point GetSize(const OOXML::VmlStyle& style) { return {style.GetLength("width"), style.GetLength("height")}; }

}  // namespace

std::optional<OldPicture> FindOldPicture(const Node& sheet, const opc::Part& part, uint32_t shape) {
  opc::Part* drawing = shape ? FindDrawing(sheet, part, x::el::legacyDrawing) : nullptr;
  const Node* found = FindShape(drawing, [shape](const Node& one) {
    for (const auto& given : {one.Get(v::Shape::o_spid), one.Get(v::Shape::id)}) {
      StringRef name = given.value_or(StringRef());
      name.ConsumePrefix(kShapeName);
      if (uint32_t number = 0; name.ParseUInt32(&number) && number == shape) return !FindPictureId(&one).empty();
    }
    return false;
  });
  if (!found) return {};
  const OOXML::VmlStyle style(found->Get(v::Shape::style).value_or(StringRef()));
  const auto to_emu = [](double points) { return static_cast<XML::Emu>(points * OOXML::kEmuPerPoint); };
  const Point size = GetSize(style);
  SheetAnchor anchor;
  anchor.place = {to_emu(style.GetLength("margin-left")), to_emu(style.GetLength("margin-top"))};
  anchor.size = {to_emu(size.x), to_emu(size.y)};
  return OldPicture{drawing, FindPictureId(found), anchor};
}

// One without a name counts for all.
std::optional<HeaderPicture> FindHeaderPicture(const Worksheet& sheet, char side, bool is_footer) {
  opc::Part* drawing = FindDrawing(*sheet.root, *sheet.entry->part, x::el::legacyDrawingHF);
  const std::string name{side, is_footer ? 'F' : 'H'};
  const Node* shape = FindShape(drawing, [&name](const Node& one) {
    const StringRef id = one.Get(v::Shape::id).value_or(StringRef());
    return id.empty() || id.EqualsIgnoreCase(name);
  });
  const StringRef id = FindPictureId(shape);
  if (id.empty()) return {};
  const Point size = GetSize(OOXML::VmlStyle(shape->Get(v::Shape::style).value_or(StringRef())));
  return HeaderPicture{OOXML::FindPicture({.part = drawing, .embed = id}),
                       {Layout::ToUnits({size.x}), Layout::ToUnits({size.y})}};
}

// The first text that a shape holds, however deep, with one blank for each gap
std::string FindDialogText(const Worksheet& sheet) {
  opc::Part* drawing = FindDrawing(*sheet.root, *sheet.entry->part, x::el::legacyDrawing);
  const Node* shape = FindShape(drawing, [](const Node& one) { return one.Child(v::el::textbox); });
  std::string text;
  for (const Node* node = Descend(shape, v::el::textbox); node && text.empty(); node = node->First())
    for (const char c : node->Text()) {
      const bool is_blank = StringRef(" \r\n").Contains(c);
      if (!is_blank)
        text += c;
      else if (!text.empty() && text.back() != ' ')
        text += ' ';
    }
  return text;
}

}  // namespace qox::Sheets
