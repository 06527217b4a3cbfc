// The format of paragraphs and of text, of which only some properties are stated. The others come from the styles that
// this one is based on, and change with them.
#pragma once

#include <memory>
#include <tuple>
#include <vector>

#include "layout/styles/ResolvedFormat.h"

namespace qox::Layout {

// All properties that a style can state, but for the flags of text.
inline constexpr std::tuple kStyleProperties{
    &ResolvedFormat::font,
    &ResolvedFormat::language,
    &ResolvedFormat::size,
    &ResolvedFormat::color,
    &ResolvedFormat::background,
    &ResolvedFormat::border,
    &ResolvedFormat::spacing,
    &ResolvedFormat::raise,
    &ResolvedFormat::stretch,
    &ResolvedFormat::underline,
    &ResolvedFormat::underline_color,
    &ResolvedFormat::emphasis,
    &ResolvedFormat::outline,
    &ResolvedFormat::outline_color,
    &ResolvedFormat::link,
    &ResolvedFormat::comments,
    &ResolvedParagraph::start_indent,
    &ResolvedParagraph::end_indent,
    &ResolvedParagraph::first_indent,
    &ResolvedParagraph::before,
    &ResolvedParagraph::after,
    &ResolvedParagraph::justification,
    &ResolvedParagraph::height_rule,
    &ResolvedParagraph::line_height,
    &ResolvedParagraph::fixed_height,
    &ResolvedParagraph::line_grid,
    &ResolvedParagraph::overflow,
    &ResolvedParagraph::letter_grid,
    &ResolvedParagraph::tabs,
    &ResolvedParagraph::tab_width,
    &ResolvedParagraph::spaces_per_tab,
    &ResolvedParagraph::hyphen_zone,
    &ResolvedParagraph::begins_page,
    &ResolvedParagraph::keeps_together,
    &ResolvedParagraph::keeps_with_next,
    &ResolvedParagraph::has_line_numbers,
    &ResolvedParagraph::first_lines,
    &ResolvedParagraph::last_lines,
    &ResolvedParagraph::right_to_left,
    &ResolvedParagraph::sets_letters_apart,
    &ResolvedParagraph::sets_digits_apart,
    &ResolvedParagraph::hangs_punctuation,
    &ResolvedParagraph::outline_level,
    &ResolvedParagraph::background,
    &ResolvedParagraph::border,
    &ResolvedParagraph::between,
};

class Style {
public:
  Style() = default;
  Style(const Style&) = default;
  Style& operator=(const Style&) = delete;
  ~Style();

  // Such as style.Set<&ResolvedFormat::size>(480)
  template <auto kProperty, class Value>
  Style& Set(Value&& value) {
    Find(m_values, kProperty) = std::forward<Value>(value);
    m_stated |= GetBit<kProperty>();
    return *this;
  }
  // The reference is good until this style or one of its bases changes.
  template <auto kProperty>
  const auto& Get() const {
    const Style* source = FindSource(GetBit<kProperty>());
    return Find(source ? source->m_values : GetDefaults(), kProperty);
  }

  // By this style or one that it is based on.
  template <auto kProperty>
  bool IsStated() const {
    return FindSource(GetBit<kProperty>());
  }

  // Flags that exclude or complete each other are stated together: who wants small capitals gets no inherited large
  // ones.
  Style& SetFlags(uint32_t flags, bool value);
  uint32_t GetFlags() const;

  // States all properties of text, so that none is inherited.
  Style& SetFormat(const ResolvedFormat& format);

  // What two bases state, the first one decides, or else those that it is based on itself. False, and nothing is
  // changed, when the base is this style or based on it.
  bool AddBase(std::shared_ptr<const Style> base);

  ResolvedParagraph Resolve() const;

private:
  template <class T, class Other>
  static constexpr bool IsSame(T property, Other other) {
    if constexpr (std::is_same_v<T, Other>) return property == other;
    return false;
  }
  template <auto kProperty>
  static constexpr uint64_t GetBit() {
    constexpr uint64_t bit = std::apply(
        [](auto... properties) {
          uint64_t found = 0, next = 1;
          ((found |= IsSame(properties, kProperty) ? next : 0, next <<= 1), ...);
          return found;
        },
        kStyleProperties);
    static_assert(bit != 0, "the property is missing in the list");
    return bit;
  }
  template <class Values, class T>
  static constexpr auto& Find(Values& values, T ResolvedFormat::*property) {
    return values.text.*property;
  }
  template <class Values, class T>
  static constexpr auto& Find(Values& values, T ResolvedParagraph::*property) {
    return values.*property;
  }

  static const ResolvedParagraph& GetDefaults();
  const Style* FindSource(uint64_t bit) const;
  std::vector<const Style*> ListSources() const;

  ResolvedParagraph m_values;
  uint64_t m_stated = 0;                                      // a bit for each of the properties
  uint32_t m_stated_flags = 0;                                // of the text
  mutable std::vector<std::shared_ptr<const Style>> m_bases;  // the last owner empties them
};

// Of a style that several elements may share: the element's own, for changes.
inline Style& Own(std::shared_ptr<Style>& style) {
  if (style.use_count() != 1) style = std::make_shared<Style>(*style);
  return *style;
}

}  // namespace qox::Layout
