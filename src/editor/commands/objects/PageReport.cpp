/*
 * Makes the "Page" part of an answer from the items and text frames of a page, by way of
 * ObjectReport. EditPage tells a whole page and leaves its own command and the choice of view in
 * the command memory for later commands. AddObjects tells a selection and the frames that the
 * command named. In both, items come first, in the order of the page, and frames of text follow.
 */
#include "editor/commands/objects/PageReport.h"

#include <algorithm>
#include <set>

#include "base/core/StringConcat.h"
#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/TextArguments.h"
#include "editor/commands/objects/ObjectReport.h"
#include "editor/formats/PrintXML.h"
#include "editor/recognition/FrameItems.h"

namespace qox::PDF::Editor {
namespace {

bool IsWanted(const PageItem& item, bool pictures_only) { return IsTold(item) && (!pictures_only || item.IsPicture()); }

uint32_t GetStartPage(CommandRun& run) {
  // With 3 pages, a StartPage of 0 warns and becomes 1, while 4 fails. An EndPage that is too
  // large only warns.
  const int64_t first = GetPageNumber(run, "StartPage", 1), count = run.document.Get().GetPageCount();
  if (first < 1) run.Warn(EditCode::page_range, "StartPage less than 1");
  if (GetPageNumber(run, "EndPage", 1) > count) run.Warn(EditCode::page_range, "EndPage greater than Nof Pages");
  if (first > count) FailEdit(EditCode::not_available, "Page %lld not available", static_cast<long long>(first));
  return static_cast<uint32_t>(std::max<int64_t>(first, 1));
}

}  // namespace

bool IsTold(const PageItem& item) {
  const bool is_empty = item.kind == ItemKind::path && item.codes.empty();
  return item.kind != ItemKind::text && !is_empty && !item.is_hidden && !item.is_ignored && !item.is_removed;
}

bool IsSeenTurned(CommandRun& run) {
  // The element goes before the attribute, and both go before what is remembered.
  if (const pugi::xml_node ignores = run.command.child("IgnoreRotation")) return !IsYes(ignores);
  if (const pugi::xml_attribute ignores = run.command.attribute("IgnoreRotation"))
    return !StringRef(ignores.value()).EqualsIgnoreCase("true");
  return run.document.GetMemory().turns_with_page;
}

Matrix2D GetView(CommandRun& run, uint32_t page) {
  const Page found = run.document.Get().GetPage(page);
  // A page without rotation gets the identity even when it is seen as viewed, so its coordinates
  // stay as they are.
  return IsSeenTurned(run) && found.GetRotation() != PageRotate::none ? found.GetDefaultMatrix() : Matrix2D();
}

// The result is the upright box around the mapped corners: after a quarter turn, a box of 30 by 10
// is 10 by 30.
Rect Map(const Matrix2D& matrix, const Rect& box) { return BoxOf(ToQuad(box, matrix)); }

void AddObjects(CommandRun& run, const Selection& objects) {
  ObjectReport report(run.page, GetView(run, run.page));
  const std::set<const PageItem*> chosen(objects.begin(), objects.end());
  for (size_t i = 0, end = 0; i < run.items->order.size(); ++i) {
    const PageItem& item = *run.items->order[i];
    // The farthest end so far is kept, so one pass tells nested choices just once. If an object at
    // place 2 ends at 6, places 2 to 5 are told, and a chosen one at 4 that ends at 5 adds
    // nothing.
    if (chosen.contains(&item)) end = std::max(end, run.items->EndOf(i));
    if (i < end && IsTold(item)) report.Add(item);
  }
  const Story* const story = run.frames.empty() ? nullptr : run.document.GetSession().FindStory(run.page);
  if (story) {
    // The quads match the story's frames by index, and a frame without a quad isn't told.
    const std::vector<std::optional<Quad>> quads = ListFrameQuads(*story, *run.items);
    for (size_t i = 0; i < quads.size(); ++i)
      if (quads[i] && std::ranges::count(run.frames, story->frames[i].item))
        report.AddFrame(*story, story->frames[i], *quads[i]);
  }
  AddXML(run.answer, "Page", report.Take());
}

void EditPage(CommandRun& run) {
  UseWebFonts(run.command);
  CommandMemory& memory = run.document.GetMemory();
  // Set anew by each "Edit Page": without the element, the choice of an earlier one doesn't last.
  // GetView may fall back on it, so this comes first.
  memory.turns_with_page = run.command.child("IgnoreRotation") && !IsYes(run.command.child("IgnoreRotation"));
  const uint32_t number = GetStartPage(run);
  const PageItems& items = run.document.GetSession().Items(number);
  memory.page_command = PrintXML(run.command, pugi::format_raw);  // with indents, many levels would take much room
  if (!items.is_complete)
    run.Warn(EditCode::invalid_data, StringPrintf("Page %u is damaged: it can't be changed", number));

  ObjectReport report(number, GetView(run, number));
  // Both tags leave out items that aren't pictures, but only "ImagesOnly" leaves out the frames of
  // text as well.
  const bool pictures_only = run.command.child("ImagesOnly") || run.command.child("ImagesAndText");
  for (const PageItem* item : items.order)
    if (IsWanted(*item, pictures_only)) report.Add(*item);
  if (!run.command.child("ImagesOnly") && items.is_complete) {
    const Story& story = GetStoryWithIds(run.document.GetSession(), number);
    const std::vector<std::optional<Quad>> quads = ListFrameQuads(story, items);
    for (size_t i = 0; i < quads.size(); ++i)
      if (quads[i]) report.AddFrame(story, story.frames[i], *quads[i]);
  }
  pugi::xml_node page = AddXML(run.answer, "Page", report.Take());
  if (!run.command.child("Output")) return;
  // The text must be taken before the node is removed. With "Output" the page goes there instead
  // of staying in the answer.
  WriteResult(run, "Output", GetAnswerText(page));
  run.answer.remove_child(page);
}

}  // namespace qox::PDF::Editor
