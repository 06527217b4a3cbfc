/*
 * Reads, writes and moves areas that lie one after the other in a single array, eight numbers
 * each. Reading falls back to the caller's rectangle when there isn't a whole area, and moving is
 * a round of reading, mapping and writing back.
 */
#include "annots/marks/QuadPoints.h"

#include "annots/PointArray.h"
#include "base/core/Exception.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

constexpr size_t kNumbers = 8;  // of an area

SDF::Obj& DictOf(const Annot& annot) {
  QOX_REQUIRE(annot.IsValid(), "Operation on invalid object");
  return *annot.GetSDFObj();
}

}  // namespace

bool HasQuads(const Annot& annot) {
  const SDF::Obj* const numbers = SDF::FindArray(&DictOf(annot), SDF::N::QuadPoints);
  return numbers && numbers->Size() >= kNumbers;
}

uint32_t CountQuads(const Annot& annot) {
  const SDF::Obj* const numbers = SDF::FindArray(&DictOf(annot), SDF::N::QuadPoints);
  // A missing array counts as one area, but one that exists counts by its numbers: 20 make two
  // areas, and fewer than eight make none.
  return numbers ? static_cast<uint32_t>(numbers->Size() / kNumbers) : 1;
}

Quad ReadQuad(const Annot& annot, uint32_t index, const Rect& whole) {
  // The index isn't looked at here: without areas, each one gives the whole.
  if (!HasQuads(annot)) return ToQuad(whole, {});
  const SDF::Obj& numbers = *annot.GetSDFObj()->FindObj(SDF::N::QuadPoints);
  const size_t first = index * kNumbers;
  // With 16 numbers, index 1 needs 8 to 15 and passes, while index 2 would end at 24.
  QOX_REQUIRE(first + kNumbers <= numbers.Size(), "index out of bounds.");
  Quad quad;
  for (size_t i = 0; i < quad.size(); ++i)
    quad[i] = {numbers.GetAt(first + 2 * i)->GetNumber(), numbers.GetAt(first + 2 * i + 1)->GetNumber()};
  return quad;
}

void WriteQuad(const Annot& annot, uint32_t index, const Quad& quad) {
  constexpr uint32_t kMost = 1000000;
  SDF::Obj& dict = DictOf(annot);
  // Keeps index * 4 far from the end of 32 bits.
  QOX_REQUIRE(index <= kMost, "The index is too large");
  SDF::Obj& numbers = SDF::GetOrCreateArray(dict, SDF::N::QuadPoints);
  // Area 2 begins at point 8, which is number 16 in the array.
  for (uint32_t i = 0; i < quad.size(); ++i) PutPoint(numbers, index * 4 + i, quad[i]);
}

std::vector<Quad> ReadQuads(const Annot& annot, const Rect& whole) {
  std::vector<Quad> quads(CountQuads(annot));
  for (uint32_t i = 0; i < quads.size(); ++i) quads[i] = ReadQuad(annot, i, whole);
  return quads;
}

void MoveQuads(const Annot& annot, const Rect& from, const Rect& to) {
  // Does nothing without areas, so that an annotation that goes by its rectangle doesn't get an
  // array from being moved.
  for (uint32_t i = 0, count = HasQuads(annot) ? CountQuads(annot) : 0; i < count; ++i) {
    Quad quad = ReadQuad(annot, i, {});
    for (Point& corner : quad) corner = MovePoint(corner, from, to);
    WriteQuad(annot, i, quad);
  }
}

}  // namespace qox::PDF
