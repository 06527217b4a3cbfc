#include "layout/drawing/Drawing.h"

namespace qox::Layout {

void Drawing::MoveBy(Vec move) { m_pen = {m_pen.x + move.x, m_pen.y + move.y}; }

void Drawing::AddGlyphs(const GlyphRun& run) {
  const size_t first = m_glyphs.size();
  m_glyphs.insert(m_glyphs.end(), run.glyphs.begin(), run.glyphs.end());
  Record& record = m_records.emplace_back(
      Record{.kind = Record::glyphs, .pen = m_pen, .run = run, .first = first, .count = run.glyphs.size()});
  record.run.glyphs = {};
}

void Drawing::Clear() {
  m_pen = {};
  m_records.clear();
  m_glyphs.clear();
}

void Drawing::Play(iContentHandler& handler) const {
  Vec pen;
  for (const Record& record : m_records) {
    if (record.kind == Record::begin_tag) handler.BeginTag(record.tag);
    if (record.kind == Record::end_tag) handler.EndTag();
    if (record.kind != Record::glyphs) continue;
    handler.MoveBy({record.pen.x - pen.x, record.pen.y - pen.y});
    pen = record.pen;
    GlyphRun run = record.run;
    run.glyphs = std::span(m_glyphs).subspan(record.first, record.count);
    handler.AddGlyphs(run);
  }
  handler.MoveBy({m_pen.x - pen.x, m_pen.y - pen.y});
}

}  // namespace qox::Layout
