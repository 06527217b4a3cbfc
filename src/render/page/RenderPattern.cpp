// Patterns as colours of paths and text
#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "pdf/colour/Shading.h"
#include "render/page/RenderPage.h"
#include "render/paint/GroupPixels.h"
#include "render/paint/PatternTile.h"

namespace qox::PDF {
namespace {

constexpr double kMaxPatternCells = 65536;
constexpr double kFewCells = 4;         // on the page: they are drawn in place
constexpr double kSmallestStep = 0.01;  // in pixels

// Cell n covers cell.x1 + n * step_x to cell.x2 + n * step_x. The first numbers belong to the
// range, the end numbers don't. With an area of 0 to 100, a cell of 0 to 10 and steps of 10, the
// columns are 0 to 9. Steps must be positive.
struct Cells {
  // Rounding can turn -1 into -1.0000000001, whose floor is -2, and add a column that only touches
  // the area. A millionth of a step absorbs that.
  static constexpr double kTouch = 1e-6;
  double first_x, first_y, end_x, end_y;  // numbers of columns and rows

  // The cells that show in the area, but not those that only touch it. All is in the space of the pattern.
  Cells(const Rect& area, const Rect& cell, double step_x, double step_y)
      : first_x(std::floor((area.x1 - cell.x2) / step_x + kTouch) + 1),
        first_y(std::floor((area.y1 - cell.y2) / step_y + kTouch) + 1),
        end_x(std::ceil((area.x2 - cell.x1) / step_x - kTouch)),
        end_y(std::ceil((area.y2 - cell.y1) / step_y - kTouch)) {}
  // Each span is clamped on its own, or -2 columns by -3 rows would count as 6 cells.
  double Count() const { return std::max(end_x - first_x, 0.) * std::max(end_y - first_y, 0.); }
};

Rect NormalBox(const PatternColor& pattern) {
  Rect box = pattern.GetBBox();
  box.Normalize();
  return box;
}

// Groups of knockout groups have only their pixels.
bool KeepsInks(const PaintState& paint) {
  return paint.channels && paint.keeps_spots && !paint.is_process_only && !paint.knockout_backdrop &&
         !paint.group_shape;
}

// Where only spot inks are printed over an opaque page, its process inks stay as they are.
void LetProcessInksThrough(const PaintState& group, const PixelTarget& page, const PixelBox& visible) {
  const auto n = static_cast<size_t>(group.target.components);
  const uint8_t* hides = group.spot_alpha;
  for (int32_t y = 0; y < group.target.height; ++y) {
    uint8_t* pixel = group.target.Row(y);
    const uint8_t* below = page.Pixel(visible.x1, visible.y1 + y);
    for (int32_t x = 0; x < group.target.width; ++x, ++hides, pixel += n + 1, below += n + 1) {
      // Colours are stored as light times alpha, so a component without ink equals the alpha. At
      // alpha 128, the values 128, 128, 128, 128 hold no ink, while 128, 90, 128, 128 do.
      const bool has_process_ink = std::any_of(pixel, pixel + n, [&](uint8_t light) { return light != pixel[n]; });
      if (*hides == 0 && below[n] == 255 && !has_process_ink) std::fill_n(pixel, n + 1, 0);
    }
  }
}

}  // namespace

void RenderPage::FillPattern(const Element& element, bool is_fill, ScanlineRasterizer& shape) {
  const GState& state = element.GetGState();
  const PatternColor& pattern = is_fill ? state.GetFillPattern() : state.GetStrokePattern();
  if (pattern.GetType() == PatternColor::e_null || m_clips.IsEmpty()) return;
  // The element's own CTM has no part in this, so a pattern doesn't move with the shapes that it
  // fills.
  const Matrix2D to_device = m_device * m_reader->GetPatternBaseMatrix(state, is_fill) * pattern.GetMatrix();
  if (pattern.GetType() == PatternColor::e_shading) {
    return RenderShading(pattern.GetShading(), to_device, state, is_fill, &shape);
  }

  const PixelBox area = PixelsOf(m_clips.Box()).Intersected(shape.Bounds());
  if (area.IsEmpty()) return;
  const std::shared_ptr<const PatternTile> tile = GetTile(state, is_fill, to_device, area);
  if (!tile) return;
  if (tile->key.keeps_inks && !(tile->inks.empty() && m_pixels.State().channels->empty()))
    return PaintWithInks(*tile, state, is_fill, area, shape);
  m_pixels.Paint().knockout_shape_is_alpha = m_pixels.State().group_shape || m_pixels.State().knockout_backdrop;
  std::vector<uint8_t> colors;
  PaintShape(shape, [&](int32_t x, int32_t y, int32_t count) {
    colors.resize(static_cast<size_t>(count) * static_cast<size_t>(tile->target.PixelSize()));
    tile->Read(x, y, count, colors.data());
    return colors.data();
  });
  m_pixels.Paint().knockout_shape_is_alpha = false;
}

// Inks that are kept apart meet those of the page as the inks of a group do.
void RenderPage::PaintWithInks(const PatternTile& tile, const GState& state, bool is_fill, const PixelBox& area,
                               ScanlineRasterizer& shape) {
  GroupPixels group(area, tile.key.components, m_pixels.Target(), *m_root->m_group_memory);
  const PixelBox visible = group.Visible();
  if (visible.IsEmpty()) return;
  group.KeepInksApart();
  PaintState planes;
  group.Install(planes);
  tile.CopyTo(planes, visible.x1, visible.y1);
  const bool is_overprinted = is_fill ? state.GetFillOverprint() : state.GetStrokeOverprint();
  // Under overprint the pattern hides no spot inks. This must come before LetProcessInksThrough,
  // which reads these bytes. The size_t factor leads so that the product isn't formed in int32_t.
  if (is_overprinted) std::fill_n(planes.spot_alpha, size_t{1} * planes.target.width * planes.target.height, 0);
  if (std::none_of(tile.inks.begin(), tile.inks.end(), [](const auto& ink) { return ink->is_all; }))
    LetProcessInksThrough(planes, m_pixels.Target(), visible);
  const PixFmt::StateGuard guard(m_pixels);
  PaintGroup(group, is_fill ? state.GetFillOpacity() : state.GetStrokeOpacity(), &shape);
}

// The root page keeps the last tile, for inner pages as well. A tile with the same key is reused
// when it covers the area, else it is drawn again. Callers hold a share of it, so it outlives its
// replacement by a nested pattern.
std::shared_ptr<const PatternTile> RenderPage::GetTile(const GState& state, bool is_fill, const Matrix2D& to_device,
                                                       const PixelBox& area) {
  const PatternColor& pattern = is_fill ? state.GetFillPattern() : state.GetStrokePattern();
  PatternTile::Key key{pattern.GetSDFObj(),
                       to_device,
                       is_fill ? state.GetFillColor() : state.GetStrokeColor(),
                       area,
                       m_pixels.Target().components,
                       KeepsInks(m_pixels.State())};
  std::shared_ptr<const PatternTile>& last = m_root->m_tile;
  const bool is_known = last && last->IsOf(key);
  if (is_known && last->Covers(area)) return last;
  // A second shape with the same pattern, such as a letter, is seldom the last one.
  if (is_known) key.area = PixelsOf(m_clips.Box());
  last.reset();
  return last = DrawTile(state, is_fill, key);  // which may need other tiles
}

// The cells are drawn either at their places on the page, when few show, or as one upright step
// with margins, to be repeated when it is read. Null means that there is nothing to draw: a flat
// cell, steps too small or a matrix without a usable inverse.
std::shared_ptr<const PatternTile> RenderPage::DrawTile(const GState& state, bool is_fill,
                                                        const PatternTile::Key& key) {
  const PatternColor& pattern = is_fill ? state.GetFillPattern() : state.GetStrokePattern();
  const Matrix2D& m = key.to_device;
  const Rect cell = NormalBox(pattern);
  const double step_x = std::abs(pattern.GetXStep()), step_y = std::abs(pattern.GetYStep());
  const double scale_x = std::hypot(m.m_a, m.m_b), scale_y = std::hypot(m.m_c, m.m_d);
  const double pixels_x = step_x * scale_x, pixels_y = step_y * scale_y;
  const double determinant = m.m_a * m.m_d - m.m_b * m.m_c;
  // The comparisons are negated so that a NaN is turned away as well. A step of 0 fails the test
  // for the smallest step.
  if (!(std::abs(determinant) > 1e-12) || !(pixels_x >= kSmallestStep && pixels_y >= kSmallestStep) ||
      cell.x1 == cell.x2 || cell.y1 == cell.y2) {
    return nullptr;
  }

  const Cells on_page(key.area.ToRect().Transform(m.Inverse()), cell, step_x, step_y);
  // PixelBox includes x2 and y2, hence the 1. A step wider or higher than the area is drawn in
  // place too, since a whole step would hold pixels that aren't needed.
  const bool is_in_place = on_page.Count() <= kFewCells || pixels_x > key.area.x2 - key.area.x1 + 1. ||
                           pixels_y > key.area.y2 - key.area.y1 + 1.;
  std::shared_ptr<PatternTile> tile;
  Matrix2D to_tile;
  if (is_in_place) {
    tile = std::make_shared<PatternTile>(key, key.area.Intersected(m_pixels.Target().Box()));
    to_tile = m;
    to_tile.Translate(-key.area.x1, -key.area.y1);
  } else {
    constexpr double kBothMargins = 2 * PatternTile::kMargin;
    tile = std::make_shared<PatternTile>(key, static_cast<int32_t>(std::ceil(pixels_x) + kBothMargins),
                                         static_cast<int32_t>(std::ceil(pixels_y) + kBothMargins));
    tile->step_x = pixels_x;
    tile->step_y = pixels_y;
    // Takes a device point to pattern space and then to pixels of the tile, where a step is
    // pixels_x wide. That need not be a whole number: a step of 12.3 gives 13 columns plus both
    // margins.
    tile->from_device = Matrix2D(scale_x, 0, 0, scale_y) * m.Inverse();
    // Turning and slanting are left out here, as from_device brings them in when the tile is read.
    to_tile = {scale_x, 0, 0, scale_y, PatternTile::kMargin, PatternTile::kMargin};
  }
  const Rect whole = tile->target.Picture().ToRect();
  // The margins count too, so neighbouring cells that reach into the tile are drawn along.
  const Cells cells = is_in_place ? on_page : Cells(whole.Transform(to_tile.Inverse()), cell, step_x, step_y);
  struct Depth {
    int& depth;
    explicit Depth(int& d) : depth(d) { ++depth; }
    ~Depth() { --depth; }
  } const depth(m_root->m_pattern_depth);
  // Only the outermost pattern starts the count anew, so nested ones add to it: 40000 cells
  // outside and 30000 inside make 70000 and fail.
  if (depth.depth == 1) m_root->m_pattern_cells = 0;
  m_root->m_pattern_cells += cells.Count();
  QOX_REQUIRE(m_root->m_pattern_cells < kMaxPatternCells, "too many cells in pattern");

  RenderPage page = MakeInnerPage();
  // FillPath reads CollapsedLines after Paint, which may have come through here. With a shared
  // hinter, the paths of the cells would have replaced those lines.
  page.m_hinter = std::make_shared<PathHinter>();
  if (key.keeps_inks) page.SetChannels(&tile->inks);
  if (pixels_x <= 0.5 && pixels_y <= 0.5) page.m_options.anti_aliasing = false;
  for (double row = cells.first_y; row < cells.end_y; ++row) {
    for (double column = cells.first_x; column < cells.end_x && !IsCancelled(); ++column) {
      // Each cell reads the content to its end, so it is opened anew for the next.
      const IPDFElementReader::Scope content = m_reader->ScopedPatternBegin(state, is_fill, true);
      page.DrawCell(*tile, *m_reader, to_tile * Matrix2D(1, 0, 0, 1, column * step_x, row * step_y), cell);
    }
  }
  return tile;
}

void RenderPage::DrawCell(PatternTile& tile, IPDFElementReader& reader, const Matrix2D& to_tile, const Rect& cell) {
  if (!Begin(tile.target, reader, to_tile, cell)) return;
  if (tile.key.keeps_inks) m_pixels.Paint().spot_alpha = tile.spot_alpha.data();
  while (RenderNext()) {
  }
}

}  // namespace qox::PDF
