// Parts and relationships copied within a package and into others. What a copied part reaches in another package comes
// along: a list of parts still to be looked at stands in for recursion, so that circles and long chains end.
#include "io/opc/OfficePackage.h"

namespace qox::opc {

// Each part is copied under its own name, and CopyPart brings along what it reaches. A part that
// came along early is met again later in this loop; return_existing then hands back the copy
// instead of making a second one. The package's own relationships come last and find their targets
// in place.
Package::Package(const Package& other) {
  for (const auto& [name, part] : other.m_parts) CopyPart(name, *part, PartConflict::return_existing);
  for (const Relationship& relationship : other.m_relationships.All())
    CopyRelationship(m_relationships, other, other.m_relationships, relationship, PartConflict::return_existing, true);
}

Part& Package::CopyPart(StringRef name, const Part& source, PartConflict conflict) {
  std::vector<PendingCopy> pending;
  Part& copy = CopyAlone(name, source, conflict, pending);
  CopyReached(pending);
  return copy;
}

std::string Package::CopyRelationship(Relationships& into, const Package& package, const Relationships& from,
                                      const Relationship& relationship, PartConflict conflict, bool keep_id) {
  std::vector<PendingCopy> pending;
  const std::string id = CopyOne(into, package, from, relationship, conflict, keep_id, pending);
  CopyReached(pending);
  return id;
}

// Parts that are there already keep what they have.
Part& Package::CopyAlone(StringRef name, const Part& source, PartConflict conflict, std::vector<PendingCopy>& pending) {
  Part& copy = AddPart(name, source.ContentType(), conflict);
  // True for a part without content so far, such as a new one.
  if (!copy.m_source && !copy.m_maker && !copy.m_tree) {
    // An edited part is handed on as the data it has now. Otherwise source and maker go over as
    // they are, so a part that is made on demand stays so in the copy.
    if (source.m_edited) {
      copy.SetData(source.Data());
    } else {
      copy.m_source = source.m_source;
      copy.m_maker = source.m_maker;
    }
  }
  if (&copy != &source && copy.m_relationships.IsEmpty()) pending.push_back({&copy, &source});
  return copy;
}

void Package::CopyReached(std::vector<PendingCopy>& pending) {
  while (!pending.empty()) {
    // Taken by value: pop_back ends the entry, and CopyOne may push new ones.
    const auto [copy, source] = pending.back();
    pending.pop_back();
    // Two relationships to one new part queue it twice, as it is still empty both times. The
    // second turn must stop here, or its relationships would be there twice.
    if (!copy->m_relationships.IsEmpty()) continue;
    for (const Relationship& relationship : source->m_relationships.All())
      CopyOne(copy->m_relationships, source->m_package, source->m_relationships, relationship,
              PartConflict::return_existing, true, pending);
  }
}

std::string Package::CopyOne(Relationships& into, const Package& package, const Relationships& from,
                             const Relationship& relationship, PartConflict conflict, bool keep_id,
                             std::vector<PendingCopy>& pending) {
  const StringRef id = keep_id ? StringRef(relationship.id) : StringRef();
  if (relationship.external) return into.Add(relationship.target, relationship.type, true, id).id;
  const Part* target = package.GetTarget(from, relationship);
  if (!target) return {};
  // Within one package the target isn't copied; the new relationship points to the part itself.
  if (&package != this) target = &CopyAlone(target->m_name, *target, conflict, pending);
  // The whole name is stored, since a relative target would mean something else seen from another
  // folder.
  return into.Add(target->m_name, relationship.type, false, id).id;
}

bool Package::IsSameTarget(const Relationships& from, const Relationship& one, const Package& other_package,
                           const Relationships& other_from, const Relationship& other) const {
  if (one.type != other.type || one.external != other.external) return false;
  if (one.external) return one.target == other.target;
  const Part *target = GetTarget(from, one), *other_target = other_package.GetTarget(other_from, other);
  // Two missing targets count as the same, one missing target doesn't.
  if (!target || !other_target) return target == other_target;
  return target->ContentType() == other_target->ContentType() && target->HasSameContent(*other_target);
}

Part& Package::RenamePart(Part& part, StringRef name) {
  const std::string old_name = part.m_name;
  // With an empty name the old one is asked for, which the part itself still holds, so number_new
  // finds another.
  Part& copy = CopyPart(name.empty() ? StringRef(old_name) : name, part, PartConflict::number_new);
  m_relationships.Retarget(old_name, copy.m_name);
  for (const auto& [other, one] : m_parts) one->m_relationships.Retarget(old_name, copy.m_name);
  // Must come after Retarget, because RemovePart drops the relationships that still point to the
  // part. The caller's reference ends here; the returned one takes its place.
  RemovePart(part);
  return copy;
}

}  // namespace qox::opc
