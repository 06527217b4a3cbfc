/*
 * Remembers, for each combination of like font, letters, wished name and style, what
 * EditFonts::Find answered, so that the search runs once for each. A failed search is kept too, as
 * an entry with an empty font. The EditFonts object is fetched at the first need and then held.
 */
#include "editor/fonts/FontChoice.h"

#include "pdf/doc/DocIndex.h"

namespace qox::PDF::Editor {

const LetterFont* FontChoice::Find(const Font& like, std::u32string letters, const FontWish& wish) {
  std::erase(letters, U' ');
  constexpr char32_t kUnknown = 0xFFFD;  // stands for a glyph without a name. Fonts show a sign of its own for it
  if (letters.find(kUnknown) != letters.npos) return nullptr;
  // Bold adds 0, 1 or 2 for unset, false or true, italic 0, 3 or 6, so each pair has its own
  // number: bold but not italic gives 2 + 3 = 5.
  const int style = (wish.is_bold ? 1 + *wish.is_bold : 0) + (wish.is_italic ? 3 * (1 + *wish.is_italic) : 0);
  const auto [known, is_new] = m_known.try_emplace({like.GetSDFObj(), letters, wish.name, style});
  LetterFont& found = known->second;
  if (is_new && !letters.empty()) found = GetFonts().Find(like, letters, wish);
  return found.font || letters.empty() ? &found : nullptr;
}

bool FontChoice::HasFamily(const std::string& name) { return GetFonts().HasFamily(name); }

const EditFonts& FontChoice::GetFonts() {
  if (!m_fonts) m_fonts = UntilChanged<EditFonts>::Get(PDFDoc(RefPtr<SDF::Document>(&m_doc)));
  return *m_fonts;
}

}  // namespace qox::PDF::Editor
