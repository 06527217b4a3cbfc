// Moves paths onto the pixel grid where that makes thin lines, boxes and the edges of clips crisp: boxes get whole
// sizes, upright edges lie between pixels, thin strokes fill whole ones. The same coordinate is moved to the same place
// in all elements of a page, so that what touches still does. Curved and detailed outlines are left alone.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "graphics/vector/PathCodes.h"
#include "graphics/vector/Quad.h"

namespace qox::PDF {

class PathHinter {
public:
  enum class Use : uint8_t { fill, stroke, clip };

  PathHinter();
  ~PathHinter();

  void Reset();  // for a new page
  // With the graphics state
  size_t Depth() const noexcept;
  void SaveState();
  void RestoreTo(size_t depth);
  void RestoreState() { RestoreTo(Depth() - 1); }
  // Where the pixels begin that are painted now, those of a group or a tile: what is drawn again there moves alike.
  // Between SaveState and RestoreTo.
  void PushOffset(int32_t x, int32_t y);
  void PopOffset();

  // False when nothing moved: then the path is drawn as it is. Else the results hold, until the next call.
  bool HintFill(PathView path, const Matrix2D& to_device, bool is_winding);
  bool HintClip(PathView path, const Matrix2D& to_device, bool is_winding);
  bool HintStroke(PathView path, const Matrix2D& to_device, double& width);  // in pixels
  void HintQuad(Quad& quad);                                                 // of a picture
  void HintClipQuad(Quad& quad);

  // The path on the page, without rectangles
  PathView Hinted() const noexcept;
  const Rect& Box() const noexcept;
  bool IsBox() const noexcept;  // the whole path is one
  // What was filled but encloses no area any more: lines in the space that the path came from, empty for most paths.
  PathView CollapsedLines();

private:
  struct Impl;
  std::unique_ptr<Impl> m_impl;
};

}  // namespace qox::PDF
