/*
 * Compresses drawn pages with Jbig2Encoder or Jbig2EncodePage and reads them back through
 * JBIG2Decode. Page draws its rows from a function of x and y, in the form the decoder delivers,
 * so that both can be compared byte by byte. Share keeps the order that the encoder needs: all
 * pages are added, then the dictionary is coded, which numbers the symbols, and only then the
 * pages that use these numbers.
 */
#include <gtest/gtest.h>

#include <functional>

#include "base/core/Exception.h"
#include "io/codecs/test/Run.h"
#include "io/images/ImageCodecs.h"
#include "io/images/jbig2enc/Jbig2Encoder.h"

namespace qox::Filters {
namespace {

// Looks random but is the same in every run. The product wraps at 32 bits and its upper half
// remains, 0 to 65535: Scatter(1) is 40503.
uint32_t Scatter(uint32_t n) { return n * 2654435761u >> 16; }

struct Page {
  uint32_t width, height;
  std::string rows;

  // All bits start as 1, white, and black ones are cleared, so the padding at the end of a row
  // stays 1. RowSize() can be called for `rows` because `width` is declared, and so initialized,
  // before it.
  Page(uint32_t width, uint32_t height, const std::function<bool(uint32_t x, uint32_t y)>& is_black)
      : width(width), height(height), rows(RowSize() * height, '\xFF') {
    for (uint32_t y = 0; y < height; ++y)
      for (uint32_t x = 0; x < width; ++x)
        if (is_black(x, y)) rows[y * RowSize() + x / 8] &= ~(0x80 >> x % 8);
  }
  bool IsBlack(uint32_t x, uint32_t y) const { return ~rows[y * RowSize() + x / 8] & 0x80 >> x % 8; }
  size_t RowSize() const { return (width + 7) / 8; }
};

std::string Decode(const JBIG2::Data& page, const JBIG2::Data& shared, uint32_t width, uint32_t height) {
  JBIG2Decode decoder(std::make_unique<SmallSource>(std::string(page.begin(), page.end()), 4096),
                      std::make_unique<SmallSource>(std::string(shared.begin(), shared.end()), 4096), width, height);
  return ReadAll(decoder);
}

// The pages as they come back, and the size of all data.
std::vector<std::string> Share(const std::vector<Page>& pages, double threshold, size_t* size = nullptr) {
  Jbig2Encoder encoder(threshold);
  for (const Page& page : pages) {
    SmallSource source(page.rows, 4096);
    FilterReader rows(source);
    encoder.AddPage(rows, page.width, page.height);
  }
  const JBIG2::Data shared = encoder.EncodeSymbolDictionary();
  std::vector<std::string> decoded;
  // What the pages share counts once, however many use it.
  if (size) *size = shared.size();
  for (size_t i = 0; i < pages.size(); ++i) {
    const JBIG2::Data data = encoder.EncodePage(i);
    if (size) *size += data.size();
    decoded.push_back(Decode(data, shared, pages[i].width, pages[i].height));
  }
  return decoded;
}

// Rows of digits, O and Q, 5 by 7 dots each; a dot is `scale` pixels wide.
Page MakeText(uint32_t scale, uint32_t per_row, uint32_t num_rows, uint32_t seed, uint32_t first_letter = 0) {
  // Seven rows of five dots each. The last two, O and Q, differ in a single dot.
  static constexpr const char* kLetters[] = {
      " ### #   ##  ### # ###  ##   # ### ", "  #   ##    #    #    #    #   ### ",
      " ### #   #    #   #   #   #   #####", " ### #   #    #  ##     ##   # ### ",
      "   #   ##  # # #  # #####   #    # ", "######    ####     #    ##   # ### ",
      " ### #    #    #### #   ##   # ### ", "#####    #   #   #   #    #    #   ",
      " ### #   ##   # ### #   ##   # ### ", " ### #   ##   # ####    #    # ### ",
      " ### #   ##   ##   ##   ##   # ### ", " ### #   ##   ##   ##  ###   # ### "};
  // A cell is 6 by 9 dots, which leaves one column and two rows white between letters, so
  // neighbours don't connect.
  return Page(per_row * 6 * scale, num_rows * 9 * scale, [&](uint32_t x, uint32_t y) {
    const uint32_t column = x / scale % 6, row = y / scale % 9;
    // With scale 4 and 20 letters per row, the pixel (30, 40) is in dot column 7 and dot row 10:
    // place 1 + 1 * 20 = 21, column 1, row 1 of its letter.
    const uint32_t place = x / scale / 6 + y / scale / 9 * per_row;
    const char* letter = kLetters[first_letter + Scatter(place + seed) % (std::size(kLetters) - first_letter)];
    return column < 5 && row < 7 && letter[row * 5 + column] == '#';
  });
}

}  // namespace

// However much alike shapes may be, none may become another one.
TEST(Jbig2Encode, LettersStayThemselves) {
  // Letters are 7 dots high. Up to scale 2, 14 pixels, LookAlike wants them identical; from scale
  // 3, 21 pixels, it tolerates differences at the edges. At the threshold 0.4, the lowest, the
  // classes are at their widest and LookAlike has to keep the letters apart.
  for (uint32_t scale = 1; scale < 8; ++scale) {
    for (const uint32_t first_letter : {0, 10}) {  // all of them, or only O and Q
      const Page page = MakeText(scale, 20, 10, 0, first_letter);
      EXPECT_EQ(Share({page}, 0.4)[0], page.rows) << scale;
    }
  }
}

// Scanned pages, on which no two letters are quite the same.
TEST(Jbig2Encode, PagesShareTheirLetters) {
  std::vector<Page> pages;
  size_t fax_size = 0, size = 0;
  for (uint32_t i = 0; i < 4; ++i) {
    const Page clean = MakeText(4, 60, 60, 1000 * i);
    pages.emplace_back(clean.width, clean.height, [&](uint32_t x, uint32_t y) {
      const bool is_rough = Scatter(x * 7919 + y * clean.width + i) % 64 == 0;
      // About one pixel in 64 turns black if its left neighbour is, which roughens the right
      // edges. `x` is tested first, as x - 1 would wrap around at 0.
      return clean.IsBlack(x, y) || (is_rough && x && clean.IsBlack(x - 1, y));
    });
    fax_size += Encode<CCITTFaxEncode>(pages[i].rows, 4096, pages[i].width).size();
  }
  // The decoded pages are not compared: a rough letter may come back as another copy of it.
  Share(pages, 0.85, &size);
  EXPECT_LT(size, fax_size / 20);
}

TEST(Jbig2Encode, AllKindsOfPages) {
  const std::function<bool(uint32_t, uint32_t)> kinds[] = {
      [](uint32_t, uint32_t) { return false; },
      [](uint32_t, uint32_t) { return true; },
      [](uint32_t x, uint32_t y) { return x == 0 && y == 0; },
      [](uint32_t x, uint32_t y) { return x % 6 < 2 && y % 6 < 2; },                   // a screen
      [](uint32_t x, uint32_t y) { return Scatter(x * 7919 + y * 104729) % 2 == 0; },  // noise
      // a frame around crosses
      [](uint32_t x, uint32_t y) {
        // At 600 x 500 the frame exceeds kMaxSize and is left in the page, while the crosses, 11
        // pixels across, can be shared.
        return x < 2 || y < 2 || (x % 16 == 8 && y % 16 > 4) || (y % 16 == 8 && x % 16 > 4);
      },
  };
  for (const auto& kind : kinds) {
    // Widths of 31, 32 and 33 end just before, at and after the edge of a 32-bit word.
    for (const auto& [width, height] : {std::pair(1, 1), {31, 3}, {32, 32}, {33, 40}, {600, 500}}) {
      const Page page(width, height, kind);
      SCOPED_TRACE(testing::Message() << "kind " << &kind - kinds << ", " << width << " x " << height);
      EXPECT_EQ(Share({page, page}, 0.85), std::vector(2, page.rows));
      SmallSource source(page.rows, 9);
      FilterReader rows(source);
      EXPECT_EQ(Decode(Jbig2EncodePage(rows, width, height), {}, width, height), page.rows);
    }
  }
}

// So well compressed as placed shapes that the decoder would refuse them.
TEST(Jbig2Encode, OneShapeAllOverThePage) {
  const Page page(2000, 2000, [](uint32_t x, uint32_t y) {
    // Reduced before Scatter sees them, so all 100 x 100 tiles are the same. For 10000 placed
    // shapes, 16 per byte ask for at least 625 bytes of text region; below that, EncodePage stores
    // the page as pixels.
    x %= 20, y %= 20;
    return x < 15 && y < 15 && (x % 14 == 0 || y % 14 == 0 || Scatter(x * 7919 + y) % 2);
  });
  EXPECT_EQ(Share({page}, 0.85)[0], page.rows);
}

TEST(Jbig2Encode, MissingRowsAreWhite) {
  // Five of the eight bytes that 16 x 4 pixels need, so the data end in the middle of the third
  // row.
  SmallSource source(std::string(5, '\0'), 9);
  FilterReader rows(source);
  EXPECT_EQ(Decode(Jbig2EncodePage(rows, 16, 4), {}, 16, 4), std::string(5, '\0') + std::string(3, '\xFF'));
  EXPECT_THROW(Jbig2EncodePage(rows, 0, 4), Common::Exception);
  EXPECT_THROW(Jbig2EncodePage(rows, UINT32_MAX, UINT32_MAX), Common::Exception);
}

}  // namespace qox::Filters
