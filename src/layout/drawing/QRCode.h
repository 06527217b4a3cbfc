// Text as a QR code.
#pragma once

#include "base/core/StringRef.h"
#include "layout/drawing/Shape.h"

namespace qox::Layout {

struct QRCodeLook {
  uint32_t error_level = 2;  // 0 to 3: how much of it may be damaged
  uint32_t foreground = 0xFF000000, background = 0xFFFFFFFF;
  uint32_t quarter_turns = 0;
  Unit module = 120;  // a dark or light square of it
};

struct QRCode {
  Unit side;                  // with the quiet zone of four modules around it
  std::vector<Shape> shapes;  // with the pen at its upper left corner
};

// Raises an error when the text is too long for the largest code.
QRCode DrawQRCode(StringRef text, const QRCodeLook& look);

}  // namespace qox::Layout
