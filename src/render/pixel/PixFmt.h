// Mixes colours into the pixels of a page or a group. Everything that is drawn ends here, as rows of pixels.
//
//   PixFmt pixels(target);
//   pixels.Paint().const_alpha = 127;                 // how to paint, see PaintState
//   SpanColor red = pixels.UseColor(space, color, 1.0, {});
//   FillShape(pixels, rasterizer, red, {});            // ShapeFill.h; or the Blend functions below
//   pixels.ResetColor();
//
// A group is painted on planes of its own. PixFmt::StateGuard brings back all that was in force before:
//
//   {
//     PixFmt::StateGuard guard(pixels);
//     pixels.SetTarget(group_pixels);
//     pixels.Paint().group_alpha = ...;
//   }
//
// Copies paint on the same target; threads that paint different rows use one each.
#pragma once

#include <optional>
#include <span>

#include "graphics/pixel/CoveragePlane.h"
#include "pdf/content/GState.h"
#include "render/pixel/PixelTarget.h"
#include "render/pixel/SeparationChannel.h"

namespace qox::PDF {

struct PaintState {
  PixelTarget target;
  PixelBox clip;  // nothing is painted outside; at first all of the target
  BlendMode blend_mode = BlendMode::normal;

  uint8_t const_alpha = 255;
  bool colors_have_alpha = true;  // const_alpha is part of the colours already
  bool alpha_is_shape = false;    // const_alpha and the soft mask change the shape, not the opacity
  bool clamps_to_alpha = false;   // partly covered colours are cut off at their new alpha, not scaled

  std::optional<CoveragePlane> soft_mask;
  uint8_t outside_mask = 0;  // the value of the mask where its plane doesn't reach

  // Planes of the group that is painted: a byte for each pixel of the target, rows without gaps.
  uint8_t* group_alpha = nullptr;
  uint8_t* group_shape = nullptr;
  uint8_t* spot_alpha = nullptr;  // the group's alpha where spot inks were painted

  // In a knockout group each element replaces those before it: it is mixed with the pixels with which the group began.
  const uint8_t* knockout_backdrop = nullptr;   // laid out as the target
  std::optional<CoveragePlane> knockout_shape;  // of the group that is put into it, else its covers are the shape
  bool knockout_shape_is_alpha = false;         // the shape is the alpha of the colours

  // Spot inks are kept in planes of their own, for overprint and for separations.
  SeparationChannels* channels = nullptr;
  bool keeps_spots = false;
  bool is_process_only = false;   // but not here, as in the group of a soft mask
  bool spots_are_merged = false;  // the group's planes were merged: its pixels leave the inks below alone
};

struct Overprint {
  bool is_on = false;
  int mode = 0;  // 1: components without ink leave what lies below
};

class PixFmt {
public:
  PixFmt() = default;
  explicit PixFmt(const PixelTarget& target) { SetTarget(target); }

  const PaintState& State() const noexcept { return m_state; }
  PaintState& Paint() noexcept {  // to change it; don't keep the reference
    m_is_ready = false;
    return m_state;
  }
  const PixelTarget& Target() const noexcept { return m_state.target; }
  void SetTarget(const PixelTarget& target);  // and its clip
  void Reset();                               // everything but the target, for a new page

  // What the colours that follow are: single ones, or those of an image or shading, whose space is all that's known
  // before. Finds or makes the channels of its spot inks.
  SpanColor UseColor(const ColorSpace& space, const ColorPt& color, double alpha, const Overprint& overprint);
  void UseColorSpace(const ColorSpace& space, const Overprint& overprint);
  void ResetColor() noexcept;  // back to process colours without overprint, after each fill
  // A colour as the Blend functions want it; returns the number of its bytes, which is ColorSize().
  int ResolveColor(const ColorSpace& space, const ColorPt& color, double alpha, uint8_t* out) const;
  int ColorSize() const noexcept { return (m_spot_count ? m_spot_count : m_state.target.components) + 1; }
  // How many spot inks a colour of this space puts into channels; 0: it is painted as a process colour.
  int SpotComponentCount(const ColorSpace& space) const;

  // Rows of pixels; what lies outside of the clip is left out.
  void BlendHLine(int32_t x, int32_t y, int32_t count, const uint8_t* color, uint8_t cover);
  void BlendHLineCovers(int32_t x, int32_t y, int32_t count, const uint8_t* color, const uint8_t* covers);
  // A colour for each pixel, ColorSize() bytes apart, and a cover for each, or the one cover when `covers` is null.
  void BlendColorHSpan(int32_t x, int32_t y, int32_t count, const uint8_t* colors, const uint8_t* covers,
                       uint8_t cover);
  void BlendScanline(const Scanline& row, const uint8_t* color);

  class StateGuard {
  public:
    explicit StateGuard(PixFmt& pixels) : m_pixels(&pixels), m_state(pixels.m_state) {}
    StateGuard(const StateGuard&) = delete;
    StateGuard& operator=(const StateGuard&) = delete;
    ~StateGuard() { Release(); }
    void Release() {
      if (PixFmt* pixels = std::exchange(m_pixels, nullptr)) pixels->Paint() = std::move(m_state);
    }

  private:
    PixFmt* m_pixels;
    PaintState m_state;
  };

private:
  PaintState m_state;
  bool m_is_ready = false;
  int m_spot_count = 0;  // of the colours in use; 0: process colours
};

}  // namespace qox::PDF
