#include "forms/fdf/xfdf/XFDFActions.h"

#include <set>

#include "forms/fdf/describe/ActionEntries.h"
#include "forms/fdf/describe/Fits.h"
#include "forms/fdf/xfdf/XFDFAttributes.h"
#include "io/streams/MemoryFilter.h"
#include "pdf/doc/Action.h"
#include "pdf/doc/FileSpec.h"
#include "sdf/objects/Lookup.h"

namespace qox::FDF {

using SDF::N;
using SDF::Obj;

namespace {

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

void WriteDestination(XMLTextWriter& writer, const Obj* destination) {
  if (!destination) return;
  writer.StartElement("Dest");
  if (destination->IsArray() && destination->Size() > 1) {
    const double page = GetPageNumber(*destination);
    for (const auto& [fit, places] : kFits) {
      if (!(page > 0) || !destination->GetAt(1)->IsName(fit)) continue;
      writer.AddAttribute("Page", FormatXFDFNumber(page));
      for (size_t i = 0; i < 4 && places[i]; ++i)
        if (const std::string number = NumberAt(*destination, i + 2); !number.empty())
          writer.AddAttribute(places[i], number);
      writer.StartElement(fit);
      writer.EndElement();
    }
  } else if (destination->IsName() || destination->IsString()) {
    writer.AddAttribute("Name", WriteText(*destination));
    writer.StartElement("Named");
    writer.EndElement();
  }
  writer.EndElement();
}

void ReadDestination(const XMLNode& element, Obj& action) {
  for (const XMLNode& place : element.children) {
    if (place.name == "Named")
      if (const std::string* const name = place.FindAttribute("Name")) action.PutText(N::D, UString(StringRef(*name)));
    const std::string* const page = place.FindAttribute("Page");
    for (const auto& [fit, places] : kFits) {
      if (place.name != fit || !page) continue;
      Obj& destination = *action.PutArray(N::D);
      ReadNumbers(*page, destination);
      if (destination.Size() != 1 || destination.GetAt(0)->GetNumber() < 1) {
        action.Erase(N::D);
        return;
      }
      destination.GetAt(0)->SetNumber(destination.GetAt(0)->GetNumber() - 1);
      destination.PushBackName(fit);
      for (size_t i = 0; i < 4 && places[i]; ++i) {
        const std::string* const number = place.FindAttribute(places[i]);
        const size_t size = destination.Size();
        if (number) ReadNumbers(*number, destination);
        if (destination.Size() == size) destination.PushBackNull();
      }
    }
  }
}

// Texts that stand in one attribute each
constexpr struct { const char *type, *attribute, *key; } kTexts[] = {{"URI", "Name", "URI"}, {"Named", "Name", "N"}};

void WriteKind(XMLTextWriter& writer, const std::string& type, const Obj& action) {
  for (const auto& text : kTexts) {
    const Obj* const value = type == text.type ? SDF::FindLive(&action, text.key) : nullptr;
    if (value) writer.AddAttribute(text.attribute, WriteText(*value));
  }
  if (type == "JavaScript") {
    const Obj* const script = SDF::FindLive(&action, "JS");
    return writer.WriteTextElement(type, script ? WriteText(*script) : std::string(), true);
  }
  const Obj* const file = type == "GoToR" ? SDF::FindLive(&action, N::F) : nullptr;
  if (const Obj* const new_window = SDF::FindLive(&action, "NewWindow"); file && new_window && new_window->IsBool())
    writer.AddAttribute("NewWindow", new_window->GetBool() ? "true" : "false");
  writer.StartElement(type);
  if (file) {
    writer.AddAttribute("OriginalName", PDF::IMPL_QOX_FileSpecGetFilePath(file).ConvertToUtf8());
    writer.StartElement("File");
    writer.EndElement();
  }
  if (type.starts_with("GoTo")) WriteDestination(writer, SDF::FindLive(&action, N::D));
  writer.EndElement();
}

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
  const Obj* const fields = SDF::FindLive(&action, hides ? N::T : N::Fields);
  const Obj* const target = type == "SubmitForm" ? SDF::FindLive(&action, N::F) : nullptr;
  if ((hides && !fields) || (type == "SubmitForm" && !target)) return;
  if (fields) writer.AddAttribute("Fields", ListFields(*fields));
  if (const Obj* const flags = SDF::FindNumber(&action, N::Flags))
    writer.AddAttribute("Flags", FormatXFDFNumber(flags->GetNumber()));
  if (const Obj* const hide = hides ? SDF::FindLive(&action, N::H) : nullptr;
      hide && hide->IsBool() && !hide->GetBool())
    writer.AddAttribute("Hide", "false");
  const Obj* const url = target && target->IsDict() ? SDF::FindLive(target, N::F) : target;
  if (url && url->IsString()) writer.AddAttribute("URL", WriteText(*url));
  writer.StartElement(type);
  writer.EndElement();
}

bool IsKnown(StringRef type) {
  constexpr const char* kTypes[] = {"GoTo", "GoToR", "URI", "Named", "JavaScript"};
  return std::ranges::any_of(kTypes, [&type](const char* known) { return StringRef(known) == type; });
}

bool ReadKind(const XMLNode& element, Obj& action) {
  if (!IsKnown(element.name)) return false;
  action.PutName(N::S, SDF::Key(element.name));
  const std::string* const name = element.FindAttribute("Name");
  if (element.name == "URI" && name) action.PutString("URI", *name);
  if (element.name == "Named" && name) action.PutName(N::N, SDF::Key(*name));
  if (element.name == "JavaScript") action.PutText("JS", UString(StringRef(element.GetText())));
  if (const std::string* const window = element.FindAttribute("NewWindow"))
    action.PutBool("NewWindow", *window == "true");
  if (const XMLNode* const file = element.FindChild("File")) {
    if (const std::string* const path = file->FindAttribute("OriginalName")) {
      Obj& spec = *action.PutDict(N::F);
      spec.PutName(N::Type, "Filespec");
      spec.PutText(N::F, UString(StringRef(*path)));
    }
  }
  if (const XMLNode* const destination = element.FindChild("Dest")) ReadDestination(*destination, action);
  return true;
}

}  // namespace

