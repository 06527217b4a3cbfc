// Finds fonts for new letters, each once. What it finds looks like the text that the letters stand in.
#pragma once

#include <map>
#include <memory>

#include "editor/fonts/EditFonts.h"

namespace qox::PDF::Editor {

class FontChoice {
public:
  explicit FontChoice(SDF::Document& doc) : m_doc(doc) {}

  // Null when no font has the letters. Blanks need none. With a name, a font of that name is wanted.
  const LetterFont* Find(const Font& like, std::u32string letters, const FontWish& wish = {});
  bool HasFamily(const std::string& name);  // the document

private:
  const EditFonts& GetFonts();

  SDF::Document& m_doc;
  std::shared_ptr<EditFonts> m_fonts;  // as they were at first: adding one changes the document
  std::map<std::tuple<const SDF::Obj*, std::u32string, std::string, int>, LetterFont> m_known;
};

}  // namespace qox::PDF::Editor
