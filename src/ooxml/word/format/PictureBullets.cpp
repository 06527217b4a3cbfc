/*
 * Collects the pictures that a numbering part defines as bullets, by their ids. For each
 * definition it looks for a drawing first and for the older VML picture otherwise, then follows
 * the relationship to the image file. A bullet without a file or a positive size gets no entry.
 */
#include "ooxml/word/format/PictureBullets.h"

#include "io/schema/office/a.h"
#include "io/schema/office/v.h"
#include "io/schema/office/w.h"
#include "io/schema/office/wp.h"
#include "ooxml/drawing/pictures/PictureFill.h"
#include "ooxml/shapes/VmlValues.h"
#include "ooxml/values/Lengths.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace v = XML::v;
namespace w = XML::w;
namespace wp = XML::wp;
using XML::Node;

// An empty id means that no picture was found.
struct Found {
  StringRef id;  // of the picture's relationship
  Layout::Vec size;
};

// The first picture of the older language
Found FindVmlPicture(const Node& bullet) {
  const Node* drawing = bullet.Child(w::el::pict);
  if (!drawing) return {};
  for (XML::Walk walk(*drawing); const Node* shape = walk.Next();) {
    const Node* data = shape->Child(v::el::imagedata);
    // Shapes without image data are passed over, as others may stand before the picture.
    if (!data) continue;
    const VmlStyle style(shape->Get(v::Shape::style).value_or(StringRef()));
    return {data->Get(v::ImageData::r_id).value_or(StringRef()),
            {Layout::ToUnits({style.GetLength("width")}), Layout::ToUnits({style.GetLength("height")})}};
  }
  return {};
}

// Searches depth first, as the elements lie at some depth within the drawing. Null when there is
// none.
const Node* FindInside(const Node& parent, XML::Name name) {
  for (const Node* child = parent.First(); child; child = child->Next()) {
    const Node* found = child->GetName() == name ? child : FindInside(*child, name);
    if (found) return found;
  }
  return nullptr;
}

Found FindPicture(const Node& bullet) {
  const Node* drawing = bullet.Child(w::el::drawing);
  const Node* extent = drawing ? FindInside(*drawing, wp::el::extent) : nullptr;
  const Node* picture = drawing ? FindInside(*drawing, a::el::blip) : nullptr;
  // Both size and image are needed; a drawing that lacks either counts as none.
  if (!extent || !picture) return FindVmlPicture(bullet);
  return {picture->Get(a::Blip::r_embed).value_or(StringRef()),
          {ToUnits(extent->Get(a::PositiveSize2D::cx).value_or(0)),
           ToUnits(extent->Get(a::PositiveSize2D::cy).value_or(0))}};
}

}  // namespace

PictureBullets ReadPictureBullets(const Node& numbering, const opc::Part& part) {
  PictureBullets bullets;
  for (XML::Walk walk(numbering); const Node* bullet = walk.Next();) {
    if (bullet->GetName() != w::el::numPicBullet) continue;
    const Found found = FindPicture(*bullet);
    const opc::Part* file = found.id.empty() ? nullptr : part.Related(found.id);
    if (!file || found.size.x <= 0 || found.size.y <= 0) continue;
    // A bullet without an id is filed under 0. If an id comes twice, the later picture replaces
    // the earlier.
    bullets[bullet->Get(w::NumPicBullet::numPicBulletId).value_or(0)] = std::make_shared<const Layout::Picture>(
        Layout::Picture{.source = MakeImageSource(*file), .area = {0, 0, found.size.x, found.size.y}});
  }
  return bullets;
}

}  // namespace qox::OOXML
