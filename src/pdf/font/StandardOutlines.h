// The glyphs of the standard fonts as they were drawn when the library was built. Reading one takes a fraction of the
// time that it takes to open a font program.
#pragma once

#include <optional>

#include "base/core/StringRef.h"
#include "graphics/font/GlyphPath.h"

namespace qox::PDF::Fnt {

class StandardOutline {
public:
  // By the index of the font and the name of the glyph; none for a glyph that the standard fonts don't have.
  static std::optional<StandardOutline> Find(int font, StringRef name);
  double GetAdvance() const noexcept { return m_advance; }  // in thousandths of the size, as the points
  void Read(GlyphOutline& outline) const;                   // adds it

private:
  uint32_t m_advance = 0;
  const unsigned char* m_data = nullptr;
};

}  // namespace qox::PDF::Fnt