void WriteXFDFActions(XMLTextWriter& writer, const Obj& first) {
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
    const bool leads = IMPL_QOX_ActionGetType(action) == PDF::ActionType::GoTo;
    if (leads && !action.GetDest().IsValid()) break;
    writer.StartElement("Action");
    if (leads) {
      writer.StartElement("GoTo");
      WriteDestination(writer, action.GetDest().GetSDFObj());
      writer.EndElement();
    } else if (const Obj* const type = SDF::FindName(node, N::S)) {
      const std::string name = type->GetName();
      if (IsKnown(name)) WriteKind(writer, name, *node);
      if (name == "Hide" || name == "ResetForm" || name == "SubmitForm") WriteFormAction(writer, name, *node);
    }
    writer.EndElement();
    node = node->IsDict() ? SDF::FindDict(node, N::Next) : nullptr;
  }
  out.Flush();
  const std::string written(reinterpret_cast<const char*>(text.GetBuffer()), text.Count());
  return written.starts_with('\n') ? written.substr(1) : written;
}

void ReadXFDFActions(const XMLNode& element, Obj& annot) {
  Obj* owner = &annot;
  for (const XMLNode& step : element.children) {
    if (step.name != "Action") continue;
    for (const XMLNode& kind : step.children) {
      const N key = owner == &annot ? N::A : N::Next;
      Obj& action = *owner->PutDict(key);
      if (ReadKind(kind, action)) {
        owner = &action;
      } else {
        owner->Erase(key);
      }
    }
  }
}

}  // namespace qox::FDF
