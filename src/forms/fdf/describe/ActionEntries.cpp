/*
 * Translates actions between PDF dictionaries and entries that name pages by number and fields by
 * name. DescribeTriggers sorts the events of an object and has DescribeActions flatten the chain
 * of each into a list; DescribeAction then fills an entry by its type. RestoreTriggers and
 * RestoreActions go the other way and link the entries of a list through /Next again. Both
 * directions share the tables of flags and formats here and the fits of destinations, so a change
 * to a table affects reading and writing alike.
 */
#include "forms/fdf/describe/ActionEntries.h"

#include <algorithm>
#include <set>

#include "forms/fdf/describe/DestinationFits.h"
#include "forms/fdf/describe/FlagNames.h"
#include "pdf/doc/Action.h"
#include "pdf/doc/FileSpec.h"
#include "pdf/field/Field.h"
#include "sdf/objects/Lookup.h"
#include "sdf/trees/Scripts.h"

namespace qox::FDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr size_t kMostActions = 1000;  // of one trigger: damaged ones may lead to each other in many ways

// Formats are searched in the order of kFormats, and the first match wins: with the bits of both
// PDF and XFDF set, the format is PDF. The entry with bit 0 matches anything, so it has to stay
// last; it also guarantees that the search finds something.
constexpr uint32_t kExclude = 1, kHTML = 1u << 2, kGet = 1u << 3, kXFDF = 1u << 5, kPDF = 1u << 8;
constexpr struct {
  uint32_t bit;
  const char* name;
} kSubmitFlags[] = {{1u << 1, "IncludeNoValueFields"},
                    {1u << 4, "SubmitCoordinates"},
                    {1u << 6, "IncludeAppendSaves"},
                    {1u << 7, "IncludeAnnotations"},
                    {1u << 9, "CanonicalFormat"},
                    {1u << 10, "ExclNonUserAnnots"},
                    {1u << 11, "ExclFKey"},
                    {1u << 13, "EmbedForm"}},
  kFormats[] = {{kPDF, "PDF"}, {kXFDF, "XFDF"}, {kHTML, "HTML"}, {0, "FDF"}};

uint32_t GetFlags(const Obj& action) {
  const Obj* const flags = SDF::FindNumber(&action, N::Flags);
  // Going through int64_t keeps negative numbers defined: -1 becomes a value with all 32 bits set,
  // whereas a direct cast of a negative double to an unsigned type is undefined.
  return flags ? static_cast<uint32_t>(static_cast<int64_t>(flags->GetNumber())) : 0;
}
// A missing flag counts as off, and so does one that is not a boolean.
bool IsOn(const Obj* flag) { return flag && flag->IsBool() && flag->GetBool(); }

// The number that stands for one that a destination leaves out: the corner of the page where reading begins, or ends.
double GetCorner(PDF::Page page, std::string_view place) {
  // A zoom of 0 means that the viewer keeps its present one.
  if (place == "Zoom") return 0;
  double x = 0, y = 0;
  if (place == "Right" || place == "Bottom") {
    x = page.GetPageWidth();
    y = page.GetPageHeight();
  }
  // The corner is taken in the page's displayed space, with y going down, and mapped back to PDF
  // coordinates. An unturned page of 612 x 792 at the origin gives Left 0 and Top 792, or Right
  // 612 and Bottom 0.
  page.GetDefaultMatrix(true).Inverse().Mult(&x, &y);
  return place == "Left" || place == "Right" ? x : y;
}

// Pages of other files are only numbers here: their corners are unknown.
void DescribeDestination(const Obj& action, bool is_elsewhere, Obj& entry) {
  const PDF::Destination destination = PDF::Action(const_cast<Obj*>(&action)).GetDest();
  const Obj* const array = destination.IsValid() ? destination.GetExplicitDestObj() : nullptr;
  if (!array || array->Size() < 1) return;
  const bool has_number = array->GetAt(0)->IsNumber();
  // A number in the array counts from 0 and is raised by one; GetTargetPageNumber counts from 1
  // already.
  const double number = has_number ? array->GetAt(0)->GetNumber() + 1 : destination.GetTargetPageNumber();
  // Written this way round, the test also stops a number that is NaN.
  if (!(number >= 1)) return;
  const PDF::Page page(is_elsewhere ? nullptr : destination.GetPage());
  const auto find = [array](size_t place) {
    // The page and the name of the fit come first in the array, so the numbers start at index 2.
    const Obj* const value = place + 2 < array->Size() ? array->GetAt(place + 2) : nullptr;
    return value && value->IsNumber() ? value : nullptr;
  };
  Obj& target = *entry.PutDict("Dest");
  target.PutNumber("Page", number);
  for (const Fit& fit : kFits) {
    if (array->Size() < 2 || !array->GetAt(1)->IsName(fit.name)) continue;
    bool is_known = true;
    // A missing number can be filled in from the page's corner when the page is at hand. Without
    // it the whole fit is given up for a plain one: [3 /FitH null] in another file becomes page 4
    // with /Fit and no /Top.
    for (size_t i = 0; i < 4 && fit.places[i]; ++i) is_known = is_known && (page.IsValid() || find(i));
    target.PutName("Fit", is_known ? fit.name : "Fit");
    for (size_t i = 0; is_known && i < 4 && fit.places[i]; ++i)
      target.PutNumber(fit.places[i], find(i) ? find(i)->GetNumber() : GetCorner(page, fit.places[i]));
  }
}

