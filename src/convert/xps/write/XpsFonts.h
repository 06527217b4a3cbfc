// The fonts of a package. Their files are written when all pages that are to share them have said which glyphs they
// need; a page that comes later and needs others gets a file of its own with these.
//
// Such a file is named by a GUID, which veils its first bytes: see VeiledFont.h.
#pragma once

#include <array>
#include <memory>
#include <unordered_map>
#include <vector>

#include "convert/pages/ExportFont.h"
#include "convert/pages/PartWriter.h"
#include "pdf/content/Element.h"

namespace qox::XPS {

struct XpsFont {
  PDF::ExportFont font;
  uint32_t index;
  std::string part;
  bool is_written = false;
};

struct XpsFontFiles {
  std::string folder = "/Documents/1/Resources/Fonts/";
  bool are_hidden = true;               // else they are plain OpenType files
  uint32_t max_operators = UINT32_MAX;  // see ExportFont::MakeFile
};

class XpsFonts {
public:
  explicit XpsFonts(XpsFontFiles files = {});
  // The font that the text is written with. `original` is its dictionary in the document that is converted.
  XpsFont& Use(const PDF::Element& text, const SDF::Obj* original);
  void WriteNew(PDF::PartWriter& parts);
  const std::vector<std::unique_ptr<XpsFont>>& GetAll() const noexcept { return m_fonts; }

private:
  std::string GetPartName(uint32_t index) const;

  XpsFontFiles m_files;
  std::array<uint8_t, 12> m_seed;  // of the GUIDs
  std::vector<std::unique_ptr<XpsFont>> m_fonts;
  std::unordered_map<const SDF::Obj*, std::vector<XpsFont*>> m_of_originals;
};

}  // namespace qox::XPS
