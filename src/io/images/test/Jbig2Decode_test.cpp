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

std::string Segment(int number, char type, const std::string& data) {
  return Number(number) + type + '\0' + '\1' + Number(data.size()) + data;
}

// A page of one region, coded as a fax. 1 is black.
std::string Page(uint32_t width, uint32_t height, const std::string& rows) {
  const std::string size = Number(width) + Number(height);
  const std::string nowhere(8, '\0');
  return Segment(0, 48, size + nowhere + std::string(3, '\0')) +
         Segment(1, 38, size + nowhere + '\0' + '\1' + Encode<CCITTFaxEncode>(rows, 4096, width));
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
  EXPECT_EQ(DecodePage(page, 20, 4), "\xF0\x0F\xFF\x55\xAA\xFF\x7F\xFE\xFF\xFF\xFF\xFF");
}

TEST(JBIG2Decode, Failures) {
  const std::string page = Page(16, 3, "\x0F\xF0\xAA\x55\x80\x01");
  EXPECT_EQ(DecodePage(page, 16, 0), "");
  EXPECT_THROW(DecodePage(page, 0, 3), Common::Exception);
  EXPECT_THROW(DecodePage(page, UINT32_MAX, UINT32_MAX), Common::Exception);
  EXPECT_THROW(DecodePage("", 16, 3), Common::Exception);
  EXPECT_THROW(DecodePage(std::string(page).replace(4, 1, 1, '\x3F'), 16, 3), Common::Exception);
}

}  // namespace qox::Filters
