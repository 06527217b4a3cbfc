// The fonts that are installed on this machine, and the choice of one for a request: by name as long as a name fits,
// then by what the machine's own settings prefer for the script.
//
// The list is read once. It is the same for the whole process and never goes. FontListFile.h keeps it for the next one.
#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "graphics/font/FontFaceInfo.h"

struct _FcCharSet;

namespace qox::FontSupport {

// Worked out when it is first asked for: most fonts are passed over for their names.
class InstalledCoverage {
public:
  explicit InstalledCoverage(_FcCharSet* characters) noexcept : m_characters(characters) {}  // takes it; may be null
  explicit InstalledCoverage(std::string_view ranges) noexcept : m_stored(ranges) {}  // the bytes of CodeRanges, kept
  InstalledCoverage(const InstalledCoverage&) = delete;
  ~InstalledCoverage();
  const CoverageRanges& Get() const;

private:
  _FcCharSet* const m_characters = nullptr;
  const std::string_view m_stored;
  mutable std::once_flag m_once;
  mutable CoverageRanges m_ranges;
};

struct InstalledFont {
  std::vector<std::string> names;  // of the family, in all languages, and of the font itself
  std::string file;
  int32_t index;   // of the font in its file
  int32_t weight;  // 100 to 1000
  bool italic;
  std::shared_ptr<const InstalledCoverage> coverage;
};

const std::vector<InstalledFont>& GetInstalledFonts();

// Null when no font has all the wanted characters, or none of the wanted name where only that will do.
const InstalledFont* FindInstalledFont(const FontFaceInfo& wanted);

}  // namespace qox::FontSupport
