/*
 * Follows an object's shape id from its part to the related drawing, then to the shape with that
 * id and the image data in it. A step that finds nothing ends in an empty result.
 */
#include "ooxml/drawing/objects/OldObjectPicture.h"

#include "base/core/Exception.h"
#include "io/schema/office/p.h"
#include "io/schema/office/v.h"

namespace qox::OOXML {

namespace {

using XML::Node;

// Depth first, in document order, so the first of several shapes with the same id wins.
const Node* FindShape(const Node& parent, StringRef id) {
  for (const Node* child = parent.First(); child; child = child->Next()) {
    if (child->GetName() == XML::v::el::shape && child->Get(XML::v::Shape::id) == id) return child;
    if (const Node* found = FindShape(*child, id)) return found;
  }
  return nullptr;
}

}  // namespace

const Node& ReadOldDrawing(opc::Part& drawing) {
  static const XML::Tree nothing;
  try {
    return drawing.Content().Root();
  } catch (const Common::BadAllocException&) {
    // Lack of memory is no damage to the file, so it must not pass for an empty drawing.
    throw;
  } catch (const Common::Exception&) {  // many aren't well-formed
    return nothing.Root();
  }
}

std::optional<FlowBlipFillProperties> FindOldObjectPicture(const Node& object, const opc::Part& part) {
  const StringRef id = object.Get(XML::p::OleObject::spid).value_or(StringRef());
  opc::Part* drawing = id.empty() ? nullptr : part.Related("/vmlDrawing");
  const Node* shape = drawing ? FindShape(ReadOldDrawing(*drawing), id) : nullptr;
  const Node* data = Descend(shape, XML::v::el::imagedata);
  if (!data) return {};
  const auto picture = data->Get(XML::v::ImageData::o_relid);
  // The relationship id counts in the drawing, not in the part of the object, so the drawing goes
  // along.
  return FlowBlipFillProperties{.part = drawing, .embed = picture.value_or(StringRef())};
}

}  // namespace qox::OOXML
