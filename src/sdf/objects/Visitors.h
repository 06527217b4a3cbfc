// Visitors that walk into containers. References are followed only by those that say so, and never by recursion.
#pragma once

#include <unordered_set>

#include "sdf/objects/Obj.h"

namespace qox::SDF {

class CacheIdentifier;

// Visits the members of arrays, dictionaries and streams in order, the keys before their values.
class ContainerVisitor : public ObjVisitor {
public:
  void VisitArray(Array& array) override;
  void VisitDict(Dict& dict) override;
  void VisitStream(FileStream& stream) override;
  virtual void VisitContainer(Obj&) {}  // before the members

private:
  void VisitEntries(Dict& dict);
};

// Makes a value, and all direct objects in it, belong to an indirect object.
class AssocIndirectVst {
public:
  explicit AssocIndirectVst(Indirect* owner) noexcept : m_owner(owner) {}
  void Visit(Obj& value);

private:
  Indirect* m_owner;
};

}  // namespace qox::SDF
