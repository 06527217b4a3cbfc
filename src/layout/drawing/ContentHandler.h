// What layout tells those who draw its pages. All lengths are in units, y grows downwards, and places are relative to
// the pen, which begins at the top left corner of the page.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "base/values/Matrix2D.h"
#include "graphics/font/FreeTypeFace.h"
#include "layout/drawing/Shape.h"
#include "layout/values/Units.h"

namespace qox::Layout {

// Glyphs of one face in the order in which they are drawn, from left to right, with the characters that they stand for.
struct GlyphRun {
  std::shared_ptr<FT::FreeTypeFace> face;  // of the size in which it is drawn
  std::span<const ShapedGlyph> glyphs;     // their places are in 1/16 unit
  int32_t shift = 0;                       // to be added to these places
  uint32_t color = 0xFF000000;
  int32_t outline = 0;                      // the thickness of a line around the letters, in units; 0: none
  uint32_t outline_color = 0;               // then the letters may have a colour without opacity
  double stretch = 1;                       // across; their places are those of the stretched ones
  bool right_to_left = false;               // is the text
  bool is_bold = false, is_italic = false;  // wanted, though the face may be neither
  bool is_vertical = false;                 // on lines that run downwards, where letters of East Asia stand upright
  bool is_drawing = false;                  // they are shapes, which nobody can select
};

// Says what the content between BeginTag and EndTag is. Tags may lie in each other. What goes on on the next page has
// the same number there.
struct Tag {
  const char* type = nullptr;  // a type of the logical structure of PDF, such as "P"; null: only there to look at
  uint64_t serial = 0;
  std::string text = {};                                             // instead of what is seen
  uint32_t columns = 1, rows = 1;                                    // that a cell of a table reaches over
  std::vector<std::pair<const char*, std::string>> properties = {};  // what programs may want to know of it, by names
};

// Where a link leads: to an address, or behind an @ to the name of an anchor, on whatever page that is.
using LinkTarget = std::string;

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
  // What is drawn in between is turned, scaled or mirrored, as seen from the pen. Afterwards the pen is where it was.
  virtual void BeginTransform(const Matrix2D&) {}
  virtual void EndTransform() {}
  virtual void BeginClip(Area) {}  // outside of which nothing is seen until the end
  virtual void EndClip() {}
  virtual void AddPicture(const Picture&) {}
  virtual void AddShape(const std::shared_ptr<const Shape>&) {}
  virtual void AddLink(Area, const LinkTarget&) {}                                      // inside the tag of its text
  virtual void AddCommented(Area, int32_t /*comment*/) {}                               // text that a comment is about
  virtual void AddAnchor(const std::string& /*name*/, const std::string& /*title*/) {}  // with one: a bookmark
  virtual void AddRunningText(const std::string& /*name*/, const std::string& /*text*/) {}  // for headers
  virtual void AddHeading(uint32_t /*level*/, const std::string& /*title*/) {}  // for the outline; the top level is 0
};

}  // namespace qox::Layout
