// The document as users know it: pages, labels, bookmarks, attachments. It is a handle over the low-level document of
// sdf/doc and holds one reference to it; copies are the same document.
//
// Nothing here locks. Callers who share a document between threads hold its lock.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/core/RefCounted.h"
#include "base/text/UString.h"
#include "base/values/Rect.h"
#include "io/streams/Filter.h"
#include "pdf/doc/Page.h"
#include "sdf/objects/Objects.h"

namespace qox::SDF {
class SecurityHandler;
class SignatureHandler;
}  // namespace qox::SDF

namespace qox::PDF {

class PageIterator;
class PageLabel;
class PageSet;

class PDFDoc {
public:
  PDFDoc();  // a new document without pages
  explicit PDFDoc(RefPtr<SDF::Document> doc);
  PDFDoc(const PDFDoc& other);
  PDFDoc(PDFDoc&& other) noexcept;
  PDFDoc& operator=(const PDFDoc& other);
  PDFDoc& operator=(PDFDoc&& other) noexcept;
  ~PDFDoc();
  static PDFDoc CreateFromMappedFile(const UString& path);
  static PDFDoc CreateFromFilter(std::unique_ptr<Filters::Filter> file);
  static PDFDoc CreateFromBuffer(const void* data, size_t size);  // copies the data
  // A quick look at the beginning and the end of a stream.
  static bool IsPDF(Filters::Filter& file);

  SDF::Document& GetDocument() const noexcept { return *mp_sdf_doc; }
  const RefPtr<SDF::Document>& GetHandle() const noexcept { return mp_sdf_doc; }

  SDF::Obj* GetRoot() const;   // the catalog
  SDF::Obj* GetPages() const;  // the root of the page tree
  // These give an encrypted document its password, and are true when it can be read.
  bool InitSecurityHandler(void* custom_data = nullptr);
  bool InitStdSecurityHandler(const UString& password);
  bool InitStdSecurityHandler(StringRef password);
  void SetSecurityHandler(std::unique_ptr<SDF::SecurityHandler> handler);  // of the next save; null removes encryption
  bool IsLinearizationTotalValid() const;

  // Pages. Their numbers begin with 1.
  uint32_t GetPageCount() const;
  Page GetPage(uint32_t number) const;                  // an error when there is none
  Page FindPage(uint32_t number) const;                 // an invalid page when there is none
  PageIterator GetPageIterator(uint32_t number) const;  // at the end for 0 and for a number without a page
  Page PageCreate(const Rect& media_box);               // not yet in the page tree
  // A page that is in the tree already is there twice then, as two pages; one of another document is copied. The
  // iterator stays at its page; one at the end goes to the page that was the last one.
  void PageInsert(PageIterator& before, Page page);
  void PagePushFront(Page page);
  void PagePushBack(Page page);
  void PageRemove(const PageIterator& at);
  // `before` above the page count appends. The flags are those of PageImport.h.
  void InsertPages(uint32_t before, const PDFDoc& source, const std::vector<uint32_t>& numbers, uint32_t flags);
  void MovePages(uint32_t before, PDFDoc& source, const PageSet& pages, uint32_t flags);  // may be the same document

  // Entries of the catalog
  SDF::Obj* GetOpenAction() const;
  void SetOpenAction(const SDF::Obj& action);
  SDF::Obj* GetStructTree() const;
  bool IsTagged() const;
  bool IsXFA() const;          // only XFA readers can lay it out, and its one page says so
  bool HasSignatures() const;  // a field for one, signed or not, or rights that the document gives to certain readers
  SDF::Obj* GetAcroForm() const;
  SDF::Obj* GetOCProperties() const;
  SDF::Obj* GetOCGs() const;       // an array
  SDF::Obj* GetOCGConfig() const;  // the default configuration
  bool HasOC() const;
  void AddFileAttachment(const UString& key, SDF::Obj* file_spec);
  PageLabel GetPageLabel(uint32_t page_number) const;
  void SetPageLabel(uint32_t page_number, const PageLabel& label);  // starts a range at the page
  void RemovePageLabel(uint32_t page_number);                       // the range that holds the page

  // Bookmarks, see Bookmark.h
  SDF::Obj* GetFirstBookmark() const;
  void AddRootBookmark(SDF::Obj* item, bool as_first = false);

private:
  void MovePagesInside(uint32_t before, const PageSet& pages);

  RefPtr<SDF::Document> mp_sdf_doc;
};

}  // namespace qox::PDF
