// The fonts that pages of a document have, and the codes by which they show letters.
//
//   const std::shared_ptr<EditFonts> fonts = UntilChanged<EditFonts>::Get(doc);
//   fonts->FindCode(*font, U'ä')
#pragma once

#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "editor/fonts/LetterCode.h"
#include "editor/formats/EditorData.h"
#include "graphics/font/FontFaceInfo.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/font/Font.h"

namespace qox::PDF::Editor {

// In what documents keep for edits: the fonts that replace others
constexpr char kReplaceFonts[] = "ReplaceFonts", kReplaceAllLetters[] = "SubstituteAllChars";

// The letters and digits of a name, without the tag of a subset: names are compared so.
std::string GetPlainFontName(StringRef name);
std::string GetFontFamily(StringRef name);  // the same of its family

struct EditFont {
  SDF::Obj* object;
  std::string name;                // without the tag of a subset
  FontSupport::FontFaceInfo face;  // by the name: fonts seldom say how bold they are

  bool IsBold() const noexcept { return face.WeightCode() >= 5; }
  bool IsItalic() const noexcept { return face.IsItalic(); }
};

// A font, and by which codes it shows the letters of a text
struct LetterFont {
  Font font;                      // empty: no font has them all
  std::vector<LetterCode> codes;  // one for each letter
  std::vector<double> widths;     // the same, in thousandths of the size
};

// What callers ask of the font of new letters. Without a name, it is that of the text around them.
struct FontWish {
  std::string name{};
  std::optional<bool> is_bold{}, is_italic{};

  bool IsEmpty() const noexcept { return name.empty() && !is_bold && !is_italic; }
};

class EditFonts {
public:
  explicit EditFonts(const PDFDoc& doc);

  const std::vector<EditFont>& GetFonts() const noexcept { return m_fonts; }  // by their names
  // One of the same family. Null: the document has none.
  const EditFont* FindVariant(StringRef name, bool is_bold, bool is_italic) const;
  bool HasFamily(StringRef name) const;  // that of a font with this name
  // By which the document shows the letter somewhere. Subsets say of many codes what they don't have, so only those in
  // use are sure.
  std::optional<uint32_t> FindCode(const SDF::Obj& font, char32_t letter) const;
  // The font itself when it has the letters, else the one that the document names in its place, or one that looks like
  // it: of the document, or an installed one, which is embedded when the document is saved.
  // Who wishes a name needs no font like it.
  LetterFont Find(const Font& like, const std::u32string& letters, const FontWish& wish = {}) const;

private:
  struct Code {
    uint32_t code;
    uint8_t length;  // in bytes
  };
  using Codes = std::unordered_map<char32_t, Code>;
  void ReadCodes() const;
  const Codes* GetCodes(const SDF::Obj& font) const;  // null: no text is shown with it
  LetterFont TryFont(const Font& font, const std::u32string& letters) const;
  LetterFont TryFonts(const std::string& name, bool exactly, const Font& like, const std::u32string& letters) const;
  LetterFont MakeFont(FontSupport::FontFaceInfo request, const std::string& name, const std::u32string& letters) const;
  FontSupport::FontFaceInfo GetRequest(const Font& like) const;
  std::string FindReplacement(std::string name) const;  // empty when the document has none
  bool HasSerifs(const Font& font) const;

  SDF::Document& m_doc;  // which has this
  std::vector<EditFont> m_fonts;
  mutable std::once_flag m_codes_once;
  mutable std::map<const SDF::Obj*, Codes> m_codes;  // by the font's direct object
};

}  // namespace qox::PDF::Editor
