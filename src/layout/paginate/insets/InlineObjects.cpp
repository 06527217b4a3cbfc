#include "layout/paginate/insets/InlineObjects.h"

#include <utility>

#include "layout/elements/insets/Canvas.h"
#include "layout/elements/insets/Insets.h"
#include "layout/paginate/core/PaginationRun.h"

namespace qox::Layout {
namespace {

void DrawLook(PaginationRun& run, const Figure& figure) {
  const bool is_told = figure.is_picture || !figure.text.empty();
  if (is_told) run.drawing.BeginTag({"Figure", figure.GetSerial(), figure.text});
  for (const auto& shape : figure.shapes) run.drawing.AddShape(shape);
  if (is_told) run.drawing.EndTag();
  if (!figure.link.empty()) run.drawing.AddLink({0, 0, figure.size.x, figure.size.y}, figure.link);
}

// On the baseline. What floats outside is in nobody's way inside.
void DrawCanvas(PaginationRun& run, const Canvas& canvas) {
  const Vec top{0, -canvas.size.y};
  const bool is_in_float = std::exchange(run.is_in_float, true);
  Obstacles others;
  std::swap(run.obstacles, others);
  run.drawing.MoveBy(top);
  if (!canvas.text.empty()) run.drawing.BeginTag({"Figure", canvas.GetSerial(), canvas.text});
  for (const Element* child = canvas.First(); child; child = child->Next()) {
    const Figure* figure = As<Figure>(child);
    if (!figure) continue;
    const bool is_moved = !figure->matrix.IsIdentity();
    if (is_moved) run.drawing.BeginTransform(figure->matrix);
    DrawLook(run, *figure);
    for (const Element* content = figure->First(); content; content = content->Next())
      PlaceContent(run, *content, nullptr, {.width = figure->size.x, .height = kEndless});
    if (is_moved) run.drawing.EndTransform();
  }
  if (!canvas.link.empty()) run.drawing.AddLink({0, 0, canvas.size.x, canvas.size.y}, canvas.link);
  if (!canvas.text.empty()) run.drawing.EndTag();
  run.drawing.MoveBy(Vec{} - top);
  std::swap(run.obstacles, others);
  run.is_in_float = is_in_float;
}

}  // namespace

bool IsMark(const Element& element) { return element.GetKind() == Kind::anchor || element.GetKind() == Kind::note; }

ObjectSize MeasureObject(const Element& element) {
  if (const Canvas* canvas = As<Canvas>(&element)) return {canvas->size.x, canvas->size.y, 0};
  const Image* image = As<Image>(&element);
  if (!image) return {};
  return {image->picture.area.width, image->picture.area.height, 0};
}

void DrawObject(PaginationRun& run, const Element& element) {
  if (const Anchor* anchor = As<Anchor>(&element)) run.drawing.AddAnchor(anchor->name);
  if (const Canvas* canvas = As<Canvas>(&element)) DrawCanvas(run, *canvas);
  if (const Image* image = As<Image>(&element)) {
    Picture picture = image->picture;
    picture.area.y = -picture.area.height;
    run.drawing.BeginTag({"Figure", image->GetSerial(), image->text});
    run.drawing.AddPicture(picture);
    run.drawing.EndTag();
  }
}

}  // namespace qox::Layout
