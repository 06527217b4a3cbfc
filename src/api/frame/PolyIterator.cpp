/*
 * Steps, reads, copies and frees iterators for C callers, through the virtual methods of
 * PolyIterator and DictPolyIterator. Before an item is read or stepped over, AtItem checks that
 * there is one; asking for the state, assigning and destroying go without that check. The target
 * of an assignment is a handle variable of the caller's, which may be filled, changed or emptied.
 */
#include "api/frame/PolyIterator.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "lumosa/QOX_Iterator.h"

namespace qox {
namespace {

constexpr char kErrorFile[] = "QOX_PolymorphicIterator";  // the name that callers know these errors by

}  // namespace

// Reached only by kinds that don't override it: raises an error instead of returning.
void* PolyIterator::GetPrev() {
  Common::Throw("false", __LINE__, kErrorFile, "qox::PolyIterator::GetPrev", "GetPrev not defined!");
}

void PolyIterator::RequireItem() const { QOX_REQUIRE(HasNext(), "The iterator is at its end"); }
void DictPolyIterator::RequireItem() const { QOX_REQUIRE(HasCurrent(), "The iterator is at its end"); }

void ThrowTypesDoNotMatch(const char* function) {
  Common::Throw("j", __LINE__, kErrorFile, function, "Iterator types do not match.");
}

namespace api {
namespace {

PolyIterator& AtItem(QOX_Iterator handle) {
  auto& iterator = Unwrap<PolyIterator>(handle);
  iterator.RequireItem();
  return iterator;
}

DictPolyIterator& AtItem(QOX_DictIterator handle) {
  auto& iterator = Unwrap<DictPolyIterator>(handle);
  iterator.RequireItem();
  return iterator;
}

// A null source empties the target, a filled target takes over the source's state in place, and an
// empty target gets a clone.
template <class Base, class Handle>
void Assign(Handle source, Handle* target) {
  Handle& to = Unwrap<Handle>(target);
  if (!source) {
    // The variable is set to null before the delete, so it doesn't keep the address of a freed
    // iterator.
    delete reinterpret_cast<Base*>(std::exchange(to, nullptr));
  } else if (to) {
    // The target keeps its object and its handle, so both iterators have to be of the same kind.
    Unwrap<Base>(to).Assign(Unwrap<Base>(source));
  } else {
    to = NewHandle(Unwrap<Base>(source).Clone());
  }
}

}  // namespace
}  // namespace api
}  // namespace qox

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_IteratorHasNext(QOX_Iterator iterator, bool* result) {
  return Guard([&] { *result = Unwrap<PolyIterator>(iterator).HasNext(); });
}
QOX_Exception QOX_IteratorCurrent(QOX_Iterator iterator, void** result) {
  return Guard([&] { *result = AtItem(iterator).Current(); });
}
QOX_Exception QOX_IteratorNext(QOX_Iterator iterator) {
  return Guard([&] { AtItem(iterator).Next(); });
}
QOX_Exception QOX_IteratorAssign(QOX_Iterator source, QOX_Iterator* target) {
  return Guard([&] { Assign<PolyIterator>(source, target); });
}
QOX_Exception QOX_IteratorDestroy(QOX_Iterator iterator) {
  // Null is allowed, as delete ignores it; the virtual destructor frees the kind behind the base.
  return Guard([&] { delete reinterpret_cast<PolyIterator*>(iterator); });
}

QOX_Exception QOX_DictIteratorHasCurrent(QOX_DictIterator iterator, bool* result) {
  return Guard([&] { *result = Unwrap<DictPolyIterator>(iterator).HasCurrent(); });
}
// The same question as HasCurrent under another name: it is about the item here, not one after it.
QOX_Exception QOX_DictIteratorHasNext(QOX_DictIterator iterator, bool* result) {
  return QOX_DictIteratorHasCurrent(iterator, result);
}
QOX_Exception QOX_DictIteratorKey(QOX_DictIterator iterator, QOX_Obj* result) {
  return Guard([&] { *result = reinterpret_cast<QOX_Obj>(AtItem(iterator).Key()); });
}
QOX_Exception QOX_DictIteratorValue(QOX_DictIterator iterator, QOX_Obj* result) {
  return Guard([&] { *result = reinterpret_cast<QOX_Obj>(AtItem(iterator).Value()); });
}
QOX_Exception QOX_DictIteratorNext(QOX_DictIterator iterator) {
  return Guard([&] { AtItem(iterator).Next(); });
}
QOX_Exception QOX_DictIteratorAssign(QOX_DictIterator source, QOX_DictIterator* target) {
  return Guard([&] { Assign<DictPolyIterator>(source, target); });
}
QOX_Exception QOX_DictIteratorDestroy(QOX_DictIterator iterator) {
  return Guard([&] { delete reinterpret_cast<DictPolyIterator*>(iterator); });
}
