/*
 * Splits a run into clusters of glyphs and the characters they stand for. ReadClusters takes
 * entries and text side by side; where the entries end before the text, empty ones go on for one
 * character each, and the font finds their glyphs.
 */
#include "convert/xps/text/GlyphIndices.h"

#include "convert/xps/package/XpsValues.h"
#include "convert/xps/text/PackageFonts.h"

namespace qox::XPS {
namespace {

// The defaults are what an empty entry means: glyph 0 has the font look up the character, and
// advance -1 takes the font's own.
struct IndexEntry {
  uint32_t characters = 1, glyphs = 1;  // of its cluster
  GlyphCluster::Glyph glyph{0, -1, 0, 0};
};

StringRef TakeEntry(StringRef& indices) {
  const auto [entry, rest] = indices.SplitAtChar(';');
  indices = rest;
  return entry;
}

uint32_t TakeCount(StringRef& text) {
  uint32_t count = 1;
  text.ConsumeUInt32(&count);
  return std::max(count, 1u);
}

// (2:1)57,60,,5 is two characters shown by glyph 57, with advance 60 and up 5; the empty field
// keeps its default.
IndexEntry ReadEntry(StringRef text) {
  IndexEntry entry;
  text = text.TrimStart(" ");
  if (text.ConsumePrefix("(")) {
    entry.characters = TakeCount(text);
    if (text.ConsumePrefix(":")) entry.glyphs = TakeCount(text);
    text.ConsumePrefix(")");
  }
  text.ConsumeUInt32(&entry.glyph.glyph);
  text = text.SplitAtChar(',').second;
  double* const lengths[] = {&entry.glyph.advance, &entry.glyph.along, &entry.glyph.up};
  for (double* const length : lengths) {
    const auto [own, rest] = text.SplitAtChar(',');
    *length = ReadNumber(own, *length);
    text = rest;
  }
  return entry;
}

// Halves of a pair stand together.
std::u16string TakeText(const std::u16string& text, size_t& from, uint32_t count) {
  size_t end = from + std::min<size_t>(count, text.size() - from);
  if (end > from && end < text.size() && (text[end - 1] & 0xFC00) == 0xD800 && (text[end] & 0xFC00) == 0xDC00) ++end;
  return text.substr(std::exchange(from, end), end - from);
}

// The text must not be empty. In hexadecimal, the pair D83D DE00 gives 10000 + F400 + 200 = 1F600.
char32_t GetCharacter(std::u16string_view text) {
  if (text.size() < 2 || (text[0] & 0xFC00) != 0xD800) return text[0];
  return 0x10000 + (static_cast<char32_t>(text[0] & 0x3FF) << 10) + (text[1] & 0x3FF);
}

}  // namespace

std::vector<GlyphCluster> ReadClusters(StringRef indices, const std::u16string& text, const PackageFont& font) {
  std::vector<GlyphCluster> clusters;
  size_t place = 0;
  while (!indices.empty() || place < text.size()) {
    const IndexEntry first = ReadEntry(TakeEntry(indices));
    GlyphCluster cluster;
    cluster.text = TakeText(text, place, first.characters);
    // Skipping it also keeps empty text from GetCharacter.
    if (!first.glyph.glyph && cluster.text.empty()) continue;  // it says nothing
    cluster.glyphs.push_back(first.glyph);
    if (!first.glyph.glyph) cluster.glyphs[0].glyph = font.FindGlyph(GetCharacter(cluster.text));
    // Further entries of a cluster add a glyph with its lengths, and their counts are ignored: for
    // (1:2)5;6;7 and the text ab, a gets 5 and 6, b gets 7.
    for (uint32_t i = 1; i < first.glyphs && !indices.empty(); ++i)
      cluster.glyphs.push_back(ReadEntry(TakeEntry(indices)).glyph);
    for (GlyphCluster::Glyph& glyph : cluster.glyphs)
      if (glyph.glyph >= font.GetGlyphCount()) glyph.glyph = 0;
    clusters.push_back(std::move(cluster));
  }
  return clusters;
}

}  // namespace qox::XPS
