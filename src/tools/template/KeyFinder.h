// Finds the keys of a template on a page, such as [NAME], and how the text around them has to change.
//
// A value begins where its key began. What follows in the line keeps its distance to it, so it moves by the difference
// of their widths. A key that goes on in the next line is gone there.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/text/UString.h"
#include "pdf/content/Element.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/font/Font.h"

namespace qox::PDF {

// The same texts as keys and their values
using KeyValues = std::map<UString, UString>;

struct KeySyntax {
  UString start{"["}, end{"]"};
};

struct GlyphChange {
  bool is_gone = false;
  const UString* value = nullptr;  // stands in its place
  double shift = 0;                // along the line, on the page
};
// The glyphs of each text that changes. TextKey.h tells how texts are known here.
using TextChanges = std::map<std::string, std::vector<GlyphChange>>;

// A font that looks like the text's own one and has the letters of all values.
class ValueFonts {
public:
  explicit ValueFonts(SDF::Document& doc, std::u16string letters) : m_doc(doc), m_letters(std::move(letters)) {}
  Font Find(const Font& like, const UString& text);

private:
  SDF::Document& m_doc;
  std::u16string m_letters;
  std::map<const SDF::Obj*, Font> m_made;
};

TextChanges FindKeys(const PDFDoc& doc, const Page& page, const KeyValues& values, const KeySyntax& syntax,
                     ValueFonts& fonts);

}  // namespace qox::PDF
