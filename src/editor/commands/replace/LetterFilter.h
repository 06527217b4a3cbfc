// Chooses text by how it looks.
#pragma once

#include <array>
#include <optional>
#include <string>

#include "editor/commands/replace/StorySearch.h"

namespace qox::PDF::Editor {

// What is missing fits all text.
struct TextCriteria {
  using Colour = std::array<int, 3>;  // red, green, blue, up to 255
  struct Ink {
    std::optional<Colour> colour;  // none: not painted at all
  };

  std::string font{}, family{};  // "*" and "?" stand for any letters, and for one
  std::optional<bool> is_bold{}, is_italic{};
  std::optional<double> size{};
  std::optional<Ink> fill{}, stroke{};

  bool IsEmpty() const noexcept {
    return font.empty() && family.empty() && !is_bold && !is_italic && !size && !fill && !stroke;
  }
};

class LetterFilter {
public:
  LetterFilter(const Page& page, const TextCriteria& criteria);

  std::vector<StoryHit> Choose(const Story& story, std::vector<StoryHit> hits) const;
  std::vector<StoryHit> FindAll(const Story& story) const;  // as long as they can be

private:
  struct Part {
    int32_t position;
    bool fits;
  };
  bool Fits(const Letter& letter) const;

  std::vector<Part> m_parts;  // by positions: up to the next one, all letters look alike
};

}  // namespace qox::PDF::Editor
