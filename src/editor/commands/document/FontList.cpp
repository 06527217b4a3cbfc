// "Get Doc Fonts": the fonts of the document, by their families.
#include <algorithm>
#include <numeric>

#include "base/core/Ascii.h"
#include "editor/commands/Answers.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/document/DocumentCommands.h"
#include "editor/fonts/EditFonts.h"
#include "pdf/doc/DocIndex.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

using SDF::N;

// As callers know the kinds
const char* GetTypeName(const SDF::Obj& font) {
  // The kind is read from the font's dictionary alone, so fonts that can't be loaded have one too.
  switch (Font::GetTypeFromObj(font)) {
    case Font::e_TrueType:
    case Font::e_GBKTrueType:
      return "Truetype";
    case Font::e_Type3:
      return "Type 3";
    case Font::e_Type0: {
      // A composite font tells its kind through its descendant, of which the first decides. With
      // no list or an empty one it counts as Truetype.
      const SDF::Obj* const list = SDF::FindArray(&font, N::DescendantFonts);
      const bool is_cff = list && list->Size() > 0 && SDF::HasName(list->GetAt(0), N::Subtype, "CIDFontType0");
      return is_cff ? "Type 1 (CID)" : "Truetype (CID)";
    }
    default: {
      // What is none of the kinds above ends here; it is compact only if its descriptor has a
      // FontFile3 of subtype Type1C.
      const SDF::Obj* const program = SDF::FindLive(SDF::FindDict(&font, N::FontDescriptor), N::FontFile3);
      return SDF::HasName(program, N::Subtype, "Type1C") ? "Type 1 compact" : "Type 1";
    }
  }
}

std::string KeepLettersAndDigits(std::string name) {
  // Bytes from 128 on are parts of UTF-8 characters and stay, so that none is cut apart:
  // "Arial-Bold MT" becomes "ArialBoldMT". The cast matters where char is signed, as those bytes
  // would be negative there.
  std::erase_if(name, [](char c) { return static_cast<unsigned char>(c) < 128 && !IsLetter(c) && !IsDigit(c); });
  return name;
}

std::u16string MakeRange(char16_t first, char16_t last) {
  // Both ends belong to the range: 33 to 126 gives 94 characters. The first mustn't be greater
  // than the last.
  std::u16string range(last - first + 1u, u'\0');
  std::iota(range.begin(), range.end(), first);
  return range;
}

// Of Latin-1, fonts needn't have the signs that few people use.
bool HasCharacters(const Font& font, bool only_ascii) {
  static const std::u16string kAscii = MakeRange(33, 126);
  // Left out are 178, 179, 181 and 185: the raised digits and the micro sign.
  static const std::u16string kLatin =
      MakeRange(33, 126) + MakeRange(161, 177) + u"\u00B4\u00B6\u00B7\u00B8" + MakeRange(186, 255);
  return font && font.GetType() != Font::e_Type3 && font.CanMapText(only_ascii ? kAscii : kLatin);
}

void AddVariation(pugi::xml_node family, const EditFont& font, bool only_ascii) {
  const std::string styled = font.face.GetStyledName().ConvertToUtf8();
  // The last hyphen counts, so "Semi-Sans-Bold" gives "Bold". Without one the style is "Regular".
  const size_t hyphen = styled.rfind('-');
  pugi::xml_node variation = family.append_child("Variation");
  AddChild(variation, "Type", GetTypeName(*font.object));
  AddChild(variation, "Name", font.name);
  AddChild(variation, "CleanName", KeepLettersAndDigits(font.name));
  AddChild(variation, "SubFamily", hyphen == styled.npos ? "Regular" : styled.substr(hyphen + 1));
  // May come back empty for a font that can't be read; both answers below are then "False".
  const Font handle = Font::TryToRead(font.object);
  // These two go under the family and not into the variation: a family of two variations has two
  // of each, in the order of the variations.
  AddChild(family, "Embedded", handle && handle.IsEmbedded() ? "True" : "False");
  AddChild(family, "AsciiCharacterSet", HasCharacters(handle, only_ascii) ? "True" : "False");
}

}  // namespace

void GetDocFonts(CommandRun& run) {
  const std::shared_ptr<EditFonts> fonts = UntilChanged<EditFonts>::Get(run.document.Get());
  const EditFont* last = nullptr;
  pugi::xml_node family;
  // Each font is compared only with the one listed before it, so this relies on fonts of one
  // family, and those of one name, following each other. The pointer "last" leads into the list,
  // which "fonts" keeps alive.
  for (const EditFont& font : fonts->GetFonts()) {
    if (last && last->name == font.name) continue;  // another subset
    if (!last || last->face.family != font.face.family) {
      family = run.answer.append_child("Font");
      AddChild(family, "Family", font.face.family);
    }
    // "SimpleAscii" counts by being there, whatever its text.
    AddVariation(family, font, run.command.child("SimpleAscii"));
    last = &font;
  }
}

}  // namespace qox::PDF::Editor
