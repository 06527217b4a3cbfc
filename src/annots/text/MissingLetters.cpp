#include "annots/text/MissingLetters.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <optional>

#include "base/core/Exception.h"
#include "base/text/BIDIwrap.h"
#include "base/text/PresentationForms.h"
#include "pdf/content/ElementReader.h"
#include "pdf/font/FontSubst.h"
#include "pdf/font/StandardFonts.h"
#include "sdf/objects/Obj.h"

namespace qox::PDF {
namespace {

// Not so blanks, controls and what only changes the letters around it.
bool IsDrawn(char32_t letter) {
  const auto code = static_cast<UChar32>(letter);
  return u_isgraph(code) && !u_hasBinaryProperty(code, UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
}

bool IsStandard(char32_t letter) {
  const char* const name = letter <= 0xFFFF ? Fnt::FindGlyphName(static_cast<char16_t>(letter)) : nullptr;
  return name && Fnt::FindStandardWidth(Font::e_helvetica, name);
}

std::u32string GetDrawnLetters(const UString& text) {
  std::u32string letters = Uni::DecomposeString(text.View()).ConvertToUtf32();
  std::erase_if(letters, [](char32_t letter) { return !IsDrawn(letter); });
  return letters;
}

// An embedded font has its sign for missing letters at glyph 0.
bool HasGlyph(const Font& font, uint32_t code) {
  uint32_t glyph;
  if (font.GetType() == Font::e_Type3) return true;
  return font.IsVisible(code) && (!font.IsEmbedded() || (font.GetGlyphIndex(code, glyph) && glyph));
}

UString GetShownText(const Element& element) {
  UString text;
  const Font& font = element.GetGState().GetFont();
  if (!font) return text;
  for (CharIterator at = element.GetCharIterator(); at != element.GetCharIteratorEnd(); at.Next()) {
    char16_t units[8];
    int32_t count = 0;
    if (font.MapToUnicode(at->char_code, units, count) && HasGlyph(font, at->char_code)) text += UString(units, count);
  }
  return text;
}

bool HasMissingLetters(const UString& text, StringRef font) {
  std::optional<Fnt::FontSubst> installed;  // which most texts don't need
  return std::ranges::any_of(GetDrawnLetters(text), [&](char32_t letter) {
    if (IsStandard(letter)) return false;
    if (!installed) installed.emplace(Fnt::GetRequestByName(font), true);
    return !installed->GetGlyph({installed->ResolveSymbol(letter)});
  });
}

// Whether it draws just this text, each letter with a glyph. Programs write lines that run from right to left in the
// order in which they are read, or as they stand on the page.
bool ShowsText(SDF::Obj& appearance, const UString& text) try {
  const bool from_right = ICU::RunsFromRight(text.Body());
  UString as_written, turned;
  ElementReader reader;
  reader.Begin(appearance, nullptr);
  while (const Element* const element = reader.Next()) {
    if (element->GetType() != Element::e_text) continue;
    const UString line = GetShownText(*element);
    as_written += line;
    turned += ICU::ToLogicalOrder(line, from_right);
  }
  const std::u32string wanted = GetDrawnLetters(text);
  return GetDrawnLetters(as_written) == wanted || GetDrawnLetters(turned) == wanted;
} catch (const Common::Exception&) {  // a damaged appearance
  return false;
}

}  // namespace

bool AloneShowsText(const Annot& annot, const UString& text, StringRef font) {
  SDF::Obj* const appearance = annot.FindAppearance();
  return appearance && appearance->IsStream() && HasMissingLetters(text, font) && ShowsText(*appearance, text);
}

}  // namespace qox::PDF
