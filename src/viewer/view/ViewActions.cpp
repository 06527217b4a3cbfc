// What links, buttons and pages make a viewer do.
#include <set>

#include "base/core/Exception.h"
#include "forms/actions/ActionRunner.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "viewer/changes/GoTo.h"
#include "viewer/download/Downloader.h"
#include "viewer/view/View.h"

namespace qox::View {

using PDF::ActionParameter;
using PDF::ActionType;
using SDF::N;

namespace {

// Runs the actions behind links and page openings on the shown document. DoAction flattens an
// action and its followers into a chain under a read lock, then takes them in order: those that
// change the document go to Execute under the document lock, the others to Navigate. A change of
// page leads on to OnPageChosen, which runs the new page's opening action, at once if its chain
// changes nothing, else as a job on the document. Such a job passes on a page to show through
// m_news.
constexpr uint32_t kPageOpens = 11;  // the event, for GetTriggerAction

// Splits the kinds between Execute and Navigate. A kind that isn't listed runs under a shared lock
// in Navigate, which ignores whatever is neither GoTo nor Named.
bool ChangesDocument(const PDF::Action& action) {
  switch (action.GetType()) {
    case ActionType::Hide:
    case ActionType::SubmitForm:
    case ActionType::ResetForm:
    case ActionType::ImportData:
    case ActionType::JavaScript:
    case ActionType::SetOCGState:
      return true;
    default:
      return false;
  }
}

// The action and those that follow it, each once: some lead back to the first.
std::vector<ActionParameter> GetChain(ActionParameter action) {
  std::vector<ActionParameter> chain;
  std::set<const SDF::Obj*> known;
  for (; action.action.IsValid() && !action.action.GetSDFObj()->IsFree(); action = action.GetNext()) {
    // For A, B and back to A the third insert fails, so the chain is A, B. Without this test the
    // loop would not end.
    if (!known.insert(action.action.GetSDFObj()).second) break;
    chain.push_back(action);
  }
  return chain;
}

bool ChangesDocument(const std::vector<ActionParameter>& chain) {
  return std::ranges::any_of(chain, [](const ActionParameter& next) { return ChangesDocument(next.action); });
}

}  // namespace

void View::Navigate(const PDF::Action& action) {
  if (action.GetType() == ActionType::GoTo) {
    // Read before the change, as OnPageChosen compares it with the page shown afterwards.
    const uint32_t before = GetViewport().CurrentPage();
    Change([&] { return GoTo(m_viewport, action.GetDest()); });
    return OnPageChosen(before);
  }
  const SDF::Obj* const name = SDF::FindName(action.GetSDFObj(), N::N);
  if (action.GetType() != ActionType::Named || !name) return;
  if (name->IsName("NextPage")) GoToNextPage(1);
  if (name->IsName("PrevPage")) GoToNextPage(-1);
  if (name->IsName("FirstPage")) SetCurrentPage(1);
  if (name->IsName("LastPage")) SetCurrentPage(GetViewport().Shape().NumPages());
}

void View::DoAction(const ActionParameter& action) {
  const std::shared_ptr<ShownDocument> shown = Shown();
  if (!shown) return;
  std::vector<ActionParameter> chain;
  {
    // Held just for the walk along the chain, and released before WithDocLocked takes the document
    // lock for a step.
    const std::shared_lock reading(shown->GetDocument().lock);
    chain = GetChain(action);
  }
  PDF::ViewChangeCollection changes;
  bool changes_layers = false, has_new_data = false;
  for (const ActionParameter& next : chain) {
    if (!ChangesDocument(next.action)) {
      const std::shared_lock reading(shown->GetDocument().lock);
      Navigate(next.action);
      continue;
    }
    changes_layers |= next.action.GetType() == ActionType::SetOCGState;
    has_new_data |= next.action.GetType() == ActionType::ImportData;  // nobody tells in which fields
    WithDocLocked([&] { Execute(next, changes, GetLayers()); });
  }
  Refresh(changes, true);
  // Changed layers need the visible part drawn again, imported data the whole document, hence
  // Update(true) for the latter alone.
  if (changes_layers || has_new_data) Update(has_new_data);
  if (changes.page_number > 0) SetCurrentPage(changes.page_number);
}

// Pages whose actions lead to each other would go on for ever.
void View::OnPageChosen(uint32_t before) {
  const std::shared_ptr<ShownDocument> shown = Shown();
  const uint32_t page = GetViewport().CurrentPage();
  // The exchange comes last, so a return for an unchanged page leaves the flag down. If the flag
  // was up already, an opening action or TakeItems is showing this page, and the page's own action
  // is skipped.
  if (!shown || page == before || m_opens_page.exchange(true)) return;
  struct Opening {
    std::atomic<bool>& flag;
    // Lowers the flag on every way out, also when DoAction throws. Left up, it would stop later
    // opening actions.
    ~Opening() { flag = false; }
  } const opening{m_opens_page};
  std::vector<ActionParameter> chain;
  ActionParameter first;
  {
    const std::shared_lock reading(shown->GetDocument().lock);
    SDF::Obj* const dict = shown->GetDoc().FindPage(page).GetSDFObj();
    SDF::Obj* const action = dict ? PDF::GetTriggerAction(dict, kPageOpens) : nullptr;
    if (!action) return;
    first = {PDF::Action(action), ActionParameter::e_page, dict};
    chain = GetChain(first);
  }
  if (!ChangesDocument(chain)) return DoAction(first);
  // The caller may read the document, and can't change it then.
  shown->Start("page action", [chain, tiles = m_tiles, painter = Painter(), news = m_news,
                               pending = m_pending->Add()](ShownDocument& doc) {
    // Scripts reach for anything, and can't stop in their middle to wait for it.
    if (const auto downloader = Downloader::Find(doc.GetDocument())) downloader->RequireAll();
    PDF::ViewChangeCollection changes;
    {
      const std::unique_lock writing(doc.GetDocument().lock);
      // Steps of a mixed chain that don't change the document are passed over here. Closing the
      // document ends the loop before the next step, not within one.
      for (size_t step = 0; step < chain.size() && !doc.IsClosed(); ++step)
        if (ChangesDocument(chain[step].action)) Execute(chain[step], changes);
    }
    tiles->InvalidateAll();
    if (painter) painter->DrawAgain();
    if (changes.page_number > 0)
      news->Add([&](News::Items& items) { items.wanted_page = static_cast<uint32_t>(changes.page_number); });
  });
}

void View::WaitForModificationEvents() const {
  const SDF::Document* const doc = GetDoc();
  // A job started by OnPageChosen needs the exclusive lock, so a thread that waited here while
  // holding the lock would keep that job from ending.
  QOX_REQUIRE_AS("_doc && !_doc->CurrentThreadHasLock()", doc && !doc->lock.CurrentThreadHasLock(),
                 "PDFViewCtrl::WaitForModificationEvents cannot be called while holding a document lock!");
  m_pending->Wait();
}

}  // namespace qox::View
