// New nodes in the tree of fields.
#include <string_view>

#include "pdf/field/Field.h"
#include "sdf/doc/SDFDoc.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::acroforms {

using SDF::N;
using SDF::Obj;

namespace {

constexpr char kFile[] = "PDF/PDFAcroFormsImpl";
constexpr char kCreate[] = "qox::PDF::acroforms::InteractiveFieldCreate";

// What goes with the field when a widget becomes a dictionary of its own.
constexpr const char* kFieldKeys[] = {"T",  "FT", "TU",  "TM",     "Ff", "AA", "DA",   "Q",
                                      "DS", "RV", "Opt", "MaxLen", "TI", "I",  "Lock", "SV"};

// A partial name, compared with the bytes of /T: few have to be decoded for it.
class PartialName {
public:
  explicit PartialName(const UString& text) : m_text(text), m_bytes(text.ConvertToPDFText()) {}
  bool IsIn(const Obj& node) const {
    const Obj* name = node.FindObj(N::T);
    if (!name || !name->IsString()) return false;
    const std::string_view bytes = SDF::BytesOf(*name).View();
    const std::string_view own(reinterpret_cast<const char*>(m_bytes.data()), m_bytes.size());
    if (bytes == own) return true;
    const bool same_encoding = !bytes.starts_with('\xFE') && !bytes.starts_with('\xEF') && !own.starts_with('\xFE');
    return !same_encoding && name->GetAsPDFText() == m_text;
  }

private:
  UString m_text;
  FlexVector<unsigned char, 128> m_bytes;
};

// The first named node that is accepted: those in the array, and those that nameless ones have in their place.
template <class Accept>
Obj* FindNamed(Obj* nodes, Accept accept) {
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
    if (node->FindObj(N::T)) {
      if (accept(*node)) return node;
    } else if (Obj* kids = SDF::FindArray(node, N::Kids); kids && visited.insert(node).second) {
      path.push_back({kids, 0});
    }
  }
  return nullptr;
}

bool IsTerminal(const Obj& node) {
  return !FindNamed(node.FindObj(N::Kids), [](Obj&) { return true; });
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

// The nodes of a name, each below the one before it. `root` is a field or the array of all.
Obj* CreateFieldNodes(SDF::DocImpl& doc, Obj& root, UString name, Field::Type type) {
  const char* type_name = GetTypeName(type);
  Obj* parent = root.IsDict() ? &root : nullptr;
  Obj* siblings = parent ? &SDF::GetOrCreateArray(root, N::Kids) : &root;
  for (;;) {
    Obj* node = doc.GetOwner().CreateIndirectDict();
    const bool is_last = name.Body().find(u'.') == std::u16string::npos;
    node->PutText(N::T, TakeComponent(name));
    if (parent) node->Put(N::Parent, parent);
    siblings->PushBack(node);
    if (is_last) {
      node->PutName(N::FT, type_name);
      return node;
    }
    parent = node;
    siblings = node->PutArray(N::Kids);
  }
}

Obj* AddWidget(SDF::DocImpl& doc, Obj& field) {
  Obj* widget = doc.GetOwner().CreateIndirectDict();
  widget->Put(N::Parent, &field);
  SDF::GetOrCreateArray(field, N::Kids).PushBack(widget);
  return widget;
}

// Another place for a field that exists.
Obj* JoinField(SDF::DocImpl& doc, Obj& field, Field::Type type, bool& joins_other) {
  if (!IsTerminal(field))
    Common::Throw("IsTerminalFieldNode(root)", __LINE__, kFile, kCreate,
                  "An existing field of the same type already has this name");
  const Field::Type own_type = Field(&field).GetType();
  joins_other = own_type != type;
  if (joins_other && own_type != Field::e_check && own_type != Field::e_radio)
    Common::Throw("false", __LINE__, kFile, kCreate, "An existing field with the same name has a different type");
  if (field.FindObj(N::Kids)) return AddWidget(doc, field);
  if (!field.FindObj(N::Subtype)) return &field;
  joins_other = true;
  return AddWidget(doc, *SplitWidgetFromField(field));
}

void SetButtonKind(Field field, Field::Type type) {
  if (type > Field::e_radio) return;
  field.SetFlag(Field::e_pushbutton_flag, type == Field::e_button);
  field.SetFlag(Field::e_radio_flag, type == Field::e_radio);
}

}  // namespace

Obj* FindDeepestFieldNode(SDF::DocImpl& doc, const UString& name, UString& remaining) {
  remaining = name;
  Obj* form = SDF::FindDict(doc.GetRoot(), N::AcroForm);
  const PartialName whole(name), first(TakeComponent(remaining));
  Obj* found = FindNamed(SDF::FindArray(form, N::Fields), [&](Obj& node) {
    if (first.IsIn(node)) return true;
    if (!whole.IsIn(node)) return false;  // a name with a period in it
    remaining = UString();
    return true;
  });
  while (found && !remaining.Empty()) {
    UString below = remaining;
    const PartialName part(TakeComponent(below));
    Obj* next = FindNamed(found->FindObj(N::Kids), [&](Obj& node) { return part.IsIn(node); });
    if (!next) break;
    found = next;
    remaining = below;
  }
  return found;
}

Obj* SplitWidgetFromField(Obj& node) {
  SDF::DocImpl& doc = node.GetDoc()->GetImpl();
  Obj* field = doc.GetOwner().CreateIndirectDict();
  Obj* parent = SDF::FindDict(&node, N::Parent);
  if (parent) field->Put(N::Parent, parent);
  Obj& siblings = parent ? SDF::GetOrCreateArray(*parent, N::Kids) : GetOrMakeFields(doc);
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

Field InteractiveFieldCreate(SDF::DocImpl& doc, const UString& name, Field::Type type, bool& joins_other) {
  joins_other = false;
  UString remaining;
  Obj* existing = FindDeepestFieldNode(doc, name, remaining);
  Obj* node;
  if (!existing) {
    node = CreateFieldNodes(doc, GetOrMakeFields(doc), name, type);
  } else if (remaining.Empty()) {
    node = JoinField(doc, *existing, type, joins_other);
  } else {
    if (IsTerminal(*existing))
      Common::Throw("!IsTerminalFieldNode(root)", __LINE__, kFile, kCreate,
                    "An existing field of the same type already has this name");
    node = CreateFieldNodes(doc, *existing, remaining, type);
  }
  const Field field(node);
  if (!joins_other) SetButtonKind(field, type);
  return field;
}

}  // namespace qox::PDF::acroforms
