#include "pdf/field/FieldTree.h"

#include <string_view>

#include "pdf/field/FormRevision.h"
#include "sdf/doc/SDFDoc.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::acroforms {

using SDF::N;
using SDF::Obj;

namespace {

constexpr char kFile[] = "PDF/PDFAcroFormsImpl";
constexpr char kCreate[] = "qox::PDF::acroforms::InteractiveFieldCreate";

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

Obj& GetOrMakeFields(SDF::DocImpl& doc) {
  Obj& root = *doc.GetRoot();
  Obj* form = SDF::FindDict(&root, N::AcroForm);
  if (!form) form = root.Put(N::AcroForm, doc.GetOwner().CreateIndirectDict()).Value();
  Obj* fields = SDF::FindArray(form, N::Fields);
  return fields ? *fields : *form->Put(N::Fields, doc.GetOwner().CreateIndirectArray()).Value();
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
      Common::Throw("ft", __LINE__, kFile, "qox::PDF::acroforms::CreateFieldNodes", "Unknown field type");
  }
}

void SetButtonKind(Field field, Field::Type type) {
  if (type > Field::e_radio) return;
  field.SetFlag(Field::e_pushbutton_flag, type == Field::e_button);
  field.SetFlag(Field::e_radio_flag, type == Field::e_radio);
}

}  // namespace

FieldTree::Names& FieldTree::NamesBelow(const Obj* parent) {
  const auto [found, is_new] = m_names.try_emplace(parent);
  Names& names = found->second;
  if (!is_new) return names;
  Obj* nodes =
      parent ? parent->FindObj(N::Kids) : SDF::FindArray(SDF::FindDict(m_doc.GetRoot(), N::AcroForm), N::Fields);
  ForEachNamed(nodes, [&](const Obj& name, Obj* node) { names.try_emplace(KeyOf(name), Named{node, names.size()}); });
  return names;
}

// A list that was not read yet will have it then.
void FieldTree::Add(const Obj* parent, const UString& name, Obj* node) {
  const auto found = m_names.find(parent);
  if (found != m_names.end()) found->second.try_emplace(KeyOf(name), Named{node, found->second.size()});
}

Obj* FieldTree::FindDeepest(const UString& name, UString& remaining) {
  const Named* found = Find(name, remaining);
  return found ? found->node : nullptr;
}

FieldTree::Named* FieldTree::Find(const UString& name, UString& remaining) {
  remaining = name;
  Names& top = NamesBelow(nullptr);
  const auto first = top.find(KeyOf(TakeComponent(remaining))), whole = top.find(KeyOf(name));
  if (whole != top.end() && (first == top.end() || whole->second.order < first->second.order)) {  // it has a period
    remaining = UString();
    return &whole->second;
  }
  Named* found = first == top.end() ? nullptr : &first->second;
  while (found && !remaining.Empty()) {
    UString below = remaining;
    Names& names = NamesBelow(found->node);
    const auto next = names.find(KeyOf(TakeComponent(below)));
    if (next == names.end()) break;
    found = &next->second;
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
    Obj* node = m_doc.GetOwner().CreateIndirectDict();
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

Obj* FieldTree::AddWidget(Obj& field) {
  Obj* widget = m_doc.GetOwner().CreateIndirectDict();
  widget->Put(N::Parent, &field);
  SDF::GetOrCreateArray(field, N::Kids).PushBack(widget);
  return widget;
}

// Another place for a field that exists.
Obj* FieldTree::Join(Named& known, Field::Type type, bool& joins_other) {
  Obj& field = *known.node;
  if (!IsTerminal(field))
    Common::Throw("IsTerminalFieldNode(root)", __LINE__, kFile, kCreate,
                  "An existing field of the same type already has this name");
  const Field::Type own_type = Field(&field).GetType();
  joins_other = own_type != type;
  if (joins_other && own_type != Field::e_check && own_type != Field::e_radio)
    Common::Throw("false", __LINE__, kFile, kCreate, "An existing field with the same name has a different type");
  if (field.FindObj(N::Kids)) return AddWidget(field);
  if (!field.FindObj(N::Subtype)) return &field;
  joins_other = true;
  known.node = SplitWidgetFromField(field);
  return AddWidget(*known.node);
}

// Takes the widget out of a field that is one dictionary with it. The new field has it below itself.
Obj* FieldTree::SplitWidgetFromField(Obj& node) {
  Obj* field = m_doc.GetOwner().CreateIndirectDict();
  Obj* parent = SDF::FindDict(&node, N::Parent);
  if (parent) field->Put(N::Parent, parent);
  Obj& siblings = parent ? SDF::GetOrCreateArray(*parent, N::Kids) : GetOrMakeFields(m_doc);
  const size_t index = siblings.GetObjIndex(&node);
  if (index == SIZE_MAX)
    siblings.PushBack(field);
  else
    siblings.Replace(index, field);
  field->PutArray(N::Kids)->PushBack(&node);
  node.Put(N::Parent, field);
  for (const char* key : kFieldKeys) {
    const Obj* value = node.FindObj(key);
    if (!value) continue;
    field->PutCopy(key, *value);
    node.Erase(key);
  }
  return field;
}

Field FieldTree::Create(const UString& name, Field::Type type, bool& joins_other) {
  joins_other = false;
  UString remaining;
  Named* existing = Find(name, remaining);
  Obj* node;
  if (!existing) {
    node = CreateNodes(GetOrMakeFields(m_doc), name, type);
  } else if (remaining.Empty()) {
    node = Join(*existing, type, joins_other);
  } else {
    if (IsTerminal(*existing->node))
      Common::Throw("!IsTerminalFieldNode(root)", __LINE__, kFile, kCreate,
                    "An existing field of the same type already has this name");
    node = CreateNodes(*existing->node, remaining, type);
  }
  const Field field(node);
  if (!joins_other) SetButtonKind(field, type);
  ++m_doc.Part<FormRevision>().changes;
  return field;
}

}  // namespace qox::PDF::acroforms
