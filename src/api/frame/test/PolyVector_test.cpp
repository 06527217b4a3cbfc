/*
 * Checks what the C vector functions hand out for plain values and for strings, and who frees the
 * elements. QOX_VectorDestroy frees the strings along with the vector, while
 * QOX_VectorDestroyKeepContents leaves them to the caller.
 */
#include "api/frame/PolyVector.h"

#include <gtest/gtest.h>

#include "lumosa/QOX_UString.h"
#include "lumosa/QOX_Vector.h"

namespace qox::api {

TEST(Vectors, GiveTheAddressOfAValue) {
  const QOX_Vector ranges =
      NewHandle(std::make_unique<PolyVectorByteRange>(std::vector<QOX_ByteRange>{{0, 7}, {9, 3}}));
  uint32_t size = 0;
  void *data = nullptr, *second = nullptr;
  EXPECT_EQ(QOX_VectorGetSize(ranges, &size), nullptr);
  EXPECT_EQ(size, 2u);
  EXPECT_EQ(QOX_VectorGetData(ranges, &data), nullptr);
  EXPECT_EQ(QOX_VectorGetAt(ranges, 1, &second), nullptr);
  // The elements lie side by side, so the second is one QOX_ByteRange after the data pointer.
  EXPECT_EQ(second, static_cast<QOX_ByteRange*>(data) + 1);
  EXPECT_EQ(static_cast<QOX_ByteRange*>(second)->m_offset, 9u);
  EXPECT_NE(QOX_VectorGetAt(ranges, 2, &second), nullptr);
  EXPECT_EQ(QOX_VectorDestroy(ranges), nullptr);
  EXPECT_EQ(QOX_VectorDestroyKeepContents(nullptr), nullptr);
}

// Under AddressSanitizer this also shows that every string is freed once.
TEST(Vectors, OfStringsFreeThemUnlessTheCallerTookThem) {
  const auto make = [] {
    std::vector<QOX_UString> words(2);
    // The length -1 has the text read up to its terminating zero, which gives 16 characters.
    for (QOX_UString& word : words) QOX_UStringCreateFromCharString("some longer word", -1, QOX_UStringAscii, &word);
    return NewHandle(std::make_unique<PolyVectorUString>(words));
  };
  EXPECT_EQ(QOX_VectorDestroy(make()), nullptr);

  const QOX_Vector words = make();
  QOX_UString taken[2];
  // For strings GetAt yields the handle itself, not its address as for byte ranges, hence the
  // cast.
  for (uint32_t i = 0; i < 2; ++i) QOX_VectorGetAt(words, i, reinterpret_cast<void**>(&taken[i]));
  EXPECT_EQ(QOX_VectorDestroyKeepContents(words), nullptr);
  for (QOX_UString word : taken) {
    uint32_t length = 0;
    QOX_UStringGetLength(word, &length);
    EXPECT_EQ(length, 16u);
    QOX_UStringDestroy(word);
  }
}

}  // namespace qox::api
