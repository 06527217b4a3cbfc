/*
 * Draws small contents on a page, lets the finder look for decorations of ten fixed letters there,
 * and compares what it finds as text. Each case runs upright and turned. Whatever is found is also
 * turned back into a line to draw, which has to lie close to the original path.
 */
#include "editor/story/decoration/Decoration.h"

#include <gtest/gtest.h>

#include "pdf/doc/PDFDoc.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF::Editor {
namespace {

struct DecorationTest : testing::Test, TextObjects {
  DecorationTest() { doc = PDFDoc().GetHandle(); }
};

// Ten letters of size 10 from (100, 100) on, each 6 wide
TEST_F(DecorationTest, FindsLinesThatBelongToLetters) {
  // A result names the kind and the letters, with the end left out: "under 2-5" means letters 2, 3
  // and 4. An empty one means that nothing may be found.
  const struct {
    const char* what;
    std::string content;
    std::string result;
  } kCases[] = {
      {"a thin bar", "100 98.9 60 0.5 re f", "under 0-10"},
      {"a line under some letters", "0.5 w 112 99.2 m 130 99.2 l S", "under 2-5"},
      {"two colours", "1 0 0 rg 100 99 30 0.5 re f 0 0 1 rg 130 99 30 0.5 re f",
       "under 0-5 coloured under 5-10 coloured"},
      {"through the letters", "0.5 w 100 103.3 m 160 103.3 l S", "through 0-10"},
      {"a bar behind the letters", "1 1 0 rg 98 97 64 12 re f", "under 0-10 coloured"},
      {"the side of a table", "0.5 w 100 99 m 160 99 l S 160 99 m 160 300 l S", ""},
      {"a line that goes on beyond the letters", "0.5 w 100 99 m 300 99 l S", ""},
      {"a line that begins elsewhere", "0.5 w 90 99 m 160 99 l S", ""},
      {"a curve", "100 99 m 120 99 130 99 160 99 c S", ""},
      {"another line of text", "100 80 60 0.5 re f", ""},
  };
  // In radians. The turned run fails if distances are measured along the axes of the page instead
  // of along the text.
  for (const double turn : {0.0, 0.5}) {
    for (const auto& test : kCases) {
      SCOPED_TRACE(test.what);
      const Matrix2D matrix = Matrix2D::RotationMatrix(turn);
      SDF::Obj* const dictionary = Make("<</Type /Page /MediaBox [0 0 900 900] /Resources <<>> >>");
      char place[200];
      // The content and the letters go through the same matrix, so it is written with enough
      // digits for both to agree.
      std::snprintf(place, sizeof place, "%.15f %.15f %.15f %.15f 0 0 cm ", matrix.m_a, matrix.m_b, matrix.m_c,
                    matrix.m_d);
      dictionary->Put("Contents", MakeStream("", place + test.content));
      uint32_t next_id = 1;
      const PageItems page(Page(dictionary), nullptr, next_id);
      // Its fill is the initial black, so content that sets no colour does not count as coloured.
      const GStateImpl state;
      std::vector<LetterPlace> letters;
      for (int i = 0; i < 10; ++i) {
        LetterPlace letter{{100 + 6.0 * i, 100}, {106 + 6.0 * i, 100}, 10, &state};
        for (Point* point : {&letter.begin, &letter.end}) matrix.Mult(&point->x, &point->y);
        letters.push_back(letter);
      }
      std::string result;
      // The results point to items of the page, not into the finder, which is a temporary here.
      for (const DecorationFinder::Found& found : DecorationFinder(page).Find(letters)) {
        result += result.empty() ? "" : " ";
        result += found.kind == DecorationKind::underline ? "under " : "through ";
        result += std::to_string(found.begin) + "-" + std::to_string(found.end);
        if (found.decoration.colored) result += " coloured";
        // What goes beyond the letters is measured from the found ones, so the others must be left
        // out.
        const DecorationLine line = GetDecorationLine(found.decoration, found.kind,
                                                      std::span(letters).subspan(found.begin, found.end - found.begin));
        // The box needs some room, as a line near the usual place is drawn at that place.
        Rect drawn = BoxOf(found.path->quad);
        drawn.Inflate(0.6, 0.6);
        EXPECT_TRUE(drawn.Contains(line.begin.x, line.begin.y) && drawn.Contains(line.end.x, line.end.y));
      }
      EXPECT_EQ(result, test.result);
    }
  }
}

}  // namespace
}  // namespace qox::PDF::Editor
