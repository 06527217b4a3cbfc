#include "layout/paginate/insets/InlineObjects.h"

#include "layout/elements/insets/Insets.h"
#include "layout/paginate/core/PaginationRun.h"

namespace qox::Layout {

bool IsMark(const Element& element) { return element.GetKind() == Kind::anchor || element.GetKind() == Kind::note; }

ObjectSize MeasureObject(const Element& element) {
  const Image* image = As<Image>(&element);
  if (!image) return {};
  return {image->picture.area.width, image->picture.area.height, 0};
}

void DrawObject(PaginationRun& run, const Element& element) {
  if (const Anchor* anchor = As<Anchor>(&element)) run.drawing.AddAnchor(anchor->name);
  if (const Image* image = As<Image>(&element)) {
    Picture picture = image->picture;
    picture.area.y = -picture.area.height;
    run.drawing.BeginTag({"Figure", image->GetSerial()});
    run.drawing.AddPicture(picture);
    if (!image->link.empty()) run.drawing.AddLink(picture.area, image->link);
    run.drawing.EndTag();
  }
}

}  // namespace qox::Layout
