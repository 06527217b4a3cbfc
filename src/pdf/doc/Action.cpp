/*
 * Makes and reads action dictionaries. An Action is only a handle on an object of the document, so
 * copies of it share what they change. The factories go through Create, which makes an indirect
 * dictionary with its /S, and then add the entries of their type. The readers first ask what the
 * object is: anything but a dictionary is a bare destination and passes for a GoTo.
 */
#include "pdf/doc/Action.h"

#include <set>

#include "base/core/Exception.h"
#include "base/text/EnumNames.h"
#include "pdf/doc/FileSpec.h"
#include "sdf/doc/Document.h"
#include "sdf/trees/NameTree.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// Keys of /AA, from event 1 on.
constexpr const char* kEventKeys[] = {"E", "X", "D", "U", "Fo", "Bl", "PO", "PC", "PV", "PI", "O",
                                      "C", "K", "F", "V", "C",  "WC", "WS", "DS", "WP", "DP"};

Action Create(SDF::Document& doc, ActionType type) {
  Obj* action = doc.CreateIndirectDict();
  action->PutName(N::S, kActionTypes.GetName(static_cast<int32_t>(type)));
  return Action(action);
}

// Launch and ImportData differ only in /S. The path is read as UTF-8.
Action CreateForFile(SDF::Document& doc, ActionType type, StringRef path) {
  const Action action = Create(doc, type);
  action.GetSDFObj()->Put(N::F, FileSpec::Create(doc, UString(path, UString::e_src_utf8), false));
  return action;
}

// The types whose /D is a destination. GetType throws for a null action, so callers check for that
// first.
bool LeadsToPlace(const Action& action) {
  const ActionType type = action.GetType();
  return type == ActionType::GoTo || type == ActionType::GoToR || type == ActionType::GoToE;
}

bool ChangesDocument(const Action& action) {
  switch (action.GetType()) {
    case ActionType::Hide:
    case ActionType::ResetForm:
    case ActionType::ImportData:
    case ActionType::JavaScript:
    case ActionType::SetOCGState:
      return true;
    default:
      return false;
  }
}

bool IsLiveDict(const Obj* object) { return object && !object->IsFree() && object->IsDict(); }

}  // namespace

Action Action::CreateGoto(SDF::Document& doc, SDF::ObjHolder destination) {
  const Action action = Create(doc, ActionType::GoTo);
  action.GetSDFObj()->Put(N::D, std::move(destination));
  return action;
}

Action Action::CreateGoto(const Obj& destination) {
  // A name stays a name, so the action follows when the document gives that name another place.
  // Anything else is reduced to the explicit destination behind it.
  const bool is_name = destination.IsName() || destination.IsString();
  const Obj& place =
      is_name ? *destination.GetDirect() : *Destination(const_cast<Obj*>(&destination)).GetExplicitDestObj();
  // The action gets a clone, as the destination passed in may already belong to another object.
  return CreateGoto(destination.RequireDoc(), SDF::ObjHolder(place.Clone()));
}

Action Action::CreateGotoRemote(Obj* file_spec, int32_t page_number) {
  const Action action = Create(file_spec->RequireDoc(), ActionType::GoToR);
  action.GetSDFObj()->PutCopy(N::F, *file_spec);
  Obj* place = action.GetSDFObj()->PutArray(N::D);
  // The page is in another file, where no reference can lead, so it is given by its number.
  place->PushBackNumber(page_number);
  place->PushBackName(N::Fit);
  return action;
}

Action Action::CreateGotoRemote(Obj* file_spec, int32_t page_number, bool new_window) {
  const Action action = CreateGotoRemote(file_spec, page_number);
  action.GetSDFObj()->PutBool(N::NewWindow, new_window);
  return action;
}

Action Action::CreateURI(SDF::Document& doc, StringRef uri) {
  const Action action = Create(doc, ActionType::URI);
  action.GetSDFObj()->PutString(N::URI, uri);
  return action;
}

Action Action::CreateSubmitForm(Obj* url) {
  const Action action = Create(url->RequireDoc(), ActionType::SubmitForm);
  action.GetSDFObj()->PutCopy(N::F, *url);
  return action;
}

Action Action::CreateLaunch(SDF::Document& doc, StringRef path) { return CreateForFile(doc, ActionType::Launch, path); }
Action Action::CreateImportData(SDF::Document& doc, StringRef path) {
  return CreateForFile(doc, ActionType::ImportData, path);
}

Action Action::CreateHideField(SDF::Document& doc, const std::vector<std::string>& fields) {
  const Action action = Create(doc, ActionType::Hide);
  Obj* targets = action.GetSDFObj()->PutArray(N::T);
  for (const std::string& field : fields) targets->PushBackString(field);
  return action;
}

