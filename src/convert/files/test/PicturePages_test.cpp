/*
 * Checks the size in points that follows from a picture's pixels, resolution and orientation.
 */
#include "convert/files/PicturePages.h"

#include <gtest/gtest.h>

#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

TEST(PicturePages, HaveTheSizeThatTheirPicturesState) {
  // At 72 and 144 pixels per inch, 100 by 40 pixels are 100 * 72 / 72 = 100 by 40 * 72 / 144 = 20
  // points; orientation 6 swaps the two. Without usable resolutions a pixel is 0.75 points, which
  // gives 75 by 30.
  const struct {
    const char* entries;
    double width, height;
  } kCases[] = {
      {"/HRes 72 /VRes 144", 100, 20},
      {"/HRes 72 /VRes 144 /__kavello_exif_orientation 6", 20, 100},
      {"/HRes 3 /VRes 300", 75, 30},  // damaged
      {"", 75, 30},
  };
  for (const auto& c : kCases) {
    TextObjects objects;
    SDF::Obj* const image = objects.Make(std::string("<</Width 100 /Height 40 ") + c.entries + ">>");
    const Point size = GetPictureSize({image});
    EXPECT_NEAR(size.x, c.width, 1e-9) << c.entries;
    EXPECT_NEAR(size.y, c.height, 1e-9) << c.entries;
  }
}

}  // namespace
}  // namespace qox::PDF
