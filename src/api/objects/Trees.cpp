// The C families of name trees and number trees. A tree's handle is its root.
#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/frame/PolyIterator.h"
#include "lumosa/QOX_NameTree.h"
#include "lumosa/QOX_NumberTree.h"
#include "sdf/doc/Document.h"
#include "sdf/trees/NameTree.h"
#include "sdf/trees/NumberTree.h"

using namespace qox;
using namespace qox::api;

namespace {

// Lets a position in a tree serve as a dictionary iterator of the C interface. Both kinds hold the
// same sort of node, yet the template parameter makes them separate types, so a dynamic_cast can
// tell a name tree's iterator from a number tree's. No end is stored, because the node itself
// knows when it is past the last item.
template <SDF::TreeKind kind>
class PolyTreeIterator final : public DictPolyIterator {
public:
  explicit PolyTreeIterator(SDF::NTreeNode position) noexcept : m_position(std::move(position)) {}

  void Next() override { m_position.Next(); }
  bool HasCurrent() const override { return !m_position.AtEnd(); }
  SDF::Obj* Key() override { return m_position.Key(); }
  SDF::Obj* Value() override { return m_position.Value(); }
  // Asks for an iterator of this very kind, so the positions of name trees and number trees do not
  // mix.
  void Assign(const DictPolyIterator& source) override {
    // Chooses only the name that is passed along: the assignment is the same for both kinds.
    constexpr bool kNames = kind == SDF::TreeKind::names;
    *this = SameKind<PolyTreeIterator>(
        source, kNames ? "qox::PolyNameTreeIterator::Assign" : "qox::PolyNumberTreeIterator::Assign");
  }
  std::unique_ptr<DictPolyIterator> Clone() const override { return std::make_unique<PolyTreeIterator>(*this); }
  void RequireItem() const override {}  // the position raises errors of its own

  // Not part of DictPolyIterator, so it can be reached only after a cast to the exact iterator
  // type.
  void Erase() { m_position.Erase(); }

private:
  SDF::NTreeNode m_position;
};
using PolyNameTreeIterator = PolyTreeIterator<SDF::TreeKind::names>;
using PolyNumberTreeIterator = PolyTreeIterator<SDF::TreeKind::numbers>;

// The tree object is built anew around the root for each call and dropped after it. Whatever has
// to last is kept in the SDF objects.
SDF::NameTree Names(QOX_NameTree tree) { return SDF::NameTree(&Unwrap<SDF::Obj>(tree)); }
SDF::NumberTree Numbers(QOX_NumberTree tree) { return SDF::NumberTree(&Unwrap<SDF::Obj>(tree)); }

// Name tree keys are bytes with a length, so they need no terminating zero.
StringRef Key(QOX_ByteString key) { return Bytes(key.m_data, key.m_size); }

// What a caller holds is in a container already, unless it is indirect.
template <class Tree, class Key>
void Put(Tree tree, Key key, QOX_Obj value) {
  // The holder frees the clone if Put throws.
  SDF::ObjHolder copy(Unwrap<SDF::Obj>(value).Clone());
  tree.Put(key, copy.get());
  // Only now does the tree own the clone. Releasing it before Put would lose the object on an
  // error, and not releasing it would free an object the tree still uses.
  copy.release();
}

// The caller names the iterator type it expects. A position from a plain dictionary or from the
// other kind of tree fails the cast and ends in an error, with nothing erased.
template <class Iterator>
void Erase(QOX_DictIterator position) {
  auto* iterator = dynamic_cast<Iterator*>(&Unwrap<DictPolyIterator>(position));
  QOX_REQUIRE(iterator, "Incorrect Iterator Type.");
  iterator->Erase();
}

}  // namespace

