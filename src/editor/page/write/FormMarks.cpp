/*
 * Makes the logical structure point to the copy of a form. MarkMover follows the form's keys
 * through the parent tree to the structure elements and replaces the references among their direct
 * kids.
 */
#include "editor/page/write/FormMarks.h"

#include <set>

#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/trees/NumberTree.h"

namespace qox::PDF::Editor {
namespace {

using SDF::N;
using SDF::Obj;

class MarkMover {
public:
  MarkMover(const Obj& form, Obj& copy) : m_form(form), m_copy(copy) {
    m_parents =
        SDF::NumberTree(SDF::FindDict(SDF::FindDict(form.RequireDoc().GetRoot(), N::StructTreeRoot), N::ParentTree));
  }

  void Move(N key) {
    const Obj* const number = SDF::FindNumber(&m_form, key);
    if (!number || !m_parents.IsValid()) return;
    // The copy takes over the same key, so the entry in the parent tree stays as it is.
    m_copy.PutNumber(key, number->GetNumber());
    Obj* const found = m_parents.GetValue(static_cast<int32_t>(number->GetNumber()));
    if (!found) return;
    if (!found->IsArray()) return MoveKids(*found);
    // An array has one entry for each piece of marked content, so the same element may come up
    // repeatedly; m_seen lets it through once.
    for (size_t i = 0; i < found->Size(); ++i) MoveKids(*found->GetAt(i));
  }

private:
  void MoveKids(Obj& element) {
    if (!element.IsDict() || !m_seen.insert(element.GetDirect()).second) return;
    Obj* const kids = SDF::FindLive(&element, N::K);
    if (!kids) return;
    if (!kids->IsArray()) return MoveKid(*kids);
    for (size_t i = 0; i < kids->Size(); ++i) MoveKid(*kids->GetAt(i));
  }

  void MoveKid(Obj& kid) {
    for (const N key : {N::Stm, N::Obj}) {
      const Obj* const named = SDF::FindLive(&kid, key);
      // Compared by identity: an element may also hold content of other forms, whose references
      // stay.
      if (named && named->GetDirect() == m_form.GetDirect()) kid.Put(key, &m_copy);
    }
  }

  const Obj& m_form;
  Obj& m_copy;
  SDF::NumberTree m_parents;
  std::set<const Obj*> m_seen;
};

}  // namespace

void MoveMarks(const Obj& form, Obj& copy) {
  MarkMover mover(form, copy);
  mover.Move(N::StructParents);
  mover.Move(N::StructParent);
}

}  // namespace qox::PDF::Editor
