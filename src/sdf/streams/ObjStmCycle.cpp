/*
 * Follows a compressed size entry to the object stream that holds it, then checks that stream's
 * own /N and /First in the same way.
 */
#include "sdf/streams/ObjStmCycle.h"

#include "sdf/doc/Document.h"

namespace qox::SDF {

constexpr size_t kLongestChain = 1000;  // no honest file nests them at all

bool IsObjStmSelfReferencing(const Obj& value, const Indirect& stream, Document& doc,
                             std::set<const Indirect*>& active) {
  if (!value.IsIndirect()) return false;
  const auto& reference = static_cast<const Indirect&>(value);
  if (reference.GetState() != Indirect::e_compressed) return false;
  // Meeting a stream again means a cycle, and a chain that is too long counts as one, which bounds
  // the recursion.
  if (active.size() >= kLongestChain || !active.insert(&stream).second) return true;

  bool is_cycle = false;
  uint64_t holder_number = reference.GetLocation();
  Indirect* holder = holder_number < doc.xref.GetSize() ? *doc.xref.GetEntry(holder_number) : nullptr;
  if (holder) {
    is_cycle = IsObjStmSelfReferencing(*holder->Get(N::N).Value(), *holder, doc, active) ||
               IsObjStmSelfReferencing(*holder->Get(N::First).Value(), *holder, doc, active);
  }
  active.erase(&stream);
  return is_cycle;
}

}  // namespace qox::SDF
