// What two shapes have in common, what only the first one has, and both together: for whole shapes and single rows.
#pragma once

#include "graphics/vector/ScanlineStorage.h"

namespace qox::inline Geometry {

ScanlineStorage Intersect(const ScanlineStorage& a, const ScanlineStorage& b);
ScanlineStorage Subtract(const ScanlineStorage& a, const ScanlineStorage& b);
ScanlineStorage Unite(const ScanlineStorage& a, const ScanlineStorage& b);
// The common part of a mask and a shape that was not stored yet
ScanlineStorage Intersect(ScanlineRasterizer& shape, const ScanlineStorage& mask);
ScanlineStorage Intersect(const CoveragePlane& shape, const ScanlineStorage& mask);

// The result is another row than a and b; its y is left to the caller.
void IntersectScanlines(const Scanline& a, const Scanline& b, Scanline& result);
void SubtractScanlines(const Scanline& a, const Scanline& b, Scanline& result);
void UniteScanlines(const Scanline& a, const Scanline& b, Scanline& result);
// The pixels that both have, as full ones
void IntersectBinary(const Scanline& a, const Scanline& b, Scanline& result);
// Each pixel that isn't empty counts as full.
void MakeBinary(const Scanline& row, Scanline& result);
// The covers of b where a has pixels, whatever their covers
void IntersectExtent(const Scanline& a, const Scanline& b, Scanline& result);

}  // namespace qox::inline Geometry
