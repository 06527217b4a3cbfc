// Documents whose pages still arrive: from a conversion, or from a slow line.
#include "sdf/doc/Document.h"
#include "viewer/download/Downloader.h"
#include "viewer/view/View.h"

namespace qox::View {

// Lets a viewer show documents that are still being made or downloaded. The producer job, the
// downloader's page report and the answer to OpenURL don't touch the view themselves but add to
// m_news. TakeNews later takes these items out and applies them: a new document replaces the shown
// one, new pages go into a copy of the shape, and a wanted page is shown. Once a producer has
// finished, it also begins the undo steps, if EnableUndo asked for them.
void View::ShowWhileMade(std::shared_ptr<iPageProducer> producer) {
  SetDoc(producer->GetDocument());
  const std::shared_ptr<ShownDocument> shown = Shown();
  Change([&] {
    auto shape = std::make_shared<DocShape>(m_viewport.Shape());
    // Stays at 1 until TakeItems meets has_all and sets it to 0.
    shape->SetExpectedPages(1);
    m_viewport.SetShape(std::move(shape), 1);
    return false;
  });
  shown->OnClose([producer] { producer->Cancel(); });
  shown->Start("page producer", [producer, news = m_news](ShownDocument& doc) {
    // The variable known lasts over the rounds, so a page is reported once: with known at 2 and a
    // count of 5, pages 3, 4 and 5 are added.
    for (uint32_t known = 0; !doc.IsClosed() && !producer->IsFinished();) {
      const uint32_t count = producer->MakePage();
      news->Add([&](News::Items& items) {
        while (known < count) items.new_pages.insert(++known);
        // A download sets has_all alone. It is is_made that later lets TakeNews begin undo.
        items.has_all = items.is_made = producer->IsFinished();
      });
    }
  });
}

// Then the program asks for a new picture.
void View::ReportNews() {
  // The report keeps the settings of this moment, so ChangeSettings has to call ReportNews again
  // after replacing them.
  m_news->SetReport([settings = m_settings] {
    if (settings->on_end) settings->on_end(false);
  });
}

void View::FollowDownload(ShownDocument& shown) {
  const std::shared_ptr<Downloader> downloader = Downloader::Find(shown.GetDocument());
  if (!downloader) return;
  // The weak pointers here and below keep the handlers from holding the downloader or the news
  // alive.
  shown.OnClose([weak = std::weak_ptr(downloader)] {
    if (const auto download = weak.lock()) download->WakeReaders();
  });
  // Page 0 is no page but the sign that all have come: 7 adds page 7, while 0 sets has_all.
  downloader->SetPageReport([news = std::weak_ptr(m_news)](uint32_t page) {
    if (const auto target = news.lock())
      target->Add(
          [page](News::Items& items) { page ? void(items.new_pages.insert(page)) : void(items.has_all = true); });
  });
}

void View::OpenURL(const char* url, const char* password, const UString& cache_path,
                   const HTTPRequestOptions& options) {
  // Comes before the test of url, so a null url just closes the document.
  CloseDoc();
  if (!url) return;
  std::shared_ptr<WebDocument> web;
  {
    const std::lock_guard lock(m_lock);
    m_web = web = std::make_shared<WebDocument>(options, m_on_doc);
    ReportNews();
  }
  web->Open(url, password ? password : "", cache_path,
            [news = m_news, web](RefPtr<SDF::Document> doc, std::string failure) {
              using enum WebDocument::Event;
              // An answer that comes after the request was cancelled leaves new_doc alone, and so
              // doesn't replace the shown document.
              const auto add = [&](News::Items& items) {
                if (!web->IsCancelled()) items.new_doc = doc;
              };
              news->Add(add, [&] { web->Tell(doc ? opened : failed, doc.get(), 0, 0, failure); });
            });
}

void View::SetHTTPRequestHeaders(HTTPHeaders headers) {
  const std::lock_guard lock(m_lock);
  if (m_web) m_web->SetHeaders(std::move(headers));
}

void View::SetDocumentReport(WebDocument::Report report) {
  // OpenURL hands m_on_doc to the WebDocument it makes, so a report has to be set before that call
  // to be used by it.
  const std::lock_guard lock(m_lock);
  m_on_doc = std::move(report);
}

// What shows comes before what might.
void View::FetchVisiblePages(ShownDocument& shown) {
  const std::shared_ptr<Downloader> downloader = Downloader::Find(shown.GetDocument());
  if (!downloader || downloader->IsComplete()) return;
  std::vector<uint32_t> pages;
  for (const PlacedPage* const page : m_viewport.Layout().GetPagesIn(m_viewport.VisiblePixels()))
    if (!downloader->IsPageDownloaded(page->page.number)) pages.push_back(page->page.number);
  if (!pages.empty()) downloader->FetchPages(pages, true, false);
}

void View::TakeNews() {
  if (m_news->HasAny()) TakeItems();
  const SDF::Document* const doc = m_has_made_pages ? GetDoc() : nullptr;
  // BeginUndo locks the document itself. If this thread already holds the lock, m_has_made_pages
  // stays set and a later call tries again.
  if (!doc || doc->lock.CurrentThreadHasLock()) return;
  m_has_made_pages = false;
  if (m_has_undo) BeginUndo();
}

void View::TakeItems() {
  const std::shared_ptr<ShownDocument> shown = Shown();
  const News::Items items = m_news->Take();
  if (items.new_doc) {
    std::shared_ptr<WebDocument> web;  // which goes on
    {
      // While SetDoc runs, m_web is empty, so nothing SetDoc does to m_web reaches this request.
      const std::lock_guard lock(m_lock);
      web.swap(m_web);
    }
    SetDoc(items.new_doc);
    const std::lock_guard lock(m_lock);
    m_web = std::move(web);
    return;
  }
  if (!shown) return;
  if (items.is_made) m_has_made_pages = true;
  {
    const std::shared_lock reading(shown->GetDocument().lock);
    Change([&] {
      // Another document may have taken its place since Shown() was read, and these page numbers
      // would not belong to it.
      if (shown != m_shown) return false;
      auto shape = std::make_shared<DocShape>(m_viewport.Shape());
      bool has_changed = false;
      for (const uint32_t number : items.new_pages) {
        has_changed |= shape->SetPage(shown->GetDoc().FindPage(number), number);
        // Areas are given to the tiles as fractions of a page, so this is the whole page.
        m_tiles->Invalidate(number, {0, 0, 1, 1});
        m_shapes.Forget(number);
      }
      if (items.has_all) has_changed |= shape->SetExpectedPages(0);
      const uint32_t page = std::clamp(m_viewport.CurrentPage(), 1u, shape->NumPages());
      if (has_changed) m_viewport.SetShape(std::move(shape), page);
      return true;
    });
  }
  if (!items.wanted_page) return;
  // Pages whose scripts want each other to be shown would go on for ever.
  m_opens_page = true;
  // As the flag is up, OnPageChosen returns early and the wanted page's own opening action doesn't
  // run.
  SetCurrentPage(items.wanted_page);
  m_opens_page = false;
}

}  // namespace qox::View
