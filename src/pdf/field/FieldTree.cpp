#include "pdf/field/FieldTree.h"

#include <string_view>

#include "pdf/field/FormRevision.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::acroforms {

using SDF::N;
using SDF::Obj;

namespace {

// What goes with the field when a widget becomes a dictionary of its own.
constexpr const char* kFieldKeys[] = {"V", "DV", "T",  "FT",  "TU",     "TM", "Ff", "AA",   "DA",
                                      "Q", "DS", "RV", "Opt", "MaxLen", "TI", "I",  "Lock", "SV"};

// Names are told apart by this, however they are encoded.
std::string KeyOf(const UString& name) {
  const auto bytes = name.ConvertToPDFText();
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

std::string KeyOf(const Obj& name) {
  if (!name.IsString()) return {};
  const std::string_view bytes = SDF::BytesOf(name).View();
  const bool is_unicode = bytes.starts_with('\xFE') || bytes.starts_with('\xEF');
  return is_unicode ? KeyOf(name.GetAsPDFText()) : std::string(bytes);
}

// The named nodes in the array, and those that nameless ones have in their place.
template <class Visit>
void ForEachNamed(Obj* nodes, Visit visit) {
  std::set<const Obj*> visited;
  std::vector<std::pair<Obj*, size_t>> path;
  if (nodes && nodes->IsArray()) path.push_back({nodes, 0});
  while (!path.empty()) {
    auto& [array, index] = path.back();
    if (index == array->Size()) {
      path.pop_back();
      continue;
    }
    Obj* node = array->GetAt(index++);
    if (node->IsFree() || !node->IsDict()) continue;
    if (const Obj* name = node->FindObj(N::T)) {
      visit(*name, node);
    } else if (Obj* kids = SDF::FindArray(node, N::Kids); kids && visited.insert(node).second) {
      path.push_back({kids, 0});
    }
  }
}

// Takes the part up to the first period off the name.
UString TakeComponent(UString& name) {
  const size_t period = name.Body().find(u'.');
  const bool is_last = period == std::u16string::npos;
  const UString part = name.SubStr(0, is_last ? -1 : static_cast<int>(period));
  name = is_last ? UString() : name.SubStr(static_cast<int>(period) + 1);
  return part;
}

Obj& GetOrMakeFields(SDF::Document& doc) {
  Obj& root = *doc.GetRoot();
  Obj* form = SDF::FindDict(&root, N::AcroForm);
  if (!form) form = root.Put(N::AcroForm, doc.CreateIndirectDict()).Value();
  Obj* fields = SDF::FindArray(form, N::Fields);
  return fields ? *fields : *form->Put(N::Fields, doc.CreateIndirectArray()).Value();
}

const char* GetTypeName(Field::Type type) {
  switch (type) {
    case Field::e_button:
    case Field::e_check:
    case Field::e_radio:
      return "Btn";
    case Field::e_text:
      return "Tx";
    case Field::e_choice:
      return "Ch";
    case Field::e_signature:
      return "Sig";
    default:
      QOX_REQUIRE_AS("ft", false, "Unknown field type");
  }
}

void SetButtonKind(Field field, Field::Type type) {
  if (type > Field::e_radio) return;
  field.SetFlag(Field::e_pushbutton_flag, type == Field::e_button);
  field.SetFlag(Field::e_radio_flag, type == Field::e_radio);
}

}  // namespace

void ReplaceInCalculationOrder(const Obj& node, Obj& other) {
  Obj* const order = SDF::FindArray(Field(&other).GetForm(), N::CO);
  const size_t place = order ? order->GetObjIndex(&node) : SIZE_MAX;
  if (place == SIZE_MAX) return;
  if (order->GetObjIndex(&other) == SIZE_MAX)
    order->Replace(place, &other);
  else
    order->EraseAt(place);
}

Obj& SplitWidgetFromField(Obj& node) {
  Obj* field = node.RequireDoc().CreateIndirectDict();
  Obj* parent = SDF::FindDict(&node, N::Parent);
  if (parent) field->Put(N::Parent, parent);
  field->PutArray(N::Kids)->PushBack(&node);  // an error for a direct node, while it is still in its place
  Obj& siblings = parent ? SDF::GetOrCreateArray(*parent, N::Kids) : GetOrMakeFields(node.RequireDoc());
  const size_t index = siblings.GetObjIndex(&node);
  if (index == SIZE_MAX)
    siblings.PushBack(field);
  else
    siblings.Replace(index, field);
  node.Put(N::Parent, field);
  for (const char* key : kFieldKeys) {
    const Obj* value = node.FindObj(key);
    if (!value) continue;
    field->PutCopy(key, *value);
    node.Erase(key);
  }
  ReplaceInCalculationOrder(node, *field);
  return *field;
}

Obj& AddWidget(const Field& field) {
  Obj* named = field.ResolveFieldDict().GetSDFObj();
  QOX_REQUIRE(named, "corrupt forms");
  const Obj* const kids = SDF::FindArray(named, N::Kids);
  QOX_REQUIRE(!kids || !kids->Size() || !SDF::FindLive(kids->GetAt(0), N::T), "The field has others below it");
  if (!kids && named->FindObj(N::Subtype)) named = &SplitWidgetFromField(*named);
  Obj& widget = *named->RequireDoc().CreateIndirectDict();
  widget.Put(N::Parent, named);
  SDF::GetOrCreateArray(*named, N::Kids).PushBack(&widget);
  return widget;
}

Field CreateField(SDF::Document& doc, const UString& name, Field::Type type) {
  bool joins_other;
  return doc.Part<FieldTree>().Create(name, type, joins_other);
}

Obj* FieldTree::FindList(const Obj* parent) const {
  return parent ? SDF::FindArray(parent, N::Kids)
                : SDF::FindArray(SDF::FindDict(m_doc.GetRoot(), N::AcroForm), N::Fields);
}

FieldTree::Names& FieldTree::NamesBelow(const Obj* parent) {
  Names& names = m_names[parent];
  Obj* const list = FindList(parent);
  const size_t size = list ? list->Size() : 0;
  const Obj* const last = size ? list->GetAt(size - 1) : nullptr;
  if (names.size == size && names.last == last) return names;
  names = {{}, size, last};
  ForEachNamed(list, [&](const Obj& name, Obj* node) {
    names.nodes.try_emplace(KeyOf(name), Named{node, m_next_order++});
    m_has_direct_nodes |= !node->IsIndirect();
  });
  return names;
}

void FieldTree::Add(const Obj* parent, const UString& name, Obj* node) {
  if (Names* const names = AddNameless(parent, node))
    names->nodes.try_emplace(KeyOf(name), Named{node, m_next_order++});
}

FieldTree::Names* FieldTree::AddNameless(const Obj* parent, const Obj* node) {
  const auto found = m_names.find(parent);
  if (found == m_names.end()) return nullptr;  // the list will be read with it
  ++found->second.size;
  found->second.last = node;
  return &found->second;
}

void FieldTree::Remove(const Obj& node) {
  const Obj* const parent = SDF::FindDict(&node, N::Parent);
  const auto found = m_names.find(parent);
  if (found == m_names.end()) return;
  Names& names = found->second;
  const Obj *const list = FindList(parent), *const name = node.FindObj(N::T);
  const size_t size = list ? list->Size() : 0;
  const Obj* const last = size ? list->GetAt(size - 1) : nullptr;
  const bool is_current = names.size == size + 1 && (names.last == last || names.last == &node);
  if (is_current && name && names.nodes.size() == names.size) {  // no other node is called so
    names.nodes.erase(KeyOf(*name));
    names.size = size;
    names.last = last;
  } else {
    m_names.erase(found);
  }
}

void FieldTree::Replace(const Obj& made, Obj& other) {
  const auto found = m_names.find(SDF::FindDict(&made, N::Parent));
  if (found == m_names.end()) return;
  Names& names = found->second;
  if (const auto named = names.nodes.find(KeyOf(*made.FindObj(N::T))); named != names.nodes.end())
    named->second.node = &other;
  if (names.last == &made) names.last = &other;
}

FieldTree::Named* FieldTree::FindBelow(const Obj* parent, const UString& name) {
  const std::string key = KeyOf(name);
  for (int attempt = 0; attempt < 2; ++attempt) {
    Names& names = NamesBelow(parent);
    const auto found = names.nodes.find(key);
    if (found == names.nodes.end()) return nullptr;
    const Obj* const own_name = SDF::FindLive(found->second.node, N::T);
    if (own_name && KeyOf(*own_name) == key) return &found->second;
    m_names.erase(parent);
  }
  return nullptr;
}

size_t FieldTree::CountNumbered(std::string_view name) {
  ForgetDirectNodes();
  return static_cast<size_t>(std::ranges::count_if(NamesBelow(nullptr).nodes, [&](const auto& node) {
    const std::string_view known = node.first;
    return known.starts_with(name) && known.find_first_not_of("0123456789", name.size()) == known.npos;
  }));
}

Obj* FieldTree::FindDeepest(const UString& name, UString& remaining) {
  ForgetDirectNodes();
  const Named* found = Find(name, remaining);
  return found ? found->node : nullptr;
}

FieldTree::Named* FieldTree::Find(const UString& name, UString& remaining) {
  remaining = name;
  const UString part = TakeComponent(remaining);
  Named* first = FindBelow(nullptr, part);
  Named* const whole = FindBelow(nullptr, name);
  first = FindBelow(nullptr, part);                        // the question in between may have read the list again
  if (whole && (!first || whole->order < first->order)) {  // it has a period
    remaining = UString();
    return whole;
  }
  Named* found = first;
  while (found && !remaining.Empty()) {
    UString below = remaining;
    Named* const next = FindBelow(found->node, TakeComponent(below));
    if (!next) break;
    found = next;
    remaining = below;
  }
  return found;
}

// The nodes of a name, each below the one before it. `root` is a field or the array of all.
Obj* FieldTree::CreateNodes(Obj& root, UString name, Field::Type type) {
  const char* type_name = GetTypeName(type);
  Obj* parent = root.IsDict() ? &root : nullptr;
  Obj* siblings = parent ? &SDF::GetOrCreateArray(root, N::Kids) : &root;
  for (;;) {
    Obj* node = m_doc.CreateIndirectDict();
    const bool is_last = name.Body().find(u'.') == std::u16string::npos;
    const UString part = TakeComponent(name);
    node->PutText(N::T, part);
    if (parent) node->Put(N::Parent, parent);
    siblings->PushBack(node);
    Add(parent, part, node);
    if (is_last) {
      node->PutName(N::FT, type_name);
      return node;
    }
    parent = node;
    siblings = node->PutArray(N::Kids);
  }
}

// Another place for a field that exists.
Obj* FieldTree::Join(Named& known, Field::Type type, bool& joins_other) {
  Obj& field = *known.node;
  QOX_REQUIRE_AS("IsTerminalFieldNode(root)", IsTerminal(field),
                 "An existing field of the same type already has this name");
  const Field::Type own_type = Field(&field).GetType();
  joins_other = own_type != type;
  QOX_REQUIRE_AS("false", !joins_other || own_type == Field::e_check || own_type == Field::e_radio,
                 "An existing field with the same name has a different type");
  if (!field.FindObj(N::Kids) && !field.FindObj(N::Subtype)) return &field;
  joins_other = joins_other || !field.FindObj(N::Kids);
  Obj& widget = AddWidget(Field(&field));
  known.node = widget.FindObj(N::Parent);
  // A field that was its own widget has another one in its place, which isn't to be taken for a changed list.
  const auto siblings = m_names.find(SDF::FindDict(known.node, N::Parent));
  if (siblings != m_names.end() && siblings->second.last == &field) siblings->second.last = known.node;
  AddNameless(known.node, &widget);
  return &widget;
}

Field FieldTree::Create(const UString& name, Field::Type type, bool& joins_other) {
  joins_other = false;
  ForgetDirectNodes();
  UString remaining;
  Named* existing = Find(name, remaining);
  Obj* node;
  if (!existing) {
    node = CreateNodes(GetOrMakeFields(m_doc), name, type);
  } else if (remaining.Empty()) {
    node = Join(*existing, type, joins_other);
  } else {
    QOX_REQUIRE_AS("!IsTerminalFieldNode(root)", !IsTerminal(*existing->node),
                   "An existing field of the same type already has this name");
    node = CreateNodes(*existing->node, remaining, type);
  }
  const Field field(node);
  if (!joins_other) SetButtonKind(field, type);
  ++m_doc.Part<FormRevision>().changes;
  return field;
}

}  // namespace qox::PDF::acroforms
