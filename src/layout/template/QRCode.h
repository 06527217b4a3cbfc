// QR codes as drawings that stand in text.
#pragma once

#include "layout/elements/insets/Canvas.h"

namespace qox::Layout {

// The level tells how much of it may be damaged, from 0 to 3. Raises a TemplateException when the text is too long.
std::unique_ptr<Canvas> MakeQRCode(const std::string& text, Vec size, int level);

}  // namespace qox::Layout
