/*
 * Paginates a figure with two lines of letters and checks that their ink fills its upper and lower
 * half, once in a plain colour and once with a look. InkReader keeps the latest matrix of
 * BeginTransform and applies it to the glyphs that follow, so it relies on the transform coming
 * first.
 */
#include "layout/paginate/insets/Lettering.h"

#include "layout/paginate/pages/test/PageReader.h"

namespace qox::Layout {
namespace {

// The box that letters fill, seen from the corner of their figure
class InkReader : public iContentHandler {
public:
  void BeginTransform(const Matrix2D& matrix) override { m_matrix = matrix; }
  void AddGlyphs(const GlyphRun& run) override {
    const FT::GlyphBox box = run.face->GetOutlineBounds(run.glyphs, -run.shift, 0);
    double left = box.x / 16.0, top = box.y / 16.0, right = left + box.width / 16.0, bottom = top + box.height / 16.0;
    // Mult changes the two values in place, so right and bottom had to be worked out from left and
    // top before.
    m_matrix.Mult(&left, &top);
    m_matrix.Mult(&right, &bottom);
    boxes.push_back({static_cast<Unit>(std::lround(left)), static_cast<Unit>(std::lround(top)),
                     static_cast<Unit>(std::lround(right - left)), static_cast<Unit>(std::lround(bottom - top))});
    colors.push_back(run.color);
  }
  void AddShape(const std::shared_ptr<const Shape>& shape) override { shapes.push_back(shape); }

  std::vector<Area> boxes;
  std::vector<uint32_t> colors;
  std::vector<std::shared_ptr<const Shape>> shapes;

private:
  Matrix2D m_matrix;
};

TEST_F(PaginationTest, LettersFillTheirArea) {
  Lettering letters{"DRAFT\nAgain", {}, nullptr};
  letters.format.color = 0xFF112233;
  // The letters are held by reference, so the second call sees the look that is set in between.
  const auto draw = [&] {
    FlowDocument document;
    auto& figure = document.GetBody().Add<Canvas>(Vec{4000, 2000}).Add<Figure>();
    figure.size = {4000, 2000};
    figure.letters = std::make_shared<const Lettering>(letters);
    RunInfo info;
    InkReader reader;
    Pagination(document, reader, info, {}).PaginateNextPage();
    return reader;
  };
  const InkReader plain = draw();
  EXPECT_EQ(plain.boxes, (std::vector<Area>{{0, 0, 4000, 1000}, {0, 1000, 4000, 1000}}));
  EXPECT_EQ(plain.colors, std::vector<uint32_t>(2, 0xFF112233));

  auto look = std::make_shared<Shape>();
  look->stroke = 0xFF000000;
  letters.look = look;
  const InkReader outlined = draw();
  // One shape for each line; the points of the first must span the same width as the ink of the
  // text.
  ASSERT_EQ(outlined.shapes.size(), 2u);
  const auto [left, right] = std::ranges::minmax(outlined.shapes[0]->points, {}, &Vec::x);
  EXPECT_EQ(left.x, 0);
  EXPECT_EQ(right.x, 4000);
  EXPECT_EQ(outlined.colors, std::vector<uint32_t>(2, 0));  // for those who search
}

}  // namespace
}  // namespace qox::Layout
