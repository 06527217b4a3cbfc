// Text as a QR code.
#pragma once

#include <memory>
#include <vector>

#include "base/core/StringRef.h"
#include "layout/drawing/Shape.h"

namespace qox::Layout {

struct QRCodeLook {
  uint32_t error_level = 2;  // 0 to 3: how much of it may be damaged
  uint32_t foreground = 0xFF000000, background = 0xFFFFFFFF;
  uint32_t quarter_turns = 0;
  Vec size = {};      // of the whole; nothing: as the squares make it
  Unit square = 120;  // the side of a dark or light one
};

struct QRCode {
  Vec size;                                          // with the quiet zone of four squares around it
  std::vector<std::shared_ptr<const Shape>> shapes;  // with the pen at its upper left corner
};

// Raises an error when the text is too long for the largest code.
QRCode DrawQRCode(const std::string& text, const QRCodeLook& look);

}  // namespace qox::Layout
