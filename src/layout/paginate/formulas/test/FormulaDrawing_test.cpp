/*
 * Checks where the parts of formulas come to lie, mostly by comparing them with each other. Two
 * tests look at a FormulaDrawing directly, made by Draw from a single part. The last one puts
 * formulas into a paragraph and reads the text of the finished page, as line breaks show only
 * there.
 */
#include "layout/paginate/formulas/FormulaDrawing.h"

#include "layout/paginate/pages/test/PageReader.h"

namespace qox::Layout {
namespace {

class FormulaDrawingTest : public PaginationTest {
protected:
  math::Part Letter(const char* text) { return {style, math::Text{text}}; }
  FormulaDrawing Draw(math::Part part) {
    PaginationRun run(document, info, {});
    return DrawFormula(run, {std::move(part)});
  }
};

TEST_F(FormulaDrawingTest, FractionsHaveTheirBarInBetween) {
  const FormulaDrawing drawing = Draw({style, math::Fraction{{Letter("g")}, {Letter("long")}}});
  ASSERT_EQ(drawing.texts.size(), 2u);
  ASSERT_EQ(drawing.signs.size(), 1u);
  const Unit bar = drawing.signs[0].place.y;
  EXPECT_LT(drawing.texts[0].place.y, bar - 100);  // with what the g has below its baseline
  EXPECT_GT(drawing.texts[1].place.y, bar + 300);
  // The shorter numerator stands in the middle, so it begins farther to the right.
  EXPECT_GT(drawing.texts[0].place.x, drawing.texts[1].place.x);
}

TEST_F(FormulaDrawingTest, BracketsAreAsTallAsTheirContent) {
  // Around a single letter the parentheses stay letters, so there are no signs.
  const FormulaDrawing small = Draw({style, math::Brackets{{{Letter("x")}}, "(", ")", ""}});
  EXPECT_TRUE(small.signs.empty());
  const math::Grid grid{{{Letter("1")}, {Letter("2")}, {Letter("3")}}, {Alignment::middle}};
  const FormulaDrawing tall = Draw({style, math::Brackets{{{{style, grid}}}, "|", "", ""}}),
                       content = Draw({style, grid});
  ASSERT_EQ(tall.signs.size(), 1u);
  // The sign begins at the top of the content, and its last point is at the full height below
  // that.
  EXPECT_EQ(tall.signs[0].place.y, -content.ascent);
  EXPECT_EQ(tall.signs[0].shape->points.back().y, content.ascent + content.descent);
  EXPECT_GT(tall.width, content.width);
}

TEST_F(FormulaDrawingTest, LinesEndInFrontOfOperators) {
  Paragraph& paragraph = document.GetBody().Add<Paragraph>(style);
  // The letters use up room, so that the line has to break among the ten formulas.
  paragraph.Add<TextRun>(std::string(60, 'i') + " (", style);
  for (int i = 0; i < 10; ++i) paragraph.Add<Formula>(math::Row{Letter("+"), Letter("a")});
  paragraph.Add<TextRun>(").", style);
  MakePages();
  EXPECT_NE(reader.pages[0].find("(+a+a"), std::string::npos);
  EXPECT_NE(reader.pages[0].find("+a\n+a"), std::string::npos);
  EXPECT_NE(reader.pages[0].find("+a)."), std::string::npos);
}

}  // namespace
}  // namespace qox::Layout
