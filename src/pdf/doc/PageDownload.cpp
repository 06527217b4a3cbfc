#include "pdf/doc/PageDownload.h"

#include <algorithm>
#include <cmath>
#include <shared_mutex>

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/PageTree.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// The page tree is not there, so pages are found by their number only.
class DownloadPageIterator final : public iPageIteratorImpl {
public:
  DownloadPageIterator(PageDownload& pages, uint32_t number) : m_pages(pages) { GoTo(number); }

  uint32_t GetPageNumber() const override { return m_page_number; }
  uint32_t GetKidsIndexStackSize() const override { Refuse(); }
  uint32_t GetKidsIndex(int32_t) const override { Refuse(); }
  Obj* GetNode(int32_t) const override { Refuse(); }
  bool IsPathValid() const override { return true; }
  Obj* RemoveEntry() override { Refuse(); }
  void FixParentLinks() override {}
  Page Current() const override { return m_page; }
  void increment() override {
    // The number is 0 before the first page and behind the last, so an iterator that has left the
    // pages can't come back.
    QOX_REQUIRE_AS("m_page_number > 0", m_page_number > 0, "Invalid Increment Operation");
    GoTo(m_page_number + 1);
  }
  void decrement() override {
    QOX_REQUIRE_AS("m_page_number > 0", m_page_number > 0, "Invalid Decrement Operation");
    GoTo(m_page_number - 1);
  }
  std::unique_ptr<iPageIteratorImpl> Clone() const override { return std::make_unique<DownloadPageIterator>(*this); }

private:
  [[noreturn]] static void Refuse() { QOX_FAIL("This operation is not permitted when downloader is running"); }
  void GoTo(uint32_t number) {
    m_page = m_pages.GetPage(number);
    // Page and number change together: a null page has the number 0.
    m_page_number = m_page ? number : 0;
  }

  PageDownload& m_pages;
  Obj* m_page = nullptr;
  uint32_t m_page_number = 0;
};

struct CurrentDownload final : SDF::DocPart {
  explicit CurrentDownload(SDF::Document&) {}
  std::unique_ptr<PageDownload> pages;
};

}  // namespace

void PageDownload::Begin(SDF::Document& doc, iPageDownloader& downloader) {
  std::unique_ptr<PageDownload>& pages = doc.Part<CurrentDownload>().pages;
  // The old download goes first: its destructor hands its blank pages to the document before the
  // new one reads from there.
  pages.reset();
  if (!downloader.IsComplete()) pages.reset(new PageDownload(doc, downloader));
}

PageDownload* PageDownload::Find(SDF::Document& doc) {
  const auto* current = doc.FindPart<CurrentDownload>();
  PageDownload* download = current ? current->pages.get() : nullptr;
  // Completion is asked for at each call, so a finished download is no longer found although it
  // still exists.
  return download && !download->m_downloader.IsComplete() ? download : nullptr;
}

PageDownload::PageDownload(SDF::Document& doc, iPageDownloader& downloader)
    : m_doc(doc), m_downloader(downloader), m_count(downloader.GetPageCount()), m_catalog(doc), m_blank(doc) {
  const Obj& root = *doc.GetRoot();
  if (!m_count) m_count = SDF::GetPageCount(*root.Get(N::Pages).Value());
  std::unique_ptr<SDF::Dict> catalog(new SDF::Dict);
  for (const char* key : {"OCProperties", "PageMode", "OpenAction"})
    if (const Obj* value = root.FindObj(key)) catalog->PutCopy(key, *value);
  catalog->PutName(N::Type, N::Catalog);
  catalog->PutName(N::Version, "1.4");
  Obj* pages = catalog->PutDict(N::Pages);
  pages->PutName(N::Type, N::Pages);
  pages->PutNumber(N::Count, m_count);
  // Stays empty while /Count gives the full number, so a walk through /Kids finds nothing: pages
  // come from GetPage.
  pages->PutArray(N::Kids);
  m_catalog.SetNumber(root.GetObjNum());
  m_catalog.SetDirect(std::move(catalog));

  // Its count begins with 1, and m_shown and m_most, both 0, point to it.
  m_looks = {LookOf(downloader.GetFirstPage())};
  std::unique_ptr<SDF::Dict> blank(new SDF::Dict);
  blank->PutName(N::Type, N::Page);
  // Show writes into these numbers in place, so they have to exist before it is called.
  blank->PutRect(N::MediaBox, 0, 0, 0, 0);
  blank->PutNumber(N::Rotate, 0);
  blank->PutDict(N::Resources);
  m_blank.SetDirect(std::move(blank));
  Show(m_looks[0]);
  for (uint32_t number = 1; number <= m_count; ++number) {
    if (m_downloader.IsPageDownloaded(number)) {
      // Keeps the places right: page n is at n - 1.
      m_pages.push_back(nullptr);
      continue;
    }
    auto page = std::make_unique<SDF::DummyPage>(doc);
    page->SetNumber(m_downloader.GetPageObjNum(number));  // so that references to it are right when they are saved
    // All blank pages share this dictionary, so one call of Show changes them all.
    page->SetDirect(m_blank.Loaded(), false);
    m_pages.push_back(std::move(page));
  }
}

PageDownload::~PageDownload() {
  // Objects of the document may refer to blank pages, and go later.
  for (auto& page : m_pages) {
    if (!page) continue;
    // Takes the shared dictionary away from each blank page before m_blank unloads it below. The
    // document then owns the page itself.
    page->SetDirect(m_doc.SharedNull(), false);
    m_doc.xref.Retire(page.release());
  }
  m_blank.UnloadDirect();
  m_catalog.UnloadDirect();
}

