/*
 * Turns recognized words into PDF text that takes up room but paints nothing. For each page
 * AddTextLayer has WriteWords join the operators that WriteWord makes for each word, wraps them in
 * a form and writes that form onto the page. The font is created with the first page that has
 * words and then shared by all forms. WriteWord relies on the font's letter width and on its name
 * in the form's resources, so these must change together.
 */
#include "addons/ocr/TextLayer.h"

#include <algorithm>
#include <cmath>

#include "base/text/NumberFormat.h"
#include "graphics/font/CFFFontBuilder.h"
#include "io/codecs/Codecs.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementWriter.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

namespace {

using SDF::N;

SDF::Obj& CreateStream(SDF::Document& doc, StringRef data) {
  return *doc.CreateIndirectStream(data.data(), data.size(), std::make_unique<Filters::FlateEncode>(nullptr));
}

// Codes are UTF-16. All letters are half an em wide, and none has an outline.
SDF::Obj& CreateFont(SDF::Document& doc) {
  constexpr StringRef kName = "Unseen";
  // Maps each two-byte code to the same UTF-16 value. Copying and searching depend on it, as the
  // glyphs themselves tell nothing about the letters.
  constexpr StringRef kMeaning =
      "/CIDInit /ProcSet findresource begin 12 dict begin begincmap /CMapName /Unseen def /CMapType 2 def\n"
      "1 begincodespacerange <0000> <FFFF> endcodespacerange\n"
      "1 beginbfrange <0000> <FFFF> <0000> endbfrange\n"
      "endcmap CMapName currentdict /CMap defineresource pop end end";
  Fnt::CFFFontBuilder builder;
  builder.AddGlyph(500, {}, {});
  SDF::Obj& program = CreateStream(doc, builder.Finish(kName, {}));
  program.PutName(N::Subtype, N::CIDFontType0C);

  SDF::Obj& font = *doc.CreateIndirectDict();
  font.PutName(N::Type, N::Font);
  font.PutName(N::Subtype, N::Type0);
  font.PutName(N::BaseFont, kName);
  font.PutName(N::Encoding, "Identity-H");
  font.Put(N::ToUnicode, &CreateStream(doc, kMeaning));
  SDF::Obj& letters = *font.PutArray(N::DescendantFonts)->PushBackDict();
  letters.PutName(N::Type, N::Font);
  letters.PutName(N::Subtype, N::CIDFontType0);
  letters.PutName(N::BaseFont, kName);
  // The width of each code, in thousandths of an em, as no list of single widths is given. It must
  // equal kLetter in WriteWord, here 500 / 1000 = 0.5.
  letters.PutNumber(N::DW, 500);
  SDF::Obj& system = *letters.PutDict(N::CIDSystemInfo);
  system.PutString("Registry", "Adobe");
  system.PutString("Ordering", "Identity");
  system.PutNumber("Supplement", 0);
  SDF::Obj& descriptor = *doc.CreateIndirectDict();
  letters.Put(N::FontDescriptor, &descriptor);
  descriptor.PutName(N::Type, N::FontDescriptor);
  descriptor.PutName(N::FontName, kName);
  descriptor.PutNumber(N::Flags, 4);
  descriptor.PutRect(N::FontBBox, {0, 0, 500, 1000});
  // Some readers take a descent of 0 for a missing one.
  const std::pair<N, double> numbers[] = {
      {N::ItalicAngle, 0}, {N::Ascent, 1000}, {N::Descent, -1}, {N::CapHeight, 1000}, {N::StemV, 80}};
  for (const auto& [key, number] : numbers) descriptor.PutNumber(key, number);
  descriptor.Put(N::FontFile3, &program);
  return font;
}

// The text stands on its lower edge and is stretched to its length.
std::string WriteWord(const RecognizedWord& word, double y) {
  struct Turn {
    char orientation;
    const char* matrix;
  };
  constexpr Turn kTurns[] = {{'U', "1 0 0 1 "}, {'L', "0 1 -1 0 "}, {'D', "-1 0 0 -1 "}, {'R', "0 -1 1 0 "}};
  constexpr double kLetter = 0.5, kLargest = 1e5;
  const UString text(StringRef(word.text));
  // Written as a negation so that NaN, for which each comparison is false, is dropped too.
  for (const double number : {word.x, y, word.length, word.size})
    if (!(std::abs(number) < kLargest)) return {};
  if (text.Empty() || !(word.size > 0) || !(word.length > 0)) return {};

  std::string out = "/F " + FormatDouble(word.size, 3) + " Tf ";
  // Tz takes percent of the natural width. "Hello" at size 12 is 5 * 0.5 * 12 = 30 wide; for a
  // length of 40 that gives 100 * 40 / 30 = 133.333.
  out += FormatDouble(100 * word.length / (kLetter * word.size * text.GetLength()), 3) + " Tz ";
  const auto* const turn = std::ranges::find(kTurns, word.orientation, &Turn::orientation);
  // This text runs upwards and y is its upper end, but Tm needs the start: with y = 200 and a
  // length of 40 it begins at 160.
  if (word.orientation == 'L') y -= word.length;
  out += turn->matrix + FormatDouble(word.x, 3) + ' ' + FormatDouble(y, 3) + " Tm <";
  for (const char byte : ToUnicodeBytes(text.Body())) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    // The cast keeps the index positive where char is signed: 0xD7 gives 'D', then '7'.
    out += kDigits[static_cast<unsigned char>(byte) >> 4];
    out += kDigits[byte & 15];
  }
  return out + "> Tj\n";
}

// PDF counts y from the bottom. On a page 200 high, a y of 50 from the top becomes 150.
std::string WriteWords(const RecognizedPage& page, double height) {
  std::string out;
  for (const RecognizedParagraph& paragraph : page.paragraphs)
    for (const RecognizedLine& line : paragraph)
      for (const RecognizedWord& word : line.words)
        out += WriteWord(word, page.counts_from_bottom ? word.y : height - word.y);
  return out;
}

}  // namespace

void AddTextLayer(PDFDoc& doc, const std::vector<RecognizedPage>& pages) {
  SDF::Document& objects = doc.GetDocument();
  SDF::Obj* font = nullptr;
  // The shorter of both counts, so surplus entries or pages are left alone.
  for (uint32_t number = 1; number <= std::min<size_t>(pages.size(), doc.GetPageCount()); ++number) {
    const Page page = doc.GetPage(number);
    const double width = page.GetPageWidth(), height = page.GetPageHeight();
    const std::string words = WriteWords(pages[number - 1], height);
    if (words.empty()) continue;
    if (!font) font = &CreateFont(objects);
    // Mode 3 neither fills nor strokes the letters, yet they remain text for search and selection.
    SDF::Obj& form = CreateStream(objects, "BT 3 Tr\n" + words + "ET");
    form.PutName(N::Type, N::XObject);
    form.PutName(N::Subtype, N::Form);
    // Also clips: what lies outside the page as seen is cut off.
    form.PutRect(N::BBox, {0, 0, width, height});
    // The name must be the one that WriteWord selects with "/F".
    form.PutDict(N::Resources)->PutDict(N::Font)->Put("F", font);
    ElementBuilder builder;
    ElementWriter writer;
    writer.Begin(page);
    writer.WritePlacedElement(builder.CreateForm(form));
    writer.End();
  }
}

}  // namespace qox::PDF
