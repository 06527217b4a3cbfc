// Pages as the next commit will write them, for who wants to see them before.
//
//   PagePreviews previews(session);
//   ... draw previews.Show(1) ...
//
// The document gets copies of changed pages, which are in nobody's list of pages and go with this object.
#pragma once

#include <set>

#include "editor/page/write/OwnObjects.h"
#include "editor/session/EditSession.h"

namespace qox::PDF::Editor {

class PagePreviews {
public:
  explicit PagePreviews(EditSession& session);
  PagePreviews(const PagePreviews&) = delete;
  ~PagePreviews();

  // A page without edits is the document's own.
  Page Show(uint32_t page);
  Page Copy(uint32_t page);  // always one that can be drawn on
  // For pages that are shown from now on: text that edits have added is in this colour.
  void MarkNewText(const Paint& paint) { m_new_text = paint; }

private:
  bool IsChanged(uint32_t page) const;
  void MoveAnnots(const Page& copy, uint32_t page);

  EditSession& m_session;
  const PDFDoc m_doc;
  OwnObjects m_objects;
  std::vector<Page> m_copies;
  std::set<SDF::Indirect*> m_annots;  // copies of those that go with edited text
  std::optional<Paint> m_new_text;
};

}  // namespace qox::PDF::Editor