Action Action::CreateResetForm(SDF::Document& doc) { return Create(doc, ActionType::ResetForm); }

Action Action::CreateJavaScript(SDF::Document& doc, const UString& script) {
  const Action action = Create(doc, ActionType::JavaScript);
  action.GetSDFObj()->PutText(N::JS, script);
  return action;
}

Obj* Action::GetDestObj() const {
  // A bare destination is its own answer, and null stays null.
  if (!mp_obj || !mp_obj->IsDict()) return mp_obj;
  return LeadsToPlace(*this) ? mp_obj->FindObj(N::D) : nullptr;
}

Destination Action::GetDest() const { return Destination(GetDestObj()); }

int32_t Action::FindPageNumber() const {
  // A GoToR has a page number too, but one of another file, so it gives -1 here.
  return IsValid() && GetType() == ActionType::GoTo ? GetDest().FindPageNumber() : -1;
}

Obj* Action::GetNext() const { return mp_obj && mp_obj->IsDict() ? mp_obj->FindObj(N::Next) : nullptr; }

bool Action::NeedsWriteLock() const {
  std::set<const Obj*> visited;
  for (Action action = *this; action.mp_obj && !action.mp_obj->IsFree() && action.mp_obj->GetDoc();
       action = Action(action.GetNext())) {
    // A /Next that leads back ends the walk: what was met before has already been found harmless
    // to the document.
    if (!visited.insert(action.mp_obj).second) return false;
    if (ChangesDocument(action)) return true;
  }
  return false;
}

Action Action::CreateGoto(StringRef key, const Destination& destination) {
  SDF::Document& doc = destination.GetExplicitDestObj()->RequireDoc();
  SDF::NameTree dests = SDF::NameTree::Create(doc, N::Dests);
  // The name is entered before the action is made. If the tree can't be used, this throws and no
  // action is left that leads to an unknown name.
  QOX_REQUIRE_AS("dests.IsValid()", dests.IsValid(), "Corrupt NameTree");
  dests.Put(key, destination.GetSDFObj()->Clone());
  // The action has only the key, as a string. The holder takes over the new object.
  return Action::CreateGoto(doc, SDF::ObjHolder(new SDF::Str(key)));
}

ActionType Action::GetType() const {
  QOX_REQUIRE_AS("mp_obj", mp_obj, "Invalid Action");
  // Must come before the search for /S, which only a dictionary can have.
  if (!mp_obj->IsDict()) return ActionType::GoTo;
  const Obj* name = mp_obj->FindObj(N::S);
  if (!name) return ActionType::Unknown;
  return static_cast<ActionType>(kActionTypes.GetType(name->GetName()));
}

namespace {

uint32_t GetFlags(const Obj& action) {
  const Obj* flags = action.FindObj(N::Flags);
  // The way through int64_t matters for negative numbers: -1 becomes 0xFFFFFFFF, while a direct
  // conversion of a negative double to unsigned is undefined. Flags that are no number count as 0.
  return flags && flags->IsNumber() ? static_cast<uint32_t>(static_cast<int64_t>(flags->GetNumber())) : 0;
}

// The value of the enum is the number of the bit: e_embed_form is 13 and gives 0x2000. The & 31
// keeps the shift below the width of the type, where it is defined.
uint32_t MaskOf(FormActionFlag flag) { return 1u << (static_cast<uint32_t>(flag) & 31); }

}  // namespace

bool Action::GetFormActionFlag(FormActionFlag flag) const {
  QOX_REQUIRE_AS("mp_obj", mp_obj, "Invalid Action");
  return GetFlags(*mp_obj) & MaskOf(flag);
}

void Action::SetFormActionFlag(FormActionFlag flag, bool on) const {
  QOX_REQUIRE_AS("mp_obj", mp_obj, "Invalid Action");
  // The other bits are kept. With /Flags 4, setting e_get_method (bit 3) gives 12, and clearing it
  // gives 4 again.
  const uint32_t others = GetFlags(*mp_obj) & ~MaskOf(flag);
  mp_obj->PutNumber(N::Flags, on ? others | MaskOf(flag) : others);
}

Obj* GetTriggerAction(Obj* object, uint32_t event) {
  if (!IsLiveDict(object)) return nullptr;
  if (event == 0) return object->FindObj(N::A);
  const Obj* actions = object->FindObj(N::AA);
  // Event 1 is the first key, so 1 is /E and 21, the last, is /DP; larger numbers give null.
  // Events 12 and 16 share /C: which one is meant depends on the kind of object that has the /AA.
  return IsLiveDict(actions) && event <= std::size(kEventKeys) ? actions->FindObj(kEventKeys[event - 1]) : nullptr;
}

}  // namespace qox::PDF
