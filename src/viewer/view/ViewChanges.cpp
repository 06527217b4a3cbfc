// Changes of a viewer's document: how they show, and how they are taken back.
#include "forms/fields/FieldAppearance.h"
#include "sdf/doc/Document.h"
#include "viewer/changes/AnnotPlaces.h"
#include "viewer/view/View.h"

namespace qox::View {

// Changes the shown document under its lock and brings the picture in line afterwards. Edit serves
// undo, redo and reverting, where the extent of the change is unknown: it runs the change through
// WithDocLocked and lets ShowAnew read the page shapes again. Refresh serves changes that come
// with a list of fields and annotations, and repaints just the areas concerned. The undo steps
// live in m_steps once BeginUndo has made them; while IsReviewed() holds, m_review handles
// snapshots, undo and redo instead.
void View::WithDocLocked(const std::function<void()>& work) {
  LockDoc(true);
  try {
    work();
  } catch (...) {
    // Unlocks on failure too, as work that throws would otherwise leave the document locked.
    UnlockDoc();
    throw;
  }
  UnlockDoc();
}

void View::Edit(const std::function<void()>& change) {
  const std::shared_ptr<ShownDocument> shown = Shown();
  if (!shown) return;
  WithDocLocked(change);
  ShowAnew(*shown);
}

// Nobody knows what has changed. Pages that look as before keep their pictures until there are new ones.
void View::ShowAnew(ShownDocument& shown) {
  const std::shared_lock reading(shown.GetDocument().lock);
  const std::shared_ptr<const DocShape> shape = ReadShape(shown);
  Change([&] {
    if (&shown != m_shown.get()) return false;
    m_layers.Update(&shown.GetDocument());
    ForgetPages();
    // Lists of different length are never equal: if undo takes back an added page, 4 records
    // become 3, the tiles are cleared, and a current page of 4 is clamped to 3.
    if (std::ranges::equal(shape->Records(), m_viewport.Shape().Records(), &PageRecord::LooksLike)) {
      m_tiles->InvalidateAll();
    } else {
      m_tiles->Clear();
      m_viewport.SetShape(shape, std::clamp(m_viewport.CurrentPage(), 1u, shape->NumPages()));
    }
    return true;
  });
}

void View::ForgetPages() {
  m_shapes.Clear();
  m_corners.Clear();
  m_annot_places->Clear();
  if (m_thumbs) m_thumbs->ForgetAll();
  if (m_links) m_links->ForgetAll();
}

void View::Refresh(const PDF::ViewChangeCollection& changes, bool draws_fields) {
  const std::shared_ptr<ShownDocument> shown = Shown();
  if (!shown || (changes.fields.empty() && changes.annots.empty())) return;
  // New appearances are written into the document, so this runs under WithDocLocked and ends
  // before the read lock below is taken.
  if (draws_fields && !changes.fields.empty()) {
    WithDocLocked([&] {
      for (const PDF::Field& field : changes.fields)
        if (field.IsValid()) PDF::RefreshFieldAppearance(field);
    });
  }

  const std::shared_lock reading(shown->GetDocument().lock);
  std::map<uint32_t, std::vector<PDF::Annot>> pages;
  const auto add = [&](SDF::Obj* object, int64_t page) {
    const PDF::Annot annot(object);
    // An annotation that went from page 2 to page 5 concerns both: page 2 gets an entry without
    // annotations, so that its old place is repainted, and page 5 gets the annotation. For a
    // deleted one, now is 0 and just the old page remains.
    const uint32_t before = m_annot_places->FindPage(*object);
    const uint32_t now = annot.IsValid() ? FindPage(annot, page) : 0;
    if (before) pages[before];
    if (now) pages[now].push_back(annot);
  };
  for (const auto& [annot, page] : changes.annots) add(annot, page);
  for (const PDF::Field& field : changes.fields)
    if (field.IsValid())
      for (SDF::Obj* const widget : field.GetWidgets()) add(widget, 0);
  for (const auto& [number, annots] : pages) {
    m_shapes.Forget(number);
    for (const Rect& area : m_annot_places->TakeChanges(shown->GetDoc().FindPage(number), number))
      UpdatePage(number, area);
    for (const PDF::Annot& annot : annots) UpdateAnnot(annot, number);
  }
}

// Null until BeginUndo has run. The pointer is borrowed, as m_steps keeps the ownership.
UndoSteps* View::Steps() const {
  const std::lock_guard lock(m_lock);
  return m_steps.get();
}

void View::EnableUndo() {
  {
    const std::lock_guard lock(m_lock);
    // Remembered even without a document, so that TakeNews can begin undo later.
    m_has_undo = true;
    if (m_steps || !m_shown) return;
  }
  // m_lock is free again here, because BeginUndo takes the document lock first and m_lock inside
  // it. The opposite order could deadlock.
  BeginUndo();
}

// Drawing goes on where it was: what a snapshot writes shows already.
void View::BeginUndo() {
  WithDocLocked([this] {
    auto steps = std::make_unique<UndoSteps>(Shown()->GetDoc().GetHandle());
    const std::lock_guard lock(m_lock);
    m_steps = std::move(steps);
  });
}

void View::TakeSnapshot(const UString& label) {
  if (IsReviewed()) {
    m_review->TakeSnapshot(label);
    return;
  }
  if (UndoSteps* const steps = Steps()) WithDocLocked([&] { steps->TakeSnapshot(label); });
}

UString View::Undo() {
  if (IsReviewed()) return m_review->Undo();
  UString label;
  // Without steps nothing runs and the label stays empty.
  if (UndoSteps* const steps = Steps()) Edit([&] { label = steps->Undo(); });
  return label;
}

UString View::Redo() {
  if (IsReviewed()) return m_review->Redo();
  UString label;
  if (UndoSteps* const steps = Steps()) Edit([&] { label = steps->Redo(); });
  return label;
}

UString View::GetNextUndo() const {
  if (IsReviewed()) return m_review->GetNextUndo();
  UndoSteps* const steps = Steps();
  if (!steps) return {};
  // Asking changes nothing, so a shared lock is enough and other readers can go on.
  const std::shared_lock reading(GetDoc()->lock);
  return steps->GetNextUndo();
}

UString View::GetNextRedo() const {
  if (IsReviewed()) return m_review->GetNextRedo();
  UndoSteps* const steps = Steps();
  if (!steps) return {};
  const std::shared_lock reading(GetDoc()->lock);
  return steps->GetNextRedo();
}

bool View::CanUndo() const {
  const UString next = GetNextUndo();
  // The label of the initial state means that nothing lies before it to go back to.
  return !next.Empty() && next != UndoSteps::InitialLabel();
}

bool View::CanRedo() const {
  const UString next = GetNextRedo();
  return !next.Empty() && next != UndoSteps::UnknownLabel();
}

bool View::HasChanges() const {
  UndoSteps* const steps = Steps();
  if (!steps) return false;
  const std::shared_lock reading(GetDoc()->lock);
  return steps->HasChanges();
}

void View::RevertChanges(bool all) {
  // Goes through Edit, since either way of reverting may alter the pages, and shapes and tiles
  // then have to be looked at again.
  if (UndoSteps* const steps = Steps()) Edit([&] { all ? steps->RevertAll() : steps->RevertChanges(); });
}

}  // namespace qox::View
