#include "pdf/field/FieldIterator.h"

#include <algorithm>
#include <mutex>
#include <unordered_map>

#include "sdf/doc/SDFDoc.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

FieldIterator::FieldIterator(Obj* acroform) {
  if (!acroform) return;
  constexpr uint64_t kUsesOfANode = 16;
  m_steps_left = kUsesOfANode * acroform->RequireDoc().GetImpl().xref.GetSize();
  Enter(acroform, SDF::FindArray(acroform, N::Fields));
  Next();
}

void FieldIterator::Enter(Obj* owner, Obj* kids) {
  if (kids && kids->IsArray()) m_path.push_back({owner, kids, -1});
}

bool FieldIterator::IsOnPath(const Obj* node) const {
  return std::any_of(m_path.begin(), m_path.end(), [&](const Level& level) { return level.owner == node; });
}

void FieldIterator::Next() {
  m_current = nullptr;
  while (!m_path.empty()) {
    Level& level = m_path.back();
    if (++level.index == static_cast<int64_t>(level.kids->Size())) {
      m_path.pop_back();
      continue;
    }
    if (m_steps_left-- == 0) return m_path.clear();
    Obj* node = level.kids->GetAt(level.index);
    if (node->IsFree() || !node->IsDict() || IsOnPath(node)) continue;
    Obj* kids = node->FindObj(N::Kids);
    if (!kids) {
      m_current = node;
      return;
    }
    Enter(node, kids);
  }
}

Field FieldIterator::GetNamedField() const {
  const Field field = Current();
  const bool is_lost = m_path.size() > 1 && !m_current->FindObj(N::Parent) && !m_current->FindObj(N::T);
  return is_lost ? Field(m_path.back().owner) : field;
}

Field::Type FieldIterator::GetType() const {
  if (m_path.empty())
    Common::Throw("(ritr!=rend)", __LINE__, "PDF/FieldIterator", "qox::PDF::FieldIterator::FindInheritableAttribute",
                  "Field is not valid.");
  for (auto level = m_path.rbegin(); level != m_path.rend(); ++level)
    if (const Obj* type = level->kids->GetAt(level->index)->FindObj(N::FT)) return Current().GetTypeFromFT(*type);
  return Current().GetType();
}

bool FieldIterator::FindAgain(Obj* acroform) {
  if (m_path.empty()) return false;
  Obj* kids = SDF::FindArray(acroform, N::Fields);
  for (Level& level : m_path) {
    if (!kids || kids != level.kids) return false;
    const Obj* const node = &level == &m_path.back() ? m_current : (&level + 1)->owner;  // its memory may be gone
    if (level.index >= static_cast<int64_t>(kids->Size()) || kids->GetAt(level.index) != node) {
      const size_t index = kids->GetObjIndex(node);
      if (index >= static_cast<size_t>(level.index)) return false;  // another one of the same name may come first now
      level.index = static_cast<int64_t>(index);
    }
    if (node->IsFree() || !node->IsDict()) return false;
    kids = node->FindObj(N::Kids);
  }
  return !kids;
}

namespace {

// Whether a name can end with what this node is called. Only text that all encodings write alike is compared.
bool CanEndWith(const UString& name, const Obj* part) {
  if (!part || !part->IsString()) return true;
  const std::string_view bytes = SDF::BytesOf(*part).View();
  if (!bytes.empty() && static_cast<uint8_t>(bytes[0]) >= 0xEF) return true;  // perhaps a byte order mark
  const std::u16string& text = name.Body();
  return bytes.size() <= text.size() &&
         std::equal(bytes.rbegin(), bytes.rend(), text.rbegin(),
                    [](uint8_t byte, char16_t unit) { return byte == unit || byte < ' ' || byte > '~'; });
}

bool HasField(Obj* acroform, const UString& name) {
  for (FieldIterator field(acroform); !field.AtEnd(); field.Next())
    if (CanEndWith(name, field.Current().GetSDFObj()->FindObj(N::T)) && field.Current().GetName() == name) return true;
  return false;
}

// The first leaf of each field, by its full name.
class FieldPlaces final : public SDF::DocPart {
public:
  explicit FieldPlaces(SDF::DocImpl& doc) : m_doc(doc) {}
  void Restored() override { Forget(); }
  void Reopened() override { Forget(); }

  FieldIterator Find(Obj* acroform, const UString& name) {
    const std::lock_guard lock(m_lock);
    if (const FieldIterator known = FindKnown(acroform, name); !known.AtEnd()) return known;
    const uint64_t changes = m_doc.invalidator.CountChanges();
    if (m_form == acroform && m_changes == changes) return {};  // still missing
    if (m_last.FindAgain(acroform)) {                           // new fields come behind it
      FieldIterator next = m_last;
      next.Next();
      Read(next);
      if (const FieldIterator known = FindKnown(acroform, name); !known.AtEnd()) return known;
      // Reading all names takes longer than to see that one is missing.
      if (std::exchange(m_searched, changes) != changes && !HasField(acroform, name)) return {};
    }
    Forget();
    Read(FieldIterator(acroform));
    m_form = acroform;
    m_changes = changes;
    return FindKnown(acroform, name);
  }

private:
  FieldIterator FindKnown(Obj* acroform, const UString& name) {
    const auto known = m_places.find(name.Body());
    const bool is_there = known != m_places.end() && known->second.FindAgain(acroform);
    return is_there && known->second.Current().GetName() == name ? known->second : FieldIterator();
  }
  void Read(FieldIterator field) {
    for (; !field.AtEnd(); field.Next()) {
      m_places.try_emplace(field.Current().GetName().Body(), field);
      m_last = field;
    }
  }
  void Forget() {
    m_places.clear();
    m_last = {};
    m_form = nullptr;
  }

  SDF::DocImpl& m_doc;
  std::mutex m_lock;
  std::unordered_map<std::u16string, FieldIterator> m_places;
  FieldIterator m_last;         // of all that were read
  const Obj* m_form = nullptr;  // all of its fields are here, as they were after so many changes
  uint64_t m_changes = 0;
  uint64_t m_searched = UINT64_MAX;  // changes before the last search for a missing name
};

}  // namespace

FieldIterator FindField(Obj* acroform, const UString& name) {
  if (!acroform) return {};
  return acroform->RequireDoc().GetImpl().Part<FieldPlaces>().Find(acroform, name);
}

}  // namespace qox::PDF
