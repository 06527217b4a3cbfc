// Finds out which annotations of a document have changed since it was asked last, and tells it as XFDF commands, which
// others merge into their copies of the document.
//
// Annotations are known by their names, and a change by its date, or by the counter that tells changes within a second
// apart. So nothing has to tell the recorder of them. The caller has the document for himself.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "pdf/annot/Annot.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::View {

struct RecordedAnnot {
  std::string name, author, date;  // as the annotation has them
  std::string type;                // in small letters, as XFDF has it
  int32_t version = 0;             // the counter
  std::string parent;              // name of the annotation that a pop-up belongs to
  uint32_t page = 0;
  SDF::Obj* annot = nullptr;
};

struct AnnotChangeSet {
  std::string xfdf;  // empty when nothing has changed
  std::vector<RecordedAnnot> added, modified, removed;

  bool IsEmpty() const noexcept { return added.empty() && modified.empty() && removed.empty(); }
  std::string ToJSON() const;
};

class AnnotRecorder {
public:
  // Annotations without an author are taken for this one's; those without a name get one. With an empty author, nothing
  // is written into them.
  AnnotRecorder(const PDF::PDFDoc& doc, const UString& author);

  // To be called before the history records a state: afterwards nobody knows what has changed since the one before.
  void NoteChanges();
  // With `all_pages`, also what an undo has changed.
  AnnotChangeSet TakeChanges(bool all_pages);
  bool HasChanges();  // only reads the document, and needs no more than that
  // These were changed by somebody else, and are not to be told.
  void Accept(const std::set<std::string>& names);
  const RecordedAnnot* Find(const std::string& name) const;
  const std::string& AuthorId() const noexcept { return m_author_id; }  // of this recorder, in the texts that it writes

private:
  using PageRecords = std::map<std::string, RecordedAnnot>;  // by name

  void NoteAllPages();
  PageRecords ReadPage(uint32_t number, bool prepares = true) const;
  static void Compare(const PageRecords& before, const PageRecords& now, AnnotChangeSet& changes);
  void Prepare(PDF::Annot annot, const PDF::Page& page) const;

  const PDF::PDFDoc m_doc;
  const UString m_author;
  std::string m_author_id;
  std::vector<PageRecords> m_pages;  // by number less 1
  std::set<uint32_t> m_changed;      // pages that have to be read again
};

}  // namespace qox::View
