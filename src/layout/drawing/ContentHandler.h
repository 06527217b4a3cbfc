// What layout tells those who draw its pages. All lengths are in units, y grows downwards, and places are relative to
// the pen, which begins at the top left corner of the page.
#pragma once

#include <memory>
#include <span>

#include "graphics/font/FreeTypeFace.h"
#include "layout/values/Units.h"

namespace qox::Layout {

// Glyphs of one face in the order in which they are drawn, from left to right, with the characters that they stand for.
struct GlyphRun {
  std::shared_ptr<FT::FreeTypeFace> face;  // of the size in which it is drawn
  std::span<const ShapedGlyph> glyphs;     // their places are in 1/16 unit
  int32_t shift = 0;                       // to be added to these places
  uint32_t color = 0xFF000000;
  bool right_to_left = false;               // is the text
  bool is_bold = false, is_italic = false;  // wanted, though the face may be neither
};

// Says what the content between BeginTag and EndTag is. Tags may lie in each other. What goes on on the next page has
// the same number there.
struct Tag {
  const char* type = nullptr;  // a type of the logical structure of PDF, such as "P"; null: only there to look at
  uint64_t serial = 0;
};

class iContentHandler {  // each operation does nothing by default
public:
  virtual ~iContentHandler() = default;

  virtual void BeginPage(Vec /*size*/) {}
  virtual void EndPage() {}
  virtual void MoveBy(Vec) {}
  virtual void FillRect(Area, uint32_t /*color*/) {}
  virtual void BeginTag(const Tag&) {}
  virtual void EndTag() {}
  virtual void AddGlyphs(const GlyphRun&) {}  // on the baseline where the pen is
};

}  // namespace qox::Layout
