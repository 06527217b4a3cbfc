/*
 * Checks that IsWMFData accepts a WMF header, plain or behind a 22-byte placement header, and
 * refuses one that is cut short or states another header size.
 */
#include "io/images/MetafileKind.h"

#include <gtest/gtest.h>

#include <string>

namespace qox::PDF::EMF {
namespace {

std::span<const unsigned char> Bytes(const std::string& text) {
  return {reinterpret_cast<const unsigned char*>(text.data()), text.size()};
}

TEST(MetafileKind, TellsByTheHeader) {
  // Type 1, then a header size of 9 words.
  const std::string header("\1\0\x09\0", 4), place = "\xD7\xCD\xC6\x9A" + std::string(18, '\0');
  for (const std::string& text : {header, place + header}) {
    EXPECT_TRUE(IsWMFData(Bytes(text)));
    EXPECT_FALSE(IsWMFData(Bytes(text.substr(0, text.size() - 1))));
  }
  for (const std::string& text : {std::string(), place.substr(0, 4), std::string("\1\0\x0A\0", 4)})
    EXPECT_FALSE(IsWMFData(Bytes(text)));
}

}  // namespace
}  // namespace qox::PDF::EMF