Obj* PageDownload::GetNames() {
  return m_downloader.RequestNamedDests() ? m_doc.GetRoot()->FindObj(N::Names) : nullptr;
}

// Their titles are of no use without the places that they lead to.
Obj* PageDownload::GetOutlines() {
  const bool has_dests = m_downloader.RequestNamedDests();
  // Both requests are made before either answer counts; otherwise the outline would be asked for
  // only after the destinations had come.
  return m_downloader.RequestOutline() && has_dests ? m_doc.GetRoot()->FindObj(N::Outlines) : nullptr;
}

Obj* PageDownload::GetPage(uint32_t number) {
  if (!number || number > m_count) return nullptr;
  SDF::DummyPage* blank = m_pages[number - 1].get();
  if (!m_downloader.IsPageDownloaded(number)) return blank;
  const uint32_t object = m_downloader.GetPageObjNum(number);
  // Without an object number the blank page stays in place, even if the downloader has the page.
  return object ? m_doc.GetObj(object) : blank;
}

// The first page of a linearized file has a number of its own, those of the others ascend.
uint32_t PageDownload::FindPageNumber(const Obj& page) const {
  const uint32_t object = page.GetObjNum();
  if (!object || !m_count) return 0;
  if (m_downloader.GetPageObjNum(1) == object) return 1;
  // The range excludes its end. For page 7 of 10 it begins as 2 to 11, and the search tries 6, 9,
  // 8 and 7.
  uint32_t first = 2, end = m_count + 1;
  while (first < end) {
    const uint32_t middle = first + (end - first) / 2;
    const uint32_t found = m_downloader.GetPageObjNum(middle);
    if (found == object) return middle;
    found < object ? first = middle + 1 : end = middle;
  }
  return 0;
}

bool PageDownload::IsPageAvailable(const Obj& page) const {
  const uint32_t number = FindPageNumber(page);
  return !number || m_downloader.IsPageDownloaded(number);
}

Obj* PageDownload::GetThumb(const Obj& page) {
  const uint32_t number = FindPageNumber(page);
  return number ? m_downloader.FetchThumb(number) : nullptr;
}

Obj* Page::GetThumb() const {
  if (!IsValid()) return nullptr;
  // Only a blank page asks the downloader. A real one, or a blank one after the end of the
  // download, has its own /Thumb read.
  PageDownload* const download = mp_leaf_node->IsDummyPage() ? PageDownload::Find(mp_leaf_node->RequireDoc()) : nullptr;
  return download ? download->GetThumb(*mp_leaf_node) : mp_leaf_node->FindObj(N::Thumb);
}

PageIterator PageDownload::GetPageIterator(uint32_t number) {
  return PageIterator(std::make_unique<DownloadPageIterator>(*this, number));
}

PageDownload::Look PageDownload::LookOf(const Page& page) {
  // Only the size counts, not the place: 10 10 622 802 gives 612 by 792, with the corners in
  // either order. The rotation is kept apart and doesn't swap the two.
  const Rect box = page.GetCropBox();
  return {std::abs(box.x2 - box.x1), std::abs(box.y2 - box.y1), page.GetRotation(), 1};
}

void PageDownload::Show(const Look& look) {
  const Obj& blank = *m_blank.Loaded();
  // The box begins at 0 0, so its far corner is the width and height. The blank page is no part of
  // the document, and changing it must not mark anything as modified.
  blank.FindObj(N::MediaBox)->GetAt(2)->SetNumberNoSetDirty(look.width);
  blank.FindObj(N::MediaBox)->GetAt(3)->SetNumberNoSetDirty(look.height);
  blank.FindObj(N::Rotate)->SetNumberNoSetDirty(static_cast<int>(look.rotation) * 90);
}

void PageDownload::OnPageDownloaded(uint32_t number, uint32_t object) {
  constexpr uint32_t kEnough = 10;  // pages, and the look stays
  constexpr int kPatience = 50;     // milliseconds; a later page can change it as well
  if (m_downloader.IsComplete() || !number || !object) return;
  Look look;
  {
    // Held for this block only: timed_lock below wants the same lock for itself alone and would
    // wait in vain for this thread's own share.
    std::shared_lock reading(m_doc.lock);
    look = LookOf(Page(m_doc.GetObj(object)));
  }
  std::lock_guard guard(m_lock);
  if (m_is_settled) return;
  const auto known = std::ranges::find_if(m_looks, [&look](const Look& other) {
    return std::abs(other.width - look.width) < 0.0001 && std::abs(other.height - look.height) < 0.0001 &&
           other.rotation == look.rotation;
  });
  // A new look has a count of 1 and can't lead yet, so nothing else is to be done. m_shown and
  // m_most are indices and stay right when the vector grows.
  if (known == m_looks.end()) return m_looks.push_back(look);
  if (number != 1) ++known->count;  // which was counted at the beginning
  // A tie changes nothing: the earlier leader stays until another look has more pages.
  if (known->count > m_looks[m_most].count) m_most = known - m_looks.begin();
  // Judged by the look that is shown, not by the leader: its eleventh page settles it.
  m_is_settled = m_looks[m_shown].count > kEnough;
  if (m_most == m_shown || !m_doc.lock.timed_lock(kPatience)) return;
  // Set only with the lock in hand. After a timeout the two indices still differ, and a later call
  // tries again unless the look is settled.
  m_shown = m_most;
  Show(m_looks[m_shown]);
  m_doc.lock.unlock();
}

}  // namespace qox::PDF
