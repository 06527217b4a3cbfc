/*
 * Checks what a document may do by itself or at a click: actions of the catalog, pages,
 * annotations, fields and bookmarks. The functions at the end find the actions of each owner, and
 * CheckAction follows one with all its successors. A refusal anywhere in a chain counts for the
 * whole chain, so in a conversion the owner loses its first action, or all its triggers, rather
 * than one link. Which actions and events may stay depends on the part and level of the run.
 */
#include "tools/conformance/document/Actions.h"

#include <algorithm>
#include <set>

#include "annots/marks/Link.h"
#include "pdf/doc/Action.h"
#include "pdf/doc/Bookmark.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::PDFA {
namespace {

using SDF::N;
using SDF::Obj;

bool IsAllowed(const ConformanceRun& run, ActionType type) {
  switch (type) {
    case ActionType::GoTo:
    case ActionType::GoToR:
    case ActionType::GoToE:
    case ActionType::Thread:
    case ActionType::URI:
    case ActionType::SubmitForm:
    case ActionType::Named:
      return true;
    case ActionType::JavaScript:
    case ActionType::RichMediaExecute:
    case ActionType::GoToDp:
      return run.IsPart4();
    case ActionType::SetOCGState:
    case ActionType::GoTo3DView:
      return run.GetLevel() == e_4e;
    // Types not named above are refused, so a new one has to be allowed here explicitly.
    default:
      return false;
  }
}

// Some validators know only places that stand where they are used.
void PutPlaceInside(ConformanceRun& run, Obj& owner, SDF::Key key) {
  // A named place may be a dictionary with the array in /D, or the array itself. Either is
  // replaced by a direct copy of the array. An array that already stands in the owner is left, and
  // so is a place given only by its name.
  const Obj* const named = SDF::FindDict(&owner, key);  // as the list of named places has them
  const Obj* const place = SDF::FindArray(named ? named : &owner, named ? SDF::Key(N::D) : key);
  if (run.Converts() && place && (named || place->IsIndirect()))
    owner.Put(key, SDF::ObjHolder(place->GetDirect()->Clone()));
}

bool LeadsToPage(const Action& action) {
  const Destination destination = action.GetDest();
  const Obj* const page = destination.IsValid() ? destination.GetPage() : nullptr;
  // A destination may give its page as a number, which is accepted without looking for the page.
  return page && (page->IsNumber() || Page(const_cast<Obj*>(page)).IsValid());
}

class ActionCheck {
public:
  explicit ActionCheck(ConformanceRun& run) : m_run(run) {}

  // An action and all that follow it. False: something in it may not stay.
  bool Check(Obj* first) {
    bool is_allowed = true;
    // A stack of its own instead of recursion, so a long chain can't use up the call stack.
    std::vector<Obj*> open = {first};
    while (!open.empty()) {
      Obj* const action = open.back();
      open.pop_back();
      if (!action || action->IsFree()) continue;
      // An action met twice means that the chain runs in a circle, as when /Next of an action
      // leads back to it. Following it would never end, so the check stops and refuses.
      if (!m_seen.insert(action->GetDirect()).second) {
        m_run.Report(Finding::corrupt_document, action);
        return false;
      }
      // Goes on after a refusal, so that findings further down the chain are reported too.
      is_allowed &= CheckOne(*action);
      Obj* const next = action->IsDict() ? Action(action).GetNext() : nullptr;
      if (!next) continue;
      // Pushed from the back, so that they are taken in their own order: of [B C], C goes on the
      // stack first and B is checked first.
      if (next->IsArray())
        for (size_t i = next->Size(); i-- > 0;) open.push_back(next->GetAt(i));
      else if (next->IsDict())
        open.push_back(next);
      else
        is_allowed = !m_run.Report(Finding::corrupt_document, next);
    }
    return is_allowed;
  }

private:
  bool CheckOne(Obj& object) {
    const Action action(&object);
    const ActionType type = action.GetType();
    if (!IsAllowed(m_run, type)) return Refuse(Finding::forbidden_action, object);
    if (type == ActionType::GoTo && !LeadsToPage(action)) return Refuse(Finding::bad_destination, object);
    // An open action may be a plain array instead of a dictionary, and that has no /D to put a
    // place into.
    if (type == ActionType::GoTo && object.IsDict()) PutPlaceInside(m_run, object, N::D);
    // Named actions need one more look: only the four that turn pages may stay.
    if (type != ActionType::Named) return true;
    const Obj* const name = SDF::FindName(&object, N::N);
    static constexpr const char* kNames[] = {"NextPage", "PrevPage", "FirstPage", "LastPage"};
    const bool is_known = name && std::ranges::any_of(kNames, [&](const char* known) { return name->IsName(known); });
    return is_known || Refuse(Finding::named_action, object);
  }

  // The action is refused whatever Report returns, and the caller decides whether to remove it.
  bool Refuse(Finding finding, const Obj& action) {
    m_run.Report(finding, &action);
    return false;
  }

