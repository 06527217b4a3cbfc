// The drawing of a page, recorded until all of it is known. It is made of boxes, which may lie in each other: what is
// drawn between Open and Close keeps its distance to the place of its box, and that place may be told late.
#pragma once

#include <variant>
#include <vector>

#include "layout/drawing/ContentHandler.h"

namespace qox::Layout {

class Drawing final : public iContentHandler {
public:
  void MoveBy(Vec move) override { m_pen = m_pen + move; }
  void FillRect(Area area, uint32_t color) override { Add(Rect{area, color}); }
  void BeginTag(const Tag& tag) override { Add(tag); }
  void EndTag() override { Add(TagEnd{}); }
  void BeginTransform(const Matrix2D& matrix) override;
  void EndTransform() override;
  void BeginClip(Area area) override { Add(Clip{area}); }
  void EndClip() override { Add(ClipEnd{}); }
  void AddGlyphs(const GlyphRun& run) override;
  void AddPicture(const Picture& picture) override { Add(picture); }
  void AddShape(const std::shared_ptr<const Shape>& shape) override { Add(shape); }
  void AddLink(Area area, const LinkTarget& target) override { Add(Link{area, target}); }
  void AddCommented(Area area, int32_t comment) override { Add(Commented{area, comment}); }
  void AddAnchor(const std::string& name, const std::string& title) override { Add(Anchor{name, title}); }
  void AddRunningText(const std::string& name, const std::string& text) override { Add(RunningText{name, text}); }
  void AddHeading(uint32_t level, const std::string& title) override { Add(Heading{level, title}); }

  // Places are seen from the pen of the box around it, or that of the page. Inside, the pen begins at the box's place,
  // and behind it, it is where it was before.
  uint32_t Open(Vec place = {});
  void Close();
  void MoveBox(uint32_t box, Vec move);

  // What is drawn in between lies under all that was drawn since the drawing had this size. The same boxes must be open
  // as then, and the pen must be where it was.
  void BeginUnder(size_t size);
  void EndUnder() { Add(UnderEnd{}); }

  size_t GetSize() const noexcept { return m_records.size(); }
  void CutTo(size_t size);  // the same boxes must be open as when it had this size
  void Play(iContentHandler& handler) const;

private:
  struct Rect {
    Area area;
    uint32_t color;
  };
  struct Glyphs {
    GlyphRun run;         // its glyphs are those below
    size_t first, count;  // in m_glyphs
  };
  struct Link {
    Area area;
    LinkTarget target;
  };
  struct Commented {
    Area area;
    int32_t comment;
  };
  struct Anchor {
    std::string name, title;
  };
  struct RunningText {
    std::string name, text;
  };
  struct Heading {
    uint32_t level;
    std::string title;
  };
  struct TagEnd {};
  struct TransformEnd {};
  struct Clip {
    Area area;
  };
  struct ClipEnd {};
  struct Box {
    Vec outer_pen;
  };
  struct BoxEnd {};
  struct Under {
    size_t place;  // in front of this record
  };
  struct UnderEnd {};
  struct Record {
    Vec pen;  // from the place of the box around it; of a box: its place
    std::variant<Rect, Glyphs, Picture, std::shared_ptr<const Shape>, Link, Commented, Anchor, RunningText, Heading,
                 Tag, TagEnd, Matrix2D, TransformEnd, Clip, ClipEnd, Box, BoxEnd, Under, UnderEnd>
        what;
  };
  class Player;

  template <class T>
  void Add(T&& what) {
    m_records.push_back({m_pen, std::forward<T>(what)});
  }

  Vec m_pen;
  std::vector<Record> m_records;
  std::vector<ShapedGlyph> m_glyphs;
  std::vector<uint32_t> m_open;       // boxes
  std::vector<Vec> m_transform_pens;  // where the open transforms began
};

}  // namespace qox::Layout
