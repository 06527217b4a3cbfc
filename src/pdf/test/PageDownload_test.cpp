// A document can be used before its file is there, and nothing of what stood in for it stays.
#include <gtest/gtest.h>

#include <set>

#include "base/core/Exception.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/doc/PageDownload.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"

namespace qox::PDF {
namespace {

// Plays the downloader on a document that has all its pages already: a page counts as downloaded
// once its number is in m_arrived. Numbers start at 1, indices into m_pages at 0.
class FakeDownloader : public iPageDownloader {
public:
  explicit FakeDownloader(const PDFDoc& doc) {
    // The real page objects are collected before the download begins, since afterwards the
    // document hands out blank pages for those that are missing.
    for (PageIterator it = doc.GetPageIterator(1); !it.AtEnd(); ++it) m_pages.push_back(it.Current().GetSDFObj());
  }
  bool IsComplete() const override { return m_arrived.size() == m_pages.size(); }
  uint32_t GetPageCount() const override { return static_cast<uint32_t>(m_pages.size()); }
  bool IsPageDownloaded(uint32_t number) const override { return m_arrived.contains(number); }
  uint32_t GetPageObjNum(uint32_t number) const override { return m_pages[number - 1]->GetObjNum(); }
  Page GetFirstPage() const override { return m_pages[0]; }
  bool RequestNamedDests() override { return false; }
  bool RequestOutline() override { return false; }
  // Page 1 serves as the thumbnail of page 6 merely because its pointer is easy to recognise.
  SDF::Obj* FetchThumb(uint32_t number) override { return number == 6 ? m_pages[0] : nullptr; }

  std::vector<SDF::Obj*> m_pages;
  std::set<uint32_t> m_arrived{1};
};

}  // namespace

TEST(PageDownload, PagesAreBlankUntilTheyArrive) {
  PDFDoc doc;
  // Only the first page is 100 wide, so the width of a blank page tells which pages it was
  // modelled on.
  for (int i = 1; i <= 6; ++i) doc.PagePushBack(doc.PageCreate({0, 0, i == 1 ? 100. : 300., 200}));
  FakeDownloader downloader(doc);
  SDF::Document& impl = doc.GetDocument();
  PageDownload::Begin(impl, downloader);
  PageDownload& download = *PageDownload::Find(impl);

  const Page last = doc.GetPage(6);
  EXPECT_EQ(doc.GetPageCount(), 6u);
  EXPECT_TRUE(last.GetSDFObj()->IsDummyPage());
  EXPECT_EQ(last.GetMediaBox().x2, 100);  // like the first one
  // A blank page refuses changes, which would be lost when the real page takes its place.
  EXPECT_THROW(last.GetSDFObj()->PutNumber("Rotate", 90), Common::Exception);
  EXPECT_EQ(last.GetIndex(), 6u);
  EXPECT_EQ(last.GetThumb(), downloader.m_pages[0]);  // it is there before the page
  EXPECT_EQ(doc.GetPage(5).GetThumb(), nullptr);
  for (uint32_t i = 1; i <= 6; ++i) {
    EXPECT_EQ(download.FindPageNumber(*downloader.m_pages[i - 1]), i);
    EXPECT_EQ(download.IsPageAvailable(*downloader.m_pages[i - 1]), i == 1);
  }
  EXPECT_FALSE(download.GetNames());
  EXPECT_THROW(doc.PageRemove(doc.GetPageIterator(2)), Common::Exception);

  // Now the known widths are 100, 300 and 300, so the blank page behind last, which is still
  // missing, must change from 100 to 300.
  for (uint32_t number : {3, 4}) {
    downloader.m_arrived.insert(number);
    download.OnPageDownloaded(number, downloader.GetPageObjNum(number));
  }
  EXPECT_EQ(doc.GetPage(3).GetSDFObj(), downloader.m_pages[2]);
  EXPECT_EQ(last.GetMediaBox().x2, 300);  // like most

  // Saved while pages 2, 5 and 6 are still missing: the file must have the real pages
  // nevertheless.
  const auto saved = SDF::SaveToBuffer(impl, 0, "%PDF-1.7");
  const PDFDoc copy = PDFDoc::CreateFromBuffer(saved.data(), saved.size());
  EXPECT_EQ(copy.GetPageCount(), 6u);
  EXPECT_FALSE(copy.GetPage(6).GetSDFObj()->IsDummyPage());
  EXPECT_FALSE(copy.GetRoot()->FindObj("PageMode"));

  // These make six of six, so IsComplete becomes true. OnPageDownloaded isn't called for them, so
  // the end of the download has to be noticed without it.
  for (uint32_t number : {2, 5, 6}) downloader.m_arrived.insert(number);
  EXPECT_FALSE(PageDownload::Find(impl));
  EXPECT_EQ(doc.GetPage(6).GetSDFObj(), downloader.m_pages[5]);
}

}  // namespace qox::PDF
