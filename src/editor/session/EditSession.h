// The edits of a document that were not written yet.
//
//   EditSession& session = doc.Part<EditSession>();
//   ... change session.Items(1) ...
//   session.Commit();
//
// Whoever undoes changes of the document, or saves it in a way that gives its objects new numbers, drops the edits.
#pragma once

#include <map>
#include <memory>

#include "editor/page/PageItems.h"
#include "editor/styles/StyleStore.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/DocPart.h"

namespace qox::PDF::Editor {

class EditSession : public SDF::DocPart {
public:
  explicit EditSession(SDF::Document& doc);
  ~EditSession() override;

  // Of a page, from 1. It is read when it is first asked for.
  PageItems& Items(uint32_t page);
  PageItems* FindItems(uint32_t page) const noexcept;  // null for one that wasn't read
  bool IsChanged() const noexcept;
  // Writes the pages that have changed items. After an error, all of them are as before, and the edits are still there.
  // Later, pages are read anew.
  void Commit();
  void Drop();  // the edits, and all that was read

  StyleStore& Styles();

  void Reopened() override { Drop(); }
  void Restored() override { Drop(); }

private:
  SDF::Document& m_doc;
  std::unique_ptr<OCG::Context> m_layers;
  std::map<uint32_t, std::unique_ptr<PageItems>> m_pages;
  std::unique_ptr<StyleStore> m_styles;
  uint32_t m_next_id = 1;
};

}  // namespace qox::PDF::Editor
