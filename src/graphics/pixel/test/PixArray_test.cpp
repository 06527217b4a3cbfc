/*
 * Draws into small arrays and compares the whole memory, gaps between the rows included, so that a
 * write outside the clip shows up. The sink's cases start from a fresh picture each; the other
 * tests look at the stride of views and at copies that overlap.
 */
#include "graphics/pixel/PixArray.h"

#include <gtest/gtest.h>

#include <functional>

namespace qox {
namespace {

// Five by four pixels as text, in rows of seven bytes; the sink's first pixel is (10, 20).
struct Picture {
  // The underscores are the two bytes between rows, which no call may change.
  std::string bytes = ".....__.....__.....__.....__";
  // The array points into `bytes`, so the string must be declared first, and a copied Picture
  // would still draw into the old one.
  PixArray<uint8_t> array{bytes.data(), 5, 4, 7};
  PixArrayAlphaSink sink{array, 10, 20};
};

}  // namespace

TEST(PixArray, SinksClipWhatTheyDraw) {
  const struct {
    std::function<void(iAlphaSink&)> draw;
    const char* expected;
  } cases[] = {
      {[](iAlphaSink& s) { s.HLine(12, 21, -3, '#'); }, ".....__##...__.....__.....__"},
      {[](iAlphaSink& s) { s.HLine(13, 23, 1 << 30, '#'); }, ".....__.....__.....__...##__"},
      {[](iAlphaSink& s) { s.HLine(16, 21, -3, '#'), s.HLine(10, 24, 3, '#'); }, ".....__.....__.....__.....__"},
      {[](iAlphaSink& s) {
         s.Frame({11, 20, 2, 2}, '#');
       },
       ".###.__.#.#.__.###.__.....__"},
      {[](iAlphaSink& s) {
         // A frame of no size still covers one pixel, since its outline includes x + width and y +
         // height.
         s.Frame({12, 21, 0, 0}, '#');
       },
       ".....__..#..__.....__.....__"},
      {[](iAlphaSink& s) {
         // The left column falls on -1 and is clipped; the top leaves column 0, the right side
         // column 1.
         s.Frame({9, 22, 2, 9}, '#');
       },
       ".....__.....__##...__.#...__"},
      {[](iAlphaSink& s) {
         // The view begins at column 3 and row 2 of the picture, so this is its last pixel.
         s.GetView({13, 22, 100, 100}).Row(1)[1] = '#';
       },
       ".....__.....__.....__....#__"},
      {[](iAlphaSink& s) {
         s.CopyIn({const_cast<char*>("abcdefghi"), 3, 3}, 8, 21);
       },
       ".....__c....__f....__i....__"},
      {[](iAlphaSink& s) {
         s.CopyIn({const_cast<char*>("abcdefghi"), 3, 3}, 14, 18);
       },
       "....g__.....__.....__.....__"},
  };
  for (const auto& c : cases) {
    Picture picture;
    c.draw(picture.sink);
    EXPECT_EQ(picture.bytes, c.expected);
  }
  Picture picture;
  // These columns end just left of the picture's first one.
  EXPECT_EQ(picture.sink.GetView({0, 20, 10, 4}).Width(), 0);
  picture.sink.Clear();
  EXPECT_EQ(picture.bytes.substr(0, 8), std::string(5, '\0') + "__" + '\0');
}

TEST(PixArray, AViewOfPackedRowsKeepsTheirDistance) {
  uint32_t pixels[12] = {};
  const PixArray<uint32_t> view = PixArray<uint32_t>(pixels, 4, 3).GetView(1, 1, 2, 2);
  // The view starts at pixel 5; one row of four further on is pixel 9.
  view.FillColumn(0, 0, 2, 7);
  EXPECT_TRUE(pixels[5] == 7 && pixels[9] == 7);
}

TEST(PixArray, CopiesWithinItself) {
  for (const int shift : {1, -1}) {
    std::string text = "abcdefghijklmnop";
    const PixArray<uint8_t> array(text.data(), 4, 4);
    array.CopyIn(array, shift, shift);
    // Copied from the top, a shift of 1 would read row 1 after it was overwritten, and the third
    // row would be "ieab" instead of "iefg".
    EXPECT_EQ(text, shift > 0 ? "abcdeabciefgmijk" : "fghdjklhnoplmnop");
  }
}

}  // namespace qox
