#include "layout/paginate/floats/SteadyTables.h"

#include <algorithm>

#include "layout/elements/tables/Table.h"
#include "layout/paginate/floats/FloatAnchor.h"
#include "layout/paginate/floats/FloatDrawing.h"

namespace qox::Layout {
namespace {

bool IsBesideOthers(const PaginationRun& run, const PlacementContext& column) {
  return column.width < run.paper->GetRoom().x;
}

// For text beside it, or for itself on one page
bool LeavesNoRoom(PaginationRun& run, const FloatingBox& box, const PlacementContext& context) {
  constexpr Unit kLeastText = 2880, kLine = 600;
  const bool is_in_text = box.down.from == FloatPlace::From::paragraph && box.down.alignment == Alignment::none;
  const Vec room = run.paper->GetRoom();
  if (is_in_text && box.down.offset < kLine && box.width > room.x - kLeastText && !IsBesideOthers(run, context))
    return true;
  const Unit most = is_in_text ? room.y : run.paper->height;
  return MeasureFloat(run, box, context.origin, box.width > 0 ? box.width : room.x, most) > most;
}

}  // namespace

// Found out once, so that no table comes twice, or never, when its paragraph moves on to a page with other room.
bool HoldsSteadyTable(PaginationRun& run, const FloatingBox& box, const PlacementContext& context) {
  const Table* table = box.is_text && !run.is_only_seen ? As<Table>(box.First()) : nullptr;
  if (!table || table->Next() || context.is_in_table) return false;
  const auto [known, is_new] = run.steady_tables.try_emplace(box.GetSerial());
  if (is_new) known->second = LeavesNoRoom(run, box, context);
  return known->second;
}

const Element* FindSteadyTable(PaginationRun& run, const Paragraph& paragraph, const PlacementContext& context,
                               const Element* last) {
  for (const Element* element = last ? last->Parent()->Next() : paragraph.First(); element; element = element->Next())
    if (const FloatingBox* box = As<FloatingBox>(element); box && HoldsSteadyTable(run, *box, context))
      return box->First();
  return nullptr;
}

PlacementContext FindRoomForSteadyTable(const PaginationRun& run, const Element& table, PlacementContext context) {
  const FloatingBox& box = *As<FloatingBox>(table.Parent());
  const Unit width = box.width > 0 ? box.width : context.width;
  Unit place = FloatAnchor(run, box, context).FindAcross(width);
  // Where the column is one of several, the table stays in it, and may go on in the next one.
  if (const Unit spare = context.width - width; spare >= 0 && IsBesideOthers(run, context))
    place = std::clamp(place, context.origin.x, context.origin.x + spare);
  context.width = width;
  context.origin.x = place;
  return context;
}

}  // namespace qox::Layout
