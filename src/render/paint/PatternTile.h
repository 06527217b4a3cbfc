// One cell of a tiling pattern as pixels, from which the whole pattern is painted.
//
// The tile has a pixel more on each side than its steps ask for: there the cells beside it begin, and colours can be
// mixed across its edges. A pattern with few cells on the page is drawn there as it is: its tile covers the clip.
#pragma once

#include <vector>

#include "base/values/ColorPt.h"
#include "base/values/Matrix2D.h"
#include "graphics/vector/PixelBox.h"
#include "render/pixel/PixFmt.h"

namespace qox::SDF {
class Obj;
}

namespace qox::PDF {

class PatternTile {
public:
  static constexpr double kMargin = 1;

  struct Key {  // what it was made of
    const SDF::Obj* pattern = nullptr;
    Matrix2D to_device;
    ColorPt color;  // of a pattern without colours of its own
    PixelBox area;
    int components = 3;  // of the page or the group
    bool keeps_inks = false;
  };

  PatternTile(const Key& key, int32_t width, int32_t height);  // a cell
  PatternTile(const Key& key, const PixelBox& visible);        // all of the area, of which this part is there

  bool IsOf(const Key& other) const {
    return key.pattern == other.pattern && key.components == other.components && key.keeps_inks == other.keeps_inks &&
           key.to_device == other.to_device && key.color.Compare(other.color, ColorPt::ExactlyEqual);
  }
  bool Covers(const PixelBox& area) const { return step_x || key.area.Contains(area); }

  const Key key;
  PixelTarget target;
  Matrix2D from_device;           // to its pixels
  double step_x = 0, step_y = 0;  // 0: it doesn't repeat

  // Spot inks of its own, when the key says so, and the alpha of what hides those below the pattern.
  SeparationChannels inks;
  std::vector<uint8_t> spot_alpha;

  // The colours of a run of pixels, one behind the other
  void Read(int32_t x, int32_t y, int32_t count, uint8_t* colors) const;
  // Puts the pattern with its inks into the planes of a group whose first pixel is at x, y.
  void CopyTo(const PaintState& group, int32_t x, int32_t y) const;

private:
  void MakePixels();
  void FindNearest(int32_t x, int32_t y, std::vector<size_t>& pixels) const;
  void ReadNearest(double u, double v, uint8_t* color) const;
  void ReadMixed(double u, double v, uint8_t* color) const;

  std::vector<uint8_t> m_bytes;
};

}  // namespace qox::PDF
