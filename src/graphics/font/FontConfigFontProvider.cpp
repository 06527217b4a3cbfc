/*
 * Asks the library for a matching face first; only if it has none is an installed font looked up
 * and its file requested.
 */
#include "graphics/font/FontConfigFontProvider.h"

#include "graphics/font/InstalledFonts.h"

namespace qox::FontSupport {

std::shared_ptr<FT::FreeTypeFace> FontConfigFontProvider::FindFace(const FontFaceInfo& wanted, FT::FaceSize size) {
  if (auto face = m_library.GetFaceForDescription(wanted, size)) return face;
  const InstalledFont* font = FindInstalledFont(wanted);
  if (!font) return nullptr;
  FT::FaceRequest request;
  request.data_name = font->file;
  // The index travels as text.
  request.font_name = std::to_string(font->index);
  return m_library.GetFace(request, wanted, size);
}

}  // namespace qox::FontSupport
