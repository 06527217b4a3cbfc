/*
 * Writes the same two glyphs on a horizontal and on a vertical line and searches the decoded page
 * content for the text matrices.
 */
#include "pdf/flow/FlowTextWriter.h"

#include <gtest/gtest.h>

#include "graphics/font/FreeTypeLibrary.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/flow/FlowToPDFStream.h"

namespace qox::PDF {
namespace {

TEST(FlowTextWriter, LettersOfEastAsiaStandOnVerticalLines) {
  FT::FreeTypeLibrary library;
  FT::FaceRequest request;
  request.data_name = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
  const auto face = library.GetFace(request, {}, {12 * 64});
  // The font belongs to the system, so a machine without it skips the test.
  if (!face) GTEST_SKIP();
  // Both glyphs are ordinary ones of the face. The second merely claims an East Asian character,
  // so it is `character` that decides about the turn.
  const ShapedGlyph glyphs[] = {
      {.glyph = 68, .advance = 7680, .character = 'a', .cluster_bytes = 1},
      {.x = 7680, .glyph = 69, .advance = 7680, .character = 0x5B57, .cluster_bytes = 3},
  };
  for (const bool is_vertical : {false, true}) {
    PDFDoc doc;
    RunInfo info;
    FlowToPDFStream pages(doc, info);
    pages.BeginPage({4000, 4000});
    pages.AddGlyphs({.face = face, .glyphs = glyphs, .is_vertical = is_vertical});
    pages.EndPage();
    const std::vector<unsigned char> bytes =
        Filters::ReadAll(*doc.GetPage(1).GetSDFObj()->FindObj("Contents")->GetDecodedStream());
    const std::string content(bytes.begin(), bytes.end());
    // 4000 units are 100 points, so the line starts at the top left corner of the page.
    EXPECT_NE(content.find("1 0 0 1 0 100 Tm"), content.npos) << content;
    EXPECT_EQ(content.find("0 1 -1 0 ") != content.npos, is_vertical) << content;
  }
}

}  // namespace
}  // namespace qox::PDF
