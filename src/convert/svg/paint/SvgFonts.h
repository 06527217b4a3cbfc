// The fonts that SVG pages refer to by family. Their files are written when all pages have said which glyphs they need.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "convert/pages/ExportFont.h"
#include "convert/svg/SvgOptions.h"

namespace qox::SVG {

struct SvgFont {
  PDF::ExportFont font;
  std::string family;  // of letters, digits and blanks, in quotes when it isn't one word
  std::string looks;   // style and weight, for fonts of the reader
};

class SvgFonts {
public:
  explicit SvgFonts(const SvgOptions& options) : m_options(&options) {}

  // `original` is the font's dictionary in the document that is converted.
  SvgFont& Use(const PDF::Font& font, const SDF::Obj* original);

  struct File {
    std::string name;  // "fnt0.otf"
    std::string content;
    std::string rule;  // that names its family; the address of the file goes between it and `format`
    std::string format;
  };
  // One after the other, as they may be large.
  size_t GetCount() const noexcept { return m_order.size(); }
  File MakeFile(size_t number) const;

  std::string MakeGlyphFont(size_t number) const;  // a `font` element

private:
  std::string ChooseFamily(const PDF::Font& font);

  const SvgOptions* m_options;
  std::map<const SDF::Obj*, std::unique_ptr<SvgFont>> m_fonts;
  std::vector<SvgFont*> m_order;
  std::set<std::string> m_families;
};

}  // namespace qox::SVG
