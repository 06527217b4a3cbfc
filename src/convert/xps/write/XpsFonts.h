// The fonts of a package. Their files are written last, when all pages have said which glyphs they need.
//
// Such a file is named by a GUID, which hides its first 32 bytes: each of them is XORed with a byte of the GUID, read
// from its end, and again from there.
#pragma once

#include <array>
#include <map>
#include <memory>

#include "convert/pages/ExportFont.h"
#include "convert/pages/PartWriter.h"

namespace qox::XPS {

struct XpsFont {
  PDF::ExportFont font;
  uint32_t index;
  std::string part;
};

class XpsFonts {
public:
  XpsFonts();
  // `original` is the font's dictionary in the document that is converted.
  XpsFont& Use(const PDF::Font& font, const SDF::Obj* original);
  void Write(PDF::PartWriter& parts) const;

private:
  std::string GetPartName(uint32_t index) const;

  std::array<uint8_t, 12> m_seed;  // of the GUIDs
  std::map<const SDF::Obj*, std::unique_ptr<XpsFont>> m_fonts;
};

}  // namespace qox::XPS
