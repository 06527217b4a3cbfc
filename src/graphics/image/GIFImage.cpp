/*
 * Decodes the first picture of a GIF with giflib and hands it out row by row, placed on the GIF's
 * screen. The constructor does all the decoding: it passes over the blocks before the picture,
 * then takes the palette and the indices, in the order in which the library moves through the
 * file. The result is a Frame that doesn't change afterwards and is shared by the readers from
 * GetDecodedData. Each reader keeps only its own current row and turns indices into RGB, or RGB
 * with opacity.
 */
#include "graphics/image/GIFImage.h"

#include <gif_lib.h>

#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"

namespace qox::Img {
namespace {

using Frame = GIFImage::Frame;

void Require(bool is_good) { QOX_REQUIRE_AS("result == GIF_OK", is_good, "GIF decoding failed!"); }

// The bytes not read yet. The decoder keeps a pointer to this object, so it must outlive the
// decoder and stay in place.
struct Input {
  std::span<const unsigned char> rest;
};

struct Closer {
  void operator()(GifFileType* gif) const { DGifCloseFile(gif, nullptr); }
};
using Decoder = std::unique_ptr<GifFileType, Closer>;

Decoder Open(Input& input) {
  const auto read = [](GifFileType* gif, GifByteType* to, int size) {
    auto& rest = static_cast<Input*>(gif->UserData)->rest;
    // At the end of the data fewer bytes than asked for, down to 0, are returned, which tells
    // giflib that the file is over.
    const size_t count = std::min(rest.size(), static_cast<size_t>(std::max(size, 0)));
    std::memcpy(to, rest.data(), count);
    rest = rest.subspan(count);
    return static_cast<int>(count);
  };
  Decoder gif(DGifOpen(&input, read, nullptr));
  Require(gif != nullptr);
  return gif;
}

// Passes over what stands before the first picture; one of these blocks may tell which colour is transparent.
int FindPicture(GifFileType& gif) {
  // If several control blocks come before the picture, the last one that can be read wins.
  int transparent = NO_TRANSPARENT_COLOR;
  for (;;) {
    GifRecordType type;
    Require(DGifGetRecordType(&gif, &type) == GIF_OK);
    if (type == IMAGE_DESC_RECORD_TYPE) break;
    // The record that ends a file isn't an extension either, so a GIF without a picture raises an
    // error here.
    Require(type == EXTENSION_RECORD_TYPE);
    int code;
    GifByteType* block;
    Require(DGifGetExtension(&gif, &code, &block) == GIF_OK);
    GraphicsControlBlock control;
    // The first byte of a block is its length and the data follow it. An extension without data
    // gives a null block.
    if (code == GRAPHICS_EXT_FUNC_CODE && block && DGifExtensionToGCB(block[0], block + 1, &control) == GIF_OK)
      transparent = control.TransparentColor;
    while (block) Require(DGifGetExtensionNext(&gif, &block) == GIF_OK);
  }
  // Reading the description also fills gif.Image, on which the palette, the size and the row order
  // depend.
  Require(DGifGetImageDesc(&gif) == GIF_OK && gif.Image.Width > 0 && gif.Image.Height > 0);
  return transparent;
}

// Data that end early leave the rest transparent, or in the first colour.
void ReadIndices(GifFileType& gif, Frame& frame) {
  // Interlaced rows come in four passes. With 8 rows they arrive as 0, then 4, then 2 and 6, then
  // 1, 3, 5 and 7.
  struct Pass {
    uint32_t first, step;
  };
  static constexpr Pass kInterlaced[] = {{0, 8}, {4, 8}, {2, 4}, {1, 2}};
  static constexpr Pass kPlain[] = {{0, 1}};
  RequireMemoryFor(uint64_t{frame.width} * frame.height);
  // Without a transparent index the value is -1, which becomes index 0.
  frame.indices.assign(size_t{frame.width} * frame.height, static_cast<uint8_t>(std::max(frame.transparent, 0)));
  bool has_rows = false;
  for (const Pass& pass : gif.Image.Interlace ? std::span<const Pass>(kInterlaced) : std::span<const Pass>(kPlain)) {
    for (uint32_t y = pass.first; y < frame.height; y += pass.step) {
      // A failure ends the reading. With at least one row complete the picture is kept as far as
      // it came; if the very first row fails, Require raises the error.
      if (DGifGetLine(&gif, &frame.indices[size_t{y} * frame.width], static_cast<int>(frame.width)) != GIF_OK)
        return Require(has_rows);
      has_rows = true;
    }
  }
}

void ReadPalette(const GifFileType& gif, Frame& frame) {
  // Indices beyond the end of a short colour table find zeros here and come out black, as do all
  // when there is no table.
  frame.palette = {};
  // The picture's own colours go before those of the whole screen.
  const ColorMapObject* const colors = gif.Image.ColorMap ? gif.Image.ColorMap : gif.SColorMap;
  for (size_t i = 0; colors && i < static_cast<size_t>(std::min(colors->ColorCount, 256)); ++i) {
    const GifColorType& color = colors->Colors[i];
    frame.palette[3 * i] = color.Red;
    frame.palette[3 * i + 1] = color.Green;
    frame.palette[3 * i + 2] = color.Blue;
  }
}

// Produces one row of the screen per call of Process, clipping the picture to it. A pixel has 3
// bytes, or 4 with opacity.
class Rows final : public Filters::BufFilter {
public:
  Rows(std::shared_ptr<const Frame> frame, uint32_t width, uint32_t height, size_t pixel_size)
      : BufFilter(nullptr, width * pixel_size, true),
        m_frame(std::move(frame)),
        m_width(width),
        m_height(height),
        m_pixel_size(pixel_size) {}
  const char* GetName() const override { return "GIFRows"; }
  void Flush() override {}

private:
  size_t Process() override {
    if (m_y == m_height) return 0;
    // The buffer still holds the row before. With opacity, zeros mean transparent, so whatever the
    // picture doesn't cover needs no more work.
    std::memset(mp_buf_begin, 0, m_buf_size);
    const uint32_t y = m_y++;
    const Frame& frame = *m_frame;
    // The order of these tests matters, as the numbers are unsigned: y - top is taken only when y
    // has reached top, and left must be below the width for the subtraction in the loop.
    if (y < frame.top || y - frame.top >= frame.height || frame.left >= m_width) return m_buf_size;
    const uint8_t* const indices = &frame.indices[size_t{y - frame.top} * frame.width];
    uint8_t* out = mp_buf_begin + frame.left * m_pixel_size;
    // A picture 20 wide at left 90 on a screen 100 wide gives 10 pixels.
    for (uint32_t x = 0; x < std::min(frame.width, m_width - frame.left); ++x, out += m_pixel_size) {
      // The index is compared as an int from 0 to 255, so a transparent value of -1 matches no
      // pixel.
      if (indices[x] == frame.transparent) continue;
      std::memcpy(out, &frame.palette[size_t{3} * indices[x]], 3);
      if (m_pixel_size == 4) out[3] = 255;
    }
    return m_buf_size;
  }

