/*
 * Records what is drawn as a flat list of records and plays it to another handler later. Each
 * record keeps its pen as seen from the box around it, so moving a box changes one record, and
 * Player adds up the places while it descends into the boxes. Glyphs lie in one shared list, to
 * which their records refer by index. Layers from BeginUnder stay where they were recorded, but
 * Player draws them earlier, at the place that they name.
 */
#include "layout/drawing/Drawing.h"

#include <algorithm>

namespace qox::Layout {

// The span in the run belongs to the caller, so the glyphs are copied and the one in the record is
// emptied. An index is kept instead of a new span, because m_glyphs may move in memory as it
// grows.
void Drawing::AddGlyphs(const GlyphRun& run) {
  Glyphs glyphs{run, m_glyphs.size(), run.glyphs.size()};
  glyphs.run.glyphs = {};
  m_glyphs.insert(m_glyphs.end(), run.glyphs.begin(), run.glyphs.end());
  Add(std::move(glyphs));
}

void Drawing::BeginTransform(const Matrix2D& matrix) {
  Add(matrix);
  m_transform_pens.push_back(m_pen);
}

void Drawing::EndTransform() {
  // The pen goes back before the end is recorded, so Player also brings the handler back to where
  // the transform began before it ends it. There must be an open transform.
  m_pen = m_transform_pens.back();
  m_transform_pens.pop_back();
  Add(TransformEnd{});
}

// The number returned is the index of the box's record, which MoveBox may use even after Close.
// The pen from before is kept in the record itself, without place, so neither place nor a later
// MoveBox shifts what follows the box.
uint32_t Drawing::Open(Vec place) {
  const auto box = static_cast<uint32_t>(m_records.size());
  m_records.push_back({m_pen + place, Box{m_pen}});
  m_open.push_back(box);
  m_pen = {};
  return box;
}

void Drawing::Close() {
  m_pen = std::get<Box>(m_records[m_open.back()].what).outer_pen;
  m_open.pop_back();
  Add(BoxEnd{});
}

void Drawing::MoveBox(uint32_t box, Vec move) { m_records[box].pen = m_records[box].pen + move; }

void Drawing::BeginUnder(size_t size) { Add(Under{size}); }

void Drawing::CutTo(size_t size) {
  // Glyphs are added in the order of their records, so the first glyph record to go tells how many
  // glyphs remain. The pen isn't set back here.
  for (size_t i = size; i < m_records.size(); ++i) {
    const Glyphs* glyphs = std::get_if<Glyphs>(&m_records[i].what);
    if (!glyphs) continue;
    m_glyphs.resize(glyphs->first);
    break;
  }
  m_records.resize(size);
}

class Drawing::Player {
public:
  Player(const Drawing& drawing, iContentHandler& handler) : m_drawing(drawing), m_handler(handler) {
    const auto& records = drawing.m_records;
    // Going backwards and sorting stably puts the later of two layers with the same place first.
    // If records 10 and 20 both begin layers under place 5, that of 20 is played first and lies
    // below that of 10.
    for (size_t i = records.size(); i-- > 0;)  // those around others were drawn later, but lie deeper
      if (const Under* under = std::get_if<Under>(&records[i].what)) m_under.push_back({under->place, i});
    std::ranges::stable_sort(m_under, {}, &Layer::place);
  }

  void Play() {
    Play(0, {});
    MoveTo(m_drawing.m_pen);
  }

private:
  struct Layer {
    size_t place, first;  // records
  };

  // From this record up to the end of what it stands in; returns that end.
  size_t Play(size_t i, Vec origin) {
    const auto& records = m_drawing.m_records;
    for (; i < records.size(); ++i) {
      // Layers are played before the record is looked at, even if it ends a box. They get the
      // origin of the box in hand, which is why the same boxes must be open when they are
      // recorded.
      if (!m_under.empty()) PlayUnder(i, origin);
      const Record& record = records[i];
      if (std::holds_alternative<BoxEnd>(record.what) || std::holds_alternative<UnderEnd>(record.what)) return i;
      if (std::holds_alternative<Box>(record.what))
        i = Play(i + 1, origin + record.pen);
      else if (std::holds_alternative<Under>(record.what))
        i = Skip(i);
      else
        Draw(record, origin);
    }
    return i;
  }

  void PlayUnder(size_t place, Vec origin) {
    for (auto layer = std::ranges::lower_bound(m_under, place, {}, &Layer::place);
         layer != m_under.end() && layer->place == place; ++layer)
      Play(layer->first + 1, origin);
  }

  // Starts at the Under record itself and counts those inside, so it stops at the end that belongs
  // to the first. EndUnder must have been called for it. Layers inside have entries of their own
  // in m_under.
  size_t Skip(size_t i) const {
    for (size_t depth = 0;; ++i) {
      const auto& what = m_drawing.m_records[i].what;
      depth += std::holds_alternative<Under>(what);
      if (std::holds_alternative<UnderEnd>(what) && --depth == 0) return i;
    }
  }

  void Draw(const Record& record, Vec origin) {
    // Tags have no place, so they are passed on without moving the pen.
    if (const Tag* tag = std::get_if<Tag>(&record.what)) return m_handler.BeginTag(*tag);
    if (std::holds_alternative<TagEnd>(record.what)) return m_handler.EndTag();
    MoveTo(origin + record.pen);
    if (const auto* matrix = std::get_if<Matrix2D>(&record.what)) return m_handler.BeginTransform(*matrix);
    if (std::holds_alternative<TransformEnd>(record.what)) return m_handler.EndTransform();
    if (const Clip* clip = std::get_if<Clip>(&record.what)) return m_handler.BeginClip(clip->area);
    if (std::holds_alternative<ClipEnd>(record.what)) return m_handler.EndClip();
    if (const Rect* rect = std::get_if<Rect>(&record.what)) return m_handler.FillRect(rect->area, rect->color);
    if (const Picture* picture = std::get_if<Picture>(&record.what)) return m_handler.AddPicture(*picture);
    if (const auto* shape = std::get_if<std::shared_ptr<const Shape>>(&record.what)) return m_handler.AddShape(*shape);
    if (const Link* link = std::get_if<Link>(&record.what)) return m_handler.AddLink(link->area, link->target);
    if (const Commented* part = std::get_if<Commented>(&record.what))
      return m_handler.AddCommented(part->area, part->comment);
    if (const Anchor* anchor = std::get_if<Anchor>(&record.what))
      return m_handler.AddAnchor(anchor->name, anchor->title);
    if (const RunningText* running = std::get_if<RunningText>(&record.what))
      return m_handler.AddRunningText(running->name, running->text);
    if (const Heading* heading = std::get_if<Heading>(&record.what))
      return m_handler.AddHeading(heading->level, heading->title);
    // Glyphs are what remains after the tests above; std::get throws for any other type, so a new
    // type of record needs its own branch before this.
    const Glyphs& glyphs = std::get<Glyphs>(record.what);
    GlyphRun run = glyphs.run;
    run.glyphs = std::span(m_drawing.m_glyphs).subspan(glyphs.first, glyphs.count);
    m_handler.AddGlyphs(run);
  }

  void MoveTo(Vec place) {
    m_handler.MoveBy(place - m_pen);
    m_pen = place;
  }

  const Drawing& m_drawing;
  iContentHandler& m_handler;
  std::vector<Layer> m_under;  // by their places
  Vec m_pen;                   // as the handler knows it
};

void Drawing::Play(iContentHandler& handler) const { Player(*this, handler).Play(); }

}  // namespace qox::Layout
