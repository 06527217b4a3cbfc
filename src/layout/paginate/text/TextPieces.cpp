/*
 * Turns a text into glyphs and measures them. ShapeText splits the text by font, shapes each part
 * and gives it the x where the parts before it end. The sum of advances and the ink rely on these
 * places, so a list of pieces must stay in this order.
 */
#include "layout/paginate/text/TextPieces.h"
#include "layout/values/Fine.h"

#include <algorithm>

namespace qox::Layout {

// Adds up in 64 bits and stops at 2^30 after each glyph, so that a very long text can't overflow
// the 32 bits of the result.
static Fine AddAdvances(Fine begin, std::span<const ShapedGlyph> glyphs) {
  constexpr int64_t kFarthest = 1 << 30;
  int64_t x = begin.value;
  for (const ShapedGlyph& glyph : glyphs) x = std::min(x + glyph.advance, kFarthest);
  return Fine(static_cast<int32_t>(x));
}

FeatureKey ChooseFeatures(const ResolvedFormat& format) {
  constexpr std::pair<uint32_t, uint32_t> switches[] = {{e_standard_ligatures, 1},
                                                        {e_discretionary_ligatures, 4},
                                                        {e_historical_ligatures, 0x200},
                                                        {e_kerning, 0x10000},
                                                        {e_contextual_ligatures, 0x40000}};
  // The upper half of the key holds what is switched off: with kerning as the only flag, off is 8
  // + 1 + 4 + 0x200 + 0x40000 = 0x4020D.
  FeatureKey off = 8;  // small capitals are made here, not by the font
  for (const auto& [flag, feature] : switches)
    if (!(format.flags & flag)) off |= feature;
  return kDefaultFeatures | off << 32;
}

std::vector<TextPiece> ShapeText(PaginationRun& run, const ResolvedFormat* format, StringRef text,
                                 FeatureKey features) {
  std::vector<TextPiece> pieces;
  Fine x;
  uint32_t begin = 0;
  for (FontPiece& font : run.fonts.Choose(format, text)) {
    const StringRef part = text.SubView(static_cast<int32_t>(begin), font.end - begin);
    const std::span<const ShapedGlyph> glyphs = run.shaper.Shape(part, *font.face, {.features = features}).glyphs;
    pieces.push_back({std::move(font.face), {glyphs.begin(), glyphs.end()}, x});
    x = AddAdvances(x, glyphs);
    begin = font.end;
  }
  return pieces;
}

Fine SumAdvances(std::span<const TextPiece> pieces) {
  return pieces.empty() ? Fine() : AddAdvances(pieces.back().x, pieces.back().glyphs);
}

Ink MeasureInk(std::span<const TextPiece> pieces) {
  Ink ink;
  for (const TextPiece& piece : pieces) {
    const FT::GlyphBox box = piece.face->GetOutlineBounds(piece.glyphs, -piece.x.value, 0);
    if (box.width == 0) continue;
    // Boxes without width were skipped, so equal sides mean that nothing was measured yet. Without
    // this case the zeros of the empty Ink would pull the bounds to the origin.
    const bool is_first = ink.left == ink.right;
    const Ink own{double(box.x), double(box.y), double(box.x + box.width), double(box.y + box.height)};
    ink = is_first ? own
                   : Ink{std::min(ink.left, own.left), std::min(ink.top, own.top), std::max(ink.right, own.right),
                         std::max(ink.bottom, own.bottom)};
  }
  return {ink.left / kFinePerUnit, ink.top / kFinePerUnit, ink.right / kFinePerUnit, ink.bottom / kFinePerUnit};
}

}  // namespace qox::Layout
