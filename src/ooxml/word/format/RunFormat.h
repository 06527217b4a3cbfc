// The format of Word's runs as that of the layout.
#pragma once

#include <map>

#include "layout/styles/Style.h"
#include "ooxml/values/SymbolText.h"
#include "ooxml/word/format/RunProperties.h"

namespace qox::OOXML {

// `paper` is the colour below the text: automatic text is white on dark paper.
Layout::ResolvedFormat MakeFormat(const RunProperties& run, FontSlot slot, uint32_t paper = 0);

// Of the markers of a list: only what the level states. Marks are never bold or slanted like their paragraph.
std::shared_ptr<Layout::Style> MakeMarkerStyle(const RunProperties& run, bool is_numbered);

// Runs with one format share a style.
class RunStyles {
public:
  std::shared_ptr<Layout::Style> Get(const Layout::ResolvedFormat& format);

private:
  std::map<Layout::ResolvedFormat, std::shared_ptr<Layout::Style>> m_styles;
};

// The font that Word takes for all characters of the run, if there is one.
std::optional<FontSlot> ChooseSlot(const RunProperties& run);
// The font that Word takes for a character.
FontSlot ChooseSlot(uint32_t code_point, const RunProperties& run);

}  // namespace qox::OOXML
