/*
 * Looks up shapes in the older drawing parts that a sheet points to, and takes pictures, their
 * places and the text of dialogs from them. Each public function gets its part from FindDrawing
 * and passes FindShape a test for the shape it wants. Headers and footers have a drawing of their
 * own, while objects and dialogs share the other. A missing drawing or shape travels on as null
 * and ends in an empty result.
 */
#include "ooxml/sheet/objects/OldDrawing.h"

#include "io/schema/office/v.h"
#include "io/schema/office/x.h"
#include "io/schema/office/x10.h"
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

// "5, 3, 7, 9, 5, 24, 8, 6": the columns and rows of both corners, each with an offset in pixels. Without it, the place
// is that on the screen of the program that wrote the file.
SheetAnchor ReadOldAnchor(const Node& shape) {
  SheetAnchor anchor;
  const Node* cells = Descend(&shape, XML::x10::el::ClientData, XML::x10::el::Anchor);
  std::vector<uint32_t> numbers;
  // Parts that don't parse are dropped, so a damaged list usually misses the count of eight, and
  // the style decides instead.
  for (const StringRef part : cells ? cells->Text().Split(',') : std::vector<StringRef>())
    if (uint32_t number = 0; part.Trim(" \r\n\t").ParseUInt32(&number)) numbers.push_back(number);
  if (numbers.size() == 8) {
    constexpr XML::Emu kPixel = 9525;
    // A corner takes four numbers, column first, but CellCorner wants the row first. For the
    // example above, read(0) gives row 8 and column 6, with offsets of 3 * 9525 = 28575 across and
    // 9 * 9525 = 85725 down. The limit is applied before adding 1, so the largest number can't
    // wrap round to 0.
    const auto read = [&numbers](size_t i) {
      return CellCorner{{std::min(numbers[i + 2], kMostRows) + 1, std::min(numbers[i], kMostColumns) + 1},
                        numbers[i + 1] * kPixel,
                        numbers[i + 3] * kPixel};
    };
    anchor.from = read(0), anchor.to = read(4);
    return anchor;
  }
  // From here on only place and size are set; from and to keep their defaults.
  const OOXML::VmlStyle style(shape.Get(v::Shape::style).value_or(StringRef()));
  const auto to_emu = [](double points) { return static_cast<XML::Emu>(points * OOXML::kEmuPerPoint); };
  const Point size = GetSize(style);
  anchor.place = {to_emu(style.GetLength("margin-left")), to_emu(style.GetLength("margin-top"))};
  anchor.size = {to_emu(size.x), to_emu(size.y)};
  return anchor;
}

}  // namespace

std::map<uint32_t, OldPicture> ReadOldPictures(const Node& sheet, const opc::Part& part) {
  std::map<uint32_t, OldPicture> pictures;
  opc::Part* drawing = FindDrawing(sheet, part, x::el::legacyDrawing);
  // The test collects the pictures on its way and always answers false, so that FindShape visits
  // every shape. Its result is of no use here.
  FindShape(drawing, [&](const Node& shape) {
    const StringRef id = FindPictureId(&shape);
    // o:spid goes before id. "_x0000_s1025" becomes 1025; shapes whose name leaves no number are
    // skipped, and of two with the same number the later one stays.
    StringRef name = shape.Get(v::Shape::o_spid).value_or(shape.Get(v::Shape::id).value_or(StringRef()));
    name.ConsumePrefix(kShapeName);
    uint32_t number = 0;
    if (id.empty() || !name.ParseUInt32(&number)) return false;
    pictures.insert_or_assign(number, OldPicture{drawing, id, ReadOldAnchor(shape)});
    return false;
  });
  return pictures;
}

// One without a name counts for all.
std::optional<HeaderPicture> FindHeaderPicture(const Worksheet& sheet, char side, bool is_footer) {
  opc::Part* drawing = FindDrawing(*sheet.root, *sheet.entry->part, x::el::legacyDrawingHF);
  const std::string name{side, is_footer ? 'F' : 'H'};
  // The names are such as "LH" for the left of a header and "CF" for the centre of a footer. The
  // first shape that fits wins, so one without a name hides a named one behind it.
  const Node* shape = FindShape(drawing, [&name](const Node& one) {
    const StringRef id = one.Get(v::Shape::id).value_or(StringRef());
    return id.empty() || id.EqualsIgnoreCase(name);
  });
  const StringRef id = FindPictureId(shape);
  // This also covers a shape that wasn't found, so the shape can't be null below.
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
      // Blanks at the start add nothing, so a node with only blanks leaves the text empty and the
      // search goes one level deeper. " Go\r\n on " becomes "Go on ", with the blank at its end
      // kept.
      const bool is_blank = StringRef(" \r\n").Contains(c);
      if (!is_blank)
        text += c;
      else if (!text.empty() && text.back() != ' ')
        text += ' ';
    }
  return text;
}

}  // namespace qox::Sheets
