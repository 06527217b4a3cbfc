// A document whose file still arrives. Pages that are not there yet are blank, and the catalog has what is known so
// far.
//
// What stands in for something is not in the document's table: it can't be changed, and no save has it.
#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "pdf/doc/PageIterator.h"
#include "sdf/doc/DocPart.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

// Where the file comes from. Page numbers begin with 1.
class iPageDownloader {
public:
  virtual bool IsComplete() const = 0;
  virtual uint32_t GetPageCount() const = 0;                  // 0: the catalog has to tell
  virtual bool IsPageDownloaded(uint32_t number) const = 0;   // with all that it needs
  virtual uint32_t GetPageObjNum(uint32_t number) const = 0;  // 0: nobody knows
  virtual Page GetFirstPage() const = 0;                      // which arrives first
  virtual bool RequestNamedDests() = 0;                       // true when they are there
  virtual bool RequestOutline() = 0;
  virtual SDF::Obj* FetchThumb(uint32_t number) = 0;  // null when it is not there yet, or there is none

protected:
  ~iPageDownloader() = default;
};

class PageDownload {
public:
  // The downloader must live as long as the document, or until it is complete.
  static void Begin(SDF::Document& doc, iPageDownloader& downloader);
  static PageDownload* Find(SDF::Document& doc);  // null when all is there

  ~PageDownload();

  SDF::Obj* GetCatalog() noexcept { return &m_catalog; }
  // Of the catalog; null, and asked for, when they are not there.
  SDF::Obj* GetNames();
  SDF::Obj* GetOutlines();
  SDF::Obj* GetPage(uint32_t number);                   // a blank one for what is not there; null beyond the last page
  uint32_t FindPageNumber(const SDF::Obj& page) const;  // 0 when it is none
  bool IsPageAvailable(const SDF::Obj& page) const;     // also true for what is no page
  SDF::Obj* GetThumb(const SDF::Obj& page);             // which may arrive before its page
  PageIterator GetPageIterator(uint32_t number);

  // To be called when a page has arrived. The blank ones take the look that most pages have.
  void OnPageDownloaded(uint32_t number, uint32_t object);

private:
  struct Look {
    double width, height;
    PageRotate rotation;
    uint32_t count;
  };

  PageDownload(SDF::Document& doc, iPageDownloader& downloader);
  static Look LookOf(const Page& page);
  void Show(const Look& look);

  SDF::Document& m_doc;
  iPageDownloader& m_downloader;
  uint32_t m_count;
  SDF::DummyPage m_catalog;
  SDF::DummyPage m_blank;                                // has the dictionary that all blank pages share
  std::vector<std::unique_ptr<SDF::DummyPage>> m_pages;  // by number less 1; null for those that were there before

  std::mutex m_lock;  // guards the looks: pages arrive on threads of their own
  std::vector<Look> m_looks;
  size_t m_shown = 0, m_most = 0;
  bool m_is_settled = false;
};

}  // namespace qox::PDF
