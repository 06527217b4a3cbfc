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

void Drawing::FillRectUnder(size_t place, Area area, uint32_t color) {
  Record record{.kind = Record::rect, .pen = m_pen, .area = area};
  record.run.color = color;
  m_records.insert(m_records.begin() + static_cast<ptrdiff_t>(place), std::move(record));
}

void Drawing::Clear() {
  m_pen = {};
  m_records.clear();
  m_glyphs.clear();
}

void Drawing::Play(iContentHandler& handler) const {
  Vec pen;
  const auto move_to = [&](Vec place) {
    handler.MoveBy({place.x - pen.x, place.y - pen.y});
    pen = place;
  };
  for (const Record& record : m_records) {
    switch (record.kind) {
      case Record::begin_tag:
        handler.BeginTag(record.tag);
        break;
      case Record::end_tag:
        handler.EndTag();
        break;
      case Record::rect:
        move_to(record.pen);
        handler.FillRect(record.area, record.run.color);
        break;
      case Record::glyphs: {
        move_to(record.pen);
        GlyphRun run = record.run;
        run.glyphs = std::span(m_glyphs).subspan(record.first, record.count);
        handler.AddGlyphs(run);
        break;
      }
    }
  }
  move_to(m_pen);
}

}  // namespace qox::Layout
