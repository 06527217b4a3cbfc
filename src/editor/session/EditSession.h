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
#include "editor/story/Story.h"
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
  PageItems* FindItems(uint32_t page) const;  // null for one that wasn't read
  // The text of a page, if somebody edits it
  Story* FindStory(uint32_t page) const;
  Story& KeepStory(uint32_t page, std::unique_ptr<Story> story);
  // Annotations that the page gets with the commit, and those that it loses
  void AddAnnot(uint32_t page, SDF::Obj& annot);
  void RemoveAnnot(uint32_t page, SDF::Obj& annot);
  std::vector<SDF::Obj*> ListAnnots(uint32_t page) const;  // as the page will have them
  bool IsChanged() const noexcept;
  // Writes the new properties, and the pages that have changed items, wherever they are now. After an error, such as
  // one for a page whose content somebody else has changed meanwhile, all of them are as before, and the edits are
  // still there. Later, pages are read anew.
  void Commit();
  void Drop();  // the edits, and all that was read

  // Another number after each commit and drop: what was found in pages before may have gone
  uint64_t GetReading() const noexcept { return m_reading; }

  TextRules text_rules{};                         // for pages whose text is read from now on
  std::map<std::string, UString> new_properties;  // of the document: its title, its author and so on
  StyleStore& Styles();
  SDF::Document& GetDocument() const noexcept { return m_doc; }

  void Reopened() override;
  void Restored() override { Drop(); }

private:
  struct ReadPage;
  ReadPage* Find(const Page& page) const noexcept;
  ReadPage& GetPage(uint32_t page);

  SDF::Document& m_doc;
  std::unique_ptr<OCG::Context> m_layers;
  std::map<const SDF::Obj*, std::unique_ptr<ReadPage>> m_pages;  // by their dictionaries
  std::unique_ptr<StyleStore> m_styles;
  uint32_t m_next_id = 1;
  uint64_t m_reading = 1;
  bool m_has_lost_edits = false;  // the next commit tells it
};

}  // namespace qox::PDF::Editor
