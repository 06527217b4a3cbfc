#include "layout/drawing/QRCode.h"

#include <algorithm>
#include <qrcodegen/qrcodegen.hpp>

#include "base/core/Exception.h"

namespace qox::Layout {

namespace {

constexpr int kQuietZone = 4;

void AddRect(Shape& shape, Area area) {
  shape.MoveTo({area.x, area.y});
  shape.LineTo({area.x + area.width, area.y});
  shape.LineTo({area.x + area.width, area.y + area.height});
  shape.LineTo({area.x, area.y + area.height});
  shape.Close();
}

qrcodegen::QrCode Encode(StringRef text, uint32_t error_level) {
  using qrcodegen::QrCode;
  constexpr QrCode::Ecc kLevels[] = {QrCode::Ecc::LOW, QrCode::Ecc::MEDIUM, QrCode::Ecc::QUARTILE, QrCode::Ecc::HIGH};
  try {
    return QrCode::encodeText(text.ToStdString().c_str(), kLevels[std::min(error_level, 3u)]);
  } catch (const std::length_error& error) {
    QOX_FAIL("%s", error.what());
  }
}

}  // namespace

QRCode DrawQRCode(StringRef text, const QRCodeLook& look) {
  const qrcodegen::QrCode code = Encode(text, look.error_level);
  const int size = code.getSize();
  const auto is_dark = [&](int row, int column) {
    const int last = size - 1;
    if (look.quarter_turns == 1) return code.getModule(last - row, column);
    if (look.quarter_turns == 2) return code.getModule(last - column, last - row);
    if (look.quarter_turns == 3) return code.getModule(row, last - column);
    return code.getModule(column, row);
  };
  const Unit side = (size + 2 * kQuietZone) * look.module, begin = kQuietZone * look.module;
  Shape paper, ink;
  paper.fill = look.background;
  ink.fill = look.foreground;
  AddRect(paper, {0, 0, side, side});
  for (int row = 0; row < size; ++row) {
    for (int column = 0, end; column < size; column = end + 1) {
      for (end = column; end < size && is_dark(row, end);) ++end;
      if (end > column)
        AddRect(ink,
                {begin + column * look.module, begin + row * look.module, (end - column) * look.module, look.module});
    }
  }
  return {side, {std::move(paper), std::move(ink)}};
}

}  // namespace qox::Layout
