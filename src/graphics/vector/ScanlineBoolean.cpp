/*
 * Combines the pixel covers of two shapes, row by row. Two rows are walked together and cut into
 * pieces within which neither starts nor ends a span; each operation then decides per piece
 * whether to drop it, copy it or compute new covers. The functions for whole shapes fetch matching
 * rows, pass them to the row functions, set y on the computed row and append it to the result,
 * from top to bottom. Uniform spans stay uniform where possible, which saves both memory and work
 * per pixel.
 */
#include "graphics/vector/ScanlineBoolean.h"

#include <limits>

#include "graphics/vector/CoveragePlane.h"
#include "graphics/vector/ScanlineRasterizer.h"

namespace qox::inline Geometry {
namespace {

// Some pixels within one span
struct Piece {
  const uint8_t* covers = nullptr;  // null: the row has no pixels here
  bool is_uniform = false;

  Piece() = default;
  // A uniform span has a single cover, so its pointer must not move with x.
  Piece(const CoverSpan& span, int32_t x)
      : covers(span.IsUniform() ? span.covers : span.covers + (x - span.x)), is_uniform(span.IsUniform()) {}
  explicit operator bool() const { return covers; }
  // A missing piece is never uniform, so the null pointer isn't read.
  bool IsUniform(uint8_t cover) const { return is_uniform && *covers == cover; }
};

void Add(const Piece& piece, int32_t x, int32_t count, Scanline& row) {
  piece.is_uniform ? row.AddSpan(x, count, *piece.covers) : row.AddCells(x, count, piece.covers);
}

// Calls visit(x, count, piece of a, piece of b) from left to right for each run in which neither row begins or ends a
// span. One of the pieces may be missing.
template <class Visit>
void VisitPieces(const Scanline& a, const Scanline& b, Visit visit) {
  constexpr int32_t kNever = std::numeric_limits<int32_t>::max();
  std::span<const CoverSpan> as = a.Spans(), bs = b.Spans();
  int32_t x = std::numeric_limits<int32_t>::min();
  while (!as.empty() || !bs.empty()) {
    const int32_t start_a = as.empty() ? kNever : as[0].x, start_b = bs.empty() ? kNever : bs[0].x;
    // Skips gaps that neither row fills, but never goes back to the start of a span that is
    // already partly done.
    x = std::max(x, std::min(start_a, start_b));
    const bool is_in_a = start_a <= x, is_in_b = start_b <= x;
    // A row without pixels here limits the run by the start of its next span. With a at 0 to 9 and
    // b at 4 to 5, the runs are 0 to 3 (only a), 4 to 5 (both) and 6 to 9 (only a).
    const int32_t end_a = is_in_a ? as[0].Last() + 1 : start_a, end_b = is_in_b ? bs[0].Last() + 1 : start_b;
    const int32_t end = std::min(end_a, end_b);
    visit(x, end - x, is_in_a ? Piece(as[0], x) : Piece(), is_in_b ? Piece(bs[0], x) : Piece());
    x = end;
    if (is_in_a && end_a == end) as = as.subspan(1);
    if (is_in_b && end_b == end) bs = bs.subspan(1);
  }
}

constexpr uint32_t kFull = 255 * 255;
// Shifting divides by 256 and not by 255, so the full product 65025 would give 254; it is singled
// out to keep full pixels full. Products below 256 become 0.
uint8_t Scaled(uint32_t product) { return static_cast<uint8_t>(product == kFull ? 255 : product >> 8); }

uint8_t Common(uint8_t a, uint8_t b) { return Scaled(uint32_t{a} * b); }
// Multiplies what both leave uncovered and takes the rest: 128 and 128 give (65025 - 127 * 127) >>
// 8 = 191.
uint8_t Either(uint8_t a, uint8_t b) { return Scaled(kFull - (255u - a) * (255u - b)); }
uint8_t Without(uint8_t a, uint8_t b) { return Scaled(a * (255u - b)); }

template <class Combine>
void AddCombined(const Piece& a, const Piece& b, int32_t x, int32_t count, Combine combine, Scanline& result) {
  if (a.is_uniform && b.is_uniform) return result.AddSpan(x, count, combine(*a.covers, *b.covers));
  // The covers are written straight into the row. A uniform piece has just one cover to read, so
  // it must not be indexed by i.
  uint8_t* const out = result.NewCells(x, count);
  if (a.is_uniform) {
    for (int32_t i = 0; i < count; ++i) out[i] = combine(*a.covers, b.covers[i]);
  } else if (b.is_uniform) {
    for (int32_t i = 0; i < count; ++i) out[i] = combine(a.covers[i], *b.covers);
  } else {
    for (int32_t i = 0; i < count; ++i) out[i] = combine(a.covers[i], b.covers[i]);
  }
}

}  // namespace

void IntersectScanlines(const Scanline& a, const Scanline& b, Scanline& result) {
  result.Clear();
  VisitPieces(a, b, [&result](int32_t x, int32_t count, const Piece& pa, const Piece& pb) {
    if (!pa || !pb) return;
    // Not just faster: a full piece leaves the other one exactly as it is, while Common would turn
    // 255 and 100 into 99.
    if (pa.IsUniform(255)) return Add(pb, x, count, result);
    if (pb.IsUniform(255)) return Add(pa, x, count, result);
    AddCombined(pa, pb, x, count, Common, result);
  });
}

void SubtractScanlines(const Scanline& a, const Scanline& b, Scanline& result) {
  result.Clear();
  VisitPieces(a, b, [&result](int32_t x, int32_t count, const Piece& pa, const Piece& pb) {
    if (!pa || pb.IsUniform(255)) return;
    if (!pb) return Add(pa, x, count, result);
    if (pa.is_uniform && pb.is_uniform) {
      if (const uint8_t cover = Without(*pa.covers, *pb.covers)) result.AddSpan(x, count, cover);
      return;
    }
    // Goes pixel by pixel because those that end up with 0 are left out, which splits the run.
    // AddCell joins neighbours again.
    for (int32_t i = 0; i < count; ++i) {
      const uint8_t cover = Without(pa.covers[pa.is_uniform ? 0 : i], pb.covers[pb.is_uniform ? 0 : i]);
      if (cover) result.AddCell(x + i, cover);
    }
  });
}

void UniteScanlines(const Scanline& a, const Scanline& b, Scanline& result) {
  result.Clear();
  VisitPieces(a, b, [&result](int32_t x, int32_t count, const Piece& pa, const Piece& pb) {
    if (!pa || !pb) return Add(pa ? pa : pb, x, count, result);
    // One full piece decides the result, so the covers of the other needn't be read.
    if (pa.IsUniform(255) || pb.IsUniform(255)) return result.AddSpan(x, count, 255);
    AddCombined(pa, pb, x, count, Either, result);
  });
}

void IntersectBinary(const Scanline& a, const Scanline& b, Scanline& result) {
  result.Clear();
  VisitPieces(a, b, [&result](int32_t x, int32_t count, const Piece& pa, const Piece& pb) {
    // Covers aren't looked at: a stored pixel counts even if its cover is 0. Rows from MakeBinary
    // have no such pixels.
    if (pa && pb) result.AddSpan(x, count, 255);
  });
}

void MakeBinary(const Scanline& row, Scanline& result) {
  result.Clear();
  result.SetY(row.Y());
  for (const CoverSpan& span : row.Spans()) {
    if (span.IsUniform()) {
      if (*span.covers) result.AddSpan(span.x, span.Count(), 255);
      continue;
    }
    for (int32_t i = 0; i < span.length; ++i) {
      // Neighbouring pixels grow into one uniform span, as AddSpan extends the last span when the
      // cover is the same.
      if (span.covers[i]) result.AddSpan(span.x + i, 1, 255);
    }
  }
}

void IntersectExtent(const Scanline& a, const Scanline& b, Scanline& result) {
  result.Clear();
  VisitPieces(a, b, [&result](int32_t x, int32_t count, const Piece& pa, const Piece& pb) {
    if (pa && pb) Add(pb, x, count, result);
  });
}

namespace {

// Row by row: what both shapes have goes through `combine`, a row of only one of them may be kept.
template <class Combine>
ScanlineStorage CombineRows(const ScanlineStorage& a, const ScanlineStorage& b, const PixelBox& box, bool keeps_a,
                            bool keeps_b, Combine combine) {
  ScanlineStorage result;
  Scanline row_a, row_b, row;
  for (int32_t y = box.y1; y <= box.y2; ++y) {
    const bool has_a = a.GetRow(y, row_a), has_b = b.GetRow(y, row_b);
    if (has_a && has_b) {
      combine(row_a, row_b, row);
      // The row functions don't set y, and `row` is reused, so it would otherwise keep the y of an
      // earlier row.
      row.SetY(y);
      result.Append(row);
    } else if (has_a ? keeps_a : has_b && keeps_b) {
      result.Append(has_a ? row_a : row_b);
    }
  }
  return result;
}

}  // namespace

ScanlineStorage Intersect(const ScanlineStorage& a, const ScanlineStorage& b) {
  const PixelBox box = a.Bounds().Intersected(b.Bounds());
  if (box.IsEmpty()) return {};
  return CombineRows(a, b, box, false, false, IntersectScanlines);
}

ScanlineStorage Subtract(const ScanlineStorage& a, const ScanlineStorage& b) {
  // Rows outside the bounds of a can't add anything. Those that b lacks are kept unchanged.
  return CombineRows(a, b, a.Bounds(), true, false, SubtractScanlines);
}

ScanlineStorage Unite(const ScanlineStorage& a, const ScanlineStorage& b) {
  return CombineRows(a, b, a.Bounds().United(b.Bounds()), true, true, UniteScanlines);
}

namespace {

// `next` reads the rows of the shape from top to bottom.
template <class Next>
ScanlineStorage IntersectRows(const ScanlineStorage& mask, Next next) {
  ScanlineStorage result;
  Scanline row, mask_row, common;
  while (next(row)) {
    // The shape sets the pace, and its rows must carry their y, by which the mask is searched.
    if (!mask.GetRow(row.Y(), mask_row)) continue;
    IntersectScanlines(row, mask_row, common);
    common.SetY(row.Y());
    result.Append(common);
  }
  return result;
}

}  // namespace

ScanlineStorage Intersect(ScanlineRasterizer& shape, const ScanlineStorage& mask) {
  // Must come before the first Sweep: it closes the outline, sorts the edges and goes back to the
  // top. False means that there are no edges.
  if (!shape.Rewind()) return {};
  return IntersectRows(mask, [&shape](Scanline& row) { return shape.Sweep(row); });
}

ScanlineStorage Intersect(const CoveragePlane& shape, const ScanlineStorage& mask) {
  // The lambda counts its own y upwards from the first row of the plane; `mutable` lets that copy
  // change between calls.
  return IntersectRows(mask, [&shape, y = shape.y](Scanline& row) mutable { return shape.GetRow(y++, row); });
}

}  // namespace qox::inline Geometry
