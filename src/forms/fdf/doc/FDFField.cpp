/*
 * Walks the tree of fields in an FDF document, works out full names and adds new fields at the
 * right place. The iterator goes depth first and stops at nodes without kids; its path of levels
 * also yields the name. Naming a field and finding it by name both rest on this walk, and each
 * remembers earlier results. As the document may change in between, remembered nodes are compared
 * with what the lists hold now before they are used again.
 */
#include "forms/fdf/doc/FDFField.h"

#include <algorithm>
#include <mutex>

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::FDF {

using SDF::N;
using SDF::Obj;

namespace {

// Bounds the nesting for the iterator and for AddNodes, which calls itself. Kids below it are left
// out.
constexpr size_t kDeepest = 1000;

void AppendName(UString& name, const Obj& node, bool is_first) {
  const Obj* const partial = SDF::FindLive(&node, N::T);
  if (!partial || !partial->IsString()) return;
  if (!is_first) name.PushBack('.');
  name += partial->GetAsPDFText();
}

// Whose name was asked for last. Most callers go through all fields, so the next one is near.
struct LastNamed final : SDF::DocPart {
  explicit LastNamed(SDF::Document&) noexcept {}
  void Restored() override { place = {}; }
  void Reopened() override { place = {}; }

  // Guards `place`, which callers share through the document.
  std::mutex lock;
  FDFFieldIterator place;
};

}  // namespace

Obj* FDFField::GetValue() const { return field ? field->FindObj(N::V) : nullptr; }
UString FDFField::GetPartialName() const { return SDF::FindText(field, N::T); }

// Walks the tree to the field and takes the name from the path. The walk goes on from the last
// place, so asking for the names of n fields in their order takes about one pass, not n.
UString FDFField::GetName() const {
  if (!field || !fields) return {};
  const auto find = [this](FDFFieldIterator it) {
    while (!it.AtEnd() && it.Current().field != field) it.Next();
    return it;
  };
  auto& last = fields->RequireDoc().Part<LastNamed>();
  const std::lock_guard lock(last.lock);
  // The place is checked before it is moved, since its nodes may be gone. If the field doesn't lie
  // ahead of it, the search below starts from the front.
  if (last.place.FindAgain(fields)) last.place = find(last.place);
  if (last.place.AtEnd() || last.place.Current().field != field) last.place = find(FDFFieldIterator(fields));
  return last.place.GetName();
}

void FDFField::SetText(PDF::Field::Type type, const UString& value) const {
  // An empty value changes nothing, so one that the field already has stays.
  if (value.Empty()) return;
  if (type == PDF::Field::e_check || type == PDF::Field::e_radio) {
    const auto bytes = value.ConvertToPDFText();
    // 0xFE begins the byte order mark of UTF-16. Such text goes into the name as UTF-8, other text
    // byte for byte.
    const bool is_wide = !bytes.empty() && bytes[0] == 0xFE;  // names have no such encoding
    const std::string name = is_wide ? value.ConvertToUtf8() : std::string(bytes.begin(), bytes.end());
    field->PutName(N::V, SDF::Key(name));
  } else if (type == PDF::Field::e_text || type == PDF::Field::e_choice) {
    field->PutText(N::V, value);
  }
}

FDFFieldIterator::FDFFieldIterator(Obj* fields) : m_fields(fields) {
  if (!fields || !fields->IsArray()) return;
  constexpr uint64_t kUsesOfANode = 16;
  // IsOnPath stops cycles, but kids that many parents share could still multiply the walk at every
  // level. With 100 objects, it ends after 1600 visits to indirect nodes.
  m_steps_left = kUsesOfANode * fields->RequireDoc().xref.GetSize();
  m_path.push_back({nullptr, fields, 0});
  // Moves to the first field, so a new iterator is either at one or at the end.
  Next();
}

bool FDFFieldIterator::IsOnPath(const Obj* node) const {
  return std::ranges::any_of(m_path, [node](const Level& level) { return level.owner == node; });
}

// The last level of the path is the list being read, and its `next` the index to read after this.
// A list that is used up is dropped and the walk goes on in the one above; an empty path is the
// end.
void FDFFieldIterator::Next() {
  QOX_REQUIRE(!m_path.empty(), "Invalid increment operation");
  m_current = nullptr;
  while (!m_path.empty()) {
    Level& level = m_path.back();
    if (level.next == level.nodes->Size()) {
      m_path.pop_back();
      continue;
    }
    Obj* const node = level.nodes->GetAt(level.next++);
    // When the steps run out, the walk ends as if there were no more fields.
    if (node->IsIndirect() && m_steps_left-- == 0) return m_path.clear();
    if (node->IsFree() || !node->IsDict() || IsOnPath(node)) continue;
    Obj* const kids = SDF::FindArray(node, N::Kids);
    if (!kids || kids->Size() == 0) {
      m_current = node;
      return;
    }
    // Adding a level may move the others, so `level` can't be used after this.
    if (m_path.size() < kDeepest) m_path.push_back({node, kids, 0});
  }
}

// Goes down from the top and compares each pointer with the one the list has now before it looks
// into the node. `next` is already one further, hence the - 1. The last level must lead to the
// current field, the others to the owner of the level below, and the field must still have no
// kids.
bool FDFFieldIterator::FindAgain(const Obj* fields) const {
  if (m_path.empty()) return false;
  for (const Level& level : m_path) {
    if (!fields || fields != level.nodes || level.next > fields->Size()) return false;
    const Obj* const node = fields->GetAt(level.next - 1);
    const Obj* const wanted = &level == &m_path.back() ? m_current : (&level + 1)->owner;
    if (node != wanted || node->IsFree() || !node->IsDict()) return false;
    fields = SDF::FindArray(node, N::Kids);
  }
  return !fields || fields->Size() == 0;
}

UString FDFFieldIterator::GetName() const {
  UString name;
  // Level 0 is the list of all fields, which has no owner.
  for (size_t i = 1; i < m_path.size(); ++i) AppendName(name, *m_path[i].owner, i == 1);
  if (m_current) AppendName(name, *m_current, m_path.size() == 1);
  return name;
}

Obj* FDFFieldTree::Find(const UString& name) {
  // The tree is walked on the first call only; Create adds its new fields after that. Of several
  // fields with one name, the first is found.
  if (!m_is_read) {
    for (FDFFieldIterator it(&m_fields); !it.AtEnd(); it.Next())
      m_by_name.try_emplace(it.GetName().Body(), it.Current().field);
    m_is_read = true;
  }
  const auto found = m_by_name.find(name.Body());
  return found == m_by_name.end() ? nullptr : found->second;
}

// A node without a name has its kids in its place.
void FDFFieldTree::AddNodes(const Obj& list, size_t depth, size_t index, Nodes& nodes) {
  for (size_t i = 0; depth < kDeepest && i < list.Size(); ++i) {
    Obj* const node = list.GetAt(i);
    if (node->IsFree() || !node->IsDict()) continue;
    // For a node below nameless ones, this is the place of the outermost of them in the list.
    // FindNode then doesn't see the node at that index and reads the list again.
    const size_t place = depth == 0 ? i : index;
    if (SDF::FindLive(node, N::T)) {
      // A node with a value isn't offered as a parent for new fields.
      if (!node->FindObj(N::V)) nodes.by_name.try_emplace(SDF::FindText(node, N::T).Body(), Place{place, node});
    } else if (const Obj* const kids = SDF::FindArray(node, N::Kids)) {
      AddNodes(*kids, depth + 1, place, nodes);
    }
  }
}

FDFFieldTree::Nodes& FDFFieldTree::NodesIn(const Obj& list) {
  const auto [known, is_new] = m_lists.try_emplace(&list);
  // A different size shows that the list was changed elsewhere. A change that keeps the size is
  // left to the check in FindNode.
  if (is_new || known->second.size != list.Size()) {
    known->second = {{}, list.Size()};
    AddNodes(list, 0, 0, known->second);
  }
  return known->second;
}

// Callers may have deleted the node since: it isn't touched before the list is seen to have it.
Obj* FDFFieldTree::FindNode(const Obj& list, const std::u16string& name) {
  const Nodes& nodes = NodesIn(list);
  const auto found = nodes.by_name.find(name);
  if (found == nodes.by_name.end()) return nullptr;
  const auto [index, node] = found->second;
  const bool is_in_place =
      list.GetAt(index) == node && !node->IsFree() && node->IsDict() && SDF::FindText(node, N::T).Body() == name;
  if (is_in_place) return node->FindObj(N::V) ? nullptr : node;
  // This ends the life of `nodes` and `found`, so what follows works with a fresh reading.
  m_lists.erase(&list);
  const Nodes& fresh = NodesIn(list);
  const auto again = fresh.by_name.find(name);
  return again == fresh.by_name.end() ? nullptr : again->second.node;
}

// For "a.b.c", finds or makes "a" and then "b" among its kids, and adds a new "c" there. A parent
// that has a value is passed over, and another node of the same name is made.
Obj& FDFFieldTree::Create(const UString& name) {
  Obj* list = &m_fields;
  std::u16string_view rest = name.Body();
  // The last part always gets a new field.
  for (size_t period = rest.find(u'.'); period != rest.npos; period = rest.find(u'.')) {
    const std::u16string part(rest.substr(0, period));
    Obj* node = FindNode(*list, part);
    if (!node) {
      // Has to come before the new node is added, so that `size` is its index. Counting it
      // afterwards keeps the size equal to that of the list, which spares reading it again.
      Nodes& nodes = NodesIn(*list);
      node = list->PushBackDict();
      node->PutText(N::T, UString(UStringRef(part)));
      // Replaces an entry that may still name a node which has got a value since.
      nodes.by_name.insert_or_assign(part, Place{nodes.size++, node});
    }
    list = &SDF::GetOrCreateArray(*node, N::Kids);
    rest.remove_prefix(period + 1);
  }
  Obj* const field = list->PushBackDict();
  field->PutText(N::T, UString(UStringRef(rest)));
  // A list that wasn't read yet needs no update, as NodesIn will find the field there. In a known
  // one, an earlier node of this name stays the parent to use.
  if (const auto known = m_lists.find(list); known != m_lists.end()) {
    known->second.by_name.try_emplace(std::u16string(rest), Place{list->Size() - 1, field});
    ++known->second.size;
  }
  if (m_is_read) m_by_name.try_emplace(name.Body(), field);
  return *field;
}

}  // namespace qox::FDF
