/*
 * Reads a Matrix entry all or nothing: a missing array, a size other than six or a single element
 * that isn't a number gives a default-constructed matrix.
 */
#include "pdf/content/MatrixEntry.h"

#include "sdf/objects/Lookup.h"

namespace qox::PDF {

Matrix2D GetMatrixEntry(const SDF::Obj* object) {
  const SDF::Obj* numbers = SDF::FindArray(object, SDF::N::Matrix);
  if (!numbers || numbers->Size() != 6) return {};
  double values[6];
  for (size_t i = 0; i < 6; ++i) {
    const SDF::Obj* number = numbers->GetAt(i);
    if (!number->IsNumber()) return {};
    values[i] = number->GetNumber();
  }
  return {values[0], values[1], values[2], values[3], values[4], values[5]};
}

}  // namespace qox::PDF