  ConformanceRun& m_run;
  std::set<const Obj*> m_seen;
};

// Each call starts with an empty set of seen actions, so one that several owners share isn't taken
// for a circle.
bool CheckAction(ConformanceRun& run, Obj* action) { return ActionCheck(run).Check(action); }

// The actions of an owner for all events
void CheckTriggers(ConformanceRun& run, Obj& owner) {
  Obj* const triggers = SDF::FindLive(&owner, N::AA);
  if (!triggers) return;
  // One bad action is enough to lose the whole /AA in a conversion, but each entry is checked
  // first, so all of them are reported.
  bool is_allowed = triggers->IsDict();
  if (!is_allowed) run.Report(Finding::corrupt_document, triggers);
  if (is_allowed)
    for (const SDF::DictEntry entry : triggers->Entries()) is_allowed &= CheckAction(run, entry.value);
  if (!is_allowed && run.Converts()) owner.Erase(N::AA);
}

// In PDF/A-4, only what a user does may start something.
void CheckEvents(ConformanceRun& run, Obj& owner) {
  const Obj* const triggers = SDF::FindLive(&owner, N::AA);
  if (!triggers) return;
  // These are the events of annotations: the pointer enters or leaves, a button goes down or up,
  // the focus comes or goes. Those of pages and the catalog, such as /O for opening a page, are
  // not among them.
  static constexpr const char* kEvents[] = {"E", "X", "D", "U", "Fo", "Bl"};
  const auto is_known = [](const SDF::DictEntry& entry) {
    return std::ranges::any_of(kEvents, [&](const char* event) { return entry.key->Text() == event; });
  };
  // An empty dictionary is at fault as well.
  bool is_sound = triggers->IsDict() && triggers->Size() > 0;
  if (is_sound)
    for (const SDF::DictEntry entry : triggers->Entries()) is_sound &= is_known(entry);
  if (!is_sound && run.Report(triggers->IsDict() ? Finding::foreign_triggers : Finding::corrupt_document, &owner))
    owner.Erase(N::AA);
}

// A field and those above it have theirs together.
void CheckFieldActions(ConformanceRun& run, Obj* node) {
  // Climbs from the widget through /Parent. The set ends the climb if the parents form a circle.
  for (std::set<const Obj*> seen; node && node->IsDict() && seen.insert(node->GetDirect()).second;
       node = SDF::FindDict(node, N::Parent)) {
    if (SDF::FindLive(node, N::A) && run.Report(Finding::field_action, node)) node->Erase(N::A);
    // Part 4 lets triggers stay if their actions are allowed. In the other parts having /AA at all
    // is a finding.
    if (run.IsPart4())
      CheckTriggers(run, *node);
    else if (SDF::FindLive(node, N::AA) && run.Report(Finding::field_action, node))
      node->Erase(N::AA);
  }
}

}  // namespace

void CheckCatalogActions(ConformanceRun& run) {
  if (!run.IsPDFA()) return;
  Obj& catalog = *run.doc.GetRoot();
  if (run.IsPart4())
    CheckEvents(run, catalog);
  else if (SDF::FindLive(&catalog, N::AA) && run.Report(Finding::catalog_actions, &catalog))
    catalog.Erase(N::AA);
  Obj* const action = run.doc.GetOpenAction();
  // The action is removed as a whole, even if only one of its successors was refused.
  if (action && !CheckAction(run, action) && run.Converts()) catalog.Erase(N::OpenAction);
}

void CheckPageActions(ConformanceRun& run, const Page& page) {
  Obj& dictionary = *page.GetSDFObj();
  if (!run.IsPDFA() || !SDF::FindLive(&dictionary, N::AA)) return;
  if (run.IsPart4()) CheckEvents(run, dictionary);
  // Parts 2 and 3 report /AA whatever is in it. Part 1 goes straight to the actions.
  if (!run.IsPart4() && !run.IsPart1() && run.Report(Finding::page_actions, &dictionary)) dictionary.Erase(N::AA);
  // Looks /AA up again, so it does nothing if the lines above erased it. Where /AA stayed, its
  // actions are checked as well.
  CheckTriggers(run, dictionary);
}

void CheckAnnotActions(ConformanceRun& run, Annot annot) {
  if (!run.IsPDFA()) return;
  Obj& dictionary = *annot.GetSDFObj();
  // A widget belongs to a form field, whose rules differ: /A is reported there whatever the action
  // is, so nothing below applies.
  if (annot.GetType() == Annot::e_widget) return CheckFieldActions(run, &dictionary);
  if (run.IsPart4()) CheckEvents(run, dictionary);
  if (annot.GetType() != Annot::e_link) return;
  Link link(&dictionary);
  Obj* const action = link.GetAction().GetSDFObj();
  if (action && !CheckAction(run, action) && run.Converts()) link.RemoveAction();
  // A link may have a place in /Dest instead of an action.
  PutPlaceInside(run, dictionary, N::Dest);
  CheckTriggers(run, dictionary);
}

void CheckOutline(ConformanceRun& run) {
  if (!run.IsPDFA()) return;
  std::set<const Obj*> seen;
  std::vector<Bookmark> open = {Bookmark(run.doc.GetFirstBookmark())};
  while (!open.empty()) {
    const Bookmark item = open.back();
    open.pop_back();
    if (!item.IsValid()) continue;
    // Broken outlines may link back to an earlier item. Each item is handled once, so the walk
    // ends.
    if (!seen.insert(item.GetSDFObj()->GetDirect()).second) {
      run.Report(Finding::corrupt_document, item.GetSDFObj());
      continue;
    }
    run.Try(Finding::corrupt_document, item.GetSDFObj(), [&] {
      Obj* const action = item.GetAction();
      if (action && !CheckAction(run, action) && run.Converts()) item.RemoveAction();
      PutPlaceInside(run, *item.GetSDFObj(), N::Dest);
      // The next item goes on the stack before the first child, so the children are checked before
      // the siblings, in the order in which an open outline shows them.
      open.push_back(item.GetNext());
      if (item.HasChildren()) open.push_back(item.GetFirstChild());
    });
  }
}

}  // namespace qox::PDF::PDFA
