// Commands for colours and the width of lines. Colours are named by their numbers among the swatches.
#include <algorithm>
#include <iterator>
#include <unordered_map>
#include <unordered_set>

#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/ChosenObjects.h"
#include "editor/commands/ColourArguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/objects/FrameLook.h"
#include "editor/commands/objects/ObjectCommands.h"
#include "editor/commands/objects/PageReport.h"
#include "editor/page/edit/ItemEdits.h"
#include "editor/recognition/FrameItems.h"

namespace qox::PDF::Editor {
namespace {

// What answers tell of: groups, too, each in front of what it holds. A frame of text is one object.
struct Told {
  // for a frame, the first of its items that GetTold meets
  const PageItem* item;
  const Frame* frame;  // null for other objects
};

// Of those that the command named
template <class Visit>
void ForEachFrame(const CommandRun& run, Visit visit) {
  // A page without a story, or an identifier that names no frame, is passed over without an error,
  // so commands on other objects can come through here too.
  Story* const story = run.document.GetSession().FindStory(run.page);
  for (const uint32_t id : run.frames)
    if (const Frame* const frame = story ? FindFrame(*story, id) : nullptr) visit(*story, *frame);
}

// Goes through the stretch of the page's order that each chosen object covers, so a group comes
// before what it holds. Items that show text of a named frame become one entry, at the first of
// them. A told group with one path and three items of such a frame gives three entries: group,
// path and frame.
std::vector<Told> GetTold(const CommandRun& run) {
  std::unordered_map<uint32_t, const Frame*> texts;  // by the items that show them
  ForEachFrame(run, [&](const Story& story, const Frame& frame) {
    for (const uint32_t item : GetTextItems(story, frame, *run.items)) texts.emplace(item, &frame);
  });
  std::vector<Told> told;
  std::unordered_set<const Frame*> known;
  for (const PageItem* const chosen : run.objects) {
    const size_t begin = run.items->PlaceOf(*chosen), end = run.items->EndOf(begin);
    for (size_t i = begin; i < end; ++i) {
      const PageItem& item = *run.items->order[i];
      if (const auto text = texts.find(item.id); text != texts.end()) {
        if (known.insert(text->second).second) told.push_back({&item, text->second});
      } else if (IsTold(item) && !item.IsClipPath()) {
        told.push_back({&item, nullptr});
      }
    }
  }
  return told;
}

// The frame must come from this page's story, as those from GetTold do: the story is used here
// without a test for null.
FrameLook GetLook(const CommandRun& run, const Frame& frame) {
  return GetFrameLook(*run.document.GetSession().FindStory(run.page), frame, *run.items);
}

// 0 for what is no path
int GetPaintOperator(const PageItem& item) {
  if (item.kind != ItemKind::path) return 0;
  // A path without a paint operator is told as one that ends unpainted, a code that
  // IsPaintOperator takes back.
  return static_cast<int>(item.paint == PaintCode::none ? PaintCode::end : item.paint);
}

// Writes three lists side by side, with one number for each entry of GetTold: the n-th numbers of
// F, S and Op belong to the same object.
void AddSwatches(CommandRun& run) {
  std::string fills, strokes, operations;
  Swatches& swatches = GetCatalogue(run);
  for (const auto& [item, frame] : GetTold(run)) {
    const GState& state = *item->state;
    // Black in DeviceGray stands for what has no colour to tell, such as pictures, groups or a
    // frame without a stroke. Leaving the entry out would shift the numbers of all later objects.
    Swatch fill{ColorSpace::CreateDeviceGray(), ColorPt(0)}, stroke = fill;
    if (frame) {
      const FrameLook look = GetLook(run, *frame);
      if (look.fill.space) fill = {look.fill.space, look.fill.color};
      if (look.stroke.space) stroke = {look.stroke.space, look.stroke.color};
    } else if (item->kind == ItemKind::path) {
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
  // The range is tested before the cast, as a number too large for the code's type could be cut
  // down to one in the list.
  return code == 0 || (code > 0 && code < 256 && std::ranges::count(kCodes, static_cast<PaintCode>(code)));
}

}  // namespace

void SetColour(CommandRun& run) {
  // When the command has both S and F, only the stroke is set.
  const bool is_stroke = run.command.child("S");
  const pugi::xml_node colour = is_stroke ? run.command.child("S") : run.command.child("F");
  if (!colour) FailEdit(EditCode::syntax, "Missing S/F for colour");
  const Paint paint = GetPaint(run, colour);
  (is_stroke ? SetStroke : SetFill)(*run.items, run.objects, paint);
  ForEachFrame(run, [&](Story& story, const Frame& frame) {
    ChangeOwnLooks(story, frame, [&](Dress& dress) {
      (is_stroke ? dress.stroke : dress.fill).reset();
      // A stroke paint without a colour space also takes away the line widths that letters have of
      // their own. Setting a fill leaves those widths alone.
      if (is_stroke && !paint.space) dress.line_width.reset();
    });
  });
  AddBox(run.answer, GetChosenBox(run));
  AddSwatches(run);
}

void GetSwatches(CommandRun& run) { AddSwatches(run); }

// The n-th numbers of F, S and P go to the n-th identifier, so three identifiers need three
// numbers in each list. Lengths, paint operators and identifiers are checked before the first
// object changes, so a failure in one of these leaves the page as it was.
void SetSwatches(CommandRun& run) {
  const std::vector<uint32_t> ids = GetListedIds(run);
  // Without identifiers the command ends here: F, S and P aren't asked for, and no box is added.
  if (ids.empty()) return;
  const auto get = [&](const char* name, const char* meaning) {
    if (!run.command.child(name)) FailEdit(EditCode::missing_key, "Missing <%s> %s", name, meaning);
    const std::vector<int> numbers = GetIntegers(run.command.child(name));
    if (numbers.size() != ids.size()) FailEdit(EditCode::mismatch, "Mismatched fill/stroke count");
    return numbers;
  };
  const std::vector<int> fills = get("F", "fill-swatches"), strokes = get("S", "stroke-swatches");
  // The operators are read from P, though AddSwatches tells them as "Op".
  const std::vector<int> operations = get("P", "paint operators");
  if (!std::ranges::all_of(operations, IsPaintOperator))
    FailEdit(EditCode::invalid_argument, "Unknown paint operator in tag P");
  std::vector<Selection> chosen;
  for (const uint32_t id : ids) {
    std::vector<uint32_t> items;
    std::ranges::transform(FindById(run, id), std::back_inserter(items), &PageItem::id);
    chosen.push_back(Choose(*run.items, items, {IsYes(run.command.child("GroupWide"))}));
    if (chosen.back().empty()) FailEdit(EditCode::no_such_object, "Please check OIDs specified are valid");
  }
  Story* const story = run.document.GetSession().FindStory(run.page);
  for (size_t i = 0; i < ids.size(); ++i) {
    // The command is listed without Needs::objects, so the handler collects the objects itself.
    // Those with operator 0 are collected as well, though nothing about them changes.
    run.objects.insert(run.objects.end(), chosen[i].begin(), chosen[i].end());
    if (operations[i] == 0) continue;  // it stays as it is
    const Swatch fill = GetCatalogue(run).Get(fills[i]), stroke = GetCatalogue(run).Get(strokes[i]);
    SetFill(*run.items, chosen[i], {fill.space, fill.color});
    SetStroke(*run.items, chosen[i], {stroke.space, stroke.color});
    SetPaintCode(*run.items, chosen[i], static_cast<PaintCode>(operations[i]));
    // If the identifier names a frame, its letters give up their own fill, stroke and line width,
    // which would otherwise differ from what was just set.
    if (const Frame* const frame = story ? FindFrame(*story, ids[i]) : nullptr)
      ChangeOwnLooks(*story, *frame, [](Dress& dress) {
        dress.fill.reset();
        dress.stroke.reset();
        dress.line_width.reset();
      });
  }
  AddBox(run.answer, GetChosenBox(run));
}

void GetSwatchColour(CommandRun& run) {
  const Swatch swatch = GetSwatch(run, run.command);
  ColorPt rgb;
  // The answer is in RGB whatever the space of the swatch: one in DeviceGray gives three equal
  // numbers.
  swatch.space.Convert2RGB(swatch.color, rgb);
  AddChild(run.answer, "RGB", NumberText(rgb[0]) + ' ' + NumberText(rgb[1]) + ' ' + NumberText(rgb[2]));
}

void SetStrokeWidth(CommandRun& run) {
  const pugi::xml_node node = run.command.child("Width");
  // A missing Width counts as 0 and passes the test below. In PDF, 0 is the thinnest line that a
  // device can draw, not the lack of a line.
  const double width = node ? GetNumber(node) : 0;
  if (width < 0) FailEdit(EditCode::invalid_argument, "'%s' in tag Width", GetText(node).c_str());
  SetLineWidth(*run.items, run.objects, width);
  ForEachFrame(run, [&](Story& story, const Frame& frame) {
    ChangeOwnLooks(story, frame, [width](Dress& dress) {
      // Letters without a width of their own stay without one. Unlike the colours in SetColour, an
      // own width is overwritten here, not reset.
      if (dress.line_width) dress.line_width = width;
    });
  });
  AddBox(run.answer, GetChosenBox(run));
  AddObjects(run, run.objects);
}

void GetStrokeWidths(CommandRun& run) {
  std::string widths;
  for (const auto& [item, frame] : GetTold(run)) {
    // A frame gives -1 when the outlines of its letters differ in width; other objects give 0 when
    // they aren't stroked.
    const double width = frame ? GetLook(run, *frame).line_width : item->IsStroked() ? item->state->GetLineWidth() : 0;
    widths += NumberText(width) + ' ';
  }
  AddChild(run.answer, "StrokeWidth", widths);
}

}  // namespace qox::PDF::Editor
