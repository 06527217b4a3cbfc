// Brings the finished pixels of a page, drawn on nothing, into the picture that was asked for: over the background, as
// grey, colours for screens, or inks.
#pragma once

#include <atomic>

#include "render/pixel/PixelFormat.h"
#include "render/pixel/PixelTarget.h"
#include "render/pixel/SeparationChannel.h"

namespace qox::PDF {

struct TransferOptions {
  bool blends = true;         // over the background, where the picture has something; else the page replaces it
  bool unmultiplies = false;  // colours of the picture aren't premultiplied

  std::array<uint8_t, 4> page_color{255, 255, 255, 255};  // red, green, blue, alpha
  bool has_grid = false;                                  // instead of it a chequered ground
  int32_t grid_x = 0, grid_y = 0;

  const SeparationChannels* inks = nullptr;  // laid over the page

  // Each ends the transfer before the next row.
  const std::atomic<bool>* cancel = nullptr;
  const std::atomic<bool>* lock_request = nullptr;
};

// The picture has the layout of a target, but for 4 components it holds amounts of ink: 0 is none. False when the sizes
// differ or there is no picture.
bool TransferPage(const PixelTarget& page, const PixelTarget& picture, const TransferOptions& options);
// Into a file of rows without gaps: red, green, blue, alpha. What it has already is the picture below.
void TransferPage(const PixelTarget& page, const std::string& path, const TransferOptions& options);
// Over paper of one colour, given as the format's source, and into the memory of the page: no format needs more room.
// Returns the bytes from one row to the next.
uint32_t PackPage(const PixelTarget& page, const uint8_t* paper, PixelFormat format, const TransferOptions& options);

// For a page that was drawn on the picture itself: its colours are no longer premultiplied.
void Unpremultiply(const PixelTarget& picture);

}  // namespace qox::PDF
