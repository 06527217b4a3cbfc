// Keys that the library puts into dictionaries for its own use. Stored files have them, so they keep their names.
//
// Those of fonts are notes between the making of a font and the next save of its document, which takes most of them
// out:
//
//   kUsedCodes        the codes of the text that was written with a font that isn't embedded yet. The save embeds the
//                     glyphs of these codes and removes the key.
//   kMoreText         the text of codes that /ToUnicode doesn't have: from "%04X" to a number or a string. Read like
//                     /ToUnicode; the save moves it there.
//   kKeepsHeight      true for a font whose ascent and descent are part of a layout: embedding keeps them.
//   kGlyphRounding    how many steps a unit of the outlines may be cut into when the font is embedded. The save
//                     removes it.
//   kCharSet          the character set for which a font was made that stands in for others. Stays.
//   kSubstRequest     what to look for when the font isn't installed where the file is read. Stays.
//   kGlyphWidths and
//   kScaling          are only found in files of older releases. Whoever changes a font removes them.
#pragma once

namespace qox::SDF {

constexpr char kUsedCodes[] = "_Subst";
constexpr char kMoreText[] = "__toUnicodeSup";
constexpr char kKeepsHeight[] = "_qoxKeepAscentDescentBox";
constexpr char kGlyphRounding[] = "_qoxGlyphRounding";
constexpr char kCharSet[] = "_CharSet";
constexpr char kSubstRequest[] = "__qoxSubst";
constexpr char kGlyphWidths[] = "__qoxGlyphWidths";
constexpr char kScaling[] = "__qoxScaling";

// A large picture is imported in parts. Each remembers the size of the whole and where it lies in it, in pixels; who
// puts pictures on pages reads this.
constexpr char kWholeSize[] = "__qoxTileFullSz";
constexpr char kTilePosition[] = "__qoxTilePos";

}  // namespace qox::SDF
