// Commands that move objects, remove them and tell where they are.
#include <algorithm>
#include <cmath>

#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/ChosenObjects.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/objects/ObjectCommands.h"
#include "editor/commands/objects/PageReport.h"
#include "editor/page/edit/ItemEdits.h"

namespace qox::PDF::Editor {
namespace {

// A picture that is chosen with one other object, its frame, is what has to fit.
Rect GetSource(const CommandRun& run) {
  // Just two leaves with a picture among them take the special case. With three, or with two that
  // are no pictures, the box of all that is chosen counts.
  const Selection leaves = GetLeaves(*run.items, run.objects, false);
  const auto picture = std::ranges::find_if(leaves, &PageItem::IsPicture);
  return leaves.size() == 2 && picture != leaves.end() ? GetVisibleBox(**picture) : GetChosenBox(run);
}

// Scales first and then shifts, so that the x1, y1 corner of one box lands on that of the other.
// From 10, 10, 30, 20 to 100, 100, 140, 160 the factors are 2 and 6, the shifts 80 and 40.
// Isometric takes 2 for both, with shifts of 80 and 80: the result starts in that corner, isn't
// centred, and ends at 140, 120.
Matrix2D FitBox(const Rect& from, const Rect& to, bool is_isometric) {
  double x = (to.x2 - to.x1) / (from.x2 - from.x1), y = (to.y2 - to.y1) / (from.y2 - from.y1);
  if (is_isometric) x = y = std::min(x, y);
  // A source without width or height divides by zero and gives infinity or NaN; a target without
  // one gives 0. Either would make a matrix that can't be undone.
  if (!std::isfinite(x) || !std::isfinite(y) || x == 0 || y == 0)
    FailEdit(EditCode::invalid_argument, "The objects or the Rect have no size");
  return {x, 0, 0, y, to.x1 - from.x1 * x, to.y1 - from.y1 * y};
}

}  // namespace

void DeleteObject(CommandRun& run) { Remove(*run.items, run.objects); }

void TransformToRect(CommandRun& run) {
  const pugi::xml_node rect = run.command.child("Rect");
  if (!rect) FailEdit(EditCode::missing_key, "No rect specified for TransformToRect");
  // The Rect comes as callers see the page, while the boxes of objects lie in the page's own
  // coordinates, so the view is undone first. CopyBBox maps the other way.
  const Rect target = Map(GetView(run, run.page).Inverse(), GetRect(run, rect, true));
  Transform(*run.items, run.objects, FitBox(GetSource(run), target, IsYes(run.command.child("Isometric"))));
}

void CopyBBox(CommandRun& run) {
  AddEdges(run.answer, Map(GetView(run, run.page), GetChosenBox(run)));
  SetAttribute(run.answer, "OID", run.command.attribute("OID").value());
}

void DumpObjectBBox(CommandRun& run) {
  const pugi::xml_node name = run.command.child("TOID") ? run.command.child("TOID") : run.command.child("OID");
  if (!name) FailEdit(EditCode::read_failed, "Unable to read xml file, <OID> or <GID> missing for <DumpObjectBBox>");
  const std::string text = GetText(name);
  // Blanks around the id are dropped for decoding only; the answer repeats the text as it came.
  const ItemId id = DecodeItemId(StringRef(text).Trim(" \t\n"));
  // FindById is given nothing but the run and the id, so the page and its items have to be set in
  // the run before it is called.
  run.page = id.page_index + 1;
  run.items = &GetDescribedPage(run, run.page);
  const Selection found = FindById(run, id.id);
  if (found.empty())
    FailEdit(EditCode::read_failed, "Unable to get object (OID = %s) for <DumpObjectBBox>", text.c_str());
  pugi::xml_node object = run.answer.append_child("Object");
  SetAttribute(object, "OID", text);
  AddBox(object, !run.frames.empty() ? GetChosenBox(run) : GetVisibleBox(*found[0]));
}

}  // namespace qox::PDF::Editor
