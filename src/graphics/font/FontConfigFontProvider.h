// Faces of the fonts that are installed on this machine.
#pragma once

#include "graphics/font/FreeTypeLibrary.h"

namespace qox::FontSupport {

class FontConfigFontProvider final : public iFontProvider {
public:
  explicit FontConfigFontProvider(FT::FreeTypeLibrary& library) : m_library(library) {}  // which must outlive it

  std::shared_ptr<FT::FreeTypeFace> FindFace(const FontFaceInfo& wanted, FT::FaceSize size) override;
  StringRef GetName() const override { return "FontConfigFontProvider"; }

private:
  FT::FreeTypeLibrary& m_library;
};

}  // namespace qox::FontSupport
