// A font catalogue: which font, in which file, serves a request?
//
//   {"fontList": [fonts], "matchPatterns": [{"type": "String", "match": "Arial", "target": "id of a font"}]}
#pragma once

#include <map>
#include <string>
#include <vector>

#include "graphics/font/PatternMatcher.h"
#include "graphics/font/SubstituteFont.h"

namespace qox::FontSupport {

class FontMatcher {
public:
  explicit FontMatcher(const JSONValue& json);  // raises an error when the catalogue is malformed

  std::vector<const SubstituteFont*> GetFonts() const;  // by their ids

  // Files exist in several formats; the first one that a font has is taken.
  void RemoveFormat(StringRef format);
  void PreferUncompressedFormats();

  struct Result {
    std::string url;  // empty: no font serves the request
    const SubstituteFont* font = nullptr;
  };
  Result Match(const FontFaceInfo& request, const std::string& base_url) const;

private:
  struct Pattern {
    PatternMatcher matcher;
    std::string target;
  };
  struct Hit : Result {
    size_t index;  // of the pattern; their number when there is none
  };

  Hit TryPatterns(const FontFaceInfo& request, const std::string& base_url, bool forced) const;
  Hit TryStyleInName(const FontFaceInfo& request, const std::string& base_url) const;

  std::map<std::string, SubstituteFont> m_fonts;
  std::vector<Pattern> m_patterns;
  std::vector<StringRef> m_formats;
};

}  // namespace qox::FontSupport
