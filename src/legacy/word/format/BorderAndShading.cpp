/*
 * Translates the binary codes of borders and shadings into attributes of the XML tree. The length
 * of a code alone tells its form, so callers must pass exactly the bytes of one code. Borders of
 * all forms first become a `Border`, with the width in 1/8 pt, and are written from there.
 */
#include "legacy/word/format/BorderAndShading.h"

#include <algorithm>

#include "legacy/word/format/OldNames.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;

struct Border {
  int kind = 0, width = 0, space = 0;
  bool has_shadow = false;
  std::string colour = "auto";
};

Border ReadBorder(Bytes code) {
  const ByteFields fields(code);
  Border border;
  if (code.size() >= 8) {
    border = {fields.Get<uint8_t>(5), fields.Get<uint8_t>(4), fields.Get<uint8_t>(6) & 31,
              (fields.Get<uint8_t>(6) & 32) != 0, ReadColour(code.first(4))};
  } else if (code.size() >= 4) {
    border = {fields.Get<uint8_t>(1), fields.Get<uint8_t>(0), fields.Get<uint8_t>(3) & 31, false,
              GetColour(int{fields.Get<uint8_t>(2)})};
  } else {
    // Widths up to 5 count 3/4 pt, which is 6/8; 6 and 7 are kinds instead and get a width of 6.
    // For example 0x004A has width 2, kind 1 and colour 1, so it becomes 12/8 pt.
    const auto bits = fields.Get<uint16_t>(0);
    const int width = bits & 7;
    border = {width > 5 ? width : bits >> 3 & 3, 6 * (width > 5 ? 1 : width), 0, (bits & 32) != 0,
              GetColour(bits >> 6 & 31)};
  }
  return border;
}

}  // namespace

std::string ReadColour(Bytes colour) {
  const ByteFields fields(colour);
  if (fields.Get<uint8_t>(3) == 0xFF) return "auto";
  // The first byte goes on top: 0x12, 0x34, 0x56 give 0x123456. It is passed unsigned, whereas
  // colour indexes go in as int.
  return GetColour(uint32_t{fields.Get<uint8_t>(0)} << 16 | fields.Get<uint8_t>(1) << 8 | fields.Get<uint8_t>(2));
}

void WriteBorder(XML::Tree& tree, const XML::Node& border, Bytes code) {
  // Must come before decoding, which would take 255 for a kind. An empty code passes this test as
  // well and gives "nil".
  if (std::ranges::all_of(code, [](unsigned char byte) { return byte == 0xFF; }))
    return SetText(tree, border, kVal, "nil");
  const Border line = ReadBorder(code);
  SetText(tree, border, kVal, GetBorderKind(line.kind));
  SetText(tree, border, w::Border::color.name, line.colour);
  SetNumber(tree, border, w::Border::space.name, line.space);
  SetNumber(tree, border, w::Border::sz.name, line.width);
  if (line.has_shadow) SetText(tree, border, w::Border::shadow.name, "1");
}

void PutShading(XML::Tree& tree, const XML::Node& parent, Bytes code) {
  const ByteFields fields(code);
  std::string colour, back;
  int pattern = 0;
  if (code.size() >= 10) {
    colour = ReadColour(code.first(4));
    back = ReadColour(code.subspan(4, 4));
    pattern = fields.Get<uint16_t>(8);
  } else {
    const auto bits = fields.Get<uint16_t>(0);
    // Leaves before `Put`, so the parent gets no empty element.
    if (bits == 0xFFFF) return;
    colour = GetColour(bits & 31);
    back = GetColour(bits >> 5 & 31);
    // 0x0441 gives colour 1, background 2 and pattern 1.
    pattern = bits >> 10;
  }
  const XML::Node& shading = tree.Put(parent, w::el::shd);
  SetText(tree, shading, kVal, GetShading(pattern));
  SetText(tree, shading, w::Shd::color.name, colour);
  SetText(tree, shading, w::Shd::fill.name, back);
}

}  // namespace qox::Legacy
