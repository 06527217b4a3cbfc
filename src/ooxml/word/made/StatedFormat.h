// What new content states over the look of the text that it stands beside. That is written over a copy of the
// properties of this text, so that all else stays as its author wanted it.
#pragma once

#include <functional>
#include <vector>

#include "io/schema/Tree.h"
#include "layout/styles/Style.h"

namespace qox::OOXML {

class StatedFormat {
public:
  // `is_source` tells the styles of text that was there before: they, and what they are based on, don't count.
  using IsSource = std::function<bool(const Layout::Style&)>;
  StatedFormat(const Layout::Style& style, const IsSource& is_source) { Add(style, is_source); }

  template <auto kProperty>
  const auto* Find() const {
    const decltype(m_styles[0]->FindOwn<kProperty>()) none = nullptr;
    for (const Layout::Style* style : m_styles)
      if (const auto* value = style->FindOwn<kProperty>()) return value;
    return none;
  }
  std::optional<bool> FindFlag(uint32_t flag) const;

private:
  bool Add(const Layout::Style& style, const IsSource& is_source);

  std::vector<const Layout::Style*> m_styles;  // the first that states something counts
};

// Over what the run or paragraph has; it gets its properties if it needs some.
void StateRun(XML::Tree& tree, const XML::Node& run, const StatedFormat& format);
void StateParagraph(XML::Tree& tree, const XML::Node& paragraph, const StatedFormat& format);

// "RRGGBB"
std::string WriteColor(uint32_t argb);
void WriteBorder(XML::Tree& tree, const XML::Node& side, const Layout::Border& border);

}  // namespace qox::OOXML