void DescribeRemote(const Obj& action, Obj& entry) {
  const Obj* const place = SDF::FindLive(&action, N::D);
  // A named destination can't be looked up here, as it belongs to the other file, so the name
  // itself is kept as text.
  if (place && (place->IsName() || place->IsString())) {
    entry.PutText("Dest",
                  place->IsName() ? UString(place->GetName(), UString::e_src_escaped_bytes) : place->GetAsPDFText());
  } else {
    DescribeDestination(action, true, entry);
  }
  if (const Obj* const file = SDF::FindLive(&action, N::F)) entry.PutText(N::F, PDF::FileSpec::GetFilePath(file));
  if (const Obj* const window = SDF::FindLive(&action, "NewWindow"); window && window->IsBool())
    entry.PutBool("NewWindow", window->GetBool());
}

void DescribeFields(const Obj* fields, Obj& entry) {
  if (fields) PutFieldNames(*fields, entry, N::Fields);
}

void DescribeSubmit(const Obj& action, Obj& entry) {
  const uint32_t flags = GetFlags(action);
  DescribeFields(SDF::FindLive(&action, N::Fields), entry);
  const Obj* address = SDF::FindLive(&action, N::F);
  // The address is either a string or a file specification that has the string in its own /F.
  if (address && address->IsDict()) address = SDF::FindLive(address, N::F);
  entry.PutText("URL", address && address->IsString() ? address->GetAsPDFText() : UString());
  entry.PutName("Method", flags & kGet ? "GET" : "POST");
  Obj& names = *entry.PutArray("Flags");
  for (const auto& flag : kSubmitFlags)
    if (flags & flag.bit) names.PushBackName(flag.name);
  entry.PutBool("Exclude", flags & kExclude);
  const auto format = std::ranges::find_if(kFormats, [flags](const auto& it) { return !it.bit || flags & it.bit; });
  entry.PutName("Format", format->name);
}

void DescribeAction(const Obj& action, Obj& entry) {
  const PDF::ActionType type = PDF::Action(const_cast<Obj*>(&action)).GetType();
  const auto find = [&action](N key) { return SDF::FindLive(&action, key); };
  if (type == PDF::ActionType::GoTo) {
    DescribeDestination(action, false, entry);
  } else if (type == PDF::ActionType::GoToR) {
    DescribeRemote(action, entry);
  } else if (type == PDF::ActionType::URI) {
    entry.PutText("URI", SDF::FindText(&action, "URI"));
  } else if (type == PDF::ActionType::Named) {
    const Obj* const name = SDF::FindName(&action, N::N);
    entry.PutName("Action", name ? name->GetName() : "");
  } else if (type == PDF::ActionType::JavaScript) {
    entry.PutText("JavaScript", SDF::GetObjText(find(N::JS)));
  } else if (type == PDF::ActionType::Hide) {
    // The list is there even when the action has no /T; DescribeFields puts a filled one in its
    // place.
    entry.PutArray("Fields");
    DescribeFields(find(N::T), entry);
    // A missing /H means hiding, which is the default in PDF.
    entry.PutBool("Hide", !find(N::H) || IsOn(find(N::H)));
  } else if (type == PDF::ActionType::SubmitForm) {
    DescribeSubmit(action, entry);
  } else if (type == PDF::ActionType::ResetForm) {
    DescribeFields(find(N::Fields), entry);
    entry.PutBool("Exclude", GetFlags(action) & kExclude);
  }
}

bool IsOfFields(StringRef event) {
  constexpr std::string_view kOfFields[] = {"C", "K", "V", "F"};
  return std::ranges::find(kOfFields, event.View()) != std::end(kOfFields);
}