  std::shared_ptr<const Frame> m_frame;
  uint32_t m_width, m_height, m_y = 0;
  size_t m_pixel_size;
};

}  // namespace

GIFImage::GIFImage(FileBytes file) : ImageFile(std::move(file)) {
  // Declared before the decoder so that it is destroyed after it.
  Input input{m_file.View()};
  const Decoder gif = Open(input);
  auto frame = std::make_shared<Frame>();
  frame->transparent = FindPicture(*gif);
  frame->left = static_cast<uint32_t>(gif->Image.Left);
  frame->top = static_cast<uint32_t>(gif->Image.Top);
  frame->width = static_cast<uint32_t>(gif->Image.Width);
  frame->height = static_cast<uint32_t>(gif->Image.Height);
  ReadPalette(*gif, *frame);
  ReadIndices(*gif, *frame);

  m_width = static_cast<uint32_t>(gif->SWidth);
  m_height = static_cast<uint32_t>(gif->SHeight);
  m_dpi_x = m_dpi_y = 96;
  m_bps = 8;
  m_color_space = e_rgb;
  const auto& indices = frame->indices;
  const bool covers_screen =
      frame->left == 0 && frame->top == 0 && frame->width >= m_width && frame->height >= m_height;
  // Opacity is handed out only if something can show through: a part of the screen without
  // picture, or a pixel that really has the transparent index. One that is declared but not used
  // leaves three components.
  m_has_alpha = !covers_screen || (frame->transparent >= 0 &&
                                   std::find(indices.begin(), indices.end(), frame->transparent) != indices.end());
  m_num_comps = m_has_alpha ? 4 : 3;
  m_frame = std::move(frame);
}

std::unique_ptr<Filters::Filter> GIFImage::GetDecodedData() const {
  return std::make_unique<Rows>(m_frame, m_width, m_height, static_cast<size_t>(m_num_comps));
}

}  // namespace qox::Img
