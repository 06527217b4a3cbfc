// A rectangle that mirrors an array of a document: a page box, the place of an annotation.
#pragma once

#include "base/values/Rect.h"

namespace qox::SDF {

class Obj;

class RectArray : public Rect {
public:
  Obj* mp_rect = nullptr;  // null when no array of four entries is attached

  constexpr RectArray() noexcept = default;
  constexpr RectArray(double x1, double y1, double x2, double y2) noexcept : Rect(x1, y1, x2, y2) {}
  constexpr RectArray(const Rect& rect) noexcept : Rect(rect) {}
  explicit RectArray(Obj* array) { Attach(array); }

  // Reads the array, which may be null; another one than of four entries gives zeros. True when a null was among them.
  bool Attach(Obj* array);
  bool Update(Obj* array = nullptr);  // writes into this array, or the attached one; false when it doesn't fit
};

}  // namespace qox::SDF