void RestoreDestination(const Obj& place, Obj& action) {
  // A text is the name of a destination and is stored as such. A page below 1 gives no destination
  // array.
  if (place.IsString()) action.PutText(N::D, place.GetAsPDFText());
  const Obj* const page = SDF::FindNumber(&place, "Page");
  if (!page || page->GetNumber() < 1) return;
  Obj& destination = *action.PutArray(N::D);
  // Pages in entries start at 1, those in the array at 0.
  destination.PushBackNumber(page->GetNumber() - 1);
  for (const Fit& fit : kFits) {
    if (!SDF::HasName(&place, "Fit", fit.name)) continue;
    destination.PushBackName(fit.name);
    for (size_t i = 0; i < 4 && fit.places[i]; ++i) {
      if (const Obj* const number = SDF::FindNumber(&place, fit.places[i])) {
        destination.PushBackNumber(number->GetNumber());
      } else {
        // The numbers are known by their position, so a missing one needs a null to hold its
        // place: /XYZ with nothing but Top 792 becomes [0 /XYZ null 792 null] for page 1.
        destination.PushBackNull();
      }
    }
  }
  // Only the page was written, as no known fit was named; the array still needs one.
  if (destination.Size() == 1) destination.PushBackName("Fit");
}

void RestoreSubmit(const Obj& entry, Obj& action) {
  // The URL goes into a file specification with the file system /URL, the form that DescribeSubmit
  // also unpacks.
  Obj& address = *action.PutDict(N::F);
  address.PutText(N::F, SDF::FindText(&entry, "URL"));
  address.PutName("FS", "URL");
  uint32_t flags = IsOn(SDF::FindLive(&entry, "Exclude")) ? kExclude : 0;
  if (SDF::HasName(&entry, "Method", "GET")) flags |= kGet;
  for (const auto& format : kFormats)
    if (SDF::HasName(&entry, "Format", format.name)) flags |= format.bit;
  for (const auto& flag : kSubmitFlags)
    if (HasNamedFlag(SDF::FindArray(&entry, "Flags"), flag.name)) flags |= flag.bit;
  action.PutNumber(N::Flags, flags);
}

// Entries of other kinds have nothing but a name, which is too little to make an action of.
bool CanRestore(const Obj& entry) {
  constexpr const char* kKinds[] = {"GoTo", "GoToR", "URI", "Hide", "Named", "SubmitForm", "ResetForm", "JavaScript"};
  const Obj* const name = SDF::FindName(&entry, "Name");
  const auto is_this = [name](const char* kind) { return name->IsName(kind); };
  const bool has_place = name && (name->IsName("GoTo") || name->IsName("GoToR"));
  // The name is tested before is_this runs, since that dereferences it. A jump without a
  // destination is refused as well.
  return name && std::ranges::any_of(kKinds, is_this) && (!has_place || SDF::FindLive(&entry, "Dest"));
}

void RestoreAction(const Obj& entry, Obj& action) {
  // CanRestore must have accepted the entry, because the name is used without a test.
  const std::string name = SDF::FindName(&entry, "Name")->GetName();
  action.PutName(N::S, SDF::Key(name));
  const auto copy_text = [&](const char* from, SDF::Key to) { action.PutText(to, SDF::FindText(&entry, from)); };
  if (const Obj* const place = SDF::FindLive(&entry, "Dest")) RestoreDestination(*place, action);
  if (name == "GoToR") {
    Obj& file = *action.PutDict(N::F);
    file.PutName(N::Type, "Filespec");
    file.PutText(N::F, SDF::FindText(&entry, N::F));
    if (const Obj* const window = SDF::FindLive(&entry, "NewWindow")) action.PutBool("NewWindow", IsOn(window));
  } else if (name == "URI") {
    copy_text("URI", "URI");
  } else if (name == "JavaScript") {
    std::u16string script = SDF::FindText(&entry, "JavaScript").Body();
    // Each carriage return becomes one line feed, so the length of the script stays the same.
    std::ranges::replace(script, u'\r', u'\n');  // as XML has it
    action.PutText(N::JS, UString(UStringRef(script)));
  } else if (name == "Named") {
    if (const Obj* const named = SDF::FindName(&entry, "Action")) action.PutName(N::N, named->GetName());
  } else if (name == "SubmitForm") {
    RestoreSubmit(entry, action);
  } else if (name == "ResetForm" && IsOn(SDF::FindLive(&entry, "Exclude"))) {
    action.PutNumber(N::Flags, kExclude);
  }
  // The names are copied as they stand, since an action may refer to a field by its name. /Hide
  // keeps them under /T, the others under /Fields.
  if (const Obj* const fields = SDF::FindArray(&entry, "Fields"))
    action.PutCopy(name == "Hide" ? N::T : N::Fields, *fields);
  if (name == "Hide") action.PutBool(N::H, IsOn(SDF::FindLive(&entry, "Hide")));
}

}  // namespace

