// The one place that knows how each kind of element is placed.
#include "layout/paginate/boxes/BoxPlacement.h"
#include "layout/paginate/core/PaginationRun.h"
#include "layout/paginate/flow/ChildrenPlacement.h"
#include "layout/paginate/flow/ParagraphPlacement.h"
#include "layout/paginate/tables/ColumnWidths.h"
#include "layout/paginate/tables/TablePlacement.h"

namespace qox::Layout {
namespace {

ResultBox PlaceByKind(PaginationRun& run, const Element& element, const RestPtr& rest,
                      const PlacementContext& context) {
  switch (element.GetKind()) {
    case Kind::paragraph:
      return PlaceParagraph(run, *As<Paragraph>(&element), rest, context);
    case Kind::group:
      return PlaceChildren(run, *AsNode(&element), rest, context);
    case Kind::box:
      return PlaceBox(run, *As<Box>(&element), rest, context);
    case Kind::table:
      return PlaceTable(run, *As<Table>(&element), rest, context);
    default:  // stands in no column
      return {.below = context.above};
  }
}

}  // namespace

ResultBox PlaceContent(PaginationRun& run, const Element& element, const RestPtr& rest,
                       const PlacementContext& context) {
  run.info.Check();
  const PageState before = run.Save();
  ResultBox result = PlaceByKind(run, element, rest, context);
  if (result.outcome == Outcome::waits) run.TakeBack(before);
  return result;
}

ContentWidths MeasureContent(PaginationRun& run, const Element& element) {
  run.info.Check();
  if (const Paragraph* paragraph = As<Paragraph>(&element)) return MeasureParagraph(run, *paragraph);
  if (const Table* table = As<Table>(&element)) return MeasureTable(run, *table);
  if (const Box* box = As<Box>(&element)) return MeasureBox(run, *box);
  const ContentNode* node = AsNode(&element);
  return node ? MeasureChildren(run, *node) : ContentWidths();
}

}  // namespace qox::Layout
