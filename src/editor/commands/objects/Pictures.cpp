// Commands that place pictures, and pages of other documents.
#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/objects/ObjectCommands.h"
#include "editor/commands/objects/PageReport.h"
#include "editor/page/edit/Placement.h"

namespace qox::PDF::Editor {
namespace {

// The match ignores case, so "crop" and "CROP" both give Fit::crop. A word outside the three gives
// Fit::none and no error.
Fit GetFit(pugi::xml_node scale) {
  const std::string name = GetText(scale);
  for (const auto& [known, fit] : {std::pair{"Fit", Fit::inside}, {"Crop", Fit::crop}, {"Stretch", Fit::stretch}})
    if (StringRef(name).EqualsIgnoreCase(known)) return fit;
  return Fit::none;
}

Placement GetPlacement(CommandRun& run) {
  Placement placement;
  placement.path = UString(RequirePath(run, "File"));
  placement.fit = GetFit(run.command.child("Scale"));
  if (const pugi::xml_node rect = run.command.child("Rect")) {
    const Rect box = GetRect(run, rect, false);
    // A Rect that is a mere point is taken as if none was given: 10, 10, 10, 10 leaves the box
    // unset. One that is flat in a single direction, such as 10, 10, 10, 50, is still passed on.
    if (box.x1 != box.x2 || box.y1 != box.y2) placement.box = box;
  }
  return placement;
}

PageItem& PlaceOn(CommandRun& run, uint32_t page, const Placement& placement) {
  return Place(run.document.GetSession().Items(page), run.document.Get().GetPage(page), placement);
}

}  // namespace

void PlaceImage(CommandRun& run) {
  const Placement placement = GetPlacement(run);
  PageSteps pages = GetPageSteps(run);
  // A single PageNum takes the place of the steps read above. It is checked before the cast to
  // uint32_t, so that a negative or huge number can't turn into some other page.
  if (run.command.child("PageNum")) {
    const int64_t page = GetPageNumber(run, "PageNum", 1);
    if (page < 1 || page > run.document.Get().GetPageCount())
      FailEdit(EditCode::out_of_range, "ipDocGetPage: pageNum (%lld)", static_cast<long long>(page));
    pages = {static_cast<uint32_t>(page), static_cast<uint32_t>(page), 1};
  }
  // Of all the pages that get the picture, the answer describes one. Without CurrentPage that is
  // the first.
  const int64_t told = GetPageNumber(run, "CurrentPage", pages.first);
  for (uint32_t page = pages.first; page <= pages.last; page += pages.step)  // all of them, or none
    if (!run.document.GetSession().Items(page).is_complete)
      FailEdit(EditCode::invalid_data, "Page %u is damaged and can't be changed", page);
  for (uint32_t page = pages.first; page <= pages.last; page += pages.step) {
    PageItem& item = PlaceOn(run, page, placement);
    if (page != told) continue;
    run.page = page;
    run.items = run.document.GetSession().FindItems(page);
    run.objects = {&item};
  }
  // CurrentPage may name a page that the steps pass over, such as 2 when they visit 1, 3 and 5.
  // The pictures are placed all the same, and the answer stays without objects.
  if (run.objects.empty()) return;
  // Ids count pages from 0, run.page counts from 1.
  const std::string id = EncodeItemId(run.page - 1, run.objects[0]->id);
  SetAttribute(run.answer, "Count", "1");
  SetAttribute(run.answer, "Start", id);
  SetAttribute(run.answer, "End", id);
  AddObjects(run, run.objects);
}

void ReplaceImageOID(CommandRun& run) {
  Placement placement = GetPlacement(run);
  const pugi::xml_attribute name = run.command.attribute("OID");
  if (!name)
    FailEdit(EditCode::read_failed, "Unable to read xml file, \"OID>\" attribute missing for <%s>", run.command.name());
  const ItemId id = DecodeItemId(name.value());
  // Here the index from the id goes the other way, from 0-based to 1-based. The item that is found
  // travels as the placement's target, which is all that sets this call of PlaceOn apart from the
  // one in PlaceImage.
  placement.target = run.document.GetSession().Items(id.page_index + 1).Find(id.id);
  if (!placement.target)
    FailEdit(EditCode::no_such_object, "Unable to locate vis object OID = \"%u\" in <%s>", id.id, run.command.name());
  PlaceOn(run, id.page_index + 1, placement);
}

}  // namespace qox::PDF::Editor
