/*
 * Turns a text into a canvas with a QR code. The library encodes the text into a grid of squares,
 * which are scaled with their border to the wanted size and drawn as one dark shape on a white
 * ground.
 */
#include "layout/template/QRCode.h"

#include <qrcodegen/qrcodegen.h>

#include <cmath>

#include "layout/template/TemplateErrors.h"

namespace qox::Layout {
namespace {

constexpr int kBorder = 4;  // squares that stay light on each side, for those who read it

void AddRect(Shape& shape, Vec from, Vec to) {
  shape.MoveTo(from);
  shape.LineTo({to.x, from.y});
  shape.LineTo(to);
  shape.LineTo({from.x, to.y});
  shape.Close();
}

}  // namespace

std::unique_ptr<Canvas> MakeQRCode(const std::string& text, Vec size, int level) {
  uint8_t room[qrcodegen_BUFFER_LEN_MAX], code[qrcodegen_BUFFER_LEN_MAX];
  // The last argument lets the library raise the level where the code doesn't grow by it.
  if (!qrcodegen_encodeText(text.c_str(), room, code, static_cast<qrcodegen_Ecc>(level), qrcodegen_VERSION_MIN,
                            qrcodegen_VERSION_MAX, qrcodegen_Mask_AUTO, true))
    FailTemplate("The text is too long for a QR code");
  const int squares = qrcodegen_getSize(code);
  const double all = squares + 2 * kBorder;
  // Rounds each edge from its place in the grid, so neighbours share it without gaps. With 21
  // squares, all is 29; at a width of 2900, square 0 goes from 400 to 500.
  const auto place = [&](int x, int y) {
    return Vec{static_cast<Unit>(std::lround((x + kBorder) * size.x / all)),
               static_cast<Unit>(std::lround((y + kBorder) * size.y / all))};
  };
  const auto ground = std::make_shared<Shape>(), dark = std::make_shared<Shape>();
  ground->fill = 0xFFFFFFFF;
  AddRect(*ground, {}, size);
  dark->fill = 0xFF000000;
  for (int y = 0; y < squares; ++y) {
    // Dark neighbours in a row become one rectangle. The square at end is light or outside, so the
    // next search begins behind it.
    for (int x = 0, end; x < squares; x = end + 1) {
      for (end = x; end < squares && qrcodegen_getModule(code, end, y);) ++end;
      if (end > x) AddRect(*dark, place(x, y), place(end, y + 1));
    }
  }
  auto canvas = std::make_unique<Canvas>(size);
  canvas->text = text;
  Figure& figure = canvas->Add<Figure>();
  figure.size = size;
  figure.shapes = {ground, dark};
  return canvas;
}

}  // namespace qox::Layout
