// Sources of font faces. Callers keep them in a list and take the first face that one of them has.
#pragma once

#include <memory>

#include "graphics/font/FreeTypeFace.h"

namespace qox::FontSupport {

class iFontProvider {
public:
  virtual ~iFontProvider() = default;

  // Null when this source has no such font.
  virtual std::shared_ptr<FT::FreeTypeFace> FindFace(const FontFaceInfo& wanted, FT::FaceSize size) = 0;
  // By the name of a font file or of an entry in a package.
  virtual std::shared_ptr<FT::FreeTypeFace> FindFaceByName(StringRef, FT::FaceSize) { return nullptr; }
  virtual StringRef GetName() const = 0;  // callers know providers by it
};

}  // namespace qox::FontSupport
