#include "layout/paginate/floats/SteadyBoxes.h"

#include <algorithm>

#include "layout/elements/tables/Table.h"
#include "layout/paginate/floats/FloatAnchor.h"
#include "layout/paginate/floats/FloatDrawing.h"

namespace qox::Layout {
namespace {

bool IsBesideOthers(const PaginationRun& run, const PlacementContext& column) {
  return column.width < run.paper->GetRoom().x;
}

bool IsInText(const FloatingBox& box) {
  const FloatingBox* outer = As<FloatingBox>(box.Parent()->Parent());
  return outer && outer->is_text;
}

// For text beside it, or for itself on one page
bool LeavesNoRoom(PaginationRun& run, const FloatingBox& box, const PlacementContext& context) {
  constexpr Unit kLeastText = 2880, kLine = 600;
  const bool is_in_text = box.down.from == FloatPlace::From::paragraph && box.down.alignment == Alignment::none;
  const bool is_table = box.First()->GetKind() == Kind::table;
  const Vec room = run.paper->GetRoom();
  const bool fills_lines = box.width > room.x - kLeastText && !IsBesideOthers(run, context);
  if (is_table && is_in_text && box.down.offset < kLine && fills_lines) return true;
  const Unit most = is_in_text ? room.y : run.paper->height;
  return MeasureFloat(run, box, context.origin, box.width > 0 ? box.width : room.x, most) > most;
}

}  // namespace

// Found out once, so that no text comes twice, or never, when its paragraph moves on to a page with other room.
bool IsSteady(PaginationRun& run, const FloatingBox& box, const PlacementContext& context) {
  if (!box.is_text || !box.First() || run.is_only_seen || context.is_in_table || IsInText(box)) return false;
  const auto [known, is_new] = run.steady_boxes.try_emplace(box.GetSerial());
  if (is_new) known->second = LeavesNoRoom(run, box, context);
  return known->second;
}

const Element* FindSteadyText(PaginationRun& run, const Paragraph& paragraph, const PlacementContext& context,
                              const Element* last) {
  if (last && last->Next()) return last->Next();
  for (const Element* element = last ? last->Parent()->Next() : paragraph.First(); element; element = element->Next())
    if (const FloatingBox* box = As<FloatingBox>(element); box && IsSteady(run, *box, context)) return box->First();
  return nullptr;
}

PlacementContext FindRoomForSteadyText(const PaginationRun& run, const Element& text, PlacementContext context) {
  const FloatingBox& box = *As<FloatingBox>(text.Parent());
  const Unit width = box.width > 0 ? box.width : context.width;
  Unit place = FloatAnchor(run, box, context).FindAcross(width);
  // Where the column is one of several, it stays there, and may go on in the next one.
  if (const Unit spare = context.width - width; spare >= 0 && IsBesideOthers(run, context))
    place = std::clamp(place, context.origin.x, context.origin.x + spare);
  context.width = width;
  context.origin.x = place;
  return context;
}

}  // namespace qox::Layout