// Walks the chain with a stack of its own instead of recursion, so a long one can't exhaust the
// call stack. An action comes before those that its /Next leads to.
void DescribeActions(const Obj& first, Obj& list) {
  std::set<const Obj*> visited;  // without the first one: a loop has it twice
  std::vector<const Obj*> waiting{&first};
  while (!waiting.empty() && list.Size() < kMostActions) {
    const Obj& action = *waiting.back();
    waiting.pop_back();
    if (!action.IsDict()) continue;
    if (const Obj* const type = SDF::FindName(&action, N::S)) {
      Obj& entry = *list.PushBackDict();
      entry.PutName("Name", type->GetName());
      DescribeAction(action, entry);
    }
    const Obj* const next = SDF::FindLive(&action, N::Next);
    // The direct object is remembered, so a /Next reached by several references is followed once
    // and loops come to an end.
    if (!next || !visited.insert(next->GetDirect()).second) continue;
    if (!next->IsArray()) waiting.push_back(next);
    // Pushed from last to first, the actions are taken in their order: for [B C], B is popped
    // first, and whatever follows B comes before C.
    for (size_t i = next->IsArray() ? next->Size() : 0; i-- > 0;) waiting.push_back(next->GetAt(i));
  }
}

void DescribeTriggers(const Obj* additional, const Obj* activation, TriggersOf what, Obj& triggers) {
  // The activation action is listed under /U and has to come first: PutArray starts a new list,
  // while a /U from /AA is added to the existing one below.
  if (activation && activation->IsDict() && what == TriggersOf::widget)
    DescribeActions(*activation, *triggers.PutArray(N::U));
  if (!additional || !additional->IsDict()) return;
  for (const SDF::DictEntry entry : additional->Entries())
    if (IsOfFields(entry.key->Text()) == (what == TriggersOf::field))
      DescribeActions(*entry.value, SDF::GetOrCreateArray(triggers, *entry.key));
}

void RestoreActions(const Obj& list, Obj& owner, SDF::Key key) {
  // The last action written, or the owner as long as there is none. Entries that can't be restored
  // don't break the chain: with GoTo, an unknown one and URI, the URI becomes the /Next of the
  // GoTo.
  Obj* last = &owner;
  for (size_t i = 0; list.IsArray() && i < list.Size(); ++i) {
    if (!CanRestore(*list.GetAt(i))) continue;
    last = last->PutDict(last == &owner ? key : SDF::Key(N::Next));
    RestoreAction(*list.GetAt(i), *last);
  }
}

void RestoreTriggers(const Obj& triggers, Obj& object) {
  for (const SDF::DictEntry entry : triggers.Entries()) {
    if (entry.key->Text() == StringRef("U")) {
      // The list under /U returns as the activation action /A, not as an event in /AA.
      RestoreActions(*entry.value, object, N::A);
      continue;
    }
    Obj& events = SDF::GetOrCreateDict(object, N::AA);
    RestoreActions(*entry.value, events, *entry.key);
    // Nothing could be restored, so no empty /AA is left behind. The next trigger gets the
    // dictionary anew, as the reference no longer holds after this.
    if (events.Size() == 0) object.Erase(N::AA);
  }
}

UString GetFieldName(const Obj& reference) {
  if (reference.IsFree()) return {};
  if (reference.IsString()) return reference.GetAsPDFText();
  // The wrapper takes a mutable object, hence the cast; here it is only asked for the name.
  const PDF::Field field(const_cast<Obj*>(&reference));
  return reference.IsDict() && field.IsValid() ? field.GetName() : UString();
}

void PutFieldNames(const Obj& fields, Obj& owner, SDF::Key key) {
  Obj& names = *owner.PutArray(key);
  // A single reference becomes a list of one. One without a name still adds an empty text, so the
  // list is as long as the original.
  if (!fields.IsArray()) names.PushBackText(GetFieldName(fields));
  for (size_t i = 0; fields.IsArray() && i < fields.Size(); ++i) names.PushBackText(GetFieldName(*fields.GetAt(i)));
}

}  // namespace qox::FDF
