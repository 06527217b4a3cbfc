// Visitors that walk into containers. Those that follow references keep the ones still to see in a list: a chain may be
// as long as the document.
#pragma once

#include <array>
#include <set>
#include <span>
#include <vector>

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

// Makes a value, and all direct objects in it, belong to an indirect object. A new one, which was not read from the
// file, may refer to objects of another document: that is an error, as they end with that.
class AssocIndirectVst {
public:
  explicit AssocIndirectVst(Indirect* owner, bool is_new = false) noexcept : m_owner(owner), m_is_new(is_new) {}
  void Visit(Obj& value);

private:
  Indirect* m_owner;  // null: nothing to do
  bool m_is_new;
};

// The indirect objects that a value refers to itself; none is loaded.
class ExcludeVisitor : public ContainerVisitor {
public:
  explicit ExcludeVisitor(std::set<Obj*>& found) noexcept : m_found(found) {}
  void VisitIndirect(Indirect& object) override;

private:
  std::set<Obj*>& m_found;
};

// Sees every indirect object that can be reached once, and what it holds, in the order of the references.
class ReferenceFollower : public ContainerVisitor {
public:
  void VisitIndirect(Indirect& object) final;

protected:
  virtual bool Enter(Indirect& object) = 0;  // false: seen before, or not wanted
  virtual void VisitValue(Indirect& object) { object.GetDirect()->Accept(*this); }

private:
  std::vector<Indirect*> m_waiting;  // the next one is the last
  bool m_is_running = false;
};

// Whether a direct object can be reached.
class FindDirectObjVisitor : public ReferenceFollower {
public:
  explicit FindDirectObjVisitor(const Obj& target) noexcept : m_target(&target) {}
  bool HasFound() const noexcept { return m_found; }
  void VisitObj(Obj& object) override { m_found |= &object == m_target; }
  void VisitContainer(Obj& object) override { VisitObj(object); }

protected:
  bool Enter(Indirect& object) override { return m_seen.insert(&object).second; }

private:
  const Obj* m_target;
  std::set<Obj*> m_seen;
  bool m_found = false;
};

// The indirect objects that the data of a cache identifier was made from. Where the identifier says stop, a path ends.
class DependencyVisitor : public ReferenceFollower {
public:
  DependencyVisitor(const CacheIdentifier& identifier, std::set<Obj*>& found) noexcept
      : m_identifier(identifier), m_found(found) {}

protected:
  bool Enter(Indirect& object) override;
  void VisitValue(Indirect& object) override;

private:
  const CacheIdentifier& m_identifier;
  std::set<Obj*>& m_found;
  std::set<Obj*> m_stops;
  bool m_has_started = false;
};

// Frees objects and all that only they lead to, the innermost first. The whole document is searched for others that
// lead there, so free several at once.
class DeletingDirtCleaner : public ReferenceFollower {
public:
  explicit DeletingDirtCleaner(Document& doc) noexcept : m_doc(doc) {}
  void Free(std::span<Indirect* const> objects);
  void Free(Indirect& object) { Free(std::array{&object}); }

protected:
  bool Enter(Indirect& object) override;

private:
  std::set<Obj*> FindShared(std::span<Indirect* const> starts) const;

  Document& m_doc;
  std::set<Obj*> m_seen;
  std::vector<Indirect*> m_order;
};

}  // namespace qox::SDF
