/*
 * Collects the fonts that text uses and makes their files and style rules. Use names a font when
 * it first comes up, and the rules and file names are built from that name. Rules list the fonts
 * in order of first use, so they are complete once the text of the last page was read.
 */
#include "convert/html/pages/HtmlFonts.h"

#include "sdf/objects/Obj.h"

namespace qox::HTML {

// With kDescent at 0.2 the ascent is 0.8 and the descent -0.2, together one em.
std::string HtmlFont::MakeFile() const {
  constexpr uint32_t kMostOperators = 1050;  // some browsers refuse glyphs with more
  return font.MakeFile(
      GetFamily(),
      {.max_operators = kMostOperators, .ascent = 1 - kDescent, .descent = -kDescent, .has_ligatures = true});
}

HtmlFont& HtmlFonts::Use(const PDF::Font& font, const SDF::Obj* original, bool keeps_right_to_left) {
  // Null is a key like others, so fonts without a dictionary share one entry. If the export
  // throws, the entry stays empty and the next call tries again.
  std::unique_ptr<HtmlFont>& entry = m_fonts[original];
  if (entry) return *entry;
  entry =
      std::make_unique<HtmlFont>(HtmlFont{PDF::ExportFont(font, keeps_right_to_left),
                                          "f" + std::to_string(m_order.size()), original ? original->GetObjNum() : 0});
  m_order.push_back(entry.get());
  return *entry;
}

std::string HtmlFonts::GetFaces(const GetAddress& get_address, const std::string& family) const {
  std::string rules;
  for (const HtmlFont* const font : m_order) {
    rules += "@font-face {\n\tfont-style:normal;\n\tfont-weight:normal;\n\tfont-family:\"" +
             (family.empty() ? font->GetFamily() : family) + "\";\n\tsrc:url(" + get_address(*font) +
             ") format(\"opentype\");\n}\n";
  }
  return rules;
}

std::string HtmlFonts::GetClasses(const std::string& family) const {
  std::string rules;
  for (const HtmlFont* const font : m_order)
    rules += "." + font->name + " { font-family:\"" + (family.empty() ? font->GetFamily() : family) + "\"; }\n";
  return rules;
}

}  // namespace qox::HTML
