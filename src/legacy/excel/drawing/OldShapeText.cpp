/*
 * Turns the text of a shape into an xdr:txBody. PutShapeText puts in the body properties, an empty
 * list style and the paragraphs one after another, because the schema wants them in this order.
 */
#include "legacy/excel/drawing/OldShapeText.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/xdr.h"
#include "legacy/excel/looks/DrawnText.h"

namespace qox::Legacy {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
using XML::Node;
using XML::Tree;

void PutBodyProperties(Tree& tree, const Node& body, const OldObjectText& text, const ShapeOptions& options) {
  constexpr uint16_t kFirstInset = 129, kWrap = 133;
  constexpr uint32_t kAcross = 36576, kDown = 27432;
  using Properties = a::TextBodyProperties;
  const Node& node = tree.Insert(body, a::el::bodyPr);
  // Insets are options 129 to 132 in the order left, top, right, bottom; what is missing gets the
  // usual width, 36576 EMU (2.88 points) across or 27432 (2.16 points) down.
  const auto get = [&](uint16_t number, uint32_t usual) {
    return static_cast<int32_t>(options.Get(kFirstInset + number, usual));
  };
  tree.Set(node, Properties::lIns, get(0, kAcross));
  tree.Set(node, Properties::tIns, get(1, kDown));
  tree.Set(node, Properties::rIns, get(2, kAcross));
  tree.Set(node, Properties::bIns, get(3, kDown));
  const uint32_t wrap = options.Get(kWrap, 0);
  // A missing wrap counts as 0 and gives square, 2 gives none; other values leave the attribute
  // out.
  if (wrap == 0 || wrap == 2) tree.Set(node, Properties::wrap, wrap ? tok::none : tok::square);
  tree.Set(node, Properties::vertOverflow, tok::clip);
  tree.Set(node, Properties::horzOverflow, tok::clip);
  constexpr std::pair<uint8_t, XML::Token> kAnchors[] = {
      {e_begin, tok::t}, {e_middle, tok::ctr}, {e_end, tok::b}, {e_justified, tok::just}, {e_distributed, tok::dist}};
  for (const auto& [code, token] : kAnchors)
    if (text.down == code) tree.Set(node, Properties::anchor, token);
  // Rotation counts from 1, so 2 takes the entry at 1, vert270; 0 and what is above 3 set nothing.
  constexpr XML::Token kDirections[] = {tok::wordArtVert, tok::vert270, tok::vert};
  if (text.rotation > 0 && text.rotation <= std::size(kDirections))
    tree.Set(node, Properties::vert, kDirections[text.rotation - 1]);
}

}  // namespace

void PutShapeText(Tree& tree, const Node& shape, const OldWorkbook& workbook, const OldObjectText& text,
                  const ShapeOptions& options) {
  const Node& body = tree.Insert(shape, XML::xdr::el::txBody);
  PutBodyProperties(tree, body, text, options);
  tree.Insert(body, a::el::lstStyle);
  PutParagraphs(tree, body, workbook, text.text, text.across);
}

}  // namespace qox::Legacy
