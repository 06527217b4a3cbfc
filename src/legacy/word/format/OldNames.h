// What the numbers of old Word files are called in documents of today. Numbers without a name give an empty text.
#pragma once

#include <string>

#include "base/core/StringRef.h"

namespace qox::Legacy {

StringRef GetJustification(int code);
StringRef GetUnderline(int code);
StringRef GetTextEffect(int code);
StringRef GetHighlight(int index);
StringRef GetTabAlignment(int code);
StringRef GetTabLeader(int code);
StringRef GetFrameWrap(int code);
StringRef GetHorizontalAnchor(int code);
StringRef GetVerticalAnchor(int code);
StringRef GetHorizontalPlace(int value);  // of frames and tables: "left" for 0
StringRef GetVerticalPlace(int value);
StringRef GetTextDirection(int code);
StringRef GetCellAlignment(int code);
StringRef GetWidthUnit(int code);
StringRef GetBorderKind(int code);
StringRef GetShading(int pattern);

std::string GetColour(int index);               // "FF0000", "auto"
std::string GetColour(uint32_t value);          // 0xRRGGBB
std::string GetLanguageTag(uint16_t language);  // "en-US"

}  // namespace qox::Legacy
