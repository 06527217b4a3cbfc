// Slides, masters and notes as the trees of their parts.
#pragma once

#include <map>

#include "legacy/slides/file/OldSlide.h"
#include "legacy/slides/text/OldSlideText.h"

namespace qox::Legacy {

class SlidePages {
public:
  explicit SlidePages(std::unique_ptr<const OldDeck> deck) : m_deck(std::move(deck)) {}

  const OldDeck& GetDeck() const noexcept { return *m_deck; }
  // Before its slides are made; a title master behind its main one. Returns what can be read of it.
  const OldSlide& AddMaster(const OldDeck::Sheet& sheet);
  const OldTextStyles& FindStyles(uint32_t master) const;

  XML::Tree MakeSlide(const OldDeck::Sheet& sheet) const;
  XML::Tree MakeNotes(const OldDeck::Sheet& sheet) const;
  XML::Tree MakeMaster(const OldSlide& master) const;
  XML::Tree MakeTitleLayout(const OldSlide& master) const;  // of a title master

private:
  struct Master {
    std::unique_ptr<const OldSlide> slide;
    std::shared_ptr<const OldTextStyles> styles;
  };

  void WriteMarks(XML::Tree& tree, const XML::Node& shapes, const SlideTextSource& source) const;

  const std::unique_ptr<const OldDeck> m_deck;
  std::map<uint32_t, Master> m_masters;  // by their identifiers
  const OldTextStyles m_usual_styles{*m_deck, nullptr};
};

XML::Tree MakeEmptyLayout();
// The colours of a master as a:theme, or those of a slide as a:themeOverride
XML::Tree MakeTheme(const OfficeRecord* colours, bool is_override);

}  // namespace qox::Legacy
