/*
 * Indexes a document's references backwards, as sorted pairs of an object and its user. The
 * constructor scans the table once; the lookups then depend on that order, to find an object's
 * users by binary search or to stop early.
 */
#include "forms/signing/changes/References.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "sdf/objects/Visitors.h"

namespace qox::PDF {

References::References(SDF::DocImpl& doc) {
  std::set<SDF::Obj*> found;
  SDF::ExcludeVisitor references(found);
  for (SDF::Indirect* const object : doc.xref) {
    // Number 0 stays in although it is free: ListBroken reads Size there, so the trailer's
    // references count too.
    if (!object || (object->IsFree() && object->GetNumber() != 0)) continue;
    const bool was_loaded = object->IsLoaded();
    try {
      object->GetDirect()->Accept(references);
    } catch (const Common::Exception&) {  // what can't be read refers to nothing
    }
    // Drops only what this scan loaded itself.
    if (!was_loaded) object->UnloadDirect();
    for (const SDF::Obj* const used : found) m_uses.emplace_back(used->GetObjNum(), object->GetNumber());
    found.clear();
  }
  std::ranges::sort(m_uses);
}

bool References::IsUsed(uint32_t number) const {
  const auto use = std::ranges::lower_bound(m_uses, std::pair(number, 0u));
  return use != m_uses.end() && use->first == number;
}

std::vector<std::pair<uint32_t, uint32_t>> References::ListBroken(SDF::DocImpl& doc) const {
  const SDF::Obj* const size = doc.GetObj(0)->FindObj(SDF::N::Size);
  std::vector<std::pair<uint32_t, uint32_t>> broken;
  for (const auto& use : m_uses) {
    // The pairs are sorted, so all later ones lie beyond the table or Size as well.
    if (use.first >= doc.xref.GetSize() || (size && size->IsNumber() && use.first >= size->GetNumber())) break;
    const SDF::Indirect* const used = *doc.xref.GetEntry(use.first);
    if (!used || used->GetState() == SDF::Indirect::e_free) broken.push_back(use);
  }
  return broken;
}

void References::AddUsers(std::vector<bool>& objects) const {
  std::vector<uint32_t> waiting;
  for (uint32_t number = 0; number < objects.size(); ++number)
    if (objects[number]) waiting.push_back(number);
  while (!waiting.empty()) {
    const uint32_t number = waiting.back();
    waiting.pop_back();
    for (auto use = std::ranges::lower_bound(m_uses, std::pair(number, 0u));
         use != m_uses.end() && use->first == number; ++use) {
      // Marking an object before it is queued lets each wait at most once, so circles of
      // references come to an end.
      if (use->second >= objects.size() || objects[use->second]) continue;
      objects[use->second] = true;
      waiting.push_back(use->second);
    }
  }
}

}  // namespace qox::PDF
