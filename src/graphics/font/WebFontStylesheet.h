// The style sheets of a web-font server: each lists the files of a family as @font-face rules. Only what such sheets
// hold is understood, not CSS in general.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "graphics/font/FontFaceInfo.h"
#include "graphics/font/FreeTypeFace.h"

namespace qox::FontSupport {

class WebFontStylesheet {
public:
  // Reads rules up to the first one without a usable file.
  explicit WebFontStylesheet(StringRef text);

  bool IsEmpty() const noexcept { return m_rules.empty(); }
  const std::vector<FT::Remapping::Range>& GetRemappedRanges() const noexcept { return m_remapped_ranges; }

  // The file that fits best; empty when the family lacks characters that are asked for.
  std::string FindFont(const FontFaceInfo& wanted) const;

private:
  struct Rule {
    std::string url, family, style;
    uint32_t weight = 500;
  };

  void ReadRanges(StringRef text);
  static std::optional<Rule> ReadRule(StringRef& text);
  static double Score(const Rule& rule, const FontFaceInfo& wanted);

  CoverageRanges m_coverage;
  std::vector<FT::Remapping::Range> m_remapped_ranges;
  std::vector<Rule> m_rules;
};

}  // namespace qox::FontSupport
