/*
 * Checks when the store hands out kept samples and when the rows have to be read anew. The source
 * of the rows counts every row it delivers in one counter shared by all, so the tests can tell a
 * kept picture from one read again. The last test looks at the keys alone: which changes to a
 * document give its image a new one.
 */
#include "render/image/PictureStore.h"

#include <gtest/gtest.h>

#include "pdf/doc/PDFDoc.h"
#include "pdf/image/Image.h"
#include "render/image/PictureVersions.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

// Fills each row with its running number, so the bytes show which reading they come from.
struct CountedRows final : ImageRows {
  explicit CountedRows(size_t width) : width(width) {}
  void Next(uint8_t* row) override { std::fill_n(row, width, static_cast<uint8_t>(++rows_read)); }
  bool HasEnded() override { return false; }
  const std::string& Error() const override { return error; }
  size_t width;
  std::string error;
  // Shared by all sources and never reset by them; a test has to set it to 0 before it counts.
  static inline int rows_read;
};

struct PictureStoreTest : testing::Test {
  // Reads up to `most` rows and cancels if that isn't all; returns the last bytes of the rows.
  std::vector<int> Draw(const PictureKey& key, size_t width, size_t height, size_t most = SIZE_MAX) {
    // Null means that the store won't keep this picture yet; nothing is read then.
    std::shared_ptr<KeptPicture> picture = PictureStore::Instance().Take(key, width * height);
    if (!picture) return {};
    // A picture begun earlier still has its source in `rest`, which must go on from where it
    // stopped.
    if (picture->samples.empty()) picture->rest = std::make_unique<CountedRows>(width);
    KeptRows rows(picture, width, height);
    std::vector<int> bytes;
    std::vector<uint8_t> row(width);
    for (size_t y = 0; y < std::min(height, most); ++y) {
      EXPECT_FALSE(rows.HasEnded());
      rows.Next(row.data());
      bytes.push_back(row.back());
    }
    rows.Keep(key, most < height);
    return bytes;
  }

  std::unique_ptr<SDF::Document> doc = std::make_unique<SDF::Document>();
  PictureKey key{.document = doc.get()};
};

TEST_F(PictureStoreTest, RowsAreReadOnceEvenIfADrawingWasCancelled) {
  CountedRows::rows_read = 0;
  // The cancelled drawing leaves three rows, and the next one reads only the fourth. That the
  // changed key starts at 5 proves that four rows were read in all.
  EXPECT_EQ(Draw(key, 10, 4, 3), (std::vector{1, 2, 3}));
  for (int i = 0; i < 3; ++i) EXPECT_EQ(Draw(key, 10, 4), (std::vector{1, 2, 3, 4}));

  PictureKey changed = key;
  ++changed.changes;
  EXPECT_EQ(Draw(changed, 10, 4), (std::vector{5, 6, 7, 8}));
  doc.reset();  // and another one may get its address
  doc = std::make_unique<SDF::Document>();
  key.document = doc.get();
  EXPECT_EQ(Draw(key, 10, 4), (std::vector{9, 10, 11, 12}));
}

TEST_F(PictureStoreTest, FewCancelledDrawingsAreKept) {
  // Of the five cancelled drawings, the first is dropped. The other four lack one row each, which
  // makes 4; the dropped one needs all its 4 rows again, which makes 8.
  for (key.halvings = 0; key.halvings < 5; ++key.halvings) Draw(key, 10, 4, 3);
  CountedRows::rows_read = 0;
  for (key.halvings = 1; key.halvings < 5; ++key.halvings) Draw(key, 10, 4);
  EXPECT_EQ(CountedRows::rows_read, 4);
  key.halvings = 0;
  Draw(key, 10, 4);
  EXPECT_EQ(CountedRows::rows_read, 8);
}

TEST_F(PictureStoreTest, LargePicturesMustComeBackToBeKept) {
  constexpr size_t kSide = 3000;
  // At 9,000,000 bytes the picture is refused the first time, but its key is remembered.
  EXPECT_TRUE(Draw(key, kSide, kSide).empty());
  CountedRows::rows_read = 0;
  for (int i = 0; i < 2; ++i) EXPECT_EQ(Draw(key, kSide, kSide).size(), kSide);
  EXPECT_EQ(CountedRows::rows_read, static_cast<int>(kSide));
  // Each is drawn twice, as the first time it is only noted.
  for (key.halvings = 1; key.halvings < 9; ++key.halvings)  // more than there is room for
    for (int i = 0; i < 2; ++i) Draw(key, kSide, kSide);
  key.halvings = 0;
  CountedRows::rows_read = 0;
  Draw(key, kSide, kSide);
  EXPECT_EQ(CountedRows::rows_read, static_cast<int>(kSide));
}

// Comments on a scanned page don't cost its picture.
TEST(PictureVersions, ChangeWithThePictureOnly) {
  PDFDoc pdf;
  SDF::Document& document = pdf.GetDocument();
  SDF::Obj* const image = document.CreateIndirectStream("0123", 4, nullptr);
  for (const char* const side : {"Width", "Height"}) image->PutNumber(side, 2);
  image->PutNumber("BitsPerComponent", 8);
  // The colour space is an object of its own, so a change in it doesn't touch the image's
  // dictionary.
  SDF::Obj* const space = image->Put("ColorSpace", document.CreateIndirectArray()).Value();
  space->PushBackName("CalGray");
  SDF::Obj* const white = space->PushBackDict()->PutArray("WhitePoint");
  for (int i = 0; i < 3; ++i) white->PushBackNumber(1);
  const auto get_key = [&] { return CachedImage(Image(image), 3).Key(); };

  PictureKey before = get_key();
  pdf.GetRoot()->PutNumber("Other", 1);
  EXPECT_NE(get_key(), before);
  // Until this part exists, any change to the document gives a new key; from here on, only those
  // that the picture depends on.
  document.Part<PictureVersions>();
  before = get_key();
  pdf.GetRoot()->PutNumber("Other", 2);
  EXPECT_EQ(get_key(), before);
  // This lies three levels below the image: colour space, dictionary, array.
  white->GetAt(0)->SetNumber(0.9);
  EXPECT_NE(get_key(), before);
}

}  // namespace
}  // namespace qox::PDF
