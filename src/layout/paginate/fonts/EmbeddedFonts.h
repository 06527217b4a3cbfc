// Fonts that a document brings along, and other names of those that it only names. For this document they go before
// installed fonts of the same names.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "graphics/font/FontProvider.h"
#include "graphics/font/FreeTypeLibrary.h"

namespace qox::Layout {

class EmbeddedFonts {
public:
  // Names are compared without regard to case. One may tell the weight once more: "Arial Bold". Without data, the font
  // is only known to belong to the document.
  void Add(StringRef name, bool bold, bool italic, std::shared_ptr<const FT::FontData> data);
  // For fonts that may not be needed: `load` is called at most once, and may return null.
  using Load = std::function<std::shared_ptr<const FT::FontData>()>;
  void AddLater(StringRef name, bool bold, bool italic, Load load);
  // The nearest style that there is; null when there is none with data.
  std::shared_ptr<const FT::FontData> Find(StringRef name, bool bold, bool italic) const;
  bool Contains(StringRef name, bool bold, bool italic) const;  // one that Find would look at, maybe without data

  // Where no font has the first name, one with the other may.
  void AddOtherName(StringRef name, StringRef other) {
    m_other_names.try_emplace(name.ToStdString(), other.ToStdString());
  }
  const std::string* FindOtherName(const std::string& name) const;

  struct Font {
    std::string name;  // in small letters
    bool bold, italic;
    std::shared_ptr<const FT::FontData> data;  // may be null
  };
  std::vector<Font> GetFonts() const;  // loads them all
  const std::map<std::string, std::string>& GetOtherNames() const { return m_other_names; }

private:
  struct Source {
    std::shared_ptr<const FT::FontData> data;
    Load load;  // null once it was called
    const std::shared_ptr<const FT::FontData>& GetData();
  };
  struct Key {
    std::string name;
    bool bold, italic;
    friend auto operator<=>(const Key&, const Key&) = default;
  };
  static Key MakeKey(StringRef name, bool bold, bool italic);
  std::vector<Source*> ListSources(StringRef name, bool bold, bool italic) const;  // the nearest style first

  mutable std::map<Key, Source> m_fonts;  // one thread uses them at a time
  std::map<std::string, std::string> m_other_names;
};

// Both must outlive it. The library should be that of one document: it knows faces by the names of their fonts.
class EmbeddedFontProvider final : public FontSupport::iFontProvider {
public:
  EmbeddedFontProvider(const EmbeddedFonts& fonts, FT::FreeTypeLibrary& library) : m_fonts(fonts), m_library(library) {}

  std::shared_ptr<FT::FreeTypeFace> FindFace(const FontSupport::FontFaceInfo& wanted, FT::FaceSize size) override;
  StringRef GetName() const override { return "EmbeddedFontProvider"; }

private:
  const EmbeddedFonts& m_fonts;
  FT::FreeTypeLibrary& m_library;
};

}  // namespace qox::Layout
