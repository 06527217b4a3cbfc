// The drawing of a page, recorded until all of it is known.
#pragma once

#include <vector>

#include "layout/drawing/ContentHandler.h"

namespace qox::Layout {

class Drawing final : public iContentHandler {
public:
  void MoveBy(Vec move) override;
  void BeginTag(const Tag& tag) override { m_records.push_back({.kind = Record::begin_tag, .tag = tag}); }
  void EndTag() override { m_records.push_back({.kind = Record::end_tag}); }
  void AddGlyphs(const GlyphRun& run) override;
  void FillRect(Area area, uint32_t color) override { FillRectUnder(m_records.size(), area, color); }

  // What is drawn from here on can get something under it later.
  size_t GetPlace() const noexcept { return m_records.size(); }
  void FillRectUnder(size_t place, Area area, uint32_t color);

  void Clear();
  void Play(iContentHandler& handler) const;

private:
  struct Record {
    enum Kind : uint8_t { glyphs, rect, begin_tag, end_tag } kind;
    Tag tag{};
    Vec pen{};
    GlyphRun run{};               // its glyphs are those below
    size_t first = 0, count = 0;  // of the glyphs
    Area area{};
  };

  Vec m_pen;
  std::vector<Record> m_records;
  std::vector<ShapedGlyph> m_glyphs;
};

}  // namespace qox::Layout
