// What else in a document keeps content that was taken off its pages: notes and the fields of a form, thumbnails,
// private data, titles of bookmarks, and originals that other pages refer to without showing them.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "tools/content/Originals.h"
#include "tools/redact/Regions.h"

namespace qox::PDF {

class Leftovers {
public:
  explicit Leftovers(PDFDoc& doc) : m_doc(doc) {}

  // Before the content of the page is rewritten: removes what isn't content.
  void RemoveFrom(Page page, const Regions& regions);
  // Those that lost text
  void AddFonts(const std::set<SDF::Indirect*>& fonts) { m_fonts.insert(fonts.begin(), fonts.end()); }
  void Finish();  // once, when all pages are done

private:
  void RemoveNotes(Page page, const Regions& regions);
  void NoteWords(const Page& page, const Regions& regions);
  bool HasRemovedWord(const SDF::Obj* value) const;
  void RemoveUnseenFields();
  void CleanBookmarks();
  bool IsOfNote(std::string_view look) const;
  void RemoveIcons();

  PDFDoc& m_doc;
  Originals m_originals{m_doc};
  std::set<SDF::Indirect*> m_fonts;
  std::map<const SDF::Obj*, std::vector<std::u16string>> m_words;  // that went, by page
  std::set<std::string, std::less<>> m_icons;                      // of notes that went
};

}  // namespace qox::PDF
