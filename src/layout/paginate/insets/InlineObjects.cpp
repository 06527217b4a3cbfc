/*
 * Measures and draws what stands in a line besides its text: formulas, canvases, boxes, rules,
 * images and marks. MeasureObject tells the line how much room to leave, and DrawObject must then
 * keep to it; formulas share a cached drawing for this, and boxes are measured by the same trial
 * both times. Drawing starts at the baseline with y leading down, so boxes and canvases move the
 * origin up to their top and back again. The content of boxes and figures goes through
 * PlaceContent, kept apart from the obstacles around the line.
 */
#include "layout/paginate/insets/InlineObjects.h"

#include <algorithm>
#include <utility>

#include "layout/elements/boxes/Box.h"
#include "layout/elements/insets/Canvas.h"
#include "layout/elements/insets/Formula.h"
#include "layout/elements/insets/Insets.h"
#include "layout/paginate/core/PaginationRun.h"
#include "layout/paginate/formulas/FormulaDrawing.h"
#include "layout/paginate/insets/Lettering.h"

namespace qox::Layout {
namespace {

// A line asks for the size, then it is drawn.
const FormulaDrawing& GetDrawing(PaginationRun& run, const Formula& formula) {
  // The cache is emptied as a whole, and before the lookup, so that the new entry stays. A drawing
  // returned earlier may be gone after the next call, so its reference must not be kept.
  constexpr size_t kMostFormulas = 100;
  if (run.formulas.size() > kMostFormulas) run.formulas.clear();
  // As the page is part of the key, a formula that was measured on one page and is drawn on
  // another is made anew.
  std::shared_ptr<const FormulaDrawing>& drawing = run.formulas[{formula.GetSerial(), run.state.page}];
  if (!drawing) drawing = std::make_shared<const FormulaDrawing>(DrawFormula(run, formula.parts));
  return *drawing;
}

// With a negative raise the object reaches below the baseline: a height of 300 and a raise of -100
// give 200 above and 100 below, and a raise of -400 gives 0 and 400.
ObjectSize GetSize(Vec size, Unit raise) { return {size.x, std::max(size.y + raise, 0), std::max(-raise, 0)}; }
constexpr Unit kRuleHeight = 120, kRuleWidth = 20;  // above the baseline

// `is_told_already`: the drawing as a whole says what it is.
void DrawLook(PaginationRun& run, const Figure& figure, bool is_told_already) {
  // A figure with a text of its own gets a tag in any case, a picture without one only if the
  // canvas has none.
  const bool is_told = !figure.text.empty() || (figure.is_picture && !is_told_already);
  if (is_told) run.drawing.BeginTag({"Figure", figure.GetSerial(), figure.text});
  for (const auto& shape : figure.shapes) run.drawing.AddShape(shape);
  if (is_told) run.drawing.EndTag();
  if (!figure.link.empty()) run.drawing.AddLink({0, 0, figure.size.x, figure.size.y}, figure.link);
}

// What floats outside of an object is in nobody's way inside.
template <class Place>
void PlaceApart(PaginationRun& run, const Place& place) {
  // The old value is kept instead of assuming false, since calls nest when a box holds another.
  const bool is_in_float = std::exchange(run.is_in_float, true);
  Obstacles others;
  std::swap(run.obstacles, others);
  place();
  // Gives the outer obstacles back; those that came up inside are dropped with `others`.
  std::swap(run.obstacles, others);
  run.is_in_float = is_in_float;
}

// Boxes are as high as their text wants, which is known once that is placed. Those deep inside of others keep their
// height, as the time would double with every level.
Unit MeasureHeight(PaginationRun& run, const Box& box) {
  constexpr int kMostMeasured = 3;
  int levels = 0;
  // The box counts itself, so the third of three nested boxes is still measured and a fourth is
  // not.
  for (const Element* outer = &box; outer; outer = outer->Parent()) levels += outer->GetKind() == Kind::box;
  if (levels > kMostMeasured) return box.height;
  Unit height = 0;
  PlaceApart(run, [&] {
    // The content is placed on trial: only its height is kept, and the run goes back to the state
    // saved here, so that DrawBox can place it again.
    const PageState before = run.Save();
    height = PlaceContent(run, box, nullptr, {.width = box.width, .height = kEndless}).height;
    run.TakeBack(before);
  });
  return height;
}

void DrawBox(PaginationRun& run, const Box& box) {
  // Asks in the same way as MeasureObject, so that the top lies where the line has left room for
  // it.
  const Vec top{0, -MeasureHeight(run, box)};
  run.drawing.MoveBy(top);
  PlaceApart(run, [&] { PlaceContent(run, box, nullptr, {.width = box.width, .height = kEndless}); });
  run.drawing.MoveBy(Vec{} - top);
}

// Draws a canvas that stands on the baseline.
void DrawCanvas(PaginationRun& run, const Canvas& canvas) {
  // This has to agree with GetSize: with a height of 300 and a raise of -100 the top lies 200
  // above the baseline.
  const Vec top{0, -canvas.size.y - canvas.raise};
  run.drawing.MoveBy(top);
  // The same flag opens and closes the tag, which keeps them in pairs, and keeps DrawLook from
  // tagging pictures without text once more.
  const bool is_told = !canvas.text.empty() || canvas.is_decorative;
  if (is_told) run.drawing.BeginTag(canvas.is_decorative ? Tag() : Tag{"Figure", canvas.GetSerial(), canvas.text});
  for (const Element* child = canvas.First(); child; child = child->Next()) {
    const Figure* figure = As<Figure>(child);
    if (!figure) continue;
    const bool is_moved = !figure->matrix.IsIdentity();
    if (is_moved) run.drawing.BeginTransform(figure->matrix);
    // The shapes come first, so that lettering and content lie on top of them.
    DrawLook(run, *figure, is_told);
    if (figure->letters) DrawLettering(run, *figure->letters, figure->size);
    PlaceApart(run, [&] {
      for (const Element* content = figure->First(); content; content = content->Next())
        PlaceContent(run, *content, nullptr, {.width = figure->size.x, .height = kEndless});
    });
    if (is_moved) run.drawing.EndTransform();
  }
  if (!canvas.link.empty()) run.drawing.AddLink({0, 0, canvas.size.x, canvas.size.y}, canvas.link);
  if (is_told) run.drawing.EndTag();
  run.drawing.MoveBy(Vec{} - top);
}

// "1.2." is called 1.2.
std::string GetNumber(const PaginationRun& run, const Element& element) {
  // Only an element that stands directly in a paragraph gets a number; others get an empty string.
  const Paragraph* paragraph = As<Paragraph>(static_cast<const Element*>(element.Parent()));
  return paragraph ? StringRef(run.lists.GetText(*paragraph)).TrimEnd(". \t").ToStdString() : std::string();
}

}  // namespace

// MeasureObject has no size for these. Notes and line breaks do not draw anything in DrawObject
// either.
bool IsMark(const Element& element) {
  const Kind kind = element.GetKind();
  return kind == Kind::anchor || kind == Kind::note || kind == Kind::running_text || kind == Kind::line_break;
}

ObjectSize MeasureObject(PaginationRun& run, const Element& element) {
  if (const Formula* formula = As<Formula>(&element)) {
    const FormulaDrawing& drawing = GetDrawing(run, *formula);
    return {drawing.width, drawing.ascent, drawing.descent};
  }
  if (const Canvas* canvas = As<Canvas>(&element)) return GetSize(canvas->size, canvas->raise);
  if (const Box* box = As<Box>(&element)) return {box->width, MeasureHeight(run, *box)};
  // DrawObject takes the width from here too, so that a shortened rule is drawn as short as it was
  // measured.
  if (const Rule* rule = As<Rule>(&element)) return {std::min(rule->length, run.note_width)};
  const Image* image = As<Image>(&element);
  if (!image) return {};
  return GetSize({image->picture.area.width, image->picture.area.height}, image->raise);
}

void DrawObject(PaginationRun& run, const Element& element) {
  if (const Formula* formula = As<Formula>(&element)) {
    run.drawing.BeginTag({"Formula", formula->whole, formula->text});
    const FormulaDrawing& drawing = GetDrawing(run, *formula);
    drawing.Play(run.drawing);
    if (!formula->link.empty())
      run.drawing.AddLink({0, -drawing.ascent, drawing.width, drawing.ascent + drawing.descent}, formula->link);
    run.drawing.EndTag();
  }
  if (const Anchor* anchor = As<Anchor>(&element)) run.drawing.AddAnchor(anchor->name, anchor->title);
  if (const RunningText* running = As<RunningText>(&element))
    run.drawing.AddRunningText(running->name, running->shows_number ? GetNumber(run, element) : running->text);
  if (element.GetKind() == Kind::rule) {
    run.drawing.BeginTag({});
    // The line covers 120 down to 100 above the baseline.
    run.drawing.FillRect({0, -kRuleHeight, MeasureObject(run, element).width, kRuleWidth}, 0xFF000000);
    run.drawing.EndTag();
  }
  if (const Canvas* canvas = As<Canvas>(&element)) DrawCanvas(run, *canvas);
  if (const Box* box = As<Box>(&element)) DrawBox(run, *box);
  if (const Image* image = As<Image>(&element)) {
    Picture picture = image->picture;
    // The lower edge stands `raise` above the baseline: with a height of 300 and a raise of -100
    // the image goes from -200 to 100. The link below uses this area too, so it has to be set
    // first.
    picture.area.y = -picture.area.height - image->raise;
    run.drawing.BeginTag(image->is_decorative ? Tag() : Tag{"Figure", image->GetSerial(), image->text});
    run.drawing.AddPicture(picture);
    if (!image->link.empty()) run.drawing.AddLink(picture.area, image->link);
    run.drawing.EndTag();
  }
}

}  // namespace qox::Layout
