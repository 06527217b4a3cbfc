// Shapes that take their look from one of the master: titles, texts, dates. 32 bits place in the layout, 8 bits kind,
// 8 bits size. Programs from 2007 on write dates, numbers and footers in another way, their kind alone.
#pragma once

#include <optional>

#include "legacy/slides/file/OldSlide.h"
#include "legacy/slides/text/OldTextStyles.h"

namespace qox::Legacy {

// What the files of masters name them by; those of slides have other numbers for the same.
enum class SlideMark : uint8_t { none, date = 7, number = 8, footer = 9 };

struct SlidePlaceholder {
  uint8_t kind;

  static std::optional<SlidePlaceholder> Read(const OfficeRecord& shape_container);
  bool Is(SlideMark mark) const noexcept { return kind == static_cast<uint8_t>(mark); }
  SlideTextType GetTextType() const noexcept;                      // that its text has, unless it says another one
  void Write(XML::Tree& tree, const XML::Node& properties) const;  // p:ph
};

}  // namespace qox::Legacy
