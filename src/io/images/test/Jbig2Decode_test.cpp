/*
 * Assembles small JBIG2 streams by hand and checks what JBIG2Decode makes of them. Number and
 * Segment lay out the headers, Fax codes the pixels, and Page joins them into a page segment and
 * one region. DecodePage then asks for a size of its own, which may differ from the one in the
 * stream. Pixels go in with 1 as black and come out inverted.
 */
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "io/codecs/test/Run.h"
#include "io/images/ImageCodecs.h"

namespace qox::Filters {
namespace {

std::string Number(uint32_t n) {
  std::string bytes;
  for (int shift = 24; shift >= 0; shift -= 8) bytes += static_cast<char>(n >> shift);
  return bytes;
}

// `referred` holds the numbers of the segments that this one needs.
std::string Segment(int number, char type, const std::string& data, const std::string& referred = "") {
  // The count of references fills the top three bits, so one gives 0x20; each number referred to
  // takes a single byte.
  return Number(number) + type + static_cast<char>(referred.size() << 5) + referred + '\1' + Number(data.size()) + data;
}

std::string Fax(const std::string& rows, uint32_t width) { return Encode<CCITTFaxEncode>(rows, 4096, width); }

// A page of one region, coded as a fax. 1 is black.
std::string Page(uint32_t width, uint32_t height, const std::string& rows) {
  const std::string size = Number(width) + Number(height);
  const std::string nowhere(8, '\0');
  // `nowhere` is the unknown resolution in the page segment, but x = y = 0 in the region. The
  // region's last '\1' selects fax coding.
  return Segment(0, 48, size + nowhere + std::string(3, '\0')) +
         Segment(1, 38, size + nowhere + '\0' + '\1' + Fax(rows, width));
}

std::string DecodePage(const std::string& data, uint32_t width, uint32_t height) {
  JBIG2Decode decoder(std::make_unique<SmallSource>(data, 9), nullptr, width, height);
  return ReadAll(decoder);
}

}  // namespace

TEST(JBIG2Decode, CutsAndFillsUpThePage) {
  const std::string page = Page(16, 3, "\x0F\xF0\xAA\x55\x80\x01");
  EXPECT_EQ(DecodePage(page, 16, 3), "\xF0\x0F\x55\xAA\x7F\xFE");
  EXPECT_EQ(DecodePage(page, 8, 2), "\xF0\x55");
  // 20 pixels take three bytes a row: the third is white, and so is the whole fourth row.
  EXPECT_EQ(DecodePage(page, 20, 4), "\xF0\x0F\xFF\x55\xAA\xFF\x7F\xFE\xFF\xFF\xFF\xFF");
}

TEST(JBIG2Decode, FindsWhatThePageSharesWithOthers) {
  const std::string nowhere(8, '\0');
  // two patterns of 8 x 1 pixels; the page shows the second, then the first
  const std::string patterns = Segment(0, 16, "\1\x08\1" + Number(1) + Fax(std::string("\x0F\xFE", 2), 16));
  const std::string size = Number(16) + Number(1);
  // A grid of 2 x 1 cells that starts at (0, 0). Its step is in 1/256 of a pixel: 0x0800 is 8
  // pixels, the width of a pattern.
  const std::string grid = Number(2) + Number(1) + nowhere + std::string("\x08\0\0\0", 4);
  const std::string page = Segment(1, 48, size + nowhere + std::string(3, '\0')) +
                           Segment(2, 22, size + nowhere + '\0' + '\1' + grid + Fax("\x80", 2), std::string(1, '\0'));
  JBIG2Decode decoder(std::make_unique<SmallSource>(page, 9), std::make_unique<SmallSource>(patterns, 9), 16, 1);
  EXPECT_EQ(ReadAll(decoder), "\x01\xF0");
  // Without the shared data, segment 0, to which the region refers, is not there.
  EXPECT_THROW(DecodePage(page, 16, 1), Common::Exception);
}

TEST(JBIG2Decode, Failures) {
  const std::string page = Page(16, 3, "\x0F\xF0\xAA\x55\x80\x01");
  // No rows are an empty result, while no columns are an error.
  EXPECT_EQ(DecodePage(page, 16, 0), "");
  EXPECT_THROW(DecodePage(page, 0, 3), Common::Exception);
  EXPECT_THROW(DecodePage(page, UINT32_MAX, UINT32_MAX), Common::Exception);
  EXPECT_THROW(DecodePage("", 16, 3), Common::Exception);
  // Byte 4, right after the segment number, is the type: the page segment turns into another one,
  // and the region has no page.
  EXPECT_THROW(DecodePage(std::string(page).replace(4, 1, 1, '\x3F'), 16, 3), Common::Exception);
}

}  // namespace qox::Filters
