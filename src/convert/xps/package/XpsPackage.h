// A file of fixed pages, XPS or OpenXPS, as far as it is the same for all pages:
//
//   _rels/.rels          leads to the sequence
//   the sequence         lists documents, each of which lists its pages and the marks on them
//   a document's .rels   lead to its structure, which has the bookmarks
//
// Pages and dictionaries are parts of their own.
#pragma once

#include <map>
#include <memory>

#include "base/sys/RunInfo.h"
#include "convert/xps/package/XpsResources.h"
#include "io/opc/OfficePackage.h"

namespace qox::XPS {

struct XpsPageEntry {
  std::string part, document;        // their names
  std::vector<std::string> targets;  // marks on the page that links and bookmarks name
};

struct XpsBookmark {
  uint32_t level;
  std::string title;
  std::string document, mark;  // where it leads: a part, and a mark in it, or the number of a page
};

// The markup of a part. A few bytes can unpack to gigabytes: that is an error.
XML::Tree ReadMarkup(const opc::Part& part);

class XpsPackage {
public:
  // An error when it has no fixed pages. Documents that are missing are left out, with a warning.
  XpsPackage(std::unique_ptr<Filters::Filter> file, RunInfo& info);

  const opc::Package& GetParts() const noexcept { return m_parts; }
  const std::vector<XpsPageEntry>& GetPages() const noexcept { return m_pages; }
  std::vector<XpsBookmark> ReadBookmarks() const;  // of all documents

  // The part that a link means, as seen from another one; an error when it is missing.
  opc::Part& GetLinked(StringRef from, StringRef link) const;
  // A dictionary that is a part of its own, read once. Null, with a warning, when it can't be read: most elements that
  // see it need nothing of it.
  const XpsResources* FindDictionary(StringRef from, StringRef link);

private:
  struct Dictionary {
    explicit Dictionary(StringRef part) : resources(part) {}
    std::optional<XML::Tree> markup;  // none when it can't be read
    XpsResources resources;
  };
  void ReadDocument(opc::Part& document);
  const XpsResources& ReadDictionary(const opc::Part& part);

  RunInfo& m_info;
  opc::Package m_parts;
  std::vector<XpsPageEntry> m_pages;
  std::vector<opc::Part*> m_documents;
  std::map<const opc::Part*, std::unique_ptr<Dictionary>> m_dictionaries;
};

}  // namespace qox::XPS
