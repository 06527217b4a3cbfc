// The text styles of a master: for each type of text what its levels look like. Levels follow the one before them;
// centred and half texts those of titles and other texts. The style of plain boxes belongs to the whole presentation.
//
//   style   16 bits number of levels; for each, of types from 5 on behind 16 bits number of the level, a format of
//           paragraphs and one of runs
#pragma once

#include "legacy/slides/text/SlideFormats.h"

namespace qox::Legacy {

enum class SlideTextType : uint8_t {
  title,
  body,
  notes,
  other = 4,
  centred_body,
  centred_title,
  half_body,
  quarter_body
};

class OldTextStyles {
public:
  static constexpr size_t kTypes = 9, kLevels = 5;
  struct Level {
    SlideParagraphFormat paragraph;
    SlideRunFormat run;
  };
  using Style = std::array<Level, kLevels>;

  // `master`: null for a presentation without any
  OldTextStyles(const OldDeck& deck, const OfficeRecord* master);

  const Style& Get(SlideTextType type) const noexcept { return m_styles[static_cast<size_t>(type)]; }
  const Level& Get(SlideTextType type, size_t level) const noexcept { return Get(type)[std::min(level, kLevels - 1)]; }
  // As the levels of a list style
  void Write(XML::Tree& tree, const XML::Node& list, SlideTextType type, const OldDeck& deck) const;

private:
  void ReadStyle(const OfficeRecord& record);
  void MendAlignments(const std::optional<int16_t>& usual);

  std::array<Style, kTypes> m_styles;
};

SlideTextType GetSlideTextType(uint32_t code);  // other: for codes that nobody knows

}  // namespace qox::Legacy
