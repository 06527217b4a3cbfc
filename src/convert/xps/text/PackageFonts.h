// The fonts that lie in a package: "/fonts/a.odttf", or "/fonts/a.ttc#1" for one of a collection. Each becomes one font
// of the document.
#pragma once

#include "convert/xps/package/XpsPackage.h"
#include "pdf/flow/FlowFontCache.h"

namespace qox::XPS {

class PackageFont {
public:
  PackageFont(SDF::Document& doc, const std::shared_ptr<const FT::FontData>& file, uint32_t index);

  PDF::FlowFont& GetFont() noexcept { return m_font; }
  bool IsFinished() const { return m_font.IsFinished(); }
  uint32_t GetGlyphCount() const noexcept { return m_glyph_count; }
  uint32_t FindGlyph(char32_t character) const;  // 0: none
  // In thousandths of the size
  double GetWidth(uint32_t glyph) const { return m_font.GetFont().GetGIDHorzAdvance(glyph); }
  double GetHeight(uint32_t glyph) const { return m_font.GetFont().GetGIDVertAdvance(glyph); }
  double GetTop(uint32_t glyph) const { return GetHeight(glyph) - m_font.GetFont().GetGIDDescender(glyph); }

private:
  const std::shared_ptr<const FT::FontData> m_file;
  const uint32_t m_index;
  PDF::FlowFont m_font;
  uint32_t m_glyph_count = 0;
  mutable std::shared_ptr<const FT::FreeTypeFace> m_face;  // made when somebody looks for characters
};

class PackageFonts {
public:
  PackageFonts(SDF::Document& doc, const XpsPackage& package) : m_doc(doc), m_package(package) {}

  PackageFont& Get(StringRef link, StringRef part);  // the part is the one that has the link
  void DropFinished();                               // by saves since the last page: text needs new ones

private:
  SDF::Document& m_doc;
  const XpsPackage& m_package;
  std::map<std::pair<const opc::Part*, uint32_t>, PackageFont> m_fonts;
};

}  // namespace qox::XPS
