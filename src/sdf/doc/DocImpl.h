// What a document is made of: its table of objects, the null that all containers share, the loader of objects.
#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "io/streams/Filter.h"
#include "sdf/CacheIdentifier.h"
#include "sdf/doc/XRefTable.h"
#include "sdf/objects/Objects.h"
#include "sdf/streams/Indirect.h"

namespace qox::SDF {

class SDFDoc;

// Reads objects from the document's file.
class iObjLoader {
public:
  virtual ~iObjLoader() = default;
  virtual void GetObj(Indirect& object) = 0;  // parses the object and binds it with SetDirect
};

class DocImpl {
public:
  explicit DocImpl(SDFDoc& owner);
  DocImpl(const DocImpl&) = delete;
  ~DocImpl();

  SDFDoc& GetOwner() const noexcept { return m_owner; }
  Obj* GetRoot();                     // the catalog
  Indirect* GetObj(uint32_t number);  // never null: a missing object is a reference to null with number 0
  // Makes an indirect object of a new number that holds `object`, which may be null. One that is already in this
  // document is returned as it is.
  Obj* AddObj(Obj* object);
  void FreeObj(Indirect& object);
  void Swap(uint32_t a, uint32_t b);         // what two numbers stand for
  void SwapObjNums(uint32_t a, uint32_t b);  // the numbers of two objects
  void ClearMarks();

  Obj* LoadObj(Indirect& object);

  Null* SharedNull() noexcept { return &m_shared_null; }
  Indirect* MissingObj() noexcept { return &m_missing; }

  std::recursive_mutex object_lock;  // loading, binding and unbinding of direct objects
  CacheInvalidator invalidator;
  XRefTable xref;
  std::unique_ptr<Filters::Filter> source;  // the document's file; null for a document made in memory
  std::unique_ptr<iObjLoader> loader;

private:
  SDFDoc& m_owner;
  Null m_shared_null{true};
  Indirect m_missing;
  std::vector<const Indirect*> m_loading;  // the objects being loaded, each for the one before it
};

}  // namespace qox::SDF
