// What a part, or the package itself, points to: other parts, and links to the world.
#pragma once

#include <list>
#include <map>
#include <string>
#include <vector>

#include "io/opc/PartNames.h"
#include "io/streams/FilterRW.h"

namespace qox::opc {

struct Relationship {
  std::string id, type, target;
  bool external = false;
};

struct RelationshipQuery {  // what is empty counts as any
  enum Mode : uint8_t { any, external, internal };
  StringRef id{}, type{}, target{};  // the target is a part's whole name
  Mode mode = any;
  bool type_is_suffix = false;  // "/styles" finds the types of all editions of the standard
};

class Relationships {
public:
  explicit Relationships(std::string source) : m_source(std::move(source)) {}  // the part's name; empty: the package
  Relationships(std::string source, Filters::FilterReader& xml);

  StringRef Source() const { return m_source; }
  bool IsEmpty() const { return m_all.empty(); }
  const std::list<Relationship>& All() const { return m_all; }  // as in the file

  // Of several that match the first one counts; of several with one id, the last.
  const Relationship* Find(const RelationshipQuery& query) const;
  std::vector<const Relationship*> FindAll(const RelationshipQuery& query) const;
  bool Matches(const Relationship& relationship, const RelationshipQuery& query) const;
  std::string Resolve(const Relationship& internal) const { return ResolveTarget(m_source, internal.target); }

  // An empty id takes the next free "rId" and its number.
  const Relationship& Add(StringRef target, StringRef type, bool external, StringRef id = {});
  void Remove(const Relationship& relationship);
  void Retarget(StringRef old_part, StringRef new_part);
  template <class Predicate>
  void RemoveInternal(Predicate is_gone) {  // asks with the name of the target
    for (auto at = m_all.begin(); at != m_all.end();)
      at = !at->external && is_gone(Resolve(*at)) ? Erase(at) : std::next(at);
  }

  void Write(Filters::FilterWriter& out) const;

private:
  using Place = std::list<Relationship>::iterator;

  Place Erase(Place place);
  std::string NextId() const;

  std::string m_source;
  std::list<Relationship> m_all;
  std::map<std::string, Place, RelationshipIdLess> m_by_id;
};

}  // namespace qox::opc
