// Where lines may end within words, and the hyphens that these get there.
#pragma once

#include <memory>
#include <optional>

#include "editor/fonts/FontChoice.h"
#include "editor/story/Story.h"
#include "layout/hyphen/Hyphenator.h"

struct UBreakIterator;

namespace qox::PDF::Editor {

class WordDivider {
public:
  // When the document doesn't tell its language, such as "de-AT", nothing is hyphenated.
  WordDivider(SDF::Document& doc, FontChoice& fonts);
  void UseHyphens(const Layout::Hyphenator* hyphenator) noexcept { m_hyphenator = hyphenator; }  // of the caller

  struct Place {
    size_t letter;  // that may begin a line
    bool needs_hyphen;
  };
  std::vector<Place> Find(const std::u32string& word, bool with_hyphens);
  // A hyphen or a dot as it stands behind the letter. None: no font has it.
  std::optional<Letter> MakeSign(char32_t sign, Story& story, const TextLine& line, const Letter& letter);

private:
  struct Close {
    void operator()(UBreakIterator* iterator) const;
  };

  std::string m_language;
  std::optional<const Layout::Hyphenator*> m_hyphenator{};  // that of the language when the first word asks for it
  FontChoice& m_fonts;
  std::unique_ptr<UBreakIterator, Close> m_breaks;  // opened when a word needs it
};

// Whether lines that end and begin so are read on without a blank, as those of Chinese, Japanese and Thai
bool JoinsWithoutBlank(char32_t last, char32_t first);

}  // namespace qox::PDF::Editor
