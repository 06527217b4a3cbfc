// "Set Text Align" and "Get Text Align": where text stands in its frame, and what may change so that it fills that. The
// frame remembers it in its mark: see FrameMarks.h.
#include <algorithm>

#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/TextArguments.h"
#include "editor/commands/text/FrameEditor.h"
#include "editor/commands/text/FrameFitting.h"
#include "editor/commands/text/TextCommands.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

using SDF::Obj;

// What may change, as the command calls it, the answer, and the mark of the frame
constexpr struct Change {
  // The name is the child of the command, answer is what "Get Text Align" calls it, and the three
  // keys are entries of the mark: whether it may change, and its limits.
  const char *name, *answer, *key, *least_key, *most_key;
  // This and the two limits below stand in for entries that the mark lacks. The limits also stand
  // in for those that a command leaves out.
  bool is_usual;
  double least, most;
} kChanges[] = {{"WordSpace", "WordSpace", "DoWordSpace", "MinWordSpace", "MaxWordSpace", true, 0, 200},
                {"CharSpace", "LetterSpace", "DoCharSpace", "MinCharSpace", "MaxCharSpace", true, -35, 50},
                {"Leading", "LeadingScale", "DoLeading", "MinLeading", "MaxLeading", true, 0.8, 1.5},
                {"ParaSpace", "SpaceAfter", "DoParaSpace", "MinParaSpace", "MaxParaSpace", false, 0, 10},
                {"FontSize", "FontSizeAdjust", "DoFontSize", "MinFontSize", "MaxFontSize", false, 0.7, 5}};
constexpr char kShrinks[] = "DoShrink", kStretches[] = "DoStretch", kOnlyOverset[] = "OnlyFitIfOverSet";

// The mark has a single flag each for shrinking and stretching, so either of the two kinds turns
// it on.
bool IsAnyOn(pugi::xml_node node) { return IsYes(node.child("FontSize")) || IsYes(node.child("Leading")); }

// Makes a new mark from a copy of the old one, as the frame shares its mark and that can't be
// changed in place. Entries that aren't set here are carried over.
std::shared_ptr<const SDF::ObjHolder> Remember(const Frame& frame, pugi::xml_node fitting) {
  SDF::ObjHolder mark(frame.mark ? (*frame.mark)->Clone() : new SDF::Dict);
  // These three flags are written each time, so a command that leaves them out resets them. The
  // changes below keep their old entries unless the command names them.
  mark->PutNumber(kShrinks, IsAnyOn(fitting.child("Shrink")));
  mark->PutNumber(kStretches, IsAnyOn(fitting.child("Stretch")));
  mark->PutNumber(kOnlyOverset, IsYes(fitting.child(kOnlyOverset)));
  for (const Change& change : kChanges)
    if (const pugi::xml_node node = fitting.child(change.name)) {
      mark->PutNumber(change.key, IsYes(node));
      // If "WordSpace" is on with a "Max" of 150 and no "Min", the mark gets 1, 0 and 150.
      mark->PutNumber(change.least_key, node.attribute("Min").as_double(change.least));
      mark->PutNumber(change.most_key, node.attribute("Max").as_double(change.most));
    }
  return std::make_shared<const SDF::ObjHolder>(std::move(mark));
}

// A frame without a mark and a mark without the entry both give the usual value.
double GetNumber(const Frame& frame, const char* key, double usual) {
  const Obj* const number = frame.mark ? SDF::FindNumber(frame.mark->get(), key) : nullptr;
  return number ? number->GetNumber() : usual;
}

const char* GetFlagText(bool is_on) { return is_on ? "true" : "false"; }

}  // namespace

// True unless the mark says 0, so also for a frame that has no mark.
bool MayLeaveRoom(const Frame& frame) { return GetNumber(frame, kOnlyOverset, 1) != 0; }

// Writes the mark in the form of the command and lets ReadFitting read that, so that a remembered
// fitting and a new one are understood by the same rules.
Fitting GetFrameFitting(const Frame& frame) {
  pugi::xml_document xml;
  pugi::xml_node fitting = xml.append_child("Fitting");
  for (const Change& change : kChanges) {
    const bool is_on = GetNumber(frame, change.key, change.is_usual) != 0;
    pugi::xml_node node = AddChild(fitting, change.name, GetFlagText(is_on));
    SetAttribute(node, "Min", NumberText(GetNumber(frame, change.least_key, change.least)));
    SetAttribute(node, "Max", NumberText(GetNumber(frame, change.most_key, change.most)));
  }
  AddChild(fitting, kOnlyOverset, GetFlagText(MayLeaveRoom(frame)));
  // The mark doesn't say whether the size or the leading was allowed, so a flag that is set comes
  // back as "FontSize".
  for (const auto& [name, key] : {std::pair("Shrink", kShrinks), std::pair("Stretch", kStretches)})
    if (GetNumber(frame, key, 0) != 0) AddChild(fitting.append_child(name), "FontSize", GetFlagText(true));
  return ReadFitting(fitting);
}

void SetTextAlign(CommandRun& run) {
  FrameEditor editor(run);
  const auto is_there = [&run](const char* name) { return static_cast<bool>(run.command.child(name)); };
  // Any one of these is enough to set the lines anew.
  const bool has_own = std::ranges::any_of(kChanges, is_there, &Change::name) || is_there("Shrink") ||
                       is_there("Stretch") || is_there(kOnlyOverset) || is_there("VAlignment");
  // The settings may stand in a "Fitting" of their own or directly in the command. If there are
  // both, "Fitting" is read and the others are not.
  const pugi::xml_node fitting = run.command.child("Fitting") ? run.command.child("Fitting") : run.command;
  // Nothing was asked for, so the text stays and there is no report.
  if (!has_own && !is_there("Fitting")) return;
  const ReflowSettings settings{.fitting = ReadFitting(fitting)};
  // The frame gets its mark before SetLines, which then breaks all of its lines by the settings of
  // this command.
  editor.FitText(Remember(editor.GetFrame(), fitting));
  editor.SetLines(settings);
  editor.Report();
}

void GetTextAlign(CommandRun& run) {
  const FrameEditor editor(run);
  const Frame& frame = editor.GetFrame();
  pugi::xml_node align = run.answer.append_child("TextAlign");
  SetAttribute(align, "Valign", std::string(1, frame.place));
  // The limits belong to this place alone. For others, the answer has just the place and the two
  // flags at the end.
  if (frame.place == 'F') {
    for (const Change& change : kChanges) {
      // A change that is off is left out of the answer instead of being listed as off.
      if (GetNumber(frame, change.key, change.is_usual) == 0) continue;
      pugi::xml_node node = align.append_child(change.answer);
      SetAttribute(node, "min", NumberText(GetNumber(frame, change.least_key, change.least)));
      SetAttribute(node, "max", NumberText(GetNumber(frame, change.most_key, change.most)));
    }
    AddChild(align, kOnlyOverset, NumberText(GetNumber(frame, kOnlyOverset, 1)));
    AddChild(align, "IfSpaceAlign", "T");
  }
  pugi::xml_node fitting = run.answer.append_child("Fitting");
  SetAttribute(fitting, "Shrink", GetFlagText(GetNumber(frame, kShrinks, 0) != 0));
  SetAttribute(fitting, "Stretch", GetFlagText(GetNumber(frame, kStretches, 0) != 0));
}

}  // namespace qox::PDF::Editor
