// Soft masks: their group is drawn into pixels of its own, each of which becomes one byte.
#include <algorithm>
#include <cmath>
#include <cstring>

#include "base/core/Rounding.h"
#include "pdf/colour/Function.h"
#include "render/page/RenderPage.h"
#include "render/pixel/InnerTarget.h"
#include "render/pixel/PaintedRows.h"
#include "render/pixel/PixelMath.h"

namespace qox::PDF {

// Kept from one element to the next: the mask, matrix and area tell whether it can be used again.
struct SoftMaskPlane {
  // What it was made of
  const SDF::Obj* mask;
  Matrix2D to_device;
  PixelBox area;

  std::vector<uint8_t> bytes;
  // Points into `bytes`, which must not be resized once this is set.
  CoveragePlane plane;
  uint8_t outside = 0;  // the value beyond the plane
};

namespace {

uint8_t ToByte(double v) { return static_cast<uint8_t>(std::clamp(v, 0., 1.) * 255 + 0.5); }

// What the transfer function makes of each value
class Transfer {
public:
  // The function runs 256 times here rather than once for each pixel. A name in its place, or no
  // object at all, leaves the values as they are.
  explicit Transfer(SDF::Obj* object) {
    const Function function(object && !object->IsName() ? object : nullptr);
    // `value` is a single double, so a function with more inputs or outputs would reach past it.
    const bool is_used = function && function.GetInputCardinality() == 1 && function.GetOutputCardinality() == 1;
    for (int i = 0; i < 256; ++i) {
      double value = i / 255.;
      if (is_used) function.Eval(&value, &value);
      m_values[i] = ToByte(value);
    }
  }
  uint8_t operator()(uint8_t value) const { return m_values[value]; }

private:
  std::array<uint8_t, 256> m_values;
};

// The bytes are blue, green, red, alpha. The alpha isn't used, as the backdrop is opaque. Pure
// green gives 0.59 * 255 + 0.5 = 150.95, thus 150.
QOX_VECTORIZED void ReadLuminosityOfRGB(const uint8_t* p, int32_t count, uint8_t* out) {
  for (int32_t i = 0; i < count; ++i, p += 4)
    out[i] = static_cast<uint8_t>(static_cast<int32_t>(0.3 * p[2] + 0.59 * p[1] + 0.11 * p[0] + 0.5));
}

// The bytes hold light, not ink, so the light of black scales the others: 200 with a black of 128
// gives 200 * 128 / 255, about 100.
QOX_VECTORIZED void ReadLuminosityOfCMYK(const uint8_t* p, int32_t count, uint8_t* out) {
  for (int32_t i = 0; i < count; ++i, p += 5) {
    const double c = Div255(uint32_t{p[0]} * p[3]), m = Div255(uint32_t{p[1]} * p[3]),
                 y = Div255(uint32_t{p[2]} * p[3]);
    out[i] = static_cast<uint8_t>(static_cast<int32_t>(0.3 * c + 0.59 * m + 0.11 * y + 0.5));
  }
}

// The pixels that a mask is drawn on: in RGB when its group is, else in CMYK.
class MaskPixels {
public:
  // `visible` is what is there of the area.
  MaskPixels(const SoftMask& mask, const PixelBox& area, const PixelBox& visible) {
    const ColorSpace space = mask.GetColorSpace();
    const bool is_rgb = space && (space.GetType() == ColorSpace::e_device_rgb ||
                                  (space.GetType() == ColorSpace::e_icc && space.GetComponentNum() == 3));
    m_target = MakeInnerTarget(area, visible, is_rgb ? 3 : 4);
    // Black in both cases. In RGB the fourth byte is the alpha; in CMYK it is the light of black,
    // and the fifth is the alpha.
    m_backdrop = {0, 0, 0, is_rgb ? uint8_t{255} : uint8_t{0}, 255};
    if (!mask.IsAlpha()) SetBackdrop(mask, space);

    m_bytes.resize(static_cast<size_t>(m_target.stride) * static_cast<size_t>(m_target.height));
    m_target.first_row = m_bytes.data();
    // A mask made from alpha starts with the zeros of resize, that is, transparent.
    if (mask.IsAlpha()) return;
    const size_t size = static_cast<size_t>(m_target.PixelSize()), stride = static_cast<size_t>(m_target.stride);
    if (m_bytes.empty()) return;
    // One row is made pixel by pixel and then copied to the others. The stride has to be a whole
    // number of pixels.
    for (size_t i = 0; i < stride; i += size) std::copy_n(m_backdrop.begin(), size, &m_bytes[i]);
    for (size_t i = stride; i < m_bytes.size(); i += stride) std::memcpy(&m_bytes[i], m_bytes.data(), stride);
  }

  const PixelTarget& Target() const noexcept { return m_target; }
  uint8_t BackdropLuminosity() const {
    uint8_t luminosity;
    m_target.components == 3 ? ReadLuminosityOfRGB(m_backdrop.data(), 1, &luminosity)
                             : ReadLuminosityOfCMYK(m_backdrop.data(), 1, &luminosity);
    return luminosity;
  }

