// Slides, masters and notes as the trees of their parts.
#pragma once

#include <map>

#include "legacy/slides/file/OldSlide.h"
#include "legacy/slides/text/OldTextStyles.h"

namespace qox::Legacy {

class SlidePages {
public:
  explicit SlidePages(std::unique_ptr<const OldDeck> deck) : m_deck(std::move(deck)) {}

  const OldDeck& GetDeck() const noexcept { return *m_deck; }
  void AddMaster(const OldSlide& master);  // before its slides are made; a title master behind its main one
  const OldTextStyles& FindStyles(uint32_t master) const;

  XML::Tree MakeSlide(const OldDeck::Sheet& sheet) const;
  XML::Tree MakeNotes(const OldDeck::Sheet& sheet) const;
  XML::Tree MakeMaster(const OldDeck::Sheet& sheet) const;
  XML::Tree MakeTitleLayout(const OldDeck::Sheet& sheet) const;  // of a title master

private:
  const std::unique_ptr<const OldDeck> m_deck;
  std::map<uint32_t, std::shared_ptr<const OldTextStyles>> m_styles;  // by masters
  const OldTextStyles m_usual_styles{*m_deck, nullptr};
};

XML::Tree MakeEmptyLayout();
// The colours of a master as a:theme, or those of a slide as a:themeOverride
XML::Tree MakeTheme(const OfficeRecord* colours, bool is_override);

}  // namespace qox::Legacy
