/*
 * Reads the objects in use once and keeps pairs of a used object and its user, sorted, so that all
 * users of a number lie side by side. Later questions are answered by binary search in these
 * pairs. ListBroken keeps their order, which AddUsers needs of the uses it is told to leave out.
 */
#include "signing/changes/References.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Visitors.h"

namespace qox::PDF {

namespace {

// Puts what the object refers to into `found`, and gives its parent.
uint32_t ReadReferences(const SDF::Obj& object, std::set<SDF::Obj*>& found) {
  SDF::ExcludeVisitor references(found);
  if (!object.IsDict()) {
    object.GetDirect()->Accept(references);
    return 0;
  }
  SDF::Obj* parent = nullptr;
  bool has_kids = false;
  for (const SDF::DictEntry entry : object.Entries()) {
    has_kids |= entry.key->Text() == "Kids";
    if (entry.key->Text() == "Parent" && entry.value->IsIndirect())
      parent = entry.value;
    else
      entry.value->Accept(references);
  }
  // The parent was held back until here: insert fails if another entry refers to it as well. So
  // /Parent 3 0 R gives 3, but 0 if a second key holds 3 0 R, too.
  return parent && found.insert(parent).second && !has_kids ? parent->GetObjNum() : 0;
}

}  // namespace

References::References(SDF::Document& doc) : m_parents(doc.xref.GetSize()) {
  std::set<SDF::Obj*> found;
  for (SDF::Indirect* const object : doc.xref) {
    // Number 0 counts as free but has the trailer, whose references are uses, too.
    if (!object || (object->IsFree() && object->GetNumber() != 0)) continue;
    const bool was_loaded = object->IsLoaded();
    try {
      m_parents[object->GetNumber()] = ReadReferences(*object, found);
    } catch (const Common::Exception&) {  // what can't be read refers to nothing
    }
    if (!was_loaded) object->UnloadDirect();
    for (const SDF::Obj* const used : found) m_uses.emplace_back(used->GetObjNum(), object->GetNumber());
    found.clear();
  }
  std::ranges::sort(m_uses);
}

bool References::IsUsed(uint32_t number) const {
  // The smallest pair the number can have. With (5, 2) and (7, 1), a search for 6 ends at 7.
  const auto use = std::ranges::lower_bound(m_uses, std::pair(number, 0u));
  return use != m_uses.end() && use->first == number;
}

Uses References::ListBroken(SDF::Document& doc) const {
  const SDF::Obj* const size = doc.GetObj(0)->FindObj(SDF::N::Size);
  Uses broken;
  for (const auto& use : m_uses) {
    // The pairs are sorted, so all that follow are beyond the table, too.
    if (use.first >= doc.xref.GetSize() || (size && size->IsNumber() && use.first >= size->GetNumber())) break;
    const SDF::Indirect* const used = *doc.xref.GetEntry(use.first);
    if (!used || used->GetState() == SDF::Indirect::e_free) broken.push_back(use);
  }
  return broken;
}

void References::AddUsers(std::vector<bool>& objects, const Uses& except) const {
  std::vector<uint32_t> waiting;
  for (uint32_t number = 0; number < objects.size(); ++number)
    if (objects[number]) waiting.push_back(number);
  while (!waiting.empty()) {
    const uint32_t number = waiting.back();
    waiting.pop_back();
    for (auto use = std::ranges::lower_bound(m_uses, std::pair(number, 0u));
         use != m_uses.end() && use->first == number; ++use) {
      // What is marked isn't queued again, which ends circles.
      if (use->second >= objects.size() || objects[use->second]) continue;
      if (std::ranges::binary_search(except, *use)) continue;
      objects[use->second] = true;
      waiting.push_back(use->second);
    }
  }
}

}  // namespace qox::PDF
