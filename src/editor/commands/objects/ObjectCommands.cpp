/*
 * Ties the names of the commands on page objects to their handlers, and holds the handlers that
 * hide objects from reports and change what lies in front. Each row of the table also says what
 * must be there before its handler runs. The handlers here count on that: they read the objects
 * from the run and don't look them up themselves.
 */
#include "editor/commands/objects/ObjectCommands.h"

#include <algorithm>
#include <unordered_set>

#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/ChosenObjects.h"
#include "editor/commands/objects/PageReport.h"
#include "editor/page/edit/Restacking.h"

namespace qox::PDF::Editor {
namespace {

// All that are around the items
void AddGroups(Selection& items) {
  std::unordered_set<const PageItem*> known(items.begin(), items.end());
  // The count is taken before groups are added, as the parents of those are followed in the inner
  // loop. The climb can stop at a known group: what is around it is known too, or is reached from
  // the group itself.
  for (size_t i = 0, count = items.size(); i < count; ++i)
    for (PageItem* group = items[i]->parent; group && known.insert(group).second; group = group->parent)
      items.push_back(group);
}

// Later reports leave these objects out. Groups that are named here can be opened for it.
void IgnoreOID(CommandRun& run) {
  constexpr size_t kMostIds = 11;  // in an element of the answer
  const pugi::xml_attribute ignores = run.command.attribute("Ignore");
  // Without the attribute the objects are ignored. A value other than "true", in upper or lower
  // case, brings them back into reports.
  const bool is_ignored = !ignores || StringRef(ignores.value()).EqualsIgnoreCase("true");
  Selection told = IsYes(run.command.child("Minimal")) ? run.objects : GetLeaves(*run.items, run.objects);
  if (IsYes(run.command.child("GroupWide"))) AddGroups(told);
  // The mark goes to all that the objects hold, whatever "Minimal" and "GroupWide" say: those only
  // decide which identifiers the answer lists.
  for (PageItem* const item : run.objects) {
    const size_t begin = run.items->PlaceOf(*item), end = run.items->EndOf(begin);
    for (size_t i = begin; i < end; ++i) run.items->order[i]->is_ignored = is_ignored;
  }
  // 25 identifiers, for example, make three elements with 11, 11 and 3 of them.
  for (size_t i = 0; i < told.size(); i += kMostIds) {
    std::string ids;
    for (size_t k = i; k < std::min(i + kMostIds, told.size()); ++k)
      ids += EncodeItemId(run.page - 1, told[k]->id) + ' ';
    AddChild(run.answer, "OID", ids);
  }
  AddBox(run.answer, GetBox(run.objects));
}

template <Step step>
void Restack(CommandRun& run) {
  // Only the first object is moved below, so a choice of several must fail here.
  if (run.objects.size() > 1) FailEdit(EditCode::not_available, "Text of several parts can't be restacked");
  Restack(*run.items, *run.objects[0], step);
  AddBox(run.answer, GetBox(run.objects));
}

// "BringForward" and "SendForward" are two names for the same step. Rows that leave out needs or
// status get the defaults of Command.
constexpr Command kCommands[] = {
    {"Edit Page", EditPage},
    {"DeleteObject", DeleteObject, Needs::objects},
    {"TransformToRect", TransformToRect, Needs::objects},
    {"Copy BBox", CopyBBox, Needs::object, Status::none},
    {"DumpObjectBBox", DumpObjectBBox, Needs::document, Status::none},
    {"IgnoreOID", IgnoreOID, Needs::objects, Status::none},
    {"SendToFront", Restack<Step::to_front>, Needs::object},
    {"SendToBack", Restack<Step::to_back>, Needs::object},
    {"BringForward", Restack<Step::forward>, Needs::object},
    {"SendForward", Restack<Step::forward>, Needs::object},
    {"SendBackward", Restack<Step::backward>, Needs::object},
    {"Place Image", PlaceImage},
    {"Replace Image OID", ReplaceImageOID},
    {"Set Colour", SetColour, Needs::objects},
    {"Get Swatches", GetSwatches, Needs::objects},
    {"Set Swatches", SetSwatches},
    {"Get Swatch Colour", GetSwatchColour, Needs::document, Status::none},
    {"Set Stroke Width", SetStrokeWidth, Needs::objects},
    {"Get Stroke Widths", GetStrokeWidths, Needs::objects},
};

}  // namespace

CommandTable GetObjectCommands() { return kCommands; }

}  // namespace qox::PDF::Editor
