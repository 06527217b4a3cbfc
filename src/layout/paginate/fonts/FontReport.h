// Which fonts the text of a document wants, and what the fonts that it brings along lack of that.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/format/KeyValueSerializer.h"
#include "layout/document/FlowDocument.h"

namespace qox::Layout {

struct FontReport {
  struct Font {
    std::string family, style;                // the latter is "", "Bold", "Italic" or "BoldItalic"
    std::map<uint32_t, uint32_t> characters;  // how often each stands in the text; spaces don't count
    std::vector<uint32_t> missed;             // that no embedded font has
    bool is_embedded = false;                 // maybe without data
    bool has_data = false;

    std::string GetFullName() const { return style.empty() ? family : family + ' ' + style; }
    uint32_t Count() const;
    uint32_t CountMissed() const;
  };

  std::vector<Font> fonts;  // longer names first

  void Write(KeyValueSerializerBase& into) const;
};

FontReport MakeFontReport(const FlowDocument& document);

}  // namespace qox::Layout
