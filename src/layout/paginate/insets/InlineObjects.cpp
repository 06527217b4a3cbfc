#include "layout/paginate/insets/InlineObjects.h"

#include "layout/elements/insets/Insets.h"
#include "layout/paginate/core/PaginationRun.h"

namespace qox::Layout {

bool IsMark(const Element& element) {
  const Kind kind = element.GetKind();
  return kind == Kind::anchor || kind == Kind::note || kind == Kind::running_text;
}

ObjectSize MeasureObject(const Element& element) {
  if (const InlineShape* shape = As<InlineShape>(&element)) return {shape->width, shape->ascent, shape->descent};
  const Image* image = As<Image>(&element);
  if (!image) return {};
  return {image->picture.area.width, image->picture.area.height, 0};
}

void DrawObject(PaginationRun& run, const Element& element) {
  if (const Anchor* anchor = As<Anchor>(&element)) run.drawing.AddAnchor(anchor->name);
  if (const RunningText* running = As<RunningText>(&element)) run.drawing.AddRunningText(running->name, running->text);
  if (const InlineShape* inline_shape = As<InlineShape>(&element)) {
    run.drawing.BeginTag({"Figure", inline_shape->GetSerial()});
    for (const auto& shape : inline_shape->shapes) run.drawing.AddShape(shape);
    run.drawing.EndTag();
  }
  if (const Image* image = As<Image>(&element)) {
    Picture picture = image->picture;
    picture.area.y = -picture.area.height;
    run.drawing.BeginTag({"Figure", image->GetSerial()});
    run.drawing.AddPicture(picture);
    run.drawing.EndTag();
  }
}

}  // namespace qox::Layout
