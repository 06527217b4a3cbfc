/*
 * Applies the session's edits to copies of pages, so that they can be drawn while the real pages
 * keep their content. Copy follows the steps of EditSession::Commit, with the session's own items
 * and story as input and a new page dictionary as the target. Annotations that change with the
 * text are copied as well. The object remembers what it has made and frees it in its destructor,
 * so pages from Copy must not be used after that.
 */
#include "editor/session/PagePreviews.h"

#include <algorithm>
#include <deque>

#include "base/core/Exception.h"
#include "editor/page/write/PageWriter.h"
#include "editor/story/StoryEdits.h"
#include "editor/story/covers/CoverEdits.h"
#include "editor/story/growth/LowerObjects.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

void PaintNewText(TextEdits& texts, const Paint& paint) {
  for (auto& [key, codes] : texts.texts)
    for (CodeEdit& code : codes)
      for (NewText& text : code.added) {
        // The dress is shared and const, so the colour goes into a new one, and other holders of
        // the old one don't see it. Text without a dress starts from the default.
        Dress dress = text.dress ? *text.dress : Dress();
        dress.fill = paint;
        text.dress = std::make_shared<const Dress>(std::move(dress));
      }
}

SDF::Obj& CopyAnnot(const SDF::Obj& annot, bool is_drawn_anew) {
  SDF::Obj& copy = *annot.RequireDoc().CreateIndirectDict();
  for (const SDF::DictEntry entry : annot.Entries())
    if (!is_drawn_anew || !entry.key->IsName("AP")) copy.PutCopy(*entry.key, *entry.value);
  if (const SDF::Obj* const areas = SDF::FindArray(&annot, SDF::N::QuadPoints))
    copy.Put(SDF::N::QuadPoints, areas->Clone());  // its own, also when others refer to them
  return copy;
}

}  // namespace

PagePreviews::PagePreviews(EditSession& session)
    : m_session(session), m_doc(RefPtr<SDF::Document>(&session.GetDocument())) {}

// The pages are handed to m_objects while their dictionaries still exist, and what they used is
// freed last. Exceptions are caught because one that left a destructor would end the program.
PagePreviews::~PagePreviews() {
  try {
    for (const Page& page : m_copies) m_objects.Add(page);
    for (SDF::Indirect* const annot : m_annots) m_session.GetDocument().FreeObj(*annot);
    for (const Page& page : m_copies) m_session.GetDocument().FreeObj(*page.GetSDFObj()->GetIndirect());
    if (!m_copies.empty()) m_objects.FreeUnused(m_doc);
  } catch (const Common::Exception&) {  // they stay, and nothing refers to them
  }
}

// Annotations that were only added or removed don't count, so Show returns the document's own page
// for them.
bool PagePreviews::IsChanged(uint32_t page) const {
  const PageItems* const items = m_session.FindItems(page);
  const Story* const story = m_session.FindStory(page);
  return (items && items->is_changed) || (story && story->is_changed);
}

Page PagePreviews::Show(uint32_t page) { return IsChanged(page) ? Copy(page) : m_doc.GetPage(page); }

Page PagePreviews::Copy(uint32_t page) {
  // Listed before it is filled, so the destructor also frees it when a later step throws.
  const Page copy = m_copies.emplace_back(m_session.GetDocument().CreateIndirectDict());
  for (const SDF::DictEntry entry : m_doc.GetPage(page).GetSDFObj()->Entries())
    copy.GetSDFObj()->PutCopy(*entry.key, *entry.value);
  if (!IsChanged(page)) return copy;
  Story* const story = m_session.FindStory(page);
  if (story && !story->lowered.empty()) {
    LowerObjects(*story, m_session.Items(page));
    // Commit puts this off until the other pages are written; a copy needs no such care.
    ExtendPage(copy, story->lowered);
  }
  // Asked for after the lowering, which may have read the items just now. Before it, this could
  // still be null.
  PageItems* const items = m_session.FindItems(page);
  if (story && items) PlaceCoverLines(*story, *items);
  TextEdits texts;
  // Commit passes marks made with the session's styles; a preview goes without them and saves no
  // paragraphs.
  if (story && story->is_changed) texts = GetTextEdits(*story);
  if (m_new_text) PaintNewText(texts, *m_new_text);
  WriteItems(copy, items, texts, m_objects);
  MoveAnnots(copy, page);
  return copy;
}

// Those that change are copies, too. Without an appearance, they are drawn as they are now.
void PagePreviews::MoveAnnots(const Page& copy, uint32_t page) {
  std::vector<SDF::Obj*> annots = m_session.ListAnnots(page);
  // Holds what was there before ChangeAnnots. With annotations 10 and 11, a copy 40 made of 10 and
  // a new link 41, known has 10, 11 and the page, and the last loop adds 41 to m_annots, where 40
  // already is.
  std::set<const SDF::Indirect*> known{copy.GetSDFObj()->GetIndirect()};
  for (const SDF::Obj* const annot : annots)
    if (annot) known.insert(annot->GetIndirect());
  const Story* const story = m_session.FindStory(page);
  std::vector<CoverChange> changes;
  if (story) changes = FindAnnotChanges(*story, m_session.FindItems(page));
  // A deque keeps its elements in place as it grows. The changes point to these covers, and in a
  // vector the earlier pointers would dangle.
  std::deque<Cover> covers;
  for (CoverChange& change : changes) {
    Cover& cover = covers.emplace_back(*change.cover);
    for (SDF::Obj*& annot : cover.annots) {
      SDF::Obj& own = CopyAnnot(*annot, cover.has_many_areas);
      m_annots.insert(own.GetIndirect());
      // The copy takes the place of its original, so the drawing order stays.
      std::ranges::replace(annots, annot, &own);
      annot = &own;
    }
    change.cover = &cover;
  }
  // A new array, so that inserting doesn't touch the list of the real page.
  SDF::Obj& list = *copy.GetSDFObj()->PutArray(SDF::N::Annots);
  for (const SDF::Obj* const annot : annots)
    if (annot) list.InsertCopy(list.Size(), *annot);
  ChangeAnnots(copy, changes);
  for (uint32_t i = 0; i < copy.GetNumAnnots(); ++i) {  // links on further lines are new
    const SDF::Obj* const annot = copy.GetAnnot(i);
    SDF::Indirect* const object = annot ? annot->GetIndirect() : nullptr;
    if (object && !known.contains(object)) m_annots.insert(object);
  }
}

}  // namespace qox::PDF::Editor
