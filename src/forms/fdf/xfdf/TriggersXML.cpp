/*
 * Turns the lists of actions that a form's description keeps per trigger into nested XML elements
 * and back. WriteTriggers opens an element for a trigger and hands the entries of its array to
 * WriteAction, which picks a row of kActions by the entry's Name; ReadTriggers and ReadAction go
 * the same way in reverse. Both directions share the attribute tables, so a change there affects
 * reading and writing alike. The writer takes attributes before the element they belong to, hence
 * AddAttribute comes ahead of StartElement.
 */
#include "forms/fdf/xfdf/TriggersXML.h"

#include "base/text/XmlEscape.h"
#include "forms/fdf/xfdf/EntryAttributes.h"
#include "forms/fdf/xfdf/XFDFAttributes.h"
#include "sdf/objects/Lookup.h"

namespace qox::FDF {

using SDF::N;
using SDF::Obj;
using A = EntryAttribute;

namespace {

constexpr A kPlace[] = {{"fit", "Fit", A::name, "Fit"},  {"page", "Page", A::number, nullptr},
                        {"top", "Top", A::number},       {"left", "Left", A::number},
                        {"bottom", "Bottom", A::number}, {"right", "Right", A::number},
                        {"zoom", "Zoom", A::number}};

constexpr A kReset[] = {{"exclude", "Exclude", A::boolean, nullptr}};
constexpr A kSubmit[] = {{"url", "URL", A::text, nullptr},
                         {"format", "Format", A::name, nullptr},
                         {"method", "Method", A::name, "POST"},
                         {"flags", "Flags", A::names},
                         {"exclude", "Exclude", A::boolean, "false"}};
constexpr A kRemote[] = {{"NewWindow", "NewWindow", A::boolean}};
constexpr A kURI[] = {{"uri", "URI", A::text, nullptr}};
constexpr A kHide[] = {{"hide", "Hide", A::boolean, "true"}};
// The entry's Name already holds the kind of action, so the name of the named action goes under
// the key Action.
constexpr A kNamed[] = {{"name", "Action", A::name, nullptr}};
// A row pairs the XML element with the value of Name in the entry. The names differ from row to
// row, so an entry matches one row at most. For JavaScript the name is also the key that holds the
// script.
constexpr struct {
  const char *element, *name;
  std::span<const A> attributes;
} kActions[] = {{"javascript", "JavaScript", {}},
                {"reset-form", "ResetForm", kReset},
                {"submit-form", "SubmitForm", kSubmit},
                {"goto", "GoTo", {}},
                {"GoToR", "GoToR", kRemote},
                {"uri", "URI", kURI},
                {"hide", "Hide", kHide},
                {"named", "Named", kNamed}};

void WritePlace(XMLTextWriter& writer, const Obj& place) {
  // A dictionary becomes attributes such as page and fit; anything else is taken as the name of a
  // destination.
  if (place.IsDict()) return WriteEmpty(writer, "dest", &place, kPlace);
  writer.AddAttribute("Name", WriteText(place));
  writer.StartElement("dest");
  writer.EndElement();
}

void WriteAction(XMLTextWriter& writer, const Obj& entry) {
  for (const auto& [element, name, attributes] : kActions) {
    if (!SDF::HasName(&entry, "Name", name)) continue;
    const Obj* const place = SDF::FindLive(&entry, "Dest");
    // Covers GoTo and GoToR. The return has to come before WriteEntries, or the attributes would
    // be left waiting for an element that isn't started here.
    if (std::string_view(name).starts_with("GoTo") && !place) return;
    if (std::string_view(name) == "JavaScript")
      return writer.WriteTextElement(element, ToXMLSafeUtf8(SDF::FindText(&entry, name).View()), true);
    WriteEntries(writer, &entry, attributes);
    writer.StartElement(element);
    if (const Obj* const file = SDF::FindLive(&entry, N::F)) {
      writer.AddAttribute("OriginalName", WriteText(*file));
      writer.StartElement("file");
      writer.EndElement();
    }
    if (place) WritePlace(writer, *place);
    if (const Obj* const fields = SDF::FindArray(&entry, "Fields")) WriteFieldNames(writer, "fields", *fields);
    writer.EndElement();
  }
}

void ReadAction(const XMLNode& element, Obj& list) {
  for (const auto& [known, name, attributes] : kActions) {
    // Either spelling will do: goto and GoTo both give an entry named GoTo. An element that fits
    // no row adds nothing to the list.
    if (element.name != known && element.name != name) continue;
    Obj& entry = *list.PushBackDict();
    entry.PutName("Name", name);
    ReadEntries(element, entry, attributes);
    if (std::string_view(name) == "JavaScript") entry.PutText(name, UString(StringRef(element.GetText())));
    // The path is taken from the first attribute, whatever it is called.
    if (const XMLNode* const file = element.FindChild("file"); file && !file->attributes.empty())
      entry.PutText(N::F, UString(StringRef(file->attributes[0].value)));
    if (const XMLNode* const fields = element.FindChild("fields")) ReadFieldNames(*fields, *entry.PutArray("Fields"));
    const XMLNode* const place = element.FindChild("dest");
    const std::string* const named = place ? place->FindAttribute("Name") : nullptr;
    // With a Name the destination is stored as a text, and the other attributes of dest are
    // ignored.
    if (named) {
      entry.PutText("Dest", UString(StringRef(*named)));
    } else if (place) {
      ReadEntries(*place, *entry.PutDict("Dest"), kPlace);
    }
    return;
  }
}

}  // namespace

void WriteFieldNames(XMLTextWriter& writer, const char* element, const Obj& names) {
  writer.StartElement(element);
  for (size_t i = 0; i < names.Size(); ++i) {
    writer.AddAttribute("name", WriteText(*names.GetAt(i)));
    writer.StartElement("ffield");
    writer.EndElement();
  }
  writer.EndElement();
}
void ReadFieldNames(const XMLNode& element, Obj& names) {
  // Goes by the name attribute alone, not by the element being an ffield; children without it are
  // skipped.
  for (const XMLNode& field : element.children)
    if (const std::string* const name = field.FindAttribute("name")) names.PushBackText(UString(StringRef(*name)));
}

void WriteTriggers(XMLTextWriter& writer, const char* element, const Obj* triggers) {
  if (!triggers || !triggers->IsDict() || triggers->Size() == 0) return;
  writer.StartElement(element);
  for (const SDF::DictEntry trigger : triggers->Entries()) {
    writer.AddAttribute("trigger", WriteText(*trigger.key));
    writer.StartElement("action");
    // A value that is no array still gives its action element, though an empty one.
    for (size_t i = 0; trigger.value->IsArray() && i < trigger.value->Size(); ++i)
      WriteAction(writer, *trigger.value->GetAt(i));
    writer.EndElement();
  }
  writer.EndElement();
}
void ReadTriggers(const XMLNode& element, Obj& triggers) {
  for (const XMLNode& action : element.children) {
    const std::string* const trigger = action.name == "action" ? action.FindAttribute("trigger") : nullptr;
    if (!trigger) continue;
    // The array is made before the steps are read, so a trigger without a known step stays, with
    // an empty list.
    Obj& list = *triggers.PutArray(*trigger);
    for (const XMLNode& step : action.children) ReadAction(step, list);
  }
}

}  // namespace qox::FDF
