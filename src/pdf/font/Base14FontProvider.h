// The library's programs of the standard fonts, for those who lay out text of their own.
#pragma once

#include <mutex>
#include <vector>

#include "graphics/font/FontProvider.h"

namespace qox::PDF::Fnt {

class Base14FontProvider final : public FontSupport::iFontProvider {
public:
  // Knows "Times", "Times-Roman", "Helv", "Helvetica", "Courier" and "Symbol", the first three families in all styles.
  std::shared_ptr<FT::FreeTypeFace> FindFace(const FontSupport::FontFaceInfo& wanted, FT::FaceSize size) override;
  StringRef GetName() const override { return "Base14FontProvider"; }

private:
  struct Opened {
    int font;
    std::shared_ptr<FT::FreeTypeFace> face;
  };
  std::shared_ptr<FT::FreeTypeFace> GetFace(int font, FT::FaceSize size);

  std::mutex m_lock;
  std::vector<Opened> m_opened;
};

}  // namespace qox::PDF::Fnt
