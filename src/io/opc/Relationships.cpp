/*
 * Reads, searches, changes and writes the relationships of one part or of the package. A list
 * keeps them in file order, and a map from id to place in the list speeds up the search by id;
 * adding and erasing must change both. Targets stay as they were written and are resolved against
 * the source's name when they are compared.
 */
#include "io/opc/Relationships.h"

#include <algorithm>

#include "base/text/XmlEscape.h"
#include "io/opc/PackageXml.h"

namespace qox::opc {

namespace {
constexpr const char* kNamespace = "http://schemas.openxmlformats.org/package/2006/relationships";
}

Relationships::Relationships(std::string source, Filters::FilterReader& xml) : m_source(std::move(source)) {
  ReadPackageXml(xml, kNamespace, [this](const PackageElement& element) {
    if (element.name != "Relationship") return;
    const auto get = [&](const char* name) { return StringRef(element.Find(name)).ToStdString(); };
    m_all.push_back({get("Id"), get("Type"), get("Target"), get("TargetMode") == "External"});
    // A later relationship with the same id takes over the entry, while both stay in the list.
    // Places in a std::list stay valid when others come and go, which the map depends on.
    m_by_id[m_all.back().id] = std::prev(m_all.end());
  });
}

bool Relationships::Matches(const Relationship& relationship, const RelationshipQuery& query) const {
  const StringRef type = relationship.type;
  if (!query.id.empty() && query.id != relationship.id) return false;
  if (!query.type.empty() && type != query.type && !(query.type_is_suffix && type.EndsWith(query.type))) return false;
  if (query.mode && (query.mode == RelationshipQuery::external) != relationship.external) return false;
  // A query for a target never matches an external relationship.
  return query.target.empty() || (!relationship.external && IsSamePart(Resolve(relationship), query.target));
}

const Relationship* Relationships::Find(const RelationshipQuery& query) const {
  if (!query.id.empty()) {
    const auto found = m_by_id.find(query.id);
    // The id leads to one candidate, which must still meet the rest of the query.
    return found != m_by_id.end() && Matches(*found->second, query) ? &*found->second : nullptr;
  }
  for (const Relationship& relationship : m_all)
    if (Matches(relationship, query)) return &relationship;
  return nullptr;
}

std::vector<const Relationship*> Relationships::FindAll(const RelationshipQuery& query) const {
  std::vector<const Relationship*> found;
  if (!query.id.empty()) {
    if (const Relationship* one = Find(query)) found.push_back(one);
    return found;
  }
  for (const Relationship& relationship : m_all)
    if (Matches(relationship, query)) found.push_back(&relationship);
  return found;
}

// Ids sort by their numbers, so the greatest "rId" and number stands right before "rId:".
std::string Relationships::NextId() const {
  uint64_t number = 1;
  // ':' follows '9' in ASCII. With "rId2" and "rId10" the entry before "rId:" is "rId10", so the
  // next id is "rId11".
  if (auto after = m_by_id.lower_bound(StringRef("rId:")); after != m_by_id.begin()) {
    StringRef last = std::prev(after)->first;
    uint32_t value = 0;
    // 64 bits keep the greatest uint32_t value from wrapping to 0.
    if (last.ConsumePrefix("rId") && last.ParseUInt32(&value)) number = uint64_t{value} + 1;
  }
  std::string id;
  // If the entry found there wasn't "rId" and a number, counting starts at 1 and steps over the
  // ids that are taken.
  do id = "rId" + std::to_string(number++);
  while (m_by_id.contains(id));
  return id;
}

// A given id isn't checked for being taken: the newest relationship is then the one found by it.
const Relationship& Relationships::Add(StringRef target, StringRef type, bool external, StringRef id) {
  m_all.push_back({id.empty() ? NextId() : id.ToStdString(), type.ToStdString(), target.ToStdString(), external});
  m_by_id[m_all.back().id] = std::prev(m_all.end());
  return m_all.back();
}

Relationships::Place Relationships::Erase(Place place) {
  // The entry may belong to a later relationship with the same id, and then it must stay.
  if (auto found = m_by_id.find(place->id); found != m_by_id.end() && found->second == place) m_by_id.erase(found);
  return m_all.erase(place);
}

// Compares addresses, so it takes a reference from this list; an equal copy removes nothing.
void Relationships::Remove(const Relationship& relationship) {
  const auto place =
      std::find_if(m_all.begin(), m_all.end(), [&](const Relationship& one) { return &one == &relationship; });
  if (place != m_all.end()) Erase(place);
}

// Ids stay as they are, so what refers to a relationship by its id still holds, and the map needs
// no change.
void Relationships::Retarget(StringRef old_part, StringRef new_part) {
  for (Relationship& relationship : m_all)
    if (!relationship.external && IsSamePart(Resolve(relationship), old_part))
      relationship.target = new_part.ToStdString();
}

void Relationships::Write(Filters::FilterWriter& out) const {
  out.WriteString(kXmlDeclaration);
  out.WriteString("<Relationships xmlns=\"" + std::string(kNamespace) + "\">");
  for (const Relationship& one : m_all)
    out.WriteString("<Relationship Id=\"" + XMLEscapeAttribute(one.id) + "\" Type=\"" + XMLEscapeAttribute(one.type) +
                    "\" Target=\"" + XMLEscapeAttribute(one.target) + (one.external ? "\" TargetMode=\"External" : "") +
                    "\"/>");
  out.WriteString("</Relationships>");
}

}  // namespace qox::opc
