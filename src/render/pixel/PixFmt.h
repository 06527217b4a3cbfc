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
#include <utility>
#include <vector>

#include "graphics/vector/CoverStamp.h"
#include "graphics/vector/CoveragePlane.h"
#include "pdf/content/GState.h"
#include "render/pixel/BlendModes.h"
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
  uint8_t* spot_alpha = nullptr;  // the alpha of what hides the spot inks below the group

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

// Multiplies the components with the alpha that follows them. Amounts of spot inks are no light, but what takes it
// away.
void PremultiplyColor(uint8_t* color, int components, bool is_light) noexcept;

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
  int ColorSize() const noexcept {
    return (m_inks.empty() ? m_state.target.components : static_cast<int>(m_inks.size())) + 1;
  }
  // How many spot inks a colour of this space puts into channels; 0: it is painted as a process colour.
  int SpotComponentCount(const ColorSpace& space) const;

  // Rows of pixels; what lies outside of the clip is left out.
  void BlendHLine(int32_t x, int32_t y, int32_t count, const uint8_t* color, uint8_t cover);
  void BlendHLineCovers(int32_t x, int32_t y, int32_t count, const uint8_t* color, const uint8_t* covers);
  // A colour for each pixel, ColorSize() bytes apart, and a cover for each, or the one cover when `covers` is null.
  void BlendColorHSpan(int32_t x, int32_t y, int32_t count, const uint8_t* colors, const uint8_t* covers,
                       uint8_t cover);
  void BlendScanline(const Scanline& row, const uint8_t* color);
  void BlendStamp(const CoverStamp& shape, int32_t x, int32_t y, const uint8_t* color);  // moved by x and y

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
  struct Chunk;
  // One ink of the colours in use: in a component of the pixels, or in a channel.
  struct Ink {
    int process;
    SeparationChannel* channel;
  };

  void Prepare();
  // Of the pixels from x on; a step of 0 repeats the one colour or cover.
  void Blend(int32_t x, int32_t y, int32_t count, const uint8_t* colors, int color_step, const uint8_t* covers,
             int cover_step);
  bool ReadChunk(Chunk& chunk, const uint8_t* colors, int color_step, const uint8_t* covers, int cover_step) const;
  void ScaleChunk(Chunk& chunk) const;
  void BlendChunk(Chunk& chunk);
  void BlendKnockout(Chunk& chunk);

  // Pixels with spot inks or overprint
  void AddInk(const ColorSpace& space, int component);
  uint8_t* InkPixel(SeparationChannel& channel, size_t pixel) const noexcept;
  void BlendInks(uint8_t* pixel, size_t index, const uint8_t* color);
  void SetInks(uint8_t* pixel, size_t index, const uint8_t* color);
  void OverprintProcess(uint8_t* pixel, const uint8_t* color);
  void KnockOutInks(const Chunk& chunk);

  PaintState m_state;
  // The colours in use
  std::vector<Ink> m_inks;  // those of spot colours; none for process colours
  std::vector<SeparationChannel*> m_other_channels;
  bool m_is_overprinted = false;
  bool m_keeps_uninked = false;  // overprint mode 1, for colours given as CMYK
  bool m_is_invisible = false;   // all inks are "None"
  // What follows from the state, see Prepare
  const BlendFunctions* m_blend = nullptr;
  bool m_is_ready = false;
  bool m_is_plain = false;
};

}  // namespace qox::PDF
