// What lies behind the iterator handles of the C interface. Each family that hands out iterators derives a kind of
// its own, which holds the underlying iterator's position and its end.
#pragma once

#include <memory>

#include "lumosa/QOX_Types.h"

namespace qox {

namespace SDF {
class Obj;
}

class PolyIterator {
public:
  virtual ~PolyIterator() = default;
  virtual void Next() = 0;
  virtual bool HasNext() const = 0;  // there is a current item
  virtual void* Current() = 0;       // its address, valid until the next step
  virtual void* GetPrev();           // the item that the last Next stepped over; not every kind keeps it
  virtual void Assign(const PolyIterator& source) = 0;  // the source goes through SameKind first
  virtual std::unique_ptr<PolyIterator> Clone() const = 0;
  // Called before a caller's Current and Next: raises an error at the end. A kind whose underlying iterator raises
  // its own there overrides this.
  virtual void RequireItem() const;
};

class DictPolyIterator {
public:
  virtual ~DictPolyIterator() = default;
  virtual void Next() = 0;
  virtual bool HasCurrent() const = 0;
  virtual SDF::Obj* Key() = 0;
  virtual SDF::Obj* Value() = 0;
  virtual void Assign(const DictPolyIterator& source) = 0;
  virtual std::unique_ptr<DictPolyIterator> Clone() const = 0;
  virtual void RequireItem() const;  // as above, before Key, Value and Next
};

// The source of an Assign as the target's kind. Another kind raises an error that names `function`, for instance
// "qox::PolyPageIterator::Assign".
[[noreturn]] void ThrowTypesDoNotMatch(const char* function);
template <class Kind, class Base>
const Kind& SameKind(const Base& source, const char* function) {
  const Kind* same = dynamic_cast<const Kind*>(&source);
  if (!same) ThrowTypesDoNotMatch(function);
  return *same;
}

namespace api {

inline QOX_Iterator NewHandle(std::unique_ptr<PolyIterator> iterator) {
  return reinterpret_cast<QOX_Iterator>(iterator.release());
}
inline QOX_DictIterator NewHandle(std::unique_ptr<DictPolyIterator> iterator) {
  return reinterpret_cast<QOX_DictIterator>(iterator.release());
}

}  // namespace api
}  // namespace qox
