// Shapes of old office files as VML, by their options. Where they stand is said by whoever holds them.
#pragma once

#include <functional>

#include "io/schema/Tree.h"
#include "legacy/drawing/ShapeOptions.h"

namespace qox::Legacy {

constexpr uint16_t e_option_vertical_text =
    242;  // WordArt whose letters stand below each other: width and height are swapped

std::string GetVmlId(uint32_t shape);  // by its number in the file

// Parts of v:shape's style: turned and mirrored; then the place on a page, where the options say what it is relative
// to and whether it lies behind the text, else the others do. Of those on one side of the text the higher order wins.
std::string GetVmlStyle(const ShapeOptions& options, bool is_mirrored, bool is_upside_down);
std::string GetVmlPlace(const ShapeOptions& options, uint32_t horizontal, uint32_t vertical, bool is_behind,
                        int order = 1);

// The relationship of a picture, by the number that an option has for it; empty: there is none.
using LinkVmlPicture = std::function<std::string(uint32_t number)>;

// The v:shape with outline, fill, line, WordArt and picture, without a style
const XML::Node& PutVmlShape(XML::Tree& tree, const XML::Node& parent, uint16_t code, const ShapeOptions& options,
                             const LinkVmlPicture& link);
std::string GetWrapCorners(const ShapeOptions& options);  // where text flows around; empty: around the box
const XML::Node& PutVmlTextBox(XML::Tree& tree, const XML::Node& shape, const ShapeOptions& options);  // for its text

enum class VmlWrap : uint8_t { top_and_bottom, square, none, tight, through };  // how text goes around
// On which side of it: 0 both, 1 left, 2 right, 3 the wider one
void PutVmlWrap(XML::Tree& tree, const XML::Node& shape, VmlWrap wrap, uint32_t side);

}  // namespace qox::Legacy
