/*
 * Encodes text as a QR code and turns it into two shapes of one size: the paper with the quiet
 * zone, and above it a single path with a rectangle for each run of dark squares in a row. Turning
 * happens while squares are read, so the drawing loop knows only rows and columns as they are
 * seen.
 */
#include "layout/drawing/QRCode.h"

#include <qrcodegen/qrcodegen.h>

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"

namespace qox::Layout {
namespace {

constexpr int kQuietZone = 4;

}  // namespace

QRCode DrawQRCode(const std::string& text, const QRCodeLook& look) {
  uint8_t room[qrcodegen_BUFFER_LEN_MAX], code[qrcodegen_BUFFER_LEN_MAX];
  const auto level = static_cast<qrcodegen_Ecc>(std::min(look.error_level, 3u));
  if (!qrcodegen_encodeText(text.c_str(), room, code, level, qrcodegen_VERSION_MIN, qrcodegen_VERSION_MAX,
                            qrcodegen_Mask_AUTO, true))
    QOX_FAIL("The text is too long for a QR code");

  const int squares = qrcodegen_getSize(code), last = squares - 1, all = squares + 2 * kQuietZone;
  // Turns go counterclockwise: with one, the upper left square seen is the upper right one of the
  // code. Numbers above 3 turn nothing.
  const auto is_dark = [&](int row, int column) {
    if (look.quarter_turns == 1) return qrcodegen_getModule(code, last - row, column);
    if (look.quarter_turns == 2) return qrcodegen_getModule(code, last - column, last - row);
    if (look.quarter_turns == 3) return qrcodegen_getModule(code, row, last - column);
    return qrcodegen_getModule(code, column, row);
  };
  const Vec size = look.size == Vec() ? Vec{all * look.square, all * look.square} : look.size;
  // Corners are rounded, not widths, so that neighbours share an edge without gaps. With 29
  // squares on 100 units, columns 0, 1 and 2 begin at 14, 17 and 21.
  const auto get_corner = [&](int row, int column) {
    return Vec{static_cast<Unit>(std::lround(double(column + kQuietZone) * size.x / all)),
               static_cast<Unit>(std::lround(double(row + kQuietZone) * size.y / all))};
  };

  const auto paper = std::make_shared<Shape>(), ink = std::make_shared<Shape>();
  paper->fill = look.background;
  ink->fill = look.foreground;
  paper->AddRect({0, 0, size.x, size.y});
  for (int row = 0; row < squares; ++row) {
    // The square at `end` is light or outside, so the next run begins behind it.
    for (int column = 0, end; column < squares; column = end + 1) {
      for (end = column; end < squares && is_dark(row, end);) ++end;
      if (end == column) continue;
      const Vec from = get_corner(row, column), to = get_corner(row + 1, end);
      ink->AddRect({from.x, from.y, to.x - from.x, to.y - from.y});
    }
  }
  return {size, {paper, ink}};
}

}  // namespace qox::Layout
