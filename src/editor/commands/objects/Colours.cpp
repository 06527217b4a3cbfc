// Commands for colours and the width of lines. Colours are named by their numbers among the swatches.
#include <algorithm>

#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/ChosenObjects.h"
#include "editor/commands/ColourArguments.h"
#include "editor/commands/objects/ObjectCommands.h"
#include "editor/commands/objects/PageReport.h"
#include "editor/page/edit/ItemEdits.h"

namespace qox::PDF::Editor {
namespace {

// Groups, too, each in front of what it holds
Selection GetTold(const CommandRun& run) {
  Selection told;
  for (const PageItem* const chosen : run.objects) {
    const size_t begin = run.items->PlaceOf(*chosen), end = run.items->EndOf(begin);
    for (size_t i = begin; i < end; ++i)
      if (PageItem* const item = run.items->order[i]; IsTold(*item) && !item->IsClipPath()) told.push_back(item);
  }
  return told;
}

// 0 for what is no path
int GetPaintOperator(const PageItem& item) {
  if (item.kind != ItemKind::path) return 0;
  return static_cast<int>(item.paint == PaintCode::none ? PaintCode::end : item.paint);
}

void AddSwatches(CommandRun& run) {
  std::string fills, strokes, operations;
  Swatches& swatches = GetCatalogue(run);
  for (const PageItem* const item : GetTold(run)) {
    const GState& state = *item->state;
    Swatch fill{ColorSpace::CreateDeviceGray(), ColorPt(0)}, stroke = fill;
    if (item->kind == ItemKind::path) {
      fill = {state.GetFillColorSpace(), state.GetFillColor()};
      stroke = {state.GetStrokeColorSpace(), state.GetStrokeColor()};
    }
    fills += std::to_string(swatches.GetNumber(fill)) + ' ';
    strokes += std::to_string(swatches.GetNumber(stroke)) + ' ';
    operations += std::to_string(GetPaintOperator(*item)) + ' ';
  }
  pugi::xml_node report = run.answer.append_child("Swatches");
  AddChild(report, "F", fills);
  AddChild(report, "S", strokes);
  AddChild(report, "Op", operations);
}

// Or 0, as "Get Swatches" has it for pictures and groups
bool IsPaintOperator(int code) {
  constexpr PaintCode kCodes[] = {PaintCode::fill_stroke, PaintCode::even_odd_fill_stroke,
                                  PaintCode::fill,        PaintCode::even_odd_fill,
                                  PaintCode::end,         PaintCode::stroke};
  return code == 0 || (code > 0 && code < 256 && std::ranges::count(kCodes, static_cast<PaintCode>(code)));
}

}  // namespace

void SetColour(CommandRun& run) {
  const bool is_stroke = run.command.child("S");
  const pugi::xml_node colour = is_stroke ? run.command.child("S") : run.command.child("F");
  if (!colour) FailEdit(EditCode::syntax, "Missing S/F for colour");
  const Paint paint = GetPaint(run, colour);
  (is_stroke ? SetStroke : SetFill)(*run.items, run.objects, paint);
  AddBox(run.answer, GetBox(run.objects));
  AddSwatches(run);
}

void GetSwatches(CommandRun& run) { AddSwatches(run); }

void SetSwatches(CommandRun& run) {
  const std::vector<uint32_t> ids = GetListedIds(run);
  if (ids.empty()) return;
  const auto get = [&](const char* name, const char* meaning) {
    if (!run.command.child(name)) FailEdit(EditCode::missing_key, "Missing <%s> %s", name, meaning);
    const std::vector<int> numbers = GetIntegers(run.command.child(name));
    if (numbers.size() != ids.size()) FailEdit(EditCode::mismatch, "Mismatched fill/stroke count");
    return numbers;
  };
  const std::vector<int> fills = get("F", "fill-swatches"), strokes = get("S", "stroke-swatches");
  const std::vector<int> operations = get("P", "paint operators");
  if (!std::ranges::all_of(operations, IsPaintOperator))
    FailEdit(EditCode::invalid_argument, "Unknown paint operator in tag P");
  std::vector<Selection> chosen;
  for (const uint32_t id : ids) {
    chosen.push_back(Choose(*run.items, {&id, 1}, {IsYes(run.command.child("GroupWide"))}));
    if (chosen.back().empty()) FailEdit(EditCode::no_such_object, "Please check OIDs specified are valid");
  }
  for (size_t i = 0; i < ids.size(); ++i) {
    run.objects.insert(run.objects.end(), chosen[i].begin(), chosen[i].end());
    if (operations[i] == 0) continue;  // it stays as it is
    const Swatch fill = GetCatalogue(run).Get(fills[i]), stroke = GetCatalogue(run).Get(strokes[i]);
    SetFill(*run.items, chosen[i], {fill.space, fill.color});
    SetStroke(*run.items, chosen[i], {stroke.space, stroke.color});
    SetPaintCode(*run.items, chosen[i], static_cast<PaintCode>(operations[i]));
  }
  AddBox(run.answer, GetBox(run.objects));
}

void GetSwatchColour(CommandRun& run) {
  const Swatch swatch = GetSwatch(run, run.command);
  ColorPt rgb;
  swatch.space.Convert2RGB(swatch.color, rgb);
  AddChild(run.answer, "RGB", NumberText(rgb[0]) + ' ' + NumberText(rgb[1]) + ' ' + NumberText(rgb[2]));
}

void SetStrokeWidth(CommandRun& run) {
  const pugi::xml_node node = run.command.child("Width");
  const double width = node ? GetNumber(node) : 0;
  if (width < 0) FailEdit(EditCode::invalid_argument, "'%s' in tag Width", GetText(node).c_str());
  SetLineWidth(*run.items, run.objects, width);
  AddBox(run.answer, GetBox(run.objects));
  AddObjects(run, run.objects);
}

void GetStrokeWidths(CommandRun& run) {
  std::string widths;
  for (const PageItem* const item : GetTold(run))
    widths += (item->IsStroked() ? NumberText(item->state->GetLineWidth()) : "0") + ' ';
  AddChild(run.answer, "StrokeWidth", widths);
}

}  // namespace qox::PDF::Editor
