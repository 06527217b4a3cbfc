/*
 * Resolves identifiers from an earlier answer to items of one page. An identifier holds a page
 * index and a number; the page has to be set in the run, with its items, before FindById can look
 * anything up. FindById also notes the box and the frames that callers named, which GetChosenBox
 * prefers later. FindObjects takes a list and widens it through Choose, while FindObject takes
 * exactly one.
 */
#include "editor/commands/ChosenObjects.h"

#include <algorithm>
#include <iterator>

#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/recognition/FrameItems.h"

namespace qox::PDF::Editor {

// Only looks the page up and doesn't describe it, so an undescribed page is an error here.
PageItems& GetDescribedPage(CommandRun& run, uint32_t page) {
  PageItems* const items = run.document.GetSession().FindItems(page);
  if (!items) FailEdit(EditCode::not_available, "Page %u not available - try 'Edit Page' first", page);
  return *items;
}

std::vector<uint32_t> GetListedIds(CommandRun& run) {
  const pugi::xml_node list = run.command.child("TOID") ? run.command.child("TOID") : run.command.child("OID");
  std::vector<uint32_t> ids;
  for (const std::string& word : GetWords(list)) {
    const ItemId id = DecodeItemId(word);
    // The first identifier sets the page and the others must agree. Its index counts from 0, the
    // run's page from 1.
    if (!ids.empty() && id.page_index + 1 != run.page) FailEdit(EditCode::mismatch, "The objects lie on several pages");
    run.page = id.page_index + 1;
    ids.push_back(id.id);
  }
  if (ids.empty())
    run.Warn(EditCode::no_such_object, "No objects specified");
  else
    run.items = &GetDescribedPage(run, run.page);
  return ids;
}

// The run's page and items must be set. Calls add up: each one that finds something extends the
// run's box.
Selection FindById(CommandRun& run, uint32_t id) {
  const Story* const story = run.document.GetSession().FindStory(run.page);
  const Frame* const frame = story ? FindFrame(*story, id) : nullptr;
  Selection found;
  for (const uint32_t item : frame ? GetTextItems(*story, *frame, *run.items) : std::vector{id})
    if (PageItem* const known = run.items->Find(item)) found.push_back(known);
  if (found.empty()) return found;
  std::optional<Quad> quad = found[0]->quad;
  // A frame's quad is found by its position, so the list of quads must have the order of the
  // story's frames.
  if (frame) quad = ListFrameQuads(*story, *run.items)[static_cast<size_t>(frame - story->frames.data())];
  if (quad) Extend(run.box, BoxOf(*quad));
  if (frame) run.frames.push_back(id);
  return found;
}

Rect GetChosenBox(const CommandRun& run) { return !run.frames.empty() && run.box ? *run.box : GetBox(run.objects); }

bool FindObjects(CommandRun& run) {
  std::vector<uint32_t> ids;
  for (const uint32_t id : GetListedIds(run)) {
    const Selection found = FindById(run, id);
    std::ranges::transform(found, std::back_inserter(ids), &PageItem::id);
    // An identifier without items is passed on unchanged, which leaves it to Choose.
    if (found.empty()) ids.push_back(id);
  }
  // Only when nothing was listed, for which GetListedIds has already written the warning.
  if (ids.empty()) return false;
  const Choice choice{IsYes(run.command.child("GroupWide")), IsYes(run.command.child("UseRange"))};
  run.objects = Choose(*run.items, ids, choice);
  if (run.objects.empty()) FailEdit(EditCode::no_such_object, "Please check OIDs specified are valid");
  return true;
}

void FindObject(CommandRun& run) {
  const pugi::xml_attribute name = run.command.attribute("OID");
  if (!name) FailEdit(EditCode::missing_key, "Expected OID");
  const ItemId id = DecodeItemId(name.value());
  run.page = id.page_index + 1;
  run.items = &GetDescribedPage(run, run.page);
  run.objects = FindById(run, id.id);
  if (run.objects.empty()) FailEdit(EditCode::does_not_exist, "Unable to load vis from OID");
}

}  // namespace qox::PDF::Editor
