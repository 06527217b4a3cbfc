/*
 * Checks the text that concatenated pieces and printf-style formatting give. A table covers single
 * pieces, alone and between neighbours; the other tests cover formats that last, arrays of pieces,
 * and results far longer than the 8 given to the stream.
 */
#include "base/core/StringConcat.h"

#include <gtest/gtest.h>

#include <limits>

namespace qox {

TEST(StringConcat, WritesEveryKindOfPiece) {
  // The lowest byte is written first, and the highest is left out when it is FF: 0xFF563412 gives
  // "123456", but 0x80563412 gives "12345680".
  const auto rgba = [](uint32_t bytes) { return ConcatPiece(ConcatPiece::e_piece_rgba, bytes); };
  const struct {
    ConcatPiece piece;
    const char* text;
  } cases[] = {
      {-2147483647 - 1, "-2147483648"},
      {4294967295u, "4294967295"},
      {0.5, "0.5"},
      {-1.25e-300, "-1.25e-300"},
      {std::numeric_limits<int64_t>::min(), "-9223372036854775808"},
      {std::numeric_limits<int64_t>::max(), "9223372036854775807"},
      {std::numeric_limits<uint64_t>::max(), "18446744073709551615"},
      {ConcatPiece::Hex(0xFFFFFFFF), "ffffffff"},
      {ConcatPiece::Hex64(0), "0"},
      {ConcatPiece::Hex64(0xFEDCBA9876543210), "fedcba9876543210"},
      {rgba(0xFF563412), "123456"},
      {rgba(0x80563412), "12345680"},
      {ConcatPiece::HexBytes({"\0\xAB", 2}), "00ab"},
      {"text", "text"},
      {"", ""},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(StringConcat(c.piece), c.text);
    EXPECT_EQ(StringConcat("<", c.piece, ">"), std::string("<") + c.text + ">");
  }
}

TEST(StringConcat, FormatsHoldForTheLaterPiecesAndAreCutToTheRoom) {
  const ConcatPiece padded = ConcatPiece::Format(ConcatPiece::e_piece_int32, "%05i");
  const ConcatPiece wide = ConcatPiece::Format(ConcatPiece::e_piece_uint32, "%30u");
  const ConcatPiece usual = ConcatPiece::Format(ConcatPiece::e_piece_int32, nullptr);
  // A format piece writes nothing itself. The first 7 comes before `padded`, the second is written
  // with "%05i", and the null format brings back the plain form for the third.
  EXPECT_EQ(StringConcat(7, " ", padded, 7, " ", usual, 7), "7 00007 7");
  // In full this would be 29 spaces and a 7, of which the first ten characters arrive.
  EXPECT_EQ(StringConcat(wide, 7u), std::string(10, ' '));
}

TEST(StringConcat, ArraysStandInOrderAndLongChainsArriveWhole) {
  const ConcatPiece words[] = {"a", "b", "c"};
  FlexStringStream<8> out;
  EXPECT_EQ(StringConcatInto(out, "<", ConcatPiece::Array(words, 3), ">").View(), "<abc>");
  std::vector<ConcatPiece> many(100, ConcatPiece(1));
  // The stream still holds "<abc>" from the call before, so this one appends to it.
  EXPECT_EQ(StringConcatInto(out, ConcatPiece::Array(many.data(), 100)).View(), "<abc>" + std::string(100, '1'));
}

TEST(StringPrintf, HasNoLengthLimit) {
  const std::string text(5000, 'x');
  EXPECT_EQ(StringPrintf("%s|%.2f|%s", text.c_str(), 1.5, "end"), text + "|1.50|end");
}

}  // namespace qox
