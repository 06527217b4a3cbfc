// Finds a text in a story as a search finds it on the page.
#pragma once

#include <optional>

#include "editor/story/Story.h"
#include "text/page/PageText.h"
#include "text/search/SearchPattern.h"

namespace qox::PDF::Editor {

enum class MatchMode : uint8_t { plain, wildcards, expression };

// Letters of a line, in ascending order
struct HitLine {
  uint32_t line;
  std::vector<uint32_t> letters;
};
using StoryHit = std::vector<HitLine>;

class StorySearch {
public:
  // Wildcards: "?" stands for a character, "*" for any number of them, "+" for at least one. With whole words, they are
  // letters and digits.
  StorySearch(const UString& text, MatchMode mode, bool match_case, bool whole_words);

  size_t CountIn(std::shared_ptr<const Text::PageText> text) const;
  std::vector<StoryHit> Find(const Story& story) const;                                // in the order of the text
  std::vector<StoryHit> Find(const Story& story, uint32_t begin, uint32_t end) const;  // lines
  // As begin and end, in a text of one line
  std::vector<Text::Hit> Find(const std::u16string& text) const;

private:
  std::vector<std::vector<int32_t>> FindPositions(std::shared_ptr<const Text::PageText> text) const;

  uint32_t m_mode;
  bool m_has_wildcards;
  std::optional<Text::SearchPattern> m_pattern;
};

}  // namespace qox::PDF::Editor
