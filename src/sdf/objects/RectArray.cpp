/*
 * Copies the four entries of an array into the sides of a rectangle and back, through a pointer
 * that the rectangle keeps but doesn't own.
 */
#include "sdf/objects/RectArray.h"

#include "sdf/objects/Objects.h"

namespace qox::SDF {
namespace {

bool HoldsRect(const Obj* object) { return object && object->IsArray() && object->Size() == 4; }

}  // namespace

bool RectArray::Attach(Obj* array) {
  const bool fits = HoldsRect(array);
  if (fits) mp_rect = array;
  bool has_null = false;
  double* const sides[] = {&x1, &y1, &x2, &y2};
  for (size_t i = 0; i < 4; ++i) {
    const Obj* side = fits ? array->GetAt(i) : nullptr;
    // A null side counts as zero, and only the return value tells it from a real one.
    const bool is_null = IsLiveNull(side);
    *sides[i] = side && !is_null ? side->GetNumber() : 0;
    has_null |= is_null;
  }
  return has_null;
}

bool RectArray::Update(Obj* array) {
  if (array) mp_rect = array;
  // Tested at each write, since the array may have changed after Attach.
  if (!HoldsRect(mp_rect)) return false;
  const double sides[] = {x1, y1, x2, y2};
  for (size_t i = 0; i < 4; ++i) mp_rect->GetAt(i)->SetNumber(sides[i]);
  return true;
}

}  // namespace qox::SDF
