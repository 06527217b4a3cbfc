/*
 * Finds a standard font by family, weight and slant, and opens its built-in program as a FreeType
 * face. Faces are kept by font and size, so equal requests share one.
 */
#include "pdf/font/Base14FontProvider.h"

#include "graphics/font/FreeTypeLibrary.h"
#include "pdf/font/FontProgram.h"
#include "pdf/font/StandardFonts.h"

namespace qox::PDF::Fnt {
namespace {

int FindFamily(StringRef name) {
  if (name == "Times" || name == "Times-Roman") return Font::e_times_roman;
  if (name == "Helv" || name == "Helvetica") return Font::e_helvetica;
  if (name == "Courier") return Font::e_courier;
  return name == "Symbol" ? Font::e_symbol : Font::e_null;
}

}  // namespace

std::shared_ptr<FT::FreeTypeFace> Base14FontProvider::FindFace(const FontSupport::FontFaceInfo& wanted,
                                                               FT::FaceSize size) {
  // The styles of a family follow each other: regular, bold, italic, bold italic. Bold italic
  // Helvetica is thus e_helvetica + 3. A bold or italic Symbol lands beyond e_symbol and gives
  // null.
  int font = FindFamily(wanted.family);
  if (FontSupport::WeightOfCode(wanted.WeightCode()) >= 700) font += 1;
  if (wanted.IsItalic()) font += 2;
  if (font > Font::e_symbol) return nullptr;
  auto face = GetFace(font, size);
  // A face that lacks wanted characters is refused but stays open for later requests.
  return face->GetCoverage().Contains(wanted.coverage) ? face : nullptr;
}

std::shared_ptr<FT::FreeTypeFace> Base14FontProvider::GetFace(int font, FT::FaceSize size) {
  // Held while a face is opened too, so that two threads can't open the same one twice.
  std::lock_guard lock(m_lock);
  for (const Opened& opened : m_opened)
    if (opened.font == font && opened.face->GetSize() == size) return opened.face;
  const auto& bytes = GetBase14Program(font)->GetBytes();
  const auto data = std::make_shared<FT::FontData>(std::vector<unsigned char>(bytes.begin(), bytes.end()));
  return m_opened.emplace_back(font, std::make_shared<FT::FreeTypeFace>(FT::GetFontLibrary()->GetEngine(), data, size))
      .face;
}

}  // namespace qox::PDF::Fnt
