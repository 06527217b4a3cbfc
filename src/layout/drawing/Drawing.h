// The drawing of a page, recorded until all of it is known.
#pragma once

#include <vector>

#include "layout/drawing/ContentHandler.h"

namespace qox::Layout {

class Drawing final : public iContentHandler {
public:
  void MoveBy(Vec move) override;
  void AddGlyphs(const GlyphRun& run) override;

  void Clear();
  void Play(iContentHandler& handler) const;

private:
  struct Record {
    Vec pen;
    GlyphRun run;         // its glyphs are those below
    size_t first, count;  // of the glyphs
  };

  Vec m_pen;
  std::vector<Record> m_records;
  std::vector<ShapedGlyph> m_glyphs;
};

}  // namespace qox::Layout
