#include "io/images/jbig2dec/Halftone.h"

#include "io/images/jbig2dec/HuffmanTable.h"

namespace qox::Filters::JBIG2 {
namespace {

// Where the cells are, in 256ths of a pixel: the first one, and the way to the next in its row
struct Grid {
  uint32_t columns, rows;
  int32_t x, y;
  int32_t step_x, step_y;

  int64_t X(int64_t column, int64_t row) const { return (x + row * step_y + column * step_x) >> 8; }
  int64_t Y(int64_t column, int64_t row) const { return (y + row * step_x - column * step_y) >> 8; }
};

// Two ends of line in a row, which stand nowhere else, end each picture that is coded as a fax.
Bytes TakeFax(Bytes& data) {
  constexpr uint32_t kEnd = 0x001001;
  uint32_t last = ~0u;
  for (size_t i = 0; i < data.size(); ++i) {
    for (int bit = 7; bit >= 0; --bit) {
      last = last << 1 | (data[i] >> bit & 1);
      if ((last & 0xFFFFFF) != kEnd) continue;
      const Bytes fax = data.first(i + 1);
      data = data.subspan(i + 1);
      return fax;
    }
  }
  return std::exchange(data, Bytes());
}

// Cells where no pattern would show have no value in the data.
Bitmap FindHidden(const Grid& grid, const Bitmap& pattern, uint32_t width, uint32_t height, Budget& budget) {
  Bitmap hidden = budget.MakeBitmap(grid.columns, grid.rows);
  for (uint32_t row = 0; row < grid.rows; ++row) {
    for (uint32_t column = 0; column < grid.columns; ++column) {
      const int64_t x = grid.X(column, row), y = grid.Y(column, row);
      const bool shows = x + pattern.GetWidth() > 0 && x < width && y + pattern.GetHeight() > 0 && y < height;
      if (!shows) hidden.GetRow(row)[column / 32] |= 0x80000000u >> column % 32;
    }
  }
  return hidden;
}

}  // namespace

Symbols DecodePatterns(Bytes bytes, Budget& budget) {
  NumberReader data(bytes);
  const auto flags = static_cast<uint32_t>(data.Get(1));
  const uint64_t width = data.Get(1), height = data.Get(1), count = data.Get(4) + 1;
  budget.Spend(count * 64);
  Bitmap all = budget.MakeBitmap(width * count, height);
  if (flags & 1) {
    DecodeFax(data.Rest(), all);
  } else {
    ArithmeticDecoder pixels(data.Rest());
    PixelContexts contexts = MakePixelContexts();
    DecodePixels(pixels, contexts, PixelTemplate(flags >> 1 & 3, Offset{-static_cast<int32_t>(width), 0}), all);
  }
  Symbols patterns;
  for (uint64_t i = 0; i < count; ++i)
    patterns.push_back(std::make_shared<Bitmap>(Cut(all, static_cast<int64_t>(i * width), 0, width, height, budget)));
  return patterns;
}

// The numbers of the patterns come as bitmaps, one for each of their bits, the highest first. Each but the first tells
// where its bit differs from the one before.
Bitmap DecodeHalftone(Bytes bytes, const Symbols& patterns, uint32_t width, uint32_t height, Budget& budget) {
  QOX_REQUIRE(!patterns.empty(), "Bad JBIG2 data");
  NumberReader data(bytes);
  const auto number = [&data](size_t size) { return static_cast<uint32_t>(data.Get(size)); };
  const uint32_t flags = number(1), kind = flags >> 1 & 3;
  Grid grid{};
  grid.columns = number(4);
  grid.rows = number(4);
  grid.x = static_cast<int32_t>(number(4));
  grid.y = static_cast<int32_t>(number(4));
  grid.step_x = static_cast<int32_t>(number(2));
  grid.step_y = static_cast<int32_t>(number(2));

  Bitmap result = budget.MakeBitmap(width, height);
  if (flags & 0x80) Fill(result);
  PixelTemplate pixels(kind, Offset{kind < 2 ? 3 : 2, -1});
  std::optional<Bitmap> hidden;
  if (flags & 8) pixels.skip = &hidden.emplace(FindHidden(grid, *patterns[0], width, height, budget));

  Bytes rest = data.Rest();
  ArithmeticDecoder coded(rest);
  PixelContexts contexts = MakePixelContexts();
  std::vector<Bitmap> planes;
  for (size_t bits = std::bit_width(patterns.size() - 1); planes.size() < bits;) {
    Bitmap plane = budget.MakeBitmap(grid.columns, grid.rows);
    if (flags & 1) {
      DecodeFax(TakeFax(rest), plane);
    } else {
      DecodePixels(coded, contexts, pixels, plane);
    }
    if (!planes.empty()) Compose(plane, planes.back(), 0, 0, Operator::differ, budget);
    planes.push_back(std::move(plane));
  }
  const auto how = static_cast<Operator>(flags >> 4 & 7);
  for (uint32_t row = 0; row < grid.rows; ++row) {
    for (uint32_t column = 0; column < grid.columns; ++column) {
      size_t value = 0;
      for (const Bitmap& plane : planes)
        value = value << 1 | plane.GetPixels(static_cast<int32_t>(column), static_cast<int32_t>(row)) >> 31;
      Compose(result, *patterns[std::min(value, patterns.size() - 1)], grid.X(column, row), grid.Y(column, row), how,
              budget);
    }
  }
  return result;
}

}  // namespace qox::Filters::JBIG2
