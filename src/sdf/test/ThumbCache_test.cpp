// Thumbnails on the disk: found again for the same file, and never shown for a page that looks different.
#include "sdf/thumbs/ThumbCache.h"

#include "base/sys/Settings.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"
#include "sdf/security/DocSecurity.h"
#include "sdf/security/StdSecurityHandler.h"
#include "sdf/test/SavedDocument.h"

namespace qox::SDF {
namespace {

// Stores thumbnails of one colour for the pages of small documents and reads them back as a text
// of three characters, one a page, so "a-c" means that the second has none. Store and Colours
// address the same cache instance, which outlives the single test, so SetUp points it at a fresh
// folder and TearDown purges it. The tests change, save, encrypt and reopen documents, and compare
// what the cache still finds.
class ThumbCacheTest : public SavedDocument {
protected:
  void SetUp() override {
    SavedDocument::SetUp();
    Lumosa::SetPersistentCachePath(m_folder);
    cache.Configure(true, 64 << 20, 0.4, 250);
  }
  void TearDown() override {
    // Purged while the cache path still names the folder of this test.
    cache.Purge();
    Lumosa::SetPersistentCachePath("");
    SavedDocument::TearDown();
  }

  static Obj& Page(Document& doc, int index) {
    return *doc.GetRoot()->FindObj(N::Pages)->FindObj(N::Kids)->GetAt(index);
  }
  // Of one colour, which tells the thumbnails apart.
  void Store(Document& doc, int index, char colour) {
    // 5 by 4 pixels of 4 bytes: rows of 20 bytes, 80 in all.
    const std::string pixels(5 * 4 * 4, colour);
    cache.StoreThumbnail(Page(doc, index), {reinterpret_cast<const unsigned char*>(pixels.data()), 5, 4, 20, 4,
                                            pixels.size(), false, nullptr, 0});
  }
  // The colours of the three pages, "-" for those without a thumbnail.
  std::string Colours(Document& doc) {
    std::string colours;
    for (int i = 0; i < 3; ++i) {
      const Common::BitmapRecord found = cache.GetThumbnail(Page(doc, i));
      colours += found.data ? static_cast<char>(found.data[found.size - 1]) : '-';
      EXPECT_EQ(found.size, found.data ? 80 : 0);
    }
    return colours;
  }

  ThumbCache& cache = ThumbCache::GetInstance();
};

TEST_F(ThumbCacheTest, FollowsWhatBecomesOfADocument) {
  RefPtr<Document> doc = Open(Path("a.pdf"));
  Store(*doc, 0, 'a');
  Store(*doc, 1, 'b');
  const RefPtr<Document> other = Open(Path("a.pdf"));
  EXPECT_EQ(Colours(*other), "ab-");
  Store(*other, 2, 'c');
  EXPECT_EQ(Colours(*doc), "abc");

  // With the file still open elsewhere, the changed document starts anew.
  Page(*doc, 0).PutNumber(N::Rotate, 90);
  // One page was rotated, yet the thumbnails of the others are gone from this document too, as it
  // no longer matches its file.
  EXPECT_EQ(Colours(*doc), "---");
  EXPECT_EQ(Colours(*other), "abc");
  for (const int i : {0, 1, 2}) Store(*doc, i, static_cast<char>('1' + i));
  Page(*doc, 1).PutNumber(N::Rotate, 90);
  // Now that the document has thumbnails of its own, a change costs just those of the changed
  // page.
  EXPECT_EQ(Colours(*doc), "1-3");
  EXPECT_EQ(Colours(*Open(Path("a.pdf"))), "abc");

  // What others find for the saved file is right.
  Page(*doc, 0).PutNumber(N::Rotate, 180);
  SaveToPath(*doc, Path("b.pdf"), 0, "%PDF-1.7");
  // Page 0 was rotated before saving and page 1 earlier, so the third alone is left, and the saved
  // file takes it over.
  EXPECT_EQ(Colours(*doc), "--3");
  EXPECT_EQ(Colours(*Open(Path("b.pdf"))), "--3");
  SaveToPath(*doc, Path("c.pdf"), e_linear_layout, "%PDF-1.7");
  for (const int i : {0, 1}) Store(*doc, i, static_cast<char>('1' + i));
  EXPECT_EQ(Colours(*Open(Path("c.pdf"))).substr(0, 2), "12");

  cache.ReleaseDocuments();
  doc = nullptr;
  EXPECT_EQ(Colours(*Open(Path("a.pdf"))), "abc");
}

TEST_F(ThumbCacheTest, KeepsToItsSettings) {
  const RefPtr<Document> doc = Open(Path("a.pdf"));
  Store(*doc, 0, 'a');
  cache.Configure(false, 0, 0, 0);
  EXPECT_TRUE(cache.IsFull());
  EXPECT_EQ(Colours(*doc), "---");
  Store(*doc, 1, 'b');
  cache.Configure(true, 64 << 20, 0.4, 250);
  EXPECT_FALSE(cache.IsFull());
  // What was stored before the cache was switched off is found again, while 'b', offered in
  // between, was not kept.
  EXPECT_EQ(Colours(*doc), "a--");
  // Going from 250 to 300 makes the thumbnails stored under the old setting unusable.
  cache.Configure(true, 64 << 20, 0.4, 300);
  EXPECT_EQ(Colours(*doc), "---");
  Store(*doc, 0, 'a');
  cache.Purge();
  cache.Configure(true, 64 << 20, 0.4, 300);
  EXPECT_EQ(Colours(*doc), "---");
}

TEST_F(ThumbCacheTest, StaysOffWithoutRoom) {
  cache.Purge();
  cache.Configure(true, 5, 0.4, 250);
  const RefPtr<Document> doc = Open(Path("a.pdf"));
  Store(*doc, 0, 'a');
  EXPECT_EQ(Colours(*doc), "---");
  cache.Configure(true, 64 << 20, 0.4, 250);
  Store(*doc, 0, 'a');
  EXPECT_EQ(Colours(*doc), "a--");
}

TEST_F(ThumbCacheTest, KeepsNothingOfEncryptedDocuments) {
  const RefPtr<Document> doc = Open(Path("a.pdf"));
  SetSecurityHandler(*doc, std::make_unique<StdSecurityHandler>(StdSecurityHandler::e_aes_256));
  Store(*doc, 0, 'a');
  EXPECT_EQ(Colours(*doc), "---");
  SetSecurityHandler(*doc, nullptr);
  // Had the thumbnail been merely hidden by the encryption, it could turn up here.
  EXPECT_EQ(Colours(*doc), "---");
}

TEST_F(ThumbCacheTest, LetsTheOldestOfTooManyDocumentsGo) {
  std::vector<RefPtr<Document>> docs;
  // Two more than 256. Document i has its thumbnail on page i % 3, so 2 and 257 have it on the
  // third page, and 1 would show "-x-" if it were still there.
  for (int i = 0; i < 258; ++i) Store(*docs.emplace_back(MakeDocument()), i % 3, 'x');
  EXPECT_EQ(Colours(*docs[2]), "--x");
  EXPECT_EQ(Colours(*docs[257]), "--x");
  EXPECT_EQ(Colours(*docs[1]), "---");
  cache.ReleaseDocuments();
}

}  // namespace
}  // namespace qox::SDF
