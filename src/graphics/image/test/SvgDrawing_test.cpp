#include "graphics/image/SvgDrawing.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "io/streams/ExtBufInputFilter.h"

namespace qox::Img {
namespace {

std::string MakeSvg(const std::string& attributes, const std::string& content) {
  return "<?xml version=\"1.0\"?><svg xmlns=\"http://www.w3.org/2000/svg\" " + attributes + ">" + content + "</svg>";
}

TEST(SvgDrawing, BecomesAPage) {
  const std::string file = MakeSvg("viewBox=\"0 0 30 20\"", "<rect width=\"10\" height=\"10\"/>");
  Filters::ExtBufInputFilter source(reinterpret_cast<const unsigned char*>(file.data()), file.size());
  EXPECT_EQ(ReadSvg(source), file);
  const SvgDrawing drawing(file);
  EXPECT_EQ(drawing.GetWidth(), 30);
  EXPECT_EQ(drawing.GetHeight(), 20);
  EXPECT_TRUE(drawing.ConvertToPDF().starts_with("%PDF-"));
}

TEST(SvgDrawing, RefusesWhatItCantDraw) {
  for (const std::string& file : {std::string("no xml"), MakeSvg("", ""), MakeSvg("width=\"1e9\" height=\"1\"", "")})
    EXPECT_THROW(SvgDrawing{file}, Common::Exception) << file;
}

}  // namespace
}  // namespace qox::Img
