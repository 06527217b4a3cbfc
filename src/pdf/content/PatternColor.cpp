/*
 * Sorts a pattern object into tiling, shading or null when it is selected, and reads its entries
 * on demand. The constructor fixes the type, and the getters rely on it: GetShading() needs a
 * shading pattern, and what only tiling patterns have goes through Tiling(), which raises an error
 * for other types.
 */
#include "pdf/content/PatternColor.h"

#include "base/core/Exception.h"
#include "pdf/colour/Shading.h"
#include "pdf/content/MatrixEntry.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;

PatternColor::PatternColor(SDF::Obj* pattern, int32_t level)
    : m_pattern(pattern), m_type(GetTypeFromObj(pattern)), m_level(level) {
  if (m_type == e_shading) m_pattern->Get(N::Shading);  // must be there
}

// PaintType is read only for a PatternType of 1, where 1 means coloured and 2 uncoloured. Other
// numbers, such as a PatternType of 3, give e_null, not an error.
PatternColor::Type PatternColor::GetTypeFromObj(const SDF::Obj* pattern) {
  const SDF::Obj* kind = SDF::FindNumber(pattern, N::PatternType);
  if (!kind) return e_null;
  if (kind->GetNumber() == 2) return e_shading;
  if (kind->GetNumber() != 1) return e_null;
  const double paint = pattern->Get(N::PaintType).Value()->GetNumber();
  return paint == 1 ? e_colored_tiling_pattern : paint == 2 ? e_uncolored_tiling_pattern : e_null;
}

Matrix2D PatternColor::GetMatrix() const { return GetMatrixEntry(m_pattern); }

Shading PatternColor::GetShading() const {
  QOX_REQUIRE_AS("m_type == e_shading", m_type == e_shading, "GetShading() can't be applied to this type of pattern.");
  Shading shading(m_pattern->Get(N::Shading).Value());
  // The shading is made anew on each call, so a space set for this pattern has to be given to it
  // each time.
  if (m_shading_space) shading.SetColorSpace(m_shading_space);
  return shading;
}

const SDF::Obj& PatternColor::Tiling(const char* operation) const {
  QOX_REQUIRE_AS("m_type == e_colored_tiling_pattern || m_type == e_uncolored_tiling_pattern",
                 m_type == e_colored_tiling_pattern || m_type == e_uncolored_tiling_pattern,
                 "%s() can't be applied to this type of pattern.", operation);
  return *m_pattern;
}

int PatternColor::GetTilingType() const {
  return Tiling("GetTilingType").Get(N::TilingType).Value()->GetNumber() == 3 ? 2 : 0;
}

SDF::RectArray PatternColor::GetBBox() const { return SDF::RectArray(Tiling("GetBBox").Get(N::BBox).Value()); }

double PatternColor::GetXStep() const { return Tiling("GetXStep").Get(N::XStep).Value()->GetNumber(); }
double PatternColor::GetYStep() const { return Tiling("GetYStep").Get(N::YStep).Value()->GetNumber(); }

}  // namespace qox::PDF
