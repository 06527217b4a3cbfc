/*
 * Builds a Type 3 font whose one glyph moves on without drawing, and knows it again by its Name
 * entry, which CreateSpaceFont writes and IsSpaceFont compares.
 */
#include "tools/tagging/marks/SpaceFont.h"

#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::structure_zones {
namespace {

using SDF::N;

// By which a later run finds the spaces of an earlier one, in files, too
constexpr char kName[] = "SpaceBetweenWords";

}  // namespace

Font CreateSpaceFont(SDF::Document& doc) {
  constexpr double kWidth = 250;  // in thousandths of the font size
  // Has to agree with kWidth, as the width stands in both places. The FontMatrix turns 250 into a
  // quarter of the font size, so a space is 3 wide at size 12.
  constexpr StringRef kGlyph = "250 0 d0";
  // Maps the code 20 to U+0020, so that readers of the text get a real space from a glyph that
  // shows nothing.
  constexpr StringRef kMeaning =
      "/CIDInit /ProcSet findresource begin 12 dict begin begincmap\n"
      "/CIDSystemInfo <</Registry (Adobe) /Ordering (UCS) /Supplement 0>> def /CMapName /Space def /CMapType 2 def\n"
      "1 begincodespacerange <00> <FF> endcodespacerange\n1 beginbfchar <20> <0020> endbfchar\n"
      "endcmap CMapName currentdict /CMap defineresource pop end end";
  SDF::Obj& font = *doc.CreateIndirectDict();
  font.PutName(N::Type, N::Font);
  font.PutName(N::Subtype, N::Type3);
  font.PutName(N::Name, kName);
  font.PutRect(N::FontBBox, 0, 0, 0, 0);
  font.PutMatrix(N::FontMatrix, Matrix2D(0.001, 0, 0, 0.001));
  font.PutNumber(N::FirstChar, ' ');
  font.PutNumber(N::LastChar, ' ');
  font.PutArray(N::Widths)->PushBackNumber(kWidth);
  SDF::Obj& differences = *font.PutDict(N::Encoding)->PutArray(N::Differences);
  differences.PushBackNumber(' ');
  differences.PushBackName("space");
  font.PutDict(N::CharProcs)->Put("space", doc.CreateIndirectStream(kGlyph.data(), kGlyph.size(), nullptr));
  font.PutDict(N::Resources);
  font.Put(N::ToUnicode, doc.CreateIndirectStream(kMeaning.data(), kMeaning.size(), nullptr));
  return Font(&font);
}

bool IsSpaceFont(const SDF::Obj* font) { return SDF::HasName(font, N::Name, kName); }

}  // namespace qox::PDF::structure_zones
