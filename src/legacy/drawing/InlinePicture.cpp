/*
 * Writes a picture into a run as VML: a w:pict gets the type of the picture frame first, then a
 * v:shape that names this type, has the size as its style and holds the link to the image.
 */
#include "legacy/drawing/InlinePicture.h"

#include "base/text/NumberFormat.h"
#include "io/schema/office/v.h"
#include "io/schema/office/w.h"
#include "legacy/parts/OfficeParts.h"
#include "legacy/shapes/ShapeTypes.h"

namespace qox::Legacy {

namespace v = XML::v;

std::string GetVmlSize(double width, double height) {
  return "width:" + FormatDouble(width, 2) + "pt;height:" + FormatDouble(height, 2) + "pt";
}

const XML::Node& PutInlinePicture(XML::Tree& tree, const XML::Node& run, opc::Part& part,
                                  const InlinePicture& picture) {
  constexpr XML::Attribute<StringRef> kCrops[] = {v::ImageData::croptop, v::ImageData::cropbottom,
                                                  v::ImageData::cropleft, v::ImageData::cropright};
  const XML::Node& parent = tree.Insert(run, XML::w::el::pict);
  AddShapeType(tree, parent, e_shape_picture_frame);
  const XML::Node& shape = tree.Insert(parent, v::el::shape);
  tree.Set(shape, v::Shape::type, "#" + GetShapeTypeId(e_shape_picture_frame));
  tree.Set(shape, v::Shape::style, GetVmlSize(picture.width, picture.height));
  const XML::Node& image = tree.Insert(shape, v::el::imagedata);
  tree.Set(image, v::ImageData::r_id, LinkPart(part, picture.file, PartKind::picture));
  // kCrops has the order of picture.crops, so one index serves both. The "f" marks parts of 65536:
  // 16384 becomes "16384f", a quarter cut off. A side with 0 gets no attribute.
  for (size_t i = 0; i < std::size(kCrops); ++i)
    if (picture.crops[i] != 0) tree.Set(image, kCrops[i], std::to_string(picture.crops[i]) + "f");
  return shape;
}

}  // namespace qox::Legacy
