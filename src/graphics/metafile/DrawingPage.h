// What metafiles are drawn on: a page that knows nothing of Windows. Places are those of the page, in points from its
// lower left corner. Colours are 0x00BBGGRR.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "base/values/Matrix2D.h"
#include "base/values/Rect.h"
#include "graphics/font/FreeTypeFace.h"
#include "graphics/image/ImageFile.h"
#include "graphics/vector/PathStorage.h"

namespace qox::Meta {

enum class Mix : uint8_t { copy, darken, lighten };  // with what is there

using Picture = std::shared_ptr<const Img::ImageFile>;

// Only what lies inside this part and all parts around it is seen.
struct ClipPart {
  std::shared_ptr<const ClipPart> around;  // null: the page
  PathStorage path;
  bool fills_all = false;   // of areas that the path runs around twice, the whole belongs to it
  std::optional<Rect> box;  // what the path is, if that is an upright rectangle
  bool hides_all = false;   // nothing is left
  size_t depth = 1;         // parts, with those around it
};
using ClipChain = std::shared_ptr<const ClipPart>;

// What areas are covered with, as with tiles: a picture, or else the path in the colour of the paint.
struct Cell {
  Point size;  // in pixels; places are seen from the upper left corner
  Picture picture = {};
  PathStorage path = {};
  bool is_line = false;  // the path, a pixel wide; else an area
};

struct Paint {
  uint32_t color = 0;
  Mix mix = Mix::copy;
  std::shared_ptr<const Cell> cell = {};  // null: the colour alone
  Matrix2D cell_place = {};               // from the pixels of one cell to the page
};
struct PathFill {
  Paint paint;
  bool fills_all = false;  // see ClipPart
};
struct PathLine {  // caps and joins have the numbers that PDF gives them
  enum class Cap : uint8_t { flat, round, square };
  enum class Join : uint8_t { miter, round, bevel };

  uint32_t color = 0;
  Mix mix = Mix::copy;
  double width = 1;
  Cap cap = Cap::flat;
  Join join = Join::miter;
  double miter_limit = 10;
  std::vector<double> dashes = {};
};

struct Letter {
  uint32_t glyph;
  char32_t character;
  double place;  // along the baseline, in font sizes
};
struct TextLook {
  std::shared_ptr<FT::FreeTypeFace> face;
  bool is_made_bold = false;  // as the face isn't
  uint32_t color = 0;
};

struct iDrawingPage {
  virtual ~iDrawingPage() = default;

  virtual void SetClip(const ClipChain& inmost) = 0;                                               // null: all is seen
  virtual void DrawPath(const PathStorage& path, const PathFill* fill, const PathLine* line) = 0;  // either may be null
  // The matrix leads to the page from letters of size 1 that stand on the x axis.
  virtual void Write(const TextLook& look, std::span<const Letter> letters, const Matrix2D& matrix) = 0;
  // The matrix leads there from the unit square, at whose top the first row is.
  virtual void DrawPicture(const Picture& picture, const Matrix2D& matrix, Mix mix, double opacity) = 0;
  // A page that programs store beside the records, to be shown in their place. False when it can't be.
  virtual bool ShowDocument(std::span<const uint8_t> pdf_file) = 0;
};

}  // namespace qox::Meta
