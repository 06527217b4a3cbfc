// The one place that knows how each kind of element is placed.
#include "layout/elements/charts/Chart.h"
#include "layout/elements/insets/Canvas.h"
#include "layout/paginate/boxes/BoxPlacement.h"
#include "layout/paginate/charts/place/PlaceChart.h"
#include "layout/paginate/core/PaginationRun.h"
#include "layout/paginate/flow/ChildrenPlacement.h"
#include "layout/paginate/flow/ParagraphPlacement.h"
#include "layout/paginate/insets/InlineObjects.h"
#include "layout/paginate/tables/ColumnWidths.h"
#include "layout/paginate/tables/TablePlacement.h"

namespace qox::Layout {
namespace {

// A picture or a drawing that stands alone
ResultBox PlaceAlone(PaginationRun& run, const Element& object, const PlacementContext& context) {
  const Unit bottom = context.above + MeasureObject(run, object).ascent;
  // What doesn't fit above the notes waits for more room, but not where nothing stands yet: there
  // it is placed even if too high, or it would wait forever.
  if (!context.is_empty && bottom > context.height - run.GetNoteRoom()) return {Outcome::waits};
  // Objects are drawn from their baseline. The move is undone so that what follows finds the old
  // origin.
  run.drawing.MoveBy({0, bottom});
  DrawObject(run, object);
  run.drawing.MoveBy({0, -bottom});
  return {.height = bottom};
}

// A chart fills the figure that it stands in. Titles of charts hold no further ones: each is placed twice, so the time
// would double with every level.
ResultBox PlaceInFigure(PaginationRun& run, const Chart& chart) {
  for (const Element* outer = chart.Parent(); outer; outer = outer->Parent())
    if (outer->GetKind() == Kind::chart) return {};
  // Only a figure as the direct parent gives a chart its size. Elsewhere it draws nothing and
  // takes no height.
  const Figure* figure = As<Figure>(static_cast<const Element*>(chart.Parent()));
  if (!figure) return {};
  DrawChart(run, chart, figure->size);
  return {.height = figure->size.y};
}

ResultBox PlaceByKind(PaginationRun& run, const Element& element, const RestPtr& rest,
                      const PlacementContext& context) {
  switch (element.GetKind()) {
    case Kind::paragraph:
      return PlaceParagraph(run, *As<Paragraph>(&element), rest, context);
    case Kind::group:
      return PlaceChildren(run, *AsNode(&element), rest, context);
    case Kind::box:
      return PlaceBox(run, *As<Box>(&element), rest, context);
    // These and charts are handed no rest: they are placed whole, while paragraphs, groups, boxes
    // and tables can go on from where they stopped.
    case Kind::image:
    case Kind::canvas:
      return PlaceAlone(run, element, context);
    case Kind::chart:
      return PlaceInFigure(run, *As<Chart>(&element));
    case Kind::table:
      return PlaceTable(run, *As<Table>(&element), rest, context);
    default:  // stands in no column
      // The space above is passed on unchanged, as if the element weren't there.
      return {.below = context.above};
  }
}

}  // namespace

ResultBox PlaceContent(PaginationRun& run, const Element& element, const RestPtr& rest,
                       const PlacementContext& context) {
  run.info.Check();
  const PageState before = run.Save();
  ResultBox result = PlaceByKind(run, element, rest, context);
  // What waits will be placed again later, so whatever it changed in the run before it gave up
  // must not stay.
  if (result.outcome == Outcome::waits) run.TakeBack(before);
  return result;
}

ContentWidths MeasureContent(PaginationRun& run, const Element& element) {
  run.info.Check();
  if (const Paragraph* paragraph = As<Paragraph>(&element)) return MeasureParagraph(run, *paragraph);
  if (const Table* table = As<Table>(&element)) return MeasureTable(run, *table);
  if (const Box* box = As<Box>(&element)) return MeasureBox(run, *box);
  // An object can't be broken, so its least and greatest widths are the same. A width of 0 means
  // that it is none, and its children are measured instead.
  if (const Unit width = MeasureObject(run, element).width) return {width, width};
  const ContentNode* node = AsNode(&element);
  return node ? MeasureChildren(run, *node) : ContentWidths();
}

}  // namespace qox::Layout
