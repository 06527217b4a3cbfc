// Copies objects from one document into another, with all that they refer to. An indirect object is copied once,
// however many refer to it: what was shared stays shared, and a circle of references stays a circle.
//
// A copy exists before its content, so that there is something to refer to: copy the objects that are wanted, then
// fill the copies.
#pragma once

#include <array>
#include <functional>
#include <set>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "sdf/objects/Objects.h"

namespace qox::SDF {

class ImportObjClonerBase {
public:
  explicit ImportObjClonerBase(Document& destination) noexcept : m_destination(destination) {}
  ImportObjClonerBase(const ImportObjClonerBase&) = delete;
  virtual ~ImportObjClonerBase() = default;

  // Null for an object that is left out. `parent` is what holds the object, null for nothing: a direct container, or
  // the indirect object whose value it is. A direct copy belongs to the caller.
  Obj* CloneObj(const Obj* parent, Obj& object);
  void FillCopies();
  Obj* FindClone(const Obj& object) const;  // of an indirect object; null when it was not copied so far

  Document& GetDestination() const noexcept { return m_destination; }

protected:
  virtual bool ShouldSkip(const Obj* parent, const Obj& object) const = 0;
  virtual const std::vector<uint32_t>* FindKeptPlaces(const Obj& /*array*/) const { return nullptr; }  // null: all

private:
  struct Copy {
    Indirect* source;
    Obj* copy;
  };
  Obj* CloneIndirect(Indirect& source);
  Obj* CopyStreamData(const Obj& source);
  ObjHolder CloneContent(const Obj& parent, const Obj& content);
  void CopyStreamDict(const Obj& source, Obj& copy);

  Document& m_destination;
  std::unordered_map<const Obj*, Obj*> m_copies;  // by their sources
  std::vector<Copy> m_empty;                      // nulls so far
};

// Leaves out certain objects. The set belongs to the caller, and may be null.
class ImportObjClonerSet : public ImportObjClonerBase {
public:
  ImportObjClonerSet(Document& destination, const std::set<const Obj*>* excluded) noexcept
      : ImportObjClonerBase(destination), m_excluded(excluded) {}

protected:
  bool ShouldSkip(const Obj*, const Obj& object) const override { return m_excluded && m_excluded->contains(&object); }

private:
  const std::set<const Obj*>* m_excluded;
};

// Objects that a copy leaves out: wherever they stand, only where a certain parent holds them, or by a test. Of some
// arrays only the elements at certain places are looked at.
struct ImportExclusions {
  std::unordered_set<const Obj*> objects;
  std::unordered_map<const Obj*, std::set<const Obj*>> by_parent;
  std::vector<std::function<bool(const Obj&)>> tests;  // of indirect objects
  std::unordered_map<const Obj*, std::vector<uint32_t>> kept_places;
};

// What it leaves out may differ from one import to the next. The exclusions belong to the caller.
class ImportObjClonerMap : public ImportObjClonerBase {
public:
  explicit ImportObjClonerMap(Document& destination, const ImportExclusions* excluded = nullptr) noexcept
      : ImportObjClonerBase(destination), m_excluded(excluded) {}
  void SetExclusions(const ImportExclusions* excluded) noexcept {
    m_excluded = excluded;
    m_copied.fill(nullptr);
  }

protected:
  bool ShouldSkip(const Obj* parent, const Obj& object) const override;
  const std::vector<uint32_t>* FindKeptPlaces(const Obj& array) const override;

private:
  bool IsExcluded(const Obj& object) const;

  const ImportExclusions* m_excluded;
  // Indirect objects that came through the tests, each at a place that follows from its address: thousands of others
  // may refer to one of them, as the elements of a page do.
  mutable std::array<const Obj*, 256> m_copied{};
};

// Makes a cloner leave certain objects out as long as it lives.
class ExclusionScope {
public:
  ExclusionScope(ImportObjClonerMap& cloner, const ImportExclusions& excluded) noexcept : m_cloner(cloner) {
    cloner.SetExclusions(&excluded);
  }
  ExclusionScope(const ExclusionScope&) = delete;
  ~ExclusionScope() { m_cloner.SetExclusions(nullptr); }

private:
  ImportObjClonerMap& m_cloner;
};

}  // namespace qox::SDF
