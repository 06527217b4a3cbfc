/*
 * Turns the pages that links and actions lead to into numbers, and numbers back into pages.
 * NumberPages resolves each destination in the source, where the pages still are, and writes the
 * result into the copy, walking both chains of actions side by side. PointAtPages works in place
 * on an annotation that is already in its document. Both remember the actions they have seen, as
 * /Next may lead in a circle.
 */
#include "forms/fdf/extract/PageNumbers.h"

#include <functional>
#include <set>

#include "forms/fdf/describe/ActionEntries.h"
#include "pdf/doc/Action.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

bool GoesToPage(const Obj& action) { return SDF::HasName(&action, N::S, "GoTo"); }

// The actions that come one after the other, each once. An action may have several next ones.
void ForEachNext(const Obj* action, const std::function<void(const Obj&)>& visit) {
  const Obj* const next = SDF::FindLive(action, N::Next);
  if (next && next->IsDict()) visit(*next);
  for (size_t i = 0; next && next->IsArray() && i < next->Size(); ++i)
    if (next->GetAt(i)->IsDict()) visit(*next->GetAt(i));
}

// False when it leads nowhere.
bool PutNumbered(const Destination& destination, Obj& action) {
  // Nothing has been written yet when no page is found, so the action stays as it was.
  const int32_t page = destination.FindPageNumber();
  if (page < 1) return false;
  const Obj* const place = destination.GetExplicitDestObj();
  Obj& numbered = *action.PutArray(N::D);
  numbered.PushBackNumber(page - 1);
  // Starts at 1, as the page at 0 is replaced. What is neither number nor name becomes null, so
  // that the rest keep their positions: page 3 with /XYZ 0 700 null gives [2 /XYZ 0 700 null].
  for (size_t i = 1; place && i < place->Size(); ++i) {
    const Obj& value = *place->GetAt(i);
    if (value.IsNumber()) {
      numbered.PushBackNumber(value.GetNumber());
    } else if (value.IsName()) {
      numbered.PushBackName(value.GetName());
    } else {
      numbered.PushBackNull();
    }
  }
  return true;
}

// Fields stay behind: their names go along.
void NameFields(const Obj& action, Obj& copy) {
  const bool hides = SDF::HasName(&action, N::S, "Hide");
  if (!hides && !SDF::HasName(&action, N::S, "ResetForm") && !SDF::HasName(&action, N::S, "SubmitForm")) return;
  // Hide actions list their fields under /T, the two others under /Fields.
  const N key = hides ? N::T : N::Fields;
  if (const Obj* const fields = SDF::FindLive(&action, key)) FDF::PutFieldNames(*fields, copy, key);
}

// Both have the same shape.
class ActionNumberer {
public:
  // An action is marked as seen before its next ones are visited, which ends circles. The limit of
  // 1000 actions also bounds the depth of the recursion.
  void Walk(const Obj& source, Obj& copy) {
    if (!m_seen.insert(&source).second) return;
    if (GoesToPage(source)) PutNumbered(Action(const_cast<Obj*>(&source)).GetDest(), copy);
    NameFields(source, copy);
    std::vector<const Obj*> next, next_copies;
    ForEachNext(&source, [&](const Obj& action) { next.push_back(&action); });
    ForEachNext(&copy, [&](const Obj& action) { next_copies.push_back(&action); });
    for (size_t i = 0; i < std::min(next.size(), next_copies.size()) && m_seen.size() < kMostActions; ++i)
      Walk(*next[i], const_cast<Obj&>(*next_copies[i]));
  }

private:
  static constexpr size_t kMostActions = 1000;
  std::set<const Obj*> m_seen;
};

}  // namespace

void NumberPages(const Obj& source, Obj& copy) {
  // A plain destination becomes a GoTo action, so readers of the copy need to look in one place
  // only. If it leads nowhere, the copy is left with neither /Dest nor /A.
  if (Obj* const destination = SDF::FindLive(&source, N::Dest)) {
    copy.Erase(N::Dest);
    Obj& action = *copy.PutDict(N::A);
    action.PutName(N::S, "GoTo");
    if (!PutNumbered(Destination(destination), action)) copy.Erase(N::A);
  } else if (const Obj* const action = SDF::FindDict(&source, N::A)) {
    if (Obj* const action_copy = SDF::FindDict(&copy, N::A)) ActionNumberer().Walk(*action, *action_copy);
  }
}

void PointAtPages(const PDFDoc& doc, Obj& annot) {
  std::set<const Obj*> seen;
  const std::function<void(const Obj&)> walk = [&](const Obj& action) {
    if (!seen.insert(&action).second) return;
    Obj* const place = GoesToPage(action) ? SDF::FindArray(&action, N::D) : nullptr;
    if (place && place->Size() && place->GetAt(0)->IsNumber()) {
      const double number = place->GetAt(0)->GetNumber() + 1;
      // The range is checked as a double, before the cast, which would be undefined for a number
      // that doesn't fit. The number 2 finds page 3; one beyond the last page stays as it is.
      const Page page =
          number >= 1 && number <= doc.GetPageCount() ? doc.FindPage(static_cast<uint32_t>(number)) : Page();
      if (page.IsValid()) place->Replace(0, page.GetSDFObj());
    }
    ForEachNext(&action, walk);
  };
  // The set of seen actions is shared, so one that both /A and an event lead to is handled once.
  // Running this again changes nothing, as a page object is no number.
  if (const Obj* const action = SDF::FindDict(&annot, N::A)) walk(*action);
  if (const Obj* const events = SDF::FindDict(&annot, N::AA))
    for (const SDF::DictEntry event : events->Entries())
      if (!event.value->IsFree() && event.value->IsDict()) walk(*event.value);
}

}  // namespace qox::PDF
