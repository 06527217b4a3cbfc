/*
 * Writes a QR code into a run as a DISPLAYBARCODE field whose stored result is a PNG picture of
 * the same code. AddBarcode draws the picture first, since the number of squares in it also sets
 * the scale in the field's instruction. Then it adds the begin mark, instruction, separator,
 * picture and end mark in the order in which a reader of the field must meet them.
 */
#include "ooxml/word/made/MadeBarcode.h"

#include <algorithm>
#include <cmath>

#include "io/images/ImageCodecs.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/w.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/ReadAllBytes.h"
#include "layout/drawing/QRCode.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;

struct Squares {
  int32_t count;  // on each side, with the quiet zone
  ByteSpan picture;
};

Squares DrawSquares(const MadeBarcode& code) {
  constexpr int32_t kPixels = 8;  // on the side of a square, as programs blur pictures that they enlarge
  const Layout::QRCode drawn = Layout::DrawQRCode(code.text, {.error_level = code.error_level, .square = kPixels});
  const int32_t side = drawn.size.x;
  std::vector<unsigned char> samples(static_cast<size_t>(side) * static_cast<size_t>(side), 0xFF);
  const std::vector<Layout::Vec>& corners = drawn.shapes.back()->points;
  // Four points in a row make one rectangle, and the first and third are opposite corners. Taking
  // the smaller and the larger of each pair makes it irrelevant which way the corners run.
  for (size_t first = 0; first + 3 < corners.size(); first += 4) {  // of each dark rectangle
    const auto [left, right] = std::minmax({corners[first].x, corners[first + 2].x});
    const auto [top, bottom] = std::minmax({corners[first].y, corners[first + 2].y});
    for (int32_t row = top; row < bottom; ++row) {
      const auto line = samples.begin() + int64_t{row} * side;
      std::fill(line + left, line + right, 0);
    }
  }
  Filters::ExtBufInputFilter source(samples.data(), samples.size());
  Filters::FilterReader rows(source);
  Filters::MemoryFilter file(1 << 12, false);
  Filters::FilterWriter out(file);
  const auto size = static_cast<uint32_t>(side);
  Filters::PNG::PNGCompress(out, rows, size, size, size, Filters::PNG::e_gray);
  // Must come before the filter turns from writing to reading, or bytes still held by the writer
  // would be missing from the picture.
  out.Flush();
  file.SetAsInputFilter();
  return {side / kPixels, ByteSpan(Filters::ReadAll(file))};
}

// Else a text could end its quotes, and add switches.
std::string Quote(const std::string& text) {
  std::string quoted = "\"";
  for (const char letter : text) {
    if (letter == '"' || letter == '\\') quoted += '\\';
    quoted += letter;
  }
  return quoted + '"';
}

}  // namespace

void AddBarcode(opc::Part& part, const XML::Node& run, const MadeBarcode& code, uint32_t id) {
  XML::Tree& tree = part.Edit();
  const auto add_mark = [&](XML::Token type) {
    tree.Set(tree.Insert(run, w::el::fldChar), w::FldChar::fldCharType, type);
  };
  const Squares squares = DrawSquares(code);
  // A square of 3 points counts as 100 percent: 87 points over 29 squares are 3 points each, so
  // 100.
  const double scale = Layout::ToPoints(code.size.x) / squares.count * 100 / 3;  // in percent of Word's usual squares
  const auto percent = std::clamp(std::lround(scale), 10L, 1000L);
  add_mark(tok::begin);
  const XML::Node& instruction = tree.Insert(run, w::el::instrText);
  // The instruction begins and ends with a space, which XML readers may otherwise drop.
  tree.Set(instruction, w::Text::xml_space, StringRef("preserve"));
  tree.SetText(instruction, " DISPLAYBARCODE " + Quote(code.text) + " QR \\q " + std::to_string(code.error_level) +
                                " \\s " + std::to_string(percent) + " ");
  add_mark(tok::separate);
  AddPicture(part, run, {squares.picture, code.size, code.text}, id);
  add_mark(tok::end);
}

}  // namespace qox::OOXML
