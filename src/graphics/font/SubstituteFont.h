// A font that a catalogue delivers: its files for each weight and slant, and the characters that it covers.
#pragma once

#include <string>
#include <vector>

#include "base/values/JSONValue.h"
#include "graphics/font/FontFaceInfo.h"
#include "graphics/font/FreeTypeFace.h"

namespace qox::FontSupport {

// The URL that a reference stands for, seen from a folder. A relative path stays as it is.
std::string ResolveReference(const std::string& base, const std::string& reference);

class SubstituteFont {
public:
  // {"id": "a", "family": "A", "coverage": "U+20-7F", "mono": false, "ext": ["ttf"], "rootURL": "fonts/",
  //  "variants": {"500": "A-Regular", "700I": "A-BoldItalic"}}, or a child that shows the files of its "parent" in the
  // place of a symbol font: {"id": "b", "parent": "a", "remappedRanges": "U+20-U+7E:U+F020"}.
  // Raises an error when the files are missing.
  explicit SubstituteFont(const JSONValue& json);

  void InheritFrom(const SubstituteFont& parent);

  const std::string& GetId() const noexcept { return m_id; }
  const std::string& GetParentId() const noexcept { return m_parent_id; }
  const std::string& GetFamily() const noexcept { return m_description.family; }
  const std::vector<FT::Remapping::Range>& GetRemappedRanges() const noexcept { return m_remapped_ranges; }
  std::vector<std::string> GetFileNames() const;  // of all its styles

  // The URL of the file for this request; empty when the font can't serve it. With `is_exact`, the name asked for is
  // the one of this font.
  std::string Select(const FontFaceInfo& request, const std::string& root_url, const std::vector<StringRef>& formats,
                     bool is_exact) const;

private:
  struct Variant {
    std::string name;  // a weight, and "I" for italic
    std::string file;

    bool IsItalic() const noexcept { return name.ends_with('I'); }
    int32_t Weight() const;
  };

  void ReadFiles(const JSONValue& json);
  void ReadRemappedRanges(StringRef text);
  const Variant* FindVariant(const FontFaceInfo& request) const;
  const Variant* FindNearestVariant(const FontFaceInfo& request) const;
  const std::string* ChooseExtension(const std::vector<StringRef>& formats) const;

  std::string m_id;
  std::string m_parent_id;
  FontFaceInfo m_description;
  std::string m_root_url;
  std::vector<Variant> m_variants;
  std::vector<std::string> m_extensions;
  std::vector<FT::Remapping::Range> m_remapped_ranges;
};

}  // namespace qox::FontSupport
