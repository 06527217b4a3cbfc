// Font files that the user has named for text whose font isn't embedded: by the name of the font, or by its collection
// of characters.
#pragma once

#include <cstdint>
#include <string>

#include "base/core/StringRef.h"

namespace qox::PDF {
class FontImpl;
}

namespace qox::PDF::Fnt {

struct FontFile {
  std::string path;  // empty: there is none
  int32_t index = 0;
};

// All fonts of the file can be found by the names of their families, one of them also by `name`. False when it has
// none.
bool RegisterSubstFontFile(StringRef name, const std::string& path);
FontFile FindRegisteredSubstFont(StringRef name);  // the nearest style of the family
void ForgetRegisteredSubstFonts() noexcept;

FontFile FindSubstFile(const FontImpl& font);

}  // namespace qox::PDF::Fnt
