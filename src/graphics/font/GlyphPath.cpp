/*
 * Turns a FreeType outline into path codes and points. FreeType walks the contours and calls the
 * functions in kFunctions, which find the Builder behind their untyped pointer and append through
 * it to the caller's path. Each y changes its sign on the way.
 */
#include "graphics/font/GlyphPath.h"

#include <ft2build.h>
#include FT_OUTLINE_H

namespace qox::inline Geometry {
namespace {

struct Builder {
  GlyphOutline& path;
  bool cubic_only;
  // The last point, with y still upwards: a quadratic curve needs its start to become a cubic one.
  FT_Vector current{};

  template <class... Points>
  int Add(PathCode code, const Points&... points) {
    path.codes.push_back(code);
    ((path.points.insert(path.points.end(), {double(points.x), -double(points.y)}), current = points), ...);
    return 0;
  }

  int AddQuadratic(const FT_Vector& control, const FT_Vector& end) {
    if (!cubic_only) return Add(e_conicto, control, end);
    // From (0, 0) over (30, 60) to (60, 0), the two control points become (20, 40) and (40, 40).
    struct {
      double x, y;
    } first{(current.x + 2.0 * control.x) / 3, (current.y + 2.0 * control.y) / 3},
        second{(end.x + 2.0 * control.x) / 3, (end.y + 2.0 * control.y) / 3};
    path.codes.push_back(e_cubicto);
    path.points.insert(path.points.end(), {first.x, -first.y, second.x, -second.y, double(end.x), -double(end.y)});
    current = end;
    return 0;
  }
};

Builder& Get(void* builder) { return *static_cast<Builder*>(builder); }

constexpr FT_Outline_Funcs kFunctions = {
    .move_to =
        [](const FT_Vector* to, void* b) {
          // FreeType reports no end of a contour, so the next move closes the one before.
          if (!Get(b).path.codes.empty()) Get(b).path.codes.push_back(e_closepath);
          return Get(b).Add(e_moveto, *to);
        },
    .line_to = [](const FT_Vector* to, void* b) { return Get(b).Add(e_lineto, *to); },
    .conic_to = [](const FT_Vector* c, const FT_Vector* to, void* b) { return Get(b).AddQuadratic(*c, *to); },
    .cubic_to = [](const FT_Vector* c1, const FT_Vector* c2, const FT_Vector* to,
                   void* b) { return Get(b).Add(e_cubicto, *c1, *c2, *to); },
    .shift = 0,
    .delta = 0,
};

}  // namespace

bool AppendOutline(const FT_Outline_& outline, bool cubic_only, GlyphOutline& path) {
  Builder builder{path, cubic_only};
  // After a failure, the path keeps what was added before it.
  if (FT_Outline_Decompose(const_cast<FT_Outline*>(&outline), &kFunctions, &builder) != 0) return false;
  path.codes.push_back(e_closepath);
  return true;
}

}  // namespace qox::inline Geometry
