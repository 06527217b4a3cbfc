// The data files that are built into the library. The folder resources/ makes them.
#pragma once

#include <cstdint>
#include <span>

#include "base/core/StringRef.h"

namespace qox {

// A PDF whose trailer leads to the standard 14 fonts ("F", by name) and to the predefined CMaps ("C", by name).
std::span<const unsigned char> BuiltinResourceFile() noexcept;

// The glyphs of those fonts, drawn; resources/make_outlines.cpp says how they are written.
const unsigned char* BuiltinOutlines() noexcept;

// An ICC profile of coated web offset printing, for CMYK colours without a profile of their own.
std::span<const unsigned char> BuiltinCMYKProfile() noexcept;

// What that profile makes of 17 amounts of each ink on an sRGB screen: red, green and blue from 0 to 65535. Black
// changes the fastest, then yellow, magenta and cyan.
const uint16_t* BuiltinInkGrid() noexcept;

// A package of fonts that draw a box for whatever character: the last resort.
std::span<const unsigned char> BuiltinBoxFonts() noexcept;

// The elements, attributes and literals of office files; io/schema/Schema.h says how they are written.
const unsigned char* BuiltinOfficeSchema() noexcept;

// The preset shapes of DrawingML; ooxml/shapes/GeometryReader.h says how they are written.
StringRef BuiltinPresetShapes() noexcept;
StringRef BuiltinOldShapes() noexcept;

// Where English words may be divided; layout/hyphen/Hyphenator.h says how it is written.
StringRef BuiltinHyphens() noexcept;

// Those of tables on slides; ooxml/slide/tables/BuiltinTableStyles.h says how they are written.
StringRef BuiltinTableStyles() noexcept;

// Those of tables and pivot tables in workbooks; ooxml/sheet/tables/TableStyles.h says how they are written.
StringRef BuiltinSheetTableStyles() noexcept;

// The certificate of an authority whose signers are trusted unless the caller says otherwise, in DER.
std::span<const unsigned char> BuiltinDocumentRoot() noexcept;

// What opens a resource file that a client brings, when it is encrypted. Set when the library is built.
const char* ResourcePassword() noexcept;

}  // namespace qox
