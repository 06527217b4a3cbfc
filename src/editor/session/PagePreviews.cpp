#include "editor/session/PagePreviews.h"

#include "base/core/Exception.h"
#include "editor/page/write/PageWriter.h"
#include "editor/story/StoryEdits.h"
#include "editor/story/covers/CoverEdits.h"
#include "editor/story/growth/LowerObjects.h"
#include "sdf/doc/Document.h"

namespace qox::PDF::Editor {
namespace {

void PaintNewText(TextEdits& texts, const Paint& paint) {
  for (auto& [key, codes] : texts.texts)
    for (CodeEdit& code : codes)
      for (NewText& text : code.added) {
        Dress dress = text.dress ? *text.dress : Dress();
        dress.fill = paint;
        text.dress = std::make_shared<const Dress>(std::move(dress));
      }
}

}  // namespace

PagePreviews::PagePreviews(EditSession& session)
    : m_session(session), m_doc(RefPtr<SDF::Document>(&session.GetDocument())) {}

PagePreviews::~PagePreviews() {
  try {
    for (const Page& page : m_copies) m_objects.Add(page);
    for (const Page& page : m_copies) m_session.GetDocument().FreeObj(*page.GetSDFObj()->GetIndirect());
    if (!m_copies.empty()) m_objects.FreeUnused(m_doc);
  } catch (const Common::Exception&) {  // they stay, and nothing refers to them
  }
}

bool PagePreviews::IsChanged(uint32_t page) const {
  const PageItems* const items = m_session.FindItems(page);
  const Story* const story = m_session.FindStory(page);
  return (items && items->is_changed) || (story && story->is_changed);
}

Page PagePreviews::Show(uint32_t page) { return IsChanged(page) ? Copy(page) : m_doc.GetPage(page); }

Page PagePreviews::Copy(uint32_t page) {
  const Page copy = m_copies.emplace_back(m_session.GetDocument().CreateIndirectDict());
  for (const SDF::DictEntry entry : m_doc.GetPage(page).GetSDFObj()->Entries())
    copy.GetSDFObj()->PutCopy(*entry.key, *entry.value);
  if (!IsChanged(page)) return copy;
  Story* const story = m_session.FindStory(page);
  if (story && !story->lowered.empty()) {
    LowerObjects(*story, m_session.Items(page));
    ExtendPage(copy, story->lowered);
  }
  PageItems* const items = m_session.FindItems(page);
  if (story && items) PlaceCoverLines(*story, *items);
  TextEdits texts;
  if (story && story->is_changed) texts = GetTextEdits(*story);
  if (m_new_text) PaintNewText(texts, *m_new_text);
  WriteItems(copy, items, texts, m_objects);
  return copy;
}

}  // namespace qox::PDF::Editor