QOX_Exception QOX_NameTreeCreate(QOX_SDFDoc doc, const char* name, QOX_NameTree* result) {
  return Guard([&] { *result = Lend(SDF::NameTree::Create(Unwrap<SDF::Document>(doc), name).GetSDFObj()); });
}
QOX_Exception QOX_NameTreeFind(QOX_SDFDoc doc, const char* name, QOX_NameTree* result) {
  return Guard([&] { *result = Lend(SDF::NameTree::Find(Unwrap<SDF::Document>(doc), name).GetSDFObj()); });
}
// Any object's handle can serve as a tree handle, since a tree is known by its root. Nothing is
// built or checked here.
QOX_Exception QOX_NameTreeCreateFromObj(QOX_Obj dict, QOX_NameTree* result) { return QOX_NameTreeCopy(dict, result); }
// Copies the handle and not the tree: both handles name the same root, so a change through one
// shows through the other.
QOX_Exception QOX_NameTreeCopy(QOX_NameTree tree, QOX_NameTree* result) {
  return Guard([&] { *result = tree; });
}
QOX_Exception QOX_NameTreeGetSDFObj(QOX_NameTree tree, QOX_Obj* result) {
  return Guard([&] { *result = tree; });
}
// Tells only whether the handle is non-null. The object behind it is not looked at, so true does
// not prove that it is a well-formed name tree.
QOX_Exception QOX_NameTreeIsValid(QOX_NameTree tree, bool* result) {
  return Guard([&] { *result = tree; });
}
QOX_Exception QOX_NameTreeGetValue(QOX_NameTree tree, QOX_ByteString key, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Names(tree).GetValue(Key(key))); });
}
// The iterator is a new object that the caller has to release. Names(tree) is gone once the call
// returns, but the iterator holds a position of its own.
QOX_Exception QOX_NameTreeGetIterator(QOX_NameTree tree, QOX_ByteString key, QOX_DictIterator* result) {
  return Guard([&] { *result = NewHandle(std::make_unique<PolyNameTreeIterator>(Names(tree).GetIterator(Key(key)))); });
}
QOX_Exception QOX_NameTreeGetIteratorBegin(QOX_NameTree tree, QOX_DictIterator* result) {
  return Guard([&] { *result = NewHandle(std::make_unique<PolyNameTreeIterator>(Names(tree).GetIteratorBegin())); });
}
// The tree receives a clone made by Put, so the caller's `value` stays where it is.
QOX_Exception QOX_NameTreePut(QOX_NameTree tree, QOX_ByteString key, QOX_Obj value) {
  return Guard([&] { Put(Names(tree), Key(key), value); });
}
QOX_Exception QOX_NameTreeEraseKey(QOX_NameTree tree, QOX_ByteString key) {
  return Guard([&] { Names(tree).Erase(Key(key)); });
}
// The tree's handle is ignored, because the position alone decides what is erased. An iterator
// from another name tree would erase there.
QOX_Exception QOX_NameTreeErase(QOX_NameTree, QOX_DictIterator position) {
  return Guard([&] { Erase<PolyNameTreeIterator>(position); });
}

// Creates nothing in the document: the dictionary given becomes the root as it is. Number trees
// have no call that makes one by name, as QOX_NameTreeCreate does.
QOX_Exception QOX_NumberTreeCreate(QOX_Obj dict, QOX_NumberTree* result) { return QOX_NumberTreeCopy(dict, result); }
QOX_Exception QOX_NumberTreeCopy(QOX_NumberTree tree, QOX_NumberTree* result) {
  return Guard([&] { *result = tree; });
}
QOX_Exception QOX_NumberTreeGetSDFObj(QOX_NumberTree tree, QOX_Obj* result) {
  return Guard([&] { *result = tree; });
}
// A test for null only, as for name trees.
QOX_Exception QOX_NumberTreeIsValid(QOX_NumberTree tree, bool* result) {
  return Guard([&] { *result = tree; });
}
QOX_Exception QOX_NumberTreeGetValue(QOX_NumberTree tree, int32_t key, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Numbers(tree).GetValue(key)); });
}
QOX_Exception QOX_NumberTreeGetIterator(QOX_NumberTree tree, int32_t key, QOX_DictIterator* result) {
  return Guard([&] { *result = NewHandle(std::make_unique<PolyNumberTreeIterator>(Numbers(tree).GetIterator(key))); });
}
QOX_Exception QOX_NumberTreeGetIteratorBegin(QOX_NumberTree tree, QOX_DictIterator* result) {
  return Guard(
      [&] { *result = NewHandle(std::make_unique<PolyNumberTreeIterator>(Numbers(tree).GetIteratorBegin())); });
}
// Shares Put with the name trees. Only the key differs, here an integer passed by value.
QOX_Exception QOX_NumberTreePut(QOX_NumberTree tree, int32_t key, QOX_Obj value) {
  return Guard([&] { Put(Numbers(tree), key, value); });
}
QOX_Exception QOX_NumberTreeEraseKey(QOX_NumberTree tree, int32_t key) {
  return Guard([&] { Numbers(tree).Erase(key); });
}
// As with name trees, the position alone counts and the first argument goes unused.
QOX_Exception QOX_NumberTreeErase(QOX_NumberTree, QOX_DictIterator position) {
  return Guard([&] { Erase<PolyNumberTreeIterator>(position); });
}
