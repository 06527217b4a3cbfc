/*
 * Converts the actions of annotations between PDF dictionaries and XFDF elements. WriteXFDFActions
 * and GetActionXFDF walk a chain of actions and leave the body of an action to WriteKind, except
 * that GetActionXFDF writes GoTo itself. ReadXFDFActions appends what ReadKind and ReadDestination
 * make of the XML to the chain that the annotation already has. Pages given as numbers count from
 * 0 in the dictionaries and from 1 in XFDF. The writer takes attributes ahead of their element, so
 * a function that may write nothing has to decide that before it adds the first one.
 */
#include "forms/fdf/xfdf/XFDFActions.h"

#include <set>

#include "base/text/XmlEscape.h"
#include "forms/fdf/describe/ActionEntries.h"
#include "forms/fdf/describe/DestinationFits.h"
#include "forms/fdf/xfdf/XFDFAttributes.h"
#include "io/streams/MemoryFilter.h"
#include "pdf/doc/Action.h"
#include "pdf/doc/FileSpec.h"
#include "sdf/objects/Lookup.h"
#include "sdf/trees/Scripts.h"

namespace qox::FDF {

using SDF::N;
using SDF::Obj;

namespace {

// Empty when the array is too short or has something else there, such as null. The caller then
// leaves the attribute out.
std::string NumberAt(const Obj& array, size_t index) {
  const Obj* const value = index < array.Size() ? array.GetAt(index) : nullptr;
  return value && value->IsNumber() ? FormatXFDFNumber(value->GetNumber()) : std::string();
}

// From 1; 0 when there is no such page. FDF documents have the number, others the page itself.
double GetPageNumber(const Obj& destination) {
  const Obj& page = *destination.GetAt(0);
  return page.IsNumber() ? page.GetNumber() + 1
                         : PDF::Destination(const_cast<Obj*>(&destination)).GetTargetPageNumber();
}

// The way in which the destination shows its page; null when it leads nowhere.
const Fit* FindFit(const Obj& destination) {
  // The size is tested before GetPageNumber reads entry 0. The negated comparison also turns away
  // a page number that is NaN.
  if (!destination.IsArray() || destination.Size() < 2 || !(GetPageNumber(destination) > 0)) return nullptr;
  const auto found =
      std::ranges::find_if(kFits, [&](const Fit& fit) { return destination.GetAt(1)->IsName(fit.name); });
  return found == std::end(kFits) ? nullptr : found;
}

void WriteDestination(XMLTextWriter& writer, const Obj* destination) {
  const Fit* const fit = destination ? FindFit(*destination) : nullptr;
  // Besides an array with a known fit, a name or a string will do, as the name of a destination.
  // For the rest no Dest element is written.
  if (!fit && !(destination && (destination->IsName() || destination->IsString()))) return;
  writer.StartElement("Dest");
  if (fit) {
    writer.AddAttribute("Page", FormatXFDFNumber(GetPageNumber(*destination)));
    // The places of a fit follow the page and the fit in the array, hence i + 2; a null ends a
    // shorter list. For a fit with three places, the array 4, fit, 10, null, 2 gives Page 5, the
    // first place 10 and the third 2, and the second gets no attribute.
    for (size_t i = 0; i < 4 && fit->places[i]; ++i)
      if (const std::string number = NumberAt(*destination, i + 2); !number.empty())
        writer.AddAttribute(fit->places[i], number);
  } else {
    writer.AddAttribute("Name", WriteText(*destination));
  }
  writer.StartElement(fit ? fit->name : "Named");
  writer.EndElement();
  writer.EndElement();
}

// The element is a Dest, or the action itself when the place stands in it directly. In both cases
// the place is a child, named after its fit or Named.
void ReadDestination(const XMLNode& element, Obj& action) {
  for (const XMLNode& place : element.children) {
    if (place.name == "Named")
      if (const std::string* const name = place.FindAttribute("Name")) action.PutText(N::D, UString(StringRef(*name)));
    const std::string* const page = place.FindAttribute("Page");
    for (const auto& [fit, places] : kFits) {
      if (place.name != fit || !page) continue;
      Obj& destination = *action.PutArray(N::D);
      ReadNumbers(*page, destination);
      // The page has to be exactly one number from 1 on. Otherwise the array just begun is taken
      // out again, so that no half-made destination stays behind.
      if (destination.Size() != 1 || destination.GetAt(0)->GetNumber() < 1) {
        action.Erase(N::D);
        return;
      }
      // Back to counting from 0: Page 5 is stored as 4.
      destination.GetAt(0)->SetNumber(destination.GetAt(0)->GetNumber() - 1);
      destination.PushBackName(fit);
      for (size_t i = 0; i < 4 && places[i]; ++i) {
        const std::string* const number = place.FindAttribute(places[i]);
        const size_t size = destination.Size();
        if (number) ReadNumbers(*number, destination);
        // A place that is missing, or that yields no number, is filled with null. Without it the
        // numbers after it would move up and be taken for other places.
        if (destination.Size() == size) destination.PushBackNull();
      }
    }
  }
}

// Texts that stand in one attribute each
constexpr struct { const char *type, *attribute, *key; } kTexts[] = {{"URI", "Name", "URI"}, {"Named", "Name", "N"}};

// Joined with commas, as ReadFormAction splits them. A single field may stand without an array
// around it.
std::string ListFields(const Obj& fields) {
  if (!fields.IsArray()) return GetFieldName(fields).ConvertToUtf8();
  std::string names;
  for (size_t i = 0; i < fields.Size(); ++i)
    names.append(i > 0 ? "," : "") += GetFieldName(*fields.GetAt(i)).ConvertToUtf8();
  return names;
}

// Actions on the fields of a form, which links don't have
void WriteFormAction(XMLTextWriter& writer, const std::string& type, const Obj& action) {
  const bool hides = type == "Hide";
  // Hide keeps its fields under T, the other two under Fields.
  const Obj* const fields = SDF::FindLive(&action, hides ? N::T : N::Fields);
  const Obj* const target = type == "SubmitForm" ? SDF::FindLive(&action, N::F) : nullptr;
  // Hide needs fields and SubmitForm a target. ResetForm does without either.
  if ((hides && !fields) || (type == "SubmitForm" && !target)) return;
  if (fields) writer.AddAttribute("Fields", ListFields(*fields));
  if (const Obj* const flags = SDF::FindNumber(&action, N::Flags))
    writer.AddAttribute("Flags", FormatXFDFNumber(flags->GetNumber()));
  // Hiding is the default in PDF, so only the opposite is written.
  if (const Obj* const hide = hides ? SDF::FindLive(&action, N::H) : nullptr;
      hide && hide->IsBool() && !hide->GetBool())
    writer.AddAttribute("Hide", "false");
  // The target is the address itself or a file specification that has it under F.
  const Obj* const url = target && target->IsDict() ? SDF::FindLive(target, N::F) : target;
  if (url && url->IsString()) writer.AddAttribute("URL", WriteText(*url));
  writer.StartElement(type);
  writer.EndElement();
}

// An embedded file within others:  /T << /R /C or /P  /N (its name)  /P (page)  /A (annotation)  /T (the next) >>
constexpr size_t kMostTargets = 100;
constexpr struct {
  const char *key, *text, *number;
} kTargetEntries[] = {{"N", "FileName", nullptr}, {"P", "NamedDest", "Page"}, {"A", "AnnotName", "Annot"}};
void WriteTarget(XMLTextWriter& writer, const Obj* target, size_t depth = 0) {
  // The limit also ends a chain of targets that leads back into itself.
  if (!target || depth == kMostTargets) return;
  writer.StartElement("Target");
  for (const auto& [key, name, number] : kTargetEntries) {
    const Obj* const value = SDF::FindLive(target, key);
    if (value && value->IsString()) writer.AddAttribute(name, WriteText(*value));
    if (value && value->IsNumber() && number) writer.AddAttribute(number, FormatXFDFNumber(value->GetNumber()));
  }
  writer.StartElement(SDF::HasName(target, N::R, "P") ? "Parent" : "Child");
  writer.EndElement();
  // The next level goes inside the Target of this one, after its Child or Parent.
  WriteTarget(writer, SDF::FindDict(target, N::T), depth + 1);
  writer.EndElement();
}

// Levels stand within each other, or one after the other.
void ReadTarget(const XMLNode& element, Obj*& owner) {
  if (element.name == "Child" || element.name == "Parent") {
    owner = owner->PutDict(N::T);
    owner->PutName(N::R, element.name == "Child" ? "C" : "P");
    for (const auto& [key, name, number] : kTargetEntries) {
      // The text wins when an element has both, for instance NamedDest over Page, because the two
      // share one key.
      if (const std::string* const text = element.FindAttribute(name)) {
        owner->PutText(key, UString(StringRef(*text)));
      } else if (const std::string* const value = number ? element.FindAttribute(number) : nullptr) {
        owner->PutNumber(key, ReadNumber(*value));
      }
    }
  }
  for (const XMLNode& child : element.children)
    if (child.name == "Target" || child.name == "Child" || child.name == "Parent") ReadTarget(child, owner);
}

// The types double as element names in both directions. A type added here also needs its handling
// in WriteKind and ReadKind.
bool IsKnown(StringRef type) {
  constexpr const char* kTypes[] = {"GoTo",       "GoToR", "GoToE",     "URI",       "Named",
                                    "JavaScript", "Hide",  "ResetForm", "SubmitForm"};
  return std::ranges::any_of(kTypes, [&type](const char* known) { return StringRef(known) == type; });
}

void WriteKind(XMLTextWriter& writer, const std::string& type, const Obj& action) {
  if (type == "Hide" || type == "ResetForm" || type == "SubmitForm") return WriteFormAction(writer, type, action);
  if (type == "JavaScript") {
    const SDF::Str script(SDF::GetObjText(SDF::FindLive(&action, N::JS)));
    return writer.WriteTextElement(type, WriteText(script), true);
  }
  for (const auto& text : kTexts) {
    const Obj* const value = type == text.type ? SDF::FindLive(&action, text.key) : nullptr;
    if (value) writer.AddAttribute(text.attribute, WriteText(*value));
  }
  // File and window matter for destinations in other files, so a plain GoTo is written without
  // them.
  const bool leads_out = type == "GoToR" || type == "GoToE";
  const Obj* const file = leads_out ? SDF::FindLive(&action, N::F) : nullptr;
  if (const Obj* const window = SDF::FindLive(&action, "NewWindow"); leads_out && window && window->IsBool())
    writer.AddAttribute("NewWindow", window->GetBool() ? "true" : "false");
  writer.StartElement(type);
  if (file) {
    writer.AddAttribute("OriginalName", ToXMLSafeUtf8(PDF::FileSpec::GetFilePath(file).View()));
    writer.StartElement("File");
    writer.EndElement();
  }
  if (type == "GoToE") WriteTarget(writer, SDF::FindDict(&action, N::T));
  // Covers GoTo, GoToR and GoToE.
  if (type.starts_with("GoTo")) WriteDestination(writer, SDF::FindLive(&action, N::D));
  writer.EndElement();
}

// Called for every known type, not just the three form actions; what it does depends on the
// attributes that are there.
void ReadFormAction(const XMLNode& element, Obj& action) {
  const bool hides = element.name == "Hide";
  if (const std::string* const names = element.FindAttribute("Fields")) {
    Obj& fields = *action.PutArray(hides ? N::T : N::Fields);
    // Empty parts are skipped, so a,,b names two fields.
    for (const StringRef name : StringRef(*names).Split(','))
      if (!name.empty()) fields.PushBackText(UString(name));
  }
  if (const std::string* const flags = element.FindAttribute("Flags")) action.PutNumber(N::Flags, ReadNumber(*flags));
  // Anything but the exact text false counts as true.
  if (const std::string* const hide = element.FindAttribute("Hide")) action.PutBool(N::H, *hide != "false");
  if (const std::string* const url = element.FindAttribute("URL")) {
    // The address is stored as a file specification with FS set to URL, one of the two forms that
    // WriteFormAction accepts.
    Obj& address = *action.PutDict(N::F);
    address.PutText(N::F, UString(StringRef(*url)));
    address.PutName("FS", "URL");
  }
}

bool ReadKind(const XMLNode& element, Obj& action) {
  // False tells the caller to drop the dictionary it has made for this element.
  if (!IsKnown(element.name)) return false;
  action.PutName(N::S, SDF::Key(element.name));
  const std::string* const name = element.FindAttribute("Name");
  if (element.name == "URI" && name) action.PutText("URI", UString(StringRef(*name)));
  if (element.name == "Named" && name) action.PutName(N::N, SDF::Key(*name));
  if (element.name == "JavaScript") action.PutText("JS", UString(StringRef(element.GetText())));
  ReadFormAction(element, action);
  for (const char* const key : {"NewWindow", "IsMap"}) {
    const std::string* const text = element.FindAttribute(key);
    bool is_on = false;
    // A text that doesn't parse as a boolean leaves the key unset.
    if (text && StringRef(*text).ParseBool(&is_on)) action.PutBool(key, is_on);
  }
  if (const XMLNode* const file = element.FindChild("File")) {
    if (const std::string* const path = file->FindAttribute("OriginalName")) {
      Obj& spec = *action.PutDict(N::F);
      spec.PutName(N::Type, "Filespec");
      spec.PutText(N::F, UString(StringRef(*path)));
    }
  }
  if (element.name == "GoToE") {
    // Starts at the action, so the first level becomes its T.
    Obj* target = &action;
    ReadTarget(element, target);
  }
  // The place stands in an element of its own, or not.
  const XMLNode* const destination = element.FindChild("Dest");
  if (element.name.starts_with("GoTo")) ReadDestination(destination ? *destination : element, action);
  return true;
}

}  // namespace

void WriteXFDFActions(XMLTextWriter& writer, const Obj& first) {
  // Collected first, so that OnActivation isn't started when there is nothing to put in it.
  // Actions of other types are left out, but the walk goes on through them; the set ends it when
  // the chain loops.
  std::vector<const Obj*> known;
  std::set<const Obj*> seen;
  for (const Obj* action = &first; action && seen.insert(action).second; action = SDF::FindDict(action, N::Next))
    if (const Obj* const type = SDF::FindName(action, N::S); type && IsKnown(type->GetName())) known.push_back(action);
  if (known.empty()) return;
  writer.StartElement("OnActivation");
  for (const Obj* const action : known) {
    writer.AddAttribute("Trigger", "U");
    writer.StartElement("Action");
    WriteKind(writer, SDF::FindName(action, N::S)->GetName(), *action);
    writer.EndElement();
  }
  writer.EndElement();
}

std::string GetActionXFDF(const Obj& first) {
  Filters::MemoryFilter text(1024, false);
  Filters::FilterWriter out(text);
  XMLTextWriter writer(out, true, true);
  std::set<const Obj*> seen;
  for (const Obj* node = &first; node && !node->IsFree() && seen.insert(node).second;) {
    const PDF::Action action(const_cast<Obj*>(node));
    const bool leads = action.GetType() == PDF::ActionType::GoTo;
    // A GoTo that leads nowhere ends the text here, along with what follows it in the chain. An
    // action of an unknown type, in contrast, leaves an empty Action and the walk goes on.
    if (leads && !action.GetDest().IsValid()) break;
    writer.StartElement("Action");
    if (leads) {
      writer.StartElement("GoTo");
      WriteDestination(writer, action.GetDest().GetSDFObj());
      writer.EndElement();
    } else if (const Obj* const type = SDF::FindName(node, N::S)) {
      const std::string name = type->GetName();
      if (IsKnown(name)) WriteKind(writer, name, *node);
    }
    writer.EndElement();
    // The first object need not be a dictionary; then there is no chain to follow.
    node = node->IsDict() ? SDF::FindDict(node, N::Next) : nullptr;
  }
  // The buffer is read next, so what the FilterWriter still holds has to reach it first.
  out.Flush();
  const std::string written(reinterpret_cast<const char*>(text.GetBuffer()), text.Count());
  return written.starts_with('\n') ? written.substr(1) : written;
}

void ReadXFDFActions(const XMLNode& element, Obj& annot) {
  // Goes to the last action of the chain, whose link is A in the annotation and Next in an action.
  // New actions are hung on there: with one action present, two more become its Next and the Next
  // of that.
  Obj* owner = &annot;
  while (Obj* const last = SDF::FindDict(owner, owner == &annot ? N::A : N::Next)) owner = last;
  const auto add = [&](const auto& read) {
    const N key = owner == &annot ? N::A : N::Next;
    Obj& action = *owner->PutDict(key);
    // The dictionary has to be in place before it is filled. The owner moves on only when that
    // worked; otherwise the new entry is erased and the next action takes its place in the chain.
    if (read(action)) {
      owner = &action;
    } else {
      owner->Erase(key);
    }
  };
  const auto go_to = [&](const XMLNode& place) {
    add([&](Obj& action) {
      action.PutName(N::S, "GoTo");
      ReadDestination(place, action);
      return true;
    });
  };
  // The element may be a single Dest or Action, or one that holds several of them, such as
  // OnActivation.
  if (element.name == "Dest") return go_to(element);
  const auto read_kinds = [&](const XMLNode& step) {
    for (const XMLNode& kind : step.children) add([&kind](Obj& action) { return ReadKind(kind, action); });
  };
  if (element.name == "Action") return read_kinds(element);
  for (const XMLNode& step : element.children) {
    if (step.name == "Action") read_kinds(step);
    if (step.name == "Dest") go_to(step);
  }
}

}  // namespace qox::FDF
