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

#include "graphics/font/FontFaceInfo.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/font/Font.h"

namespace qox::PDF::Editor {

struct EditFont {
  SDF::Obj* object;
  std::string name;                // without the tag of a subset
  FontSupport::FontFaceInfo face;  // by the name: fonts seldom say how bold they are

  bool IsBold() const noexcept { return face.WeightCode() >= 5; }
  bool IsItalic() const noexcept { return face.IsItalic(); }
};

class EditFonts {
public:
  explicit EditFonts(const PDFDoc& doc);

  const std::vector<EditFont>& GetFonts() const noexcept { return m_fonts; }  // by their names
  // One of the same family. Null: the document has none.
  const EditFont* FindVariant(StringRef name, bool is_bold, bool is_italic) const;
  // By which the document shows the letter somewhere. Subsets say of many codes what they don't have, so only those in
  // use are sure.
  std::optional<uint32_t> FindCode(const SDF::Obj& font, char32_t letter) const;

private:
  using Codes = std::unordered_map<char32_t, uint32_t>;
  void ReadCodes() const;

  SDF::Document& m_doc;  // which has this
  std::vector<EditFont> m_fonts;
  mutable std::once_flag m_codes_once;
  mutable std::map<const SDF::Obj*, Codes> m_codes;  // by the font's direct object
};

}  // namespace qox::PDF::Editor
