// The fonts that are installed on this machine, and the choice of one for a request: by name as long as a name fits,
// then by what the machine's own settings prefer for the script.
//
// The list is read once. It is the same for the whole process and never goes.
#pragma once

#include <string>
#include <vector>

#include "graphics/font/FontFaceInfo.h"

namespace qox::FontSupport {

struct InstalledFont {
  std::vector<std::string> names;  // of the family, in all languages, and of the font itself
  std::string file;
  int32_t index;   // of the font in its file
  int32_t weight;  // 100 to 1000
  bool italic;
  CoverageRanges coverage;
};

const std::vector<InstalledFont>& GetInstalledFonts();

// Null when no font has all the wanted characters, or none of the wanted name where only that will do.
const InstalledFont* FindInstalledFont(const FontFaceInfo& wanted);

}  // namespace qox::FontSupport
