// "Page BBox": where the boxes of pages lie, and what they are called.
#include <optional>

#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/objects/PageReport.h"
#include "editor/commands/render/CropMarks.h"
#include "editor/commands/render/RenderCommands.h"
#include "editor/page/PageId.h"

namespace qox::PDF::Editor {
namespace {

double GetArea(const Rect& box) { return (box.x2 - box.x1) * (box.y2 - box.y1); }

// The box around what paints something, cut to the given page box. Paths that are neither filled
// nor stroked don't count, nor do groups. Without any visible item there is no box.
std::optional<Rect> GetVisibleBox(const PageItems& items, const Rect& page) {
  std::optional<Rect> box;
  for (const PageItem* const item : items.order) {
    Rect seen;
    const bool shows = item->kind != ItemKind::group && !item->is_removed && !item->is_hidden &&
                       (item->kind != ItemKind::path || item->IsFilled() || item->IsStroked());
    if (shows && seen.IntersectRect(GetVisibleBox(*item), page)) Extend(box, seen);
  }
  return box;
}

std::optional<Rect> GetLargestClip(const PageItems& items) {
  std::optional<Rect> largest;
  for (const PageItem* const item : items.order)
    if (item->IsClipPath() && !item->is_removed)
      if (const Rect box = BoxOf(item->quad); !largest || GetArea(box) > GetArea(*largest)) largest = box;
  return largest;
}

// None: the page has no such box.
std::optional<Rect> FindBox(CommandRun& run, uint32_t number, StringRef name) {
  const Page page = run.document.Get().GetPage(number);
  const auto get = [&page](PageBox box) {
    Rect found = page.GetBox(box);
    // The corners of a box in a file may come in any order; GetArea and the comparisons below need
    // them sorted.
    found.Normalize();
    return found;
  };
  // In PDF a missing BleedBox or TrimBox stands for the crop box. Callers are to learn that the
  // page has none of its own, so its dictionary is asked for the key first.
  const auto get_own = [&](PageBox box) {
    return page.GetSDFObj()->FindObj(GetPageBoxKey(box)) ? std::optional(get(box)) : std::nullopt;
  };
  // Called only for the names that need the items, so plain boxes don't ask the session for them.
  const auto get_items = [&]() -> const PageItems& { return run.document.GetSession().Items(number); };
  if (name == "MediaBox") return get(PageBox::media);
  if (name == "BleedBox") return get_own(PageBox::bleed);
  if (name == "TrimBox") return get_own(PageBox::trim);
  if (name == "VisibleBox") return GetVisibleBox(get_items(), get(PageBox::crop));
  if (name == "AutoBleedBox") return CropMarks(get_items(), get(PageBox::media)).GetBleed();
  if (name == "AutoTrimBox") return CropMarks(get_items(), get(PageBox::media)).GetTrim();
  if (name == "LargestClipBox") return GetLargestClip(get_items());
  // What is left here is "LargestBox" or a name that isn't known, and the latter gets the crop
  // box. New names have to be tested above this line.
  if (name != "LargestBox") return get(PageBox::crop);
  Rect largest = get(PageBox::media);
  for (const PageBox box : {PageBox::crop, PageBox::bleed, PageBox::trim, PageBox::art})
    if (const Rect other = get(box); GetArea(other) > GetArea(largest)) largest = other;
  return largest;
}

void AddPage(CommandRun& run, uint32_t number) {
  const Page page = run.document.Get().GetPage(number);
  pugi::xml_node answer = run.answer.append_child("Page");
  SetAttribute(answer, "PageNum", std::to_string(number));
  // The rotation counts quarter turns, so 3 is written as 270.
  SetAttribute(answer, "Angle", std::to_string(90 * static_cast<int>(page.GetRotation())));
  const auto add_box = [&](StringRef name) {
    const std::optional<Rect> box = FindBox(run, number, name);
    pugi::xml_node child = answer.append_child("BBox");
    SetAttribute(child, "Name", name);
    // A box that the page doesn't have still gets its element with the name, but without edges.
    // Callers can thus match answers to what they asked for, in the same order.
    if (box) AddEdges(child, Map(GetView(run, number), *box));
  };
  for (const pugi::xml_node wanted : run.command.children("BBox"))
    add_box(wanted.attribute("Name") ? wanted.attribute("Name").value() : "CropBox");
  // A command that names no box at all gets the crop box, as does a BBox without a Name.
  if (!run.command.child("BBox")) add_box("CropBox");
  if (!run.document.GetMemory().settings.IsOn("DisableUID")) SetAttribute(answer, "UID", GetPageId(page));
}

}  // namespace

void PageBBox(CommandRun& run) {
  const PageSteps pages = GetPageSteps(run);
  for (uint32_t page = pages.first; page <= pages.last; page += pages.step) AddPage(run, page);
}

}  // namespace qox::PDF::Editor