  void Read(const PaintedRows::Part& part, int32_t y, bool is_alpha, uint8_t* out) const {
    const uint8_t* const pixels = m_target.Pixel(part.begin, y);
    const int32_t count = part.end - part.begin;
    if (is_alpha)
      for (int32_t i = 0; i < count; ++i) out[i] = pixels[i * m_target.PixelSize() + m_target.components];
    else if (m_target.components == 3)
      ReadLuminosityOfRGB(pixels, count, out);
    else
      ReadLuminosityOfCMYK(pixels, count, out);
  }

private:
  void SetBackdrop(const SoftMask& mask, const ColorSpace& space) {
    ColorPt color;
    if (!space || !mask.GetBackdropColor(color)) return;
    ColorPt out;
    if (m_target.components == 3) {
      space.Convert2RGB(color, out);
      for (int i = 0; i < 3; ++i) m_backdrop[static_cast<size_t>(i)] = ToByte(out[2 - i]);
    } else {
      space.Convert2CMYK(color, out);
      // Ink becomes light: 0.2 is 51 as a byte and is kept as 204.
      for (int i = 0; i < 4; ++i) m_backdrop[static_cast<size_t>(i)] = static_cast<uint8_t>(255 - ToByte(out[i]));
    }
  }

  PixelTarget m_target;
  std::array<uint8_t, 5> m_backdrop;
  std::vector<uint8_t> m_bytes;
};

}  // namespace

// Narrows the area to what the clip, the group's box and the element share, reuses or draws the
// plane, and hands it to the paint state. False means that nothing of the element can show, as the
// value outside is 0 and the plane is empty.
bool RenderPage::RenderSoftMask(const SoftMask& mask, const Element& element) {
  const Matrix2D to_device = m_device * element.GetGState().GetSoftMaskTransform() * mask.GetMatrix();
  PixelBox all = PixelsOf(m_clips.Box());
  Rect group_box;
  const bool has_box = mask.GetBBox(group_box);
  if (has_box) all = all.Intersected(PixelsOf(BoxOf(ToQuad(group_box, to_device))));
  PixelBox area = all;
  if (Rect box; element.GetBBox(box)) {
    box = BoxOf(ToQuad(box, m_device));
    box.Inflate(2, 2);  // hinting may move it
    area = area.Intersected(PixelsOf(box));
  }

  const bool is_known = m_soft_mask && m_soft_mask->mask == mask.GetSDFObj() && m_soft_mask->to_device == to_device;
  if (!is_known || !m_soft_mask->area.Contains(area)) {
    // A second element with the same mask is seldom the last one: from now on, all of it is there.
    if (is_known) area = all;
    // With no box of its own the group gets the area, taken back to its space. There x2 and y2 are
    // the last pixels, hence the 1.
    if (!has_box) group_box = Rect(area.x1, area.y1, area.x2 + 1., area.y2 + 1.).Transform(to_device.Inverse());
    m_soft_mask = DrawSoftMask(mask, to_device, group_box, area);
  }
  PaintState& paint = m_pixels.Paint();
  paint.soft_mask = m_soft_mask->plane;
  paint.outside_mask = m_soft_mask->outside;
  return m_soft_mask->outside || !m_soft_mask->area.IsEmpty();
}

std::shared_ptr<const SoftMaskPlane> RenderPage::DrawSoftMask(const SoftMask& mask, const Matrix2D& to_device,
                                                              const Rect& group_box, const PixelBox& area) {
  CountLayer(area, 25);  // each needs much more time than a group
  const Transfer transfer(mask.GetTransferFunct());
  const PixelBox visible = area.Intersected(m_pixels.Target().Box());
  const MaskPixels pixels(mask, area, visible);
  PixelTarget target = pixels.Target();
  auto plane = std::make_shared<SoftMaskPlane>();
  plane->mask = mask.GetSDFObj();
  plane->to_device = to_device;
  plane->area = area;
  // The transfer applies here as well: one that inverts turns the 0 outside an alpha mask into
  // 255.
  plane->outside = transfer(mask.IsAlpha() ? 0 : pixels.BackdropLuminosity());
  if (area.IsEmpty()) return plane;

  Matrix2D placed = to_device;
  placed.Translate(-area.x1, -area.y1);
  PaintedRows painted(target.height, target.y);
  target.painted = &painted;
  {
    // The block closes the reader's content and the inner page before the pixels are read.
    RenderPage page = MakeInnerPage();
    const GroupScope scope(*this, area);
    const IPDFElementReader::Scope content = m_reader->ScopedSoftMaskBegin(true);
    page.Render(target, *m_reader, placed, group_box);
  }

  // Pixels that aren't painted keep this value, as they still hold what the group started with,
  // from which `outside` was made.
  plane->bytes.assign(static_cast<size_t>(target.width) * static_cast<size_t>(target.height), plane->outside);
  plane->plane = {{plane->bytes.data(), target.width, target.height}, visible.x1, visible.y1};
  const bool is_alpha = mask.IsAlpha();
  for (int32_t y = 0; y < target.height; ++y) {
    const PaintedRows::Part& part = painted[y + target.y];
    if (part.IsEmpty()) continue;
    // The parts count from the area's origin and the plane's rows from target.x, so the difference
    // is the offset in the row.
    uint8_t* const begin = plane->plane.covers.Row(y) + (part.begin - target.x);
    pixels.Read(part, y + target.y, is_alpha, begin);
    std::transform(begin, begin + (part.end - part.begin), begin, transfer);
  }
  return plane;
}

}  // namespace qox::PDF
