/*
 * Checks that an SVG file is read unchanged and becomes a PDF page, that files which can't be
 * drawn end in an exception, and that threads can draw text at the same time.
 */
#include "graphics/image/SvgDrawing.h"

#include <gtest/gtest.h>

#include <thread>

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
  // The file has no width or height, so the size is that of the viewBox.
  EXPECT_EQ(drawing.GetWidth(), 30);
  EXPECT_EQ(drawing.GetHeight(), 20);
  EXPECT_TRUE(drawing.GetPage().starts_with("%PDF-"));
}

TEST(SvgDrawing, RefusesWhatItCantDraw) {
  for (const std::string& file : {std::string("no xml"), MakeSvg("", ""), MakeSvg("width=\"1e9\" height=\"1\"", ""),
        MakeSvg("width=\"9\" height=\"9\"", "<text y=\"9\" font-size=\"1e9\">A</text>")})  // ends the program
    EXPECT_THROW(SvgDrawing{file}, Common::Exception) << file;
}

// With more fonts than cairo keeps open.
TEST(SvgDrawing, ManyThreadsDrawText) {
  // Three families in two weights make 6 texts, and letters of many scripts bring in further
  // fonts.
  std::string texts;
  for (const char* font : {"serif", "sans-serif", "monospace"})
    for (const char* weight : {"400", "700"})
      texts += std::string("<text font-family=\"") + font + "\" font-weight=\"" + weight +
               "\">Abc \u05D0 \u0628 \u0E01 \u0939 \u65E5 \uD55C \u10A0 \u0561</text>";
  const std::string file = MakeSvg("width=\"200\" height=\"20\"", texts);
  // Declared after the file's text, so at the end the threads are joined before the string they
  // refer to goes away. An exception that leaves one of them would end the program.
  std::vector<std::jthread> threads;
  for (int i = 0; i < 8; ++i)
    threads.emplace_back([&file] {
      for (int j = 0; j < 4; ++j) SvgDrawing{file};
    });
}

}  // namespace
}  // namespace qox::Img
