// Documents made of text operators, for tests.
#pragma once

#include "pdf/doc/PDFDoc.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {

// A page for each content. /F has one byte a letter, /T two, and /H is Hebrew.
struct Pages : TextObjects {
  Pages(std::initializer_list<std::string> contents) {
    // pdf is a member and so is built after the base, which therefore gets its document here in
    // the body.
    doc = pdf.GetHandle();
    // Codes up to 00FF stand for the character of the same number, so <0061> reads as "a".
    SDF::Obj* to_unicode = MakeStream(
        "", "1 begincodespacerange <0000> <FFFF> endcodespacerange 1 beginbfrange <0000> <00FF> <0000> endbfrange");
    // Every glyph is 500 wide, which makes 5 at size 10, so tests can work out places.
    SDF::Obj* two_bytes = Make(
        "<</Type /Font /Subtype /Type0 /BaseFont /A /Encoding /Identity-H /DescendantFonts [<</Type /Font /Subtype "
        "/CIDFontType2 /BaseFont /A /CIDSystemInfo <</Registry (Adobe) /Ordering (Identity) /Supplement 0>> /DW "
        "500 /FontDescriptor <</Type /FontDescriptor /FontName /A /Flags 4 /Ascent 800 /Descent -200>> >>]>>");
    two_bytes->Put("ToUnicode", to_unicode);
    // With /H the bytes A, B and C draw alef, bet and gimel.
    SDF::Obj* fonts = Make(
        "<</F <</Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding>> /H <</Type /Font "
        "/Subtype "
        "/Type1 /BaseFont /Helvetica /FirstChar 65 /Widths [500 500 500] /Encoding <</Differences [65 /afii57664 "
        "/afii57665 /afii57666]>> >> >>");
    fonts->Put("T", two_bytes);
    SDF::Obj* resources = Make("<<>>");
    resources->Put("Font", fonts);
    for (const std::string& content : contents) {
      Page page = pdf.PageCreate(Rect(0, 0, 600, 800));
      page.GetSDFObj()->Put("Resources", resources);
      // The first line stands at 50, 700, and T* goes 12 down, to 688. /F is set first, but the
      // content may change the font.
      const std::string text = "BT /F 10 Tf 12 TL 50 700 Td " + content + " ET";
      page.GetSDFObj()->Put("Contents", doc->CreateIndirectStream(text.data(), text.size(), nullptr));
      pdf.PagePushBack(page);
    }
  }

  PDFDoc pdf;
};

}  // namespace qox::PDF
